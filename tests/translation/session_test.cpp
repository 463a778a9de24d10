#include <gmock/gmock.h>

#include "core/files/files.h"
#include "dictionary/dix_doc.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/job/job_dictionaries.h"
#include "document/model/print_command.h"
#include "realtime/outputs.h"
#include "translation/receiver.h"
#include "translation/road.h"
#include "translation/session/session_external_text.h"
#include "translation/session/session_start.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

constexpr const char* kDictionary = R"(
    STKPWHR = {Q}
    KAT = cat
    TKOG = dog
    RE = {re^}
    TKAOER = \deer\dear
    -FPLT = {.}
    * = {DELETE}
)";

int CountWords(std::string_view text, std::string_view word) {
  int count = 0;
  for (auto at = text.find(word); at != text.npos; at = text.find(word, at + 1)) ++count;
  return count;
}

TEST(Session, ReportsHowItWent) {
  Road road(kDictionary);
  road.TranslateNotes("STKPWHR KAT STPH KAT TKAOER KAT -FPLT");
  EXPECT_EQ(road.prompts.questions().back().text,
            "Translation complete.\n\nTotal entries translated: 7\nUntranslates: 1 (14.28%)\n"
            "Conflicts: 1 - Selected: 0 = Total: 1 (14.28%)\nApproximate pages: 1");
}

TEST(Session, WritesWhatIsHeldBackAtItsEnd) {
  Road road(kDictionary);
  road.Write("KAT RE");
  road.Wait(2s);
  EXPECT_EQ(road.session()->GetPendingText().words, u" re");
  road.End();
  EXPECT_EQ(road.Text(), "Cat re");
  EXPECT_EQ(road.document().translation(), nullptr);
}

TEST(Session, GoesOnWithATranscript) {
  Road road(kDictionary);
  road.Write("STKPWHR KAT -FPLT");
  road.End();
  const StrokeTime began = road.document().GetFirstParagraph().GetTimeStamp().time;
  road.Wait(1h);
  road.Write("TKOG TKOG * * *");
  road.End();
  EXPECT_EQ(road.Text(), "Q Cat");
  EXPECT_EQ(road.document().GetFirstParagraph().GetTimeStamp().time, began);
  EXPECT_EQ(road.StrokesInNotes(), "STKPWHR- KAT -FPLT TKOG TKOG * * *");
  EXPECT_EQ(road.StrokesInTranscript(), "STKPWHR- KAT !-FPLT !TKOG !TKOG !* !* !*");
}

/// A day's notes take seconds. The reporter is writing already, and her machine keeps nothing.
TEST(Session, HearsTheWriterWhileItTranslatesNotesFirst) {
  Road road(kDictionary);
  road.AddNotes("STKPWHR KAT");
  road.document().SetInfoInt(DocInfoKey::kNotesInText, 0);
  std::string written = "?";
  road.host.make_writer = [&] {
    written = road.Text();
    auto writer = std::make_unique<CWriter>();
    writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "TKOG"), 0));
    return writer;
  };
  road.Begin();
  EXPECT_EQ(written, "");
  road.Write("KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Q Cat dog cat");
  EXPECT_EQ(road.StrokesInNotes(), "STKPWHR- KAT TKOG KAT");
}

/// She writes while the program asks what to do with a job. She goes on in it, cancels, or the
/// program dies, once or twice, and the machine keeps nothing.
TEST(Session, HasOnceWhatWasWrittenUnderTheQuestionBeforeIt) {
  const struct {
    const char* name;
    const char* title = "";
    const char* strokes = "";
    int noted = 9;  ///< so many strokes are left in the notes
    bool is_known = true;
    bool was_cut_off = false;
  } jobs[] = {
      {.name = "a title page", .title = "In the court"},
      {.name = "an empty one"},
      {.name = "with testimony", .strokes = "KAT KAT -FPLT"},
      {.name = "without its notes", .strokes = "KAT KAT -FPLT", .noted = 0},
      {.name = "with notes that lack the end", .strokes = "KAT KAT -FPLT", .noted = 2},
      {.name = "from another system", .strokes = "KAT KAT -FPLT", .is_known = false},
      {.name = "cut off", .strokes = "KAT KAT -FPLT", .was_cut_off = true},
      {.name = "cut off, no notes", .strokes = "KAT KAT -FPLT", .noted = 0, .was_cut_off = true},
  };
  enum End { kAppend, kCancel, kDies, kDiesTwice };
  Road road(kDictionary);
  road.user.SetNamedFolder("NOT", road.folder.path());
  for (const auto& job : jobs) {
    for (const End end : {kAppend, kCancel, kDies, kDiesTwice}) {
      for (const bool is_opened : {false, true}) {
        SCOPED_TRACE(testing::Message() << job.name << ' ' << end << is_opened);
        road.StartAgain();
        CDocHandle at(road.document());
        InsertTypedText(at, job.title, kTypedText);
        road.Write(job.strokes);
        if (road.session()) job.was_cut_off ? road.Crash() : road.End();
        if (!job.is_known) road.document().SetInfoString(DocInfoKey::kNotesInText, {});
        auto notes = road.registry.notes.Open(road.notes_path());
        notes->TruncateStrokes(job.noted);
        road.registry.notes.Close(notes);

        const TranslationRequest request{.mode = TranslationMode::kRealtime,
                                         .notes = road.notes_path()};
        int written = 0;
        const auto ask = [&] {
          auto writer = OpenWriterFor(road.document(), request, road.host);
          for (int i = 0; i < 3; ++i, ++written) {
            road.clock.Advance(200ms);
            writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "TKOG"), 0));
          }
          return writer;
        };
        const auto die = [&] {
          auto writer = ask();
          const std::filesystem::path waiting = road.notes_path().native() + "-waiting";
          std::filesystem::rename(waiting, road.folder / "kept");
          writer = nullptr;
          std::filesystem::rename(road.folder / "kept", waiting);
        };
        if (end == kAppend) BeginTranslation(road.document(), request, road.host, ask());
        if (end == kCancel) DismissWriter(ask(), road.document().GetPath());
        if (end >= kDies) die();
        if (end == kDiesTwice) die();
        if (is_opened && end != kAppend) {
          TranslateInterrupted(road.document(), road.notes_path(), road.host);
          TranslateReadIn(road.document(), road.host);
        }
        road.Write("KAT");
        road.End();
        EXPECT_EQ(CountWords(road.Text(), "og"), written) << road.Text();
        EXPECT_EQ(CountWords(road.StrokesInNotes(), "TKOG"), written);
      }
    }
  }
}

TEST(Session, KeepsTestimonyOutOfCommentsAndBehindBreaks) {
  Road road(kDictionary);
  road.Write("STKPWHR KAT -FPLT");
  road.End();
  CDocHandle at(road.document());
  at.MoveToDocumentEnd();
  SplitParagraph(at);
  MakePrintCommand(at, kCommentCommand);
  road.Write("KAT TKOG");
  road.session()->FlushPending();
  at.MoveToDocumentEnd();
  SplitParagraph(at);
  road.Write("TKOG KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Q Cat. | [Co: ] | Cat dog | Dog cat");
}

TEST(Session, SaysWhyItDoesNotStart) {
  Road road(kDictionary);
  EXPECT_FALSE(road.Begin(TranslationMode::kQuickTran));
  EXPECT_EQ(road.document().translation(), nullptr);
  ASSERT_EQ(road.prompts.questions().size(), 1u) << "nor does it say that it is complete";
  EXPECT_EQ(road.prompts.questions().front().text,
            "Couldn't open notes.\nThere is no file " + road.notes_path().string() + '.');
  EXPECT_FALSE(std::filesystem::exists(road.notes_path()));
}

TEST(Session, CanBeCancelled) {
  Road road(kDictionary);
  std::string strokes;
  for (int i = 0; i < 200; ++i) strokes += "KAT ";
  road.prompts.CancelProgressAfter(50);
  road.TranslateNotes(strokes);
  EXPECT_EQ(road.session(), nullptr);
  EXPECT_THAT(road.Text(), StartsWith("Cat cat cat"));
  EXPECT_LT(road.Text().size(), 60 * 4u);
  EXPECT_THAT(road.prompts.questions().back().text, StartsWith("Translation stopped."));
  EXPECT_EQ(std::ranges::count(road.StrokesInNotes(), ' '), 199);
}

TEST(Session, BeginsAndEndsWithTheUsersBlocks) {
  Road road(kDictionary);
  road.user.settings.translation.init_block = "my_caption";
  road.user.settings.translation.final_block = "[A] my_certificate_";
  for (const std::string name : {"my_caption", "[A] my_certificate_"}) {
    road.SaveBlock(name, {"The " + name, "Its end"});
  }
  road.Write("STKPWHR KAT -FPLT");
  road.End();
  EXPECT_EQ(road.Text(), "The my_caption | Its end | Q Cat. | The [A] my_certificate_ | Its end");
  const CParagraph& caption = road.document().GetFirstParagraph();
  EXPECT_LE(caption.GetTimeStamp().time, caption.Next()->Next()->GetTimeStamp().time);
  EXPECT_GT(caption.GetTimeStamp().time, StrokeTime({1}));
}

TEST(Session, TellsWhichBlockIsMissing) {
  Road road(kDictionary);
  road.user.settings.translation.init_block = "my_caption";
  road.user.settings.translation.final_block = "my_certificate";
  road.SaveBlock("my_caption", {"The caption"});
  road.Write("STKPWHR KAT -FPLT");
  road.End();
  EXPECT_THAT(road.prompts.questions().back().text,
              AllOf(HasSubstr("\nmy_certificate"), Not(HasSubstr("my_caption"))));
}

TEST(Session, FollowsTheControlsOfAReplay) {
  struct Control : ReplayControl {
    bool TakeTurn() override { return !paused || std::exchange(next, false); }
    bool IsStopped() const override { return stopped; }
    bool paused = true, next = false, stopped = false;
  } control;
  Road road(kDictionary);
  road.host.replay_control = &control;
  road.TranslateNotes("KAT TKOG KAT TKOG", TranslationMode::kVirtualRealtime);
  road.Wait(3s);
  EXPECT_EQ(road.StrokesInTranscript(), "");
  control.next = true;
  road.Wait(10ms);
  EXPECT_EQ(road.StrokesInTranscript(), "KAT");
  control.paused = false;
  road.Wait(10ms);
  control.stopped = true;
  road.Wait(10ms);
  EXPECT_EQ(road.session(), nullptr);
  EXPECT_THAT(road.Text(), StartsWith("Cat dog"));
}

TEST(Session, TellsTheOutputs) {
  const struct {
    int words_held;
    const char* line;
  } cases[] = {{0, "     Q    Cat dog cat dog"}, {2, "     Q    Cat dog"}};
  for (const auto& c : cases) {
    Road road(kDictionary);
    road.user.settings.translation.word_buffer = c.words_held;
    ReceiverHost attorney;
    attorney.Connect(road.user);
    road.host.live_outputs = attorney.outputs();
    road.Write("STKPWHR KAT TKOG KAT KAT * TKOG");
    road.Wait(2s);
    EXPECT_THAT(attorney.receiver.Page(), ElementsAre(c.line));
    road.End();
    EXPECT_EQ(attorney.receiver.Page(), PageOf(road.document()));
  }
}

TEST(Session, KeepsTheWritersTextApart) {
  const struct {
    std::vector<const char*> received;
    const char* written;
  } cases[] = {
      {{"Hello.\r\nNext"}, "Hello.|Next"},
      {{"Hel", "lo\r\n", "world."},
       "Hel"
       "lo world."},
      {{"seen \x03hidden", "still hidden\rseen"}, "seen seen"},
  };
  for (const auto& c : cases) {
    ExternalText external;
    std::string written;
    for (const char* const received : c.received) {
      external.ProcessExternalText(received, [&](const std::string& text, bool ends_paragraph) {
        written += text + (ends_paragraph ? "|" : "");
      });
    }
    EXPECT_EQ(written, c.written);
  }
}

}  // namespace

}  // namespace quorvex
