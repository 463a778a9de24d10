#include "windows/realtime/output_dialog.h"

#include <QComboBox>
#include <algorithm>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "dialog_ids/output.h"
#include "realtime/out_real.h"
#include "realtime/output_choices.h"
#include "realtime/output_types.h"
#include "settings/user_set.h"
#include "settings/values/input_choices.h"
#include "string_ids/core.h"
#include "string_ids/realtime.h"
#include "string_ids/settings.h"
#include "string_ids/writers.h"
#include "windows/kit/folder_browser.h"
#include "windows/writers/com_dialog.h"
#include "windows/writers/device_setup.h"
#include "writers/modem/tapi_control_center.h"

namespace quorvex {
namespace {

using namespace dlg::output_format;

}  // namespace

COutDlg::COutDlg(const OutputSettings& preset, QWidget* parent)
    : CDialogExt(dlg::kOutputFormat, parent), output(preset) {
  Bind([this] { SetNumber(kType, output.output_type); }, [] {});
  BindConnection();
  Bind(kHeader, output.header);
  BindText();
  BindDisplay();
  BindCaptions();
  EnableByType();
  ShowReceiver();
  OnUserChange(kType, [this] { ChooseType(); });
  OnUserChange(kConnection, [this] { ChooseConnection(); });
  OnClick(kSetup, [this] { SetUpConnection(); });
  OnClick(kEditCommands, [this] { EditEncoderCommands(); });
}

/// In the list of connections, the modems come after the others. The last row adds a modem.
void COutDlg::BindConnection() {
  const auto show = [this] {
    auto& connections = Control<QComboBox>(kConnection);
    const QSignalBlocker quiet(connections);
    while (connections.count() > kFirstModem) connections.removeItem(kFirstModem);
    for (const auto& [id, name] : CTapiControlCenter::Get().GetDeviceNames()) {
      connections.addItem(ToQt(name), id);
    }
    connections.addItem(ResourceText(str::kAddModem));
    SetNumber(kConnection, output.connection_type < kFirstModem
                               ? output.connection_type
                               : connections.findData(output.device_id));
  };
  const auto store = [this] {
    const int row = GetNumber(kConnection);
    const QVariant modem = Control<QComboBox>(kConnection).currentData();
    if (modem.isValid()) output.device_id = modem.toInt();
    if (modem.isValid() || (row >= 0 && row < kFirstModem)) output.connection_type = row;
  };
  Bind(show, store);
}

void COutDlg::ChooseConnection() {
  StoreValues();
  if (GetNumber(kConnection) == Control<QComboBox>(kConnection).count() - 1) {
    if (const std::optional<int> id = AddModem(this)) {
      output.connection_type = kFirstModem;
      output.device_id = *id;
    }
    ShowValues();
  }
  ShowReceiver();
}

void COutDlg::BindText() {
  Bind(kApplyEdits, output.apply_edits);
  Bind(kDenySaving, output.deny_saving);
  Bind(kBackspaces, output.allow_backspaces);
  Bind(kAllCaps, output.all_caps);
  Bind(kAutoDial, output.auto_dial);
  Bind(kAudio, output.audio);
  Bind(kForceMargins, output.force_margins);
  Bind(kLeftMargin, output.left_margin);
  Bind(kRightMargin, output.right_margin);
  Bind(kIndentation, output.indentation);
  for (const int id : {kLeftMargin, kRightMargin, kIndentation}) {
    EnableWhen(id, [this] { return IsChecked(kForceMargins); });
  }
}

void COutDlg::BindDisplay() {
  Bind(kFlushDelay, output.flush_word_delay);
  Bind(kTimeout, output.timeout_to_blank);
  Bind(kWaitTime, output.wait_time_to_blank);
  Bind(kMaximumWpm, output.maximum_wpm);
  Bind(kStartingRow, output.starting_row);
  Bind(kTotalRows, output.total_rows);
  Bind(kMaxRows, output.max_rows);
  Bind(kAttribute, output.attribute);
  Bind(kForeground, output.foreground);
  Bind(kBackground, output.background);
}

void COutDlg::BindCaptions() {
  Bind(kEncoder, output.encoder);
  Bind([this] { SetText(kChannel, output.caption_channel); },
       [this] { output.caption_channel = ToUpperCase(GetText(kChannel)); });
  Bind(kMode, output.mode);
  Bind(kHangupMode, output.hangup_mode);
  BindChoice(kRollUpCaptions, output.caption_mode, {kRollUp, kPopOn});
  Bind(kPreSend, output.pre_send);
  Bind(kUniformBoxes, output.uniform_boxes);
  Bind(kSemiTransparent, output.semi_transparent);
  Bind(kAutoBlock, output.auto_block);
  Bind(kReiteration, output.mode_reiteration);
}

void COutDlg::EnableByType() {
  const std::pair<OutputOption, std::vector<int>> uses[] = {
      {kEditsOption, {kApplyEdits}},
      {kBoxesOption, {kUniformBoxes}},
      {kAttributeOption, {kAttribute}},
      {kForegroundOption, {kForeground}},
      {kTimeoutOption, {kTimeout, kWaitTime}},
      {kRowsOption, {kStartingRow, kTotalRows}},
      {kPreSendOption, {kPreSend}},
      {kEncoderOption,
       {kBackground, kMode, kSemiTransparent, kAutoBlock, kRollUpCaptions, kPopOnCaptions,
        kHangupMode, kEncoder, kChannel, kReiteration}},
      {kAudioOption, {kAudio}},
  };
  const unsigned options = GetOutputType(output.output_type).options;
  for (const auto& [option, controls] : uses) {
    for (const int id : controls) EnableControl(id, (options & option) != 0);
  }
}

void COutDlg::ChooseType() {
  StoreValues();
  ChooseOutputType(output, GetNumber(kType));
  ShowValues();
  EnableByType();
  ShowReceiver();
}

void COutDlg::ShowReceiver() {
  std::string text = DescribeConnection(output);
  text.erase(0, text.find_first_not_of(", "));
  SetText(kReceiver, text);
  EnableControl(kSetup, output.connection_type != kSession);
}

/// Where nothing can be written, as on a full disk or a share that isn't there, the folder is to be
/// another one.
bool COutDlg::IsWritingSharedFile() const {
  if (!running || running->GetSharedFile().empty()) return false;
  const OutputStatus status = running->GetStatus(Clock::Get().Steady());
  return status.state == OutputStatus::State::kConnected && status.trouble.empty();
}

void COutDlg::SetUpConnection() {
  StoreValues();
  if (output.connection_type == kComPort) {
    RunDialog(CComDlg(
        {output.port, output.baud_rate, output.parity, output.data_bits, output.stop_bits}, this));
  } else if (output.connection_type == kSharedFile) {
    IsWritingSharedFile() ? RenameSharedFile(*running) : AskForFolder();
  } else if (output.connection_type == kTcp) {
    AskForHost();
  } else if (ShowModemConfigDialog(output.device_id, this)) {
    ShowValues();
  }
  ShowReceiver();
}

void COutDlg::accept() {
  StoreValues();
  const CTapiDevice* const modem = CTapiControlCenter::Get().GetDevice(output.device_id);
  if (output.connection_type >= kFirstModem && modem && modem->GetDeviceConfigText().empty()) {
    ShowModemConfigDialog(output.device_id, this);
  }
  CDialogExt::accept();
}

void COutDlg::AskForFolder() {
  std::filesystem::path folder = StoredPath(GetFolderPart(output.address));
  if (folder.empty()) folder = GetUserSet().ResolveFolder("JOB");
  if (!BrowseForFolder(this, folder)) return;
  output.address = PathText(folder / (output.output_type == kOutLaw ? "File.law" : "File.cic"));
}

void COutDlg::AskForHost() {
  OutputSettings host = output;
  std::string port = IntToString(host.port);
  if (!AskForText(str::kInternetAddress, host.address)) return;
  // Encoders' addresses are mostly told as "10.1.2.3:4000". Those of IPv6 have more colons.
  const std::size_t colon = host.address.find(':');
  const std::string behind = colon == std::string::npos ? "" : host.address.substr(colon + 1);
  if (!behind.empty() && std::ranges::all_of(behind, IsDigitChar)) {
    port = behind;
    host.address.resize(colon);
  }
  if (!AskForPortNumber(port) || !AskForText(str::kUserName, host.login_name) ||
      (!host.login_name.empty() && !AskForText(str::kPassword, host.login_password))) {
    return;
  }
  host.port = StringToInt(port);
  output = host;
}

void COutDlg::EditEncoderCommands() {
  StoreValues();
  const std::string& channel = output.caption_channel;
  if (channel != "CC1" && channel != "CC3") return;
  TranslationSettings& user = GetUserSet().settings.translation;
  const bool blocks = output.mode != 0;
  std::string& commands = channel == "CC1" ? (blocks ? user.cc_block1 : user.cc_pass1)
                                           : (blocks ? user.cc_block3 : user.cc_pass3);
  AskForText(str::kOutputClosedCaptioning, commands,
             std::string(blocks ? " Block" : " Pass") + " mode for " + channel + ":");
}

}  // namespace quorvex
