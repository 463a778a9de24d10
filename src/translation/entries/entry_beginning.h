#pragma once

#include <string>

#include "document/eng_doc.h"

namespace quorvex {

/// What an entry writes first.
struct EntryBeginning {
  bool has_word = false;
  bool is_paragraph = false;
  bool is_inclusion = false;  ///< a stored text
  bool is_print_command = false;
  int format = 0;
  std::string name = {};  ///< of whoever speaks there
};

EntryBeginning ReadBeginning(const CEngDoc& document, const std::string& entry);
/// The entry without its commands that begin paragraphs, or without those before its first word.
std::string WithoutParagraphs(const CEngDoc& document, const std::string& entry,
                              bool only_first = false);

}  // namespace quorvex
