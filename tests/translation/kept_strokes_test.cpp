// Tests of machines that keep their strokes. Everything written after the command to translate must
// get into the notes, also what is written while the program is down or the cable is out. Strokes
// that the machine held before must stay out.

#include <atomic>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <random>
#include <set>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/post.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/text_edit.h"
#include "document/files/open_transcript.h"
#include "document/files/saving.h"
#include "document/model/redaction.h"
#include "realtime/output_fixture.h"
#include "string_ids/notes.h"
#include "string_ids/writers.h"
#include "support/machines/machine_line.h"
#include "support/machines/simulated_usb.h"
#include "support/random_runs.h"
#include "support/serial_writer_simulator.h"
#include "translation/crash.h"
#include "translation/receiver.h"
#include "translation/road.h"
#include "translation/session/machine_bookmark.h"
#include "writers/fast_clock.h"
#include "writers/notes/file_clock.h"
#include "writers/notes/gaps.h"
#include "writers/pump.h"
#include "writers/writer_exchange.h"
#include "writers/writer_questions.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// The time after which a reporter who has given the command may have her hands on the steno
/// machine.
constexpr auto kHandsOnKeys = 700ms;
constexpr int kText = 0;  ///< a question without an id of its own
constexpr int kStentura = 3, kStenoram = 7, kThirdStenoram = 8, kUsbWriter = 30, kPassport = 34;

/// A simulated machine, with the operations that all of them have.
struct Machine {
  std::function<void(const StenoKeys&)> press;
  std::function<void()> unplug, plug_in;
  std::function<void()> restart;  ///< begins a new file if the machine can
  std::function<void(std::chrono::milliseconds)> delay_answers;
  std::function<bool()> is_heard = [] { return true; };
  std::function<std::unique_ptr<CWriter>(WriterOptions)> connect;
  std::vector<std::shared_ptr<void>> parts;
};

/// The USB machine that is on the cable.
std::atomic<std::shared_ptr<MachineLine>> usb_line;

std::unique_ptr<UsbDevice> OpenUsb() {
  const auto line = usb_line.load();
  return line && line->IsPlugged() ? std::make_unique<SimulatedUsb>(*line) : nullptr;
}

template <class Simulator>
void Play(Machine& machine, std::shared_ptr<Simulator> simulator) {
  machine.press = [simulator](const StenoKeys& keys) { simulator->Press(keys); };
  machine.unplug = [simulator] { simulator->Unplug(); };
  machine.plug_in = [simulator] { simulator->PlugIn(); };
  machine.delay_answers = [simulator](auto time) { simulator->SetFaults({.delay = time}); };
  machine.parts.push_back(simulator);
}

Machine MakeMachine(int type, const std::filesystem::path& port) {
  Machine machine;
  if (type == kStentura) {
    const auto simulator = std::make_shared<SerialWriterSimulator>(port);
    Play(machine, simulator);
    machine.restart = [simulator] { simulator->Restart(); };
    machine.connect = [](WriterOptions options) {
      options.speed = FastClock::kSpeed;
      return CreateWriter(options, true);
    };
    return machine;
  }
  const bool is_usb = type == kUsbWriter;
  auto line = std::make_shared<MachineLine>(MakeSimulatedMachine(type),
                                            is_usb ? std::filesystem::path() : port, 400ms);
  Play(machine, line);
  if (is_usb) {
    usb_line = line;
    machine.plug_in = [line] {
      usb_line = line;
      line->PlugIn();
    };
  }
  machine.is_heard = [line] { return line->IsLive(); };
  machine.connect = [](WriterOptions options) {
    options.speed = 50;
    options.open_usb = [](std::string&) { return OpenUsb(); };
    return CreateWriter(options, true);
  };
  return machine;
}

struct KeptStrokes : testing::TestWithParam<int> {
  KeptStrokes() {
    TranslationSettings& settings = road.user.settings.translation;
    settings.current_writer = GetParam();
    settings.writer_realtime_device = GetParam() == kUsbWriter ? 1 : 0;
    settings.start_stroke = false;
    // Tests change writers so quickly that the old one may still hold the port. Then the user
    // answers Retry.
    road.prompts.Answer(str::kWriterDoesNotAnswer, 0);
    SetSerialDevice("COM1", (road.folder / "port").native());
    road.host.make_writer = [this] {
      WriterOptions options = ReadWriterOptions(road.user, WriterMode::kRealtime);
      options.key_map = key_map;
      return machine.connect(std::move(options));
    };
    EXPECT_TRUE(road.user.profile.WriteText("Ports", "COM1", (road.folder / "port").native()));
  }

  /// Writers finish their work after the session has ended, and need the clock and the port for it.
  /// So this waits until the last one is gone.
  ~KeptStrokes() override { EndAndFreePort(); }
  void EndAndFreePort() {
    road.End();
    PumpUntil([this] { return key_map.use_count() == 1; });
  }

  /// Writes this many strokes, all of them different.
  void Write(int count) {
    for (; count > 0; --count, ++number) {
      const auto keys = static_cast<std::uint32_t>((number + 1) * 2654435761u & 0x3FFFFF);
      machine.press({{static_cast<std::uint8_t>(keys >> 16), static_cast<std::uint8_t>(keys >> 8),
                      static_cast<std::uint8_t>(keys)}});
      written.push_back(keys);
    }
  }
  /// Writes strokes that no program hears. The cable is unplugged since a pseudo-terminal would
  /// keep the bytes, while a real port that nobody has open drops them.
  void WriteUnheard(int count) {
    machine.unplug();
    Write(count);
    machine.plug_in();
  }
  void WriteForNobody(int count) {
    const std::vector<std::uint32_t> before = written;
    WriteUnheard(count);
    written = before;
  }
  StenoKeys Star() const { return KeysAt(road.user.settings.translation.delete_stroke, 0); }
  void PressStarsUnheard() {
    machine.unplug();
    for (int i = 0; i < 2; ++i) machine.press(Star());
    machine.plug_in();
  }

  TranslationRequest Request() const {
    return {.mode = TranslationMode::kRealtime,
            .notes = jobs / ("job" + std::to_string(job) + ".not"),
            .one_button = true};
  }
  void Begin() {
    begun = Clock::Get().Steady();
    ASSERT_TRUE(BeginTranslation(road.document(), Request(), road.host));
  }
  void BeginNewJob() {
    road.StartAgain();
    written.clear();
    ++job;
    Begin();
  }
  bool Pump(const std::function<bool()>& happened) {
    return PumpUntil([&] {
      PumpTranslation(road.document());
      return happened();
    });
  }
  /// Waits until the machine has answered. On a busy computer that may take so long that the last
  /// strokes could have been written for the new job. `most_doubtful` says how many.
  bool IsReady() {
    const bool is_ready = Pump(
        [&] { return road.host.writer->state() == CWriter::State::kReady && machine.is_heard(); });
    const auto time = Clock::Get().Steady() - begun;
    // A Passport never says what it held at the command, so each moment without a port counts.
    const auto soonest = GetParam() == kPassport ? 200ms : kHandsOnKeys;
    most_doubtful = time > soonest ? static_cast<int>(CountWritable(time)) : 0;
    return is_ready;
  }

  std::vector<std::uint32_t> Noted() const {
    std::vector<std::uint32_t> strokes;
    TimedStroke stroke;
    const CNoteDoc& notes = *road.session()->notes();
    for (int i = 0; notes.ReadStroke(i, stroke); ++i) {
      if (stroke.stroke.flags & kWroteNoText) continue;
      const auto& keys = stroke.stroke.keys.bytes;
      strokes.push_back(keys[0] << 16 | keys[1] << 8 | keys[2]);
    }
    return strokes;
  }
  /// Writes strokes at the speed of a hand.
  void WriteQuickly(int count) {
    for (; count > 0; --count) {
      Write(1);
      Wait(120ms);
    }
  }
  void Wait(std::chrono::milliseconds time) {
    const auto end = Clock::Get().Steady() + time;
    EXPECT_TRUE(Pump([&] { return Clock::Get().Steady() > end; }));
  }

  /// Whether the notes hold exactly the strokes of this job. Up to `most_before` older strokes may
  /// stand where a sitting began. All strokes are different.
  testing::AssertionResult AllIsOnRecord(int most_before = 0) {
    const CNoteDoc& notes = *road.session()->notes();
    std::vector<std::uint32_t> noted;
    Pump([&] {
      noted = Noted();
      return notes.GetStrokeCount() >= std::ssize(written) &&
             (written.empty() || noted.back() == written.back());
    });
    const int most = std::max(most_before, most_doubtful);
    if (std::ssize(noted) <= std::ssize(written) + most) {
      std::erase_if(noted, [this](std::uint32_t keys) {
        return std::ranges::find(written, keys) == written.end();
      });
    }
    if (noted == written) return testing::AssertionSuccess();
    const auto differs = std::ranges::mismatch(noted, written).in1 - noted.begin();
    return testing::AssertionFailure() << noted.size() << " strokes are in the notes of "
                                       << written.size() << "; they differ from " << differs;
  }

  /// Whether the notes have each of the job's strokes once, in their order once all are in their
  /// place, and a mark where any is missing.
  testing::AssertionResult StandsInOrder() {
    const CNoteDoc& notes = *road.session()->notes();
    Pump([&] { return !Noted().empty() && Noted().back() == written.back(); });
    const std::vector<TimedStroke> strokes =
        PutIntoGaps(notes.ReadStrokes(0, notes.GetStrokeCount())).strokes;
    auto next = written.begin();
    for (int i = 0; i < std::ssize(strokes); ++i) {
      const auto& keys = strokes[i].stroke.keys.bytes;
      const std::uint32_t stroke = keys[0] << 16 | keys[1] << 8 | keys[2];
      const auto found = std::ranges::find(written, stroke);
      if (found == written.end()) continue;  // from before the job
      if (found < next) {
        return testing::AssertionFailure()
               << "stroke " << i << " is number " << found - written.begin() << " again, behind "
               << next - written.begin();
      }
      if (found != next && !IsBehindGap(strokes[i])) {
        return testing::AssertionFailure()
               << "before stroke " << i << ", " << found - next << " are missing";
      }
      next = found + 1;
    }
    if (next == written.end()) return testing::AssertionSuccess();
    return testing::AssertionFailure() << written.end() - next << " are missing at the end";
  }

  /// Whatever may be off the record is "red", and the rest is "cat" and "dog". What the machine
  /// held before mustn't run a command either.
  void LetAttorneyRead() {
    road.Define("RED = red\nKAT = cat\nTKOG = dog\nKHROS = {M:Close}");
    CMacro close;
    close.name = "Close";
    road.user.settings.keyboard.macros = {close};
    attorney.Connect(road.user);
    road.host.live_outputs = attorney.outputs();
  }

  /// Writes a job of five strokes. Before it, the machine gets one stroke that belongs to no job.
  void WriteFirstJob() {
    WriteForNobody(1);
    Begin();
    ASSERT_TRUE(IsReady());
    Write(5);
    ASSERT_TRUE(AllIsOnRecord());
  }

  /// The job's files, as a backup takes them while people speak.
  struct Copy {
    std::string text, notes;
  };
  Copy CopyJob() {
    Copy copy;
    road.document().Get<Saving>().Finish(false);
    EXPECT_TRUE(ReadWholeFile(road.document().GetPath(), copy.text));
    EXPECT_TRUE(ReadWholeFile(Request().notes, copy.notes));
    return copy;
  }
  /// Goes to a computer that has never seen job nor machine.
  void MoveTo(const std::string& computer) {
    const std::string name = ReadWriterOptions(road.user, WriterMode::kRealtime).name;
    for (const char* const key :
         {"Machines", "Machines called", "Machine places", "Machine jobs", "Machines awaited",
          "Machines begin", "Machines used", "Machines tried"}) {
      EXPECT_TRUE(road.user.profile.WriteText(key, name, ""));
    }
    jobs = road.folder / computer;
    std::filesystem::create_directories(jobs);
  }
  void Restore(const Copy& copy) {
    const auto text = Request().notes.replace_extension("qvx");
    road.Exchange(nullptr);
    for (const auto& [path, content] :
         {std::pair(text, copy.text), {Request().notes, copy.notes}}) {
      std::filesystem::remove(path);
      std::ofstream(path, std::ios::binary) << content;
    }
    const auto document = std::make_shared<CEngDoc>(road.user);
    EXPECT_TRUE(OnOpenDocument(*document, text));
    road.Exchange(document);
  }

  Road road;
  std::filesystem::path jobs = road.folder.path();
  Clock::Replacement real{FastClock::Get()};
  Machine machine = MakeMachine(GetParam(), road.folder / "port");
  std::shared_ptr<const ExtendedKeyMap> key_map = std::make_shared<ExtendedKeyMap>();
  ReceiverHost attorney;
  std::vector<std::uint32_t> written;  ///< for the present job
  std::chrono::steady_clock::time_point begun;
  int most_doubtful = 0;
  int number = 0;
  int job = 0;
};

TEST_P(KeptStrokes, OfASecondJobCountFromTheCommandOn) {
  WriteForNobody(30);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(20);
  ASSERT_TRUE(AllIsOnRecord());
  EndAndFreePort();
  machine.unplug();
  BeginNewJob();
  Wait(kHandsOnKeys);
  Write(1);
  machine.plug_in();
  EXPECT_TRUE(AllIsOnRecord()) << "the only one before a late answer";
  EndAndFreePort();
  WriteForNobody(3);
  BeginNewJob();
  ASSERT_TRUE(IsReady());
  Write(5);
  EXPECT_TRUE(AllIsOnRecord()) << "without a try of the machine";
  EndAndFreePort();
  WriteForNobody(100);
  BeginNewJob();
  ASSERT_TRUE(IsReady());
  Write(5);
  EXPECT_TRUE(AllIsOnRecord());
}

/// A reporter who writes as soon as she has given the command may have warmed up before. Some of
/// those strokes may then get into the job.
TEST_P(KeptStrokes, CountFromTheCommandOnBehindWarmUps) {
  constexpr int kMostBefore = 12;  // all of them when the machine answers late
  WriteForNobody(12);
  Begin();
  WriteQuickly(12);
  ASSERT_TRUE(AllIsOnRecord(kMostBefore));
  EndAndFreePort();
  BeginNewJob();
  Wait(kHandsOnKeys);  // what the machine holds before is of no job
  WriteQuickly(7);
  ASSERT_TRUE(AllIsOnRecord());
  EndAndFreePort();
  WriteForNobody(12);
  BeginNewJob();
  WriteQuickly(7);
  EXPECT_TRUE(AllIsOnRecord(kMostBefore));
}

/// If the machine answers late, it already holds a whole sentence of the job, behind strokes that
/// belong to no job.
TEST_P(KeptStrokes, OfAHurriedStartOutliveAPause) {
  road.prompts.Answer(kText, Answer::kYes);
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  WriteForNobody(100);
  machine.unplug();
  BeginNewJob();
  Wait(kHandsOnKeys);
  WriteQuickly(15);
  machine.plug_in();
  ASSERT_TRUE(IsReady());
  Wait(10s);
  Write(1);
  EXPECT_TRUE(AllIsOnRecord(40));
}

/// The user looks for the cable for a while, and the machine holds strokes of another job. She may
/// as well have written them meanwhile, so as many come as she can have written. Nobody is sent
/// them.
TEST_P(KeptStrokes, OfAnotherJobMayComeBehindALateCable) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const auto& [others, late] : {std::pair(3, 1s), {8, 2s}, {8, 6s}, {50, 6s}, {1000, 6s}}) {
    SCOPED_TRACE(others);
    EndAndFreePort();
    WriteForNobody(others);
    machine.unplug();
    BeginNewJob();
    Wait(late);
    machine.plug_in();
    ASSERT_TRUE(IsReady());
    Wait(3s);
    Write(5);
    ASSERT_TRUE(AllIsOnRecord());
    EXPECT_EQ(road.session()->writer()->older(), std::ssize(Noted()) - 5);
  }
}

/// She stops while what the machine held before is still coming.
TEST_P(KeptStrokes, OutliveAStopBehindALateCable) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  WriteForNobody(400);
  machine.unplug();
  BeginNewJob();
  Wait(60s);
  machine.plug_in();
  ASSERT_TRUE(IsReady());
  Write(40);
  EndAndFreePort();
  auto notes = road.registry.notes.Open(Request().notes);
  std::vector<std::uint32_t> last;
  for (const TimedStroke& stroke : notes->ReadStrokes(notes->GetStrokeCount() - 40, 40)) {
    const auto& keys = stroke.stroke.keys.bytes;
    last.push_back(keys[0] << 16 | keys[1] << 8 | keys[2]);
  }
  road.registry.notes.Close(notes);
  EXPECT_EQ(last, written);
}

/// The machine fails in the middle of a job. The job goes on with a spare machine, and later the
/// first one is back.
TEST_P(KeptStrokes, OutliveASpareMachine) {
  constexpr int kSpare = 12;
  TranslationSettings& settings = road.user.settings.translation;
  const int device = settings.writer_realtime_device;
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  enum BackFor { kNextJob, kNextJobAfterCrash, kNextSitting, kSameSitting, kSameSittingLate };
  for (const BackFor back :
       {kNextJob, kNextJobAfterCrash, kNextSitting, kSameSitting, kSameSittingLate}) {
    SCOPED_TRACE(back);
    const bool stays = back >= kSameSitting;
    if (back == kNextJobAfterCrash) road.Crash();
    machine.unplug();
    const Machine first = std::exchange(machine, MakeMachine(kSpare, road.folder / "port"));
    settings.current_writer = kSpare;
    settings.writer_realtime_device = 0;
    back == kNextJobAfterCrash ? Begin() : road.session()->ReopenWriter();
    ASSERT_TRUE(IsReady());
    Write(50);
    ASSERT_TRUE(AllIsOnRecord());
    if (!stays) EndAndFreePort();
    machine.unplug();
    machine = first;
    if (back != kSameSittingLate) machine.plug_in();
    settings.current_writer = GetParam();
    settings.writer_realtime_device = device;
    stays ? road.session()->ReopenWriter() : back == kNextSitting ? Begin() : BeginNewJob();
    if (back == kSameSittingLate) {
      Wait(3s);
      machine.plug_in();
    }
    ASSERT_TRUE(IsReady());
    Write(5);
    ASSERT_TRUE(AllIsOnRecord());
  }
}

/// The user asks for all that the machine holds, though the transcript has it.
TEST_P(KeptStrokes, AreRedactedOnceMoreWhenTheyComeAgain) {
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(30);
  ASSERT_TRUE(AllIsOnRecord());
  EndAndFreePort();
  CEngDoc& document = road.document();
  document.EditHeader().layout.redact = 1;
  const auto count_shown = [&document](const std::u16string& word) {
    std::u16string text;
    for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      text += GetShownText(document, *at) + u' ';
    }
    return text.find(word) == text.npos ? 0 : text.find(word) == text.rfind(word) ? 1 : 2;
  };
  const std::u16string text = document.GetLastParagraph().GetPlainText();
  const std::size_t blank = text.find(u' ', text.size() / 2);
  const std::u16string sealed = text.substr(blank + 1, text.find(u' ', blank + 1) - blank - 1);
  const std::u16string last = text.substr(text.rfind(u' ') + 1);
  CDocHandle from(document, document.GetLastParagraph(), 0);
  from.SkipToTextChar();
  from.MoveChars(static_cast<int>(blank) + 1);
  CDocHandle to(from);
  to.MoveChars(static_cast<int>(sealed.size()));
  RedactText(from, to);
  ASSERT_EQ(count_shown(sealed), 0);

  road.user.settings.translation.start_stroke = true;
  road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kFirst));
  Begin();
  ASSERT_TRUE(IsReady());
  ASSERT_TRUE(Pump([&] { return std::ssize(Noted()) >= 60; }));
  EndAndFreePort();
  EXPECT_EQ(count_shown(sealed), 0);
  EXPECT_EQ(count_shown(last), 2);
}

/// Whoever asks for the machine's first stroke may only want what no job has.
TEST_P(KeptStrokes, OfAJobNeedNotComeAgain) {
  road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kFirst));
  road.prompts.Answer(kText, Answer::kYes);
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const bool is_same_job : {true, false}) {
    SCOPED_TRACE(is_same_job);
    Write(25);
    ASSERT_TRUE(AllIsOnRecord(1));
    EndAndFreePort();
    WriteUnheard(40);
    road.user.settings.translation.start_stroke = true;
    if (!is_same_job) written.erase(written.begin(), written.end() - 40);
    if (!is_same_job) {
      road.StartAgain();
      ++job;
    }
    Begin();
    ASSERT_TRUE(IsReady());
    Write(3);
    ASSERT_TRUE(AllIsOnRecord(1)) << "but for the one from before the first job";
  }
}

/// The machine doesn't know which of them were off the record.
TEST_P(KeptStrokes, GoToNobodyWhenTheUserReadsThemAgain) {
  LetAttorneyRead();
  const auto write = [&](const char* steno, std::string_view text) {
    machine.press(KeysAt(EncodeStenoText(kStandardLayout, steno), 0));
    return Pump([&] { return ToLowerCase(road.Text()).ends_with(text); });
  };
  WriteForNobody(kFewStrokes);
  Begin();
  ASSERT_TRUE(IsReady());
  ASSERT_TRUE(write("KAT", "cat"));
  road.session()->SetSendingOutput(false);
  ASSERT_TRUE(write("RED", "red"));
  road.session()->SetSendingOutput(true);
  ASSERT_TRUE(write("KAT", "red cat"));
  road.user.settings.translation.start_stroke = true;
  road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kFirst));
  for (const int answer : {Answer::kNo, Answer::kYes}) {
    SCOPED_TRACE(answer);
    EndAndFreePort();
    road.prompts.Answer(kText, answer);
    Begin();
    ASSERT_TRUE(IsReady());
    if (answer == Answer::kNo) {
      ASSERT_TRUE(Pump([&] { return road.Text().ends_with("red cat"); }));
    }
    Wait(1s);
    EXPECT_TRUE(write("TKOG", "dog"));
  }
  EndAndFreePort();
  std::string words;
  for (const std::string& line : attorney.receiver.Page()) words += TrimBlanks(line) + ' ';
  EXPECT_EQ(ToLowerCase(words), "cat cat dog dog ");
}

/// The laptop dies some questions after a backup, with which the job goes on elsewhere.
TEST_P(KeptStrokes, OfAnInterruptedJobComeIntoItsCopy) {
  road.user.settings.translation.start_stroke = true;
  road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kLast));
  road.document().SetPath(Request().notes.replace_extension("qvx"));
  WriteForNobody(100);
  Begin();
  ASSERT_TRUE(IsReady());
  for (const std::string computer : {"second", "third"}) {
    SCOPED_TRACE(computer);
    Write(20);
    ASSERT_TRUE(AllIsOnRecord());
    const Copy copy = CopyJob();
    Write(30);
    ASSERT_TRUE(AllIsOnRecord());
    road.Crash();
    WriteUnheard(10);
    MoveTo(computer);
    Restore(copy);
    road.prompts.Forget();
    Begin();
    ASSERT_TRUE(IsReady());
    Write(3);
    ASSERT_TRUE(AllIsOnRecord(1)) << "but for the one from before the first job";
    EXPECT_THAT(road.prompts.Asked(), testing::IsEmpty());
  }
}

/// The laptop has died, and on another one the job has begun anew with the strokes of the
/// afternoon. The machine still has the morning.
TEST_P(KeptStrokes, FromBeforeTheFirstOfThisComputerComeOnce) {
  road.user.settings.translation.start_stroke = true;
  road.prompts.Answer(kText, Answer::kYes);
  road.document().SetPath(Request().notes.replace_extension("qvx"));
  WriteUnheard(40);
  const std::vector<std::uint32_t> morning = std::exchange(written, {});
  Begin();
  ASSERT_TRUE(IsReady());
  Write(20);
  ASSERT_TRUE(AllIsOnRecord());
  const std::vector<std::uint32_t> afternoon = written;
  for (const bool has_morning : {false, true}) {
    SCOPED_TRACE(has_morning);
    EndAndFreePort();
    road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kFirst));
    if (!has_morning) written.insert(written.end(), morning.begin(), morning.end());
    Begin();
    ASSERT_TRUE(IsReady());
    Write(3);
    ASSERT_TRUE(AllIsOnRecord());
  }
  EndAndFreePort();
  EXPECT_THAT(road.prompts.Asked(), testing::Contains(str::kReadInStandsBehind).Times(1));
  auto notes = road.registry.notes.Open(Request().notes);
  FillGaps(*notes);
  std::vector<std::uint32_t> all;
  for (const TimedStroke& stroke : notes->ReadStrokes(0, notes->GetStrokeCount())) {
    const auto& keys = stroke.stroke.keys.bytes;
    all.push_back(keys[0] << 16 | keys[1] << 8 | keys[2]);
  }
  road.registry.notes.Close(notes);
  std::vector<std::uint32_t> in_order = morning;
  in_order.insert(in_order.end(), afternoon.begin(), afternoon.end());
  in_order.insert(in_order.end(), written.end() - 6, written.end());
  EXPECT_EQ(all, in_order);
}

/// Whatever state of a job is brought back, here or on another computer, and wherever the user lets
/// the machine begin: each stroke is there once, in its place, or a gap is marked.
TEST_P(KeptStrokes, ComeOnceIntoAnyStateOfAJob) {
  road.user.settings.translation.start_stroke = true;
  road.prompts.Answer(kText, Answer::kYes);
  for (const unsigned seed : RandomSeeds(1, 1)) {
    std::mt19937 random(seed);
    const auto pick = [&](std::size_t below) { return static_cast<int>(random() % below); };
    EndAndFreePort();
    machine = {};
    machine = MakeMachine(GetParam(), road.folder / "port");
    written.clear();
    MoveTo(std::to_string(seed));
    road.StartAgain();
    road.document().SetPath(Request().notes.replace_extension("qvx"));
    road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kLast));
    WriteForNobody(1 + pick(60));
    Begin();
    std::vector<Copy> copies;
    std::string story = "round " + std::to_string(seed) + ":";
    for (int step = 0; step < 6; ++step) {
      ASSERT_TRUE(IsReady());
      Write(5 + pick(30));  // fewer don't tell machines apart
      SCOPED_TRACE(story);
      ASSERT_TRUE(StandsInOrder());
      copies.push_back(CopyJob());
      Write(pick(20));
      ASSERT_TRUE(StandsInOrder());
      enum { kCrash, kStop, kCopyHere, kCopyElsewhere, kCount };
      const int what = pick(kCount);
      const bool crashes = what == kCrash || pick(2) == 0;
      crashes ? road.Crash() : EndAndFreePort();
      if (crashes) WriteUnheard(pick(20));
      const int copy = pick(copies.size());
      if (what >= kCopyHere) copies.resize(copy + 1);  // nobody wants what he has given up
      if (what == kCopyElsewhere) MoveTo(std::to_string(seed) + "-" + std::to_string(step));
      if (what >= kCopyHere) Restore(copies[copy]);
      const int start = pick(3);
      const std::string number = std::to_string(1 + pick(written.size()));
      road.prompts.Answer(str::kStartFromWhichStroke, start);
      road.prompts.Enter(str::kEnterStartingStroke, {number});
      story += ' ' + std::to_string(what) + (crashes ? "c" : "") + " copy " + std::to_string(copy) +
               " start " + std::to_string(start) + '/' + number + ',';
      Begin();
    }
    ASSERT_TRUE(IsReady());
  }
}

/// The user cancels the questions about a job that exists, and soon begins another one.
TEST_P(KeptStrokes, OutliveACancelledCommand) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  for (const bool asks : {false, true}) {
    SCOPED_TRACE(asks);
    road.user.settings.translation.start_stroke = asks;
    road.StartAgain();
    written.clear();
    ++job;
    auto early = OpenWriterFor(road.document(), Request(), road.host);
    Wait(2s);
    WriteQuickly(4);
    Wait(1s);
    DismissWriter(std::move(early), road.document().GetPath());
    WriteUnheard(3);
    Begin();
    WriteQuickly(2);
    ASSERT_TRUE(AllIsOnRecord());
    EndAndFreePort();
  }
}

TEST_P(KeptStrokes, OfALessonAreNoTestimony) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  road.Crash();
  RetireWriter(CreatePracticeWriter(road.user));
  PumpFor(100ms);
  WriteForNobody(50);
  BeginNewJob();
  ASSERT_TRUE(IsReady());
  Write(1);
  EXPECT_TRUE(AllIsOnRecord());
}

/// Somebody has practised since the system ended the program, and then the job goes on. Nobody
/// knows which strokes are whose, so all are in the text, but nobody is sent them.
TEST_P(KeptStrokes, OutliveALesson) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  road.Crash();
  WriteUnheard(5);
  RetireWriter(CreatePracticeWriter(road.user));
  PumpFor(100ms);
  WriteForNobody(50);
  Begin();
  ASSERT_TRUE(IsReady());
  EXPECT_EQ(road.session()->writer()->older(), 55);
  Write(3);
  EXPECT_TRUE(AllIsOnRecord(50));
  EXPECT_THAT(road.prompts.Asked(), testing::Not(testing::Contains(kText)));
}

/// A colleague may have gone on there, and she can leave him the encoder.
TEST_P(KeptStrokes, ComeIntoCaptionsBehindACrashWhenSheWritesAgain) {
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs(road.user);
  AddOutputs(outputs, receivers, {kOutCC});
  road.host.live_outputs = &outputs;
  road.Define("KAT = cat\nTKOG = dog");
  const auto press = [this](const char* stroke) {
    machine.press(KeysAt(EncodeStenoText(kStandardLayout, stroke), 0));
  };
  const auto is_shown = [&] {
    outputs.Pump();
    return ToLowerCase(receivers[0]->received).find("cat") != std::string::npos;
  };
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  road.Crash();
  outputs.Load(outputs.GetSettings());
  machine.unplug();
  for (int i = 0; i < 3; ++i) press("KAT");
  machine.plug_in();
  Begin();
  ASSERT_TRUE(IsReady());
  EXPECT_TRUE(Pump([&] { return road.Text().find("cat cat") != std::string::npos; }));
  const auto end = Clock::Get().Steady() + 3s;
  EXPECT_TRUE(Pump([&] { return is_shown() || Clock::Get().Steady() > end; }));
  EXPECT_FALSE(is_shown());
  press("TKOG");
  EXPECT_TRUE(Pump(is_shown));
  EndAndFreePort();
  road.host.live_outputs = nullptr;
}

/// Whoever writes on over lunch may begin the next sitting in the midst of an answer.
TEST_P(KeptStrokes, TellWhetherASittingGoesOnWithTheLastOne) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  int older = most_doubtful;  // those of earlier sittings stay in the notes
  for (const auto& [unheard, is_renamed] :
       {std::pair(0, false), {0, true}, {100, false}, {100, true}, {0, false}}) {
    SCOPED_TRACE(testing::Message() << unheard << (is_renamed ? ", renamed" : ""));
    const int before = road.session()->notes()->GetStrokeCount();
    EndAndFreePort();
    if (unheard > 0) WriteForNobody(unheard);
    if (is_renamed) {
      const std::filesystem::path notes = Request().notes;
      ++job;
      std::filesystem::rename(notes, Request().notes);
    }
    Begin();
    ASSERT_TRUE(IsReady());
    older += most_doubtful;
    Write(5);
    ASSERT_TRUE(AllIsOnRecord(older));
    TimedStroke first;
    ASSERT_TRUE(road.session()->notes()->ReadStroke(before, first));
    EXPECT_EQ(IsBehindGap(first), unheard > 0);
  }
}

/// She stops in mid-sentence, writes in another job, and comes back.
TEST_P(KeptStrokes, OfOtherJobsInBetweenAreNoGap) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  struct Break {
    int before = 0;
    int behind = 0;
    bool crashes = false;  ///< the last job, whose the strokes behind it are then
  };
  for (const auto& [before, behind, crashes] :
       {Break{}, {100}, {0, 100}, {}, {0, 0, true}, {0, 100, true}}) {
    SCOPED_TRACE(testing::Message() << before << ", " << behind << (crashes ? ", crash" : ""));
    const int noted = road.session()->notes()->GetStrokeCount();
    EndAndFreePort();
    const auto first_job = road.Exchange(nullptr);
    if (before > 0) WriteForNobody(before);
    for (job = 1; job <= 2; ++job) {
      Begin();
      ASSERT_TRUE(IsReady());
      const int count = road.session()->notes()->GetStrokeCount();
      Write(3);
      ASSERT_TRUE(Pump([&] { return road.session()->notes()->GetStrokeCount() >= count + 3; }));
      if (crashes && job == 2) road.Crash();
      EndAndFreePort();
      road.Exchange(nullptr);
    }
    if (behind > 0) WriteForNobody(behind);
    road.Exchange(first_job);
    job = 0;
    Begin();
    ASSERT_TRUE(IsReady());
    Write(2);
    ASSERT_TRUE(Pump([&] { return road.session()->notes()->GetStrokeCount() >= noted + 2; }));
    TimedStroke first;
    ASSERT_TRUE(road.session()->notes()->ReadStroke(noted, first));
    EXPECT_EQ(IsBehindGap(first), before > 0 || (behind > 0 && !crashes));
  }
}

/// A hand that brushes the keys over lunch writes a stroke or two. Whoever goes on may begin with a
/// delete stroke. In real time, the machine answers before her hands have reached it.
TEST_P(KeptStrokes, OfABreakStayOutAndTheFirstStarCounts) {
  static Clock clock;
  const Clock::Replacement in_real_time(clock);
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const int strays : {1, 0, 2, 3}) {
    SCOPED_TRACE(strays);
    const int before = road.session()->notes()->GetStrokeCount();
    EndAndFreePort();
    if (strays > 0) WriteForNobody(strays);
    Begin();
    ASSERT_TRUE(IsReady());
    // On a busy computer she could have written them for the job.
    if (Clock::Get().Steady() - begun > kHandsOnKeys) continue;
    Wait(kHandsOnKeys - 300ms);
    machine.press(Star());
    ASSERT_TRUE(Pump([&] { return road.session()->notes()->GetStrokeCount() > before; }));
    TimedStroke first;
    ASSERT_TRUE(road.session()->notes()->ReadStroke(before, first));
    EXPECT_EQ(first.stroke.keys, Star());
    EXPECT_FALSE(first.stroke.flags & kWroteNoText);
  }
  EndAndFreePort();
}

/// Asterisks pressed to try the machine between two sittings must not delete words of the first
/// sitting.
TEST_P(KeptStrokes, OutliveStarsFromBeforeTheCommand) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  PressStarsUnheard();
  Begin();
  ASSERT_TRUE(IsReady());
  Write(3);
  EXPECT_TRUE(AllIsOnRecord());
  const auto count = std::ssize(written);
  machine.press(Star());
  EXPECT_TRUE(Pump([&] { return std::ssize(Noted()) == count + 1; }))
      << "what is written later counts";
}

/// Asterisks pressed to try the machine after a crash must not delete words of the job.
TEST_P(KeptStrokes, OutliveStarsOfALesson) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  road.Crash();
  RetireWriter(CreatePracticeWriter(road.user));
  PumpFor(100ms);
  PressStarsUnheard();
  Begin();
  ASSERT_TRUE(IsReady());
  Write(3);
  EXPECT_TRUE(AllIsOnRecord());
}

/// The cable is out when she begins the job. She gives up, plugs it in and chooses Realtime again.
TEST_P(KeptStrokes, OutliveAWriterThatWasGivenUp) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  machine.unplug();
  road.prompts.Answer(str::kWriterDoesNotAnswer, 1);
  BeginNewJob();
  const bool gives_up = GetParam() != kPassport;  // a Passport never needs to answer
  ASSERT_TRUE(!gives_up || Pump([&] { return road.session()->LacksWriter(); }));
  WriteQuickly(8);
  machine.plug_in();
  road.prompts.Answer(str::kWriterDoesNotAnswer, 0);
  if (gives_up) road.session()->ReopenWriter();
  WriteQuickly(3);
  EXPECT_TRUE(AllIsOnRecord());
}

TEST_P(KeptStrokes, OutliveACrashBeforeTheMachineHasAnswered) {
  Write(1);
  for (const bool is_first_job : {true, false}) {
    SCOPED_TRACE(is_first_job);
    is_first_job ? Begin() : BeginNewJob();
    if (is_first_job) written.clear();
    WriteUnheard(3);
    road.Crash();
    WriteUnheard(4);
    Begin();
    WriteQuickly(2);
    ASSERT_TRUE(AllIsOnRecord(1));
  }
}

/// The machine is new, and the program dies while it asks about a job that exists. It would also
/// ask where to start.
TEST_P(KeptStrokes, OfANewMachineOutliveACrashUnderAQuestion) {
  road.user.settings.translation.start_stroke = true;
  auto early = OpenWriterFor(road.document(), Request(), road.host);
  Wait(2s);
  WriteQuickly(4);
  Wait(1s);
  RetireWriter(std::move(early));
  WriteUnheard(3);
  Begin();
  WriteQuickly(2);
  EXPECT_TRUE(AllIsOnRecord());
}

/// Whoever looks after a crash whether the notes have more than the transcript then goes on in it.
TEST_P(KeptStrokes, OutliveWhatIsDoneToAnInterruptedJob) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const auto file = [&](const char* ending) {
    return road.folder / ("job" + std::to_string(job) + ending);
  };
  road.document().SetPath(file(".qvx"));
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  enum Work { kAppend, kReadAndAppend, kRetranslate, kRename };
  for (const Work work : {kAppend, kReadAndAppend, kRetranslate, kRename}) {
    SCOPED_TRACE(work);
    road.Crash();
    WriteUnheard(50);
    TranslationRequest request{.mode = TranslationMode::kQuickTran, .notes = file(".not")};
    if (work == kReadAndAppend) {  // from the machine's memory
      auto notes = road.registry.notes.Open(request.notes);
      for (const std::uint32_t keys : std::span(written).last(50)) {
        const StenoKeys stroke{{static_cast<std::uint8_t>(keys >> 16),
                                static_cast<std::uint8_t>(keys >> 8),
                                static_cast<std::uint8_t>(keys)}};
        notes->AppendStroke({{0, kStandardLayout, stroke}, {}, 0});
      }
      road.registry.notes.Close(notes);
    }
    if (work == kRetranslate) {
      request.replaced_session = FindLiveSwitches(road.document());
      road.StartAgain();
      road.document().SetPath(file(".qvx"));
    }
    if (work == kRename) {
      ++job;
      std::filesystem::rename(request.notes, file(".not"));
      road.document().SetPath(file(".qvx"));
    } else {
      ASSERT_TRUE(BeginTranslation(road.document(), request, road.host));
    }
    Begin();
    ASSERT_TRUE(IsReady());
    Write(5);
    ASSERT_TRUE(AllIsOnRecord());
  }
}

/// The disk was full when the program ended, or an older copy of the notes is back.
TEST_P(KeptStrokes, StandOnceThoughTheNotesLackTheirEnd) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.document().SetPath(road.folder / "job0.qvx");
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  enum End { kCrash, kLogOut, kOrderly };
  for (const int left : {30, 3, 0}) {
    for (const End end : {kCrash, kLogOut, kOrderly}) {
      for (const bool is_asked : {false, true}) {
        SCOPED_TRACE(testing::Message() << left << ' ' << end << is_asked);
        Write(40);
        ASSERT_TRUE(AllIsOnRecord());
        if (end == kLogOut) road.session()->AwaitReturn();
        end == kCrash ? road.Crash() : EndAndFreePort();
        std::filesystem::resize_file(Request().notes, 16 + 16 * left);
        if (left == 0) std::filesystem::remove(Request().notes);
        if (end != kOrderly) WriteUnheard(10);
        auto early = is_asked ? OpenWriterFor(road.document(), Request(), road.host) : nullptr;
        begun = Clock::Get().Steady();
        ASSERT_TRUE(BeginTranslation(road.document(), Request(), road.host, std::move(early)));
        ASSERT_TRUE(IsReady());
        Write(5);
        ASSERT_TRUE(AllIsOnRecord());
        EXPECT_EQ(std::ranges::count(road.StrokesInTranscript(), ' ') + 1, std::ssize(written));
      }
    }
  }
}

/// After a crash on a full disk she goes on in a new job. What she wrote before that is the first
/// one's.
TEST_P(KeptStrokes, StandOnceThoughTheNotesOfTheJobBeforeLackThem) {
  road.document().SetPath(road.folder / "job0.qvx");
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  Write(40);
  ASSERT_TRUE(AllIsOnRecord());
  road.document().Get<Saving>().Finish(false);
  road.Crash();
  std::filesystem::resize_file(Request().notes, 16 + 16 * 20);
  const int of_first = static_cast<int>(std::ssize(written)) + 10;
  WriteUnheard(10);
  BeginNewJob();
  ASSERT_TRUE(IsReady());
  if (most_doubtful > 0) return;
  Write(5);
  EXPECT_TRUE(AllIsOnRecord());
  auto notes = road.registry.notes.Open(road.folder / "job0.not");
  EXPECT_EQ(notes->GetStrokeCount(), of_first);
  road.registry.notes.Close(notes);
}

/// What the machine has kept meanwhile still belongs to the job.
TEST_P(KeptStrokes, FollowBehindACardOfAnotherMachine) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.document().SetPath(road.folder / "job0.qvx");
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const bool logs_out : {true, false}) {
    for (const bool appends : {true, false}) {
      SCOPED_TRACE(testing::Message() << logs_out << appends);
      if (logs_out) {
        road.session()->AwaitReturn();
        EndAndFreePort();
      } else {
        road.Crash();
      }
      TranslationRequest request{.mode = TranslationMode::kQuickTran,
                                 .notes = road.folder / "job0.not"};
      auto notes = road.registry.notes.Open(request.notes);
      for (int i = 0; i < 20; ++i, ++number) {
        written.push_back(number);
        const StenoKeys keys{{0, 0, static_cast<std::uint8_t>(number)}};
        const std::uint8_t marks = i == 0 ? kBeginsSitting : 0;
        notes->AppendStroke({{marks, kStandardLayout, keys}, {}, 0});
      }
      road.registry.notes.Close(notes);
      if (appends) {
        ASSERT_TRUE(BeginTranslation(road.document(), request, road.host));
      }
      WriteUnheard(3);
      Begin();
      ASSERT_TRUE(IsReady());
      Write(5);
      ASSERT_TRUE(AllIsOnRecord());
    }
  }
}

/// Both may last longer than an outline waits, and she writes on quickly meanwhile.
TEST_P(KeptStrokes, GoOnWithTheOutlineThatACrashOrACableHasCut) {
  road.user.settings.translation.realtime_delay = 500;
  road.Define("RED = red\nKAT = cat\nKAT/HROG = catalog\nHROG = log");
  constexpr int kMore = 40;
  const auto write = [&](const char* steno) {
    const std::string strokes = EncodeStenoText(kStandardLayout, steno);
    for (std::size_t i = 0; i < StrokeCount(strokes); ++i) machine.press(KeysAt(strokes, i));
  };
  const auto has_come = [&](int strokes) {
    return Pump([&] { return road.session()->notes()->GetStrokeCount() >= strokes; });
  };
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  for (int i = 0; i < 3; ++i) {
    write("RED/KAT");
    ASSERT_TRUE(has_come(4 * i + 2));
    const bool crashes = i != 1;
    if (crashes) road.Crash();
    machine.unplug();
    write("HROG");
    for (int k = 0; k < kMore; ++k) write("RED");
    if (crashes) Begin();
    Wait(3s);
    machine.plug_in();
    ASSERT_TRUE(has_come((4 + kMore) * i + 3 + kMore));
    write("RED");
    ASSERT_TRUE(has_come((4 + kMore) * (i + 1)));
  }
  road.End();
  EXPECT_THAT(road.Text(), testing::Not(testing::HasSubstr("cat log")));
}

/// In the machine, other strokes stand between those of the two sittings.
TEST_P(KeptStrokes, StandOnceThoughTheProgramDiesSoonAfterABreak) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  WriteForNobody(6);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(2);
  ASSERT_TRUE(AllIsOnRecord());
  road.Crash();
  Begin();
  Write(1);
  EXPECT_TRUE(AllIsOnRecord());
}

TEST_P(KeptStrokes, OfAnIdleHourStayOutHoweverLongTheJobWaits) {
  WriteForNobody(30);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(5);
  ASSERT_TRUE(AllIsOnRecord());
  EndAndFreePort();
  WriteForNobody(100);
  BeginNewJob();
  ASSERT_TRUE(IsReady());
  Wait(15s);
  Write(5);
  EXPECT_TRUE(AllIsOnRecord());
}

/// The computer has never seen the machine before.
TEST_P(KeptStrokes, OfBeforeTheFirstJobStayOut) {
  road.user.settings.translation.start_stroke = true;
  road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kLast));
  WriteForNobody(30);
  Begin();
  Wait(4s);
  Write(5);
  EXPECT_TRUE(AllIsOnRecord());
}

/// Before the first stroke, the program dies while it waits for that or asks something. What was
/// written over lunch is no testimony then either, and what was written since the command is.
TEST_P(KeptStrokes, OfABreakStayOutOverACrash) {
  WriteForNobody(40);
  Begin();
  ASSERT_TRUE(IsReady());
  Wait(4s);
  road.Crash();
  Begin();
  Write(5);
  ASSERT_TRUE(AllIsOnRecord()) << "a machine that nobody knew";
  enum Crash { kWaits, kAsksAboutJob, kAsksWhereToStart, kAsksInNewJob };
  for (const Crash crash : {kWaits, kAsksAboutJob, kAsksWhereToStart, kAsksInNewJob}) {
    SCOPED_TRACE(crash);
    EndAndFreePort();
    WriteForNobody(40);
    road.user.settings.translation.start_stroke = crash >= kAsksWhereToStart;
    std::unique_ptr<CWriter> early;
    if (crash == kAsksAboutJob) {
      early = OpenWriterFor(road.document(), Request(), road.host);
    } else {
      crash == kAsksInNewJob ? BeginNewJob() : Begin();
      road.host.writer->HoldQuestions(true);
    }
    if (crash == kWaits) {
      ASSERT_TRUE(IsReady());
    }
    const int most_before = most_doubtful;  // the first command counts for these, too
    Wait(4s);
    if (crash != kWaits) Write(2);
    early ? RetireWriter(std::move(early)) : road.Crash();
    WriteUnheard(3);
    Wait(4s);
    Begin();
    ASSERT_TRUE(IsReady());
    Write(2);
    ASSERT_TRUE(AllIsOnRecord(most_before));
  }
}

/// A Passport sends the first stroke while it's still being asked whether it holds any.
TEST_P(KeptStrokes, OfANewMachineAreAllOfTheJob) {
  Begin();
  Wait(GetParam() == kPassport ? 50ms : kHandsOnKeys);
  WriteQuickly(4);
  EXPECT_TRUE(AllIsOnRecord());
}

/// A copy of the job was interrupted, which shares its notes, and now the job itself goes on.
TEST_P(KeptStrokes, FollowTheirNotesInWhicheverTranscript) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  road.Crash();
  WriteUnheard(40);
  road.StartAgain();
  Begin();
  ASSERT_TRUE(IsReady());
  Write(2);
  EXPECT_TRUE(AllIsOnRecord());
}

/// After a crash she goes on in a job from before, and only then in the interrupted one.
TEST_P(KeptStrokes, OfAnInterruptedJobWaitForItWhileAnotherGoesOn) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const int unheard : {2, 70}) {
    SCOPED_TRACE(unheard);
    const std::vector<std::uint32_t> of_first = written;
    EndAndFreePort();
    job = unheard;
    BeginNewJob();
    ASSERT_TRUE(IsReady());
    Write(8);
    ASSERT_TRUE(AllIsOnRecord());
    road.Crash();
    WriteUnheard(unheard);
    const std::vector<std::uint32_t> of_interrupted = std::exchange(written, of_first);
    const int interrupted = std::exchange(job, 0);
    road.StartAgain();
    Begin();
    ASSERT_TRUE(IsReady());
    if (most_doubtful > 0) return;  // she could have written for this job what the machine holds
    Write(3);
    ASSERT_TRUE(AllIsOnRecord());
    const std::vector<std::uint32_t> of_both = std::exchange(written, of_interrupted);
    EndAndFreePort();
    road.StartAgain();
    job = interrupted;
    Begin();
    EXPECT_TRUE(AllIsOnRecord());
    written = of_both;
    EndAndFreePort();
    road.StartAgain();
    job = 0;
    Begin();
    ASSERT_TRUE(IsReady());
  }
}

/// After a crash she chooses a new job, perhaps before the machine has answered. What she wrote
/// before that goes to the interrupted one.
TEST_P(KeptStrokes, OfAnInterruptedJobStayOutOfTheNewOneThatIsChosen) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const auto answer : {0ms, 300ms, 3000ms}) {
    SCOPED_TRACE(answer.count());
    Write(20);
    ASSERT_TRUE(AllIsOnRecord());
    const int count = road.session()->notes()->GetStrokeCount() + 3;
    road.Crash();
    WriteUnheard(3);
    auto early = OpenWriterFor(road.document(), Request(), road.host);
    Wait(answer);
    const std::filesystem::path interrupted = Request().notes;
    early->ReturnKept(interrupted);
    written.clear();
    road.StartAgain();
    road.host.writer = early.get();
    ++job;
    begun = Clock::Get().Steady();
    ASSERT_TRUE(BeginTranslation(road.document(), Request(), road.host, std::move(early)));
    ASSERT_TRUE(IsReady());
    // On a busy computer she could have written them for the new job.
    const bool is_late = Clock::Get().Steady() - begun > 400ms;
    Write(5);
    ASSERT_TRUE(AllIsOnRecord(is_late ? 3 : 0));
    if (is_late) continue;
    auto notes = road.registry.notes.Open(interrupted);
    EXPECT_EQ(notes->GetStrokeCount(), count);
    road.registry.notes.Close(notes);
  }
}

/// After a crash she cancels the question whether the job goes on, and then lets it go on, or
/// begins a new one. What she wrote while the program was down is the interrupted job's, and goes
/// out with it. Since that question some of it may be private.
TEST_P(KeptStrokes, OutliveACancelledReturn) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  enum Next { kGoesOn, kNewJobThere, kNewJob };
  for (const Next next : {kGoesOn, kNewJobThere, kNewJob}) {
    SCOPED_TRACE(next);
    Write(20);
    ASSERT_TRUE(AllIsOnRecord());
    road.Crash();
    WriteUnheard(7);
    const std::ptrdiff_t of_interrupted = std::ssize(written);
    auto early = OpenWriterFor(road.document(), Request(), road.host);
    Wait(2s);
    WriteQuickly(4);
    Wait(1s);
    DismissWriter(std::move(early), road.document().GetPath());
    WriteUnheard(3);
    const std::filesystem::path interrupted = Request().notes;
    if (next != kNewJob) early = OpenWriterFor(road.document(), Request(), road.host);
    if (next != kGoesOn) {
      Wait(2s);
      if (early) early->ReturnKept(interrupted);
      written.erase(written.begin(), written.begin() + of_interrupted);
      road.StartAgain();
      ++job;
    }
    if (early) road.host.writer = early.get();
    begun = Clock::Get().Steady();
    ASSERT_TRUE(BeginTranslation(road.document(), Request(), road.host, std::move(early)));
    ASSERT_TRUE(IsReady());
    Wait(1s);  // or the machine's answer may hold the next ones as well
    Write(2);
    ASSERT_TRUE(AllIsOnRecord());
    EXPECT_EQ(road.session()->writer()->older(), 7) << "unsent";
    if (next == kGoesOn) continue;
    auto notes = road.registry.notes.Open(interrupted);
    EXPECT_EQ(notes->GetStrokeCount(), of_interrupted);
    road.registry.notes.Close(notes);
  }
}

/// Each of several jobs gets what was written for it, whichever goes on first. In real time, the
/// machine answers before her hands have reached it.
struct KeptForJobs : KeptStrokes {
  struct Job {
    std::shared_ptr<CEngDoc> document;
    std::vector<std::uint32_t> written;
  };

  ~KeptForJobs() override { EndAndFreePort(); }

  static Clock& GetClock() {
    static Clock clock;
    return clock;
  }
  /// On a busy computer she could have written for this job what the machine holds.
  bool IsLate() const { return Clock::Get().Steady() - begun > kHandsOnKeys; }

  /// Without a session. A job that is new gets an empty transcript.
  void GoTo(int next) {
    if (next == job) return;
    Job& before = jobs[job];
    before.written = std::exchange(written, jobs[next].written);
    before.document = road.Exchange(std::exchange(jobs[next].document, nullptr));
    job = next;
    road.document().SetPath(road.folder / ("job" + std::to_string(job) + ".qvx"));
  }
  /// Writes these strokes while the program asks about the present job, and cancels that. They are
  /// for whichever job begins next. None when the computer is busy.
  std::optional<std::vector<std::uint32_t>> WriteAndCancel(int count) {
    begun = Clock::Get().Steady();
    auto early = OpenWriterFor(road.document(), Request(), road.host);
    const bool is_ready = Pump([&] { return early->state() == CWriter::State::kReady; });
    if (!is_ready || IsLate()) return std::nullopt;
    Wait(kHandsOnKeys);
    std::vector<std::uint32_t> before = written;
    Write(count);
    before.swap(written);
    before.erase(before.begin(), before.end() - count);
    Wait(500ms);
    DismissWriter(std::move(early), road.document().GetPath());
    PumpUntil([this] { return key_map.use_count() == 1; });
    return before;
  }
  /// Goes on in every job, and looks whether each stroke is in the one that it was written for.
  testing::AssertionResult AllHaveTheirs() {
    const int first = job;
    for (int i = 0; i < std::ssize(jobs); ++i) {
      const int each = (first + i) % static_cast<int>(std::ssize(jobs));
      GoTo(each);
      Begin();
      if (!IsReady()) return testing::AssertionFailure() << "the machine is silent";
      if (IsLate()) return testing::AssertionSuccess();
      Write(1);
      const testing::AssertionResult result = AllIsOnRecord();
      if (!result) return testing::AssertionFailure() << "job " << each << ": " << result.message();
      EndAndFreePort();
    }
    return testing::AssertionSuccess();
  }

  const Clock::Replacement in_real_time{GetClock()};
  std::map<int, Job> jobs;
};

/// One job is killed before its first stroke, and so is the next one behind some.
TEST_P(KeptForJobs, GoToTheLastOneThatWasBrokenOff) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  GoTo(1);
  Begin();
  ASSERT_TRUE(IsReady());
  road.Crash();
  GoTo(2);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(5);
  ASSERT_TRUE(AllIsOnRecord());
  road.Crash();
  WriteUnheard(6);
  GoTo(1);
  EXPECT_TRUE(AllHaveTheirs());
}

/// She cancels the question whether it goes on, lets it go on then, and the program is killed
/// again.
TEST_P(KeptForJobs, StayWithTheInterruptedOneThatGoesOnBehindACancelledQuestion) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  GoTo(1);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(2);
  ASSERT_TRUE(AllIsOnRecord());
  road.Crash();
  const auto cancelled = WriteAndCancel(3);
  if (!cancelled) return;
  written.insert(written.end(), cancelled->begin(), cancelled->end());
  Begin();
  road.Crash();
  GoTo(0);
  EXPECT_TRUE(AllHaveTheirs());
}

/// A new job begins long after the crash, when the interrupted one may have got another name.
TEST_P(KeptForJobs, WaitForTheirOwnHoweverLateThatGoesOn) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const bool is_renamed : {false, true}) {
    SCOPED_TRACE(is_renamed);
    road.Crash();
    WriteUnheard(12);
    const std::filesystem::path notes = Request().notes;
    std::filesystem::last_write_time(notes, std::filesystem::file_time_type::clock::now() - 2h);
    if (is_renamed) {
      job = 2;
      std::filesystem::rename(notes, Request().notes);
      road.document().SetPath(road.folder / "job2.qvx");
    }
    const int interrupted = job;
    GoTo(is_renamed ? 3 : 1);
    Begin();
    ASSERT_TRUE(IsReady());
    if (IsLate()) return;
    Write(2);
    ASSERT_TRUE(AllIsOnRecord());
    EndAndFreePort();
    GoTo(interrupted);
    Begin();
    ASSERT_TRUE(IsReady());
    Write(2);
    ASSERT_TRUE(AllIsOnRecord());
  }
}

/// The computer has never seen the machine. A new job takes the place of one that was killed at
/// once.
TEST_P(KeptForJobs, GoToANewOneBehindAKilledCommand) {
  Begin();
  WriteUnheard(3);
  const int noted = road.session()->notes()->GetStrokeCount();
  road.Crash();
  const std::vector<std::uint32_t> not_noted(written.begin() + noted, written.end());
  GoTo(1);
  written = not_noted;
  Begin();
  ASSERT_TRUE(IsReady());
  Write(2);
  EXPECT_TRUE(AllIsOnRecord());
}

/// What a machine holds behind a broken-off job is that job's, also where it was emptied. When the
/// program was killed before the first stroke, it's a new job's that begins next, as is what was
/// written for a command that was cancelled.
TEST_P(KeptForJobs, AreEachInOneJobAfterRandomDays) {
  constexpr int kMostJobs = 4;
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  EndAndFreePort();
  jobs[0] = {};
  for (const unsigned seed : RandomSeeds(1, 1)) {
    std::mt19937 random(seed);
    const auto pick = [&](int below) { return static_cast<int>(random() % below); };
    std::string story = "round " + std::to_string(seed) + ":";
    const int first = static_cast<int>(std::ssize(jobs)) - 1;
    bool is_broken_off = false, is_owed = false;
    int unheard = 0;
    for (int step = 0; step < 7; ++step) {
      const int next = first + pick(std::min<int>(std::ssize(jobs) - first + 1, kMostJobs));
      const bool is_new = next == std::ssize(jobs);
      std::vector<std::uint32_t> taken_over;
      if (is_new && is_owed) taken_over.assign(written.end() - unheard, written.end());
      written.resize(written.size() - taken_over.size());
      if (!is_owed && pick(3) == 0) {
        const int asked = first + pick(static_cast<int>(std::ssize(jobs)) - first);
        story += " " + std::to_string(asked) + "c";
        GoTo(asked);
        const auto cancelled = WriteAndCancel(1 + pick(5));
        if (!cancelled) return;
        taken_over = *cancelled;
      }
      GoTo(next);
      written.insert(written.end(), taken_over.begin(), taken_over.end());
      const bool is_killed_at_once = !is_broken_off && pick(4) == 0;
      story += " " + std::to_string(next) + (is_killed_at_once ? "k" : "");
      SCOPED_TRACE(story);
      Begin();
      if (!is_killed_at_once) {
        ASSERT_TRUE(IsReady());
        if (IsLate()) return;
        Write(1 + pick(20));
        ASSERT_TRUE(AllIsOnRecord());
      }
      is_owed = is_killed_at_once;
      is_broken_off = is_killed_at_once || pick(3) > 0;
      if (!is_broken_off) {
        EndAndFreePort();
        continue;
      }
      road.Crash();
      // Nobody writes more in that time, if the machine can't tell what it held at the command.
      unheard = pick(is_killed_at_once ? 8 : 60);
      const bool is_emptied = machine.restart && unheard > 0 &&
                              (!is_killed_at_once || taken_over.empty()) && pick(4) == 0;
      story += "-" + std::to_string(unheard) + (is_emptied ? "e" : "");
      if (is_emptied) machine.restart();
      WriteUnheard(unheard);
      if (is_killed_at_once) unheard += static_cast<int>(std::ssize(taken_over));
    }
    SCOPED_TRACE(story);
    if (pick(2) == 0) GoTo(first);
    ASSERT_TRUE(AllHaveTheirs());
  }
}

TEST_P(KeptStrokes, OutliveCrashesAndPulledCables) {
  const char* const longer = std::getenv("QUORVEX_KEPT_STEPS");
  std::mt19937 random(longer ? std::random_device()() : 1);
  const auto pick = [&](int below) { return static_cast<int>(random() % below); };
  WriteForNobody(1 + pick(200));
  Begin();
  ASSERT_TRUE(IsReady());
  // A Passport's first stroke tells the program where the machine stands.
  Write(1);
  ASSERT_TRUE(AllIsOnRecord());
  for (int step = 0; step < (longer ? std::atoi(longer) : 12); ++step) {
    const int what = pick(5);
    SCOPED_TRACE(testing::Message() << "step " << step << ", " << what);
    Write(pick(8));
    if (pick(2) == 0) {
      ASSERT_TRUE(AllIsOnRecord());
    }
    if (what == 0) {
      road.Crash();
      WriteUnheard(pick(300));
      Begin();
      Write(pick(4));
    } else if (what == 1) {
      WriteUnheard(pick(150));
    } else if (what == 2 || what == 4) {
      ASSERT_TRUE(AllIsOnRecord());
      what == 2 ? EndAndFreePort() : road.Crash();
      WriteForNobody(pick(2) * 200);
      BeginNewJob();
      ASSERT_TRUE(IsReady());
      Write(1);
      ASSERT_TRUE(AllIsOnRecord());
    }
  }
  EXPECT_TRUE(AllIsOnRecord());
}

/// The whole computer stands still, while people go on writing.
class StoppingClock : public Clock {
 public:
  std::chrono::steady_clock::time_point Steady() const override {
    const std::lock_guard lock(mutex_);
    return FastClock::Get().Steady() + stood_;
  }
  std::chrono::system_clock::time_point Now() const override {
    const std::lock_guard lock(mutex_);
    return FastClock::Get().Now() + stood_;
  }
  void Stop(std::chrono::seconds time, const std::function<void()>& meanwhile) {
    const std::lock_guard lock(mutex_);
    std::this_thread::sleep_for(20ms);
    meanwhile();
    std::this_thread::sleep_for(20ms);
    stood_ += time;
  }

 private:
  mutable std::mutex mutex_;
  std::chrono::steady_clock::duration stood_{};
};

TEST_P(KeptStrokes, ReachEverybodyThoughTheComputerStoodStill) {
  StoppingClock clock;
  const Clock::Replacement stopping(clock);
  LetAttorneyRead();
  const auto write = [&] { machine.press(KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0)); };
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  int words = 0;
  for (auto pause = 300ms; pause < 1500ms; pause += 300ms) {
    road.session()->SetSendingOutput(false);
    Wait(1s);
    road.session()->SetSendingOutput(true);
    Wait(pause);
    clock.Stop(7s, [&] {
      for (int i = 0; i < 3; ++i) write();
    });
    words += 3;
    ASSERT_TRUE(Pump([&] { return road.session()->notes()->GetStrokeCount() == words; }));
    EXPECT_EQ(road.session()->CountKeptOverSwitching(), 0) << pause.count();
  }
  EndAndFreePort();
}

std::string NameOf(const testing::TestParamInfo<int>& type) {
  return "Writer" + std::to_string(type.param);
}
const auto kMachines = testing::Values(kStentura, kStenoram, kThirdStenoram, kUsbWriter, kPassport);
INSTANTIATE_TEST_SUITE_P(, KeptStrokes, kMachines, NameOf);
INSTANTIATE_TEST_SUITE_P(, KeptForJobs, kMachines, NameOf);

/// Machines that begin a new file when they are switched on for the day. When such a machine
/// answers, it holds nothing but the first words of the job.
using MachineWithNewFile = KeptStrokes;

TEST_P(MachineWithNewFile, KeepsTheFirstWordsThroughAPause) {
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(20);
  ASSERT_TRUE(AllIsOnRecord());
  EndAndFreePort();
  machine.restart();
  machine.unplug();
  BeginNewJob();
  WriteQuickly(5);
  machine.plug_in();
  EXPECT_TRUE(AllIsOnRecord());
}

/// It's switched off and on in the midst of a job. What is written behind that is new.
TEST_P(MachineWithNewFile, SendsItsFirstWords) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  machine.unplug();
  machine.restart();
  machine.plug_in();
  Wait(6s);
  WriteQuickly(12);
  ASSERT_TRUE(AllIsOnRecord());
  EXPECT_EQ(road.session()->writer()->older(), 0);
}

INSTANTIATE_TEST_SUITE_P(, MachineWithNewFile, testing::Values(kStentura), NameOf);

/// One machine is asked for its strokes, and the other one sends them unasked.
using KeptStrokesOfABreak = KeptStrokes;

/// The cable is out while output is switched for all or for a single receiver. Nobody knows which
/// strokes were written before that moment.
TEST_P(KeptStrokesOfABreak, GoToNobodyWhoWasOffMeanwhile) {
  constexpr struct {
    const char* steps;
    bool is_told;
  } kCases[] = {{"out KAT back", false},
                {"off out RED on back", true},
                {"out RED off back on", true},
                {"off out RED back on", false},
                {"off on out KAT back", false},
                {"off-alone out RED on-alone back", true},
                {"off out RED on crash back", true}};
  LetAttorneyRead();
  const auto write = [&](const std::string& steno) {
    machine.press(KeysAt(EncodeStenoText(kStandardLayout, steno), 0));
  };
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  write("KAT");
  std::string text = "cat";
  const auto has_come = [&] {
    return Pump([&] { return ToLowerCase(road.Text()).ends_with(text); });
  };
  ASSERT_TRUE(has_come());
  int told = 0;
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.steps);
    for (const std::string& step : SplitString(std::string(c.steps) + " KAT", ' ')) {
      const bool is_on = step.starts_with("on"), is_switched = is_on || step.starts_with("off");
      if (step == "out") {
        machine.unplug();
      } else if (step == "crash") {
        road.Crash();
        Begin();
        told = 0;
      } else if (step == "back") {
        machine.plug_in();
        ASSERT_TRUE(has_come()) << road.Text();
      } else if (step.ends_with("-alone")) {
        road.session()->SwitchOutput((*attorney.outputs())[0], is_on);
      } else if (is_switched) {
        road.session()->SetSendingOutput(is_on);
      } else {
        text += step == "KAT" ? " cat" : " red";
        write(step);
        if (step == "RED") write("KHROS");
      }
      // It takes a moment until a cable that goes out is noticed.
      if (step != "RED" && step != "KAT") Wait(3s);
    }
    ASSERT_TRUE(has_come()) << road.Text();
    told += c.is_told ? 2 : 0;
    EXPECT_EQ(road.session()->CountKeptOverSwitching(), told);
  }
  EXPECT_EQ(road.host.commands.size(), 5) << "these strokes are the job's own";
  EndAndFreePort();
  std::string page;
  for (const std::string& line : attorney.receiver.Page()) page += line + ' ';
  EXPECT_THAT(
      SplitString(ToLowerCase(std::string(TrimBlanks(page))), ' '),
      testing::AllOf(testing::Each(testing::AnyOf("cat", "")), testing::Contains("cat").Times(10)));
}

INSTANTIATE_TEST_SUITE_P(, KeptStrokesOfABreak, testing::Values(kStentura, kPassport), NameOf);

using TeamsDay = KeptStrokes;

/// People relieve each other at machines of all kinds, cables are pulled, the computer stands still
/// and the program dies. Each stroke is on record once, and nobody misses a word.
TEST_P(TeamsDay, ReachesEverybodyWhoeverTakesOver) {
  static constexpr int kKinds[] = {kStentura, kStenoram, kUsbWriter, kPassport};
  StoppingClock clock;
  const Clock::Replacement stopping(clock);
  attorney.Connect(road.user);
  road.host.live_outputs = attorney.outputs();
  TranslationSettings& settings = road.user.settings.translation;
  for (const unsigned seed : RandomSeeds(1, 1)) {
    std::mt19937 random(seed);
    const auto pick = [&](int below) { return static_cast<int>(random() % below); };
    std::map<int, Machine> left;
    int kind = GetParam();
    const auto choose_kind = [&](int type) {
      settings.current_writer = kind = type;
      settings.writer_realtime_device = type == kUsbWriter ? 1 : 0;
    };
    choose_kind(kind);
    machine = {};
    machine = MakeMachine(kind, road.folder / "port");
    WriteForNobody(1);
    BeginNewJob();
    ASSERT_TRUE(IsReady());
    Write(5);  // fewer don't tell machines apart
    ASSERT_TRUE(AllIsOnRecord());
    std::string story = "round " + std::to_string(seed) + ":";
    for (int step = 0; step < 8; ++step) {
      enum { kCable, kStandstill, kCrash, kRelief, kReliefByOtherKind, kCount };
      const int what = pick(kCount);
      const int next = what == kReliefByOtherKind ? kKinds[pick(std::ssize(kKinds))] : kind;
      story += ' ' + std::to_string(what) + (next != kind ? "k" + std::to_string(next) : "");
      SCOPED_TRACE(story);
      if (what == kStandstill) {
        clock.Stop(7s, [&] { Write(pick(5)); });
      } else {
        if (what == kCrash) road.Crash();
        machine.unplug();
        if (what >= kRelief) {
          const Machine before = std::exchange(machine, {});
          const bool is_back = left.contains(next) && pick(2) == 0;
          machine = is_back ? left[next] : MakeMachine(next, road.folder / "port");
          if (!is_back) machine.unplug();
          left[kind] = before;
        } else {
          Write(pick(10));
        }
        Wait(3s);
        machine.plug_in();
        if (next != kind) {
          choose_kind(next);
          road.session()->ReopenWriter();
        }
        if (what == kCrash) Begin();
      }
      Wait(6s);
      Write(1);
      Wait(1s);
      WriteQuickly(4 + pick(9));
      ASSERT_TRUE(AllIsOnRecord());
      EXPECT_EQ(road.session()->writer()->older(), 0);
    }
    Wait(3s);
    EndAndFreePort();
    std::string shown = JoinStrings(attorney.receiver.Page(), ' '), text = road.Text();
    std::erase(shown, ' ');
    std::erase_if(text, [](char c) { return c == ' ' || c == '|'; });
    EXPECT_THAT(shown, testing::EndsWith(text)) << story;
  }
}

INSTANTIATE_TEST_SUITE_P(, TeamsDay, testing::Values(kPassport), NameOf);

/// The cable goes to another machine of the same kind and back, while the session goes on.
struct SpareOfTheSameKind : KeptStrokes {
  void ChangeTo(const Machine& next, std::chrono::seconds after = 3s) {
    machine.unplug();
    Wait(after);
    machine = next;
    machine.plug_in();
  }
  Machine MakeSpare() {
    first.unplug();
    const Machine made = MakeMachine(GetParam(), road.folder / "port");
    made.unplug();
    first.plug_in();
    return made;
  }

  static void WriteOn(const Machine& machine, const char* steno, int count) {
    for (; count > 0; --count) machine.press(KeysAt(EncodeStenoText(kStandardLayout, steno), 0));
  }
  bool EndsWith(std::string_view text) {
    return Pump([&] { return road.Text().ends_with(text); });
  }
  /// Without the margins. After a crash, an empty line may come before the next words.
  std::vector<std::string> ReadAttorneysLines() const {
    std::vector<std::string> lines = attorney.receiver.Page();
    for (std::string& line : lines) line = TrimBlanks(line);
    std::erase(lines, "");
    return lines;
  }

  const Machine first = machine;
  const Machine spare = MakeSpare();
};

TEST_P(SpareOfTheSameKind, BringsNothingTwice) {
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  WriteQuickly(25);
  ASSERT_TRUE(AllIsOnRecord());
  machine.unplug();
  machine = spare;
  for (const int count : {10, 17, 5}) {
    SCOPED_TRACE(count);
    machine.press(Star());  // tries it
    Write(2);
    ChangeTo(spare);
    ASSERT_TRUE(AllIsOnRecord()) << "from before the cable came";
    WriteQuickly(count);
    ASSERT_TRUE(AllIsOnRecord()) << "on the spare one";
    machine.unplug();
    machine = first;
    Write(2);
    ChangeTo(first);
    WriteQuickly(count);
    ASSERT_TRUE(AllIsOnRecord()) << "on the first one";
    machine.unplug();
    machine = spare;
  }
}

TEST_P(SpareOfTheSameKind, IsKnownInLaterSittings) {
  const auto write_on_record = [&](int count) {
    WriteQuickly(count);
    return AllIsOnRecord();
  };
  spare.press(Star());  // tries it
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  ASSERT_TRUE(write_on_record(25));
  for (const bool crashes : {false, true, false}) {
    SCOPED_TRACE(crashes);
    ChangeTo(spare);
    ASSERT_TRUE(write_on_record(12)) << "in the same sitting";
    crashes ? road.Crash() : EndAndFreePort();
    ChangeTo(first);
    Begin();
    ASSERT_TRUE(IsReady());
    ASSERT_TRUE(write_on_record(10)) << "in the next one";
  }
}

/// What was written behind the last words before a crash may only be in the other file. What that
/// one held comes, too, since some of it may be the job's.
TEST_P(SpareOfTheSameKind, LetsNothingJoinWhatACrashHasCutElsewhere) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  WriteQuickly(20);
  ASSERT_TRUE(AllIsOnRecord());
  machine.unplug();
  machine = spare;
  WriteForNobody(30);
  for (const Machine& next : {spare, first}) {
    const int before = road.session()->notes()->GetStrokeCount();
    road.Crash();
    ChangeTo(next);
    Begin();
    ASSERT_TRUE(IsReady());
    WriteQuickly(20);
    ASSERT_TRUE(AllIsOnRecord(30));
    TimedStroke stroke;
    ASSERT_TRUE(road.session()->notes()->ReadStroke(before, stroke));
    EXPECT_TRUE(IsBehindGap(stroke));
  }
}

/// What has been written on the first one behind the last words is read from it later.
TEST_P(SpareOfTheSameKind, LeavesTimeForWhatOnlyTheOtherHasHeard) {
  StoppingClock clock;
  const Clock::Replacement stopping(clock);
  constexpr auto kBreak = 5min;
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  const Machine* next = &spare;
  for (const int crashes : {0, 1, 2}) {
    for (const int held : {0, 70}) {
      SCOPED_TRACE(testing::Message() << crashes << ' ' << held);
      WriteQuickly(20);
      ASSERT_TRUE(AllIsOnRecord());
      const int before = road.session()->notes()->GetStrokeCount();
      if (crashes > 0) road.Crash();
      machine.unplug();
      machine = *std::exchange(next, next == &spare ? &first : &spare);
      Write(held);
      Wait(3s);  // nobody exchanges a cable sooner
      clock.Stop(kBreak, [] {});
      machine.plug_in();
      if (crashes > 0) Begin();
      if (crashes > 1 && held == 0) {
        Wait(6s);
        road.Crash();
        Begin();
      }
      WriteQuickly(5);
      ASSERT_TRUE(AllIsOnRecord(1)) << "but for the one from before the first job";
      const auto around = road.session()->notes()->ReadStrokes(before - 1, 2);
      EXPECT_GT(CountMsBetween(around[0], around[1]) * 1ms, kBreak / 2);
      EXPECT_TRUE(IsBehindGap(around[1]));
    }
  }
  EndAndFreePort();
}

/// The machine is exchanged before the first stroke of a session. The spare one holds fewer strokes
/// than it, or more.
TEST_P(SpareOfTheSameKind, LosesNothingBeforeTheFirstStroke) {
  road.prompts.Answer(kText, Answer::kYes);
  WriteForNobody(60);
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  for (const int held : {3, 200}) {
    SCOPED_TRACE(held);
    EndAndFreePort();
    ChangeTo(spare);
    WriteForNobody(held);
    ChangeTo(first);
    BeginNewJob();
    ASSERT_TRUE(IsReady());
    machine.unplug();
    machine = spare;
    Write(2);
    ChangeTo(spare);
    WriteQuickly(4);
    ASSERT_TRUE(AllIsOnRecord(held + 1));
  }
}

TEST_P(SpareOfTheSameKind, BringsNothingOfTheJobBefore) {
  spare.press(Star());  // tries it
  WriteForNobody(1);
  Begin();
  ASSERT_TRUE(IsReady());
  Write(300);
  ASSERT_TRUE(AllIsOnRecord());
  EndAndFreePort();
  ChangeTo(spare);
  BeginNewJob();
  ASSERT_TRUE(IsReady());
  WriteQuickly(10);
  ASSERT_TRUE(AllIsOnRecord());
  ChangeTo(first);
  WriteQuickly(10);
  EXPECT_TRUE(AllIsOnRecord());
}

/// The spare machine holds a few strokes or many that may belong to another job, or to this one,
/// written before the cable came. They get into the text, but nobody is sent them, and they command
/// nothing.
TEST_P(SpareOfTheSameKind, SendsNobodyWhatItHeldBefore) {
  LetAttorneyRead();
  WriteForNobody(1);
  for (const int sitting : {0, 1, 2}) {
    SCOPED_TRACE(sitting);
    Begin();
    EXPECT_TRUE(IsReady());
    WriteOn(first, "KAT", 5);
    EXPECT_TRUE(EndsWith("at cat cat cat cat"));
    if (sitting == 2) {
      Wait(3s);
      road.Crash();
      Begin();
      EXPECT_TRUE(IsReady());
    }
    const int each = sitting == 0 ? 3 : 50;
    WriteOn(spare, "RED", each);
    WriteOn(spare, "KHROS", 1);
    WriteOn(spare, "RED", each);
    ChangeTo(spare);
    EXPECT_TRUE(EndsWith("red red red"));
    EXPECT_EQ(road.session()->writer()->older(), 2 * each + 1);
    Wait(1s);
    WriteOn(spare, "KAT", 3);
    EXPECT_TRUE(EndsWith("red cat cat cat"));
    EndAndFreePort();
    ChangeTo(first);
  }
  EXPECT_THAT(road.host.commands, testing::IsEmpty());
  EXPECT_THAT(ReadAttorneysLines(),
              testing::ElementsAre("Cat cat cat cat cat", "cat cat cat", "Cat cat cat cat cat",
                                   "cat cat", "cat", "Cat cat cat cat cat", "cat cat", "cat"));
}

/// Whoever takes over writes on a machine that is heard already.
TEST_P(SpareOfTheSameKind, SendsWhatIsWrittenOnIt) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  WriteQuickly(20);
  enum Taking { kCable, kCrash, kSitting, kJob };
  constexpr struct {
    Taking over;
    int held;
  } kCases[] = {{kCable, 0}, {kCable, 3}, {kCable, 40}, {kSitting, 0}, {kCrash, 0}, {kJob, 0}};
  for (const auto& [over, held] : kCases) {
    SCOPED_TRACE(testing::Message() << over << " " << held);
    if (over == kCrash) road.Crash();
    if (over == kSitting || over == kJob) EndAndFreePort();
    machine.unplug();
    const Machine other = MakeMachine(GetParam(), road.folder / "port");
    other.unplug();
    machine = other;
    Write(held);
    ChangeTo(other);
    if (over == kJob) BeginNewJob();
    if (over == kSitting || over == kCrash) Begin();
    const std::int64_t before = over == kCable ? road.session()->writer()->older() : 0;
    Wait(6s);
    Write(1);
    Wait(1s);
    WriteQuickly(10);
    ASSERT_TRUE(AllIsOnRecord());
    EXPECT_EQ(road.session()->writer()->older() - before, held);
  }
}

/// The program dies while they come, and then the reporter goes off the record.
TEST_P(SpareOfTheSameKind, SendsNobodyTheRestAfterACrash) {
  LetAttorneyRead();
  const auto is_held_back = [&] {
    return road.session()->IsOutputWanted() && !road.session()->IsSendingOutput();
  };
  WriteForNobody(1);
  Begin();
  EXPECT_TRUE(IsReady());
  WriteOn(first, "KAT", 5);
  EXPECT_TRUE(EndsWith("at cat cat cat cat"));
  WriteOn(spare, "RED", 300);
  ChangeTo(spare, 10s);
  EXPECT_TRUE(Pump(is_held_back));
  road.Crash();
  Begin();
  EXPECT_TRUE(Pump(is_held_back));
  road.session()->SetSendingOutput(false);
  WriteOn(spare, "TKOG", 3);
  EXPECT_TRUE(EndsWith("red dog dog dog"));
  road.session()->SetSendingOutput(true);
  WriteOn(spare, "KAT", 3);
  EXPECT_TRUE(EndsWith("dog cat cat cat"));
  EXPECT_EQ(road.session()->notes()->GetStrokeCount(), 311);
  EndAndFreePort();
  EXPECT_THAT(ReadAttorneysLines(), testing::ElementsAre("Cat cat cat cat cat", "cat cat cat"));
}

/// Old strokes may come too, where the user is asked for them.
TEST_P(SpareOfTheSameKind, LosesNothingInRandomDays) {
  const char* const longer = std::getenv("QUORVEX_KEPT_STEPS");
  std::mt19937 random(longer ? std::random_device()() : 1);
  const auto pick = [&](int below) { return static_cast<int>(random() % below); };
  const auto all_came = [&] {
    return Pump([&] {
      const std::vector<std::uint32_t> noted = Noted();
      const std::set<std::uint32_t> known(noted.begin(), noted.end());
      return std::ranges::all_of(written, [&](std::uint32_t keys) { return known.contains(keys); });
    });
  };
  road.prompts.Answer(str::kStartFromWhichStroke, static_cast<int>(WriterStart::kFirst));
  road.prompts.Answer(kText, Answer::kYes);
  WriteForNobody(1 + pick(100));
  Begin();
  ASSERT_TRUE(IsReady());
  // A Passport's first stroke tells the program where the machine stands.
  Write(1);
  ASSERT_TRUE(all_came());
  std::string story;
  for (int step = 0; step < (longer ? std::atoi(longer) : 12); ++step) {
    enum { kCable, kCrash, kNextSitting, kNextJob, kNothing };
    const int what = pick(5);
    const bool restarts = GetParam() == kStentura && what != kNothing && pick(4) == 0;
    const bool is_spare = pick(2);
    story += " " + std::to_string(what) + (is_spare ? "s" : "f") + (restarts ? "r" : "");
    SCOPED_TRACE(story);
    if (what == kCrash) road.Crash();
    if (what == kNextSitting || what == kNextJob) EndAndFreePort();
    if (what != kNothing) {
      machine.unplug();
      if (restarts) machine.restart();
      machine = is_spare ? spare : first;
      if (what <= kCrash) WriteQuickly(pick(12));
      if (what == kCable) Wait(3s);
      machine.plug_in();
    }
    if (what == kCrash) Begin();
    if (what == kNextSitting || what == kNextJob) {
      WriteForNobody(1 + pick(30));
      what == kNextJob ? BeginNewJob() : Begin();
      ASSERT_TRUE(IsReady());
    }
    WriteQuickly(pick(12));
    ASSERT_TRUE(all_came());
  }
}

INSTANTIATE_TEST_SUITE_P(, SpareOfTheSameKind,
                         testing::Values(kStentura, kStenoram, kUsbWriter, kPassport), NameOf);

/// The machine's answers take their time, and the job ends before it is connected.
struct SlowLine : KeptStrokes {
  Clock clock;
  const Clock::Replacement in_real_time{clock};
};

TEST_P(SlowLine, BringsAShortJobAllItsWords) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  machine.connect = [](const WriterOptions& options) { return CreateWriter(options, true); };
  machine.delay_answers(600ms);
  for (const int count : {5, 3}) {
    SCOPED_TRACE(count);
    EndAndFreePort();
    BeginNewJob();
    Wait(kHandsOnKeys);
    WriteQuickly(count);
    Wait(kHandsOnKeys);  // back to the computer
    EndAndFreePort();
    auto notes = road.registry.notes.Open(Request().notes);
    EXPECT_EQ(notes->GetStrokeCount(), count);
    road.registry.notes.Close(notes);
  }
}

/// She writes on until the very moment of the stop. What was on its way then isn't the next job's.
TEST_P(SlowLine, BringsTheWordsThatWereWrittenJustBeforeTheStop) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  machine.connect = [](const WriterOptions& options) { return CreateWriter(options, true); };
  machine.delay_answers(200ms);
  for (const auto pause : {0ms, 100ms, 0ms}) {
    EndAndFreePort();
    BeginNewJob();
    ASSERT_TRUE(IsReady());
    WriteQuickly(3);
    Wait(1s);  // the machine has said that it had no more
    Write(2);
    Wait(pause);
    road.End();
    auto notes = road.registry.notes.Open(Request().notes);
    EXPECT_EQ(notes->GetStrokeCount(), std::ssize(written));
    road.registry.notes.Close(notes);
  }
}

/// The computer has never seen the machine before, and doesn't know how slow the line is.
TEST_P(SlowLine, BringsAFirstJobItsLastWordsAndNoOthers) {
  const std::string name = ReadWriterOptions(road.user, WriterMode::kRealtime).name;
  for (const int held : {30, 0}) {
    if (held == 0 && GetParam() == kStentura) continue;  // it has no file then
    SCOPED_TRACE(held);
    machine = {};
    machine = MakeMachine(GetParam(), road.folder / "port");
    machine.connect = [](const WriterOptions& options) { return CreateWriter(options, true); };
    machine.delay_answers(300ms);
    for (const char* const key : {"Machines", "Machines called", "Machine places"}) {
      EXPECT_TRUE(road.user.profile.WriteText(key, name, ""));
    }
    WriteForNobody(held);
    BeginNewJob();
    Wait(3s);
    WriteQuickly(3);
    road.End();
    auto notes = road.registry.notes.Open(Request().notes);
    EXPECT_EQ(notes->GetStrokeCount(), 3);
    road.registry.notes.Close(notes);
    EndAndFreePort();
  }
}

/// She has exchanged the writer, and stops while the one before still has her last words, whatever
/// was on the line when she wrote them.
TEST_P(SlowLine, BringsTheLastWordsThoughTheWriterWasExchanged) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  const auto connect = [](const WriterOptions& options) { return CreateWriter(options, true); };
  machine.delay_answers(300ms);
  for (const auto pause : {1000ms, 1150ms, 1300ms}) {
    SCOPED_TRACE(pause.count());
    machine.connect = connect;
    EndAndFreePort();
    BeginNewJob();
    ASSERT_TRUE(IsReady());
    Wait(pause);
    Write(3);
    machine.connect = [](const WriterOptions&) { return std::make_unique<CWriter>(); };
    road.session()->ReopenWriter();
    road.End();
    auto notes = road.registry.notes.Open(Request().notes);
    EXPECT_EQ(notes->GetStrokeCount(), 3);
    road.registry.notes.Close(notes);
  }
}

/// She has chosen the same writer anew, writes on, and stops before that is connected.
TEST_P(SlowLine, BringsTheLastWordsOfAWriterThatWasOpenedAnew) {
  ASSERT_NO_FATAL_FAILURE(WriteFirstJob());
  machine.connect = [](const WriterOptions& options) { return CreateWriter(options, true); };
  machine.delay_answers(20ms);
  for (const auto pause : {300ms, 900ms, 1200ms}) {
    SCOPED_TRACE(pause.count());
    EndAndFreePort();
    BeginNewJob();
    ASSERT_TRUE(IsReady());
    Wait(1s);
    Write(3);
    road.session()->ReopenWriter();
    Wait(pause);
    Write(2);
    road.End();
    auto notes = road.registry.notes.Open(Request().notes);
    EXPECT_EQ(notes->GetStrokeCount(), 5);
    road.registry.notes.Close(notes);
  }
}

INSTANTIATE_TEST_SUITE_P(, SlowLine, testing::Values(kStentura, kStenoram, kPassport), NameOf);

/// Machines that can't repeat strokes that nobody has heard.
using ForgetfulMachine = KeptStrokes;

TEST_P(ForgetfulMachine, LosesNothingThatIsWrittenWhileItIsHeard) {
  const char* const longer = std::getenv("QUORVEX_KEPT_STEPS");
  std::mt19937 random(longer ? std::random_device()() : 1);
  Begin();
  bool goes_on = false;
  for (int step = 0; step < (longer ? std::atoi(longer) : 6); ++step) {
    SCOPED_TRACE(step);
    ASSERT_TRUE(IsReady());
    const int before = goes_on ? road.session()->notes()->GetStrokeCount() : 0;
    Write(1 + static_cast<int>(random() % 30));
    ASSERT_TRUE(AllIsOnRecord());
    TimedStroke first;
    ASSERT_TRUE(road.session()->notes()->ReadStroke(before, first));
    EXPECT_EQ(IsBehindGap(first), goes_on);
    const auto what = random() % 4;
    goes_on = what != 1;
    if (what == 0) {
      road.Crash();
      Begin();
    } else if (what == 1) {
      BeginNewJob();
    } else if (what == 2) {
      EndAndFreePort();
      Begin();
    } else {
      machine.unplug();
      ASSERT_TRUE(Pump([&] { return road.host.writer->state() == CWriter::State::kLost; }));
      machine.plug_in();
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, ForgetfulMachine,
                         testing::Values(12, 14, 15, 21, 23, 24, 28, 33, 36, 38), NameOf);

}  // namespace
}  // namespace quorvex
