#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// Reads a dictionary that has an entry on each line.
class DictionaryLineReader {
 public:
  enum class Format { kText, kSdf, kRtf };

  /// `is_dos_text` is asked once, at the first text that leaves a doubt.
  DictionaryLineReader(Format format, LayoutId layout, std::function<bool()> is_dos_text);

  /// Lines are to come in their order. Nothing for one that holds no entry.
  std::optional<DixEntry> Read(std::string_view line);

 private:
  static constexpr std::size_t kStyles = 32;

  std::optional<DixEntry> ReadText(std::string_view line);
  std::optional<DixEntry> ReadSdf(std::string_view line);
  std::optional<DixEntry> ReadRtf(std::string line);
  void ReadStyleSheet(std::string_view line);
  void ApplyStyles(std::string& text) const;
  bool IsDosText(std::string_view text);
  std::string Decode(std::string_view text);
  std::optional<DixEntry> MakeEntry(std::string_view steno, std::string text) const;

  const Format format_;
  const LayoutId layout_;
  const std::function<bool()> ask_if_dos_;
  std::optional<bool> is_dos_;
  bool in_header_ = true;
  std::array<std::string_view, kStyles> styles_;  ///< the command for each paragraph style
};

}  // namespace quorvex
