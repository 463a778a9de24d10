#pragma once

#include <array>
#include <string>
#include <string_view>

#include "windows/kit/wizard.h"

namespace quorvex {

class CUserSet;

/// Offers short forms of a full name, with which the user's files can be named: John, JohnS and
/// JSmith for "John Smith".
std::array<std::string, 3> OfferShortNames(std::string_view full_name);

/// Asks for the full name and the short name of a new user.
class CWizNewUser : public CWizDlg {
 public:
  explicit CWizNewUser(QWidget* parent = nullptr);

  std::string full_name;
  std::string short_name;  ///< empty when the user hasn't given one

 protected:
  void ExchangePage() override;
  void NextPage() override;
};

/// Connects the dialogs that the user settings need: for the names of a new user, and for choosing
/// the user to open. With them, `CUserSet::CreateOrPickUser` leads through the first start.
void ConnectUserDialogs(CUserSet& user);

}  // namespace quorvex
