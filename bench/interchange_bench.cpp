#include <benchmark/benchmark.h>

#include "../tests/dictionary/made_entries.h"
#include "core/files/files.h"
#include "core/files/scratch_folder.h"
#include "core/text/code_page.h"
#include "interchange/dictionaries/dictionary_export.h"
#include "interchange/dictionaries/dictionary_import.h"
#include "interchange/rtf/rtf_writer.h"
#include "interchange/transcripts/transcript_import.h"
#include "layout/exports/html_files.h"

namespace quorvex {
namespace {

constexpr int kEntries = 200'000;
constexpr int kStrokes = 100'000;
constexpr int kLines = 25'000;

struct Files {
  std::filesystem::path Write(const char* name, const std::string& content) const {
    if (!ReplaceFile(folder.path() / name, content)) std::abort();
    return folder.path() / name;
  }
  ScratchFolder folder;
  DixRegistry registry;
};

std::string RtfDictionary() {
  std::string rtf = "{\\rtf1\n";
  for (int i = 0; i < kEntries; ++i) {
    const std::string text = i % 4 == 0 ? "{^" + MadeText(i) + "}" : MadeText(i);
    rtf += FormatExportLine(DixExportFormat::kRtf, Entry(MadeSteno(i), text), DefaultSettings()) +
           '\n';
  }
  return rtf + "}";
}

std::string RtfTranscript() {
  std::string rtf = "{\\rtf1 ";
  for (int i = 0; i < kStrokes; ++i) {
    rtf += std::string(i % 25 == 0 ? "\\par\\s0 " : "") + "{\\*\\cxt" + std::to_string(i % 30) +
           "}{\\*\\cxs KAT} word";
  }
  return rtf + "}";
}

std::string Pages() {
  std::string text;
  for (int i = 0; i < kLines; ++i) {
    text += std::to_string(i % 25 + 1) + (i % 3 == 0 ? "      Q.  " : "   ") + MadeText(i) +
            " and then we went down to the " + MadeText(i / 3) + (i % 25 == 24 ? "\r\n\f" : "\r\n");
  }
  return text;
}

void Import(const std::filesystem::path& file, CEngDoc& document) {
  CDocHandle at(document);
  ReadTranscriptFile(file, document, [](auto&) { return true; })->InsertAt(at, {});
}

void DictionaryIn(benchmark::State& state) {
  Files files;
  const auto file = files.Write("in.rtf", RtfDictionary());
  const auto dictionary = files.registry.Open(files.folder.path() / "main.dix");
  for (auto _ : state) {
    ImportDictionary(*dictionary, file, files.registry, {});
  }
}

void DictionaryOut(benchmark::State& state) {
  Files files;
  const auto dictionary = files.registry.Open(files.folder.path() / "main.dix");
  ImportDictionary(*dictionary, files.Write("in.rtf", RtfDictionary()), files.registry, {});
  for (auto _ : state) {
    ExportDictionary(*dictionary, {files.folder.path() / "out.rtf"}, GetUserSet(), files.registry);
  }
}

void TranscriptIn(benchmark::State& state, const char* name, std::string (*make)()) {
  const Files files;
  const auto file = files.Write(name, make());
  for (auto _ : state) {
    CEngDoc document;
    Import(file, document);
  }
}

void TranscriptOut(benchmark::State& state) {
  CEngDoc document;
  Import(Files().Write("in.rtf", RtfTranscript()), document);
  for (auto _ : state) benchmark::DoNotOptimize(MakeRtfTranscript(ExportRange(document)));
}

void HtmlWithIndex(benchmark::State& state) {
  const Files files;
  const CEngDoc document;
  TextExportResult exported{StdStringToWString(Pages()),
                            std::vector<PagePosition>(kLines / 25 + 1)};
  int number = 0;
  for (PagePosition& page : exported.pages) page.page = ++number;
  for (auto _ : state) WriteHtmlFiles(files.folder.path() / "job.txt", exported, document);
}

BENCHMARK(DictionaryIn)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(DictionaryOut)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(TranscriptIn, Rtf, "in.rtf", RtfTranscript)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TranscriptIn, Text, "in.txt", Pages)->Unit(benchmark::kMillisecond);
BENCHMARK(TranscriptOut)->Unit(benchmark::kMillisecond);
BENCHMARK(HtmlWithIndex)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
