#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/model/doc_handle.h"
#include "realtime/missed_text.h"
#include "realtime/output_event.h"
#include "realtime/relay/sent_strokes.h"

namespace quorvex {

/// Whether an output gets the live text. It may be switched alone, in the midst of a line and while
/// words before that place still wait to go out. It gets nothing that is written while it is off,
/// but what it has is corrected and taken back at any time.
class OutputSwitch {
 public:
  /// What the user has chosen, though the text may not have come to the place of the change yet.
  bool is_on() const { return is_on_; }
  /// When that was last changed.
  std::chrono::steady_clock::time_point switched_at() const { return switched_at_; }

  /// For all that is written from now on.
  void Set(bool on);
  /// The same from a position in the live text on.
  void SetFrom(const CDocHandle& at, bool on);

  /// Follows the live text and says whether the output gets the event. `text` loses its blank where
  /// the output has missed the words before it on the line, and has the label of whoever goes on
  /// there. `keeps_lines`: the output has the lines of the transcript and breaks none by itself.
  bool Passes(OutputEvent event, std::u16string_view& text, const CDocHandle* position,
              bool keeps_lines);

  /// An event that the output hasn't got.
  struct MissedEvent {
    OutputEvent event;
    std::u16string text;
    StayingPosition at;
  };
  /// How the line of the next word began, if the output has missed that. It is to be told once.
  std::vector<MissedEvent> TakeMissedStart();
  /// For an output whose receiver takes no corrections: what is to be told before that when the
  /// next word would stand under another speaker's name, since somebody has changed what stands
  /// above. Whoever says it is named there, or in the place of the wrong one if that has no words
  /// yet.
  std::vector<MissedEvent> TakeOtherSpeaker();
  /// To be called for each document whose labels the receiver shows only in front of words.
  void HideLoneLabels() { hides_lone_labels_ = true; }
  /// To be called when the last text that the receiver has may be another speaker's. Whoever goes
  /// on is named then.
  void ForgetSpeaker() { lacks_speaker_ = true; }
  /// To be called when the receiver has just been told who goes on.
  void NoteSpeaker() { lacks_speaker_ = false; }
  /// The same when the receiver has got something else behind the live text. `in_their_line`: what
  /// goes on would join that, so it begins a line though nobody has a name.
  void GoOnBehindOthers(bool in_their_line = false) {
    lacks_speaker_ = follows_others_ = true;
    is_in_their_line_ = in_their_line;
  }
  /// The same when the receiver's screen was cleared, if somebody was named there who has said
  /// nothing yet.
  void ForgetLoneName();
  /// The same for a receiver that only shows so many characters of the live text.
  void ForgetAllBut(int shown);
  /// Under whose name people read what comes next. Empty when nobody knows.
  std::u16string FindSpeakerAbove() const;
  /// To be called when a job goes on and the receiver still has its last text, with what
  /// `FindSpeakerAbove` said then.
  void GoOnUnder(std::u16string speaker);
  /// Whether the next word begins a line with the name of whoever goes on.
  bool was_named() const { return was_named_; }
  /// To be called behind `OutputEvent::kDocument` when that has been written up to a position, and
  /// others have the text: this output gets what follows. A viewer that `gets_earlier_text` is
  /// still to be corrected in the rest.
  void BeginBehind(const CDocHandle& at, bool gets_earlier_text);
  /// To be called when the receiver has got the live text of a paragraph anew, up to an index.
  void OnResent(const CDocHandle& paragraph, int last);

  SentStrokes& sent_strokes() { return sent_strokes_; }
  MissedText& missed() { return missed_; }
  const MissedText& missed() const { return missed_; }

 private:
  /// Running text, or what a line begins with.
  struct Piece {
    OutputEvent event;
    bool is_here;                            ///< the output's receiver has it
    int paragraph = 0;                       ///< in which it was sent, by its id
    int count = 1;                           ///< characters of running text
    std::u16string text{};                   ///< of what the line or paragraph begins with
    std::optional<StayingPosition> place{};  ///< the same, while it is missed
    std::u16string speaker{};                ///< under whose name what follows is read
    bool names_anew = false;                 ///< whoever goes on, when the receiver lacked that
  };

  bool Change(bool on);
  void BeginDocument(const CDocHandle* position);
  bool IsMissed(const CDocHandle& at) const;
  bool LacksLineAbove();
  bool AddText(std::u16string_view& text, const CDocHandle* position, bool keeps_lines);
  void AddCharacters(int count, bool is_here, int paragraph);
  void AddLines(const CDocHandle& paragraph, int last);
  bool AddLineStart(OutputEvent event, std::u16string_view& text, const CDocHandle* position);
  std::vector<Piece>::iterator FindLast(OutputEvent event);
  std::vector<Piece>::iterator FindNamed();
  bool TakeBack(OutputEvent event, std::u16string_view& text);
  std::u16string MakeHeadHere(const CDocHandle& paragraph, std::u16string_view text) const;

  bool is_on_ = true;
  std::chrono::steady_clock::time_point switched_at_ = decltype(switched_at_)::min();
  bool hides_lone_labels_ = false;
  bool lacks_speaker_ = false;
  bool follows_others_ = false;         ///< see `GoOnBehindOthers`; until he has said a word
  bool is_in_their_line_ = false;       ///< see there
  bool was_named_ = false;              ///< the speaker, for the word that comes next
  std::optional<CDocHandle> document_;  ///< anywhere in the one that is being written
  MissedText missed_;
  SentStrokes sent_strokes_;
  std::vector<Piece> pieces_;     ///< the last of the live text
  bool ends_taken_back_ = false;  ///< more stood behind the last piece
  std::optional<CDocHandle> next_word_;
  bool is_late_word_missed_ = false;
  bool shows_script_ = false;
  std::u16string head_;  ///< of the last paragraph that was begun or taken back
};

}  // namespace quorvex
