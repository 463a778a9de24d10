#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace quorvex {

/// The kind of paragraph that a format is for. Editor and translator treat paragraphs by it.
enum PghBase : std::int32_t {
  kPghFixed = 0,
  kPghQuestion = 1,
  kPghAnswer = 2,
  kPghSpeaker = 3,
  kPghParenthetical = 4,
  kPghHeader = 5,
  kPghFooter = 6,
  kPghNormal = 7,
  kPghCaption = 8,
};

/// Bits of PghFormatData::flags.
enum PghFlag : std::int32_t {
  kPghTimecoded = 1,
  kPghNumbered = 2,
  kPghAutoPunctuate = 4,
};

/// One paragraph format. Paragraphs refer to it by its place in the document's list of formats.
/// Margins are in twips.
struct PghFormatData {
  static constexpr std::size_t kMaxNameLength = 127;
  static constexpr std::size_t kTabStops = 16;

  std::string name;
  std::int32_t left = 0;    ///< where wrapped lines begin
  std::int32_t right = 0;   ///< where lines end
  std::int32_t indent = 0;  ///< where the label stands
  std::int32_t text = 0;    ///< where the text of the first line begins
  std::uint8_t align = 0;   ///< 0 left, 1 centre, 2 right, 3 justified
  std::uint8_t units = 0;
  std::uint8_t spacing = 1;  ///< 1 single, 2 double
  std::int32_t caps = 0;
  std::int32_t font = 0;
  std::int32_t label_font = 0;
  std::int32_t label = 0;
  std::int32_t base = kPghFixed;
  std::int32_t next = 0;         ///< index of the format that the next paragraph gets
  std::int32_t line_height = 0;  ///< 0: as the document has it
  std::int32_t flags = 0;
  std::array<std::int32_t, kTabStops> tab_stops{};  ///< twips; 0: none

  bool operator==(const PghFormatData&) const = default;
};

/// Places of the formats that a new user has. Editor and translator rely on this order.
enum StandardPgh : int {
  kFixedFormat = 0,
  kQuestionFormat = 1,
  kAnswerFormat = 2,
  kSpeakerFormat = 3,
  kQuestionContinuation = 4,
  kAnswerContinuation = 5,
  kSpeakerContinuation = 6,
  kParentheticalFormat = 7,
  kCenteredFormat = 8,
  kRightFlushFormat = 9,
  kByLineSQFormat = 10,
  kByLineQSFormat = 11,
  kFirstUserStyle = 12,  ///< "0 Style" to "9 Style"
  kHeaderFormat = 22,
  kFooterFormat = 23,
  kStandardFormatCount = 24,
};

inline constexpr int kTwipsPerColumn = 144;

/// Reads the margins of a paragraph format: 1 is the left one, 2 the right one, 3 the text's and 4
/// the label's. They are counted in character columns of kTwipsPerColumn. With `scaled` the columns
/// are multiplied by `unit_factor`, which gives twips unless another factor is set.
class CPghFormat {
 public:
  explicit CPghFormat(const PghFormatData& format, int unit_factor = kTwipsPerColumn)
      : format_(format), unit_factor_(unit_factor) {}

  int GetMargin1(bool scaled = false) const { return Margin(format_.left, scaled); }
  int GetMargin2(bool scaled = false) const { return Margin(format_.right, scaled); }
  int GetMargin3(bool scaled = false) const { return Margin(format_.text, scaled); }
  int GetMargin4(bool scaled = false) const { return Margin(format_.indent, scaled); }

  /// How many characters still fit on a line from this column on; at least 1.
  int GetLeftIndent(int column) const;
  /// The column where the text of a display line begins. On the first line it stands behind the
  /// label.
  int GetWrapColumn(bool first_line, int label_length) const;
  /// The first tab stop beyond the column, or the column itself when none lies beyond. Result and
  /// `column` are twips with `in_twips`, columns without.
  int GetNextTabStop(int column, bool in_twips = false) const;

  bool HasFlag(int bits) const { return (format_.flags & bits) != 0; }

 private:
  int Margin(int twips, bool scaled) const;

  const PghFormatData& format_;
  int unit_factor_;
};

inline void SetFlag(PghFormatData& format, int bits, bool on) {
  format.flags = on ? format.flags | bits : format.flags & ~bits;
}

}  // namespace quorvex
