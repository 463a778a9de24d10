#include <algorithm>
#include <type_traits>

#include "core/text/base64.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/text_codes.h"
#include "document/xml/transcript_xml.h"
#include "document/xml/transcript_xml_fields.h"
#include "document/xml/xml_output.h"

namespace quorvex {
namespace {

using xml::XmlOutput;

template <typename Record, std::size_t kCount>
void WriteFields(XmlOutput& out, const Record& record, const xml::Field<Record> (&fields)[kCount]) {
  for (const auto& field : fields) {
    std::visit(
        [&](auto member) {
          if constexpr (std::is_same_v<decltype(member), std::string Record::*>) {
            const std::string& text = record.*member;
            if (!field.is_rare || !text.empty()) {
              out.Attribute(field.name, StdStringToWString(text));
            }
          } else {
            // Colours are written as signed numbers too.
            out.Attribute(field.name, static_cast<std::int32_t>(record.*member));
          }
        },
        field.member);
  }
}

template <typename Record, std::size_t kCount>
void WriteList(XmlOutput& out, std::u16string_view group, std::u16string_view element,
               const std::vector<Record>& records, const xml::Field<Record> (&fields)[kCount]) {
  out.Open(group);
  for (const Record& record : records) {
    out.Open(element);
    WriteFields(out, record, fields);
    out.Close(element);
  }
  out.Close(group);
}

/// Writes flags as two hexadecimal digits for each eight, the first flag in the highest bit.
std::u16string FlagText(const std::vector<bool>& flags) {
  std::string text;
  for (std::size_t i = 0; i < flags.size(); i += 8) {
    unsigned byte = 0;
    for (std::size_t bit = 0; bit < 8 && i + bit < flags.size(); ++bit) {
      if (flags[i + bit]) byte |= 0x80u >> bit;
    }
    text += ByteToHex(static_cast<std::uint8_t>(byte));
  }
  return StdStringToWString(text);
}

void WriteInfo(XmlOutput& out, const TranscriptData& data, DocInfoKey key, std::u16string_view name,
               bool for_log) {
  const auto found = data.info.find(key);
  const std::u16string_view value =
      found == data.info.end() ? std::u16string_view() : found->second;
  // Most transcripts have no such values, and empty ones are left out. In a change log they are
  // written, since it has to say that a value was removed.
  const bool is_rare = key >= DocInfoKey::kLiveSince && !for_log;
  if (!is_rare || !value.empty()) out.Attribute(name, value);
}

/// Whether the value changes while strokes are translated.
bool IsLiveInfo(DocInfoKey key) {
  return (key >= DocInfoKey::kEntries && key <= DocInfoKey::kUntranslated) ||
         key == DocInfoKey::kTotalTime || key == DocInfoKey::kMissedText ||
         key == DocInfoKey::kWrittenOnAir || key == DocInfoKey::kLetterNames ||
         key == DocInfoKey::kGuestsEdits ||
         (key >= DocInfoKey::kLiveState && key <= DocInfoKey::kLiveRecordingIsPaused);
}

void WriteRootAttributes(XmlOutput& out, const TranscriptData& data, XmlKind kind) {
  const bool for_peers = kind == XmlKind::kHeaderForPeers;
  const bool for_log = kind == XmlKind::kChanges || kind == XmlKind::kChangesOfHeader;
  for (const auto& [name, key] : xml::kInfoFields) {
    const bool wanted =
        kind == XmlKind::kChanges
            ? key == DocInfoKey::kSaveId || key == DocInfoKey::kDateTime || IsLiveInfo(key)
            : !for_peers || key == DocInfoKey::kSaveId || key == DocInfoKey::kVersion ||
                  key == DocInfoKey::kCreateVersion;
    // A guest keeps no log in the session, and nothing changes them behind it.
    if (for_log && key == DocInfoKey::kUndeliveredEdits) continue;
    if (wanted) WriteInfo(out, data, key, name, for_log);
  }
  if (for_log && !data.logged_for.empty()) out.Attribute(u"file", data.logged_for);
  if (kind == XmlKind::kChanges) return;
  if (!for_peers) {
    out.Attribute(u"editid", data.edit_paragraph);
    out.Attribute(u"editpos", data.edit_index);
  }
  WriteFields(out, data.header.layout, xml::kLayoutFields);
  if (!for_peers) out.Attribute(u"wavcache", FlagText(data.audio_blocks));
}

void WriteFormats(XmlOutput& out, const std::vector<PghFormatData>& formats) {
  out.Open(u"pghformats");
  for (const PghFormatData& format : formats) {
    out.Open(u"fmt");
    WriteFields(out, format, xml::kFormatFields);
    for (const std::int32_t column : format.tab_stops) {
      if (column == 0) continue;
      out.Open(u"tab");
      out.Attribute(u"col", column);
      out.Close(u"tab");
    }
    out.Close(u"fmt");
  }
  out.Close(u"pghformats");
}

void WriteLayoutTexts(XmlOutput& out, const PageLayout& layout) {
  for (const auto& field : xml::kLayoutTexts) {
    std::string text = layout.*std::get<std::string PageLayout::*>(field.member);
    // Parsers turn every line end into LF anyway.
    ReplaceAll(text, "\r\n", "\n");
    out.Open(field.name);
    out.Text(StdStringToWString(text));
    out.Close(field.name);
  }
}

void WriteHeaderLists(XmlOutput& out, const TranscriptData& data) {
  const TranscriptHeader& header = data.header;
  WriteLayoutTexts(out, header.layout);

  std::vector<BoxLine> lines;
  std::copy_if(header.layout.box_lines.begin(), header.layout.box_lines.end(),
               std::back_inserter(lines),
               [](const BoxLine& line) { return line.orientation != 0; });
  WriteList(out, u"textbox", u"line", lines, xml::kBoxLineFields);

  out.Open(u"pghlabels");
  for (const std::u16string& label : header.labels) {
    out.Open(u"label");
    out.Text(label);
    out.Close(u"label");
  }
  out.Close(u"pghlabels");

  WriteList(out, u"fonts", u"font", header.fonts, xml::kFontFields);
  WriteFormats(out, header.formats);
  WriteList(out, u"timepos", u"tp", header.time_positions, xml::kTimePositionFields);
  WriteList(out, u"dictionaries", u"dix", header.dictionaries, xml::kDictionaryFields);
  WriteList(out, u"speakers", u"speaker", header.speakers, xml::kSpeakerFields);
  if (!header.former_speakers.empty()) {
    WriteList(out, u"formerspeakers", u"speaker", header.former_speakers, xml::kSpeakerFields);
  }

  out.Open(u"markers");
  for (const StoredMarker& marker : data.markers) {
    out.Open(u"marker");
    out.Attribute(u"label", StdStringToWString(marker.label));
    out.Attribute(u"id", marker.paragraph);
    out.Attribute(u"pos", marker.index);
    out.Close(u"marker");
  }
  out.Close(u"markers");

  out.Open(u"userdata");
  for (const auto& [key, value] : header.user_data) {
    out.Open(u"item");
    out.Attribute(u"key", key);
    out.Attribute(u"data", value);
    out.Close(u"item");
  }
  out.Close(u"userdata");
}

void WriteEmpty(XmlOutput& out, std::u16string_view name) {
  out.Open(name);
  out.Close(name);
}

void WriteNumbered(XmlOutput& out, std::u16string_view name, int number) {
  out.Open(name);
  out.Attribute(u"n", number);
  out.Close(name);
}

void WriteCode(XmlOutput& out, const TextCode& code, int& last_type) {
  switch (code.code) {
    case kStrokesCode:
      WriteEmpty(out, code.value == 0 ? u"s" : u"s" + IntToWideText(code.value));
      break;
    case kFontCode:
      WriteNumbered(out, u"font", code.value);
      break;
    case kTypeCode:
      if (code.value == last_type || code.value >= static_cast<int>(std::size(xml::kRunTypes))) {
        break;
      }
      last_type = code.value;
      WriteEmpty(out, xml::kRunTypes[code.value]);
      break;
    default:
      WriteNumbered(out, u"unk", code.code);
  }
}

void WriteText(XmlOutput& out, std::u16string_view text) {
  int last_type = -1;
  for (std::size_t i = 0; i < text.size();) {
    if (text[i] >= u' ') {
      std::size_t end = i;
      while (end < text.size() && text[end] >= u' ') ++end;
      out.Text(text.substr(i, end - i));
      i = end;
    } else if (IsCodeStart(text[i])) {
      const TextCode code = ReadCode(text, i);
      WriteCode(out, code, last_type);
      i += code.length;
    } else {
      const std::size_t character = text[i++] - kLockSpace;
      if (character < std::size(xml::kLayoutCharacters)) {
        WriteEmpty(out, xml::kLayoutCharacters[character]);
      } else {
        WriteEmpty(out, u"unk");
      }
    }
  }
}

void WriteUnits(XmlOutput& out, const std::vector<ParagraphUnit>& units) {
  for (const ParagraphUnit& unit : units) {
    out.Open(u"s");
    out.Attribute(u"k", StdStringToWString(StrokeText(unit.layout, unit.keys)));
    if (unit.mark != 0) out.Attribute(u"s", unit.mark);
    if (unit.layout != 0) out.Attribute(u"l", unit.layout);
    out.Attribute(u"t", TimeBytesToMs(unit.time));
    out.Attribute(u"w", unit.milliseconds);
    out.Close(u"s");
  }
}

void WriteParagraph(XmlOutput& out, const StoredParagraph& paragraph, bool with_neighbours) {
  const auto optional = [&out](std::u16string_view name, int value) {
    if (value != 0) out.Attribute(name, value);
  };
  const ParagraphAttributes& attributes = paragraph.content.attributes;
  out.Open(u"pgh");
  out.Attribute(u"id", paragraph.content.id);
  if (paragraph.deleted) {
    out.Attribute(u"del", 1);
    out.Close(u"pgh");
    return;
  }
  if (with_neighbours) {
    out.Attribute(u"nextid", paragraph.next_id);
    out.Attribute(u"previd", paragraph.previous_id);
    optional(u"keeptext", paragraph.kept_text);
    optional(u"keepsteno", paragraph.kept_units);
  }
  out.Attribute(u"format", attributes.format);
  out.Attribute(u"spacing", attributes.spacing == 0 ? 1 : attributes.spacing);
  out.Attribute(u"abspage", paragraph.first_line.abs_page);
  out.Attribute(u"page", paragraph.first_line.page);
  out.Attribute(u"line", paragraph.first_line.line);
  out.Attribute(u"absline", paragraph.first_line.abs_line);
  out.Attribute(u"elapsed", attributes.time.elapsed);
  out.Attribute(u"time", TimeBytesToMs(attributes.time.time));
  optional(u"pcommand", attributes.print_command != 0 ? 1 : 0);
  optional(u"label", attributes.label);
  optional(u"strokes", attributes.strokes);
  optional(u"font", attributes.font);
  optional(u"labelfont", attributes.label_font);
  if (const StoredAir& air = paragraph.air; !air.marks.empty()) {
    out.Attribute(u"air", air.marks);
    optional(u"aircorrected", air.corrected);
    optional(u"airpage", air.page);
    optional(u"airline", air.line);
  }
  if (!paragraph.letters.empty()) out.Attribute(u"letters", paragraph.letters);

  out.Open(u"text");
  WriteText(out, paragraph.content.text);
  out.Close(u"text");
  out.Open(u"steno");
  WriteUnits(out, paragraph.content.units);
  out.Close(u"steno");
  out.Close(u"pgh");
}

void WriteEntries(XmlOutput& out, const std::vector<SourceEntry>& entries) {
  if (entries.empty()) return;
  out.Open(u"entries");
  for (const SourceEntry& entry : entries) {
    out.Open(u"e");
    out.Attribute(u"k", StdStringToWString(KeysToStenoText(entry.layout, entry.key)));
    if (entry.layout != 0) out.Attribute(u"l", entry.layout);
    if (entry.is_guess) out.Attribute(u"un", 1);
    if (entry.is_spelled) out.Attribute(u"sp", 1);
    if (entry.since != 0) out.Attribute(u"since", entry.since);
    std::u16string text = StdStringToWString(entry.text);
    for (char16_t& c : text) c += c < u' ' ? xml::kControlInEntry : 0;
    out.Attribute(u"t", text);
    if (!entry.conflict_data.empty()) {
      out.Attribute(u"ai", StdStringToWString(EncodeBase64(entry.conflict_data)));
    }
    out.Close(u"e");
  }
  out.Close(u"entries");
}

}  // namespace

std::string WriteTranscriptXml(const TranscriptData& data, XmlKind kind) {
  // Only ASCII for peers, since one with another code page would misread other letters.
  XmlOutput out(kind == XmlKind::kHeaderForPeers);
  out.Open(u"QuorvexDoc");
  WriteRootAttributes(out, data, kind);
  if (kind != XmlKind::kChanges) WriteHeaderLists(out, data);
  if (kind == XmlKind::kTranscript ||
      (kind != XmlKind::kHeaderForPeers && !data.paragraphs.empty())) {
    out.Open(u"body");
    for (const StoredParagraph& paragraph : data.paragraphs) {
      WriteParagraph(out, paragraph, kind != XmlKind::kTranscript);
    }
    out.Close(u"body");
  }
  // Behind the text, since whoever wants the header reads no farther than that.
  if (kind == XmlKind::kTranscript) {
    WriteEntries(out, FindUsed(data.entries, data.paragraphs));
  } else if (kind != XmlKind::kHeaderForPeers) {
    WriteEntries(out, data.entries);
  }
  out.Close(u"QuorvexDoc");
  return out.Take();
}

}  // namespace quorvex
