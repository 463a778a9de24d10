#pragma once

#include <QString>

namespace quorvex {

class CDixView;

enum class PrintTarget { kPrinter, kPdf };

/// Asks for the options and prints the rows of the window, or only the marked ones. A PDF is
/// written into the folder of the jobs.
void PrintEntries(CDixView& view, PrintTarget target);

/// The heading of a printout: the title with the present date and time.
QString WithPresentTime(const QString& title);

}  // namespace quorvex
