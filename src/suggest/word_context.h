#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

// What stands beside a stretch of text, as a WordClass: conflicts are learned and resolved by it.

int GetContextBeforeBlock(const CDocHandle& start);
int GetContextAfterBlock(const CDocHandle& end);

}  // namespace quorvex
