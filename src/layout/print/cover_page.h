#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"
#include "layout/print/sheet.h"

namespace quorvex {

/// The cover page of a bundle is square, and tells how the bundle's files are opened.
enum class CoverKind { kPrintout, kBundle };

/// The lines of the user's cover page.
std::u16string GetCoverTemplate(const CUserSet& user);
/// The same with the job's values in its fields.
std::u16string GetCoverText(const CEngDoc& document);

/// The text in the middle of a double frame, as large as it fits.
Sheet MakeCoverPage(std::u16string_view text, CoverKind kind, const PageLayout& layout,
                    const TextMeasurer& measurer);

}  // namespace quorvex
