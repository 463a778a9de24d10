#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/text/chars.h"
#include "dictionary/files/dix_file.h"
#include "document/document_registry.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "jobs/convert/file_conversion.h"
#include "jobs/files/file_engine.h"
#include "settings/user_set.h"
#include "string_ids/interchange.h"

namespace quorvex {

void FileConversion::ConvertVersion8User() {
  const auto users_file = [&](const std::string& extension) {
    return StoredPath(choices_.version8_user + extension, GetVersion8Folder());
  };
  if (choices_.with_main_dictionary && links_.main_dictionary) {
    ImportDictionary(*links_.main_dictionary, users_file(".DIX"),
                     DocumentRegistry::Get().dictionaries, {.layout = layout()});
  }
  for (const char set : std::string_view("1234567890ABCDEFGHIJKLMNOPQRSTUVWXYZ")) {
    const Path file = users_file(std::string(".US") + set);
    if (!choices_.with_user_information || !PathExists(file)) continue;
    if (!ReportConversion({user_.ImportLegacyUserFile(file)})) break;
  }
  if (!choices_.with_work_files) return;
  for (const Path& file : choices_.files) ConvertVersion8File(file);
}

void FileConversion::ConvertVersion8File(const Path& file) {
  const std::string name = PathText(file.filename());
  const std::string extension = ToUpperCase(GetFileExtension(name));
  if (extension != "ENG" && extension != "DIX" && extension != "NOT") return;
  const bool is_single = choices_.direction == ConversionChoices::kFromOther;
  const Path target = user_.ResolveFolder("JOB", extension == "ENG"   ? BaseNameOf(file) + ".QVX"
                                                 : is_single          ? name
                                                 : extension == "DIX" ? BaseNameOf(file) + ".DIX"
                                                                      : ToUpperCase(name));
  if (PrepareTarget(target, FileVersion::Of(file), {}) != Overwriting::kGoOn) return;
  if (extension != "ENG") {
    ReplaceFromVersion8(file, target, extension == "NOT");
    return;
  }
  bool stopped_short = false;
  const bool is_made = MakeTranscriptFile(target, user_, [&](const CEngDoc& document) {
    auto imported = ReadTranscriptFile(file, document, links_.ask_text_options);
    stopped_short = imported && imported->stopped_short;
    return imported;
  });
  if (is_made && stopped_short) ShowAlert(str::kImportStoppedShort, Buttons::kOk, PathText(file));
}

/// Notes and dictionaries keep their extension, so the file may be its own target.
bool FileConversion::ReplaceFromVersion8(const Path& file, const Path& target, bool is_notes) {
  if (!IsFreeToReplace(target)) return false;
  const ScratchFolder folder;
  const Path made = folder.path() / target.filename();
  bool is_read = false;
  if (is_notes) {
    CNoteDoc notes;
    if (!notes.OnOpenDocument(made)) return false;
    // A part of the strokes is better than none, but not than what is there.
    is_read = notes.ImportFile(file) || (notes.GetStrokeCount() > 0 && !PathExists(target));
    if (!notes.OnCloseDocument()) return false;
  } else {
    is_read = UseDictionary(made, [&](CDixDoc& dictionary) {
      return ImportDictionary(dictionary, file, DocumentRegistry::Get().dictionaries,
                              {.layout = layout()}) &&
             dictionary.GetIndex().GetCount() > 0 && dictionary.SaveDictionary();
    });
  }
  if (!is_read) return false;
  if (IsSameFile(file, target) &&
      !CopyFileWithPrompt(file, user_.ResolveFolder("OLD") / file.filename())) {
    return false;
  }
  KeepOverwritten(target, FileVersion::Of(file), {});
  if (!ReportConversion({CopyFileWhole(made, target)})) return false;
  if (!is_notes) DeleteFileForced(DixFile::JournalPath(target));
  return true;
}

}  // namespace quorvex
