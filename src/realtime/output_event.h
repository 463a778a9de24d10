#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "core/steno/steno.h"
#include "core/text/code_page.h"
#include "settings/values/font_entry.h"

namespace quorvex {

class CUserSet;

/// The text of `OutputEvent::kEndOfLine`, for outputs that break lines by themselves.
namespace line_end {
inline constexpr std::u16string_view kParagraph;      ///< a paragraph follows, or anything else
inline constexpr std::u16string_view kInside = u" ";  ///< the paragraph goes on; its blank has come
inline constexpr std::u16string_view kScript = u"\n";  ///< what follows has a line of its own
}  // namespace line_end

/// What happens in the live text. Whoever writes it tells all realtime outputs with these events;
/// each makes of them what its receiver understands. Most carry a text, some a position.
enum class OutputEvent : int {
  kText = -1,         ///< running text, with the space in front of a word
  kEndOfLine = 0,     ///< see `line_end`
  kBackspace = 1,     ///< takes back one character; "w": because its word moves to a new line
  kLineText = 2,      ///< what a line begins with
  kDocument = 3,      ///< the position is where live text is written from now on
  kParagraph = 4,     ///< a new paragraph, with its indent and label
  kBlock = 5,         ///< fields, each closed by a zero byte
  kNewEntry = 6,      ///< a dictionary entry
  kBeginRefresh = 7,  ///< a corrected paragraph follows; its times: see viewer_times.h
  kEndRefresh = 8,
  kOpen = 9,     ///< opens the outputs; the text is the job's name
  kStroke = 11,  ///< "~" and bytes 1 to 15 of a `TimedStroke`
  kColors = 12,
  kCaptionRows = 13,  ///< see `CaptionRowsText`
  kPass = 14,         ///< the translator has been through its strokes
  kClearScreen = 15,  ///< at once, or with the text `kWhenRead` when readers have had their time
  kAttributes = 16,   ///< see `AttributesText`
  kHold = 17,         ///< what a script has sent stays until live text follows
  kRelease = 18,      ///< a script sends a line; `kOfLiveText`: it's a whole caption of live text
  kFlush = 20,        ///< words that are held back go out soon
  kCaptionMode = 21,  ///< a `CaptionMode` in decimal
  kSuspendCaps = 22,
  kRestoreCaps = 23,
  kEncoderPing = 24,
  kBeginCaption = 25,  ///< a pop-on caption begins
  kFlushCaption = 26,  ///< the pop-on caption is complete
  kMark = 28,
  kTimecode = 30,          ///< see `TimecodeText`
  kTakeBack = 31,          ///< the characters of the text are taken back
  kSaveCaptionState = 32,  ///< for when live text goes on after a hold
  kRawBytes = 33,          ///< for the receiver as they are
  kFlushSession = 34,
  /// The last line is empty again, and text goes on in the one above. No byte stands for this:
  /// receivers that count a line's end as a character take it back, the others stay as they are.
  kTakeBackLineEnd = 100,
  kTakeBackParagraph = 101,  ///< the text of the last `kParagraph` is taken back
  /// The next text is a word, which stands at the position. "w": it was taken back because it moves
  /// to a new line, perhaps with another mark. With a number it comes late, and was written when
  /// single outputs had been switched so often.
  kWord = 102,
  /// The broadcast is over: captions go when they can have been read. With the text
  /// `kWithoutClearing` they are left to whoever has the encoder next.
  kAwaitReaders = 103,
  /// Takes back one character where it is still held back, though nothing may be sent. Its
  /// `kBackspace` follows later, for the others.
  kTakeBackHeld = 104,
};

/// The text of an event. It's wide, since some receivers can show every letter. Narrow text is in
/// the code page, and so are bytes that a receiver gets as they are: none gets lost on the way.
class EventText {
 public:
  EventText() = default;
  template <std::convertible_to<std::u16string_view> Text>
  EventText(const Text& text) : text_(std::u16string_view(text)) {}
  template <std::convertible_to<std::string_view> Text>
  EventText(const Text& narrow) : text_(StdStringToWString(narrow)) {}

  operator std::u16string_view() const { return text_; }

 private:
  std::u16string text_;
};

/// For whom live text is taken back: those who get corrected paragraphs anew may have other words
/// by then than those who keep what they got.
enum class Receivers { kAll, kCorrected, kUncorrected };

inline constexpr std::u16string_view kWhenRead = u"when read";
inline constexpr std::u16string_view kOfLiveText = u"of live text";
inline constexpr std::u16string_view kWithoutClearing = u"without clearing";

enum CaptionMode : int {
  kPassMode = 0,   ///< the encoder lets captions from elsewhere through
  kBlockMode = 1,  ///< the encoder lets none through
  kRollUp = 2,
  kPopOn = 3,
};

enum TextAttribute : int {
  kAttrUnderline = 0x01,
  kAttrBold = 0x02,
  kAttrItalic = 0x04,
  kAttrSuperscript = 0x08,
  kAttrSubscript = 0x10,
  kAttrNewColor = 0x20,
};

enum CaptionColor : int {
  kCaptionWhite,
  kCaptionYellow,
  kCaptionRed,
  kCaptionGreen,
  kCaptionBlue,
  kCaptionCyan,
  kCaptionMagenta,
  kCaptionBlack
};

// Texts of the events that carry more than text.

/// The font of the text that follows.
std::string AttributesText(const FontEntry& font, const CUserSet& user);
/// Top row and number of rows of the caption window; 0 leaves a value as it is.
std::string CaptionRowsText(int top_row, int rows);
std::string CaptionModeText(int mode);
std::string TimecodeText(const StrokeTime& time);

/// The colour of captions that comes closest to a font's (0x00BBGGRR): white unless it is one of
/// them.
CaptionColor CaptionColorOf(std::uint32_t color);

}  // namespace quorvex
