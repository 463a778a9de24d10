#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "document/model/doc_handle.h"
#include "document/sharing/letter_ids.h"
#include "realtime/output_event.h"
#include "translation/text/live_pieces.h"

namespace quorvex {

/// Tells receivers with events which pieces come and which go, and what they need to know for that:
/// the font, the time, and where the first line stands.
class PieceSender {
 public:
  using Sender = std::function<void(OutputEvent event, const EventText& text,
                                    const CDocHandle* position, Receivers receivers)>;

  /// `writing` is where the live text ends.
  PieceSender(const CDocHandle& writing, Sender send) : writing_(writing), send_(std::move(send)) {}

  /// Receivers know of no line yet on which text goes on in this font.
  void Begin(int font);
  /// Somebody else has sent these receivers text. -1: they may have any font.
  void GoOnBehindOther(int font, Receivers receivers);
  /// Whether they have been told of a line.
  bool HasBegun() const { return has_begun_; }

  void Send(std::span<const LivePiece> pieces, Receivers receivers = Receivers::kAll);
  /// Sends these receivers what the others don't get here.
  void SendApart(std::span<const LivePiece> pieces, Receivers receivers);
  /// Takes the last piece of these receivers back. `reason`: see `OutputEvent::kBackspace`.
  void Erase(const LivePiece& piece, std::u16string_view reason, Receivers receivers);
  /// Tells the time of the line that was begun for the paragraph, unless they know it.
  void TellTime(const CParagraph& paragraph);

  /// From now on what is taken back waits. Nothing may be sent.
  void Pause() { is_paused_ = true; }
  void GoOn();
  /// Sends what was taken back since, before something else follows.
  void SendErasures();
  bool IsPaused() const { return is_paused_; }

 private:
  struct Erasure {
    OutputEvent event;
    EventText text;
    Receivers receivers;
  };

  void Tell(OutputEvent event, const EventText& text, const CDocHandle* position) {
    send_(event, text, position, receivers_);
  }
  bool TakesBackLastWord(Receivers receivers) const;
  void BeginFirstLine(std::span<const LivePiece> pieces, Receivers receivers);
  void SendFont(const LivePiece& piece);

  const CDocHandle& writing_;
  Sender send_;
  Receivers receivers_ = Receivers::kAll;  ///< of what is being sent
  bool has_begun_ = false;
  bool others_have_begun_ = false;  ///< the same for receivers without corrections
  int font_ = 0;                    ///< of the text sent last
  StrokeTime time_;                 ///< of the paragraph that was begun last
  bool is_paused_ = false;
  std::vector<Erasure> erasures_;  ///< of the pause
  /// What those who keep what they got were told to erase since they were sent text. Words of these
  /// letters alone have only moved.
  LetterIds erased_;
};

}  // namespace quorvex
