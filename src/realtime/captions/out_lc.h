#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "realtime/out_real.h"

namespace quorvex {

/// Type 11: a scrolling LED display of two or three rows, which reads code page 437.
class COutLC : public COutReal {
 public:
  using COutReal::COutReal;
  bool IsClearedAtEnd() const override { return true; }
  bool ShowsLineAtItsEnd() const override { return true; }
  void SpareEmptyLine() override;

 protected:
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view letters) const override;
  void NewLine() override;
  std::string MakeRow(std::string_view text) const override;
  void Reset() override;
  void SetCaptionRows() override;
  void ColorChanged() override;
  void SetCaptionMode(int mode) override;
  void ClearScreen() override;
  void SendEncoderPing() override;

 private:
  bool line_has_text_ = false;
  bool spares_line_ = false;
};

}  // namespace quorvex
