#pragma once

#include <functional>
#include <string>

namespace quorvex {

class CEngDoc;

/// What a guest has done that the host doesn't have yet: `document.Get<UndeliveredEdits>()`. The
/// copy's file keeps it, so that it is delivered when the next program joins the session.
struct UndeliveredEdits {
  explicit UndeliveredEdits(CEngDoc& /*document*/) {}

  std::function<std::u16string()> write;
};

}  // namespace quorvex
