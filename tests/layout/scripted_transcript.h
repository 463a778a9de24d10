#pragma once

#include <memory>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// A transcript written as text, one paragraph a line:
///
///   Q  Did you see it?          question; A answer, T text, C centred, R right, P parenthetical,
///                               H header, F footer, Q+ and A+ further paragraphs of those
///   S THE COURT|  Go on.        a speaker
///   1007 8                      a print command with its argument; text may follow behind "|"
///
/// "[redact]", "[un]", "[field]", "[txt]" and "[font2]" begin another kind of text or font, "\t" is
/// a tab. Lines before the paragraphs may set measures of the layout by their names in transcript
/// files ("linesperpage = 20") and of formats ("format 1 align = 3"), add fonts ("font
/// Arial/-16/0") and labels of formats ("label 1 Q.").
std::unique_ptr<CEngDoc> MakeTranscript(std::string_view script);

/// A transcript in which questions and answers of a few lines alternate, with a judge now and then.
/// 400 pages have about 2,600 paragraphs.
std::unique_ptr<CEngDoc> MakeLongTranscript(int paragraphs);

}  // namespace quorvex
