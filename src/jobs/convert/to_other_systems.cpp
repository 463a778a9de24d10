#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/text/code_page.h"
#include "core/text/name_list.h"
#include "core/text/strings.h"
#include "document/document_registry.h"
#include "document/files/present_version.h"
#include "document/notes/notes_blocks.h"
#include "interchange/dictionaries/dictionary_export.h"
#include "interchange/exported_file.h"
#include "interchange/foreign_text.h"
#include "interchange/other_transcripts/cat_text_converter.h"
#include "interchange/other_transcripts/from_rtf.h"
#include "interchange/proofreading/ebook_proofreading.h"
#include "interchange/proofreading/trellis_proofreading.h"
#include "interchange/transcripts/transcript_export.h"
#include "jobs/convert/file_conversion.h"
#include "jobs/files/file_engine.h"
#include "session/cloud/file_service_client.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/interchange.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

/// One file with the paragraphs of both, in the styles of the first.
std::string JoinRtf(const std::string& first, const std::string& second) {
  constexpr std::string_view kHeaderEnd = "\r\n}\r\n";
  const std::size_t body = second.find(kHeaderEnd, second.find("{\\stylesheet"));
  const std::size_t end = first.rfind('}');
  if (body == std::string::npos || end == std::string::npos) return first + second;
  return first.substr(0, end) + "\\par\\pard\r\n" + second.substr(body + kHeaderEnd.size());
}

}  // namespace

void FileConversion::ConvertToOtherSystem() {
  if (choices_.file_type == ConversionChoices::kNotes) return ExportNotes();
  if (choices_.system == str::kSystemTrellisMobileProofreading) return ExportToTrellis();
  bool has_dictionary = false;
  for (const Path& file : choices_.files) {
    if (choices_.file_type == ConversionChoices::kTranscripts) {
      ExportTranscriptFile(file);
    } else {
      has_dictionary = ExportDictionaryFile(file) || has_dictionary;
    }
  }
  // They lie in a folder of their own, and the user takes them to his reader.
  if (!ebook_texts_.empty()) {
    ShowAlert(str::kEbookTextsAreHere, Buttons::kOk, ListNames(ebook_texts_));
  }
  // A writer holds one dictionary, and that is the main one.
  if (has_dictionary && choices_.system == str::kSystemStenturaFormat && links_.main_dictionary) {
    ExportDictionary(*links_.main_dictionary, {{}, DixExportFormat::kStentura}, user_,
                     DocumentRegistry::Get().dictionaries);
  }
}

void FileConversion::ExportNotes() {
  for (int number = 0; const Path& file : choices_.files) {
    if (!MayGoOut(file)) continue;
    const Path target = user_.ResolveFolder("WRITER", "FILE.00" + IntToString(number++));
    if (!ConvertNotes(file, target, choices_.system)) return;
  }
}

void FileConversion::ExportToTrellis() {
  bool is_complete = !choices_.files.empty();
  for (const Path& file : choices_.files) {
    std::u16string lines;
    const bool is_read = UseTranscript(file, [&](CEngDoc& document) {
      lines = ExportTrellisDocument(document);
      notice_.Add(document);
      return true;
    });
    const std::u16string name = u"unfiled/" + Utf8ToWide(NameFromText(BaseNameOf(file)));
    if (is_read && !links_.cloud->SaveFile(name, lines)) return;
    is_complete = is_complete && is_read;
  }
  if (is_complete) ShowAlert(str::kFileOperationComplete);
}

void FileConversion::ExportTranscriptFile(const Path& file) {
  const int system = choices_.system;
  if (system == str::kSystemEBookProofreading) {
    UseTranscript(file, [&](CEngDoc& document) {
      notice_.Add(document);
      AsciiFileJob job = MakeEbookJob(document, user_);
      job.lost_letters = &notice_.lost_letters;
      if (!WriteAsciiFile(document, user_, job)) return false;
      ebook_texts_.push_back(PathText(job.path));
      return true;
    });
    return;
  }
  const Path text = WithExtension(file, system == str::kSystemAscii ? "txt" : "rtf");
  if (!CatTextConverter::Knows(system, CatTextConverter::kFromRtf)) {
    ExportAsText(file, text);
    return;
  }
  const Path target = WithExtension(file, system == str::kSystemXec2001 ? "trf" : "ngl");
  const FileVersion coming = FileVersion::Of(file);
  if (PrepareTarget(target, coming, {}) != Overwriting::kGoOn) return;
  const ScratchFolder folder;
  const Path step = folder.path() / text.filename();
  if (!ExportAsText(file, step)) return;
  KeepOverwritten(target, coming, {});
  const ConversionResult converted =
      CatTextConverter(*StartProgress(cmd::kConvert, str::kConverting, false))
          .Convert(step, target, system, CatTextConverter::kFromRtf);
  if (const auto rtf = ReadImportedFile(step)) AddLostLetters(*rtf, notice_.lost_letters);
  // A text that is there already may be the user's own.
  if (ReportConversion(converted) && !PathExists(text)) {
    ReportConversion({CopyFileWhole(step, text)});
  }
}

/// Writes a transcript as RTF/CRE or plain text, by the target's extension.
bool FileConversion::ExportAsText(const Path& file, const Path& target) {
  const ExistingFile existing = AskAboutExisting(target, GetPresentVersion(target));
  if (existing == ExistingFile::kCancel) return false;
  const ScratchFolder folder;
  const Path made = folder.path() / target.filename();
  const bool is_made = UseTranscript(file, [&](CEngDoc& document) {
    notice_.Add(document);
    return ExportTranscript(ExportRange(document),
                            {made, nullptr, links_.pick_formats, &notice_.lost_letters}, user_);
  });
  const auto added = is_made ? ReadImportedFile(made) : std::nullopt;
  if (!added) return false;
  if (existing != ExistingFile::kAppend) {
    KeepOverwritten(target, {}, {});
    return WriteExportedFile(target, *added);
  }
  const auto earlier = ReadImportedFile(target);
  return earlier && WriteExportedFile(
                        target, IsRtfFile(target) ? JoinRtf(*earlier, *added) : *earlier + *added);
}

bool FileConversion::ExportDictionaryFile(const Path& file) {
  if (!PathExists(file)) return ReportConversion({FailureAt(file, "opened", ENOENT)});
  return UseDictionary(file, [&](CDixDoc& dictionary) {
    DictionaryExport job{WithExtension(file, "rtf"), DixExportFormat::kRtf};
    if (choices_.system == str::kSystemPassport) {
      // The writer finds its main dictionary by this name.
      const bool is_main = &dictionary == links_.main_dictionary;
      job = {is_main ? file.parent_path() / "Main Dictionary.pdx" : WithExtension(file, "pdx"),
             DixExportFormat::kPassport};
    } else if (!ConfirmOverwrite(job.file)) {
      return choices_.system == str::kSystemStenturaFormat;
    }
    return ExportDictionary(dictionary, job, user_, DocumentRegistry::Get().dictionaries);
  });
}

}  // namespace quorvex
