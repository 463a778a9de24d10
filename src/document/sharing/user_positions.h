#pragma once

#include <map>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Where the others of a shared session are, by their ids: `document.Get<UserPositions>()`.
struct UserPositions {
  explicit UserPositions(CEngDoc& /*document*/) {}

  std::map<std::u16string, CDocHandle> positions;
};

/// None until the user has said where the cursor is.
const CDocHandle* GetNamedPosition(const CEngDoc& document, const std::u16string& user);

/// The paragraph that the user leaves goes to the realtime outputs.
void ApplyUserPosition(CEngDoc& document, const std::u16string& user, int paragraph, int index);

}  // namespace quorvex
