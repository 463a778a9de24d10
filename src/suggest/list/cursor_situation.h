#pragma once

#include <optional>
#include <string>
#include <vector>

#include "dictionary/dix_entry.h"
#include "document/model/text_codes.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// The word at the cursor with its neighbours in the paragraph, in the user's code page.
struct WordSituation {
  std::string word;
  std::string previous;    ///< in lower case
  std::string gap_before;  ///< what stands between the two
  std::string next;
  bool next_is_adjacent = false;  ///< only a blank parts them
  bool at_text_start = false;
  bool shares_entry = false;  ///< the same strokes have written the next word
  bool is_hidden = false;     ///< and mustn't leave the program

  std::string number;  ///< all words of the number that it is a part of
  bool number_at_text_start = false;
};

/// Where the cursor of a transcript stands, and what the user is doing there.
struct CursorSituation {
  bool is_empty_document = false;
  bool is_live = false;  ///< a writer's strokes are being translated
  bool has_voice = false;
  /// Of speech recognition, for the text at the cursor.
  std::vector<std::string> speech_alternates;
  std::vector<std::string> speakers;

  bool cursor_jumped = false;
  bool has_searched = false;
  bool is_playing = false;
  bool type_in_active = false;  ///< Type text
  bool types_in_word = false;

  std::optional<DixEntry> block;
  bool block_in_one_paragraph = false;
  bool block_is_hidden = false;  ///< something in it

  bool before_start = false;
  bool at_text_start = false;
  bool at_paragraph_end = false;
  int format = kFixedFormat;
  int format_base = kPghFixed;
  std::optional<int> previous_format, next_format;

  int text_type = kPlainText;
  char16_t character = u' ';
  char16_t next_character = u' ';
  std::vector<std::string> conflict_choices;
  std::optional<WordSituation> word;

  /// The text of the translation at the cursor, with its strokes and a few that follow.
  DixEntry strokes;
  /// After how many of these strokes a translation ends, the one at the cursor first.
  std::vector<int> translation_ends;
  bool untranslate_in_reach = false;  ///< among them

  int GetStrokeCount() const { return translation_ends.empty() ? 0 : translation_ends.front(); }
  bool IsTypedText() const { return text_type == kTypedText || text_type == kEditedText; }
};

}  // namespace quorvex
