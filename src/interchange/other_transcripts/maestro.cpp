// Maestro: a table of blocks, each with lines of a fixed width and, for every character, a running
// count of the strokes so far. The strokes stand in the companion, in their order.

#include <set>

#include "core/text/strings.h"
#include "interchange/other_transcripts/foreign_transcript.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

using namespace std::string_view_literals;

constexpr std::size_t kBlockSize = 4096;
constexpr std::size_t kLineWidth = 74;
constexpr std::size_t kLinesInBlock = 27;
constexpr int kCounterLimit = 204;
constexpr std::string_view kPadding = " \0"sv;

enum Code : char {
  kParagraphEnd = '\xB9',
  kBoldOff = '\xBE',
  kUnderlineOn = '\xC0',
  kSingleSpace = '\xC8',
  kDoubleSpace = '\xC9',
  kWrap = '\xCC',
  kNewPage = '\xD1',
  kBoldOn = '\xD4',
  kHeader = '\xD7',
  kUnderlineOff = '\xD9',
};

struct Line {
  std::string_view text;
  std::string_view counters;
};

/// Where the counted bytes of the file begin: some files have 128 others in front.
std::size_t FindBase(std::string_view file) {
  constexpr unsigned kPrefixMark = 19800;
  return little_endian::Get(file, 6, little_endian::kShort) == kPrefixMark ? 128 : 0;
}

std::vector<Line> CollectLines(std::string_view file) {
  constexpr std::size_t kTableEntries = 1360;
  constexpr std::size_t kTableEnd = 255;
  constexpr std::size_t kCountersPlace = kLinesInBlock * kLineWidth + 1;
  std::vector<Line> lines;
  std::set<unsigned> seen;
  ByteCursor table(file);
  for (std::size_t entry = 0; entry < kTableEntries && !table.AtEnd(); ++entry) {
    const unsigned number = table.TakeShort();
    const std::size_t count = table.Take();
    if (count == kTableEnd) break;
    if (count == 0 || !seen.insert(number).second) continue;
    const std::string_view block = BytesAt(file, number * kBlockSize, kBlockSize);
    for (std::size_t at = 0;
         at < std::min({count, kLinesInBlock}) * kLineWidth && at < block.size();
         at += kLineWidth) {
      lines.push_back(
          {block.substr(at, kLineWidth), BytesAt(block, kCountersPlace + at, kLineWidth)});
    }
  }
  return lines;
}

std::string_view LayoutWords(char code) {
  if (code == kSingleSpace) return "\\sl240\\cxsingle ";
  if (code == kDoubleSpace) return "\\sl480\\cxdouble ";
  return code == kNewPage ? "\\pagebb " : "";
}

class MaestroReader {
 public:
  explicit MaestroReader(ForeignTranscript& job)
      : job_(job),
        out_(job.out),
        lines_(CollectLines(BytesAt(job.file, FindBase(job.file)))),
        notes_(BytesAt(job.companion.value_or(""), FindBase(job.file))) {}

  void Read() {
    bool at_paragraph_start = true;
    for (line_ = 0; line_ < lines_.size(); ++line_) {
      job_.Step(line_ * kBlockSize / kLinesInBlock);
      const std::string_view text = lines_[line_].text;
      if (line_ > 0) out_.WriteString("\n");
      strokes_column_ = 0;
      WriteFrom(at_paragraph_start ? OpenParagraph(text) : ReadLayoutCode(text));
      at_paragraph_start = text.find(kParagraphEnd) != npos;
    }
  }

 private:
  // These functions return the column from which the line's text is still to be written.

  std::size_t ReadLayoutCode(std::string_view text) {
    const std::string_view words = LayoutWords(text.front());
    out_.WriteString(words);
    return words.empty() ? 0 : 1;
  }

  std::size_t OpenParagraph(std::string_view text) {
    if (ByteAt(text, 0) >= 0x80) {
      out_.OpenParagraph(CreOutput::kNormal);
      return text.front() == kHeader ? WriteHeader(text) : ReadLayoutCode(text);
    }
    const std::size_t indent = text.size() - WithoutLeadingBlanks(text).size();
    const LineLabel label = ReadLineLabel(text.substr(indent));
    // Strokes inside a name would cut it in two.
    if (label.length > 0) WriteStrokesBefore(indent + label.length);
    if (label.kind == LineLabel::kQuestion || label.kind == LineLabel::kAnswer) {
      out_.OpenLabelled(label.kind == LineLabel::kQuestion ? CreOutput::kQuestion
                                                           : CreOutput::kAnswer);
      return text.find_first_not_of(' ', indent + label.length);
    }
    if (label.kind == LineLabel::kSpeaker) {
      out_.OpenParagraph(CreOutput::kColloquy);
      out_.WriteText(text.substr(indent, label.length + 2));
      return text.find_first_not_of(' ', indent + label.length);
    }
    const bool is_short = text.find(kParagraphEnd) != npos && text.find(kWrap) == npos;
    out_.OpenParagraph(label.kind != LineLabel::kNone || is_short ? CreOutput::kNormal
                                                                  : CreOutput::kContin);
    return indent;
  }

  std::size_t WriteHeader(std::string_view text) {
    constexpr std::size_t kInFront = 4;
    constexpr std::size_t kBehind = 5;
    std::string_view words =
        BytesAt(text.substr(0, std::max(text.size(), kBehind) - kBehind), kInFront);
    words = words.substr(0, words.find(kParagraphEnd));
    out_.BeginMarginal("header");
    out_.WriteText(words.substr(0, words.find_last_not_of(kPadding) + 1));
    out_.EndMarginal();
    return npos;
  }

  void WriteFrom(std::size_t column) {
    const std::string_view text = lines_[line_].text;
    std::size_t end = text.find_last_not_of(kPadding) + 1;
    // Of the blanks that fill a line up, one may be needed between two words.
    if (end > 0 && end < text.size() && text[end - 1] != kWrap && text[end - 1] != kParagraphEnd)
      ++end;
    for (; column < end; ++column) {
      WriteStrokesBefore(column + 1);
      WriteCharacter(text[column]);
    }
    WriteStrokesBefore(text.size());
  }

  void WriteCharacter(char c) {
    switch (c) {
      case '<':
        return out_.BeginUntranslate();
      case '>':
        return out_.EndUntranslate();
      case '\\':
      case kParagraphEnd:
        return;
      case '`':
        return out_.WriteString("\\~");
      case kBoldOff:
        return out_.WriteString("\\b0 ");
      case kBoldOn:
        return out_.WriteString("\\b1 ");
      case kUnderlineOn:
      case kUnderlineOff:
        return out_.SetUnderline(c == kUnderlineOn);
      default:
        return out_.WriteText(c == kWrap ? ' ' : c);
    }
  }

  /// Writes the strokes that belong before this column. A translation begins at a blank whose
  /// counter is new.
  void WriteStrokesBefore(std::size_t column) {
    const auto& [text, counters] = lines_[line_];
    for (; strokes_column_ < std::min(column, counters.size()); ++strokes_column_) {
      const int counter = ByteAt(counters, strokes_column_);
      const char c = text[strokes_column_];
      if ((c != ' ' && c != kWrap) || counter == last_counter_) continue;
      const std::optional<int> next = FindNextCounter();
      if (next == counter) continue;
      last_counter_ = counter;
      // The file's last translation has what is left.
      WriteStrokes(next ? *next - counter + (*next < counter ? kCounterLimit : 0) : kCounterLimit,
                   next.has_value());
    }
  }

  std::optional<int> FindNextCounter() const {
    const std::string_view counters = lines_[line_].counters;
    const std::size_t other =
        counters.find_first_not_of(counters[strokes_column_], strokes_column_);
    if (other != npos) return ByteAt(counters, other);
    if (line_ + 1 == lines_.size()) return std::nullopt;
    return ByteAt(lines_[line_ + 1].counters, 0);
  }

  void WriteStrokes(int count, bool count_is_known) {
    constexpr std::size_t kRecord = 5;
    constexpr std::size_t kNotesBlock = 1024;
    std::vector<EnglishKeys> strokes;
    for (; count > 0 && !notes_.AtEnd(); --count) {
      const EnglishKeys keys = KeysInOrder(notes_.Take(kRecord));
      if (keys == 0 && !count_is_known) break;
      strokes.push_back(keys);
      const std::size_t room = kNotesBlock - notes_.place() % kNotesBlock;
      if (room < kRecord) notes_.Take(room);
    }
    if (!strokes.empty()) out_.WriteSteno(strokes);
  }

  ForeignTranscript& job_;
  CreOutput& out_;
  const std::vector<Line> lines_;
  ByteCursor notes_;
  std::size_t line_ = 0;
  std::size_t strokes_column_ = 0;  ///< strokes that begin before it have been written
  int last_counter_ = -1;
};

}  // namespace

void ConvertMaestro(ForeignTranscript& job) { MaestroReader(job).Read(); }

}  // namespace quorvex
