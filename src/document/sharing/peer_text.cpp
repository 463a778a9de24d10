#include "document/sharing/peer_text.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <vector>

#include "core/text/chars.h"
#include "document/editing/edit_places.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/formats.h"
#include "document/model/redaction.h"
#include "document/notes/redacted_strokes.h"
#include "document/sharing/lost_redactions.h"
#include "document/sharing/peer_paragraph.h"
#include "document/sharing/peer_redaction.h"
#include "document/sharing/peer_typing.h"
#include "document/sharing/redacted_words.h"
#include "document/sharing/user_positions.h"

namespace quorvex {

namespace {

/// Whether a character would go on with the last word of a text.
bool GoesOnAsWord(std::u16string_view text, char16_t next) {
  const auto last = std::ranges::find_if(text.rbegin(), text.rend(), IsText);
  return last != text.rend() && IsWordChar(*last) && IsWordChar(next);
}

/// The letters of the word that a text ends with.
std::u16string GetLastWord(std::u16string_view text) {
  std::u16string word;
  for (std::size_t i = text.size(); i > 0; --i) {
    if (!IsText(text[i - 1])) continue;
    if (!IsWordChar(text[i - 1])) break;
    word.insert(word.begin(), text[i - 1]);
  }
  return word;
}

/// Whether two words may be the same one, with something written in front of it.
bool EndAlike(std::u16string_view one, std::u16string_view other) {
  constexpr std::ptrdiff_t kEnough = 2;
  const auto same = std::ranges::mismatch(one.rbegin(), one.rend(), other.rbegin(), other.rend());
  return same.in1 - one.rbegin() >= std::min({kEnough, std::ssize(one), std::ssize(other)});
}

/// What to replace when the old text stands at this position.
TextReplacement FindReplacement(const CDocHandle& at, std::u16string_view old_text,
                                std::u16string_view new_text) {
  TextReplacement result = FindDifference(old_text, new_text);
  const int last = std::max(at.GetParagraph().GetTextLength() - result.erased, 0);
  result.index = std::clamp(at.index() + result.index, 0, last);
  return result;
}

/// To be called before a peer's difference is erased here.
void KeepStrokesOfRedacted(const CDocHandle& at, const TextReplacement& change) {
  const CDocHandle start(at.GetDocument(), at.GetParagraph(), change.index);
  const CDocHandle end(at.GetDocument(), at.GetParagraph(), change.index + change.erased);
  if (HoldsRedacted(start, end)) RedactedStrokes::KeepDeleted(start, end);
}

/// The kind of the next letter in the paragraph; none at its end.
std::optional<int> TypeBehind(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const int letter = paragraph.text().SkipCodes(at.index());
  if (letter >= paragraph.GetTextLength()) return {};
  return paragraph.GetRunAttributesAt(letter).type;
}

/// Replaces text when this copy differs from the peer's. The type codes in his text may have stood
/// at the end there, and mustn't reach the words behind it: those would count as typed, or their
/// redaction, of which he didn't know yet, would end.
void ReplaceInOtherCopy(const CDocHandle& at, const TextReplacement& change) {
  CDocHandle start(at.GetDocument(), at.GetParagraph(), change.index);
  const CDocHandle end(at.GetDocument(), at.GetParagraph(), change.index + change.erased);
  const int type_code = start.GetParagraph().text().FindCode(start.index(), kTypeCode);
  const bool knows_types = type_code != -1 && type_code < end.index();
  if (at.GetDocument().IsSessionGuest() || knows_types) return ReplaceText(at, change);

  if (HoldsRedacted(start, end) || BelongsToRedaction(start)) {
    KeepStrokesOfRedacted(at, change);
    EraseChars(start, change.erased);
    return InsertTypedText(start, change.text, kRedactedText);
  }
  const std::optional<int> type_behind = TypeBehind(end);
  ReplaceText(at, change);
  CDocHandle behind(at.GetDocument(), at.GetParagraph(),
                    change.index + static_cast<int>(change.text.size()));
  if (TypeBehind(behind) != type_behind) InsertTypeCode(behind, *type_behind);
}

/// What live text replaces in this copy, where its old text stands at this position. New words go
/// behind what a guest has typed at the end of the paragraph and the host doesn't have yet.
TextReplacement FindLiveReplacement(const CDocHandle& at, const TextChange& change) {
  TextReplacement result = FindReplacement(at, change.old_text, change.new_text);
  const std::u16string& all = at.GetParagraph().GetText();
  const auto first = std::ranges::find_if(result.text, IsText);
  const int end_of_host = at.index() + static_cast<int>(change.old_text.size());
  const bool adds_words = change.behind.empty() && result.erased == 0 &&
                          result.index == end_of_host && first != result.text.end() &&
                          !GoesOnAsWord(all.substr(0, result.index), *first);
  if (!adds_words || end_of_host == std::ssize(all)) return result;
  result.index = static_cast<int>(all.size());
  if (GoesOnAsWord(all, *first)) result.text.insert(first, u' ');
  return result;
}

/// Replaces live text, which is never refused. If its place was edited in this copy, the second
/// half of the old text is looked for; if that isn't found either, the new text goes to the
/// paragraph's end.
void ReplaceLiveText(CDocHandle at, const TextChange& change) {
  std::u16string_view old_text = change.old_text;
  std::u16string_view new_text = change.new_text;
  if (const auto found = LocateText(&at, nullptr, old_text)) {
    return ReplaceInOtherCopy(*found, FindLiveReplacement(*found, change));
  }
  const std::size_t half = old_text.size() / 2;
  old_text.remove_prefix(half);
  new_text.remove_prefix(std::min(half, new_text.size()));
  at.SetCharIndex(std::min(at.index() + static_cast<int>(half), at.GetParagraphLength()));
  if (const auto found = LocateText(&at, nullptr, old_text)) {
    at = *found;
  } else {
    at.MoveToParagraphEnd();
  }
  ReplaceInOtherCopy(at, FindReplacement(at, old_text, new_text));
}

/// Notes that the peers have this change. If the paragraph also has changes of this side that
/// weren't sent yet, they stay marked as such.
void NoteAsSent(CParagraph& paragraph, std::u16string_view old_text, std::u16string_view new_text) {
  if (!IsPending(paragraph)) return paragraph.TakeSentSnapshot();
  std::u16string sent = paragraph.GetSentText();
  const std::size_t found = sent.rfind(old_text);
  if (found != sent.npos) paragraph.SetSentText(sent.replace(found, old_text.size(), new_text));
}

/// The last changes of the peers that weren't made here, since this copy already had them or had
/// something else in their place. Whoever types makes a word of many changes: his next one is
/// judged together with those before it.
struct OpenChanges {
  explicit OpenChanges(CEngDoc& /*document*/) {}

  struct Open {
    int paragraph;
    TextChange change;
  };
  std::map<std::u16string, Open> by_user;
};

/// The last characters that the peers have typed. What somebody types in one go stays in one piece,
/// whatever is written around it meanwhile.
struct TypingPlaces {
  explicit TypingPlaces(CEngDoc& /*document*/) {}

  struct Place {
    CDocHandle last_letter;
    int paragraph;  ///< where it was then
  };
  std::map<std::u16string, Place> by_user;
};

using ChangedPlace = std::pair<CDocHandle, TextReplacement>;

/// Whether somebody has typed the same letters at a position in front of which a peer had the text
/// `behind`.
bool IsTypedHere(const CDocHandle& at, std::u16string_view letters, std::u16string_view behind) {
  const CParagraph& paragraph = at.GetParagraph();
  const int next = paragraph.text().SkipCodes(at.index());
  const int type = paragraph.GetRunAttributesAt(next).type;
  if (type != kTypedText && type != kEditedText) return false;
  constexpr std::size_t kEnough = 20;
  const WordsOfText here(paragraph.GetText().substr(next));
  return here.letters.starts_with(WordsOfText(letters).letters) &&
         !here.letters.starts_with(WordsOfText(behind).letters.substr(0, kEnough));
}

/// Where to put what a peer types on. Empty when this copy doesn't have what he has typed before.
std::optional<ChangedPlace> FindTypingOn(CEngDoc& document, const PeerPlace& place,
                                         const TextChange& change) {
  const auto& places = document.Get<TypingPlaces>().by_user;
  const auto last = places.find(place.user);
  if (!change.goes_on || last == places.end() || !last->second.last_letter.paragraph()) return {};
  CDocHandle at(last->second.last_letter);
  if (at.index() >= at.GetParagraphLength()) return {};  // the character was deleted
  at.SetCharIndex(at.index() + 1);
  TextReplacement typed = FindDifference(change.old_text, change.new_text);
  const std::u16string in_front = change.before + change.old_text.substr(0, typed.index);
  const std::u16string behind = change.old_text.substr(typed.index) + change.behind;
  const std::u16string_view all = at.GetParagraph().GetText();
  const std::u16string_view behind_here = all.substr(at.index());
  // A word at the start of a sentence has got a capital.
  const std::u16string word = ToLowerW(GetLastWord(in_front));
  const std::u16string word_here = ToLowerW(GetLastWord(all.substr(0, at.index())));
  if (typed.erased != 0 || !EndAlike(word, word_here)) return {};
  // A typed blank may have gone over to the next speaker, where the word doesn't belong.
  const bool has_moved = at.GetParagraphId() != last->second.paragraph;
  if (word_here.empty() && has_moved && at.GetParagraphId() != place.paragraph) return {};
  if (IsTypedHere(at, typed.text, behind)) return {};
  typed.index = at.index();
  // A typed blank goes when the paragraph ends behind it.
  const auto first = std::ranges::find_if(typed.text, IsText);
  if (first != typed.text.end() && GoesOnAsWord(all.substr(0, at.index()), *first) &&
      !GoesOnAsWord(in_front, *first)) {
    typed.text.insert(typed.text.begin(), u' ');
  }
  // A word that was written here meanwhile may have taken the blank in front of it.
  const auto next = std::ranges::find_if(behind_here, IsText);
  const bool was_at_end = std::ranges::none_of(behind, IsText);
  if (was_at_end && next != behind_here.end() && GoesOnAsWord(typed.text, *next)) {
    typed.text += u' ';
  }
  return std::pair(at, typed);
}

/// Notes which letters a peer has written by this replacement, which has been made.
void NotePeerTyping(const std::u16string& user, const CDocHandle& at,
                    const TextReplacement& replacement, std::u16string_view text_before) {
  // The word behind may have got a capital or lost it.
  const WordsOfText was(ToLowerW(text_before.substr(replacement.index, replacement.erased)));
  const WordsOfText is(ToLowerW(replacement.text));
  const TextReplacement written = FindDifference(was.letters, is.letters);
  PeerTyping& typing = at.GetDocument().Get<PeerTyping>();
  if (written.text.empty()) return typing.OnOtherChange(user);
  const auto [start, end] =
      is.GetStretchOf({written.index, written.index + static_cast<int>(written.text.size())});
  typing.OnTyped(user, {at.GetDocument(), at.GetParagraph(), replacement.index + start},
                 {at.GetDocument(), at.GetParagraph(), replacement.index + end - 1});
}

/// Looks for the text of a paragraph that is gone, since it was joined to another. The peer's
/// cursor has gone there, too. Short answers are all alike, so the text has to be unmistakable.
std::optional<CDocHandle> FindJoinedText(const CDocHandle& cursor, const TextChange& change) {
  constexpr std::size_t kMostBeside = 20;
  constexpr std::size_t kEnough = 10;
  const std::size_t before = std::min(change.before.size(), kMostBeside);
  const std::u16string text = change.before.substr(change.before.size() - before) +
                              change.old_text + change.behind.substr(0, kMostBeside);
  if (text.size() < kEnough) return {};
  std::optional<CDocHandle> found = LocateText(&cursor, nullptr, text);
  if (found) found->SetCharIndex(found->index() + static_cast<int>(before));
  return found;
}

/// Where to put text that a peer has added at the end, when the words there are others now.
std::optional<ChangedPlace> FindLiveEnd(const CDocHandle& at, const TextChange& change) {
  TextReplacement added = FindDifference(change.old_text, change.new_text);
  const bool is_at_end =
      added.erased == 0 && change.behind.empty() && added.index == std::ssize(change.old_text);
  if (!is_at_end) return {};
  const std::u16string in_front = change.before + change.old_text;
  const std::u16string& all = at.GetParagraph().GetText();
  const auto first = std::ranges::find_if(added.text, IsText);
  const bool begins_with_letter = first != added.text.end() && IsWordChar(*first);
  if (begins_with_letter && GetLastWord(in_front) != GetLastWord(all)) return {};
  added.index = at.GetParagraphLength();
  return std::pair(at, added);
}

/// Whether a peer has closed the sentence behind which he has begun the live paragraph. Words of it
/// that he didn't have yet come before his mark.
bool IsAboveLiveParagraph(const CDocHandle& at, const TextChange& change) {
  const CParagraph* const next = at.GetParagraph().Next();
  if (!next || next->Next() || !at.GetDocument().TakesLiveStrokes()) return false;
  const TextReplacement added = FindDifference(change.old_text, change.new_text);
  const auto is_of_word = [](char16_t c) { return IsText(c) && IsWordChar(c); };
  CDocHandle end(at);
  end.MoveToParagraphEnd();
  return std::ranges::none_of(added.text, is_of_word) && is_of_word(end.GetPreviousChar());
}

/// Whether both copies have closed the sentence by themselves, though with different marks.
bool IsClosedInBoth(const CDocHandle& at, const TextChange& change) {
  const TextReplacement added = FindDifference(change.old_text, change.new_text);
  CDocHandle last(at);
  last.SetCharIndex(at.GetParagraph().text().PreviousText(at.GetParagraphLength()));
  return added.erased == 0 && added.text.starts_with(EncodeCode(kTypeCode, kAutoText)) &&
         last.GetCharIndex() >= 0 && last.GetTextType() == kAutoText;
}

/// Whether a change adds words at the end of the transcript. A mark belongs to the sentence that
/// its author has read.
bool AddsWordsAtEnd(const ChangedPlace& change) {
  const auto& [at, added] = change;
  const auto is_of_word = [](char16_t c) { return c == u' ' || (IsText(c) && IsWordChar(c)); };
  return at.IsLastParagraph() && added.erased == 0 && added.index == at.GetParagraphLength() &&
         std::ranges::any_of(added.text, is_of_word);
}

/// Its author means the speaker whose words he reads, and not the next one, who has spoken already.
void PutBehindWaitingWords(ChangedPlace& change) {
  auto& [at, added] = change;
  const auto first = std::ranges::find_if(added.text, IsText);
  const bool begins_word = !GoesOnAsWord(at.GetParagraph().GetText(), *first);
  // These may begin a paragraph of their own, and take along whatever stands at the end.
  CParagraph& paragraph = at.GetParagraph();
  const int index = at.index();
  const CDocHandle end = FindEndBehindWaitingWords(at.GetDocument());
  const bool is_aside = !IsForTestimony(at.GetDocument(), paragraph.GetFormat());
  if (&end.GetParagraph() != &paragraph && (is_aside || end.GetParagraphLength() > 0)) {
    at.MoveTo(paragraph, index);
    return;
  }
  at = end;
  added.index = at.index();
  if (begins_word && GoesOnAsWord(at.GetParagraph().GetText(), *first)) {
    added.text.insert(first, u' ');
  }
}

/// Where to make a change in a copy that others have changed. Empty when it doesn't fit there.
std::optional<ChangedPlace> FindChangedPlace(CEngDoc& document, const PeerPlace& place,
                                             const std::optional<CDocHandle>& named,
                                             const TextChange& change) {
  const auto replace_at = [&](const std::optional<CDocHandle>& at) -> std::optional<ChangedPlace> {
    if (!at) return {};
    return std::pair(*at, FindReplacement(*at, change.old_text, change.new_text));
  };
  const CDocHandle* const cursor = GetNamedPosition(document, place.user);
  if (!named) return cursor ? replace_at(FindJoinedText(*cursor, change)) : std::nullopt;
  // The host may have begun a paragraph since; what she wrote before it is still no other form of
  // what he types there.
  const bool was_last = named->IsLastParagraph() || place.next == 0;
  const bool is_live = was_last && document.TakesLiveStrokes();
  const PeerParagraph paragraph(*named, place.next, change.GetTextBefore());
  std::optional<TextReplacement> merged = MergeTextChange(paragraph.text(), change, is_live);
  if (!merged && IsClosedInBoth(*named, change)) return std::pair(*named, TextReplacement());
  if (!merged && !is_live && !IsAboveLiveParagraph(*named, change)) return {};
  if (!merged) return FindLiveEnd(*named, change);
  const CDocHandle at = paragraph.GetPlace(merged->index);
  merged->index = at.index();
  return std::pair(at, *merged);
}

}  // namespace

void ReplaceText(const CDocHandle& at, const TextReplacement& change) {
  CParagraph& paragraph = at.GetParagraph();
  const std::u16string old_text = paragraph.GetText().substr(change.index, change.erased);
  std::vector<TextReplacement> differences = FindEachDifference(old_text, change.text);
  for (TextReplacement& each : differences | std::views::reverse) {
    each.index += change.index;
    KeepStrokesOfRedacted(at, each);
    paragraph.InsertText(each.text, each.index + each.erased);
    paragraph.EraseText(each.index, each.erased);
  }
}

PeerResult ApplyTextChange(CEngDoc& document, const PeerPlace& place, const TextChange& change) {
  if (change.old_text == change.new_text) return {.in_step = true, .is_done = true};
  const PeerChange peer_change(document);
  const std::optional<CDocHandle> named = FindPlace(document, place);
  const auto holds_up = [&](const CDocHandle& at) {
    return WouldHoldUpTheHost(at, std::ssize(change.old_text), std::ssize(change.new_text));
  };
  if (place.hash == 0) {
    // A guest may have begun a paragraph behind the one in which the host still writes.
    const bool is_above_own =
        document.IsSessionGuest() && named && StandsHere(*named, change.old_text);
    const CDocHandle live = is_above_own ? *named : FindLivePlace(document, named);
    if (holds_up(live)) return {};
    ReplaceLiveText(live, change);
    NoteAsSent(live.GetParagraph(), change.old_text, change.new_text);
    document.UpdateAllViews(UpdateHint::kFollow);
    return {.in_step = true, .is_done = true};
  }

  const bool in_step = IsInStep(named, place) && StandsHere(*named, change.old_text);
  auto& open = document.Get<OpenChanges>().by_user;
  const auto last = open.extract(place.user);
  if (!in_step) {
    if (const auto redacted = RedactLikePeer(document, named, place, change)) return *redacted;
  }
  std::optional<ChangedPlace> found;
  bool goes_on = false;
  if (in_step) {
    found = {*named, FindReplacement(*named, change.old_text, change.new_text)};
    if (!change.goes_on && AddsWordsAtEnd(*found)) PutBehindWaitingWords(*found);
  } else {
    std::optional<TextChange> joined;
    if (last && last.mapped().paragraph == place.paragraph) {
      joined = JoinChanges(last.mapped().change, change);
    }
    goes_on = joined.has_value();
    const TextChange& whole = joined ? *joined : change;
    found = FindTypingOn(document, place, change);
    if (!found) found = FindChangedPlace(document, place, named, whole);
    if (!found || found->second.IsNothing()) open[place.user] = {place.paragraph, whole};
  }
  auto& typing_places = document.Get<TypingPlaces>().by_user;
  typing_places.erase(place.user);
  if (!found) return {.in_step = named && named->IsLastParagraph(), .goes_on = goes_on};
  const auto& [at, replacement] = *found;
  if (replacement.IsNothing()) return {.is_done = true, .was_done = true, .goes_on = goes_on};
  if (holds_up(at)) return {};

  CParagraph& paragraph = at.GetParagraph();
  const std::u16string text_before = paragraph.GetText();
  EditPlaces& places = document.Get<EditPlaces>();
  places.OnChanging(paragraph, place.user);
  in_step ? ReplaceText(at, replacement) : ReplaceInOtherCopy(at, replacement);
  places.OnChanged(paragraph, place.user);
  if (in_step && RedactedWords::In(change)) {
    document.Get<UrgentCorrections>().paragraphs.insert(paragraph.GetId());
  }
  LostRedactions& lost = document.Get<LostRedactions>();
  if (!in_step) lost.OnChanged(text_before, paragraph.GetText());
  const bool hides_more = !document.IsSessionGuest() && lost.HideIn(paragraph, text_before);
  const CDocHandle last_letter(document, paragraph, FindTypingPlace(replacement) - 1);
  typing_places.insert_or_assign(place.user, TypingPlaces::Place{last_letter, paragraph.GetId()});
  NotePeerTyping(place.user, at, replacement, text_before);
  NoteAsSent(paragraph, change.old_text, change.new_text);
  return {.in_step = !hides_more && (in_step || at.IsLastParagraph()),
          .is_done = true,
          .goes_on = goes_on};
}

}  // namespace quorvex
