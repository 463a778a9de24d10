#pragma once

#include <memory>

#include "document/eng_doc.h"

namespace quorvex {

/// Some pages of an invented deposition in the user's formats, to show how a style looks.
std::unique_ptr<CEngDoc> MakeSampleTranscript(const CUserSet& user);

}  // namespace quorvex
