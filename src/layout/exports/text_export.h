#pragma once

#include <string>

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
  std::string text;  ///< in the user's code page
  int pages = 0;
  int first_page = 0;  ///< as printed
};

/// The transcript as plain text that looks like its pages.
TextExportResult ExportText(CEngDoc& document, const TextExport& options);

}  // namespace quorvex
