#pragma once

#include <optional>
#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class SharedSession;

/// Asks for the name, password and visibility of a session that the user wants to host. OK closes
/// the dialog only when the server has said that the name is free, or when the user insists.
class CSessionDlg : public CDialogExt {
 public:
  CSessionDlg(SharedSession& session, QWidget* parent);

  void OnCheckReply(bool is_free, const std::u16string& name);

  void accept() override;

 private:
  /// Why a session with these values can't be created; empty when it can.
  std::u16string FindObstacle() const;

  SharedSession& session_;
  std::optional<std::u16string> name_in_use_;
};

}  // namespace quorvex
