#pragma once

#include "editor/find/find_request.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class EditSession;

/// Asks what to find, and what to put in its place. On a label it begins with that paragraph's
/// format.
class CFindDlg : public CDialogExt {
 public:
  CFindDlg(EditSession& edit, QWidget* parent);

  FindRequest GetRequest() const;

  void accept() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  /// The values in the list of paragraph formats that aren't formats.
  enum class Scope { kEverywhere = -1, kParagraph, kPrintCommand };

  void ShowPosition();
  void OnChangeFindText();
  void OnPositionClicked();
  void OnScopeClicked(Scope scope);
  void ShowScope(Scope scope, int row);
  void PickSpeaker();
  void EnterSteno();

  EditSession& edit_;
  Scope scope_ = Scope::kEverywhere;
  StenoOutline steno_;
  bool has_typed_ = false;
};

}  // namespace quorvex
