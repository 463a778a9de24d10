#include "app/running_copy.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QStringList>

#include "core/files/files.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

constexpr int kPatience = 10'000;          // milliseconds; the other copy may be busy
constexpr qint64 kLongestRequest = 65536;  // bytes

bool Connect(QLocalSocket& socket, const std::filesystem::path& path) {
  socket.connectToServer(PathToQt(path));
  return socket.waitForConnected(kPatience);
}

}  // namespace

std::filesystem::path GetCopySocket(const std::filesystem::path& profile) {
  constexpr int kDigits = 16;  // a socket's path can have little more than 100 characters
  const QByteArray digest =
      QCryptographicHash::hash(profile.lexically_normal().c_str(), QCryptographicHash::Sha256);
  // Qt makes sure that the run-time folder belongs to the user alone.
  const QString folder = qEnvironmentVariableIsEmpty("XDG_RUNTIME_DIR")
                             ? QString()
                             : QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
  return (folder.isEmpty() ? GetTempEnvironmentFolder() : PathFromQt(folder)) /
         ("quorvex-" + digest.toHex().left(kDigits).toStdString());
}

bool HasRunningCopy(const std::filesystem::path& path) {
  QLocalSocket socket;
  return Connect(socket, path);
}

bool ReachRunningCopy(const std::filesystem::path& path, const ShellCommand& command) {
  QLocalSocket socket;
  if (!Connect(socket, path)) return false;
  QStringList names;
  for (const std::filesystem::path& file : command.files) names.append(PathToQt(file));
  QByteArray request;
  QDataStream stream(&request, QIODevice::WriteOnly);
  stream << names << command.print;
  socket.write(request);
  // The answer is any byte: the request has been understood.
  return socket.waitForBytesWritten(kPatience) && socket.waitForReadyRead(kPatience);
}

bool CopyListener::Listen(const std::filesystem::path& path) {
  if (HasRunningCopy(path)) return false;
  // What a crash has left behind would keep the name occupied.
  QLocalServer::removeServer(PathToQt(path));
  server_.setSocketOptions(QLocalServer::UserAccessOption);
  connect(&server_, &QLocalServer::newConnection, this, &CopyListener::Greet, Qt::UniqueConnection);
  return server_.listen(PathToQt(path));
}

void CopyListener::Greet() {
  while (QLocalSocket* socket = server_.nextPendingConnection()) {
    connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
    connect(socket, &QLocalSocket::readyRead, this, [this, socket] { Read(*socket); });
    if (socket->bytesAvailable() > 0) Read(*socket);
  }
}

void CopyListener::Read(QLocalSocket& socket) {
  if (socket.bytesAvailable() > kLongestRequest) {
    socket.abort();
    return;
  }
  QDataStream stream(&socket);
  stream.startTransaction();
  QStringList names;
  ShellCommand command;
  stream >> names >> command.print;
  if (!stream.commitTransaction()) return;
  socket.write("!");
  socket.flush();
  for (const QString& name : names) command.files.push_back(PathFromQt(name));
  // Opening a file may show a message, under which the socket would be deleted in mid-read.
  QMetaObject::invokeMethod(
      this, [this, command] { emit CommandReceived(command); }, Qt::QueuedConnection);
}

}  // namespace quorvex
