#include "translation/text/late_text.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "document/model/text_codes.h"

namespace quorvex {

namespace {

/// Whether its place is that of other text now.
bool IsDeleted(const UnfinishedText::Text& text) { return !IsTypedText(text.first.GetTextType()); }

LivePieces ReadPieces(const CEngDoc& document, const UnfinishedText::Text& text) {
  CParagraph& paragraph = text.first.GetParagraph();
  if (IsDeleted(text)) return {};
  if (text.is_aside) return ReadLivePieces(document, {&paragraph, 0}, paragraph);
  const int first = text.first.index();
  LivePieces pieces = ReadLivePieces(document, FindLineBefore(document, paragraph, first),
                                     paragraph, text.last.index() + 1);
  std::erase_if(pieces, [&text](const LivePiece& piece) {
    return piece.kind != LivePiece::kCharacter || !text.Holds(*piece.paragraph, piece.index);
  });
  if (!pieces.empty()) {
    pieces.insert(pieces.begin(), {LivePiece::kCharacter, &paragraph, first, u' '});
  }
  return pieces;
}

}  // namespace

LivePieces LateText::PassOver(std::span<const LivePiece> live, const CDocHandle& sent) {
  std::vector<UnfinishedText::Text>& texts = document_.Get<UnfinishedText>().texts;
  std::erase_if(texts, IsDeleted);
  // Nor does the end of a text go out whose beginning was passed over.
  const auto is_passed_over = [&](const LivePiece& piece) {
    return std::ranges::any_of(texts, [&](const UnfinishedText::Text& text) {
      return text.Holds(*piece.paragraph, piece.index) &&
             (text.first.IsAtOrBefore(sent) || text.IsInWork());
    });
  };
  LivePieces finished;
  for (const LivePiece& piece : live) {
    if (!is_passed_over(piece)) {
      finished.push_back(piece);
    } else if (!finished.empty() && finished.back().IsBlank()) {
      finished.pop_back();  // the one in front of the text
    }
  }
  std::erase_if(texts, [&finished](const UnfinishedText::Text& text) {
    return std::ranges::any_of(finished, [&text](const LivePiece& piece) {
      return text.Holds(*piece.paragraph, piece.index);
    });
  });
  return finished;
}

LivePieces LateText::TakeDue(const LivePiece* next, const CDocHandle& sent) {
  const bool ends_paragraph = !next || next->kind == LivePiece::kParagraphBreak;
  if (!ends_paragraph && !next->IsBlank()) return {};
  LivePieces due;
  const auto is_due = [&](const UnfinishedText::Text& text) {
    if (!text.first.IsAtOrBefore(sent)) return false;
    const bool is_in_work = next && text.IsInWork();
    return text.is_aside ? ends_paragraph && !is_in_work : ends_paragraph || !is_in_work;
  };
  std::erase_if(document_.Get<UnfinishedText>().texts, [&](const UnfinishedText::Text& text) {
    if (!is_due(text)) return false;
    if (!text.is_aside && text.first.paragraph() != sent.paragraph()) return true;
    LivePieces pieces = ReadPieces(document_, text);
    sent_.push_back({text, ++last_number_});
    for (LivePiece& piece : pieces) piece.late = last_number_;
    std::ranges::move(pieces, std::back_inserter(due));
    return true;
  });
  constexpr std::size_t kMostSent = 10;
  if (sent_.size() > kMostSent) sent_.erase(sent_.begin(), sent_.end() - kMostSent);
  return due;
}

void LateText::PutBack(const LivePieces& erased) {
  std::vector<UnfinishedText::Text> back;
  std::erase_if(sent_, [&](const Sent& sent) {
    const bool is_erased = std::ranges::find(erased, sent.number, &LivePiece::late) != erased.end();
    if (is_erased) back.push_back(sent.text);
    return is_erased;
  });
  std::vector<UnfinishedText::Text>& texts = document_.Get<UnfinishedText>().texts;
  texts.insert(texts.begin(), back.begin(), back.end());
}

void LateText::Clear() {
  document_.Get<UnfinishedText>().texts.clear();
  sent_.clear();
}

}  // namespace quorvex
