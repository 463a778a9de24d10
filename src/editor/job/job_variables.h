#pragma once

#include <string>
#include <string_view>

namespace quorvex {

class CEngDoc;

/// A line "NAME=value" for each, by name.
std::u16string GetJobVariablesText(const CEngDoc& document);
/// Replaces all of them. Lines without "=" are skipped; of two with one name the later counts.
void SetJobVariablesText(CEngDoc& document, std::u16string_view text);

}  // namespace quorvex
