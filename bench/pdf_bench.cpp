#include <benchmark/benchmark.h>

#include "../tests/document/made_transcript.h"
#include "core/files/files.h"
#include "windows/layout/print/printout.h"

namespace quorvex {
namespace {

/// A document with this many pages; ten paragraphs fill one.
std::unique_ptr<CEngDoc> MakeDocument(int pages) {
  auto document = std::make_unique<CEngDoc>();
  document->SetParagraphs(MakeParagraphs(10 * pages, 24));
  return document;
}

void Write(benchmark::State& state, int pages, PrintKind kind, const char* range) {
  const auto document = MakeDocument(pages);
  PrintJob job{PrintSettings::OfNewUser(), range};
  job.settings.multi_print = kind;
  const std::filesystem::path path = GetTempEnvironmentFolder() / "Benchmark.pdf";
  for (auto _ : state) {
    if (!WritePdfFile(*document, job, {}, path)) state.SkipWithError("No file was written.");
  }
  DeleteFileForced(path);
}
BENCHMARK_CAPTURE(Write, 400Pages, 400, kPrintFullSized, "all")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Write, 400PagesWithIndex, 400, kPrintFullSizedWithIndex, "all")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Write, LatePageOf400, 400, kPrintFullSized, "380")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Write, LatePageOf3000, 3000, kPrintFullSized, "2800")
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
