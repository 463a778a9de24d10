#include <algorithm>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "document/editing/edit_places.h"
#include "document/editing/joined_text.h"
#include "document/editing/letter_case.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/editing/undo_recorder.h"
#include "document/eng_doc.h"
#include "document/job/source_entries.h"
#include "document/model/said_words.h"
#include "document/model/translation_moves.h"
#include "document/model/word_moves.h"
#include "document/sharing/kept_air_marks.h"
#include "document/sharing/letter_place.h"
#include "document/sharing/letters.h"
#include "document/sharing/peer_text.h"

namespace quorvex {

namespace {

bool HaveOneSpeaker(const ParagraphAttributes& one, const ParagraphAttributes& other) {
  return one.format == other.format && one.label == other.label;
}

/// The strokes belong to the text, which may have others since.
void SetLook(CParagraph& paragraph, ParagraphAttributes attributes) {
  attributes.strokes = paragraph.GetStrokes();
  paragraph.SetAttributes(attributes);
}

/// Lets a paragraph that was joined to another one begin as it did before: the strokes in front of
/// its text are its own, and no code says that the text is plain. 0 strokes: however many.
void GiveBackStart(CParagraph& paragraph, int strokes) {
  const CodedText& text = paragraph.text();
  const auto take = [&](char16_t code) {
    const int index = text.FindCode(0, code);
    if (index == -1 || index >= text.SkipCodes(0)) return;
    const TextCode found = ReadCode(text.units(), static_cast<std::size_t>(index));
    const bool is_strokes = code == kStrokesCode;
    const int count = std::max(found.value, 1);
    if (is_strokes ? strokes != 0 && count != strokes : found.value != kPlainText) return;
    paragraph.EraseText(index, found.length);
    if (is_strokes) paragraph.SetStrokes(count);
  };
  take(kTypeCode);
  if (paragraph.GetStrokes() == 0) take(kStrokesCode);
}

int CountBlanksBefore(std::u16string_view text, int index) {
  int count = 0;
  for (const char16_t unit : text.substr(0, index) | std::views::reverse) {
    if (IsText(unit) && unit != u' ') break;
    count += unit == u' ';
  }
  return count;
}

/// Parts what has come back from the words before it, as it was. The blanks there may have gone
/// when nothing followed them.
void SpaceStart(const ChangedPlace& place, const JoinedText& was) {
  const auto& [paragraph, back] = place;
  if (back.letters.empty()) return;
  const auto first = std::ranges::find(was.letters, back.letters.front());
  if (first == was.letters.end()) return;
  int index = 0;
  for (auto letter = was.letters.begin(); letter != first; ++index) {
    letter += IsText(was.content.text[index]);
  }
  if (CountBlanksBefore(was.content.text, index) == 0) return;
  // Codes in front of it may have gone.
  CEngDoc& document = paragraph.GetDocument();
  const Letters::Place now = document.Get<Letters>().Find({*first}).front();
  if (!now.paragraph) return;
  CDocHandle start(document, *now.paragraph, now.index);
  SpaceSeam(start);
}

/// Parts a word that others have written there since from the next one. They may have passed over
/// the blank that the step takes back.
void PartWordOfOthers(const ChangedPlace& place, const JoinedText& was) {
  const CDocHandle& at = place.first;
  CDocHandle seam(at.GetDocument(), at.GetParagraph(), place.second.index);
  seam.SkipToTextChar();
  if (!IsOnWord(seam) || !IsWordChar(seam.GetPreviousChar())) return;
  const LetterId last = LetterPlace(LetterBefore(seam)).letter();
  if (std::ranges::count(was.letters, last) == 0) SpaceSeam(seam);
}

/// A stroke may have ended the sentence while its last words were gone. It has written nothing
/// behind the end of another one.
void WriteSaidMark(const CDocHandle& seam) {
  const CParagraph& paragraph = seam.GetParagraph();
  const SourceEntries* const entries = seam.GetDocument().Find<SourceEntries>();
  const int last = paragraph.text().PreviousText(seam.index());
  if (!entries || last == -1 || IsOneOf(paragraph.GetCharAt(last), u".?!")) return;
  for (int i = last + 1; paragraph.text().IsCodeStartAt(i);) {
    const TextCode code = ReadCode(paragraph.GetText(), i);
    CDocHandle at(seam.GetDocument(), seam.GetParagraph(), i);
    const TextSteno steno = GetSteno(at);
    i += code.length;
    if (code.code != kStrokesCode || steno.keys.empty()) continue;
    const SourceEntry* const entry = entries->FindLongest(steno.keys, steno.layout);
    if (!entry || (entry->text != "{.}" && entry->text != "{?}")) continue;
    at.SetCharIndex(i);
    return InsertTypedText(at, StdStringToWString(entry->text.substr(1, 1)), kPlainText);
  }
}

/// Others have written on where another text ended. What they wrote begins a sentence now, or goes
/// on with a word, or closes a sentence that was closed before.
void MendSeam(CDocHandle seam) {
  seam.SkipToTextChar();
  WriteSaidMark(seam);
  const bool is_start = seam.IsAtParagraphTextStart();
  const auto is_end = [](char16_t letter) { return IsOneOf(letter, u".?!"); };
  const auto is_left_over = [&] {
    if (seam.GetChar() != u' ') return is_start && is_end(seam.GetChar());
    // Two blanks have parted it from a sentence that stood there meanwhile.
    const CodedText& text = seam.GetParagraph().text();
    const int next = text.NextText(text.SkipCodes(seam.GetCharIndex()));
    const bool has_second = next < text.size() && text.At(next) == u' ';
    const char16_t last = seam.GetPreviousChar();
    return is_start || last == u' ' || (has_second && IsWordChar(last));
  };
  while (!seam.IsAtParagraphEnd() && is_left_over()) DeleteChars(seam, 1);
  if (seam.IsAtParagraphEnd()) return;
  if (is_start) return CapitalizeSentenceStart(seam);
  if (is_end(seam.GetChar()) && is_end(seam.GetPreviousChar())) return DeleteChars(seam, 1);
  JoinWords(seam);
}

/// A text without the codes for its strokes, and how many they are.
std::pair<std::u16string, int> PartFromStrokes(std::u16string_view text) {
  std::pair<std::u16string, int> result;
  for (std::size_t i = 0; i < text.size();) {
    const TextCode code = IsText(text[i]) ? TextCode{.length = 1} : ReadCode(text, i);
    if (text[i] == kStrokesCode) {
      result.second += std::max(code.value, 1);
    } else {
      result.first += text.substr(i, code.length);
    }
    i += code.length;
  }
  return result;
}

/// The codes that text behind `before` needs to keep the kind and font that it has behind `was`.
std::u16string GetOpeningCodes(std::u16string_view was, std::u16string_view before) {
  const auto get_run = [](std::u16string_view text) {
    CodedText all;
    all.Replace(0, 0, text);
    return all.RunAt(all.size(), 0);
  };
  const RunAttributes wanted = get_run(was);
  const RunAttributes given = get_run(before);
  return (wanted.type == given.type ? u"" : EncodeCode(kTypeCode, wanted.type)) +
         (wanted.font == given.font ? u"" : EncodeCode(kFontCode, wanted.font));
}

/// How many strokes behind the first ones of a paragraph still belong to the words before whoever
/// speaks there now, such as one for a period.
int CountStrokesBeforeSpeaker(const CParagraph& paragraph, std::size_t first) {
  int count = 0;
  for (const ParagraphUnit& stroke : paragraph.units().all() | std::views::drop(first)) {
    const StrokeTime time = GetTimeBelow(paragraph.Previous(), {stroke.time, 0}).time;
    if (time == paragraph.GetTimeStamp().time) return count;
    count += stroke.IsCounted();
  }
  return 0;
}

/// The place behind the codes there that count so many strokes.
int SkipStrokes(const CDocHandle& at, int strokes) {
  int index = at.GetCharIndex();
  while (strokes > 0 && at.GetParagraph().text().IsCodeStartAt(index)) {
    const TextCode code = ReadCode(at.GetParagraph().GetText(), index);
    if (code.code == kStrokesCode) strokes -= std::max(code.value, 1);
    index += code.length;
  }
  return index;
}

/// What to replace where others have only written on behind a text: that comes back as it was, with
/// its strokes and `more` of theirs. They may have taken the comma and blanks at its end away.
std::optional<TextReplacement> ReplaceInFront(const ParagraphContent& now, const LetterIds& letters,
                                              const JoinedText::Part& then,
                                              const JoinedText::Part& wanted, int more) {
  // Whoever has begun to speak there has his strokes in front of them all.
  const int begun = now.attributes.strokes - then.content.attributes.strokes;
  if (begun < 0) return {};
  const auto own = std::ranges::mismatch(letters, then.letters).in1 - letters.begin();
  const int all_strokes =
      static_cast<int>(std::ranges::count_if(then.content.units, &ParagraphUnit::IsCounted)) -
      then.content.attributes.strokes;
  int strokes = begun;
  std::size_t end = 0;
  for (std::ptrdiff_t letter = 0; end < now.text.size();) {
    const bool is_text = IsText(now.text[end]);
    if (letter == own && (is_text || strokes >= all_strokes)) break;
    const TextCode code = is_text ? TextCode{.length = 1} : ReadCode(now.text, end);
    if (now.text[end] == kStrokesCode) strokes += std::max(code.value, 1);
    letter += is_text;
    end += code.length;
  }
  const std::u16string_view in_front = std::u16string_view(now.text).substr(0, end);
  const auto is_end = [](std::u16string_view was, std::u16string_view is) {
    if (!was.starts_with(is)) return false;
    was.remove_prefix(is.size());
    return was.find_first_not_of(u' ', was.starts_with(u',')) == was.npos;
  };
  if (!is_end(PartFromStrokes(then.content.text).first, PartFromStrokes(in_front).first)) return {};
  std::u16string back = wanted.content.text;
  const bool is_behind = end < now.text.size();
  const int waiting = strokes - PartFromStrokes(back).second;
  if (is_behind && (strokes - begun > all_strokes || waiting < 0)) return {};
  for (const int count : {std::min(waiting, more), waiting - more}) {
    if (count > 0) back += EncodeCode(kStrokesCode, count > 1 ? count : 0);
  }
  if (is_behind) back += GetOpeningCodes(in_front, back);
  return FindDifference(in_front, back, {letters.begin(), letters.begin() + own}, wanted.letters);
}

/// The next speaker has begun while the end of the sentence was gone, or belonged to another one.
void CloseLeftSentence(CDocHandle end) {
  const CEngDoc& document = end.GetDocument();
  const CParagraph* const next = end.GetParagraph().Next();
  const int base = end.GetFormatDefinition().base;
  if (!next || base == kPghFixed || base == kPghParenthetical) return;
  end.MoveToParagraphEnd();
  WriteSaidMark(end);
  end.MoveToParagraphEnd();
  CDocHandle last = LetterBefore(end);
  const bool has_mark = last.GetTextType() == kAutoText && IsOneOf(last.GetChar(), u".?");
  if (has_mark) end = last;
  char16_t mark = FindMarkOfSentence(end);
  if (mark == 0) {
    const int next_base = document.GetPghFormat(next->GetFormat()).base;
    mark = GetEndMark(document, end.GetParagraphFormat(), next_base);
  }
  has_mark ? SetChar(last, mark) : CloseSentence(end, mark);
}

/// Where a text was cut in front of a letter, when others have taken the one before that away:
/// between the nearest ones that are still there.
CDocHandle FindGap(CEngDoc& document, const LetterIds& letters, std::ptrdiff_t cut,
                   CParagraph& paragraph) {
  const std::vector<Letters::Place> places = document.Get<Letters>().Find(letters);
  const auto stands = [](const Letters::Place& each) { return each.paragraph != nullptr; };
  const auto before = std::find_if(places.rend() - cut, places.rend(), stands);
  if (before != places.rend()) return {document, *before->paragraph, before->index + 1};
  const auto behind = std::find_if(places.begin() + cut, places.end(), stands);
  if (behind == places.end()) return {document, paragraph, paragraph.text().SkipCodes(0)};
  return {document, *behind->paragraph, behind->index};
}

/// A text without some of its letters.
JoinedText::Part LeaveOut(const std::set<LetterId>& letters, JoinedText::Part part) {
  if (std::ranges::none_of(part.letters, [&](LetterId id) { return letters.contains(id); })) {
    return part;
  }
  CEngDoc document;
  document.SetParagraphs({part.content});
  CParagraph& paragraph = document.GetFirstParagraph();
  int index = paragraph.GetTextLength();
  for (const LetterId id : part.letters | std::views::reverse) {
    index = paragraph.text().PreviousText(index);
    if (letters.contains(id)) paragraph.EraseText(index, 1);
  }
  std::erase_if(part.letters, [&](LetterId id) { return letters.contains(id); });
  part.content = paragraph.GetContent();
  return part;
}

}  // namespace

/// Paragraphs below each other, between which a step has moved text.
struct UndoRecorder::Run {
  std::vector<int> before;  ///< those that it has found
  std::vector<int> left;    ///< those that it has left
};

/// What becomes of a run in which others may have worked.
struct UndoRecorder::Restoration {
  Run run;
  std::vector<JoinedText::Part> parts;  ///< what it was; the last one may be somebody else's
  JoinedText joined;
  std::vector<ChangedPlace> places;
  std::optional<int> own_strokes;  ///< of the first paragraph, if others have begun theirs there
  int marks = 0;                   ///< their strokes that belong to the words before them
  std::vector<int> blanks;         ///< where the paragraphs that the step has left become one
  bool has_other_look = false;
  bool has_other_end = false;
};

std::vector<UndoRecorder::Run> UndoRecorder::FindRuns() const {
  std::vector<Run> runs;
  const auto find = [&runs](int id) {
    auto found = std::ranges::find_if(
        runs, [id](const Run& run) { return std::ranges::count(run.left, id) > 0; });
    return found == runs.end() ? runs.insert(found, {{id}, {id}}) : found;
  };
  for (const auto& event : events_) {
    if (const auto* const created = std::get_if<Created>(&event)) {
      std::vector<int>& left = find(created->previous)->left;
      left.insert(std::ranges::find(left, created->previous) + 1, created->id);
    } else if (const auto* const removed = std::get_if<Removed>(&event)) {
      const int id = removed->paragraph->GetId();
      const auto lower = find(id);
      std::erase(lower->left, id);
      if (std::ranges::count(lower->left, removed->previous) > 0) continue;
      const Run below = std::move(*lower);
      runs.erase(lower);
      Run& run = *find(removed->previous);
      run.before.insert(run.before.end(), below.before.begin(), below.before.end());
      run.left.insert(run.left.end(), below.left.begin(), below.left.end());
    }
  }
  for (const int id : after_ | std::views::keys) find(id);
  return runs;
}

std::set<LetterId> UndoRecorder::FindMovedOn() const {
  if (left_.empty()) return {};
  std::set<LetterId> gone;
  for (const auto& [id, before] : before_) {
    gone.insert(before.letters.begin(), before.letters.end());
  }
  for (const auto& event : events_) {
    const auto* const removed = std::get_if<Removed>(&event);
    if (removed) gone.insert(removed->letters.begin(), removed->letters.end());
  }
  for (const auto& [id, left] : left_) {
    for (const LetterId letter : left.letters) gone.erase(letter);
  }
  const LetterIds all(gone.begin(), gone.end());
  const std::vector<Letters::Place> places = document().Get<Letters>().Find(all);
  for (std::size_t i = 0; i < all.size(); ++i) {
    if (!places[i].paragraph) gone.erase(all[i]);
  }
  return gone;
}

/// A paragraph before the step and behind it. One that it hasn't changed is as it is now.
JoinedText::Part UndoRecorder::GetBefore(int id) const {
  if (const auto changed = before_.find(id); changed != before_.end()) {
    return {changed->second.content, changed->second.letters};
  }
  for (const auto& event : events_) {
    const auto* const removed = std::get_if<Removed>(&event);
    if (!removed || removed->paragraph->GetId() != id) continue;
    return {removed->paragraph->GetContent(), removed->letters};
  }
  return GetLeft(id);
}

JoinedText::Part UndoRecorder::GetLeft(int id) const {
  if (const auto left = left_.find(id); left != left_.end()) return left->second;
  const CParagraph& paragraph = *document().GetParagraphById(id);
  return {paragraph.GetContent(), GetLetters(paragraph)};
}

/// Where the text of a paragraph is now. Somebody may have joined it to the one before.
CParagraph* UndoRecorder::FindText(int id) const {
  if (CParagraph* const paragraph = document().GetParagraphById(id)) return paragraph;
  const auto left = left_.find(id);
  if (left == left_.end()) return nullptr;
  for (const Letters::Place& each : document().Get<Letters>().Find(left->second.letters)) {
    if (each.paragraph) return each.paragraph;
  }
  return nullptr;
}

std::optional<UndoRecorder::Restoration> UndoRecorder::Plan(Run run) const {
  std::vector<CParagraph*> paragraphs;
  std::vector<JoinedText::Part> left_parts;
  std::vector<ParagraphUnit> units;
  std::vector<int> ids;  // as the step has left them
  const bool is_one = run.before.size() == 1 && run.left.size() == 1;
  for (int& id : run.left) {
    CParagraph* const paragraph = is_one ? FindText(id) : document().GetParagraphById(id);
    const bool is_next =
        paragraphs.empty() || (paragraph && paragraph->Previous() == paragraphs.back());
    if (!paragraph || !is_next) return {};
    paragraphs.push_back(paragraph);
    left_parts.push_back(GetLeft(id));
    ids.push_back(std::exchange(id, paragraph->GetId()));
    const std::vector<ParagraphUnit>& own = paragraph->units().all();
    units.insert(units.end(), own.begin(), own.end());
  }
  std::vector<JoinedText::Part> parts;
  for (const int id : run.before) parts.push_back(LeaveOut(moved_on_, GetBefore(id)));
  Restoration plan{.run = std::move(run), .parts = parts, .joined = JoinedText(parts)};
  const ParagraphContent& wanted = plan.joined.content;
  const JoinedText left(left_parts);
  // Its letters aren't known if it began before others could write there.
  const bool has_letters = std::ssize(plan.joined.letters) == CountLetters(wanted.text);
  if (!has_letters || wanted.units != left.content.units) return {};
  // A word whose stroke the reporter has taken back since stays away. Whole paragraphs come back
  // all the same, or they would be lost for one stroke.
  const bool has_lost_strokes =
      std::ranges::mismatch(left.content.units, units).in1 != left.content.units.end();
  if (!peers() && is_one && has_lost_strokes) return {};

  plan.has_other_look = wanted.attributes != left.content.attributes;
  plan.has_other_end = left.letters.empty() || plan.joined.letters.empty() ||
                       left.letters.back() != plan.joined.letters.back();
  const auto is_somebody_elses = [&](std::size_t i) {
    const ParagraphAttributes& was = left_parts[i].content.attributes;
    return paragraphs[i]->GetTimeStamp() != was.time ||
           !HaveOneSpeaker(paragraphs[i]->attributes(), was);
  };
  for (std::size_t i = 1; i < paragraphs.size(); ++i) {
    if (is_somebody_elses(i)) return {};
  }
  // A mark alone is no speech, and whoever others speak behind has said nothing there.
  const bool has_speaker =
      !paragraphs[0]->Next() ||
      std::ranges::any_of(paragraphs[0]->GetPlainText(), [](char16_t c) { return IsWordChar(c); });
  const std::u16string& rest = left.content.text;
  const bool is_blank =
      CountBlanksBefore(rest, static_cast<int>(rest.size())) == CountLetters(rest);
  const bool is_begun = is_blank && paragraphs[0]->GetTimeStamp() != left.content.attributes.time;
  if (is_begun && has_speaker) {
    // Where no word was left, somebody has begun to speak.
    plan.joined.cuts.push_back(static_cast<int>(wanted.text.size()));
    plan.parts.push_back({paragraphs[0]->GetContent()});
    if (!peers()) {
      plan.marks = CountStrokesBeforeSpeaker(*paragraphs[0], left.content.units.size());
    }
    plan.has_other_look = true;
  } else if (is_begun) {
    plan.has_other_look = true;  // whoever was named there and said nothing gives way
  } else if (plan.has_other_look &&
             !HaveOneSpeaker(paragraphs[0]->attributes(), left.content.attributes)) {
    return {};
  }

  // What comes back goes where its neighbours are.
  const std::vector<JoinedText::Part> pieces = plan.joined.CutLike(left_parts);
  for (std::size_t i = 0; i < paragraphs.size(); ++i) {
    const std::u16string& piece = pieces[i].content.text;
    plan.blanks.push_back(CountBlanksBefore(piece, static_cast<int>(piece.size())));
    const auto& [then, letters] = left_parts[i];
    if (then.text == piece) continue;
    std::optional<ChangedPlace> place;
    if (!peers()) {
      const auto in_front = ReplaceInFront(paragraphs[i]->GetContent(), GetLetters(*paragraphs[i]),
                                           left_parts[i], pieces[i], plan.marks);
      if (in_front) {
        place.emplace(CDocHandle(document(), *paragraphs[i]), *in_front);
        if (i == 0) plan.own_strokes = then.attributes.strokes;
      }
    }
    // What was written behind live text is never another form of it.
    if (!place) {
      place = MergePeerChange(document(),
                              {.paragraph = ids[i],
                               .next = was_at_live_end_ ? 0 : paragraphs[i]->GetNextId(),
                               .is_undone = true,
                               .was_live_end = was_at_live_end_},
                              {.old_text = then.text,
                               .new_text = piece,
                               .letters = letters,
                               .new_letters = pieces[i].letters});
    }
    if (!place) return {};
    if (!place->second.IsNothing()) plan.places.push_back(*place);
  }
  const bool does_nothing = is_one && plan.places.empty() && left.content.text != wanted.text;
  return does_nothing ? std::nullopt : std::optional(std::move(plan));
}

void UndoRecorder::Restore(const Restoration& plan) {
  CEngDoc& doc = document();
  const std::vector<int>& ids = plan.run.before;
  for (const ChangedPlace& place : plan.places | std::views::reverse) {
    BringBackText(place);
    SpaceStart(place, plan.joined);
    PartWordOfOthers(place, plan.joined);
    if (peers()) doc.Get<EditPlaces>().OnUndone(place.first.GetParagraph());
  }
  for (std::size_t i = plan.run.left.size() - 1; i > 0; --i) {
    CDocHandle at(doc, *doc.GetParagraphById(plan.run.left[i]));
    JoinWithPreviousParagraph(at);
    at.SkipToTextChar();
    while (CountBlanksBefore(at.GetParagraph().GetText(), at.index()) > plan.blanks[i - 1]) {
      at.MoveChars(-1);
      DeleteChars(at, 1);
    }
    SpaceSeam(at);
  }
  CParagraph& paragraph = *doc.GetParagraphById(plan.run.left[0]);
  if (plan.own_strokes) paragraph.SetStrokes(*plan.own_strokes);
  const JoinedText& joined = plan.joined;
  CodedText text;
  text.Replace(0, 0, joined.content.text);
  // Finds a place by the letter in front of it, which may stand elsewhere now.
  const auto find = [&](int index) {
    const int count = CountLetters(joined.content.text.substr(0, index));
    if (count == 0) {
      return CDocHandle(doc, paragraph, std::min(index, paragraph.text().SkipCodes(0)));
    }
    const bool is_end = count == std::ssize(joined.letters);
    const std::vector<Letters::Place> places =
        doc.Get<Letters>().Find({joined.letters[count - 1], is_end ? 0 : joined.letters[count]});
    const auto& [last, next_letter] = std::pair(places[0], places[1]);
    if (!last.paragraph) return FindGap(doc, joined.letters, count, paragraph);
    if (!is_end) {  // somebody may be typing on in the word before a cut
      const int next = next_letter.paragraph == last.paragraph ? next_letter.index : -1;
      const int added = FindEndOfAddition(last.paragraph->text(), last.index, next);
      if (added > last.index) return CDocHandle(doc, *last.paragraph, added + 1);
    }
    // The codes that stood behind it may be gone, or others now.
    const CodedText& now = last.paragraph->text();
    int behind =
        std::min(last.index + index - text.PreviousText(index), now.SkipCodes(last.index + 1));
    while (now.IsCodeDigitAt(behind)) ++behind;
    return CDocHandle(doc, *last.paragraph, behind);
  };
  std::optional<CDocHandle> seam;
  if (plan.has_other_end) {
    seam = find(text.size());
    seam->SkipToTextChar();
  }
  int began = plan.run.left[0];
  for (std::size_t i = plan.parts.size() - 1; i > 0; --i) {
    CDocHandle at = find(joined.cuts[i - 1]);
    if (peers()) {
      SendPendingChanges(at);
      doc.Get<EditPlaces>().OnUndone(at.GetParagraph());
    }
    const bool is_others = i == ids.size();
    if (is_others) at.SetCharIndex(SkipStrokes(at, plan.marks));
    // Earlier steps, also those of peers, know it by its old id.
    SplitParagraph(at, false, is_others ? 0 : ids[i]);
    if (!peers()) {
      GiveBackStart(at.GetParagraph(), is_others ? 0 : plan.parts[i].content.attributes.strokes);
    }
    ParagraphAttributes look = plan.parts[i].content.attributes;
    if (is_others) look.time = at.GetParagraph().GetTimeStamp();
    SetLook(at.GetParagraph(), look);
    at.GetParagraph().SetLabelAirMark(plan.parts[i].content.air.label());
    if (i < ids.size() && began_.paragraph == ids[i]) began = at.GetParagraphId();
  }
  const ParagraphContent& first = plan.parts[0].content;
  if (plan.has_other_look) SetLook(paragraph, first.attributes);
  // Of an empty one, live readers may have got the label since.
  if (plan.has_other_look || CountLetters(first.text) > 0) {
    paragraph.SetLabelAirMark(first.air.label());
  }
  if (seam) {
    MendSeam(*seam);
    // A name without words is as known as it was, whatever mark was taken away behind it.
    CParagraph& last = seam->GetParagraph();
    if (plan.parts.size() == ids.size() && CountLetters(last.GetText()) == 0) {
      last.SetLabelAirMark(plan.parts.back().content.air.label());
    }
  }
  if (seam || plan.parts.size() > 1) {
    const CDocHandle end = find(text.size());
    if (was_at_live_end_) CloseLeftSentence(end);
    MarkEndLikeText(end.GetParagraph(), end.GetCharIndex());
  }
  if (std::ranges::count(ids, began_.paragraph) == 0) return;
  CParagraph& beginning = *doc.GetParagraphById(began);
  position.MoveTo(beginning, std::min(began_.index, beginning.GetTextLength()));
}

bool UndoRecorder::TakeBackAmongOthers() {
  if (left_.empty()) return false;
  std::vector<Restoration> plans;
  std::set<int> changed;
  for (Run& run : FindRuns()) {
    const bool is_moved = run.before != run.left;
    const bool is_as_left = std::ranges::all_of(
        run.left, [this](int id) { return !after_.contains(id) || IsAsLeft(id); });
    const bool is_whole = moved_on_.empty() && !(is_moved && peers() && was_at_live_end_);
    if (is_as_left && is_whole) continue;
    std::optional<Restoration> plan = Plan(std::move(run));
    if (!plan) return false;
    changed.insert(plan->run.before.begin(), plan->run.before.end());
    changed.insert(plan->run.left.begin(), plan->run.left.end());
    plans.push_back(std::move(*plan));
  }
  for (const Restoration& each : plans) Restore(each);
  std::erase_if(before_, [&](const auto& each) { return changed.contains(each.first); });
  std::erase_if(events_, [&](const auto& event) {
    if (const auto* const created = std::get_if<Created>(&event))
      return changed.contains(created->previous);
    if (const auto* const removed = std::get_if<Removed>(&event))
      return changed.contains(removed->previous);
    return changed.contains(std::get<TextMove>(event).paragraph);
  });
  return true;
}

}  // namespace quorvex
