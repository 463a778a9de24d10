#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Whether the user may be asked for a job's name when it closes. A command that closes the job to
/// work with its files turns this off, since the files have to stay where they are.
struct JobNaming {
  explicit JobNaming(CEngDoc&) {}
  bool is_asked = true;
};

}  // namespace quorvex
