#pragma once

#include <QRect>
#include <functional>

#include "core/prompts.h"

class QWidget;

namespace quorvex {

struct AlertText;

/// Asks and tells the user in boxes on the screen. The event loop goes on under every box, so
/// strokes keep being translated.
///
///   WindowPrompts prompts;
///   Prompts::Replacement use(prompts);
class WindowPrompts : public Prompts {
 public:
  /// What the program around the boxes does for them; what isn't set does nothing.
  struct Hooks {
    /// Opens the help for a message.
    std::function<void(int alert)> open_help;
    /// Where the caret of the active transcript stands on the screen: alerts keep clear of it.
    std::function<QRect()> caret;
    /// The window that boxes belong to when none is active.
    std::function<QWidget*()> main_window;
  };
  Hooks hooks;

  int ShowAlert(int id, Buttons buttons, std::string_view extra) override;
  int ShowText(std::string_view text, Buttons buttons) override;
  bool AskForText(int prompt_id, std::string& text, std::string_view extra) override;
  bool AskForName(int prompt_id, std::string& name) override;
  int PickFromList(int prompt_id, const std::vector<std::string>& items) override;
  std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel) override;

 private:
  int Show(int id, const AlertText& alert, Buttons buttons);
  QWidget* Owner() const;
};

/// As long as one lives, the pump has to leave documents alone: a loop that can't be cancelled
/// shows its progress, and the events that paint it would run the pump in the midst of that loop.
class PumpRest {
 public:
  PumpRest() { ++count_; }
  ~PumpRest() { --count_; }
  PumpRest(const PumpRest&) = delete;
  PumpRest& operator=(const PumpRest&) = delete;

  /// To be asked at the start of every pass.
  static bool IsOn() { return count_ > 0; }

 private:
  inline static int count_ = 0;
};

}  // namespace quorvex
