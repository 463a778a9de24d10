#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"
#include "interchange/dictionaries/cre_entry.h"
#include "interchange/dictionaries/entry_commands.h"
#include "interchange/dictionaries/entry_texts.h"

namespace quorvex {
namespace {

constexpr std::pair<std::string_view, std::string_view> kCommands[] = {
    {"", " "},
    {"$", "\\cxnoend "},
    {"/</></|.", "\\cxfl "},
    {"/?TAB/</>", "\\tab "},
    {"-|", "\\cxfc "},
    {"A", "\\par\\s2 {\\cxa A   }"},
    {"BLANK", "\\cxsgcaptionclear "},
    {"C", "\\par\\s8 "},
    {"DECIMAL", "\\cxds .\\cxds "},
    {"DELETE", "\\cxdstroke "},
    {"F", "\\par\\s0 "},
    {"FLUSH", "\\cxsgcaptionflush "},
    {"N", "\\par\\s4 "},
    {"NULL", "\\cxtbreak "},
    {"P", "\\par\\s7 "},
    {"PRT:Page break", "\\page "},
    {"Q", "\\par\\s1 {\\cxa Q   }"},
    {"~", "\\~"}};

constexpr std::pair<std::string_view, std::string_view> kMarks[] = {
    {".", ".  "}, {",", ", "},  {"?", "?  "}, {";", "; "},
    {":", ":  "}, {"!", "!  "}, {",?", ", "}, {";?", "; "}};

struct Attribute {
  std::string_view command;
  std::string_view on;
  std::string_view off;
};
constexpr Attribute kAttributes[] = {{"u", "\\ul ", "\\ul0 "},
                                     {"b", "\\b ", "\\b0 "},
                                     {"i", "\\i ", "\\i0 "},
                                     {"superon", "\\super ", "\\nosupersub "},
                                     {"subon", "\\sub ", "\\nosupersub "}};

bool IsPlain(char c) {
  return IsDigitChar(static_cast<unsigned char>(c)) || IsLetter(c) || c == ' ' || c == '\'' ||
         c == '-';
}

/// Whether every program reads the text as we write it.
bool IsPlainText(std::string_view text) {
  return !text.empty() && text != "CAPON" && text != "CAPOFF" && text.front() != ' ' &&
         text.back() != ' ' && text.back() != '-' && std::ranges::all_of(text, IsPlain) &&
         text.find('\xFF') == std::string::npos;
}

std::string Escaped(char c) { return "\\'" + ByteToHex(static_cast<std::uint8_t>(c)); }

/// Spells an entry for other programs, which are to show its words and none of our commands.
class CreSpeller {
 public:
  std::string Spell(std::string_view text) {
    const bool is_conflict = text.starts_with('\\');
    if (is_conflict) text.remove_prefix(1);
    while (!text.empty()) {
      const char c = text.front();
      text.remove_prefix(1);
      if (c == '{') {
        const std::string_view command = TakeCommand(text);
        SpellCommand(command, text);
      } else if (c == '\\' && is_conflict) {
        EndAttributes();
        cre_ += "}|{\\cxc ";
        blank_ = Blank::kNone;
      } else {
        if (c != ' ') KeepApart();
        if (c == '_' && !text.empty()) {
          cre_ += Escaped(text.front());
          text.remove_prefix(1);
        } else {
          SpellCharacter(c);
        }
        blank_ = c == ' ' ? Blank::kNone : Blank::kAtCommand;
      }
    }
    return is_conflict ? "{\\cxconf [{\\cxc " + cre_ + "}]}" : std::move(cre_);
  }

 private:
  void SpellCharacter(char c) {
    if (c == kTieSpace) {
      cre_ += "\\~";
    } else if (c == static_cast<char>(kTab)) {
      cre_ += "\\tab ";
    } else if (c == '\\' || c == '^' || c == '_' || c == '\xFF') {
      cre_ += Escaped(c);
    } else if (static_cast<unsigned char>(c) >= ' ' && c != '}') {
      cre_ += c;
    }
  }

  /// The words inside a command, where "~" is a space that keeps them together, and a brace
  /// nothing.
  void SpellWords(std::string_view words) {
    for (std::size_t i = 0; i < words.size(); ++i) {
      if (words[i] == '_' && i + 1 < words.size()) {
        cre_ += Escaped(words[++i]);
      } else if (words[i] != '{') {
        SpellCharacter(words[i] == '~' ? kTieSpace : words[i]);
      }
    }
  }

  void SpellCommand(std::string_view command, std::string_view behind) {
    const auto* known = std::ranges::find(kCommands, command,
                                          &std::pair<std::string_view, std::string_view>::first);
    const auto* attribute = std::ranges::find(kAttributes, command, &Attribute::command);
    const bool is_word = HoldsWords(command);
    const bool is_apart = is_word && !command.starts_with('^');
    if (is_apart || attribute != std::end(kAttributes) || command == "n" || command == "-|") {
      if (blank_ == Blank::kAtCommand) blank_ = Blank::kDue;
    } else {
      blank_ = Blank::kNone;
    }
    if (is_apart) KeepApart();
    if (known != std::end(kCommands)) {
      cre_ += known->second;
    } else if (attribute != std::end(kAttributes)) {
      cre_ += attribute->on;
      open_.push_back(attribute);
    } else if (command == "n") {
      EndAttributes();
    } else if (IsMarkCommand(command)) {
      const auto* mark =
          std::ranges::find(kMarks, command, &std::pair<std::string_view, std::string_view>::first);
      cre_.append(command.starts_with(' ') ? "{\\cxp " : "{\\cxp")
          .append(mark == std::end(kMarks) ? command : mark->second) += '}';
    } else if (is_word) {
      SpellWord(command);
    } else {
      SpellNamedCommand(command, behind);
    }
  }

  void SpellWord(std::string_view word) {
    for (bool is_first = true; const std::string& words : SplitString(word, '^')) {
      if (!std::exchange(is_first, false)) cre_ += "\\cxds ";
      SpellWords(words);
    }
    if (!word.ends_with('^')) blank_ = Blank::kDue;
  }

  void SpellNamedCommand(std::string_view command, std::string_view behind) {
    const auto spell = [&](std::string_view opening, std::size_t name, std::string_view closing) {
      cre_ += opening;
      SpellWords(command.substr(name));
      cre_ += closing;
    };
    if (command.starts_with("S:")) return spell("\\par\\s3 {\\cxa ", 2, ":  }");
    if (command.starts_with("#")) return spell("{\\*\\cxnumflag ", 1, "}");
    if (command.starts_with("&-")) return spell("{\\cxstit ", 2, "}");
    if (command.starts_with("&")) return spell("{\\cxfing ", 1, "}");
    if (command.starts_with("<")) {
      return behind.empty() ? spell("\\cxinc ", 1, "") : spell("{\\cxinc ", 1, "}");
    }
    if (command.starts_with("U:")) return spell("", 2, "");
  }

  /// Writes the blank between two words that only a command of ours has kept apart so far, since
  /// other programs see the words alone.
  void KeepApart() {
    if (std::exchange(blank_, Blank::kNone) == Blank::kDue) cre_ += ' ';
  }

  void EndAttributes() {
    for (const Attribute* attribute : open_) cre_ += attribute->off;
    open_.clear();
  }

  std::string cre_;
  std::vector<const Attribute*> open_;
  /// Whether the blank behind the last word still has to be written.
  enum class Blank { kNone, kAtCommand, kDue } blank_ = Blank::kNone;
};

}  // namespace

std::string InternalEntryTextToCre(std::string_view text) {
  if (IsPlainText(text)) return std::string(text);
  std::string cre = CreSpeller().Spell(text);
  std::string learned;
  if (CreEntryTextToInternal(cre, learned) != text) {
    cre.append("{\\*\\cxcsi ").append(CreEntry::kOwnText).append(EscapeForCre(text)) += '}';
  }
  return cre;
}

std::string EscapeForCre(std::string_view text) {
  std::string cre;
  for (const char c : text) {
    const bool is_safe = c >= ' ' && c != '\\' && c != '{' && c != '}';
    cre += is_safe ? std::string(1, c) : Escaped(c);
  }
  return cre;
}

}  // namespace quorvex
