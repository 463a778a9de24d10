#include "dialogs.h"

#include "dialog_rules.h"
#include "names.h"

namespace resources {
namespace {

constexpr int kOk = 1;
constexpr int kCancel = 2;

/// What stands between the first word of a line and its options: [ID] [NAME] "CAPTION".
struct Heading {
  std::optional<int> number;
  std::string symbol;
  std::string caption;
};

std::optional<Heading> ReadHeading(Scanner& words) {
  Heading heading;
  if (!words.AtQuote()) heading.symbol = words.Word();
  heading.number = ParseId(heading.symbol);
  if (heading.number) heading.symbol = words.AtQuote() ? "" : words.Word();
  const std::optional<std::string> caption = words.Quoted();
  if (!caption || !(heading.symbol.empty() || IsSymbol(heading.symbol))) return std::nullopt;
  heading.caption = *caption;
  return heading;
}

void ReadOptions(Scanner& words, Control& control, Faults& faults) {
  while (!words.AtEnd()) {
    const std::string key = words.Word("=");
    const bool has_value = words.Skip('=');
    const std::optional<std::string> value = words.AtQuote() ? words.Quoted() : words.Word();
    if (key.empty() || !has_value || !value) {
      return faults.Add(control.place, "an option is written KEY=VALUE or KEY=\"VALUE\"");
    }
    control.options.emplace_back(key, *value);
  }
}

class DialogReader {
 public:
  explicit DialogReader(Faults& faults) : faults_(faults) {}

  void ReadFile(const std::filesystem::path& file) {
    current_ = nullptr;
    for (const Line& line : ReadLines(file, faults_)) {
      if (line.indent == 0) {
        BeginDialog(line, file.stem().string());
      } else if (current_) {
        AddControl(line);
      } else {
        faults_.Add(line.place, "a control needs a dialog above it");
      }
    }
  }

  Dialogs dialogs;

 private:
  void BeginDialog(const Line& line, const std::string& subject) {
    current_ = &refused_;
    controls_taken_ = {};
    indents_.clear();
    Scanner words(line.text);
    const std::string kind = words.Word();
    const bool is_page = kind == "page";
    const std::optional<Heading> heading = ReadHeading(words);
    if ((kind != "dialog" && !is_page) || !heading || heading->symbol.empty() || !words.AtEnd()) {
      return faults_.Add(line.place, "expected: dialog or page, [ID] NAME \"CAPTION\"");
    }
    const int id = heading->number.value_or(IdFromName(heading->symbol));
    if (!taken_.Claim(id, heading->symbol, line.place, faults_)) return;
    current_ = &(dialogs[id] = {subject, heading->symbol, heading->caption, {}, is_page});
  }

  void AddControl(const Line& line) {
    Scanner words(line.text);
    Control control{line.place, words.Word()};
    const std::optional<Heading> heading = ReadHeading(words);
    if (!heading) {
      return faults_.Add(line.place, "expected: KIND [ID] [NAME] \"CAPTION\", then KEY=VALUE");
    }
    control.symbol = heading->symbol;
    control.caption = heading->caption;
    control.id = heading->number.value_or(OwnId(control));
    if (control.symbol.empty() && control.id != kNoId && control.id != kOk &&
        control.id != kCancel) {
      faults_.Add(line.place, "a control with an id needs a name");
    }
    if (control.id != kNoId) controls_taken_.Claim(control.id, control.symbol, line.place, faults_);
    ReadOptions(words, control, faults_);

    while (!indents_.empty() && indents_.back() >= line.indent) indents_.pop_back();
    control.depth = static_cast<int>(indents_.size());
    indents_.push_back(line.indent);
    current_->controls.push_back(std::move(control));
  }

  /// Counts on from line to line, and is no id of another dialog's control.
  int OwnId(const Control& control) const {
    if (control.symbol.empty()) return kNoId;
    return IdFromName(current_->symbol) + static_cast<int>(current_->controls.size());
  }

  Faults& faults_;
  Register taken_;
  Register controls_taken_;
  Dialog* current_ = nullptr;
  Dialog refused_;            ///< takes the controls below a faulty heading
  std::vector<int> indents_;  ///< of the controls around the present line
};

}  // namespace

Dialogs ReadDialogs(const std::filesystem::path& folder, const std::filesystem::path& icons,
                    Faults& faults) {
  DialogReader reader(faults);
  for (const std::string& subject : ListSubjects(folder)) {
    reader.ReadFile(folder / (subject + ".txt"));
  }
  for (const auto& [id, dialog] : reader.dialogs) CheckDialog(dialog, icons, faults);
  return std::move(reader.dialogs);
}

}  // namespace resources
