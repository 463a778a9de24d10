#pragma once

#include <filesystem>
#include <functional>
#include <string_view>
#include <vector>

#include "layout/exports/text_export.h"
#include "settings/user_set.h"

namespace quorvex {

/// The place among the ASCII styles of the one whose files get time marks for other programs.
inline constexpr int kStyleWithTimeMarks = 3;

struct AsciiFileJob {
  TextExport text;
  std::filesystem::path path;
  int copies = 0;                ///< into the folder ASCIIOUT
  std::u16string* lost_letters = nullptr;  ///< gets those that the file has as "?"
  bool report = false;           ///< tell the user when everything is done
  bool remember_folder = false;  ///< the path was chosen: its folder is the next time's
  /// Writes the HTML form beside the text and returns its files. Asked when the style wants one.
  std::function<std::vector<std::filesystem::path>(const std::filesystem::path& text_file,
                                                   const TextExportResult& exported)>
      write_html;
  std::function<void(const std::vector<std::filesystem::path>& files)> send_mail;
};

/// Writes a transcript as a plain-text file in the user's code page, sends it and copies it as the
/// job says. False when the file could not be written; the user has been told.
bool WriteAsciiFile(CEngDoc& document, CUserSet& user, const AsciiFileJob& job);

/// Where a transcript's text goes unless the user chooses another place: the folder ASCII, or
/// beside the text when that is the one for jobs.
std::filesystem::path GetAsciiPath(const CEngDoc& document, CUserSet& user);
/// An e-book has a name and a place of its own, and the user's style for "Summation" files.
std::filesystem::path GetEbookPath(const CEngDoc& document, CUserSet& user,
                                   std::string_view prefix);
int FindEbookStyle(const std::vector<AsciiOptions>& styles);

}  // namespace quorvex
