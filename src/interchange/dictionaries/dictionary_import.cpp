#include "interchange/dictionaries/dictionary_import.h"

#include <algorithm>
#include <set>

#include "command_ids.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_merge.h"
#include "dictionary/editing/entry_edits.h"
#include "dictionary/files/dix_file_image.h"
#include "dictionary/first_entries.h"
#include "dictionary/replaced_text.h"
#include "dictionary/undo_group.h"
#include "interchange/dictionaries/rtf_dictionary.h"
#include "interchange/dictionaries/text_dictionary.h"
#include "interchange/foreign_text.h"
#include "interchange/import_report.h"
#include "interchange/older/version8_dictionary.h"
#include "interchange/rtf/rtf_head.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/interchange.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

bool IsOurOwn(std::string_view content) {
  const auto first_line = [](std::string_view text) {
    return ToUpperCase(text.substr(0, std::min(text.find_first_of("\r\n"), kDixMagic.size())));
  };
  return first_line(content) == first_line(kDixMagic) ||
         first_line(content) == first_line(kOldDixMagic);
}

/// Whether an entry has several strokes for plain small words ("of the"), which the strokes would
/// write one by one, too.
bool IsRedundant(const DixEntry& entry) {
  return !entry.IsTextKey() && StrokeCount(entry.key) > 1 &&
         entry.text.find(' ') != std::string::npos &&
         std::ranges::all_of(entry.text, [](char c) { return c == ' ' || IsLowerLetter(c); });
}

ReadDictionary ReadEntries(const std::string& content, const std::string& extension,
                           const DictionaryImport& options) {
  if (extension == "DIX") return ReadVersion8Dictionary(content, options.layout);
  if (extension == "SDF") return ReadSdfDictionary(content, options.layout, AskIfDosText);
  if (extension != "RTF") return ReadTextDictionary(content, options.layout, AskIfDosText);
  return ReadRtfDictionary(content, {options.layout, AskIfDosText, options.is_lesson});
}

/// Moves the entries into the dictionary. Returns the texts that they have replaced there.
Findings AddEntries(CDixDoc& dictionary, std::vector<DixEntry>& entries, bool is_lesson) {
  Findings replaced;
  {
    const auto progress = StartProgress(cmd::kImportFile, str::kProcessing);
    progress->SetRange(0, std::ssize(entries));
    const UndoGroup group(dictionary);
    const CDixDoc::Batch batch(dictionary);
    dictionary.store().MarkAllIndexesStale();
    int answer = is_lesson ? CDixDoc::kOverwriteRest : CDixDoc::kOverwrite;
    for (std::int64_t done = 0; DixEntry & entry : entries) {
      if (!progress->Advance(done++)) break;
      const ReplacedText text(dictionary, entry);
      answer = dictionary.AddEntryWithPrompt(std::move(entry), answer);
      text.AddTo(replaced);
    }
  }
  dictionary.SaveDictionary();
  dictionary.UpdateAllViews();
  return replaced;
}

/// Those of the program's first entries that are still in the dictionary and not among the imported
/// ones.
std::vector<DixEntry> FindStrangers(CDixDoc& dictionary, const std::vector<DixEntry>& first,
                                    const std::vector<DixEntry>& imported) {
  std::set<std::string> keys;
  for (const DixEntry& entry : imported) keys.insert(entry.key);
  std::vector<DixEntry> strangers = FindFirstEntries(dictionary, first);
  std::erase_if(strangers, [&keys](const DixEntry& entry) { return keys.contains(entry.key); });
  return strangers;
}

void TellFindings(const std::string& name, const ReadDictionary& read, const Findings& replaced) {
  ImportReport report;
  if (read.is_cut_off) {
    report.Add(str::kFileCutOff, Utf8ToWide(NameFromText(name)));
    report.Add(str::kEntriesRead, IntToWideText(std::ssize(read.entries)));
  }
  report.Add(str::kEntriesNotUnderstood, read.not_understood);
  if (const auto& left_out = read.not_understood.all; left_out.size() > Findings::kMostNamed) {
    for (const std::u16string& entry : left_out) WriteLog("not imported: " + WideToUtf8(entry));
    report.Add(str::kLogNamesAll);
  }
  report.Add(str::kEntriesTrimmed, read.redundant);
  report.Add(str::kTextsReplaced, replaced);
  report.Show();
}

}  // namespace

bool ImportDictionary(CDixDoc& dictionary, const fs::path& file, DixRegistry& registry,
                      const DictionaryImport& options) {
  const std::optional<std::string> content = ReadImportedText(file);
  if (!content) return false;
  const std::string name = PathText(options.origin.empty() ? file : options.origin);
  const std::string extension = ToUpperCase(GetFileExtension(PathText(file)));
  const bool is_dix = extension == "DIX";
  if (is_dix && (registry.FindOpen(file) || IsOurOwn(*content))) {
    TellFindings(name, {}, MergeDictionary(dictionary, file, registry));
    return true;
  }
  if (extension == "RTF" && !options.is_lesson &&
      ReadRtfHead(*content).kind == RtfHead::kTranscript) {
    ShowAlert(str::kRtfIsTranscript, Buttons::kOk, name);
    return false;
  }

  const int trim = options.is_lesson || is_dix
                       ? Answer::kNo
                       : ShowAlert(str::kTrimRedundantEntries, Buttons::kYesNoCancel);
  if (trim != Answer::kYes && trim != Answer::kNo) return false;
  ReadDictionary read = ReadEntries(*content, extension, options);
  if (trim == Answer::kYes) {
    std::erase_if(read.entries, [&read](const DixEntry& entry) {
      if (!IsRedundant(entry)) return false;
      read.redundant.Add(StdStringToWString(entry.text));
      return true;
    });
  }
  if (read.entries.empty()) {
    const bool is_text = !is_dix && extension != "SDF" && extension != "RTF";
    const int message = is_text ? str::kNoEntriesToImport : str::kNothingToImport;
    if (!options.is_lesson) ShowAlert(message, Buttons::kOk, name);
    return false;
  }
  const UndoGroup group(dictionary);
  // A list of some words doesn't replace a dictionary.
  if (read.entries.size() > options.first_entries.size()) {
    const std::vector<DixEntry> strangers =
        FindStrangers(dictionary, options.first_entries, read.entries);
    if (!strangers.empty() && ShowAlert(str::kFirstEntriesStay, Buttons::kYesNo,
                                        std::to_string(strangers.size())) == Answer::kYes) {
      DeleteEntries(dictionary, strangers);
    }
  }
  const Findings replaced = AddEntries(dictionary, read.entries, options.is_lesson);
  if (!options.is_lesson) TellFindings(name, read, replaced);
  return true;
}

}  // namespace quorvex
