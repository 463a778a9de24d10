#include "interchange/other_systems/cat_notes_converter.h"

#include "core/files/paths.h"
#include "interchange/other_systems/byte_cursor.h"
#include "interchange/other_systems/english_keys.h"
#include "string_ids/interchange.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

using Strokes = std::vector<EnglishKeys>;
using KeyOrder = EnglishKeys (*)(std::string_view);

constexpr std::size_t kKeyBytesInFile = 3;

Strokes ReadRecords(std::string_view file, std::size_t start, std::size_t size,
                    KeyOrder order = KeysInOrder) {
  Strokes strokes;
  ByteCursor in(file, start);
  if (in.left() < kKeyBytesInFile) return strokes;
  while (!in.AtEnd()) strokes.push_back(order(in.Take(size)));
  return strokes;
}

/// Reads strokes that each follow one of the tags. What else stands between them is skipped.
Strokes ReadTagged(std::string_view file, std::string_view tags, std::size_t size = kKeyBytesInFile,
                   KeyOrder order = KeysInOrder) {
  Strokes strokes;
  for (ByteCursor in(file); in.TakeUpTo(tags), in.Take(), !in.AtEnd();) {
    strokes.push_back(order(in.Take(size)));
  }
  return strokes;
}

EnglishKeys KeysOfTomCatRecord(std::string_view record) {
  return KeysOfTomCatBytes(record.substr(1));
}

Strokes ReadXec2001Notes(std::string_view file) { return ReadRecords(file, 32, 3); }
Strokes ReadOmniCatNotes(std::string_view file) {
  return ReadRecords(file, 0, 3, KeysOfOmniCatBytes);
}
Strokes ReadMaestroNotes(std::string_view file) { return ReadTagged(file, "\x03"); }
Strokes ReadCimarronNotes(std::string_view file) {
  return ReadTagged(file, "\xA0", 4, KeysOfSixBitBytes);
}
Strokes ReadAdvoCatNotes(std::string_view file) { return ReadRecords(file, 0, 4); }
Strokes ReadAristoCatNotes(std::string_view file) { return ReadRecords(file, 128, 4); }
Strokes ReadTomCatNotes(std::string_view file) {
  return ReadRecords(file, 0, 4, KeysOfTomCatRecord);
}
Strokes ReadStenoCatNotes(std::string_view file) { return ReadTagged(file, {"\0", 1}); }
Strokes ReadTurboCatNotes(std::string_view file) { return ReadTagged(file, "\xF0\xF8"); }
Strokes ReadIntelliCatNotes(std::string_view file) { return ReadRecords(file, 0, 3); }
Strokes ReadCaseCatalystNotes(std::string_view file) {
  if (file.starts_with("SGCAT32")) return ReadRecords(file, 640, 8, KeysOfOmniCatBytes);
  return ReadRecords(file, 160, file.starts_with("SWATS") ? 7 : 3);
}

using NotesReader = Strokes (*)(std::string_view);

NotesReader FindReader(int system) {
  constexpr std::pair<int, NotesReader> kReaders[] = {
      {str::kSystemPremierPowerOzpc, UnpackKeyBanks},
      {str::kSystemXec2001, ReadXec2001Notes},
      {str::kSystemOmnicat, ReadOmniCatNotes},
      {str::kSystemMaestro, ReadMaestroNotes},
      {str::kSystemCimarronPc, ReadCimarronNotes},
      {str::kSystemAdvocat, ReadAdvoCatNotes},
      {str::kSystemAristocat, ReadAristoCatNotes},
      {str::kSystemTomcat, ReadTomCatNotes},
      {str::kSystemStenocat, ReadStenoCatNotes},
      {str::kSystemTurbocat, ReadTurboCatNotes},
      {str::kSystemCaseCatalyst, ReadCaseCatalystNotes},
      {str::kSystemIntellicat, ReadIntelliCatNotes}};
  for (const auto& [known, reader] : kReaders) {
    if (known == system) return reader;
  }
  return nullptr;
}

std::string WriteOurNotes(const Strokes& strokes, LayoutId layout) {
  std::string notes(StrokeFile::kMark);
  notes.reserve(notes.size() + strokes.size() * sizeof(StrokeRecord));
  for (const EnglishKeys keys : strokes) {
    TimedStroke stroke;
    stroke.stroke = {.layout = layout, .keys = ToStenoKeys(keys)};
    const StrokeRecord record = ToStrokeRecord(stroke);
    notes.append(reinterpret_cast<const char*>(record.data()), record.size());
  }
  return notes;
}

std::string WriteStenturaNotes(std::string_view notes) {
  constexpr std::size_t kKeysInRecord = 2;
  constexpr unsigned kStrokeByte = 0xC0;
  std::string file;
  for (ByteCursor in(notes, StrokeFile::kMark.size()); in.left() >= sizeof(StrokeRecord);) {
    const EnglishKeys keys = KeysInOrder(in.Take(sizeof(StrokeRecord)).substr(kKeysInRecord));
    for (const int shift : {18, 12, 6, 0}) file += static_cast<char>(kStrokeByte | keys >> shift);
  }
  return file;
}

}  // namespace

bool CatNotesConverter::Knows(int system) {
  return system == str::kSystemStenturaFormat || FindReader(system) != nullptr;
}

std::string CatNotesConverter::Convert(std::string_view source, int system) const {
  if (system == str::kSystemStenturaFormat) return WriteStenturaNotes(source);
  return WriteOurNotes(FindReader(system)(source), layout_);
}

ConversionResult CatNotesConverter::Convert(const std::filesystem::path& source,
                                            const std::filesystem::path& target, int system) const {
  if (!Knows(system)) return ConversionResult::UndefinedSystem(source);
  std::string_view problem;
  const ConversionResult result =
      ConvertFile(source, target, [&](std::string_view content) -> std::optional<std::string> {
        const bool is_export = system == str::kSystemStenturaFormat;
        if (StrokeFile::IsNotes(content) != is_export) {
          problem = is_export ? " is no notes file of Quorvex." : " is a notes file of Quorvex.";
          return std::nullopt;
        }
        std::string converted = Convert(content, system);
        if (is_export || converted != StrokeFile::kMark) return converted;
        problem = " holds no strokes.";
        return std::nullopt;
      });
  if (problem.empty()) return result;
  return {Result::Failure(PathText(source).append(problem))};
}

}  // namespace quorvex
