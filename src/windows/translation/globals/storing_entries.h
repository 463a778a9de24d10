#pragma once

#include <filesystem>
#include <optional>

#include "translation/globals/entry_destination.h"

class QWidget;

namespace quorvex {

class CDixDoc;

/// The dictionary file that belongs to a destination. For "Browse" the user picks it. Empty if the
/// destination stores nothing; no value when the user cancels.
std::optional<std::filesystem::path> ChooseDestinationFile(QWidget* parent, int destination,
                                                           CEngDoc* document);

/// Does what follows after the user has added an entry: offers similar entries if the user wants
/// them, and teaches speech recognition its words.
void FollowUpEntry(QWidget* parent, const DixEntry& entry, bool more_suggestions,
                   CDixDoc& dictionary);

/// Stores an entry that was defined with CGlobalDlg at its destination. If the strokes have a text
/// already, the user is asked. Further entries are offered if the user wants them. False when
/// nothing was stored. `document` may be null. `job_dictionary` is for callers with a job
/// dictionary of their own.
bool AddDefinedEntry(QWidget* parent, const EntryDefinition& definition, CEngDoc* document,
                     const std::filesystem::path& job_dictionary = {});

}  // namespace quorvex
