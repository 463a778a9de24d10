#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include <gmock/gmock.h>

#include "document/document_registry.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "settings/user_set.h"
#include "support/fake_clock.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {

/// A user who goes on working, or whose writer does, while an alert is open.
class BusyUser : public ScriptedPrompts {
 public:
  BusyUser(int alert, std::function<void()> work) : alert_(alert), work_(std::move(work)) {}
  bool has_worked() const { return !work_; }

  int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
    if (id == alert_ && work_) std::exchange(work_, {})();
    return ScriptedPrompts::ShowAlert(id, buttons, extra);
  }

 private:
  int alert_;
  std::function<void()> work_;
};

/// A user with folders of their own, in which tests can open and close transcripts.
class TranscriptFiles : public testing::Test {
 protected:
  using Lease = std::shared_ptr<CEngDoc>;

  Lease Open(std::string_view name) { return registry.transcripts.Open(folder / name); }

  /// Makes a transcript with this text and closes it.
  std::filesystem::path Make(std::string_view name, std::u16string_view text) {
    Lease document = Open(name);
    Type(*document, text);
    EXPECT_TRUE(registry.transcripts.Close(document));
    return folder / name;
  }

  /// Closes a transcript as a user does who has worked in it.
  bool CloseWindow(Lease& document) {
    const CDocHandle cursor(*document);
    document->SetCursor(&cursor);
    const bool closed = registry.transcripts.Close(document);
    if (document != nullptr) document->SetCursor(nullptr);
    return closed;
  }

  static void Type(CEngDoc& document, std::u16string_view text) {
    CDocHandle end(document);
    end.MoveToDocumentEnd();
    InsertText(end, text);
  }

  static std::u16string TextOf(const CEngDoc& document) {
    std::u16string text;
    for (const ParagraphContent& paragraph : document.GetParagraphs()) {
      if (!text.empty()) text += u'|';
      text += paragraph.text;
    }
    return text;
  }

  /// Turns the clock forward by five seconds, after which changes are written to the log.
  void LogChanges(CEngDoc& document) {
    clock.Advance(std::chrono::milliseconds(5010));
    CheckAutoSave(document);
    document.Get<Saving>().Wait();
  }

  /// Simulates a crash: the document is gone, and nothing more was saved.
  void Crash(Lease& document) {
    registry.transcripts = {};
    document.reset();
  }

  /// Saves the transcript as it is now to its file and to a backup copy.
  static void BackUp(CEngDoc& document) { EXPECT_TRUE(document.Get<Saving>().Finish(true)); }

  std::filesystem::path UserFolder(std::string_view name) { return user.ResolveFolder(name); }

  TempFolder folder;
  FakeClock clock;
  ScriptedPrompts prompts;
  CUserSet user{{folder / "program", folder / "docs", folder / "desktop", {}}};
  UserSetReplacement use_user{user};
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry{registry};
};

}  // namespace quorvex
