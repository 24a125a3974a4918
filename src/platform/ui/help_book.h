// The help book of the program: pages that link to each other, opened at the topic of a number.
#pragma once

#include <QPointer>
#include <QWidget>
#include <map>
#include <string>

#include "platform/files.h"

namespace zintra {

class HelpBook {
  public:
    explicit HelpBook(Files& files);  // pages lie in the folder Help of the program folder
    ~HelpBook();
    HelpBook(const HelpBook&) = delete;

    // Opens the window at the topic of a context number or a HelpTopic; a number without one opens
    // the contents.
    // The planner can read it beside the window that he works in. False, after a message, when the
    // help isn't there.
    bool Show(int context);

  private:
    void Close();

    struct Topic {
        std::string Page = "contents.md";
        std::string Heading;
    };
    Files& files_;
    std::map<int, Topic> topics_;
    QPointer<QWidget> window_;
};

}  // namespace zintra
