#include <benchmark/benchmark.h>

#include "../tests/document/made_transcript.h"
#include "core/text/strings.h"
#include "document/model/print_command.h"
#include "jobs/reports/index_collector.h"
#include "jobs/reports/index_preview.h"

namespace quorvex {
namespace {

/// Makes an index by 20 rules over 6,000 paragraphs, until the preview is ready. Should take less
/// than 0.5 s.
void MakeIndex(benchmark::State& state) {
  constexpr int kRules = 20;
  constexpr int kParagraphsAnExhibit = 20;
  std::vector<ParagraphContent> paragraphs = MakeParagraphs(6000, 25);
  for (int i = 0; i < kRules; ++i) {
    ParagraphContent& rule = paragraphs[static_cast<std::size_t>(i)];
    rule = {.id = rule.id,
            .attributes = {.format = kIndexCommand, .print_command = 1},
            .text = u"EXBT|Exhibit \\1||Marked|{TR:9}{P}|(?:EXHIBIT|Exhibit) +(" +
                    IntToWideText(i) + u"-\\d+)\\b.* marked"};
  }
  for (std::size_t i = kRules; i < paragraphs.size(); i += kParagraphsAnExhibit) {
    paragraphs[i].text += u" Exhibit 7-" + IntToWideText(static_cast<int>(i)) + u" was marked.";
  }
  CEngDoc document;
  document.SetParagraphs(std::move(paragraphs));
  for (auto _ : state) {
    const IndexPreview preview(document, CollectIndex(CDocHandle(document), {}));
    state.counters["pages"] = preview.page_count();
  }
}
BENCHMARK(MakeIndex)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
