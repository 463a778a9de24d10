#pragma once

#include <array>
#include <string>
#include <string_view>

#include "windows/kit/wizard.h"

namespace quorvex {

class CUserSet;

/// Short forms of a full name, to name the user's files with: "John Smith" gives John, JohnS,
/// JSmith.
std::array<std::string, 3> OfferShortNames(std::string_view full_name);

/// Asks for the two names that a new user is made of.
class CWizNewUser : public CWizDlg {
 public:
  explicit CWizNewUser(QWidget* parent = nullptr);

  std::string full_name;
  std::string short_name;  ///< empty when the user gave none

 protected:
  void ExchangePage() override;
  void NextPage() override;
};

/// Connects what the user settings ask of the windows about users: the names of a new one, and
/// which one to open. `CUserSet::CreateOrPickUser` then leads through the first start.
void ConnectUserDialogs(CUserSet& user);

}  // namespace quorvex
