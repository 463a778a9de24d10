#pragma once

#include <map>
#include <string>

#include "document/eng_doc.h"

namespace quorvex {

// The document's user data as fields of a text: the key in braces stands for the value.

void AppendUserMacros(const CEngDoc& document, std::map<std::string, std::string>& macros);
void ExpandUserMacros(const CEngDoc& document, std::string& text);

}  // namespace quorvex
