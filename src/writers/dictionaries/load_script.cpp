#include "writers/dictionaries/load_script.h"

#include <algorithm>
#include <initializer_list>

#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

using namespace little_endian;

constexpr std::uint32_t kMemoryAddress = 0x80000;

std::string Addresses(std::initializer_list<std::uint32_t> places) {
  std::string bytes;
  for (const std::uint32_t place : places) Append(bytes, kLong, kMemoryAddress + place);
  return bytes;
}

/// A file's name as the directory of a disk has it: "TABLE   TAB".
std::string DirectoryName(std::string_view file_name) {
  constexpr std::size_t kNameLength = 8;
  const std::size_t dot = file_name.find('.');
  std::string name(file_name.substr(0, dot));
  name.resize(kNameLength, ' ');
  return name.append(file_name.substr(dot + 1));
}

std::string MessageBytes(std::string_view message) {
  std::string bytes = "\x2A\x05\x96\x22\xFF";  // only the writer knows why
  bytes += message;
  std::ranges::replace(bytes, '\n', '\0');
  return bytes + '\0';
}

}  // namespace

std::string LoadScript::FileName(int disk) {
  return "BOOT" + (disk > 1 ? std::to_string(disk - 1) : std::string()) + ".SYS";
}

void LoadScript::Add(char type, std::string_view content) {
  Append(bytes_, kShort, kShort + kByte + content.size());
  bytes_ += type;
  bytes_ += content;
}

void LoadScript::Erase(std::uint32_t end) { Add('E', Addresses({0, end, 0})); }

void LoadScript::Show(std::string_view message) { Add('M', "\xFF\xFF" + MessageBytes(message)); }

void LoadScript::PutFile(std::uint32_t place, std::uint32_t area_end, std::uint32_t area_start,
                         std::string_view file_name) {
  Add('P', Addresses({place, area_end, area_start}) + DirectoryName(file_name));
}

void LoadScript::GoOnWith(int disk) {
  Add('N', DirectoryName(FileName(disk)) +
               MessageBytes("CInsert Disk " + std::to_string(disk) + "\nCand\nCPress O.K.\n"));
}

void LoadScript::End() { Add('X', std::string(kShort, '\0')); }

}  // namespace quorvex
