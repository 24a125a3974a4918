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
    // The topic of the owner itself, which isn't a form.
    std::function<int()> OwnerTopic = [] { return 0; };
    // Num Lock or Caps Lock was switched.
    std::function<void(bool num, bool caps)> OnLock = [](bool, bool) {};

    // Tells the state of both as it is now. Later the window system tells it with each key.
    void ReadPresentLocks();

  protected:
    bool eventFilter(QObject* target, QEvent* event) override;

  private:
    int TopicOf(const QWidget* window) const;
    void ReadLocks(const QKeyEvent& key);
    void ShowLocks(bool num, bool caps);

    bool num_ = false;
    bool caps_ = false;
};

}  // namespace zintra
