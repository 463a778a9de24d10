#pragma once

#include <QString>

namespace quorvex {

class CDixView;

enum class PrintTarget { kPrinter, kPdf };

/// Asks for the options and prints the window's rows, or the marked ones. A PDF goes into the
/// folder of the jobs.
void PrintEntries(CDixView& view, PrintTarget target);

/// The heading of a printout.
QString WithPresentTime(const QString& title);

}  // namespace quorvex
