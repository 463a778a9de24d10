#include <QFileDialog>
#include <QListWidget>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/time/clock.h"
#include "dialog_ids/notes.h"
#include "string_ids/core.h"
#include "string_ids/notes.h"
#include "support/serial_writer_simulator.h"
#include "windows/notes/notes_program.h"
#include "windows/notes/read_notes_dialog.h"
#include "windows/translation/start_translation.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

using namespace dlg::read_notes;
using testing::ElementsAre;

/// A machine with 300 stored strokes, one for each second from nine o'clock. It stops answering
/// after `answered` strokes.
class StoringWriter : public CWriter {
 public:
  explicit StoringWriter(int answered) : answered_(answered) {
    SetStoredNotes({{.line = "1", .strokes = kStored}});
    SetState(State::kReady);
  }
  bool OpenStoredFile(std::size_t) override { return true; }
  void ReadStoredStrokes(int first, int count) override {
    request_failed_ = first >= answered_;
    for (int i = first; !request_failed_ && i < std::min(first + count, kStored); ++i) {
      AddStroke({{1}}, MsToTimeBytes((9 * 3600 + i) * 1000), 0);
    }
  }

 private:
  static constexpr int kStored = 300;
  int answered_;
};

struct ReadNotes : NotesProgram {
  void Begin(std::unique_ptr<CWriter> writer, int previewed) {
    dialog.emplace(std::move(writer));
    dialog->show();
    const auto has_preview = [&] {
      return dialog->Control<QListWidget>(kContents).count() == previewed;
    };
    ASSERT_TRUE(Wait(has_preview) || Wait(has_preview));
  }
  std::string Read(const char* name) {
    dialog->SetText(kName, name);
    Press(*dialog, "&Read");
    EXPECT_TRUE(Wait([&] { return dialog->Control(kRead).isEnabled(); }));
    return dialog->GetText(kStatus);
  }

  std::optional<CReadNotesDlg> dialog;
};

/// Whoever reads a machine into a case may browse to its text, though notes are kept apart.
TEST_F(ReadNotes, GoWhereTheJobLooksForThem) {
  CUserSet& user = GetUserSet();
  user.SetNamedFolder("NOT", home / "notes");
  const std::filesystem::path text = user.ResolveFolder("JOB") / "Lee/day";
  ASSERT_TRUE(MakeDirectory(text.parent_path()));
  Begin(std::make_unique<StoringWriter>(1000), 128);
  EXPECT_EQ(Read(text.c_str()), "300 Done.");
  EXPECT_TRUE(PathExists(home / "notes/Lee/day.not"));
}

TEST_F(ReadNotes, TheLookAtTheFirstStrokesLeavesNoTraceInTheFile) {
  GetUserSet().settings.translation.open_read_notes = true;
  Begin(std::make_unique<StoringWriter>(1000), 128);
  prompts.Enter(str::kEnterFileName, {"day1"});
  EXPECT_EQ(Read(""), "300 Done.");
  const CNoteDoc& notes = *frame().windows().active()->notes();
  EXPECT_EQ(notes.path().filename(), "day1.not");
  EXPECT_EQ(notes.ReadStrokes(0, 1).at(0).time, (StrokeTime{9, 0, 0, 3}));

  prompts.Answer(str::kAppendToNotes, {Answer::kNo, Answer::kYes});
  Read("DAY1.NOT");
  EXPECT_EQ(notes.GetStrokeCount(), 300);
  prompts.Answer(str::kStrokesAreInNotes, Answer::kNo);
  Read("DAY1.NOT");
  EXPECT_EQ(notes.GetStrokeCount(), 600);
}

TEST_F(ReadNotes, AWholeDayAddsOnlyWhatTheMorningLacks) {
  struct Day : StoringWriter {
    Day() : StoringWriter(1000) {}
    void ReadStoredStrokes(int first, int count) override {
      request_failed_ = false;
      for (int i = first; i < std::min(first + count, 300); ++i) AddStroke(KeysOf(i), {}, 0);
    }
    static StenoKeys KeysOf(int i) {
      return {{1, static_cast<std::uint8_t>(i / 100), static_cast<std::uint8_t>(i % 100)}};
    }
  };
  {
    auto notes = DocumentRegistry::Get().notes.Open(GetUserSet().ResolveFolder("NOT", "day.not"));
    // Yesterday, then this morning, which began when the machine had five strokes.
    for (int i = 0; i < 50; ++i) notes->AppendStroke({{0, kStandardLayout, {{2}}}, {}, 0});
    for (int i = 5; i < 200; ++i)
      notes->AppendStroke({{0, kStandardLayout, Day::KeysOf(i)}, {}, 0});
    DocumentRegistry::Get().notes.Close(notes);
  }
  Begin(std::make_unique<Day>(), 128);
  prompts.Answer(str::kAppendToNotes, Answer::kYes);
  prompts.Answer(str::kStrokesAreInNotes, Answer::kYes);
  prompts.Answer(str::kStrokesAreOlder, Answer::kYes);
  Read("day");
  const auto& questions = prompts.questions();
  EXPECT_EQ(questions.at(questions.size() - 2).extra, "195 of these 300");
  EXPECT_EQ(questions.back().extra, "5");
  auto notes = DocumentRegistry::Get().notes.Open(GetUserSet().ResolveFolder("NOT", "day.not"));
  const std::vector<TimedStroke> strokes = notes->ReadStrokes(0, 1000);
  ASSERT_EQ(strokes.size(), 50U + 300);
  // The morning goes on with what follows it.
  EXPECT_EQ(strokes[50 + 195].stroke.keys, Day::KeysOf(200));
  EXPECT_EQ(strokes[50 + 295].stroke.keys, Day::KeysOf(0));
  EXPECT_EQ(strokes.back().stroke.keys, Day::KeysOf(4));
  DocumentRegistry::Get().notes.Close(notes);
}

/// The cable was out for the last of three hundred strokes. Now the transcript has them, whether it
/// is open or not.
TEST_F(ReadNotes, WhatAJobLacksComesIntoItsTranscript) {
  struct Card : StoringWriter {
    Card() : StoringWriter(1000) {}
    void ReadStoredStrokes(int first, int count) override {
      request_failed_ = false;
      for (int i = first; i < std::min(first + count, 300); ++i) AddStroke(KeysOf(i), {}, 0);
    }
    static StenoKeys KeysOf(int i) {
      const bool is_last = i == 299;
      const StenoKeys keys = KeysAt(StenoTextToKeys("TKOG", kStandardLayout), 0);
      return is_last ? keys
                     : StenoKeys{{1, static_cast<std::uint8_t>(i / 100),
                                  static_cast<std::uint8_t>(i % 100)}};
    }
  };
  prompts.Answer(str::kAppendToNotes, Answer::kYes);
  prompts.Answer(str::kStrokesAreInNotes, Answer::kYes);
  for (const bool is_open : {true, false}) {
    const std::string name = is_open ? "open" : "closed";
    const std::filesystem::path job = JobFile((name + ".qvx").c_str());
    {
      auto notes = DocumentRegistry::Get().notes.Open(JobFile((name + ".not").c_str()));
      for (int i = 0; i < 299; ++i) {
        notes->AppendStroke({{0, kStandardLayout, Card::KeysOf(i)}, {}, 0});
      }
      DocumentRegistry::Get().notes.Close(notes);
    }
    StartTranslation(frame(), job, kQuickly);
    EXPECT_TRUE(is_open || frame().windows().CloseFile(job));
    Begin(std::make_unique<Card>(), 128);
    EXPECT_EQ(Read(name.c_str()), "1 Done.");
    dialog.reset();
    auto transcript = DocumentRegistry::Get().transcripts.Open(job);
    EXPECT_TRUE(transcript->GetLastParagraph().GetPlainText().ends_with(u" dog")) << name;
    DocumentRegistry::Get().transcripts.Close(transcript);
  }
  EXPECT_TRUE(app.PrepareToEnd());
}

/// Yesterday's file may be chosen by mistake. The program may also end while it asks.
TEST_F(ReadNotes, AFileThatHasNothingOfTheJobOnlyComesInIfItIsWanted) {
  const auto open = [] {
    return DocumentRegistry::Get().notes.Open(GetUserSet().ResolveFolder("NOT", "day.not"));
  };
  struct : ScriptedPrompts {
    int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
      const auto& open_notes = DocumentRegistry::Get().notes.all();
      if (!open_notes.empty()) strokes_when_asked = open_notes.front()->GetStrokeCount();
      return ScriptedPrompts::ShowAlert(id, buttons, extra);
    }
    int strokes_when_asked = 0;
  } prompts;
  auto notes = open();
  for (std::uint8_t i = 0; i < 50; ++i)
    notes->AppendStroke({{0, kStandardLayout, {{2, i}}}, {}, 0});
  DocumentRegistry::Get().notes.Close(notes);
  Begin(std::make_unique<StoringWriter>(1000), 128);
  prompts.Answer(str::kAppendToNotes, Answer::kYes);
  for (const int answer : {Answer::kNo, Answer::kYes}) {
    prompts.Answer(str::kStrokesAreUnknown, answer);
    Read("day");
    EXPECT_EQ(prompts.strokes_when_asked, 50);
    EXPECT_EQ(prompts.questions().back().extra, "300");
    notes = open();
    EXPECT_EQ(notes->GetStrokeCount(), answer == Answer::kYes ? 350 : 50);
    DocumentRegistry::Get().notes.Close(notes);
  }
}

TEST_F(ReadNotes, ABrokenLinkOrAFileThatDoesNotOpenNeverEndsAsDone) {
  Begin(std::make_unique<StoringWriter>(200), 128);
  EXPECT_EQ(Read("day1"), "256 strokes: not complete.");
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kNotesNotRead));
  EXPECT_EQ(prompts.questions().back().extra, "256 of 300 strokes came");
  EXPECT_EQ(Read("no/such/folder"), "0 strokes: not complete.");
  EXPECT_EQ(prompts.Asked().size(), 2u);
}

TEST_F(ReadNotes, ReadsTheMemoryOfAMachine) {
  SerialWriterSimulator machine(home / "port");
  machine.AddStoredFile(1, std::vector(200, KeysAt(StenoTextToKeys("KAT", kStandardLayout), 0)));
  ASSERT_TRUE(GetUserSet().profile.WriteText("Ports", "COM1", (home / "port").string()));
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.current_writer = 0;
  settings.writer_reading_device = static_cast<int>(WriterDevice::kSerial);
  Begin(CreateWriter(GetUserSet(), WriterMode::kMemory), 128);
  EXPECT_EQ(dialog->Control<QListWidget>(kContents).item(0)->text(), "  K    A          T   ");
  EXPECT_EQ(Read("day1"), "200 Done.");

  // Notes that a machine has stored on a card can be read without the machine.
  home.Write("card/FILE.002", "\xC8\xC0\xC0\xC0\xC0\xC8\xC0\xC0");
  WhenOpen([&](QDialog& browser) {
    static_cast<QFileDialog&>(browser).setDirectory(PathToQt(home / "card"));
    browser.accept();
  });
  Press(*dialog, "New &source location..");
  EXPECT_EQ(Read("day2"), "2 Done.");
}

}  // namespace
}  // namespace quorvex
