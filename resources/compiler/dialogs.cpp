#include "dialogs.h"

#include <algorithm>

namespace resources {
namespace {

/// The names of quorvex::ControlKind.
constexpr std::string_view kKinds[] = {
    "label",  "edit",  "memo",   "button", "check",    "radio", "group", "list", "table", "tree",
    "choice", "combo", "number", "slider", "progress", "tabs",  "date",  "key",  "custom"};

/// Ids are the only names that controls have. -1 is for those that nobody asks for.
constexpr int kNoId = -1;

std::optional<Control> ReadControl(const Line& line, Faults& faults) {
  Scanner words(line.text);
  Control control;
  control.kind = words.Word();
  const std::optional<int> id = ParseId(words.Word());
  const std::optional<std::string> caption = words.Quoted();
  if (!id || !caption) {
    faults.Add(line.place, "expected: KIND ID \"CAPTION\", then words KEY=VALUE");
    return std::nullopt;
  }
  if (std::ranges::find(kKinds, control.kind) == std::end(kKinds)) {
    faults.Add(line.place, "there is no kind of control " + control.kind);
  }
  control.id = *id;
  control.caption = *caption;
  while (!words.AtEnd()) {
    const std::string key = words.Word("=");
    const bool has_value = words.Skip('=');
    const std::optional<std::string> value = words.AtQuote() ? words.Quoted() : words.Word();
    if (key.empty() || !has_value || !value) {
      faults.Add(line.place, "an option is written KEY=VALUE or KEY=\"VALUE\"");
      break;
    }
    control.options.emplace_back(key, *value);
  }
  return control;
}

void AddControl(Dialog& dialog, Control control, const Place& place, Faults& faults) {
  const auto same = std::ranges::find(dialog.controls, control.id, &Control::id);
  if (control.id != kNoId && same != dialog.controls.end()) {
    faults.Add(place, "the dialog already has a control " + std::to_string(control.id));
  }
  dialog.controls.push_back(std::move(control));
}

}  // namespace

Dialogs ReadDialogs(const std::filesystem::path& file, Faults& faults) {
  Dialogs dialogs;
  Dialog* current = nullptr;
  std::vector<int> indents;  // of the controls around the present line
  for (const Line& line : ReadLines(file, faults)) {
    if (line.indent > 0) {
      std::optional<Control> control = ReadControl(line, faults);
      if (!current) {
        faults.Add(line.place, "a control needs a dialog above it");
      } else if (control) {
        while (!indents.empty() && indents.back() >= line.indent) indents.pop_back();
        control->depth = static_cast<int>(indents.size());
        indents.push_back(line.indent);
        AddControl(*current, std::move(*control), line.place, faults);
      }
      continue;
    }
    Scanner words(line.text);
    const bool is_dialog = words.Word() == "dialog";
    const std::optional<int> id = ParseId(words.Word());
    const std::optional<std::string> caption = words.Quoted();
    if (!is_dialog || !id || !caption || !words.AtEnd()) {
      faults.Add(line.place, "expected: dialog ID \"CAPTION\"");
    }
    const auto [dialog, is_new] =
        dialogs.emplace(id.value_or(0), Dialog{line.place, caption.value_or(""), {}});
    if (!is_new) {
      faults.Add(line.place, "line " + std::to_string(dialog->second.place.line) +
                                 " already has the id " + std::to_string(dialog->first));
    }
    current = &dialog->second;
    indents.clear();
  }
  return dialogs;
}

}  // namespace resources
