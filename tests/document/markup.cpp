#include "document/markup.h"

#include <array>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

constexpr std::array<std::string_view, 10> kTypes = {"txt",  "un",   "con",  "user",  "ai",
                                                     "type", "edit", "auto", "field", "redact"};

std::u16string ReadField(std::string_view field) {
  for (std::size_t type = 0; type < kTypes.size(); ++type) {
    if (field == kTypes[type]) return EncodeCode(kTypeCode, static_cast<int>(type));
  }
  return EncodeCode(kFontCode, StringToInt(field.substr(std::string_view("font").size())));
}

std::string WriteCode(const TextCode& code) {
  if (code.code == kStrokesCode) return "<" + IntToString(std::max(code.value, 1)) + ">";
  if (code.code == kFontCode) return "[font" + IntToString(code.value) + "]";
  return "[" + std::string(kTypes.at(code.value)) + "]";
}

}  // namespace

MarkedTranscript FromMarkup(std::string_view markup) {
  std::vector<ParagraphContent> paragraphs;
  int strokes = 0;
  std::size_t marked_paragraph = 0;
  int marked_index = 0;
  for (const std::string& line : SplitString(markup, '\n')) {
    ParagraphContent& paragraph = paragraphs.emplace_back();
    const auto add_strokes = [&](int count) {
      while (count-- > 0) {
        ParagraphUnit& unit = paragraph.units.emplace_back();
        unit.milliseconds = ++strokes;
        unit.keys.Set(2 + strokes % 40);
      }
    };
    for (std::size_t i = 0; i < line.size(); ++i) {
      const char c = line[i];
      if (c == '|' || c == '^') {
        marked_paragraph = paragraphs.size() - 1;
        marked_index = c == '^' ? -1 : static_cast<int>(paragraph.text.size());
      } else if (c == '[' || c == '<' || (c == '(' && paragraph.text.empty())) {
        const std::size_t end = line.find_first_of("]>)", i);
        const std::string field = line.substr(i + 1, end - i - 1);
        i = end;
        if (c == '[') {
          paragraph.text += ReadField(field);
          continue;
        }
        const int count = StringToInt(field);
        add_strokes(count);
        if (c == '<') {
          paragraph.text += EncodeCode(kStrokesCode, count > 1 ? count : 0);
        } else {
          paragraph.attributes.strokes = count;
        }
      } else {
        paragraph.text += ByteToWide(static_cast<unsigned char>(c));
      }
    }
  }
  MarkedTranscript result{std::make_unique<CEngDoc>(), nullptr};
  result.document->SetParagraphs(std::move(paragraphs));
  result.at = std::make_unique<CDocHandle>(*result.document);
  while (marked_paragraph-- > 0) result.at->StepParagraph(true);
  result.at->SetCharIndex(marked_index);
  return result;
}

std::string ToMarkup(const CEngDoc& document, const CDocHandle* at) {
  std::string result;
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (paragraph->Previous()) result += '\n';
    const int marked = at && at->paragraph() == paragraph ? at->GetCharIndex() : -2;
    if (marked == -1) result += '^';
    if (paragraph->GetStrokes() > 0) result += "(" + IntToString(paragraph->GetStrokes()) + ")";
    const std::u16string& text = paragraph->GetText();
    for (int i = 0; i <= paragraph->GetTextLength();) {
      if (i == marked) result += '|';
      if (i == paragraph->GetTextLength()) break;
      if (IsText(text[i])) {
        result += WStringToStdString(text.substr(i++, 1));
      } else {
        const TextCode code = ReadCode(text, i);
        result += WriteCode(code);
        i += code.length;
      }
    }
  }
  return result;
}

std::string StrokesOf(const CEngDoc& document) {
  std::string result;
  for (const CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    if (paragraph->Previous()) result += '|';
    for (int i = 0; i < paragraph->GetUnitCount(); ++i) {
      if (i > 0) result += ' ';
      result += IntToString(paragraph->GetUnit(i).milliseconds);
    }
  }
  return result;
}

std::vector<std::string> ListSaid(const CDocHandle& from, const CDocHandle& to) {
  std::vector<std::string> said;
  const CParagraph* const behind = to.GetParagraph().Next();
  for (const CParagraph* at = &from.GetParagraph(); at && at != behind; at = at->Next()) {
    if (!CountsOnPage(from.GetDocument(), *at)) continue;
    const CParagraph* const speech = FindSpeech(from.GetDocument(), *at);
    const CParagraph& named = speech ? *speech : *at;
    const std::string speaker = std::to_string(named.GetFormat()) +
                                WStringToStdString(GetLabelText(from.GetDocument(), named));
    const int end = at == to.paragraph() ? to.index() : CParagraph::kEverything;
    for (const char16_t unit : at->GetPlainText(at == from.paragraph() ? from.index() : 0, end)) {
      if (unit == u' ') continue;
      said.push_back(speaker + WStringToStdString(ToLowerW(std::u16string(1, unit))));
    }
  }
  return said;
}

std::vector<std::string> ListSaid(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return ListSaid(CDocHandle(document), end);
}

}  // namespace quorvex
