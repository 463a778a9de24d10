#include "translation/globals/entry_text.h"

#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dictionary/dix_entry.h"

namespace quorvex {

namespace {

constexpr int kForms = 3;
constexpr std::string_view kLockCommand = "{~}";
constexpr std::string_view kLockCharacter = "\x10";
constexpr auto kNone = std::string_view::npos;

constexpr SpecialEntry kSpecialEntries[] = {
    {"Lock-space (Ctrl+`)", kLockCommand},
    {"Delete space", "{^}"},
    {"Prefix", "{x^}"},
    {"Suffix", "{^x}"},
    {"Glue", "{&x}"},
    {"Cap next", "{-|}"},
    {"Cap previous", "{|-}"},
    {"Question (F3)", "{Q}"},
    {"Answer (F4)", "{A}"},
    {"Speaker (F2)", "{S:x}"},
    {"Period (Ctrl+.)", "{.}"},
    {"Question mark (Ctrl+/)", "{?}"},
    {"Comma (Ctrl+,)", "{,}"},
    {"Soft comma (Ctrl+<)", "{,?}"},
    {"Semicolon (Ctrl+;)", "{;}"},
    {"Colon (Shift+Ctrl+;)", "{:}"},
    {"New paragraph", "{N}"},
    {"Centered", "{C}"},
    {"Parenthetical", "{P}"},
    {"Fixed line", "{F}"},
    {"User paragraph", "{Ux}"},
    {"Print command", "{PRT:x}"},
    {"Paragraph type", "{PGH:x}"},
    {"Autoinclude", kIncludeCommand},
    {"Number flag", "{#x}"},
    {"Font number", "{FN:x}"},
    {"Font name", "{F:x}"},
    {"Attribute", "{A:x}"},
    {"Underline", "{u}"},
    {"Bold", "{b}"},
    {"Italics", "{i}"},
    {"Normal", "{n}"},
    {"Execute macro", "{M:x}"},
    {"All caps tran", "{ALLCAPS}"},
    {"Capitalize words", "{CAPON}"},
    {"Turn off caps", "{CAPOFF}"},
    {"Delete stroke", "{DELETE}"},
    {"Decimal point", "{DECIMAL}"},
    {"Blank captions", "{BLANK}"},
    {"Flush captions", "{FLUSH}"},
    {"Position captions", "{POS:x}"},
    {"Literal case", "{l1}x{l0}"},
    {"Slop stroke", kSlopCommand},
};

/// Commands are told apart by their letter case, so only the text between them changes.
template <typename Change>
std::string ChangeOutsideBraces(std::string_view text, Change change) {
  std::string changed = change(text);
  if (changed.size() != text.size()) return changed;
  bool inside = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '{' || text[i] == '}') inside = text[i] == '{';
    if (inside) changed[i] = text[i];
  }
  return changed;
}

std::string AsTitle(std::string_view text) {
  std::string title = CapitalizeWords(text);
  if (!title.empty()) title.front() = ToUpperChar(title.front());
  return title;
}

}  // namespace

std::pair<std::string, int> SpecialEntry::Insertion() const {
  std::string text(command);
  const std::size_t argument = std::min(text.find('x'), text.size());
  text.erase(argument, 1);
  return {text, static_cast<int>(argument)};
}

std::span<const SpecialEntry> SpecialEntries() { return kSpecialEntries; }

std::string CycleCapitals(std::string_view text, int press) {
  constexpr std::string (*kChanges[kForms])(std::string_view) = {AsTitle, ToUpperCase, ToLowerCase};
  return ChangeOutsideBraces(text, kChanges[press % kForms]);
}

std::string LockSpaceCycle::Press(const std::string& text) {
  if (text != shown_) {
    text_ = text;
    press_ = 0;
  }
  shown_ = text_;
  ++press_;
  if (press_ % kForms != 0) ReplaceAll(shown_, " ", kLockCommand);
  if (press_ % kForms == 2) ReplaceAll(shown_, kLockCommand, "-");
  return shown_;
}

std::string WithLockSpaces(std::string text) {
  ReplaceAll(text, kLockCommand, kLockCharacter);
  return text;
}

std::string WithLockSpaceCommands(std::string text) {
  ReplaceAll(text, kLockCharacter, kLockCommand);
  return text;
}

std::string BalanceBraces(std::string_view text) {
  std::string balanced;
  bool is_open = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == '{' && is_open) balanced += '}';
    if (c == '{' || c == '}') is_open = c == '{';
    balanced += c;
    if (c == '_' && i + 1 < text.size()) balanced += text[++i];
  }
  return is_open ? balanced + '}' : balanced;
}

std::string KeepUnderscores(std::string_view text) {
  constexpr std::string_view kSpecial = "_{}\\~";
  std::string kept;
  bool is_inside = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c == '{' || c == '}') is_inside = c == '{';
    kept += c;
    if (c != '_' || i + 1 == text.size()) continue;
    const char next = text[i + 1];
    const bool is_last_blank = next == ' ' && i + 2 == text.size();
    if (is_inside || is_last_blank || kSpecial.find(next) != kSpecial.npos) {
      kept += text[++i];
    } else {
      kept += c;
    }
  }
  return kept;
}

std::vector<std::string> FindMisspellings(std::string_view text) {
  std::vector<std::string> misspelled;
  std::string word;
  bool inside = false;
  for (const char c : std::string(text) + ' ') {
    if (!inside && (IsWordCharNotHyphen(c) || c == '\'')) {
      word += c;
      continue;
    }
    if (!SpellCheckWord(word)) misspelled.push_back(word);
    word.clear();
    if (c == '{' || c == '}') inside = c == '{';
  }
  return misspelled;
}

std::optional<std::string> TakeComment(std::string& text) {
  constexpr std::string_view kMark = "~~";
  const std::size_t mark = text.find(kMark);
  if (mark == kNone || mark == 0) return {};
  std::string comment = text.substr(mark + kMark.size());
  text.resize(mark);
  return comment;
}

std::optional<std::string> ReadAutoreplacement(std::string_view text) {
  const std::size_t equals = text.find('=');
  if (equals == kNone || equals == 0 || equals + 1 == text.size()) return {};
  if (!std::ranges::all_of(text.substr(0, equals), [](char c) { return IsWordChar(c); })) return {};
  return std::string(text.substr(equals + 1));
}

std::string SoundsOf(const DixEntry& entry) {
  std::string sounds;
  for (std::size_t i = 0; i < StrokeCount(entry.key); ++i) {
    sounds += StrokeToStenoText({.layout = entry.GetLayout(), .keys = KeysAt(entry.key, i)},
                                StenoForm::kPhonetic);
  }
  return sounds;
}

}  // namespace quorvex
