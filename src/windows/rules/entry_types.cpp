#include "windows/rules/entry_types.h"

#include <algorithm>
#include <vector>

#include "core/text/strings.h"
#include "settings/user_set.h"
#include "windows/editor/fonts/attributes_dialog.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/pick_lists.h"
#include "windows/layout/print/print_command_dialog.h"

namespace quorvex {
namespace {

constexpr std::string_view kEntryTypes[] = {
    "TXT: Plain text",
    "VDG: Number in digits",
    "VOD: Ordinal number in digits",
    "VWO: Written-out number",
    "VOR: Written-out ordinal number",
    "VGP: Number grouping word",
    "VMG: Order of magnitude",
    "VMO: Ordinal order of magnitude",
    "VDP: Decimal point",
    "VMN: Currency unit",
    "VDV: Number dividing word",
    "NUM: Number command",
    "SMT: Singular measurement",
    "PMT: Plural measurement",
    "VOS: Ordinal suffix",
    "TTL: Title",
    "TPC: Terminal punctuation",
    "CPC: Comma punctuation",
    "DPC: Dash punctuation",
    "PRE: Prefix",
    "SUF: Suffix",
    "GLU: Glue entry",
    "ATP: Automatic punctuation suggestion",
    "CPO: Capitalization mode on",
    "ACO: All caps mode on",
    "GLO: Glue mode on",
    "LCO: Literal case mode on",
    "CPF: Capitalization mode off",
    "ACF: All caps mode off",
    "GLF: Glue mode off",
    "LCF: Literal case mode off",
    "DCO: Down-case mode on",
    "DCF: Down-case mode off",
    "DCT: Down-case mode toggle",
    "CPT: Capitalization mode toggle",
    "ACT: All caps mode toggle",
    "GLT: Glue mode toggle",
    "LCT: Literal case mode toggle",
    "TGE: Toggling entry (use alt text)",
    "PGH: Paragraph",
    "PGD: Default paragraph",
    "PGA: Horizontal output position",
    "PRT: Print command",
    "FNT: Font",
    "FNN: Font number",
    "FNA: Font attribute",
    "TAB: Tab stop",
    "INC: Autoinclude",
    "TIM: Time/date",
    "TXU: Untranslate text",
    "TXC: Conflict text",
    "TXP: User-selected conflict text",
    "TXI: AI-selected conflict text",
    "TXY: Typed-in text",
    "TXS: Scopist text",
    "TXA: Automatic text",
    "CCB: Output blank",
    "CCP: Vertical output position",
    "CCF: Flush output",
    "CCC: Captioning credit",
    "SND: Play sound effect",
    "ITR: Italian grammar Reset",
    "ITE: Italian grammar Feminine",
    "ITF: Italian grammar Plural Feminine",
    "ITM: Italian grammar Plural Masculine",
    "ITP: Italian grammar Plural",
    "FRS: French grammar Singular",
    "FRP: French grammar Plural",
    "FRF: French grammar First person",
    "GRN: Grammar Noun",
    "GRV: Grammar Verb",
    "GRJ: Grammar Adjective",
    "GRA: Grammar Adverb",
    "GRP: Grammar Preposition",
    "GRT: Grammar Article",
    "GRC: Grammar Conjunction",
    "GRR: Grammar Pronoun",
    "GRO: Grammar Contraction",
    "GRS: Grammar Possessive",
    "TXF: Form field",
};

std::optional<std::string> PickOne(const std::vector<std::string>& items, QWidget* parent) {
  CPickDlg dialog(items, 0, parent);
  if (!RunDialog(dialog) || dialog.selection < 0) return {};
  return items[static_cast<std::size_t>(dialog.selection)];
}

std::optional<std::string> PickParagraphFormat(QWidget* parent) {
  std::vector<std::string> names;
  for (const PghFormatData& format : GetUserSet().settings.document.pgh_formats)
    names.push_back(format.name);
  return PickOne(names, parent);
}

std::optional<std::string> PickNumberFormat(QWidget* parent) {
  std::vector<std::string> formats = {"N (numeric)",
                                      "W (written out)",
                                      "Q (Quantity)",
                                      "M (Money)",
                                      "C (Fractional currency)",
                                      "G (Generic digits)",
                                      "R (Roman numerals)",
                                      "r (lower-case roman)",
                                      "O (Ordinal)",
                                      "P (Phone number)",
                                      "S (Social security number)",
                                      "Z (Zip code)",
                                      "T (Time)",
                                      "D (Date)"};
  for (char digit = '1'; digit <= '9'; ++digit) {
    formats.push_back(digit + std::string(" (Format ") + digit + ')');
  }
  const auto format = PickOne(formats, parent);
  if (!format) return {};
  return format->substr(0, 1);
}

std::optional<std::string> PickPrintCommand(QWidget* parent) {
  CPrtCmdDlg dialog(parent);
  if (!RunDialog(dialog)) return {};
  return FromQt(ResourceText(static_cast<int>(dialog.command())));
}

std::optional<std::string> PickFont(QWidget* parent) {
  const auto font = ChooseFont(parent, {});
  if (!font) return {};
  std::string text = FontToText(*font);
  std::ranges::replace(text, '/', ',');
  return text;
}

std::optional<std::string> PickAttributes(QWidget* parent) {
  CAttrDlg dialog(GetUserSet().settings.document, parent);
  if (!RunDialog(dialog)) return {};
  const TextAttributes& chosen = dialog.attributes;
  std::vector<std::string> words;
  if (chosen.bold) words.push_back("bold");
  if (chosen.underscore) words.push_back("under");
  if (chosen.italics) words.push_back("italic");
  if (chosen.subscript) words.push_back("subscript");
  if (chosen.superscript) words.push_back("superscript");
  return JoinStrings(words, ',');
}

}  // namespace

std::span<const std::string_view> GetEntryTypes() { return kEntryTypes; }

std::string_view MnemonicOf(std::string_view entry_type) {
  return entry_type.substr(0, entry_type.find(':'));
}

std::optional<std::string> PickEntryArgument(std::string_view mnemonic, QWidget* parent) {
  if (mnemonic == "PGH") return PickParagraphFormat(parent);
  if (mnemonic == "NUM") return PickNumberFormat(parent);
  if (mnemonic == "PRT") return PickPrintCommand(parent);
  if (mnemonic == "FNT") return PickFont(parent);
  if (mnemonic == "FNA") return PickAttributes(parent);
  return {};
}

}  // namespace quorvex
