#include "realtime/air_lines.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/formats.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/model/text_codes.h"
#include "document/pages/pagination.h"
#include "layout/lines/label_fields.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

/// Takes away the blank in front of a line's first word when the words before it were off the air.
void TrimStart(std::vector<AirCharacter>& text, const CParagraph& paragraph,
               const IsMissedAt& is_missed) {
  while (!text.empty() && text.front().character == u' ') {
    const int before = paragraph.text().PreviousText(text.front().index);
    if (before == -1) return;
    const bool is_left_out = paragraph.air().At(before) == AirMark::kOffAir ||
                             (is_missed && is_missed(paragraph, before));
    if (!is_left_out) return;
    text.erase(text.begin());
  }
}

}  // namespace

std::vector<AirCharacter> ReadAirText(const CEngDoc& document, const CParagraph& paragraph,
                                      int from, int to, AirScope scope,
                                      const IsMissedAt& is_missed) {
  const CodedText& text = paragraph.text();
  to = std::min(to, text.size());
  const HiddenText hidden =
      HidesRedacted(document) ? HiddenText(paragraph, from, to) : HiddenText();
  // Hidden text keeps its length, since backspaces and line ends go on counting it.
  const auto look = [&, mark = GetRedactionMark(document.header().layout)](int index, int font) {
    const char16_t character = text.At(index);
    const bool is_hidden = hidden.Holds(index) && !IsLiteralMark(character);
    return AirCharacter{index, is_hidden ? mark : character, font, is_hidden};
  };
  RunAttributes run = text.RunAt(from, paragraph.GetFont());
  std::vector<AirCharacter> characters;
  // The last blank that was left out: it goes back between words that would stick together.
  std::optional<AirCharacter> blank;
  bool follows_gap = false;  // one of the blanks beside a word that was left out is enough
  for (int at = from; at < to;) {
    if (text.IsCodeStartAt(at)) {
      const TextCode code = ReadCode(text.units(), static_cast<std::size_t>(at));
      if (code.code == kFontCode) run.font = code.value;
      at += code.length;
      continue;
    }
    const bool is_for_them = scope == AirScope::kEverything ||
                             (scope == AirScope::kAllOnAir && paragraph.air().IsKnownAt(at)) ||
                             paragraph.air().At(at) == AirMark::kOnAir;
    if (text.IsTextAt(at) && is_for_them && !(is_missed && is_missed(paragraph, at))) {
      const AirCharacter shown = look(at, run.font);
      const bool joins = !characters.empty() && !IsSpaceOrLockspace(characters.back().character);
      const bool is_blank = IsSpaceOrLockspace(shown.character);
      if (blank && joins && !is_blank) characters.push_back(*blank);
      blank.reset();
      follows_gap &= is_blank && !joins && !characters.empty();
      if (!follows_gap) characters.push_back(shown);
    } else if (IsSpaceOrLockspace(text.At(at))) {
      blank = look(at, run.font);
    } else if (scope == AirScope::kLiveText && paragraph.air().IsKnownAt(at)) {
      // A word that they have already stands between these.
      blank.reset();
      follows_gap = false;
    } else {
      follows_gap = true;
      // A mark may be all that parts two words.
      const int next = text.NextText(at);
      const bool parts_words = next < text.size() && IsWordChar(text.At(next)) &&
                               !AreOfOneWord(text.At(at), text.At(next));
      if (parts_words) blank = AirCharacter{at, u' ', run.font};
    }
    ++at;
  }
  // Lines break at a blank, also within what is hidden.
  if (!characters.empty() && text.At(characters.back().index) == u' ') {
    characters.back().character = u' ';
  }
  return characters;
}

std::vector<int> GetAirLineStarts(const CEngDoc& document, const CParagraph& paragraph) {
  std::vector<int> starts;
  for (const auto& line : document.pagination().GetLines(paragraph)) starts.push_back(line.start);
  if (!document.pagination().HasLabelLine(paragraph)) return starts;
  const CodedText& text = paragraph.text();
  const auto is_blank = [&text](int at) { return text.At(at) == u' ' || IsTab(text.At(at)); };
  int next = text.SkipCodes(0);
  while (next < text.size() && !is_blank(next)) next = text.NextText(next);
  while (next < text.size() && is_blank(next)) next = text.NextText(next);
  const int end = starts.size() > 2 ? starts[2] : text.size();
  if (next < end) {
    starts[1] = next;
  } else {
    starts.erase(starts.begin() + 1);
  }
  return starts;
}

std::vector<AirLine> ReadAirLines(const CEngDoc& document, const CParagraph& paragraph,
                                  AirScope scope, int from, const IsMissedAt& is_missed) {
  const bool is_live = scope == AirScope::kLiveText;
  const std::vector<int> starts = GetAirLineStarts(document, paragraph);
  std::vector<AirLine> lines;
  bool has_begun = is_live && HoldsLiveText(paragraph, 0, from);
  const auto add_line = [&](int start, std::vector<AirCharacter> text) {
    AirLine line{start, !std::exchange(has_begun, true), {}, std::move(text)};
    if (!line.begins_paragraph) {
      const CPghFormat format(GetFormatDefinition(document, paragraph));
      line.margin.assign(static_cast<std::size_t>(std::max(format.GetMargin1(), 0)), u' ');
    } else if (!is_live ||
               !HasEarlierText(paragraph, 0,
                               line.text.empty() ? CParagraph::kEverything : line.text[0].index)) {
      line.margin = MakeHead(document, FindLabelOnAir(document, paragraph, is_missed));
    }
    lines.push_back(std::move(line));
  };
  for (std::size_t i = 0; i < starts.size(); ++i) {
    const int end = i + 1 < starts.size() ? starts[i + 1] : paragraph.GetTextLength();
    if (starts[i] < from) continue;
    std::vector<AirCharacter> text =
        ReadAirText(document, paragraph, starts[i], end, scope, is_missed);
    if (scope != AirScope::kEverything) TrimStart(text, paragraph, is_missed);
    if (!text.empty()) add_line(starts[i], std::move(text));
  }
  // A mark alone would only name whoever has spoken off the record there.
  const auto has_word = [](const AirLine& line) {
    return std::ranges::any_of(line.text, [](const AirCharacter& shown) {
      return shown.is_hidden || IsWordChar(shown.character);
    });
  };
  const bool was_off_air = paragraph.air().label() == AirMark::kOffAir;
  if (scope == AirScope::kAllOnAir && from == 0 && was_off_air &&
      std::ranges::none_of(lines, has_word)) {
    return {};
  }
  // An emptied paragraph still has its label.
  const bool has_label = is_live ? paragraph.air().has_begun()
                                 : scope == AirScope::kEverything || paragraph.air().IsKnown();
  if (!has_begun && from == 0 && has_label) add_line(0, {});
  return lines;
}

std::u16string MakeHead(const CEngDoc& document, const CParagraph& paragraph) {
  const PghFormatData& format = GetFormatDefinition(document, paragraph);
  std::u16string number;
  if (document.header().layout.number_qs && CPghFormat(format).HasFlag(kPghNumbered)) {
    number = IntToWideText(document.pagination().GetFirstLine(paragraph).paragraph_number);
  }
  return PlaceLabel(format, GetLabelLine(document, paragraph), number);
}

const CParagraph& FindLabelOnAir(const CEngDoc& document, const CParagraph& paragraph,
                                 const IsMissedAt& is_missed) {
  bool follows_aside = false;
  const auto is_known = [&](const CParagraph& at) {
    follows_aside |= !HoldsTestimony(document, at);
    if (!HoldsTestimony(document, at) || (is_missed && is_missed(at, -1))) return false;
    return follows_aside ? HoldsWordsOnAir(document, at) : at.air().IsKnown();
  };
  const CParagraph* const speech = FindSpeech(document, paragraph, is_known);
  return speech && !is_known(*speech) ? *speech : paragraph;
}

bool IsByLine(const CEngDoc& document, const CParagraph& paragraph) {
  const DocumentSettings& user = document.user().settings.document;
  const int format = paragraph.GetFormat();
  return (format == user.sq_by_pgh && !user.sq_by_use_q) ||
         (format == user.qs_by_pgh && !user.qs_by_use_q);
}

bool HoldsWordsOnAir(const CEngDoc& document, const CParagraph& paragraph) {
  return !ReadAirText(document, paragraph, 0, CParagraph::kEverything, AirScope::kAllOnAir).empty();
}

bool HoldsLiveText(const CParagraph& paragraph, int from, int to) {
  for (int i = from; i < std::min(to, paragraph.GetTextLength()); ++i) {
    if (paragraph.air().At(i) == AirMark::kOnAir && paragraph.text().IsTextAt(i)) return true;
  }
  return false;
}

bool IsReadable(const CDocHandle& start, const CDocHandle& end) {
  const CParagraph& paragraph = start.GetParagraph();
  if (&paragraph != end.paragraph()) return false;
  const int from = std::max(start.GetCharIndex(), 0);
  const int to = std::min(end.GetCharIndex(), paragraph.GetTextLength());
  const bool hides = HidesRedacted(start.GetDocument());
  if (hides && !HiddenText(paragraph, from, to).IsEmpty()) return false;
  for (int i = from; i < to; ++i) {
    if (paragraph.text().IsTextAt(i) && !paragraph.air().IsKnownAt(i)) return false;
  }
  return from < to;
}

bool IsOnAir(const CEngDoc& document, const CParagraph& paragraph) {
  return paragraph.air().has_begun() && CountsOnPage(document, paragraph);
}

bool HasEarlierText(const CParagraph& paragraph, int from, int to) {
  for (int i = from; i < std::min(to, paragraph.GetTextLength()); ++i) {
    const AirMark mark = paragraph.air().At(i);
    const bool is_earlier = mark == AirMark::kUnknown || mark == AirMark::kOnAirBefore;
    if (is_earlier && paragraph.text().IsTextAt(i)) return true;
  }
  return false;
}

}  // namespace quorvex
