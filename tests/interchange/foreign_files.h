#pragma once

#include <string>
#include <string_view>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "writers/dictionaries/little_endian.h"

namespace quorvex {

inline std::string Bytes(std::initializer_list<int> bytes) { return {bytes.begin(), bytes.end()}; }

/// Fills a text up to this length, usually with zeros.
inline std::string Padded(std::string bytes, std::size_t length, char fill = '\0') {
  bytes.resize(length, fill);
  return bytes;
}

inline std::string Little(std::uint64_t number, std::size_t size = 4) {
  std::string bytes;
  little_endian::Append(bytes, size, number);
  return bytes;
}

inline std::unique_ptr<Progress> AnyProgress() { return StartProgress(0, 0); }

/// The transcript as text, with one line for each paragraph: its format, the label if it is a
/// speaker's, and after "|" the text. Strokes are in front of what they have written ("<KAT>cat"),
/// and those that began the paragraph are in front of the "|". "[1]" begins another kind of text.
inline std::string WordsAndStrokes(CEngDoc& document) {
  std::string lines;
  for (CParagraph* paragraph = &document.GetFirstParagraph(); paragraph;
       paragraph = paragraph->Next()) {
    int next = 0;
    const auto strokes = [&](int end) {
      std::string keys;
      while (next < end) AppendKeys(keys, paragraph->GetStrokeUnit(next++).keys);
      std::string steno = keys.empty() ? "" : "<" + KeysToStenoText(kStandardLayout, keys) + ">";
      ReplaceAll(steno, "-/", "/");
      ReplaceAll(steno, "->", ">");
      return steno == "<>" ? "" : steno;
    };
    lines += std::to_string(paragraph->GetFormat());
    if (paragraph->GetFormat() == kSpeakerFormat) {
      lines += " " + WideToUtf8(document.GetPghLabel(paragraph->GetLabel()));
    }
    lines += strokes(paragraph->GetStrokes()) + "|";
    int type = kPlainText;
    for (int i = 0; i < paragraph->GetTextLength(); ++i) {
      const char16_t c = paragraph->GetCharAt(i);
      if (c == kStrokesCode) lines += strokes(paragraph->GetStrokeNumberAt(i).end());
      if (!IsText(c)) continue;
      if (const int now = paragraph->GetRunAttributesAt(i).type; now != type) {
        lines += "[" + std::to_string(type = now) + "]";
      }
      lines += c == kLockSpace ? "~" : WideToUtf8({&c, 1});
    }
    lines += '\n';
  }
  return lines;
}

/// A record of a version 8 transcript, which takes 32 bytes, and its text.
struct Version8Record {
  int code = 0;
  std::string text;
  int is_command = 0;
  int argument = 0;
  int first_stroke = 0;
  int strokes = 0;
};

inline std::string Version8Transcript(const std::vector<Version8Record>& records) {
  std::string file = Padded("", 1536) + Little(1540);
  for (const Version8Record& record : records) {
    const std::size_t next = &record == &records.back() ? 0 : file.size() + 32 + record.text.size();
    file +=
        Padded(Little(0, 2) + Little(next) + Little(0) + Little(record.text.size(), 2) +
                   Little(8 * record.first_stroke) + Little(record.strokes, 2) +
                   Bytes({0, record.code, record.is_command}) + Little(record.argument, 2) + '\2',
               32) +
        record.text;
  }
  return file;
}

/// A version 8 dictionary with a single block, which begins with the stroke S.
inline std::string Version8Dictionary(const std::string& entries) {
  return Padded(Little(1, 2) + Little(1, 2), 56) + Bytes({0x20, 0, 0, 0, 64, 0, 0, 0}) +
         Little(entries.size(), 2) + entries;
}

}  // namespace quorvex
