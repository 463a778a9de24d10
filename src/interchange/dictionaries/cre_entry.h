#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"
#include "interchange/rtf/rtf_scanner.h"

namespace quorvex {

/// What the paragraph styles of a file are called in our entries: 1 is "{Q}".
using CreStyles = std::map<int, std::u16string>;
CreStyles DefaultCreStyles();
/// Those of our own dictionaries.
CreStyles OwnCreStyles();

/// Collects what an RTF/CRE dictionary says about a steno, and makes an entry of it.
class CreEntry {
 public:
  /// Our own files had commands in plain braces once: "{ALLCAPS}". Elsewhere these mean nothing.
  CreEntry(const CreStyles& styles, bool is_ours);

  void Take(const RtfToken& token);
  /// Whether there is more than the blanks and braces between two entries.
  bool HasContent() const { return has_content_; }
  /// Our own spelling of the text. Nothing may be taken afterwards.
  std::u16string Finish();
  /// The paragraph begun at the very end, which the text leaves out: it may be the next entry's.
  std::u16string_view last_paragraph() const { return last_paragraph_; }
  const std::u16string& comment() const { return comment_; }
  /// What a conflict has learned, as AI data.
  std::string learned() const;

  /// In front of a text of ours that is more than its words, in a group that only we read.
  static constexpr std::string_view kOwnText = "Quorvex ";

 private:
  /// What becomes of the characters of a group when it closes.
  enum class Kind {
    kText,
    kIgnored,
    kCommand,
    kMark,
    kLabel,
    kConflict,
    kChoice,
    kInstruction,
    kFlags,
    kLearned,
    kComment
  };
  struct Attributes {
    bool underline = false;
    bool bold = false;
    bool italic = false;
    bool super = false;
    bool sub = false;
    bool operator==(const Attributes&) const = default;
  };
  struct Group {
    Kind kind = Kind::kText;
    std::size_t start = 0;  ///< in the text
    Attributes attributes = {};
    std::u16string_view span = {};  ///< a command that goes on to the end of the group
    std::size_t span_start = 0;
    std::vector<std::u16string> choices = {};
  };

  Group& group() { return groups_.back(); }
  bool IsText() const { return IsText(groups_.back()); }
  static bool IsText(const Group& group);
  void OpenGroup();
  void CloseGroup();
  void TakeCharacter(const RtfToken& token);
  void TakeWord(const RtfToken& token);
  bool TakeAttribute(const RtfToken& token);
  bool TakeGroupWord(std::string_view word);
  void BeginSpan(std::u16string_view command);
  void BeginParagraph(std::u16string_view command);
  void Append(std::u16string_view text);
  void KeepMarkInNumber(char16_t next);
  void Attach(std::size_t at);
  void EndAttributes();
  void NoteWordEnd();
  void AppendLabel(std::u16string_view label);
  void AppendConflict(std::vector<std::u16string> choices, std::u16string_view text);
  void FollowInstruction(std::u16string_view instruction);
  void CloseSpan(const Group& closed);

  const CreStyles& styles_;
  const bool is_ours_;
  std::u16string text_;
  std::vector<Group> groups_{1};
  Attributes written_;                   ///< in force at the end of the text
  std::optional<std::size_t> word_end_;  ///< where attributes change, perhaps inside a word
  bool has_content_ = false;
  bool has_words_ = false;
  bool is_behind_par_ = false;
  bool is_behind_mark_ = false;   ///< a single one, without blanks
  bool is_tab_ = false;           ///< so far it holds nothing else
  bool ends_attributes_ = false;  ///< of another entry
  bool has_style_ = false;
  enum class KeepCase { kNo, kSmallLetter, kAnyLetter } keep_case_ = KeepCase::kNo;
  bool is_macro_ = false;
  std::u16string_view last_paragraph_;
  std::u16string own_text_;
  std::u16string learned_;
  std::u16string comment_;
};

}  // namespace quorvex
