#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// A piece of a transcript, up to and without its end.
struct Stretch {
  CDocHandle start;
  CDocHandle end;
};

}  // namespace quorvex
