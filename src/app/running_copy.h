#pragma once

#include <QLocalServer>
#include <filesystem>
#include <optional>
#include <vector>

class QLocalSocket;

namespace quorvex {

// Copies of the program that the same user runs talk over a local socket: files that are opened
// from outside appear in the copy that is there already.

/// What the desktop or the command line asks of the program.
struct ShellCommand {
  std::vector<std::filesystem::path> files = {};
  bool print = false;  ///< each one, after it is opened
};

/// Where the copies that share this profile meet: in the user's own run-time folder.
std::filesystem::path GetCopySocket(const std::filesystem::path& profile);

/// Hands files over to the running copy; none only bring it to the front. False when there is no
/// such copy, or it doesn't answer.
bool ReachRunningCopy(const std::filesystem::path& socket, const ShellCommand& command);
/// Whether one is there.
bool HasRunningCopy(const std::filesystem::path& socket);

/// The running copy's side.
class CopyListener : public QObject {
  Q_OBJECT

 public:
  /// False when another copy listens already.
  bool Listen(const std::filesystem::path& socket);
  void Close() { server_.close(); }

 signals:
  void CommandReceived(const ShellCommand& command);

 private:
  void Greet();
  void Read(QLocalSocket& socket);

  QLocalServer server_;
};

}  // namespace quorvex
