#include <QImage>
#include <QPainter>

#include <benchmark/benchmark.h>

#include "notes_day.h"
#include "windows/layout/print/pdf_paper.h"
#include "windows/notes/notes_output.h"
#include "windows/notes/tape_painter.h"

namespace quorvex {
namespace {

void PaintWindowWithTranslations(benchmark::State& state) {
  Day day;
  NotesDictionary dictionary(&day.dictionary, [] { return nullptr; });
  NoteTape tape(day.notes);
  tape.show_translations = true;
  QImage window(1600, 1000, QImage::Format_RGB32);
  QFont font("Courier New");
  font.setPixelSize(12);
  for (auto _ : state) {
    tape.top_stroke = (tape.top_stroke + 997) % kStrokes;
    QPainter painter(&window);
    painter.setFont(font);
    PaintTape(painter, window.rect(), tape, dictionary, QPalette());
  }
}
BENCHMARK(PaintWindowWithTranslations)->Unit(benchmark::kMillisecond);

void PdfWithTranslations(benchmark::State& state) {
  Day day;
  NotesDictionary dictionary(&day.dictionary, [] { return nullptr; });
  for (auto _ : state) {
    PdfPaper paper(day.folder / "day.pdf");
    const NoteLines lines(day.notes, {true, true, true}, 8, &dictionary);
    if (!DrawNotesPages(paper, lines, "day") || !paper.Finish()) {
      state.SkipWithError("No file was written.");
    }
  }
  state.SetItemsProcessed(state.iterations() * kStrokes);
}
BENCHMARK(PdfWithTranslations)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
