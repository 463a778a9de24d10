#include "jobs/start/inheritance.h"

#include <algorithm>
#include <functional>
#include <set>
#include <string>
#include <utility>

#include "audio/files/recording_names.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "dictionary/entry_actions.h"
#include "document/document_registry.h"
#include "document/files/backup_copies.h"
#include "document/files/job_files.h"
#include "document/files/notes_owner.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving.h"
#include "document/job/day_on_air.h"
#include "document/model/speakers.h"
#include "document/model/stroke_identity.h"
#include "document/notes/identified_notes.h"
#include "document/notes/notes_blocks.h"
#include "editor/speakers/renaming.h"
#include "jobs/start/dictionary_speakers.h"
#include "jobs/start/translation_choice.h"
#include "settings/user_set.h"
#include "string_ids/translation.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/globals/colleagues_entries.h"
#include "translation/globals/written_words.h"
#include "translation/session/begun_before.h"
#include "translation/session/earlier_entries.h"
#include "translation/session/later_version.h"
#include "writers/notes/gaps.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_places.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

std::vector<TimedStroke> ReadStrokes(const fs::path& path) {
  auto notes = PathExists(path) ? DocumentRegistry::Get().notes.Open(path) : nullptr;
  if (!notes) return {};
  std::vector<TimedStroke> strokes = notes->ReadStrokes(0, notes->GetStrokeCount());
  DocumentRegistry::Get().notes.Close(notes);
  return strokes;
}

std::vector<TimedStroke> ReadStrokes(const CEngDoc& transcript) {
  std::vector<TimedStroke> strokes;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) strokes.push_back(unit.ToStroke());
  }
  return strokes;
}

/// Whether most strokes of a transcript are in the notes, or the other way round. An earlier job
/// may have had the same name.
bool IsOfNotes(const CEngDoc& transcript, const std::vector<TimedStroke>& notes) {
  const std::vector<TimedStroke> strokes = ReadStrokes(transcript);
  const std::size_t shared = FindPlaces(strokes, notes).known.size();
  return shared > 0 && 2 * shared >= std::min(strokes.size(), notes.size());
}

/// The notes from which the text comes again. Before realtime goes on, these are the job's own.
fs::path GetTranslatedNotes(const TranslationChoice& choice) {
  return choice.mode == TranslationMode::kRealtime ? GetNotesOfJob(choice.text) : choice.notes;
}

/// Whether the notes tell a new translation which words to redact. What a machine sends again has
/// other times, and not every machine says which strokes these are.
bool TellRedacted(const TranslationChoice& choice, const RedactedStrokes& redacted) {
  const fs::path path = GetTranslatedNotes(choice);
  // Otherwise nothing comes of the translation.
  if (!PathExists(path)) return choice.mode != TranslationMode::kRealtime;
  auto notes = DocumentRegistry::Get().notes.Open(path);
  const bool are_found = notes && redacted.AreIn(*notes);
  DocumentRegistry::Get().notes.Close(notes);
  return are_found;
}

/// Asks before testimony is lost that a new translation can't bring back: somebody may have copied
/// only the transcript to this computer and gone on there. Strokes that a machine has sent again
/// have other times, but stand in the same order.
bool MayLoseText(const CEngDoc& transcript, std::vector<TimedStroke> notes) {
  ApplyRules(notes);
  std::set<std::string> noted;
  for (const TimedStroke& stroke : notes) noted.insert(IdentifyStroke(ParagraphUnit(stroke)));
  const std::vector<TimedStroke> strokes = ReadStrokes(transcript);
  const std::vector<int> places = FindPlaces(strokes, notes).of_job;
  int missing = 0;
  for (std::size_t i = 0; i < strokes.size(); ++i) {
    if (places[i] == -1 && !noted.contains(IdentifyStroke(ParagraphUnit(strokes[i])))) ++missing;
  }
  return missing == 0 || ShowAlert(str::kNotesLackText, Buttons::kYesNoSafe,
                                   std::to_string(missing)) == Answer::kYes;
}

/// The same for what was typed in the evening, or read in from other files while the machine wrote:
/// it has no strokes.
bool MayLoseWordsWithoutNotes(int words) {
  return words == 0 || ShowAlert(str::kNotesLackTypedText, Buttons::kYesNoSafe,
                                 std::to_string(words)) == Answer::kYes;
}

/// A colleague's strokes mean other words in the user's own dictionaries.
bool MayTakeOwnWords(const CEngDoc& transcript) {
  const std::u16string writer = transcript.GetInfoString(DocInfoKey::kUser);
  const std::string& user = GetUserSet().settings.general.user_name;
  return writer.empty() || writer == Utf8ToWide(NameFromText(user)) ||
         ShowAlert(str::kIsOthersTranscript, Buttons::kYesNoSafe, writer) == Answer::kYes;
}

/// Those of a transcript that goes on, with the names that they have at its end.
std::optional<TranscriptHeader> ReadPresentSpeakers(const fs::path& path) {
  const auto transcript = ReadJobQuietly(path);
  if (!transcript) return std::nullopt;
  TranscriptHeader header = transcript->header();
  for (auto* const list : {&header.speakers, &header.former_speakers}) {
    for (SpeakerEntry& speaker : *list) speaker.past.clear();
  }
  return header;
}

std::shared_ptr<CEngDoc> ReadOwnJob(const fs::path& notes) {
  const fs::path path = GetTranscriptOf(notes);
  if (auto transcript = ReadJobQuietly(path)) return transcript;
  const std::vector<TimedStroke> strokes = ReadStrokes(notes);
  for (const auto& copy : BackupCopies(GetUserSet().ResolveFolder("BACKUP"), path, {}).Find()) {
    auto transcript = copy.is_certain ? ReadQuietly(copy.file) : nullptr;
    if (transcript && IsOfNotes(*transcript, strokes)) return transcript;
  }
  return nullptr;
}

/// A new translation hears what the transcript before it has heard of other jobs. One of notes from
/// elsewhere has the sound that lies there, as an excerpt does.
void NameRecording(CEngDoc& document, const std::optional<TranscriptHeader>& before,
                   const fs::path& notes) {
  for (const std::u16string_view where : {kOthersRecording, kEarlierRecordings}) {
    if (before) NameRecordings(document, where, ListNamedRecordings(*before, where));
  }
  if (IsSameFile(notes, GetNotesOfJob(document.GetPath()))) {
    // Its dictated sound has the same name, too, and these are the words' places there.
    if (before) document.EditHeaderKeepingLayout().time_positions = before->time_positions;
    return;
  }
  const fs::path sound = FindPlayFile(GetTranscriptOf(notes));
  if (!IsRegularFile(sound) || IsRegularFile(FindRecording(document))) return;
  document.SetUserData(kOthersRecording, StdStringToWString(PathText(sound)));
}

}  // namespace

std::shared_ptr<CEngDoc> ReadJobOfNotes(const fs::path& notes) {
  if (auto transcript = ReadOwnJob(notes)) return transcript;
  const std::vector<fs::path> sources = FindSources(notes);
  return sources.empty() ? nullptr : ReadJobQuietly(GetTranscriptOf(sources.front()));
}

bool Inheritance::ReadReplaced(const TranslationChoice& choice) {
  auto transcript = OpenForReading(choice.text);
  if (!transcript) return true;
  OfferColleaguesEntries(*transcript);  // it may have come back just now, and nobody has opened it
  interrupted_session_ = FindLiveSwitches(*transcript);
  const fs::path notes = GetTranslatedNotes(choice);
  ReadRedacted(choice.text, *transcript, notes);
  const auto may_open = [&choice](const RedactedStrokes& redacted) {
    return !redacted.IsEmpty() && !TellRedacted(choice, redacted);
  };
  const std::vector<TimedStroke> strokes = ReadStrokes(notes);
  const bool is_of_notes = notes == GetNotesOfJob(choice.text) || IsOfNotes(*transcript, strokes);
  bool is_wanted =
      MayTakeOwnWords(*transcript) &&
      (std::ranges::none_of(redacted_, may_open) ||
       ShowAlert(str::kRetranslationOpensRedacted, Buttons::kYesNoSafe) == Answer::kYes) &&
      MayLoseText(*transcript, strokes);
  if (is_wanted && is_of_notes) {
    ReadSpeakers(*transcript);
    ReadAirMarks(*transcript, notes);
    ReadParagraphs(*transcript, choice, true);
    is_wanted = MayLoseWordsWithoutNotes(
        CountWordsWithoutNotes(*transcript, notes, FindMainDictionary(), left_out_, paragraphs_));
    if (is_wanted) CompareSpeakers(*transcript, choice, true);
  }
  CloseAfterReading(transcript);
  return is_wanted;
}

void Inheritance::ReadJob(const TranslationChoice& choice, bool is_new) {
  if (choice.mode == TranslationMode::kRealtime) return;
  const auto source = ReadSources(choice.notes);
  if (header_) return;
  const auto own = ReadOwnJob(choice.notes);
  const auto job = own ? own : source;
  if (!job) return;
  if (own) ReadRedacted(GetTranscriptOf(choice.notes), *own, choice.notes);
  ReadSpeakers(*job);
  ReadAirMarks(*job, choice.notes);
  // Where a job goes on, nothing new is written for its old strokes.
  const bool goes_on = !is_new && choice.notes == GetNotesOfJob(choice.text);
  if (goes_on) return;
  ReadParagraphs(*job, choice, is_new);
  CompareSpeakers(*job, choice, is_new && own);
}

/// Strokes that were copied out of other jobs' notes are as redacted as there, but for what
/// somebody has opened since. Returns the first of these jobs.
std::shared_ptr<CEngDoc> Inheritance::ReadSources(const fs::path& notes) {
  const std::vector<fs::path> sources = FindSources(notes);
  const auto own = sources.empty() ? nullptr : ReadOwnJob(notes);
  std::shared_ptr<CEngDoc> first;
  for (const fs::path& source : sources) {
    const auto job = ReadJobQuietly(GetTranscriptOf(source));
    if (!job) continue;
    if (!first) first = job;
    RedactedStrokes& redacted = redacted_.emplace_back(*job);
    redacted.Follow(*job);
    if (own) redacted.Follow(*own);
    redacted.LimitTo(ReadStrokes(notes));
  }
  return first;
}

void Inheritance::ReadRedacted(const fs::path& path, const CEngDoc& transcript,
                               const fs::path& notes_path) {
  redacted_.emplace_back(transcript).Follow(transcript);
  const bool are_own = notes_path == GetNotesOfJob(path) && PathExists(notes_path);
  auto notes = are_own ? DocumentRegistry::Get().notes.Open(notes_path) : nullptr;
  if (!notes) return;
  const auto later = ReadLaterVersion(path, transcript, *notes, 0);
  if (later) redacted_.emplace_back(*later).Follow(*later);
  DocumentRegistry::Get().notes.Close(notes);
}

void Inheritance::ReadSpeakers(const CEngDoc& transcript) {
  header_ = transcript.header();
  text_on_air_ = std::make_shared<TextOnAir>(transcript);
  within_entries_ = ListStrokesWithinEntries(transcript);
  entries_ = GetSourceEntries(transcript);
  std::erase_if(entries_, [](const SourceEntry& entry) {
    return !entry.is_guess && entry.text.find(kSpeakerCommand) == std::string::npos;
  });
}

/// An earlier job may have had the same name. Then the transcript tells nothing of these notes.
void Inheritance::ReadAirMarks(const CEngDoc& transcript, const fs::path& path) {
  changes_of_air_mark_ = GetAllChangesOfAirMark(transcript);
  unheard_.clear();
  auto notes = PathExists(path) ? DocumentRegistry::Get().notes.Open(path) : nullptr;
  if (!notes) return;
  // Strokes that a crash has left without text were written with the last mark.
  const std::optional<int> missed = FindMissedNotes(transcript, *notes);
  const AirMark now = GetLastAirMark(transcript);
  std::optional<AirMark> last;
  bool was_heard = true;
  for (int i = 0; const auto stroke = ReadNote(*notes, i); ++i) {
    const std::string identity = IdentifyStroke(ParagraphUnit(*stroke));
    if (i == missed && last && !last->IsSameAs(now)) changes_of_air_mark_[identity] = now;
    const auto change = changes_of_air_mark_.find(identity);
    if (change != changes_of_air_mark_.end()) last = change->second;
    if (stroke->stroke.flags & kReadIn) continue;
    const bool is_heard = last.value_or(AirMark::kUnknown) != AirMark::kUnknown;
    if (was_heard && !is_heard) unheard_.push_back(identity);
    was_heard = is_heard;
  }
  if (!last) changes_of_air_mark_.clear();
  DocumentRegistry::Get().notes.Close(notes);
}

void Inheritance::SendUnheard() {
  for (const std::string& stroke : unheard_) changes_of_air_mark_[stroke] = AirMark::kOnAir;
}

void Inheritance::ReadParagraphs(const CEngDoc& transcript, const TranslationChoice& choice,
                                 bool is_new) {
  const std::optional<TranscriptHeader> speakers =
      is_new ? std::nullopt : ReadPresentSpeakers(choice.text);
  const auto read = [&] {
    paragraphs_ = ReadBegunParagraphs(transcript, GetTranslatedNotes(choice), FindMainDictionary(),
                                      left_out_, speakers ? &*speakers : nullptr);
  };
  read();
  if (!is_new) return;
  AskAboutDeleted(transcript, choice);
  if (!left_out_.empty()) read();
}

/// Finds out which of the speakers are to stay whatever the dictionaries say.
void Inheritance::CompareSpeakers(const CEngDoc& transcript, const TranslationChoice& choice,
                                  bool is_new) {
  const DictionarySpeakers dictionaries(transcript, choice);
  AskWhoseSpeakers(dictionaries);
  if (!is_new) return;
  // What was read from a machine late comes in its place now, where somebody else may have had the
  // stand.
  for (const TimedStroke& note : ReadStrokes(GetTranslatedNotes(choice))) {
    if (!LacksPlace(note)) continue;
    paragraphs_->Remove(ParagraphUnit(note),
                        std::bind_front(&DictionarySpeakers::NameSpeaker, &dictionaries));
  }
}

/// The program can't know whether an entry was wrong during the day or belongs to another one. One
/// may be wrong and the next one new, so each is a question of its own. An entry is kept as a
/// whole.
void Inheritance::AskWhoseSpeakers(const DictionarySpeakers& dictionaries) {
  std::set<BeginningEntry> asked;
  const auto is_open = [&](const BegunParagraph& each) {
    const std::optional<OtherBeginning> other = dictionaries.FindOther(each);
    return other && !asked.contains(other->before);
  };
  while (const BegunParagraph* const example = paragraphs_->FindFirst(is_open)) {
    const OtherBeginning other = *dictionaries.FindOther(*example);
    asked.insert(other.before);
    const std::string steno =
        KeysToStenoText(GetUserSet().settings.translation.writer_language, other.before.keys);
    const auto is_asked = [&](const BegunParagraph& each) {
      const std::optional<OtherBeginning> same = dictionaries.FindOther(each);
      return same && same->before == other.before;
    };
    if (KeepsName(other.name, other.now, steno)) {
      paragraphs_->Keep(is_asked, other.before);
    } else {
      paragraphs_->Remove(is_asked);
    }
  }
}

/// Whoever has deleted a sitting may want it back, or has a copy of another job before her.
void Inheritance::AskAboutDeleted(const CEngDoc& transcript, const TranslationChoice& choice) {
  const fs::path notes = GetTranslatedNotes(choice);
  std::vector<TimedStroke> strokes = ReadStrokes(notes);
  // The job's own are put in order before they are translated.
  if (notes == GetNotesOfJob(choice.text)) strokes = PutIntoGaps(std::move(strokes)).strokes;
  std::vector<bool> deleted;
  for (const std::string& stroke : IdentifyNotes(std::move(strokes))) {
    deleted.push_back(paragraphs_->struck().contains(stroke));
  }
  const auto count = std::ranges::count(deleted, true);
  if (count == 0) return;
  if (ShowAlert(str::kNotesHaveDeletedText, Buttons::kYesNoSafe, std::to_string(count)) !=
      Answer::kYes) {
    left_out_ = std::move(deleted);
    entries_ = GetSourceEntries(transcript);  // to know the next time what these would write
  }
}

void Inheritance::PassOn(CEngDoc& document, bool is_new, const TranslationChoice& choice) {
  if (!is_new) text_on_air_ = nullptr;
  if (text_on_air_) text_on_air_->PassOnDay(document);
  if (is_new) NameRecording(document, header_, choice.notes);
  for (RedactedStrokes& redacted : redacted_) {
    redacted.AddInserted(GetTranslatedNotes(choice));
    redacted.KeepIn(document);
  }
  if (header_) {
    is_new ? TakeSpeakers(document, *header_) : TakeSpellings(document, *header_);
    // Or speakers that are kept now would look like corrections by hand the next time, and a
    // misstroke might mean another word.
    document.Get<SourceEntries>().AddOthers(entries_);
  }
  // A crash may come before the next regular time.
  const auto is_empty = [](const RedactedStrokes& redacted) { return redacted.IsEmpty(); };
  if (!std::ranges::all_of(redacted_, is_empty)) document.Get<Saving>().Finish(false);
}

}  // namespace quorvex
