#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A stroke of a Passport writer: the first four bytes of the program's.
struct StrokeBytes4 {
  std::array<std::uint8_t, 4> bytes{};

  auto operator<=>(const StrokeBytes4&) const = default;
};

/// An entry of a Passport writer's dictionary. What goes beyond its limits is told to the user and
/// left out.
class StenoDictEntry {
 public:
  static constexpr int kMostStrokes = 10;
  static constexpr int kLongestText = 1024;

  void Clear() { *this = {}; }

  const std::vector<StrokeBytes4>& strokes() const { return strokes_; }
  int GetStrokeCount() const { return static_cast<int>(strokes_.size()); }
  /// Drops the last strokes, or adds empty ones.
  void SetStrokeCount(int count);
  bool AddStroke(const StrokeBytes4& stroke);
  /// From and to the program's key, which has six bytes for each stroke.
  bool SetKeys(std::string_view keys);
  std::string GetKeys() const;

  bool SetText(std::u16string_view text);
  const std::u16string& GetText() const { return text_; }

  /// -1, 0 or 1 by the strokes alone; an entry comes before those that go on from it.
  int Compare(const StenoDictEntry& other) const;

 private:
  std::vector<StrokeBytes4> strokes_;
  std::u16string text_;
};

/// Tells the user that something is wrong with a Passport dictionary. Always false.
bool ReportPassportError();

}  // namespace quorvex
