#pragma once

#include <vector>

#include "dictionary/dix_doc.h"
#include "dictionary/undo_group.h"

namespace quorvex {

class DixList;

bool HaveSameKey(const DixEntry& a, const DixEntry& b);

/// Stores an entry that has been edited. If its key has changed, it is added by AddEntryWithPrompt,
/// whose result is returned, and the old entry is deleted only if the new one was stored.
int ChangeEntry(CDixDoc& dictionary, const DixEntry& old_entry, const DixEntry& changed,
                int answer = CDixDoc::kSingle);

/// Deletes the entries with these keys, as far as they exist, and updates the views once.
void DeleteEntries(CDixDoc& dictionary, const std::vector<DixEntry>& entries);
/// Deletes the marked entries. The user is asked first unless only the current one is marked, since
/// others may be out of sight. Then the row where the first one was becomes the current one.
void DeleteMarkedEntries(DixList& list);

}  // namespace quorvex
