#include "windows/audio/timecode_dialog.h"

#include <QLineEdit>

#include "command_ids.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "dialog_ids/audio.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/typing_gap.h"
#include "editor/edit_session.h"
#include "windows/audio/timecode_spin.h"

namespace quorvex {
namespace {

using namespace dlg::edit_timecodes;

std::string AbsoluteText(const ParagraphTime& time) {
  return FormatTimecode(TimeBytesToMs(time.time));
}

std::string RelativeText(const ParagraphTime& time) {
  return FormatTimecode(ShownElapsed(time.elapsed));
}

}  // namespace

CTCDlg::CTCDlg(EditSession& edit, const CMMThread& audio, QWidget* parent)
    : CDialogExt(dlg::kEditTimecodes, parent) {
  SetCaptionIcon(cmd::kEditTimecodes);
  AddSpins();
  const bool has_block = !edit.block.IsEmpty();
  ShowControl(kHint, has_block);
  ShowControl(kRange, has_block);
  // Capturing the present time makes no sense for a block, whose times are shifted and not set.
  EnableControl(kCapture, !has_block);
  OnClick(kCapture, [this, &edit, &audio] { Capture(edit.document(), audio); });
  if (has_block) {
    silent_since_ = FindSilentStart(edit.block.start(), edit.block.end());
    const auto show = [this, start = edit.block.start().GetTime(),
                       end = edit.block.end().GetTime()] { ShowRange(start, end); };
    for (const int id : {kAbsolute, kRelative}) OnChange(id, show);
  } else {
    time_ = edit.cursor.GetTime();
  }
  ShowTime();
  FocusControl(kAbsolute);
}

void CTCDlg::AddSpins() {
  auto* const absolute = &Control<QLineEdit>(kAbsolute);
  auto* const relative = &Control<QLineEdit>(kRelative);
  const auto spin_of = [](QLineEdit* field) {
    return new TimecodeSpin(field, [field](int delta) { StepTimecode(*field, *field, delta); });
  };
  SetCustomControl(kAbsoluteSpin, spin_of(absolute));
  SetCustomControl(kRelativeSpin, spin_of(relative));
  SetCustomControl(kBothSpin, new TimecodeSpin(nullptr, [absolute, relative](int delta) {
                     const QLineEdit& unit = absolute->hasFocus() ? *absolute : *relative;
                     for (QLineEdit* field : {absolute, relative})
                       StepTimecode(*field, unit, delta);
                   }));
}

void CTCDlg::ShowTime() {
  SetText(kAbsolute, AbsoluteText(time_));
  SetText(kRelative, RelativeText(time_));
}

void CTCDlg::ShowRange(const ParagraphTime& start, const ParagraphTime& end) {
  const TimeShift shift = GetShift();
  SetText(kAbsoluteStart, AbsoluteText(shift.Apply(start)));
  SetText(kAbsoluteEnd, AbsoluteText(shift.Apply(end)));
  SetText(kRelativeStart, RelativeText(shift.Apply(start)));
  SetText(kRelativeEnd, RelativeText(shift.Apply(end)));
}

void CTCDlg::Capture(CEngDoc& document, const CMMThread& audio) {
  const std::int32_t now = GetTimeOfDayMs();
  if (document.header().layout.time_start == 0) SetRecordingStart(document, now);
  // If this job is being recorded, the recording itself says how long it is: a pause makes it
  // shorter than the time since its start.
  const bool is_recorded =
      audio.IsRecording() && audio.GetRecordingName() == FindRecording(document);
  time_ = {MsToTimeBytes(now), is_recorded
                                   ? audio.GetRecordedMilliseconds()
                                   : SinceRecordingStart(document.header().layout.time_start, now)};
  ShowTime();
}

TimeShift CTCDlg::GetShift() const {
  return {ParseTimecodeMs(GetText(kAbsolute)), ParseTimecodeMs(GetText(kRelative)),
          GetText(kAbsolute) == "0", GetText(kRelative) == "0", silent_since_};
}

ParagraphTime CTCDlg::GetTime() const {
  ParagraphTime time = GetShift().Apply({});
  if (GetText(kAbsolute) == AbsoluteText(time_)) time.time = time_.time;
  if (GetText(kRelative) == RelativeText(time_)) time.elapsed = time_.elapsed;
  return time;
}

void EditTimecodes(EditSession& edit, const CMMThread& audio, QWidget* parent) {
  // Live text may move the cursor while the dialog is open, so the place is kept. Behind the last
  // word of a paragraph, the time of that word is meant.
  StayingPosition at(edit.cursor.IsAtParagraphEnd() ? LetterBefore(edit.cursor) : edit.cursor);
  const TextBlock block = edit.block;
  CTCDlg dialog(edit, audio, parent);
  if (!RunDialog(dialog)) return;
  edit.Change([&] {
    if (block.IsEmpty()) {
      SetTime(at, dialog.GetTime());
    } else {
      ShiftTimes(block.start(), block.end(), dialog.GetShift());
    }
  });
}

}  // namespace quorvex
