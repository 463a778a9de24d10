#pragma once

#include <filesystem>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// Whether a job still has the name that realtime gave it: "RT" and a digit.
bool HasAutomaticName(const std::filesystem::path& transcript);

/// Asks for the name of a job and gives it to all of its files: transcript, notes, dictionaries,
/// recordings and texts. All or none: no file of another job is overwritten. The document knows its
/// new path afterwards.
void AskForJobName(CEngDoc& document);

/// Notes, recordings and dictionaries of a job in the job folder, where users keep these elsewhere.
/// They are looked for by the job's name, so they must always get it too.
std::vector<std::filesystem::path> FindDistantFiles(const std::filesystem::path& transcript);

/// Whether a job may be asked for its name when it closes. A command that closes it in order to
/// work with its files needs them where they are.
struct JobNaming {
  explicit JobNaming(CEngDoc&) {}
  bool is_asked = true;
};

}  // namespace quorvex
