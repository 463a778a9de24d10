#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/model/doc_handle.h"
#include "realtime/output_event.h"

namespace quorvex {

/// Keeps what the receivers of live text show in step with the end of the transcript, line for
/// line. Before text changes it notes what they show, afterwards it sends the difference:
/// backspaces for what is no longer right, then new text with the line breaks of the transcript.
///
///   lines.Prepare(paragraph, index);  // the text from here on is about to change
///   ... edits ...
///   lines.Update(true);
///
/// The blank at which a line breaks goes out before the break and has a backspace of its own; the
/// break has none (`OutputEvent::kTakeBackLineEnd`). Blanks that no text follows yet are not sent.
///
/// Receivers never get text that is written during a pause. What was due before the pause waits for
/// its end, as do the backspaces for what is taken back meanwhile.
class OutputLines {
 public:
  using Sender =
      std::function<void(OutputEvent event, std::string_view text, const CDocHandle* position)>;

  /// `writing` is where the live text ends.
  OutputLines(const CDocHandle& writing, Sender send) : writing_(writing), send_(std::move(send)) {}

  /// From now on text is sent; what stands there already counts as sent, unless a session that was
  /// interrupted has left text to go out.
  void Start();
  /// To be called before `Start`, with the last character that had gone out.
  void GoOnBehind(const CDocHandle& sent) { left_at_.emplace(sent); }
  /// What is written from now on receivers have: it was lost at a crash, and comes again.
  void BeginRepeating();
  /// They have it up to this character. The rest still goes out.
  void EndRepeating(const CDocHandle& sent);
  bool IsRepeating() const { return repeated_from_.has_value(); }
  /// The last character that has gone out, also before `Start`.
  CDocHandle FindSent() const;
  void Pause(bool can_take_back);
  void GoOn();
  /// To be called when somebody else has sent what was added, and may have left the receivers in
  /// another font.
  void SkipToEnd(bool font_is_unknown);
  bool IsOn() const { return sent_.has_value(); }

  void Prepare(CParagraph& paragraph, int index);
  /// Sends what has changed since `Prepare`. Receivers that can't take text back only get what is
  /// new.
  void Update(bool can_take_back);

  /// Text goes out by `Release` only, up to but not including a position.
  void SetHoldingBack(bool on) { holds_words_ = on; }
  bool IsHoldingBack() const { return holds_words_; }
  void Release(const CDocHandle& limit);
  void ReleaseAll();
  /// The last character that has gone out, or -1 when nothing of its paragraph has.
  const CDocHandle* sent() const { return sent_ ? &*sent_ : nullptr; }
  /// Whether somebody has typed behind `sent`. That goes out with the next live text.
  bool IsMoreToSend() const;
  /// The paragraph in which the line began that receivers take to go on, when that isn't the one
  /// being written: somebody has split or joined it, which they can't know, or an earlier session
  /// has begun it. 0 when both are the same, after `ForgetSplit`, and until the first text has gone
  /// out.
  int GetSplitParagraph() const;
  /// `is_sent_anew`: they have these lines as they stand now.
  void ForgetSplit(bool is_sent_anew = false);
  /// The text from `to` up to `end` takes the place of that from `from` up to `to`, which goes
  /// next. Receivers keep the old one, and what they have of it is theirs of the new one.
  void PassOn(CParagraph& paragraph, int from, int to, int end);
  /// To be called when receivers show the paragraph as it is now, whatever was sent.
  void OnResent(CParagraph& paragraph);

 private:
  /// What receivers show is a row of these.
  struct Piece {
    enum Kind { kCharacter, kLineBreak, kIndent, kParagraphBreak, kHead };

    Kind kind;
    CParagraph* paragraph;
    int index;  ///< of the character, or of the first one on the line
    char16_t character = 0;
    int font = 0;
    std::string text;  ///< of an indent or head; a paragraph break has one when a line stays blank
    bool is_hidden = false;  ///< redacted, though it may have been sent before that
    /// Of a word or paragraph that was sent: where it stands now, whatever has become of its text.
    std::shared_ptr<CDocHandle> place;

    bool IsBreak() const { return kind == kLineBreak || kind == kParagraphBreak; }
    bool IsBlank() const { return character == u' '; }
    bool IsLetter() const { return kind == kCharacter && !IsBlank(); }
    bool HasPlace() const { return IsLetter() || kind == kParagraphBreak; }
    /// That of a paragraph stays in front of it, whatever is written at its start.
    int GetPlace() const { return kind == kParagraphBreak ? -1 : index; }
    bool IsBetweenWords() const { return IsBlank() || BeginsLaterLine(); }
    bool BeginsLaterLine() const { return kind == kLineBreak || kind == kIndent; }
    bool LooksLike(const Piece& other) const;
    /// Whether receivers may show the other one in its place.
    bool MayBe(const Piece& sent) const;
  };
  using Pieces = std::vector<Piece>;
  /// Before each of some pieces and behind the last one: how much of the screen stands before it.
  /// None inside of a word that was sent otherwise.
  using Cuts = std::vector<std::optional<std::ptrdiff_t>>;
  struct Line {
    CParagraph* paragraph;
    int start;

    bool IsBehind(const CParagraph& other, int index) const {
      return &other == paragraph ? index < start : other.IsBefore(*paragraph);
    }
  };

  Line LineBefore(CParagraph& paragraph, int index) const;
  std::optional<int> FindShownLine(const CParagraph& paragraph, std::size_t lines) const;
  Pieces Read(const Line& from, const CParagraph& last, int end) const;
  void ReadParagraph(CParagraph& paragraph, int from, int end, Pieces& pieces) const;
  bool IsSent(const Piece& piece) const;
  bool SendsAtOnce() const { return !holds_words_ && !paused_ && !IsRepeating(); }
  void MoveToEnd();
  void BeginBehind(const CDocHandle& sent);

  std::size_t EraseWhatIsWrong(const Pieces& now);
  std::size_t KeepText(const Pieces& now);
  Cuts FindOnScreen(const Line& from, const Pieces& pieces) const;
  Pieces TakeFromScreen(std::size_t& kept);
  void Erase(const Piece& piece, std::string_view reason);
  void SendFrom(const Pieces& pieces, std::size_t first);
  void AddToScreen(std::ptrdiff_t at, Pieces pieces);
  void SetSent(const Pieces& pieces, std::size_t count);
  void SetNothingSentFrom(const Line& line);
  void CorrectTime();
  void TellTime(const CParagraph& paragraph);
  int FindSplitParagraph() const;
  bool HasParagraphsOfScreen() const;

  const CDocHandle& writing_;
  Sender send_;
  std::optional<CDocHandle> sent_;
  std::optional<CDocHandle> left_at_;  ///< before `Start`: where the earlier session had got to
  std::optional<CDocHandle> repeated_from_;
  // Of the paragraph that `sent_` stands in:
  bool break_is_due_ = false;
  bool head_is_due_ = false;
  bool line_is_due_ = false;  ///< receivers haven't been told of any line yet
  int line_of_ = 0;           ///< the paragraph whose line receivers take to go on
  int split_ = 0;             ///< the one that was first split or joined
  StrokeTime time_;           ///< of that paragraph, as receivers know it
  bool holds_words_ = false;
  bool paused_ = false;
  bool takes_back_in_pause_ = true;
  std::vector<std::pair<OutputEvent, std::string>> erasures_;  ///< of the pause
  int font_ = 0;                                               ///< of the text sent last

  std::optional<Line> changed_from_;
  Pieces shown_;   ///< from there on, before the change
  Cuts cuts_;      ///< of these
  Pieces screen_;  ///< what was sent last, for its looks and places: its paragraphs may be gone
};

}  // namespace quorvex
