#include "document/sharing/peer_cuts.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "core/text/chars.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/sharing/letters.h"
#include "document/sharing/peer_edits.h"
#include "document/sharing/peer_typing.h"

namespace quorvex {

namespace {

/// Whether somebody has added a paragraph behind this one since the peer saw it. What people say
/// behind a heading is never the line that comes beneath it.
bool HasNewParagraphBehind(const CDocHandle& at, const PeerPlace& place) {
  if (!TakesTestimony(at)) return false;
  const CParagraph* const next = at.GetDocument().GetParagraphById(place.next);
  return next && at.GetParagraph().Next() && at.GetParagraph().Next() != next;
}

/// Whether the last paragraph is what somebody says behind this aside.
bool IsAsideBeforeSpeech(const CDocHandle& at) {
  const CParagraph* const next = at.GetParagraph().Next();
  return next && !next->Next() && at.IsAtParagraphEnd() && !TakesTestimony(at) &&
         HoldsTestimony(at.GetDocument(), *next);
}

/// Lets a new paragraph look as in the copy of the peer, who hasn't seen the words before it.
void BeginLike(const ParagraphAttributes& seen, CParagraph& paragraph) {
  ParagraphAttributes attributes = seen;
  attributes.time = paragraph.GetTimeStamp();
  attributes.strokes = paragraph.GetStrokes();
  if (attributes != paragraph.attributes()) paragraph.SetAttributes(attributes);
}

/// Where a peer cuts who begins a paragraph at the end of this copy: behind the words that waited,
/// but above a paragraph that still awaits its first one. They pass a heading by, and the line that
/// comes beneath it.
CDocHandle FindCutAtEnd(const CDocHandle& at) {
  if (!TakesTestimony(at)) return at;
  CParagraph& last = at.GetParagraph();
  const ParagraphAttributes seen = last.attributes();
  const bool was_empty = last.GetPlainText().empty();
  CDocHandle end = FindEndBehindWaitingWords(at.GetDocument());
  const bool is_begun = last.GetStrokes() != seen.strokes;
  if (was_empty && is_begun && end.paragraph() == &last && end.GetParagraphText().empty()) {
    // A stroke has begun it in the empty one that the peer sees above his.
    end.SetBeforeParagraphStart();
    SplitParagraph(end);
    const ChangeScope scope(at.GetDocument(), ChangeOrigin::kTranslator);
    BeginLike(seen, last);
    SendPendingChanges(CDocHandle(at.GetDocument(), last));
  }
  SendPendingChanges(end);  // the cut leaves both halves marked as sent
  const bool awaits_word = end.GetParagraph().Previous() == &last && end.GetParagraphText().empty();
  return awaits_word ? CDocHandle(at.GetDocument(), last, last.GetTextLength()) : end;
}

/// Lets the outputs have a paragraph when the peer's whole step is done, which may go on to change
/// its text and speaker.
void RefreshSoon(const CParagraph& paragraph, CEngDoc& document) {
  document.Get<UrgentCorrections>().paragraphs.insert(paragraph.GetId());
}

struct PeerCut {
  CDocHandle at;
  const CParagraph* second_half = nullptr;  ///< if somebody has made the cut already
};

/// Behind the strokes without text that stand between a peer's last letter and his cut, and which
/// stay in the first half. From an index on, where these codes begin here.
int SkipStrokesBeforeCut(const CodedText& text, int index, std::u16string_view before) {
  const auto letter = std::ranges::find_if(before.rbegin(), before.rend(), IsText);
  const int next = text.SkipCodes(index);  // somebody may be typing there
  for (auto count = std::count(before.rbegin(), letter, kStrokesCode); count > 0; --count) {
    const int code = text.FindCode(index, kStrokesCode);
    if (code == -1 || code > next) break;
    index = code + ReadCode(text.units(), static_cast<std::size_t>(code)).length;
  }
  return index;
}

/// Where to make a peer's cut in a paragraph that others have changed: behind the letter before it
/// or, if that is gone, in front of the next one.
std::optional<PeerCut> FindCut(CEngDoc& document, const PeerPlace& place,
                               const std::optional<CDocHandle>& named, TextChange cut) {
  if (named && place.index <= 0) return PeerCut{*named};
  Letters& letters = document.Get<Letters>();
  letters.Recognise(named ? named->paragraph() : nullptr, place.next, cut);
  const std::vector<Letters::Place> places = letters.Find(cut.letters);
  const auto next = places.begin() + CountLetters(cut.before);
  const auto is_there = [](const Letters::Place& each) { return each.paragraph != nullptr; };
  const auto behind = std::find_if(next, places.end(), is_there);
  const auto before = std::find_if(std::make_reverse_iterator(next), places.rend(), is_there);
  if (before == places.rend()) {
    if (behind == places.end()) return {};
    return PeerCut{{document, *behind->paragraph, behind->index}};
  }
  const bool is_gone = before.base() != next && behind == next && next != places.end();
  Letters::Place at = is_gone ? *behind : *before;
  if (!is_gone) {
    const CodedText& text = at.paragraph->text();
    const bool is_here = behind != places.end() && behind->paragraph == at.paragraph;
    const int last = FindEndOfAddition(text, at.index, is_here ? behind->index : -1);
    at.index = SkipStrokesBeforeCut(text, last + 1, cut.before);
  }
  PeerCut found{{document, *at.paragraph, at.index}};
  if (behind != places.end() && behind->paragraph == before->paragraph->Next()) {
    found.second_half = behind->paragraph;
  }
  return found;
}

/// Lets words that were said as part of another sentence begin a paragraph.
void BeginSentence(CDocHandle at) {
  at.SkipToTextChar();
  while (!at.IsAtParagraphEnd() && at.GetChar() == u' ') {
    DeleteChars(at, 1);
    at.SkipToTextChar();
  }
  if (IsLowerLetter(at.GetChar())) CapitalizeChar(at);
}

/// Whether a stroke has begun this paragraph for somebody else than the one above.
bool BeginsOtherSpeech(const CParagraph& paragraph) {
  const CParagraph& above = *paragraph.Previous();
  return paragraph.GetStrokes() > 0 &&
         (paragraph.GetFormat() != above.GetFormat() || paragraph.GetLabel() != above.GetLabel());
}

}  // namespace

void PartFromNewSpeech(const CDocHandle& at, const PeerPlace& place, const TextChange& change) {
  CEngDoc& document = at.GetDocument();
  CParagraph& paragraph = at.GetParagraph();
  const bool was_last = place.next == 0 && document.TakesLiveStrokes();
  if (place.look.empty() || !was_last || document.IsSessionGuest()) return;
  ParagraphAttributes seen = ReadAttributes(paragraph, place.look);
  const bool was_empty = std::ranges::none_of(change.GetTextBefore(), IsText);
  if (!was_empty || seen.time == paragraph.GetTimeStamp()) return;
  CDocHandle begun(document, paragraph);
  begun.SetBeforeParagraphStart();
  SplitParagraph(begun);
  const ChangeScope scope(document, ChangeOrigin::kTranslator);
  seen.strokes = paragraph.GetStrokes();
  paragraph.SetAttributes(seen);
  SendPendingChanges(CDocHandle(document, paragraph));
}

PeerSplit ApplySplit(CEngDoc& document, const PeerPlace& place, int peer_id, const TextChange& cut,
                     bool back_over_codes) {
  const bool is_guest = document.IsSessionGuest();
  const std::optional<CDocHandle> named = FindPlace(document, place, -1);
  // In front of strokes he cuts between two words, whatever has been said behind them since.
  const bool begins_with_stroke = !back_over_codes && cut.old_text.starts_with(kStrokesCode);
  const bool is_at_end = !begins_with_stroke && std::ranges::none_of(cut.old_text, IsText);
  std::optional<CDocHandle> at = named;
  bool in_step = IsInStep(named, place);
  if (place.hash == 0) {
    // A guest's speaker begins behind what was said before, as in the host's copy.
    const bool is_above_own = is_guest && named && IsAsideBeforeSpeech(*named);
    at = is_above_own ? *named : FindLivePlace(document, named);
    const bool fits = cut.old_text.empty() ? at->IsAtParagraphEnd() : StandsHere(*at, cut.old_text);
    in_step = fits && !IsPending(at->GetParagraph());
    if (!fits) {
      // Behind the host's last word is also behind what was typed there and she doesn't have yet. A
      // paragraph that comes back ends where it did.
      const std::optional<PeerCut> found =
          is_at_end && !place.is_undone ? std::nullopt : FindCut(document, place, at, cut);
      if (found) at = found->at;
      if (!found) at->MoveToParagraphEnd();
    }
  } else if (is_at_end && named && named->IsAtParagraphEnd() &&
             HasNewParagraphBehind(*named, place)) {
    return {};  // whether the two new paragraphs are the same one only their texts would tell
  } else if (!in_step && named && is_at_end && !place.is_undone) {
    at->MoveToParagraphEnd();  // also behind what this copy has there
  } else if (!in_step) {
    const std::optional<PeerCut> found = FindCut(document, place, named, cut);
    if (!found) return {.in_step = named && named->IsLastParagraph()};
    if (const CParagraph* const half = found->second_half) {
      if (!is_guest) document.AddIdAlias(peer_id, half->GetId());
      return {.new_paragraph = half->GetId()};
    }
    at = found->at;
  }
  const PeerChange change(document);
  // The host may have given the whole paragraph to somebody else meanwhile.
  const ParagraphAttributes seen = ReadAttributes(at->GetParagraph(), place.look);
  // Whoever names a speaker behind "(Pause.)" hasn't seen that somebody goes on there, whose words
  // would stand under the new name.
  const bool is_behind_speech = in_step && !is_guest && place.begins_speech && place.next == 0 &&
                                IsAsideBeforeSpeech(*at) &&
                                !document.GetLastParagraph().GetPlainText().empty();
  if (is_behind_speech) at->MoveToDocumentEnd();
  const bool is_behind_all = in_step && !is_guest && !place.is_undone && at->IsAtDocumentEnd();
  if (is_behind_all) at = FindCutAtEnd(*at);
  // What waits goes on with the words that he has in his new paragraph.
  const bool takes_last_words =
      !is_guest && !is_at_end && !place.is_undone && at->IsLastParagraph();
  if (takes_last_words) SendPendingChanges(FindEndBehindWaitingWords(document));
  CParagraph& first_half = at->GetParagraph();
  const bool has_id = is_guest || document.HadParagraph(peer_id);
  SplitParagraphAt(*at, back_over_codes, has_id ? peer_id : 0);
  if (is_behind_all || !place.look.empty()) BeginLike(seen, at->GetParagraph());
  if (begins_with_stroke && !in_step && !is_guest && place.begins_speech) BeginSentence(*at);
  if (!is_guest) document.AddIdAlias(peer_id, at->GetParagraphId());
  if (at->IsAtDocumentEnd()) document.Get<PeerTyping>().OnBegun(*at);
  RefreshSoon(first_half, document);
  RefreshSoon(at->GetParagraph(), document);
  return {in_step, at->GetParagraphId()};
}

PeerResult ApplyJoin(CEngDoc& document, const PeerPlace& place, std::u16string_view text) {
  // The text is only looked for in the named paragraph. If two members have made the same join, the
  // text is also found in the joined paragraph; joining that again would give it to another
  // speaker.
  std::optional<CDocHandle> at = FindPlace(document, {.paragraph = place.paragraph});
  if (!at) return {.is_done = true};  // somebody else has made the same one
  if (at->IsFirstParagraph()) return {};
  if (WouldHoldUpTheHost(*at, 0, at->GetParagraph().Previous()->GetTextLength())) return {};
  const bool in_step = place.hash == 0 ? !IsPending(at->GetParagraph()) : IsInStep(at, place);
  const bool has_text = HoldsLetters(at->GetParagraph(), text);
  if (!in_step && place.hash != 0 && !has_text) return {.in_step = at->IsLastParagraph()};
  const bool holds_new_words = !in_step && !document.IsSessionGuest() &&
                               !HasWord(WordsOfText(text).letters) &&
                               HasWord(at->GetParagraph().GetPlainText());
  if (holds_new_words && BeginsOtherSpeech(at->GetParagraph())) return {.is_done = true};
  const PeerChange change(document);
  AppendToPreviousParagraph(*at, false);
  if (holds_new_words) SpaceSeam(*at);
  RefreshSoon(at->GetParagraph(), document);
  return {.in_step = in_step, .is_done = true};
}

void RemoveEmptied(CEngDoc& document, const std::set<int>& paragraphs, int count) {
  const PeerChange change(document);
  for (const int id : paragraphs) {
    CParagraph* const paragraph = document.GetParagraphById(id);
    if (count <= 0) return;
    if (!paragraph || !paragraph->GetPlainText().empty()) continue;
    // The first one has none before it, and the next keeps its speaker.
    const bool is_first = !paragraph->Previous();
    if (is_first && !paragraph->Next()) return;
    CDocHandle second(document, is_first ? *paragraph->Next() : *paragraph);
    AppendToPreviousParagraph(second, is_first);
    --count;
  }
}

}  // namespace quorvex
