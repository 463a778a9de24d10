#include "editor/blocks/block_marks.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

void Insert(CDocHandle at, std::u16string_view text) { InsertTypedText(at, text, kTypedText); }

/// Puts marks around the block, or removes them if they are there. The end is changed first, since
/// the start doesn't move then.
void ToggleAround(const CDocHandle& start, const CDocHandle& end, std::u16string_view opening,
                  std::u16string_view closing) {
  CDocHandle behind(end);
  if (!behind.IsAtParagraphEnd() && behind.GetChar() == closing.front()) {
    DeleteChars(behind, 1);
  } else {
    Insert(behind, closing);
  }
  CDocHandle before(start);
  if (!before.IsAtParagraphTextStart() && before.GetPreviousChar() == opening.front()) {
    before.MoveChars(-1);
    DeleteChars(before, 1);
  } else {
    Insert(before, opening);
  }
}

/// The position in front of the blank before the block or, without a blank, its start.
CDocHandle BeforeBlank(const CDocHandle& start) {
  CDocHandle at(start);
  if (!at.IsAtParagraphTextStart() && IsSpaceOrLockspace(at.GetPreviousChar())) at.MoveChars(-1);
  return at;
}

void SetOffWithCommas(const CDocHandle& start, const CDocHandle& end) {
  const bool has_mark = std::u16string_view(u".,?;:!").find(end.GetChar()) != std::u16string::npos;
  if (!has_mark) Insert(end, u",");
  if (!start.IsAtParagraphTextStart()) Insert(BeforeBlank(start), u",");
}

/// The dash that is put behind the block and in front of it: a blank that never ends a line, and
/// two hyphens.
constexpr int kDashLength = 3;
constexpr std::u16string_view kDash = u"\x10--";

void ToggleDashes(const CDocHandle& start, const CDocHandle& end) {
  const CDocHandle place = BeforeBlank(start);
  if (place.GetPreviousChar() != u'-') {
    Insert(end, kDash);
    if (!start.IsAtParagraphTextStart()) Insert(place, kDash);
    return;
  }
  CDocHandle behind(end);
  CDocHandle hyphen(end);
  hyphen.MoveChars(1);
  if (IsSpaceOrLockspace(behind.GetChar()) && hyphen.GetChar() == u'-') {
    DeleteChars(behind, kDashLength);
  }
  CDocHandle before(place);
  before.MoveChars(-kDashLength);
  DeleteChars(before, kDashLength);
}

/// Calls `change` for each letter between two places of a paragraph, beginning with the last one.
/// So a change doesn't move the letters that are still to come.
template <typename Change>
void ForEachFromEnd(const CDocHandle& start, const CDocHandle& end, Change change) {
  CDocHandle at(end);
  while (start.IsBefore(at)) {
    at.MoveChars(-1);
    CDocHandle letter(at);
    change(letter);
  }
}

std::u16string TextBetween(const CDocHandle& start, const CDocHandle& end) {
  return start.GetParagraph().GetPlainText(start.GetCharIndex(), end.GetCharIndex());
}

/// Joins "every one" to "everyone", and splits "everyone" into "every one".
void JoinOrSplit(const CDocHandle& start, const CDocHandle& end) {
  const std::u16string text = TextBetween(start, end);
  if (text.find_first_of(u" \x10") != std::u16string::npos) {
    ForEachFromEnd(start, end, [](CDocHandle& letter) {
      if (IsSpaceOrLockspace(letter.GetChar())) DeleteChars(letter, 1);
    });
    return;
  }
  const std::string word = WStringToStdString(text);
  for (std::size_t i = 2; i + 2 <= word.size() && word.size() >= 4; ++i) {
    if (!SpellCheckWord(word.substr(0, i)) || !SpellCheckWord(word.substr(i))) continue;
    CDocHandle at(start);
    at.MoveChars(static_cast<int>(i));
    Insert(at, u" ");
    return;
  }
}

/// Takes the binder out of "F.B.I." and "up-to-date", puts it into "fbi" and "up to date".
void Stitch(const CDocHandle& start, const CDocHandle& end, char16_t binder, int stitch_mode) {
  const std::u16string text = TextBetween(start, end);
  const auto binders = std::count(text.begin(), text.end(), binder);
  const auto others = static_cast<std::ptrdiff_t>(text.size()) - binders;
  const bool has_blanks = text.find_first_of(u" \x10") != std::u16string::npos;

  if (binders > 0) {
    const bool between_letters = binders + 2 >= others;
    ForEachFromEnd(start, end, [&](CDocHandle& letter) {
      if (letter.GetChar() != binder) {
        if (between_letters) LowercaseChar(letter);
      } else if (between_letters) {
        DeleteChars(letter, 1);
      } else {
        SetChar(letter, u' ');
      }
    });
    return;
  }
  if (has_blanks) {
    ForEachFromEnd(start, end, [&](CDocHandle& letter) {
      if (IsSpaceOrLockspace(letter.GetChar())) {
        SetChar(letter, binder);
      } else if (!IsWordChar(letter.GetChar())) {
        DeleteChars(letter, 1);
      }
    });
    if (binder == u'.' && end.GetPreviousChar() != u'.') Insert(end, u".");
    return;
  }
  bool is_last = true;
  ForEachFromEnd(start, end, [&](CDocHandle& letter) {
    if (!IsWordChar(letter.GetChar())) {
      DeleteChars(letter, 1);
      return;
    }
    if (stitch_mode != 1) {
      ChangeCharCase(letter, stitch_mode == 2 ? CaseChange::kUpper : CaseChange::kLower);
    }
    // Only a period is also put behind the last letter.
    if (!std::exchange(is_last, false) || binder == u'.') {
      letter.MoveChars(1);
      Insert(letter, std::u16string(1, binder));
    }
  });
}

}  // namespace

bool MarkBlockWith(char16_t mark, CDocHandle start, CDocHandle end, const MarkFormat& format,
                   int stitch_mode) {
  const bool in_one_paragraph = start.paragraph() == end.paragraph();
  switch (mark) {
    case u' ':
      if (in_one_paragraph) JoinOrSplit(start, end);
      return true;
    case u'"':
    case u'\'':
      ToggleAround(start, end, format.mark, format.closing_mark);
      return true;
    case u'(':
    case u')':
      ToggleAround(start, end, u"(", u")");
      return true;
    case u'[':
    case u']':
      ToggleAround(start, end, u"[", u"]");
      return true;
    case u',':
      SetOffWithCommas(start, end);
      return true;
    case u'_':
      ToggleDashes(start, end);
      return true;
    case u'-':
    case u'.':
    case u'~':
      if (in_one_paragraph) Stitch(start, end, mark == u'~' ? kLockSpace : mark, stitch_mode);
      return true;
    default:
      return false;
  }
}

}  // namespace quorvex
