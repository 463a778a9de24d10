#include "document/sharing/peer_text.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <optional>
#include <ranges>
#include <vector>

#include "core/text/chars.h"
#include "core/text/surrogates.h"
#include "core/time/clock.h"
#include "document/editing/edit_places.h"
#include "document/editing/letter_case.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/eng_doc.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/abbreviations.h"
#include "document/model/formats.h"
#include "document/model/redaction.h"
#include "document/notes/redacted_strokes.h"
#include "document/sharing/kept_air_marks.h"
#include "document/sharing/letters.h"
#include "document/sharing/peer_cuts.h"
#include "document/sharing/peer_merge.h"
#include "document/sharing/peer_redaction.h"
#include "document/sharing/peer_typing.h"
#include "document/sharing/switched_output.h"
#include "document/sharing/user_positions.h"

namespace quorvex {

namespace {

LetterIds GetLetters(const CDocHandle& at, int from, int to) {
  CEngDoc& document = at.GetDocument();
  return document.Get<Letters>().Get(
      {{document, at.GetParagraph(), from}, {document, at.GetParagraph(), to}});
}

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

/// To be called before a peer's difference is erased here.
void KeepStrokesOfRedacted(const CDocHandle& at, const TextReplacement& change) {
  const CDocHandle start(at.GetDocument(), at.GetParagraph(), change.index);
  const CDocHandle end(at.GetDocument(), at.GetParagraph(), change.index + change.erased);
  if (HoldsRedacted(start, end)) RedactedStrokes::KeepDeleted(start, end);
}

/// A letter that has only got a capital or lost it stays where it is. As a new one it would belong
/// to the edit in front of it.
void ChangeCase(CParagraph& paragraph, const TextReplacement& change, const LetterIds& old) {
  const std::u16string letters = WordsOfText(change.text).letters;
  if (letters.size() != change.letters.size()) return;
  int index = change.index;
  for (const LetterId id : old) {
    index = paragraph.text().SkipCodes(index);
    const auto same = std::ranges::find(change.letters, id);
    if (id != 0 && same != change.letters.end()) {
      const char16_t letter = letters[same - change.letters.begin()];
      const bool is_same = ToLowerChar(letter) == ToLowerChar(paragraph.GetCharAt(index));
      if (is_same) paragraph.SetCharAt(index, letter);
    }
    ++index;
  }
}

bool HoldsWords(std::u16string_view text) {
  return std::ranges::any_of(text, [](char16_t c) { return IsWordChar(c); });
}

/// Whether a peer has written these letters, and hasn't moved, copied or brought them back.
bool AreNew(CEngDoc& document, const LetterIds& ids) {
  Letters& letters = document.Get<Letters>();
  return letters.GetOriginals(ids).empty() &&
         std::ranges::none_of(ids, [&letters](LetterId id) { return letters.WasTakenAway(id); });
}

/// Lets the text from `to` up to `end` take the place of that from `from` up to `to`, which goes
/// next. Receivers keep what they have of that, and don't get new letters besides.
void PassOn(const CDocHandle& at, int from, int to, int end, const LetterIds& letters) {
  CParagraph& paragraph = at.GetParagraph();
  paragraph.PassOn(from, to, to, end);
  TranslationSink* const translation = at.GetDocument().translation();
  const bool replaces_words = from < to && HoldsWords(paragraph.GetPlainText(to, end));
  if (translation && replaces_words && AreNew(at.GetDocument(), letters)) {
    translation->PassSentTextOn(paragraph, from, to, end);
  }
}

/// Replaces letters as the user here would, when the codes between them are others than the peer's.
/// Whoever is about to write in front of them stays there, and whoever writes between them stays
/// behind his own.
void ReplaceLetters(const CDocHandle& at, const TextReplacement& change) {
  CEngDoc& document = at.GetDocument();
  CParagraph& paragraph = at.GetParagraph();
  const int end = change.index + change.erased;
  const bool is_redacted = HoldsRedacted(at, {document, paragraph, end}) ||
                           std::ranges::count(ListRedacted(change.text), true) > 0;
  const int type = is_redacted ? int{kRedactedText} : *change.type;
  const std::u16string old_letters = WordsOfText(at.GetTextToIndex(end)).letters;
  const std::u16string letters = WordsOfText(change.text).letters;
  const int letters_before = CountCharacters(paragraph.GetPlainText(0, std::max(at.index(), 0)));
  const KeptAirMarks marks(document, paragraph, change);
  // A difference could be half a character.
  const bool has_pairs = CountCharacters(old_letters + letters) <
                         static_cast<int>(old_letters.size() + letters.size());
  std::vector<TextReplacement> differences{{0, static_cast<int>(old_letters.size()), letters}};
  if (!is_redacted && !has_pairs) {
    differences =
        FindEachDifference(old_letters, letters, GetLetters(at, at.index(), end), change.letters);
  }
  for (const TextReplacement& each : differences | std::views::reverse) {
    CDocHandle start(at);
    if (each.index > 0) start.SkipToTextChar();
    start.MoveChars(each.index);
    const int count = CountCharacters(old_letters.substr(each.index, each.erased));
    CDocHandle behind(document, paragraph, end);
    if (each.index + each.erased < std::ssize(old_letters)) {
      behind = start;
      if (count > 0) behind.SkipToTextChar();
      behind.MoveChars(count);
    }
    if (!each.text.empty()) {
      InsertTypedText(behind, each.text, type);
      CDocHandle first(behind);
      first.MoveChars(-CountCharacters(each.text));
      PassOn(start, start.index(), first.index(), behind.index(), change.letters);
    }
    if (count > 0) DeleteChars(start, count);
  }
  if (letters.empty()) return;
  CDocHandle first(document, paragraph, 0);
  first.SkipToTextChar();
  first.MoveChars(letters_before);
  document.Get<Letters>().Name(paragraph, first.index(), change.letters);
  marks.Set(first.index());
}

/// What a global of a peer has written is for whoever read along when its strokes came.
void MarkNewWords(CParagraph& paragraph, const MarksOfStrokes& strokes,
                  const std::vector<TextReplacement>& made) {
  int moved = 0;
  for (const TextReplacement& each : made) {
    const int start = each.index + moved;
    const auto added = static_cast<int>(each.text.size());
    int end = start + added;
    // What somebody types in front of a word is one of its own as soon as its blank has come.
    const CodedText& text = paragraph.text();
    const bool is_typed = IsTypedText(paragraph.GetRunAttributesAt(text.PreviousText(end)).type);
    if (!is_typed && StandsWithinWord(text, end)) end = FindEndOfWord(text, end);
    if (HoldsWords(each.text)) strokes.Set(paragraph, start, start, end, {});
    moved += added - each.erased;
  }
}

/// Notes that the peers have this change. If the paragraph also has changes of this side that
/// weren't sent yet, they stay marked as such.
void NoteAsSent(CParagraph& paragraph, const TextChange& change, Letters& letters) {
  if (!IsPending(paragraph)) return paragraph.TakeSentSnapshot();
  std::u16string sent = paragraph.GetSentText();
  const std::size_t all = sent.rfind(change.GetTextBefore());
  const std::size_t found =
      all != sent.npos ? all + change.before.size() : sent.rfind(change.old_text);
  if (found == sent.npos) return;
  LetterIds& ids = letters.sent[paragraph.GetId()];
  if (std::ssize(ids) == CountLetters(sent)) {
    const auto first = ids.begin() + CountLetters(std::u16string_view(sent).substr(0, found));
    const auto behind = ids.erase(first, first + CountLetters(change.old_text));
    ids.insert(behind, change.new_letters.begin(), change.new_letters.end());
  }
  paragraph.SetSentText(sent.replace(found, change.old_text.size(), change.new_text));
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

/// A peer's change together with his last ones, if those weren't made here and it goes on with
/// them.
std::optional<TextChange> JoinWithOpen(
    CEngDoc& document, const std::map<std::u16string, OpenChanges::Open>::node_type& last,
    const PeerPlace& place, const TextChange& change) {
  if (!last) return {};
  const auto& [paragraph, open] = last.mapped();
  std::optional<TextChange> joined;
  if (paragraph == place.paragraph) joined = JoinChanges(open, change);
  // The paragraph may have been split in between.
  if (!joined) joined = WithNewLetters(change, open.GetAddedLetters());
  if (joined && joined->replaced == 0) joined->replaced = open.replaced;
  // A passage that was refused may stand where it was again.
  if (joined && document.Get<Letters>().AreHere(joined->GetAddedLetters())) joined.reset();
  return joined;
}

/// Leaves out the words of a text that a peer brings back if others have brought them back already.
/// A blank that has stayed here between words of others comes as another one.
void LeaveOutStanding(CEngDoc& document, TextChange& change) {
  const std::vector<Letters::Place> places = document.Get<Letters>().Find(change.new_letters);
  const LetterIds old = change.GetOldLetters();
  std::size_t letter = places.size();
  for (std::size_t i = change.new_text.size(); i > 0 && letter > 0; --i) {
    if (!IsText(change.new_text[i - 1]) || !places[--letter].paragraph) continue;
    LetterId& id = change.new_letters[letter];
    if (std::ranges::count(old, id) > 0) continue;
    if (change.new_text[i - 1] == u' ') {
      id = 0;
      continue;
    }
    change.new_text.erase(i - 1, 1);
    change.new_letters.erase(change.new_letters.begin() + letter);
    if (letter < change.originals.size()) {
      change.originals.erase(change.originals.begin() + letter);
    }
  }
}

/// Notes which letters a peer has written by this replacement, which has been made.
void NotePeerTyping(const PeerPlace& place, const CDocHandle& at,
                    const TextReplacement& replacement, std::u16string_view text_before) {
  // The word behind may have got a capital or lost it.
  const WordsOfText was(ToLowerW(text_before.substr(replacement.index, replacement.erased)));
  const WordsOfText is(ToLowerW(replacement.text));
  const TextReplacement written = FindDifference(was.letters, is.letters);
  CEngDoc& document = at.GetDocument();
  PeerTyping& typing = document.Get<PeerTyping>();
  // There may be other codes now than the author's.
  CDocHandle first(document, at.GetParagraph(), replacement.index);
  first.SkipToTextChar();
  first.MoveChars(CountCharacters(is.Get(TextStretch{0, written.index})));
  CDocHandle end(first);
  end.MoveChars(CountCharacters(written.text));
  const bool has_erased = written.text.empty();
  const bool is_typed =
      place.is_typed_live || (!has_erased && AreNew(document, replacement.letters));
  if (is_typed && document.IsRealtimeAttached()) {
    document.Get<UnfinishedText>().OnTyped(has_erased ? LetterBefore(end) : first, end, place.user,
                                           place.is_typed_live);
  }
  // Whoever types in front of a word that has come back shares the blank between them.
  if (place.is_undone && written.text.starts_with(u' ')) {
    return typing.OnTyped(place.user, first, first);
  }
  // Strokes have written what a global puts there.
  has_erased || !IsTypedText(first.GetTextType())
      ? typing.OnOtherChange(place.user)
      : typing.OnTyped(place.user, first, LetterBefore(end));
}

/// What a peer has done in his copy. The letters tell where he has put a blank beside another.
TextReplacement FindMade(const TextChange& change) {
  return FindDifference(change.old_text, change.new_text, change.GetOldLetters(),
                        change.new_letters);
}

/// Where to put text that a peer has added at the end, when the words there are others now.
std::optional<ChangedPlace> FindLiveEnd(const CDocHandle& at, const TextChange& change) {
  TextReplacement added = FindMade(change);
  const bool is_at_end =
      added.erased == 0 && change.behind.empty() && added.index == std::ssize(change.old_text);
  if (!is_at_end) return {};
  const std::u16string in_front = change.before + change.old_text;
  const std::u16string& all = at.GetParagraph().GetText();
  const auto first = std::ranges::find_if(added.text, IsText);
  const bool begins_with_letter = first != added.text.end() && IsWordChar(*first);
  if (begins_with_letter && GetLastWord(in_front) != GetLastWord(all)) return {};
  // The code for their kind may stand in front of letters that aren't here.
  const std::size_t code = in_front.rfind(kTypeCode);
  if (code != in_front.npos && !added.text.starts_with(kTypeCode)) {
    const int type = ReadCode(in_front, code).value;
    const bool is_here = at.GetParagraph().text().RunAt(at.GetParagraphLength(), 0).type == type;
    if (!is_here) added.text.insert(0, EncodeCode(kTypeCode, type));
  }
  added.index = at.GetParagraphLength();
  return std::pair(at, added);
}

/// Whether the text that a change replaces consists of the very letters that stand here.
bool HasLettersOf(const TextChange& change, const CDocHandle& at) {
  const int from = std::max(at.index(), 0);
  return !change.HasLetters() ||
         change.GetOldLetters() ==
             GetLetters(at, from, from + static_cast<int>(change.old_text.size()));
}

/// Whether a paragraph that reads as its author's does has the letters of a change, and those
/// beside it, in another order than his.
bool HasOtherOrder(const TextChange& change, const CDocHandle& at) {
  if (!change.HasLetters()) return false;
  const CodedText& text = at.GetParagraph().text();
  const int start = std::max(at.index(), 0);
  const int from = std::max(text.PreviousText(start), 0);
  const int last = text.SkipCodes(start + static_cast<int>(change.old_text.size()));
  const LetterIds own = GetLetters(at, from, std::min(last + 1, text.size()));
  LetterIds others(change.letters.begin() + std::max(CountLetters(change.before) - 1, 0),
                   change.letters.end() - std::max(CountLetters(change.behind) - 1, 0));
  if (own.size() != others.size()) return false;
  // What both have typed is there once, with the names that one of them has given it.
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (own[i] == others[i]) others[i] = 0;
  }
  std::erase(others, 0);
  return at.GetDocument().Get<Letters>().AreHere(others);
}

/// Where to put live text, which is never refused. New words go behind what a guest has typed at
/// the end of the paragraph and the host doesn't have yet.
ChangedPlace FindLiveChange(const CDocHandle& live, const TextChange& change) {
  CEngDoc& document = live.GetDocument();
  std::optional<ChangedPlace> found;
  const bool stands_here = StandsHere(live, change.old_text);
  // The same text may consist of letters that two people have typed in another order.
  if (stands_here && !HasLettersOf(change, live)) {
    found = MergePeerChange(document, {.paragraph = live.GetParagraphId()}, change);
  }
  if (!found) found = FindLiveEnd(live, change);
  if (!found && stands_here) {
    found.emplace(live, FindMade(change));
    TextReplacement& added = found->second;
    const bool is_at_end = added.index + added.erased == std::ssize(change.old_text);
    added.index += live.index();
    // A word that the guest types there doesn't join the new one.
    const CodedText& text = live.GetParagraph().text();
    const int next = text.SkipCodes(added.index + added.erased);
    if (is_at_end && change.behind.empty() && next < text.size() &&
        GoesOnAsWord(added.text, text.At(next))) {
      added.InsertBlank(added.text.size());
    }
  }
  if (!found) found = MergePeerChange(document, {.paragraph = live.GetParagraphId()}, change);
  if (!found) {
    found.emplace(live, FindDifference(change.old_text, change.new_text));
    TextReplacement& added = found->second;
    // The ending of a word that was deleted here goes with it, as in the host's copy.
    const bool goes_on = GoesOnAsWord(change.before + change.old_text.substr(0, added.index), u'w');
    for (std::size_t i = 0; goes_on && i < added.text.size();) {
      if (!IsText(added.text[i])) {
        ++i;
      } else if (IsWordChar(added.text[i])) {
        added.EraseLetter(i);
      } else {
        break;
      }
    }
    added.index = live.GetParagraphLength();
    added.erased = 0;
  }
  return *found;
}

/// The mark with which a peer's program has closed the sentence before a paragraph that he begins;
/// 0 if he has changed something else.
char16_t GetClosingMark(const TextChange& change) {
  const TextReplacement added = FindDifference(change.old_text, change.new_text);
  const std::u16string mark = WordsOfText(added.text).letters;
  const std::u16string erased =
      WordsOfText(std::u16string_view(change.old_text).substr(added.index, added.erased)).letters;
  if (mark != u"." && mark != u"?") return u'\0';
  const std::u16string text = change.GetTextAfter();
  const std::size_t end = text.rfind(mark);
  const std::size_t type = text.rfind(kTypeCode, end);
  const bool is_auto = type != text.npos && ReadCode(text, type).value == kAutoText;
  // He may have left a blank there.
  const bool is_at_end = std::ranges::none_of(
      text.substr(end + 1), [](char16_t unit) { return IsText(unit) && unit != u' '; });
  return is_auto && is_at_end && (erased.empty() || erased == u",") ? mark.front() : u'\0';
}

/// Gives that mark to the sentence, which the host may have given to somebody else meanwhile.
/// Returns its paragraph.
CParagraph& CloseSentenceOfPeer(CEngDoc& document, CParagraph& named, const TextChange& change,
                                char16_t mark) {
  CParagraph* paragraph = &named;
  for (const Letters::Place& each : document.Get<Letters>().Find(change.letters)) {
    if (each.paragraph) paragraph = each.paragraph;
  }
  if (paragraph != &named) {
    const bool asks = document.GetPghFormat(paragraph->GetFormat()).base == kPghQuestion;
    mark = asks ? u'?' : u'.';
  }
  CloseSentence({document, *paragraph}, mark);
  return *paragraph;
}

/// Whether a change adds text at the end of the transcript.
bool AddsToEnd(const ChangedPlace& change) {
  const auto& [at, added] = change;
  return at.IsLastParagraph() && added.erased == 0 && added.index == at.GetParagraphLength() &&
         std::ranges::any_of(added.text, IsText);
}

/// Its author means the speaker whose words he reads, and not the next one, who has spoken already.
/// Letters that go on with a word belong to the one that he reads, too.
void PutBehindWaitingWords(ChangedPlace& change) {
  auto& [at, added] = change;
  if (!TakesTestimony(CDocHandle(at.GetDocument(), at.GetParagraph(), added.index))) return;
  const auto first = std::ranges::find_if(added.text, IsText);
  if (GoesOnAsWord(at.GetParagraph().GetText(), *first)) return;
  // These may begin a paragraph of their own, and take along whatever stands at the end.
  CParagraph& paragraph = at.GetParagraph();
  const int index = at.index();
  const CDocHandle end = FindEndBehindWaitingWords(at.GetDocument());
  if (&end.GetParagraph() != &paragraph) return at.MoveTo(paragraph, index);
  at = end;
  added.index = at.index();
  if (GoesOnAsWord(at.GetParagraph().GetText(), *first)) {
    added.InsertBlank(first - added.text.begin());
  }
}

/// Whether nothing stands behind a change in its author's paragraph.
bool IsAtEnd(const TextChange& change) {
  const TextReplacement made = FindMade(change);
  const auto rest = std::u16string_view(change.old_text).substr(made.index + made.erased);
  return std::ranges::none_of(rest, IsText) && std::ranges::none_of(change.behind, IsText);
}

/// Lets a word have one mark where the reporter has written his before that of a peer comes who
/// hasn't read it. Only a comma gives way.
void KeepOneMark(ChangedPlace& place, const TextChange& change) {
  auto& [at, added] = place;
  const auto is_mark = [](char16_t c) { return IsOneOf(c, u".,?!:;"); };
  const auto mark = std::ranges::find_if(added.text, IsText);
  const bool was_at_end = added.erased == 0 && IsAtEnd(change);
  if (!was_at_end || mark == added.text.end() || !is_mark(*mark)) return;
  const CodedText& text = at.GetParagraph().text();
  const int next = text.SkipCodes(added.index);
  const bool precedes_mark = is_mark(text.At(next)) && !IsWordChar(text.At(text.NextText(next)));
  const int last = precedes_mark ? next : text.PreviousText(added.index);
  const std::u16string in_front = change.before + change.old_text;
  const auto seen = std::ranges::find_if(in_front.rbegin(), in_front.rend(), IsText);
  const bool has_seen_it = !precedes_mark && seen != in_front.rend() && *seen == text.At(last);
  if (!is_mark(text.At(last)) || has_seen_it) return;
  const bool gives_way = text.At(last) == u',';
  added.index = gives_way ? last : last + 1;
  added.erased = gives_way;
  at.SetIndex(added.index);
  const bool may_follow = IsOfAbbreviation(text, last) && *mark != u'.';
  if (!gives_way && !may_follow) added.EraseLetter(mark - added.text.begin());
}

/// Leaves out a blank that a peer has typed at the end of what he reads, where the reporter has
/// written on by now: her next word has its own, and a mark stands right behind the word.
void KeepOneBlank(ChangedPlace& place, const TextChange& change) {
  auto& [at, added] = place;
  const auto last = std::ranges::find_if(added.text.rbegin(), added.text.rend(), IsText);
  if (!change.behind.empty() || last == added.text.rend() || *last != u' ') return;
  const CodedText& text = at.GetParagraph().text();
  const int next = text.SkipCodes(added.index + added.erased);
  if (next >= text.size() || !IsOneOf(text.At(next), u" .,?!:;")) return;
  added.EraseLetter(added.text.rend() - last - 1);
}

/// Whether a peer deletes what is left of the last word that he reads.
bool DeletesLastWord(const TextChange& change) {
  const TextReplacement gone = FindDifference(change.old_text, change.new_text);
  const std::u16string_view text(change.old_text);
  const std::u16string old = WordsOfText(text.substr(gone.index, gone.erased)).letters;
  const std::u16string before = change.before + change.old_text.substr(0, gone.index);
  if (!HasWord(old) || !WordsOfText(gone.text).letters.empty() || !IsAtEnd(change)) return false;
  // Of a word that he has only shortened nothing else goes.
  const std::u16string last = GetLastWord(old);
  const bool begins_there = !last.empty() && last.size() < old.size();
  return begins_there || !GoesOnAsWord(before, old.front());
}

/// To be called when a peer has made a change. If it begins a sentence now, a word that others have
/// begun that with doesn't any more.
void LowercaseFormerStart(CDocHandle at, const TextReplacement& made, const TextChange& change) {
  at.SetCharIndex(made.index);
  at.SkipToTextChar();
  const std::u16string written = WordsOfText(made.text).letters;
  if (!HoldsWords(written) || !IsSentenceStart(at)) return;
  at.MoveChars(CountCharacters(written));
  if (at.IsAtParagraphEnd() || IsSentenceStart(at)) return;
  const LetterId next = GetLetters(at, at.index(), at.index() + 1).front();
  if (std::ranges::count(change.letters, next) == 0) LowercaseWordStart(at);
}

/// To be called when a peer has taken away the first word of a sentence. The next one may be
/// another than in his copy.
void CapitalizeNewStart(CDocHandle at, const TextReplacement& made,
                        std::u16string_view text_before) {
  const std::u16string was = WordsOfText(text_before.substr(made.index, made.erased)).letters;
  if (!WordsOfText(made.text).letters.empty() || was.empty() || !IsUpperLetter(was.front())) return;
  at.SetCharIndex(made.index);
  at.SkipToTextChar();
  if (!at.IsAtParagraphEnd() && IsSentenceStart(at)) CapitalizeSentenceStart(at);
}

/// To be called when a peer has taken words away behind which the reporter's program has closed a
/// sentence meanwhile. The one before them may have its mark.
void RemoveSecondMark(CDocHandle at, const TextReplacement& made) {
  if (HoldsWords(WordsOfText(made.text).letters)) return;
  at.SetCharIndex(made.index + static_cast<int>(made.text.size()));
  at.SkipToTextChar();
  if (at.IsAtParagraphEnd() || at.GetTextType() != kAutoText) return;
  if (HasEndOfSentence(at, at.GetChar())) DeleteChars(at, 1);
}

/// Whether a word goes on behind the letters that are about to be replaced.
bool LeavesEnding(const CodedText& text, const TextReplacement& change) {
  const int end = change.index + change.erased;
  return change.erased > 0 && text.PreviousText(end) >= change.index &&
         IsWordChar(text.At(text.PreviousText(end))) && IsWordChar(text.At(text.SkipCodes(end)));
}

void DeleteRestOfWord(CDocHandle at) {
  at.SkipToTextChar();
  int count = 0;
  for (CDocHandle end(at); !end.IsAtParagraphEnd() && IsWordChar(end.GetChar()); end.MoveChars(1)) {
    ++count;
  }
  if (count > 0) DeleteChars(at, count);
}

/// Whether a guest types behind words off the record and may have done so before output was on
/// again: his letters take a while, and he may not have what was said since.
bool MayBeOffTheRecord(const PeerPlace& place, const TextChange& change,
                       const ChangedPlace& found) {
  constexpr std::chrono::seconds kLongestWay{5};
  const auto& [at, added] = found;
  const CEngDoc& document = at.GetDocument();
  const CParagraph& paragraph = at.GetParagraph();
  const int last = paragraph.text().PreviousText(added.index);
  const bool follows_hidden = last != -1 && paragraph.air().At(last) == AirMark::kOffAir;
  if (document.IsSessionGuest() || !follows_hidden || added.text.empty()) return false;
  const auto* const output = document.Find<SwitchedOutput>();
  const bool was_just_off =
      output && output->on_since && Clock::Get().Steady() < *output->on_since + kLongestWay;
  // How much stands behind it in his copy, and how much here.
  const LetterIds typed = change.GetAddedLetters();
  const LetterIds& his = change.new_letters;
  const auto his_rest = typed.empty() ? 0 : his.end() - std::ranges::find(his, typed.back()) - 1;
  const int rest = CountLetters(paragraph.GetText().substr(added.index + added.erased));
  const bool has_all = at.IsLastParagraph() && rest <= his_rest;
  return was_just_off || (place.next == 0 && change.behind.empty() && !has_all);
}

/// Where to make a change in a copy that others have changed. Empty when it doesn't fit there.
std::optional<ChangedPlace> FindChangedPlace(CEngDoc& document, const PeerPlace& place,
                                             const std::optional<CDocHandle>& named,
                                             const TextChange& change) {
  const std::optional<ChangedPlace> merged = MergePeerChange(document, place, change);
  if (merged || !named) return merged;
  // The host may have begun a paragraph since; what she wrote before it is still no other form of
  // what he types there.
  const bool was_last = named->IsLastParagraph() || place.next == 0;
  if (!was_last || !document.TakesLiveStrokes()) return {};
  return FindLiveEnd(*named, change);
}

}  // namespace

void ReplaceText(const ChangedPlace& change) {
  const auto& [at, replacement] = change;
  replacement.type ? ReplaceLetters(at, replacement) : ReplaceText(at, replacement);
}

void BringBackText(const ChangedPlace& change) {
  CParagraph& paragraph = change.first.GetParagraph();
  const TextReplacement& replacement = change.second;
  const int behind = paragraph.GetTextLength() - replacement.index - replacement.erased;
  ReplaceText(change);
  paragraph.EndAirEdit();  // the blank that may have to go in beside it is no part of it
  if (CountLetters(replacement.text) == 0) return;  // he has only taken text away again
  MarkEndLikeText(paragraph, paragraph.GetTextLength() - behind);
  // The name in front of the first words is as known as these.
  const bool is_start = paragraph.text().SkipCodes(0) >= replacement.index;
  if (is_start) paragraph.SetLabelAirMark(AirMark::kUnknown);
}

void ReplaceText(const CDocHandle& at, const TextReplacement& change) {
  CParagraph& paragraph = at.GetParagraph();
  const KeptAirMarks marks(at.GetDocument(), paragraph, change);
  LetterIds old_letters;
  if (!change.letters.empty()) {
    old_letters = GetLetters(at, change.index, change.index + change.erased);
    ChangeCase(paragraph, change, old_letters);
  }
  // What is neither typed nor copied nor brought back was written by a global of his.
  std::optional<MarksOfStrokes> strokes;
  if (!marks.AreKnown() && at.GetDocument().Get<Letters>().GetOriginals(change.letters).empty()) {
    strokes.emplace(at.GetDocument(), paragraph, paragraph);
  }
  const std::u16string old_text = paragraph.GetText().substr(change.index, change.erased);
  std::vector<TextReplacement> differences =
      FindEachDifference(old_text, change.text, old_letters, change.letters);
  for (TextReplacement& each : differences | std::views::reverse) {
    each.index += change.index;
    KeepStrokesOfRedacted(at, each);
    // Codes behind the old letters may belong to the next word, which begins behind the new ones.
    const int end = each.index + each.erased;
    const int last = paragraph.text().BackOverCodes(end);
    const int letters_end = last > each.index ? last : end;
    const auto added = static_cast<int>(each.text.size());
    paragraph.InsertText(each.text, letters_end);
    PassOn(at, each.index, letters_end, letters_end + added, change.letters);
    paragraph.EraseText(letters_end + added, end - letters_end);
    paragraph.EraseText(each.index, letters_end - each.index);
  }
  if (strokes) MarkNewWords(paragraph, *strokes, differences);
  at.GetDocument().Get<Letters>().Name(paragraph, change.index, change.letters);
  marks.Set(change.index);
}

PeerResult ApplyTextChange(CEngDoc& document, const PeerPlace& place, TextChange change) {
  if (change.old_text == change.new_text) return {.in_step = true, .is_done = true};
  Letters& letters = document.Get<Letters>();
  const PeerChange peer_change(document);
  const std::optional<CDocHandle> named = FindPlace(document, place);
  const CDocHandle* const near = named ? &*named : GetNamedPosition(document, place.user);
  letters.Recognise(near ? near->paragraph() : nullptr, place.next, change);
  letters.NoteOriginals(change.new_letters, change.originals);
  letters.NoteReplaced(change);
  const auto holds_up = [&](const CDocHandle& at) {
    return WouldHoldUpTheHost(at, std::ssize(change.old_text), std::ssize(change.new_text));
  };
  auto& open = document.Get<OpenChanges>().by_user;
  const auto last = open.extract(place.user);
  if (place.hash == 0) {
    // A guest may have begun a paragraph behind the one in which the host still writes.
    const bool is_above_own =
        document.IsSessionGuest() && named && StandsHere(*named, change.old_text);
    const CDocHandle live = is_above_own ? *named : FindLivePlace(document, named);
    if (holds_up(live)) return {};
    const PeerResult done{.in_step = true, .is_done = true};
    if (!StandsHere(live, change.old_text) && RedactLikePeer(document, place, change)) return done;
    const std::optional<TextChange> joined = JoinWithOpen(document, last, place, change);
    const TextChange& whole = joined ? *joined : change;
    const ChangedPlace found = FindLiveChange(live, whole);
    if (found.second.IsNothing()) {
      open[place.user] = {place.paragraph, whole};
      return done;
    }
    ReplaceText(found);
    NoteAsSent(found.first.GetParagraph(), change, letters);
    document.UpdateAllViews(UpdateHint::kFollow);
    return done;
  }

  if (place.is_undone) LeaveOutStanding(document, change);
  // What somebody moves can't come while it still stands where it was: it would be there twice. It
  // stays there, and isn't cut out together with what he deletes next.
  if (letters.AreHere(change.GetAddedLetters())) return {};
  const bool was_last = named && (named->IsLastParagraph() || place.next == 0);
  const bool deletes_last_word = was_last && DeletesLastWord(change);
  TranslationSink* const translation = document.translation();
  if (deletes_last_word && translation) translation->WriteWaitingEnding();
  if (named) PartFromNewSpeech(*named, place, change);
  const bool in_step = IsInStep(named, place) && StandsHere(*named, change.old_text) &&
                       !HasOtherOrder(change, *named);
  if (!in_step) {
    if (const auto redacted = RedactLikePeer(document, place, change)) return *redacted;
    // Others may have gone on with the sentence, or have closed it: it ends once, and at its end.
    if (const char16_t mark = GetClosingMark(change); named && mark != 0) {
      CParagraph& closed = CloseSentenceOfPeer(document, named->GetParagraph(), change, mark);
      NoteAsSent(closed, change, letters);
      return {.is_done = true};
    }
  }
  std::optional<ChangedPlace> found;
  bool goes_on = false;
  if (in_step) {
    found = {*named, FindMade(change)};
    found->second.index += named->index();
    if (!letters.GoesOn(change) && AddsToEnd(*found)) PutBehindWaitingWords(*found);
  } else {
    const std::optional<TextChange> joined = JoinWithOpen(document, last, place, change);
    goes_on = joined.has_value();
    const TextChange& whole = joined ? *joined : change;
    found = FindChangedPlace(document, place, named, whole);
    if (!found || found->second.IsNothing()) open[place.user] = {place.paragraph, whole};
  }
  if (!found) return {.in_step = named && named->IsLastParagraph(), .goes_on = goes_on};
  KeepOneMark(*found, change);
  if (!in_step && place.is_typed_live) KeepOneBlank(*found, change);
  const auto& [at, replacement] = *found;
  if (replacement.IsNothing()) return {.is_done = true, .goes_on = goes_on};
  if (holds_up(at)) return {};

  CParagraph& paragraph = at.GetParagraph();
  const std::u16string text_before = paragraph.GetText();
  EditPlaces& places = document.Get<EditPlaces>();
  places.OnChanging(paragraph, place.user);
  const bool leaves_ending = deletes_last_word && LeavesEnding(paragraph.text(), replacement);
  std::optional<EarlierAirMark> off_air;
  if (MayBeOffTheRecord(place, change, *found)) {
    off_air.emplace(document, std::min(document.GetAirMark(), AirMark::kOffAir));
  }
  place.is_undone ? BringBackText(*found) : ReplaceText(*found);
  if (!in_step) {
    LowercaseFormerStart(at, replacement, change);
    RemoveSecondMark(at, replacement);
    if (!place.is_undone) CapitalizeNewStart(at, replacement, text_before);
  }
  off_air.reset();
  if (leaves_ending) DeleteRestOfWord({document, paragraph, replacement.index});
  places.OnChanged({document, paragraph, replacement.index}, place.user);
  if (place.is_undone) paragraph.EndAirEdit();
  if (in_step && OnlyRedacts(change)) {
    document.Get<UrgentCorrections>().paragraphs.insert(paragraph.GetId());
  }
  const bool hides_more = !document.IsSessionGuest() && letters.HideSealed(paragraph);
  NotePeerTyping(place, at, replacement, text_before);
  NoteAsSent(paragraph, change, letters);
  return {.in_step = !hides_more && (in_step || at.IsLastParagraph()),
          .is_done = true,
          .goes_on = goes_on};
}

}  // namespace quorvex
