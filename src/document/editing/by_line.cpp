#include "document/editing/by_line.h"

#include <optional>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "settings/user_set.h"

namespace quorvex {

namespace {

constexpr int kLinesKeptTogether = 2;

/// The user's settings for one of the two kinds of by-line.
struct ByLineRule {
  std::u16string pattern;
  int format;
  bool join_next;
  bool keep_on_page;
};

/// Whether the paragraph has no text, or just one character that the program put there.
bool IsEmpty(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  const int first = text.SkipCodes(0);
  return first == text.size() || (text.NextText(first) == text.size() &&
                                  paragraph.GetRunAttributesAt(first).type == kAutoText);
}

/// Replaces the question's label in a template by that of an answer, for a by-line beside an
/// answer.
void UseAnswerLabel(const CEngDoc& document, std::u16string& pattern) {
  const std::u16string question =
      document.GetPghLabel(document.GetPghFormat(kQuestionFormat).label);
  const std::u16string answer = document.GetPghLabel(document.GetPghFormat(kAnswerFormat).label);
  if (!question.empty()) ReplaceAllW(pattern, question, answer);
}

std::optional<ByLineRule> ChooseRule(const CEngDoc& document, int first_format, int second_format) {
  const DocumentSettings& user = document.user().settings.document;
  const auto is_question = [&](int format) {
    return format == kQuestionFormat || (format == kAnswerFormat && user.answer_by);
  };
  ByLineRule rule;
  int question;
  if (is_question(first_format) && second_format == kSpeakerFormat) {
    rule = {StdStringToWString(user.qs_by_template), user.qs_by_pgh, user.qs_by_use_q,
            user.qs_same_page};
    question = first_format;
  } else if (first_format == kSpeakerFormat && is_question(second_format)) {
    rule = {StdStringToWString(user.sq_by_template), user.sq_by_pgh, user.sq_by_use_q,
            user.sq_same_page};
    question = second_format;
  } else {
    return {};
  }
  if (rule.pattern.empty()) return {};
  if (question == kAnswerFormat) UseAnswerLabel(document, rule.pattern);
  return rule;
}

/// Extends capitals to the end of a name: "Mr. McDONALD jr" becomes "Mr. McDONALD JR".
void ExtendCapitals(std::u16string& name) {
  int last_pair = static_cast<int>(name.size()) - 2;
  while (last_pair >= 0 &&
         !(IsUpperLetter(name[last_pair]) && IsUpperLetter(name[last_pair + 1]))) {
    --last_pair;
  }
  if (last_pair <= 0) return;
  for (std::size_t i = last_pair; i < name.size(); ++i) {
    if (i + 1 == name.size() || !IsUpperLetter(name[i + 1])) name[i] = ToUpperChar(name[i]);
  }
}

std::u16string Expand(std::u16string_view pattern, std::u16string name) {
  std::u16string result;
  for (std::size_t i = 0; i < pattern.size(); ++i) {
    if (pattern[i] != u'{') {
      result += pattern[i];
      continue;
    }
    if (++i == pattern.size()) break;
    if (pattern[i] == u'M') {
      result += name = CapitalizeWordStarts(name);
    } else if (pattern[i] == u'C') {
      ExtendCapitals(name);
      result += name;
    } else {
      result += pattern[i];
    }
  }
  return result;
}

/// An empty paragraph and the one behind it become a by-line. False when the speaker has no name.
bool MakeByLine(CEngDoc& document, CParagraph& empty, const ByLineRule& rule) {
  const CParagraph& speaker = empty.GetFormat() == kSpeakerFormat ? empty : *empty.Next();
  const std::u16string name = GetLabelName(document, speaker);
  if (name.empty()) return false;
  const std::u16string text =
      Expand(rule.pattern, std::u16string(NameForByLine(rule.pattern, name)));
  CDocHandle by_line(document, empty);
  RemoveAutoTextAtStart(by_line);
  if (rule.join_next) {
    by_line.StepParagraph(true);
    JoinWithPreviousParagraph(by_line);
  } else if (rule.keep_on_page) {
    InsertPrintCommand(by_line, kConditionalPageBreak, kLinesKeptTogether);
  }
  ApplyFormat(by_line, rule.format);
  SetSpeakerLabel(by_line, text);
  SendPendingChanges(by_line);
  return true;
}

}  // namespace

void InsertByLine(CDocHandle& at) {
  CEngDoc& document = at.GetDocument();
  CParagraph& here = at.GetParagraph();
  for (CParagraph* const paragraph : {&here, here.Previous(), here.Next()}) {
    if (!paragraph || !paragraph->Next() || !IsEmpty(*paragraph)) continue;
    const int next_format = paragraph->Next()->GetFormat();
    const auto rule = ChooseRule(document, paragraph->GetFormat(), next_format);
    if (rule && MakeByLine(document, *paragraph, *rule)) {
      at.MoveToParagraphStart();
      at.SkipToTextChar();
      return;
    }
  }
}

}  // namespace quorvex
