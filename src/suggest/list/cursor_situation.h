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
  std::string gap_before;  ///< what stands between the previous word and this one
  std::string next;
  bool next_is_adjacent = false;  ///< whether only a blank parts this word from the next
  bool at_text_start = false;
  bool shares_entry = false;  ///< whether the strokes of this word have also written the next one
  bool is_hidden = false;     ///< whether the word is redacted and mustn't leave the program

  std::string number;  ///< all words of the number that this word is part of
  bool number_at_text_start = false;
};

/// Where the cursor of a transcript stands, and what the user is doing there.
struct CursorSituation {
  bool is_empty_document = false;
  bool is_live = false;  ///< whether a writer's strokes are being translated now
  bool has_voice = false;
  /// Other texts that speech recognition has for the words at the cursor.
  std::vector<std::string> speech_alternates;
  std::vector<std::string> speakers;

  bool cursor_jumped = false;
  bool has_searched = false;
  bool is_playing = false;
  bool type_in_active = false;  ///< whether the command Type text is under way
  bool types_in_word = false;

  std::optional<DixEntry> block;
  bool block_in_one_paragraph = false;
  bool block_is_hidden = false;  ///< whether part of the block is redacted or off the record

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
  /// The numbers of strokes after which a translation ends, beginning with the one at the cursor: 2
  /// and 3 when its translation has two strokes and the next has one.
  std::vector<int> translation_ends;
  bool untranslate_in_reach = false;  ///< whether any of these strokes is untranslated

  int GetStrokeCount() const { return translation_ends.empty() ? 0 : translation_ends.front(); }
  bool IsTypedText() const { return quorvex::IsTypedText(text_type); }
};

}  // namespace quorvex
