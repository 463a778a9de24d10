#pragma once

#include <string_view>
#include <xercesc/sax2/DefaultHandler.hpp>

namespace quorvex::xml {

/// Reads UTF-8 and nothing beyond it: no document type, no entity from outside. Throws what the
/// library and the handler throw.
void Parse(std::string_view text, const char* name, xercesc::DefaultHandler& handler);

}  // namespace quorvex::xml
