#include "dialog_rules.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <set>

namespace resources {
namespace {

/// The names of quorvex::ControlKind.
constexpr std::string_view kKinds =
    "label edit memo button check radio group list table tree choice combo number slider progress "
    "tabs date key custom listing decimal color";

enum class Value { kWord, kCount, kAmount, kRange, kText, kIcon };

struct OptionRule {
  std::string_view key;
  std::string_view kinds;
  Value value;
  std::string_view words = "yes";
};

constexpr OptionRule kRules[] = {
    {"width", kKinds, Value::kCount},
    {"rows", kKinds, Value::kCount},
    {"grow", kKinds, Value::kWord, "width height both no"},
    {"collapse", kKinds, Value::kWord, "here"},
    {"hidden", kKinds, Value::kWord},
    {"disabled", kKinds, Value::kWord},
    {"tip", kKinds, Value::kText},
    {"mnemonic", kKinds, Value::kWord, "shared"},
    {"font", kKinds, Value::kWord, "fixed fit"},
    {"text", "label", Value::kWord, "title large normal small quiet"},
    {"wrap", "label", Value::kWord},
    {"above", "label", Value::kWord},
    {"align", "label", Value::kWord, "center"},
    {"flow", "group", Value::kWord, "row split"},
    {"side", "button", Value::kWord, "left right"},
    {"icon", "button", Value::kIcon},
    {"default", "button", Value::kWord},
    {"toggle", "button group", Value::kWord},
    {"set", "radio", Value::kWord, "new"},
    {"items", "list choice combo", Value::kText},
    {"columns", "table tree listing", Value::kText},
    {"select", "list table tree listing", Value::kWord, "many toggle none"},
    {"sorted", "list", Value::kWord},
    {"range", "number decimal slider", Value::kRange},
    {"step", "number decimal", Value::kAmount},
    {"unit", "number decimal", Value::kText},
    {"digits", "decimal", Value::kCount},
    {"readonly", "edit memo", Value::kWord},
    {"secret", "edit", Value::kWord},
    {"most", "edit", Value::kCount},
    {"words", "edit memo combo", Value::kWord},
};

bool IsAmong(std::string_view word, std::string_view words) {
  for (Scanner scanner(words); !scanner.AtEnd();) {
    if (scanner.Word() == word) return true;
  }
  return false;
}

bool Says(const Control& control, const std::string& key, const std::string& value) {
  return std::ranges::count(control.options, std::pair(key, value)) > 0;
}

/// Only a decimal field takes fractions.
std::optional<double> ParseAmount(const std::string& text, const Control& control) {
  if (control.kind != "decimal") return ParseId(text);
  double amount = 0;
  char rest = 0;
  if (std::sscanf(text.c_str(), "%lf%c", &amount, &rest) != 1) return std::nullopt;
  return amount;
}

bool IsRange(const std::string& text, const Control& control) {
  const std::size_t dash = text.find('-', 1);
  if (dash == text.npos) return false;
  const std::optional<double> low = ParseAmount(text.substr(0, dash), control);
  const std::optional<double> high = ParseAmount(text.substr(dash + 1), control);
  return low && high && *low <= *high;
}

/// What the value should have been; empty when it is in order.
std::string Expected(const OptionRule& rule, const std::string& value, const Control& control,
                     const std::filesystem::path& icons) {
  switch (rule.value) {
    case Value::kWord:
      return IsAmong(value, rule.words) ? "" : "one of: " + std::string(rule.words);
    case Value::kCount:
      return ParseId(value).value_or(0) > 0 ? "" : "a whole number above 0";
    case Value::kAmount:
      return ParseAmount(value, control).value_or(0) > 0 ? "" : "a number above 0";
    case Value::kRange:
      return IsRange(value, control) ? "" : "LOW-HIGH";
    case Value::kText:
      return value.empty() ? "a text" : "";
    case Value::kIcon:
      return std::filesystem::exists(icons / (value + ".svg")) ? "" : "the name of an icon";
  }
  return {};
}

void CheckOptions(const Control& control, const std::filesystem::path& icons, Faults& faults) {
  std::set<std::string> seen;
  for (const auto& [key, value] : control.options) {
    const auto rule = std::ranges::find(kRules, key, &OptionRule::key);
    if (rule == std::end(kRules) || !IsAmong(control.kind, rule->kinds)) {
      faults.Add(control.place, control.kind + " has no option " + key);
    } else if (!seen.insert(key).second) {
      faults.Add(control.place, key + " is given twice");
    } else if (const std::string wanted = Expected(*rule, value, control, icons); !wanted.empty()) {
      faults.Add(control.place, key + "=" + value + ": expected " + wanted);
    }
  }
}

void CheckPlace(const Control& control, const Control* around, Faults& faults) {
  if (!around) return;
  const bool is_split = Says(*around, "flow", "split");
  if (!IsAmong(around->kind, "group tabs")) {
    faults.Add(control.place, "only groups and tabs hold other controls");
  } else if ((around->kind == "tabs" || is_split) && control.kind != "group") {
    faults.Add(control.place, "only groups can be pages, or sides of a border");
  }
}

/// In lower case. "&&" stands for the sign itself.
std::string Mnemonics(std::string_view caption) {
  std::string keys;
  for (std::size_t i = 0; i + 1 < caption.size(); ++i) {
    if (caption[i] != '&' || caption[++i] == '&') continue;
    keys += static_cast<char>(std::tolower(static_cast<unsigned char>(caption[i])));
  }
  return keys;
}

/// The keys that lead to controls. Controls on different pages are never seen together.
class MnemonicTable {
 public:
  void Add(const Control& control, const Control* page, Faults& faults) {
    const std::string keys = Mnemonics(control.caption);
    if (keys.size() > 1)
      faults.Add(control.place, "a caption has one \"&\"; write && for the sign");
    if (keys.empty() || Says(control, "mnemonic", "shared")) return;
    for (const Use& use : uses_) {
      if (use.key != keys[0] || (page && use.page && page != use.page)) continue;
      return faults.Add(control.place, "line " + std::to_string(use.line) +
                                           " already has the mnemonic " + keys[0] +
                                           "; say mnemonic=shared if that is meant");
    }
    uses_.push_back({keys[0], page, control.place.line});
  }

 private:
  struct Use {
    char key;
    const Control* page;
    int line;
  };
  std::vector<Use> uses_;
};

const Control* PageAmong(const std::vector<const Control*>& around) {
  for (std::size_t i = around.size(); i-- > 1;) {
    if (around[i - 1]->kind == "tabs") return around[i];
  }
  return nullptr;
}

}  // namespace

void CheckDialog(const Dialog& dialog, const std::filesystem::path& icons, Faults& faults) {
  std::vector<const Control*> around;
  MnemonicTable mnemonics;
  for (const Control& control : dialog.controls) {
    around.resize(static_cast<std::size_t>(control.depth));
    if (IsAmong(control.kind, kKinds)) {
      CheckOptions(control, icons, faults);
    } else {
      faults.Add(control.place, "there is no kind of control " + control.kind);
    }
    CheckPlace(control, around.empty() ? nullptr : around.back(), faults);
    mnemonics.Add(control, PageAmong(around), faults);
    around.push_back(&control);
  }
}

}  // namespace resources
