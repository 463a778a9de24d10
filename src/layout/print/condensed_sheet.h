#pragma once

#include <vector>

#include "layout/print/sheet.h"
#include "layout/print/sheet_headings.h"

namespace quorvex {

std::size_t CountPagesOnSheet(const PrintSettings& settings);

/// Reduced pages within borders, under the sheet's own header and above its footer.
Sheet MakeCondensedSheet(std::vector<Page> pages, const SheetFields& fields,
                         const SheetStyle& style);

}  // namespace quorvex
