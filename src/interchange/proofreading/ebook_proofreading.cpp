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

/// A line of the transcript as the e-book shows it.
struct LineMatch {
  const ProofLine* line = nullptr;
  int column = 0;  ///< of the line's first character in the e-book

  int OffsetOf(std::size_t at) const {
    return std::clamp(line->start + static_cast<int>(at) - column, line->start, line->end);
  }
};

/// Finds the lines of the e-book in the transcript. Somebody may have gone on editing since the
/// text was made. "Yes." stands on every page, so the lines around it tell which one is meant.
class LineFinder {
 public:
  LineFinder(CEngDoc& document, const ProofMarks& marks, const std::vector<EbookLine>& shown)
      : document_(document), marks_(marks) {
    for (const ProofLine& line : marks.lines()) {
      std::u16string text =
          ProofMarks::TextOf(*line.paragraph).substr(line.start, line.end - line.start);
      text.resize(text.find_last_not_of(u' ') + 1);
      own_.push_back(ToUpperW(text));
    }
    for (const EbookLine& line : shown) shown_.push_back(ToUpperW(StdStringToWString(line.text)));
  }

  LineMatch Find(const EbookLine& shown, std::size_t index) const {
    constexpr int kFarthest = 500;
    const int first =
        static_cast<int>(marks_.FindLineOnSheet(shown.sheet, shown.page, shown.number));
    int best = first;
    int most = kTelling - 1;
    for (int far = 0; far < kFarthest; ++far) {
      for (const int at : {first + far, first - far}) {
        if (at < 0 || at >= std::ssize(own_)) continue;
        const int alike = CountAlike(at, index);
        if (alike > most) most = alike, best = at;
      }
    }
    const ProofLine& line = marks_.lines()[best];
    if (IsShown(best, index)) {
      return {&line, static_cast<int>(std::ssize(shown_[index]) - std::ssize(own_[best]))};
    }
    constexpr int kTextColumn = 5;
    return {&line,
            kTextColumn + CDocHandle(document_, *line.paragraph, line.index).GetLineColumn()};
  }

 private:
  static constexpr int kTelling = 10;  ///< so many letters are hardly alike by chance

  /// Whether both end alike: the e-book has labels, and may have other indents.
  bool IsShown(int own, std::size_t shown) const {
    return !own_[own].empty() && shown_[shown].ends_with(own_[own]);
  }

  /// How many letters are the same there and in the lines around, where a long line counts no more
  /// than a telling one. Single-spaced lines and running titles leave gaps on one side.
  int CountAlike(int own, std::size_t shown) const {
    constexpr int kAround = 3;
    const auto count = [&](int at) { return std::min<int>(kTelling, own_[at].size()); };
    int alike = IsShown(own, shown) ? 2 * count(own) : 0;
    for (const int step : {1, -1}) {
      int at = own;
      auto next = static_cast<std::ptrdiff_t>(shown);
      for (int i = 0; i < kAround; ++i) {
        do at += step;
        while (at >= 0 && at < std::ssize(own_) && own_[at].empty());
        do next += step;
        while (next >= 0 && next < std::ssize(shown_) && IsBlank(shown_[next]));
        if (at < 0 || at >= std::ssize(own_) || next < 0 || next >= std::ssize(shown_)) break;
        if (IsShown(at, next)) alike += count(at);
      }
    }
    return alike;
  }

  /// Only the line's number may stand there.
  static bool IsBlank(std::u16string_view shown) {
    return shown.find_first_not_of(u" 0123456789") == shown.npos;
  }

  CEngDoc& document_;
  const ProofMarks& marks_;
  std::vector<std::u16string> own_;  ///< for each line of `marks_`, in capitals
  std::vector<std::u16string> shown_;
};

void PlaceMark(const EbookMark& mark, const std::vector<EbookLine>& lines, const LineFinder& finder,
               ProofMarks& marks) {
  constexpr std::ptrdiff_t kMostLines = 100;
  auto first = std::ranges::upper_bound(lines, mark.start, {}, &EbookLine::start);
  if (first != lines.begin()) --first;
  for (auto shown = first; shown != lines.end() && shown - first < kMostLines; ++shown) {
    if (shown != first && shown->start >= mark.end) return;
    const LineMatch match = finder.Find(*shown, shown - lines.begin());
    if (shown == first && !mark.note.empty()) marks.AddComment(*match.line, mark.note);
    if (shown->number == 0 || mark.end < shown->start) continue;
    marks.AddPassage(*match.line, match.OffsetOf(std::max(mark.start, shown->start) - shown->start),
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
  const LineFinder finder(document, marks, lines);
  for (const EbookMark& mark : ReadAnnotations(file)) {
    if (mark.start < text.size() && !marks.lines().empty()) PlaceMark(mark, lines, finder, marks);
  }
  changes = marks.Apply();
  return Result::Ok();
}

}  // namespace quorvex
