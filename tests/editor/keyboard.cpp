#include "editor/keyboard.h"

#include <map>
#include <set>

#include <gtest/gtest.h>

#include "command_ids.h"
#include "core/language/language_rules.h"
#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "editor/edit_commands.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/typed_text.h"

namespace quorvex {

namespace {

const std::map<std::string_view, int> kKeys = {
    {"Left", cmd::kMoveLeft},
    {"Right", cmd::kMoveRight},
    {"WordLeft", cmd::kWordLeft},
    {"WordRight", cmd::kWordRight},
    {"Up", cmd::kMoveUp},
    {"Down", cmd::kMoveDown},
    {"Home", cmd::kMoveHome},
    {"End", cmd::kMoveEnd},
    {"PghUp", cmd::kParagraphUp},
    {"PghDown", cmd::kParagraphDown},
    {"Next", cmd::kNextSentence},
    {"Previous", cmd::kPreviousSentence},
    {"NextMark", cmd::kNextPunctuation},
    {"PreviousMark", cmd::kPreviousPunctuation},
    {"Top", cmd::kTopOfText},
    {"Bottom", cmd::kBottomOfText},
    {"Back", cmd::kLastEditPoint},
    {"Mark", cmd::kBlockMark},
    {"MarkBack", cmd::kMarkBack},
    {"MarkWord", cmd::kBlockWordRight},
    {"MarkLeft", cmd::kBlockLeft},
    {"MarkDown", cmd::kBlockDown},
    {"MarkEnd", cmd::kBlockEnd},
    {"Undo", cmd::kUndo},
    {"Return", cmd::kReturn},
    {"Bksp", cmd::kBackspace},
    {"Del", cmd::kDelete},
    {"DelWord", cmd::kDeleteWord},
    {"DelLine", cmd::kDeleteLine},
    {"DelEndLine", cmd::kDeleteToLineEnd},
    {"DelEndPgh", cmd::kDeleteToParagraphEnd},
    {"Join", cmd::kJoinParagraph},
    {"Abort", cmd::kAbort},
    {"Period", cmd::kPeriodAtEnd},
    {"Question", cmd::kQuestionMarkAtEnd},
    {"Dash", cmd::kDashAtEnd},
    {"Lockspace", cmd::kLockspace},
    {"Tab", cmd::kInsertTab},
    {"Literal", cmd::kLiteral},
    {"Case", cmd::kToggleCase},
    {"Upper", cmd::kUpperCase},
    {"Lower", cmd::kLowerCase},
    {"Flip", cmd::kWordFlip},
    {"'s", cmd::kFlipApostrophe},
    {"Quote", cmd::kQuote},
    {"Unquote", cmd::kUnquote},
    {"Script", cmd::kFormatScript},
    {"FindNext", cmd::kFindNext},
    {"FindPrevious", cmd::kFindPrevious},
    {"Open", cmd::kNextNonResolved},
    {"OpenBack", cmd::kPreviousNonResolved},
    {"TypeText", cmd::kTypeText},
    {"Letterkeys", cmd::kLetterkeys},
    {"Q", cmd::kQuestionStyle},
    {"A", cmd::kAnswerStyle},
    {"Fixed", cmd::kFixedStyle},
    {"NewPgh", cmd::kContinuationStyle},
    {"Single", cmd::kSingleSpace},
};

std::string WithLayoutChars(std::string_view markup) {
  std::string text(markup);
  for (char& c : text) {
    if (c == '~') c = static_cast<char>(kLockSpace);
    if (c == '%') c = static_cast<char>(kTab);
  }
  return text;
}

}  // namespace

void PressKeys(EditSession& edit, std::string_view keys, const OwnKeys& own) {
  while (!keys.empty()) {
    const auto end = keys.front() == '<' ? keys.find('>') : std::string_view::npos;
    if (end == std::string_view::npos) {
      TypeChar(edit, ByteToWide(static_cast<unsigned char>(keys.front())));
      keys.remove_prefix(1);
    } else {
      const std::string_view name = keys.substr(1, end - 1);
      EXPECT_TRUE((own && own(name)) || RunEditCommand(edit, kKeys.at(name)));
      keys.remove_prefix(end + 1);
    }
  }
}

Keyboard::Keyboard(std::string_view markup)
    : transcript(FromMarkup(WithLayoutChars(markup))), edit(*transcript.document, *this) {
  edit.cursor = *transcript.at;
}

Keyboard& Keyboard::Press(std::string_view keys) {
  PressKeys(edit, keys);
  return *this;
}

CDocHandle Keyboard::Find(std::string_view text, bool behind) const {
  const std::u16string wanted = StdStringToWString(WithLayoutChars(text));
  for (CDocHandle at(document());;) {
    if (at.GetParagraph().GetPlainText(at.GetCharIndex()).starts_with(wanted)) {
      if (behind) at.MoveChars(static_cast<int>(wanted.size()));
      return at;
    }
    if (!at.MoveChars(1)) {
      ADD_FAILURE() << "no " << text;
      return at;
    }
  }
}

Keyboard& Keyboard::Mark(std::string_view from, std::string_view to) {
  edit.block.Set(Find(from, false), Find(to.empty() ? from : to, true));
  edit.cursor = edit.block.end();
  return *this;
}

Keyboard& Keyboard::Formats(std::initializer_list<int> formats) {
  CDocHandle at(document());
  for (const int format : formats) {
    ApplyFormat(at, format);
    at.StepParagraph(true);
  }
  return *this;
}

std::string Keyboard::Shown() {
  std::string shown;
  const CDocHandle caret = GetCaretPlace(edit);
  for (const CParagraph* paragraph = &document().GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (paragraph->Previous()) shown += '\n';
    std::u16string text = paragraph->GetPlainText();
    if (caret.paragraph() == paragraph) {
      const int index = caret.GetCharIndex();
      const std::size_t before = index < 0 ? 0 : paragraph->GetPlainText(0, index).size();
      text.insert(before, 1, index < 0 ? u'^' : u'|');
    }
    shown += WStringToStdString(text);
  }
  for (char& c : shown) {
    if (c == static_cast<char>(kLockSpace)) c = '~';
    if (c == static_cast<char>(kTab)) c = '%';
  }
  return shown;
}

std::optional<std::u16string> Keyboard::FindMacroText(std::u16string_view name) {
  if (name == u"pltf") return u"the{~}plaintiff";
  return {};
}

Desk::Desk() {
  user.settings.edit.insert_mode = true;
  SetSpellChecker([](std::string_view word) {
    static const std::set<std::string_view> kWords = {"every", "one", "the", "cat", "next", "day"};
    return kWords.contains(word);
  });
}
Desk::~Desk() { SetSpellChecker({}); }

}  // namespace quorvex
