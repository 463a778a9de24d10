#include "document/job/job_dictionaries.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/steno/steno.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/model/entry_names.h"
#include "document/model/names_in_labels.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// The open dictionaries of a transcript, by their index in its list. If another name is listed at
/// an index, the dictionary there is closed.
class OpenDictionaries {
 public:
  explicit OpenDictionaries(CEngDoc& document) : document_(document) {}

  struct Place {
    std::string name;
    DixRegistry::Lease dictionary;
    bool missing = false;  ///< the file was not found or could not be opened
  };

  Place& At(int index) {
    if (index >= static_cast<int>(places_.size())) places_.resize(index + 1);
    Place& place = places_[index];
    const std::string& name = document_.header().dictionaries[index].name;
    if (place.name != name) {
      Close(place);
      place = {.name = name};
    }
    return place;
  }

  void CloseAll() {
    for (Place& place : places_) Close(place);
    places_.clear();
  }

  CDixDoc* session = nullptr;  ///< dictionary of a running translation

 private:
  static void Close(Place& place) {
    if (place.dictionary) DocumentRegistry::Get().dictionaries.Close(place.dictionary);
  }

  const CEngDoc& document_;
  std::vector<Place> places_;
};

OpenDictionaries& Opened(CEngDoc& document) { return document.Get<OpenDictionaries>(); }

int Count(const CEngDoc& document) {
  return static_cast<int>(document.header().dictionaries.size());
}

bool IsListed(const CEngDoc& document, int index) { return index >= 0 && index < Count(document); }

bool IsInUse(const CEngDoc& document, int index) {
  return IsListed(document, index) && document.header().dictionaries[index].use != 0;
}

/// The listed name of a dictionary. If none is listed, the name that the user has chosen for new
/// jobs; then the first dictionary is named after the transcript.
std::string NameOf(const CEngDoc& document, int index) {
  if (IsListed(document, index) && !document.header().dictionaries[index].name.empty()) {
    return document.header().dictionaries[index].name;
  }
  const std::vector<DictionaryChoice>& choices = document.user().settings.edit.dictionaries;
  if (index < 0 || index >= static_cast<int>(choices.size())) return {};
  if (index == 0) return PathText(fs::path(document.GetPath()).replace_extension());
  const std::string& name = choices[index].name;
  return name == ".dix" ? std::string() : StripFileExtension(name);
}

bool HasFolder(std::string_view name) { return !GetFolderPart(name).empty(); }

std::string UpperBaseName(std::string_view name) { return ToUpperCase(GetFileBaseName(name)); }

}  // namespace

fs::path GetDictionaryFolder(int place) {
  return GetUserSet().ResolveFolder(place == 0 ? "DIXJOB" : "DIX");
}

fs::path FindDictionaryFile(const fs::path& transcript, int index, const std::string& name) {
  const fs::path folder = GetDictionaryFolder(index);
  const std::string file = name + ".dix";
  const fs::path as_it_stands = StoredPath(file);
  const bool on_network = file.starts_with("\\\\");
  const bool has_name_of_job = as_it_stands.stem() == transcript.stem();
  const bool is_own = index == 0 && has_name_of_job;
  const bool is_anothers = is_own && IsNamedAfterAnother(transcript, name);
  const fs::path own = has_name_of_job ? FindFileOfJob(transcript, "DIXJOB", ".dix") : fs::path();
  std::vector<fs::path> candidates;
  if (is_own) candidates.push_back(own);
  if (!on_network && !as_it_stands.is_absolute()) {
    if (!is_anothers) candidates.push_back(StoredPath(file, folder));
    candidates.push_back(StoredPath(file, transcript.parent_path()));
  }
  // Without the folder of its case, the job's own may be that of another one.
  if (!on_network && !has_name_of_job) {
    candidates.push_back(StoredPath(GetFileNamePart(file), folder));
  }
  if (HasFolder(file) && !is_anothers) candidates.push_back(as_it_stands);
  // The folder of a case may have another name since.
  if (has_name_of_job) candidates.push_back(own);
  const auto found = std::ranges::find_if(candidates, PathExists);
  return found != candidates.end() ? *found : fs::path();
}

fs::path GetJobDictionaryPath(CEngDoc& document, int index, unsigned flags) {
  if ((flags & kOnlyInUse) != 0 && !IsInUse(document, index)) return {};
  const std::string name = NameOf(document, index);
  if (name.empty()) return {};
  OpenDictionaries::Place unlisted;
  OpenDictionaries::Place& place =
      IsListed(document, index) ? Opened(document).At(index) : unlisted;
  if ((flags & kWithoutSearch) != 0) {
    place.missing = false;
    return StoredPath(name + ".dix", GetDictionaryFolder(index));
  }
  if (place.missing) return {};
  const fs::path found = FindDictionaryFile(document.GetPath(), index, name);
  place.missing = found.empty();
  return found;
}

CDixDoc* OpenJobDictionary(CEngDoc& document, int index, unsigned flags) {
  if (!IsListed(document, index) || document.header().dictionaries[index].name.empty() ||
      ((flags & kOnlyInUse) != 0 && !IsInUse(document, index))) {
    return nullptr;
  }
  CDixDoc* const open = Opened(document).At(index).dictionary.get();
  if (open != nullptr || (flags & kOnlyLoaded) != 0) return open;
  fs::path path = GetJobDictionaryPath(document, index, flags);
  if ((flags & kWithoutSearch) != 0) {
    // If there is a dictionary beside the transcript, that one is opened. A new one made here would
    // hide it from then on.
    const fs::path found = GetJobDictionaryPath(document, index, flags & ~kWithoutSearch);
    if (!found.empty()) path = found;
  }
  if (path.empty()) return nullptr;
  const std::string name = document.header().dictionaries[index].name;
  DixRegistry::Lease opened = DocumentRegistry::Get().dictionaries.Open(path);
  // Opening may have shown a message or a progress window, during which strokes are translated and
  // the list may have changed.
  if (!IsListed(document, index) || document.header().dictionaries[index].name != name) {
    return nullptr;
  }
  OpenDictionaries::Place& place = Opened(document).At(index);
  place.dictionary = std::move(opened);
  // Not tried again: the user has been told once, and every stroke leads to a lookup.
  place.missing = place.dictionary == nullptr;
  return place.dictionary.get();
}

CDixDoc* FindJobDictionary(CEngDoc& document, std::u16string_view name, unsigned flags) {
  const std::string wanted = UpperBaseName(WStringToStdString(name));
  for (int i = 0; !wanted.empty() && i < Count(document); ++i) {
    if (UpperBaseName(document.header().dictionaries[i].name) == wanted) {
      return OpenJobDictionary(document, i, flags);
    }
  }
  return nullptr;
}

bool HasJobDictionary(const CEngDoc& document, std::u16string_view name) {
  const std::string wanted = UpperBaseName(WStringToStdString(name));
  for (const JobDictionaryRef& listed : document.header().dictionaries) {
    if (UpperBaseName(listed.name) == wanted) return true;
  }
  return false;
}

void CloseJobDictionaries(CEngDoc& document) { Opened(document).CloseAll(); }

void ReopenJobDictionaries(CEngDoc& document) {
  CloseJobDictionaries(document);
  for (int i = 0; i < Count(document); ++i) OpenJobDictionary(document, i, 0);
}

void SetSessionDictionary(CEngDoc& document, CDixDoc* dictionary) {
  Opened(document).session = dictionary;
}

void AddSpeakersToJobDictionary(CEngDoc& document) {
  CDixDoc* const dictionary = OpenJobDictionary(document, 0, kWithoutSearch);
  if (dictionary == nullptr) return;
  const CDixDoc::Batch batch(*dictionary);
  const Spellings spellings = ReadSpellings(document.header(), document.user());
  for (const SpeakerEntry& speaker : document.header().speakers) {
    if (speaker.current.empty()) continue;
    const auto spelling = spellings.find(StdStringToWString(speaker.current));
    for (const std::string& name : GetEntryNames(speaker)) {
      DixEntry entry;
      entry.SetTextKey(true);
      entry.SetLayout(document.user().settings.translation.writer_language);
      entry.key = "=" + name;
      DixEntry known = entry;
      entry.text = speaker.current + "," + IntToString(speaker.group);
      // Texts are in the code page. The comment has the letters that it lacks.
      if (spelling != spellings.end()) entry.SetComment(WideToUtf8(spelling->second));
      const bool is_known =
          dictionary->Lookup(known) && known.text == entry.text &&
          (spelling == spellings.end() || known.GetComment() == entry.GetComment());
      if (!is_known) dictionary->StoreEntry(entry);
    }
  }
}

// Searching ---------------------------------------------------------------------------------------

namespace {

/// Calls `look` for the dictionary of a running translation (index -1) and then for those of the
/// job, until it returns true.
template <typename Look>
bool ForEachDictionary(CEngDoc& document, unsigned flags, Look look) {
  CDixDoc* const session = Opened(document).session;
  if (session != nullptr && look(*session, -1)) return true;
  for (int i = 0; i < Count(document); ++i) {
    CDixDoc* const dictionary = OpenJobDictionary(document, i, flags);
    if (dictionary != nullptr && look(*dictionary, i)) return true;
  }
  return false;
}

}  // namespace

int LookupDictionaries(CEngDoc& document, DixEntry& entry, std::string& typed) {
  int found = 0;
  ForEachDictionary(document, kOnlyInUse, [&](CDixDoc& dictionary, int) {
    found = dictionary.MatchTextKeys(entry, typed);
    return found != 0;
  });
  return found;
}

bool SearchDictionaries(CEngDoc& document, DixEntry& entry, unsigned flags, bool* composed) {
  const bool follow = flags == kOnlyInUse;
  return ForEachDictionary(document, flags, [&](CDixDoc& dictionary, int) {
    dictionary.Lookup(entry, follow ? CDixDoc::kCopyText : flags, follow ? nullptr : composed);
    return !entry.text.empty();
  });
}

std::vector<CDixDoc*> FindDictionariesBefore(CEngDoc& document, const CDixDoc& dictionary,
                                             const CDixDoc* main) {
  std::vector<CDixDoc*> before;
  const bool is_of_job = ForEachDictionary(document, kOnlyInUse, [&](CDixDoc& each, int) {
    if (&each == &dictionary) return true;
    before.push_back(&each);
    return false;
  });
  if (!is_of_job && &dictionary != main) before.clear();
  return before;
}

void FollowRedirection(CEngDoc& document, DixEntry& entry, CDixDoc* main) {
  constexpr int kMostDictionaries = 10;  // entries may lead in a circle
  for (int i = 0; i < kMostDictionaries && entry.IsRedirect(); ++i) {
    DixEntry target;
    target.SetLayout(entry.GetLayout());
    target.key = EncodeStenoText(entry.GetLayout(), entry.GetRedirectTarget());
    if (!SearchDictionaries(document, target, kOnlyInUse) && main != nullptr) {
      main->Lookup(target, CDixDoc::kCopyText);
    }
    const std::string own_text = entry.GetRedirectTail();
    entry.text = own_text.empty() ? target.text : own_text;
    entry.SetAIData(target.AIData());
  }
  if (entry.IsRedirect()) entry.text.clear();
}

BestTranslation FindBestTranslation(CEngDoc& document, DixEntry& entry, bool committing) {
  BestTranslation best;
  ForEachDictionary(document, kOnlyInUse | kOnlyLoaded, [&](CDixDoc& dictionary, int) {
    DixEntry found = entry;
    BestTranslation answer;
    answer.strokes =
        dictionary.LookupPrefix(found, answer.longer, true, committing, answer.composed);
    if (!answer.longer && answer.strokes <= best.strokes) return false;
    entry = std::move(found);
    best = answer;
    // When a longer entry may follow, the search ends here, since more strokes have to be waited
    // for.
    return answer.longer;
  });
  return best;
}

}  // namespace quorvex
