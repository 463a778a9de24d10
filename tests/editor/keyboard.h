#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "document/markup.h"
#include "editor/edit_observer.h"
#include "editor/edit_session.h"
#include "settings/user_set.h"
#include "support/scripted_prompts.h"

namespace quorvex {

/// Does what a key's name says, if it is one of a test's own.
using OwnKeys = std::function<bool(std::string_view name)>;

/// Presses keys in an editor: characters, or commands by name as in "<WordLeft>very ".
void PressKeys(EditSession& edit, std::string_view keys, const OwnKeys& own = {});

/// A transcript and a keyboard to edit it:
///
///   Keyboard keyboard("good |day");
///   keyboard.Press("<WordLeft>very ");
///   EXPECT_EQ(keyboard.Shown(), "very |good day");
///
/// "~" in a transcript is a lockspace, "%" a tab; "|" and "^" are the cursor as in FromMarkup.
class Keyboard : public EditWindow, public EditObserver {
 public:
  explicit Keyboard(std::string_view markup);

  Keyboard& Press(std::string_view keys);
  /// Marks this text, or everything from it to the end of `to`.
  Keyboard& Mark(std::string_view from, std::string_view to = {});
  /// Sets the formats of the paragraphs, in order.
  Keyboard& Formats(std::initializer_list<int> formats);

  /// The text without codes.
  std::string Shown();
  std::vector<ParagraphContent> Content() const { return document().GetParagraphs(); }
  CEngDoc& document() const { return *transcript.document; }

  std::optional<std::u16string> FindMacroText(std::u16string_view name) override;
  void OpenFile(const std::filesystem::path& file) override { opened.push_back(file); }

  void PostCommand(int id) override { posted.push_back(id); }
  bool PickConflictAlternative(EditSession&, char16_t key) override {
    picked += key;
    return true;
  }

  std::vector<std::filesystem::path> opened;
  std::vector<int> posted;
  std::u16string picked;
  MarkedTranscript transcript;
  EditSession edit;

 private:
  CDocHandle Find(std::string_view text, bool behind) const;

  EditWatch watch_{*this, &edit};
};

/// The program's user with default settings and a small word list, and a user who answers
/// questions.
struct Desk {
  Desk();
  ~Desk();

  CUserSet user;
  UserSetReplacement use_user{user};
  ScriptedPrompts prompts;
};

}  // namespace quorvex
