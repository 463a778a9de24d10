// Measures how long a stroke takes from the steno machine to the screen. The whole program
// translates what a simulated machine sends, first as in ordinary speech and then in bursts. Prints
// milliseconds, and how much of them passed before the program had the stroke: a machine is asked
// for strokes only at intervals.
//
//   bench_live_text [STROKES]       (QT_QPA_PLATFORM=offscreen without a display)

#include <QApplication>
#include <QTimer>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <random>
#include <thread>
#include <vector>

#include "support/serial_writer_simulator.h"
#include "translation/tran_thread.h"
#include "windows/support/program_run.h"
#include "windows/translation/start_translation.h"

namespace quorvex {
namespace {

using Steady = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr char kDictionary[] = "KAT\tcat\nTKOG\tdog\nHOUS\thouse\n-FPLT\t{.}\nRUPB\trun\n";
constexpr const char* kSteno[] = {"KAT", "TKOG", "HOUS", "RUPB", "-FPLT"};

/// Remembers when the strokes that had arrived were painted.
class PaintClock : public QObject {
 public:
  PaintClock(CNoteDoc& notes, std::vector<Steady::time_point>& painted)
      : notes_(notes), painted_(painted) {}

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() != QEvent::Paint) return false;
    watched->event(event);
    const auto now = Steady::now();
    while (static_cast<int>(painted_.size()) < notes_.GetStrokeCount()) painted_.push_back(now);
    return true;
  }

 private:
  CNoteDoc& notes_;
  std::vector<Steady::time_point>& painted_;
};

void Print(const char* name, const std::vector<Steady::time_point>& written,
           const std::vector<Steady::time_point>& painted, std::size_t begin, std::size_t end) {
  std::vector<double> times;
  for (std::size_t i = begin; i < std::min({end, painted.size(), written.size()}); ++i) {
    times.push_back(std::chrono::duration<double, std::milli>(painted[i] - written[i]).count());
  }
  if (times.empty()) return;
  std::sort(times.begin(), times.end());
  const auto at = [&](double share) {
    return times[static_cast<std::size_t>(share * (times.size() - 1))];
  };
  std::printf("%-10s %6zu strokes   median %6.1f   90 %% %6.1f   99 %% %6.1f   longest %6.1f\n",
              name, times.size(), at(0.5), at(0.9), at(0.99), at(1));
}

void Measure(int strokes) {
  ProgramRun run(kDictionary);
  SerialWriterSimulator writer(run.home / "port");
  (void)GetUserSet().profile.WriteText("Ports", "COM1", (run.home / "port").string());
  run.StartAll();
  GetUserSet().settings.translation.current_writer = 3;

  std::vector<Steady::time_point> written;
  written.reserve(static_cast<std::size_t>(strokes) * 2);
  const auto press = [&](int i) {
    written.push_back(Steady::now());
    writer.Press(KeysAt(EncodeStenoText(kStandardLayout, kSteno[i % 5]), 0));
  };
  press(0);
  CMainFrame& frame = *run.app.frame();
  StartTranslation(frame, {}, kOneButton);
  ChildFrame* window = nullptr;
  CEngDoc* document = frame.FindTranslatingDocument(&window);
  if (document == nullptr) std::abort();
  CNoteDoc& notes = *GetTranslationSession(*document)->notes();
  std::vector<Steady::time_point> painted;
  PaintClock clock(notes, painted);
  for (QWidget* widget : window->widget()->findChildren<QWidget*>())
    widget->installEventFilter(&clock);
  std::vector<Steady::time_point> arrived;
  QTimer look;
  QObject::connect(&look, &QTimer::timeout, [&] {
    while (static_cast<int>(arrived.size()) < notes.GetStrokeCount())
      arrived.push_back(Steady::now());
  });
  look.start(1);
  run.WaitFor(500ms);

  std::atomic<bool> done = false;
  std::thread reporter([&] {
    std::minstd_rand random(1);
    for (int i = 1; i < strokes; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(100 + random() % 150));
      press(i);
    }
    for (int i = 0; i < strokes; ++i) {
      if (i % 20 == 0) std::this_thread::sleep_for(1s);
      press(i);
    }
    done = true;
  });
  while (!done) run.WaitFor(100ms);
  reporter.join();
  run.WaitFor(2s);
  // Strokes that were written before the program listened don't count.
  const auto before = static_cast<std::ptrdiff_t>(written.size()) - notes.GetStrokeCount();
  written.erase(written.begin(), written.begin() + before);
  const std::size_t middle = written.size() - static_cast<std::size_t>(strokes);
  Print("speech", written, painted, 0, middle);
  Print("  machine", written, arrived, 0, middle);
  Print("  program", arrived, painted, 0, middle);
  Print("bursts", written, painted, middle, written.size());
  Print("  machine", written, arrived, middle, written.size());
  Print("  program", arrived, painted, middle, written.size());
  run.prompts.Answer(5030, Answer::kYes);
  run.app.PrepareToEnd();
}

}  // namespace
}  // namespace quorvex

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  quorvex::Measure(argc > 1 ? std::atoi(argv[1]) : 200);
}
