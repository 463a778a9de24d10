#include "editor/speakers/renaming.h"

#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/undo_recorder.h"
#include "document/job/job_dictionaries.h"
#include "editor/table_steps.h"

namespace quorvex {
namespace {

std::u16string AsLabel(std::u16string_view name) {
  std::u16string label(name);
  std::ranges::replace_if(
      label, [](char16_t c) { return c < u' '; }, u' ');
  std::erase(label, u'_');
  return label;
}

bool IsWholeNameInLabel(std::u16string_view label, std::size_t at, std::u16string_view name) {
  if (name.empty() || !label.substr(at).starts_with(name)) return false;
  if (at > 0 && IsWordChar(label[at - 1])) return false;
  const std::size_t next = label.find_first_not_of(u' ', at + name.size());
  return next == label.npos || !IsWordChar(label[next]);
}

}  // namespace

SpeakerRenaming::SpeakerRenaming(std::string_view old_name, std::string_view new_name, int slot)
    : SpeakerRenaming(StdStringToWString(old_name), StdStringToWString(new_name), slot) {}

SpeakerRenaming::SpeakerRenaming(std::u16string_view old_name, std::u16string_view new_name,
                                 int slot)
    : spellings_{{AsLabel(old_name), AsLabel(new_name)},
                 {CapitalizeWordStarts(AsLabel(old_name)), CapitalizeWordStarts(AsLabel(new_name))},
                 {std::u16string(old_name), AsLabel(new_name)}},
      old_name_(WStringToStdString(old_name)),
      new_name_(WStringToStdString(new_name)),
      slot_(slot) {}

std::u16string SpeakerRenaming::Rename(std::u16string_view label) const {
  // The text isn't searched again after a replacement, since the new name may contain the old one.
  std::u16string renamed;
  for (std::size_t at = 0; at < label.size();) {
    const auto found = std::ranges::find_if(spellings_, [&](const Spelling& spelling) {
      return IsWholeNameInLabel(label, at, spelling.old_name);
    });
    if (found == spellings_.end()) {
      renamed += label[at++];
    } else {
      renamed += found->new_name;
      at += found->old_name.size();
    }
  }
  return renamed;
}

void SpeakerRenaming::RenameAll(CEngDoc& document) const {
  std::vector<std::u16string> labels = document.header().labels;
  for (std::u16string& label : labels) label = Rename(label);
  AsOneStep(document, [&] {
    RestoreNameOnUndo(document);
    ChangeLabels(document, std::move(labels));
  });
}

/// Makes Undo restore the name in the speaker list, too. Otherwise the speaker's next stroke would
/// bring the new name back.
void SpeakerRenaming::RestoreNameOnUndo(CEngDoc& document) const {
  UndoRecorder::OnUndo(document, [&document, slot = slot_, was = old_name_, now = new_name_] {
    const auto& speakers = document.header().speakers;
    if (slot < 0 || slot >= std::ssize(speakers) || speakers[slot].current != now) return;
    document.EditHeaderKeepingLayout().speakers[slot].current = was;
    if (document.user().settings.edit.save_speakers) AddSpeakersToJobDictionary(document);
    document.SyncSession();
  });
}

void SpeakerRenaming::RenameFrom(CDocHandle at, const CDocHandle* end) const {
  RestoreNameOnUndo(at.GetDocument());
  do {
    at.SetBeforeParagraphStart();
    if (end && !at.IsBefore(*end)) break;
    if (at.IsPrintCommand()) continue;
    const std::u16string label = at.GetDocument().GetPghLabel(at.GetParagraphLabel());
    const std::u16string renamed = Rename(label);
    if (renamed == label) continue;
    SetSpeakerLabel(at, renamed);
    LeaveParagraph(at);
  } while (at.StepParagraph(true));
  at.GetDocument().UpdateAllViews(UpdateHint::kLayout);
}

}  // namespace quorvex
