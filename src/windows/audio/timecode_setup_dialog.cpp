#include "windows/audio/timecode_setup_dialog.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLineEdit>

#include "audio/transcript/timecodes.h"
#include "command_ids.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "dialog_ids/audio.h"
#include "settings/user_set.h"
#include "windows/audio/timecode_spin.h"

namespace quorvex {
namespace {

std::int32_t AtMostADay(std::int64_t ms) {
  return static_cast<std::int32_t>(std::clamp<std::int64_t>(ms, -kDayMs, kDayMs));
}

}  // namespace

CTCSetDlg::CTCSetDlg(PageLayout& layout, std::vector<FontEntry>& fonts, const CMMThread& audio,
                     const CDocHandle* cursor, QWidget* parent)
    : CDialogExt(dlg::kTimecodeSetup, parent) {
  using namespace dlg::timecode_setup;
  SetCaptionIcon(cmd::kEditTimecodes);
  BindTimecode(kStart, layout.time_start);
  BindTimecode(kOffset, layout.timecode_offset);
  Bind(kClockRate, layout.ms_per_second);
  BindChoice(kFrequency, layout.time_frequency, {0, 1, 2, 3, 4, 5, 6});
  Bind(kSize, layout.time_size);
  BindChoice(kAbsolute, layout.time_style, {0, 1, 2});
  BindChoice(kTwelve, GetUserSet().settings.document.hour_range, {0, 1, 2});

  auto* const offset = &Control<QLineEdit>(kOffset);
  SetCustomControl(kOffsetSpin, new TimecodeSpin(offset, [this, offset](int delta) {
                     StepTimecode(*offset, *offset, delta);
                     StoreValues();
                   }));
  EnableControl(kSync, cursor && audio.EstimatePlayPosition());
  OnClick(kSync, [this, &layout, &audio, stamp = cursor ? GetAudioStamp(*cursor) : 0] {
    layout.timecode_offset = AtMostADay(audio.EstimatePlayPosition().value_or(stamp) - stamp);
    ShowValues();
  });
  OnClick(kFont, [this, &layout, &fonts] {
    const int font = GetUserSet().PickFont(fonts, layout.time_font);
    if (font < 0) return;
    layout.time_font = static_cast<std::uint8_t>(font);
    StoreValues();
  });
  OnClick(kCalculator, [this] { RunDialog(CTcCalcDlg(this)); });
}

/// Binds a time to a field. The field shows frames, so the time changes only if the text does, and
/// otherwise keeps its milliseconds.
void CTCSetDlg::BindTimecode(int id, std::int32_t& ms) {
  Bind([this, id, &ms] { SetText(id, FormatTimecode(ms)); },
       [this, id, &ms] {
         if (GetText(id) != FormatTimecode(ms)) ms = AtMostADay(ParseTimecodeMs(GetText(id)));
       });
}

CTcCalcDlg::CTcCalcDlg(QWidget* parent) : CDialogExt(dlg::kTimecodeCalculator, parent) {
  using namespace dlg::timecode_calculator;
  SetChecked(kPlus);
  const auto calculate = [this] {
    const std::int64_t second = ParseTimecodeMs(GetText(kSecond));
    SetText(kResult, FormatTimecode(ParseTimecodeMs(GetText(kFirst)) +
                                    (IsChecked(kMinus) ? -second : second)));
  };
  for (const int id : {kFirst, kSecond, kPlus, kMinus}) OnChange(id, calculate);
  calculate();
  OnClick(kCopy, [this] { QGuiApplication::clipboard()->setText(ToQt(GetText(kResult))); });
}

}  // namespace quorvex
