#pragma once

#include <string>
#include <string_view>

namespace quorvex {

class CEngDoc;

/// A line "NAME=value" for each, by name.
std::u16string GetJobVariablesText(const CEngDoc& document);
/// Replaces all of them; of two with one name the later counts. Returns the lines that have no "="
/// and are left out.
std::u16string SetJobVariablesText(CEngDoc& document, std::u16string_view text);

}  // namespace quorvex
