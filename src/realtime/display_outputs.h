#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "realtime/out_real.h"

namespace quorvex {

// Displays and plain text.

/// Type 5: an LED message sign.
class COutSR : public COutReal {
 public:
  using COutReal::COutReal;
  bool IsClearedAtEnd() const override { return true; }

 protected:
  void Backspace() override;
  void NewLine() override;
  std::string MakeRow(std::string_view text) const override;
  void SetCaptionRows() override;
  void Reset() override;
  void ResumeBroadcast() override;
  void ClearScreen() override;
};

/// Type 6: a plain terminal. Lines without text are left away.
class COutAnsi : public COutReal {
 public:
  using COutReal::COutReal;
  bool CatchesUp() const override { return true; }

 protected:
  void SendText(std::string_view text) override;
  void Backspace() override;
  void NewLine() override;
  /// The empty line serves for what comes next.
  void TakeBackNewLine() override;
  void Reset() override;
  void ClearScreen() override;

 private:
  bool line_has_text_ = false;
};

/// Type 9: a wall display addressed by row and column.
class COutDW : public COutReal {
 public:
  using COutReal::COutReal;

 protected:
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view) const override { return {}; }
  void Backspace() override;
  void NewLine() override;
  std::string MakeRow(std::string_view text) const override;
  void WriteText(std::string_view text, bool always) override;
  void SetCaptionRows() override;

 private:
  std::string MakeAddress(int column) const;

  int column_ = 0;       ///< where the next text goes
  int written_row_ = 0;  ///< of the wall, on which the last text stands
};

/// Type 12: a small file, "CC.txt", that always holds the last lines for another program to read.
class COutInc : public COutReal {
 public:
  using COutReal::COutReal;
  void Send(std::string_view) override {}
  bool IsClearedAtEnd() const override { return true; }

 protected:
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view) const override { return {}; }
  void Backspace() override;
  void NewLine() override;
  void TakeBackNewLine() override;
  void Reset() override;
  void ClearScreen() override;
  void HideShownWord(const RedactedWord& word) override;
  std::unique_ptr<OutputLink> MakeLink(std::string_view job_name) override;

 private:
  void ShowText();

  std::string text_;
  std::vector<bool> line_ends_;  ///< for each, whether the text has it: empty lines are left away
};

/// Type 14: a window of the program for those who read what is said. It stays open until they can
/// have read the last words.
class COutCART : public COutReal {
 public:
  COutCART(const OutputSettings& settings, OutputHost& host)
      : COutReal(settings, host, ShownLetters::kAll) {}
  /// What other people's receivers are told is no text.
  void Send(std::string_view) override {}
  bool IsClearedAtEnd() const override { return true; }
  /// Takes the window of an earlier output, which stays where the reader has it, with its text.
  void TakeOver(const COutCART& earlier) { window_ = earlier.window_; }

 protected:
  std::string ToBytes(std::u16string_view text) const override;
  void Backspace() override;
  void NewLine() override;
  void TakeBackNewLine() override { Backspace(); }
  void ClearScreen() override;
  void HideShownWord(const RedactedWord& word) override;
  std::unique_ptr<OutputLink> MakeLink(std::string_view job_name) override;

 private:
  std::weak_ptr<TextWindow> window_;  ///< that of the links
};

}  // namespace quorvex
