#include "translation/strokes/retranslation.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "dictionary/entry_actions.h"
#include "document/editing/change_scope.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/translation_moves.h"
#include "document/model/word_moves.h"
#include "translation/globals/replacement.h"
#include "translation/strokes/spoken_word.h"
#include "translation/strokes/stroke_reading.h"
#include "translation/tran_thread.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

/// No entry is longer than what a reporter can remember.
constexpr std::ptrdiff_t kLongestEntry = 20;
/// More than anybody deletes stroke by stroke.
constexpr std::size_t kMostSteps = 500;

/// Lets a translation stand for further strokes.
void AddStrokesTo(const Translation& words, int strokes) {
  CParagraph& paragraph = *words.paragraph;
  if (words.BeginsParagraph()) return paragraph.SetStrokes(paragraph.GetStrokes() + strokes);
  const TextCode code = ReadCode(paragraph.GetText(), static_cast<std::size_t>(words.start));
  paragraph.EraseText(words.start, code.length);
  const int count = std::max(code.value, 1) + strokes;
  paragraph.InsertText(EncodeCode(kStrokesCode, count > 1 ? count : 0), words.start);
}

std::vector<ParagraphUnit> ReadStrokes(const CParagraph& paragraph, int first, int count) {
  std::vector<ParagraphUnit> strokes;
  for (int i = first; i < first + count; ++i) strokes.push_back(paragraph.GetStrokeUnit(i));
  return strokes;
}

/// Whether these words are a conflict for which nobody has chosen a text yet.
bool IsUndecided(CEngDoc& document, const Translation& words) {
  const Stretch own = StretchOf(document, words, words);
  return (HoldsTextType(own, kAutoSelected) || HoldsTextType(own, kConflict)) &&
         !IsCorrectedByHand(document, words, words);
}

/// The words of a stretch that weren't there `before`, from the first to the last letter. A word to
/// which it adds something is one of them.
std::optional<Stretch> FindNewWords(Stretch now, const std::u16string& before) {
  const std::u16string text = GetPlainText(now);
  if (text == before) return {};
  now.start.SkipToTextChar();
  const bool keeps_words = text.starts_with(before) && text[before.size()] == u' ';
  if (keeps_words) now.start.MoveChars(static_cast<int>(before.size()));
  if (now.start.GetChar() == u' ') {
    now.start.MoveChars(1);
  } else {
    while (IsWordChar(now.start.GetPreviousChar())) now.start.MoveChars(-1);
  }
  now.end = LetterBefore(now.end);
  return now;
}

/// The word that somebody has typed right behind these; empty if he has begun with something else.
std::u16string ReadTypedWord(CEngDoc& document, const Translation& words) {
  CDocHandle at = StretchOf(document, words, words).end;
  at.SkipToTextChar();
  if (at.IsAtParagraphEnd() || at.GetChar() != u' ') return {};
  at.MoveChars(1);
  return IsTyped(at.GetTextType()) ? GetWordAt(at) : std::u16string();
}

/// Whether somebody has typed nothing but marks from there on, such as a comma.
bool HoldsOnlyMarks(const CDocHandle& from, const CDocHandle& to) {
  std::u16string typed = GetPlainText({from, to});
  std::erase(typed, u' ');
  return !typed.empty() && typed.find_first_not_of(u".,;:?!") == typed.npos;
}

/// Whether nothing is left of what the last strokes before the position have written.
bool FollowsErasedWords(const CDocHandle& end) {
  const std::optional<Translation> last = TranslationAt(end);
  return last && !last->IsVisible();
}

/// Whether output was switched between two strokes: no longer entry reaches over that moment.
bool IsSwitchedBetween(AirMark before, AirMark next) {
  return (before >= AirMark::kOnAir) != (next >= AirMark::kOnAir);
}

/// Whether somebody has deleted or corrected what was written last. When the stage doesn't remember
/// that, the text tells whether it's gone.
bool IsLastChanged(CTranInfo& stage) {
  if (!stage.history().empty()) return stage.history().IsLastChanged();
  return !stage.IsHolding() && FollowsErasedWords(stage.position());
}

}  // namespace

void WrittenEntries::Add(Step step) {
  steps_.push_back(std::move(step));
  ++new_;
  if (steps_.size() > kMostSteps) steps_.pop_front();
}

std::vector<WrittenEntries::Step> WrittenEntries::GetLast() const {
  return {steps_.end() - std::min(std::ssize(steps_), kLongestEntry), steps_.end()};
}

std::string WrittenEntries::GetKeys(int entries) const {
  std::string keys;
  for (auto step = steps_.end() - entries; step != steps_.end(); ++step) keys += step->keys;
  return keys;
}

int WrittenEntries::CountEntries(int strokes) const {
  auto step = steps_.end();
  while (strokes > 0 && step != steps_.begin()) {
    strokes -= static_cast<int>(StrokeCount((--step)->keys));
  }
  return strokes > 0 ? 0 : static_cast<int>(steps_.end() - step);
}

int WrittenEntries::CountNew() const {
  const auto first = steps_.end() - std::min<std::ptrdiff_t>(new_, std::ssize(steps_));
  const auto text =
      std::find_if(first, steps_.end(), [](const Step& step) { return !step.command; });
  return static_cast<int>(steps_.end() - text);
}

std::string WrittenEntries::GetSpelled() const {
  std::string keys;
  for (auto step = steps_.rbegin(); step != steps_.rend() && !step->spelled.empty(); ++step) {
    if (std::ssize(keys) / kKeyBytes + 1 >= kLongestEntry) break;
    keys.insert(0, step->spelled);
  }
  return keys;
}

void WrittenEntries::ReadSpelledAnew(int strokes) {
  auto step = steps_.rbegin();
  for (; strokes > 0; --strokes, ++step) step->keys = std::exchange(step->spelled, {});
  if (step != steps_.rend()) step->keys.clear();
}

std::optional<WrittenEntries::Command> WrittenEntries::LastCommand() const {
  return steps_.empty() ? std::nullopt : steps_.back().command;
}

StrokeMode WrittenEntries::RemoveLast(StrokeMode now) {
  if (steps_.empty()) return now;
  const ModeChange mode = steps_.back().mode;
  steps_.pop_back();
  new_ = std::max(new_ - 1, 0);
  return now == mode.after ? mode.before : now;
}

int WrittenEntries::CountUndecided(const std::string& waiting, LayoutId layout,
                                   const DictionarySearch& search) const {
  const auto last = steps_.end() - std::min(std::ssize(steps_), kLongestEntry);
  const auto joins_nothing = [](const Step& step) { return step.keys.empty(); };
  const auto first =
      std::find_if(steps_.rbegin(), std::make_reverse_iterator(last), joins_nothing).base();
  std::string keys;
  for (auto entry = first; entry != steps_.end(); ++entry) keys += entry->keys;
  const std::size_t written = keys.size();
  keys += waiting;
  std::size_t from = 0;
  for (auto entry = first; entry != steps_.end(); ++entry) {
    const DictionaryMatch match = search.FindLongest(keys.substr(from), layout, false);
    if (match.longer || from + match.strokes * kKeyBytes > written) {
      return static_cast<int>(steps_.end() - entry);
    }
    from += entry->keys.size();
  }
  return 0;
}

/// Takes back the last stroke that has text. The other strokes of its entry wait again, since they
/// may mean something by themselves. Returns the places of that one, unless it can't come again.
std::vector<int> CTranThread::TakeBackStroke(int delete_strokes) {
  if (const auto command = written_.LastCommand()) {
    TakeBackCommand(*command, delete_strokes);
    return {};
  }
  // The delete stroke itself stands behind them in the transcript.
  pending_.MarkPendingUnits(delete_strokes, PendingStrokes::kCancelled);
  if (ShortenBeforeOthersText()) return {};
  const AirMark mark = stage_.GetLastAirMark();
  // Nothing comes back of words that somebody has deleted.
  const bool is_deleted = FollowsErasedWords(at_) && IsLastChanged(stage_);
  std::vector<std::string> written_again;
  const auto write_rest = [&](const std::vector<ParagraphUnit>& strokes) {
    if (is_deleted) return stage_.ApplyEntry({.strokes = static_cast<int>(strokes.size())});
    auto stroke = strokes.begin();
    for (const TranslatedEntry& entry : ReadWithoutWaiting(document_, search_, strokes)) {
      stage_.ApplyEntry(entry);
      std::string& keys = written_again.emplace_back();
      for (int i = 0; i < entry.strokes; ++i) AppendKeys(keys, (stroke++)->keys);
    }
  };
  // Words that were written anew in front of others' paragraphs have no history. Those in front of
  // a script stay: receivers can't erase them without its line.
  const std::optional<Translation> last = FindLastTranslation();
  const bool is_left = last && !stage_.FollowsScript() && last->paragraph != at_.paragraph() &&
                       at_.GetParagraph().CountEntries() == 0 && stage_.history().empty() &&
                       !written_.GetLast().empty() && IsFollowedByOthersText();
  const std::optional<int> freed = is_left ? stage_.TakeBackFrom(*last->paragraph, write_rest)
                                           : stage_.TakeBackEntry(write_rest);
  if (!freed) {
    // Whoever translates the notes later, where nothing that was typed protects the words, has to
    // leave them, too.
    source_.MarkInNotes(pending_.notes_of_taken(), kWroteNoText);
    return {};
  }
  if (stage_.aids()) stage_.aids()->OnTakenBack(stage_);
  stroke_mode_ = written_.RemoveLast(stroke_mode_);
  for (std::string& keys : written_again) {
    written_.Add(std::move(keys), {stroke_mode_, stroke_mode_});
  }
  std::vector<int> taken;
  if (const int back = pending_.PutBack(*freed); back > 0) {
    int last = is_deleted ? 0 : back - 1;
    while (last > 0 && ContinuesWord(pending_[last - 1])) --last;
    if (!is_deleted) taken = pending_.FindPlaces(last, back - last);
    pending_.Discard(last, back - last, PendingStrokes::kCancelled);
    returned_.PutBack(last, mark);
    // What is left there is a word by itself, for whoever had it.
    flush_due_ |= IsWrittenNow() && last > 0 && IsSwitchedBetween(mark, document_.GetAirMark());
  }
  // The strokes before it may wait for text again, too: an article, or whoever begins to speak.
  pending_.BringHeld(stage_.GetHeldStrokes());
  look_back_ = true;
  idle_ = false;
  return taken;
}

/// Deletes the last word, and remembers it: the words that say so may be taken back themselves.
void CTranThread::DeleteSpoken(const DixEntry& entry) {
  const int behind = CountWaitingWords();
  const AirMark mark = stage_.GetLastAirMark();
  const int strokes = static_cast<int>(StrokeCount(entry.key));
  const std::vector<int> own = pending_.FindPlaces(-strokes, strokes);
  int others = 0, first = 0;  // the first stroke of the last word
  for (int next = 0; next < strokes; ++others) {
    first = next;
    next += CountStrokesOfWord(std::string_view(entry.key).substr(next * kKeyBytes));
  }
  --others;
  std::vector<int> replaced = TakeBackStroke(strokes);
  if (replaced.empty()) return phrase_.MakeVoid(others + 1, behind);
  replaced.insert(replaced.end(), own.begin(), own.begin() + first);
  if (SpokenPhrase::Word* const word = phrase_.Find(behind)) {
    *word = {.replaced = std::move(replaced), .others = others, .air_mark = mark};
  }
}

/// Takes back the last stroke of a command. What the command has done stays.
void CTranThread::TakeBackCommand(const WrittenEntries::Command& command, int delete_strokes) {
  stroke_mode_ = written_.RemoveLast(stroke_mode_);
  // Whoever translates the notes later passes over strokes that pressed keys. He has to pass over
  // the delete stroke, too: it would take back a word.
  if (command.was_typed) source_.MarkInNotes(pending_.notes_of_taken(), kWroteNoText);
  pending_.MarkPendingUnits(delete_strokes, PendingStrokes::kCancelled);
  pending_.TakeBackCommand(command.strokes);
  if (command.wrote_held_text) stage_.TakeBackFlush();
  look_back_ = true;
  idle_ = false;
}

/// Takes back entries that may be the beginning of a longer one, which goes on with the strokes
/// that wait now. True when these are done with, or still wait.
bool CTranThread::LookBack() {
  if (pending_.empty() || GetModeInForce() != StrokeMode::kNormal) return false;
  look_back_ = false;
  const std::string waiting =
      pending_.BuildStrokeKey(0, std::min<int>(pending_.size(), kLongestEntry));
  const int last_note = pending_.GetFirstNote() - 1;
  int entries = written_.CountUndecided(waiting, pending_[0].stroke.layout, search_);
  if (entries > 0 && (IsFollowedByOthersText() || stage_.history().HasMoved())) {
    return GoOnBeforeOthersText(entries);
  }
  for (; entries > 0 && !stage_.IsCutOff(); --entries) {
    const AirMark mark = stage_.GetLastAirMark();
    const AirMark next = returned_.marks().empty() ? document_.GetAirMark() : returned_.marks()[0];
    if (IsSwitchedBetween(mark, next)) {
      EndOutlineBeforePending();
      return false;
    }
    // Only what stands in front of the word may be another's.
    if (IsLastChanged(stage_)) return GoOnBeforeOthersText(entries);
    const std::optional<int> freed = stage_.TakeBackEntry();
    if (!freed) return false;
    stroke_mode_ = written_.RemoveLast(stroke_mode_);
    returned_.PutBack(pending_.PutBack(*freed), mark);
  }
  // Somebody has begun a paragraph between them.
  if (entries > 0) EndOutlineBehind(last_note);
  return false;
}

/// The same for strokes that were spelled before the one that waits has told that somebody begins
/// to speak there. Spelling goes on where others have changed their letters.
bool CTranThread::LookBackAtSpelled() {
  const std::string spelled = written_.GetSpelled();
  const std::string last = pending_.BuildStrokeKey(0, 1);
  const LayoutId layout = pending_[0].stroke.layout;
  std::size_t from = 0;
  while (from < spelled.size() && !BeginsParagraph(spelled.substr(from) + last, layout)) {
    from += kKeyBytes;
  }
  if (from == spelled.size()) return false;
  written_.ReadSpelledAnew(static_cast<int>(StrokeCount(spelled.substr(from))));
  const int waiting = pending_.size();
  const StrokeMode before = std::exchange(stroke_mode_, StrokeMode::kNormal);
  if (LookBack()) return true;
  pending_.size() > waiting ? ended_mode_ = before : stroke_mode_ = before;
  return false;
}

/// Keeps the strokes that wait apart from those before them.
void CTranThread::EndOutlineBeforePending() { EndOutlineBehind(pending_.GetFirstNote() - 1); }

/// Lets no outline go on over this note, as another translation of the notes is to do, too.
void CTranThread::EndOutlineBehind(int note) {
  written_.EndOutline();
  if (IsWrittenNow() && note >= 0) source_.MarkInNotes({note}, kPauseFollows);
}

/// Whether somebody has typed, or begun a paragraph, behind what was written last.
bool CTranThread::IsFollowedByOthersText() const {
  if (stage_.IsHolding()) return false;
  const std::optional<Translation> last = FindLastTranslation();
  if (!at_.IsAtParagraphTextStart()) {
    const int type = LetterBefore(at_).GetTextType();
    return last && (IsTyped(type) || type == kAutoText);
  }
  return last && !stage_.history().HasBegunParagraph() &&
         StretchOf(document_, *last, *last).end.paragraph() != at_.paragraph();
}

/// The one that holds the last stroke with text.
std::optional<Translation> CTranThread::FindLastTranslation() const {
  CDocHandle end(document_);
  end.MoveToDocumentEnd();
  return TranslationBefore(end);
}

/// What it says, without what others have written behind it. The gap before it may go or come when
/// somebody cuts or joins the paragraph.
std::u16string CTranThread::ReadLastWords() const {
  const std::optional<Translation> last = FindLastTranslation();
  if (!last) return {};
  std::u16string words = ToLowerW(ReadOwnWords(document_, *last, *last).value_or(u""));
  std::erase(words, u' ');
  return words;
}

/// Looks back at entries behind which others have written: the longer one stands where they do.
/// True when the strokes that wait are done with, or still wait.
bool CTranThread::GoOnBeforeOthersText(int entries) {
  const LayoutId layout = pending_[0].stroke.layout;
  for (; entries > 0 && layout != kTextLayout; --entries) {
    std::string keys = written_.GetKeys(entries);
    const int written = static_cast<int>(StrokeCount(keys));
    keys += pending_.BuildStrokeKey(0, std::min<int>(pending_.size(), kLongestEntry - written));
    DictionaryMatch match = search_.FindLongest(keys, layout, false);
    const bool may_go_on = match.longer && StrokeCount(keys) < kLongestEntry;
    if (may_go_on && !flush_due_) {
      look_back_ = idle_ = true;
      document_.UpdateAllViews(UpdateHint::kLayout);
      return true;
    }
    // Somebody is typing on: what has come meanwhile joins the same words, where more may follow.
    const bool is_early = may_go_on && early_words_;
    if (match.longer || flush_due_) match = search_.FindWithoutWaiting(keys, layout);
    if (!is_early) keys.resize(static_cast<std::size_t>(match.strokes) * kKeyBytes);
    if (static_cast<int>(StrokeCount(keys)) <= written) continue;
    const bool ends_here = flush_due_ && IsWrittenNow() && !early_words_;
    if (JoinWritten(keys, entries)) {
      if (ends_here) source_.MarkInNotes({source_.FindLastNote()}, kPauseFollows);
      return true;
    }
    EndOutlineBeforePending();
    return false;
  }
  return false;
}

/// Writes what these strokes mean in the place of the last entries, which have written the first of
/// them. False when somebody has changed their words, or typed on in the last one.
bool CTranThread::JoinWritten(const std::string& keys, int entries) {
  const int written = static_cast<int>(StrokeCount(written_.GetKeys(entries)));
  const std::optional<Translation> last = FindLastTranslation();
  const int first = last ? last->strokes.end() - written : -1;
  if (first < 0) return false;
  CParagraph& paragraph = *last->paragraph;
  if (!keys.starts_with(ReadKeys(paragraph, {first, written}))) return false;
  const Translation begin = TranslationOfStroke(&paragraph, first);
  const Stretch words = StretchOf(document_, begin, *last);
  CDocHandle behind = words.end;
  behind.SkipToTextChar();
  const bool goes_on = !behind.IsAtParagraphEnd() && IsWordChar(behind.GetChar());
  const bool is_theirs = begin.strokes.first == first && last->IsVisible() && !goes_on &&
                         !IsCorrectedByHand(document_, begin, *last);
  if (!is_theirs) return false;
  const std::u16string before = GetPlainText(words);
  const int added = static_cast<int>(StrokeCount(keys)) - written;
  pending_.MoveTo(paragraph, added);
  AddStrokesTo(*last, added);
  for (; entries > 0; --entries) stroke_mode_ = written_.RemoveLast(stroke_mode_);
  RewriteLast(*last, first, keys);
  const Stretch now = StretchOf(document_, TranslationOfStroke(&paragraph, first),
                                TranslationOfStroke(&paragraph, first + written + added - 1));
  if (const auto words = FindNewWords(now, before)) stage_.SendChanged(*words);
  return true;
}

/// Takes the last stroke out of an outline behind which others have written: the word that is left
/// stays in front of theirs. False when there is none. A mark that the reporter has typed behind
/// the whole of it goes with that stroke, so that she can write on.
bool CTranThread::ShortenBeforeOthersText() {
  const std::optional<Translation> last = FindLastTranslation();
  const bool is_outline = last && last->paragraph == at_.paragraph() && last->strokes.count > 1 &&
                          IsFollowedByOthersText() && !IsCorrectedByHand(document_, *last, *last);
  if (!is_outline) return false;
  if (typed_herself_ && HoldsOnlyMarks(StretchOf(document_, *last, *last).end, at_)) return false;
  CParagraph& paragraph = *last->paragraph;
  const int first = last->strokes.first;
  ParagraphUnit deleted = paragraph.GetStrokeUnit(last->strokes.end() - 1);
  deleted.mark = PendingStrokes::kCancelled;
  paragraph.SetStrokeUnit(last->strokes.end() - 1, deleted);
  AddStrokesTo(*last, -1);
  stroke_mode_ = written_.RemoveLast(stroke_mode_);
  RewriteLast(*last, first, ReadKeys(paragraph, {first, last->strokes.count - 1}));
  look_back_ = true;
  return true;
}

/// Writes an entry where it belongs if it only ends a word or number behind which others have
/// written. One that decides a conflict there has still to be written itself.
bool CTranThread::FinishWordBeforeOthersText(const DictionaryMatch& match) {
  const int held = std::exchange(held_before_others_, 0);
  const StenoStroke next = pending_[0].stroke;
  const bool is_word = !next.keys.IsCommand() && !ActsAtOnce(match.text) && HappensNow() &&
                       GetModeInForce() == StrokeMode::kNormal && next.layout != kTextLayout;
  if (!is_word || !IsFollowedByOthersText()) return false;
  const std::optional<Translation> last = FindLastTranslation();
  // An ending belongs to a word that somebody has typed just before it.
  const bool is_beside = last->paragraph == at_.paragraph();
  const bool follows_typed_word =
      is_beside && !HoldsOnlyMarks(StretchOf(document_, *last, *last).end, at_);
  if (held == 0 && follows_typed_word) return false;
  // A number belongs to the speaker whose label somebody has made just before it.
  const int base = at_.GetFormatDefinition().base;
  const bool has_speaker = base == kPghQuestion || base == kPghAnswer || base == kPghSpeaker;
  const bool is_ending = match.text.starts_with('{');
  if (has_speaker && !is_beside && !is_ending) return false;

  const int entries = written_.CountEntries(std::max(held, last->strokes.count));
  const int strokes = static_cast<int>(StrokeCount(written_.GetKeys(entries)));
  const int first = last->strokes.end() - strokes;
  if (entries == 0 || first < 0) return false;
  const Translation begin = TranslationOfStroke(last->paragraph, first);
  if (begin.BeginsParagraph()) return false;
  const auto read = [this](const std::vector<ParagraphUnit>& units) {
    return ReadWithoutWaiting(document_, search_, units);
  };
  std::vector<TranslatedEntry> words = read(ReadStrokes(*last->paragraph, first, strokes));
  // Digits stand in no dictionary.
  const int count = std::max(match.strokes, 1);
  std::vector<ParagraphUnit> added;
  for (int i = 0; i < count; ++i) added.emplace_back(pending_[i]);
  std::vector<TranslatedEntry> next_words = read(added);
  const std::u16string typed = ReadTypedWord(document_, *last);
  if (!typed.empty() && IsUndecided(document_, *last)) {
    next_words = {{.text = WStringToStdString(typed), .strokes = 1}};
  }
  const TranState& state = stage_.state();
  const Continuation continuation =
      ReadContinuation(document_, begin, {state.capitals, state.redact}, words, next_words);
  if (!continuation.choice.empty() && IsUndecided(document_, *last)) {
    words.back().text = continuation.choice;
    words.back().text_type = kAutoSelected;
    RewriteWords({last->paragraph, first, strokes}, words);
  }
  // Her number or prefix ends where she types on, and her next ending belongs to what she has
  // typed.
  if (typed_herself_ && (!is_ending || follows_typed_word)) return false;
  // A mark that stood there already has ended the word without any text: the strokes differ then.
  const std::string keys = written_.GetKeys(entries) + pending_.BuildStrokeKey(0, count);
  if (!continuation.is_same_word || !JoinWritten(keys, entries)) return false;
  held_before_others_ = strokes + count;
  return true;
}

/// Writes anew what the last strokes with text mean, from the number `first` on, wherever it
/// stands.
void CTranThread::RewriteLast(const Translation& last, int first, const std::string& keys) {
  const StrokeSpan strokes{last.paragraph, first, static_cast<int>(StrokeCount(keys))};
  const std::vector<TranslatedEntry> entries =
      ReadWithoutWaiting(document_, search_, ReadStrokes(*last.paragraph, first, strokes.count));
  std::size_t from = 0;
  for (const TranslatedEntry& entry : entries) {
    std::string outline = keys.substr(from, static_cast<std::size_t>(entry.strokes) * kKeyBytes);
    from += outline.size();
    search_.CountUse(outline, last.paragraph->GetStrokeUnit(first).layout);
    written_.Add(std::move(outline), {stroke_mode_, stroke_mode_});
  }
  RewriteWords(strokes, entries);
}

/// Live text goes on behind the others' words, as it would have without this.
void CTranThread::RewriteWords(const StrokeSpan& strokes,
                               const std::vector<TranslatedEntry>& entries) {
  Replacement words;
  for (const TranslatedEntry& entry : entries) words.pieces.push_back({.entry = entry});
  const TranState state = stage_.state();
  const ChangeScope scope(document_, ChangeOrigin::kUser);
  stage_.ForgetHistory();
  ReplaceStrokes(document_, strokes, words, nullptr);
  stage_.EditState() = state;
  at_.MoveToDocumentEnd();
  idle_ = false;
}

}  // namespace quorvex
