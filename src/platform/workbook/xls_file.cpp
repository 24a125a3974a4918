#include "platform/workbook/xls_file.h"

#include <optional>

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

void SaveWorkbook(Files& files, const Path& path, const Workbook& book) {
    files.ReplaceQuietly(path, WriteXls(book));
}

Workbook LoadWorkbook(const Files& files, const Path& path) {
    const std::string name = ShownFromUtf8(path.filename().string());
    if (files.GetFileLength(path) > LargestWorkbook) {
        throw RuntimeError(ErrorNumber::BadFileContent, name + " is too large for a workbook");
    }
    const std::optional<std::string> content = files.TryRead(path, LargestWorkbook);
    if (!content) {
        throw RuntimeError(ErrorNumber::FileNotFound, "The workbook " + name + " can't be read");
    }
    return ReadXls(*content);
}

}  // namespace zintra
