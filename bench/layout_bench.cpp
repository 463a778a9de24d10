#include <random>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "../tests/document/made_transcript.h"
#include "core/text/code_page.h"
#include "layout/exports/text_export.h"
#include "layout/index/link_recorder.h"
#include "layout/index/word_index.h"
#include "layout/lay_out_page.h"

namespace quorvex {
namespace {

/// Questions and answers of two or three lines each, on some 400 pages.
std::unique_ptr<CEngDoc> MakeDocument(int paragraphs = 4000) {
  auto document = std::make_unique<CEngDoc>();
  document->SetParagraphs(MakeParagraphs(paragraphs, 24));
  return document;
}

void ExportTranscript(benchmark::State& state) {
  const auto document = MakeDocument();
  std::size_t pages = 0;
  for (auto _ : state) {
    document->OnSettingsChanged();  // makes it count all pages, as after opening it
    pages = ExportText(*document, {}).pages.size();
  }
  state.counters["pages"] = static_cast<double>(pages);
}
BENCHMARK(ExportTranscript)->Unit(benchmark::kMillisecond);

/// Lays out a window of 60 single-spaced lines with ten units each.
void LayOutWindow(benchmark::State& state) {
  CEngDoc document;
  std::vector<ParagraphContent> paragraphs(60);
  for (std::size_t i = 0; i < paragraphs.size(); ++i) {
    paragraphs[i].id = static_cast<int>(i) + 1;
    paragraphs[i].attributes.spacing = 1;
    for (int unit = 0; unit < 10; ++unit) {
      paragraphs[i].text += EncodeCode(kTypeCode, unit % 2 == 0 ? kPlainText : kUntranslated);
      paragraphs[i].text += u"words ";
    }
  }
  document.SetParagraphs(std::move(paragraphs));
  const LayoutOptions options = ScreenOptions(document, {});
  const CDocHandle top(document);
  for (auto _ : state) {
    benchmark::DoNotOptimize(LayOutScreen(top, 60 * 260, options, FixedPitchMeasurer()));
  }
}
BENCHMARK(LayOutWindow)->Unit(benchmark::kMillisecond);

/// Indexes 100,000 words, of which 12,000 are different.
void IndexWords(benchmark::State& state) {
  std::mt19937 random(1);
  std::vector<std::u16string> words(12'000);
  for (std::u16string& word : words) {
    for (int i = 3 + static_cast<int>(random() % 8); i > 0; --i) {
      word += static_cast<char16_t>(u'a' + random() % 26);
    }
  }
  std::u16string text;
  for (int i = 0; i < 100'000; ++i) text += words[random() % words.size()] + u' ';
  for (auto _ : state) {
    CWordIndex index;
    for (std::size_t i = 0; i < text.size(); ++i) {
      index.AddLineWords(text[i], 1, static_cast<int>(i / 1500), static_cast<int>(i / 60 % 50));
    }
    while (index.NextEntry()) {
    }
  }
}
BENCHMARK(IndexWords)->Unit(benchmark::kMillisecond);

/// Searches 10,000 lines for 300 exhibits.
void FindExhibits(benchmark::State& state) {
  const auto document = MakeDocument();
  std::vector<Page> pages;
  const LayoutOptions options = PaperOptions(*document, {});
  CDocHandle at(*document);
  do {
    pages.push_back(LayOutPage(at, options, FixedPitchMeasurer()));
  } while (!pages.back().document_end && MoveTo(at, pages.back().next));
  for (auto _ : state) {
    PdfLinkTable table;
    table.SelectGroup(u"EXHIBITS");
    table.SetGroupPattern(u"Exhibit *");
    for (int i = 0; i < 300; ++i) table.SelectEntry(u"A-" + StdStringToWString(std::to_string(i)));
    LinkRecorder recorder(*document, table);
    for (const Page& page : pages) recorder.Record(page);
  }
  state.counters["pages"] = static_cast<double>(pages.size());
}
BENCHMARK(FindExhibits)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
