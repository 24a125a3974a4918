// The plan log: what happened to a plan, appended to one text file for each plan in the
// folder Backup/Log of the work folder.
#pragma once

#include <ctime>
#include <functional>
#include <string>
#include <string_view>

#include "platform/files.h"

namespace zintra {

class PlanLog {
  public:
    // `now` gives the time that entries are dated with.
    PlanLog(Files& files, std::function<std::tm()> now);

    // From now on entries go to the log of this plan; an empty path means a new plan.
    void Follow(const Path& planPath);

    // Mode 0 the text, 1 text + CR LF, 2 CR LF + text, 3 both. Nothing before a log was begun.
    void WriteLog(std::string_view text, int mode = 1);
    void WriteDatedLogEntry(std::string_view text);
    // Gathers texts (modes 0 to 3 as above); 4 and 5 put the text in front and write all that
    // was gathered, as a dated entry or as it is.
    void AppendMessage(std::string_view text, int mode);
    void ClearMessages() { buffer_.clear(); }

    bool Begun() const { return begun_; }
    Path FilePath() const;

  private:
    Files& files_;
    std::function<std::tm()> now_;
    std::string name_ = "Untitled.log";
    std::string buffer_;
    bool begun_ = false;
};

}  // namespace zintra
