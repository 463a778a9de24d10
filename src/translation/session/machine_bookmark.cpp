#include "translation/session/machine_bookmark.h"

#include <algorithm>
#include <chrono>
#include <sstream>
#include <string_view>
#include <utility>
#include <vector>

#include <sys/stat.h>

#include "core/files/file_lock.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/eng_doc.h"
#include "document/files/job_files.h"
#include "document/model/stroke_identity.h"
#include "settings/user_set.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/live_mark.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/stroke_file.h"
#include "writers/writer.h"
#include "writers/writer_exchange.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

constexpr char kMachines[] = "Machines";
constexpr char kCalled[] = "Machines called";    ///< see `MachineCall`
constexpr char kPlaces[] = "Machine places";     ///< see `CWriter::places`
constexpr char kJobs[] = "Machine jobs";         ///< see `AddJob`
constexpr char kAwaited[] = "Machines awaited";  ///< see `MachineBookmark::KeepAwaited`
constexpr char kEarliest[] = "Machines begin";   ///< with which stroke this computer got the first
constexpr char kUsed[] = "Machines used";        ///< when a job has begun or ended with it
constexpr char kTried[] = "Machines tried";      ///< when somebody has practised
constexpr char kAll[] = "All";                   ///< names of the machines that have a mark
constexpr std::string_view kEnded = "ended ";
constexpr std::string_view kPractised = "practised ";  ///< somebody has, behind an interrupted job

/// Which strokes of a machine are in which notes. Stroke 0 of the notes is the machine's stroke
/// `machine`, which is negative when the notes held strokes of other writers before.
struct Bookmark {
  std::int64_t machine = 0;
  int first = 0;  ///< of the notes' strokes for which that holds; others may come before
  std::filesystem::path notes;
  bool has_ended = false;  ///< in order
  bool has_practice = false;
  int count = 0;  ///< strokes in the notes at that end
};

/// A bookmark as a transcript takes it along.
struct PlaceOfCopy {
  int type = 0;           ///< of the machine
  std::int64_t time = 0;  ///< when the bookmark was set
  ino_t notes = 0;        ///< the file's number, which a copy doesn't have
  std::int64_t machine = 0;
  int first = 0;
  std::int64_t begins = 0;
};

std::optional<PlaceOfCopy> ReadPlaceOfCopy(const std::string& text) {
  std::istringstream numbers(text);
  PlaceOfCopy place;
  char slash = 0;
  numbers >> place.type >> slash >> place.time >> slash >> place.notes >> slash >> place.machine >>
      slash >> place.first >> slash >> place.begins;
  return numbers ? std::optional(place) : std::nullopt;
}

/// By which a file is known under another name; 0 when it isn't there.
ino_t GetFileNumber(const std::filesystem::path& file) {
  struct stat status {};
  return stat(file.c_str(), &status) == 0 ? status.st_ino : 0;
}

std::optional<Bookmark> ReadBookmark(const CUserSet& user, const std::string& writer) {
  std::string value = user.profile.ReadText(kMachines, writer);
  Bookmark mark;
  mark.has_ended = value.starts_with(kEnded);
  mark.has_practice = value.starts_with(kPractised);
  if (mark.has_ended || mark.has_practice) value.erase(0, value.find(' ') + 1);
  std::istringstream text(value);
  std::string notes;
  text >> mark.machine;
  if (mark.has_ended) text >> mark.count;
  // Marks of earlier versions lack these numbers, and that of the file is only needed behind a
  // crash: then its name comes at once.
  if ((text >> std::ws).peek() != '/') text >> mark.first;
  ino_t number = 0;
  if ((text >> std::ws).peek() != '/') text >> number;
  if (!std::getline(text >> std::ws, notes)) return std::nullopt;
  mark.notes = notes;
  if (number == 0 || PathExists(mark.notes)) return mark;
  // The user may have given the job another name since the crash.
  for (const auto& file : FindFiles(mark.notes.parent_path(), "*.not")) {
    if (GetFileNumber(file) == number) mark.notes = file;
  }
  return mark;
}

std::vector<std::string> ListMachines(const CUserSet& user) {
  return SplitString(user.profile.ReadText(kMachines, kAll), ';');
}

/// A failure does little harm: the user is asked, or told of a gap.
void KeepNumber(CUserSet& user, const char* key, const std::string& writer, std::int64_t number) {
  static_cast<void>(user.profile.WriteText(key, writer, std::to_string(number)));
}

std::int64_t ReadNumber(const CUserSet& user, const char* key, const std::string& writer) {
  std::int64_t number = 0;
  std::istringstream(user.profile.ReadText(key, writer)) >> number;
  return number;
}

Result WriteBookmark(CUserSet& user, const std::string& writer, const std::string& mark) {
  KeepNumber(user, kUsed, writer, GetUnixTime());
  const std::vector<std::string> all = ListMachines(user);
  if (std::ranges::find(all, writer) == all.end()) {
    const std::string names = user.profile.ReadText(kMachines, kAll);
    const Result result =
        user.profile.WriteText(kMachines, kAll, names.empty() ? writer : names + ';' + writer);
    if (!result) return result;
  }
  return user.profile.WriteText(kMachines, writer, mark);
}

/// A job keeps its first stroke wherever its files go.
std::string NameOfJob(const CNoteDoc& notes) {
  TimedStroke first;
  const bool has_any = notes.ReadStroke(0, first);
  const std::string name = has_any ? IdentifyStroke(ParagraphUnit(first)) : notes.path().native();
  return ' ' + std::to_string(HashBytes(name)) + ';';
}

/// Keeps that all of the machine's strokes since this job's last one are in jobs, too.
void AddJob(CUserSet& user, const std::string& writer, const CNoteDoc& notes) {
  constexpr std::size_t kLongest = 500;
  std::string jobs = user.profile.ReadText(kJobs, writer);
  const std::string job = NameOfJob(notes);
  if (jobs.find(job) != jobs.npos) return;
  if (jobs.size() > kLongest) jobs.erase(0, jobs.find(';') + 1);
  static_cast<void>(user.profile.WriteText(kJobs, writer, jobs + job));
}

/// Marks that the job of these notes has ended in order, and with how many strokes.
void EndMark(CUserSet& user, const std::string& writer, const CNoteDoc& notes) {
  const std::optional<Bookmark> mark = ReadBookmark(user, writer);
  if (!mark || mark->has_ended || mark->notes != notes.path()) return;
  // A failure does little harm: the next job takes some strokes too many.
  std::string ended(kEnded);
  for (const std::int64_t number :
       {mark->machine, std::int64_t{notes.GetStrokeCount()}, std::int64_t{mark->first}}) {
    ended += std::to_string(number) + ' ';
  }
  static_cast<void>(user.profile.WriteText(kMachines, writer, ended + notes.path().native()));
  KeepNumber(user, kUsed, writer, GetUnixTime());
  AddJob(user, writer, notes);
}

/// A failure does little harm: some strokes may come twice when another machine is back.
void KeepPlaces(CUserSet& user, const std::string& writer, const std::vector<WriterPlace>& places,
                const char* key = kPlaces) {
  std::string text;
  for (const WriterPlace& place : places) {
    if (!text.empty()) text += ';';
    text += std::to_string(place.next_stroke) + '/' + std::to_string(place.older_end) + '/' +
            std::to_string(place.is_of_job) + '/' + std::to_string(place.has_practice) + ' ';
    for (const StenoKeys& keys : place.last_strokes) {
      for (const std::uint8_t byte : keys.bytes) text += ByteToHex(byte);
    }
  }
  if (text == user.profile.ReadText(key, writer)) return;
  static_cast<void>(user.profile.WriteText(key, writer, text));
}

std::vector<WriterPlace> ReadPlaces(const CUserSet& user, const std::string& writer,
                                    const char* key = kPlaces) {
  std::vector<WriterPlace> places;
  for (const std::string& text : SplitString(user.profile.ReadText(key, writer), ';')) {
    if (text.empty()) continue;
    std::istringstream fields(text);
    WriterPlace place;
    std::string bytes;
    fields >> place.next_stroke;
    // Places of earlier versions lack these.
    if (fields.peek() == '/') fields.ignore() >> place.older_end;
    if (fields.peek() == '/') fields.ignore() >> place.is_of_job;
    if (fields.peek() == '/') fields.ignore() >> place.has_practice;
    fields >> bytes;
    constexpr std::size_t kDigits = 2 * sizeof(StenoKeys::bytes);
    for (std::size_t at = 0; at + kDigits <= bytes.size(); at += kDigits) {
      StenoKeys& keys = place.last_strokes.emplace_back();
      for (std::size_t i = 0; i < keys.bytes.size(); ++i) {
        keys.bytes[i] = HexPairToByte(std::string_view(bytes).substr(at + 2 * i));
      }
    }
    places.push_back(std::move(place));
  }
  return places;
}

/// How many strokes the notes held when this machine's part of them ended. Another machine may have
/// written behind it since.
int CountStrokes(const Bookmark& mark, int in_notes) {
  return mark.has_ended ? std::min(mark.count, in_notes) : in_notes;
}

/// How the last job has ended that a machine was to write for, and what the one that begins now is
/// to it. A new one takes the place of another that has had no stroke yet.
enum class LastJob { kEnded, kBrokenOff, kPractisedSince, kCalledOff };
enum class ThisJob { kSame, kTakesItsPlace, kOther };

/// Whose the strokes are that the machine has kept behind the last job.
enum class KeptFor { kNobody, kThisJob, kLastJob };

/// Each stroke belongs to the one job that it was written for. Behind practice or a command that
/// was called off nobody can know which that is, so the user is asked about more than a few.
KeptFor FindOwner(LastJob last, ThisJob job) {
  using enum KeptFor;
  constexpr KeptFor kOwners[][3] = {
      // the same, a new one in its place, another
      {kNobody, kNobody, kNobody},     // ended in order
      {kThisJob, kThisJob, kLastJob},  // broken off
      {kThisJob, kLastJob, kLastJob},  // broken off, and somebody has practised since
      {kThisJob, kThisJob, kThisJob},  // called off before its first stroke
  };
  return kOwners[static_cast<int>(last)][static_cast<int>(job)];
}

/// A job for which the machine was asked for its first stroke, and still owes the answer.
struct MachineCall {
  std::int64_t time = 0;
  bool is_of_new_job = false;
  LastJob last = LastJob::kBrokenOff;  ///< what became of it since
  bool is_interrupted = false;         ///< it was to go on after a crash
  std::int64_t called_off = kNone;     ///< see `WriterPlace::called_off`, of such a job
  bool leaves_them = false;            ///< to whoever begins next: it hasn't begun again since
  std::filesystem::path notes = {};    ///< none when there is no such job

  static constexpr std::int64_t kNone = -1;
};

MachineCall ReadCall(const CUserSet& user, const std::string& writer) {
  std::istringstream text(user.profile.ReadText(kCalled, writer));
  MachineCall call;
  text >> call.time;
  // Calls of earlier versions lack the rest: the file's name comes at once.
  if (int last = 0; (text >> std::ws).peek() != '/' && text >> call.is_of_new_job >> last) {
    call.last = static_cast<LastJob>(std::clamp(last, 0, static_cast<int>(LastJob::kCalledOff)));
    if ((text >> std::ws).peek() != '/') text >> call.is_interrupted >> call.called_off;
    if ((text >> std::ws).peek() != '/') text >> call.leaves_them;
  }
  std::string notes;
  std::getline(text >> std::ws, notes);
  call.notes = notes;
  return call;
}

void WriteCall(CUserSet& user, const std::string& writer, const MachineCall& call) {
  const Result result = user.profile.WriteText(
      kCalled, writer,
      std::to_string(call.time) + ' ' + std::to_string(call.is_of_new_job) + ' ' +
          std::to_string(static_cast<int>(call.last)) + ' ' + std::to_string(call.is_interrupted) +
          ' ' + std::to_string(call.called_off) + ' ' + std::to_string(call.leaves_them) + ' ' +
          call.notes.native());
  if (!result) WriteLog("The call of the writer could not be kept: " + result.reason());
}

/// Says what became of the job to which the machine owes an answer.
void MarkCall(CUserSet& user, const std::string& writer, LastJob last) {
  MachineCall call = ReadCall(user, writer);
  if (call.notes.empty()) return;
  call.last = last;
  WriteCall(user, writer, call);
}

/// The index of the first stroke that is compared to recognise the place behind `count` strokes.
int FindRemembered(const Bookmark& mark, int count) {
  return std::min(std::max(count - kStrokesRemembered, mark.first), count);
}

WriterPlace PlaceBehind(const Bookmark& mark, int count) {
  return {.next_stroke = mark.machine + count};
}

WriterPlace FindPlaceBehind(const Bookmark& mark, const CNoteDoc& notes, int count) {
  WriterPlace place = PlaceBehind(mark, count);
  const int first = FindRemembered(mark, count);
  for (const TimedStroke& stroke : notes.ReadStrokes(first, count - first)) {
    place.last_strokes.push_back(stroke.stroke.keys);
  }
  return place;
}

WriterPlace FindEnd(const Bookmark& mark, const CNoteDoc& notes) {
  return FindPlaceBehind(mark, notes, CountStrokes(mark, notes.GetStrokeCount()));
}

/// Strokes of another machine may have been read into the notes since this one was heard. It goes
/// on before them: where one of the last sittings begins.
void AddEndsOfSittings(WriterPlace& place, const Bookmark& mark, const CNoteDoc& notes) {
  constexpr std::size_t kMost = 4;
  std::vector<WriterPlace> ends;
  for (int i = notes.GetStrokeCount() - 1; i > mark.first && ends.size() < kMost; --i) {
    TimedStroke stroke;
    const bool begins = notes.ReadStroke(i, stroke) && (stroke.stroke.flags & kBeginsSitting);
    if (begins) ends.push_back(FindPlaceBehind(mark, notes, i));
  }
  place.others.insert(place.others.end(), ends.rbegin(), ends.rend());
}

/// Where the notes of another job end, whether that is closed or open in a window.
WriterPlace FindEndOfOther(const Bookmark& mark) {
  if (const auto open = DocumentRegistry::Get().notes.FindOpen(mark.notes)) {
    return FindEnd(mark, *open);
  }
  StrokeFile file;
  bool is_notes = false;
  if (!PathExists(mark.notes) || !file.Open(mark.notes, is_notes)) return {};
  const int count = CountStrokes(mark, file.Count());
  WriterPlace place = PlaceBehind(mark, count);
  StrokeRecord record;
  for (int i = FindRemembered(mark, count); i < count && file.Read(i, record); ++i) {
    place.last_strokes.push_back(FromStrokeRecord(record).stroke.keys);
  }
  return place;
}

/// Gives back to an interrupted job's notes what only its transcript has, or the next job would get
/// it from the machine. Opening them also takes in what waits beside them.
void CompleteNotes(const std::filesystem::path& path) {
  if (!PathExists(path) || FileLock::TryLock(path).IsBusy()) return;
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(path);
  if (!notes) return;
  const auto transcript = ReadQuietly(GetTranscriptOf(path));
  if (transcript) static_cast<void>(notes->AppendStrokes(FindLostNotes(*transcript, *notes)));
  open.Close(notes);
}

/// The few strokes of a job that has just begun don't tell which machine that was. Those before
/// them in the machine do.
void AddStrokesBefore(WriterPlace& place, const WriterPlace& beginning) {
  std::vector<StenoKeys>& strokes = place.last_strokes;
  const std::vector<StenoKeys>& before = beginning.last_strokes;
  const std::ptrdiff_t in_both = std::ssize(strokes) - (place.next_stroke - beginning.next_stroke);
  if (in_both < 0 || in_both > std::min(std::ssize(strokes), std::ssize(before))) return;
  strokes.erase(strokes.begin(), strokes.begin() + in_both);
  strokes.insert(strokes.begin(), before.begin(), before.end());
  const std::ptrdiff_t too_many = std::ssize(strokes) - kStrokesRemembered;
  if (too_many > 0) strokes.erase(strokes.begin(), strokes.begin() + too_many);
}

/// The session for which a machine is wanted.
struct Caller {
  const CNoteDoc& notes;
  bool is_interrupted;
  bool has_begun;    ///< and has been without a writer
  bool is_new;       ///< the job: nothing has been written for it yet
  bool calls_again;  ///< the machine still owes it an answer
  bool calls_soon;   ///< behind another job to which it does
};

struct LastUse {
  LastJob last = LastJob::kEnded;
  ThisJob job = ThisJob::kOther;
  std::filesystem::path notes = {};
  WriterPlace place = {};
  bool is_known = true;  ///< where that job ended in the machine
};

/// Whether a job that was to go on after a crash has strokes of this machine. Then its own mark
/// says whose the next ones are, whatever became of that command.
bool HasMark(const CUserSet& user, const std::string& writer, const MachineCall& call) {
  const std::optional<Bookmark> mark = ReadBookmark(user, writer);
  return call.is_interrupted && mark && !mark->has_ended && mark->notes == call.notes;
}

/// The stroke from which the machine's strokes were wanted when the program died, or the user
/// called that off, before the first of them had come.
std::optional<LastUse> FindAwaited(const CUserSet& user, const std::string& writer,
                                   const MachineCall& call, const Caller& caller) {
  const std::vector<WriterPlace> awaited = ReadPlaces(user, writer, kAwaited);
  if (awaited.empty() || call.notes.empty() || HasMark(user, writer, call)) return std::nullopt;
  const bool counts_for_long =
      call.last != LastJob::kCalledOff && !caller.has_begun && call.notes != caller.notes.path();
  if (!caller.calls_again && !caller.calls_soon && !counts_for_long) return std::nullopt;
  LastUse use{.last = call.last, .notes = call.notes, .place = awaited.back()};
  use.place.others = ReadPlaces(user, writer);
  if (caller.calls_again) {
    use.job = ThisJob::kSame;
  } else if (caller.is_new && caller.calls_soon) {
    use.job = ThisJob::kTakesItsPlace;
  }
  return use;
}

/// Where the last notes end that have strokes of this machine.
LastUse FindMarked(const CUserSet& user, const std::string& writer, const Caller& caller) {
  const std::optional<Bookmark> mark = ReadBookmark(user, writer);
  LastUse use;
  WriterPlace& place = use.place;
  bool is_same_job = false;
  if (mark) {
    // The job may have gone to another folder since the crash. The machine's strokes show whether
    // it's so.
    const bool is_renamed = !mark->has_ended && !PathExists(mark->notes) && caller.is_interrupted;
    is_same_job = is_renamed || mark->notes == caller.notes.path();
    if (!mark->has_ended && !is_same_job) CompleteNotes(mark->notes);
    place = is_same_job ? FindEnd(*mark, caller.notes) : FindEndOfOther(*mark);
    // The notes may have got another name since, or been begun anew: then the mark's own count
    // holds.
    if (mark->has_ended && place.next_stroke < mark->machine + mark->count) {
      place = PlaceBehind(*mark, mark->count);
    }
    use.notes = mark->notes;
  }
  place.is_noted = is_same_job ? caller.notes.GetStrokeCount() > 0 : !place.last_strokes.empty();
  place.noted_from = ReadNumber(user, kEarliest, writer);
  place.others = ReadPlaces(user, writer);
  if (!place.others.empty()) {
    AddStrokesBefore(place, place.others.back());
    place.older_end = place.others.back().older_end;
    place.others.pop_back();
  }
  if (mark && !mark->has_ended) {
    if (is_same_job) AddEndsOfSittings(place, *mark, caller.notes);
    place.is_behind_gap = is_same_job && mark->first >= caller.notes.GetStrokeCount();
    use.last = mark->has_practice ? LastJob::kPractisedSince : LastJob::kBrokenOff;
    if (is_same_job) use.job = ThisJob::kSame;
  }
  use.is_known = mark && (mark->has_ended || !place.last_strokes.empty());
  return use;
}

}  // namespace

void MachineBookmark::HandOver(CUserSet& user, bool is_interrupted, const CNoteDoc& notes,
                               std::optional<std::chrono::seconds> waited_so_far) {
  constexpr std::int64_t kSoon = 3600;  // seconds
  const std::string writer = ReadWriterOptions(user, WriterMode::kRealtime).name;
  const std::int64_t now = GetUnixTime();
  const MachineCall call = ReadCall(user, writer);
  const bool was_called = call.notes == notes.path();
  const bool goes_on = notes.GetStrokeCount() > 0;
  const bool has_begun = waited_so_far.has_value();
  const bool is_soon = !has_begun && !call.notes.empty() && now - call.time < kSoon;
  const bool has_mark = HasMark(user, writer, call);
  const Caller caller{
      .notes = notes,
      .is_interrupted = is_interrupted,
      .has_begun = has_begun,
      .is_new = !goes_on && (was_called ? call.is_of_new_job : has_begun || !is_interrupted),
      .calls_again = was_called && (is_interrupted || is_soon),
      .calls_soon = !was_called && is_soon && !has_mark};
  const std::optional<LastUse> awaited = FindAwaited(user, writer, call, caller);
  LastUse use = awaited ? *awaited : FindMarked(user, writer, caller);

  // How long the machine has owed an answer: the program was killed before it came, or the session
  // has waited for another connection. Even after the clock was set back it's a second, since 0
  // says that nobody has called before.
  std::chrono::seconds waited = waited_so_far.value_or(std::chrono::seconds());
  const bool takes_its_place = caller.is_new && caller.calls_soon &&
                               FindOwner(call.last, ThisJob::kTakesItsPlace) == KeptFor::kThisJob;
  if (caller.calls_again || takes_its_place) {
    waited = std::chrono::seconds(std::max<std::int64_t>(now - call.time, 1));
  } else if (caller.calls_soon && !awaited && use.last == LastJob::kEnded) {
    // Strokes of before that call may stand in front of those behind it.
    use.last = LastJob::kPractisedSince;
    use.notes = call.notes;
  }
  const bool gets_called_off = was_called || (is_soon && call.leaves_them);
  const std::int64_t called_off = gets_called_off ? call.called_off : MachineCall::kNone;
  WriteCall(user, writer,
            {.time = now - waited.count(),
             .is_of_new_job = caller.is_new,
             .is_interrupted = is_interrupted,
             .called_off = was_called ? called_off : MachineCall::kNone,
             .notes = notes.path()});
  if (!awaited) KeepPlaces(user, writer, {}, kAwaited);

  WriterPlace& place = use.place;
  const KeptFor owner = FindOwner(use.last, use.job);
  place.is_of_job = owner == KeptFor::kThisJob;
  place.has_practice = use.last == LastJob::kPractisedSince;
  if (use.last == LastJob::kCalledOff || use.job == ThisJob::kTakesItsPlace) {
    place.called_off = place.next_stroke;
  } else if (called_off != MachineCall::kNone) {
    place.called_off = called_off;  // perhaps in another file than the place
  }
  if (owner == KeptFor::kLastJob && PathExists(use.notes)) place.owner = use.notes;
  place.goes_on = goes_on;
  TimedStroke last;
  if (place.is_of_job && is_interrupted && notes.ReadStroke(notes.GetStrokeCount() - 1, last)) {
    place.interrupted_at = last.time;
  }
  const bool is_known = use.is_known || place.is_of_job;
  // A minute without a connection would bring a minute's worth of unknown old strokes.
  if (has_begun && !is_known) return;
  if (!is_known) place.next_stroke = 0;
  if (!place.is_of_job) place.waited = waited;
  if (place.next_stroke >= 0 && (is_known || waited.count() > 0)) GivePlace(writer, place);
}

std::string MachineBookmark::DescribePlace(const CUserSet& user, const CWriter& writer) {
  const std::optional<Bookmark> mark = ReadBookmark(user, writer.options().name);
  if (!mark) return {};
  return std::to_string(writer.options().type) + '/' + std::to_string(GetUnixTime()) + '/' +
         std::to_string(GetFileNumber(mark->notes)) + '/' + std::to_string(mark->machine) + '/' +
         std::to_string(mark->first) + '/' +
         std::to_string(ReadNumber(user, kEarliest, writer.options().name));
}

bool MachineBookmark::IsOfCopy(CUserSet& user, const std::string& place, const CNoteDoc& notes) {
  const std::optional<PlaceOfCopy> known = ReadPlaceOfCopy(place);
  if (!known || notes.GetStrokeCount() == 0) return false;
  const WriterOptions writer = ReadWriterOptions(user, WriterMode::kRealtime);
  const std::optional<Bookmark> mark = ReadBookmark(user, writer.name);
  if (!mark && known->type == writer.type) return true;
  if (!mark || mark->notes != notes.path()) return known->notes != GetFileNumber(notes.path());
  // An earlier state may have been brought back into the same file.
  return mark->has_ended || mark->machine != known->machine || mark->first != known->first;
}

bool MachineBookmark::TakeOver(CUserSet& user, const std::string& place, const CNoteDoc& notes) {
  if (!IsOfCopy(user, place, notes)) return true;
  const PlaceOfCopy known = *ReadPlaceOfCopy(place);
  const WriterOptions writer = ReadWriterOptions(user, WriterMode::kRealtime);
  const std::optional<Bookmark> mark = ReadBookmark(user, writer.name);
  const bool is_for_job = mark && !mark->has_ended && mark->notes == notes.path();
  if (known.type != writer.type) return is_for_job;
  // Otherwise another job's strokes may follow, or what was written when this one had ended.
  const bool is_last = ReadNumber(user, kUsed, writer.name) <= known.time;
  if (!is_last && !is_for_job) return false;
  const bool has_practice = !is_last || ReadNumber(user, kTried, writer.name) > known.time;
  KeepPlaces(user, writer.name, {});
  KeepNumber(user, kEarliest, writer.name, known.begins);
  return static_cast<bool>(
      WriteBookmark(user, writer.name,
                    std::string(has_practice ? kPractised : "") + std::to_string(known.machine) +
                        ' ' + std::to_string(known.first) + ' ' +
                        std::to_string(GetFileNumber(notes.path())) + ' ' + notes.path().native()));
}

bool MachineBookmark::Follow(CUserSet& user, const CWriter& writer, const CNoteDoc& notes) {
  const std::string& name = writer.options().name;
  if (std::exchange(followed_, name) != name) is_sole_ = false;
  const std::optional<std::int64_t> next = writer.next_stroke();
  if (!next) {
    KeepAwaited(user, writer);
    return false;
  }
  const int count = notes.GetStrokeCount();
  const std::int64_t machine = *next - count;
  const std::string& path = notes.path().native();
  std::string mark = std::to_string(machine) + ' ' + path;
  if (mark == written_) return false;
  written_ = std::move(mark);
  writer_ = name;
  const std::optional<Bookmark> before = ReadBookmark(user, name);
  const bool goes_on = before && before->machine == machine && before->notes == notes.path();
  const int first = goes_on ? before->first : count;
  const bool is_same_job = before && before->notes == notes.path();
  machine_ = is_same_job ? before->machine : 0;
  first_noted_ = is_same_job ? before->first : 0;
  end_noted_ = is_same_job && !goes_on ? CountStrokes(*before, count) : 0;
  // Whatever a machine has kept behind a job that was broken off is given to that one.
  const bool was_broken_off = before && !before->has_ended && !before->has_practice && !is_same_job;
  const bool follows_job =
      was_broken_off || (before && before->has_ended && *next == before->machine + before->count);
  const bool has_job =
      user.profile.ReadText(kJobs, name).find(NameOfJob(notes)) != std::string::npos;
  follows_ =
      is_same_job ? follows_job || (!before->has_ended && first < count) : follows_job && has_job;
  if (!follows_job && !goes_on) static_cast<void>(user.profile.WriteText(kJobs, name, ""));
  // Otherwise the strokes before it are jobs', too, or were passed over.
  const bool is_earliest =
      !before || *next < before->machine + (before->has_ended ? before->count : before->first);
  if (is_earliest) KeepNumber(user, kEarliest, name, *next);
  KeepPlaces(user, name, writer.places());
  const Result result = WriteBookmark(user, writer_,
                                      std::to_string(machine) + ' ' + std::to_string(first) + ' ' +
                                          std::to_string(GetFileNumber(notes.path())) + ' ' + path);
  ForgetAwaited(user, name);
  if (!result) WriteLog("The place in the writer could not be kept: " + result.reason());
  return true;
}

void MachineBookmark::KeepAwaited(CUserSet& user, const CWriter& writer) {
  const std::vector<WriterPlace> places = writer.places();
  WriterPlace awaited = places.empty() ? WriterPlace() : places.back();
  // What a machine holds at first may only be known once it has sent a stroke.
  const std::int64_t next = writer.next_stroke().value_or(awaited.next_stroke);
  if (next != awaited.next_stroke) awaited = {.next_stroke = next};
  // From number 0 on, or nobody knows from where.
  if (next == 0 && !writer.next_stroke()) return;
  KeepPlaces(user, writer.options().name, {awaited}, kAwaited);
}

void MachineBookmark::LeaveAwaited(CUserSet& user, const CWriter& writer) {
  const std::string& name = writer.options().name;
  MachineCall call = ReadCall(user, name);
  const std::optional<std::int64_t> first = writer.FindFirstSinceLook();
  if (call.is_interrupted && first) {
    // It waits as before. What was written since the first command may be private.
    if (call.called_off == MachineCall::kNone) call.called_off = *first;
    call.leaves_them = true;
    return WriteCall(user, name, call);
  }
  const bool has_nothing = writer.next_stroke() && !writer.HasStroke();
  if (has_nothing || ReadPlaces(user, name, kAwaited).empty()) return ForgetAwaited(user, name);
  MarkCall(user, name, LastJob::kCalledOff);
}

void MachineBookmark::ForgetAwaited(CUserSet& user, const std::string& writer) {
  KeepPlaces(user, writer, {}, kAwaited);
  // Without that, the next session only takes some too many.
  if (!ReadCall(user, writer).notes.empty()) {
    static_cast<void>(user.profile.WriteText(kCalled, writer, ""));
  }
}

std::optional<bool> MachineBookmark::FollowsLastSitting(const CWriter& writer) const {
  return writer.next_stroke() ? std::optional(follows_) : std::nullopt;
}

std::optional<int> MachineBookmark::FindRepeated(const CWriter& writer, std::int64_t ahead) const {
  const std::optional<std::int64_t> next = writer.next_stroke();
  const std::int64_t note = next.value_or(0) + ahead - machine_;
  if (!next || note < first_noted_ || note >= end_noted_) return {};
  return static_cast<int>(note);
}

void MachineBookmark::EndOthers(CUserSet& user, const CWriter& writer, const CNoteDoc& notes) {
  has_strokes_ = true;
  if (std::exchange(is_sole_, true)) return;
  const std::string& name = writer.options().name;
  for (const std::string& other : ListMachines(user)) {
    if (other == name) continue;
    EndMark(user, other, notes);
    // Nor does it still owe an answer.
    if (ReadCall(user, other).notes == notes.path()) ForgetAwaited(user, other);
  }
  if (writer_ != name) written_.clear();
}

void MachineBookmark::End(CUserSet& user, const CNoteDoc& notes) {
  for (const std::string& writer : ListMachines(user)) {
    if (has_strokes_ || writer == writer_) EndMark(user, writer, notes);
  }
  if (!followed_.empty()) ForgetAwaited(user, followed_);
  written_.clear();
}

std::unique_ptr<CWriter> CreatePracticeWriter(CUserSet& user) {
  ApplyPortSettings(user);
  WriterOptions options = ReadWriterOptions(user, WriterMode::kRealtime);
  options.ask_where_to_start = false;  // strokes from before the practice aren't wanted
  options.is_practice = true;
  MarkCall(user, options.name, LastJob::kPractisedSince);
  KeepNumber(user, kTried, options.name, GetUnixTime());
  const std::string mark = user.profile.ReadText(kMachines, options.name);
  if (!mark.empty() && !mark.starts_with(kEnded) && !mark.starts_with(kPractised)) {
    static_cast<void>(
        user.profile.WriteText(kMachines, options.name, std::string(kPractised) + mark));
  }
  return CreateWriter(options);
}

}  // namespace quorvex
