#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_merge.h"
#include "document/document_registry.h"
#include "document/files/present_version.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "interchange/import_report.h"
#include "interchange/other_systems/writer_rtf_converter.h"
#include "interchange/other_transcripts/cat_text_converter.h"
#include "interchange/proofreading/ebook_proofreading.h"
#include "interchange/proofreading/trellis_proofreading.h"
#include "interchange/transcripts/readable_text.h"
#include "jobs/convert/file_conversion.h"
#include "jobs/files/file_engine.h"
#include "jobs/files/file_steps.h"
#include "session/cloud/file_service_client.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/interchange.h"
#include "string_ids/writers.h"
#include "translation/blocks/redacted_replacement.h"
#include "writers/dictionaries/steno_dict.h"
#include "writers/dictionaries/stentura_dix.h"
#include "writers/links/external.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// What the transfer program is told: "dictionary from" and two letters for the system.
std::string CommandWordOf(int system) {
  // In the order of the systems' strings.
  constexpr std::string_view kCodes[] = {"PP", "X2", "OC", "VC", "CP", "AD", "X5", "AC",
                                         "TM", "SC", "PC", "BD", "CM", "MC", "OJ", "TC",
                                         "XG", "CS", "SV", "CC", "C2", "IC", "ST"};
  static_assert(str::kSystemPremierPowerOzpc + std::size(kCodes) == str::kSystemStenturaFormat + 1);
  return "DF" + std::string(kCodes[system - str::kSystemPremierPowerOzpc]);
}

bool Tell(int message, const fs::path& file) {
  ShowAlert(message, Buttons::kOk, PathText(file));
  return false;
}

/// Makes a dictionary of `count` entries. `read` fills in the key and the text of the entry with
/// this number, or returns false to leave it out.
bool StoreEntries(const fs::path& origin, const fs::path& target, LayoutId layout, int count,
                  const std::function<bool(int, DixEntry&)>& read) {
  if (count == 0) return Tell(str::kNothingToImport, origin);
  return UseDictionary(target, [&](CDixDoc& dictionary) {
    {
      const auto progress = StartProgress(cmd::kConvert, str::kConverting, false);
      progress->SetRange(0, count);
      const CDixDoc::Batch batch(dictionary);
      dictionary.store().MarkAllIndexesStale();
      for (int i = 0; i < count; progress->Advance(++i)) {
        DixEntry entry;
        entry.SetLayout(layout);
        if (read(i, entry) && !entry.key.empty()) dictionary.StoreEntry(std::move(entry));
      }
    }
    dictionary.UpdateAllViews();
    return dictionary.SaveDictionary();
  });
}

/// Puts a proofreader's marks into a transcript. `import` says how many changes it has made.
void ImportMarks(const fs::path& origin, const fs::path& transcript,
                 const std::function<Result(CEngDoc&, int&)>& import) {
  if (!PathExists(transcript)) {
    Tell(str::kNoTranscriptForMarks, transcript);
    return;
  }
  ChangeTranscript(transcript, [&](CEngDoc& document) {
    int changes = 0;
    return ReportConversion({import(document, changes)}) &&
           (changes > 0 || Tell(str::kNoProofreadingMarks, origin));
  });
}

}  // namespace

void FileConversion::ConvertFromOtherSystem() {
  if (choices_.system == str::kSystemXec5) {
    if (choices_.file_type == ConversionChoices::kNotes) {
      ReportConversion(ConversionResult::UndefinedSystem({}));
      return;
    }
    std::string name;
    if (!AskForName(str::kEnterFileName, name) || name.empty()) return;
    choices_.files = {StoredPath(name + ".NT", user_.ResolveFolder("FLOPPY"))};
  }
  if (choices_.system == str::kSystemTrellisMobileProofreading) {
    for (const std::u16string& name : choices_.cloud_names) {
      if (!ImportTrellisMarks(name)) return;
    }
    return;
  }
  for (const Path& file : choices_.files) {
    if (!ImportFile(file)) return;
  }
}

bool FileConversion::ImportFile(const Path& file) {
  const int system = choices_.system;
  const bool is_transcript = choices_.file_type == ConversionChoices::kTranscripts;
  if (system == str::kSystemQuorvexV8) {
    ConvertVersion8File(file);
  } else if (choices_.file_type == ConversionChoices::kNotes) {
    ImportNotes(file);
  } else if (system == str::kSystemRtfFile || system == str::kSystemAscii) {
    const std::string_view extension = system == str::kSystemRtfFile ? "rtf" : "txt";
    const Path named =
        HasExtension(file, ToUpperCase(extension)) ? file : WithExtension(file, extension);
    if (is_transcript) {
      ImportTranscript(named, [&](const CEngDoc& document) {
        return ReadTranscriptFile(named, document, links_.ask_text_options);
      });
    } else if (system == str::kSystemAscii && named != file) {
      Tell(str::kNothingToImport, file);
    } else {
      ImportDictionaryFile(named, named);
    }
  } else if (system == str::kSystemEBookProofreading) {
    ImportEbookMarks(file);
  } else if (is_transcript) {
    ImportForeignTranscript(file);
  } else if (system == str::kSystemPassport) {
    return HasExtension(file, "PDX") ? ImportPassportDictionary(file)
                                     : !Tell(str::kNothingToImport, file);
  } else if (system == str::kSystemStenturaFormat && HasExtension(file, "DCT")) {
    return ImportStenturaDictionary(file);
  } else {
    return ImportForeignDictionary(file);
  }
  return true;
}

// Notes and transcripts ---------------------------------------------------------------------------

void FileConversion::ImportNotes(const Path& file) {
  const int system = choices_.system == str::kSystemProcat ? str::kSystemStenocat : choices_.system;
  const Path target = user_.ResolveFolder("NOT", BaseNameOf(file) + ".not");
  ConvertNotes(file, target, system);
}

void FileConversion::ImportTranscript(const Path& origin, const TranscriptReader& read) {
  const Path target = InJobFolder(origin, ".qvx");
  if (IsSameFile(origin, target)) {
    ReportConversion(ConversionResult::OwnTarget(origin));
    return;
  }
  bool stopped_short = false;
  const auto read_and_note = [&](const CEngDoc& document) {
    std::optional<ImportedTranscript> imported = read(document);
    if (imported && !IsReadable(*imported, GetFileSize(origin)) &&
        ShowAlert(str::kHardlyReadable, Buttons::kYesNoSafe, PathText(origin)) != Answer::kYes) {
      imported.reset();
    }
    stopped_short = imported && imported->stopped_short;
    return imported;
  };
  const auto append = [&](CEngDoc& document) {
    const std::optional<ImportedTranscript> imported = read_and_note(document);
    CDocHandle end(document);
    end.MoveToDocumentEnd();
    if (imported) imported->InsertAt(end, {});
    return imported.has_value();
  };
  const ExistingFile existing =
      AskAboutExisting(target, GetPresentVersion(target), FileVersion::Of(origin));
  if (existing == ExistingFile::kCancel) return;
  if (existing == ExistingFile::kOverwrite && !MayReplaceRedacted(target, nullptr)) return;
  const bool is_done = existing == ExistingFile::kAppend
                           ? ChangeTranscript(target, append)
                           : MakeTranscriptFile(target, user_, read_and_note);
  if (is_done && stopped_short) Tell(str::kImportStoppedShort, origin);
}

void FileConversion::ImportForeignTranscript(const Path& file) {
  const ScratchFolder folder;
  const Path work_file = folder.path() / "converted.rtf";
  const ConversionResult converted =
      CatTextConverter(*StartProgress(cmd::kConvert, str::kConverting, false))
          .Convert(file, work_file, choices_.system, CatTextConverter::kToRtf);
  if (!ReportConversion(converted)) return;
  ImportTranscript(file, [&](const CEngDoc& document) {
    auto imported = ReadTranscriptFile(work_file, document, links_.ask_text_options, file);
    if (imported) imported->DropEmptyStart();
    return imported;
  });
}

// Dictionaries ------------------------------------------------------------------------------------

void FileConversion::ImportDictionaryFile(const Path& origin, const Path& file) {
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  const Path target = InJobFolder(origin, ".dix");
  if (IsSameFile(origin, target)) {
    ReportConversion(ConversionResult::OwnTarget(origin));
    return;
  }
  CDixDoc* const main = links_.main_dictionary;
  bool is_main = false;
  const bool is_imported = UseDictionary(target, [&](CDixDoc& dictionary) {
    is_main = &dictionary == main;
    return ImportDictionary(dictionary, file, dictionaries, {.layout = layout(), .origin = origin});
  });
  if (!is_imported || !main || is_main ||
      ShowAlert(str::kMergeIntoMainDictionary, Buttons::kYesNo) != Answer::kYes) {
    return;
  }
  ImportReport report;
  report.Add(str::kTextsReplaced, MergeDictionary(*main, target, dictionaries));
  main->UpdateAllViews();
  report.Show();
}

bool FileConversion::ImportForeignDictionary(const Path& file) {
  const ScratchFolder folder;
  const Path work_file = folder.path() / StoredPath(BaseNameOf(file) + ".RTF").filename();
  std::optional<ConversionResult> own;
  const CExternal external(
      user_.program_folder(), [&](const Path& from, const Path& to, int system) {
        own = WriterRtfConverter(*StartProgress(cmd::kImportFile, str::kImporting))
                  .Convert(from, to, system);
        return own->IsDone();
      });
  // The transfer program reads the diskettes of two systems by itself, and is told how many.
  const bool reads_diskettes =
      choices_.system == str::kSystemXec5 || (choices_.system == str::kSystemCimarronPc &&
                                              choices_.location == ConversionChoices::kFloppy);
  const Path source =
      reads_diskettes ? user_.ResolveFolder("FLOPPY") / IntToString(choices_.diskettes) : file;
  const CExternal::Outcome outcome =
      external.Run(source, work_file, CommandWordOf(choices_.system));
  if (own && !ReportConversion(*own)) return !own->cancelled;
  if (outcome == CExternal::Outcome::kCancelled) return false;
  if (outcome == CExternal::Outcome::kNotStarted) {
    return Tell(str::kConversionNotAvailable, user_.program_folder() / CExternal::kProgramName);
  }
  if (outcome == CExternal::Outcome::kDone && PathExists(work_file)) {
    ImportDictionaryFile(file, work_file);
  } else {
    Tell(str::kTransferProgramFailed, file);
  }
  return true;
}

bool FileConversion::ImportStenturaDictionary(const Path& file) {
  CStenturaDix pair;
  // Opening would make a half that is missing.
  if (!IsRegularFile(file) || !IsRegularFile(WithExtension(file, "txt")) ||
      !pair.Open(Path(file).replace_extension())) {
    return Tell(str::kWriterDictionaryError, file);
  }
  StoreEntries(file, InJobFolder(file, ".dix"), layout(), pair.GetEntryCount(),
               [&](int, DixEntry& entry) { return pair.ReadNext(entry.key, entry.text); });
  return true;
}

bool FileConversion::ImportPassportDictionary(const Path& file) {
  if (!IsRegularFile(file)) return ReportConversion({FailureAt(file, "opened", ENOENT)});
  StenoDict passport;
  if (!passport.Open(file)) return false;
  bool is_sound = true;  // a damaged entry is told of, and one message is enough
  StoreEntries(file, InJobFolder(file, ".dix"), layout(), passport.GetCount(),
               [&](int number, DixEntry& entry) {
                 StenoDictEntry stored;
                 is_sound = is_sound && passport.ReadEntry(number, stored);
                 entry.key = stored.GetKeys();
                 entry.text = WStringToStdString(stored.GetText());
                 return is_sound;
               });
  return true;
}

// Proofreading ------------------------------------------------------------------------------------

void FileConversion::ImportEbookMarks(const Path& file) {
  ImportMarks(file, InJobFolder(file, ".qvx"), [&](CEngDoc& document, int& changes) {
    return ImportEbookProofreading(document, file, changes);
  });
}

bool FileConversion::ImportTrellisMarks(const std::u16string& name) {
  FileServiceClient& cloud = *links_.cloud;
  if (!cloud.LoadFile(name)) {
    cloud.ShowLastError();
    return false;
  }
  // It went out without an extension, so a period may be part of the job's name.
  const std::string job =
      GetFileNamePart(TextFromName(WideToUtf8(name.substr(name.rfind(u'/') + 1))));
  Path transcript = user_.ResolveFolder("JOB", job + ".qvx");
  if (!PathExists(transcript))
    transcript = user_.ResolveFolder("JOB", GetFileBaseName(job) + ".qvx");
  ImportMarks(WideToUtf8(name), transcript, [&](CEngDoc& document, int& changes) {
    const Result applied = ImportTrellisProofreading(document, cloud.data(), changes);
    return applied ? applied : Result::Failure(applied.reason() + '\n' + WStringToStdString(name));
  });
  return true;
}

}  // namespace quorvex
