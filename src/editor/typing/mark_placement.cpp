#include "editor/typing/mark_placement.h"

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

using std::u16string;
using std::u16string_view;
constexpr auto kNone = u16string::npos;

constexpr u16string_view kSentenceMarks = u".,?;:!";
constexpr u16string_view kBlanks = u" \x10";

void NarrowSpaces(u16string& text) { ReplaceAllW(text, u"  ", u" "); }

/// A dash gives way to a mark: "word -- next" becomes "word, next".
void ReplaceDash(u16string& text, char16_t mark) {
  constexpr u16string_view kDashes[] = {u"\x10--", u" --"};
  for (const u16string_view dash : kDashes) {
    const auto at = text.find(dash);
    if (at == kNone) continue;
    text.replace(at, dash.size(), 1, mark);
    return;
  }
}

/// The place behind the previous word, which is in front of opening quotation marks and brackets.
std::size_t FindPlaceBehindWord(const u16string& text) {
  std::size_t place = text.size();
  while (place > 0 && IsOpeningMark(text[place - 1])) --place;
  const bool they_open = place > 0 && IsOneOf(text[place - 1], kBlanks);
  return they_open ? place : text.size();
}

void FitSpaces(u16string& text, const u16string& space_after) {
  const auto space = text.find(u' ');
  if (space_after.size() >= 2) {
    if (text.find(space_after) != kNone) return;
    if (space == kNone) {
      text += space_after;
    } else {
      text.insert(space, space_after.size() - 1, u' ');
    }
  } else if (space == kNone) {
    text += u' ';
  } else {
    NarrowSpaces(text);
  }
}

void PlaceSentenceMark(MarkContext& context, char16_t mark, const MarkFormat& format) {
  u16string& text = context.text;
  if (context.at_text_start) {
    text += mark;
    return;
  }
  auto place = text.find_first_of(kSentenceMarks);
  if (place != kNone) {
    text[place] = mark;
    FitSpaces(text, format.space_after);
  } else {
    place = FindPlaceBehindWord(text);
    u16string before = text.substr(0, place);
    std::erase_if(before, [](char16_t c) { return IsOneOf(c, kBlanks); });
    text = before + mark + format.space_after + text.substr(place);
    place = before.size();
  }
  const u16string& space = format.space_before;
  if (!space.empty() && !IsOneOf(text.front(), space)) text.insert(place, space);
}

/// Moves a quotation mark or bracket to the other side of the gap: it either opens the next word or
/// closes the previous one.
void MoveToOtherSide(u16string& text, std::size_t at, char16_t typed, const MarkFormat& format) {
  text.erase(at, 1);
  std::size_t place = at == 0 ? text.size() : at - 1;
  while (place > 0 && place < text.size() && text[place] == u' ' && text[place - 1] == u' ') {
    --place;
  }
  const bool closes = place == 0 || (place < text.size() && text[place] == u' ');
  text.insert(place, typed == u'"' && closes ? format.closing_mark : format.mark);
  if (typed != u'(') return;
  const auto open = text.find(u'(');
  const auto space = text.find(u' ');
  if (space != kNone && open < space) text[open] = u')';
}

void PlaceQuoteOrBracket(MarkContext& context, char16_t mark, const MarkFormat& format) {
  u16string& text = context.text;
  auto there = text.find(format.mark);
  if (there == kNone) there = text.find(format.closing_mark);
  if (there == kNone && mark == u'(') there = text.find(u')');
  if (there != kNone) {
    MoveToOtherSide(text, there, mark, format);
    return;
  }
  const auto other_quote = mark == u'"'    ? text.find(u'\'')
                           : mark == u'\'' ? text.find(u'"')
                                           : kNone;
  if (other_quote == kNone) {
    text += mark == u'"' ? format.mark : u16string(1, mark);
  } else {
    text[other_quote] = mark == u'"' ? format.mark.front() : mark;
  }
}

void PlaceDash(MarkContext& context, const MarkFormat& format) {
  u16string& text = context.text;
  if (context.at_text_start) {
    context.lowercase_next = true;
    text = format.mark + u' ';
    return;
  }
  if (const auto there = text.find(format.mark); there != kNone) {
    const bool has_space = there > 0 && text[there - 1] == u' ' && !format.space_before.empty();
    if (has_space) text.replace(there - 1, 1, format.space_before);
    return;
  }
  std::erase_if(text, [](char16_t c) { return IsOneOf(c, kSentenceMarks); });
  NarrowSpaces(text);
  if (text.find_first_of(kBlanks) == kNone) text += u' ';
  text.insert(text.find_first_of(kBlanks), format.space_before + format.mark);
}

/// Joins two words: "and or" becomes "and/or". Anywhere else, underscores are lines to write on.
void PlaceBinder(MarkContext& context, char16_t mark) {
  context.binds = !context.at_text_start && (context.text == u" " || context.text == u"\x10");
  if (context.binds) context.text.clear();
  const bool is_hyphen = mark == u'_' && context.binds;
  context.text += is_hyphen ? u'-' : mark == u'~' ? kLockSpace : mark;
}

}  // namespace

bool StandsBetweenWords(char16_t character) {
  return IsOneOf(character, u".?:,;-~_'\" ()[]!/\x10") || IsOpeningQuote(character) ||
         IsClosingQuote(character);
}
bool FindsItsPlace(char16_t character) { return IsOneOf(character, u".?:,;-_~'\"!/(\x10"); }

void PlaceMark(MarkContext& context, char16_t mark, const MarkFormat& format, bool toggles) {
  u16string& text = context.text;
  const bool is_sentence_mark = IsOneOf(mark, kSentenceMarks);
  const bool period_ends_sentence = context.after_abbreviation && text.starts_with(u"  ");
  // Only without quotation marks and brackets, since text within them still begins with a capital.
  context.lowercase_next = (is_sentence_mark || mark == u'-') && !format.capitalize_next &&
                           (period_ends_sentence || text.find_first_of(u".?!:") != kNone);
  if (is_sentence_mark) ReplaceDash(text, mark == u',' ? u';' : u',');
  for (char16_t& c : text) {
    if (c == kLockSpace) c = u' ';
  }

  const auto there = text.find(mark);
  const bool is_there = there != kNone || (mark == u'.' && period_ends_sentence);
  if (is_sentence_mark && toggles && is_there) {
    if (there != kNone) text.erase(there, 1);
    NarrowSpaces(text);
    context.lowercase_next = true;
    return;
  }
  context.capitalize_next = format.capitalize_next;
  if (is_sentence_mark) {
    PlaceSentenceMark(context, mark, format);
    if (context.after_abbreviation && text.starts_with(u'.')) text.erase(0, 1);
  } else if (IsOneOf(mark, u"\"'(")) {
    PlaceQuoteOrBracket(context, mark, format);
    context.capitalize_next = false;
  } else if (mark == u'-') {
    PlaceDash(context, format);
  } else {
    PlaceBinder(context, mark);
  }
}

}  // namespace quorvex
