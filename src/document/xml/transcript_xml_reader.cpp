#include <memory>
#include <new>
#include <type_traits>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/util/OutOfMemoryException.hpp>
#include <xercesc/util/XMLUni.hpp>

#include "core/text/base64.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/xml/reading_limits.h"
#include "document/xml/transcript_xml.h"
#include "document/xml/transcript_xml_fields.h"
#include "document/xml/transcript_xml_paragraph.h"
#include "document/xml/xml_input.h"

namespace quorvex {
namespace {

using xercesc::Attributes;

/// Thrown to end the parsing when everything that was wanted has been read.
struct EnoughRead {};

/// Thrown for what can't be a transcript.
struct NotATranscript {};

std::u16string_view ValueOf(const Attributes& attributes, const char16_t* name) {
  const XMLCh* value = attributes.getValue(name);
  return value != nullptr ? std::u16string_view(value) : std::u16string_view();
}

bool ReadNumber(const Attributes& attributes, const char16_t* name, int& number) {
  const XMLCh* value = attributes.getValue(name);
  if (value == nullptr) return false;
  number = WStringToInt(value);
  return true;
}

int NumberOf(const Attributes& attributes, const char16_t* name) {
  int number = 0;
  ReadNumber(attributes, name, number);
  return number;
}

/// Reads attributes into the members of a record. A member whose attribute is missing keeps its
/// value.
template <typename Record, std::size_t kCount>
void ReadFields(const Attributes& attributes, Record& record,
                const xml::Field<Record> (&fields)[kCount]) {
  for (const auto& field : fields) {
    const XMLCh* value = attributes.getValue(field.name);
    if (value == nullptr) continue;
    std::visit(
        [&](auto member) {
          auto& target = record.*member;
          if constexpr (std::is_same_v<decltype(member), std::string Record::*>) {
            target = WStringToStdString(value);
            if (field.limit != 0 && target.size() > field.limit) target.resize(field.limit);
          } else {
            const int number = WStringToInt(value);
            const int mask = field.limit == 0 ? -1 : (1 << field.limit) - 1;
            target = static_cast<std::remove_reference_t<decltype(target)>>(number & mask);
          }
        },
        field.member);
  }
}

std::vector<bool> FlagsFromText(std::u16string_view text) {
  std::vector<bool> flags;
  flags.reserve(text.size() * 4);
  for (std::size_t i = 0; i + 1 < text.size(); i += 2) {
    const unsigned byte = HexPairToByte(WStringToStdString(text.substr(i, 2)));
    for (unsigned bit = 0x80; bit != 0; bit >>= 1) flags.push_back((byte & bit) != 0);
  }
  return flags;
}

/// The element of the root that is being read.
enum class Section {
  kOther,
  kLayoutText,
  kTextBox,
  kLabels,
  kFonts,
  kFormats,
  kTimePositions,
  kDictionaries,
  kSpeakers,
  kFormerSpeakers,
  kMarkers,
  kUserData,
  kBody,
  kEntries,
};

constexpr std::pair<std::u16string_view, Section> kSections[] = {
    {u"textbox", Section::kTextBox},
    {u"pghlabels", Section::kLabels},
    {u"fonts", Section::kFonts},
    {u"pghformats", Section::kFormats},
    {u"timepos", Section::kTimePositions},
    {u"dictionaries", Section::kDictionaries},
    {u"speakers", Section::kSpeakers},
    {u"formerspeakers", Section::kFormerSpeakers},
    {u"markers", Section::kMarkers},
    {u"userdata", Section::kUserData},
    {u"body", Section::kBody},
    {u"entries", Section::kEntries},
};

class Reader : public xercesc::DefaultHandler {
 public:
  Reader(TranscriptData& data, bool only_root) : data_(data), only_root_(only_root) {}

  bool found_root() const { return found_root_; }

  void startElement(const XMLCh*, const XMLCh*, const XMLCh* name,
                    const Attributes& attributes) override {
    if (++elements_ > xml::kMaxElements) throw NotATranscript();
    switch (++depth_) {
      case 1:
        ReadRoot(name, attributes);
        if (only_root_) throw EnoughRead();
        break;
      case 2:
        BeginSection(name);
        break;
      case 3:
        if (++items_ > xml::kMaxItems) throw NotATranscript();
        BeginItem(attributes);
        break;
      case 4:
        BeginPart(name, attributes);
        break;
      case 5:
        if (section_ == Section::kBody) paragraph_.ReadPiece(name, attributes);
        break;
      default:
        if (depth_ > xml::kMaxDepth) throw NotATranscript();
    }
  }

  void endElement(const XMLCh*, const XMLCh*, const XMLCh*) override {
    if (depth_ == 2 && section_ == Section::kLayoutText) EndLayoutText();
    if (depth_ == 3 && section_ == Section::kBody) claims_.Limit(data_.paragraphs.back().content);
    if (depth_ == 4) paragraph_.EndPart();
    --depth_;
  }

  void characters(const XMLCh* text, const XMLSize_t length) override {
    if ((characters_ += length) > xml::kMaxCharacters) throw NotATranscript();
    if (section_ == Section::kLayoutText && depth_ >= 2) {
      layout_text_.append(text, length);
    } else if (section_ == Section::kLabels && depth_ >= 3) {
      data_.header.labels.back().append(text, length);
    } else if (section_ == Section::kBody) {
      paragraph_.ReadText({text, length});
    }
  }

  void error(const xercesc::SAXParseException& problem) override { throw problem; }
  void fatalError(const xercesc::SAXParseException& problem) override { throw problem; }

 private:
  void ReadRoot(std::u16string_view name, const Attributes& attributes) {
    if (name != u"QuorvexDoc") throw NotATranscript();
    found_root_ = true;
    for (const auto& [attribute, key] : xml::kInfoFields) {
      const XMLCh* value = attributes.getValue(attribute);
      if (value != nullptr) data_.info[key] = value;
    }
    xml::CorrectCounts(data_);
    data_.logged_for = ValueOf(attributes, u"file");
    ReadNumber(attributes, u"editid", data_.edit_paragraph);
    ReadNumber(attributes, u"editpos", data_.edit_index);
    ReadFields(attributes, data_.header.layout, xml::kLayoutFields);
    const XMLCh* audio = attributes.getValue(u"wavcache");
    if (audio != nullptr) data_.audio_blocks = FlagsFromText(audio);
  }

  void BeginSection(std::u16string_view name) {
    section_ = Section::kOther;
    for (const auto& field : xml::kLayoutTexts) {
      if (name != field.name) continue;
      section_ = Section::kLayoutText;
      layout_field_ = &field;
      layout_text_.clear();
    }
    for (const auto& [section_name, section] : kSections) {
      if (name == section_name) section_ = section;
    }
    TranscriptHeader& header = data_.header;
    switch (section_) {
      case Section::kTextBox:
        header.layout.box_lines.fill({});
        box_lines_ = 0;
        break;
      case Section::kLabels:
        header.labels.clear();
        break;
      case Section::kFonts:
        header.fonts.clear();
        break;
      case Section::kFormats:
        header.formats.clear();
        break;
      case Section::kTimePositions:
        header.time_positions.clear();
        break;
      case Section::kDictionaries:
        header.dictionaries.clear();
        break;
      case Section::kSpeakers:
        header.speakers.clear();
        break;
      case Section::kFormerSpeakers:
        header.former_speakers.clear();
        break;
      case Section::kMarkers:
        data_.markers.clear();
        break;
      case Section::kUserData:
        header.user_data.clear();
        break;
      default:
        break;
    }
  }

  void EndLayoutText() {
    std::string text = WStringToStdString(layout_text_);
    // XML ends lines with LF, while the footer's text has CR LF.
    ReplaceAll(text, "\n", "\r\n");
    if (text.size() > layout_field_->limit) text.resize(layout_field_->limit);
    data_.header.layout.*std::get<std::string PageLayout::*>(layout_field_->member) =
        std::move(text);
  }

  void BeginItem(const Attributes& attributes) {
    TranscriptHeader& header = data_.header;
    switch (section_) {
      case Section::kTextBox:
        if (box_lines_ < header.layout.box_lines.size()) {
          ReadFields(attributes, header.layout.box_lines[box_lines_++], xml::kBoxLineFields);
        }
        break;
      case Section::kLabels:
        header.labels.emplace_back();
        break;
      case Section::kFonts:
        ReadFields(attributes, header.fonts.emplace_back(), xml::kFontFields);
        break;
      case Section::kFormats:
        header.formats.emplace_back().spacing = 0;
        ReadFields(attributes, header.formats.back(), xml::kFormatFields);
        tab_stops_ = 0;
        break;
      case Section::kTimePositions:
        ReadFields(attributes, header.time_positions.emplace_back(), xml::kTimePositionFields);
        break;
      case Section::kDictionaries:
        ReadFields(attributes, header.dictionaries.emplace_back(), xml::kDictionaryFields);
        break;
      case Section::kSpeakers:
        ReadFields(attributes, header.speakers.emplace_back(), xml::kSpeakerFields);
        break;
      case Section::kFormerSpeakers:
        ReadFields(attributes, header.former_speakers.emplace_back(), xml::kSpeakerFields);
        break;
      case Section::kMarkers:
        data_.markers.push_back({WStringToStdString(ValueOf(attributes, u"label")),
                                 NumberOf(attributes, u"id"), NumberOf(attributes, u"pos")});
        break;
      case Section::kUserData:
        header.user_data[std::u16string(ValueOf(attributes, u"key"))] =
            ValueOf(attributes, u"data");
        break;
      case Section::kBody:
        paragraph_.Begin(data_.paragraphs.emplace_back(), attributes);
        break;
      case Section::kEntries:
        ReadEntry(attributes);
        break;
      default:
        break;
    }
  }

  void ReadEntry(const Attributes& attributes) {
    SourceEntry& entry = data_.entries.emplace_back();
    entry.layout = static_cast<LayoutId>(NumberOf(attributes, u"l"));
    entry.key = EncodeStenoText(entry.layout, WStringToStdString(ValueOf(attributes, u"k")));
    std::u16string text(ValueOf(attributes, u"t"));
    for (char16_t& c : text) {
      if (c >= xml::kControlInEntry && c < xml::kControlInEntry + u' ') c -= xml::kControlInEntry;
    }
    entry.text = WStringToStdString(text);
    entry.is_guess = NumberOf(attributes, u"un") != 0;
    entry.is_spelled = NumberOf(attributes, u"sp") != 0;
    entry.since = NumberOf(attributes, u"since");
    entry.conflict_data = DecodeBase64(WStringToStdString(ValueOf(attributes, u"ai")));
  }

  void BeginPart(std::u16string_view name, const Attributes& attributes) {
    if (section_ == Section::kFormats) {
      auto& tab_stops = data_.header.formats.back().tab_stops;
      if (tab_stops_ < tab_stops.size()) {
        tab_stops[tab_stops_++] = NumberOf(attributes, u"col");
      }
    } else if (section_ == Section::kBody) {
      paragraph_.BeginPart(name);
    }
  }

  TranscriptData& data_;
  const bool only_root_;
  bool found_root_ = false;
  int depth_ = 0;
  std::size_t elements_ = 0;
  std::size_t items_ = 0;
  std::size_t characters_ = 0;
  xml::StrokeClaims claims_;
  Section section_ = Section::kOther;
  xml::ParagraphReader paragraph_;
  const xml::Field<PageLayout>* layout_field_ = nullptr;
  std::u16string layout_text_;
  std::size_t box_lines_ = 0;
  std::size_t tab_stops_ = 0;
};

/// Replaces characters that XML forbids by blanks: control characters, halves of surrogate pairs,
/// U+FFFE and U+FFFF. There are files with such characters, and one of them must not make a whole
/// transcript unreadable.
void BlankForbiddenBytes(std::string& xml) {
  for (std::size_t i = 0; i < xml.size(); ++i) {
    const auto byte = static_cast<unsigned char>(xml[i]);
    if (byte >= ' ' && byte != 0xED && byte != 0xEF) continue;
    if (byte < ' ') {
      if (byte != '\r' && byte != '\n') xml[i] = ' ';
      continue;
    }
    if (i + 2 >= xml.size()) continue;
    const auto second = static_cast<unsigned char>(xml[i + 1]);
    const auto third = static_cast<unsigned char>(xml[i + 2]);
    const bool half_pair = byte == 0xED && second >= 0xA0 && second <= 0xBF;
    const bool non_character = byte == 0xEF && second == 0xBF && third >= 0xBE;
    if (half_pair || non_character) xml.replace(i, 3, 3, ' ');
  }
}

Result Parse(std::string& xml, TranscriptData& data, bool only_root) {
  // A document type is refused, and with it entities that expand without end or refer to other
  // files. This program never writes a "<!", so nothing else can be meant.
  if (xml.find("<!DOCTYPE") != std::string::npos) return Result::Failure("Load error");
  if (xml::HasTooManyAttributes(xml)) return Result::Failure("Load error");
  BlankForbiddenBytes(xml);

  Reader reader(data, only_root);
  try {
    xml::Parse(xml, "QuorvexDoc", reader);
  } catch (const EnoughRead&) {
  } catch (const NotATranscript&) {
    return Result::Failure("Load error");
  } catch (const std::bad_alloc&) {
    return Result::Failure(kTooLargeToLoad);
  } catch (const xercesc::OutOfMemoryException&) {
    return Result::Failure(kTooLargeToLoad);
  } catch (const xercesc::SAXException& problem) {
    return Result::Failure("Load error: " + WStringToStdString(problem.getMessage()));
  } catch (const xercesc::XMLException& problem) {
    return Result::Failure("Load error: " + WStringToStdString(problem.getMessage()));
  }
  return reader.found_root() ? Result::Ok() : Result::Failure("Load error");
}

}  // namespace

Result ReadTranscriptXml(std::string& xml, TranscriptData& data) { return Parse(xml, data, false); }

Result ReadTranscriptXmlRoot(std::string& xml, TranscriptData& data) {
  return Parse(xml, data, true);
}

}  // namespace quorvex
