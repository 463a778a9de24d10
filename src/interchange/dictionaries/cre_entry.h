#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"
#include "interchange/rtf/rtf_scanner.h"

namespace quorvex {

/// The commands that our entries have for a file's paragraph styles, by their numbers: 1 is "{Q}".
using CreStyles = std::map<int, std::u16string>;
CreStyles DefaultCreStyles();
/// The styles of the files that our own export writes.
CreStyles OwnCreStyles();

/// Collects what an RTF/CRE dictionary says about a steno, and makes an entry of it.
class CreEntry {
 public:
  /// `is_ours`: this program has written the entry. Its older versions put commands in plain
  /// braces, as in "{ALLCAPS}"; in other files such a group is only text.
  CreEntry(const CreStyles& styles, bool is_ours);

  void Take(const RtfToken& token);
  /// Whether there is more than the blanks and braces between two entries.
  bool HasContent() const { return has_content_; }
  /// The entry's text in our spelling. Take() must not be called afterwards.
  std::u16string Finish();
  /// The command of a paragraph that begins behind the last word ("{F}"). Finish() leaves it out,
  /// since in many files it only keeps the entry apart from the next one.
  std::u16string_view last_paragraph() const { return last_paragraph_; }
  const std::u16string& comment() const { return comment_; }
  /// What the conflict has learned about its choices, as bytes for DixEntry::SetAIData.
  std::string learned() const;

  /// Begins the group that holds our whole text, for entries that say more than other programs can
  /// show. Only this program reads it.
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
    std::size_t start = 0;  ///< where the group begins in text_
    Attributes attributes = {};
    /// A command, such as "{<", that encloses the rest of the group.
    std::u16string_view span = {};
    std::size_t span_start = 0;
    std::vector<std::u16string> choices = {};
  };

  Group& group() { return groups_.back(); }
  bool IsText() const { return IsText(groups_.back()); }
  static bool IsText(const Group& group);
  bool IsIn(Kind kind) const;
  bool IsInName() const;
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
  void KeepMarkInAddress(char16_t next);
  void Attach(std::size_t at);
  void EndAttributes();
  void NoteWordEnd();
  void AppendLabel(std::u16string_view label);
  void AppendConflict(std::vector<std::u16string> choices, std::u16string_view text);
  void FollowInstruction(std::u16string_view instruction);
  void CloseSpan(const Group& closed);
  void EndFileName();

  const CreStyles& styles_;
  const bool is_ours_;
  std::u16string text_;
  std::vector<Group> groups_{1};
  Attributes written_;                   ///< the attributes in force at the end of text_
  std::optional<std::size_t> word_end_;  ///< where attributes change, perhaps inside a word
  bool has_content_ = false;
  bool has_words_ = false;
  bool is_behind_par_ = false;
  bool is_behind_mark_ = false;   ///< the last group was a single mark, as in "{\cxp :}"
  bool is_tab_ = false;           ///< the entry begins with a tab; alone, that is the Tab key
  bool ends_attributes_ = false;  ///< turns off attributes that another entry has turned on
  bool has_style_ = false;
  static constexpr std::u16string_view kNextParagraph = u"{N}";
  /// What "\par" begins. An address or a title goes on in lines like its first one.
  std::u16string_view next_line_ = kNextParagraph;
  enum class KeepCase { kNo, kSmallLetter, kAnyLetter } keep_case_ = KeepCase::kNo;
  bool is_macro_ = false;
  std::u16string_view last_paragraph_;
  std::u16string own_text_;
  std::u16string learned_;
  std::u16string comment_;
};

}  // namespace quorvex
