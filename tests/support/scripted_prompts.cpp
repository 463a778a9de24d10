#include "support/scripted_prompts.h"

#include <utility>

#include "core/resources.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

class ScriptedProgress : public Progress {
 public:
  explicit ScriptedProgress(std::optional<int> steps_left) : steps_left_(steps_left) {}
  void SetRange(std::int64_t, std::int64_t) override {}
  bool Advance(std::int64_t, std::string_view) override {
    return !steps_left_ || (*steps_left_)-- > 0;
  }

 private:
  std::optional<int> steps_left_;
};

template <typename Value>
std::optional<Value> Next(std::map<int, std::deque<Value>>& script, int id) {
  const auto found = script.find(id);
  if (found == script.end() || found->second.empty()) return std::nullopt;
  Value value = found->second.front();
  if (found->second.size() > 1) found->second.pop_front();
  return value;
}

}  // namespace

int ScriptedPrompts::NextAnswer(int id, int otherwise) {
  return Next(answers_, id).value_or(otherwise);
}

std::vector<int> ScriptedPrompts::Asked() const {
  std::vector<int> ids;
  for (const Question& question : questions_) ids.push_back(question.id);
  return ids;
}

int ScriptedPrompts::ShowAlert(int id, Buttons buttons, std::string_view extra) {
  std::string text = LoadResString(id);
  ReplaceAll(text, "%s", extra);
  questions_.push_back({id, text, std::string(extra), buttons});
  return NextAnswer(id, Answer::kClosed);
}

int ScriptedPrompts::ShowText(std::string_view text, Buttons buttons) {
  questions_.push_back({0, std::string(text), {}, buttons});
  return NextAnswer(0, Answer::kClosed);
}

bool ScriptedPrompts::AskForText(int prompt_id, std::string& text, std::string_view extra) {
  questions_.push_back({prompt_id, LoadResString(prompt_id), std::string(extra)});
  const auto entered = Next(texts_, prompt_id).value_or(std::nullopt);
  if (entered) text = *entered;
  return entered.has_value();
}

int ScriptedPrompts::PickFromList(int prompt_id, const std::vector<std::string>& items) {
  questions_.push_back({prompt_id, LoadResString(prompt_id), JoinStrings(items, '\n')});
  return NextAnswer(prompt_id, -1);
}

std::unique_ptr<Progress> ScriptedPrompts::StartProgress(int, int, bool can_cancel) {
  return std::make_unique<ScriptedProgress>(can_cancel ? std::exchange(steps_left_, std::nullopt)
                                                       : std::nullopt);
}

}  // namespace quorvex
