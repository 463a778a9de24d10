#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"
#include "writers/dictionaries/stentura_tree.h"

namespace quorvex {

/// The dictionary that a Stentura writer keeps in two files, NAME.dct and NAME.txt. Its keys are
/// written as six hexadecimal digits for each stroke, its texts have control bytes for commands.
class CStenturaDix {
 public:
  static constexpr std::string_view kNodeExtension = ".dct";
  static constexpr std::string_view kTextExtension = ".txt";

  /// `base` is the path without an extension; letter case doesn't matter. Missing files are made,
  /// and while one of them is empty the pair has no entries.
  Result Open(const std::filesystem::path& base);

  /// False, and nothing is added, when the key isn't whole strokes, or the files can't hold the
  /// entry: more than 85 strokes or 255 bytes of text.
  bool AddEntry(std::string_view hex_key, std::string_view text);
  /// Writes both files if entries were added. After a failure they are as they were, and those that
  /// Open has made are gone.
  Result Save();
  /// Why Save failed: the files can't grow beyond 4 MiB each.
  bool IsTooLarge() const { return too_large_; }

  int GetEntryCount();
  void Rewind() { next_ = 0; }
  /// The next entry with the program's keys and commands. False when there is none.
  bool ReadNext(std::string& keys, std::string& text);

  /// The writer's key for strokes of the program. Keys beyond the writer's 22 and the number bar
  /// get lost.
  static std::string StrokeKeysToHex(std::string_view keys);
  /// The program's strokes for a key of the writer. The mark of a command stroke gets lost. Empty
  /// for what is no key.
  static std::string HexToStrokeKeys(std::string_view hex_key);
  /// Turns the writer's control bytes into commands in braces.
  static void ConvertWriterText(std::string& text);

 private:
  Result ReadOrMake(const std::filesystem::path& path, std::string& content);
  Result WriteFiles();
  const std::vector<StenturaTail>& Entries();

  std::filesystem::path node_path_;
  std::filesystem::path text_path_;
  std::vector<std::filesystem::path> made_;
  StenturaNode root_;
  std::optional<std::vector<StenturaTail>> entries_;  ///< collected when they are asked for
  std::size_t next_ = 0;
  bool modified_ = false;
  bool too_large_ = false;
};

}  // namespace quorvex
