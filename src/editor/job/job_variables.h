#pragma once

#include <string>
#include <string_view>

namespace quorvex {

class CEngDoc;

/// All job variables, sorted by name, with a line "NAME=value" for each.
std::u16string GetJobVariablesText(const CEngDoc& document);
/// Replaces all job variables by these lines. If a name occurs twice, the second value counts.
/// Lines without "=" are left out and returned.
std::u16string SetJobVariablesText(CEngDoc& document, std::u16string_view text);

}  // namespace quorvex
