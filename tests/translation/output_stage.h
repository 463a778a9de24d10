#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/language/language_rules.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "support/fake_clock.h"
#include "support/scripted_prompts.h"
#include "translation/tran_info.h"

namespace quorvex {

/// A transcript that dictionary entries are written into, one after the other. Each brings a stroke
/// unless it says how many in front: "2|good morning". Settings are to be made before the first.
class OutputStage {
 public:
  explicit OutputStage(TranslationHost* host = nullptr);
  ~OutputStage();

  void Write(const std::vector<std::string>& entries);
  void Write(std::string_view entry);
  void WriteEntry(TranslatedEntry entry);
  std::optional<int> TakeBack() { return stage().TakeBackEntry(); }
  /// The last strokes of the transcript had never been written.
  void ForgetStrokes(int strokes);

  CTranInfo& stage();
  CEngDoc& document() { return *document_; }
  CDocHandle& at() { return *at_; }
  UserSettings& settings() { return user.settings; }
  /// A transcript file in one of the user's folders.
  void SaveTranscript(std::string_view folder, std::string_view name,
                      const std::vector<std::u16string>& paragraphs,
                      int format = kParentheticalFormat);

  /// Every stroke of the transcript belongs to some text, once nothing is held back.
  bool AccountsForAllStrokes() const;

  /// A line for each paragraph: its label between brackets, its text, "~" for tied spaces.
  std::string Text();
  /// The same without what is still held back.
  std::string TextSoFar() const;
  /// Everything that the document holds, for comparisons.
  std::string Everything() const;

  FakeClock clock;
  ScriptedPrompts prompts;
  CUserSet user;  ///< with folders that all tests share
  std::vector<std::string> trace;

 private:
  void Open();

  UserSetReplacement use_user_{user};
  TranslationHost no_host_;
  TranslationHost& host_;
  std::unique_ptr<CEngDoc> document_;
  std::unique_ptr<CDocHandle> at_;
  std::unique_ptr<CTranInfo> stage_;
  int strokes_ = 0;
};

/// What became of some entries, with the settings of a new user.
std::string Written(const std::vector<std::string>& entries);

}  // namespace quorvex
