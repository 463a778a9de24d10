#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/text/strings.h"
#include "translation/road.h"

namespace quorvex {
namespace {

std::string ReadLines(const std::filesystem::path& path) {
  std::string text;
  EXPECT_TRUE(ReadWholeFile(path, text));
  return text;
}

/// The dictionary of a new reporter, in the form that Road reads.
std::string StarterLines() {
  std::string lines;
  for (const std::string& line :
       SplitString(ReadLines(TEST_DATA "/../../resources/dictionary/starter.txt"), '\n')) {
    const auto tab = line.find('\t');
    if (line.starts_with('#') || tab == std::string::npos) continue;
    lines += line.substr(0, tab) + " = " + line.substr(tab + 1) + '\n';
  }
  return lines;
}

// A morning in court, written with the dictionary that everybody starts with. What should come of
// it was written down by hand.
TEST(Testimony, ReadsAsTheClerkExpects) {
  const std::filesystem::path data = std::filesystem::path(TEST_DATA) / "testimony";
  Road road(StarterLines());
  road.Define(ReadLines(data / "names.txt"));
  const std::string strokes = ReadLines(data / "strokes.txt");
  const auto expected = SplitString(TrimBlanks(ReadLines(data / "expected.txt")), '\n');

  road.TranslateNotes(strokes);
  EXPECT_THAT(road.Paragraphs(), testing::ElementsAreArray(expected));

  road.StartAgain();
  road.Write(strokes);
  road.End();
  EXPECT_THAT(road.Paragraphs(), testing::ElementsAreArray(expected));
  std::string on_record = road.StrokesInTranscript();
  std::erase(on_record, '!');
  EXPECT_EQ(on_record, road.StrokesInNotes());
}

}  // namespace
}  // namespace quorvex
