#include "windows/editor/numbers/vocabulary_dialog.h"

#include "command_ids.h"
#include "core/text/strings.h"
#include "dialog_ids/edit_commands.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

using namespace dlg::number_vocabulary;

constexpr int kTwenty = 20;

/// The name that the dialog shows for a place in the list of cardinals: "20", "30", "x00", "x000".
std::string NameCardinal(int place) {
  if (place <= kTwenty) return IntToString(place);
  if (place < NumberRules::kHundred) return IntToString(kTwenty + (place - kTwenty) * 10);
  if (place == NumberRules::kHundred) return "x00";
  return 'x' + std::string(3 * (place - NumberRules::kHundred), '0');
}

std::vector<std::string> NameValues() {
  std::vector<std::string> names;
  for (int place = 0; place < NumberRules::kFirstOrdinal; ++place) {
    names.push_back(NameCardinal(place));
  }
  names.insert(names.end(), {"1st", "2nd", "3rd"});
  for (int place = 4; place < NumberRules::kFirstOrdinal; ++place) {
    names.push_back(NameCardinal(place) + "th");
  }
  return names;
}

}  // namespace

CNumVocDlg::CNumVocDlg(QWidget* parent)
    : CDialogExt(dlg::kNumberVocabulary, parent),
      rules_(GetUserSet().settings.numbers),
      words_(rules_.words) {
  SetCaptionIcon(cmd::kConvertNumbers);
  BindWords();
  Bind(kDecimalWord, rules_.decimal_word);
  Bind(kGroupWord, rules_.group_word);
  BindSymbol(kDecimalSymbol, rules_.decimal_symbol);
  BindSymbol(kThousandsSymbol, rules_.thousands_symbol);
  BindSymbol(kTimeSymbol, rules_.time_symbol);
  BindCurrencies();
  BindSuffixes();
}

void CNumVocDlg::accept() {
  CDialogExt::accept();
  GetUserSet().RebuildDerived();
}

void CNumVocDlg::BindWords() {
  SetItems(kValues, NameValues());
  const auto chosen = [this]() -> std::string& { return words_[std::max(GetNumber(kValues), 0)]; };
  OnChange(kValues, [this, chosen] { SetText(kWord, chosen()); });
  OnUserChange(kWord, [this, chosen] { chosen() = TrimBlanks(GetText(kWord)); });
  Bind([this] { SetNumber(kValues, 0); }, [this] { rules_.words = words_; });
}

void CNumVocDlg::BindSymbol(int id, char& symbol) {
  Bind([this, id, &symbol] { SetText(id, std::string(1, symbol)); },
       [this, id, &symbol] {
         if (const std::string text = GetText(id); !text.empty()) symbol = text.front();
       });
}

void CNumVocDlg::BindCurrencies() {
  const auto show = [this] {
    std::string text;
    for (const CCurrency& currency : rules_.currencies) text += currency.ToText() + '\n';
    SetText(kCurrencies, text);
  };
  const auto store = [this] {
    rules_.currencies.clear();
    for (const std::string& line : SplitString(GetText(kCurrencies), '\n')) {
      const std::string text = TrimBlanks(line.substr(0, line.find('\r')));
      if (!text.empty()) rules_.currencies.push_back(CCurrency::FromText(text));
    }
  };
  Bind(show, store);
}

void CNumVocDlg::BindSuffixes() {
  auto& suffixes = rules_.ordinal_suffixes;
  const auto show = [this, &suffixes] {
    SetText(kSuffixes, JoinStrings({suffixes.begin(), suffixes.end()}, ','));
  };
  const auto store = [this, &suffixes] {
    const std::vector<std::string> typed = SplitString(GetText(kSuffixes), ',');
    for (std::size_t i = 0; i < std::min(typed.size(), suffixes.size()); ++i) {
      suffixes[i] = TrimBlanks(typed[i]);
    }
  };
  Bind(show, store);
}

}  // namespace quorvex
