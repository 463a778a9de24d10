#include <fstream>
#include <random>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/post.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/cursor_moves.h"
#include "editor/dictionary/define_global.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_commands.h"
#include "editor/on_air/script_player.h"
#include "editor/on_air/transmission.h"
#include "editor/typing/typed_text.h"
#include "realtime/caption_recorder.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"
#include "realtime/viewer_screen.h"
#include "string_ids/edit_commands.h"
#include "support/random_runs.h"
#include "support/scripted_prompts.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

std::string Words(const std::string& received) {
  std::string words;
  for (const char c : received) {
    if (c != '\r' && (c != ' ' || (!words.empty() && words.back() > ' '))) words += c;
  }
  return words;
}

struct MessageWindow final : EditWindow {
  void ShowCursor(ScrollWish) override { message.clear(); }
  void ShowMessage(std::string_view text) override { message = text; }
  std::string message;
};

/// A live session with outputs, and scripts that are sent beside it.
class OnAir : public testing::Test, public ScriptHost {
 protected:
  OnAir() {
    road.host.live_outputs = &outputs;
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
  }
  ~OnAir() override {
    if (road.session()) road.End();
  }

  TestReceiver& AddOutput(OutputSettings settings) {
    settings.connection_type = kFirstModem;
    settings.device_id = static_cast<int>(receivers.size());
    outputs.CreateOutput(settings);
    return *receivers.emplace_back(std::make_shared<TestReceiver>());
  }
  /// The same in place of all others.
  TestReceiver& UseOutput(const OutputSettings& settings) {
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    return AddOutput(settings);
  }
  /// Makes a transcript with a script. Paragraphs that contain "|" are script commands.
  EditSession& AddScript(const std::string& name,
                         std::initializer_list<std::string_view> paragraphs) {
    const auto document =
        road.registry.transcripts.Open(road.user.ResolveFolder("JOB", name + ".qvx"));
    CDocHandle at(*document);
    for (const std::string_view text : paragraphs) {
      if (!at.IsAtDocumentStart()) SplitParagraph(at);
      ApplyFormat(at, kFixedFormat);
      if (text.find('|') == 1) MakePrintCommand(at, kScriptCommand);
      at.MoveToParagraphEnd();
      InsertText(at, text);
    }
    leases.push_back(document);
    return *(front = &scripts.try_emplace(name, *document).first->second);
  }
  void Write(std::string_view strokes) {
    road.Write(strokes);
    road.Wait(5s);
    outputs.Pump();
  }
  void PassTime(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 20ms) {
      road.Wait(20ms);
      outputs.Pump();
    }
  }
  /// Gives readers the time for what they see before something else takes its place.
  void LetThemRead() {
    for (int i = 0; i < 10; ++i) {
      road.clock.Advance(500ms);
      outputs.Pump();
    }
  }
  /// Makes a global of the word at a place.
  void DefineAt(const CDocHandle& at, const char* text) {
    EditSession edit(road.document(), EditSession::NoWindow(), road.user);
    edit.cursor = at;
    ASSERT_TRUE(MarkForGlobal(edit));
    EntryDefinition definition;
    definition.entry = GetBlockAsDictEntry(edit);
    definition.entry.text = text;
    definition.all = true;
    DefineGlobal(edit, definition, {.outputs = &outputs});
  }
  void SendScript(int times = 1) {
    for (int i = 0; i < times; ++i) player.SendScript(*front);
  }

  /// Viewers have a place for each line.
  void ExpectTranscriptAt(TestReceiver& viewer) {
    ViewerScreen screen;
    screen.Take(viewer.Take());
    EXPECT_EQ(Words(JoinStrings(screen.Text(), '\n')), Words(JoinStrings(road.Paragraphs(), '\n')));
  }

  CTranThread* FindSession() override { return road.session(); }
  EditSession* ShowTranscript(const std::filesystem::path& file) override {
    return front = &scripts.at(file.stem().string());
  }
  void PlaySoundFile(const std::filesystem::path& file) override {
    started.push_back(file.filename());
  }
  void OpenFile(const std::filesystem::path& file) override { started.push_back(file.filename()); }

  Road road{
      "KAT = cat\nKAT/HROG = catalog\nTKOG = dog\nSTKPWHR = {Q}\n-FRPBLGTS = {A}\n-FPLT = {.}\n"
      "* = {DELETE}\nRO = {/?RDO}\nRF = {/?RDF}"};
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
  std::vector<std::shared_ptr<CEngDoc>> leases;
  std::map<std::string, EditSession> scripts;
  EditSession* front = nullptr;
  ScriptPlayer player{outputs, *this};
  std::vector<std::string> started;
};

TEST_F(OnAir, ScriptsGoOutInTheOrderOfTheListBetweenLiveText) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  player.Import(AddScript(
      "news", {"S|Opening", "Good evening.", "B|", "E|", "Not this.", "s|Closing", "Good night."}));
  player.Import(AddScript("weather", {"S|Weather", "W|ding", "Rain.", "", "More rain."}));
  player.list().Select(2);
  player.list().SwapSelectedWith(1);
  player.list().Select(0);
  player.OpenSelectedItem();
  EXPECT_THAT(started, ElementsAre());

  road.Write("STKPWHR KAT");
  SendScript(2);
  Write("TKOG TKOG * -FPLT");
  SendScript(4);
  Write("-FRPBLGTS KAT");
  EXPECT_THAT(road.Paragraphs(), ElementsAre("Q Cat", "Good evening.", "Dog.", "Rain.",
                                             "More rain.", "Good night.", "A Cat"));
  EXPECT_EQ(Words(terminal.received),
            "Q Cat\nGood evening.\nDog.\nRain.\nMore rain.\nGood night.\nA Cat");
  EXPECT_THAT(started, ElementsAre("ding.wav"));
  EXPECT_EQ(player.list().selected(), 0);
  EXPECT_TRUE(front->cursor.IsFirstParagraph() ||
              front->cursor.GetParagraph().Previous()->IsPrintCommand());
}

TEST_F(OnAir, ALongParagraphIsSentByLinesOrWholeAndRecordedOnce) {
  TestReceiver& encoder = AddOutput({.output_type = kOutCC, .encoder = 2});
  const std::string text =
      "This paragraph of the script is a good deal longer than any line that a transcript has room "
      "for.";
  MoveCursor(AddScript("long", {text, "p|2,2", "M|pop", text, "M|r", "Last."}),
             CursorMove::kTopOfJob);
  Write("KAT");
  SendScript(2);
  EXPECT_THAT(encoder.Take(), Not(HasSubstr("\x14\x2F")));
  SendScript();
  LetThemRead();
  EXPECT_THAT(encoder.Take(), testing::EndsWith("room for.\x14\x2F"));
  EXPECT_EQ(outputs[0].caption().top_row, 2);
  EXPECT_EQ(front->cursor.GetParagraphText(), u"Last.");
  Write("TKOG");
  LetThemRead();
  EXPECT_THAT(encoder.Take(), testing::AllOf(HasSubstr("\x14\x25"), testing::EndsWith("Dog")));
  EXPECT_THAT(road.Paragraphs(), ElementsAre("Cat", text, text, "Dog"));
}

TEST_F(OnAir, LinesThatAreSentMakeTheirParagraphAgain) {
  AddOutput({.output_type = kOutAnsi});
  const std::string words = "Those of you who would like to read all of it tonight ";
  const std::string address = words + "at www.example.org/" + std::string(90, 'a') + " or here.";
  const std::string dashes = words + "-- and it is long -- take a much-loved and well-known chair.";
  MoveCursor(AddScript("lines", {address, dashes, "Last."}), CursorMove::kTopOfJob);
  Write("KAT");
  while (front->cursor.GetParagraphText() != u"Last.") SendScript();
  EXPECT_THAT(road.Paragraphs(), ElementsAre("Cat", address, dashes));
}

TEST_F(OnAir, WhoeverSendsACommandIsToldThatItsTextIsNext) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  AddScript("news", {"S|News", "W|ding", "Rain."});
  MessageWindow window;
  EditSession edit(front->document(), window);
  edit.PlaceCursor(CDocHandle(front->document()));
  Write("KAT");
  for (const bool is_sent : {false, true}) {
    player.SendScript(edit);
    EXPECT_EQ(window.message, is_sent ? "" : LoadResString(str::kCommandSendsNothing));
    EXPECT_EQ(Words(terminal.received), is_sent ? "Cat\nRain." : "Cat");
  }
}

/// People applaud, and then the speech begins.
TEST_F(OnAir, AScriptBehindAnAsideIsNone) {
  road.Define("PHRAUS = {P}(Applause)\nSTHORT = {S:THE COURT}");
  MoveCursor(AddScript("speech", {"Good evening.", "Thank you.", "Good night."}),
             CursorMove::kTopOfJob);
  Write("STHORT KAT -FPLT PHRAUS");
  SendScript();
  Write("TKOG -FPLT");
  EXPECT_THAT(road.Paragraphs(),
              ElementsAre("THE COURT:  Cat.", "(Applause)", "Good evening.", "Dog."));
  const CParagraph* const script = road.document().GetLastParagraph().Previous();
  EXPECT_NE(GetFormatDefinition(road.document(), *script).base, kPghParenthetical);
}

TEST_F(OnAir, WhoeverGoesOnBehindTwoScriptLinesIsNamedAgain) {
  road.Define("STHORT = {S:THE COURT}");
  EditSession& script = AddScript("names", {"Good evening.", "His turn comes now."});
  CDocHandle named(script.document(), script.document().GetLastParagraph());
  ApplyFormat(named, kSpeakerFormat);
  SetSpeakerLabel(named, u"MR. FOX");
  MoveCursor(script, CursorMove::kTopOfJob);
  Write("STHORT KAT -FPLT");
  SendScript();
  Write("TKOG -FPLT");
  SendScript();
  Write("KAT -FPLT");
  EXPECT_THAT(road.Paragraphs(), ElementsAre("THE COURT:  Cat.", "Good evening.", "Dog.",
                                             "MR. FOX:  His turn comes now.", "THE COURT:  Cat."));
}

TEST_F(OnAir, WhoeverIsInterruptedInAScriptIsNamedAgain) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  road.Define("STHORT = {S:THE COURT}");
  EditSession& script =
      AddScript("long", {"This paragraph of the script is a good deal longer than any line that a "
                         "transcript has room for."});
  ApplyFormat(script.cursor, kSpeakerFormat);
  SetSpeakerLabel(script.cursor, u"MS. LEE");
  MoveCursor(script, CursorMove::kTopOfJob);
  Write("KAT -FPLT");
  SendScript();
  Write("STHORT KAT -FPLT");
  SendScript();
  Write("TKOG -FPLT");
  const std::vector<std::string> written = road.Paragraphs();
  ASSERT_EQ(written.size(), 5u);
  EXPECT_THAT(written[1], testing::StartsWith("MS. LEE:  This"));
  EXPECT_THAT(written[3], testing::StartsWith("MS. LEE:  "));
  EXPECT_EQ(written[4], "THE COURT:  Dog.");
  EXPECT_EQ(Words(terminal.Take()), Words(JoinStrings(written, '\n')));
}

TEST_F(OnAir, AScriptTearsNoWord) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  MoveCursor(AddScript("news", {"Rolled.", "Rolled.", "Rolled.", "Rolled."}),
             CursorMove::kTopOfJob);
  constexpr struct {
    const char* strokes;
    const char* text;
    const char* shown;  ///< to those who keep what they get
  } kCases[] = {
      {"HROG KAT", "Dog catalog | Rolled. | Cat", "Dog cat\nRolled.\ncatalog\nCat"},
      // What it has followed stays, also for those who read along.
      {"HROG * TKOG", "Dog catalog | Rolled. | Dog", "Dog cat\nRolled.\ncatalog\nDog"},
      {"* TKOG", "Dog cat | Rolled. | Dog", "Dog cat\nRolled.\nDog"},
      {"KAT", "Dog cat | Rolled. | Cat", "Dog cat\nRolled.\nCat"},
  };
  for (const auto& [strokes, text, shown] : kCases) {
    road.StartAgain();
    terminal.Take();
    road.Write("TKOG KAT");
    SendScript();
    Write(strokes);
    EXPECT_EQ(road.Text(), text) << strokes;
    EXPECT_THAT(Words(terminal.Take()), testing::EndsWith(shown)) << strokes;
  }
}

/// Somebody sends a line of the live transcript once more while another person speaks.
TEST_F(OnAir, WhoeverSpeaksGoesOnUnderHisOwnNameBehindAnEarlierLine) {
  road.Define("STHORT = {S:THE COURT}\n-G = {^ing}");
  constexpr struct {
    const char* before;
    const char* behind;
    const char* text;
    const char* shown;  ///< to those who keep what they get
  } kCases[] = {
      {"TKOG KAT", "TKOG", "Dog cat dog", "THE COURT: Dog cat\nA Dog.\nTHE COURT: dog"},
      {"TKOG KAT", "HROG", "Dog catalog", "THE COURT: Dog cat\nA Dog.\nTHE COURT: catalog"},
      {"TKOG KAT", "-G", "Dog catting", "THE COURT: Dog cat\nA Dog.\nTHE COURT: catting"},
      {"KAT KAT", "* TKOG", "Cat dog", "THE COURT: Cat cat\nA Dog.\nTHE COURT: dog"},
      {"KAT", "-FPLT TKOG", "Cat.  Dog", "THE COURT: Cat\nA Dog.\nTHE COURT: Dog"},
      {"KAT", "STKPWHR TKOG", "Cat. | Q Dog", "THE COURT: Cat\nA Dog.\nQ Dog"},
      {"", "TKOG", "Dog", "THE COURT: \nA Dog.\nTHE COURT: Dog"},
  };
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  TestReceiver& viewer = AddOutput({.output_type = kOutLaw});
  for (const int first : {kOutAnsi, kOutCC}) {
    if (first == kOutCC) {
      receivers.push_back(std::make_shared<TestReceiver>());
      outputs.InsertOutput(0, {.output_type = kOutCC,
                               .connection_type = kFirstModem,
                               .device_id = static_cast<int>(receivers.size()) - 1});
    }
    for (const auto& [before, behind, text, shown] : kCases) {
      SCOPED_TRACE(testing::Message() << first << ' ' << before << " / " << behind);
      road.StartAgain();
      Write("-FRPBLGTS TKOG -FPLT");
      terminal.Take();
      road.Write(std::string("STHORT ") + before);
      EditSession edit(road.document());
      MoveCursor(edit, CursorMove::kTopOfJob);
      player.SendScript(edit);
      Write(behind);
      ExpectTranscriptAt(viewer);
      EXPECT_EQ(road.Text(), std::string("A Dog. | THE COURT:  ") + text);
      EXPECT_EQ(TrimBlanks(Words(terminal.Take())), shown);
    }
  }
}

/// He may have sent a later row of a long answer, or a paragraph that goes on without a label.
TEST_F(OnAir, AnEarlierLineNamesWhoHasSaidIt) {
  road.Define("STHORT = {S:THE COURT}\nPAR = {N}");
  for (const int type : {kOutAnsi, kOutCC, kOutTT, kOutCO}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    AddOutput(settings);
  }
  constexpr struct {
    int line;
    int count;
    const char* shown;
  } kCases[] = {
      {0, 2, "a dog cat dog cat dog cat dog cat dog cat dog cat dog cat dog cat."},
      {1, 1, "a dog cat dog cat."},
      {1, 2, "a dog cat dog cat. cat."},
      {2, 1, "a cat."},
      {2, 2, "a cat. the court: cat"},
  };
  for (const auto& [line, count, shown] : kCases) {
    road.StartAgain();
    Write(
        "-FRPBLGTS TKOG KAT TKOG KAT TKOG KAT TKOG KAT TKOG KAT TKOG KAT TKOG KAT TKOG KAT -FPLT");
    Write("PAR KAT -FPLT STHORT KAT");
    LetThemRead();
    EditSession edit(road.document());
    MoveCursor(edit, CursorMove::kTopOfJob);
    for (int i = 0; i < line; ++i) RunEditCommand(edit, cmd::kMoveDown);
    for (int i = 0; i < count; ++i) player.SendScript(edit);
    Write("TKOG");
    LetThemRead();
    LetThemRead();
    for (int i = 0; i < outputs.size(); ++i) {
      const auto lines = ReadShownLines(outputs[i].settings(), receivers[i]->Take());
      EXPECT_THAT(TrimBlanks(Words(ToLowerCase(JoinStrings(lines, ' ')))),
                  testing::EndsWith("the court: cat " + std::string(shown) + " the court: dog"))
          << line << ' ' << count << ' ' << outputs[i].type();
    }
  }
}

/// A heading or "(Pause.)" that has just been typed waits for whoever speaks.
TEST_F(OnAir, WhatWasTypedAMomentBeforeIsSentAtOnceAndOnce) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  TestReceiver& viewer = AddOutput({.output_type = kOutLaw});
  constexpr struct {
    int style;
    const char* typed;
    const char* shown;
  } kCases[] = {
      {cmd::kCenteredStyle, "recess", "A Dog.\nQ Cat\nrecess\nQ dog dog."},
      // One that is whole goes out before the next speaker.
      {cmd::kParentheticalStyle, "(pause.)", "A Dog.\n(pause.)\nQ Cat dog dog."},
      {cmd::kParentheticalStyle, "(pause.", "A Dog.\nQ Cat\n(pause.\nQ dog dog."},
  };
  for (const auto& [style, typed, shown] : kCases) {
    for (const auto rest : {100ms, 600ms}) {
      SCOPED_TRACE(testing::Message() << typed << ' ' << rest.count());
      road.StartAgain();
      terminal.Take();
      road.Write("-FRPBLGTS TKOG -FPLT");
      EditSession edit(road.document());
      RunEditCommand(edit, cmd::kBottomOfText);
      RunEditCommand(edit, style);
      for (const char letter : std::string_view(typed)) {
        road.Wait(100ms);
        TypeChar(edit, static_cast<char16_t>(letter));
      }
      road.Write("STKPWHR KAT TKOG");
      road.Wait(rest);
      player.SendScript(edit);
      Write("TKOG -FPLT");
      EXPECT_EQ(TrimBlanks(Words(terminal.Take())), shown);
      ExpectTranscriptAt(viewer);
    }
  }
}

/// The same for a line of another transcript, which goes on record.
TEST_F(OnAir, WhoeverSpeaksGoesOnUnderHisOwnNameBehindAScriptThatNamesOthers) {
  road.Define("STHORT = {S:THE COURT}\nPAR = {N}");
  EditSession& script = AddScript("statement", {"Rolled."});
  ApplyFormat(script.cursor, kSpeakerFormat);
  SetSpeakerLabel(script.cursor, u"MR. SNOW");
  EditSession& typed = AddScript("newsroom", {"MR. SNOW: Rolled."});
  constexpr struct {
    const char* before;
    const char* behind;
    const char* text;
  } kCases[] = {
      {"STHORT KAT", "TKOG", "THE COURT:  Cat | MR. SNOW:  Rolled. | THE COURT:  Dog"},
      {"STKPWHR KAT", "TKOG", "Q Cat | MR. SNOW:  Rolled. | Q Dog"},
      {"STHORT KAT", "PAR TKOG", "THE COURT:  Cat. | MR. SNOW:  Rolled. | THE COURT:  Dog"},
      {"STKPWHR KAT", "STKPWHR TKOG", "Q Cat. | MR. SNOW:  Rolled. | Q Dog"},
      {"STKPWHR KAT PAR KAT", "TKOG", "Q Cat. | Cat | MR. SNOW:  Rolled. | Q Dog"},
      {"STKPWHR KAT", "-FRPBLGTS TKOG", "Q Cat? | MR. SNOW:  Rolled. | A Dog"},
  };
  for (const bool joins : {false, true}) {
    road.user.settings.translation.join_same_speaker = joins;
    for (const auto& [before, behind, text] : kCases) {
      road.StartAgain();
      Write(before);
      MoveCursor(script, CursorMove::kTopOfJob);
      player.SendScript(script);
      Write(behind);
      EXPECT_EQ(road.Text(), text) << joins << ' ' << behind;

      road.StartAgain();
      Write(before);
      MoveCursor(typed, CursorMove::kTopOfJob);
      player.SendScript(typed);
      Write(behind);
      std::string shown = text;
      ReplaceAll(shown, "SNOW:  ", "SNOW: ");
      EXPECT_EQ(road.Text(), shown) << joins << ' ' << behind;
    }
  }
}

/// A mark that is said behind a line of a script ends the sentence which that has interrupted.
TEST_F(OnAir, AMarkStandsBehindWhatWasSaidBeforeAScript) {
  road.Define("STPH = {?}\nKW-BG = {,}\nSTPHA = {?}{A}\nTK-RB = {--}{A}");
  constexpr struct {
    const char* strokes;
    const char* text;
    const char* shown;  ///< to those who keep what they get
  } kCases[] = {
      {"STPH TKOG", "Q Dog cat? | Fifth line | Dog", "Q Dog cat\nFifth line\nDog"},
      {"-FPLT TKOG", "Q Dog cat. | Fifth line | Dog", "Q Dog cat\nFifth line\nDog"},
      {"KW-BG TKOG", "Q Dog cat, | Fifth line | dog", "Q Dog cat\nFifth line\ndog"},
      {"STPH -FRPBLGTS TKOG", "Q Dog cat? | Fifth line | A Dog", "Q Dog cat\nFifth line\nA Dog"},
      {"STPHA TKOG", "Q Dog cat? | Fifth line | A Dog", "Q Dog cat\nFifth line\nA Dog"},
      {"TK-RB TKOG", "Q Dog cat -- | Fifth line | A Dog", "Q Dog cat\nFifth line\nA Dog"},
      {"-FRPBLGTS TKOG", "Q Dog cat? | Fifth line | A Dog", "Q Dog cat\nFifth line\nA Dog"},
      {"STPH * -FPLT TKOG", "Q Dog cat. | Fifth line | Dog", "Q Dog cat\nFifth line\nDog"},
      {"STPH * TKOG", "Q Dog cat | Fifth line | dog", "Q Dog cat\nFifth line\ndog"},
  };
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  TestReceiver& viewer = AddOutput({.output_type = kOutLaw});
  EditSession& script = AddScript("news", {"Fifth line"});
  for (const auto& [strokes, text, shown] : kCases) {
    for (const int buffer : {0, 3}) {
      SCOPED_TRACE(testing::Message() << strokes << ' ' << buffer);
      road.user.settings.translation.word_buffer = buffer;
      road.StartAgain();
      terminal.Take();
      road.Write("STKPWHR TKOG KAT");
      MoveCursor(script, CursorMove::kTopOfJob);
      player.SendScript(script);
      Write(strokes);
      road.End();
      outputs.Pump();
      EXPECT_EQ(road.Text(), text);
      EXPECT_EQ(TrimBlanks(Words(terminal.Take())), shown);
      ExpectTranscriptAt(viewer);
    }
  }
}

TEST_F(OnAir, TelevisionsShowScriptAndLiveTextInOrder) {
  for (const int forced : {0, 1}) {
    road.StartAgain();
    TestReceiver& encoder = AddOutput({.output_type = kOutCC, .force_margins = forced});
    CaptionRecorder television(CaptionRecorder::Field::kFirst);
    int now = 0;
    const auto watch = [&] {
      for (int second = 0; second < 3; ++second) {
        road.Wait(1s);
        outputs.Pump();
        television.Take(now += 1000, encoder.Take());
      }
    };
    MoveCursor(AddScript(forced ? "new" : "old", {"Rolled.", "B|", "M|P", "Popped."}),
               CursorMove::kTopOfJob);
    for (const char* strokes : {"KAT -FPLT", "TKOG -FPLT", "KAT KAT"}) {
      Write(strokes);
      watch();
      if (road.Paragraphs().size() < 5) SendScript();
      watch();
    }
    outputs.BroadcastToOutputs({}, OutputEvent::kClearScreen);
    watch();
    EXPECT_THAT(television.Watch(road.folder.path()),
                ElementsAre("Cat.", "Cat.|Rolled.", "Cat.|Rolled.|Dog.", "Popped.", "Cat cat"))
        << forced;
  }
}

/// Colours tell who speaks.
TEST_F(OnAir, ScriptLinesAreWhiteBetweenSpeakersInColors) {
  AddOutput({.output_type = kOutCC, .force_margins = 1});
  road.Define("TAOE = {N}{FN:1}\nTAOEU = {N}{FN:0}");
  road.document().EditHeader().fonts = {{}, {.color = 0x00FFFF}};
  MoveCursor(AddScript("news", {"Rolled.", "On."}), CursorMove::kTopOfJob);
  std::vector<std::pair<std::string, int>> shown;
  const auto look = [&] {
    LetThemRead();
    const CaptionScreen& screen = outputs[0].screen();
    int color = kCaptionWhite;
    for (const CaptionScreen::Cell& cell : screen.row(screen.current_row())) {
      if (cell.is_mark) color = cell.color;
    }
    shown.emplace_back(TrimBlanks(screen.RowText(screen.current_row())), color);
  };
  for (const char* const strokes : {"TAOE KAT -FPLT", "TAOEU TKOG -FPLT"}) {
    Write(strokes);
    look();
    SendScript();
    look();
  }
  EXPECT_THAT(shown,
              ElementsAre(std::pair("Cat.", kCaptionYellow), std::pair("Rolled.", kCaptionWhite),
                          std::pair("Dog.", kCaptionWhite), std::pair("On.", kCaptionWhite)));
}

TEST_F(OnAir, TelevisionsShowEveryWordOfANewOutput) {
  OutputSettings settings;
  ChooseOutputType(settings, kOutCC);
  TestReceiver& encoder = AddOutput(settings);
  CaptionRecorder television(CaptionRecorder::Field::kFirst);
  const std::vector<std::pair<std::string, std::string>> words = {
      {"SAT", "tambourine"}, {"SET", "crocodile"},  {"SOT", "barn"},     {"SUT", "umbrella"},
      {"TAT", "ice"},        {"TET", "generosity"}, {"TOT", "lantern"},  {"TUT", "waterfalls"},
      {"PAT", "frog"},       {"PET", "helicopter"}, {"POT", "magnetic"}, {"PUT", "jug"}};
  int now = 0;
  for (const char* mark : {"STKPWHR", "-FRPBLGTS"}) {
    Write(mark);
    for (const auto& [steno, word] : words) {
      road.Define(steno + " = " + word);
      Write(steno);
      television.Take(now += 5000, encoder.Take());
    }
    Write("-FPLT");
    television.Take(now += 5000, encoder.Take());
  }
  std::string seen;
  for (const std::string& screen : television.Watch(road.folder.path())) seen += screen + '\n';
  for (const auto& [steno, word] : words) EXPECT_THAT(seen, HasSubstr(ToUpperCase(word)));
}

TEST_F(OnAir, AScriptOpensOnlyDocumentsAndOnlyWhenTheUserAgrees) {
  AddOutput({.output_type = kOutAnsi});
  player.Import(AddScript("files", {"S|One", "X|run.sh", "X|{JOB}map.pdf", "Text."}));
  player.Import(*front);
  EXPECT_EQ(player.list().entries().back(), "One. <File: files>");
  EXPECT_EQ(front->document().GetFirstParagraph().GetPlainText(), u"S|One.");
  for (const char* name : {"run.sh", "map.pdf"})
    std::ofstream(road.user.ResolveFolder("JOB", name));
  road.prompts.Answer(0, Answer::kYes);
  Post::Get().Run();
  EXPECT_THAT(started, ElementsAre());
  SendScript();
  Post::Get().Run();
  EXPECT_THAT(started, ElementsAre("map.pdf"));
}

TEST_F(OnAir, PopOnTeletextGetsEachParagraphWholeAndOthersGetItOnce) {
  TestReceiver& inserter =
      AddOutput({.output_type = kOutTT, .allow_backspaces = 0, .caption_mode = kPopOn});
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  const auto take_captions = [&inserter] {
    std::string text = inserter.Take();
    for (char& c : text) c &= 0x7F;
    return text;
  };
  Write("STKPWHR KAT");
  EXPECT_THAT(take_captions(), Not(HasSubstr("Cat")));
  Write("-FRPBLGTS TKOG");
  LetThemRead();
  EXPECT_THAT(take_captions(), testing::AllOf(HasSubstr("Cat?"), Not(HasSubstr("Dog"))));
  Write("KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT");
  road.End();
  LetThemRead();
  LetThemRead();
  const auto count = [](std::string_view word, const std::string& text) {
    int count = 0;
    for (std::size_t at = 0; (at = text.find(word, at)) != text.npos; ++at) ++count;
    return count;
  };
  EXPECT_EQ(count("cat", take_captions()), 20);
  EXPECT_EQ(count("Dog", terminal.received), 1);
}

TEST_F(OnAir, PopOnTeletextGoesOnAfterACaptionWasTakenBack) {
  TestReceiver& inserter = AddOutput({.output_type = kOutTT, .caption_mode = kPopOn});
  Write("STKPWHR KAT -FRPBLGTS TKOG");
  Write("* * * TKOG");
  Write("-FRPBLGTS KAT -FPLT STKPWHR TKOG");
  LetThemRead();
  for (char& c : inserter.received) c &= 0x7F;
  EXPECT_THAT(inserter.received, testing::AllOf(HasSubstr("Dog?"), HasSubstr("Cat.")));
}

TEST_F(OnAir, PopOnTeletextGetsAScriptThatRollsUpForOthers) {
  AddOutput({.output_type = kOutCC, .encoder = 2});
  TestReceiver& inserter = AddOutput({.output_type = kOutTT, .caption_mode = kPopOn});
  Write("KAT");
  AddScript("news", {"Rain."});
  SendScript();
  LetThemRead();
  for (char& c : inserter.received) c &= 0x7F;
  EXPECT_THAT(inserter.received, HasSubstr("Rain."));
}

TEST_F(OnAir, NoWordsStickTogetherWhenAnInterruptedJobGoesOn) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  outputs.CreateOutput({.output_type = kOutKey});
  std::string typed;
  outputs.host().type_elsewhere = [&typed](std::string_view, std::u16string_view text) {
    typed += WStringToStdString(text);
  };
  Write("KAT");
  road.Crash();
  Write("TKOG");
  EXPECT_EQ(terminal.received, "Cat\r\ndog");
  EXPECT_EQ(typed, "Cat dog");
}

TEST_F(OnAir, OutputIsSwitchedOnInAJobThatBeganWithoutIt) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  TranslationRequest request;
  request.mode = TranslationMode::kRealtime;
  request.notes = road.notes_path();
  request.enable_output = false;
  ASSERT_TRUE(BeginTranslation(road.document(), request, road.host));
  Write("KAT");
  road.session()->SetSendingOutput(true);
  Write("TKOG");
  EXPECT_THAT(terminal.received, testing::AllOf(HasSubstr("dog"), Not(HasSubstr("Cat"))));
  road.End();
  EXPECT_FALSE(outputs[0].IsOpen());
}

TEST_F(OnAir, AViewerGetsWhatTheEditorSendsUnlessOutputIsOff) {
  TestReceiver& viewer = AddOutput({.output_type = kOutLaw});
  TestReceiver& other = AddOutput({.output_type = kOutAnsi});
  Write("@10:00:00 STKPWHR KAT -FRPBLGTS TKOG");
  EditSession edit(road.document());
  MoveCursor(edit, CursorMove::kTopOfJob);
  viewer.Take();
  other.Take();
  RetransmitText(edit);
  EXPECT_THAT(viewer.Take(),
              testing::AllOf(testing::StartsWith("\x02R"), testing::EndsWith("Cat?\x02"
                                                                             "E\x03")));

  SendDirectOutput(outputs, "^C\\x41", "1");
  outputs.Pump();
  EXPECT_EQ(viewer.Take(),
            "\x03"
            "A");
  EXPECT_EQ(other.Take(), "");

  CDocHandle at(road.document());
  InsertPrintCommand(at, kAttachmentCommand, 0);
  at.MoveToDocumentStart();
  InsertText(at, "A|%PAGENUM||%XY|");
  edit.PlaceCursor(at);
  SendRedi(edit);
  EXPECT_THAT(viewer.Take(), testing::EndsWith("\x02"
                                               "C\x09\0A\0"
                                               "1\0 \0XY\0\x03"s));

  road.document().EditHeaderKeepingLayout().layout.redact = 1;
  viewer.reachable = false;
  SendRedi(edit);
  at.MoveToDocumentStart();
  RedactText(at, CDocHandle(road.document(), at.GetParagraph(), 1));
  viewer.reachable = true;
  outputs.Pump();
  EXPECT_EQ(viewer.Take(), "") << "redacted while it waited";
  SendRedi(edit);
  EXPECT_THAT(viewer.Take(), testing::EndsWith("C\x09\0 \0"
                                               "1\0 \0XY\0\x03"s));

  viewer.reachable = false;
  SendRedi(edit);
  at.MoveToParagraphEnd();
  CDocHandle last_field(at);
  last_field.MoveChars(-3);
  RedactText(last_field, at);
  viewer.reachable = true;
  outputs.Pump();
  EXPECT_EQ(viewer.Take(), "") << "another field was redacted while it waited";

  MoveCursor(AddScript("on", {"Read."}), CursorMove::kTopOfJob);
  SendScript();
  EXPECT_THAT(viewer.Take(), HasSubstr("\x02N\x03\x03")) << "its line in the live transcript";

  road.document().ForgetCorrections();  // the viewer was away, and would get its last lines again
  road.session()->stage().SetSendingOutput(false);
  SendRedi(edit);
  Write("KAT");
  MoveCursor(edit, CursorMove::kBottomOfJob);
  RetransmitText(edit);
  MoveCursor(AddScript("off", {"Never.", "Nor this."}), CursorMove::kTopOfJob);
  SendScript();
  EXPECT_TRUE(front->cursor.IsFirstParagraph()) << "it is still to be sent";
  road.End();
  EXPECT_EQ(viewer.Take(), "");
  EXPECT_FALSE(outputs[0].IsOpen());
}

TEST_F(OnAir, AGlobalTellsViewersNothingThatTheyAreNotToRead) {
  TestReceiver& viewer = AddOutput({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  const auto define = [&](const char* word) {
    CDocHandle last(road.document());
    last.MoveToDocumentEnd();
    last.MoveChars(-1);
    DefineAt(last, word);
  };
  Write("STKPWHR KAT STKPWAOEUPB");
  define("design");
  EXPECT_THAT(viewer.Take(), HasSubstr("\2G\13STKPWAOEUPB\6design"));

  for (const bool is_alone : {false, true}) {
    const auto sends = [&](bool on) {
      is_alone ? road.session()->SwitchOutput(outputs[0], on)
               : road.session()->SetSendingOutput(on);
    };
    sends(false);
    Write("STKPWAEUPB");
    sends(true);
    define("dane");
    Write("KAT");
    EXPECT_THAT(viewer.Take(), testing::AllOf(Not(HasSubstr("STKPWAEUPB")), Not(HasSubstr("dane"))))
        << is_alone;
  }

  Write("RO STKPWAOUPB");
  define("dune");
  Write("RF KAT");
  EXPECT_THAT(viewer.Take(), testing::AllOf(Not(HasSubstr("STKPWAOUPB")), Not(HasSubstr("dune"))));
}

/// Viewers correct the word wherever they have it, so one redacted place is enough.
TEST_F(OnAir, AGlobalThatWaitsForAViewerTellsNoWordThatIsRedactedMeanwhile) {
  TestReceiver& viewer = AddOutput({.output_type = kOutLaw, .apply_edits = 0});
  const auto redact_end = [this](int letters) {
    CParagraph& paragraph = road.document().GetLastParagraph();
    const int end = paragraph.GetTextLength();
    RedactText({road.document(), paragraph, end - letters}, {road.document(), paragraph, end});
  };
  for (const std::string_view when : {"never", "before", "while away", "after a loss"}) {
    road.document().EditHeader().layout.redact = 1;
    Write("STKPWHR SKWRAOEUPB KAT SKWRAOEUPB");
    if (when == "before") redact_end(10);
    const std::string had = viewer.Take();
    EXPECT_THAT(had, HasSubstr("SKWRAOEUPB"));
    viewer.reachable = when == "after a loss";
    CDocHandle first(road.document());
    first.SkipToTextChar();
    DefineAt(first, "zebu");
    if (when == "after a loss") {
      outputs.Pump();
      viewer.reachable = false;
      viewer.lost = viewer.Take();
      EXPECT_THAT(viewer.lost, HasSubstr("zebu"));
    }
    if (when == "while away" || when == "after a loss") redact_end(4);
    viewer.reachable = true;
    Write("KAT");
    const std::string got = viewer.Take();
    EXPECT_EQ(got.find("\2G\12SKWRAOEUPB\4zebu\3") != got.npos, when == "never") << when;
    EXPECT_EQ(got.find("zebu") != got.npos, when == "never") << when;
    EXPECT_THAT(got, testing::EndsWith(" cat")) << when;
    road.End();
    road.StartAgain();
  }
}

TEST_F(OnAir, WhatStrokesWriteInThePlaceOfHiddenWordsIsHidden) {
  road.Define(
      "NAOUT = newt\nTOED = toad\nTOED/STAOL = toadstool\nTPAOEUF = five\n-G = {^ing}\n"
      "HAP = happy\nNES = {^ness}\nH-F = {^-^}\nKWRES = {A}yes\nTPHO = {A}no\nTPH* = {&n}\n"
      "KR-GS = {,}");
  road.document().EditHeader().layout.redact = 1;
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  const auto seal = [this](int letters) {
    CDocHandle end(road.document(), road.document().GetLastParagraph());
    end.MoveToParagraphEnd();
    CDocHandle start(end);
    start.MoveChars(-letters);
    RedactText(start, end);
  };
  struct Case {
    std::string_view before;
    int sealed;
    std::string_view after;
    std::string_view text;
  };
  for (const Case& each : std::vector<Case>{
           {"KAT TKOG", 3, "* NAOUT KAT", "Q Cat <redacted:newt> cat"},
           {"KAT TKOG TKOG", 7, "* * NAOUT TOED KAT", "Q Cat <redacted:newt toad> cat"},
           {"KAT TKOG", 3, "* * KAT NAOUT KAT", "Q Cat <redacted:newt> cat"},
           {"KAT TOED TKOG", 8, "* STAOL KAT", "Q Cat <redacted:toadstool> cat"},
           {"KAT TOED STAOL", 9, "* STAOL KAT", "Q Cat <redacted:toadstool> cat"},
           {"KAT TKOG", 3, "* TPAOEUF * NAOUT KAT", "Q Cat <redacted:newt> cat"},
           {"KAT TKOG", 3, "* TPAOEUF KAT", "Q Cat <redacted:five> cat"},
           {"TPAOEUF TKOG", 8, "* NAOUT KAT", "Q <redacted:Five newt> cat"},
           {"TPAOEUF TKOG", 3, "* NAOUT KAT", "Q Five <redacted:newt> cat"},
           // A new sentence or speaker is open, unless the word comes again.
           {"KAT TKOG", 3, "* -FRPBLGTS KAT KAT", "A Cat cat"},
           {"KAT TKOG", 3, "* -FPLT KAT TKOG KAT", "Q Cat.  Cat <redacted:dog> cat"},
           {"KAT TKOG", 3, "* TPHO KAT", "A No cat"},
           {"KAT NAOUT", 4, "* -FRPBLGTS NAOUT KAT", "A <redacted:Newt> cat"},
           {"KAT NAOUT", 4, "* -FPLT NAOUT KAT", "Q Cat.  <redacted:Newt> cat"},
           {"KAT NAOUT", 4, "* KR-GS NAOUT KAT", "Q Cat, <redacted:newt> cat"},
           {"KAT KWRES", 3, "* TPHO KAT", "A <redacted:No> cat"},
           // Missed words are put in front of it.
           {"KAT NAOUT", 4, "* TKOG NAOUT KAT", "Q Cat <redacted:dog newt> cat"},
           {"KAT NAOUT", 4, "* TKOG KAT NAOUT KAT", "Q Cat <redacted:dog> cat <redacted:newt> cat"},
           {"KAT TKOG", 3, "* KAT -FPLT KAT -FPLT TKOG", "Q Cat <redacted:cat>.  Cat.  Dog"},
           {"KAT NAOUT TOED", 9, "* * KAT NAOUT TOED KAT", "Q Cat <redacted:cat newt toad> cat"},
           {"KAT TKOG NAOUT", 4, "* * NAOUT KAT", "Q Cat <redacted:newt> cat"},
           {"KAT TKOG KAT NAOUT", 4, "* * * KAT TOED KAT", "Q Cat cat <redacted:toad> cat"},
           // What joins it belongs to it.
           {"KAT NAOUT", 4, "-G KAT", "Q Cat <redacted:newting> cat"},
           {"KAT HAP", 5, "NES KAT", "Q Cat <redacted:happiness> cat"},
           {"KAT HAP", 5, "NES * -FPLT KAT", "Q Cat <redacted:happy>.  Cat"},
           {"KAT NAOUT", 4, "H-F TOED -FPLT", "Q Cat <redacted:newt-toad>."},
           {"KAT TPH*", 1, "TPH* KAT", "Q Cat <redacted:nn> cat"},
           {"KAT NAOUT", 4, "KR-GS KAT", "Q Cat <redacted:newt>, cat"},
           {"KAT TKOG -FPLT", 4, "* * NAOUT -FPLT KAT", "Q Cat <redacted:newt.>  Cat"},
           {"KAT -FPLT TKOG", 3, "* * NAOUT KAT", "Q Cat <redacted:newt> cat"},
           {"KAT RO TKOG", 3, "* * KAT", "Q Cat cat"},
       }) {
    for (const bool has_crashed : {false, true}) {
      Write("STKPWHR " + std::string(each.before));
      seal(each.sealed);
      terminal.Take();
      if (has_crashed) road.Crash();
      Write(each.after);
      EXPECT_EQ(road.MarkedParagraphs().back(), each.text)
          << each.before << ", " << each.after << has_crashed;
      EXPECT_THAT(ToLowerCase(terminal.Take()),
                  testing::AllOf(Not(HasSubstr("newt")), Not(HasSubstr("toad"))));
    }
  }

  // Somebody takes hidden words away by hand, or types in the place of those that strokes have
  // taken back.
  const auto type = [](EditSession& edit, std::string_view text) {
    edit.typing.plain = true;
    for (const char letter : text) TypeChar(edit, static_cast<char16_t>(letter));
  };
  struct Typing {
    std::string_view before;
    int sealed;
    int erased;
    std::string_view typed;
    std::string_view after;
    std::string_view text;
  };
  for (const Typing& each : std::vector<Typing>{
           {"KAT TKOG *", 0, 0, " newt", "KAT", "Q Cat<typed: newt> cat"},
           {"KAT NAOUT TOED", 9, 10, "", "TOED HAP KAT", "Q Cat <redacted:toad happy> cat"},
           {"KAT NAOUT TOED", 9, 10, " newt", "TOED KAT", "Q Cat<redacted: newt toad> cat"},
           {"KAT NAOUT TOED", 9, 10, " newt toad", "KAT", "Q Cat<redacted: newt toad> cat"},
           {"KAT KAT NAOUT", 4, 9, "", "KAT TOED KAT", "Q Cat cat <redacted:toad> cat"},
           {"KAT NAOUT", 4, 5, "", "-FPLT KAT", "Q Cat.  Cat"},
           {"KAT NAOUT TOED", 9, 1, "", "KAT", "Q Cat <redacted:newt toa> cat"},
           {"KAT NAOUT TOED", 9, 1, "ds", "KAT", "Q Cat <redacted:newt toads> cat"},
       }) {
    Write("STKPWHR " + std::string(each.before));
    seal(each.sealed);
    EditSession edit(road.document(), EditSession::NoWindow(), road.user);
    edit.cursor.MoveToDocumentEnd();
    for (int i = 0; i < each.erased; ++i) {
      edit.cursor.MoveChars(-1);
      DeleteChars(edit.cursor, 1);
    }
    type(edit, each.typed);
    Write(each.after);
    EXPECT_EQ(road.MarkedParagraphs().back(), each.text) << each.before << each.typed;
  }
  Write("STKPWHR KAT TKOG HAP");
  seal(9);
  Write("* *");
  EditSession edit(road.document(), EditSession::NoWindow(), road.user);
  edit.cursor.MoveToDocumentEnd();
  type(edit, " newt");
  Write("TOED KAT");
  EXPECT_EQ(road.MarkedParagraphs().back(), "Q Cat<redacted: newt toad> cat");
}

TEST_F(OnAir, WhatIsTypedDuringARedactionStaysHidden) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  road.document().EditHeader().layout.redact = 1;
  EditSession edit(road.document(), EditSession::NoWindow(), road.user);
  const auto type = [&edit](std::string_view text) {
    edit.cursor.MoveToDocumentEnd();
    InsertTextAtCursor(edit, text);
  };
  Write("KAT RO");
  type(" newt");
  Write("TKOG");
  type(" marmot");
  Write("TKOG RF");
  type(" toad");
  Write("KAT -FPLT");
  EXPECT_THAT(road.MarkedParagraphs(),
              ElementsAre("Cat<redacted: newt dog marmot dog><typed: toad> cat."));
  EXPECT_THAT(terminal.received,
              testing::AllOf(Not(HasSubstr("newt")), Not(HasSubstr("marmot")), HasSubstr("toad")));
}

TEST_F(OnAir, ANoticeThatWasTypedOffTheRecordIsSentFromWhereItWasTyped) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  Write("STKPWHR KAT -FPLT");
  road.session()->SetSendingOutput(false);
  EditSession edit(road.document());
  MoveCursor(edit, CursorMove::kBottomOfJob);
  edit.Change([&] {
    SplitParagraph(edit.cursor);
    InsertTypedText(edit.cursor, u"Back at noon.", kTypedText);
  });
  road.Wait(2s);
  road.session()->SetSendingOutput(true);
  terminal.Take();
  ScriptedPrompts user;
  user.Answer(str::kSendOffAirToo, Answer::kYes);
  player.SendScript(edit);
  road.Wait(5s);
  outputs.Pump();
  EXPECT_THAT(terminal.Take(), HasSubstr("Back at noon."));
}

TEST_F(OnAir, TextIsSentWithWhatWasOffTheRecordOnlyIfTheUserWantsThat) {
  TestReceiver& viewer = AddOutput({.output_type = kOutLaw});
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  Write("@10:00:00 STKPWHR KAT");
  road.session()->SetSendingOutput(false);
  Write("@10:01:00 TKOG -FPLT -FRPBLGTS TKOG -FPLT");
  road.session()->SetSendingOutput(true);
  Write("@10:02:00 STKPWHR KAT/HROG -FPLT -FRPBLGTS KAT");
  EditSession edit(road.document());
  ScriptedPrompts user;
  const auto send = [&](int answer, int first, int last) {
    user.Answer(str::kSendOffAirToo, answer);
    const auto mark = [&] {
      CDocHandle end(road.document());
      for (int i = 0; i < last; ++i) end.StepParagraph(true);
      end.SkipToTextChar();
      CDocHandle start(road.document());
      for (int i = 0; i < first; ++i) start.StepParagraph(true);
      edit.ClearBlock();
      edit.cursor = start;
      if (first != last) edit.block.Set(start, end);
    };
    viewer.Take();
    terminal.Take();
    mark();
    RetransmitText(edit);
    road.Wait(30s);
    mark();
    player.SendScript(edit);
    road.Wait(5s);
    outputs.Pump();
    return std::pair(viewer.Take(), terminal.Take());
  };
  const auto holds = [](std::string_view word) {
    return testing::Pair(HasSubstr(word), HasSubstr(word));
  };
  const auto lacks = [](std::string_view word) {
    return testing::Pair(Not(HasSubstr(word)), Not(HasSubstr(word)));
  };
  EXPECT_THAT(send(Answer::kCancel, 0, 3), testing::Pair("", ""));
  EXPECT_THAT(send(Answer::kNo, 0, 3),
              testing::AllOf(lacks("dog"), lacks("Dog"), holds("Q    Cat"), holds("Catalog.")));
  EXPECT_EQ(user.questions().size(), 4u);
  for (const int last : {1, 2}) {
    EXPECT_THAT(send(Answer::kNo, 1, last), testing::Pair("", "")) << "nothing else was chosen";
  }
  EXPECT_THAT(send(Answer::kYes, 1, 1), holds("Dog."));
  EXPECT_THAT(send(Answer::kYes, 0, 3), testing::AllOf(holds("Cat dog."), holds("Catalog.")));
}

/// One party isn't to hear some of it. Whoever has only come since gets all that is sent.
TEST_F(OnAir, WhatASingleOutputWasNotToGetIsOnlySentThereIfTheUserWantsThat) {
  for (const int type : {kOutLaw, kOutAnsi}) {
    for (const int answer : {Answer::kNo, Answer::kYes}) {
      SCOPED_TRACE(testing::Message() << type << ' ' << answer);
      TestReceiver& party = AddOutput({.output_type = type});
      Write("@10:00:00 STKPWHR KAT");
      const int output = outputs.size() - 1;
      road.session()->SwitchOutput(outputs[output], false);
      Write("@10:01:00 TKOG -FPLT -FRPBLGTS TKOG -FPLT");
      road.session()->SwitchOutput(outputs[output], true);
      Write("@10:02:00 STKPWHR KAT/HROG -FPLT -FRPBLGTS KAT");
      party.Take();
      ScriptedPrompts user;
      user.Answer(str::kSendMissedToo, answer);
      {
        EditSession edit(road.document());
        edit.cursor.MoveToDocumentStart();
        edit.block.Set(edit.cursor, {road.document(), road.document().GetLastParagraph()});
        type == kOutLaw ? RetransmitText(edit) : player.SendScript(edit);
      }
      road.Wait(30s);
      outputs.Pump();
      const std::string sent = party.Take();
      EXPECT_EQ(user.Asked().size(), 1u);
      EXPECT_THAT(sent, HasSubstr("Catalog"));
      EXPECT_EQ(sent.find("dog.") == sent.npos, answer == Answer::kNo) << sent;
      road.End();
      road.StartAgain();
    }
  }
}

/// Somebody shows the last lines before a closed session once more. She has marked them with the
/// cursor keys, which stop at the next line.
TEST_F(OnAir, WhatIsMarkedGoesOutAndNoMore) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  Write("STKPWHR KAT -FPLT -FRPBLGTS KAT/HROG -FPLT");
  road.session()->SetSendingOutput(false);
  Write("STKPWHR TKOG -FPLT");
  road.session()->SetSendingOutput(true);
  Write("-FRPBLGTS KAT -FPLT");
  for (const int begun : {0, 2}) {
    EditSession edit(road.document());
    MoveCursor(edit, CursorMove::kTopOfJob);
    CDocHandle start(road.document(), road.document().GetFirstParagraph(), begun);
    CDocHandle end(start);
    for (int i = 0; i < 2; ++i) end.StepParagraph(true);
    end.SkipToTextChar();
    edit.block.Set(start, end);
    terminal.Take();
    player.SendScript(edit);
    road.Wait(5s);
    outputs.Pump();
    EXPECT_THAT(terminal.Take(), testing::AllOf(HasSubstr("Catalog."), Not(HasSubstr("Dog"))));
  }
}

/// The next strokes would answer.
TEST_F(OnAir, AStrokeSendsNothingThatWasOffTheRecordAndAsksNothing) {
  TestReceiver& terminal = AddOutput({.output_type = kOutAnsi});
  Write("STKPWHR KAT");
  road.session()->SetSendingOutput(false);
  Write("TKOG -FPLT -FRPBLGTS TKOG -FPLT");
  road.session()->SetSendingOutput(true);
  Write("STKPWHR KAT -FPLT");
  MessageWindow window;
  EditSession edit(road.document(), window);
  MoveCursor(edit, CursorMove::kTopOfJob);
  ScriptedPrompts user;
  terminal.Take();
  for (int i = 0; i < 3; ++i) {
    player.SendScript(edit, false);
    EXPECT_EQ(window.message, LoadResString(str::kOffAirIsLeftOut));
  }
  road.Wait(5s);
  outputs.Pump();
  EXPECT_THAT(terminal.Take(), testing::AllOf(HasSubstr("Cat"), Not(HasSubstr("og"))));
  EXPECT_THAT(user.Asked(), ElementsAre());
}

/// A closed session often gets a transcript of its own.
TEST_F(OnAir, WhatWasOffTheRecordIsAskedAboutOnLaterDaysWhereverItHasGone) {
  AddOutput({.output_type = kOutAnsi});
  road.user.settings.translation.division_interval = 10;
  const std::filesystem::path job = road.document().GetPath();
  const std::filesystem::path part = road.folder / "part.qvx";
  ClipboardBlock copied;
  const auto keep = [&copied](const ClipboardBlock& block) {
    copied = block;
    return true;
  };
  const auto edit = [&](const std::filesystem::path& file, const auto& change) {
    std::shared_ptr<CEngDoc> document = road.registry.transcripts.Open(file);
    change(EditSession(*document, EditSession::NoWindow(), road.user));
    EXPECT_TRUE(document->Get<Saving>().Finish(false));
    road.registry.transcripts.Close(document);
  };
  const auto write = [this](const std::filesystem::path& file, std::string_view strokes) {
    road.StartAgain();
    Write("@10:00:00 STKPWHR KAT -FPLT");
    road.session()->SetSendingOutput(false);
    Write(strokes);
    road.session()->SetSendingOutput(true);
    Write("@10:21:00 STKPWHR KAT/HROG -FPLT");
    road.End();
    road.document().SetPath(file);
    ASSERT_TRUE(road.document().Get<Saving>().Finish(false));
    road.Exchange(nullptr);
  };
  for (const std::string way : {"separate", "append", "paste", "move", "divide"}) {
    SCOPED_TRACE(way);
    if (way == "append" || way == "paste") {
      road.host.live_outputs = nullptr;
      write(part, "@10:01:00 -FRPBLGTS KAT -FPLT");
      road.host.live_outputs = &outputs;
    }
    write(job, "@10:09:00 -FRPBLGTS TKOG -FPLT STKPWHR TKOG @10:11:00 TKOG -FPLT -FRPBLGTS TKOG");
    edit(job, [&](EditSession session) {
      CDocHandle start(session.document());
      start.StepParagraph(true);
      CDocHandle end(start);
      for (int i = way == "move" ? 1 : 2; i > 0; --i) end.StepParagraph(true);
      if (way == "separate") {
        SplitParagraph(start);
        start.StepParagraph(false);
        InsertTypedText(start, u"Dogs speak.", kTypedText);
        start.MoveToParagraphStart();
      }
      session.block.Set(start, end);
      if (way == "separate") {
        EXPECT_TRUE(SeparateBlock(session, part));
      }
      if (way == "append") {
        EXPECT_TRUE(WriteBlock(session, part, false));
      }
      if (way == "paste" || way == "move") {
        EXPECT_TRUE(CutBlock(session, keep));
      }
    });
    std::filesystem::path file = way == "move" ? job : part;
    if (way == "divide") file = road.user.ResolveFolder("DIVISION", "job1010.qvx");
    if (way == "paste" || way == "move") {
      edit(file, [&](EditSession session) {
        session.cursor.MoveToDocumentStart();
        if (way == "paste") session.cursor.StepParagraph(true);
        PasteBlock(session, copied);
      });
    }
    road.clock.Advance(24h);
    int closed = 0;
    edit(file, [&](EditSession session) {
      for (CParagraph* at = &session.document().GetFirstParagraph(); at; at = at->Next()) {
        session.cursor = {session.document(), *at};
        ScriptedPrompts user;
        player.SendScript(session);
        const std::string text = WideToUtf8(at->GetPlainText());
        const bool is_closed = text.starts_with("Dog");
        EXPECT_EQ(user.Asked().size(), is_closed ? 1u : 0u) << text;
        closed += is_closed;
      }
    });
    EXPECT_GE(closed, 2);
  }
}

/// Nobody could speak in time with it otherwise.
TEST_F(OnAir, AScriptThatWasWrittenWithoutOutputIsAskedAboutOnce) {
  AddOutput({.output_type = kOutAnsi});
  road.session() ? road.End() : void();
  TranslationRequest request;
  request.mode = TranslationMode::kRealtime;
  request.notes = road.notes_path();
  request.enable_output = false;
  ASSERT_TRUE(BeginTranslation(road.document(), request, road.host));
  Write("STKPWHR KAT -FPLT -FRPBLGTS TKOG -FPLT STKPWHR KAT -FPLT");
  road.End();
  EditSession edit(road.document());
  MoveCursor(edit, CursorMove::kTopOfJob);
  ScriptedPrompts user;
  user.Answer(str::kSendOffAirToo, {Answer::kNo, Answer::kYes});
  for (int i = 0; i < 4; ++i) player.SendScript(edit);
  EXPECT_EQ(user.Asked().size(), 2u);
}

/// Rows end where the picture does.
TEST_F(OnAir, LiveWordsBeginARowBehindASentenceThatWasTypedForCaptions) {
  for (const int type : {kOutCC, kOutCO}) {
    for (const int forced : {0, 1}) {
      OutputSettings settings;
      ChooseOutputType(settings, type);
      settings.force_margins = forced;
      TestReceiver& encoder = UseOutput(settings);
      road.StartAgain();
      Write("STKPWHR KAT TKOG");
      SendDirectOutput(outputs, " Stand by", "1");
      Write("TKOG KAT -FPLT STKPWHR KAT");
      LetThemRead();
      const auto shown = ReadShownLines(settings, encoder.Take());
      EXPECT_THAT(ToLowerCase(JoinStrings(shown, '|')),
                  testing::ContainsRegex("q +cat dog stand by[|]dog cat[.][|] *q +cat$"))
          << type << forced;
    }
  }
}

/// Readers would need longer for them than a colleague waits. Live words behind them are short.
TEST_F(OnAir, RowsOfAScriptThatStillWaitWhenOutputGoesOffAreLeftOutAndTheUserIsTold) {
  AddScript("long", {"Good evening.", "One.", "Two.", "Three.", "Four.", "Five.", "Good night."});
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    TestReceiver& encoder = UseOutput(settings);
    road.StartAgain();
    Write("STKPWHR KAT");
    MoveCursor(*front, CursorMove::kTopOfJob);
    SendScript(7);
    road.Write("TKOG KAT -FPLT");
    road.session()->SetSendingOutput(false);
    PassTime(540ms);
    const auto shown = ReadShownLines(settings, encoder.Take());
    EXPECT_THAT(ToLowerCase(JoinStrings(shown, '|')),
                testing::AllOf(testing::EndsWith("dog cat."), Not(HasSubstr("three"))))
        << type;
    EXPECT_THAT(outputs.DescribeTrouble(), HasSubstr("wasn't shown")) << type;
    road.session()->SetSendingOutput(true);
    Write("STKPWHR KAT");
    EXPECT_EQ(outputs.DescribeTrouble(), "") << type;
  }
}

/// A colleague may have the encoder half a second after "off". Nothing goes there by itself until
/// she is on again, whatever has waited by then and whatever is done to it.
TEST_F(OnAir, CaptionsThatAreOffSendNothingHoweverMuchHasWaited) {
  road.Define("PWHRA = {/?CCB}");
  EditSession& script = AddScript(
      "long", {"M|r", "Good evening to all.",
               "A longer paragraph, which takes some rows of the screen and is to be read, too.",
               "B|", "Now.", "M|P", "This one pops on.", "M|r", "And this one rolls."});
  constexpr std::pair<int, int> kKinds[] = {
      {kOutCC, kRollUp}, {kOutTT, kRollUp}, {kOutTT, kPopOn}, {kOutCO, kRollUp}};
  for (const unsigned seed : KnownAndRandomSeeds({}, 30)) {
    if (HasFailure()) break;
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    OutputSettings settings;
    const auto [type, style] = kKinds[pick(std::size(kKinds))];
    ChooseOutputType(settings, type);
    settings.caption_mode = style;
    settings.force_margins = pick(2);
    settings.allow_backspaces = pick(2);
    settings.maximum_wpm = pick(2) * 120;
    settings.timeout_to_blank = pick(2) * 4000;
    settings.mode = settings.hangup_mode = kBlockMode;
    TestReceiver& encoder = UseOutput(settings);
    road.user.settings.translation.word_buffer = pick(2) * 3;
    road.StartAgain();
    std::string log = std::to_string(seed) + ": " + std::to_string(type);

    const auto write = [&] {
      static constexpr const char* kStrokes[] = {"KAT",   "TKOG KAT", "STKPWHR KAT",
                                                 "-FPLT", "*",        "* *"};
      const char* const strokes = kStrokes[pick(std::size(kStrokes))];
      log += std::string(" ") + strokes;
      road.Write(strokes);
    };
    const auto mark = [&](EditSession& edit, int first, bool to_the_end) {
      CDocHandle start(edit.document());
      while (first-- > 0 && !start.IsLastParagraph()) start.StepParagraph(true);
      CDocHandle end(start);
      to_the_end ? end.MoveToDocumentEnd() : end.MoveToParagraphEnd();
      edit.cursor = start;
      edit.block.Set(start, end);
    };
    const auto erase = [&] {
      log += " ERASE";
      EditSession edit(road.document());
      mark(edit, pick(6), pick(2));
      edit.Change([&] { edit.EraseBlock(); });
    };
    const auto send = [&] {
      log += " SEND";
      if (pick(3) > 0) {
        mark(script, 0, pick(2));
        return player.SendScript(script);
      }
      EditSession edit(road.document());
      mark(edit, 0, true);
      player.SendScript(edit, false);
    };
    Write("STKPWHR KAT");
    for (int turn = 0; turn < 4 && !HasFailure(); ++turn) {
      for (int i = 2 + pick(8); i > 0; --i) {
        const int what = pick(10);
        if (what < 3) send();
        if (what == 3) erase();
        if (what == 4) SendDirectOutput(outputs, "Please stand by", "1");
        if (what == 5) road.Write("PWHRA");
        if (what > 5) write();
        PassTime(pick(3) * 300ms);
      }
      const bool is_alone = pick(3) == 0;
      const auto switch_output = [&](bool on) {
        log += on ? " ON" : " OFF";
        is_alone ? road.session()->SwitchOutput(outputs[0], on)
                 : road.session()->SetSendingOutput(on);
      };
      switch_output(false);
      if (pick(3) == 0) erase();
      PassTime(540ms);
      encoder.Take();
      for (int i = pick(5); i > 0; --i) {
        pick(3) ? write() : erase();
        encoder.reachable = pick(6) > 0;
        PassTime(pick(3) * 2s);
        encoder.reachable = true;
      }
      PassTime(20s);
      EXPECT_EQ(encoder.Take(), "") << log;
      switch_output(true);
      PassTime(3s);
      road.Write("-FRPBLGTS KAT/HROG -FPLT STKPWHR TKOG KAT TKOG KAT TKOG -FPLT");
      PassTime(15s);
      EXPECT_THAT(ToLowerCase(JoinStrings(ReadShownLines(settings, encoder.Take()), '|')),
                  HasSubstr("catalog"))
          << log;
    }
  }
}

}  // namespace
}  // namespace quorvex
