#include "translation/text/tran_state.h"

#include "core/text/code_page.h"
#include "document/model/names_in_labels.h"
#include "document/model/speakers.h"
#include "settings/user_set.h"

namespace quorvex {

TranState TranState::AtStart(const CUserSet& user) {
  const DocumentSettings& document = user.settings.document;
  const auto place = static_cast<std::size_t>(document.default_pgh);
  const PghFormatData format =
      place < document.pgh_formats.size() ? document.pgh_formats[place] : PghFormatData{};
  TranState state;
  state.previous.code = TranCode::kText;
  state.next_format = format.next < 0 ? kSpeakerContinuation : format.next;
  state.after_colloquy = format.base != kPghQuestion;
  return state;
}

CTranEntry* TranState::LastWaiting() {
  if (!behind_conflict.empty()) return &behind_conflict.back().unit;
  if (conflict.IsWaiting()) return &conflict;
  return held.IsWaiting() ? &held : nullptr;
}

int TranState::CountWaitingStrokes() const {
  int strokes =
      (held.IsWaiting() ? held.strokes : 0) + (conflict.IsWaiting() ? conflict.strokes : 0);
  for (const WaitingUnit& waiting : behind_conflict) strokes += waiting.unit.strokes;
  return strokes;
}

void TranState::HideWaiting() {
  held.takes_hidden_place = held.IsWaiting();
  conflict.takes_hidden_place = conflict.IsWaiting();
  for (WaitingUnit& waiting : behind_conflict) waiting.unit.takes_hidden_place = true;
}

void TranState::RenameSpeaker(const TranscriptHeader& header, const std::string& old_name,
                              const std::string& new_name) {
  const std::u16string old_label = StdStringToWString(old_name);
  const std::u16string new_label = StdStringToWString(new_name);
  const auto rename = [&](std::string& text) {
    if (text.empty()) return;
    text =
        WStringToStdString(RenameInLabel(header, StdStringToWString(text), old_label, new_label));
  };
  if (held.IsParagraph()) rename(held.text);
  for (WaitingUnit& waiting : behind_conflict) {
    if (waiting.unit.IsParagraph()) rename(waiting.unit.text);
  }
  rename(question_examiner);
  rename(answer_examiner);
}

void TranState::SetSpeakers(const SpeakersInText& speakers) {
  next_format = speakers.next_format;
  after_colloquy = speakers.after_colloquy;
  speaker_seen = speakers.speaker_seen;
  question_examiner = speakers.examiner;
}

void TranState::FollowCorrections(const SpeakersInText& then, const SpeakersInText& now) {
  const auto follow = [](auto& known, const auto& was, const auto& is) {
    if (known == was) known = is;
  };
  follow(next_format, then.next_format, now.next_format);
  follow(after_colloquy, then.after_colloquy, now.after_colloquy);
  follow(speaker_seen, then.speaker_seen, now.speaker_seen);
  follow(question_examiner, then.examiner, now.examiner);
}

int TranState::DropLastWaiting() {
  CTranEntry* const last = LastWaiting();
  const int strokes = last->strokes;
  if (behind_conflict.empty()) {
    *last = {};
  } else {
    behind_conflict.pop_back();
  }
  return strokes;
}

}  // namespace quorvex
