#pragma once

#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "settings/values/ascii_options.h"

namespace quorvex {

struct TextExport {
  AsciiOptions style;
  std::string pages = "all";  ///< ranges as in print windows
  std::string volumes;
  bool excerpt_only = false;
  bool time_marks = false;  ///< every line ends with its time, packed into four digits
};

struct TextExportResult {
  std::u16string text;
  std::vector<PagePosition> pages;  ///< those that were chosen
  bool is_whole = true;             ///< all of the transcript's pages were
  std::vector<std::u16string> page_names;
  /// For an HTML index, of each row of each page: what was said and who spoke, without numbers,
  /// times and headers.
  std::vector<std::vector<std::u16string>> spoken;
};

/// The transcript as plain text that looks like its pages.
TextExportResult ExportText(CEngDoc& document, const TextExport& options);

}  // namespace quorvex
