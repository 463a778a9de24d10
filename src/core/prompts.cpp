#include "core/prompts.h"

#include <atomic>

#include "core/files/path_text.h"
#include "core/log.h"
#include "core/post.h"
#include "core/resources.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

class SilentProgress : public Progress {
 public:
  void SetRange(std::int64_t, std::int64_t) override {}
  bool Advance(std::int64_t, std::string_view) override { return true; }
};

/// Stands in while there are no windows: writes to the log what would have been shown.
class LoggedPrompts : public Prompts {
 public:
  int ShowAlert(int id, Buttons, std::string_view extra) override {
    std::string text = LoadResString(id);
    ReplaceAll(text, "%s", extra);
    WriteLog("Alert " + std::to_string(id) + ": " + text);
    return Answer::kClosed;
  }
  int ShowText(std::string_view text, Buttons) override {
    WriteLog("Alert: " + std::string(text));
    return Answer::kClosed;
  }
  bool AskForText(int prompt_id, std::string&, std::string_view) override {
    WriteLog("Nobody answered prompt " + std::to_string(prompt_id));
    return false;
  }
  int PickFromList(int prompt_id, const std::vector<std::string>&) override {
    WriteLog("Nobody answered prompt " + std::to_string(prompt_id));
    return -1;
  }
  std::unique_ptr<Progress> StartProgress(int, int, bool) override {
    return std::make_unique<SilentProgress>();
  }
};

std::atomic<Prompts*>& Current() {
  static LoggedPrompts logged;
  static std::atomic<Prompts*> current = &logged;
  return current;
}

}  // namespace

Prompts& Prompts::Get() { return *Current(); }

Prompts::Replacement::Replacement(Prompts& prompts) : before_(Current().exchange(&prompts)) {}
Prompts::Replacement::~Replacement() { Current() = before_; }

LaterMessages::~LaterMessages() {
  replacement_.reset();
  for (auto& message : waiting_) Post::Get().Send(std::move(message));
}

int LaterMessages::ShowAlert(int id, Buttons buttons, std::string_view extra) {
  if (buttons != Buttons::kOk) return shown_.ShowAlert(id, buttons, extra);
  waiting_.push_back(
      [id, text = std::string(extra)] { quorvex::ShowAlert(id, Buttons::kOk, text); });
  return Answer::kOk;
}

int LaterMessages::ShowText(std::string_view text, Buttons buttons) {
  if (buttons != Buttons::kOk) return shown_.ShowText(text, buttons);
  waiting_.push_back([text = std::string(text)] { Get().ShowText(text, Buttons::kOk); });
  return Answer::kOk;
}

int ShowAlert(int id, Buttons buttons, std::string_view extra) {
  return Prompts::Get().ShowAlert(id, buttons, extra);
}

int ShowAlert(int id, Buttons buttons, const std::u16string& extra) {
  return ShowAlert(id, buttons, EscapedText(extra));
}

bool AskForName(int prompt_id, std::string& name) {
  return Prompts::Get().AskForName(prompt_id, name);
}

bool AskForText(int prompt_id, std::string& text, std::string_view extra) {
  return Prompts::Get().AskForText(prompt_id, text, extra);
}

std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel) {
  return Prompts::Get().StartProgress(caption_id, text_id, can_cancel);
}

}  // namespace quorvex
