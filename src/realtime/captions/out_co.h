#pragma once

#include <cstddef>
#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "realtime/out_real.h"

namespace quorvex {

/// Type 13: a character generator. Text is sent as it comes; with each new line those above it are
/// written again, one row higher, and one row lower when the line is taken back. Pop-on text waits
/// until its line ends or nobody speaks for a moment. Every reset sends the user's file "CODI.txt",
/// if there is one.
class COutCO : public COutReal {
 public:
  using COutReal::COutReal;
  bool ShowsCaptions() const override { return true; }

 protected:
  void SendText(std::string_view text) override;
  std::optional<std::string> MakeWord(std::string_view) const override { return {}; }
  void Backspace() override;
  void NewLine() override;
  void TakeBackNewLine() override;
  void WriteText(std::string_view text, bool always) override;
  void Reset() override;
  void ResumeBroadcast() override;
  bool TakeTyped(std::string_view bytes) override;
  void LeaveRows() override;
  std::function<void()> KeepRows() override;
  void SetCaptionRows() override;
  void ClearScreen() override;
  void ShowHeldBack() override;
  void DoTimedWork(Time now) override;
  void HideShownWord(const RedactedWord& word) override;
  void ShowScreenAgain() override;

 private:
  struct Line {
    std::string text;
    int spared_ends = 0;  ///< line ends before it that made no new line, since it had no text yet
  };

  std::string_view GetHeldBack() const {
    return std::string_view(lines_.back().text).substr(lines_.back().text.size() - held_back_);
  }
  /// What readers see of the last line.
  std::string_view GetShown() const {
    return std::string_view(lines_.back().text).substr(0, lines_.back().text.size() - held_back_);
  }
  void SendStartFile();
  void GoToLine();
  void SendLinesAbove();
  void ShowWindowAgain();
  void ShowInPreview();
  void PutOnTop(const std::string& name);

  std::deque<Line> lines_{1};  ///< those of the window and some before; the last is being written
  std::size_t held_back_ = 0;  ///< characters at the end of the last line that nobody sees yet
  bool line_has_text_ = false;
  bool has_moved_ = false;  ///< the window, and the generator isn't on its last line yet
  bool lacks_window_ = false;  ///< it gets the start file and an empty screen with the next text
};

}  // namespace quorvex
