#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Whether a job may be asked for its name when it closes. A command that closes it in order to
/// work with its files needs them where they are.
struct JobNaming {
  explicit JobNaming(CEngDoc&) {}
  bool is_asked = true;
};

}  // namespace quorvex
