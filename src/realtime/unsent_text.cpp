#include "realtime/unsent_text.h"

#include <algorithm>

#include "document/eng_doc.h"
#include "realtime/air_lines.h"

namespace quorvex {

namespace {

/// Far more than anybody holds back on purpose, and little enough to be kept at each stroke.
constexpr int kMostCharacters = 5000;

/// The character from which there are so many to the end; none when the transcript has fewer.
std::optional<CDocHandle> FindFromEnd(CEngDoc& document, int to_end) {
  for (CParagraph* at = &document.GetLastParagraph(); at && to_end > 0; at = at->Previous()) {
    for (int i = at->GetTextLength() - 1; i >= 0; --i) {
      if (at->text().IsTextAt(i) && --to_end == 0) return CDocHandle(document, *at, i);
    }
  }
  return {};
}

bool MarkOnAir(CParagraph& paragraph, int index, const std::u16string& text) {
  if (!paragraph.GetPlainText(index).starts_with(text)) return false;
  AirMarks on_air;
  on_air.ReplaceLive(CodedText(), 0, 0, text, AirMark::kOnAir);
  int left = static_cast<int>(text.size());
  for (int i = index; left > 0; ++i) {
    if (!paragraph.text().IsTextAt(i)) continue;
    paragraph.TakeAirMarks(on_air, 0, 1, i);
    --left;
  }
  return true;
}

}  // namespace

std::vector<UnsentText> ReadUnsentText(const CDocHandle& sent) {
  std::vector<UnsentText> unsent;
  int to_end = 0, found = 0;
  for (const CParagraph* at = &sent.GetDocument().GetLastParagraph(); at; at = at->Previous()) {
    const int last_sent = at == sent.paragraph() ? sent.GetCharIndex() : -1;
    bool goes_on = false;
    for (int i = at->GetTextLength() - 1; i > last_sent && found < kMostCharacters; --i) {
      if (!at->text().IsTextAt(i)) continue;
      ++to_end;
      const bool was_on_air = at->air().At(i) == AirMark::kOnAir;
      if (was_on_air && !goes_on) unsent.emplace_back();
      goes_on = was_on_air;
      if (!was_on_air) continue;
      unsent.back().to_end = to_end;
      unsent.back().text += at->GetCharAt(i);
      ++found;
    }
    if (at == sent.paragraph() || found == kMostCharacters) break;
  }
  for (UnsentText& each : unsent) std::ranges::reverse(each.text);
  return unsent;
}

std::optional<CDocHandle> FindUnsentText(CEngDoc& document, const std::vector<UnsentText>& unsent) {
  std::optional<CDocHandle> sent;
  for (const UnsentText& each : unsent) {
    std::optional<CDocHandle> at = FindFromEnd(document, each.to_end);
    if (!at || !MarkOnAir(at->GetParagraph(), at->index(), each.text)) continue;
    at->SetIndex(at->GetParagraph().text().PreviousText(at->index()));
    sent = at;
  }
  return sent;
}

CDocHandle FindLastUnknown(const CDocHandle& from) {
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

void ForgetAirMarks(const CDocHandle& from, const CDocHandle& to) {
  for (CParagraph* at = from.paragraph(); at; at = at->Next()) {
    const int first = at == from.paragraph() ? from.GetCharIndex() + 1 : 0;
    const int end = at == to.paragraph() ? to.GetCharIndex() + 1 : at->GetTextLength();
    at->TakeAirMarks({}, first, end - first, first);
    if (at == to.paragraph()) return;
  }
}

}  // namespace quorvex
