#pragma once

namespace quorvex {

class BegunParagraphs;
class CEngDoc;

/// Puts whole paragraphs of a new transcript where somebody has moved them in the earlier one: an
/// objection stands in front of the answer that had begun before it. False when there are none.
bool MoveParagraphsAgain(CEngDoc& document, const BegunParagraphs& earlier);

}  // namespace quorvex
