#include "translation/globals/entry_destination.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "dictionary/dix_doc.h"
#include "document/eng_doc.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

constexpr std::size_t kPlacesOfTranscript = 10;

std::string UsersChoice(std::size_t index) {
  const auto& choices = GetUserSet().settings.edit.dictionaries;
  return index < choices.size() ? StripFileExtension(choices[index].name) : std::string();
}

std::string NameInTranscript(const CEngDoc& document, std::size_t index) {
  const auto& listed = document.header().dictionaries;
  if (index < listed.size() && !listed[index].name.empty()) return listed[index].name;
  return index == 0 ? PathText(document.GetPath().stem()) : UsersChoice(index);
}

/// Opens a dictionary of the transcript. It is listed, too: the translator searches no others.
fs::path OpenInTranscript(CEngDoc& document, int index) {
  const auto place = static_cast<std::size_t>(index);
  const std::string name = NameInTranscript(document, place);
  if (name.empty()) return {};
  const auto& listed = document.header().dictionaries;
  if (place >= listed.size() || listed[place].name.empty()) {
    auto& list = document.EditHeaderKeepingLayout().dictionaries;
    if (place >= list.size()) list.resize(place + 1, {.use = 1, .name = {}});
    list[place] = {.use = 1, .name = name};
  }
  CDixDoc* dictionary = OpenJobDictionary(document, index, 0);
  if (!dictionary) dictionary = OpenJobDictionary(document, index, kWithoutSearch);
  return dictionary ? dictionary->GetPathName() : fs::path();
}

}  // namespace

int JobDictionaryIndex(int destination) {
  if (destination == kGlobalJob) return 0;
  return destination >= kGlobalUser1 ? destination - kGlobalUser1 + 1 : -1;
}

std::vector<std::string> GetJobDictionaryNames(CEngDoc* document) {
  const std::size_t count =
      document ? kPlacesOfTranscript
               : std::max<std::size_t>(GetUserSet().settings.edit.dictionaries.size(), 1);
  std::vector<std::string> names;
  for (std::size_t i = 0; i < count; ++i) {
    const std::string name = document ? NameInTranscript(*document, i) : UsersChoice(i);
    names.push_back(GetFileNamePart(name));
  }
  return names;
}

fs::path PrepareDestination(int destination, CEngDoc* document) {
  if (destination == kGlobalTrash) {
    const CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
    const CDixDoc* const own = session ? session->session_dictionary() : nullptr;
    return own ? own->GetPathName() : fs::path();
  }
  const int index = JobDictionaryIndex(destination);
  if (index < 0) return {};
  if (document) return OpenInTranscript(*document, index);
  const std::string name = UsersChoice(static_cast<std::size_t>(index));
  return name.empty() ? fs::path() : GetUserSet().ResolveFolder("DIXJOB", name + ".dix");
}

int SuggestDestination(std::string_view text, bool is_text_global, const EditSettings& settings) {
  if (is_text_global) return kGlobalTrash;
  const bool is_name = text.find('{') == std::string_view::npos &&
                       std::ranges::any_of(text, [](char c) { return IsUpperLetter(c); });
  return is_name ? settings.global_destination_of_names : settings.global_destination;
}

}  // namespace quorvex
