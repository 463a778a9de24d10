#include "windows/realtime/modem_calls.h"

#include <QApplication>
#include <QPointer>
#include <QTimer>
#include <utility>

#include "command_ids.h"
#include "realtime/links/modem_link.h"
#include "realtime/outputs.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/kit/qt_text.h"
#include "windows/realtime/phone_dialog.h"
#include "writers/modem/tapi_control_center.h"

namespace quorvex {
namespace {

using State = CTapiDevice::State;

class ModemCalls : public QObject {
 public:
  explicit ModemCalls(CMainFrame& frame) : frame_(frame), outputs_(*frame.host().outputs()) {}

  void RunPhoneBook() {
    const COutReal* const first = outputs_.first();
    RunPhoneDialog({first ? first->settings().device_id : -1});
  }

  std::unique_ptr<OutputLink> OpenLink(const OutputSettings& output) {
    if (output.auto_dial) wanted_.push_back({output.device_id});
    return std::make_unique<ModemLink>(output.device_id, [self = QPointer(this), output] {
      if (self) self->TellOfHangingUp(output.hangup_mode);
    });
  }

  void Pump() {
    CTapiControlCenter& center = CTapiControlCenter::Get();
    center.Pump();
    std::string callee;
    for (const auto& [id, name] : center.GetDeviceNames()) {
      CTapiDevice& device = *center.GetDevice(id);
      if (device.TakeLostCall()) OnLostCall(id);
      if (device.state() == State::kConnected) callee = device.callee();
    }
    ShowCallee(callee);
    // Queued, since the pump has to go on while the dialog is open.
    if (!wanted_.empty() && !dialog_) QTimer::singleShot(0, this, [this] { PlaceWantedCall(); });
  }

 private:
  struct Call {
    int device_id;
    bool was_lost = false;
  };

  /// A dialog that is still open, perhaps with a question of its own, dials again by itself.
  void OnLostCall(int device_id) {
    if (!dialog_ || !dialog_->UsesModem(device_id)) return wanted_.push_back({device_id, true});
    QTimer::singleShot(0, dialog_, [dialog = dialog_] { dialog->Redial(); });
  }

  void PlaceWantedCall() {
    if (wanted_.empty() || dialog_) return;
    const Call call = wanted_.front();
    std::erase_if(wanted_, [&](const Call& other) { return other.device_id == call.device_id; });
    const CTapiDevice* const device = CTapiControlCenter::Get().GetDevice(call.device_id);
    const bool is_free =
        device && (device->state() == State::kIdle || device->state() == State::kHangingUp);
    if (is_free && ModemLink::IsInUse(call.device_id)) RunPhoneDialog(call);
  }

  void RunPhoneDialog(const Call& call) {
    if (dialog_) return;
    QWidget* const modal = QApplication::activeModalWidget();
    CPhoneDlg dialog(call.device_id, outputs_, modal ? modal : &frame_);
    dialog_ = &dialog;
    if (call.was_lost) dialog.Redial();
    RunDialog(dialog);
  }

  /// Queued, since the link is closed while the outputs are being pumped.
  void TellOfHangingUp(int mode) {
    QTimer::singleShot(0, this, [this, mode] {
      outputs_.BroadcastToOutputs(CaptionModeText(mode), OutputEvent::kCaptionMode);
    });
  }

  /// Shows in the title of the caption preview who receives the captions.
  void ShowCallee(const std::string& callee) {
    QWidget* const preview = frame_.GetUtilityWindow(cmd::kCaptionPreview);
    if (!preview || (callee.empty() && preview_title_.isEmpty())) return;
    if (preview_title_.isEmpty()) preview_title_ = preview->windowTitle();
    preview->setWindowTitle(callee.empty() ? std::exchange(preview_title_, {}) : ToQt(callee));
  }

  CMainFrame& frame_;
  RealtimeOutputs& outputs_;
  std::vector<Call> wanted_;
  QPointer<CPhoneDlg> dialog_;  ///< null unless it is open
  QString preview_title_;       ///< the preview's usual title, while it shows who was called
};

}  // namespace

void AddModemCalls(CMainFrame& frame) {
  ModemCalls& calls = frame.services().Keep<ModemCalls>(frame);
  frame.commands().On(cmd::kPhoneNumbers, [&calls] { calls.RunPhoneBook(); });
  frame.host().outputs()->host().open_modem = [&calls](const OutputSettings& output) {
    return calls.OpenLink(output);
  };
  frame.pump().AddStep("Looking after modems", [&calls] { calls.Pump(); });
  frame.AddStage({"Prepare modems", {}, Doing([] { CTapiControlCenter::Get().Shutdown(); })});
}

}  // namespace quorvex
