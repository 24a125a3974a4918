// Answers in the planner's place and keeps what he was told.
#pragma once

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "platform/messages.h"

namespace zintra {

class RecordedMessages : public Messages {
  public:
    struct Box {
        std::string Text;
        std::string Title;
        Icon Picture;
        Buttons Choice;
    };
    std::vector<Box> Shown;
    std::deque<Answer> Answers;  // for the next boxes; then Ok, or Cancel where there is a choice
    std::vector<std::string> Status;
    std::function<void(const Box& box)> OnShow;  // while the planner reads it

    Answer Show(const std::string& text, const std::string& title, Icon icon,
                Buttons buttons) override {
        Shown.push_back({text, title, icon, buttons});
        if (OnShow) OnShow(Shown.back());
        if (!Answers.empty()) {
            const Answer answer = Answers.front();
            Answers.pop_front();
            return answer;
        }
        return Declined(buttons);
    }
    void SetStatusText(int segment, const std::string& text) override {
        Status.push_back(std::to_string(segment) + ": " + text);
    }
    bool Said(const std::string& part) const {
        for (const Box& box : Shown) {
            if (box.Text.find(part) != std::string::npos) return true;
        }
        return false;
    }
};

}  // namespace zintra
