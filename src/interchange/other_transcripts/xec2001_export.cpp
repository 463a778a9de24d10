#include <map>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "interchange/other_systems/english_keys.h"
#include "interchange/other_transcripts/from_rtf.h"
#include "interchange/other_transcripts/xec2001_file.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {
namespace {

using namespace std::string_view_literals;

std::string MakeHeader() {
  constexpr auto kPage =
      "\x01\x00\x1C\x00\x40\x0C\x08\xB4\x00\x24\x00\x10\x02\x04\x0C\x00"
      "\x00\x9C\x03\x10\x00\x48\x00\x08\x00\xE8\x01\xAE\x00\xBA\x03"sv;
  constexpr auto kPageEnd = "\x01\x00\x00\x7D\xFF\xFF"sv;
  constexpr auto kPageTrailer = "\x10\x01\x04"sv;
  constexpr std::pair<std::size_t, std::string_view> kFields[] = {
      {0, "INFO40A"},
      {8, "\x85"},
      {10, "\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x35"},
      {42, "QUORVEX8.NT"},
      {54, "GLOBALS"},
      {63, "\x64"},
      {66, "COLOR"},
      {88, "\x08\x00\x0E\x00\x14\x00\x29\x00"sv},
      {98, "\x18\x00\x1C\x00\x20\x00\x24\x00\x28\x00\x01\x00\x01\x00"sv},
      {118, "\x4C"},
      {258, kPage},
      {297, kPageEnd},
      {492, kPageTrailer},
      {514, kPage},
      {553, kPageEnd},
      {748, kPageTrailer}};
  std::string header(xec::kHeaderSize, '\0');
  for (const auto& [place, bytes] : kFields) header.replace(place, bytes.size(), bytes);
  return header;
}

/// Puts words and their strokes into units.
class TrfUnits {
 public:
  /// A word without strokes is text that was typed.
  void BeginWord(std::vector<EnglishKeys> strokes) {
    constexpr std::size_t kMostStrokes = 255;
    // Line ends and commands in front of the first word go with it.
    if (strokes_ || has_visible_text_) EndWord();
    strokes.resize(std::min(strokes.size(), kMostStrokes));
    strokes_ = std::move(strokes);
  }

  void AppendTrfRecord(std::string_view bytes, bool is_visible = false) {
    constexpr std::size_t kLongestWord = 1024;
    for (ByteCursor rest(bytes); !rest.AtEnd();) {
      if (word_.size() == kLongestWord) EndWord();
      word_ += rest.Take(kLongestWord - word_.size());
      has_visible_text_ = has_visible_text_ || is_visible;
    }
  }

  std::string Finish() {
    if (strokes_ || !word_.empty()) EndWord();
    FlushTrfBlock(true);
    return std::move(file_);
  }

 private:
  void EndWord() {
    constexpr std::size_t kFullText = 6144;
    constexpr std::size_t kFullIndex = 3072;
    if (text_.size() + word_.size() > kFullText || index_.size() > kFullIndex ||
        xec::kOverflowStart + overflow_.size() == xec::kTrailerStart) {
      FlushTrfBlock(false);
    }
    std::size_t count = word_.size();
    if (count > xec::kCountBits) {
      overflow_ += static_cast<char>(count);
      count = xec::kLongCount | count >> 8;
    }
    index_ += static_cast<char>(marker_ | count);
    StenoToXecKeys(strokes_.value_or(std::vector<EnglishKeys>()));
    text_ += std::exchange(word_, {});
    strokes_.reset();
    has_visible_text_ = false;
  }

  void StenoToXecKeys(std::vector<EnglishKeys> strokes) {
    constexpr EnglishKeys kAllKeys = 0x3FFFFF;
    // Strokes without keys would end the index. A word that has no others keeps one.
    std::erase(strokes, 0);
    if (strokes.empty()) strokes.push_back(0);
    const unsigned further = std::exchange(marker_, marker_ ^ xec::kWordMarker);
    for (unsigned marker = marker_; const EnglishKeys stroke : strokes) {
      const EnglishKeys keys = stroke & kCommandKeyBit ? kAllKeys : stroke;
      index_ += {static_cast<char>(std::exchange(marker, further) | keys >> 16),
                 static_cast<char>(keys >> 8), static_cast<char>(keys)};
    }
  }

  void FlushTrfBlock(bool is_last) {
    const char end = is_last ? '\x04' : xec::kTextEnd;
    text_ += {xec::kTextEnd, end};
    text_.resize(xec::kTextSize);
    text_.back() = xec::kTextEnd;
    index_.resize(xec::kOverflowStart);
    index_ += std::exchange(overflow_, {});
    index_.resize(xec::kTrailerStart);
    index_.append("\xFF\x7F\x50\x46\x00\x00\xFF"sv) += end;
    file_.append(std::exchange(text_, {})).append(std::exchange(index_, {}));
  }

  std::string file_ = MakeHeader();
  std::string text_;
  std::string index_;
  std::string overflow_;
  unsigned marker_ = 0;
  std::string word_;
  std::optional<std::vector<EnglishKeys>> strokes_;
  bool has_visible_text_ = false;
};

class XecWriter {
 public:
  explicit XecWriter(std::string_view rtf) : rtf_(rtf), in_(rtf_.bytes()) {}

  std::string Write() {
    while (!in_.AtEnd()) ExportXecGroup(kBody, 0);
    return units_.Finish();
  }

 private:
  /// What the characters of a group are.
  enum Kind { kBody, kConflict, kSteno, kStyleSheet, kHeader, kIgnored };

  /// The indents of a paragraph, in columns.
  struct Indents {
    int left = 0;
    int first_line = 0;
    std::optional<int> right;
    bool operator==(const Indents&) const = default;
  };

  void ExportXecGroup(const Kind parent, int depth) {
    Kind kind = parent;
    for (int unread_groups = 0; !in_.AtEnd();) {
      const char c = static_cast<char>(in_.Take());
      if (c == '{' || c == '}') EndUntranslate();
      if (c == '}') {
        if (unread_groups-- == 0) break;
      } else if (c == '{') {
        depth < PrintableRtf::kDeepestGroup ? ExportXecGroup(kind, depth + 1)
                                            : static_cast<void>(++unread_groups);
      } else if (c != '\\') {
        ReadCharacter(c, kind);
      } else if (rtf_.IsAtControlWord()) {
        ReadControlWord(rtf_.TakeControlWord(), kind);
      } else {
        ReadSymbol(kind);
      }
    }
    if (kind == parent) return;
    if (kind == kSteno) units_.BeginWord(ReadEnglishSteno(std::exchange(steno_, {})));
    if (kind == kHeader) units_.AppendTrfRecord("}");
  }

  void ReadSymbol(Kind& kind) {
    if (in_.TakeIf('*')) {
      kind = kIgnored;
      return;
    }
    const bool is_hex = in_.Peek() == '\'';
    const char symbol = rtf_.TakeSymbol();
    // Braces would be read as a conflict.
    const std::size_t known = is_hex ? std::string_view::npos : "_~{}"sv.find(symbol);
    ReadCharacter(known == std::string_view::npos ? symbol : "-`()"[known], kind);
  }

  void ReadCharacter(char c, Kind kind) {
    if (kind == kSteno) steno_ += c;
    if (c < ' ' || c > '~') return;
    if (kind == kHeader) units_.AppendTrfRecord({&c, 1});
    if (kind != kBody && kind != kConflict) return;
    if (!IsLetter(c) && !IsDigitChar(c) && "*-/#"sv.find(c) == std::string_view::npos) {
      EndUntranslate();
    }
    if (kind == kConflict && (c == '[' || c == ']')) c = c == '[' ? '{' : '}';
    WriteText(c);
  }

  void WriteText(char c) {
    units_.AppendTrfRecord(std::string(std::exchange(blanks_owed_, 0), ' '));
    if (underline_) c = static_cast<char>(c | xec::kUnderlined);
    units_.AppendTrfRecord({&c, 1}, true);
  }

  void EndUntranslate() {
    if (std::exchange(in_untranslate_, false)) WriteText('>');
  }

  void WriteCommand(std::string_view command, char kind = xec::kCommand) {
    EndUntranslate();
    units_.AppendTrfRecord(std::string("\r\n") + kind + std::string(command));
  }

  void ReadControlWord(const PrintableRtf::ControlWord& word, Kind& kind) {
    const std::string_view name = word.name;
    const int number = word.number.value_or(0);
    if (name.starts_with("cx")) return ReadCreWord(word, kind);
    if (name == "fonttbl" || name == "info" || name == "footer") kind = kIgnored;
    if (name == "stylesheet") kind = kStyleSheet;
    if (kind == kIgnored || kind == kHeader) return;
    if (name == "s") {
      style_ = number;
      if (kind != kStyleSheet) BeginParagraph();
    } else if (name == "ul") {
      underline_ = word.number != 0;
    } else if (name == "tab") {
      ReadCharacter(' ', kind);
    } else if (name == "page" || name == "pagebb") {
      WriteCommand(" ", xec::kPageCommand);
    } else if (name == "pgnstarts") {
      WriteCommand(IntToString(number) + ' ', xec::kPageCommand);
    } else if (name == "header") {
      WriteCommand("h1 ");
      kind = kHeader;
    } else {
      ReadMeasure(name, number);
    }
  }

  void ReadMeasure(std::string_view name, int twips) {
    constexpr int kWidest = 32'000;
    twips = std::clamp(twips, -kWidest, kWidest);
    if (name == "paperw") page_width_ = twips;
    if (name == "margl") left_margin_ = twips;
    if (name == "margr") right_margin_ = twips;
    const int text_width = page_width_ - left_margin_ - right_margin_;
    if (name == "margr") usual_right_ = text_width / kTwipsPerColumn;
    if (name == "li") styles_[style_].left = twips / kTwipsPerColumn;
    if (name == "fi") styles_[style_].first_line = twips / kTwipsPerColumn;
    if (name == "ri") styles_[style_].right = (text_width - twips) / kTwipsPerColumn;
  }

  void ReadCreWord(const PrintableRtf::ControlWord& word, Kind& kind) {
    const std::string_view name = word.name.substr(2);
    if (name == "s") {
      kind = kSteno;
    } else if (name == "system") {
      kind = kIgnored;
    } else if (name == "a") {
      kind = kBody;
    } else if (kind != kBody && kind != kConflict) {
      return;
    } else if (name == "conf" || name == "c") {
      kind = name == "conf" ? kConflict : kBody;
    } else if (name == "linenum" || name == "pagenum") {
      WriteCommand(std::string{name.front(), 'n', word.number == 0 ? 'n' : 'y', ' '});
    } else if (name == "double" || name == "single") {
      units_.AppendTrfRecord(std::string{xec::kCommand, name.front()} + "s \r\n");
    } else if (name == "un") {
      EndUntranslate();
      WriteText('<');
      in_untranslate_ = true;
    }
  }

  void BeginParagraph() {
    EndUntranslate();
    Indents now = styles_[style_];
    now.right = now.right.value_or(usual_right_);
    if (now != written_) WriteCommand(MarginCommand(now));
    written_ = now;
    units_.AppendTrfRecord("\r\n");
    blanks_owed_ = std::max(now.first_line, 0);
  }

  std::string MarginCommand(const Indents& now) const {
    std::string command = "lm" + IntToString(now.left + std::min(now.first_line, 0));
    if (now.first_line < 0) command += ",in" + IntToString(-now.first_line);
    if (now.right != written_.right) command += ",rm" + IntToString(*now.right);
    return command + ' ';
  }

  PrintableRtf rtf_;
  ByteCursor& in_;
  TrfUnits units_;
  std::string steno_;
  bool underline_ = false;
  bool in_untranslate_ = false;
  int page_width_ = 12240;
  int left_margin_ = 0;
  int right_margin_ = 0;
  int usual_right_ = 0;
  int style_ = 0;
  std::map<int, Indents> styles_;
  Indents written_{.right = 0};
  int blanks_owed_ = 0;
};

}  // namespace

std::string ExportXec2001(std::string_view rtf) { return XecWriter(rtf).Write(); }

}  // namespace quorvex
