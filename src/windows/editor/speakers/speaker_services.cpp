#include "command_ids.h"
#include "core/text/code_page.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/speakers/seating_dialog.h"
#include "windows/editor/speakers/speaker_list_dialog.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/frame/services/speaker_editor.h"
#include "windows/frame/services/speaker_picker.h"

namespace quorvex {
namespace {

class Speakers final : public SpeakerEditor, public SpeakerPicker {
 public:
  explicit Speakers(CMainFrame& frame) : frame_(frame) {}

  void EditSpeakers(CEngDoc& document) override {
    CSpeakerListDlg dialog(CSpeakerListDlg::kFillInNames, &frame_, &document);
    RunSpeakerList(dialog, document);
  }

  std::optional<std::string> PickSpeaker(QWidget* parent, CEngDoc& document) override {
    CSpeakerListDlg dialog(CSpeakerListDlg::kPick, parent, &document);
    const std::optional<std::u16string> name = RunSpeakerList(dialog, document);
    return name ? std::optional(WStringToStdString(*name)) : std::nullopt;
  }

 private:
  CMainFrame& frame_;
};

}  // namespace

void AddSpeakerServices(CMainFrame& frame) {
  Speakers& speakers = frame.services().Keep<Speakers>(frame);
  frame.services().Offer<SpeakerEditor>(speakers);
  frame.services().Offer<SpeakerPicker>(speakers);
  GetSettingsDialogs(frame.services()).default_speakers = [](QWidget* parent) {
    RunDialog(CSpeakerListDlg(CSpeakerListDlg::kMasterList, parent));
  };
  frame.AddUtilityWindow(cmd::kSeating,
                         [&frame](QWidget* parent) { return new CSeatingDlg(frame, parent); });
}

}  // namespace quorvex
