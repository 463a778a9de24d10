#include "interchange/older/version8_text.h"

#include <utility>

#include "core/text/chars.h"
#include "core/text/dos_text.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/model/print_command.h"
#include "interchange/other_systems/byte_cursor.h"

namespace quorvex {
namespace {

enum Code : std::uint8_t { kConflictMark = 3, kStroke = 7, kUntranslateMark = 21, kTypedMark = 24 };

bool IsWithoutEffect(std::uint8_t byte) {
  return std::string_view("\x02\x09\x0C\x13\x14").find(static_cast<char>(byte)) !=
         std::string_view::npos;
}

class RecordText {
 public:
  RecordText(CDocHandle& at, std::string_view text)
      : at_(at),
        in_(text),
        is_index_(at.IsPrintCommand() && at.GetParagraphFormat() == kIndexCommand) {}

  void Write() {
    while (!in_.AtEnd()) ReadByte(in_.Take());
    Flush();
    InsertStrokeCountCode(at_, strokes_);
    at_.MoveToParagraphEnd();
    InsertStrokeCountCode(at_, at_.GetStrokeCount() - at_.GetStrokeRange().end());
  }

 private:
  void ReadByte(std::uint8_t byte) {
    if (byte != kStroke) InsertStrokeCountCode(at_, std::exchange(strokes_, 0));
    if (byte < ' ' || byte == '{') Flush();
    if (byte == kStroke) {
      ++strokes_;
    } else if (byte == kConflictMark) {
      Toggle(in_conflict_, kConflict);
    } else if (byte == kUntranslateMark) {
      Toggle(in_untranslate_, kUntranslated);
    } else if (byte == kTypedMark) {
      Toggle(in_typed_, kTypedText);
    } else if (byte == '{') {
      ReadField();
    } else if (byte == '|' && is_index_) {
      ReadIndexBar();
    } else if (!IsWithoutEffect(byte)) {
      if (std::exchange(is_at_start_, false) && byte == '+') JoinWithPreviousParagraph(at_);
      if (byte >= ' ') pending_ += static_cast<char>(byte == '~' ? kLockSpace : byte);
    }
  }

  void Toggle(bool& is_on, int type) {
    is_on = !is_on;
    type_ = is_on ? type : kPlainText;
  }

  void Flush() {
    if (pending_.empty()) return;
    InsertTypedText(at_, DosToWide(std::exchange(pending_, {})), type_);
    follows_field_ = false;
  }

  void ReadField() {
    std::string field = "{";
    bool is_in_name = false;
    for (bool is_closed = false; !in_.AtEnd(); in_.Take()) {
      const char c = static_cast<char>(in_.Peek());
      if (field.back() == '}' && c != '}' && c != '_') break;
      if (in_.Peek() < ' ' || in_.Peek() > 0x7F) {
        strokes_ += c == kStroke;
        continue;
      }
      if (!is_in_name || !(IsLetter(c) || IsDigitChar(c) || c == '-')) {
        if (!in_.NextIsOneOf(is_closed ? "<|_}" : "<|_}CDR^")) break;
        is_in_name = c == '<' || c == '|';
        is_closed = is_closed || c == '_' || c == '}';
      }
      field += c;
    }
    // Two fields side by side would become one.
    if (std::exchange(follows_field_, true)) InsertTypedText(at_, u" ", kPlainText);
    InsertTypedText(at_, ConvertFieldText(field), kFieldText);
  }

  /// The second and the third bar of an index line are followed by the tab stop of its page and of
  /// its line number.
  void ReadIndexBar() {
    if (++bars_ != 2 && bars_ != 3) {
      pending_ += '|';
      return;
    }
    Flush();
    const std::string_view field = in_.TakeUpTo("|");
    const std::size_t mark = field.rfind('T');
    std::string stop = mark != std::string_view::npos ? "" : bars_ == 2 ? "4" : "5";
    for (const char c : BytesAt(field, mark)) {
      if (IsDigitChar(c)) stop += c;
    }
    pending_ = bars_ == 2 ? "|Fixed| |{TR:" + stop + "}{P}" : "{TR:" + stop + "}{L}";
  }

  CDocHandle& at_;
  ByteCursor in_;
  const bool is_index_;
  std::string pending_;
  int type_ = kPlainText;
  int strokes_ = 0;  ///< how many strokes the next translation has
  int bars_ = 0;
  bool in_conflict_ = false;
  bool in_untranslate_ = false;
  bool in_typed_ = false;
  bool is_at_start_ = true;
  bool follows_field_ = false;
};

}  // namespace

void WriteVersion8Text(CDocHandle& at, std::string_view text) { RecordText(at, text).Write(); }

std::string ConvertFieldText(std::string_view field) {
  std::string text(field.substr(0, field.find_last_not_of("_}") + 1));
  if (field.ends_with('}')) text.insert(1, "L");
  if (const std::size_t bar = text.find('|'); bar != std::string::npos) text[bar] = 'P';
  text.resize(std::max(text.size(), field.size() - 1), static_cast<char>(kLockSpace));
  return text + '}';
}

}  // namespace quorvex
