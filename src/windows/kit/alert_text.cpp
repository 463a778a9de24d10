#include "windows/kit/alert_text.h"

#include <algorithm>

#include "core/resources.h"
#include "core/text/strings.h"
#include "string_ids/kit.h"

namespace quorvex {
namespace {

constexpr std::size_t kMostButtons = 4;

}  // namespace

AlertText ReadAlert(std::string message, std::string_view extra) {
  std::vector<std::string> parts = SplitString(message, '|');
  for (std::string& part : parts) ReplaceAll(part, "%s", extra);
  AlertText alert{parts[0]};
  if (parts.size() < 2) return alert;
  const std::string& code = parts[1];
  alert.can_silence = code.starts_with('1');
  alert.has_help = code.size() > 1 && code[1] != '0';
  alert.labels.assign(parts.begin() + 2, parts.end());
  std::erase(alert.labels, "");
  return alert;
}

std::vector<AlertButton> AlertButtons(const AlertText& alert, Buttons buttons) {
  const AlertButton ok{LoadResString(str::kButtonOk), Answer::kOk};
  const AlertButton cancel{LoadResString(str::kButtonCancel), Answer::kCancel};
  const AlertButton yes{LoadResString(str::kButtonYes), Answer::kYes};
  const AlertButton no{LoadResString(str::kButtonNo), Answer::kNo};
  switch (buttons) {
    case Buttons::kOk:
      return {ok};
    case Buttons::kOkCancel:
      return {ok, cancel};
    case Buttons::kYesNoCancel:
    case Buttons::kYesNoCancelSafe:
      return {yes, no, cancel};
    case Buttons::kYesNo:
    case Buttons::kYesNoSafe:
      return {yes, no};
    case Buttons::kRetryCancel:
      return {{LoadResString(str::kButtonRetry), Answer::kRetry}, cancel};
    case Buttons::kOwnLabels:
    case Buttons::kOwnLabelsSafe:
      break;
  }
  std::vector<AlertButton> own;
  for (const std::string& label : alert.labels) {
    if (own.size() < kMostButtons) own.push_back({label, static_cast<int>(own.size())});
  }
  // If the labels are missing, the message still gets OK, so that it can be closed.
  if (own.empty()) own.push_back({ok.label, 0});
  return own;
}

std::size_t DefaultButton(Buttons buttons, std::size_t count) {
  if (buttons == Buttons::kOwnLabelsSafe) return count - 1;
  return buttons == Buttons::kYesNoSafe || buttons == Buttons::kYesNoCancelSafe ? 1 : 0;
}

}  // namespace quorvex
