#include "editor/fields/blanks.h"

#include <ranges>
#include <vector>

#include "core/text/surrogates.h"
#include "editor/typing/replacing.h"

namespace quorvex {
namespace {

std::vector<Blank> ListBlanks(CEngDoc& document, CParagraph& paragraph) {
  std::vector<Blank> blanks;
  const std::u16string& units = paragraph.GetText();
  int type = kPlainText;
  bool goes_on = false;
  for (int i = 0; i < std::ssize(units); ++i) {
    if (IsCodeStart(units[i])) {
      const TextCode code = ReadCode(units, i);
      if (code.code == kTypeCode) type = code.value;
    }
    if (!IsText(units[i])) continue;
    if (type == kFieldText) {
      const CDocHandle here(document, paragraph, i);
      if (!goes_on || units[i] == u'{') blanks.push_back({here, here, {}});
      blanks.back().text += units[i];
      blanks.back().end.SetCharIndex(i + 1);
    }
    goes_on = type == kFieldText;
  }
  return blanks;
}

}  // namespace

std::optional<Blank> FindBlankAt(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  int index = text.SkipCodes(at.index());
  if (index >= text.size()) index = text.PreviousText(index);
  for (const Blank& blank : ListBlanks(at.GetDocument(), at.GetParagraph())) {
    if (blank.start.index() <= index && index < blank.end.index()) return blank;
  }
  return {};
}

std::optional<Blank> FindNextBlank(const CDocHandle& from) {
  for (CParagraph* paragraph = &from.GetParagraph(); paragraph; paragraph = paragraph->Next()) {
    for (const Blank& blank : ListBlanks(from.GetDocument(), *paragraph)) {
      if (blank.start.IsAtOrAfter(from)) return blank;
    }
  }
  return {};
}

std::optional<Blank> FindPreviousBlank(const CDocHandle& from) {
  for (CParagraph* paragraph = &from.GetParagraph(); paragraph; paragraph = paragraph->Previous()) {
    const std::vector<Blank> blanks = ListBlanks(from.GetDocument(), *paragraph);
    for (const Blank& blank : std::views::reverse(blanks)) {
      if (blank.start.IsBefore(from)) return blank;
    }
  }
  return {};
}

void PutBlank(EditSession& edit, const std::optional<Blank>& old, const BlankDefinition& definition,
              bool marks) {
  edit.Change([&] {
    const bool replaces = old && StandsAt(old->start, old->text);
    if (replaces) edit.PlaceCursor(old->start);
    const CDocHandle start = ReplaceChars(edit.cursor, replaces ? CountCharacters(old->text) : 0,
                                          definition.ToText(), kFieldText);
    if (marks) edit.Select(start, edit.cursor);
  });
}

}  // namespace quorvex
