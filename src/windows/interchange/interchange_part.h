#pragma once

#include "interchange/text/speech_text.h"

class QWidget;

namespace quorvex {

class CMainFrame;

/// Import and export of transcripts and dictionaries, and the job report.
void AddInterchangePart(CMainFrame& frame);

/// Asks which paragraphs of a dictated transcript go into an export.
PickFormats MakeFormatPicker(QWidget* parent);

}  // namespace quorvex
