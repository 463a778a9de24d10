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

/// A transcript into which tests write dictionary entries one after the other. Each entry stands
/// for one stroke unless it begins with their number: "2|good morning". Settings must be changed
/// before the first entry.
class OutputStage {
 public:
  explicit OutputStage(TranslationHost* host = nullptr);
  ~OutputStage();

  void Write(const std::vector<std::string>& entries);
  void Write(std::string_view entry);
  void WriteEntry(TranslatedEntry entry);
  std::optional<int> TakeBack() { return stage().TakeBackEntry(); }
  /// Removes the last strokes behind the transcript's text, as if they had never been written.
  void ForgetStrokes(int strokes);

  CTranInfo& stage();
  CEngDoc& document() { return *document_; }
  CDocHandle& at() { return *at_; }
  UserSettings& settings() { return user.settings; }
  /// Saves a transcript file in one of the user's folders.
  void SaveTranscript(std::string_view folder, std::string_view name,
                      const std::vector<std::u16string>& paragraphs,
                      int format = kParentheticalFormat);

  /// Whether every stroke of the transcript belongs to some text. Only holds once no text is held
  /// back.
  bool AccountsForAllStrokes() const;

  /// The transcript with a line for each paragraph: its label between brackets and its text, with
  /// "~" for spaces that keep words together.
  std::string Text();
  /// The same, without text that is still held back.
  std::string TextSoFar() const;
  /// All content of the document, for comparisons.
  std::string Everything() const;

  FakeClock clock;
  ScriptedPrompts prompts;
  CUserSet user;  ///< its folders are shared by all tests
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

/// The text that these entries give with the settings of a new user.
std::string Written(const std::vector<std::string>& entries);

}  // namespace quorvex
