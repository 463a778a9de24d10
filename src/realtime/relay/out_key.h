#pragma once

#include <memory>
#include <vector>

#include "realtime/out_real.h"

namespace quorvex {

/// Type 8: the text is typed into the program that has the keyboard. What a backspace, a line's end
/// and a paragraph are there, the user says with the macros "K:BACKSPACE", "K:LINEFEED" and
/// "K:PARAGRAPH". Without the first, Backspace is pressed.
class COutKey : public COutReal {
 public:
  COutKey(const OutputSettings& settings, OutputHost& host)
      : COutReal(settings, host, ShownLetters::kAll) {}
  void Send(std::string_view text) override;

 protected:
  std::string ToBytes(std::u16string_view text) const override;
  void Backspace() override;
  void NewLine() override;
  void TakeBackNewLine() override;
  void WriteText(std::string_view text, bool always) override;
  void Reset() override;
  std::unique_ptr<OutputLink> MakeLink(std::string_view job_name) override;

 private:
  bool PlayMacro(std::string_view name);

  std::vector<signed char> line_ends_;  ///< how many macros each line's end has played
};

}  // namespace quorvex
