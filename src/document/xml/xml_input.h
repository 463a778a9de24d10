#pragma once

#include <string_view>
#include <xercesc/sax2/DefaultHandler.hpp>

namespace quorvex::xml {

/// Parses XML in UTF-8. Document types and outside entities are refused. Exceptions of the library
/// and the handler are passed on.
void Parse(std::string_view text, const char* name, xercesc::DefaultHandler& handler);

}  // namespace quorvex::xml
