#include "editor/edit_commands.h"

#include <algorithm>

#include "command_ids.h"
#include "editor/blocks/marking.h"
#include "editor/cursor_moves.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/find/find_commands.h"
#include "editor/find/scans.h"
#include "editor/on_air/transmission.h"
#include "editor/paragraph_styles.h"
#include "editor/typing/deleting.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/sentence_marks.h"
#include "editor/typing/typed_text.h"
#include "editor/typing/typing_modes.h"
#include "editor/utilities/document_utilities.h"
#include "editor/utilities/quoting.h"
#include "editor/words/case_commands.h"
#include "editor/words/word_commands.h"

namespace quorvex {

namespace {

using enum CursorMove;
using enum EditCommand::Needs;

template <CursorMove move>
void Move(EditSession& edit) {
  MoveCursor(edit, move);
}
template <CursorMove move>
void Mark(EditSession& edit) {
  MarkAndMove(edit, move);
}
template <int format>
void Style(EditSession& edit) {
  ChangeParagraphStyle(edit, format);
}
void ContinueInParagraph(EditSession& edit) {
  ChangeParagraphStyle(edit, kContinuationStyle);
  if (edit.cursor.IsAtDocumentEnd()) NoteBegunParagraph(edit);
}
template <int number>
void UserStyle(EditSession& edit) {
  ChangeParagraphStyle(edit, kFirstUserStyle + number);
}
template <char16_t mark>
void End(EditSession& edit) {
  EndSentence(edit, mark);
}
template <char16_t character>
void Type(EditSession& edit) {
  TypeChar(edit, character);
}
template <int spacing>
void Space(EditSession& edit) {
  SetSpacing(edit, spacing);
}
template <int flags>
void ScanFor(EditSession& edit) {
  ScanTo(edit, flags);
}

constexpr int kScanOpenItems = kScanUntranslated | kScanConflicts | kScanFields;

constexpr EditCommand kCommands[] = {
    {cmd::kMoveLeft, Move<kLeft>},
    {cmd::kMoveRight, Move<kRight>},
    {cmd::kWordLeft, Move<kWordLeft>},
    {cmd::kWordRight, Move<kWordRight>},
    {cmd::kMoveUp, Move<kUp>},
    {cmd::kMoveDown, Move<kDown>},
    {cmd::kPageUp, Move<kPageUp>},
    {cmd::kPageDown, Move<kPageDown>},
    {cmd::kMoveHome, Move<kHome>},
    {cmd::kMoveEnd, Move<kEnd>},
    {cmd::kParagraphUp, Move<kParagraphUp>},
    {cmd::kParagraphDown, Move<kParagraphDown>},
    {cmd::kNextSentence, Move<kNextSentence>},
    {cmd::kPreviousSentence, Move<kPreviousSentence>},
    {cmd::kNextPunctuation, Move<kNextMark>},
    {cmd::kPreviousPunctuation, Move<kPreviousMark>},
    {cmd::kTopOfPage, Move<kTopOfPage>},
    {cmd::kTopOfScreen, Move<kTopOfScreen>},
    {cmd::kBottomOfScreen, Move<kBottomOfScreen>},
    {cmd::kTopOfText, Move<kTopOfJob>},
    {cmd::kBottomOfText, Move<kBottomOfJob>},
    {cmd::kLastEditPoint, [](EditSession& edit) { edit.GoToLastEditPoint(); }},

    {cmd::kFindNext, LocateNext},
    {cmd::kFindPrevious, LocatePrevious},
    {cmd::kNextUntranslate, ScanFor<kScanUntranslated>},
    {cmd::kNextUnresolvedConflict, ScanFor<kScanConflicts>},
    {cmd::kNextConflict, ScanFor<kScanAllConflicts>},
    {cmd::kNextNonResolved, ScanFor<kScanOpenItems>},
    {cmd::kPreviousUntranslate, ScanFor<kScanUntranslated | kScanBackward>},
    {cmd::kPreviousUnresolvedConflict, ScanFor<kScanConflicts | kScanBackward>},
    {cmd::kPreviousConflict, ScanFor<kScanAllConflicts | kScanBackward>},
    {cmd::kPreviousNonResolved, ScanFor<kScanOpenItems | kScanBackward>},
    {cmd::kMultiScan, ToggleMultiScan, kNothing,
     [](const EditSession& edit) { return edit.settings().scan_mode; }},

    {cmd::kBlockMark, MarkBlock, kNothing, [](const EditSession& edit) { return edit.marking; }},
    {cmd::kMarkBack, MarkBack, kBlock},
    {cmd::kBlockLeft, Mark<kLeft>},
    {cmd::kBlockRight, Mark<kRight>},
    {cmd::kBlockWordLeft, Mark<kWordLeft>},
    {cmd::kBlockWordRight, Mark<kWordRight>},
    {cmd::kBlockUp, Mark<kUp>},
    {cmd::kBlockDown, Mark<kDown>},
    {cmd::kBlockPageUp, Mark<kPageUp>},
    {cmd::kBlockPageDown, Mark<kPageDown>},
    {cmd::kBlockHome, Mark<kHome>},
    {cmd::kBlockEnd, Mark<kEnd>},
    {cmd::kBlockTop, Mark<kTopOfJob>},
    {cmd::kBlockBottom, Mark<kBottomOfJob>},

    {cmd::kUndo, [](EditSession& edit) { edit.Undo(); }, kStepToUndo},
    {cmd::kReverseTranslation, ReverseTranslate},

    {cmd::kReturn, PressReturn},
    {cmd::kBackspace, PressBackspace},
    {cmd::kDelete, PressDelete},
    {cmd::kDeleteWord, DeleteWord},
    {cmd::kDeleteLine, DeleteLine},
    {cmd::kDeleteToLineEnd, DeleteToEndOfLine},
    {cmd::kDeleteToParagraphEnd, DeleteToEndOfParagraph},
    {cmd::kJoinParagraph, JoinParagraph},
    {cmd::kAbort, AbortEditing},

    {cmd::kToggleCase, ToggleCase},
    {cmd::kUpperCase, [](EditSession& edit) { ChangeCase(edit, CaseChange::kUpper); }},
    {cmd::kLowerCase, [](EditSession& edit) { ChangeCase(edit, CaseChange::kLower); }},
    {cmd::kWordFlip, FlipWords},
    {cmd::kFlipApostrophe, FlipApostrophe},
    {cmd::kQuote, [](EditSession& edit) { QuoteParagraphs(edit, Quoting::kQuote); }},
    {cmd::kUnquote, [](EditSession& edit) { QuoteParagraphs(edit, Quoting::kUnquote); }},
    {cmd::kTextType, AskAndSetTextType},
    {cmd::kFormatScript, FormatScriptParagraphs},
    {cmd::kRetransmitText, RetransmitText, kOutput},
    {cmd::kSendRedi, SendRedi, kOutput},
    {cmd::kDocumentUtilities, RunDocumentUtility},

    {cmd::kPeriodAtEnd, End<u'.'>},
    {cmd::kQuestionMarkAtEnd, End<u'?'>},
    {cmd::kDashAtEnd, End<u'-'>},
    {cmd::kLockspace, InsertLockspace},
    {cmd::kInsertTab, InsertTab},
    {cmd::kLiteral, MakeLiteral},
    {cmd::kTypeText, BeginTypeText, kNothing,
     [](const EditSession& edit) { return edit.typing.plain; }},
    {cmd::kLetterkeys, ToggleLetterkeys, kNothing, AreLetterkeysOn},
    {cmd::kInsertMode, ToggleInsertMode, kNothing,
     [](const EditSession& edit) { return edit.settings().insert_mode; }},

    {cmd::kFixedStyle, Style<kFixedFormat>},
    {cmd::kQuestionStyle, Style<kQuestionFormat>},
    {cmd::kAnswerStyle, Style<kAnswerFormat>},
    {cmd::kContinuationStyle, ContinueInParagraph},
    {cmd::kParentheticalStyle, Style<kParentheticalFormat>},
    {cmd::kCenteredStyle, Style<kCenteredFormat>},
    {cmd::kRightFlushStyle, Style<kRightFlushFormat>},
    {cmd::kUserStyle0, UserStyle<0>},
    {cmd::kUserStyle1, UserStyle<1>},
    {cmd::kUserStyle2, UserStyle<2>},
    {cmd::kUserStyle3, UserStyle<3>},
    {cmd::kUserStyle4, UserStyle<4>},
    {cmd::kUserStyle5, UserStyle<5>},
    {cmd::kUserStyle6, UserStyle<6>},
    {cmd::kUserStyle7, UserStyle<7>},
    {cmd::kUserStyle8, UserStyle<8>},
    {cmd::kUserStyle9, UserStyle<9>},
    {cmd::kSingleSpace, Space<1>},
    {cmd::kDoubleSpace, Space<2>},

    {cmd::kTypeZero, Type<u'0'>},
    {cmd::kTypeOne, Type<u'1'>},
    {cmd::kTypeTwo, Type<u'2'>},
    {cmd::kTypeThree, Type<u'3'>},
    {cmd::kTypeFour, Type<u'4'>},
    {cmd::kTypeFive, Type<u'5'>},
    {cmd::kTypeSix, Type<u'6'>},
    {cmd::kTypeSeven, Type<u'7'>},
    {cmd::kTypeEight, Type<u'8'>},
    {cmd::kTypeNine, Type<u'9'>},
    {cmd::kTypeComma, Type<u','>},
    {cmd::kTypeParenthesis, Type<u'('>},
    {cmd::kTypeQuotationMark, Type<u'"'>},
    {cmd::kTypeHyphen, Type<u'-'>},
    {cmd::kTypeDashes,
     [](EditSession& edit) { TypeChar(edit, edit.block.Exists() ? u'_' : u'-'); }},
};

}  // namespace

std::span<const EditCommand> GetEditCommands() { return kCommands; }

bool RunEditCommand(EditSession& edit, int id) {
  const auto command = std::ranges::find(kCommands, id, &EditCommand::id);
  if (command == std::end(kCommands)) return false;
  command->run(edit);
  return true;
}

}  // namespace quorvex
