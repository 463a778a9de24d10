#pragma once

#include <functional>

#include "document/eng_doc.h"

namespace quorvex {

class CDixDoc;

/// Gives the transcript's speakers the names that the job's dictionaries have for the strokes of
/// the main dictionary's general ones ("{S:PLAINTIFF}" becomes "{S:MS. JONES}"), writes them into
/// the job's first dictionary, and makes the entries of TEMPLATE.DIX for every one of them there.
/// `edit_speakers` is called while some speaker lacks a name; none to leave the user alone.
void LoadSpeakerEntries(CEngDoc& document, CDixDoc* main,
                        const std::function<void()>& edit_speakers = {});

}  // namespace quorvex
