#include "translation/entries/command_mnemonics.h"

#include <array>
#include <unordered_map>
#include <utility>

namespace quorvex {

TranCode CodeOfMnemonic(std::string_view mnemonic) {
  static const std::unordered_map<std::string_view, TranCode> kCodes = {
      {"TTL", TranCode::kTitle},
      {"VWO", TranCode::kWrittenNumber},
      {"VGP", TranCode::kGroupWord},
      {"VDV", TranCode::kGroupWord},
      {"VMG", TranCode::kMagnitude},
      {"VOR", TranCode::kOrdinalWord},
      {"VMO", TranCode::kOrdinalMagnitude},
      {"VDP", TranCode::kDecimalPoint},
      {"VMN", TranCode::kCurrencyWord},
      {"NUM", TranCode::kNumberCommand},
      {"VDG", TranCode::kDigits},
      {"VOD", TranCode::kOrdinalDigits},
      {"SMT", TranCode::kSingularMeasure},
      {"PMT", TranCode::kPluralMeasure},
      {"VOS", TranCode::kOrdinalSuffixWord},
      {"PRE", TranCode::kPrefix},
      {"SUF", TranCode::kSuffix},
      {"PGH", TranCode::kParagraph},
      {"PGD", TranCode::kDefaultParagraph},
      {"PGA", TranCode::kMarginParagraph},
      {"PRT", TranCode::kPrintCommand},
      {"CPC", TranCode::kCommaMark},
      {"DPC", TranCode::kDashMark},
      {"TPC", TranCode::kTerminalMark},
      {"TGE", TranCode::kTogglingEntry},
      {"ATP", TranCode::kPunctuationSuggestion},
      {"GLU", TranCode::kGlue},
      {"CPO", TranCode::kCapitalsOn},
      {"CPF", TranCode::kCapitalsOff},
      {"CPT", TranCode::kCapitalsToggle},
      {"ACO", TranCode::kAllCapsOn},
      {"ACF", TranCode::kAllCapsOff},
      {"ACT", TranCode::kAllCapsToggle},
      {"GLO", TranCode::kGlueOn},
      {"GLF", TranCode::kGlueOff},
      {"GLT", TranCode::kGlueToggle},
      {"LCO", TranCode::kLiteralOn},
      {"LCF", TranCode::kLiteralOff},
      {"LCT", TranCode::kLiteralToggle},
      {"DCO", TranCode::kLowerCaseOn},
      {"DCF", TranCode::kLowerCaseOff},
      {"DCT", TranCode::kLowerCaseToggle},
      {"RDO", TranCode::kRedactOn},
      {"RDF", TranCode::kRedactOff},
      {"RDT", TranCode::kRedactToggle},
      {"FNT", TranCode::kFont},
      {"FNN", TranCode::kFontNumber},
      {"FNA", TranCode::kFontAttribute},
      {"TAB", TranCode::kTabStop},
      {"INC", TranCode::kInclude},
      {"TIM", TranCode::kTimeText},
      {"SND", TranCode::kSound},
      {"CCB", TranCode::kClearCaptions},
      {"CCP", TranCode::kCaptionRows},
      {"CCC", TranCode::kCaptionCredit},
      {"CCF", TranCode::kFlushCaptions},
      {"CCS", TranCode::kSendScript},
      {"ABD", TranCode::kUndoBrief},
      {"ABN", TranCode::kNextBrief},
      {"ABA", TranCode::kAcceptBrief},
      {"ABR", TranCode::kRejectBrief},
      {"ABS", TranCode::kEnterBrief},
      {"ABC", TranCode::kReplaceBrief},
      {"AUB", TranCode::kAutoBlock},
  };
  const auto found = kCodes.find(mnemonic);
  return found == kCodes.end() ? TranCode::kText : found->second;
}

std::optional<int> TextTypeOfMnemonic(std::string_view mnemonic) {
  static constexpr std::string_view kTypes = "TUCPIYSAFR";  // in the order of TextRunType
  if (mnemonic.size() != 3 || !mnemonic.starts_with("TX") || mnemonic[2] == 'T') return {};
  const auto type = kTypes.find(mnemonic[2]);
  if (type == std::string_view::npos) return {};
  return static_cast<int>(type);
}

std::optional<int> WordClassOfMnemonic(std::string_view mnemonic) {
  static constexpr std::array<std::pair<std::string_view, int>, 15> kClasses = {{{"GRT", 1},
                                                                                 {"GRN", 2},
                                                                                 {"GRV", 4},
                                                                                 {"GRJ", 8},
                                                                                 {"GRA", 16},
                                                                                 {"GRP", 32},
                                                                                 {"GRC", 64},
                                                                                 {"GRR", 131},
                                                                                 {"GRO", 132},
                                                                                 {"GRS", 133},
                                                                                 {"FRA", 131},
                                                                                 {"FRM", 66},
                                                                                 {"FRP", 163},
                                                                                 {"FRS", 164},
                                                                                 {"FRF", 165}}};
  for (const auto& [name, word_class] : kClasses) {
    if (mnemonic.starts_with(name)) return word_class;
  }
  return {};
}

}  // namespace quorvex
