// Keys that mean the same in every window of the program.
#pragma once

#include <QObject>
#include <functional>

class QKeyEvent;

namespace zintra {

class Keyboard : public QObject {
  public:
    explicit Keyboard(QObject* owner);

    // F1, with the topic of the window that the planner is in.
    std::function<void(int topic)> OnHelp = [](int) {};
    // Num Lock or Caps Lock was switched. The window system tells their state with each key, so
    // that it is known from the first one on.
    std::function<void(bool num, bool caps)> OnLock = [](bool, bool) {};

  protected:
    bool eventFilter(QObject* target, QEvent* event) override;

  private:
    void ReadLocks(const QKeyEvent& key);

    bool num_ = false;
    bool caps_ = false;
};

}  // namespace zintra
