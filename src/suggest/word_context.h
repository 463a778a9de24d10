#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

// The classes of the words or marks beside a stretch of text, as values of WordClass. Conflicts are
// learned and resolved by them.

int GetContextBeforeBlock(const CDocHandle& start);
int GetContextAfterBlock(const CDocHandle& end);

}  // namespace quorvex
