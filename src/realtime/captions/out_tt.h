#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "realtime/captions/teletext.h"
#include "realtime/captions/teletext_rows.h"
#include "realtime/out_real.h"

namespace quorvex {

/// Type 10: teletext subtitles, on the page that the caption channel names. Roll-up captions send
/// their last row again with every word; pop-on captions are written unseen and sent whole.
class COutTT : public COutReal {
 public:
  using COutReal::COutReal;
  bool ShowsCaptions() const override { return true; }
  int CountColumns() const override { return 40; }
  bool ShowsWholeCaptions() const override { return IsPopOn(); }
  std::optional<CaptionMode> GetFixedStyle() const override { return style(); }
  bool HasEncoder() const override { return true; }

 protected:
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view) const override { return {}; }
  void Backspace() override;
  void NewLine() override;
  void TakeBackNewLine() override;
  int GetLastColumn() const override { return static_cast<int>(kTeletextRoom); }
  bool IsHeadWaiting(std::string_view head) const override;
  void TakeBackWaitingHead() override;
  bool CanShiftText() const override { return false; }
  void WriteText(std::string_view text, bool always) override;
  void Reset() override;
  void ResumeBroadcast() override;
  void LeaveRows() override;
  std::function<void()> KeepRows() override;
  void SetCaptionRows() override;
  void SetCaptionMode(int mode) override;
  void ClearScreen() override;
  void ForgetRows();
  void SetTextAttributes(int attributes) override;
  void FlushCaption() override;
  void BeginCaption() override;
  void HideShownWord(const RedactedWord& word) override;
  void TellModeAgain() override {
    AwaitReadersOfOthers();  // the page's packet also clears the screen
    SendPage();
  }
  void ShowScreenAgain() override;
  std::string GetTextOnScreen() const override;
  std::chrono::milliseconds FlushDelay() const override;

 private:
  using Window = std::vector<std::string>;

  void SendAttributes();
  char GetAttributeCode() const;
  bool SendPage();
  void SendRows(bool all);
  Window GetCaption(const TeletextRows& rows) const;
  void EndOfCaption(Window window);
  void ShowInPreview(const Window& window);
  void ShowRollUpInPreview();

  bool IsPopOn() const { return settings().caption_mode == kPopOn; }
  CaptionMode style() const { return IsPopOn() ? kPopOn : kRollUp; }
  Window GetWindow() const;

  TeletextRows rows_;
  /// The pop-on caption that is complete. Live text that follows it is no part of it.
  std::optional<Window> finished_;
  Window shown_;  ///< the pop-on caption on the air
  bool shows_others_ = false;  ///< rows, perhaps: the next text takes their place
};

}  // namespace quorvex
