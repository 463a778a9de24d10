#pragma once

#include "document/model/doc_handle.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// The state in which the text before a position has left the output stage, as far as the text
/// tells: whether a sentence goes on, who asks the questions, what is due before the next word.
TranState ReadStateOfText(const CDocHandle& end);

}  // namespace quorvex
