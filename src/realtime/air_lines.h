#pragma once

#include <functional>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

// What those who read along live are to see of a transcript. Live text, its corrections and scripts
// all read it here: none of them gives away what is redacted while the transcript hides that.

enum class AirScope {
  kLiveText,    ///< what this session writes for them, and nothing that is written off the air
  kAllOnAir,    ///< the same, also of earlier sessions
  kEverything,  ///< as the reporter has asked
};

struct AirCharacter {
  int index;
  char16_t character;
  int font;  ///< 0: that of the paragraph's format
  bool is_hidden = false;
};

/// A display line, or the part of it that those who read along get.
struct AirLine {
  int start;              ///< where the line begins
  bool begins_paragraph;  ///< no earlier line of the paragraph is for them
  std::u16string margin;  ///< the paragraph's number and label, or the indent of a later line
  std::vector<AirCharacter> text;
};

/// Says whether one of those who read along has missed the character at an index of a paragraph, or
/// with -1 what stands in front of it.
using IsMissedAt = std::function<bool(const CParagraph& paragraph, int index)>;

std::vector<AirCharacter> ReadAirText(const CEngDoc& document, const CParagraph& paragraph,
                                      int from, int to, AirScope scope,
                                      const IsMissedAt& is_missed = {});

/// The indexes at which a paragraph's lines begin for those who read along: as on paper, but the
/// first word stays beside a label that has a line for itself there.
std::vector<int> GetAirLineStarts(const CEngDoc& document, const CParagraph& paragraph);

/// The lines from an index on. A line that holds nothing for those who read along is left out.
std::vector<AirLine> ReadAirLines(const CEngDoc& document, const CParagraph& paragraph,
                                  AirScope scope, int from = 0, const IsMissedAt& is_missed = {});

/// What stands in front of a paragraph's text.
std::u16string MakeHead(const CEngDoc& document, const CParagraph& paragraph);
/// The paragraph whose label those who read along get in front of this one. Mostly it's its own;
/// but whoever goes on in a new paragraph has none there, and what he has begun with may be off the
/// record, or his label stands alone above "(Pause.)". They would take him for somebody else then.
const CParagraph& FindLabelOnAir(const CEngDoc& document, const CParagraph& paragraph,
                                 const IsMissedAt& is_missed = {});

/// Whether the paragraph is one like "BY MR. SMITH:", which says who asks in the next ones.
bool IsByLine(const CEngDoc& document, const CParagraph& paragraph);

/// Whether those who read along have words of the paragraph, and not only its label.
bool HoldsWordsOnAir(const CEngDoc& document, const CParagraph& paragraph);
/// Whether this session has written something between the indexes for those who read along.
bool HoldsLiveText(const CParagraph& paragraph, int from, int to);
/// Whether those who read along have all text of a stretch within a paragraph, and nothing of it is
/// hidden.
bool IsReadable(const CDocHandle& start, const CDocHandle& end);
/// Whether the paragraph has lines that receivers get as live text.
bool IsOnAir(const CEngDoc& document, const CParagraph& paragraph);
/// Whether an earlier session has written a part of it, so that live text goes on behind its lines.
bool HasEarlierText(const CParagraph& paragraph, int from = 0, int to = CParagraph::kEverything);

}  // namespace quorvex
