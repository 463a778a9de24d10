#pragma once

#include <filesystem>
#include <optional>

#include "translation/globals/entry_destination.h"

class QWidget;

namespace quorvex {

class CDixDoc;

/// The dictionary file of a destination, which the user picks for "Browse". It is empty where
/// nothing is stored; nothing when the user gave up.
std::optional<std::filesystem::path> ChooseDestinationFile(QWidget* parent, int destination,
                                                           CEngDoc* document);

/// What comes after an entry that the user has added: more of its kind, if he wants that, and
/// speech recognition learns its words.
void FollowUpEntry(QWidget* parent, const DixEntry& entry, bool more_suggestions,
                   CDixDoc& dictionary);

/// Adds what CGlobalDlg has defined to its destination, with the question about an earlier text and
/// the suggestions that the user has asked for. False when nothing was stored. There may be no
/// transcript, and a caller may have a job dictionary of its own.
bool AddDefinedEntry(QWidget* parent, const EntryDefinition& definition, CEngDoc* document,
                     const std::filesystem::path& job_dictionary = {});

}  // namespace quorvex
