#include "interchange/dictionaries/dictionary_import.h"

#include <algorithm>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "dictionary/dix_merge.h"
#include "dictionary/files/dix_file_image.h"
#include "dictionary/undo_group.h"
#include "interchange/dictionaries/dictionary_lines.h"
#include "interchange/foreign_text.h"
#include "interchange/older/version8_dictionary.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/interchange.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

using Format = DictionaryLineReader::Format;

bool IsOurOwn(std::string_view content) {
  const auto first_line = [](std::string_view text) {
    return ToUpperCase(text.substr(0, std::min(text.find_first_of("\r\n"), kDixMagic.size())));
  };
  return first_line(content) == first_line(kDixMagic) ||
         first_line(content) == first_line(kOldDixMagic);
}

/// Small words of several strokes, which would come out the same one by one.
bool IsRedundant(const DixEntry& entry) {
  return !entry.IsTextKey() && StrokeCount(entry.key) > 1 &&
         entry.text.find(' ') != std::string::npos &&
         std::ranges::all_of(entry.text, [](char c) { return c == ' ' || IsLowerLetter(c); });
}

/// The last line of a whole file closes the group that the first one opens.
bool IsCutOff(std::string_view rtf) {
  std::ptrdiff_t depth = 0;
  for (std::size_t i = 0; i < rtf.size(); ++i) {
    if (rtf[i] == '\\') {
      ++i;
    } else {
      depth += (rtf[i] == '{') - (rtf[i] == '}');
    }
  }
  const std::size_t last = rtf.find_last_not_of(" \r\n\x1A");
  return depth > 0 && !rtf.substr(0, last + 1).ends_with("\n}");
}

std::vector<DixEntry> ReadEntries(std::string_view content, Format format, LayoutId layout) {
  const std::optional<std::u16string> utf8 = ReadAsUtf8(content);
  const std::string narrow = utf8 ? WStringToStdString(*utf8) : std::string();
  DictionaryLineReader reader(format, layout, [&] { return !utf8 && AskIfDosText(); });
  std::vector<DixEntry> entries;
  for (const std::string_view line : SplitLines(utf8 ? std::string_view(narrow) : content)) {
    if (auto entry = reader.Read(line)) entries.push_back(std::move(*entry));
  }
  return entries;
}

void AddEntries(CDixDoc& dictionary, std::vector<DixEntry> entries,
                const DictionaryImport& options) {
  {
    const auto progress = StartProgress(cmd::kImportFile, str::kProcessing, false);
    progress->SetRange(0, std::ssize(entries));
    const UndoGroup group(dictionary);
    const CDixDoc::Batch batch(dictionary);
    dictionary.store().MarkAllIndexesStale();
    int answer = options.ask_about_conflicts ? CDixDoc::kOverwrite : CDixDoc::kOverwriteRest;
    std::int64_t done = 0;
    for (DixEntry& entry : entries) {
      answer = dictionary.AddEntryWithPrompt(std::move(entry), answer);
      progress->Advance(++done);
    }
  }
  dictionary.SaveDictionary();
  dictionary.UpdateAllViews();
}

}  // namespace

bool ImportDictionary(CDixDoc& dictionary, const fs::path& file, DixRegistry& registry,
                      const DictionaryImport& options) {
  const std::optional<std::string> content = ReadImportedFile(file);
  if (!content) return false;
  const std::string extension = ToUpperCase(GetFileExtension(PathText(file)));
  const bool is_dix = extension == "DIX";
  if (is_dix && (registry.FindOpen(file) || IsOurOwn(*content))) {
    MergeDictionary(dictionary, file, registry);
    return true;
  }

  const int trim = options.ask_about_trimming && !is_dix
                       ? ShowAlert(str::kTrimRedundantEntries, Buttons::kYesNoCancel)
                       : Answer::kNo;
  if (trim != Answer::kYes && trim != Answer::kNo) return false;
  const Format format = extension == "RTF"   ? Format::kRtf
                        : extension == "SDF" ? Format::kSdf
                                             : Format::kText;
  std::vector<DixEntry> entries = is_dix ? ReadVersion8Dictionary(*content, options.layout)
                                         : ReadEntries(*content, format, options.layout);
  const std::string name = PathText(options.origin.empty() ? file : options.origin);
  if (trim == Answer::kYes) std::erase_if(entries, IsRedundant);
  if (entries.empty()) {
    ShowAlert(str::kNothingToImport, Buttons::kOk, name);
    return false;
  }
  AddEntries(dictionary, std::move(entries), options);
  if (format == Format::kRtf && IsCutOff(*content)) {
    ShowAlert(str::kImportStoppedShort, Buttons::kOk, name);
  }
  return true;
}

}  // namespace quorvex
