#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// Which buttons an alert has. What else it offers ("Don't show this message again", "Help") is
/// said by the code at the end of its text.
enum class Buttons {
  kOk = 0,
  kOkCancel = 1,
  kYesNoCancel = 3,
  kYesNo = 4,
  kRetryCancel = 5,
  kOwnLabels = 255,  ///< the labels behind the text's code; the answer is their index from 0
  kYesNoCancelSafe = 0x103,  ///< with No as the default, like the next
  kYesNoSafe = 0x104,        ///< Yes and No with No as the default, for what can't be taken back
  kOwnLabelsSafe = 0x1FF,    ///< own labels with the last as the default
};

/// What a pressed button answers; alerts with labels of their own answer 0 to 3.
namespace Answer {
inline constexpr int kClosed = -2;  ///< closed without a choice
inline constexpr int kOk = 1;
inline constexpr int kCancel = 2;
inline constexpr int kRetry = 4;
inline constexpr int kYes = 6;
inline constexpr int kNo = 7;
}  // namespace Answer

/// A long task that the user can watch and perhaps stop. Ends when the object dies.
class Progress {
 public:
  virtual ~Progress() = default;
  /// Without a range the window shows that something goes on, but not how far.
  virtual void SetRange(std::int64_t low, std::int64_t high) = 0;
  /// Cheap enough for every step of a loop. False once the user has cancelled.
  virtual bool Advance(std::int64_t position, std::string_view text = {}) = 0;
};

/// Where engine code asks and tells the user. The windows show boxes; tests answer from a script.
class Prompts {
 public:
  virtual ~Prompts() = default;

  /// Shows string `id`; `extra` replaces every "%s" in it. A path as PathText writes it is shown
  /// with all its letters.
  virtual int ShowAlert(int id, Buttons buttons, std::string_view extra) = 0;
  /// The same for a text without an id, which may end in a code of its own.
  virtual int ShowText(std::string_view text, Buttons buttons) = 0;
  /// Asks for a line of text under string `prompt_id` with `extra` behind it. False leaves `text`
  /// as it was. The prompt `str::kPassword` hides what is typed.
  virtual bool AskForText(int prompt_id, std::string& text, std::string_view extra) = 0;
  /// The same for the name of a file, job or user, which is written as PathText does it and so may
  /// hold any letter.
  virtual bool AskForName(int prompt_id, std::string& name) {
    return AskForText(prompt_id, name, {});
  }
  /// The index of the chosen text; -1 when cancelled.
  virtual int PickFromList(int prompt_id, const std::vector<std::string>& items) = 0;
  virtual std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel) = 0;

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

int ShowAlert(int id, Buttons buttons = Buttons::kOk, std::string_view extra = {});
int ShowAlert(int id, Buttons buttons, const std::u16string& extra);
bool AskForText(int prompt_id, std::string& text, std::string_view extra = {});
bool AskForName(int prompt_id, std::string& name);
std::unique_ptr<Progress> StartProgress(int caption_id, int text_id, bool can_cancel = true);

}  // namespace quorvex
