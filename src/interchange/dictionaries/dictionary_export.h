#pragma once

#include <filesystem>
#include <string>

#include "dictionary/dix_doc.h"
#include "dictionary/dix_registry.h"
#include "settings/user_set.h"

namespace quorvex {

/// The first six are in the order of the export dialog's rows.
enum class DixExportFormat {
  kStenoFirst = 0,
  kRtf = 1,
  kExtendedSteno = 2,  ///< added to another dictionary of ours, in the user's layout
  kStentura = 3,       ///< boot disks in the folder WRITER; needs no file
  kWordList = 4,
  kTextFirst = 5,
  kPassport = 6,  ///< also copied to the folder WRITER
};

struct DictionaryExport {
  std::filesystem::path file;
  DixExportFormat format = DixExportFormat::kRtf;
  DixSortIndex* rows = nullptr;  ///< which entries in which order; none: all, by steno
  std::string start_key = {};    ///< empty: from the first row
};

/// Writes the entries as the job says. False when nothing was written; the user knows why, and an
/// earlier file is as it was.
bool ExportDictionary(CDixDoc& dictionary, const DictionaryExport& job, CUserSet& user,
                      DixRegistry& registry);

/// An entry as a line of the file, without the line's end. For a Stentura it is the text in the
/// writer's own codes.
std::string FormatExportLine(DixExportFormat form, const DixEntry& entry,
                             const UserSettings& settings);

}  // namespace quorvex
