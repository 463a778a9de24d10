#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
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
class OutputLines {
 public:
  using Sender =
      std::function<void(OutputEvent event, std::string_view text, const CDocHandle* position)>;

  /// `writing` is where the live text ends.
  OutputLines(const CDocHandle& writing, Sender send) : writing_(writing), send_(std::move(send)) {}

  /// From now on text is sent; what stands there already counts as sent.
  void Start();
  void Stop();
  /// Somebody else has sent what was added, and may have left the receivers in another font.
  void SkipToEnd(bool font_is_unknown);
  bool IsOn() const { return sent_.has_value(); }

  void Prepare(CParagraph& paragraph, int index);
  /// Receivers that can't take text back only get what is new.
  void Update(bool can_take_back);

  /// Text goes out by `Release` only, up to but not including a position.
  void SetHoldingBack(bool on) { holding_back_ = on; }
  bool IsHoldingBack() const { return holding_back_; }
  void Release(const CDocHandle& limit);
  void ReleaseAll();
  /// The last character that has gone out, or -1 when nothing of its paragraph has.
  const CDocHandle* sent() const { return sent_ ? &*sent_ : nullptr; }
  /// Somebody has typed behind that. It goes out with the next live text.
  bool IsMoreToSend() const;
  /// Somebody has split or joined the paragraph that is being written, which receivers can't know:
  /// for them the line goes on in this paragraph. So it is with one that an earlier session has
  /// begun. 0 when all is well, after `ForgetSplit`, and until the first text has gone out.
  int GetSplitParagraph() const;
  void ForgetSplit();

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

    bool IsBreak() const { return kind == kLineBreak || kind == kParagraphBreak; }
    bool IsBlank() const { return character == u' '; }
    bool BeginsLaterLine() const { return kind == kLineBreak || kind == kIndent; }
    bool LooksLike(const Piece& other) const;
  };
  using Pieces = std::vector<Piece>;
  struct Line {
    CParagraph* paragraph;
    int start;
  };

  Line LineBefore(CParagraph& paragraph, int index) const;
  Pieces Read(const Line& from, const CParagraph& last, int end) const;
  void ReadParagraph(CParagraph& paragraph, int from, int end, Pieces& pieces) const;
  std::string Head(CParagraph& paragraph) const;
  bool IsSent(const Piece& piece) const;

  std::size_t EraseWhatIsWrong(const Pieces& now);
  std::size_t KeepText(const Pieces& now);
  void Erase(const Piece& piece, std::string_view reason);
  void SendFrom(const Pieces& pieces, std::size_t first);
  void SetSent(const Pieces& pieces, std::size_t count);
  void CorrectTime(const Pieces& now);
  int FindSplitParagraph() const;

  const CDocHandle& writing_;
  Sender send_;
  std::optional<CDocHandle> sent_;
  bool head_is_due_ = false;  ///< of the paragraph that `sent_` stands in
  bool line_is_due_ = false;  ///< receivers haven't been told of any line yet
  int line_of_ = 0;           ///< the paragraph whose line receivers take to go on
  int split_ = 0;             ///< the one that was first split or joined
  StrokeTime time_;           ///< of that paragraph, as receivers know it
  bool holding_back_ = false;
  int font_ = 0;  ///< of the text sent last

  std::optional<Line> changed_from_;
  Pieces shown_;  ///< from there on, before the change
};

}  // namespace quorvex
