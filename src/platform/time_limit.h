// How long a search may take that somebody waits for. It counts projections of the plan: by the
// clock the same plan would give other results on a slower computer.
#pragma once

namespace zintra {

class TimeLimit {
  public:
    explicit TimeLimit(double projections) : left_(projections) {}

    void Count() { --left_; }
    bool IsOver() const { return left_ <= 0; }

  private:
    double left_;
};

}  // namespace zintra
