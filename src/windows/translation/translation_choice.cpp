#include "windows/translation/translation_choice.h"

#include <algorithm>
#include <chrono>

#include "core/files/paths.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/files/job_files.h"
#include "realtime/output_choices.h"
#include "settings/user_set.h"
#include "string_ids/realtime.h"
#include "string_ids/writers.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// A dictionary in the folder for job dictionaries is named without the folder.
JobDictionaryRef NameDictionary(CUserSet& user, const fs::path& path, bool use) {
  const fs::path name = MakeRelativePath(path, user.ResolveFolder("DIXJOB"));
  return {use, StripFileExtension(PathText(name))};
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

void MergeJobDictionaries(std::vector<JobDictionaryRef>& chosen,
                          const std::vector<JobDictionaryRef>& transcript, bool by_hand) {
  const auto is_in_transcript = [&](const JobDictionaryRef& dictionary) {
    return dictionary.name.empty() ||
           std::ranges::find(transcript, dictionary.name, &JobDictionaryRef::name) !=
               transcript.end();
  };
  if (!by_hand && !transcript.empty() && std::ranges::all_of(chosen, is_in_transcript)) {
    chosen.clear();
  }
  if (chosen.size() < transcript.size()) chosen.resize(transcript.size());
  for (std::size_t i = 0; i < transcript.size(); ++i) {
    if (chosen[i].name.empty() && transcript[i].name != "AutoBrief") chosen[i] = transcript[i];
  }
}

TranslationChoice OneButtonChoice(CUserSet& user) {
  TranslationChoice choice;
  choice.mode = TranslationMode::kRealtime;
  choice.one_button = true;
  const std::time_t now = GetUnixTime();
  const std::string name =
      FormatDateTimeText(user.settings.translation.realtime_name, LocalTime(now));
  choice.text = user.ResolveFolder("JOB", name + ".qvx");
  choice.notes = GetNotesOfJob(choice.text);
  choice.dictionaries = DefaultJobDictionaries(user, choice.text);
  return choice;
}

std::string DescribeDictionaries(const CUserSet& user,
                                 const std::vector<JobDictionaryRef>& dictionaries) {
  std::string text = "Main: " + StripFileExtension(user.settings.general.main_dictionary);
  for (std::size_t i = 0; i < dictionaries.size(); ++i) {
    const JobDictionaryRef& dictionary = dictionaries[i];
    text += i == 0 ? std::string("\nJob: ") : "\n" + std::to_string(i) + ": ";
    text += dictionary.use ? dictionary.name : "<" + dictionary.name + ">";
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
