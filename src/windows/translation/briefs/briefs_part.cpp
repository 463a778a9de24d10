#include "windows/translation/briefs/briefs_part.h"

#include "command_ids.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "translation/briefs/auto_briefs.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/auto_block_display.h"
#include "windows/frame/services/display_setup.h"
#include "windows/frame/services/info_display.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/run_dialog.h"
#include "windows/translation/briefs/brief_settings_dialog.h"
#include "windows/translation/briefs/brief_window.h"

namespace quorvex {

namespace {

class AutoBlockWindow final : public AutoBlockDisplay {
 public:
  explicit AutoBlockWindow(CMainFrame& frame) : frame_(frame), window_(new CPopWnd(&frame)) {
    window_->setWindowTitle("AutoBlocks");
  }

  void ShowAutoBlocks(std::string_view lines) override {
    constexpr int kInset = 50;
    std::string text(lines);
    ReplaceAll(text, "&", "&&");
    if (const InfoDisplay* const bar = FindService<InfoDisplay>()) window_->setFont(bar->GetFont());
    window_->SetMaximumTextWidth(frame_.frameGeometry().width() - 2 * kInset);
    window_->ShowText(text, frame_.frameGeometry().topLeft() + QPoint(kInset, kInset));
  }

 private:
  CMainFrame& frame_;
  CPopWnd* const window_;
};

void EditBriefSettings(QWidget* parent) {
  RunDialog(CABSetDlg(parent));
  GetMainFrame()->ApplySettings();
}

class BriefSettings final : public BriefSetup {
 public:
  void SetUpBriefs(QWidget* parent) override { EditBriefSettings(parent); }
};

void AddBriefCommands(CMainFrame& frame, CPopBriefWnd& window) {
  const auto why_no_briefs = [&window] {
    return window.FindBriefs() ? QString() : CPopBriefWnd::tr("No briefs are being suggested.");
  };
  const auto why_no_line = [&window, why_no_briefs] {
    return window.chosen_key().empty() ? CPopBriefWnd::tr("No brief is chosen.") : why_no_briefs();
  };
  const auto take_chosen = [&window] {
    return window.FindBriefs()->TakePendingBrief(window.chosen_key());
  };
  const auto offer_another = [&window, take_chosen] {
    window.FindBriefs()->AcceptBriefSuggestion(take_chosen(), AutoBriefs::Mode::kOffer);
  };
  const auto open_briefs = [&frame, &window] {
    const CDixDoc* const briefs = window.FindBriefs()->dictionary();
    if (briefs) frame.windows().Open(briefs->GetPathName(), DocumentKind::kDictionary);
  };
  CommandTable& commands = frame.commands();
  commands.On(cmd::kRemoveBrief, take_chosen).WhyNot(why_no_line);
  commands.On(cmd::kNewBriefSteno, offer_another).WhyNot(why_no_line);
  commands.On(cmd::kOpenBriefs, open_briefs).WhyNot(why_no_briefs);
  commands.On(cmd::kBriefSettings, [&frame] { EditBriefSettings(&frame); });
}

}  // namespace

void AddBriefsPart(CMainFrame& frame) {
  Services& services = frame.services();
  services.Offer<AutoBlockDisplay>(services.Keep<AutoBlockWindow>(frame));
  services.Offer<BriefSetup>(services.Keep<BriefSettings>());
  GetSettingsDialogs(services).auto_brief = EditBriefSettings;

  auto* const window = new CPopBriefWnd(frame);
  frame.pump().AddStep("Showing briefs", [window] { window->Refresh(); });
  QObject::connect(window, &CPopBriefWnd::BriefsChanged, window, [window] {
    InfoDisplay* const bar = FindService<InfoDisplay>();
    if (bar) bar->ShowBriefs(ToQt(window->text()).remove('\r'), window->font());
  });
  AddBriefCommands(frame, *window);
}

}  // namespace quorvex
