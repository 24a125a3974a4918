#include "updater/server_connection.h"

#include <QEventLoop>
#include <QNetworkReply>
#include <QUrl>
#include <QUrlQuery>

#include "core/station/version.h"
#include "platform/error.h"
#include "platform/text.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

// The server learns which installation asks and what it runs, without the points.
QUrl AddressOf(const UpdateSettings& settings, std::string_view file) {
    QUrl address(QString::fromStdString(settings.Server), QUrl::StrictMode);
    if (!IsServerAddress(settings.Server) || !address.isValid() || address.host().isEmpty()) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "The address of the update server can't be used: " + settings.Server +
                               CrLf + "Please correct it in Update Setup.");
    }
    QString path = address.path();
    if (!path.endsWith('/')) path += '/';
    address.setPath(path + QString::fromUtf8(file.data(), static_cast<qsizetype>(file.size())));
    QUrlQuery query;
    query.addQueryItem("installation", Shown(settings.Installation));
    query.addQueryItem("version", QString::fromStdString(ProgramVersion).remove('.'));
    address.setQuery(query);
    return address;
}

// "" when all has come. A connection that breaks isn't always reported as an error.
std::string ProblemOf(const QNetworkReply& reply, std::size_t received) {
    if (reply.error() != QNetworkReply::NoError) {
        return ShownFromUtf8(reply.errorString().toStdString());
    }
    const QVariant length = reply.header(QNetworkRequest::ContentLengthHeader);
    return length.isValid() && length.toULongLong() != received ? "the connection broke" : "";
}

}  // namespace

std::string ServerConnection::Get(const UpdateSettings& settings, std::string_view file,
                                  long largest) {
    QNetworkRequest request(AddressOf(settings, file));
    request.setTransferTimeout(silence_);
    request.setAttribute(QNetworkRequest::CacheLoadControlAttribute,
                         QNetworkRequest::AlwaysNetwork);
    request.setRawHeader("Accept-Encoding", "identity");  // so that the length can be checked
    cancelled_ = false;
    bool tooLarge = false;
    std::string content;
    QEventLoop wait;
    reply_ = network_.get(request);
    const auto collect = [&] {
        const QByteArray part = reply_->readAll();
        tooLarge = tooLarge || static_cast<long>(content.size()) + part.size() > largest;
        if (!tooLarge) content.append(part.constData(), static_cast<std::size_t>(part.size()));
    };
    QObject::connect(reply_, &QNetworkReply::readyRead, &wait, [&] {
        collect();
        if (tooLarge) reply_->abort();
    });
    QObject::connect(reply_, &QNetworkReply::downloadProgress, &wait, [&](qint64 done, qint64 all) {
        if (all > 0) OnProgress(static_cast<double>(done) / static_cast<double>(all));
    });
    QObject::connect(reply_, &QNetworkReply::finished, &wait, &QEventLoop::quit);
    if (!reply_->isFinished()) wait.exec();
    if (reply_->error() == QNetworkReply::NoError) collect();
    const std::string problem = ProblemOf(*reply_, content.size());
    reply_->deleteLater();
    reply_ = nullptr;
    if (cancelled_) throw RuntimeError(ErrorNumber::DeviceIo, "The update was canceled.");
    if (tooLarge) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           "The update server sends more than there can be. It was dropped.");
    }
    if (!problem.empty()) {
        throw RuntimeError(ErrorNumber::DeviceIo, "The update server gave no answer: " + problem);
    }
    return content;
}

void ServerConnection::Cancel() {
    cancelled_ = true;
    if (reply_) reply_->abort();
}

}  // namespace zintra
