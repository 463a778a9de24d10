#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "realtime/lines_on_air.h"
#include "realtime/links/output_link.h"
#include "realtime/output_event.h"
#include "realtime/redacted_word.h"
#include "realtime/relay/sound_off_air.h"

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
  virtual void AddText(std::u16string_view text) = 0;
  virtual void EraseChar() = 0;
  virtual void EndLine() = 0;
  virtual void Clear() = 0;
  virtual void HideWord(const RedactedWord& word) = 0;
};

/// What outputs need of the program around them. What isn't set is not there.
struct OutputHost {
  const CUserSet& user;
  /// To be called before anything goes out, and whenever an output may hold other words.
  std::function<void()> keep_held_words;

  /// Whether the service of networked sessions can be reached.
  std::function<bool()> is_service_connected;
  /// Lets the user create or join the session. The link is kConnecting meanwhile and kEnded when
  /// the user cancels.
  std::function<std::unique_ptr<OutputLink>(const OutputSession&)> open_session;
  /// The line of the output's modem; with "Auto-dial" the user may dial first.
  std::function<std::unique_ptr<OutputLink>(const OutputSettings&)> open_modem;

  /// Plays a macro of the user's, if one is named, and types the text: into another program that
  /// has the keyboard, never into this one.
  std::function<void(std::string_view macro, std::u16string_view text)> type_elsewhere;
  /// The file that is being recorded; empty while none is.
  std::function<std::filesystem::path()> get_recording;
  /// The byte that stands for silence in a recording.
  std::function<char(const std::filesystem::path& recording)> get_silence;
  /// Takes a dictionary entry that was made at the station to which strokes go: see
  /// `PackHostEntry`.
  std::function<void(std::string_view entry)> take_peer_entry;
  std::function<void(std::string_view text)> show_server_message;
  /// Makes the CART window and shows it; it closes with the object.
  std::function<std::unique_ptr<TextWindow>()> open_cart_window;
  /// Shows the preview of captions. Called when an output of captions has been reset.
  std::function<void()> show_preview;

  /// Whether the user has output on: what is said now is for those who read along or listen.
  bool is_on_air = true;
  /// Whether any output shows captions. Captioners may take turns, also on what runs beside those.
  bool sends_captions = false;
  SoundOffAir sound_off_air{};
  LinesOnAir lines_on_air{};

  /// kRollUp or kPopOn, as any output of captions was told last: they all go by it.
  CaptionMode caption_style = kRollUp;
};

}  // namespace quorvex
