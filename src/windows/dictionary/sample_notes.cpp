#include "windows/dictionary/sample_notes.h"

#include <QFile>
#include <sstream>

#include "core/files/paths.h"
#include "core/time/clock.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

constexpr std::int32_t kStart = 10 * 60 * 60 * 1000;  // the notes begin at ten in the morning
constexpr std::int32_t kMillisecondsAStroke = 400;

std::vector<StrokeRecord> SampleStrokes() {
  QFile file(QStringLiteral(":/dictionary/sample.txt"));
  if (!file.open(QIODevice::ReadOnly)) return {};
  std::vector<StrokeRecord> records;
  std::istringstream lines(file.readAll().toStdString());
  for (std::string line; std::getline(lines, line);) {
    if (line.starts_with('#')) continue;
    std::istringstream words(line);
    for (std::string steno; words >> steno;) {
      TimedStroke stroke;
      stroke.stroke.keys = KeysAt(EncodeStenoText(kStandardLayout, steno), 0);
      stroke.milliseconds = static_cast<std::int32_t>(records.size()) * kMillisecondsAStroke;
      stroke.time = MsToTimeBytes(kStart + stroke.milliseconds);
      records.push_back(ToStrokeRecord(stroke));
    }
  }
  return records;
}

}  // namespace

Result MakeSampleNotes(const std::filesystem::path& path) {
  if (PathExists(path)) return Result::Ok();
  StrokeFile file;
  bool is_notes = false;
  Result result = file.Open(path, is_notes);
  if (result) file.Write(0, SampleStrokes(), result);
  return result;
}

}  // namespace quorvex
