#include "realtime/unsent_text.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "realtime/air_lines.h"

namespace quorvex {

namespace {

/// Far more than anybody holds back on purpose, and little enough to be kept at each stroke.
constexpr std::size_t kMostCharacters = 5000;

}  // namespace

UnsentText ReadUnsentText(const CDocHandle& sent) {
  UnsentText unsent;
  std::size_t kept = 0;
  for (const CParagraph* at = &sent.GetDocument().GetLastParagraph(); at; at = at->Previous()) {
    const int last_sent = at == sent.paragraph() ? sent.GetCharIndex() : -1;
    std::vector<HeldParagraph::Word> waiting;
    int character = 0;
    bool goes_on = false;
    for (int i = 0; i < at->GetTextLength(); ++i) {
      if (!at->text().IsTextAt(i)) continue;
      const bool waits = i > last_sent && at->air().At(i) == AirMark::kOnAir;
      if (waits && !goes_on) waiting.push_back({0, character, character});
      ++character;
      if (waits) waiting.back().end = character;
      goes_on = waits;
    }
    if (!waiting.empty()) {
      const int time = TimeBytesToMs(at->GetTimeStamp().time);
      unsent.push_back({at->GetId(), {time, at->GetPlainText(), std::move(waiting)}});
      kept += unsent.back().second.text.size();
    }
    if (at == sent.paragraph() || kept >= kMostCharacters) break;
  }
  return unsent;
}

bool HoldsWords(const UnsentText& unsent) {
  return std::ranges::any_of(unsent, [](const auto& waiting) {
    const HeldParagraph& paragraph = waiting.second;
    return std::ranges::any_of(paragraph.words, [&paragraph](const HeldParagraph::Word& word) {
      const auto from = paragraph.text.begin() + word.begin;
      return std::any_of(from, from + word.end - word.begin,
                         [](char16_t c) { return c != u' ' && !IsMarkOfWord(c); });
    });
  });
}

CDocHandle FindEndBeforeLiveText(const CDocHandle& from) {
  CDocHandle last(from);
  while (true) {
    const CParagraph& paragraph = last.GetParagraph();
    for (int i = last.GetCharIndex() + 1; i < paragraph.GetTextLength(); ++i) {
      if (HoldsLiveText(paragraph, i, i + 1)) return last;
      last.SetCharIndex(i);
    }
    if (last.IsLastParagraph()) return last;
    last.MoveTo(*paragraph.Next(), -1);
  }
}

}  // namespace quorvex
