#include "windows/settings/pages/input_page.h"

#include <QComboBox>

#include "command_ids.h"
#include "core/text/strings.h"
#include "dialog_ids/settings.h"
#include "settings/values/input_choices.h"
#include "string_ids/settings.h"
#include "string_ids/settings_pages.h"
#include "string_ids/writers.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/folder_browser.h"
#include "windows/settings/pages/key_map_dialog.h"
#include "windows/writers/adjust_writer_dialog.h"
#include "windows/writers/com_dialog.h"
#include "windows/writers/device_setup.h"
#include "writers/writer_options.h"

namespace quorvex {
namespace {

using namespace dlg::input_page;

constexpr int kOfferedLayouts[] = {0, 9, 13, 1, 2, 5, 3, 16, 4, 8, 7, 10};

}  // namespace

CUInputDlg::CUInputDlg(const SheetContext& context)
    : SheetPage(dlg::kInputPage, cmd::kReadNotes, OnEscape::kKeepTyped, context) {
  TranslationSettings& input = settings().translation;
  BindWriter();
  BindLayout();
  BindChoice(kRealtimeLink, input.writer_realtime_device, {0, 1, 2, 3, 4});
  BindChoice(kReadLink, input.writer_reading_device, {0, 1, 2, 3, 4});
  Bind(kSpellCaps, input.spell_mode_cap);
  Bind(kStitchCaps, input.stitch_mode_cap);
  Bind(kMarkText, input.mark_tran);
  BindStrokes(kDelete, kDeleteSteno, input.delete_stroke);
  BindStrokes(kAutomark, kAutomarkSteno, input.automark_stroke);
  BindStrokes(kDivision, kDivisionSteno, input.partition_stroke);
  BindStrokes(kKeyMode, kKeyModeSteno, input.keymode_stroke);
  BindStrokes(kCorrection, kCorrectionSteno, input.correctionmode_stroke);
  BindStrokes(kSpellMode, kSpellModeSteno, input.spellmode_stroke);
  BindStrokes(kStitchMode, kStitchModeSteno, input.stitchmode_stroke);

  OnButton(kTest, [this] { TestWriter(); });
  OnButton(kFormat, [this] { FormatWriterDisk(this); });
  DisableWhileTranslating(context, *this, kFormat);
  OnButton(kRealtimeSetup, [this] { SetUpRealtimeLink(); });
  OnButton(kReadSetup, [this] { SetUpReadLink(); });
  OnButton(kKeyMap, [this] { RunDialog(CKeyMapDlg(context_.user, this)); });
}

void CUInputDlg::BindWriter() {
  auto& writers = Control<QComboBox>(kWriter);
  for (const QString& choice : ResourceText(str::kWriterChoices).split(',')) {
    writers.addItem(choice.section('=', 0, 0), choice.section('=', 1).toInt());
  }
  TranslationSettings& input = settings().translation;
  const auto show = [this, &writers, &input] {
    SetNumber(kWriter, writers.findData(input.current_writer));
    ShowControl(kFormat, HasDiskToFormat(input.current_writer));
  };
  Bind(show, [] {});
  OnUserChange(kWriter, [show, &writers, &input] {
    ChooseWriter(input, writers.currentData().toInt());
    show();
  });
}

void CUInputDlg::BindLayout() {
  auto& layouts = Control<QComboBox>(kLayout);
  for (const int id : kOfferedLayouts)
    layouts.addItem(ResourceText(str::kKeyboardStandard + id), id);
  auto& layout = settings().translation.writer_language;
  Bind([this, &layouts, &layout] { SetNumber(kLayout, layouts.findData(int{layout.Get()})); },
       [] {});
  OnUserChange(kLayout, [this, &layouts, &layout] {
    Exchange([&] { layout = static_cast<LayoutId>(layouts.currentData().toInt()); });
  });
}

/// While a translation uses the writer, a second connection would fail. So its own connection is
/// opened anew, and the user tests the writer by writing on.
void CUInputDlg::TestWriter() {
  if (const CEngDoc* document = context_.frame.FindTranslatingDocument()) {
    if (CTranThread* session = GetTranslationSession(*document)) session->ReopenWriter();
  } else {
    RunDialog(CWriterAdjDlg(this));
  }
}

void CUInputDlg::SetUpSerialPort() {
  TranslationSettings& input = settings().translation;
  RunDialog(CComDlg({input.writer_port, input.writer_baud, input.writer_parity,
                     input.writer_databits, input.writer_stopbits},
                    this));
}

void CUInputDlg::SetUpRealtimeLink() {
  if (ChooseWriterDevice()) return;
  TranslationSettings& input = settings().translation;
  const auto device = static_cast<WriterDevice>(input.writer_realtime_device);
  if (input.current_writer == kSpeechWriter) {
    context_.dialogs.speech_options(this);
  } else if (device == WriterDevice::kSerial) {
    SetUpSerialPort();
  } else if (device == WriterDevice::kTcp) {
    AskForPortNumber(input.writer_input_port);
  }
}

void CUInputDlg::SetUpReadLink() {
  TranslationSettings& input = settings().translation;
  const auto device = static_cast<WriterDevice>(input.writer_reading_device);
  if (device == WriterDevice::kSerial) {
    SetUpSerialPort();
  } else if (device == WriterDevice::kTcp) {
    AskForText(str::kInternetAddress, input.writer_input_address);
    AskForPortNumber(input.writer_input_port);
  } else if (device == WriterDevice::kFolder) {
    std::filesystem::path folder = context_.user.ResolveFolder("WRITER");
    if (BrowseForFolder(this, folder)) context_.user.SetNamedFolder("WRITER", folder);
  }
}

}  // namespace quorvex
