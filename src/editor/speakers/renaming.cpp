#include "editor/speakers/renaming.h"

#include <optional>
#include <utility>

#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/undo_recorder.h"
#include "document/model/name_places.h"
#include "document/model/name_times.h"
#include "document/model/names_in_labels.h"
#include "document/model/speakers.h"
#include "document/model/stroke_order.h"
#include "editor/speakers/parting.h"
#include "editor/table_steps.h"
#include "string_ids/translation.h"
#include "translation/session/later_names.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

/// A crash must not undo what the user has just changed.
void SaveNow(const CEngDoc& document) {
  CTranThread* const session = GetTranslationSession(document);
  if (session) session->KeepCorrectedSpeakers();
}

/// Gives those whose earlier names are the same as after a change what they had before it.
void RestorePast(const std::vector<SpeakerEntry>& before, const std::vector<SpeakerEntry>& after,
                 std::vector<SpeakerEntry>& now) {
  const std::vector<SpeakerEntry> were = PlaceAsIn(now, before);
  const std::vector<SpeakerEntry> are = PlaceAsIn(now, after);
  for (std::size_t i = 0; i < now.size(); ++i) {
    if (now[i].past == are[i].past) now[i].past = were[i].past;
  }
}

/// The first paragraph that begins behind that many strokes.
std::optional<CDocHandle> FindBehind(CEngDoc& document, int strokes) {
  CDocHandle at(document);
  for (int before = 0; before < strokes;) {
    before += at.GetParagraph().GetUnitCount();
    if (!at.StepParagraph(true)) return std::nullopt;
  }
  return at;
}

}  // namespace

SpeakerRenaming::SpeakerRenaming(std::string_view old_name, std::string_view new_name)
    : SpeakerRenaming(StdStringToWString(old_name), StdStringToWString(new_name)) {}

SpeakerRenaming::SpeakerRenaming(std::u16string_view old_name, std::u16string_view new_name,
                                 int row)
    : old_name_(old_name), new_name_(new_name), row_(row) {}

void SpeakerRenaming::RenameAll(CEngDoc& document) const {
  AsOneStep(document, [&] {
    const Parting parting = RenameInList(document, 0);
    if (parting.IsNeeded()) {
      CorrectHisLabels(CDocHandle(document), parting);
    } else {
      std::vector<std::u16string> labels = document.header().labels;
      const std::u16string name = WithNamesOfLabels(document, new_name_);
      for (std::u16string& label : labels) {
        label = RenameInLabel(document.header(), label, old_name_, name);
      }
      ChangeLabels(document, std::move(labels));
    }
  });
  SaveNow(document);
}

void SpeakerRenaming::RenameFrom(CDocHandle at) const {
  const Parting parting =
      RenameInList(at.GetDocument(), CountStrokesBeforeSpeech(at.GetParagraph()));
  CorrectHisLabels(at, parting);
}

void SpeakerRenaming::RenameForward(const CDocHandle& at) const {
  at.IsAtDocumentEnd() ? RenameWhatFollows(at.GetDocument()) : RenameFrom(at);
}

void SpeakerRenaming::RenameWhatFollows(CEngDoc& document) const {
  // As long as nobody hears the machine, words wait that he has said before.
  if (!IsMachineHeard(document)) document.translation()->WriteWaitingWords();
  RenameInList(document, CountWrittenStrokes(document));
  SaveNow(document);
}

/// Makes Undo restore the name in the speaker list, too. Otherwise the speaker's next stroke would
/// bring the new name back.
Parting SpeakerRenaming::RenameInList(CEngDoc& document, int strokes) const {
  const std::string old_name = WStringToStdString(old_name_);
  const std::string new_name = WStringToStdString(new_name_);
  const SpeakerLists was(document.header());
  KeepNameForLabels(document, new_name_);
  const int written = CountWrittenStrokes(document);
  UndoRecorder::OnUndo(document, [&document, renaming = *this, was, written] {
    renaming.TakeBack(document, was, written);
  });
  const bool is_renamed = RenameInSpeakerList(document, old_name, new_name, strokes, row_);
  Parting parting(document, old_name, was.speakers);
  // Who is only told apart from somebody else was so before, too.
  const bool holds_from_here = parting.IsNeeded() || IsMachineHeard(document);
  if (is_renamed) KeepNameTime(document, strokes, holds_from_here);
  if (is_renamed && parting.HasSpokenLast()) RenameInLiveText(document, old_name, new_name);
  return parting;
}

/// What was written since, behind that many strokes, gets the old name, too. Restored labels may
/// have been in use for others meanwhile.
void SpeakerRenaming::TakeBack(CEngDoc& document, const SpeakerLists& was, int strokes) const {
  const std::string new_name = WStringToStdString(new_name_);
  const std::vector<SpeakerEntry> renamed = document.header().speakers;
  TakeBackRenaming(document, was.speakers, new_name);
  TakeBackFormer(document, was.former);
  const Parting parting(document, new_name, renamed);
  if (const auto since = FindBehind(document, strokes); since && parting.HasRenamed()) {
    SpeakerRenaming(new_name_, old_name_).CorrectHisLabels(*since, parting);
    CorrectLabels(*since, nullptr, [&](const CParagraph& paragraph) {
      return parting.FindNamed(paragraph) == Parting::Who::kOther;
    });
  }
  if (parting.IsNeeded() && parting.HasSpokenLast()) {
    RenameInLiveText(document, new_name, WStringToStdString(old_name_));
  }
  SaveNow(document);
}

/// Nobody leaves the list by Undo, so those who have left since stand behind the others.
void SpeakerRenaming::TakeBackFormer(CEngDoc& document,
                                     const std::vector<SpeakerEntry>& was) const {
  std::vector<SpeakerEntry>& former = document.EditHeaderKeepingLayout().former_speakers;
  const StrokeOrder order(document);
  for (std::size_t i = 0; i < former.size(); ++i) {
    if (i < was.size()) {
      former[i] = was[i];
    } else {
      RenameIn({}, former[i], WStringToStdString(new_name_), WStringToStdString(old_name_), order);
    }
  }
}

void SpeakerRenaming::CorrectLabels(const CDocHandle& at, const CDocHandle& end) const {
  CorrectLabels(at, &end, [](const CParagraph&) { return true; });
}

void SpeakerRenaming::RenameBetween(const CDocHandle& at, const CDocHandle& end) const {
  CorrectList(at, end);
  CorrectLabels(at, end);
}

void SpeakerRenaming::CorrectList(const CDocHandle& at, const CDocHandle& end) const {
  CEngDoc& document = at.GetDocument();
  CDocHandle behind(at);
  bool has_next = true;
  while (has_next) {
    behind.SetBeforeParagraphStart();
    if (!behind.IsBefore(end)) break;
    has_next = behind.StepParagraph(true);
  }
  const int strokes =
      has_next ? CountStrokesBeforeSpeech(behind.GetParagraph()) : CountWrittenStrokes(document);
  const SpeakerLists before(document.header());
  KeepNameForLabels(document, new_name_);
  CorrectSpeakerList(document, WStringToStdString(old_name_), WStringToStdString(new_name_),
                     {CountStrokesBeforeSpeech(at.GetParagraph()), strokes});
  const SpeakerLists after(document.header());
  UndoRecorder::OnUndo(document, [&document, before, after] {
    TranscriptHeader& header = document.EditHeaderKeepingLayout();
    RestorePast(before.speakers, after.speakers, header.speakers);
    RestorePast(before.former, after.former, header.former_speakers);
  });
}

/// In doubt a label stays, unless nobody else has the old name.
void SpeakerRenaming::CorrectHisLabels(const CDocHandle& at, const Parting& parting) const {
  CorrectLabels(at, nullptr, [&](const CParagraph& paragraph) {
    return !parting.IsNeeded() || parting.FindNamed(paragraph) == Parting::Who::kRenamed;
  });
}

void SpeakerRenaming::CorrectLabels(CDocHandle at, const CDocHandle* end,
                                    const std::function<bool(const CParagraph&)>& is_meant) const {
  const std::u16string name = WithNamesOfLabels(at.GetDocument(), new_name_);
  do {
    at.SetBeforeParagraphStart();
    if (end && !at.IsBefore(*end)) break;
    if (at.IsPrintCommand()) continue;
    const std::u16string label = at.GetDocument().GetPghLabel(at.GetParagraphLabel());
    const std::u16string renamed = RenameInLabel(at.GetDocument().header(), label, old_name_, name);
    if (renamed == label || !is_meant(at.GetParagraph())) continue;
    SetSpeakerLabel(at, renamed);
    LeaveParagraph(at);
  } while (at.StepParagraph(true));
  at.GetDocument().UpdateAllViews(UpdateHint::kLayout);
  SaveNow(at.GetDocument());
}

bool KeepsName(const std::string& name, const std::string& other, const std::string& key) {
  std::string text = LoadResString(str::kOtherSpeaker);
  ReplaceAll(text, "%s", name);
  ReplaceAll(text, "%1", other);
  ReplaceAll(text, "%2", key);
  return ShowAlert(str::kDictionariesNameOthers, Buttons::kYesNo, text) != Answer::kNo;
}

void NameSpeaker(CDocHandle& at, const std::u16string& name) {
  SetSpeakerLabel(at, name);
  SaveNow(at.GetDocument());
}

}  // namespace quorvex
