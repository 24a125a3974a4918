// Texts that reports and letters take by number (XPRTMNU.QVN).
#pragma once

#include <string>
#include <string_view>

#include "platform/files.h"

namespace zintra {

class MenuTexts {
  public:
    static constexpr std::size_t RecordLength = 80;

    explicit MenuTexts(Files& disk) : MenuTexts(disk.ReadProgramFile("XPRTMNU.QVN")) {}
    explicit MenuTexts(std::string content) : content_(std::move(content)) {}

    // A record counted from 1, without the blanks around it; empty where there is none.
    std::string_view Text(int record) const;

  private:
    std::string content_;
};

}  // namespace zintra
