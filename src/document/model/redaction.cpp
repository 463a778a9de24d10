#include "document/model/redaction.h"

#include <algorithm>
#include <functional>
#include <set>
#include <string_view>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/model/index_command.h"
#include "document/model/index_comments.h"
#include "document/model/paragraph_label.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// Whether the unit is a blank, a tab or a layout mark and shows no letter.
bool IsGap(char16_t unit) { return unit <= u' '; }

bool IsRedactedAt(const CParagraph& paragraph, int index) {
  return paragraph.GetRunAttributesAt(index).type == kRedactedText;
}

bool HoldsRedacted(const CEngDoc& document) {
  const CParagraph* at = &document.GetFirstParagraph();
  while (at && HiddenText(*at, 0, at->GetTextLength()).IsEmpty()) at = at->Next();
  return at != nullptr;
}

/// The paragraph that a picture was put in front of, or the page break that parts the two.
const CParagraph* FindTextOfPicture(const CParagraph& picture) {
  const CParagraph* text = picture.Next();
  while (text && text->IsPrintCommand() && text->GetFormat() != kPageBreak) text = text->Next();
  return text;
}

/// Whether the paragraph is an index item, attachment or picture of redacted text. Whoever redacts
/// that text doesn't see the command in front of it.
bool SpeaksOfRedacted(const CEngDoc& document, const CParagraph& paragraph) {
  const bool is_picture = paragraph.IsPrintCommand() && paragraph.GetFormat() == kGraphicCommand;
  if (!is_picture && !MarksText(paragraph)) return false;
  const CParagraph* const text =
      is_picture ? FindTextOfPicture(paragraph) : FindTextBehind(document, paragraph);
  return text && PrecedesRedacted(*text, 0);
}

/// Calls `take` with each word that isn't a number, in small letters, and with its place.
void ForEachWord(std::u16string_view text,
                 const std::function<void(std::size_t begin, const std::u16string& word)>& take) {
  for (std::size_t begin = 0; begin < text.size();) {
    std::size_t end = begin;
    while (end < text.size() && (IsLetter(text[end]) || IsDigitChar(text[end]))) ++end;
    const std::u16string_view word = text.substr(begin, end - begin);
    if (std::ranges::any_of(word, [](char16_t c) { return IsLetter(c); })) {
      take(begin, ToLowerW(word));
    }
    begin = std::max(end, begin + 1);
  }
}

/// The words that the text has in hidden places alone.
std::set<std::u16string> ListHiddenWords(const CEngDoc& document) {
  std::set<std::u16string> hidden, shown;
  const auto add_to = [](std::set<std::u16string>& words) {
    return [&words](std::size_t, const std::u16string& word) { words.insert(word); };
  };
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (at->IsPrintCommand()) continue;
    ForEachWord(GetLabelText(document, *at) + u' ' + GetShownText(document, *at), add_to(shown));
    if (HiddenText(*at, 0, at->GetTextLength()).IsEmpty()) continue;
    ForEachWord(at->GetPlainText(), add_to(hidden));
  }
  std::erase_if(hidden, [&](const std::u16string& word) { return shown.contains(word); });
  return hidden;
}

}  // namespace

bool HidesRedacted(const CEngDoc& document) { return document.header().layout.redact != 0; }

bool ShowsWhatUserHides(const CEngDoc& document) {
  return !HidesRedacted(document) && document.user().settings.document.page_layout.redact;
}

char16_t GetRedactionMark(const PageLayout& layout) {
  const auto mark = static_cast<unsigned char>(layout.redact_char);
  return mark == 0 ? u' ' : ByteToWide(mark);
}

bool FollowsRedacted(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  int before = text.PreviousText(index);
  while (before >= 0 && IsGap(text.At(before))) before = text.PreviousText(before);
  return before >= 0 && IsRedactedAt(paragraph, before);
}

bool PrecedesRedacted(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  int behind = text.SkipCodes(index);
  while (behind < text.size() && IsGap(text.At(behind))) behind = text.NextText(behind);
  return behind < text.size() && IsRedactedAt(paragraph, behind);
}

HiddenText::HiddenText(const CParagraph& paragraph, int begin, int end) {
  const std::u16string& text = paragraph.GetText();
  end = std::min(end, paragraph.GetTextLength());
  int type = paragraph.GetRunAttributesAt(begin).type;
  bool goes_on = FollowsRedacted(paragraph, begin);
  int passage = begin;  // where the present passage begins, if there is one
  int passage_end = begin;
  const auto finish = [&] {
    if (passage_end > passage) passages_.push_back({passage, passage_end});
  };
  for (int i = begin; i < end;) {
    if (!IsText(text[i])) {
      const TextCode code = ReadCode(text, i);
      if (code.code == kTypeCode) type = code.value;
      i += code.length;
      continue;
    }
    if (!IsGap(text[i])) {
      const bool is_redacted = type == kRedactedText;
      if (is_redacted != goes_on) {
        finish();
        passage = passage_end = i;
        goes_on = is_redacted;
      }
      if (is_redacted) passage_end = i + 1;
    }
    ++i;
  }
  if (goes_on && PrecedesRedacted(paragraph, end)) passage_end = end;
  finish();
}

bool HiddenText::Holds(int index) const {
  const auto next = std::ranges::upper_bound(passages_, index, {}, &Passage::begin);
  return next != passages_.begin() && index < next[-1].end;
}

bool HoldsRedacted(const CDocHandle& start, const CDocHandle& end) {
  const CParagraph* paragraph = start.paragraph();
  for (int from = std::max(start.GetCharIndex(), 0); paragraph; from = 0) {
    const bool is_last = paragraph == end.paragraph();
    const int to = is_last ? end.GetCharIndex() : paragraph->GetTextLength();
    if (!HiddenText(*paragraph, from, to).IsEmpty()) return true;
    if (is_last) break;
    paragraph = paragraph->Next();
  }
  return false;
}

bool HidesStrokes(const CParagraph& paragraph, int index) {
  const int next = paragraph.text().FindCode(index, kStrokesCode);
  const int end = next < 0 ? paragraph.GetTextLength() : next;
  if (!HiddenText(paragraph, index, end).IsEmpty()) return true;
  const bool has_letters = !std::ranges::all_of(paragraph.GetPlainText(index, end), IsGap);
  if (index == 0 || has_letters) return false;
  return FollowsRedacted(paragraph, index) || PrecedesRedacted(paragraph, end);
}

bool HidesAnything(const CEngDoc& document) {
  return HidesRedacted(document) && HoldsRedacted(document);
}

void HideLike(const CEngDoc& source, CEngDoc& target) {
  if (HidesRedacted(target) || !HidesAnything(source) || HoldsRedacted(target)) return;
  target.EditHeaderKeepingLayout().layout.redact = 1;
}

std::u16string GetShownText(const CEngDoc& document, const CParagraph& paragraph, int from, int to,
                            char16_t mark) {
  from = std::max(from, 0);
  to = std::min(to, paragraph.GetTextLength());
  const HiddenText hidden =
      HidesRedacted(document) ? HiddenText(paragraph, from, to) : HiddenText();
  const bool hides_all = HidesRedacted(document) && SpeaksOfRedacted(document, paragraph);
  std::u16string shown;
  for (int i = from; i < to; ++i) {
    const char16_t unit = paragraph.GetText()[i];
    if (IsText(unit)) shown += hides_all || hidden.Holds(i) ? mark : unit;
  }
  return shown;
}

std::map<std::u16string, std::u16string> GetShownUserData(const CEngDoc& document) {
  std::map<std::u16string, std::u16string> data = document.header().user_data;
  if (!HidesAnything(document)) return data;
  const std::set<std::u16string> hidden = ListHiddenWords(document);
  const char16_t mark = GetRedactionMark(document.header().layout);
  for (auto& [key, value] : data) {
    std::size_t last = 0;  // the end of a hidden word: blanks behind it would show its length
    ForEachWord(std::u16string(value), [&](std::size_t begin, const std::u16string& word) {
      if (!hidden.contains(word)) return;
      const bool follows = last > 0 && value.find_first_not_of(u' ', last) == begin;
      const std::size_t from = follows ? last : begin;
      last = begin + word.size();
      std::fill(value.begin() + static_cast<std::ptrdiff_t>(from),
                value.begin() + static_cast<std::ptrdiff_t>(last), mark);
    });
  }
  return data;
}

}  // namespace quorvex
