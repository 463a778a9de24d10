#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "interchange/dictionaries/entry_commands.h"
#include "interchange/dictionaries/entry_texts.h"

namespace quorvex {
namespace {

using namespace std::string_view_literals;

constexpr char kGlue = '\x11';
constexpr char kAttachCode = '\x15';

/// The writer knows no other commands of ours. It would show their letters as words.
constexpr std::pair<std::string_view, std::string_view> kCommands[] = {
    {"Q", "\x16\x01"}, {"A", "\x16\x00"sv}, {"N", "\x16\x03"}, {"P", "\x16\x04"},
    {"F", "\x1E"},     {"C", "\x1E"},       {"~", "\x11"},     {"DECIMAL", "\x15.\x15"}};

class StenturaSpeller {
 public:
  std::string Spell(std::string_view text) {
    while (!text.empty()) {
      const char c = text.front();
      text.remove_prefix(1);
      if (c == '{') {
        SpellCommand(TakeCommand(text));
      } else if (c == '_' && !text.empty()) {
        SpellCharacter(text.front());
        text.remove_prefix(1);
      } else if (c != '}') {
        SpellCharacter(c);
      }
    }
    return std::move(spelled_);
  }

 private:
  void SpellCommand(std::string_view command) {
    const auto* known = std::ranges::find(kCommands, command,
                                          &std::pair<std::string_view, std::string_view>::first);
    if (known != std::end(kCommands)) {
      spelled_ += known->second;
    } else if (command.starts_with("S:")) {
      spelled_ += "\x16\x02";
      SpellWords(command.substr(2));
      spelled_ += ':';
    } else if (command.starts_with('&')) {
      spelled_ += kGlue;
      SpellWords(command.substr(1));
    } else if (IsMarkCommand(command)) {
      spelled_ += command;
    } else if (HoldsWords(command)) {
      begins_word_ = !command.starts_with('^');
      SpellWords(command);
      begins_word_ = !command.ends_with('^');
    } else {
      begins_word_ = true;
    }
  }

  /// The words inside a command, where "~" and "^" have a meaning.
  void SpellWords(std::string_view words) {
    for (std::size_t i = 0; i < words.size(); ++i) {
      if (words[i] == '_' && i + 1 < words.size()) {
        SpellCharacter(words[++i]);
      } else if (words[i] != '{') {
        SpellCharacter(words[i] == '~' ? kGlue : words[i] == '^' ? kAttachCode : words[i]);
      }
    }
  }

  void SpellCharacter(char c) {
    // Only a command of ours has kept the two words apart so far.
    const bool is_apart = std::exchange(begins_word_, false) && IsWordChar(c) &&
                          !spelled_.empty() && spelled_.back() > ' ';
    if (is_apart) spelled_ += ' ';
    spelled_ += c;
  }

  std::string spelled_;
  bool begins_word_ = false;  ///< a command stands between the last word and the next
};

}  // namespace

std::string InternalEntryTextToStentura(std::string_view text) {
  return StenturaSpeller().Spell(text);
}

}  // namespace quorvex
