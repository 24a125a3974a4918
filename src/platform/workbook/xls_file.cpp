/*
 * Makes all bytes of the .xls file before the old one is touched.
 */
#include "platform/workbook/xls_file.h"

namespace zintra {

void SaveWorkbook(Files& files, const Path& path, const Workbook& book) {
    files.ReplaceQuietly(path, WriteXls(book));
}

}  // namespace zintra
