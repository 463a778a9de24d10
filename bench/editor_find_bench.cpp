#include <benchmark/benchmark.h>

#include "../tests/document/made_transcript.h"
#include "core/prompts.h"
#include "editor/find/find_commands.h"
#include "string_ids/editor.h"

namespace quorvex {
namespace {

constexpr int kWordsAParagraph = 12;

class ReplacesAll final : public Prompts {
 public:
  int ShowAlert(int id, Buttons, std::string_view extra) override {
    constexpr int kAll = 2;
    if (id == str::kItemsReplaced) count = std::stoi(std::string(extra));
    return id == str::kReplaceThisInstance ? kAll : Answer::kYes;
  }
  int ShowText(std::string_view, Buttons) override { return Answer::kOk; }
  bool AskForText(int, std::string&, std::string_view) override { return false; }
  int PickFromList(int, const std::vector<std::string>&) override { return -1; }
  std::unique_ptr<Progress> StartProgress(int, int, bool) override { return nullptr; }

  int count = 0;

 private:
  Replacement use_{*this};
};

/// Searches 250,000 words for one that isn't there. Should take less than 0.15 s.
void FindNothing(benchmark::State& state) {
  ReplacesAll user;
  CEngDoc document;
  document.SetParagraphs(MakeParagraphs(250'000 / kWordsAParagraph, kWordsAParagraph));
  EditSession edit(document);
  const FindRequest request{.text = u"stopped", .regular_expression = state.range(0) != 0};
  for (auto _ : state) Search(edit, request);
}
BENCHMARK(FindNothing)->ArgName("expression")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

/// Replaces 5,000 names. Should take less than 0.5 s.
void ReplaceAllNames(benchmark::State& state) {
  ReplacesAll user;
  for (auto _ : state) {
    state.PauseTiming();
    CEngDoc document;
    document.SetParagraphs(MakeParagraphs(75'000 / kWordsAParagraph, kWordsAParagraph));
    EditSession edit(document);
    state.ResumeTiming();
    Search(edit, {.text = u"Smith", .replacement = u"Mr. Smyth"});
  }
  state.counters["replaced"] = user.count;
}
BENCHMARK(ReplaceAllNames)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
