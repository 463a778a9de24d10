#include "document/files/save_history.h"

#include <algorithm>

#include "core/text/strings.h"
#include "document/eng_doc.h"

namespace quorvex {
namespace {

constexpr std::size_t kMostOpenings = 200;

}  // namespace

SaveHistory::SaveHistory(std::u16string_view text) {
  for (const std::u16string& opening : SplitString(text, u' ')) {
    const std::size_t dash = opening.find(u'-');
    const int first = WStringToInt(opening.substr(0, dash));
    const int last = dash == opening.npos ? first : WStringToInt(opening.substr(dash + 1));
    if (first > 0 && last >= first) openings_.push_back({first, last});
  }
}

SaveHistory::SaveHistory(const CEngDoc& transcript)
    : SaveHistory(transcript.GetInfoString(DocInfoKey::kSaves)) {}

bool SaveHistory::Includes(const SaveHistory& other) const {
  if (!other.IsKnown() || openings_.size() >= kMostOpenings) return true;
  const Opening& its = other.openings_.back();
  return std::ranges::any_of(openings_, [&its](const Opening& opening) {
    return opening.first == its.first && opening.last >= its.last;
  });
}

bool SaveHistory::IsOfSameOpening(const SaveHistory& other) const {
  return !IsKnown() || !other.IsKnown() || openings_.back().first == other.openings_.back().first;
}

void SaveHistory::Add(int first, int save) {
  if (openings_.empty() || openings_.back().first != first) openings_.push_back({first, first});
  openings_.back().last = save;
}

void SaveHistory::Add(const SaveHistory& other) {
  std::vector<Opening> added;
  for (const Opening& its : other.openings_) {
    const auto own = std::ranges::find(openings_, its.first, &Opening::first);
    if (own == openings_.end()) {
      added.push_back(its);
    } else {
      own->last = std::max(own->last, its.last);
    }
  }
  // The last one tells which text this is.
  openings_.insert(openings_.empty() ? openings_.end() : openings_.end() - 1, added.begin(),
                   added.end());
}

void SaveHistory::KeepIn(CEngDoc& transcript) const {
  std::u16string text;
  const std::size_t left_out = openings_.size() - std::min(openings_.size(), kMostOpenings);
  for (std::size_t i = left_out; i < openings_.size(); ++i) {
    const auto& [first, last] = openings_[i];
    if (!text.empty()) text += u' ';
    text += IntToWideText(first);
    if (last > first) text += u'-' + IntToWideText(last);
  }
  transcript.SetInfoString(DocInfoKey::kSaves, text);
}

}  // namespace quorvex
