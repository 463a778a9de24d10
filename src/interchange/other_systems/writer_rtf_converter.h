#pragma once

#include "core/prompts.h"
#include "interchange/other_systems/conversion.h"

namespace quorvex {

/// Turns a dictionary of MicroCAT, Stentura, Stenovations or Case Catalyst into lines of RTF/CRE,
/// one for each entry.
class WriterRtfConverter {
 public:
  explicit WriterRtfConverter(Progress& progress) : progress_(progress) {}

  /// `system` is the id of the string that names the system.
  ConversionResult Convert(const std::filesystem::path& source, const std::filesystem::path& target,
                           int system);
  /// The same in memory; nothing when the user cancels.
  std::optional<std::string> Convert(std::string_view source, int system);

 private:
  void ConvertMicroCatFile(std::string_view file);
  void ConvertStenturaFile(std::string_view file);
  void ConvertStenovationsFile(std::string_view file);
  void ConvertCaseCatalystFile(std::string_view file);
  /// Shows how far the conversion is. False once the user has cancelled.
  bool GoesOn(std::size_t place);
  void WriteEntryLine(std::string_view keys, std::string_view text);

  Progress& progress_;
  bool cancelled_ = false;
  std::string lines_;
};

}  // namespace quorvex
