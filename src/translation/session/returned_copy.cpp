#include "translation/session/returned_copy.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "core/prompts.h"
#include "core/text/chars.h"
#include "document/document_registry.h"
#include "document/editing/insert_document.h"
#include "document/editing/split_join.h"
#include "document/files/job_files.h"
#include "document/job/source_entries.h"
#include "document/model/name_places.h"
#include "document/model/stroke_identity.h"
#include "document/model/translation_moves.h"
#include "string_ids/translation.h"
#include "translation/session/closing_block.h"
#include "translation/session/later_version.h"
#include "translation/session/live_mark.h"
#include "translation/strokes/stroke_source.h"
#include "writers/notes/note_doc.h"

namespace quorvex {
namespace {

/// Where the text of the last strokes begins. Nothing when the transcript ends with others than the
/// notes.
std::optional<CDocHandle> FindSittings(CEngDoc& later, const CNoteDoc& notes, int first) {
  CParagraph* at = &later.GetLastParagraph();
  std::size_t stroke = at->units().all().size();
  for (int i = notes.GetStrokeCount(); i > first; --i) {
    while (stroke == 0) {
      at = at->Previous();
      if (!at) return {};
      stroke = at->units().all().size();
    }
    const auto note = ReadNote(notes, i - 1);
    const ParagraphUnit& unit = at->units().all()[--stroke];
    if (!note || IdentifyStroke(ParagraphUnit(*note)) != IdentifyStroke(unit)) return {};
  }
  CDocHandle start(later, *at, -1);
  const auto& units = at->units().all();
  const auto before = std::ranges::count_if(units.begin(), units.begin() + std::ptrdiff_t(stroke),
                                            &ParagraphUnit::IsCounted);
  if (before > 0) MoveToStroke(start, static_cast<int>(before));
  return start;
}

bool HasHeading(const CEngDoc& transcript, const CParagraph& heading) {
  const CParagraph* at = &transcript.GetLastParagraph();
  while (at && at->GetPlainText() != heading.GetPlainText()) at = at->Previous();
  return at != nullptr;
}

/// Whoever was given another name since then has it from there on.
void TakeLaterNames(CEngDoc& transcript, const CEngDoc& later) {
  std::vector<SpeakerEntry>& speakers = transcript.EditHeaderKeepingLayout().speakers;
  for (const SpeakerEntry& speaker : later.header().speakers) {
    if (speaker.master.empty()) continue;
    const auto known = std::ranges::find(speakers, speaker.master, &SpeakerEntry::master);
    if (known == speakers.end()) {
      speakers.push_back(speaker);
    } else if (ListShownNames(speaker).contains(known->current)) {
      *known = speaker;
    }
  }
}

void Append(CEngDoc& transcript, CEngDoc& later, CDocHandle start) {
  const bool goes_on = !start.IsBeforeParagraphStart();
  if (goes_on) SplitParagraph(start, false);
  const CParagraph* first = start.paragraph();
  // What was typed in front of it has no strokes.
  const auto is_new_heading = [&](const CParagraph* heading) {
    return heading && heading->units().all().empty() && !HasHeading(transcript, *heading);
  };
  while (!goes_on && is_new_heading(first->Previous())) first = first->Previous();
  const std::u16string before = first->Previous() ? first->Previous()->GetPlainText() : u"";
  std::vector<ParagraphContent> sittings;
  for (; first; first = first->Next()) sittings.push_back(first->GetContent());
  later.SetParagraphs(std::move(sittings));

  CDocHandle at(transcript);
  at.MoveToDocumentEnd();
  CParagraph& last = at.GetParagraph();
  if (!goes_on && !before.empty() && IsOneOf(before.back(), u".?!")) {
    CloseSentence(at, before.back());
    at.MoveToDocumentEnd();
  }
  InsertParagraphs(at, later, {.whole_paragraphs = true, .own_times = true});
  if (!goes_on) return;
  CDocHandle seam(transcript, *last.Next());
  JoinWithPreviousParagraph(seam);
  SpaceSeam(seam);
}

}  // namespace

bool TakeLaterSittings(CEngDoc& transcript) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(GetNotesOfJob(transcript.GetPath()));
  if (!notes) return false;
  const std::optional<int> first = FindFirstAdded(transcript, *notes);
  const auto later = first && ComesFrom(transcript, *notes)
                         ? ReadLaterVersion(transcript.GetPath(), transcript, *notes, 0)
                         : nullptr;
  const auto start = later ? FindSittings(*later, *notes, *first) : std::nullopt;
  // Whoever has reverted the transcript may want to be rid of what was done there.
  const bool is_wanted =
      start && ShowAlert(str::kTakeCorrectedText, Buttons::kYesNo) != Answer::kNo;
  if (is_wanted) {
    TakeOverRedactions(transcript, *notes, *first);
    TakeOutClosingBlock(transcript);
    TakeLaterNames(transcript, *later);
    transcript.Get<SourceEntries>().Add(GetSourceEntries(*later));
    Append(transcript, *later, *start);
    transcript.SetInfoString(DocInfoKey::kClosingBlock,
                             later->GetInfoString(DocInfoKey::kClosingBlock));
    LeaveOutNotes(transcript);  // they are in the text now
  } else if (later && !start) {
    ShowAlert(str::kCorrectionsAreLeftBehind);
  }
  open.Close(notes);
  return is_wanted;
}

}  // namespace quorvex
