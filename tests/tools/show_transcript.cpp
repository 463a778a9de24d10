// Shows scripts what a transcript file holds: the number of its strokes, then a line for each
// paragraph.
//
//   show_transcript Smith.qvx

#include <algorithm>
#include <iostream>

#include "core/files/files.h"
#include "core/text/code_page.h"
#include "document/files/transcript_file.h"
#include "document/model/text_codes.h"

int main(int argc, char** argv) {
  std::string content;
  quorvex::TranscriptData data;
  quorvex::Result read = quorvex::ReadWholeFile(argc == 2 ? argv[1] : "", content);
  if (read) read = quorvex::ReadTranscript(content, data);
  if (!read) {
    std::cerr << read.reason() << "\n";
    return 1;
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
