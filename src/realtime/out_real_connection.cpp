#include <algorithm>
#include <limits>

#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/editing/unfinished_text.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/document_links.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"
#include "document/sharing/switched_output.h"
#include "realtime/links/session_link.h"
#include "realtime/links/shared_file_link.h"
#include "realtime/out_real.h"
#include "realtime/output_types.h"
#include "realtime/paragraph_refresh.h"
#include "string_ids/realtime.h"

namespace quorvex {

using namespace std::chrono_literals;

namespace {

/// What a screen misses in a longer one is never shown.
constexpr auto kShortAbsence = 3s;

}  // namespace

std::chrono::milliseconds COutReal::FlushDelay() const {
  // Lines can only be broken between words, so at least the last word has to wait.
  const int shortest = settings_.force_margins ? 1 : 0;
  return std::chrono::milliseconds(std::max(shortest, settings_.flush_word_delay));
}

bool COutReal::TakeSettings(const OutputSettings& changed) {
  OutputSettings taken = settings_;
  taken.all_caps = changed.all_caps;
  taken.maximum_wpm = changed.maximum_wpm;
  taken.flush_word_delay = changed.flush_word_delay;
  taken.timeout_to_blank = changed.timeout_to_blank;
  taken.indentation = changed.indentation;
  taken.left_margin = changed.left_margin;
  taken.right_margin = changed.right_margin;
  if (taken != changed) return false;
  settings_ = changed;
  SetWordDistance();
  return true;
}

void COutReal::SetWordDistance() {
  const int words_a_minute = settings_.maximum_wpm;
  if (wire_) wire_->queue().SetWordDistance(words_a_minute > 0 ? 60'000ms / words_a_minute : 0ms);
}

/// Since when nothing that is written goes out here: output is off, or this one alone.
std::optional<COutReal::Time> COutReal::GetOffSince() const {
  const CDocHandle* const at = DocumentPosition();
  const auto* const output = at ? at->GetDocument().Find<SwitchedOutput>() : nullptr;
  const std::optional<Time> off_since = output ? output->off_since : std::nullopt;
  if (switch_.is_on()) return off_since;
  return std::min(off_since.value_or(Time::max()), switch_.switched_at());
}

bool COutReal::IsLeaving(Time now, Time last_output) const {
  constexpr auto kToReturn = 500ms;
  const std::optional<Time> off_since = TakesRefreshes() ? std::nullopt : GetOffSince();
  return off_since && now - std::max(*off_since, last_output) > kToReturn;
}

bool COutReal::HasWaited(Time now, std::chrono::milliseconds time) const {
  if (!line_.last_output) return false;
  const bool is_last = !TakesRefreshes() && IsOff() && now > *line_.last_output;
  return now - *line_.last_output > time || is_last;
}

void COutReal::CheckTimers(Time now) {
  const bool flush_now = std::exchange(flush_now_, false);
  const auto has_been_silent = [this, now](std::chrono::milliseconds time) {
    return line_.last_output && now - *line_.last_output > time;
  };
  if (!line_.word.empty() && (flush_now || HasWaited(now, FlushDelay()))) FlushWord();
  // Words that wait for their distance are no silence. A word that is held back here is no reason
  // to begin the silence anew, and no clearing comes before it: it would never be sent.
  const bool is_waiting = wire_ && wire_->waiting() > 0;
  if (settings_.maximum_wpm > 0 && is_waiting && line_.word.empty()) line_.last_output = now;
  const std::chrono::milliseconds timeout(settings_.timeout_to_blank);
  // Later words would wait behind any number of clearings, and a colleague may have the screen.
  const bool has_captions = HasScreen() && (!IsOff() || !is_cleared_);
  const bool may_clear = timeout > 0ms && !is_waiting && has_captions;
  if (may_clear && has_been_silent(std::max(timeout, FlushDelay()))) {
    ClearCaptions();
    line_.last_output = now;
  }
  LeaveScreen(now);
}

void COutReal::Open(std::string_view job_name) {
  if (lesson_) return;
  auto link = MakeLink(job_name);
  lacks_link_ = !link;
  if (!link) return;
  UseLink(std::move(link));
  SetOpen(true);
}

void COutReal::SetOpen(bool open) {
  if (open) line_ = {};
  if (open) lost_letters_.clear();
  if (open) left_at_.reset();
  has_ended_ &= !open;
  awaits_return_ &= !open;
  lacks_end_ &= !open;
  open_ = open;
}

void COutReal::Close() {
  lacks_link_ = false;
  if (!open_) return;
  const CDocHandle* const before = std::exchange(position_, DocumentPosition());
  FlushWord();
  if (IsOff() && ShowsCaptions() && has_screen_) EndTurn(Clock::Get().Steady());
  if (!awaits_successor_) {
    if (wire_ && IsClearedAtEnd() && !wire_->queue().IsEnding()) BeginEnding({});
    SetCaptionMode(settings_.hangup_mode);
  }
  position_ = before;
  if (awaits_return_) KeepHeldWords();  // later nobody knows where they stand
  closed_on_ = DescribeDayOnAir();
  if (const CDocHandle* const at = DocumentPosition()) {
    closed_on_ += ' ' + PathText(GetPathOnAir(at->GetDocument()));
  }
  on_their_way_ = ReadWordsOnTheirWay();
  document_position_.reset();
  open_ = false;
  screen_.SetResponding(false);
  const Time now = Clock::Get().Steady();
  if (wire_) wire_->Finish(now);
  next_look_ = now;  // the transcript may be gone before the next one
  SendOn(now);
}

void COutReal::GiveBackWords(int successor, std::vector<HeldChange>& changes) {
  FlushWord();
  const Time now = Clock::Get().Steady();
  SendOn(now);
  FindHeldWords(successor, true, changes);
  if (!changes.empty()) {
    said_.ForgetFrom(changes.front().from);
    said_.AddHead({}, nullptr);  // what was taken back stays on its row
  }
  if (!wire_) return;
  wire_->queue().Clear();
  if (wire_->IsStuck(now)) wire_.reset();  // what its link has is among the words
}

/// Returns the rest of what the receiver has got only a part of, which has to come first another
/// time: nothing can follow on half a command or half a correction, but anything on half a word.
SendQueue::BegunRecord COutReal::GiveUpWire() {
  wire_->GiveUp();
  const auto cut = wire_->queue().FindCutWord();
  const bool is_text = cut && said_.IsRunningText(*cut);
  return is_text ? SendQueue::BegunRecord() : wire_->queue().TakeBegunRecord();
}

void COutReal::GoOnWithBegunRecord() {
  auto& [receiver, record] = begun_record_;
  if (receiver != wire_->link().address()) return;
  for (const SendQueue::Word& word : record.words) {
    // It may have been redacted since. Its paragraph is corrected once more when the job goes on.
    if (said_.IsGone(word.number)) {
      std::fill_n(record.rest.begin() + static_cast<std::ptrdiff_t>(word.begin),
                  word.end - word.begin, ' ');
    }
  }
  wire_->queue().GoOnWithRecord(std::exchange(record, {}));
}

void COutReal::GiveUpWaiting() {
  if (open_ || !awaits_return_ || !wire_ || !wire_->IsStuck(Clock::Get().Steady())) return;
  if (CatchesUp()) {
    begun_record_ = {wire_->link().address(), GiveUpWire()};
  }
  KeepHeldWords();
  wire_.reset();
}

bool COutReal::LeaveHeldWords() {
  if (open_ || !awaits_return_ || wire_) return false;
  awaits_return_ = false;
  kept_state_ = {};
  return true;
}

/// Whether nothing more goes out. Who is away when a job ends may still get its last words and
/// corrections that day. But once the transcript was closed and is open again, somebody may redact
/// them there, and nobody knows where they stand: then they wait until the job goes on.
bool COutReal::IsFinished(Time now) const {
  if (!IsLeftForReturn()) return wire_->IsFinished(now);
  if (!closed_on_.starts_with(DescribeDayOnAir())) return true;
  const auto next = wire_->GetNextUnconfirmedWord();
  // A correction without words takes away what was deleted.
  if (!next) return !TakesRefreshes() || wire_->waiting() == 0;
  return !said_.StandThere(*next) &&
         std::ranges::any_of(DocumentRegistry::Get().transcripts.all(), [this](const auto& open) {
           return closed_on_.ends_with(' ' + PathText(GetPathOnAir(*open)));
         });
}

bool COutReal::HasReceiverOf(const COutReal& other) const {
  return wire_ && other.wire_ && wire_->link().address() == other.wire_->link().address();
}

void COutReal::TakeOverWaiting(COutReal& earlier) {
  if (!wire_ || !earlier.wire_) return;
  if (!earlier.wire_->IsStuck(Clock::Get().Steady()) && !HasReceiverOf(earlier)) return;
  const bool has_all = earlier.wire_->link().TakesThemAlong();
  if (has_all) wire_->queue().GoOnWithRecord(earlier.GiveUpWire());
  TakeOverWords(earlier);
  wire_->TakeWaiting(*earlier.wire_);
  if (has_all) earlier.wire_.reset();
}

/// Who is away when a job ends gets the rest when it goes on, if he doesn't come back before.
bool COutReal::IsLeftForReturn() const {
  return wire_ && !open_ && awaits_return_ && CatchesUp() && wire_->IsStuck(Clock::Get().Steady());
}

void COutReal::HoldNothingBack() {
  // The system would give up what is left for later.
  if (wire_ && !IsLeftForReturn()) wire_->HoldNothingBack();
  for (const auto& wire : old_wires_) wire->HoldNothingBack();
}

bool COutReal::IsSendingOn() const {
  const auto was_reached = [](const auto& wire) { return wire->WasReached(); };
  return (wire_ && !open_ && !IsLeftForReturn() && was_reached(wire_)) ||
         std::ranges::any_of(old_wires_, was_reached);
}

std::size_t COutReal::CountWaiting() const {
  std::size_t waiting = wire_ ? wire_->waiting() : 0;
  for (const auto& wire : old_wires_) waiting += wire->waiting();
  return waiting;
}

COutReal::Lack COutReal::FindLack() const {
  const bool is_known = closed_on_.starts_with(DescribeDayOnAir() + ' ');
  if (open_ || !awaits_return_ || !CatchesUp() || !is_known) return Lack::kNothing;
  if (!wire_) return kept_state_ == HeldState() ? Lack::kNothing : Lack::kIsLeft;
  const bool lacks_words = IsLeftForReturn() && wire_->GetNextUnconfirmedWord();
  return lacks_words ? Lack::kIsTried : Lack::kNothing;
}

bool COutReal::MayHaveLastLineOf(const CEngDoc& document) const {
  return closed_on_.empty() || closed_on_.ends_with(' ' + PathText(GetPathOnAir(document)));
}

std::filesystem::path COutReal::GetSharedFile() const {
  const auto* link = open_ && wire_ ? dynamic_cast<const SharedFileLink*>(&wire_->link()) : nullptr;
  return link ? link->path() : std::filesystem::path();
}

void COutReal::GoOnInFile(const std::filesystem::path& file) {
  if (open_) UseLink(std::make_unique<SharedFileLink>(file));
}

void COutReal::SetLessonSink(LessonSink* sink) {
  lesson_ = sink;
  open_ = sink != nullptr;
}

std::unique_ptr<OutputLink> COutReal::MakeLink(std::string_view job_name) {
  if (settings_.connection_type == kSession) return MakeSessionLink(settings_, position_, host_);
  if (settings_.connection_type >= kFirstModem) {
    return host_.open_modem ? host_.open_modem(settings_) : nullptr;
  }
  return MakeOutputLink(settings_, job_name);
}

void COutReal::UseLink(std::unique_ptr<OutputLink> link) {
  const Time now = Clock::Get().Steady();
  if (wire_ && wire_->link().address() == link->address()) return wire_->GoOn();
  if (wire_) {
    wire_->Finish(now);
    old_wires_.push_back(std::move(wire_));
  }
  wire_ = std::make_unique<OutputWire>(
      std::move(link),
      [this](const OutputWire& wire, auto absence) { HandleReached(wire, absence); });
  SetWordDistance();
  GoOnWithBegunRecord();
  wire_->Pump(now);
  SendOn(now);
  const bool may_be_busy = std::exchange(awaits_port_, false);
  if (settings_.connection_type == kComPort && !wire_->IsConnected() && !may_be_busy) {
    // Not now: the session that is starting records no stroke while a message holds it up.
    Post::Get().Send([port = IntToString(settings_.port + 1)] {
      ShowAlert(str::kPortNotOpened, Buttons::kOk, port);
    });
  }
}

/// A viewer's program that dies takes along what its computer had taken for it, and a call that
/// breaks off what its modems still had. Nobody can tell how much that was. Whoever comes to a
/// session when its job has gone on gets the whole day, as he did before.
void COutReal::RepeatLastParagraphs(const OutputWire& wire) const {
  constexpr int kWholeDay = std::numeric_limits<int>::max();
  const CDocHandle* const at = DocumentPosition();
  const bool is_new = wire.interruptions() == 0;
  if (!at || !TakesRefreshes() || (is_new && settings_.connection_type != kSession)) return;
  const CDocHandle* const waiting =
      FindNextWord(wire.GetNextUnconfirmedWord().value_or(said_.last_number() + 1));
  MarkLastParagraphsDue(waiting ? *waiting : *at, is_new ? kWholeDay : kFiveMinutes);
}

/// Where the first word from this number on stands that is still there.
const CDocHandle* COutReal::FindNextWord(int from) const {
  const CDocHandle* const at = DocumentPosition();
  if (!at) return nullptr;
  const int next = said_.FindNextWord(from);
  const auto words = said_.FindWords(at->GetDocument(), next, next);
  return words.empty() ? nullptr : words.front().at;
}

/// The receiver has missed the text of the last `absence`, which is next to be sent. True for
/// captions that are shown the present screen instead, since that has no room for all of it.
bool COutReal::ShowsOnlyScreen(std::chrono::steady_clock::duration absence) {
  if (!ShowsCaptions()) {
    if (absence > kShortAbsence && !MakeRow({}).empty()) LeaveOutMissedRows();
    return false;
  }
  const bool was_interrupted = wire_->interruptions() > 0;
  if (absence > kShortAbsence || (was_interrupted && !wire_->queue().HoldsNewRows())) {
    ShowScreenAgain();
    return true;
  }
  if (was_interrupted) wire_->queue().AddInFront([this] { TellModeAgain(); });
  return false;
}

/// Has a display go on with the rows that it would show by now, below the name of whoever has begun
/// them.
void COutReal::LeaveOutMissedRows() {
  const int rows = std::max(caption_.rows, 1);
  const auto find_name = [this](const SendQueue::LastRows& shown) {
    const std::u16string name =
        shown.word ? FindNameAt(FindNextWord(*shown.word)) : std::u16string();
    const std::u16string head = GetLetters(StdStringToWString(shown.head));
    return head.find(GetLetters(name)) != head.npos ? std::u16string() : name;
  };
  SendQueue& queue = wire_->queue();
  const auto shown = queue.KeepLastRows(rows);
  if (!shown || find_name(*shown).empty()) return;
  if (shown->count < rows || rows == 1) return switch_.ForgetSpeaker();  // the next words bring it
  if (const auto below = queue.KeepLastRows(rows - 1))
    queue.AddRowAbove(MakeRow(ToBytes(find_name(*below))));
}

std::u16string COutReal::FindNameAt(const CDocHandle* at) const {
  const CParagraph* const speech = at ? FindSpeech(at->GetDocument(), at->GetParagraph()) : nullptr;
  if (!speech) return {};
  std::u16string name = ToReceiversLetters(GetLabelText(at->GetDocument(), *speech), letters_);
  return name.erase(name.find_last_not_of(u' ') + 1);
}

std::string COutReal::GetTextOnScreen() const {
  std::string text;
  for (int number = screen_.top_row(); number <= screen_.current_row(); ++number) {
    text += screen_.RowText(number);
  }
  return text;
}

std::optional<std::string> COutReal::FindNameAboveRows() const {
  std::string text = GetTextOnScreen();
  const std::u16string letters = GetLetters(StdStringToWString(text));
  if (letters.empty()) return {};
  const CDocHandle* const at =
      ShowsWholeCaptions() ? FindNextWord(shown_caption_) : said_.FindStartOf(letters);
  const std::string name = ToBytes(FindNameAt(at));
  if (name.empty()) return {};
  text.erase(0, text.find_first_not_of(' '));
  if (ToLowerCase(text).starts_with(ToLowerCase(name))) return {};
  return name + ' ';
}

void COutReal::MarkRowsShownAgain() {
  std::vector<std::size_t> letters;
  for (int number = screen_.top_row(); number <= screen_.current_row(); ++number) {
    const auto row = GetLetters(StdStringToWString(screen_.RowText(number))).size();
    if (row > 0 || !letters.empty()) letters.push_back(row);
  }
  wire_->queue().MarkRows(std::move(letters));
}

void COutReal::HandleReached(const OutputWire& wire, std::chrono::steady_clock::duration absence) {
  RepeatLastParagraphs(wire);
  const bool is_over = wire.queue().IsEnding() && wire.queue().HasSaidAll();
  // A file keeps all for whoever reads it later.
  const bool is_record = settings_.connection_type == kSharedFile;
  if (&wire != wire_.get() || is_over || is_record) return;
  if (HasScreen()) return GoOnAfterAbsence(absence);
  // A colleague may have the screen, and write there already.
  lacks_mode_ |= wire.interruptions() > 0;
  // While it's on, only what a crash has held back waits there.
  if (!IsOff()) return;
  WorkBeforeEnd([&] { wire_->queue().KeepLastRows(0); });
}

void COutReal::GoOnAfterAbsence(std::chrono::steady_clock::duration absence) {
  const bool lacks_name = FindNameAboveRows().has_value();
  bool has_only_screen = false;
  WorkBeforeEnd([&] { has_only_screen = ShowsOnlyScreen(absence); });
  if (has_only_screen) caption_speaker_.clear();
  if (has_only_screen || (ShowsCaptions() && wire_->interruptions() > 0)) {
    int shown = 0;
    for (int row = screen_.top_row(); row <= screen_.current_row(); ++row) {
      shown += static_cast<int>(screen_.row(row).size());
    }
    if (!lacks_name) switch_.ForgetAllBut(shown);
    if (lacks_name && !(has_only_screen && caption_.rows > 1)) switch_.ForgetSpeaker();
  }
}

void COutReal::Send(std::string_view bytes) { HandOver(bytes, 0); }

void COutReal::SendSetting(std::string_view bytes) {
  if (!open_ || !wire_ || lesson_) return Send(bytes);
  wire_->queue().AddSetting(bytes);
}

void COutReal::SendSaid(std::string_view letters) { HandOver(letters, saying_); }

void COutReal::SendSaidWithRow(std::string_view row) {
  HandOver(row, 0);
  if (open_ && wire_ && saying_ != 0) wire_->queue().AddWordWithin(saying_);
}

void COutReal::SendWholeCaption(std::string_view caption) {
  HandOver(caption, 0);
  const int first = std::exchange(caption_begins_, 0);
  if (first != 0) shown_caption_ = first;
  if (open_ && wire_ && first != 0) wire_->queue().AddWordWithin(first);
}

void COutReal::HandOver(std::string_view bytes, int word) {
  if (!open_) return;
  if (lesson_) {
    lesson_->OnText(bytes);
  } else if (wire_) {
    wire_->queue().Add(bytes, word);
  }
}

/// Makes blanks of words that were redacted. To be called before anything leaves. A receiver that
/// is away may have a whole day to come, and a link may keep one: that needs no look at each
/// moment.
void COutReal::HideRedacted(Time now) {
  // What has begun to leave may still wait for the next connection.
  if (!open_ && !wire_ && old_wires_.empty()) return;
  const auto is_connected = [](const auto& wire) { return wire->IsConnected(); };
  const bool may_leave =
      (wire_ && is_connected(wire_)) || std::ranges::any_of(old_wires_, is_connected);
  said_.FindReturned(waiting_place_);
  const bool is_due = now >= next_look_;
  const auto next = wire_ ? wire_->queue().GetNextWord() : std::nullopt;
  // While output is on, whoever corrects a word there may still bring it back.
  const CDocHandle* const at = DocumentPosition();
  const bool is_off = at && at->GetDocument().GetAirMark() == AirMark::kOffAir;
  const bool hides_deleted = may_leave && next && is_off && !MakeWord({}) && !ShowsWholeCaptions();
  if (!is_due && !hides_deleted && !(may_leave && said_.MayHaveChanged())) return;
  if (is_due) next_look_ = now + 1s;
  const int waiting = next.value_or(std::numeric_limits<int>::max());
  const int from = is_due || !old_wires_.empty() ? 0 : waiting;
  if (hides_deleted) {
    said_.HideDeleted(waiting, [this](const CDocHandle& at) { return IsToHave(at); });
  }
  for (const RedactedWord& word : said_.TakeRedacted(settings_.allow_backspaces, from, waiting)) {
    for (const auto& wire : old_wires_) wire->Hide(word.number);
    if (wire_) wire_->Hide(word.number);
    const bool is_gone = word.was_taken_back && settings_.allow_backspaces;
    if ((open_ || wire_) && !is_gone) WorkBeforeEnd([&] { HideShownWord(word); });
  }
  const auto make_empty = [this](std::size_t length) { return MakeEmptyRecord(length); };
  for (const int record : said_.TakeRedactedRecords(from)) {
    for (const auto& wire : old_wires_) wire->Drop(record, make_empty);
    if (wire_) wire_->Drop(record, make_empty);
  }
  const bool keeps_copy = wire_ && wire_->link().KeepsCopy();
  if (old_wires_.empty() && !keeps_copy) said_.Forget(waiting);
}

/// Whether the receiver has the character at a place, or nothing else brings it.
bool COutReal::IsToHave(const CDocHandle& at) const {
  const CParagraph& paragraph = at.GetParagraph();
  const AirMark mark = paragraph.air().At(at.index());
  const bool is_on_air = mark >= AirMark::kOnAir || !paragraph.air().IsKnown();
  if (!is_on_air || mark == AirMark::kOffAir || switch_.missed().Holds(at)) return false;
  const bool is_held = line_.HoldsLetters() && waiting_place_ && waiting_place_->paragraph();
  if (is_held && waiting_place_->IsAtOrBefore(at)) return false;
  const auto holds = [&at](const UnfinishedText::Text& text) {
    return !text.may_be_sent && text.mark != AirMark::kOffAir && text.first.IsAtOrBefore(at) &&
           at.IsAtOrBefore(text.FindLast());
  };
  const UnfinishedText* const typed = at.GetDocument().Find<UnfinishedText>();
  return !typed || std::ranges::none_of(typed->texts, holds);
}

/// What has been deleted before it could leave stays away, and what has been corrected leaves as it
/// reads now.
void COutReal::ReadLeaving(SendQueue& queue) {
  if (!MakeWord({})) return;  // those are hidden in their rows
  // Nobody counts what viewers have once their lines were corrected.
  queue.ReadLeaving(
      TakesRefreshes(), [this](int word, bool keeps_length) -> std::optional<std::string> {
        std::optional<std::u16string> now =
            said_.FindChange(word, [this](const CDocHandle& at) { return IsToHave(at); });
        if (!now || (is_taking_back_ && !now->empty())) return {};
        if (!keeps_length) said_.NoteLeft(word, now->size());
        if (settings_.all_caps) std::ranges::transform(*now, now->begin(), ToCapital);
        std::ranges::replace(*now, kLockSpace, u' ');
        return MakeWord(ToBytes(*now));
      });
}

void COutReal::SendOn(Time now) {
  HideRedacted(now);
  KeepHeldWords();
  if (!wire_) return;
  wire_->SendOn(now, [this] {
    ReadLeaving(wire_->queue());
    KeepHeldWords();
  });
  KeepHeldWords();
}

void COutReal::KeepHeldWords() const {
  if (host_.keep_held_words) host_.keep_held_words();
}

void COutReal::Pump(Time now) {
  position_ = DocumentPosition();
  if (open_) {
    CheckTimers(now);
    DoTimedWork(now);
  }
  if (wire_) wire_->Pump(now);
  SendOn(now);
  if (wire_) {
    LogTrouble(now);
    if (IsFinished(now)) {
      GiveUpWaiting();
      wire_.reset();
      has_screen_ = false;
    } else if (!open_ && awaits_return_ && wire_->IsStuck(now)) {
      wire_->Finish(now);  // whoever comes back has all his time
    }
  }
  position_ = nullptr;
  for (auto& wire : old_wires_) {
    wire->Pump(now);
    HideRedacted(now);
    wire->SendOn(now, [&] { ReadLeaving(wire->queue()); });
  }
  std::erase_if(old_wires_, [now](const auto& wire) { return wire->IsFinished(now); });
}

OutputStatus COutReal::GetStatus(Time now) const {
  OutputStatus status;
  status.name = LoadResString(GetOutputType(type()).name);
  if (lacks_link_) status.trouble = "No connection when realtime began";
  if (!open_ && !wire_) return status;
  status.state = OutputStatus::State::kConnected;
  if (wire_) {
    if (!wire_->IsConnected()) status.state = OutputStatus::State::kConnecting;
    status.receiver = wire_->link().receiver();
    status.waiting = wire_->waiting();
    status.interruptions = wire_->interruptions();
  }
  status.trouble = FindTrouble(now);
  return status;
}

std::string COutReal::FindTrouble(Time now) const {
  std::string trouble = wire_ ? wire_->DescribeTrouble(now) : std::string();
  if (trouble.empty()) trouble = DescribeTrouble();
  if (trouble.empty() && lacks_end_)
    trouble = "What still waited when output went off wasn't shown";
  return trouble;
}

void COutReal::LogTrouble(Time now) {
  const std::string trouble = FindTrouble(now);
  if (in_trouble_ == !trouble.empty()) return;
  in_trouble_ = !trouble.empty();
  WriteLog("Output to " + wire_->link().receiver() + ": " +
           (in_trouble_ ? trouble : "all is well again"));
}

const CDocHandle* COutReal::DocumentPosition() const {
  if (!document_position_ || !document_position_->paragraph()) return nullptr;
  const TranslationSink* translation = document_position_->GetDocument().translation();
  const CDocHandle* writing = translation ? translation->GetWritingPosition() : nullptr;
  return writing ? writing : &*document_position_;
}

}  // namespace quorvex
