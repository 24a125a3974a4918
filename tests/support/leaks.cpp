// What libraries keep until the program ends, or lose when a file that they read is damaged: the
// fonts of the windows, and the container of .xls files, which takes its memory through glib.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libglib\nleak:libQt6\n";
}
