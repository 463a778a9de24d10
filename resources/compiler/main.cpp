// Turns the text files of the folder resources into C++ tables. Every fault is reported with its
// file and line, and then nothing is written.

#include <fstream>
#include <iostream>
#include <iterator>

#include "tables.h"

namespace {

/// A file that would stay the same keeps its time stamp, so that a changed text does not rebuild
/// all code that names commands.
bool WriteIfChanged(const std::filesystem::path& file, const std::string& text) {
  if (std::ifstream old(file, std::ios::binary); old) {
    if (std::string(std::istreambuf_iterator<char>(old), {}) == text) return true;
  }
  std::ofstream out(file, std::ios::binary);
  out << text;
  out.close();
  if (!out) std::cerr << file.string() << ": cannot be written\n";
  return static_cast<bool>(out);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3) {
    std::cerr << "usage: resource_compiler RESOURCE_FOLDER OUTPUT_FOLDER\n";
    return 2;
  }
  const std::filesystem::path in = argv[1];
  const std::filesystem::path out = argv[2];

  resources::Faults faults;
  const auto commands = resources::ReadCommands(in / "commands.txt", in / "icons", faults);
  const auto strings = resources::ReadStrings(in / "strings.txt", commands, faults);
  const auto menus = resources::ReadMenus(in / "menus.txt", commands, faults);
  const auto dialogs = resources::ReadDialogs(in / "dialogs.txt", faults);
  if (!faults.IsEmpty()) return 1;

  std::filesystem::create_directories(out);
  const bool written = WriteIfChanged(out / "resource_tables.inc",
                                      resources::MakeTables(commands, strings, menus, dialogs)) &&
                       WriteIfChanged(out / "command_ids.h", resources::MakeCommandIds(commands));
  return written ? 0 : 1;
}
