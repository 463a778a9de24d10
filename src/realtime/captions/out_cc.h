#pragma once

#include <optional>
#include <string>

#include "realtime/captions/line21.h"
#include "realtime/out_real.h"

namespace quorvex {

/// Type 4: captions of live television, for an encoder that puts them into line 21 of the picture.
/// A row begins only when text for it follows. Roll-up captions are written as they are spoken;
/// pop-on captions are written unseen, row by row, and shown whole.
class COutCC : public COutReal {
 public:
  using COutReal::COutReal;
  bool ShowsCaptions() const override { return true; }
  int CountColumns() const override { return CaptionScreen::kColumns; }
  int CountCodesOfRow() const override { return Background().empty() ? 0 : 1; }
  bool HasEncoder() const override { return true; }
  /// How many rows of a pop-on caption televisions can show at once, from the window's top on.
  int CountPopOnRows() const;

 protected:
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view) const override { return {}; }
  void Backspace() override;
  void NewLine() override;
  void TakeBackNewLine() override;
  void SendWaitingHead() override;
  bool IsHeadWaiting(std::string_view head) const override { return pending_line_ == head; }
  void TakeBackWaitingHead() override;
  bool CanShiftText() const override { return false; }
  void WriteText(std::string_view text, bool always) override;
  void Reset() override;
  void ResumeBroadcast() override;
  bool TakeTyped(std::string_view bytes) override;
  void LeaveRows() override;
  void SetCaptionRows() override;
  void SetCaptionMode(int mode) override;
  void ClearScreen() override;
  void SetTextAttributes(int attributes) override;
  void HideShownWord(const RedactedWord& word) override;
  void SendEncoderPing() override;
  void FlushCaption() override;
  void BeginCaption() override;
  void TellModeAgain() override;
  void ShowScreenAgain() override;
  void DoTimedWork(Time now) override;
  std::string DescribeTrouble() const override;

 private:
  void PrepareText();
  void BeginRow();
  void SendPendingLine();
  void SendAttributes();
  void SendStyle();
  bool IsStyled() const { return caption_.attributes != 0 || caption_.color != kCaptionWhite; }
  void SendRowAddress(int row);
  std::string Background() const;
  void SendCommand(Line21Command command);
  void SendRollUp();
  void GoOnInNextCaption();
  void EndOfCaption();
  void LeaveCaption();
  void SetEncoderMode(CaptionMode mode);
  void NoteAnswer(bool answered);
  std::string EncoderCommand(CaptionMode mode) const;
  void RollUpAgain();
  void LoadCaptionAgain();
  void SendCells(const CaptionScreen::Row& row);

  bool IsDoubled() const;
  int BottomRow() const { return caption_.top_row + caption_.rows - 1; }
  bool IsPopOn() const { return caption_.style == kPopOn; }
  bool IsBetweenCaptions() const { return IsPopOn() && !loads_caption_; }

  /// A whole line that waits for its row.
  std::optional<std::string> pending_line_;
  /// Text has been sent since the last row began.
  bool row_used_ = false;
  /// A colleague may have written the last row, and be late with its end.
  bool follows_others_ = false;
  /// A pop-on caption is being written.
  bool loads_caption_ = false;
  /// The pop-on caption that was written last can be seen.
  bool caption_shown_ = false;
  bool encoder_is_silent_ = false;
  /// Whether the encoder has ever answered the command that is repeated with each row.
  bool answers_rows_ = false;
  std::optional<Time> asked_at_;  ///< by such a row, and no answer has come since
  bool misses_rows_ = false;      ///< has stopped answering them: it was switched off or unplugged
};

}  // namespace quorvex
