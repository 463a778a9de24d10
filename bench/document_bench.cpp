#include <deque>

#include <benchmark/benchmark.h>

#include "../tests/document/made_transcript.h"
#include "document/editing/text_edit.h"
#include "document/editing/undo.h"
#include "document/pages/pagination.h"

namespace quorvex {
namespace {

constexpr int kDay = 8000;  // paragraphs of a long day: 300 pages, 100,000 strokes

/// Inserts the text of a stroke in the middle of a document, while many positions exist in the
/// document and in the same paragraph.
void InsertWithPositions(benchmark::State& state) {
  CEngDoc document;
  document.SetParagraphs(MakeParagraphs(static_cast<int>(state.range(0))));
  CDocHandle at(document);
  for (int i = document.GetParagraphCount() / 2; i > 0; --i) at.StepParagraph(true);
  std::deque<CDocHandle> positions(100, at);
  CDocHandle elsewhere(document);
  for (int i = 0; i < 100; ++i) {
    positions.push_back(elsewhere);
    elsewhere.StepParagraph(true);
  }
  at.MoveToParagraphEnd();
  for (auto _ : state) {
    CUndo step(at);
    const auto recording = step.Record();
    at.GetParagraph().AppendUnit({});
    InsertStrokeCountCode(at, 1);
    InsertTypedText(at, u" word", kPlainText);
    benchmark::DoNotOptimize(at.GetPagePosition());
    if (at.GetParagraphLength() > 2000) {
      state.PauseTiming();
      at.GetParagraph().SetText({});
      state.ResumeTiming();
    }
  }
}
BENCHMARK(InsertWithPositions)->Arg(80)->Arg(kDay)->Arg(5 * kDay)->Unit(benchmark::kMicrosecond);

/// Appends strokes to one very long paragraph.
void InsertIntoLongParagraph(benchmark::State& state) {
  CEngDoc document;
  CDocHandle at(document);
  InsertText(at, MakeParagraphs(1, static_cast<int>(state.range(0)))[0].text);
  for (auto _ : state) {
    at.GetParagraph().AppendUnit({});
    InsertStrokeCountCode(at, 1);
    InsertTypedText(at, u" word", kPlainText);
    benchmark::DoNotOptimize(at.GetPagePosition());
  }
}
BENCHMARK(InsertIntoLongParagraph)->Arg(1000)->Arg(20000)->Unit(benchmark::kMicrosecond);

void CountAllPages(benchmark::State& state) {
  CEngDoc document;
  document.SetParagraphs(MakeParagraphs(static_cast<int>(state.range(0))));
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  int pages = 0;
  for (auto _ : state) {
    document.pagination().ForgetAll();
    pages = end.GetAbsPage();
  }
  state.counters["pages"] = pages;
}
BENCHMARK(CountAllPages)->Arg(kDay)->Arg(5 * kDay)->Unit(benchmark::kMillisecond);

/// Counts the pages anew after a change at the front that moves all lines behind it.
void CountPagesAfterEarlyEdit(benchmark::State& state) {
  CEngDoc document;
  document.SetParagraphs(MakeParagraphs(kDay));
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  int spacing = 1;
  for (auto _ : state) {
    spacing = 3 - spacing;
    document.GetFirstParagraph().SetSpacing(spacing);
    benchmark::DoNotOptimize(end.GetAbsPage());
  }
}
BENCHMARK(CountPagesAfterEarlyEdit)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
