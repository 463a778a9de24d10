#pragma once

#include <QString>
#include <functional>
#include <map>
#include <vector>

namespace quorvex {

/// Something that can be done now or, for a reason that the user can read, can't.
struct Command {
  std::function<void()> run;
  std::function<QString()> why_not;  ///< an empty answer: it can run now
  std::function<bool()> is_on;       ///< of switches
  QString menu_text;                 ///< in place of the usual one; empty: that one
  bool closes_windows = false;

  Command& WhyNot(std::function<QString()> reason) {
    why_not = std::move(reason);
    return *this;
  }
  Command& CheckedIf(std::function<bool()> on) {
    is_on = std::move(on);
    return *this;
  }
  /// It does something else here than in other windows, and is called so.
  Command& Called(QString text) {
    menu_text = std::move(text);
    return *this;
  }
  /// It may take a window or a document away: when posted, it waits until no other command runs.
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

  /// A second handler for a command is a fault of the program, and throws.
  Command& On(int id, std::function<void()> run);
  /// Commands that differ by their number alone, both ends included.
  void OnRange(int first, int last, std::function<void(int id)> run);

  /// None when this table doesn't know the command: whoever comes next on the route is asked.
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
