#include <benchmark/benchmark.h>

#include "core/files/files.h"
#include "core/files/scratch_folder.h"
#include "interchange/other_systems/cat_notes_converter.h"
#include "interchange/other_systems/writer_rtf_converter.h"
#include "string_ids/interchange.h"

namespace quorvex {
namespace {

using namespace std::string_literals;

std::string Repeated(std::string start, const std::string& record, std::size_t size) {
  while (start.size() < size) start += record;
  return start;
}

std::string MakeDictionary(int system) {
  constexpr std::size_t kSize = 20'000'000;
  const std::string text = "the preponderance of";
  if (system == str::kSystemMicrocat) {
    return Repeated("", "\xFE\xFE\x08..\x40..\x08..\3\x20\x40\x01\x15" + text, kSize);
  }
  if (system == str::kSystemStenturaFormat) {
    return Repeated(std::string(128, '\0'), "\2\x14\0\4\x80\4\1\2\3"s + text + '\xFA', kSize);
  }
  if (system == str::kSystemStenovations) {
    std::string block = Repeated("\xFC\x03", "\x1E\2.\x21\x40\1.\x80\x20\x08" + text, 1022);
    return Repeated("", block + "..", kSize);
  }
  return Repeated(Repeated("................MARK", " ", 512),
                  "MARK..........\2\x14\0\x21\1\x20.\x80\2\4."s + text, kSize);
}

/// Should convert 20 MB in a second.
void WriterDictionary(benchmark::State& state) {
  const int system = static_cast<int>(state.range(0));
  const ScratchFolder folder;
  if (!ReplaceFile(folder.path() / "source", MakeDictionary(system))) std::abort();
  for (auto _ : state) {
    const ConversionResult result =
        WriterRtfConverter(*StartProgress(0, 0))
            .Convert(folder.path() / "source", folder.path() / "target", system);
    if (!result.IsDone()) std::abort();
  }
}
BENCHMARK(WriterDictionary)
    ->Arg(str::kSystemMicrocat)
    ->Arg(str::kSystemStenturaFormat)
    ->Arg(str::kSystemStenovations)
    ->Arg(str::kSystemCaseCatalyst)
    ->Unit(benchmark::kMillisecond);

/// Should convert 100,000 strokes in 50 ms.
void ForeignNotes(benchmark::State& state) {
  const ScratchFolder folder;
  if (!ReplaceFile(folder.path() / "source", Repeated("", "\3\x08\x40\x08", 400'000))) std::abort();
  for (auto _ : state) {
    const ConversionResult result =
        CatNotesConverter(kStandardLayout)
            .Convert(folder.path() / "source", folder.path() / "target", str::kSystemMaestro);
    if (!result.IsDone()) std::abort();
  }
}
BENCHMARK(ForeignNotes)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace quorvex
