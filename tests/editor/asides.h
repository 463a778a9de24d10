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
    for (const std::string text : {"(pause.)", "recess", "by mr. snow:", "(so it is.)"}) {
      const bool is_beneath_heading = text.starts_with("by");
      if (!is_beneath_heading) {
        Type("<Bottom>");
        Type(text.starts_with('(') ? "<Paren>" : "<Centered>");
      }
      // A letter that is left out at first.
      const std::size_t slip = text.starts_with('(') || Pick(2) ? text.size() : text.size() - 2;
      for (std::size_t i = 0; i < text.size(); ++i) {
        if (i != slip) Type(std::string(1, text[i] == ' ' ? '_' : text[i]));
      }
      if (slip < text.size()) {
        Type("<Left>");
        Type(text.substr(slip, 1));
        Type("<End>");
      }
      asides.push_back(text);
      if (text == "recess" || Pick(2)) Type("<Return>");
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
      EXPECT_THAT(found, testing::ElementsAreArray(asides));
      ExpectByLineBeneathHeading(road.document());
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
  /// In the format that it has when nobody speaks.
  void ExpectByLineBeneathHeading(const CEngDoc& document) const {
    const CParagraph* heading = &document.GetFirstParagraph();
    while (heading && heading->GetPlainText() != u"recess") heading = heading->Next();
    ASSERT_TRUE(heading && heading->Next());
    EXPECT_EQ(heading->Next()->GetPlainText(), u"by mr. snow:");
    EXPECT_EQ(heading->Next()->GetFormat(), has_speakers ? kFixedFormat : kCenteredFormat);
  }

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

inline std::vector<std::string> SortWords(std::string text) {
  for (char& c : text) {
    if (!IsLetter(ByteToWide(c))) c = ' ';
  }
  std::vector<std::string> words = SplitString(ToLowerCase(text), ' ');
  std::erase(words, "");
  std::ranges::sort(words);
  return words;
}

}  // namespace quorvex
