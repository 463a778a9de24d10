#pragma once

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "translation/road.h"

namespace quorvex {

/// People speak while somebody types headings and parentheticals at the live end. Every second job
/// has no names of speakers.
struct AsideScript {
  explicit AsideScript(unsigned seed) : has_speakers(seed % 2 == 0), random_(seed) {
    for (int i = 0; i < 3; ++i) Speak();
    for (const char* const text : {"(pause.)", "recess", "(so it is.)", "by mr. snow:"}) {
      Type("<Bottom>");
      Type(text[0] == '(' ? "<Paren>" : "<Centered>");
      for (const char letter : std::string(text))
        Type(std::string(1, letter == ' ' ? '_' : letter));
      if (Pick(2)) Type("<Return>");
      asides.emplace_back(text);
      for (int strokes = Pick(9); strokes > 0; --strokes) Speak();
    }
    while (!ends_turn_) Speak();
  }

  /// What people have said, and who, without what was typed. Fails if that isn't whole. Marks count
  /// where somebody else begins: an aside closes the sentence before it.
  std::string ReadTestimony(const Road& road) const {
    std::string all;
    std::vector<std::string> found;
    for (const std::string& paragraph : road.Paragraphs()) {
      if (std::ranges::count(asides, paragraph) > 0) {
        found.push_back(paragraph);
        continue;
      }
      if (paragraph.empty()) continue;
      const bool has_label = paragraph.size() > 1 && IsUpperLetter(ByteToWide(paragraph[1]));
      const bool names_speaker =
          has_label || paragraph.starts_with("Q ") || paragraph.starts_with("A ");
      if (has_speakers && !names_speaker) EraseMarkAtEnd(all);
      all += (names_speaker ? " | " : " ") + paragraph;
    }
    if (!found.empty()) {
      EXPECT_THAT(found, testing::UnorderedElementsAreArray(asides));
    }
    std::string testimony;
    for (const char c : ToLowerCase(all)) {
      if (c != ' ' || !testimony.ends_with(' ')) testimony += c;
    }
    return testimony;
  }

  const bool has_speakers;
  std::vector<std::string> steps;   ///< strokes, keys and letters
  std::vector<std::string> said;    ///< the strokes alone
  std::vector<std::string> asides;  ///< what is typed

 private:
  int Pick(int count) { return static_cast<int>(random_() % count); }

  static void EraseMarkAtEnd(std::string& text) {
    if (!text.empty() && IsOneOf(ByteToWide(text.back()), u".?")) text.pop_back();
  }

  void Type(std::string key) {
    steps.push_back(std::move(key));
    for (int strokes = std::max(Pick(6) - 3, 0); strokes > 0; --strokes) Speak();
    if (Pick(12) == 0) steps.emplace_back(Pick(2) ? "<Pause>" : "<Moment>");
  }

  /// The next stroke of a sentence. Others answer or go on behind its end.
  void Speak() {
    std::string stroke = Pick(2) ? "KAT" : "TKOG";
    if (ends_turn_) {
      const char* const speakers[] = {"STKPWHR", "-FRPBLGTS", "STHORT"};
      const int next = (speaker_ + 1 + Pick(2)) % 3;
      stroke = has_speakers ? speakers[speaker_ = next] : "PAR";
      words_ = 0;
    } else if (words_ > Pick(4) + 1) {
      stroke = Pick(2) ? "-FPLT" : "STPH";
      words_ = 0;
      ends_turn_ = true;
      return Add(stroke);
    } else {
      ++words_;
    }
    ends_turn_ = false;
    Add(stroke);
  }
  void Add(const std::string& stroke) {
    steps.push_back(stroke);
    said.push_back(stroke);
  }

  std::mt19937 random_;
  int speaker_ = 0;
  int words_ = 0;
  bool ends_turn_ = true;
};

}  // namespace quorvex
