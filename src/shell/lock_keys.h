// Whether Num Lock and Caps Lock are on. The window system tells with each key that is pressed.
#pragma once

#include <QObject>
#include <functional>

namespace zintra {

class LockKeys : public QObject {
  public:
    explicit LockKeys(QObject* owner);

    std::function<void(bool num, bool caps)> OnChange = [](bool, bool) {};

  protected:
    bool eventFilter(QObject* target, QEvent* event) override;

  private:
    bool num_ = false;
    bool caps_ = false;
};

}  // namespace zintra
