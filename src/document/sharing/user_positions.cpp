#include "document/sharing/user_positions.h"

#include <algorithm>

#include "document/editing/pending_changes.h"
#include "document/editing/unfinished_text.h"
#include "document/eng_doc.h"

namespace quorvex {

namespace {
constexpr std::size_t kMostUsers = 256;
}

const CDocHandle* GetNamedPosition(const CEngDoc& document, const std::u16string& user) {
  const UserPositions* const users = document.Find<UserPositions>();
  if (!users) return nullptr;
  const auto found = users->positions.find(user);
  return found == users->positions.end() ? nullptr : &found->second;
}

void ApplyUserPosition(CEngDoc& document, const std::u16string& user, int paragraph, int index) {
  CParagraph* const found = document.GetParagraphById(paragraph);
  if (!found) return;
  const CDocHandle at(document, *found, std::clamp(index, -1, found->GetTextLength()));
  auto& positions = document.Get<UserPositions>().positions;
  if (const CDocHandle* const before = GetNamedPosition(document, user)) {
    if (*before == at) return;
    if (before->paragraph() != found) RefreshOutputs(*before);
  } else if (positions.size() >= kMostUsers) {
    return;
  }
  positions.insert_or_assign(user, at);
  document.Get<UnfinishedText>().OnCursorMoved(at, user);
  document.UpdateAllViews(UpdateHint::kLayout);
}

}  // namespace quorvex
