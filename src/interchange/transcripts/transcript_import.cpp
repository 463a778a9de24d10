#include "interchange/transcripts/transcript_import.h"

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/dos_text.h"
#include "document/model/paragraph_label.h"
#include "interchange/foreign_text.h"
#include "interchange/older/version8_transcript.h"
#include "interchange/rtf/rtf_head.h"
#include "interchange/rtf/rtf_reader.h"
#include "interchange/text/running_titles.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/interchange.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

std::string ExtensionOf(const fs::path& file) {
  return ToUpperCase(GetFileExtension(PathText(file)));
}

/// Whether the bytes are no text, which has no zeros but at its end: old programs fill a file up
/// with them.
bool IsBinary(std::string_view bytes) {
  return bytes.substr(0, bytes.find_last_not_of('\0') + 1).find('\0') != std::string_view::npos;
}

std::u16string DecodeText(std::string_view bytes) {
  if (auto text = ReadAsUtf8(bytes)) return std::move(*text);
  const bool is_escaped = bytes.starts_with('\\') || bytes.starts_with('\xFE') ||
                          bytes.find("\n\xFE") != std::string_view::npos;
  const bool is_dos = !is_escaped && HasHighBytes(bytes) && AskIfDosText();
  return is_dos ? DosToWide(bytes) : StdStringToWString(bytes);
}

}  // namespace

bool IsRtfFile(const fs::path& file) { return ExtensionOf(file) == "RTF"; }

bool IsVersion8Transcript(const fs::path& file) { return ExtensionOf(file) == "ENG"; }

std::optional<ImportedTranscript> ReadTranscriptFile(const fs::path& file, const CEngDoc& document,
                                                     const AskPlainTextOptions& ask,
                                                     const fs::path& origin) {
  const std::optional<std::string> content = ReadImportedText(file);
  if (!content) return std::nullopt;

  ImportedTranscript imported(document.header());
  if (IsVersion8Transcript(file)) {
    C8EngFile older;
    const Result opened = older.Open(file);
    ShowExceptionMessage({}, opened);
    if (!opened) return std::nullopt;
    imported = older.ReadAll(document, *StartProgress(cmd::kImportFile, str::kImporting));
  } else if (IsRtfFile(file) && ReadRtfHead(*content).kind == RtfHead::kDictionary) {
    ShowAlert(str::kRtfIsDictionary, Buttons::kOk, PathText(origin.empty() ? file : origin));
    return std::nullopt;
  } else if (IsRtfFile(file)) {
    const LayoutId layout = document.user().settings.translation.writer_language;
    ReadRtfTranscript(*content, {layout, GetSpeakerPad(document)}, imported,
                      *StartProgress(cmd::kConvert, str::kImporting));
  } else if (!IsBinary(*content)) {
    TextImportOptions options;
    options.start_line = document.header().layout.numbered_header_lines + 1;
    options.numbered_only = HasRunningTitles(StdStringToWString(*content));
    if (!ask(options)) return std::nullopt;
    const std::u16string text = DecodeText(*content);
    ReadPlainText(text, options, imported, *StartProgress(cmd::kImportFile, str::kImporting));
  }
  if (!imported.HasContent()) {
    ShowAlert(str::kNothingToImport, Buttons::kOk, PathText(origin.empty() ? file : origin));
    return std::nullopt;
  }
  return imported;
}

}  // namespace quorvex
