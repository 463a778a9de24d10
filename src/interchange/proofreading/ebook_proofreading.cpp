#include "interchange/proofreading/ebook_proofreading.h"

#include <set>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "interchange/other_systems/byte_cursor.h"
#include "interchange/other_systems/conversion.h"
#include "interchange/proofreading/proof_marks.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

struct EbookMark {
  std::size_t start = 0;  ///< in the text
  std::size_t end = 0;
  std::u16string note;
};

std::size_t BigEndian(std::string_view bytes, std::size_t at, std::size_t size = 4) {
  std::size_t value = 0;
  for (std::size_t i = 0; i < size; ++i) value = value << 8 | ByteAt(bytes, at + i);
  return value;
}

std::u16string ReadNote(std::string_view chunk) {
  constexpr std::size_t kLongest = 8192;
  const std::string_view bytes = BytesAt(chunk, 8, std::min(BigEndian(chunk, 4), kLongest));
  std::u16string note;
  if (bytes.starts_with("EBAR")) return note;
  for (std::size_t at = 0; at + 1 < bytes.size(); at += 2) {
    note += static_cast<char16_t>(BigEndian(bytes, at, 2));
  }
  return note;
}

/// Reads the marks from a table of chunks: "DATA" is a note, "BKMK" a passage that may name notes
/// before it.
std::vector<EbookMark> ReadAnnotations(std::string_view file) {
  constexpr std::size_t kCountPlace = 74;
  constexpr std::size_t kTable = 86;
  constexpr std::size_t kEntry = 8;
  enum MarkPlace { kStart = 8, kEnd = 12, kKind = 28, kFirstNote = 32, kMarkSize = 44 };
  constexpr std::size_t kWithNotes = 2;
  std::map<std::size_t, std::u16string> notes;
  std::vector<EbookMark> marks;
  std::set<std::size_t> seen;
  const std::size_t table_end = kTable + kEntry * BigEndian(file, kCountPlace);
  for (std::size_t entry = kTable; entry < std::min(table_end, file.size()); entry += kEntry) {
    const std::size_t start = BigEndian(file, entry);
    const std::size_t end = BigEndian(file, entry + kEntry);
    const std::string_view chunk = seen.insert(start).second ? BytesAt(file, start) : "";
    if (chunk.starts_with("DATA")) notes[BigEndian(file, entry + 4)] = ReadNote(chunk);
    if (chunk.starts_with("BKMK") && chunk.size() >= kEnd + 4) {
      EbookMark& mark = marks.emplace_back();
      mark.start = BigEndian(chunk, kStart);
      mark.end = BigEndian(chunk, kEnd);
      for (int at = kFirstNote; at < kMarkSize && BigEndian(chunk, kKind) == kWithNotes; at += 4) {
        if (const auto& note = notes[BigEndian(chunk, at)]; !note.empty()) mark.note = note;
      }
    }
    if (end < start || end >= file.size()) break;
  }
  return marks;
}

/// A line of the text that the reader showed.
struct EbookLine {
  std::size_t start = 0;
  std::string_view text;  ///< without the blanks at its end
  int sheet = 0;
  int page = 0;
  int number = 0;
};

/// Cuts the text into lines. A page begins with five characters for its number, a line with two.
/// Lines between numbered ones count with the one above.
std::vector<EbookLine> ReadLines(std::string_view text) {
  std::vector<EbookLine> lines;
  int sheet = 0;
  for (ByteCursor pages(text); !pages.AtEnd();) {
    ++sheet;
    const std::size_t page_start = pages.place();
    ByteCursor in(pages.TakeThrough('\f'));
    const int page = StringToInt(in.rest().substr(0, 5));
    in.TakeThrough('\n');
    for (int number = 0; !in.AtEnd();) {
      const std::size_t start = page_start + in.place();
      const std::string_view line = in.TakeThrough('\n');
      if (const int own = StringToInt(line.substr(0, 2)); own > 0) number = own;
      lines.push_back(
          {start, line.substr(0, line.find_last_not_of(" \r") + 1), sheet, page, number});
    }
  }
  return lines;
}

/// Finds the characters of a line of the e-book in the transcript.
class LineMatch {
 public:
  LineMatch(CEngDoc& document, const ProofMarks& marks, const EbookLine& shown) {
    constexpr int kTextColumn = 5;
    const std::vector<ProofLine>& lines = marks.lines();
    const std::size_t first = marks.FindLineOnSheet(shown.sheet, shown.page, shown.number);
    const std::u16string shown_text = ToUpperW(StdStringToWString(shown.text));
    // Two single-spaced lines share a number. The ends of the texts tell which it is, and where it
    // stands however it was indented.
    for (std::size_t i = first; i < std::min(first + 2, lines.size()); ++i) {
      if (TakeIfShown(lines[i], shown_text, 1)) return;
    }
    // Somebody has gone on editing since the text was made, and the line stands elsewhere now.
    constexpr int kTelling = 10;
    constexpr std::size_t kFarthest = 500;
    for (std::size_t far = 1; far < std::min(lines.size(), kFarthest); ++far) {
      if (first + far < lines.size() && TakeIfShown(lines[first + far], shown_text, kTelling))
        return;
      if (far <= first && TakeIfShown(lines[first - far], shown_text, kTelling)) return;
    }
    line_ = &lines[first];
    column_ = kTextColumn + CDocHandle(document, *line_->paragraph, line_->index).GetLineColumn();
  }

  const ProofLine& line() const { return *line_; }
  int OffsetOf(std::size_t column) const {
    return std::clamp(line_->start + static_cast<int>(column) - column_, line_->start, line_->end);
  }

 private:
  bool TakeIfShown(const ProofLine& line, std::u16string_view shown, int fewest_letters) {
    std::u16string own =
        ProofMarks::TextOf(*line.paragraph).substr(line.start, line.end - line.start);
    own.resize(own.find_last_not_of(u' ') + 1);
    if (std::ssize(own) < fewest_letters || !shown.ends_with(ToUpperW(own))) return false;
    line_ = &line;
    column_ = static_cast<int>(std::ssize(shown) - std::ssize(own));
    return true;
  }

  const ProofLine* line_ = nullptr;
  int column_ = 0;  ///< of the line's first character
};

void PlaceMark(CEngDoc& document, const EbookMark& mark, const std::vector<EbookLine>& lines,
               ProofMarks& marks) {
  constexpr std::ptrdiff_t kMostLines = 100;
  auto first = std::ranges::upper_bound(lines, mark.start, {}, &EbookLine::start);
  if (first != lines.begin()) --first;
  for (auto shown = first; shown != lines.end() && shown - first < kMostLines; ++shown) {
    if (shown != first && shown->start >= mark.end) return;
    const LineMatch match(document, marks, *shown);
    if (shown == first && !mark.note.empty()) marks.AddComment(match.line(), mark.note);
    if (shown->number == 0 || mark.end < shown->start) continue;
    marks.AddPassage(match.line(),
                     match.OffsetOf(std::max(mark.start, shown->start) - shown->start),
                     match.OffsetOf(std::min(mark.end - shown->start, shown->text.size() + 1)));
  }
}

}  // namespace

AsciiFileJob MakeEbookJob(const CEngDoc& document, CUserSet& user) {
  const auto& settings = user.settings.document;
  AsciiFileJob job;
  if (!settings.ascii_styles.empty()) {
    job.text.style = settings.ascii_styles[FindEbookStyle(settings.ascii_styles)];
  }
  // Marks are found again by the numbers with which pages and lines begin.
  job.text.style.use_formfeeds = job.text.style.page_number_top_left = 1;
  job.text.style.force_left_margin = job.text.style.allow_timecodes = 0;
  job.path = GetEbookPath(document, user, {});
  job.copies = settings.ascii_copies;
  return job;
}

Result ImportEbookProofreading(CEngDoc& document, const std::filesystem::path& annotations,
                               int& changes) {
  std::string file, text;
  if (Result read = ReadSourceFile(annotations, file); !read) return read;
  const std::filesystem::path copy = StoredPath(SetFileExtension(PathText(annotations), "txt"));
  if (Result read = ReadSourceFile(copy, text); !read) return read;
  const std::vector<EbookLine> lines = ReadLines(text);
  ProofMarks marks(document);
  for (const EbookMark& mark : ReadAnnotations(file)) {
    if (mark.start < text.size() && !marks.lines().empty()) PlaceMark(document, mark, lines, marks);
  }
  changes = marks.Apply();
  return Result::Ok();
}

}  // namespace quorvex
