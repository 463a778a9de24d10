#include "document/xml/transcript_xml_paragraph.h"

#include <algorithm>
#include <utility>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/header_limits.h"
#include "document/model/text_codes.h"
#include "document/xml/transcript_xml_fields.h"

namespace quorvex::xml {
namespace {

/// The greatest value that a code in the text can have.
constexpr int kMaxCodeValue = (1 << 27) - 1;

std::u16string Code(char16_t code, int value) {
  return EncodeCode(code, std::clamp(value, 0, kMaxCodeValue));
}

StrokeTime TimeOfDay(int milliseconds) {
  return MsToTimeBytes(std::max(CorrectTime(milliseconds), 0));
}

}  // namespace

// Goes through the attributes once instead of looking each name up, since there are thousands of
// paragraphs and strokes.

void ParagraphReader::Begin(StoredParagraph& paragraph, const xercesc::Attributes& attributes) {
  paragraph_ = &paragraph.content;
  part_ = Part::kOther;
  ParagraphAttributes& to = paragraph.content.attributes;
  int spacing = 0;
  int print_command = 0;
  int time = 0;
  int deleted = 0;
  const std::pair<std::u16string_view, int*> numbers[] = {
      {u"id", &paragraph.content.id},
      {u"del", &deleted},
      {u"nextid", &paragraph.next_id},
      {u"previd", &paragraph.previous_id},
      {u"format", &to.format},
      {u"spacing", &spacing},
      {u"elapsed", &to.time.elapsed},
      {u"time", &time},
      {u"pcommand", &print_command},
      {u"label", &to.label},
      {u"strokes", &to.strokes},
      {u"font", &to.font},
      {u"labelfont", &to.label_font},
      {u"keeptext", &paragraph.kept_text},
      {u"keepsteno", &paragraph.kept_units},
      {u"aircorrected", &paragraph.air.corrected},
      {u"airpage", &paragraph.air.page},
      {u"airline", &paragraph.air.line},
  };
  for (XMLSize_t i = 0; i < attributes.getLength(); ++i) {
    const std::u16string_view name = attributes.getQName(i);
    for (const auto& [number_name, number] : numbers) {
      if (name == number_name) *number = WStringToInt(attributes.getValue(i));
    }
    if (name == u"air") paragraph.air.marks = attributes.getValue(i);
    if (name == u"letters") paragraph.letters = attributes.getValue(i);
  }
  paragraph.deleted = deleted != 0;
  to.spacing = static_cast<std::uint16_t>(spacing);
  to.print_command = static_cast<std::uint16_t>(print_command);
  to.time = {TimeOfDay(time), CorrectTime(to.time.elapsed)};
}

void ParagraphReader::BeginPart(std::u16string_view name) {
  part_ = name == u"text" ? Part::kText : name == u"steno" ? Part::kSteno : Part::kOther;
  last_type_ = -1;
}

void ParagraphReader::ReadText(std::u16string_view text) {
  if (part_ != Part::kText) return;
  // A paragraph's text has no line ends.
  for (const char16_t c : text) paragraph_->text += c < u' ' ? u' ' : c;
}

void ParagraphReader::ReadPiece(std::u16string_view name, const xercesc::Attributes& attributes) {
  if (part_ == Part::kText) {
    ReadCode(name, attributes);
  } else if (part_ == Part::kSteno && name == u"s") {
    ReadUnit(attributes);
  }
}

void ParagraphReader::ReadCode(std::u16string_view name, const xercesc::Attributes& attributes) {
  std::u16string& text = paragraph_->text;
  for (int type = 0; type < static_cast<int>(std::size(kRunTypes)); ++type) {
    if (name != kRunTypes[type]) continue;
    if (type != last_type_) text += EncodeCode(kTypeCode, type);
    last_type_ = type;
    return;
  }
  for (std::size_t i = 0; i < std::size(kLayoutCharacters); ++i) {
    if (name != kLayoutCharacters[i]) continue;
    text += static_cast<char16_t>(kLockSpace + i);
    return;
  }
  if (name == u"font") {
    const XMLCh* const number = attributes.getValue(u"n");
    text += Code(kFontCode, number != nullptr ? WStringToInt(number) : 0);
  } else if (name.starts_with(u's')) {
    text += Code(kStrokesCode, WStringToInt(name.substr(1)));
  }
}

void ParagraphReader::ReadUnit(const xercesc::Attributes& attributes) {
  ParagraphUnit& unit = paragraph_->units.emplace_back();
  std::string keys;
  for (XMLSize_t i = 0; i < attributes.getLength(); ++i) {
    const std::u16string_view name = attributes.getQName(i);
    const std::u16string_view value = attributes.getValue(i);
    if (name == u"k") {
      keys = WStringToStdString(value);
    } else if (name == u"s") {
      unit.mark = static_cast<std::uint8_t>(WStringToInt(value));
    } else if (name == u"l") {
      unit.layout = static_cast<LayoutId>(WStringToInt(value));
    } else if (name == u"t") {
      unit.time = TimeOfDay(WStringToInt(value));
    } else if (name == u"w") {
      unit.milliseconds = WStringToInt(value);
    }
  }
  unit.keys = KeysAt(EncodeStenoText(unit.layout, keys), 0);
}

}  // namespace quorvex::xml
