#include "layout/scripted_transcript.h"

#include <map>
#include <random>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/pages/header_text.h"
#include "document/xml/transcript_xml_fields.h"

namespace quorvex {
namespace {

std::u16string ReadText(std::string_view text) {
  static const std::map<std::string_view, int> kTypes = {
      {"txt", kPlainText}, {"un", kUntranslated}, {"field", kFieldText}, {"redact", kRedactedText}};
  std::u16string result = EncodeCode(kTypeCode, kPlainText);
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\t') {
      result += kTab;
    } else if (text[i] == '[') {
      const std::size_t end = text.find(']', i);
      const std::string_view field = text.substr(i + 1, end - i - 1);
      const auto type = kTypes.find(field);
      result += type != kTypes.end() ? EncodeCode(kTypeCode, type->second)
                                     : EncodeCode(kFontCode, StringToInt(field.substr(4)));
      i = end;
    } else {
      result += ByteToWide(static_cast<unsigned char>(text[i]));
    }
  }
  return result;
}

template <typename Record, std::size_t kCount>
bool SetField(const xml::Field<Record> (&fields)[kCount], Record& record, std::string_view name,
              std::string_view value) {
  for (const auto& field : fields) {
    if (field.name != StdStringToWString(name)) continue;
    std::visit(
        [&](auto member) {
          using Value = std::decay_t<decltype(record.*member)>;
          if constexpr (std::is_same_v<Value, std::string>) {
            record.*member = value;
          } else {
            record.*member = static_cast<Value>(StringToInt(value));
          }
        },
        field.member);
    return true;
  }
  return false;
}

/// Reads one setting: "name = value", "format 3 name = value", "font ..." or "label 1 ...".
bool ReadSetting(TranscriptHeader& header, std::string_view line) {
  if (line.starts_with("font ")) {
    header.fonts.push_back(FontFromText(line.substr(5)));
    return true;
  }
  if (line.starts_with("label ")) {
    header.labels[static_cast<std::size_t>(StringToInt(line.substr(6)))] =
        StdStringToWString(line.substr(8));
    return true;
  }
  const std::size_t equals = line.find(" = ");
  if (equals == line.npos) return false;
  std::string_view name = line.substr(0, equals);
  const std::string_view value = line.substr(equals + 3);
  if (!name.starts_with("format ")) {
    return SetField(xml::kLayoutFields, header.layout, name, value) ||
           SetField(xml::kLayoutTexts, header.layout, name, value);
  }
  const int number = StringToInt(name.substr(7));
  name = name.substr(name.rfind(' ') + 1);
  PghFormatData& format = header.formats[static_cast<std::size_t>(number)];
  if (!name.starts_with("tab")) return SetField(xml::kFormatFields, format, name, value);
  format.tab_stops[static_cast<std::size_t>(StringToInt(name.substr(3)))] = StringToInt(value);
  return true;
}

int FormatOf(std::string_view tag) {
  static const std::map<std::string_view, int> kFormats = {
      {"Q", kQuestionFormat},        {"A", kAnswerFormat},        {"S", kSpeakerFormat},
      {"T", kFixedFormat},           {"C", kCenteredFormat},      {"R", kRightFlushFormat},
      {"P", kParentheticalFormat},   {"H", kHeaderFormat},        {"F", kFooterFormat},
      {"Q+", kQuestionContinuation}, {"A+", kAnswerContinuation},
  };
  return kFormats.at(tag);
}

}  // namespace

std::unique_ptr<CEngDoc> MakeTranscript(std::string_view script) {
  auto document = std::make_unique<CEngDoc>();
  // Scripts say how their pages look, whatever is chosen for new users.
  document->EditHeader().layout.box_lines = {};
  document->EditHeader().labels[1] = u"Q";
  document->EditHeader().labels[2] = u"A";
  std::vector<ParagraphContent> paragraphs;
  int strokes = 0;
  for (std::string_view line : SplitString(script, '\n')) {
    if (line.empty() || ReadSetting(document->EditHeader(), line)) continue;
    ParagraphContent& paragraph = paragraphs.emplace_back();
    paragraph.id = static_cast<int>(paragraphs.size());
    ParagraphAttributes& attributes = paragraph.attributes;
    const std::size_t tag_end = std::min(line.find(' '), line.size());
    const std::string_view tag = line.substr(0, tag_end);
    line.remove_prefix(std::min(tag_end + 1, line.size()));
    const std::size_t bar = line.find('|');
    if (!tag.empty() && IsDigitChar(tag[0])) {
      attributes.print_command = 1;
      attributes.format = StringToInt(tag);
      attributes.label = StringToInt(line);
      attributes.spacing = 1;
      if (bar != line.npos) paragraph.text = ReadText(line.substr(bar + 1));
      continue;
    }
    attributes.format = FormatOf(tag);
    const PghFormatData& format = document->GetPghFormat(attributes.format);
    attributes.spacing = format.spacing;
    attributes.label = format.label;
    if (tag == "S") {
      attributes.label = FindOrAddLabel(*document, StdStringToWString(line.substr(0, bar)));
      line.remove_prefix(bar + 1);
    }
    while (line.starts_with(' ')) line.remove_prefix(1);
    paragraph.text = ReadText(line);
    // Each paragraph was written in one stroke, three seconds after the one before.
    ParagraphUnit& unit = paragraph.units.emplace_back();
    unit.time = MsToTimeBytes(32'400'000 + strokes * 3000);
    unit.milliseconds = 60'000 + strokes * 3000;
    attributes.strokes = 1;
    ++strokes;
  }
  document->SetParagraphs(std::move(paragraphs));
  return document;
}

std::unique_ptr<CEngDoc> MakeLongTranscript(int paragraphs) {
  constexpr const char* kWords[] = {"you",  "saw",    "the",     "car",     "before", "it",
                                    "came", "to",     "a",       "stop",    "street", "Smith",
                                    "that", "didn't", "January", "accident"};
  std::mt19937 random(4711);
  std::string script = "H SUPERIOR COURT - {C - PAGE {P\n";
  for (int i = 0; i < paragraphs; ++i) {
    script += i % 40 == 39 ? "S THE COURT|" : i % 2 == 0 ? "Q " : "A ";
    const int words = 3 + static_cast<int>(random() % 60);
    for (int word = 0; word < words; ++word) {
      script += kWords[random() % std::size(kWords)];
      script += word + 1 == words ? (i % 2 == 0 ? "?\n" : ".\n") : " ";
    }
  }
  return MakeTranscript(script);
}

}  // namespace quorvex
