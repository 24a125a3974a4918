// Gets files from the update server.
#pragma once

#include <QNetworkAccessManager>
#include <QPointer>
#include <functional>
#include <string>
#include <string_view>

#include "core/station/update_settings.h"

class QNetworkReply;

namespace zintra {

class ServerConnection {
  public:
    static constexpr int SilenceAllowed = 30'000;  // in milliseconds

    explicit ServerConnection(int silenceAllowed = SilenceAllowed) : silence_(silenceAllowed) {}

    // Waits for the file while windows go on working. Raises a RuntimeError that tells the planner
    // why there is none; so does Cancel, which may be called meanwhile.
    std::string Get(const UpdateSettings& settings, std::string_view file, long largest);
    void Cancel();

    std::function<void(double share)> OnProgress = [](double) {};

  private:
    QNetworkAccessManager network_;
    QPointer<QNetworkReply> reply_;
    int silence_;
    bool cancelled_ = false;
};

}  // namespace zintra
