#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "realtime/links/output_link.h"
#include "realtime/output_event.h"

namespace quorvex {

class CUserSet;

/// The networked session that an output feeds.
struct OutputSession {
  std::string name;
  int flags = 0;
};

/// A window that shows live text in large type.
class TextWindow {
 public:
  virtual ~TextWindow() = default;
  virtual void AddText(std::string_view text) = 0;
  virtual void EraseChar() = 0;
  virtual void EndLine() = 0;
  virtual void Clear() = 0;
};

/// What outputs need of the program around them. What isn't set is not there.
struct OutputHost {
  const CUserSet& user;

  /// The service of networked sessions can be reached.
  std::function<bool()> is_service_connected;
  /// Lets the user create or join the session. The link is kConnecting meanwhile and kEnded when
  /// the user cancels.
  std::function<std::unique_ptr<OutputLink>(const OutputSession&)> open_session;
  /// The line of the output's modem; with "Auto-dial" the user may dial first.
  std::function<std::unique_ptr<OutputLink>(const OutputSettings&)> open_modem;

  /// Live text follows after a script: the translator begins a new paragraph unless the last one
  /// is empty. Gives the paragraph's indent in columns, 0 when none was begun. Asked once, however
  /// many outputs there are; must not send output events itself.
  std::function<int()> begin_live_paragraph;
  /// Makes the CART window and shows it; it closes with the object.
  std::function<std::unique_ptr<TextWindow>()> open_cart_window;
  /// An output of captions has been reset.
  std::function<void()> show_preview;

  /// kRollUp or kPopOn, whatever an output of captions was last told.
  CaptionMode caption_style = kRollUp;
  /// What `begin_live_paragraph` has answered for the present event.
  std::optional<int> live_indent;
};

}  // namespace quorvex
