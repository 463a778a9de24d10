#pragma once

#include <vector>

#include "dictionary/dix_doc.h"
#include "dictionary/undo_group.h"

namespace quorvex {

class DixList;

bool HaveSameKey(const DixEntry& a, const DixEntry& b);

/// Puts the changed entry in the place of the old one. Under another key it is added as by
/// AddEntryWithPrompt, whose result is returned, and the old one goes only if it got in.
int ChangeEntry(CDixDoc& dictionary, const DixEntry& old_entry, const DixEntry& changed,
                int answer = CDixDoc::kSingle);

/// Deletes those of the keys that are there, and tells the views once.
void DeleteEntries(CDixDoc& dictionary, const std::vector<DixEntry>& entries);
/// Asks first, unless the current entry alone is marked: others may be out of sight. The row of
/// the first becomes the current one.
void DeleteMarkedEntries(DixList& list);

}  // namespace quorvex
