// What F9 and Help show in the settings windows, field by field.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/files.h"

namespace zintra {

class WindowHelp {
  public:
    struct Page {
        std::string Title;  // of the help window
        std::string Text;
    };

    // The help of one window, by its name in data/help/window-help.tsv.
    WindowHelp(const Files& files, std::string_view window);

    // Where the text depends on what is chosen, `choice` counts from 0; "" where it doesn't, or
    // where nothing is chosen. Without such a page the result is empty.
    Page Find(int topic, std::string_view choice = "") const;

  private:
    struct Entry {
        int Topic;
        std::string Choice;
        Page Help;
    };
    std::vector<Entry> entries_;
};

}  // namespace zintra
