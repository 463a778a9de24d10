// Shows scripts what a transcript file holds: the number of its strokes, then a line for each
// paragraph.
//
//   show_transcript Smith.qvx
//   show_transcript Smith.qvx --steno    a line for each translation: "catalog=KAT/HROG"
//   show_transcript Smith.qvx --times    a line for each stroke: its millisecond of the day, its
//                                        steno, its audio stamp

#include <algorithm>
#include <iostream>
#include <map>

#include "core/files/files.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/files/transcript_file.h"
#include "document/model/coded_text.h"
#include "document/model/text_codes.h"

namespace {

void ShowSteno(const quorvex::ParagraphContent& paragraph) {
  quorvex::CodedText text;
  text.Replace(0, 0, paragraph.text);
  std::vector<quorvex::ParagraphUnit> units(paragraph.units.begin(), paragraph.units.end());
  std::erase_if(units, [](const auto& unit) { return !unit.IsCounted(); });

  std::map<std::pair<int, int>, std::u16string> words;
  for (int at = text.SkipCodes(0); at < text.size(); at = text.NextText(at)) {
    const quorvex::StrokeRange strokes = text.StrokesAt(at, paragraph.attributes.strokes);
    if (text.At(at) != u' ') words[{strokes.first, strokes.end()}] += text.At(at);
  }
  for (const auto& [strokes, word] : words) {
    std::cout << quorvex::WideToUtf8(word) << "=";
    for (int i = strokes.first; i < std::min<int>(strokes.second, units.size()); ++i) {
      std::cout << (i > strokes.first ? "/" : "") << StrokeText(units[i].layout, units[i].keys);
    }
    std::cout << "\n";
  }
}

void ShowTimes(const quorvex::ParagraphContent& paragraph) {
  for (const quorvex::ParagraphUnit& unit : paragraph.units) {
    if (!unit.IsCounted()) continue;
    std::cout << quorvex::TimeBytesToMs(unit.time) << " " << StrokeText(unit.layout, unit.keys)
              << " " << unit.milliseconds << "\n";
  }
}

}  // namespace

int main(int argc, char** argv) {
  std::string content;
  quorvex::TranscriptData data;
  quorvex::Result read = quorvex::ReadWholeFile(argc >= 2 ? argv[1] : "", content);
  if (read) read = quorvex::ReadTranscript(content, data);
  if (!read) {
    std::cerr << read.reason() << "\n";
    return 1;
  }
  if (argc > 2 && std::string_view(argv[2]) == "--steno") {
    for (const quorvex::StoredParagraph& paragraph : data.paragraphs) ShowSteno(paragraph.content);
    return 0;
  }
  if (argc > 2 && std::string_view(argv[2]) == "--times") {
    for (const quorvex::StoredParagraph& paragraph : data.paragraphs) ShowTimes(paragraph.content);
    return 0;
  }
  if (argc > 2 && std::string_view(argv[2]) == "--labels") {
    for (const quorvex::StoredParagraph& paragraph : data.paragraphs) {
      const auto label = static_cast<std::size_t>(paragraph.content.attributes.label);
      if (label < data.header.labels.size())
        std::cout << quorvex::WideToUtf8(data.header.labels[label]);
      std::cout << "\n";
    }
    return 0;
  }
  std::size_t strokes = 0;
  for (const quorvex::StoredParagraph& paragraph : data.paragraphs) {
    strokes += paragraph.content.units.size();
  }
  std::cout << strokes << "\n";
  for (const quorvex::StoredParagraph& paragraph : data.paragraphs) {
    std::u16string text = paragraph.content.text;
    std::erase_if(text, [](char16_t unit) { return !quorvex::IsText(unit); });
    std::cout << quorvex::WideToUtf8(text) << "\n";
  }
}
