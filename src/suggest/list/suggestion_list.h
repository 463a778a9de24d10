#pragma once

#include <array>
#include <string>
#include <vector>

#include "dictionary/suggestion_item.h"

namespace quorvex {

/// The numbered choices that are offered for what the user is working on. The functions of
/// fixed_menus.h and cursor_menu.h fill it.
class SuggestionList {
 public:
  static constexpr int kMostItems = 10;

  /// Kinds of items that are shown as their text alone. Items of other kinds have the id of a
  /// string for their code, which is shown in front of the text.
  enum Code {
    kEntry = 8002,     ///< another translation of the strokes
    kChoice = 8006,    ///< one text of a conflict
    kSpeaker = 8007,   ///< a speaker for the paragraph
    kWord = 8008,      ///< a text that replaces the word or block
    kNumber = 8010,    ///< a text that replaces the number
    kTwoWords = 8011,  ///< a text that replaces the word and the next one
    kHyphen = 8235,    ///< the word, joined to the one before it by a hyphen
  };

  std::u16string title;
  /// The marked text or strokes that the choices are about, or the entry that was picked last.
  DixEntry selected_entry;
  /// The names of the job dictionaries, without folder and extension; empty for those that aren't
  /// set.
  std::array<std::string, 4> job_dictionary_names;

  /// Empties the list and gives it the title that most menus have.
  void Clear();

  /// Adds a command. False when the list is full or has that command already.
  bool AddCommand(int command, int label_id = 0, std::u16string label = {});
  /// Adds a text. False when the list is full or has that text already.
  bool AddWord(int code, std::u16string text = {}, const DixEntry& entry = {});
  bool Add(SuggestionItem item);
  void KeepFirst(int count);
  /// Changes what the user sees of an item, but not what it does.
  void SetLabel(int index, std::u16string label) {
    items_[static_cast<std::size_t>(index)].label = std::move(label);
  }

  const std::vector<SuggestionItem>& items() const { return items_; }
  int GetCount() const { return static_cast<int>(items_.size()); }
  bool IsEmpty() const { return items_.empty(); }

  /// The index of the item that a digit chooses: "1" is the first item, "0" the tenth.
  static int KeyToIndex(char digit);
  static char IndexToKey(int index);

 private:
  std::vector<SuggestionItem> items_;
};

}  // namespace quorvex
