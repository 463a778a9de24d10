#pragma once

#include "windows/frame/child_frame.h"

namespace quorvex {

class DocumentWindows;

/// Lets the user choose files of a kind and opens them. Null when none was opened.
ChildFrame* PickAndOpen(DocumentWindows& windows, DocumentKind kind);

}  // namespace quorvex
