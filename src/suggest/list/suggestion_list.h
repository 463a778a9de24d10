#pragma once

#include <array>
#include <string>
#include <vector>

#include "dictionary/suggestion_item.h"

namespace quorvex {

/// The numbered choices for whatever the user works on. fixed_menus.h and cursor_menu.h fill it.
class SuggestionList {
 public:
  static constexpr int kMostItems = 10;

  /// Kinds of word items that show their text alone. The other kinds are known by their strings.
  enum Code {
    kEntry = 8002,     ///< another translation of the strokes
    kChoice = 8006,    ///< one text of a conflict
    kSpeaker = 8007,   ///< for the paragraph
    kWord = 8008,      ///< in the place of the word or block
    kNumber = 8010,    ///< in the place of the number
    kTwoWords = 8011,  ///< in the place of the word and the next
    kHyphen = 8235,    ///< joins the word to the one before it
  };

  std::u16string title;
  /// What the choices are about: the marked text or strokes, or the entry that was picked last.
  DixEntry selected_entry;
  /// Without folder and extension; empty where there is none.
  std::array<std::string, 4> job_dictionary_names;

  /// Empties the list, which gets the title of most menus.
  void Clear();

  /// False when the list is full, or has that command already.
  bool AddCommand(int command, int label_id = 0, std::u16string label = {});
  /// False when the list is full, or has that text already.
  bool AddWord(int code, std::u16string text = {}, const DixEntry& entry = {});
  bool Add(SuggestionItem item);
  void KeepFirst(int count);
  /// What the user sees of an item; what it does stays.
  void SetLabel(int index, std::u16string label) {
    items_[static_cast<std::size_t>(index)].label = std::move(label);
  }

  const std::vector<SuggestionItem>& items() const { return items_; }
  int GetCount() const { return static_cast<int>(items_.size()); }
  bool IsEmpty() const { return items_.empty(); }

  /// "1" is the first item, "0" the tenth.
  static int KeyToIndex(char digit);
  static char IndexToKey(int index);

 private:
  std::vector<SuggestionItem> items_;
};

}  // namespace quorvex
