#include "interchange/older/version8_transcript.h"

#include <set>

#include "core/files/paths.h"
#include "core/text/dos_text.h"
#include "core/time/clock.h"
#include "document/editing/by_line.h"
#include "document/editing/paragraph_style.h"
#include "document/model/print_command.h"
#include "interchange/older/version8_text.h"
#include "interchange/other_systems/byte_cursor.h"
#include "interchange/other_systems/conversion.h"
#include "interchange/other_systems/english_keys.h"
#include "settings/user_set.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {
namespace {

using little_endian::Get;
using little_endian::kLong;
using little_endian::kShort;

constexpr std::size_t kFirstRecordPlace = 1536;
constexpr std::size_t kHeaderSize = 32;

/// Places in the header of a record.
enum Field : std::size_t {
  kNextRecord = 2,
  kTextLength = 10,
  kStrokesPlace = 12,
  kStrokeCount = 16,
  kOwnStrokes = 18,
  kCode = 19,
  kIsCommand = 20,
  kArgument = 21,
  kSpacing = 23,
};

std::optional<int> FormatOfCode(std::size_t code) {
  constexpr int kNone = -1;
  constexpr int kFormats[] = {0,  1,  2,  3,  7,  8,  9,  kNone, 13, 14,
                              15, 16, 17, 18, 19, 20, 21, 4,     5,  6};
  if (code >= std::size(kFormats) || kFormats[code] == kNone) return std::nullopt;
  return kFormats[code];
}

int OmitFlagsOf(int old) { return (old & 7) << 2 | (old >> 3 & 1) | (old & 0x30); }

void ApplyPrintCommand(CDocHandle& at, std::size_t code, int argument) {
  constexpr int kCommands[] = {
      kPageBreak,         kConditionalPageBreak,   kNewPageNumber,   kHeaderCommand,
      kFooterCommand,     kBeginExcerpt,           kEndExcerpt,      kOmitElements,
      kResumeElements,    kNewParagraphNumber,     kCommentCommand,  kIndexCommand,
      kCommentCommand,    kCommentCommand,         kNewVolumeNumber, kPageNumberFormatCommand,
      kAttachmentCommand, kPageNumberFormatCommand};
  at.GetParagraph().SetSpacing(2);
  if (code >= std::size(kCommands)) return;
  const int command = kCommands[code];
  if (command == kHeaderCommand || command == kFooterCommand) {
    return ApplyFormat(at, command == kHeaderCommand ? kHeaderFormat : kFooterFormat);
  }
  MakePrintCommand(at, command);
  const bool has_flags = command == kOmitElements || command == kResumeElements;
  at.GetParagraph().SetLabel(has_flags ? OmitFlagsOf(argument) : argument);
}

/// Adds a paragraph with the format of the last one, and with the time at which that one ends.
CParagraph& AddParagraph(CEngDoc& document) {
  CParagraph& last = document.GetLastParagraph();
  CParagraph& added = document.CreateParagraph(last);
  if (!last.IsPrintCommand()) added.CopyAttributes(last);
  added.SetTimeStamp(CDocHandle(document, last, last.GetTextLength()).GetTime());
  return added;
}

}  // namespace

Result C8EngFile::Open(const std::filesystem::path& path) {
  const auto companion = [&](const char* extension) {
    return SetFileExtension(PathText(path), extension);
  };
  std::string names;
  if (Result read = ReadSourceFile(StoredPath(companion("nam")), names); !read) return read;
  for (ByteCursor in(names); !in.AtEnd();) names_.emplace_back(UpToZero(in.Take(in.Take())));
  strokes_ = ReadCompanionFile(companion("trk")).value_or("");
  return ReadSourceFile(path, file_);
}

ImportedTranscript C8EngFile::ReadAll(const CEngDoc& meant_for, Progress& progress) {
  CEngDoc document(meant_for.user());
  document.EditHeader() = meant_for.header();
  progress.SetRange(0, std::ssize(file_));
  // No byte is read twice: damaged records that overlap could make any amount of text.
  std::size_t unread = file_.size();
  unread_stroke_bytes_ = strokes_.size();
  std::set<std::size_t> seen;
  std::size_t place = Get(file_, kFirstRecordPlace, kLong);
  bool is_whole = true;
  while (place != 0 && is_whole && progress.Advance(std::int64_t(file_.size() - unread))) {
    const std::string_view header = BytesAt(file_, place, kHeaderSize);
    const std::size_t length = Get(header, kTextLength, kShort);
    const std::string_view text = BytesAt(file_, place + kHeaderSize, length);
    if (header.size() < kHeaderSize || kHeaderSize + text.size() > unread || seen.contains(place)) {
      break;
    }
    CDocHandle at(document, seen.empty() ? document.GetFirstParagraph() : AddParagraph(document));
    AddStrokes(at.GetParagraph(), header, document.user().settings.translation.writer_language);
    ApplyKind(at, header);
    WriteVersion8Text(at, text);
    InsertByLine(at);
    seen.insert(place);
    unread -= kHeaderSize + text.size();
    is_whole = text.size() == length;
    place = Get(header, kNextRecord, kLong);
  }
  ImportedTranscript imported(document.header(), document.GetParagraphs());
  imported.stopped_short = place != 0 || !is_whole;
  return imported;
}

void C8EngFile::AddStrokes(CParagraph& paragraph, std::string_view header, LayoutId layout) {
  constexpr std::size_t kRecord = 8;
  paragraph.SetStrokes(ByteAt(header, kOwnStrokes));
  const std::size_t wanted = Get(header, kStrokeCount, kShort) * kRecord;
  ByteCursor in(
      BytesAt(strokes_, Get(header, kStrokesPlace, kLong), std::min(wanted, unread_stroke_bytes_)));
  unread_stroke_bytes_ -= in.left();
  while (in.left() >= kRecord) {
    in.Take();
    ParagraphUnit unit;
    unit.layout = layout;
    unit.keys = ToStenoKeys(KeysInOrder(in.Take(3)));
    unit.time = {in.Take(), in.Take(), in.Take(), FramesToHundredths(in.Take())};
    const std::int32_t now = TimeBytesToMs(unit.time);
    if (first_time_.value_or(0) == 0) first_time_ = now;
    // A job may go on past midnight.
    unit.milliseconds = now - *first_time_ + (*first_time_ - now > kDayMs / 2 ? kDayMs : 0);
    if (paragraph.GetUnitCount() == 0) paragraph.SetTimeStamp({unit.time, unit.milliseconds});
    paragraph.AppendUnit(unit);
  }
}

void C8EngFile::ApplyKind(CDocHandle& at, std::string_view header) const {
  const std::size_t code = ByteAt(header, kCode);
  const std::size_t argument = Get(header, kArgument, kShort);
  if (ByteAt(header, kIsCommand) != 0) {
    return ApplyPrintCommand(at, code, static_cast<int>(argument));
  }
  const std::optional<int> format = FormatOfCode(code);
  if (format) ApplyFormat(at, *format);
  if (format == kSpeakerFormat && argument < names_.size()) {
    SetSpeakerLabel(at, DosToWide(names_[argument]));
  }
  at.GetParagraph().SetSpacing(ByteAt(header, kSpacing));
}

}  // namespace quorvex
