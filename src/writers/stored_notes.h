#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// Notes that a writer has stored, as a file in a folder or in its own memory.
struct StoredNotes {
  std::string line;                 ///< as lists show it: name, size, date and time in columns
  std::filesystem::path path = {};  ///< empty in a writer's memory
  std::optional<int> strokes = {};  ///< as the writer counts them
};

/// Downloaded notes hold the first three bytes of each stroke's keys and nothing else.
inline constexpr std::size_t kPlainStrokeSize = 3;

/// Notes that are texts have short names: twelve letters at most, without an extension.
enum class StoredNames { kWhole, kShort };

/// The files of a folder that match a pattern such as "*.*". Exported transcripts may lie there,
/// too, so texts are only listed under short names.
std::vector<StoredNotes> FindStoredNotes(const std::filesystem::path& folder,
                                         std::string_view pattern,
                                         StoredNames names = StoredNames::kWhole);

}  // namespace quorvex
