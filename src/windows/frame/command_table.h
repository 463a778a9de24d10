#pragma once

#include <QString>
#include <functional>
#include <map>
#include <vector>

namespace quorvex {

/// Something that the user can do, with a reason to show when it isn't possible now.
struct Command {
  std::function<void()> run;
  std::function<QString()> why_not;  ///< an empty text means that it can run now
  std::function<bool()> is_on;       ///< set only for commands that are switches
  QString menu_text;                 ///< replaces the usual menu text if it isn't empty
  bool closes_windows = false;

  Command& WhyNot(std::function<QString()> reason) {
    why_not = std::move(reason);
    return *this;
  }
  Command& CheckedIf(std::function<bool()> on) {
    is_on = std::move(on);
    return *this;
  }
  /// Gives the command another name in menus, because in this window it does something else.
  Command& Called(QString text) {
    menu_text = std::move(text);
    return *this;
  }
  /// Says that the command may close a window or a document. When it is posted, it then waits until
  /// no other command is running.
  Command& ClosesWindows() {
    closes_windows = true;
    return *this;
  }
};

/// The commands of a view, a document window or the main window:
///
///   commands.On(cmd::kCopy, [this] { Copy(); })
///       .WhyNot([this] { return HasBlock() ? QString() : tr("No text is marked."); });
class CommandTable {
 public:
  CommandTable() = default;
  CommandTable(const CommandTable&) = delete;
  CommandTable& operator=(const CommandTable&) = delete;

  /// Adds a command. Adding it twice is a programming error and throws.
  Command& On(int id, std::function<void()> run);
  /// Adds all commands from `first` to `last` with one function, which gets the id.
  void OnRange(int first, int last, std::function<void(int id)> run);

  /// The command; null when this table doesn't know it, and then the next one on the route is
  /// asked.
  Command* Find(int id);

 private:
  struct Range {
    int first;
    int last;
    std::function<void(int)> run;
  };

  std::map<int, Command> commands_;
  std::vector<Range> ranges_;
};

}  // namespace quorvex
