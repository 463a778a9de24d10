#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace quorvex {

/// The buttons of an alert. A code at the end of its text adds what else it offers: "Don't show
/// this message again", "Help".
enum class Buttons {
  kOk = 0,
  kOkCancel = 1,
  kYesNoCancel = 3,
  kYesNo = 4,
  kRetryCancel = 5,
  kOwnLabels = 255,          ///< labels from the text, behind its code; answers count from 0
  kYesNoCancelSafe = 0x103,  ///< with No as the default
  kYesNoSafe = 0x104,        ///< Yes and No with No as the default, for what can't be taken back
  kOwnLabelsSafe = 0x1FF,    ///< labels from the text, with the last one as the default
};

/// What the user has answered to an alert. One with labels of its own gives 0 to 3 instead.
namespace Answer {
inline constexpr int kClosed = -2;  ///< the box was closed without a choice
inline constexpr int kOk = 1;
inline constexpr int kCancel = 2;
inline constexpr int kRetry = 4;
inline constexpr int kYes = 6;
inline constexpr int kNo = 7;
}  // namespace Answer

/// The progress of a long task, which the user can watch and perhaps stop. The display ends when
/// this object dies.
class Progress {
 public:
  virtual ~Progress() = default;
  /// Sets the positions of beginning and end. Without them the window shows that something goes on,
  /// but not how far it is.
  virtual void SetRange(std::int64_t low, std::int64_t high) = 0;
  /// Shows how far the task is. False once the user has cancelled. Cheap enough to be called in
  /// every step of a loop.
  virtual bool Advance(std::int64_t position, std::string_view text = {}) = 0;
};

/// Where engine code asks and tells the user. The windows show boxes; tests answer from a script.
class Prompts {
 public:
  virtual ~Prompts() = default;

  /// Shows the string `id` with `extra` in place of every "%s". Returns one of the answers above. A
  /// path in `extra` is to be written by PathText; it is shown with all its letters.
  virtual int ShowAlert(int id, Buttons buttons, std::string_view extra) = 0;
  /// As ShowAlert, for a text without an id. The text may end in a code of its own, too.
  virtual int ShowText(std::string_view text, Buttons buttons) = 0;
  /// Asks for a line of text under string `prompt_id` with `extra` behind it. False leaves `text`
  /// as it was. The prompt `str::kPassword` hides what is typed.
  virtual bool AskForText(int prompt_id, std::string& text, std::string_view extra) = 0;
  /// As AskForText, for the name of a file, job or user. The answer is in the form of PathText,
  /// which can hold any letter.
  virtual bool AskForName(int prompt_id, std::string& name) {
    return AskForText(prompt_id, name, {});
  }
  /// Lets the user choose one of the texts. Returns its index, or -1 when cancelled.
  virtual int PickFromList(int prompt_id, const std::vector<std::string>& items) = 0;
  virtual std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel) = 0;

  /// Where a window that is open shows its own messages, though others wait.
  virtual Prompts& AtOnce() { return *this; }

  /// The prompts in force. Until the windows set theirs, alerts go to the log and are answered as
  /// if the box had been closed.
  static Prompts& Get();
  class Replacement {
   public:
    explicit Replacement(Prompts& prompts);
    ~Replacement();
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

   private:
    Prompts* before_;
  };
};

/// While this lives, messages that only tell something wait, since others have to go on without the
/// user. Questions are asked at once.
class LaterMessages final : public Prompts {
 public:
  ~LaterMessages() override;

  int ShowAlert(int id, Buttons buttons, std::string_view extra) override;
  int ShowText(std::string_view text, Buttons buttons) override;
  bool AskForText(int prompt_id, std::string& text, std::string_view extra) override {
    return shown_.AskForText(prompt_id, text, extra);
  }
  bool AskForName(int prompt_id, std::string& name) override {
    return shown_.AskForName(prompt_id, name);
  }
  int PickFromList(int prompt_id, const std::vector<std::string>& items) override {
    return shown_.PickFromList(prompt_id, items);
  }
  std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel) override {
    return shown_.StartProgress(caption_id, text_id, can_cancel);
  }
  Prompts& AtOnce() override { return shown_.AtOnce(); }

 private:
  Prompts& shown_ = Get();
  std::vector<std::function<void()>> waiting_;
  std::optional<Replacement> replacement_{std::in_place, *this};
};

int ShowAlert(int id, Buttons buttons = Buttons::kOk, std::string_view extra = {});
int ShowAlert(int id, Buttons buttons, const std::u16string& extra);
bool AskForText(int prompt_id, std::string& text, std::string_view extra = {});
bool AskForName(int prompt_id, std::string& name);
std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel = true);

}  // namespace quorvex
