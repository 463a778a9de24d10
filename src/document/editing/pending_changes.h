#pragma once

#include <set>

#include "document/model/doc_handle.h"

namespace quorvex {

// Send the edits of a paragraph to the peers of a shared session and to the realtime outputs.
// Without peers or outputs these functions do nothing.

/// Sends the paragraph's attributes to the peers, without its text.
void SendParagraphAttributes(const CDocHandle& at);
/// Tells the peers whom the user has chosen for a paragraph that he has just split off, also if it
/// had that speaker before: they may have given the whole to somebody else meanwhile.
void SendChosenSpeaker(const CDocHandle& at);
/// Sends attributes and text to the peers.
void SendPendingChanges(const CDocHandle& at);
/// Sends a corrected paragraph to the outputs again. If a translation is still writing in it, that
/// is left for later.
void RefreshOutputs(const CDocHandle& at);
/// To be called when the user leaves the paragraph: sends everything that outputs and peers don't
/// have yet.
void LeaveParagraph(const CDocHandle& at);

/// Ids of corrected paragraphs that the outputs get again as soon as no live text goes there, also
/// while somebody stays in them: `document.Get<UrgentCorrections>()`. Text that was just redacted
/// is one reason, since a judge's order doesn't wait until he goes elsewhere.
struct UrgentCorrections {
  explicit UrgentCorrections(const CEngDoc&) {}
  std::set<int> paragraphs;
};

}  // namespace quorvex
