#include <map>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "interchange/other_systems/english_keys.h"
#include "interchange/other_transcripts/from_rtf.h"
#include "interchange/other_transcripts/premier_power_codes.h"

namespace quorvex {
namespace {

using namespace std::string_view_literals;

constexpr char kAttached = 0x04;  ///< in front of pending text that takes no blank
constexpr std::string_view kLowerCase = "\x0F\x01";
constexpr std::string_view kNoBlank = "\x15";
constexpr std::string_view kPlainParagraph = "\x1E";

enum Kind { kNormal, kQuestion, kAnswer, kColloquy, kContin, kParen, kUserStyle };

Kind KindOfStyleName(const std::string& name) {
  if (name == "QUESTION;") return kQuestion;
  if (name == "ANSWER;") return kAnswer;
  if (name == "COLLOQUY;") return kColloquy;
  if (name == "PAREN;" || name == "PAREN 2;") return kParen;
  for (char number = '1'; number <= '8'; ++number) {
    if (name == std::string("NORMAL ") + number + ';') return kUserStyle;
  }
  return name.find("CONTIN") != npos ? kContin : kNormal;
}

/// Begins a page header, whose text follows. We don't know the use of the last byte.
constexpr std::string_view kHeaderCommand = "\x1F\0\1 "sv;

/// Margins that a style letter switches on, until a paragraph of the usual kinds comes.
struct Margins {
  char letter;
  std::string_view on;
  std::string_view off;
};
constexpr Margins kMargins[] = {
    {'e', "\x1D\x13", "\x1D\x14"}, {'o', "\x1D\x15", "\x1D\x16"}, {'s', "\x1D\x02", "\x1D\x12"}};

class PremierPowerWriter {
 public:
  PremierPowerWriter(std::string_view rtf, std::string_view key_map)
      : rtf_(rtf), in_(rtf_.bytes()) {
    for (ByteCursor map(key_map); !map.AtEnd();) {
      const int style = StringToInt(map.TakeWhile("0123456789"));
      const auto* margins = std::ranges::find(kMargins, map.Take(), &Margins::letter);
      if (margins != std::end(kMargins)) style_margins_[style] = margins;
    }
  }

  std::string Write() {
    while (!in_.AtEnd()) ParseRtfGroup(kText, 0);
    WriteNglRecord();
    file_.append(WriteStrokes() ? "\1" : "\x81") += ' ';
    return std::move(file_);
  }

 private:
  /// What the characters of a group are.
  enum State {
    kText,
    kIgnored,
    kSteno,
    kUnread,
    kStyleSheet,
    kSystem,
    kLabel,
    kConflict,
    kPageHeader
  };

  // Records ---------------------------------------------------------------------------------------

  void WriteNglRecord(std::string_view text = {}) {
    is_at_start_ = false;
    WriteRecord(std::exchange(pending_, {}));
    WriteRecord(std::string(text));
  }

  /// Writes text, behind the strokes that wait for it.
  void WriteRecord(std::string text) {
    // A longer one would have the count that is the separator.
    constexpr std::size_t kLongest = 121;
    const bool only_blanks = text.find_first_not_of(' ') == npos;
    if (text.empty()) return;
    if (premier::IsClosingMark(text.front()) || (only_blanks && text.size() > 1)) {
      text.insert(0, " ");
    }
    if (text.front() == kAttached) text.erase(0, 1);
    if (text.starts_with("^ ") && CountChar(text, '^') == 1) text.erase(0, 2);
    if (text.empty()) return;
    // What stands between two words is no text of the strokes that wait.
    const bool is_joint = only_blanks || text == kNoBlank || text == kLowerCase;
    bool has_strokes = !is_joint && WriteStrokes();
    for (ByteCursor rest(text); !rest.AtEnd();) {
      const std::string_view piece = rest.Take(kLongest);
      const unsigned flag = std::exchange(has_strokes, false) ? 0 : premier::kWithoutStrokes;
      file_ += static_cast<char>(piece.size() | flag);
      file_ += piece;
    }
  }

  /// Writes the strokes that wait for their text. False when there are none.
  bool WriteStrokes() {
    if (strokes_.empty()) return false;
    file_ += static_cast<char>(strokes_.size());
    file_ += std::exchange(strokes_, {});
    return true;
  }

  void ReadSteno() {
    constexpr std::ptrdiff_t kMostStrokes = 31;  // of four bytes each
    WriteNglRecord();
    std::vector<std::string> strokes = SplitString(std::exchange(steno_, {}), '/');
    for (auto first = strokes.begin(); first != strokes.end();) {
      const auto end = first + std::min(kMostStrokes, strokes.end() - first);
      if (WriteStrokes()) file_.append("\2").append(kLowerCase);  // a text that shows nothing
      strokes_ = StenoTextToPackedKeys(JoinStrings({first, end}, '/'));
      first = end;
    }
  }

  // Groups ----------------------------------------------------------------------------------------

  void ParseRtfGroup(const State parent, int depth) {
    State state = parent;
    for (int unread_groups = 0; !in_.AtEnd();) {
      const char c = static_cast<char>(in_.Take());
      if (c == '}') {
        if (unread_groups-- == 0) break;
      } else if (c == '{') {
        depth < PrintableRtf::kDeepestGroup ? ParseRtfGroup(state, depth + 1)
                                            : static_cast<void>(++unread_groups);
      } else if (c != '\\') {
        ReadCharacter(c, state, parent);
      } else if (rtf_.IsAtControlWord()) {
        ReadControlWord(rtf_.TakeControlWord(), state);
      } else {
        ReadSymbol(state);
      }
    }
    if (state != kPageHeader) {
      EndGroup(state);
    } else if (parent != kPageHeader) {
      WriteHeader();
    }
  }

  void WriteHeader() {
    constexpr std::size_t kLongest = 100;
    const std::string header = std::exchange(header_, {});
    for (ByteCursor rest(header); !rest.AtEnd();) {
      WriteNglRecord(std::string(kHeaderCommand).append(rest.Take(kLongest)));
    }
  }

  void EndGroup(State state) {
    if (state == kSteno) ReadSteno();
    if (state == kStyleSheet) style_kinds_[style_] = KindOfStyleName(ToUpperCase(style_name_));
    if (state == kLabel) WriteNglRecord();
    if (state != kConflict) return;
    if (!after_blank_) WriteRecord(std::string(kNoBlank));
    WriteNglRecord();
    after_blank_ = false;
  }

  void ReadCharacter(char c, State state, State parent) {
    if (state == kSteno) steno_ += c;
    if (state == kStyleSheet) style_name_ += c;
    if (state == kPageHeader) header_ += c;
    if (state != kText && (state != kLabel || !writes_labels_)) return;
    if (c >= 'a' && c <= 'z' && std::string_view("'.:?!]}").find(last_) != npos) {
      WriteNglRecord(kLowerCase);
    }
    if (parent == kConflict) {
      pending_ += c;
    } else if (c == ' ' && in_.Peek() != ' ') {
      WriteNglRecord(pending_.find("--") != npos ? kLowerCase : "");
      after_blank_ = true;
    } else {
      AddToWord(c);
    }
    if (c != ' ') last_ = c;
    previous_kind_ = kContin;
    if (state == kLabel && pending_.ends_with(":  ")) pending_.pop_back();
  }

  void AddToWord(char c) {
    if (pending_.empty() && !after_blank_) {
      premier::IsClosingMark(c) ? pending_.push_back(kAttached) : WriteNglRecord(kNoBlank);
    }
    pending_ += c;
    if (c != ' ') after_blank_ = false;
  }

  void ReadSymbol(State& state) {
    if (in_.TakeIf('*')) {
      state = kIgnored;
      return;
    }
    const int mark = in_.Peek();
    const char symbol = rtf_.TakeSymbol();
    const char character = mark == '~' ? ' ' : mark == '_' ? '-' : symbol;
    if (state == kPageHeader) header_ += character;
    if (state != kText && state != kLabel && state != kConflict) return;
    previous_kind_ = kContin;
    if (mark == '~') return WriteNglRecord("\x11");
    if (mark == '_') {
      if (pending_.empty() && !after_blank_) pending_ += kAttached;
      last_ = '-';
    }
    pending_ += character;
    after_blank_ = false;
  }

  // Control words ---------------------------------------------------------------------------------

  void ReadControlWord(const PrintableRtf::ControlWord& word, State& state) {
    const auto& [name, number] = word;
    if (state == kPageHeader && name != "cxs") {
      if (name == "tab") header_ += ' ';
      if (name == "par") WriteHeader();
      return;
    }
    if (name.starts_with("cx")) return ReadCreWord(name.substr(2), state);
    if (state == kIgnored) return;
    if (name == "par" && state == kLabel) state = kText;
    if (name == "stylesheet") state = kStyleSheet;
    if (name == "info" || name == "fonttbl" || name == "footer") state = kUnread;
    if (name == "v") state = kIgnored;
    if (name == "s" && state == kStyleSheet) {
      style_ = number.value_or(0);
      style_name_.clear();
    } else if (name == "s") {
      BeginParagraph(number.value_or(0));
    } else if (name == "header") {
      state = kPageHeader;
    } else if (name != "i" || state != kSystem) {
      if (const std::string_view code = CodeOf(name, number.value_or(1)); !code.empty()) {
        WriteNglRecord(code);
      }
    }
  }

  std::string_view CodeOf(std::string_view name, int number) {
    if (name == "i") return number > 0 ? "\x1C" : "\x1C\x01";
    if (name == "b") return number != 0 ? "\x1C" : "\x1C\x01";
    if (name == "ul") return number != 0 ? "\x1C\x02" : "\x1C\x03";
    if (name == "super" || name == "sub")
      return (raised_ = name == "super") ? "\x1C\x06" : "\x1C\x08";
    if (name == "nosupersub") return raised_ ? "\x1C\x07" : "\x1C\x09";
    if (name == "tab") return "\x13";
    return name == "page" || name == "pagebb" ? "\x1D\x03\x10" : "";
  }

  void ReadCreWord(std::string_view name, State& state) {
    if (name == "s") {
      state = kSteno;
      steno_.clear();
    } else if (name == "t") {
      state = kUnread;
    } else if (name == "system") {
      state = kSystem;
    } else if (name == "p" || name == "a") {
      state = name == "p" ? kText : kLabel;
    } else if (name == "double" || name == "single") {
      WriteNglRecord(name == "double" ? "\x1D\x05\x21" : "\x1D\x04");
    } else if (name == "un") {
      WriteNglRecord();
      SkipUntranslate();
    } else if (name == "conf") {
      state = kConflict;
      is_first_choice_ = true;
      pending_ += "^ ";
    } else if (name == "c") {
      if (!std::exchange(is_first_choice_, false)) pending_ += premier::kBetweenChoices;
      state = kText;
    }
  }

  /// An untranslate that has strokes is written as these and an empty text, so its own text is
  /// skipped. Without strokes it is text like any other.
  void SkipUntranslate() {
    if (!WriteStrokes()) return;
    file_ += '\0';
    while (in_.TakeUpTo(" {}\\"), in_.Peek() == '\\' && in_.NextIsOneOf("_{}\\", 1)) in_.Take(2);
  }

  // Paragraphs ------------------------------------------------------------------------------------

  void BeginParagraph(int style) {
    const Kind kind = style_kinds_[style];
    after_blank_ = true;
    if (margins_ && kind != kContin && kind != kUserStyle) {
      WriteNglRecord(std::exchange(margins_, nullptr)->off);
    }
    if (const Margins* margins = style_margins_[style]) WriteNglRecord((margins_ = margins)->on);
    paragraph_ended_ = previous_kind_ == kNormal && kind != kNormal;
    if (paragraph_ended_) BreakParagraph();
    previous_kind_ = kind;
    writes_labels_ = kind != kQuestion && kind != kAnswer;
    if (kind == kQuestion) return OpenClass("\x16\x01\x81", "\x12\x81\x01");
    if (kind == kAnswer) return OpenClass("\x16\x00\x81\x01"sv, "\x12\x81\x00"sv);
    if (kind == kColloquy) return OpenClass("\x16\x02\x81", "\x12\x81\x02");
    if (kind == kContin || kind == kParen) {
      return OpenClass("\x16\x03\x65\x73", "\x12\x81\x03");
    }
    if (kind == kUserStyle || !is_at_start_) BreakParagraph();
  }

  void BreakParagraph() {
    WriteNglRecord(" ");
    file_ += premier::kSeparator;
    WriteNglRecord(kPlainParagraph);
  }

  void OpenClass(std::string_view opening, std::string_view closing) {
    const bool has_mark = last_ == '.' || last_ == '?';
    if (!has_mark && !paragraph_ended_) WriteNglRecord(kPlainParagraph);
    WriteNglRecord(opening);
    file_ += premier::kSeparator;
    WriteNglRecord(closing);
  }

  PrintableRtf rtf_;
  ByteCursor& in_;
  std::string file_;
  std::string pending_;
  std::string steno_;
  std::string strokes_;  ///< that wait for their text
  std::string header_;
  std::string style_name_;
  int style_ = 0;  ///< the style that is being defined
  std::map<int, Kind> style_kinds_;
  std::map<int, const Margins*> style_margins_;
  const Margins* margins_ = nullptr;
  Kind previous_kind_ = kContin;  ///< normal only while such a paragraph has no text
  char last_ = 0;
  bool is_at_start_ = true;
  bool after_blank_ = true;
  bool paragraph_ended_ = false;  ///< BreakParagraph has ended the one before
  bool is_first_choice_ = false;
  bool raised_ = false;
  bool writes_labels_ = false;  ///< as text; questions and answers bring theirs along
};

}  // namespace

std::string ExportPremierPower(std::string_view rtf, std::string_view key_map) {
  return PremierPowerWriter(rtf, key_map).Write();
}

}  // namespace quorvex
