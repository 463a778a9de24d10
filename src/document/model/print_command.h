#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Commands that stand in a transcript as paragraphs of their own. Such a paragraph has the command
/// as its format number and the argument as its label number.
enum PrintCommandId : int {
  kPageBreak = 1000,
  kNewPageNumber = 1001,
  kConditionalPageBreak = 1002,
  kHeaderCommand = 1003,
  kFooterCommand = 1004,
  kBeginExcerpt = 1005,
  kEndExcerpt = 1006,
  kOmitElements = 1007,
  kResumeElements = 1008,
  kNewParagraphNumber = 1009,
  kCommentCommand = 1010,
  kIndexCommand = 1011,
  kAttachmentCommand = 1012,
  kPageNumberFormatCommand = 1013,
  kNewVolumeNumber = 1014,
  kScriptCommand = 1015,
  kGraphicCommand = 1016,
  kPlaceHolder = 1017,
};

/// Puts a command in front of the position's paragraph and returns its place. The position ends at
/// the start of that paragraph. A header or footer becomes a paragraph of that format.
CDocHandle InsertPrintCommand(CDocHandle& at, int command, int argument);
/// Turns the paragraph into a command.
void MakePrintCommand(CDocHandle& at, int command);
/// Whether a command has a text of its own. Nobody would see it behind "Page break".
bool TakesText(int command);
/// What the text of a "Graphic" command names: a file, its place beside the text, its width and an
/// extra height. Nothing unless all of it is there.
std::vector<std::string> ReadGraphicLink(std::u16string_view link);
/// Sets the picture of a "Graphic" command. Does nothing in other paragraphs.
void SetGraphicFile(CDocHandle& at, std::u16string_view file);

/// The command in words, with its argument: "New page number: 12".
std::u16string PrintCommandText(int command, int argument);

}  // namespace quorvex
