#include "core/numbers/currency.h"

#include <algorithm>
#include <charconv>

#include "core/text/strings.h"

namespace quorvex {

CCurrency CCurrency::FromText(std::string_view text) {
  std::vector<std::string> fields = SplitString(text, '/');
  fields.resize(6);
  CCurrency currency{fields[0], fields[1], fields[2], fields[3], fields[4], fields[5]};
  if (currency.rate.empty()) currency.rate = "1.0";
  return currency;
}

double CCurrency::Worth() const {
  std::string text(TrimBlanks(rate));
  std::replace(text.begin(), text.end(), ',', '.');
  double worth = 0;
  std::from_chars(text.data(), text.data() + text.size(), worth);
  return worth;
}

std::string CCurrency::ToText() const {
  const std::string text = JoinStrings({code, name, plural, symbol, rate}, '/');
  return flags.empty() ? text : text + '/' + flags;
}

std::vector<CCurrency> StandardCurrencies() {
  return {CCurrency::FromText("D/dollar/dollars/$^/1.0"),
          CCurrency::FromText("C/cent/cents//0.01/!")};
}

}  // namespace quorvex
