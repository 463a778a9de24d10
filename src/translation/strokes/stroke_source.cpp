#include "translation/strokes/stroke_source.h"

#include <algorithm>
#include <span>
#include <string>
#include <utility>

#include "audio/files/recording_names.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "document/files/job_files.h"
#include "document/model/stroke_identity.h"
#include "settings/user_set.h"
#include "string_ids/notes.h"
#include "string_ids/translation.h"
#include "translation/session/closing_block.h"
#include "translation/session/later_names.h"
#include "translation/session/later_version.h"
#include "translation/session/live_mark.h"
#include "translation/session/recording_watch.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "writers/notes/gaps.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_file.h"
#include "writers/notes/waiting_strokes.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

/// What a transcript keeps of its notes when their first `count` strokes have been translated: the
/// number, and a sum that tells these strokes from others, since notes can be edited.
std::u16string DescribeTranslated(const CNoteDoc& notes, int count) {
  std::string keys;
  for (const TimedStroke& stroke : notes.ReadStrokes(0, count)) {
    keys += KeyBytes(stroke.stroke.keys);
  }
  return StdStringToWString(std::to_string(count) + ' ' + std::to_string(HashBytes(keys)));
}

/// Whether the job's own notes begin with those from which the transcript comes. Somebody may have
/// removed strokes since, and added others, or have brought a colleague's transcript.
bool BeginWithTranslated(const CEngDoc& document, const CNoteDoc& notes) {
  const int count = document.GetInfoInt(DocInfoKey::kNotesInText);
  return count <= notes.GetStrokeCount() &&
         document.GetInfoString(DocInfoKey::kNotesInText) == DescribeTranslated(notes, count);
}

/// How many of the job's own notes the transcript has; none when that isn't known.
int CountTranslated(const CEngDoc& document, const CNoteDoc& notes) {
  if (document.GetInfoString(DocInfoKey::kNotesInText).empty()) return 0;
  return BeginWithTranslated(document, notes) ? document.GetInfoInt(DocInfoKey::kNotesInText)
                                              : FindFirstWithoutText(document, notes, 0);
}

std::vector<TimedStroke> ReadStrokesOf(const CEngDoc& document) {
  std::vector<TimedStroke> strokes;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) strokes.push_back(unit.ToStroke());
  }
  return strokes;
}

/// Whether `others` begin with all strokes of `notes`, which get the flags of theirs.
bool AreContinuedBy(CNoteDoc& notes, const CNoteDoc& others) {
  TimedStroke own;
  TimedStroke other;
  for (int i = 0; notes.ReadStroke(i, own); ++i) {
    if (!others.ReadStroke(i, other)) return false;
    if (own == other) continue;
    own.stroke.flags = other.stroke.flags;
    if (own != other || !notes.WriteStroke(i, other)) return false;
  }
  return true;
}

void TellOfGapInCopy() {
  static constexpr char kText[] =
      "This is a copy of a job from the midst of realtime. What was written behind it is missing "
      "before the new words.\nIf the writer still holds that, read it from its memory.";
  WriteLog(kText);
  Post::Get().Send([] { Prompts::Get().ShowText(kText, Buttons::kOk); });
}

void PutDamagedNotesAside(const fs::path& path) {
  const fs::path aside = FindNameBeside(path, "damaged");
  std::error_code error;
  fs::rename(path, aside, error);
  if (error) return;
  const std::string text = "The steno notes " + PathText(path) +
                           " were damaged. New ones go on with the strokes of the transcript; the "
                           "damaged file is " +
                           PathText(aside.filename()) + " now.";
  Post::Get().Send([text] { Prompts::Get().ShowText(text, Buttons::kOk); });
}

/// A power cut may leave zeros where the file begins.
std::vector<TimedStroke> ReadBehindZeros(std::string_view file) {
  std::vector<TimedStroke> strokes;
  StrokeRecord record;
  const std::string zeros(record.size(), '\0');
  if (!file.starts_with(zeros)) return {};
  for (; file.size() >= record.size(); file.remove_prefix(record.size())) {
    if (file.starts_with(zeros)) continue;
    std::ranges::copy(file.substr(0, record.size()), record.begin());
    strokes.push_back(FromStrokeRecord(record));
  }
  return strokes;
}

}  // namespace

void TellOfWordsBehind(int strokes) {
  Post::Get().Send(
      [strokes] { ShowAlert(str::kReadInStandsBehind, Buttons::kOk, std::to_string(strokes)); });
}

void LeaveOutNotes(CEngDoc& document) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(GetNotesOfJob(document.GetPath()));
  if (!notes) return;
  // She may want it after all when the notes are translated anew.
  TakeOverRedactions(document, *notes, 0);
  document.SetInfoString(DocInfoKey::kNotesInText,
                         DescribeTranslated(*notes, notes->GetStrokeCount()));
  open.Close(notes);
}

std::unique_ptr<CWriter> OpenWriter(const TranslationRequest& request, SessionHost& host,
                                    bool resume) {
  return request.make_writer ? request.make_writer() : host.MakeWriter(GetUserSet(), resume);
}

OpenDocuments<CNoteDoc>::Lease OpenLiveNotes(const CEngDoc& document, const fs::path& path) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  std::string file;
  const bool is_damaged = !open.FindOpen(path) && ReadWholeFile(path, file) && !file.empty() &&
                          !StrokeFile::IsNotes(file);
  if (is_damaged) PutDamagedNotesAside(path);
  auto notes = open.Open(path);
  if (!notes) return nullptr;
  // The machine would send them again, or nobody has them any more.
  static_cast<void>(notes->AppendStrokes(FindLostNotes(document, *notes)));
  if (is_damaged) {
    const std::vector<TimedStroke> left = ReadBehindZeros(file);
    const std::span<const TimedStroke> rest(left);
    static_cast<void>(notes->AppendStrokes(rest.subspan(CountNoted(*notes, left))));
  }
  return notes;
}

std::optional<int> FindFirstAdded(const CEngDoc& document, const CNoteDoc& notes) {
  const bool is_known = !document.GetInfoString(DocInfoKey::kNotesInText).empty();
  const int first =
      is_known ? CountTranslated(document, notes) : FindFirstWithoutText(document, notes, 0);
  TimedStroke stroke;
  if (!notes.ReadStroke(first, stroke)) return {};
  const bool have_grown =
      is_known && notes.GetStrokeCount() > document.GetInfoInt(DocInfoKey::kNotesInText);
  const bool are_others =
      is_known && (stroke.stroke.flags & kBeginsSitting) && !BeginWithTranslated(document, notes);
  return have_grown || are_others || BeginsReadIn(stroke) ? std::optional(first) : std::nullopt;
}

StrokeSource::StrokeSource(CEngDoc& document, const TranslationRequest& request, SessionHost& host,
                           const RecordingWatch& recording)
    : document_(document), request_(request), host_(host), recording_(recording) {}

// The notes -------------------------------------------------------------------------------------

/// Opens the notes and holds them, so that nobody can close them meanwhile.
bool StrokeSource::OpenNotes() {
  const bool is_source = request_.mode != TranslationMode::kRealtime;
  if (is_source && !PathExists(request_.notes)) {
    Prompts::Get().ShowText(
        "Couldn't open notes.\nThere is no file " + PathText(request_.notes) + '.', Buttons::kOk);
    return false;
  }
  notes_ = is_source ? DocumentRegistry::Get().notes.Open(FindNotes())
                     : OpenLiveNotes(document_, FindNotes());
  if (notes_ == nullptr) return false;
  is_copy_ =
      !is_source && MachineBookmark::IsOfCopy(GetUserSet(), FindLivePlace(document_), *notes_);
  adds_to_text_ = HasText(document_) || document_.GetLastParagraph().GetUnitCount() > 0;
  if (is_source && !adds_to_text_ && !request_.is_for_copy && HasNotesOfJob()) FillGaps(*notes_);
  notes_->close_allowed = false;
  if (is_source) adds_to_text_ ? PassTranslated() : PassLeftOut(request_.left_out);
  const fs::path text = GetTranscriptOf(request_.notes);
  are_anothers_ = is_source && adds_to_text_ && !HasNotesOfJob() && PathExists(text);
  has_other_sound_ = are_anothers_ && FindPlayFile(text) != FindRecording(document_);
  ReadAirMarks();
  return true;
}

/// Strokes that were read in later may stand among others now, and nobody has read them along.
void StrokeSource::ReadAirMarks() {
  const auto& changes = request_.changes_of_air_mark;
  if (changes.empty()) return;
  const bool is_replayed = request_.mode == TranslationMode::kVirtualRealtime;
  AirMark mark = AirMark::kOffAir;
  for (int i = 0; const auto stroke = ReadNote(*notes_, i); ++i) {
    const bool is_read_in = stroke->stroke.flags & kReadIn;
    const auto change = changes.find(IdentifyStroke(ParagraphUnit(*stroke)));
    if (!is_read_in && change != changes.end()) mark = change->second;
    air_marks_.push_back(mark);
    if (is_replayed) off_the_record_.push_back(is_read_in || mark != AirMark::kOnAir);
  }
}

/// Where the notes go on: elsewhere when the disk of an interrupted session was full. A translation
/// for a copy has been given the right ones.
fs::path StrokeSource::FindNotes() const {
  const fs::path moved = FindMovedNotes(document_);
  const bool are_others = request_.mode != TranslationMode::kRealtime && !HasNotesOfJob();
  const bool are_given = are_others || request_.is_for_copy;
  if (are_given || moved.empty()) return request_.notes;
  if (PathExists(moved)) return moved;
  const std::string text = "The last strokes of this job were written to " + PathText(moved) +
                           ", which can't be found. New strokes go to " + PathText(request_.notes) +
                           ".";
  Post::Get().Send([text] { Prompts::Get().ShowText(text, Buttons::kOk); });
  return request_.notes;
}

void StrokeSource::CloseNotes() {
  if (notes_ == nullptr) return;
  notes_->close_allowed = true;
  notes_->on_moved = nullptr;
  // The notes stay open when the user doesn't want to give up strokes that could not be written,
  // and the program doesn't end then: see HasUnwrittenStrokes.
  DocumentRegistry::Get().notes.Close(notes_);
}

/// Copies notes that have left a full disk back to the file with the job's name, where everybody
/// looks for them. When there is still no room, says where they are; the job's next session goes on
/// there.
std::string StrokeSource::BringNotesHome() {
  if (notes_ == nullptr || notes_->path() == request_.notes) return {};
  bool is_whole = false;
  if (PathExists(request_.notes)) {
    OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
    if (auto own = open.Open(request_.notes)) {
      const std::optional<int> rest =
          AreContinuedBy(*own, *notes_) ? own->GetStrokeCount() : FindContinuation(*own, *notes_);
      is_whole =
          rest && own->AppendStrokes(notes_->ReadStrokes(*rest, notes_->GetStrokeCount() - *rest));
      if (is_whole) KeepContinuation(own->path(), {});
      open.Close(own);
    }
  }
  if (is_whole) return {};
  MarkAsLive(notes_->GetStrokeCount());
  return "\n\nThe steno notes are in " + PathText(notes_->path()) + ".";
}

/// Whether the strokes are in the job's own notes, where everybody looks for them, or will be there
/// as soon as the disk has room again.
bool StrokeSource::HasNotesOfJob() const {
  return IsSameFile(GetNotesOfJob(document_.GetPath()), request_.notes);
}

void StrokeSource::KeepTranslated(const CNoteDoc& notes, int count) const {
  document_.SetInfoString(DocInfoKey::kNotesInText, DescribeTranslated(notes, count));
}

void StrokeSource::KeepTranslated() const {
  const bool is_live = request_.mode == TranslationMode::kRealtime;
  const bool has_all = !document_.GetInfoString(DocInfoKey::kNotesInText).empty();
  if (!HasNotesOfJob() || (is_live && !has_all)) return;
  KeepTranslated(*notes_, is_live ? CountNotes() : next_note_);
}

/// Begins with the first stroke that the transcript lacks, if the job's own notes have grown since
/// they were translated, or the translation was stopped. Notes of which none is missing come once
/// more if the user wants that, but not after a crash or a log-out: only what these have cost.
/// Notes may be older than their transcript, which then tells itself what it has of them.
void StrokeSource::PassTranslated() {
  if (!HasNotesOfJob()) return PassRepeated();
  const bool is_unknown = document_.GetInfoString(DocInfoKey::kNotesInText).empty();
  const std::optional<int> added =
      request_.is_unasked ? FindFirstAdded(document_, *notes_) : std::nullopt;
  if (is_unknown && !added && !WasInterrupted(document_)) {
    return PassKnown(ReadStrokesOf(document_));
  }
  const int known = added.value_or(CountTranslated(document_, *notes_));
  if (known == 0) return;
  const bool has_all = known == notes_->GetStrokeCount() && !WasInterrupted(document_);
  const bool asks = has_all && !request_.is_unasked;
  if (asks && ShowAlert(str::kNotesAreInText, Buttons::kYesNoSafe) == Answer::kYes) return;
  next_note_ = known;
  MarkInNotes({known}, kBeginsSitting);
}

/// A machine's file may hold the whole day, of which the job has the morning.
void StrokeSource::PassRepeated() {
  const fs::path own = GetNotesOfJob(document_.GetPath());
  if (!PathExists(own)) return;
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(own);
  if (!notes) return;
  const std::vector<TimedStroke> known = notes->ReadStrokes(0, CountTranslated(document_, *notes));
  open.Close(notes);
  follows_read_in_ = !known.empty() && LacksPlace(known.back());
  PassKnown(known);
}

void StrokeSource::PassKnown(const std::vector<TimedStroke>& known) {
  PassLeftOut(AskWhatToLeaveOut(known, notes_->ReadStrokes(0, notes_->GetStrokeCount())));
}

void StrokeSource::PassLeftOut(std::vector<bool> left_out) {
  left_out_ = std::move(left_out);
  while (IsLeftOut(next_note_)) ++next_note_;
}

/// To be called when realtime begins: live strokes that go on behind untranslated ones don't make
/// these known.
void StrokeSource::CheckTranslated() {
  if (!HasNotesOfJob() || HasNewNotes(document_, *notes_)) return;
  const int count = notes_->GetStrokeCount();
  CountTranslated(document_, *notes_) == count
      ? KeepTranslated(*notes_, count)
      : document_.SetInfoString(DocInfoKey::kNotesInText, {});
}

/// Gives the job's own notes the strokes that were translated from others. Live strokes go on
/// there, and whoever translates the job again expects all of it. When the transcript is new but
/// has notes already, these are an earlier one's and stay as they are.
std::string StrokeSource::AddToNotesOfJob() {
  if (notes_ == nullptr) return {};
  if (HasNotesOfJob()) {
    KeepTranslated();
    return {};
  }
  const bool is_live = request_.mode == TranslationMode::kRealtime;
  std::vector<TimedStroke> strokes =
      LeaveOut(left_out_, notes_->ReadStrokes(0, is_live ? 0 : next_note_));
  for (TimedStroke& stroke : strokes) LeaveOtherSound(stroke);
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = strokes.empty() ? nullptr : open.Open(GetNotesOfJob(document_.GetPath()));
  if (!notes) return {};  // the user has been told why
  const int before = notes->GetStrokeCount();
  const bool has_all = CountTranslated(document_, *notes) == before;
  if (before > 0) strokes.front().stroke.flags |= kBeginsSitting | (are_anothers_ ? kBehindGap : 0);
  const bool are_anothers = before > 0 && !adds_to_text_;
  const Result result = are_anothers ? Result::Ok() : notes->AppendStrokes(strokes);
  if (has_all && !are_anothers) KeepTranslated(*notes, notes->GetStrokeCount());
  open.Close(notes);
  return result ? "" : "\n\nThe job's own notes lack these strokes. " + result.reason();
}

void StrokeSource::MarkAsLive(int first_note) const {
  if (request_.is_for_copy) return;
  const fs::path& notes = notes_->path();
  const bool has_all = !document_.GetInfoString(DocInfoKey::kNotesInText).empty();
  if (has_all) KeepTranslated(*notes_, first_note);
  const bool have_moved = notes != request_.notes;
  const bool are_others = !have_moved && !HasNotesOfJob();
  SetLiveMark(document_, first_note, begins_sitting_, have_moved || are_others ? notes : fs::path(),
              are_others);
}

bool StrokeSource::AreInterrupted() const {
  return request_.mode != TranslationMode::kRealtime && WasInterrupted(document_) &&
         HasNotesOfJob();
}

/// Leaves the transcript as if the next sitting had begun and broken off before its first stroke.
/// Who was off the record still is, but the recording runs again: too much sound does less harm.
void StrokeSource::AwaitReturn() {
  const int count = notes_->GetStrokeCount();
  begins_sitting_ = count > 0;
  document_.SetInfoString(DocInfoKey::kLiveRecordingIsPaused, {});
  MarkAsLive(count);
}

/// Marks strokes in the notes with what became of them (NoteMark). They have one mode, and whoever
/// has chosen that knows behind which gap.
void StrokeSource::MarkInNotes(const std::vector<int>& notes, std::uint8_t mark) const {
  if (request_.is_for_copy) return;
  for (const int note : notes) {
    TimedStroke stroke;
    if (!notes_->ReadStroke(note, stroke)) continue;
    const std::uint8_t before = stroke.stroke.flags;
    const bool has_mode = (mark & kChosenMode) && !IsKeptForJob(stroke);
    if (has_mode) stroke.stroke.flags &= ~kChosenMode;
    stroke.stroke.flags |= has_mode ? mark : mark & ~kChosenMode;
    if (stroke.stroke.flags != before) notes_->WriteStroke(note, stroke);
  }
}

// The writer ------------------------------------------------------------------------------------

CWriter* StrokeSource::UseWriter(std::unique_ptr<CWriter> writer) {
  writer_ = std::move(writer);
  if (writer_ != nullptr) writer_->SetTargetNotesName(PathText(request_.notes.stem()));
  return writer_.get();
}

void StrokeSource::RetireWriter(std::function<void(const TimedStroke&)> on_late_stroke) {
  if (on_late_stroke) {
    std::shared_ptr<void> leaving = leaving_.lock();
    if (!leaving) leaving_ = leaving = std::make_shared<char>();
    on_late_stroke = [leaving, note = std::move(on_late_stroke)](const TimedStroke& stroke) {
      note(stroke);
    };
  }
  quorvex::RetireWriter(std::move(writer_), std::move(on_late_stroke));
}

/// Whether strokes bear this computer's time, and not that of another station.
bool StrokeSource::HasOurClock() const {
  return document_.user().settings.translation.current_writer != kStrokeLinkWriter &&
         !(writer_ && writer_->host_link());
}

void StrokeSource::EndBookmark() {
  if (notes_ != nullptr) bookmark_.End(GetUserSet(), *notes_);
}

/// Notes strokes that come before the session runs, which translates them in their turn. Those that
/// may belong to another job wait in the writer, which knows them.
void StrokeSource::NoteEarlyStrokes() {
  while (const auto stroke = FetchStroke(false)) early_strokes_.push_back(*stroke);
}

bool StrokeSource::IsNextHeldBack() const {
  if (next_note_ < std::ssize(off_the_record_)) return off_the_record_[next_note_];
  if (catching_up_) {
    const std::optional<TimedStroke> next = GetNextNote();
    return next && (next->stroke.flags & kReadIn);
  }
  const bool is_writers_turn = writer_ != nullptr && early_strokes_.empty();
  return is_writers_turn && IsWriterHoldingBack();
}

bool StrokeSource::IsWriterHoldingBack() const {
  return writer_->IsNextOlder() || IsNextKeptOver(switched_at_);
}

bool StrokeSource::IsNextKeptOver(Moment moment) const {
  return writer_ != nullptr && writer_->IsNextKept().value_or(follows_kept_) && moment > heard_at_;
}

bool StrokeSource::IsNextKeptOverSwitching() const {
  return !catching_up_ && early_strokes_.empty() && IsNextKeptOver(switched_at_) &&
         !writer_->IsNextOlder();
}

bool StrokeSource::IsSwitchedUnheard() const {
  // Between two answers of a machine that is heard.
  constexpr std::chrono::seconds kLongestPause{2};
  const bool is_lost = writer_ != nullptr && writer_->state() == CWriter::State::kLost;
  return switched_at_ > heard_at_ + (is_lost ? std::chrono::seconds() : kLongestPause);
}

void StrokeSource::FollowTouch() {
  const std::optional<Moment> touch = writer_->FindLastTouch();
  if (!touch || *touch <= heard_at_) return;
  heard_at_ = *touch;
  follows_kept_ = false;
}

void StrokeSource::NoteLateStroke(const TimedStroke& stroke) {
  if (notes_ != nullptr) early_strokes_.push_back(NoteStroke(stroke));
}

std::optional<TimedStroke> StrokeSource::TakeEarlyStroke() {
  if (early_strokes_.empty()) return {};
  const TimedStroke stroke = early_strokes_.front();
  early_strokes_.pop_front();
  return stroke;
}

/// Takes the writer's next stroke, and notes it before anything else happens to it.
std::optional<TimedStroke> StrokeSource::FetchStroke(bool held_back) {
  if (writer_ == nullptr) return {};
  // The bookmark comes first, since a crash may follow the very first stroke. One that is queued
  // only meanwhile waits for the next call.
  const bool has_stroke = writer_->HasStroke();
  const bool is_practice = request_.make_writer != nullptr;
  const bool has_bookmark = notes_ != nullptr && !is_practice;
  if (has_bookmark && bookmark_.Follow(GetUserSet(), *writer_, *notes_)) {
    doubtful_strokes_ = 0;
    KeepLivePlace(document_, MachineBookmark::DescribePlace(GetUserSet(), *writer_));
  }
  if (!has_stroke) {
    FollowTouch();
    writer_->StopKeeping();
    return {};
  }
  if (IsWriterHoldingBack() != held_back) return {};
  const bool is_doubtful = writer_->IsNextDoubtful();
  if (!is_doubtful) doubtful_strokes_ = 0;
  const std::optional<int> repeated =
      has_bookmark ? bookmark_.FindRepeated(*writer_) : std::nullopt;
  // Whoever writes on over lunch may begin the next sitting in the midst of an answer.
  const std::optional<bool> follows =
      has_bookmark && begins_sitting_ ? bookmark_.FollowsLastSitting(*writer_) : std::nullopt;
  const std::optional<std::int64_t> before_noted = writer_->CountBeforeNoted();
  const std::optional<int> behind =
      before_noted && has_bookmark ? bookmark_.FindRepeated(*writer_, *before_noted) : std::nullopt;
  TimedStroke stroke;
  if (!writer_->GetStroke(stroke)) return {};
  if (has_bookmark) bookmark_.EndOthers(GetUserSet(), *writer_, *notes_);
  if (before_noted) {
    is_exchanged_ |= IsBehindGap(stroke);  // that gap is in front of live text
    return NoteFromBefore(stroke, *before_noted, behind == 0);
  }
  std::uint8_t marks = is_doubtful && ReachesBack(stroke.stroke.keys) ? kWroteNoText : 0;
  const bool may_lack_strokes = std::exchange(is_exchanged_, false) || IsBehindGap(stroke);
  const bool is_behind_gap = follows ? !*follows : may_lack_strokes;
  if (is_behind_gap && notes_ != nullptr && notes_->GetStrokeCount() > 0) marks |= kBehindGap;
  if (std::exchange(is_copy_, false) && (marks & kBehindGap)) TellOfGapInCopy();
  const bool was_kept = follows_kept_ = stroke.stroke.flags & kReadIn;
  stroke = NoteStroke(stroke, marks);
  const int note = notes_->GetStrokeCount() - 1;
  if (was_kept) last_kept_note_ = note;
  document_.Get<LaterNames>().AddStroke(stroke, note, was_kept);
  TimedStroke noted;
  const bool is_known = repeated && notes_->ReadStroke(*repeated, noted);
  // A machine may have begun a new file, whose strokes have the same numbers.
  if (is_known && noted.stroke.keys == stroke.stroke.keys) on_repeated(noted, stroke);
  return stroke;
}

/// Notes a stroke from before all that jobs have of the machine, in so many strokes. It's dated as
/// a stroke of its file would be, so that it stands in front once the notes are translated anew.
TimedStroke StrokeSource::NoteFromBefore(TimedStroke stroke, std::int64_t strokes,
                                         bool is_before_job) {
  constexpr std::int64_t kUsualStroke = 350;
  TimedStroke first;
  if (is_before_job && notes_->ReadStroke(0, first)) {
    const std::int64_t ms = std::min<std::int64_t>(strokes * kUsualStroke, kDayMs / 2 - 1);
    stroke.time =
        MsToTimeBytes(static_cast<int>((TimeBytesToMs(first.time) - ms + kDayMs) % kDayMs));
  }
  stroke.milliseconds = kNoSound;
  const bool is_first = !std::exchange(reads_from_before_, true);
  if (is_first && is_before_job) MarkInNotes({0}, kJoinsAtGap);
  if (is_first && notes_->GetStrokeCount() > 0) TellOfWordsBehind(static_cast<int>(strokes));
  return NoteStroke(stroke, is_first ? kReadIn | kBehindGap : kReadIn);
}

/// Whether a stroke that may be older than the session would delete words of the sitting before.
/// Somebody may have tried the machine in between: deleting those strokes again does no harm.
bool StrokeSource::ReachesBack(const StenoKeys& doubtful) {
  const std::string& delete_stroke = document_.user().settings.translation.delete_stroke;
  const bool deletes = doubtful == KeysAt(delete_stroke, 0);
  if (deletes && doubtful_strokes_ == 0) return notes_->GetStrokeCount() > 0;
  doubtful_strokes_ += deletes ? -1 : 1;
  return false;
}

TimedStroke StrokeSource::NoteStroke(TimedStroke stroke, std::uint8_t marks) {
  const StenoKeys pressed = stroke.stroke.keys;
  document_.user().ApplyStrokeSubstitution(stroke);
  stroke.stroke.flags = stroke.stroke.keys == pressed ? marks : marks | kRulesApplied;
  if (!(marks & kReadIn)) {
    if (std::exchange(begins_sitting_, false)) stroke.stroke.flags |= kBeginsSitting;
    recording_.StampStroke(stroke, HasOurClock());
  }
  notes_->AppendStroke(stroke);
  return stroke;
}

// Strokes that only the notes hold --------------------------------------------------------------

void StrokeSource::GoOnFrom(std::optional<int> missed) {
  next_note_ = missed.value_or(notes_->GetStrokeCount());
  begins_sitting_ = next_note_ > 0 && (!missed || BeginsSitting(document_, next_note_));
  // Strokes may have been read from the machine since a log-out.
  if (begins_sitting_ && CountUnread() > 0) {
    MarkInNotes({next_note_}, kBeginsSitting);
    begins_sitting_ = false;
  }
}

bool StrokeSource::GoBack(const std::vector<TimedStroke>& strokes) {
  const int first = next_note_ - static_cast<int>(std::ssize(strokes));
  for (int i = first; i < next_note_; ++i) {
    const TimedStroke& stroke = strokes[i - first];
    const std::optional<TimedStroke> note = ReadNote(*notes_, i);
    const bool is_same = note && note->stroke.keys == stroke.stroke.keys &&
                         note->milliseconds == stroke.milliseconds;
    if (!is_same) return false;
  }
  next_note_ = first;
  return true;
}

void StrokeSource::LeaveWithoutSound(std::int32_t begin) {
  for (int i = 0; std::optional<TimedStroke> note = ReadNote(*notes_, i); ++i) {
    if (note->milliseconds < begin) continue;
    note->milliseconds = kNoSound;
    notes_->WriteStroke(i, *note);
  }
}

ReplayControl* StrokeSource::replay() const {
  return request_.mode == TranslationMode::kVirtualRealtime ? host_.replay() : nullptr;
}

bool StrokeSource::IsAtEnd() const {
  return (replay() != nullptr && replay()->IsStopped()) || CountUnread() == 0;
}

bool StrokeSource::TakeTurn() { return replay() == nullptr || replay()->TakeTurn(); }

std::optional<TimedStroke> StrokeSource::GetNextNote() const {
  if (CountUnread() == 0) return {};
  std::optional<TimedStroke> note = ReadNote(*notes_, next_note_);
  if (note && IsLeftOut(next_note_ - 1)) note->stroke.flags |= kBeginsSitting;
  if (note) LeaveOtherSound(*note);
  return note;
}

bool StrokeSource::StandsApart(const TimedStroke& stroke, int note) const {
  const bool is_read_in = LacksPlace(stroke);
  if (note == 0) return is_read_in || are_anothers_ ? adds_to_text_ : follows_read_in_;
  if (IsBehindGap(stroke)) return true;
  if (IsKeptForJob(stroke)) return false;  // it goes on, also behind what was read in
  TimedStroke before;
  if (notes_ == nullptr || !notes_->ReadStroke(note - 1, before)) return false;
  const bool follows_read_in = LacksPlace(before);
  return is_read_in != follows_read_in || (is_read_in && (stroke.stroke.flags & kBeginsSitting));
}

int StrokeSource::CountUnread() const { return std::max(CountNotes() - next_note_, 0); }

/// How many of the notes the session has taken or is reading now. Strokes that came in early have
/// their turn later.
int StrokeSource::CountNotes() const {
  return notes_->GetStrokeCount() - static_cast<int>(early_strokes_.size());
}

/// The index in the notes of the stroke that realtime has taken last.
int StrokeSource::FindLastNote() const { return (catching_up_ ? next_note_ : CountNotes()) - 1; }

}  // namespace quorvex
