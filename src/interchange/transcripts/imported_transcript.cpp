#include "interchange/transcripts/imported_transcript.h"

#include <algorithm>

#include "audio/transcript/timecodes.h"
#include "document/editing/change_scope.h"

namespace quorvex {
namespace {

ParagraphContent PrintCommand(int command, int argument) {
  ParagraphContent content;
  content.attributes.format = command;
  content.attributes.label = argument;
  content.attributes.spacing = 2;
  content.attributes.print_command = 1;
  return content;
}

}  // namespace

bool ImportedTranscript::HasContent() const {
  return std::ranges::any_of(paragraphs_, [](const ParagraphContent& paragraph) {
    return !paragraph.units.empty() ||
           std::ranges::any_of(paragraph.text, [](char16_t c) { return c > u' '; });
  });
}

ParagraphContent& ImportedTranscript::Last() {
  if (paragraphs_.empty()) BeginParagraph(kFixedFormat);
  return paragraphs_.back();
}

void ImportedTranscript::BeginParagraph(int format) {
  const ParagraphTime time = paragraphs_.empty() ? ParagraphTime() : attributes().time;
  paragraphs_.emplace_back().attributes.time = time;
  type_ = kPlainText;
  has_text_ = false;
  SetFormat(format);
}

void ImportedTranscript::AddPrintCommand(int command, int argument, std::u16string_view text) {
  BeginParagraph(kFixedFormat);
  paragraphs_.back() = PrintCommand(command, argument);
  AddText(text);
}

void ImportedTranscript::PutPrintCommandInFront(int command, int argument) {
  Last();
  paragraphs_.insert(paragraphs_.end() - 1, PrintCommand(command, argument));
}

void ImportedTranscript::DropLastIfEmpty() {
  if (paragraphs_.empty() || has_text_ || !Last().units.empty() || attributes().label != 0) return;
  paragraphs_.pop_back();
  has_text_ = !paragraphs_.empty() && !Last().text.empty();
}

void ImportedTranscript::DropEmptyStart() {
  if (paragraphs_.size() < 2) return;
  const ParagraphContent& first = paragraphs_.front();
  if (first.text.empty() && first.units.empty() && first.attributes.format == kFixedFormat) {
    paragraphs_.erase(paragraphs_.begin());
  }
}

ParagraphAttributes* ImportedTranscript::previous_attributes() {
  return paragraphs_.size() < 2 ? nullptr : &paragraphs_[paragraphs_.size() - 2].attributes;
}

const PghFormatData& ImportedTranscript::format() {
  static const PghFormatData kNone;
  const auto number = static_cast<std::size_t>(attributes().format);
  return number < header_.formats.size() ? header_.formats[number] : kNone;
}

void ImportedTranscript::SetFormat(int number) {
  attributes().format = number >= 0 && number < std::ssize(header_.formats) ? number : 0;
  attributes().spacing = format().spacing;
  attributes().label = format().label;
}

void ImportedTranscript::SetLabel(std::u16string_view label) {
  auto& labels = header_.labels;
  attributes().label = static_cast<int>(std::ranges::find(labels, label) - labels.begin());
  if (attributes().label == std::ssize(labels)) labels.emplace_back(label);
}

void ImportedTranscript::SetFont(const FontEntry& font) {
  Last().text += EncodeCode(kFontCode, AddFontToTable(header_.fonts, font));
}

void ImportedTranscript::AddText(std::u16string_view text, int type) {
  for (const char16_t c : text) {
    if (!IsText(c)) continue;  // it would be taken for a code
    std::u16string& coded = Last().text;
    if (std::exchange(type_, type) != type) coded += EncodeCode(kTypeCode, type);
    coded += c;
    has_text_ = true;
  }
}

void ImportedTranscript::AddStrokes(const std::vector<ParagraphUnit>& strokes,
                                    bool began_paragraph) {
  if (strokes.empty()) return;
  ParagraphContent& paragraph = Last();
  const auto count = static_cast<int>(strokes.size());
  if (!began_paragraph && !has_text_ && paragraph.units.empty()) {
    // A paragraph begins when its first word does.
    paragraph.attributes.time = {strokes.front().time, strokes.front().milliseconds};
  }
  if (began_paragraph && paragraph.text.empty()) {
    paragraph.attributes.strokes += count;
  } else {
    paragraph.text += EncodeCode(kStrokesCode, count);
  }
  paragraph.units.insert(paragraph.units.end(), strokes.begin(), strokes.end());
}

void ImportedTranscript::InsertAt(CDocHandle& at, InsertOptions options) const {
  CEngDoc& document = at.GetDocument();
  CEngDoc source(document.user());
  source.EditHeader() = header_;
  std::vector<ParagraphContent> numbered = paragraphs_;
  for (int id = 0; ParagraphContent & paragraph : numbered) paragraph.id = ++id;
  source.SetParagraphs(std::move(numbered));
  // Nobody is saying this now. Whoever reads along gets it if the reporter sends it.
  const bool is_on_air = document.GetAirMark() != AirMark::kUnknown;
  if (is_on_air) source.SetUserData(kOffAirData, u"1");

  const ChangeBatch batch(document);
  options.whole_paragraphs = options.own_times = true;
  // Others may get the recording of what is imported.
  options.has_other_sound = CountRecordedMs(document) > 0;
  InsertParagraphs(at, source, options);
  if (pages) document.SetInfoInt(DocInfoKey::kPages, *pages);
  if (!tab_stops.empty() && !document.header().formats.empty()) {
    auto& stops = document.EditHeader().formats[kFixedFormat].tab_stops;
    stops = {};
    std::copy_n(tab_stops.begin(), std::min(tab_stops.size(), stops.size()), stops.begin());
  }
}

}  // namespace quorvex
