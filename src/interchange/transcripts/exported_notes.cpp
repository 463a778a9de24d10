#include "interchange/transcripts/exported_notes.h"

#include <algorithm>

#include "core/files/scratch_folder.h"
#include "document/document_registry.h"
#include "document/model/redaction.h"
#include "interchange/foreign_text.h"
#include "settings/user_set.h"
#include "translation/session/session_modes.h"
#include "translation/strokes/pending_strokes.h"

namespace quorvex {
namespace {

/// For every counted stroke of the paragraph, whether it goes out.
std::vector<bool> ChooseStrokes(const ExportedPart& part) {
  const CParagraph& paragraph = part.paragraph();
  std::vector<bool> chosen(static_cast<std::size_t>(paragraph.CountEntries()));
  const auto choose = [&](int first, int end) {
    const int count = paragraph.CountEntries();
    std::fill(chosen.begin() + std::min(first, count), chosen.begin() + std::min(end, count), true);
  };
  for (const VisibleRun& run : part.GetRunsWithOwnStrokes()) {
    choose(run.strokes.first, run.strokes.end());
  }
  // Strokes behind the last word still wait for their translation. They go out, too.
  const int length = paragraph.GetTextLength();
  const bool hides_last = HidesRedacted(part.at.GetDocument()) && HidesStrokes(paragraph, length);
  if (part.end >= length && !hides_last) {
    choose(paragraph.GetStrokeNumberAt(length).end(), paragraph.CountEntries());
  }
  return chosen;
}

/// The flags of a stroke in the notes. They tell whoever translates the notes again that a stroke
/// was typed into some window or has run a command: it is no testimony, and no outline reaches over
/// it. Strokes that begin or end a mode aren't marked, since they must do so again.
std::uint8_t MarkInNotes(const ParagraphUnit& unit, const TranslationSettings& settings) {
  const bool is_command = unit.mark == PendingStrokes::kCommand;
  const StrokeMode mode = GetModeBehind(KeyBytes(unit.keys), StrokeMode::kNormal, settings);
  if (!is_command || mode != StrokeMode::kNormal) return kRulesApplied;
  return kRulesApplied | kWroteNoText | kPauseFollows;
}

/// Adds the strokes that go out. A stroke that was taken back may have been meant for the word
/// before it or the one behind, so it goes out only if both do.
void AppendStrokes(CNoteDoc& notes, const ExportedPart& part) {
  const std::vector<bool> chosen = ChooseStrokes(part);
  const TranslationSettings& settings = part.at.GetDocument().user().settings.translation;
  std::size_t next = 0;
  for (const ParagraphUnit& unit : part.paragraph().units().all()) {
    const bool is_counted = unit.IsCounted();
    const bool goes_with_next = next == chosen.size() || chosen[next];
    const bool goes_with_last = is_counted || next == 0 || chosen[next - 1];
    if (goes_with_next && goes_with_last) {
      TimedStroke stroke = unit.ToStroke();
      stroke.stroke.flags = MarkInNotes(unit, settings);
      notes.AppendStroke(stroke);
    }
    if (is_counted) ++next;
  }
}

}  // namespace

// The notes are made in a folder of their own, since a file that exists would be added to.
std::optional<std::string> MakeNotes(const ExportRange& range) {
  const ScratchFolder folder;
  const std::filesystem::path path = folder.path() / "export.not";
  auto& open_notes = DocumentRegistry::Get().notes;
  std::shared_ptr<CNoteDoc> notes = open_notes.Open(path);
  if (!notes) return std::nullopt;
  const bool done =
      ForEachParagraph(range, [&](const ExportedPart& part) { AppendStrokes(*notes, part); });
  return open_notes.Close(notes) && done ? ReadImportedFile(path) : std::nullopt;
}

}  // namespace quorvex
