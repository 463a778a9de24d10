#pragma once

#include <map>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// The cursors of the other members of a shared session, by their ids:
/// `document.Get<UserPositions>()`.
struct UserPositions {
  explicit UserPositions(CEngDoc& /*document*/) {}

  std::map<std::u16string, CDocHandle> positions;
};

/// The cursor of a member; null until he has sent it.
const CDocHandle* GetNamedPosition(const CEngDoc& document, const std::u16string& user);

/// Moves a member's cursor. The paragraph that it leaves is sent to the realtime outputs.
void ApplyUserPosition(CEngDoc& document, const std::u16string& user, int paragraph, int index);

}  // namespace quorvex
