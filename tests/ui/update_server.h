// An update server on this computer: offers the files of a folder.
#pragma once

#include <QTcpServer>
#include <QTcpSocket>
#include <fstream>
#include <iterator>
#include <optional>
#include <string>

#include "platform/file_names.h"

namespace zintra {

class UpdateServer : public QTcpServer {
  public:
    explicit UpdateServer(Path folder) : folder_(std::move(folder)) {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket* client = nextPendingConnection();
            connect(client, &QTcpSocket::readyRead, this, [this, client] { Answer(*client); });
            connect(client, &QTcpSocket::disconnected, client, &QObject::deleteLater);
        });
    }
    std::string Address() const { return "http://127.0.0.1:" + std::to_string(serverPort()); }

    std::string Asked;           // the last request's first line
    std::optional<int> CutFrom;  // the connection breaks after so many bytes of a file
    std::string CutFile;
    bool Stalls = false;  // answers are never sent

  private:
    void Answer(QTcpSocket& client) {
        if (!client.canReadLine()) return;
        Asked = client.readLine().toStdString();
        client.readAll();
        if (Stalls) return;
        const std::size_t begin = Asked.find('/') + 1;
        const std::string name = Asked.substr(begin, Asked.find_first_of("? ", begin) - begin);
        std::ifstream file(folder_ / name, std::ios::binary);
        const std::string content{std::istreambuf_iterator<char>(file),
                                  std::istreambuf_iterator<char>()};
        const bool found = !content.empty();
        client.write(found ? "HTTP/1.1 200 OK\r\n" : "HTTP/1.1 404 Not Found\r\n");
        client.write(
            ("Content-Length: " + std::to_string(content.size()) + "\r\nConnection: close\r\n\r\n")
                .c_str());
        const bool cut = CutFrom && name == CutFile;
        client.write(content.data(), cut ? *CutFrom : static_cast<qint64>(content.size()));
        client.disconnectFromHost();
    }

    const Path folder_;
};

}  // namespace zintra
