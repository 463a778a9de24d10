#include <benchmark/benchmark.h>

#include "dictionary/dix_doc.h"
#include "lessons/lesson_session.h"
#include "settings/user_settings.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

constexpr int kItems = 7'000;

StenoKeys StrokeOf(int item) {
  StenoKeys keys;
  keys.bytes = {1, static_cast<std::uint8_t>(item >> 8), static_cast<std::uint8_t>(item)};
  return keys;
}

/// A lesson in which every item is another word. All items have been presented.
struct LongLesson {
  LongLesson() {
    dictionary.OnOpenDocument(folder / "lesson.dix");
    const CDixDoc::Batch batch(dictionary);
    LessonScript script;
    for (int i = 0; i < kItems; ++i) {
      DixEntry entry;
      entry.key = KeyBytes(StrokeOf(i));
      entry.text = "word" + std::to_string(i);
      script.Add({entry.text, ' ' + entry.text, {entry.key}});
      dictionary.StoreEntry(entry);
    }
    session.emplace(ParseLessonOptions("S=225"), script, &dictionary, TranslationSettings());
  }

  void Start() {
    session->Start();
    while (session->OnItemDue()) {
    }
  }

  TempFolder folder;
  CDixDoc dictionary;
  std::optional<LessonSession> session;
};

/// A stroke of a timed lesson, written by a student who is far behind. Should take less than 1 ms.
void TimedStrokeOfLongLesson(benchmark::State& state) {
  LongLesson lesson;
  lesson.Start();
  int written = 0;
  for (auto _ : state) lesson.session->OnStroke(StrokeOf(written++ % (kItems - 1)));
}
BENCHMARK(TimedStrokeOfLongLesson)->Unit(benchmark::kMicrosecond);

/// Scores the run that takes longest: nowhere do three entries in a row match.
void ScoreOfLostStudent(benchmark::State& state) {
  LongLesson lesson;
  for (auto _ : state) {
    state.PauseTiming();
    lesson.Start();
    for (int i = kItems; i-- > 0;) lesson.session->OnStroke(StrokeOf(i));
    state.ResumeTiming();
    lesson.session->Stop();
  }
}
BENCHMARK(ScoreOfLostStudent)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace quorvex
