#include <QApplication>
#include <QHeaderView>

#include <benchmark/benchmark.h>

#include "core/files/files.h"
#include "dictionary/dix_doc.h"
#include "dictionary/made_entries.h"
#include "windows/dictionary/dix_child_frame.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

constexpr int kEntries = 300'000;

/// The program on a full screen, with the window of a very large dictionary in front.
struct OpenWindow : ProgramRun {
  OpenWindow() {
    StartAll();
    std::vector<DixEntry> entries;
    for (int i = 0; i < kEntries; ++i) {
      DixEntry& entry = entries.emplace_back(Entry(MadeSteno(i), MadeText(i)));
      entry.created = entry.modified = entry.used = 1'500'000'000 + i * 7919LL % kEntries;
      entry.use_count = i % 100;
      if (i % 10 == 0) entry.SetComment(MadeText(i / 10));
    }
    const std::filesystem::path file = home / "large.dix";
    (void)ReplaceFile(file, std::string(kDixMagic) + BuildFileImage(entries));
    app.frame()->resize(1920, 1080);
    view = &static_cast<CDixChildFrame*>(app.frame()->windows().Open(file))->view();
    QApplication::processEvents();
  }

  CDixView* view = nullptr;
};

/// The window, which `main` opens once for all benchmarks.
CDixView* view = nullptr;

/// The time from a click on a heading until the rows are painted.
void SortByColumn(benchmark::State& state) {
  const auto column = static_cast<int>(state.range(0));
  for (auto _ : state) {
    state.PauseTiming();
    emit view->horizontalHeader()->sectionClicked(column == 1 ? 0 : 1);
    state.ResumeTiming();
    emit view->horizontalHeader()->sectionClicked(column);
    QApplication::processEvents();
  }
}
BENCHMARK(SortByColumn)
    ->DenseRange(0, kDixColumns - 1)
    ->Iterations(2)
    ->Unit(benchmark::kMillisecond);

/// The time for one page, in which every row is new.
void ScrollByAPage(benchmark::State& state) {
  for (auto _ : state) {
    view->MoveCursor(DixList::Move::kPageDown, false);
    QApplication::processEvents();
  }
}
BENCHMARK(ScrollByAPage)->Iterations(200)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  const QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  const quorvex::OpenWindow open;
  quorvex::view = open.view;
  benchmark::RunSpecifiedBenchmarks();
}
