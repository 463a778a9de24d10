#pragma once

#include <set>

namespace quorvex {

class BegunParagraphs;
class CEngDoc;

/// Puts whole paragraphs of a new transcript where somebody has moved them in the earlier one: an
/// objection stands in front of the answer that had begun before it. False when there are none.
/// `lines` are the ids of empty ones that go then: they were put above what now stands elsewhere.
bool MoveParagraphsAgain(CEngDoc& document, const BegunParagraphs& earlier,
                         const std::set<int>& lines);

}  // namespace quorvex
