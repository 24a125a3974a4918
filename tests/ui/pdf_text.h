// What stands in a printed file.
#pragma once

#include <gtest/gtest.h>

#include <QProcess>
#include <string>

namespace zintra {

inline std::string PdfText(const QString& file, const QStringList& options = {}) {
    QProcess reader;
    reader.start("pdftotext", options + QStringList{file, "-"});
    EXPECT_TRUE(reader.waitForFinished());
    return reader.readAllStandardOutput().toStdString();
}

}  // namespace zintra
