// The plan log: what happened to a plan, appended to one text file for each plan in the
// folder Backup/Log of the work folder.
#pragma once

#include <ctime>
#include <functional>
#include <string>
#include <string_view>

#include "platform/files.h"

namespace zintra {

// No operation raises an error: once the planner was told that a log can't be written, the
// program goes on without it.
class PlanLog {
  public:
    // `now` gives the time that entries are dated with.
    PlanLog(Files& files, std::function<std::tm()> now);

    // From now on entries go to the log of this plan; an empty path means a new plan.
    void Follow(const Path& planPath);

    // Mode 0 the text, 1 text + CR LF, 2 CR LF + text, 3 both; each ends its line. Nothing
    // before a log was begun, by a dated entry or for a plan with a file.
    void WriteLog(std::string_view text, int mode = 1);
    void WriteDatedLogEntry(std::string_view text);
    // Gathers texts: mode 0 the text, 1 CR LF + text, 2 text + CR LF, 3 both. Modes 4 and 5 put
    // the text in front and write all that was gathered, as a dated entry or as it is; what was
    // written isn't gathered any longer.
    void AppendMessage(std::string_view text, int mode);
    void ClearMessages() { buffer_.clear(); }

    Path FilePath() const;

    bool IsPaused = false;  // nothing is written or gathered

  private:
    void Write(const std::string& entry);

    Files& files_;
    std::function<std::tm()> now_;
    std::string name_ = "Untitled.log";
    std::string buffer_;
    bool begun_ = false;
    bool writable_ = true;
};

}  // namespace zintra
