// Turns the text files of the folder resources into C++ tables and the guide. Every fault is
// reported with its file and line, and then nothing is written.

#include <fstream>
#include <iostream>
#include <iterator>

#include "guide.h"
#include "headers.h"
#include "tables.h"

namespace {

/// A file that would stay the same keeps its time stamp, so that a changed text does not rebuild
/// all code that names resources.
bool WriteIfChanged(const std::filesystem::path& file, const std::string& text) {
  if (std::ifstream old(file, std::ios::binary); old) {
    if (std::string(std::istreambuf_iterator<char>(old), {}) == text) return true;
  }
  std::filesystem::create_directories(file.parent_path());
  std::ofstream out(file, std::ios::binary);
  out << text;
  out.close();
  if (!out) std::cerr << file.string() << ": cannot be written\n";
  return static_cast<bool>(out);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3 && argc != 4) {
    std::cerr << "usage: resource_compiler RESOURCE_FOLDER OUTPUT_FOLDER [GUIDE_FOLDER]\n";
    return 2;
  }
  const std::filesystem::path in = argv[1];
  const std::filesystem::path out = argv[2];

  resources::Faults faults;
  const auto commands = resources::ReadCommands(in / "commands.txt", in / "icons", faults);
  const auto strings = resources::ReadStrings(in / "strings", commands, faults);
  const auto menus = resources::ReadMenus(in / "menus.txt", commands, faults);
  const auto dialogs = resources::ReadDialogs(in / "dialogs", in / "icons", faults);
  if (!faults.IsEmpty()) return 1;
  std::map<std::string, std::string> guide;
  if (argc == 4)
    guide = resources::MakeGuide(in / "guide", commands, strings, menus, dialogs, faults);
  if (!faults.IsEmpty()) return 1;

  bool written = WriteIfChanged(out / "resource_tables.inc",
                                resources::MakeTables(commands, strings, menus, dialogs));
  written &= WriteIfChanged(out / "command_ids.h", resources::MakeCommandIds(commands));
  for (const std::string& subject : resources::ListSubjects(in / "strings")) {
    written &= WriteIfChanged(out / "string_ids" / (subject + ".h"),
                              resources::MakeStringIds(strings, subject));
  }
  for (const std::string& subject : resources::ListSubjects(in / "dialogs")) {
    written &= WriteIfChanged(out / "dialog_ids" / (subject + ".h"),
                              resources::MakeDialogIds(dialogs, subject));
  }
  for (const auto& [name, content] : guide) {
    written &= WriteIfChanged(std::filesystem::path(argv[3]) / name, content);
  }
  return written ? 0 : 1;
}
