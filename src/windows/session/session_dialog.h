#pragma once

#include <optional>
#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

class SharedSession;

/// Name, password and visibility of a session that the user is about to host. OK closes it only
/// when the server has said that the name is free, or the user insists.
class CSessionDlg : public CDialogExt {
 public:
  CSessionDlg(SharedSession& session, QWidget* parent);

  void OnCheckReply(bool is_free, const std::u16string& name);

  void accept() override;

 private:
  /// Why the session can't be created so; empty when it can.
  std::u16string FindObstacle() const;

  SharedSession& session_;
  std::optional<std::u16string> name_in_use_;
};

}  // namespace quorvex
