#include "document/search/search.h"

#include <set>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/model/names_in_labels.h"
#include "document/model/translation_moves.h"

namespace quorvex {
namespace {

constexpr int kFirstPrintCommand = 1000;

std::u16string LabelOf(const CDocHandle& at) {
  return at.GetDocument().GetPghLabel(at.GetParagraphLabel());
}

bool FindHere(CDocHandle& at, CFindObj& search) {
  const int hit = FindInParagraph(at.GetParagraph(), search, at.GetCharIndex());
  if (hit == kNotFound) {
    if (search.failed || !LabelMatches(at, search)) return false;
    at.SetBeforeParagraphStart();
  } else if (!search.strokes.empty()) {
    MoveToStroke(at, hit);
  } else {
    at.SetCharIndex(hit);
  }
  return true;
}

/// Moves to the paragraph that is searched next. False at the document's end or start.
bool GoOn(CDocHandle& at, const CFindObj& search) {
  if (search.backward) {
    CParagraph* const previous = at.GetParagraph().Previous();
    if (previous == nullptr) return false;
    at.MoveTo(*previous, previous->GetTextLength());
    return true;
  }
  CParagraph* const next = at.GetParagraph().Next();
  if (next == nullptr) return false;
  at.MoveTo(*next, search.strokes.empty() ? 0 : -1);
  return true;
}

}  // namespace

bool LabelMatches(const CDocHandle& at, const CFindObj& search) {
  if (search.format == CFindObj::kAnyFormat || !search.strokes.empty()) return false;
  const std::u16string& text = search.find_text;
  const bool has_format = at.GetParagraphFormat() == search.format;
  if (search.backward) return has_format && LabelOf(at) == text;
  if (text.empty()) return has_format;

  const std::u16string label = LabelOf(at);
  if (ToUpperW(label).find(ToUpperW(text)) != std::u16string::npos) return true;
  const int group = IsDigitChar(text.front()) ? WStringToInt(text) : 0;
  return group != 0 && FindSpeakerGroupInText(at.GetDocument(), label) == group;
}

std::vector<std::string> FindPassedLabels(const CEngDoc& document, CFindObj search) {
  std::vector<std::string> found;
  if (search.format != CFindObj::kAnyFormat || !search.strokes.empty()) return found;
  search.backward = search.case_sensitive = false;
  std::set<int> seen;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (at->IsPrintCommand() || !seen.insert(at->GetLabel()).second) continue;
    const std::u16string label = document.GetPghLabel(at->GetLabel());
    CodedText text;
    text.Replace(0, 0, label);
    if (FindInText(text, search, 0) != kNotFound) found.push_back(WStringToStdString(label));
  }
  return found;
}

bool Find(CDocHandle& at, CFindObj& search) {
  search.failed = false;
  if (search.print_command && search.format >= 0 && search.format < kFirstPrintCommand) {
    search.format += kFirstPrintCommand;
  }
  if (search.backward ? at.IsAtDocumentStart() : at.IsAtDocumentEnd()) return false;
  do {
    if (FindHere(at, search)) return true;
    if (search.failed) return false;
  } while (GoOn(at, search));
  if (search.backward) {
    at.MoveToDocumentStart();
  } else {
    at.MoveToDocumentEnd();
  }
  return false;
}

}  // namespace quorvex
