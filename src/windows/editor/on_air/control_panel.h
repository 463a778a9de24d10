#pragma once

#include <QTimer>
#include <vector>

#include "realtime/captions/caption_panel.h"
#include "settings/values/paragraph_format.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CMainFrame;

/// "Caption Control Panel". Blanking, resetting, the encoder's mode and the transmit test act at
/// once, the rest with OK.
class CCPanelDlg : public CDialogExt {
 public:
  CCPanelDlg(CMainFrame& frame, const std::vector<PghFormatData>& formats, int preset,
             QWidget* parent);

  int format;  ///< the number of a preset; after OK, the caller has to apply it to the live text

  void done(int result) override;

 private:
  void BindPanel();
  void OnAction(int id, std::function<void()> action);
  void BlankDisplay();
  void ChangeMode();

  CMainFrame& frame_;
  RealtimeOutputs& outputs_;
  CaptionPanel panel_;
  QTimer test_;
};

}  // namespace quorvex
