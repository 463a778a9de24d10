#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/prompts.h"

namespace quorvex {

/// Answers the program's questions in place of a user as long as this object lives, and remembers
/// them. If a test has given no answer, the question is treated as if the user had closed the box.
///
///   ScriptedPrompts user;
///   user.Answer(5193, {Answer::kYes, Answer::kNo});  // the first time Yes, from then on No
///   ...
///   EXPECT_THAT(user.Asked(), ElementsAre(5193, 5193));
class ScriptedPrompts : public Prompts {
 public:
  struct Question {
    int id = 0;  ///< 0 for a text without an id
    std::string text;
    std::string extra;
    Buttons buttons = Buttons::kOk;
  };

  /// Sets the answers to alert, prompt or list `id`, in turn. The last answer is used from then on.
  void Answer(int id, std::vector<int> answers) { answers_[id] = {answers.begin(), answers.end()}; }
  void Answer(int id, int answer) { Answer(id, std::vector{answer}); }
  /// Sets what is entered when this prompt asks for a text. No value stands for Cancel.
  void Enter(int prompt_id, std::vector<std::optional<std::string>> texts) {
    texts_[prompt_id] = {texts.begin(), texts.end()};
  }
  /// Lets the user cancel the next progress window after this many steps.
  void CancelProgressAfter(int steps) { steps_left_ = steps; }

  const std::vector<Question>& questions() const { return questions_; }
  /// The ids of all questions and messages, in order.
  std::vector<int> Asked() const;
  void Forget() { questions_.clear(); }

  int ShowAlert(int id, Buttons buttons, std::string_view extra) override;
  int ShowText(std::string_view text, Buttons buttons) override;
  bool AskForText(int prompt_id, std::string& text, std::string_view extra) override;
  int PickFromList(int prompt_id, const std::vector<std::string>& items) override;
  std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel) override;

 private:
  int NextAnswer(int id, int otherwise);

  std::map<int, std::deque<int>> answers_;
  std::map<int, std::deque<std::optional<std::string>>> texts_;
  std::optional<int> steps_left_;
  std::vector<Question> questions_;
  Replacement replacement_{*this};
};

}  // namespace quorvex
