#pragma once

#include <QRect>
#include <functional>

#include "core/prompts.h"

class QWidget;

namespace quorvex {

struct AlertText;

/// Asks and tells the user in boxes on the screen. The event loop runs while a box is open, so
/// strokes are still translated.
///
///   WindowPrompts prompts;
///   Prompts::Replacement use(prompts);
class WindowPrompts : public Prompts {
 public:
  /// Functions that the rest of the program provides for the boxes. Those that aren't set are
  /// skipped.
  struct Hooks {
    /// Opens the help for a message.
    std::function<void(int alert)> open_help;
    /// The caret of the active transcript in screen coordinates. Alerts don't cover it.
    std::function<QRect()> caret;
    /// The window that boxes belong to when no window is active.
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

/// While an object of this class exists, the pump must not touch documents. It is used by loops
/// that can't be cancelled: to show their progress they process events, and these would run the
/// pump in the midst of the loop.
class PumpRest {
 public:
  PumpRest() { ++count_; }
  ~PumpRest() { --count_; }
  PumpRest(const PumpRest&) = delete;
  PumpRest& operator=(const PumpRest&) = delete;

  /// Whether the pump has to rest. It asks at the start of every turn.
  static bool IsOn() { return count_ > 0; }

 private:
  inline static int count_ = 0;
};

}  // namespace quorvex
