#include "translation/text/whole_captions.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/edit_places.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/model/paragraph_label.h"
#include "document/sharing/letters.h"
#include "realtime/outputs.h"
#include "realtime/scripts/script_captions.h"

namespace quorvex {

namespace {

/// Rows end at blanks, so they are seldom full.
constexpr int kUsualRow = 30;
constexpr std::chrono::seconds kPause{2};
/// Readers wait no longer for what somebody is typing or correcting.
constexpr std::chrono::seconds kLongestEdit{10};
/// How far from the end of a caption that is full the end of a clause is looked for.
constexpr std::size_t kLookBack = 24;

/// How many characters any of the outputs shows at once; none when no output shows whole captions.
std::optional<int> FindRoom(const RealtimeOutputs& outputs) {
  std::optional<int> room;
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].ShowsWholeCaptions()) continue;
    const int its_room = kUsualRow * std::max(outputs[i].caption().rows, 2);
    room = std::min(room.value_or(its_room), its_room);
  }
  return room;
}

void Show(RealtimeOutputs& outputs, std::vector<ScriptLine> lines) {
  if (lines.empty()) return;
  ScriptLine& first = lines.front();
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].ShowsWholeCaptions()) continue;
    const MissedText& missed = outputs[i].live_switch().missed();
    const CEngDoc& document = first.start.GetDocument();
    // A label without words is no caption.
    const auto is_missed = [&](const CParagraph& above, int) {
      return missed.HoldsStart(above.GetId()) || !HoldsWordsOnAir(document, above);
    };
    first.live_label = &FindLabelOnAir(document, first.start.GetParagraph(), is_missed);
    ScriptCaptions(outputs[i]).SendCaption(lines, kPopOn);
  }
}

/// One line, which its receivers break by themselves. A `bare` one has no label.
ScriptLine MakeLine(const CDocHandle& paragraph, const std::vector<AirCharacter>& text, bool bare) {
  const int index = bare ? text.front().index : 0;
  ScriptLine line{.start = {paragraph.GetDocument(), paragraph.GetParagraph(), index},
                  .runs = {},
                  .is_bare = bare};
  for (const AirCharacter& shown : text) {
    const int font = shown.font != 0 ? shown.font : line.start.GetFormatDefinition().font;
    if (line.runs.empty() || line.runs.back().font != font) line.runs.push_back({{}, font});
    line.runs.back().text += shown.character;
    line.runs.back().indexes.push_back(shown.index);
  }
  return line;
}

/// A mark that has ended the sentence of a caption since doesn't make it new.
std::u16string WithoutMark(std::u16string words) {
  words.erase(words.find_last_not_of(u" .?") + 1);
  return words;
}

/// Whether somebody is still typing in the position's paragraph, in text that begins before `end`,
/// or has changed what was said between the two and may go on with that.
bool IsInWork(const CDocHandle& at, bool others_speak, int end) {
  CEngDoc& document = at.GetDocument();
  const EditPlaces& places = document.Get<EditPlaces>();
  if (TakesTestimony(at) && places.IsInWork(at.GetParagraph(), at.index(), end)) return true;
  return std::ranges::any_of(
      document.Get<UnfinishedText>().texts, [&](const UnfinishedText::Text& text) {
        return text.first.paragraph() == at.paragraph() && text.first.index() < end &&
               !text.IsGone() && !text.is_finished && text.IsInWork(others_speak);
      });
}

}  // namespace

std::size_t FindClause(std::u16string_view text) {
  const std::u16string upper = ToUpperW(std::u16string(text));
  for (std::size_t cut = text.size(); cut > 1 && cut + kLookBack >= text.size(); --cut) {
    if (text[cut - 1] != u' ') continue;
    if (text[cut - 2] == u',' || text[cut - 2] == u';') return cut;
    const std::u16string_view rest = std::u16string_view(upper).substr(cut);
    for (const std::u16string_view joint : {u"AND ", u"OR ", u"BUT ", u"NOR "}) {
      if (rest.starts_with(joint)) return cut;
    }
  }
  return 0;
}

WholeCaptions::WholeCaptions(const CDocHandle& writing)
    : writing_(writing),
      next_(writing),
      typed_(writing.GetDocument().Get<UnfinishedText>().begun),
      moved_(writing.GetDocument()) {
  next_.SetBeforeParagraphStart();
  typed_.clear();
  TakeNew();
}

void WholeCaptions::SkipToEnd() {
  typed_.clear();
  moved_.Forget();
  next_.MoveTo(writing_.GetParagraph(), -1);
  SetRest(next_.GetParagraph().GetTextLength());
}

void WholeCaptions::GoBackBehind(const CDocHandle& shown) {
  if (lacking_to_ && !shown.IsBefore(GetStart())) return;
  lacking_to_.emplace(writing_);
  next_.MoveTo(shown.GetParagraph(), -1);
  shown_to_.reset();
  SetRest(shown.GetParagraph().text().NextText(shown.index()));
  if (shown.IsBeforeParagraphStart()) rest_.reset();
  shown_whole_.clear();
  names_again_ = true;
}

void WholeCaptions::Send(RealtimeOutputs& outputs, bool to_the_end) {
  ShowDue(outputs, to_the_end);
  NoteWaiting(outputs);
}

/// Whether captions have to wait for what somebody changes there.
bool WholeCaptions::AwaitsEdit(const CDocHandle& at, bool others_speak, int end) {
  if (!IsInWork(at, others_speak, end)) {
    due_.erase(at.GetParagraphId());
    return false;
  }
  const auto now = Clock::Get().Steady();
  return now - due_.try_emplace(at.GetParagraphId(), now).first->second < kLongestEdit;
}

/// What still waits for its caption comes after a crash, too, and wherever somebody puts it.
void WholeCaptions::NoteWaiting(RealtimeOutputs& outputs) {
  if (!FindRoom(outputs)) return;
  const CDocHandle last = FindLastShown();
  if (!moved_.IsNoted(last)) moved_.Note(last);
  std::optional<CDocHandle> next;
  const std::vector<AirCharacter> rest = ReadRest();
  if (IsNew(ReadUnmarked())) next.emplace(next_.GetDocument(), next_.GetParagraph(), rest[0].index);
  for (int i = 0; i < outputs.size(); ++i) {
    if (outputs[i].ShowsWholeCaptions()) outputs[i].SetNextCaption(next);
  }
}

void WholeCaptions::ShowDue(RealtimeOutputs& outputs, bool to_the_end) {
  // Text was taken back into an earlier caption: it is shown again when it has changed.
  if (!next_.IsBeforeParagraphStart()) {
    next_.SetParagraphId(shown_paragraph_);
    next_.SetBeforeParagraphStart();
    shown_to_.reset();  // whoever brings back what was erased there puts that in front of it
  }
  GoBackToLastShown();
  FollowMoved();
  for (const CParagraph* at = next_.paragraph(); at && at->IsBefore(writing_.GetParagraph());
       at = at->Next()) {
    due_.try_emplace(at->GetId(), Clock::Get().Steady());
  }
  if (!ShowTypedAbove(outputs, to_the_end)) return;
  while (next_.GetParagraph().IsBefore(writing_.GetParagraph())) {
    if (!to_the_end && AwaitsEdit(GetStart())) return;
    if (!WasShownWhole(next_.GetParagraph())) ShowRest(outputs);
    NoteShownWhole(outputs);
    due_.erase(next_.GetParagraphId());
    std::erase_if(typed_, [this](const CDocHandle& letter) {
      return letter.paragraph() == next_.paragraph();
    });
    next_.MoveTo(*next_.GetParagraph().Next(), -1);
  }
  to_the_end ? ShowRest(outputs) : ShowFullWindows(outputs);
}

/// Somebody may type a heading above the words that others say meanwhile, in a paragraph that was
/// empty or not there when its turn came. False while the next caption has to wait for that.
bool WholeCaptions::ShowTypedAbove(RealtimeOutputs& outputs, bool to_the_end) {
  std::erase_if(typed_, [](const CDocHandle& letter) { return !letter.paragraph(); });
  const auto is_above = [this](const CDocHandle& letter) { return letter.IsBefore(GetStart()); };
  const bool is_in_work = std::ranges::any_of(
      typed_, [&](const CDocHandle& letter) { return is_above(letter) && AwaitsEdit(letter); });
  if (is_in_work && !to_the_end) return HasShownPart();
  std::optional<CDocHandle> shown;
  std::vector<CDocHandle> waiting;
  for (const CDocHandle& letter : typed_) {
    if (!is_above(letter)) continue;
    if (shown && letter.paragraph() == shown->paragraph() && letter.IsAtOrBefore(*shown)) continue;
    CDocHandle start(letter.GetDocument(), letter.GetParagraph());
    start.SkipToTextChar();
    UnfinishedText::Text text{.first = start, .last = start, .user = {}, .lacks_head = true};
    text.last.MoveToParagraphEnd();
    shown = text.last;
    if (!CountsOnPage(start.GetDocument(), start.GetParagraph())) continue;
    if (text.IsParagraph()) {
      Show(outputs, ScriptLine::Read(start, true, AirScope::kLiveText));
      continue;
    }
    // What was said there isn't shown again for a word that somebody adds. Behind the words of
    // another speaker it has a label, and waits until nothing follows that belongs to them.
    const CParagraph& last =
        HasShownPart() ? next_.GetParagraph() : *next_.GetParagraph().Previous();
    const CEngDoc& document = start.GetDocument();
    const CParagraph& speaker = FindLabelOnAir(document, start.GetParagraph());
    const bool goes_on = &speaker == &FindLabelOnAir(document, last);
    if (!goes_on && HasShownPart()) {
      waiting.push_back(letter);
      shown.reset();
      continue;
    }
    text.first = letter;
    if (text.IsGone()) continue;
    while (IsWordChar(text.first.GetPreviousChar())) text.first.MoveChars(-1);
    shown = text.FindLast();
    const std::vector<AirCharacter> words =
        ReadAirText(document, start.GetParagraph(), text.first.index(), shown->index() + 1,
                    AirScope::kLiveText);
    if (!words.empty()) Show(outputs, {MakeLine(start, words, goes_on)});
  }
  std::erase_if(typed_, is_above);
  typed_.insert(typed_.begin(), waiting.begin(), waiting.end());
  return true;
}

void WholeCaptions::ShowChanged(RealtimeOutputs& outputs, const Stretch& words) {
  if (words.start.IsAtOrAfter(GetStart())) return;
  const std::vector<AirCharacter> text =
      ReadAirText(next_.GetDocument(), words.start.GetParagraph(), words.start.index(),
                  words.end.index() + 1, AirScope::kLiveText);
  if (!text.empty()) Show(outputs, {MakeLine(words.start, text, true)});
}

/// The next paragraph may be an hour away, or never come.
bool WholeCaptions::HasPaused(const RealtimeOutputs& outputs) {
  if (!FindRoom(outputs) || next_.paragraph() != writing_.paragraph()) return false;
  const auto now = Clock::Get().Steady();
  std::u16string words = ReadWords();
  if (words != last_words_) last_change_ = now;
  last_words_ = std::move(words);
  const std::size_t last = last_words_.find_last_not_of(u' ');
  const bool has_ended = last != last_words_.npos && last == last_words_.find_last_of(u".?!");
  if (!has_ended || AwaitsEdit(GetStart())) return false;
  // What he changes from now on can wait as long.
  return due_.erase(next_.GetParagraphId()) > 0 || now - last_change_ >= kPause;
}

void WholeCaptions::EndCaption(RealtimeOutputs& outputs) {
  ShowDue(outputs, true);
  SetRest(next_.GetParagraph().GetTextLength());
  NoteWaiting(outputs);
}

/// Shows a long paragraph in windows full. Its last word stays for the next one: it may still grow.
void WholeCaptions::ShowFullWindows(RealtimeOutputs& outputs) {
  const std::optional<int> room = FindRoom(outputs);
  if (!room || !CountsOnPage(next_.GetDocument(), next_.GetParagraph())) return;
  if (std::ssize(ReadRest()) > *room) SkipShownWords();
  for (std::vector<AirCharacter> rest = ReadRest(); std::ssize(rest) > *room; rest = ReadRest()) {
    const std::u16string words = ReadWords().substr(0, static_cast<std::size_t>(*room));
    const std::size_t clause = FindClause(words);
    const std::size_t cut = clause > 0 ? clause : words.rfind(u' ') + 1;
    const auto end = rest.begin() + static_cast<std::ptrdiff_t>(cut);
    const bool has_ended = next_.paragraph() != writing_.paragraph();
    if (end == rest.begin() || AwaitsEdit(GetStart(), has_ended, end->index)) return;
    Show(outputs, {MakeLine(next_, {rest.begin(), end}, GoesOn())});
    SetRest(end->index);
    if (!has_ended) due_.erase(next_.GetParagraphId());
  }
}

/// A caption that was shown in a pause grows with what follows. When that needs the next one, this
/// begins with the first word that is new, also when it has taken the place of another.
void WholeCaptions::SkipShownWords() {
  if (next_.GetParagraphId() != shown_paragraph_ || shown_words_.empty()) return;
  const std::u16string words = ReadWords();
  const auto same =
      static_cast<std::size_t>(std::ranges::mismatch(words, shown_words_).in1 - words.begin());
  const std::size_t next = std::min(words.find_first_not_of(u" .,;:?!", same), words.size());
  const bool is_in_word = next == same;
  const std::size_t first = is_in_word ? words.rfind(u' ', same) + 1 : next;
  if (first > 0 && first < words.size()) SetRest(ReadRest()[first].index);
}

void WholeCaptions::SetRest(int index) {
  CParagraph& paragraph = next_.GetParagraph();
  rest_.emplace(CDocHandle(next_.GetDocument(), paragraph, index));
  last_shown_.emplace(next_.GetDocument(), paragraph, paragraph.text().PreviousText(index));
  shown_paragraph_ = next_.GetParagraphId();
  shown_words_.clear();
  std::erase_if(typed_, [this](const CDocHandle& letter) {
    return letter.paragraph() == rest_->paragraph() && letter.IsBefore(*rest_);
  });
}

void WholeCaptions::ShowRest(RealtimeOutputs& outputs) {
  const auto is_later = [this](const std::optional<StayingPosition>& place) {
    return place && place->paragraph() && next_.GetParagraph().IsBefore(place->GetParagraph());
  };
  // The line was broken, so that all that is left to show stands in a later paragraph.
  if (is_later(shown_to_) && !shown_to_->IsAtParagraphTextStart()) rest_ = shown_to_;
  if (is_later(rest_)) return;
  ShowFullWindows(outputs);
  if (!CountsOnPage(next_.GetDocument(), next_.GetParagraph()) || !TakeNew()) return;
  const CDocHandle start(next_.GetDocument(), next_.GetParagraph());
  const bool goes_on = GoesOn();
  Show(outputs, HasShownPart() ? std::vector{MakeLine(next_, ReadRest(), goes_on)}
                               : ScriptLine::Read(start, true, GetScope()));
  shown_to_.emplace(
      CDocHandle(start.GetDocument(), start.GetParagraph(), start.GetParagraph().GetTextLength()));
  NoteShownWhole(outputs);
}

void WholeCaptions::NoteShownWhole(const RealtimeOutputs& outputs) {
  if (!FindRoom(outputs)) return;
  const CParagraph& paragraph = next_.GetParagraph();
  const LetterIds letters = next_.GetDocument().Get<Letters>().Get(paragraph);
  if (!letters.empty()) shown_whole_[letters[0]] = WithoutMark(paragraph.GetPlainText());
}

bool WholeCaptions::WasShownWhole(const CParagraph& paragraph) const {
  if (shown_whole_.empty()) return false;
  const LetterIds letters = next_.GetDocument().Get<Letters>().Get(paragraph);
  const auto shown = letters.empty() ? shown_whole_.end() : shown_whole_.find(letters[0]);
  return shown != shown_whole_.end() && shown->second == WithoutMark(paragraph.GetPlainText());
}

/// Takes in what somebody has put right behind the last letter that was shown.
void WholeCaptions::GoBackToLastShown() {
  if (!HasShownPart() || !last_shown_ || last_shown_->paragraph() != rest_->paragraph()) return;
  const int next = rest_->GetParagraph().text().NextText(last_shown_->index());
  if (next < rest_->index()) rest_->SetIndex(next);
}

/// Takes in words that somebody has put above the next caption before they were shown.
void WholeCaptions::FollowMoved() {
  CDocHandle last = FindLastShown();
  for (const Stretch& word : moved_.TakeAbove(last)) {
    if (!word.start.IsBefore(GetStart())) continue;
    CParagraph& paragraph = word.start.GetParagraph();
    if (!IsStrokeText(word.start.GetTextType()) || WasShownWhole(paragraph)) {
      typed_.push_back(word.start);
      continue;
    }
    // Somebody has deleted what was said and brought it back.
    next_.MoveTo(paragraph, -1);
    shown_to_.reset();
    rest_.reset();
    if (LetterBefore(word.start).index() >= 0) SetRest(word.start.index());
  }
}

CDocHandle WholeCaptions::FindLastShown() const {
  CDocHandle last(GetStart());
  if (last.index() >= 0) last.SetIndex(last.GetParagraph().text().PreviousText(last.index()));
  return last;
}

/// Where that begins which is left to show.
const CDocHandle& WholeCaptions::GetStart() const { return HasShownPart() ? *rest_ : next_; }

bool WholeCaptions::HasShownPart() const {
  return rest_ && rest_->paragraph() == next_.paragraph();
}

/// Whether the caption needs no label, since the one before it has that.
bool WholeCaptions::GoesOn() {
  const bool names_again = std::exchange(names_again_, false);
  return HasShownPart() && !names_again;
}

AirScope WholeCaptions::GetScope() const {
  const bool is_lacking =
      lacking_to_ && lacking_to_->paragraph() && next_.IsAtOrBefore(*lacking_to_);
  return is_lacking ? AirScope::kAllOnAir : AirScope::kLiveText;
}

std::vector<AirCharacter> WholeCaptions::ReadRest() const {
  return ReadAirText(next_.GetDocument(), next_.GetParagraph(), HasShownPart() ? rest_->index() : 0,
                     CParagraph::kEverything, GetScope());
}

std::u16string WholeCaptions::ReadWords() const {
  std::u16string words;
  for (const AirCharacter& shown : ReadRest()) words += shown.character;
  return words;
}

std::u16string WholeCaptions::ReadUnmarked() const { return WithoutMark(ReadWords()); }

/// Whether these words of the caption weren't shown yet.
bool WholeCaptions::IsNew(const std::u16string& words) const {
  const bool is_shown = next_.GetParagraphId() == shown_paragraph_ && words == shown_words_;
  return !is_shown && !words.empty();
}

/// Whether the caption has words that weren't shown yet, which counts as showing them.
bool WholeCaptions::TakeNew() {
  std::u16string words = ReadUnmarked();
  const bool is_new = IsNew(words);
  shown_paragraph_ = next_.GetParagraphId();
  shown_words_ = std::move(words);
  return is_new;
}

}  // namespace quorvex
