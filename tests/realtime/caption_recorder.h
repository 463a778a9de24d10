#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// Plays a caption encoder and the televisions behind it. What the encoder puts into line 21 is
/// written to an SCC file, from which ffmpeg tells what viewers saw.
///
/// Line 21 carries two bytes in each frame. Control codes begin with 0x10 to 0x1F and are sent
/// twice in a row in case one is damaged. If a single character is left in front of a code, a zero
/// fills up its frame.
class CaptionRecorder {
 public:
  enum class Field { kFirst, kSecond };
  explicit CaptionRecorder(Field field) : field_(field) {}

  /// Takes bytes that came from the serial line at this time of the programme.
  void Take(std::int64_t milliseconds, std::string_view bytes);
  /// Every text that viewers saw, one after the other, with "|" between rows.
  std::vector<std::string> Watch(const std::filesystem::path& folder) const;

 private:
  void TakeCode(int first, int second);
  void ShowCharacter(std::string bytes);
  void EraseCharacter();
  void WriteRowAgain();
  int VisibleColumns() const;
  void Write(std::string_view bytes);
  void EndWord();

  const Field field_;
  bool in_command_ = false;
  bool blocks_ = false;  ///< other captions are blocked; until then ours aren't let in

  std::string row_address_;
  std::array<std::string, 32> row_;  ///< the bytes that were sent for each column
  int column_ = 0;
  bool at_last_ = false;  ///< the last column is written, and the cursor still stands on it

  std::vector<std::uint16_t> words_;
  int waiting_character_ = -1;
  std::int64_t next_frame_ = 0;
  std::string scc_;
};

}  // namespace quorvex
