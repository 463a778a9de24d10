#include "translation/session/returned_copy.h"

#include <algorithm>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/name_list.h"
#include "document/document_registry.h"
#include "document/editing/insert_document.h"
#include "document/editing/split_join.h"
#include "document/files/job_files.h"
#include "document/files/transcript_data.h"
#include "document/job/source_entries.h"
#include "document/model/name_places.h"
#include "document/model/stroke_identity.h"
#include "document/model/translation_moves.h"
#include "layout/pages/running_paragraphs.h"
#include "string_ids/translation.h"
#include "translation/session/closing_block.h"
#include "translation/session/later_version.h"
#include "translation/session/live_mark.h"
#include "translation/session/merged_versions.h"
#include "translation/strokes/stroke_source.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// Where the text of a paragraph's strokes from this one on begins.
CDocHandle FindTextOf(CEngDoc& later, CParagraph& paragraph, std::size_t stroke) {
  CDocHandle start(later, paragraph, -1);
  const auto& units = paragraph.units().all();
  const auto before = std::ranges::count_if(units.begin(), units.begin() + std::ptrdiff_t(stroke),
                                            &ParagraphUnit::IsCounted);
  if (before > 0) MoveToStroke(start, static_cast<int>(before));
  return start;
}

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
  return FindTextOf(later, *at, stroke);
}

/// The same for all strokes behind the last one of an earlier version. Nothing when there are none.
std::optional<CDocHandle> FindSittings(CEngDoc& later, const CEngDoc& earlier) {
  const CParagraph* last = &earlier.GetLastParagraph();
  while (last && last->GetUnitCount() == 0) last = last->Previous();
  if (!last) return {};
  const std::string known = IdentifyStroke(last->units().all().back());
  std::optional<std::pair<CParagraph*, std::size_t>> next;
  for (CParagraph* at = &later.GetLastParagraph(); at; at = at->Previous()) {
    for (std::size_t stroke = at->units().all().size(); stroke > 0; --stroke) {
      if (IdentifyStroke(at->units().all()[stroke - 1]) == known) {
        return next ? std::optional(FindTextOf(later, *next->first, next->second)) : std::nullopt;
      }
      next = {at, stroke - 1};
    }
  }
  return {};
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

/// The further sittings of a later version, from a paragraph on.
struct LaterSittings {
  const CParagraph* first = nullptr;
  bool goes_on = false;  ///< the paragraph in front of them does
};

LaterSittings CutOff(const CEngDoc& transcript, CDocHandle start) {
  const bool goes_on = !start.IsBeforeParagraphStart();
  if (goes_on) SplitParagraph(start, false);
  const CParagraph* first = start.paragraph();
  // What was typed in front of it has no strokes.
  const auto is_new_heading = [&](const CParagraph* heading) {
    return heading && heading->units().all().empty() && !HasHeading(transcript, *heading);
  };
  while (!goes_on && is_new_heading(first->Previous())) first = first->Previous();
  return {first, goes_on};
}

void Append(CEngDoc& transcript, CEngDoc& later, const LaterSittings& added) {
  const CParagraph* first = added.first;
  const std::u16string before = first->Previous() ? first->Previous()->GetPlainText() : u"";
  std::vector<ParagraphContent> sittings;
  for (; first; first = first->Next()) sittings.push_back(first->GetContent());
  later.SetParagraphs(std::move(sittings));

  CDocHandle at(transcript);
  at.MoveToDocumentEnd();
  CParagraph& last = at.GetParagraph();
  if (!added.goes_on && !before.empty() && IsOneOf(before.back(), u".?!")) {
    CloseSentence(at, before.back());
    at.MoveToDocumentEnd();
  }
  InsertParagraphs(at, later, {.whole_paragraphs = true, .own_times = true});
  if (!added.goes_on) return;
  CDocHandle seam(transcript, *last.Next());
  JoinWithPreviousParagraph(seam);
  SpaceSeam(seam);
}

/// The paragraphs that have other words in both.
std::vector<CDocHandle> FindDifferences(CEngDoc& transcript, const CEngDoc& later) {
  std::vector<CDocHandle> places;
  for (CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    const CParagraph* const other = later.GetParagraphById(at->GetId());
    if (!other || other->GetPlainText() != at->GetPlainText()) places.emplace_back(transcript, *at);
  }
  return places;
}

/// Takes what a later version has that the transcript lacks: its sittings from `start` on, if there
/// are any, and what was corrected before them. Returns where both have other words now. Without
/// the version from which both have come, nobody can tell who has corrected what.
VersionConflicts TakeLater(CEngDoc& transcript, CEngDoc& later, CEngDoc* common,
                           const std::optional<CDocHandle>& start) {
  if (start) TakeOutClosingBlock(transcript);
  if (start && common) TakeOutClosingBlock(*common);
  const LaterSittings added = start ? CutOff(transcript, *start) : LaterSittings();
  VersionConflicts left = common ? MergeVersions(transcript, *common, later, added.first)
                                 : VersionConflicts{FindDifferences(transcript, later), {}};
  RedactLike(later, transcript, common && left.places.empty());
  TakeLaterNames(transcript, later);
  transcript.Get<SourceEntries>().Add(GetSourceEntries(later));
  if (!start) return left;
  Append(transcript, later, added);
  for (const DocInfoKey key : {DocInfoKey::kClosingBlock, DocInfoKey::kNotesInText}) {
    transcript.SetInfoString(key, later.GetInfoString(key));
  }
  return left;
}

/// Tells the user where the words of the later version aren't taken, and keeps that for her: backup
/// copies go one day.
void TellOfOtherWords(const CEngDoc& transcript, VersionConflicts left, const fs::path& later) {
  if (left.IsEmpty()) return;
  const fs::path kept = FindNameBeside(transcript.GetPath(), "other version");
  const Result copied = CopyFileWhole(later, kept);
  ShowExceptionMessage("", copied);
  std::ranges::sort(left.places, [](const auto& a, const auto& b) { return a.IsBefore(b); });
  std::vector<std::string> names;
  for (const std::u16string& name : left.names) names.push_back(WideToUtf8(name));
  for (const CDocHandle& at : left.places) {
    const std::string name = WideToUtf8(CiteLine(at));
    if (names.empty() || names.back() != name) names.push_back(name);
  }
  ShowAlert(str::kLaterWordsDiffer, Buttons::kOk,
            ListNames(names) + "\n\n" + LoadResString(str::kLaterVersionIsKept) + '\n' +
                PathText(copied ? kept : later));
}

std::shared_ptr<CEngDoc> Copy(const CEngDoc& transcript) {
  auto copy = std::make_shared<CEngDoc>(transcript.user());
  LoadSnapshot(*copy, TakeSnapshot(transcript));
  return copy;
}

bool ReadAlike(const CEngDoc& one, const CEngDoc& other) {
  const CParagraph* a = &one.GetFirstParagraph();
  const CParagraph* b = &other.GetFirstParagraph();
  for (; a && b; a = a->Next(), b = b->Next()) {
    if (a->GetText() != b->GetText() || a->GetFormat() != b->GetFormat() ||
        one.GetPghLabel(a->GetLabel()) != other.GetPghLabel(b->GetLabel())) {
      return false;
    }
  }
  return !a && !b;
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
  VersionConflicts left;
  if (is_wanted) {
    const auto common = ReadCommonVersion(transcript, *later);
    left = TakeLater(transcript, *later, common.get(), start);
    LeaveOutNotes(transcript);  // they are in the text now
    transcript.UpdateAllViews(UpdateHint::kLayout);
  } else if (later && !start) {
    ShowAlert(str::kCorrectionsAreLeftBehind);
  }
  open.Close(notes);
  ForgetReplacedVersions(transcript);
  if (is_wanted) TellOfOtherWords(transcript, std::move(left), later->GetPath());
  return is_wanted;
}

void OfferLaterVersion(CEngDoc& transcript) {
  const auto later = ReadReplacedVersion(transcript);
  if (!later) return;
  const auto common = ReadCommonVersion(transcript, *later);
  const auto take = [&](CEngDoc& target) {
    const auto source = Copy(*later);
    const auto base = common ? Copy(*common) : nullptr;
    return TakeLater(target, *source, base.get(),
                     FindSittings(*source, common ? *common : transcript));
  };
  const auto trial = Copy(transcript);
  const bool differs = !take(*trial).IsEmpty();
  const bool brings_more = !ReadAlike(*trial, transcript);
  const bool is_wanted =
      brings_more ? ShowAlert(str::kTakeLaterCorrections, Buttons::kYesNo) != Answer::kNo : differs;
  // Whoever has begun to write meanwhile is asked the next time.
  if (is_wanted && transcript.translation()) return;
  VersionConflicts left;
  if (is_wanted) left = take(transcript);
  transcript.UpdateAllViews(UpdateHint::kLayout);
  ForgetReplacedVersions(transcript);
  TellOfOtherWords(transcript, std::move(left), later->GetPath());
}

}  // namespace quorvex
