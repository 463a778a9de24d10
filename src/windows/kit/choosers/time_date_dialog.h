#pragma once

#include <ctime>
#include <optional>
#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows a date and time in a format that the user picks or builds.
class CTimeDateDlg : public CDialogExt {
 public:
  explicit CTimeDateDlg(std::time_t moment, QWidget* parent = nullptr);

  std::string GetOutput() const;
  /// The format that the user has built. It is remembered for the next time.
  std::string GetFormat() const;

 private:
  void ShowMoment(const std::tm& moment);
  /// The date and time in the fields; nothing if the month has no such day.
  std::optional<std::tm> ReadMoment() const;
  void ShowOutput();
  void TakePreset();
  void AddCode();
};

/// Returns the text to insert; nothing when cancelled.
std::optional<std::u16string> AskForTimeDate(std::time_t moment, QWidget* parent);

}  // namespace quorvex
