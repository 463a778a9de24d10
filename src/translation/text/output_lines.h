#pragma once

#include <chrono>
#include <optional>
#include <utility>
#include <vector>

#include "document/model/doc_handle.h"
#include "document/model/stretch.h"
#include "translation/text/live_pieces.h"
#include "translation/text/moved_words.h"
#include "translation/text/piece_sender.h"
#include "translation/text/uncorrected_pieces.h"

namespace quorvex {

/// Keeps what the receivers of live text show in step with the end of the transcript, line for
/// line. Before text changes it notes what they show, afterwards it sends the difference:
/// backspaces for what is no longer right, then new text with the line breaks of the transcript.
///
///   lines.Prepare(paragraph, index);  // the text from here on is about to change
///   ... edits ...
///   lines.Update();
///
/// The blank at which a line breaks goes out before the break and has a backspace of its own; the
/// break has none (`OutputEvent::kTakeBackLineEnd`). Blanks that no text follows yet are not sent.
///
/// Receivers never get text that is written during a pause. What was due before the pause waits for
/// its end, as do the backspaces for what is taken back meanwhile.
class OutputLines {
 public:
  using Sender = PieceSender::Sender;

  /// `writing` is where the live text ends.
  OutputLines(const CDocHandle& writing, Sender send)
      : writing_(writing),
        sender_(writing, std::move(send)),
        on_viewers_(writing),
        on_others_(writing),
        moved_(writing.GetDocument()) {}

  /// From now on text is sent; what stands there already counts as sent, unless a session that was
  /// interrupted has left text to go out.
  void Start();
  /// Text goes on behind this character, the last one that an interrupted session has sent.
  void GoOnBehind(const CDocHandle& sent);
  /// What is written from now on receivers have: it was lost at a crash, and comes again.
  void BeginRepeating();
  /// They have it up to this character. The rest still goes out.
  void EndRepeating(const CDocHandle& sent);
  bool IsRepeating() const { return repeated_from_.has_value(); }
  /// The last character that has gone out, also before `Start`.
  CDocHandle FindSent() const;
  /// The same for every receiver: some still wait for words that may become others.
  CDocHandle FindSentToAll() const {
    return open_words_ ? CDocHandle(open_words_->sent) : FindSent();
  }
  /// What some receiver lacks.
  UnsentText ReadUnsent() const;
  void Pause();
  /// Ends a pause, and sends what somebody has typed behind `sent`.
  void GoOn();
  /// To be called before something else goes out in a pause: what was taken back can't be erased
  /// behind that.
  void SendErasures() {
    sender_.SendErasures();
    still_shown_.reset();
  }
  /// To be called when somebody else has sent what was added, and may have left the receivers in
  /// another font.
  void SkipToEnd(bool font_is_unknown);
  /// The same when that was nothing new, or has only gone to `receivers`.
  void GoOnBehindOther(bool font_is_unknown, Receivers receivers);
  /// Whether nothing has gone out since. Receivers then get a word that changes whole.
  bool FollowsOther() const { return on_others_.DoAllStay(); }
  bool IsOn() const { return is_on_; }

  void Prepare(CParagraph& paragraph, int index);
  /// Sends what has changed since `Prepare`. What can't be erased at a receiver its output knows.
  void Update();

  /// Words that go out from now on may still become others, though somebody types behind them.
  /// Receivers that keep what they get wait for them until the next live text, or a moment.
  void BeginOpenWords() { writes_open_words_ = true; }
  void EndOpenWords() {
    writes_open_words_ = false;
    NoteWaiting();
  }
  void SendOpenWords();
  /// True when they have gone out now.
  bool SendOpenWordsInTime();
  bool HasOpenWords() const { return open_words_.has_value(); }
  /// To be called before others may edit: whatever waits now follows wherever they put it.
  void NoteWaiting();
  /// Text goes out by `Release` only, up to but not including a position.
  void SetHoldingBack(bool on) { holds_words_ = on; }
  bool IsHoldingBack() const { return holds_words_; }
  void Release(const CDocHandle& limit);
  void ReleaseAll();
  /// To be called when further strokes have changed words in front of what others have written.
  /// Receivers that keep what they have got of them get them once more, whole.
  void SendChanged(const Stretch& words);
  /// Sends what somebody has typed while people spoke, though nothing may follow it. `is_over`:
  /// also what he is still typing.
  void SendTyped(bool is_over);
  /// The last character that has gone out, or -1 when nothing of its paragraph has.
  const CDocHandle* sent() const { return is_on_ ? &*sent_ : nullptr; }
  /// Whether somebody has typed behind `sent`. That goes out with the next live text or by `GoOn`.
  bool IsMoreToSend() const;
  /// The paragraph in which the line began that receivers take to go on, when that isn't the one
  /// being written: somebody has split or joined it, which they can't know, or an earlier session
  /// has begun it. The same when its time has changed, since corrections of what stands above would
  /// take its line away. 0 when all is well, after `OnLineResent`, and until the first text has
  /// gone out.
  int GetSplitParagraph() const;
  /// To be called when viewers have got the last lines as they stand now.
  void OnLineResent();
  /// The text from `to` up to `end` takes the place of that from `from` up to `to`, which goes
  /// next. Receivers keep the old one, and what they have of it is theirs of the new one.
  void PassOn(const CParagraph& paragraph, int from, int to, int end);
  /// The same for a paragraph above them.
  void OnResent(CParagraph& paragraph);

 private:
  /// How much has gone out of what stands in front of a paragraph's text.
  enum class Beginning { kNothing, kLineBreak, kHead };
  struct Change {
    LiveLine from;
    ShownPieces on_viewers, on_others;  ///< from there on, before the change
  };

  /// What some receivers still lack.
  struct OpenWords {
    EndOfText sent;  ///< the last character that they have
    Beginning beginning;
    std::chrono::steady_clock::time_point time;
  };

  void FollowMoved();
  static void GoBackToWord(CDocHandle& last, Beginning& beginning);
  static bool IsSent(const LivePiece& piece, const CDocHandle& last, Beginning beginning);
  bool IsSent(const LivePiece& piece) const { return IsSent(piece, *sent_, beginning_); }
  bool IsBehind(const CDocHandle& last, Beginning beginning) const;
  const CParagraph& FindLastParagraph() const;
  CDocHandle FindLast() const;
  bool SendsAtOnce() const { return !holds_words_ && !sender_.IsPaused() && !IsRepeating(); }
  void MoveToEnd();
  void BeginBehindSent();
  bool HasSentTextBefore() const;
  void BeginParagraph(bool has_begun);
  void ForgetSent();
  void ForgetSplit();
  static void StayInText(CDocHandle& last);
  void LeaveNewParagraph();
  void SkipEarlierText();
  void NoteWrittenLine();
  void LeaveGoneLine();

  std::size_t EraseWhatIsWrong(const Change& before, const LivePieces& now);
  void NoteStillShown(const ShownPieces& shown, const LivePieces& now, std::size_t kept);
  void EraseBehind(const Change& before, const LivePieces& now, std::size_t kept,
                   std::u16string_view reason);
  void CorrectAbove(const Change& before, const LivePieces& now, std::size_t kept,
                    const LivePieces& erased);
  std::size_t SendEnding(const LivePieces& pieces, std::size_t first);
  void SendFrom(const LivePieces& pieces, std::size_t first);
  void SetSent(const LivePieces& pieces, std::size_t count);
  void SetNothingSentFrom(const LiveLine& line);
  void CorrectTime();
  static void HideNewLabel(CParagraph& paragraph);
  void HideChangedLabel(CParagraph& paragraph);
  void ReplaceEarlierLines(const CParagraph& paragraph);
  bool IsSplit() const { return is_split_ || sent_->GetParagraphId() != line_of_; }

  const CDocHandle& writing_;
  PieceSender sender_;
  SentPieces on_viewers_;        ///< who get corrected paragraphs anew
  UncorrectedPieces on_others_;  ///< who keep them as they were sent
  bool is_on_ = false;
  std::optional<EndOfText> sent_;  ///< before `Start` only behind a crash
  std::optional<EndOfText> repeated_from_;     ///< what comes again may begin its paragraph anew
  std::optional<EndOfText> written_before_;    ///< the last character when repeating began
  Beginning beginning_ = Beginning::kNothing;  ///< of the paragraph that `sent_` stands in
  int line_of_ = 0;                            ///< the paragraph whose line receivers take to go on
  StrokeTime line_time_;                       ///< by which they know it
  bool is_split_ = false;  ///< text has gone out since that one was split or joined
  bool holds_words_ = false;
  std::optional<EndOfText>
      still_shown_;  ///< the last character, though it was taken back in a pause
  ParagraphAttributes attributes_in_pause_;  ///< of the paragraph that was being written before it
  std::optional<StrokeTime> earlier_time_;   ///< the last of earlier text that was changed
  std::optional<Change> change_;             ///< since `Prepare`
  bool writes_open_words_ = false;
  std::optional<OpenWords> open_words_;
  MovedWords moved_;
};

}  // namespace quorvex
