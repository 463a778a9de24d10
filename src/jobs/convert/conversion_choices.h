#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace quorvex {

class CUserSet;

/// What the conversion wizard asks. The enumerations count the choices of its pages.
struct ConversionChoices {
  enum Direction { kFromVersion8, kFromOther, kToOther };
  enum FileType { kDictionaries, kTranscripts, kNotes };
  enum Location { kFloppy, kHardDrive, kBrowse };

  int direction = kFromVersion8;
  int file_type = kDictionaries;
  int system = 0;  ///< the id of the string that names it
  int location = kFloppy;
  int diskettes = 0;  ///< 0 for one

  std::string version8_user;
  int with_main_dictionary = 0;
  int with_user_information = 0;
  int with_work_files = 0;

  std::vector<std::filesystem::path> files;
  std::vector<std::u16string> cloud_names;

  bool IsFrom(int other) const { return direction == kFromOther && system == other; }
};

/// The strings of the systems that are offered for the direction and the type of file.
std::vector<int> ListSystems(const ConversionChoices& choices);

/// Where version 8 keeps everything. It needn't exist.
std::filesystem::path GetVersion8Folder();
/// Where another system's files are looked for; JOB when that isn't there.
std::filesystem::path LocateSourceFolder(const ConversionChoices& choices, CUserSet& user);
/// The files among which the user chooses.
std::vector<std::filesystem::path> ListConvertibleFiles(const ConversionChoices& choices,
                                                        CUserSet& user);

}  // namespace quorvex
