#pragma once

#include <QLocalServer>
#include <filesystem>
#include <optional>
#include <vector>

class QLocalSocket;

namespace quorvex {

// Copies of the program that the same user runs talk over a local socket, so that a file opened
// from the desktop appears in the copy that is running already.

/// What the desktop or the command line asks of the program.
struct ShellCommand {
  std::vector<std::filesystem::path> files = {};
  bool print = false;  ///< print each file after it is opened
};

/// The socket by which copies with this profile find each other; it is in the user's run-time
/// folder.
std::filesystem::path GetCopySocket(const std::filesystem::path& profile);

/// Hands the command's files over to the running copy, which comes to the front, also without
/// files. False when there is no such copy, or it doesn't answer.
bool ReachRunningCopy(const std::filesystem::path& socket, const ShellCommand& command);
/// Whether a copy of the program is listening there.
bool HasRunningCopy(const std::filesystem::path& socket);

/// Receives the commands that other copies hand over to this one.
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
