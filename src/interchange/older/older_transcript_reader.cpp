#include "interchange/older/older_transcript_reader.h"

#include <cstring>
#include <map>
#include <numeric>
#include <optional>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/transcript_data.h"
#include "document/files/transcript_file.h"
#include "document/xml/reading_limits.h"
#include "interchange/import_report.h"
#include "interchange/other_systems/byte_cursor.h"
#include "settings/user_set.h"
#include "string_ids/interchange.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

/// The fields of a record, one after the other. What it lacks reads as 0.
class Fields {
 public:
  explicit Fields(std::string_view record, std::size_t place = 0) : in_(record, place) {}

  /// Reads the numbers one after the other, each from as many bytes as its type has.
  template <typename... Number>
  Fields& Read(Number&... numbers) {
    ((numbers =
          static_cast<Number>(little_endian::Get(in_.Take(sizeof numbers), 0, sizeof numbers))),
     ...);
    return *this;
  }
  std::int32_t Long() {
    std::int32_t number = 0;
    Read(number);
    return number;
  }
  std::string Text(std::size_t size) { return std::string(UpToZero(in_.Take(size))); }
  std::string CleanText(std::size_t size) {
    std::string text = Text(size);
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' ' && c != '\n' && c != '\r'; }, ' ');
    return text;
  }
  Fields& Skip(std::size_t bytes) {
    in_.Take(bytes);
    return *this;
  }

 private:
  ByteCursor in_;
};

/// Offsets in the header. For a section, its place in the file and its length stand there.
enum HeaderPlace : std::size_t {
  kFirstParagraph = 0,
  kFonts = 24,
  kLabels = 32,
  kFormats = 40,
  kVariables = 48,
  kInformation = 56,
  kBoxLines = 156,
  kTimePositions = 360,
  kLayout = 428,
  kHeaderSize = 952,
};

void ReadLayout(std::string_view header, PageLayout& to) {
  Fields box(header, kBoxLines);
  for (BoxLine& line : to.box_lines) {
    box.Read(line.x, line.y, line.length, line.thickness, line.orientation, line.lines,
             line.separation, line.floating);
  }
  box.Read(to.redact, to.redact_char);
  Fields in(header, kLayout);
  in.Read(to.page_num_font, to.line_num_font, to.numbered_header_lines);
  to.lines_to_print = in.Text(PageLayout::kMaxLinesToPrint + 1);
  in.Read(to.lines_per_page, to.twips_per_unit, to.page_length, to.page_width, to.top_margin,
          to.header_margin, to.footer_margin, to.left_offset, to.line_number_margin,
          to.question_number_margin, to.page_number_row, to.page_number_column);
  to.speaker_pad = in.CleanText(PageLayout::kMaxSpeakerPad + 1);
  to.page_number_format = in.Text(PageLayout::kMaxPageNumberFormat + 1);
  in.Skip(2).Read(to.double_space, to.all_caps_print, to.number_qs, to.military);
  to.blank_print_line = in.CleanText(PageLayout::kMaxBlankPrintLine + 1);
  to.footer_text = in.CleanText(PageLayout::kMaxFooterText + 1);
  in.Read(to.time_margin, to.time_size, to.time_base, to.time_style, to.time_frequency,
          to.time_font);
  in.Skip(1).Read(to.timecode_offset, to.time_start, to.line_height, to.character_spacing,
                  to.header_pgh, to.footer_pgh);
}

void ReadInformation(std::string_view header, TranscriptData& data) {
  using enum DocInfoKey;
  constexpr std::size_t kName = 16;
  constexpr int kHasVoice = 2;
  constexpr int kHasCountedPages = 4;
  Fields in(header, kInformation);
  for (const DocInfoKey key : {kCreateVersion, kUser, kScopist, kEditor}) {
    data.info[key] = StdStringToWString(in.Text(kName));
  }
  const int flags = in.Long();
  data.info[kVoice] = flags & kHasVoice ? u"1" : u"0";
  data.info[kPagesCounted] = flags & kHasCountedPages ? u"1" : u"0";
  for (const DocInfoKey key :
       {kPagesBilled, kDateTime, kTimeEdited, kPages, kLines, kFolios, kWords, kChars}) {
    data.info[key] = IntToWideText(in.Long());
  }
}

FontEntry ReadFont(Fields in) {
  FontEntry font;
  in.Read(font.id);
  font.face = in.Text(FontEntry::kMaxFaceLength + 1).substr(0, FontEntry::kMaxFaceLength);
  in.Read(font.height, font.weight, font.vertical, font.italic, font.underline, font.strike_out);
  in.Skip(1).Read(font.color);
  return font;
}

PghFormatData ReadFormat(Fields in) {
  constexpr std::size_t kName = 32;
  PghFormatData to;
  to.name = in.Text(kName);
  in.Read(to.left, to.right, to.indent, to.text, to.align, to.units, to.spacing).Skip(1);
  in.Read(to.caps, to.font, to.label_font, to.label, to.base, to.next, to.line_height, to.flags);
  in.Skip(8);
  for (std::int32_t& stop : to.tab_stops) in.Read(stop);
  return to;
}

TimePosition ReadTimePosition(Fields in) { return {in.Long(), in.Long()}; }

/// Whether the positions rise, so that they can be trusted. Small steps back come from the speech
/// engine itself.
bool AreInOrder(const std::vector<TimePosition>& positions) {
  constexpr std::int64_t kTolerance = 10'000;
  TimePosition before;
  for (const TimePosition& now : positions) {
    const bool goes_back =
        now.time != 0 && before.time != 0 ? now.time < before.time : now.position < before.position;
    if (goes_back && now.time <= before.time - kTolerance) return false;
    before = now;
  }
  return true;
}

/// The stretches of a file that records were found in. No two records share a byte.
class Extents {
 public:
  bool Claim(std::int64_t begin, std::int64_t end) {
    const auto next = ends_.lower_bound(begin);
    const bool is_free = (next == ends_.end() || next->first >= end) &&
                         (next == ends_.begin() || std::prev(next)->second <= begin);
    if (is_free) ends_[begin] = end;
    return is_free;
  }

 private:
  std::map<std::int64_t, std::int64_t> ends_;  ///< by where they begin
};

std::u16string NameOfPage(int page) {
  std::u16string name = LoadResStringW(str::kOlderParagraphOnPage);
  ReplaceAllW(name, u"%s", IntToWideText(page));
  return name;
}

class OlderFile {
 public:
  explicit OlderFile(std::string_view file) : file_(file) {}

  bool ReadHeader() {
    const std::size_t length = little_endian::Get(file_, 0, little_endian::kLong);
    const std::size_t used = std::min<std::size_t>(length, kHeaderSize);
    header_ = BytesAt(file_, little_endian::kLong, used);
    return used > 0 && header_.size() == used;
  }

  void ReadRecords(TranscriptData& data) const {
    constexpr std::size_t kLabelSize = 128;
    constexpr std::size_t kFontSize = 56;
    constexpr std::size_t kFormatSize = 156;
    TranscriptHeader& to = data.header;
    ReadLayout(header_, to.layout);
    ReadInformation(header_, data);
    const auto read_label = [](Fields in) { return StdStringToWString(in.Text(kLabelSize)); };
    to.labels =
        ReadList(kLabels, kLabelSize, read_label, [](auto& label) { return label.empty(); });
    to.fonts = ReadList(kFonts, kFontSize, ReadFont, [](auto& font) { return font.face.empty(); });
    to.formats = ReadList(kFormats, kFormatSize, ReadFormat,
                          [](auto& format) { return format.name.empty(); });
    if (data.GetInfoInt(DocInfoKey::kVoice) == 0) return;
    to.time_positions = ReadList(kTimePositions, sizeof(TimePosition), ReadTimePosition,
                                 [](auto& position) { return position.time == 0; });
    if (AreInOrder(to.time_positions)) return;
    ShowAlert(str::kSpeechSyncDamaged);
    to.time_positions.clear();
  }

  std::vector<std::string> ReadVariableLines() const {
    const std::string_view text = UpToZero(Section(kVariables));
    return SplitString(text.substr(text.find('|') + 1), '\n');
  }

  struct Damage {
    Findings empty_paragraphs;
    bool ends_early = false;
  };

  Damage ReadParagraphs(std::vector<StoredParagraph>& paragraphs) const {
    Damage damage;
    xml::StrokeClaims claims;
    Extents read;
    int page = 1;
    for (std::int64_t place = Fields(header_, kFirstParagraph).Long(); place != 0;) {
      const std::optional<Record> record = FindRecord(place);
      if (!record || paragraphs.size() == xml::kMaxItems || !read.Claim(place, record->end)) {
        damage.ends_early = true;
        break;
      }
      ParagraphContent& paragraph = paragraphs.emplace_back().content;
      paragraph.id = static_cast<int>(paragraphs.size());
      if (record->is_sound) {
        FillParagraph(*record, paragraph);
        claims.Limit(paragraph);
        page = std::max(record->page, 1);
      } else {
        if (record->page == page + 1) ++page;  // a damaged record may still tell its page
        damage.empty_paragraphs.Add(NameOfPage(page));
      }
      place = record->next;
    }
    return damage;
  }

 private:
  /// The bytes at a place in the file. Such places count from the signature, which `file_` lacks.
  std::string_view At(std::int64_t place, std::int64_t length) const {
    place -= std::ssize(kOlderTranscriptSignature);
    return place < 0 || length < 0 ? std::string_view() : BytesAt(file_, place, length);
  }

  std::string_view Section(HeaderPlace which) const {
    Fields in(header_, which);
    const int place = in.Long();
    return At(place, in.Long());
  }

  /// Reads a list without the free places that were stored at its end.
  template <typename Read, typename IsFree>
  std::vector<std::invoke_result_t<Read, Fields>> ReadList(HeaderPlace section, std::size_t size,
                                                           Read read, IsFree is_free) const {
    std::vector<std::invoke_result_t<Read, Fields>> list;
    for (ByteCursor in(Section(section)); in.left() >= size;)
      list.push_back(read(Fields(in.Take(size))));
    while (list.size() > 1 && is_free(list.back())) list.pop_back();
    return list;
  }

  struct Record {
    std::int32_t next = 0;
    std::int64_t end = 0;  ///< the place behind its text and strokes
    bool is_sound = false;
    std::int32_t page = 0;
    ParagraphAttributes attributes;
    std::string_view text;
    std::string_view strokes;
  };

  /// The record at this place, or nothing when the file has none there. A damaged record is
  /// returned without its text: what it says about the next one may still be true.
  std::optional<Record> FindRecord(std::int64_t place) const {
    constexpr std::int64_t kRecord = 64;
    constexpr std::int64_t kUnit = sizeof(ParagraphUnit);
    const std::string_view bytes = At(place, kRecord);
    if (std::ssize(bytes) < kRecord) return std::nullopt;
    Record record;
    ParagraphAttributes& to = record.attributes;
    std::int32_t length = 0, units = 0, checksum = 0;
    Fields in(bytes);
    in.Read(record.next).Skip(4).Read(length, units, to.strokes, to.format, to.label).Skip(4);
    in.Read(record.page).Skip(4).Read(to.font, to.label_font).Skip(8);
    in.Read(to.spacing, to.print_command, checksum);
    const std::string_view summed = bytes.substr(8, 52);
    const auto add = [](int sum, unsigned char byte) { return sum + byte; };
    record.end = place + kRecord;
    record.is_sound = std::accumulate(summed.begin(), summed.end(), 0, add) == checksum &&
                      length >= 0 && units >= 0;
    if (!record.is_sound) return record;
    record.text = At(place + kRecord, length);
    const std::int64_t text_room = (length + kRecord - 1) / kRecord * kRecord;
    record.strokes = At(place + kRecord + text_room, units * kUnit);
    record.end += std::ssize(record.strokes) > 0 ? text_room + std::ssize(record.strokes)
                                                 : std::ssize(record.text);
    return record;
  }

  static void FillParagraph(const Record& record, ParagraphContent& paragraph) {
    paragraph.attributes = record.attributes;
    paragraph.text = StdStringToWString(UpToZero(record.text));
    for (ByteCursor bytes(record.strokes); bytes.left() >= sizeof(ParagraphUnit);) {
      std::memcpy(static_cast<void*>(&paragraph.units.emplace_back()),
                  bytes.Take(sizeof(ParagraphUnit)).data(), sizeof(ParagraphUnit));
    }
  }

  std::string_view file_;
  std::string_view header_;
};

/// Stores the transcript's variables, lines of "key=value". In the oldest files there is one line,
/// which lists the speakers.
void ApplyVariables(CEngDoc& document, const std::vector<std::string>& lines) {
  document.EditHeader().user_data.clear();
  for (const std::string& line : lines) {
    const std::vector<std::string> pieces = SplitString(line, '=');
    if (lines.size() < 2 || pieces.size() < 2) continue;
    document.SetUserData(StdStringToWString(pieces[0]), StdStringToWString(pieces[1]));
  }
  // The line's end has been read as a blank at the end of the value.
  const auto value = [&](std::u16string_view key) {
    return TrimBlanks(WStringToStdString(document.GetUserData(key)));
  };
  const std::string speakers = value(u"SPKRTBL");
  const std::vector<std::string> dictionaries = SplitString(value(u"JOBDIX"), '/');
  TranscriptHeader& header = document.EditHeader();
  header.speakers.clear();
  for (const std::string& speaker :
       speakers.empty() ? SplitString(lines.front(), '\r') : SplitString(speakers, '/')) {
    header.speakers.push_back(SpeakerEntry::FromText(speaker));
  }
  header.dictionaries.clear();
  for (std::string name : dictionaries) {
    const bool is_switched_off = std::erase(name, '^') > 0;
    header.dictionaries.push_back({is_switched_off ? 0 : 1, std::move(name)});
  }
}

void TellDamage(const CEngDoc& document, const OlderFile::Damage& damage, std::size_t paragraphs) {
  if (damage.empty_paragraphs.all.empty() && !damage.ends_early) return;
  ImportReport report;
  report.Add(str::kOlderTranscriptDamaged, Utf8ToWide(NameFromText(PathText(document.GetPath()))));
  report.Add(str::kOlderParagraphsRead,
             IntToWideText(std::int64_t(paragraphs - damage.empty_paragraphs.all.size())));
  report.Add(str::kOlderParagraphsEmpty, damage.empty_paragraphs);
  if (damage.ends_early) report.Add(str::kOlderTranscriptEndsEarly);
  report.Show();
}

}  // namespace

bool ReadOlderTranscript(CEngDoc& document, std::string_view file) {
  OlderFile older(file);
  if (!older.ReadHeader()) {
    ShowAlert(str::kOlderTranscriptCutOff, Buttons::kOk, PathText(document.GetPath()));
    return false;
  }
  TranscriptData data;
  data.header = document.header();
  older.ReadRecords(data);
  data.info[DocInfoKey::kVersion] = StdStringToWString(document.user().session.program_version);
  const OlderFile::Damage damage = older.ReadParagraphs(data.paragraphs);
  TellDamage(document, damage, data.paragraphs.size());
  xml::CorrectCounts(data);
  LoadSnapshot(document, std::move(data));
  ApplyVariables(document, older.ReadVariableLines());
  return true;
}

}  // namespace quorvex
