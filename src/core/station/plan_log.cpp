#include "core/station/plan_log.h"

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

namespace {

std::string Framed(bool lineBefore, std::string_view text, bool lineAfter) {
    return (lineBefore ? CrLf : "") + std::string(text) + (lineAfter ? CrLf : "");
}

std::string Stamp(const std::tm& time) {
    char stamp[64];
    std::strftime(stamp, sizeof stamp, "Date: %m/%d/%Y  Time: %H:%M:%S", &time);
    return stamp;
}

}  // namespace

PlanLog::PlanLog(Files& files, std::function<std::tm()> now)
    : files_(files), now_(std::move(now)) {}

void PlanLog::Follow(const Path& planPath) {
    const std::string name = planPath.empty() ? "Untitled.log" : planPath.stem().string() + ".log";
    if (name != name_) writable_ = true;
    name_ = name;
    if (!planPath.empty()) begun_ = true;
}

Path PlanLog::FilePath() const {
    return files_.WorkDirectory / "Backup" / "Log" / name_;
}

void PlanLog::WriteLog(std::string_view text, int mode) {
    if (!begun_ || IsPaused) return;
    const bool known = mode >= 0 && mode <= 3;
    Write(known ? Framed(mode >= 2, text, mode % 2 == 1) : "");
}

void PlanLog::WriteDatedLogEntry(std::string_view text) {
    if (IsPaused) return;
    begun_ = true;
    Write(CrLf + Stamp(now_()) + CrLf + std::string(text) + CrLf);
}

void PlanLog::AppendMessage(std::string_view text, int mode) {
    if (IsPaused) return;
    if (mode >= 0 && mode <= 3) buffer_ += Framed(mode % 2 == 1, text, mode >= 2);
    if (mode != 4 && mode != 5) return;
    buffer_.insert(0, std::string(text) + CrLf);
    if (mode == 5 && !begun_) return;
    if (mode == 4) {
        WriteDatedLogEntry(buffer_);
    } else {
        WriteLog(buffer_, 0);
    }
    buffer_.clear();
}

void PlanLog::Write(const std::string& entry) {
    if (!writable_) return;
    try {
        files_.CreateDirectoryPath(FilePath().parent_path());
        files_.Append(FilePath(), entry + CrLf);
    } catch (const RuntimeError&) {
        writable_ = false;  // the file layer has told the planner
    }
}

}  // namespace zintra
