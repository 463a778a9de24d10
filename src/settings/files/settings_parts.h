#pragma once

#include <cstdint>
#include <initializer_list>

namespace quorvex {

/// The parts of the settings that can be exported and imported by themselves, in the order of the
/// user file.
enum class SettingsPart : int {
  kGeneral,  ///< who the user is; never exported
  kDocument,
  kTranslation,
  kEdit,
  kKeyboard,
  kInterface,
  kNumbers,
  kMeta,
  kPreSuf,
  kPhonetics,
  kAutorep,
};
inline constexpr int kSettingsPartCount = 11;

class PartSet {
 public:
  constexpr PartSet() = default;
  constexpr PartSet(std::initializer_list<SettingsPart> parts) {
    for (const auto part : parts) Set(part);
  }
  static constexpr PartSet All() {
    PartSet all;
    all.bits_ = (1u << kSettingsPartCount) - 1;
    return all;
  }

  constexpr bool Has(SettingsPart part) const { return (bits_ >> static_cast<int>(part) & 1) != 0; }
  constexpr void Set(SettingsPart part, bool on = true) {
    const auto bit = 1u << static_cast<int>(part);
    bits_ = on ? bits_ | bit : bits_ & ~bit;
  }
  constexpr bool IsEmpty() const { return bits_ == 0; }

  bool operator==(const PartSet&) const = default;

 private:
  std::uint32_t bits_ = 0;
};

}  // namespace quorvex
