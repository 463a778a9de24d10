#include "jobs/start/translation_choice.h"

#include <algorithm>
#include <chrono>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/document_registry.h"
#include "document/files/case_files.h"
#include "document/files/job_files.h"
#include "document/files/logged_work.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "document/job/live_job.h"
#include "document/notes/notes_blocks.h"
#include "jobs/start/inheritance.h"
#include "realtime/output_choices.h"
#include "settings/user_set.h"
#include "string_ids/realtime.h"
#include "string_ids/writers.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/live_mark.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// A dictionary in the folder for job dictionaries is named without the folder.
JobDictionaryRef NameDictionary(CUserSet& user, const fs::path& path, bool use) {
  const fs::path name = MakeRelativePath(path, user.ResolveFolder("DIXJOB"));
  return {use, StripFileExtension(PathText(name))};
}

/// What the job of these notes has, for a new transcript with a dictionary of its own. Without a
/// text, that is the one with the name of the notes.
std::vector<JobDictionaryRef> ReadDictionariesOfNotes(const fs::path& notes,
                                                      const std::string& own) {
  if (notes.empty()) return {};
  const auto job = ReadJobOfNotes(notes);
  std::vector<JobDictionaryRef> listed =
      job ? job->header().dictionaries : std::vector<JobDictionaryRef>();
  fs::path path = FindFileOfJob(GetTranscriptOf(notes), "DIXJOB", ".dix");
  if (listed.empty()) {
    const bool is_own = path == StoredPath(own + ".dix", GetDictionaryFolder(0));
    if (is_own || !PathExists(path)) return {};
    listed.emplace_back().use = 1;
  } else {
    // The first one belongs to that job, and may be in a folder of its own.
    path = StoredPath(listed.front().name + ".dix", GetDictionaryFolder(0));
    if (!PathExists(path)) path = GetTranscriptOf(notes).parent_path() / path.filename();
  }
  const fs::path name = MakeRelativePath(path, GetDictionaryFolder(1));
  listed.front().name = PathExists(path) ? StripFileExtension(PathText(name)) : std::string();
  std::erase_if(listed, [&own](const auto& each) { return each.name.empty() || each.name == own; });
  listed.insert(listed.begin(), {1, own});
  return listed;
}

}  // namespace

std::vector<JobDictionaryRef> DefaultJobDictionaries(CUserSet& user, const fs::path& text) {
  std::vector<JobDictionaryRef> dictionaries;
  const auto& listed = user.settings.edit.dictionaries;
  const bool has_master =
      user.settings.edit.use_master_job && !listed.empty() && !listed.front().name.empty();
  if (has_master) {
    dictionaries.push_back(
        NameDictionary(user, StoredPath(listed.front().name), listed.front().use));
  } else if (text.empty()) {
    dictionaries.emplace_back();
  } else {
    dictionaries.push_back(NameDictionary(user, text, true));
  }
  for (std::size_t i = 1; i < listed.size(); ++i) {
    dictionaries.push_back(NameDictionary(user, StoredPath(listed[i].name), listed[i].use));
  }
  while (!dictionaries.empty() && dictionaries.back().name.empty()) dictionaries.pop_back();
  return dictionaries;
}

std::vector<JobDictionaryRef> ReadJobDictionaries(const fs::path& text) {
  std::vector<JobDictionaryRef> listed;
  TranscriptData data;
  if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(text)) {
    listed = open->header().dictionaries;
  } else if (PathExists(text) && ReadTranscriptHeader(text, data)) {
    listed = std::move(data.header.dictionaries);
    if (!listed.empty() && !FindOtherOwner(text, listed.front().name).empty()) {
      listed.front().name = NameOwnDictionary(text);
    }
  }
  // Every transcript names a dictionary after itself. Without a file that is nobody's choice.
  const fs::path own = fs::path(text).replace_extension("dix");
  const bool is_own = !listed.empty() && listed.front().name == PathText(own.stem());
  if (is_own && !PathExists(own) && !PathExists(GetDictionaryFolder(0) / own.filename())) {
    listed.front().name.clear();
  }
  return listed;
}

std::vector<JobDictionaryRef> ChooseJobDictionaries(CUserSet& user, const fs::path& text,
                                                    const fs::path& notes) {
  const std::vector<JobDictionaryRef> usual = DefaultJobDictionaries(user, text);
  std::vector<JobDictionaryRef> own = ReadJobDictionaries(text);
  if (own.empty() && !usual.empty()) own = ReadDictionariesOfNotes(notes, usual.front().name);
  return MergeJobDictionaries(usual, std::move(own));
}

std::vector<JobDictionaryRef> MergeJobDictionaries(const std::vector<JobDictionaryRef>& user,
                                                   std::vector<JobDictionaryRef> own) {
  for (JobDictionaryRef& dictionary : own) {
    if (dictionary.name == "AutoBrief") dictionary = {};
  }
  while (!own.empty() && own.back().name.empty()) own.pop_back();
  if (own.empty()) return user;
  if (own.front().name.empty() && !user.empty()) own.front() = user.front();
  ListOthers(own, user, true);
  return own;
}

void ListOthers(std::vector<JobDictionaryRef>& listed, const std::vector<JobDictionaryRef>& others,
                bool use) {
  // The first one belongs to the job itself.
  for (std::size_t i = 1; i < others.size(); ++i) {
    const std::string& name = others[i].name;
    const bool is_listed = std::ranges::find(listed, name, &JobDictionaryRef::name) != listed.end();
    if (!is_listed && !name.empty()) listed.push_back({use ? others[i].use : 0, name});
  }
}

TranslationChoice OneButtonChoice(CUserSet& user) {
  TranslationChoice choice;
  choice.mode = TranslationMode::kRealtime;
  choice.one_button = true;
  const std::time_t now = GetUnixTime();
  const std::string name =
      FormatDateTimeText(user.settings.translation.realtime_name, LocalTime(now));
  constexpr std::time_t kTomorrowLater = (24 + 1) * 3600;  // another date, and another hour
  choice.is_named_by_time = FormatDateTimeText(user.settings.translation.realtime_name,
                                               LocalTime(now + kTomorrowLater)) != name;
  choice.text = user.ResolveFolder("JOB", name + ".qvx");
  choice.notes = GetNotesOfJob(choice.text);
  choice.dictionaries = DefaultJobDictionaries(user, choice.text);
  return choice;
}

std::optional<TranslationChoice> ChooseInterrupted(CUserSet& user) {
  const fs::path text = FindLiveJob();
  const fs::path notes = GetNotesOfJob(text);
  if (!MayGoOn(notes)) return {};
  const auto job = ReadQuietly(text);
  if (job ? !WasInterrupted(*job) : !WasTakenAway(text)) return {};
  return TranslationChoice{.mode = TranslationMode::kRealtime,
                           .one_button = true,
                           .is_interrupted = true,
                           .notes = notes,
                           .text = text,
                           .dictionaries = ChooseJobDictionaries(user, text, {})};
}

bool IsMissing(const JobDictionaryRef& dictionary, int place, const fs::path& text) {
  return place > 0 && dictionary.use && !dictionary.name.empty() &&
         dictionary.name != "AutoBrief" && FindDictionaryFile(text, place, dictionary.name).empty();
}

std::string DescribeDictionaries(const CUserSet& user, const TranslationChoice& choice) {
  std::string text = "Main: " + StripFileExtension(user.settings.general.main_dictionary);
  for (int i = 0; const JobDictionaryRef& dictionary : choice.dictionaries) {
    text += i == 0 ? std::string("\nJob: ") : "\n" + std::to_string(i) + ": ";
    text += dictionary.use ? dictionary.name : "<" + dictionary.name + ">";
    if (IsMissing(dictionary, i++, choice.text)) text += " (not here)";
  }
  return text;
}

std::string DescribeWriter(const CUserSet& user) {
  const TranslationSettings& settings = user.settings.translation;
  const std::vector<std::string> models = SplitString(LoadResString(str::kWriterModels), ',');
  const auto model = static_cast<std::size_t>(settings.current_writer);
  std::string text = model < models.size() ? models[model] : std::string();
  switch (settings.writer_realtime_device) {
    case 0:
      return text + ", COM" + IntToString(settings.writer_port + 1) + " " +
             IntToString(settings.writer_baud);
    case 1:
      return text + ", USB";
    case 4:
      return text + ", Confluxa";
    default:
      return text;
  }
}

std::string DescribeOutput(const CUserSet& user) {
  const auto& outputs = user.settings.translation.outputs;
  return outputs.empty() ? std::string() : DescribeOutput(outputs.front());
}

}  // namespace quorvex
