#pragma once

#include <random>
#include <string>
#include <vector>

#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/model/text_codes.h"

namespace quorvex {

/// Questions and answers with the strokes in which they were written. For the same arguments the
/// result is always the same. 8,000 paragraphs with 12 words each are a long day in court.
inline std::vector<ParagraphContent> MakeParagraphs(int paragraphs, int words = 12) {
  constexpr const char16_t* kWords[] = {u"you",   u"saw",    u"the",     u"car",    u"before",
                                        u"it",    u"came",   u"to",      u"a",      u"stop",
                                        u"Smith", u"didn't", u"January", u"street", u"accident"};
  std::mt19937 random(4711);
  std::vector<ParagraphContent> result;
  int strokes = 0;
  for (int i = 0; i < paragraphs; ++i) {
    ParagraphContent& paragraph = result.emplace_back();
    paragraph.id = i + 1;
    paragraph.attributes.format = i % 2 == 0 ? kQuestionFormat : kAnswerFormat;
    paragraph.attributes.spacing = 2;
    paragraph.attributes.time = {MsToTimeBytes(32400000 + i * 3000), i * 3000};
    paragraph.text = EncodeCode(kTypeCode, kPlainText);
    for (int word = 0; word < words; ++word, ++strokes) {
      if (word > 0) paragraph.text += u' ';
      paragraph.text += EncodeCode(kStrokesCode, 1);
      const bool untranslated = random() % 50 == 0;
      if (untranslated) paragraph.text += EncodeCode(kTypeCode, kUntranslated);
      paragraph.text += kWords[random() % std::size(kWords)];
      if (untranslated) paragraph.text += EncodeCode(kTypeCode, kPlainText);
      ParagraphUnit& unit = paragraph.units.emplace_back();
      for (int key = 0; key < 5; ++key) unit.keys.Set(2 + static_cast<int>(random() % 22));
      unit.time = MsToTimeBytes(32400000 + strokes * 250);
      unit.milliseconds = strokes * 250;
    }
    paragraph.text += i % 2 == 0 ? u'?' : u'.';
  }
  return result;
}

}  // namespace quorvex
