#include "interchange/transcripts/transcript_export.h"

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/files/partial_texts.h"
#include "document/files/saving_for_copy.h"
#include "document/job/pending_globals.h"
#include "document/notes/deleted_sittings.h"
#include "interchange/exported_file.h"
#include "interchange/foreign_text.h"
#include "interchange/rtf/rtf_writer.h"
#include "interchange/text/caption_files.h"
#include "interchange/text/text_files.h"
#include "interchange/transcripts/exported_notes.h"
#include "string_ids/interchange.h"
#include "string_ids/realtime.h"

namespace quorvex {
namespace {

using Content = std::optional<std::string>;

Content MakeSccOfUser(const ExportRange& range, const TranscriptExport& job) {
  for (int i = 0; job.outputs && i < job.outputs->size(); ++i) {
    const COutReal& output = (*job.outputs)[i];
    if (output.type() != kOutCC) continue;
    if (!output.IsOpen()) return MakeScc(range, output.settings(), job.lost_letters);
    ShowAlert(str::kStopCaptioningFirst);
    return std::nullopt;
  }
  ShowAlert(str::kNoCaptionOutput);
  return std::nullopt;
}

/// What was struck or put under seal elsewhere can still be read from its strokes.
std::optional<ExportRange> ChooseStrokes(ExportRange range) {
  if (!HoldsDeletedPassage(range.start.GetParagraph(), range.end.GetParagraph())) return range;
  const int answer = ShowAlert(str::kDeletedStrokesGoOut, Buttons::kYesNoCancel,
                               PathText(range.document().GetPath().stem()));
  range.leaves_out_deleted = answer == Answer::kYes;
  return answer == Answer::kYes || answer == Answer::kNo ? std::optional(range) : std::nullopt;
}

Content MakeContent(const ExportRange& range, const TranscriptExport& job, CUserSet& user) {
  const std::string extension = ToUpperCase(GetFileExtension(PathText(job.file)));
  if (extension == "RTF" || extension == "NOT") {
    const auto with_strokes = ChooseStrokes(range);
    if (!with_strokes) return std::nullopt;
    return extension == "RTF" ? MakeRtfTranscript(*with_strokes) : MakeNotes(*with_strokes);
  }
  if (extension == "SCC") return MakeSccOfUser(range, job);
  if (extension == "XML") return MakeTtml(range);
  if (extension == "SMI") return MakeSami(range, Utf8ToWide(job.file.stem().string()));

  SpeechText speech = SpeechText::OfUser(user);
  if (!speech.IsEmpty() && !speech.ChooseFormats(range.document(), user, job.pick_formats)) {
    return std::nullopt;
  }
  if (extension == "TBX" || extension == "TLX") {
    return MakeLineFile(range, speech, job.lost_letters);
  }
  return extension == "HTM" ? MakeHtml(range, speech)
                            : MakePlainText(range, speech, job.lost_letters);
}

}  // namespace

bool ExportTranscript(const ExportRange& range, const TranscriptExport& job, CUserSet& user) {
  WaitForGlobalTask(range.document());
  SaveBeforeExport(range.document().GetPath());
  const Content content = MakeContent(range, job, user);
  if (!content || !WriteExportedFile(job.file, *content)) return false;
  if (!range.IsWhole()) KeepAsPartialText(job.file);
  return true;
}

}  // namespace quorvex
