#pragma once

#include "document/eng_doc.h"
#include "settings/user_settings.h"

namespace quorvex {

/// Makes a transcript an invented examination of more than a page, with every kind of paragraph
/// that the document setup asks about, laid out by these settings.
void FillSetupSample(CEngDoc& sample, const DocumentSettings& settings, bool with_header);

/// Where the sample's speakers, by-lines and parenthetical begin.
CDocHandle FindSampleColloquy(CEngDoc& sample);

}  // namespace quorvex
