#include "windows/translation/start_translation.h"

#include <QCheckBox>
#include <QDialog>
#include <QRadioButton>
#include <QTimer>
#include <algorithm>
#include <fstream>
#include <random>
#include <regex>
#include <sstream>

#include <gmock/gmock.h>

#include "audio/files/recording_names.h"
#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dialog_ids/translation.h"
#include "document/editing/insert_document.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/files/backup_copies.h"
#include "document/files/notes_owner.h"
#include "document/files/saving.h"
#include "document/job/day_on_air.h"
#include "document/model/index_comments.h"
#include "document/model/redaction.h"
#include "document/model/text_codes.h"
#include "document/model/word_moves.h"
#include "document/notes/notes_blocks.h"
#include "document/search/search_scan.h"
#include "editor/blocks/block_copy.h"
#include "editor/blocks/block_files.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/erase_block.h"
#include "editor/blocks/marked_stretches.h"
#include "editor/blocks/text_block.h"
#include "editor/edit_session.h"
#include "editor/paragraph_styles.h"
#include "editor/speakers/renaming.h"
#include "editor/suggest/conflict_choice.h"
#include "editor/typing/deleting.h"
#include "editor/typing/typed_text.h"
#include "editor/words/case_commands.h"
#include "editor/words/word_commands.h"
#include "jobs/reports/draft_transcript.h"
#include "realtime/outputs.h"
#include "string_ids/document.h"
#include "string_ids/translation.h"
#include "string_ids/writers.h"
#include "support/fake_clock.h"
#include "support/machines/machine_line.h"
#include "support/random_runs.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/live_mark.h"
#include "translation/tran_thread.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/macro_player.h"
#include "windows/frame/services/settings_editor.h"
#include "windows/frame/services/speaker_editor.h"
#include "windows/kit/alert_dialog.h"
#include "windows/kit/run_dialog.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"
#include "windows/translation/translate_dialog.h"

namespace quorvex {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::Not;
using namespace std::chrono_literals;

constexpr char kDictionary[] = "KAT\tcat\nTKOG\tdog\n-FPLT\t{.}\n";

struct Translating : ProgramRun {
  Translating() : ProgramRun(kDictionary) {
    EXPECT_TRUE(StartAll());
    GetUserSet().settings.translation.show_stats = false;
  }

  std::filesystem::path JobFile(const char* name) {
    return GetUserSet().ResolveFolder("JOB", name);
  }

  /// Without a writer, and with the same name for all jobs of the Realtime button.
  static void UseOneRealtimeJob() {
    GetUserSet().settings.translation.realtime_name = "RT-fixed";
    GetUserSet().settings.translation.current_writer = kNoWriter;
  }

  void WriteNotes(const char* name, const std::string& steno, std::uint8_t hour = 10) {
    auto notes = DocumentRegistry::Get().notes.Open(JobFile(name));
    std::istringstream words(steno);
    StrokeTime time{.hour = hour};
    for (std::string word; words >> word; ++time.second) {
      const StenoKeys keys = KeysAt(EncodeStenoText(kStandardLayout, word), 0);
      notes->AppendStroke({{0, kStandardLayout, keys}, time, 0});
    }
    DocumentRegistry::Get().notes.Close(notes);
  }

  /// The text of the transcript in the active window.
  static std::u16string Text() {
    const ChildFrame* frame = GetMainFrame()->windows().active();
    return frame ? frame->transcript()->GetFirstParagraph().GetPlainText() : u"(no window)";
  }

  void Translate(const char* transcript) {
    StartTranslation(*app.frame(), JobFile(transcript), kQuickly);
  }

  static CEngDoc& Transcript() { return *GetMainFrame()->windows().active()->transcript(); }
  /// All of its paragraphs with their labels.
  static std::string Read() {
    std::u16string text;
    for (const CParagraph* at = &Transcript().GetFirstParagraph(); at; at = at->Next()) {
      text += Transcript().GetPghLabel(at->GetLabel()) + u": " + at->GetPlainText() + u'\n';
    }
    return WideToUtf8(text);
  }
  static void Define(CDixDoc& dictionary, const char* steno, const std::string& text) {
    dictionary.StoreEntry({.key = EncodeStenoText(kStandardLayout, steno), .text = text});
  }
};

TEST(StartTranslation, AppendsRetranslatesOrLeavesTheJob) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT");
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.");

  constexpr int kJobExists = 5001;
  run.prompts.Answer(kJobExists, 2);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.");
  run.prompts.Answer(kJobExists, 0);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.") << "it has all of that";
  run.prompts.Answer(str::kNotesAreInText, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.  Cat dog.");
  run.WriteNotes("Smith.not", "KAT", 12);
  run.prompts.Answer(kJobExists, 0);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.  Cat dog.  Cat") << "only what is new";
  const std::vector<JobDictionaryRef> own = {{1, "Smith"}, {1, "Expert"}};
  GetMainFrame()->windows().active()->transcript()->EditHeader().dictionaries = own;
  const std::vector<TimePosition> dictated = {{100, 0}, {200, 4}};
  GetMainFrame()->windows().active()->transcript()->EditHeader().time_positions = dictated;
  GetUserSet().settings.document.page_layout.redact = 0;  // the job has a switch of its own
  run.prompts.Answer(kJobExists, 1);
  run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);  // what stands there twice
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.  Cat");
  EXPECT_EQ(GetMainFrame()->windows().active()->transcript()->header().dictionaries, own);
  EXPECT_EQ(GetMainFrame()->windows().active()->transcript()->header().time_positions, dictated);
  EXPECT_TRUE(HidesRedacted(*GetMainFrame()->windows().active()->transcript()));
  {
    CEngDoc& document = *GetMainFrame()->windows().active()->transcript();
    CDocHandle start(document, document.GetFirstParagraph());
    Stretch word{start, start};
    word.end.MoveChars(3);
    SetRunCode(word, kTypeCode, kRedactedText);
  }
  StartTranslation(*run.app.frame(), run.JobFile("Other.qvx"), kQuickly, run.JobFile("Smith.not"));
  EXPECT_EQ(run.Text(), u"Cat dog.  Cat");
  EXPECT_TRUE(HidesAnything(*GetMainFrame()->windows().active()->transcript()));
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.  Cat");
  EXPECT_TRUE(HidesAnything(*GetMainFrame()->windows().active()->transcript()));
  std::filesystem::remove(run.JobFile("Smith.not"));
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT", 11);
  run.prompts.Answer(str::kRetranslationOpensRedacted, Answer::kNo);
  run.Translate("Smith.qvx");
  EXPECT_TRUE(HidesAnything(*GetMainFrame()->windows().active()->transcript()));
  run.prompts.Answer(str::kRetranslationOpensRedacted, Answer::kYes);
  run.prompts.Answer(str::kNotesLackText, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_FALSE(HidesAnything(*GetMainFrame()->windows().active()->transcript()));
  {
    CDocHandle end(*GetMainFrame()->windows().active()->transcript());
    end.MoveToDocumentEnd();
    SplitParagraph(end, false);
    InsertRedactedText(end, u"from a file");
  }
  run.prompts.Forget();
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.prompts.Asked(), Contains(str::kRetranslationOpensRedacted));
  // The job that was replaced must be among the backup copies.
  const auto copy = GetUserSet().ResolveFolder("BACKUP", "Smith.bk0");
  EXPECT_TRUE(std::filesystem::exists(copy));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A scopist's morning has taken the place of the job, whose notes have the afternoon.
TEST(StartTranslation, KeepsSealedWhatOnlyALaterVersionHad) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT");
  run.Translate("Smith.qvx");
  ASSERT_TRUE(run.app.frame()->windows().CloseAll());
  const auto morning = run.JobFile("morning.copy");
  std::filesystem::copy_file(run.JobFile("Smith.qvx"), morning);
  run.WriteNotes("Smith.not", "TKOG -FPLT", 14);
  run.prompts.Answer(str::kJobExists, 0);
  run.Translate("Smith.qvx");
  ASSERT_EQ(run.Text(), u"Cat dog.");
  CDocHandle start(run.Transcript()), end(run.Transcript());
  start.MoveChars(4);
  end.MoveToDocumentEnd();
  RedactText(start, end);
  ASSERT_TRUE(run.app.frame()->windows().CloseAll());
  std::filesystem::rename(morning, run.JobFile("Smith.qvx"));
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.");
  EXPECT_EQ(GetShownText(run.Transcript(), run.Transcript().GetFirstParagraph()), u"Cat     ");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// They are written out of a day's notes, or the file with these is copied.
TEST(StartTranslation, KnowsStrokesThatWereCopiedFromAnotherJob) {
  Translating run;
  auto words = DocumentRegistry::Get().dictionaries.Open(run.JobFile("Day.dix"));
  run.Define(*words, "PHOUS", "J.S.");
  run.Define(*words, "STHAO", "{S:THE DEFENDANT}");
  DocumentRegistry::Get().dictionaries.Close(words);
  run.WriteNotes("Day.not", "STHAO TKOG STHAO KAT TKOG PHOUS TKOG KAT STHAO TKOG TKOG");
  run.Translate("Day.qvx");
  CEngDoc& day = run.Transcript();
  SpeakerRenaming("THE DEFENDANT", "MR. LEE").RenameAll(day);
  CDocHandle at(day);
  for (const char* const name : {"MS. ROE", "MR. FOX"}) {
    const int word = at.IsFirstParagraph() ? 0 : 4;  // "Dog", and the first one behind "Cat"
    at.SetCharIndex(at.GetParagraph().text().SkipCodes(0) + word);
    CDocHandle end(at);
    end.MoveChars(3);
    RedactText(at, end);
    at.StepParagraph(true);
    SpeakerRenaming(at.IsLastParagraph() ? "MS. ROE" : "MR. LEE", name).RenameFrom(at);
  }
  ASSERT_EQ(run.Read(), "MR. LEE: Dog.\nMS. ROE: Cat dog J.S. dog cat.\nMR. FOX: Dog dog\n");
  ASSERT_TRUE(run.app.frame()->windows().CloseAll());

  auto notes = DocumentRegistry::Get().notes.Open(run.JobFile("Day.not"));
  NoteTape tape(*notes);
  tape.anchor = 2;
  tape.cursor = 7;
  ASSERT_TRUE(WriteMarkedStrokes(tape, run.JobFile("Matter.not")));
  DocumentRegistry::Get().notes.Close(notes);
  run.Translate("Matter.qvx");
  EXPECT_EQ(run.Read(), "MS. ROE: Cat dog J.S. dog cat\n");
  EXPECT_EQ(GetShownText(run.Transcript(), run.Transcript().GetFirstParagraph()),
            u"Cat     J.S. dog cat");
  EXPECT_EQ(run.Transcript().GetInfoString(DocInfoKey::kRedactedStrokes), u"") << "of others";

  std::filesystem::copy_file(run.JobFile("Day.not"), run.JobFile("Copy.not"));
  run.Translate("Copy.qvx");
  EXPECT_EQ(GetShownText(run.Transcript(), run.Transcript().GetFirstParagraph()), u"   .");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Notes, words and sound of a case lie on an old disk, without a text.
TEST(StartTranslation, TakesTheFilesThatLieBesideTheNotes) {
  Translating run;
  run.WriteNotes("Roe.not", "PHOUS");
  run.home.Write("disk/Roe.wav", "sound");
  std::filesystem::rename(run.JobFile("Roe.not"), run.home / "disk/Roe.not");
  auto words = DocumentRegistry::Get().dictionaries.Open(run.home / "disk/Roe.dix");
  run.Define(*words, "PHOUS", "mouse");
  DocumentRegistry::Get().dictionaries.Close(words);
  StartTranslation(*run.app.frame(), run.JobFile("Roe.qvx"), kQuickly, run.home / "disk/Roe.not");
  EXPECT_EQ(run.Text(), u"Mouse");
  EXPECT_EQ(FindRecording(run.Transcript()), run.home / "disk/Roe.wav");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A volume was separated from the job, or the whole text has come back under another name. Neither
/// has notes of its own, and what is under seal stays with the job.
TEST(StartTranslation, FindsTheNotesOfTheJobFromWhichATextComes) {
  for (const auto& [is_volume, goes_on] :
       {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
    SCOPED_TRACE(testing::Message() << is_volume << goes_on);
    Translating run;
    run.UseOneRealtimeJob();
    run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
    run.WriteNotes("Smith.not",
                   "STKPWHR KAT KAT KAT STKPWHR KAT TKOG KAT TKOG KAT TKOG KAT TKOG KAT TKOG "
                   "STKPWHR TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG TKOG "
                   "STKPWHR KAT KAT -FPLT STKPWHR TKOG TKOG");
    run.Translate("Smith.qvx");
    std::ofstream(run.JobFile("Smith.wav")) << "sound";
    const auto block = [&run](int first, int last) {
      CDocHandle start(run.Transcript());
      for (int i = 0; i < first; ++i) start.StepParagraph(true);
      CDocHandle end(start);
      for (int i = first; i < last; ++i) end.StepParagraph(true);
      TextBlock block;
      block.Set(start, end);
      return block;
    };
    EraseTextOf(block(2, 3));  // under seal
    if (is_volume) {
      EditSession edit(run.Transcript());
      edit.block = block(1, 3);
      ASSERT_TRUE(WriteBlock(edit, run.JobFile("Volume.qvx"), false));
    }
    ASSERT_TRUE(run.app.frame()->windows().CloseAll());
    if (!is_volume) {
      std::filesystem::copy_file(run.JobFile("Smith.qvx"), run.JobFile("Volume.qvx"));
    }
    run.app.frame()->windows().Open(run.JobFile("Volume.qvx"));
    ASSERT_THAT(run.Read(), testing::HasSubstr("Cat dog"));
    run.prompts.Forget();
    if (goes_on) {
      GetUserSet().settings.translation.real_time = true;
      run.prompts.Answer(str::kJobExists, 0);
      WhenOpen([](QDialog& dialog) { dialog.accept(); });
      StartTranslation(*run.app.frame(), run.JobFile("Volume.qvx"), kAskHow);
      ASSERT_TRUE(run.app.frame()->IsTranslating());
      CWriter& writer = *GetTranslationSession(run.Transcript())->writer();
      writer.AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "TKOG"), 0));
      run.app.frame()->StopTranslation();
      GetUserSet().settings.translation.real_time = false;
    }
    const std::string before = run.Read();
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kNo);
    run.Translate("Volume.qvx");
    EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackText)));
    EXPECT_EQ(run.Read(), before);
    EXPECT_THAT(ListRecordings(run.Transcript()), Contains(run.JobFile("Smith.wav")));
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// Three mornings became one volume, written to a file of its own or put into the first day's text.
TEST(StartTranslation, FindsTheNotesOfEachDayOfAVolume) {
  constexpr const char* kDays[] = {"Smith", "Jones", "King"};
  for (const bool is_inserted : {false, true}) {
    SCOPED_TRACE(is_inserted);
    Translating run;
    run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
    run.WriteNotes("Smith.not", "STKPWHR KAT KAT TKOG KAT KAT TKOG STKPWHR KAT TKOG");
    run.WriteNotes("Jones.not", "STKPWHR TKOG TKOG TKOG TKOG KAT KAT STKPWHR TKOG KAT", 11);
    run.WriteNotes("King.not", "STKPWHR TKOG KAT KAT TKOG TKOG KAT KAT KAT STKPWHR KAT KAT TKOG",
                   9);
    const char* const volume = is_inserted ? "Smith.qvx" : "Volume.qvx";
    for (const std::string day : kDays) {
      run.Translate((day + ".qvx").c_str());
      if (is_inserted) continue;
      EditSession edit(run.Transcript());
      CDocHandle end(run.Transcript());
      end.MoveToDocumentEnd();
      edit.block.Set(CDocHandle(run.Transcript()), end);
      ASSERT_TRUE(WriteBlock(edit, run.JobFile(volume), false));
    }
    ASSERT_TRUE(run.app.frame()->windows().CloseAll());
    run.app.frame()->windows().Open(run.JobFile(volume));
    for (const std::string day : {"Jones", "King"}) {
      if (!is_inserted) continue;
      EditSession edit(run.Transcript());
      edit.cursor.MoveToDocumentEnd();
      ReadBlock(edit, run.JobFile((day + ".qvx").c_str()));
    }
    const std::string before = run.Read();
    run.prompts.Forget();
    run.prompts.Answer(str::kJobExists, 1);
    for (int i = 0; i < 2; ++i) {
      run.Translate(volume);
      EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackText)));
      EXPECT_EQ(run.Read(), before);
    }
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

TEST(StartTranslation, LeavesAppendedNotesWithoutTheSoundOfThisJob) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT TKOG");
  run.WriteNotes("Jones.not", "TKOG KAT", 11);
  for (const char* const name : {"Smith.wav", "Jones.wav"}) std::ofstream(run.JobFile(name)) << "a";
  auto notes = DocumentRegistry::Get().notes.Open(run.JobFile("Smith.not"));
  EXPECT_TRUE(AppendNotesFile(*notes, run.JobFile("Jones.not")));
  DocumentRegistry::Get().notes.Close(notes);
  run.Translate("Smith.qvx");
  const auto has_sound = [](const CParagraph& paragraph) {
    return HasSound(paragraph.units().all().back().milliseconds);
  };
  EXPECT_TRUE(has_sound(run.Transcript().GetFirstParagraph()));
  EXPECT_FALSE(has_sound(run.Transcript().GetLastParagraph()));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// It was renamed where folders are shown, and the next job gets its old name.
TEST(StartTranslation, ARenamedTextKeepsItsNotes) {
  Translating run;
  run.UseOneRealtimeJob();
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT");
  run.Translate("Smith.qvx");
  ASSERT_TRUE(run.app.frame()->windows().CloseAll());
  std::filesystem::rename(run.JobFile("Smith.qvx"), run.JobFile("Jones.qvx"));
  GetUserSet().settings.translation.real_time = true;
  WhenOpen([](QDialog& dialog) { dialog.accept(); });
  StartTranslation(*run.app.frame(), run.JobFile("Smith.qvx"), kAskHow);
  ASSERT_TRUE(run.app.frame()->IsTranslating());
  EXPECT_EQ(run.Text(), u"");
  run.app.frame()->StopTranslation();
  run.prompts.Answer(5001, 1);
  run.Translate("Jones.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.");
}

/// The earlier one's text was deleted or taken elsewhere where folders are shown.
TEST(StartTranslation, ANewJobBeginsNotesOfItsOwn) {
  Translating run;
  run.UseOneRealtimeJob();
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT");
  GetUserSet().settings.translation.real_time = true;
  WhenOpen([](QDialog& dialog) { dialog.accept(); });
  StartTranslation(*run.app.frame(), run.JobFile("Smith.qvx"), kAskHow);
  ASSERT_TRUE(run.app.frame()->IsTranslating());
  run.app.frame()->StopTranslation();
  EXPECT_FALSE(WereWrittenLive(run.JobFile("Smith.not")));
  EXPECT_TRUE(WereWrittenLive(run.JobFile("Earlier jobs/Smith.not")));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Next week's case is begun from this one's text, which is emptied there. Or the text was moved to
/// a volume, and this job has the only notes.
TEST(StartTranslation, AnEmptiedCopyBeginsNotesOfItsOwn) {
  constexpr struct {
    const char* job;
    bool has_notes;
    bool has_title;
    int strokes;
    bool is_block = false;  // written from the open text
  } kCases[] = {{"Jones", false, false, 1},
                {"Jones", true, false, 1},
                {"Jones", true, true, 1},
                {"Jones", false, true, 1, true},
                {"Smith", false, false, 5}};
  for (const auto& [job, has_notes, has_title, strokes, is_block] : kCases) {
    SCOPED_TRACE(testing::Message() << job << has_notes << has_title);
    Translating run;
    const auto text = run.JobFile(job).concat(".qvx");
    run.UseOneRealtimeJob();
    run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
    run.WriteNotes("Smith.not", "STKPWHR KAT TKOG -FPLT");
    run.Translate("Smith.qvx");
    if (is_block) {
      EditSession edit(run.Transcript());
      CDocHandle end(run.Transcript());
      end.MoveToDocumentEnd();
      edit.block.Set(CDocHandle(run.Transcript()), end);
      ASSERT_TRUE(WriteBlock(edit, run.JobFile("Jones.qvx"), false));
    }
    ASSERT_TRUE(run.app.frame()->windows().CloseAll());
    if (!is_block) {
      std::filesystem::copy_file(run.JobFile("Smith.qvx"), run.JobFile("Jones.qvx"));
    }
    if (has_notes) std::filesystem::copy_file(run.JobFile("Smith.not"), run.JobFile("Jones.not"));
    run.app.frame()->windows().Open(text);
    ASSERT_EQ(run.Text(), u"Cat dog.");
    CDocHandle start(run.Transcript()), end(run.Transcript());
    if (has_title) InsertTypedText(start, u"DEPOSITION", kTypedText);  // with the stroke for "Q."
    end.MoveToDocumentEnd();
    TextBlock block;
    block.Set(start, end);
    EraseTextOf(block);
    if (has_title) SplitParagraph(start, false);
    GetUserSet().settings.translation.real_time = true;
    run.prompts.Answer(str::kJobExists, 0);
    WhenOpen([](QDialog& dialog) { dialog.accept(); });
    StartTranslation(*run.app.frame(), text, kAskHow);
    ASSERT_TRUE(run.app.frame()->IsTranslating());
    CTranThread& session = *GetTranslationSession(run.Transcript());
    session.writer()->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "TKOG"), 0));
    run.app.frame()->StopTranslation();
    EXPECT_EQ(std::filesystem::exists(run.JobFile("Earlier jobs/Jones.not")), has_notes);
    EXPECT_EQ(run.Transcript().header().dictionaries.front().name, job);
    auto notes = DocumentRegistry::Get().notes.Open(run.JobFile(job).concat(".not"));
    EXPECT_EQ(notes->GetStrokeCount(), strokes);
    DocumentRegistry::Get().notes.Close(notes);
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// Only the transcript was copied to the laptop on which the job goes on.
TEST(StartTranslation, AsksBeforeItLosesTextThatTheNotesLack) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT");
  run.Translate("Smith.qvx");
  std::filesystem::remove(run.JobFile("Smith.not"));
  run.WriteNotes("Smith.not", "TKOG", 14);
  constexpr int kJobExists = 5001;
  run.prompts.Answer(kJobExists, 0);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.  Dog");

  run.prompts.Answer(kJobExists, 1);
  run.prompts.Answer(str::kNotesLackText, Answer::kNo);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat dog.  Dog");
  GetUserSet().settings.translation.real_time = true;
  run.prompts.Answer(kJobExists, {1, 0});
  WhenOpen([](QDialog& dialog) { dialog.accept(); });
  StartTranslation(*run.app.frame(), run.JobFile("Smith.qvx"), kAskHow);
  EXPECT_TRUE(run.app.frame()->IsTranslating()) << "people are speaking, so she is asked again";
  run.app.frame()->StopTranslation();
  EXPECT_EQ(run.Text(), u"Cat dog.  Dog");
  run.prompts.Answer(kJobExists, 1);
  run.prompts.Answer(str::kNotesLackText, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Dog");
  run.prompts.Forget();
  run.prompts.Answer(kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackText)));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Takes that were read in while the machine wrote have no strokes. What somebody has typed, and a
/// block in which he has filled in a name, are no reason to ask.
TEST(StartTranslation, AsksBeforeItLosesTextOfOtherFiles) {
  Translating run;
  constexpr int kJobExists = 5001;
  run.prompts.Answer(kJobExists, 1);
  run.prompts.Answer(str::kNotesLackTypedText, Answer::kNo);
  const auto write_file = [](const std::filesystem::path& path, const char* text) {
    auto file = DocumentRegistry::Get().transcripts.Open(path);
    CDocHandle at(*file);
    ApplyFormat(at, kSpeakerFormat);
    InsertText(at, std::string(text));
    DocumentRegistry::Get().transcripts.Close(file);
  };
  write_file(GetUserSet().ResolveFolder("INCLUDE", "oath.qvx"),
             "Do you, Mr. Blank, swear to tell the truth, the whole truth, and nothing but that?");
  write_file(run.JobFile("take.qvx"),
             "A colleague has written these eleven words, and nobody else did.");
  run.Define(*GetMainDictionary(), "OET", "{<oath}");
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT OET KAT");
  run.Translate("Smith.qvx");
  {
    CParagraph& oath = *run.Transcript().GetFirstParagraph().Next();
    const auto blank = static_cast<int>(oath.GetPlainText().find(u"Blank"));
    CDocHandle at(run.Transcript(), oath, oath.text().SkipCodes(0) + blank);
    DeleteChars(at, 5);
    InsertTypedText(at, u"King", kTypedText);
  }
  const std::string text = run.Read();
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackTypedText)));

  auto take = DocumentRegistry::Get().transcripts.Open(run.JobFile("take.qvx"));
  CDocHandle start(run.Transcript());
  InsertParagraphs(start, *take, {.with_steno = false, .whole_paragraphs = true});
  DocumentRegistry::Get().transcripts.Close(take);
  const std::string joined = run.Read();
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), joined);
  run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);

  for (const auto& [words, is_paragraph] :
       {std::pair(u" one two three four five six seven eight nine ten eleven", false),
        std::pair(u" 15", false), std::pair(u"Move to strike.", true)}) {
    CDocHandle end(run.Transcript());
    end.MoveToDocumentEnd();
    if (is_paragraph) SplitParagraph(end, false);
    InsertTypedText(end, words, kTypedText);
    const std::string typed = run.Read();
    run.prompts.Answer(str::kNotesLackTypedText, Answer::kNo);
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Read(), typed);
    run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Read(), text);
  }

  DraftTranscript index(run.Transcript());
  index.AddPrintCommand(kCommentCommand, kIndexStart);
  index.AddParagraph(kFixedFormat, u"Superior Court");  // a title page comes last, above the index
  index.AddParagraph(kFixedFormat, u"Exhibits");
  index.AddPrintCommand(kCommentCommand, kIndexEnd);
  CDocHandle top(run.Transcript());
  index.InsertAt(top);
  run.Transcript().SetInfoString(DocInfoKey::kIndexEdges, u"12");
  const std::string indexed = run.Read();
  run.prompts.Forget();
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), indexed);
  EXPECT_EQ(run.Transcript().GetInfoString(DocInfoKey::kIndexEdges), u"12");
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackTypedText)));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// "Change case" leaves no trace but the letters.
TEST(StartTranslation, AsksBeforeItLosesCapitalsThatWereChanged) {
  for (const int words : {1, 11}) {
    Translating run;
    std::string steno = "TKOG";
    for (int i = 0; i < 12; ++i) steno += " KAT";
    run.WriteNotes("Smith.not", steno);
    run.Translate("Smith.qvx");
    {
      EditSession edit(run.Transcript());
      edit.cursor.SetBeforeParagraphStart();
      MoveWord(edit.cursor, true);  // to "Dog", which has one
      for (int i = 0; i <= words; ++i) ChangeCase(edit, CaseChange::kUpper);
    }
    const std::u16string text = run.Text();
    ASSERT_EQ(std::ranges::count(text, u'C'), words);
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kNotesLackTypedText, Answer::kNo);
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Text(), text) << words;
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// The form of a plea is amended, and another passage comes that begins like the one that was
/// taken.
TEST(StartTranslation, KeepsTheWordsOfStoredTextsThatHaveChangedSince) {
  Translating run;
  GetUserSet().SetNamedFolder("AUTOBLOCK", run.home / "blocks");
  const auto write_file = [](const std::filesystem::path& path, const char* question) {
    std::filesystem::remove(path);
    auto file = DocumentRegistry::Get().transcripts.Open(path);
    CDocHandle at(*file);
    ApplyFormat(at, kQuestionFormat);
    InsertText(at, std::string(question));
    SplitParagraph(at);
    ApplyFormat(at, kAnswerFormat);
    InsertText(at, std::string("Yes."));
    DocumentRegistry::Get().transcripts.Close(file);
  };
  const auto plea = GetUserSet().ResolveFolder("INCLUDE", "plea.qvx");
  write_file(plea, "Did anybody force you?");
  write_file(GetUserSet().ResolveFolder("AUTOBLOCK", "waiver.qvx"),
             "Cat dog cat dog without a jury?");
  run.Define(*GetMainDictionary(), "PHRAO*E", "{<plea}");
  run.Define(*GetMainDictionary(), "PW*LS", "{/\"1/?AUB}");
  run.WriteNotes("Smith.not", "KAT TKOG KAT TKOG PW*LS KAT PHRAO*E KAT");
  std::filesystem::last_write_time(plea, std::filesystem::file_time_type::clock::now() - 1h);
  run.Translate("Smith.qvx");
  const std::string text = run.Read();
  EXPECT_THAT(text, testing::HasSubstr("force you?"));
  EXPECT_THAT(text, testing::HasSubstr("without a jury?"));
  EXPECT_THAT(run.prompts.questions().back().text, Not(testing::HasSubstr("plea")));

  write_file(plea, "Did anybody force or pay you?");
  write_file(GetUserSet().ResolveFolder("AUTOBLOCK", "advice.qvx"),
             "Cat dog cat dog without a lawyer?");
  const auto later = std::filesystem::file_time_type::clock::now() + 1h;
  std::filesystem::last_write_time(plea, later);
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  EXPECT_THAT(run.prompts.questions().back().text, Not(testing::HasSubstr("plea")));

  ASSERT_TRUE(run.app.frame()->windows().CloseAll());
  std::filesystem::remove(run.JobFile("Smith.qvx"));
  std::filesystem::remove_all(GetUserSet().ResolveFolder("BACKUP"));
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.Read(), testing::HasSubstr("or pay you?"));
  EXPECT_THAT(run.prompts.questions().back().text, testing::HasSubstr("plea"));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

TEST(StartTranslation, AsksBeforeAColleaguesTranscriptGetsOnesOwnWords) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT");
  run.Translate("Smith.qvx");
  run.Transcript().SetInfoString(DocInfoKey::kUser, u"Ann Leaver");
  run.Define(*GetMainDictionary(), "KAT", "cod");
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kIsOthersTranscript, {Answer::kNo, Answer::kYes});
  for (const char16_t* const text : {u"Cat", u"Cod", u"Cod"}) {
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Text(), text);
  }
  EXPECT_EQ(std::ranges::count(run.prompts.Asked(), int{str::kIsOthersTranscript}), 2);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Today's job is a copy of yesterday's, without the testimony but with the notes.
TEST(StartTranslation, LeavesOutTheNotesOfTheJobThatWasCopied) {
  Translating run;
  run.Define(*GetMainDictionary(), "STHORT", "{S:THE COURT}");
  run.WriteNotes("Smith.not",
                 "STHORT KAT -FPLT STHORT KAT KAT -FPLT STHORT KAT KAT -FPLT STHORT KAT");
  run.Translate("Smith.qvx");
  CDocHandle testimony(run.Transcript());
  testimony.MoveToParagraphEnd();
  CDocHandle end(run.Transcript());
  end.MoveToDocumentEnd();
  TextBlock block;
  block.Set(testimony, end);
  EraseTextOf(block);
  ASSERT_THAT(run.Read(), testing::EndsWith("THE COURT: Cat.\n"));

  run.WriteNotes("Smith.not", "TKOG TKOG -FPLT", 12);
  run.prompts.Answer(str::kJobExists, 0);
  run.Translate("Smith.qvx");
  const std::string today = run.Read();
  EXPECT_THAT(today, testing::HasSubstr("Dog dog."));

  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kClosed);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), today);
  StartTranslation(*run.app.frame(), run.JobFile("Other.qvx"), kQuickly, run.JobFile("Smith.not"));
  EXPECT_EQ(run.Read(), today) << "under another name";
  GetUserSet().settings.translation.real_time = true;
  WhenOpen([](QDialog& dialog) { dialog.accept(); });
  StartTranslation(*run.app.frame(), run.JobFile("Smith.qvx"), kAskHow);
  EXPECT_TRUE(run.app.frame()->IsTranslating());
  run.app.frame()->StopTranslation();
  EXPECT_EQ(run.Read(), today) << "before realtime goes on";
  run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.Read(), testing::HasSubstr("Cat cat."));
  run.prompts.Forget();
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesHaveDeletedText)));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

void GoToParagraph(EditSession& edit, int number) {
  CDocHandle at(edit.document());
  while (number-- > 0) at.StepParagraph(true);
  edit.PlaceCursor(at);
}

/// Moves the marked paragraphs in front of another one. What is cut out while a machine writes has
/// no strokes when it's pasted.
void MoveBlock(EditSession& edit, int to, bool is_live) {
  if (is_live) {
    const std::unique_ptr<CEngDoc> moved = MakeTranscriptOf(edit.block);
    edit.EraseBlock();
    GoToParagraph(edit, to);
    InsertParagraphs(edit.cursor, *moved, {.with_steno = false, .whole_paragraphs = true});
    return;
  }
  ClipboardBlock moved;
  CutBlock(edit, [&moved](const ClipboardBlock& block) {
    moved = block;
    return true;
  });
  GoToParagraph(edit, to);
  PasteBlock(edit, moved);
}

/// Marks the last strokes as read in, since they were missed before the one at `gap`.
void PutIntoGap(const std::filesystem::path& file, int gap, int first_read_in) {
  auto notes = DocumentRegistry::Get().notes.Open(file);
  const auto mark = [&notes](int index, int flags) {
    TimedStroke stroke = notes->ReadStrokes(index, 1).front();
    stroke.stroke.flags = static_cast<std::uint8_t>(flags);
    notes->WriteStroke(index, stroke);
  };
  mark(gap, kJoinsAtGap);
  for (int i = first_read_in; i < notes->GetStrokeCount(); ++i) mark(i, kReadIn);
  mark(first_read_in, kReadIn | kJoinsAtGap);
  DocumentRegistry::Get().notes.Close(notes);
}

/// The cable was out for a question and its answer, which the job gets from the machine in the
/// evening. Nobody has moved them behind the others. Who moves them to their place, as the program
/// advises, loses nothing.
TEST(StartTranslation, PutsWhatWasReadInIntoItsPlace) {
  constexpr int kNowhere = -1;
  for (const auto& [place, is_live] :
       {std::pair(kNowhere, false), {1, false}, {1, true}, {0, false}, {0, true}, {2, false}}) {
    SCOPED_TRACE(testing::Message() << place << is_live);
    Translating run;
    run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
    run.Define(*GetMainDictionary(), "-FRPBLGTS", "{A}");
    run.WriteNotes("Smith.not", "STKPWHR KAT -FPLT");
    run.WriteNotes("Smith.not", "STKPWHR TKOG -FPLT -FRPBLGTS TKOG KAT TKOG TKOG KAT -FPLT", 12);
    run.Translate("Smith.qvx");
    run.WriteNotes("Smith.not", "STKPWHR KAT TKOG -FPLT -FRPBLGTS KAT KAT -FPLT", 11);
    PutIntoGap(run.JobFile("Smith.not"), 3, 13);
    run.prompts.Answer(str::kJobExists, 0);
    run.Translate("Smith.qvx");
    ASSERT_THAT(run.Read(), testing::EndsWith("cat.\nQ.: Cat dog.\nA.: Cat cat.\n"))
        << "it stands behind the others";
    if (place != kNowhere) {
      EditSession edit(run.Transcript());
      GoToParagraph(edit, 3);
      CDocHandle end(edit.document());
      end.MoveToDocumentEnd();
      edit.block.Set(edit.cursor, end);
      MoveBlock(edit, place, is_live);
    }
    std::string text = "Q.: Cat.\nQ.: Cat dog.\nA.: Cat cat.\nQ.: Dog.\nA.: Dog cat dog dog cat.\n";
    if (place != kNowhere) text = std::regex_replace(run.Read(), std::regex("Q.: \n$"), "");
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Forget();
    for (int i = 0; i < 2; ++i) {
      run.Translate("Smith.qvx");
      EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackTypedText)));
      EXPECT_EQ(run.Read(), text);
    }
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// The cable was out in the midst of an answer.
TEST(StartTranslation, LosesNothingOfWhatWasMovedIntoTheMidstOfAnAnswer) {
  for (const bool is_moved : {false, true}) {
    SCOPED_TRACE(is_moved);
    Translating run;
    run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
    run.Define(*GetMainDictionary(), "PHOUS", "mouse");
    run.WriteNotes("Smith.not", "STKPWHR KAT KAT");
    run.WriteNotes("Smith.not", "TKOG TKOG KAT -FPLT", 12);
    run.Translate("Smith.qvx");
    run.WriteNotes("Smith.not", "PHOUS TKOG PHOUS TKOG", 11);
    PutIntoGap(run.JobFile("Smith.not"), 3, 7);
    run.prompts.Answer(str::kJobExists, 0);
    run.Translate("Smith.qvx");
    ASSERT_EQ(run.Read(), "Q.: Cat cat dog dog cat.\n: Mouse dog mouse dog\n");
    if (is_moved) {
      EditSession edit(run.Transcript());
      CDocHandle start(edit.document(), edit.document().GetLastParagraph()), end(start);
      start.SkipToTextChar();
      end.MoveToParagraphEnd();
      edit.block.Set(start, end);
      ClipboardBlock moved;
      CutBlock(edit, [&moved](const ClipboardBlock& block) {
        moved = block;
        return true;
      });
      CDocHandle at(edit.document());
      while (!at.GetParagraph().GetPlainText(at.index()).starts_with(u"dog")) at.MoveChars(1);
      edit.PlaceCursor(at);
      PasteBlock(edit, moved);
      TypeChar(edit, ' ');
      while (edit.cursor.GetChar() != u'M') edit.cursor.MoveChars(-1);
      ReplaceWithTypedText(edit.cursor, 1, u"m", kTypedText);
    }
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Forget();
    for (int i = 0; i < 2; ++i) {
      run.Translate("Smith.qvx");
      EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackTypedText)));
      EXPECT_EQ(run.Read(), "Q.: Cat cat mouse dog mouse dog dog dog cat.\n");
    }
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// The afternoon was cut out, to be a job of its own.
TEST(StartTranslation, LeavesOutASittingThatWasMovedToAnotherJob) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT -FPLT");
  run.Translate("Smith.qvx");
  const std::string morning = run.Read();
  run.WriteNotes("Smith.not", "TKOG TKOG -FPLT", 14);
  run.prompts.Answer(str::kJobExists, 0);
  run.Translate("Smith.qvx");
  ASSERT_THAT(run.Read(), testing::HasSubstr("Dog dog."));
  CDocHandle afternoon(run.Transcript());
  afternoon.SetCharIndex(static_cast<int>(afternoon.GetParagraphText().find(u"Dog")));
  CDocHandle end(run.Transcript());
  end.MoveToDocumentEnd();
  TextBlock block;
  block.Set(afternoon, end);
  EraseTextOf(block);
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kClosed);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), morning);
  run.prompts.Forget();
  run.prompts.Answer(str::kJobExists, 1);
  run.WriteNotes("Smith.not", "KAT KAT -FPLT", 16);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.Read(), testing::HasSubstr("Cat cat.")) << "these never had their text";
}

/// An answer was struck, or a passage put under seal in a transcript of its own. A slip that
/// somebody has deleted comes again with new notes, as a word that he may have meant to keep. So do
/// words that he has typed anew. Strokes that were taken back at the beginning never had a text.
TEST(StartTranslation, AsksBeforeADeletedPassageComesAgain) {
  Translating run;
  run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
  run.WriteNotes("Smith.not",
                 "KAT TKOG * * STKPWHR KAT KAT KAT KAT KAT KAT KAT KAT KAT STKPWHR TKOG TKOG TKOG "
                 "TKOG STKPWHR KAT KAT -FPLT");
  run.Translate("Smith.qvx");
  const auto erase = [&run](int first, int last) {
    TextBlock block;
    CDocHandle start(run.Transcript());
    for (int i = 0; i < first; ++i) start.StepParagraph(true);
    CDocHandle end(start);
    for (int i = first; i < last; ++i) end.StepParagraph(true);
    block.Set(start, end);
    EraseTextOf(block);
  };
  erase(1, 2);
  const std::string open = run.Read();
  ASSERT_THAT(open, Not(testing::HasSubstr("dog")));
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesHaveDeletedText, {Answer::kNo, Answer::kYes});
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), open);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.Read(), testing::HasSubstr("dog dog"));

  run.prompts.Forget();
  TextBlock typed_anew;
  CDocHandle start(run.Transcript());
  start.SetCharIndex(static_cast<int>(start.GetParagraphText().find(u" cat") + 1));
  CDocHandle end(start);
  end.MoveChars(static_cast<int>(std::u16string_view(u"cat cat cat cat cat ").size()));
  typed_anew.Set(start, end);
  CDocHandle at = EraseTextOf(typed_anew);
  InsertTypedText(at, u"cow ", kTypedText);
  run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesHaveDeletedText)));
  EXPECT_THAT(run.Read(), testing::HasSubstr("Cat cat cat cat cat cat cat cat cat"));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// An answer was struck, and a better entry has come since. Nobody has typed its words.
TEST(StartTranslation, TakesNoWordOfANewEntryForATypedOne) {
  Translating run;
  run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
  run.WriteNotes("Smith.not",
                 "STKPWHR KAT KAT KAT KAT KAT KAT KAT KAT STKPWHR TKOG TKOG TKOG TKOG -FPLT "
                 "STKPWHR KAT KAT -FPLT");
  run.Translate("Smith.qvx");
  CDocHandle start(run.Transcript());
  start.StepParagraph(true);
  TextBlock block;
  block.Set(start, {run.Transcript(), run.Transcript().GetLastParagraph(), -1});
  EraseTextOf(block);
  run.Define(*GetMainDictionary(), "KAT", "lantern");
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kNo);
  for (int i = 0; i < 3; ++i) run.Translate("Smith.qvx");
  EXPECT_THAT(run.Read(), testing::EndsWith("Lantern lantern.\n"));
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackTypedText)));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// What was said late in the day was copied to its beginning.
TEST(StartTranslation, LeavesACopiedPassageWhereItWasSaid) {
  Translating run;
  run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
  run.WriteNotes("Smith.not",
                 "STKPWHR KAT KAT -FPLT STKPWHR KAT KAT KAT -FPLT STKPWHR TKOG TKOG -FPLT "
                 "STKPWHR KAT -FPLT");
  run.Translate("Smith.qvx");
  const std::string said = run.Read();
  {
    EditSession edit(run.Transcript());
    CDocHandle passage(run.Transcript());
    passage.StepParagraph(true);
    passage.StepParagraph(true);
    passage.SetBeforeParagraphStart();
    edit.block.Set(passage, {run.Transcript(), run.Transcript().GetLastParagraph(), -1});
    ClipboardBlock copied;
    CopyBlock(edit, [&copied](const ClipboardBlock& block) {
      copied = block;
      return true;
    });
    edit.PlaceCursor(CDocHandle(run.Transcript()));
    PasteBlock(edit, copied);
  }
  ASSERT_THAT(run.Read(), testing::StartsWith("Q.: Dog dog."));
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.prompts.Asked(), Contains(str::kNotesLackTypedText));
  EXPECT_EQ(run.Read(), said);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A question and its answer were struck with the first word behind them, which was typed again.
TEST(StartTranslation, AsksBeforeAPassageComesAgainThoughAWordWasTypedThere) {
  Translating run;
  run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
  run.Define(*GetMainDictionary(), "-FRPBLGTS", "{A}");
  run.WriteNotes("Smith.not",
                 "STKPWHR KAT KAT KAT KAT KAT KAT KAT KAT -FPLT STKPWHR TKOG TKOG TKOG TKOG "
                 "-FRPBLGTS TKOG TKOG TKOG TKOG -FPLT STKPWHR KAT KAT KAT -FPLT");
  run.Translate("Smith.qvx");
  CDocHandle start(run.Transcript());
  start.StepParagraph(true);
  CDocHandle end(run.Transcript(), run.Transcript().GetLastParagraph());
  end.MoveChars(4);
  TextBlock block;
  block.Set(start, end);
  CDocHandle at = EraseTextOf(block);
  InsertTypedText(at, u"Cat ", kTypedText);
  const std::string text = run.Read();
  ASSERT_THAT(text, Not(testing::HasSubstr("og")));
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
  run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kNo);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.prompts.Asked(), Contains(str::kNotesHaveDeletedText));
  EXPECT_THAT(run.Read(), Not(testing::HasSubstr("og")));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// One strike reaches from within a question over the answer into an objection, whose rest stays.
/// Of a short hearing that is the most.
TEST(StartTranslation, AsksBeforeAPassageOfSeveralSpeakersComesAgain) {
  for (const bool is_short : {false, true}) {
    SCOPED_TRACE(is_short);
    Translating run;
    run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
    run.Define(*GetMainDictionary(), "-FRPBLGTS", "{A}");
    run.Define(*GetMainDictionary(), "SKWRAO", "{S:MR. LANG}");
    const std::string rest = " STKPWHR KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT";
    run.WriteNotes("Smith.not",
                   "STKPWHR KAT TKOG TKOG TKOG -FRPBLGTS TKOG TKOG -FPLT SKWRAO TKOG -FPLT KAT" +
                       (is_short ? "" : rest));
    run.Translate("Smith.qvx");
    CDocHandle start(run.Transcript());
    start.SetCharIndex(static_cast<int>(start.GetParagraphText().find(u" dog")));
    CDocHandle end(run.Transcript());
    end.StepParagraph(true);
    end.StepParagraph(true);
    end.SetCharIndex(static_cast<int>(end.GetParagraphText().find(u"Cat")));
    TextBlock block;
    block.Set(start, end);
    EraseTextOf(block);
    const std::string text = run.Read();
    ASSERT_THAT(text, Not(testing::HasSubstr("og")));
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kNo);
    run.Translate("Smith.qvx");
    EXPECT_THAT(run.prompts.Asked(), Contains(str::kNotesHaveDeletedText));
    EXPECT_EQ(run.Read(), text);
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// Whole answers are struck, and objections put in front of what they have interrupted or into the
/// midst of it. While a machine writes, what is cut and pasted loses its strokes.
TEST(StartTranslation, KeepsWhatWasDoneToWholeParagraphs) {
  Translating run;
  CDixDoc& dictionary = *GetMainDictionary();
  run.Define(dictionary, "STKPWHR", "{Q}");
  run.Define(dictionary, "-FRPBLGTS", "{A}");
  run.Define(dictionary, "STHORT", "{S:THE COURT}");
  run.Define(dictionary, "SKWRAO", "{S:MR. LANG}");
  run.Define(dictionary, "PHOUS", "mouse");
  run.Define(dictionary, "*", "{DELETE}");
  const auto read = [&run] {  // a split may leave a blank
    return std::regex_replace(run.Read(), std::regex(" +\n"), "\n");
  };
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kNo);
  run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
  std::vector<std::pair<unsigned, bool>> evenings;
  for (const unsigned seed : KnownAndRandomSeeds({71015, 71023, 71113, 77000098, 77000118}, 4)) {
    evenings.insert(evenings.end(), {{seed, false}, {seed, true}});
  }
  for (const auto& [seed, has_parts] : evenings) {
    SCOPED_TRACE(testing::Message() << seed << has_parts);
    std::mt19937 random(seed);
    const auto pick = [&random](auto... strokes) {
      return std::initializer_list<const char*>{strokes...}.begin()[random() % sizeof...(strokes)];
    };
    std::string steno;
    for (int i = 0; i < 8; ++i) {
      steno += pick("STKPWHR ", "-FRPBLGTS ", "STHORT ", "SKWRAO ");
      for (auto words = 1 + random() % 3; words > 0; --words) {
        steno += pick("KAT ", "TKOG ", "PHOUS ", "KAT * TKOG ");
      }
      steno += pick("-FPLT ", "-FPLT ", "");
    }
    const std::string job = "Job" + std::to_string(seed) + (has_parts ? "P" : "");
    run.WriteNotes((job + ".not").c_str(), steno);
    run.Translate((job + ".qvx").c_str());
    const std::string before = run.Read();
    std::string edits;
    const bool is_live = has_parts && random() % 3 == 0;
    {
      EditSession edit(run.Transcript());
      for (auto count = is_live ? 1 : 1 + random() % 2; count > 0; --count) {
        int number = static_cast<int>(random() % 6);
        GoToParagraph(edit, number);
        if (number > 0 && random() % 4 == 0) {
          JoinParagraph(edit);
          edits += "join " + std::to_string(number) + "\n";
          continue;
        }
        int to = -1;
        CDocHandle next(edit.cursor);
        next.SkipToTextChar();
        MoveWord(next, true);
        const bool is_parted = has_parts && random() % 3 == 0 && !next.IsAtParagraphEnd() &&
                               next.paragraph() == edit.cursor.paragraph();
        if (is_parted) {
          edit.PlaceCursor(next);
          ChangeParagraphStyle(edit, kAnswerFormat);
          edits += "split " + std::to_string(number) + "\n";
          if (random() % 2 == 0) {
            to = number + 1;  // for what has interrupted it
            number = (to + 1 + static_cast<int>(random() % 3)) % 7;
          } else {
            ++number;
          }
          GoToParagraph(edit, number);
        }
        next = edit.cursor;
        next.StepParagraph(true);
        edit.block.Set(edit.cursor, next);
        if (!has_parts && random() % 2 == 0) {
          edit.EraseBlock();
          edits += "strike " + std::to_string(number) + "\n";
          continue;
        }
        if (to == -1) to = static_cast<int>(random() % 6);
        MoveBlock(edit, to, is_live);
        edits += "move " + std::to_string(number) + " to " + std::to_string(to) + "\n";
      }
    }
    const std::string text = read();
    for (int i = 0; i < 2; ++i) {
      run.Translate((job + ".qvx").c_str());
      EXPECT_EQ(read(), text) << steno << '\n' << before << edits;
    }
    EXPECT_TRUE(GetMainFrame()->windows().CloseFile(run.JobFile((job + ".qvx").c_str())));
    std::filesystem::remove(run.JobFile((job + ".not").c_str()));  // the next has its times
  }
  run.prompts.Forget();
  run.WriteNotes("Word.not", "STKPWHR KAT TKOG -FPLT -FRPBLGTS KAT TKOG -FPLT");
  run.Translate("Word.qvx");
  {
    EditSession edit(run.Transcript());
    edit.PlaceCursor(CDocHandle(run.Transcript()));
    DeleteWord(edit);
  }
  run.Translate("Word.qvx");
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesHaveDeletedText))) << "a single word";
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// An answer is cut in two while a machine writes, and both halves go elsewhere, or one is struck.
/// The other may come back to where it stood.
TEST(StartTranslation, KeepsHalvesThatWereMovedApartWhileTheMachineWrote) {
  for (const auto& [is_struck, place] : {std::pair(false, 0), {true, 0}, {true, 2}}) {
    SCOPED_TRACE(testing::Message() << is_struck << place);
    Translating run;
    run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
    run.Define(*GetMainDictionary(), "-FRPBLGTS", "{A}");
    run.WriteNotes("Smith.not",
                   "STKPWHR KAT -FPLT -FRPBLGTS KAT KAT TKOG KAT TKOG TKOG KAT TKOG -FPLT "
                   "STKPWHR TKOG -FPLT -FRPBLGTS KAT KAT -FPLT");
    run.Translate("Smith.qvx");
    {
      EditSession edit(run.Transcript());
      const auto take = [&](int paragraph) {
        GoToParagraph(edit, paragraph);
        CDocHandle behind(edit.cursor);
        behind.StepParagraph(true);
        edit.block.Set(edit.cursor, behind);
        std::unique_ptr<CEngDoc> taken = MakeTranscriptOf(edit.block);
        edit.EraseBlock();
        return taken;
      };
      const auto put = [&](CEngDoc& taken, int paragraph) {
        GoToParagraph(edit, paragraph);
        InsertParagraphs(edit.cursor, taken, {.with_steno = false, .whole_paragraphs = true});
      };
      GoToParagraph(edit, 1);
      edit.cursor.SkipToTextChar();
      for (int i = 0; i < 4; ++i) MoveWord(edit.cursor, true);
      edit.PlaceCursor(edit.cursor);
      ChangeParagraphStyle(edit, kAnswerFormat);
      put(*take(2), place);
      const std::unique_ptr<CEngDoc> first_half = take(place == 0 ? 2 : 1);
      if (!is_struck) put(*first_half, 3);
    }
    const auto read = [&run] { return std::regex_replace(run.Read(), std::regex(" +\n"), "\n"); };
    const std::string text = read();
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kNo);
    run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
    run.Translate("Smith.qvx");
    EXPECT_EQ(read(), text);
    EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesLackTypedText)));
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// An attorney's words begin below her label. What was said before her is struck, or comes again.
TEST(StartTranslation, KeepsALabelOnALineOfItsOwnBelowWhatWasStruck) {
  for (const bool is_struck_first : {false, true}) {
    SCOPED_TRACE(is_struck_first);
    Translating run;
    run.Define(*GetMainDictionary(), "STHORT", "{S:THE COURT}");
    run.Define(*GetMainDictionary(), "SKWRAO", "{S:MR. LANG}");
    run.Define(*GetMainDictionary(), "SKWRAOE", "{S:MS. ROE}");
    run.WriteNotes("Smith.not", "SKWRAO KAT KAT -FPLT STHORT TKOG -FPLT SKWRAOE KAT TKOG -FPLT");
    run.Translate("Smith.qvx");
    const auto strike = [&run] {
      CDocHandle answer(run.Transcript());
      answer.StepParagraph(true);
      CDocHandle behind(answer);
      behind.StepParagraph(true);
      TextBlock block;
      block.Set(answer, behind);
      EraseTextOf(block);
    };
    if (is_struck_first) strike();
    {
      EditSession edit(run.Transcript());
      edit.PlaceCursor({run.Transcript(), run.Transcript().GetLastParagraph()});
      edit.cursor.MoveToParagraphStart();
      ChangeParagraphStyle(edit, kContinuationStyle);
    }
    if (!is_struck_first) strike();
    const std::string text = run.Read();
    ASSERT_EQ(text, "MR. LANG: Cat cat.\nMS. ROE: \n: Cat dog.\n");
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kNotesHaveDeletedText, {Answer::kNo, Answer::kYes});
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Read(), text);
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Read(), "MR. LANG: Cat cat.\nTHE COURT: Dog.\nMS. ROE: \n: Cat dog.\n");
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// The words without labels, capitals and the marks at the end of sentences.
std::vector<std::string> ListWords(const CEngDoc& transcript) {
  std::vector<std::string> words;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    std::u16string letters = at->GetPlainText();
    std::ranges::replace_if(
        letters, [](char16_t c) { return IsSpaceOrLockspace(c) || c == u'.' || c == u'?'; }, u' ');
    std::istringstream text(ToLowerCase(WideToUtf8(letters)));
    words.insert(words.end(), std::istream_iterator<std::string>(text), {});
  }
  return words;
}

/// How many words the other text lacks at their place.
int CountLost(const std::vector<std::string>& words, const std::vector<std::string>& others) {
  std::vector<int> lost(others.size() + 1, 0);
  for (const std::string& word : words) {
    int diagonal = lost.front()++;
    for (std::size_t i = 0; i < others.size(); ++i) {
      const int here = word == others[i] ? diagonal : std::min(lost[i], lost[i + 1] + 1);
      diagonal = std::exchange(lost[i + 1], here);
    }
  }
  return lost.back();
}

/// Somebody has typed, flipped, copied, moved, struck and read in. He is asked before any of it is
/// lost, with the right number, and else not.
TEST(StartTranslation, LosesNoHandWorkWithoutAQuestion) {
  Translating run;
  CDixDoc& dictionary = *GetMainDictionary();
  for (const auto& [steno, text] :
       std::initializer_list<std::pair<const char*, const char*>>{{"STKPWHR", "{Q}"},
                                                                  {"-FRPBLGTS", "{A}"},
                                                                  {"STHORT", "{S:THE COURT}"},
                                                                  {"SKWRAO", "{S:MR. LANG}"},
                                                                  {"PHOUS", "mouse"},
                                                                  {"TWO", "two/too"},
                                                                  {"TPOUR", "{#}4"},
                                                                  {"TPAOEUF", "{#}5"},
                                                                  {"KPHA", "{,}"},
                                                                  {"TKOG/KAT", "dogged cat"},
                                                                  {"*", "{DELETE}"}}) {
    run.Define(dictionary, steno, text);
  }
  run.prompts.Answer(str::kJobExists, 1);
  for (const unsigned seed : KnownAndRandomSeeds({77000145}, 12)) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const auto pick = [&random](auto... strokes) {
      return std::initializer_list<const char*>{strokes...}.begin()[random() % sizeof...(strokes)];
    };
    std::string steno;
    for (int i = 0; i < 10; ++i) {
      steno += pick("STKPWHR ", "-FRPBLGTS ", "STHORT ", "SKWRAO ");
      for (auto words = 1 + random() % 6; words > 0; --words) {
        steno += pick("KAT ", "TKOG ", "PHOUS ", "KAT * TKOG ", "TWO ", "TPOUR TPAOEUF ", "KPHA ");
      }
      steno += pick("-FPLT ", "-FPLT ", "");
    }
    const std::string job = "Job" + std::to_string(seed);
    run.WriteNotes((job + ".not").c_str(), steno);
    run.Translate((job + ".qvx").c_str());
    const std::string before = run.Read();
    std::string edits;
    {
      EditSession edit(run.Transcript());
      const auto go_to_any = [&] {
        CDocHandle at(edit.document());
        for (auto count = random() % 10; count > 0; --count) at.StepParagraph(true);
        at.SkipToTextChar();
        edit.PlaceCursor(at);
      };
      const auto go_to_word = [&] {
        go_to_any();
        for (auto count = random() % 5; count > 0; --count) MoveWord(edit.cursor, true);
        edit.PlaceCursor(edit.cursor);
      };
      for (auto count = random() % 4; count > 0; --count) {
        const auto kind = random() % 7;
        edits += std::to_string(kind) + ' ';
        if (kind == 0) {
          go_to_word();
          for (const char letter : std::string_view(pick("not ", "cat ", "my dog "))) {
            TypeChar(edit, letter);
          }
        } else if (kind == 1) {
          go_to_word();
          DeleteWord(edit);
        } else if (kind == 2) {
          go_to_word();
          FlipWords(edit);
        } else {
          go_to_any();
          CDocHandle start(edit.cursor), next(edit.cursor);
          start.SetBeforeParagraphStart();
          next.StepParagraph(true);
          edit.block.Set(start, next);
          if (kind == 3) {
            edit.EraseBlock();
          } else {
            ClipboardBlock taken;
            const auto keep = [&taken](const ClipboardBlock& block) {
              taken = block;
              return true;
            };
            kind == 4 ? void(CutBlock(edit, keep)) : CopyBlock(edit, keep);
            go_to_any();
            edit.cursor.SetBeforeParagraphStart();
            edit.PlaceCursor(edit.cursor);
            if (kind == 6) taken = {.text = u"My brother\nwas well.\n"};
            PasteBlock(edit, taken);
          }
        }
        edits += run.Read();
      }
    }
    const std::string text = run.Read();
    const std::vector<std::string> words = ListWords(run.Transcript());
    run.prompts.Forget();
    const int struck = pick("no", "yes")[0] == 'n' ? Answer::kNo : Answer::kYes;
    run.prompts.Answer(str::kNotesHaveDeletedText, struck);
    run.prompts.Answer(str::kNotesLackTypedText, {Answer::kNo, Answer::kYes});
    run.Translate((job + ".qvx").c_str());
    int asked = 0;
    for (const auto& each : run.prompts.questions()) {
      if (each.id == str::kNotesLackTypedText) asked = std::stoi(each.extra);
    }
    if (asked > 0) {
      EXPECT_EQ(run.Read(), text);
      run.Translate((job + ".qvx").c_str());
    }
    EXPECT_EQ(asked, CountLost(words, ListWords(run.Transcript()))) << steno << '\n'
                                                                    << before << edits << "again:\n"
                                                                    << run.Read();
    EXPECT_TRUE(GetMainFrame()->windows().CloseFile(run.JobFile((job + ".qvx").c_str())));
    std::filesystem::remove(run.JobFile((job + ".not").c_str()));  // the next has its times
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// The next attorney was named when everybody went to lunch.
TEST(StartTranslation, KeepsASittingInWhichOnlyASpeakerWasNamed) {
  Translating run;
  run.Define(*GetMainDictionary(), "SKWRAO", "{S:MS. ROE}");
  run.Define(*GetMainDictionary(), "SKWRAEU", "{S:MR. LEE}");
  run.Define(*GetMainDictionary(), "STKPWHR", "{Q}");
  std::uint8_t hour = 9;
  run.prompts.Answer(str::kJobExists, 0);
  for (const char* const steno : {"SKWRAO STKPWHR KAT", "SKWRAEU", "STKPWHR TKOG"}) {
    run.WriteNotes("Smith.not", steno, hour++);
    run.Translate("Smith.qvx");
  }
  const std::string text = run.Read();
  EXPECT_THAT(text, testing::HasSubstr("MR. LEE"));
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesHaveDeletedText)));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Strokes that have named somebody without a word write nothing that could have been struck. The
/// last one names whoever speaks.
TEST(StartTranslation, KeepsWhoeverIsNamedBehindSilentSpeakers) {
  Translating run;
  run.Define(*GetMainDictionary(), "SKWRAO", "{S:MS. ROE}");
  run.Define(*GetMainDictionary(), "SKWRAEU", "{S:MR. LEE}");
  run.WriteNotes("Smith.not", "SKWRAO KAT -FPLT SKWRAO -FPLT SKWRAO -FPLT SKWRAEU TKOG");
  run.Translate("Smith.qvx");
  const std::string text = run.Read();
  EXPECT_THAT(text, testing::HasSubstr("MR. LEE: Dog"));
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kNo);
  run.Translate("Smith.qvx");
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kNotesHaveDeletedText)));
  EXPECT_EQ(run.Read(), text);
  run.Define(*GetMainDictionary(), "SKWRAEU", "{S:MRS. ELM}");
  run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Attorneys get other names, for all of the day or from some paragraph on, the job has words of
/// its own, and its dictionary may name other attorneys the next day. The same notes say the same
/// in whatever transcript, also behind another job's, and when the first one is lost.
TEST(StartTranslation, GivesTheSameTextUnderEveryName) {
  Translating run;
  run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
  std::string all_jobs;
  std::uint8_t hour = 9;
  for (const unsigned seed : RandomSeeds(3, 22)) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const std::string job = "Job" + std::to_string(seed);
    const auto file = [&](const char* ending) { return run.JobFile((job + ending).c_str()); };
    const auto define = [&](const std::string& first, const std::string& second) {
      auto own = DocumentRegistry::Get().dictionaries.Open(file(".dix"));
      run.Define(*own, "SKWRAO", "{S:" + first + "}");
      run.Define(*own, "SKWRAEU", "{S:" + second + "}");
      run.Define(*own, "PHOUS", "mouse");
      run.Define(*own, "SPH*EUT", "\\Smith\\Smyth");
      DocumentRegistry::Get().dictionaries.Close(own);
    };
    define("ATTORNEY 1", "ATTORNEY 2");
    std::string steno = "SKWRAO PHOUS KAT";
    for (int i = 0; i < 50; ++i) {
      const char* const strokes[] = {"KAT",    "TKOG",    "PHOUS",  "-FPLT",
                                     "SKWRAO", "SKWRAEU", "SPH*EUT"};
      steno += std::string(" ") + strokes[random() % std::size(strokes)];
    }
    run.WriteNotes((job + ".not").c_str(), steno + " TKOG -FPLT", hour++);
    run.Translate((job + ".qvx").c_str());
    std::u16string names[] = {u"ATTORNEY 1", u"ATTORNEY 2"};
    for (const char16_t* const name : {u"MR. FOX", u"MS. \u0141O\u015A", u"MR. OAK"}) {
      CDocHandle from(run.Transcript());
      for (auto i = random() % 3 * (random() % 5); i > 0; --i) from.StepParagraph(true);
      std::u16string& renamed = names[random() % 2];
      const SpeakerRenaming renaming(renamed, name);
      from.IsFirstParagraph() ? renaming.RenameAll(run.Transcript()) : renaming.RenameFrom(from);
      renamed = name;
    }
    {
      EditSession edit(run.Transcript());
      edit.cursor = CDocHandle(run.Transcript());
      while (Scan(edit.cursor, kScanAllConflicts) != -1) {
        PickConflictAlternative(edit, u"!@"[random() % 2], GetMainDictionary());
      }
    }
    const std::string text = run.Read();
    EXPECT_THAT(text, testing::HasSubstr("ouse"));
    EXPECT_THAT(text, Not(testing::HasSubstr("\\"))) << "there is a conflict that nobody decided";
    run.prompts.Answer(str::kJobExists, 1);
    run.Translate((job + ".qvx").c_str());
    EXPECT_EQ(run.Read(), text);
    EXPECT_TRUE(GetMainFrame()->windows().CloseFile(file(".qvx")));

    const auto translate = [&](const std::filesystem::path& transcript) {
      StartTranslation(*run.app.frame(), transcript, kQuickly, file(".not"));
    };
    if (random() % 2 == 0) define("MR. OAK", "MRS. ELM");
    translate(file("-2.qvx"));
    EXPECT_EQ(run.Read(), text);
    run.prompts.Answer(str::kJobExists, 0);
    translate(run.JobFile("All.qvx"));
    all_jobs += text;
    EXPECT_EQ(run.Read(), all_jobs);
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kNotesLackText, Answer::kYes);
    translate(run.JobFile("Last.qvx"));
    EXPECT_EQ(run.Read(), text) << "in place of another job";
    std::filesystem::remove(file(".qvx"));
    translate(file("-3.qvx"));
    EXPECT_EQ(run.Read(), text) << "from a backup copy";
    translate(file(".qvx"));
    EXPECT_EQ(run.Read(), text) << "from a backup copy of its own";
  }
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("All.qvx");
  EXPECT_EQ(run.Read(), all_jobs);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// The next witness has the strokes of the first one. Or the first name was wrong all day: only the
/// reporter knows. What somebody has corrected by hand is right in any case.
TEST(StartTranslation, AsksWhoseSpeakersCount) {
  Translating run;
  CDixDoc& dictionary = *GetMainDictionary();
  run.Define(dictionary, "STHEUPBS", "{S:DR. OAK}");
  run.Define(dictionary, "STHORT", "{S:THE COURT}");
  run.Define(dictionary, "STKPWHR", "{Q}");
  run.Define(dictionary, "-FRPBLGTS", "{A}");
  run.WriteNotes("Smith.not",
                 "STHEUPBS KAT -FPLT STHORT TKOG -FPLT STKPWHR KAT STKPWHR TKOG -FPLT "
                 "STHORT KAT -FPLT");
  run.Translate("Smith.qvx");
  CDocHandle at(run.Transcript());
  for (int i = 0; i < 3; ++i) at.StepParagraph(true);
  ApplyFormat(at, kAnswerFormat);
  at.StepParagraph(true);
  SetSpeakerLabel(at, u"THE CLERK");
  const std::string text = run.Read();
  EXPECT_THAT(text, testing::HasSubstr("A.: Dog.\nTHE CLERK: Cat."));

  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Forget();
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kDictionariesNameOthers)));
  run.Define(dictionary, "STHEUPBS", "{S:MRS. ELM}");
  run.Define(dictionary, "STHORT", "{S:THE JUDGE}");
  run.prompts.Forget();
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  std::vector<std::string> names;
  for (const auto& question : run.prompts.questions()) {
    if (question.id == str::kDictionariesNameOthers) names.push_back(question.extra);
  }
  EXPECT_THAT(
      names,
      ElementsAre(
          "Where this transcript has DR. OAK, the dictionaries now have MRS. ELM for STHEUPBS",
          "Where this transcript has THE COURT, the dictionaries now have THE JUDGE for STHORT"));
  run.prompts.Answer(str::kDictionariesNameOthers, Answer::kNo);
  run.Translate("Smith.qvx");
  std::string renamed = text;
  ReplaceAll(renamed, "DR. OAK", "MRS. ELM");
  ReplaceAll(renamed, "THE COURT", "THE JUDGE");
  EXPECT_EQ(run.Read(), renamed);
  run.prompts.Forget();
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), renamed);
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kDictionariesNameOthers)));

  // A phrase for another judge takes the next word, too.
  run.Define(dictionary, "STHORT/KAT", "{S:JUDGE HILL}Cat");
  run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), renamed);
  EXPECT_THAT(run.prompts.Asked(), Contains(str::kDictionariesNameOthers));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// An entry may name several people, and begin a job with a period. The last one has had another
/// meaning in the morning.
TEST(StartTranslation, AsksAboutEverybodyWhomAnEntryNames) {
  struct Case {
    std::vector<const char*> entries;  ///< the last one has written nothing yet
    const char* before;
    const char* now;
  };
  const Case cases[] = {
      {{"{.}{S:MR. FOX}{Q}", "{.}{S:MR. OAK}{Q}"}, "MR. FOX", "MR. OAK"},
      {{"{.}{S:MS. LEE}Objection.{S:THE COURT}", "{.}{S:MS. LEE}Objection.{S:THE JUDGE}"},
       "THE COURT",
       "THE JUDGE"},
      {{"{S:MS. LEE}No.{S:THE COURT}", "{S:MS. ROE}No.{S:THE COURT}",
        "{S:MS. ROE}No.{S:THE JUDGE}"},
       "THE COURT",
       "THE JUDGE"},
  };
  Translating run;
  std::uint8_t hour = 9;
  for (const Case& each : cases) {
    SCOPED_TRACE(each.entries.front());
    const std::string job = "Job" + std::to_string(hour);
    run.prompts.Answer(str::kJobExists, 0);
    for (const char* const entry : each.entries) {
      run.Define(*GetMainDictionary(), "STHORT", entry);
      if (entry == each.entries.back()) break;
      run.WriteNotes((job + ".not").c_str(), "STHORT KAT -FPLT", hour++);
      run.Translate((job + ".qvx").c_str());
    }
    std::string text = run.Read();
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
    run.prompts.Forget();
    run.Translate((job + ".qvx").c_str());
    EXPECT_EQ(run.Read(), text);
    EXPECT_THAT(
        run.prompts.questions(),
        Contains(testing::Field(&ScriptedPrompts::Question::extra,
                                testing::HasSubstr(std::string(each.before) +
                                                   ", the dictionaries now have " + each.now))));
    run.prompts.Answer(str::kDictionariesNameOthers, Answer::kNo);
    run.Translate((job + ".qvx").c_str());
    ReplaceAll(text, each.before, each.now);
    if (each.entries.size() > 2) ReplaceAll(text, "MS. LEE", "MS. ROE");
    EXPECT_EQ(run.Read(), text);
  }
  // The entry now lacks the paragraph in which somebody has named another one by hand.
  CDocHandle last(run.Transcript());
  last.MoveToDocumentEnd();
  SetSpeakerLabel(last, u"THE CLERK");
  const std::string text = run.Read();
  run.Define(*GetMainDictionary(), "STHORT", "{S:MS. ROE}No.");
  run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
  run.Translate(("Job" + std::to_string(hour - 2) + ".qvx").c_str());
  EXPECT_EQ(run.Read(), text);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A question whose stroke was missed is cut off by hand, and a stray one is joined to the answer.
TEST(StartTranslation, KeepsParagraphsThatWereCutOrJoinedByHand) {
  Translating run;
  CDixDoc& dictionary = *GetMainDictionary();
  run.Define(dictionary, "STKPWHR", "{Q}");
  run.Define(dictionary, "-FRPBLGTS", "{A}");
  run.Define(dictionary, "STPH", "{?}");
  run.Define(dictionary, "PHOUS", "mouse");
  run.Define(dictionary, "STHORT", "{S:THE COURT}");
  const auto cut = [](int format, std::optional<std::u16string> speaker = {}) {
    return [=](EditSession& edit) { ChangeParagraphStyle(edit, format, speaker); };
  };
  struct Case {
    const char* steno;
    std::function<void(EditSession&)> mend;  ///< with the cursor before "mouse"
    const char* text;
  };
  const Case cases[] = {
      {"STKPWHR KAT STPH -FRPBLGTS TKOG -FPLT PHOUS KAT STPH -FRPBLGTS TKOG -FPLT",
       cut(kQuestionFormat), "Q.: Cat?\nA.: Dog.\nQ.: Mouse cat?\nA.: Dog.\n"},
      {"STKPWHR KAT STPH -FRPBLGTS TKOG PHOUS KAT -FPLT STKPWHR TKOG STPH",
       cut(kSpeakerFormat, u"MR. LEE"), "Q.: Cat?\nA.: Dog.\nMR. LEE: Mouse cat.\nQ.: Dog?\n"},
      {"STKPWHR KAT STPH -FRPBLGTS PHOUS KAT -FPLT -FRPBLGTS TKOG -FPLT", cut(kQuestionFormat),
       "Q.: Cat?\nQ.: Mouse cat.\nA.: Dog.\n"},
      {"STKPWHR KAT STPH -FRPBLGTS TKOG STKPWHR STKPWHR PHOUS KAT -FPLT STKPWHR TKOG STPH",
       JoinParagraph, "Q.: Cat?\nA.: Dog.  Mouse cat.\nQ.: Dog?\n"},
      // What was typed has no strokes.
      {"STKPWHR KAT STPH STKPWHR PHOUS KAT STPH",
       [](EditSession& edit) {
         ChangeParagraphStyle(edit, kAnswerFormat);
         for (const char16_t letter : std::u16string_view(u"Yes.")) TypeChar(edit, letter);
         ChangeParagraphStyle(edit, kQuestionFormat);
       },
       "Q.: Cat?\nQ.: Mouse cat?\n"},
      {"STKPWHR KAT STPH STHORT PHOUS KAT STPH",
       [](EditSession& edit) {
         JoinParagraph(edit);
         SpeakerRenaming(u"THE COURT", u"MR. LEE").RenameAll(edit.document());
       },
       "Q.: Cat?  Mouse cat?\n"},
      {"STKPWHR KAT STPH STHORT PHOUS KAT STPH",
       [](EditSession& edit) {
         JoinParagraph(edit);
         ChangeParagraphStyle(edit, kAnswerFormat);
       },
       "Q.: Cat?\nA.: Mouse cat?\n"},
      // Another attorney goes on without a stroke that says so.
      {"STKPWHR KAT STPH PHOUS KAT STPH",
       [](EditSession& edit) {
         ChangeParagraphStyle(edit, kSpeakerFormat, u"MR. LEE");
         ChangeParagraphStyle(edit, kQuestionFormat);
       },
       "Q.: Cat?\nBY MR. LEE:: \nQ.: Mouse cat?\n"},
      {"STKPWHR KAT STPH STHORT PHOUS KAT -FPLT", cut(kAnswerFormat),
       "Q.: Cat?\nTHE COURT: \nA.: Mouse cat.\n"},
      {"STKPWHR KAT STPH STHORT PHOUS KAT STPH", cut(kQuestionFormat),
       "Q.: Cat?\nBY THE COURT:: \nQ.: Mouse cat?\n"},
      {"STKPWHR KAT STPH -FRPBLGTS TKOG -FPLT PHOUS KAT -FPLT STKPWHR KAT STPH",
       cut(kParentheticalFormat), "Q.: Cat?\nA.: Dog.\n: Mouse cat.\nQ.: Cat?\n"},
      // What was deleted comes again, and so does who has said it.
      {"STKPWHR KAT STPH STKPWHR PHOUS KAT STPH -FRPBLGTS TKOG -FPLT",
       [](EditSession& edit) {
         CDocHandle next(edit.cursor);
         next.StepParagraph(true);
         edit.block.Set(edit.cursor, next);
         edit.EraseBlock();
       },
       "Q.: Cat?\nQ.: Mouse cat?\nA.: Dog.\n"},
  };
  std::uint8_t hour = 9;
  for (const Case& each : cases) {
    SCOPED_TRACE(each.text);
    const std::string job = "Job" + std::to_string(hour);
    run.WriteNotes((job + ".not").c_str(), each.steno, hour++);
    run.Translate((job + ".qvx").c_str());
    {
      EditSession edit(run.Transcript());
      CDocHandle at(run.Transcript());
      while (ToLowerCase(WideToUtf8(std::u16string(1, at.GetChar()))) != "m") at.MoveChars(1);
      edit.PlaceCursor(at);
      each.mend(edit);
    }
    run.prompts.Answer(str::kJobExists, 1);
    run.prompts.Answer(str::kNotesLackTypedText, Answer::kYes);
    run.prompts.Answer(str::kNotesHaveDeletedText, Answer::kYes);
    for (int i = 0; i < 2; ++i) {
      run.Translate((job + ".qvx").c_str());
      EXPECT_EQ(run.Read(), each.text);
    }
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A colleague who takes the job over has other strokes for those who speak, and writes words with
/// these.
TEST(StartTranslation, KeepsSpeakersWhoseStrokesNowMeanWords) {
  Translating run;
  CDixDoc& dictionary = *GetMainDictionary();
  run.Define(dictionary, "STHEUPBS", "{S:DR. OAK}");
  run.Define(dictionary, "STHORT", "{S:THE COURT}Overruled.");
  run.Define(dictionary, "STKPWHR/STKPWHR", "{Q}");
  run.Define(dictionary, "-FRPBLGTS", "{A}");
  run.WriteNotes("Smith.not",
                 "STHEUPBS KAT -FPLT STHORT TKOG -FPLT STKPWHR STKPWHR KAT -FRPBLGTS TKOG -FPLT "
                 "STHEUPBS TKOG -FPLT STHORT KAT -FPLT");
  run.Translate("Smith.qvx");
  CDocHandle last(run.Transcript());
  last.MoveToDocumentEnd();
  SetSpeakerLabel(last, u"THE CLERK");
  const std::string text = run.Read();
  run.Define(dictionary, "STHEUPBS", "thin");
  run.Define(dictionary, "STHORT", "short");
  run.Define(dictionary, "STHORT/TKOG", "short dog");
  run.Define(dictionary, "-FRPBLGTS", "respectfully");
  dictionary.DeleteEntry({.key = EncodeStenoText(kStandardLayout, "STKPWHR/STKPWHR")});

  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
  for (int i = 0; i < 2; ++i) {
    run.prompts.Forget();
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Read(), text);
    EXPECT_EQ(std::ranges::count(run.prompts.Asked(), str::kDictionariesNameOthers), 4);
  }
  run.prompts.Answer(str::kDictionariesNameOthers, {Answer::kNo, Answer::kYes});
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(),
            ": Thin cat.\nTHE COURT: Overruled. dog.\nQ.: Cat?\nA.: Dog.  Thin dog.\n"
            "THE CLERK: Overruled. cat.\n");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Who changes her mind in the midst of it has lost nothing.
TEST(StartTranslation, LeavesTheTranscriptWhenItIsCancelled) {
  Translating run;
  run.Define(*GetMainDictionary(), "STHEUPBS", "{S:DR. OAK}");
  run.WriteNotes("Smith.not", "STHEUPBS KAT -FPLT STHEUPBS TKOG -FPLT");
  run.Translate("Smith.qvx");
  const std::string text = run.Read();
  run.Define(*GetMainDictionary(), "STHEUPBS", "{S:MRS. ELM}");
  run.prompts.Answer(str::kJobExists, 1);
  run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
  run.prompts.CancelProgressAfter(3);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Read(), text);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Notes from an archive are only read.
TEST(StartTranslation, ReadsWriteProtectedNotes) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT");
  std::filesystem::permissions(run.JobFile("Smith.not"), std::filesystem::perms::owner_read);
  run.prompts.Answer(str::kJobExists, 1);
  for (int i = 0; i < 2; ++i) {
    run.prompts.Forget();
    run.Translate("Smith.qvx");
    EXPECT_EQ(run.Text(), u"Cat dog.");
    EXPECT_EQ(run.prompts.questions().size(), 1u + i) << "that it is complete";
  }
  auto notes = DocumentRegistry::Get().notes.Open(run.JobFile("Smith.not"));
  EXPECT_FALSE(notes->AppendStrokes(notes->ReadStrokes(0, 1)));
  DocumentRegistry::Get().notes.Close(notes);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

TEST(StartTranslation, TakesMisstrokesForTheSameWordsAgain) {
  Translating run;
  run.Define(*GetMainDictionary(), "KAUT", "court");
  run.WriteNotes("Smith.not", "KAUT KAEUT");
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Court court");
  GetMainDictionary()->StoreEntry(
      {.key = EncodeStenoText(kStandardLayout, "KAET"), .text = "Kate", .use_count = 100});
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Court court");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// The hearing goes on whatever stands on the screen between the command and the first word. Each
/// question of these ways into realtime comes at the very moment when somebody writes.
TEST(StartTranslation, HearsTheWriterUnderEveryQuestion) {
  struct WritesMeanwhile : Prompts, SpeakerEditor {
    WritesMeanwhile(Prompts& user, MachineLine& machine) : user(user), machine(machine) {}
    void Write() {
      if (!has_begun) return;
      machine.Press(KeysAt(EncodeStenoText(kStandardLayout, "TKOG"), 0));
      ++written;
      ProgramRun::WaitFor(500ms);
    }
    int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
      Write();
      return user.ShowAlert(id, buttons, extra);
    }
    int ShowText(std::string_view text, Buttons buttons) override {
      Write();
      return user.ShowText(text, buttons);
    }
    bool AskForText(int prompt, std::string& text, std::string_view extra) override {
      Write();
      return user.AskForText(prompt, text, extra);
    }
    int PickFromList(int prompt, const std::vector<std::string>& items) override {
      Write();
      return user.PickFromList(prompt, items);
    }
    std::unique_ptr<Progress> StartProgress(int caption, int text, bool can_cancel) override {
      return user.StartProgress(caption, text, can_cancel);
    }
    void EditSpeakers(CEngDoc&) override {
      Write();
      speaker_lists += has_begun;
    }

    Prompts& user;
    MachineLine& machine;
    int written = 0;
    int speaker_lists = 0;
    bool has_begun = false;
  };
  constexpr int kGemini = 33, kPassport = 34;  // the first one keeps no strokes
  const struct {
    const char* name;
    int writer;
    int existing;  ///< the answer to "That job already exists"
    bool is_open;
    std::vector<int> asked;
    bool is_damaged = false;
  } cases[] = {
      {"append", kGemini, 0, false, {str::kJobExists}},
      {"damaged", kGemini, 0, false, {str::kJobExists, 0}, true},
      {"retranslate", kGemini, 1, false, {str::kJobExists, str::kDictionariesNameOthers}},
      {"an open job", kGemini, 1, true, {str::kJobExists, str::kDictionariesNameOthers}},
      {"a writer that asks",
       kPassport,
       1,
       false,
       {str::kJobExists, str::kDictionariesNameOthers, str::kStartFromWhichStroke}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Translating run;
    MachineLine machine(MakeSimulatedMachine(c.writer), run.home / "port");
    ASSERT_TRUE(GetUserSet().profile.WriteText("Ports", "COM1", (run.home / "port").string()));
    UserSettings& settings = GetUserSet().settings;
    settings.translation.current_writer = c.writer;
    settings.translation.record_audio = false;
    WritesMeanwhile user(run.prompts, machine);
    run.app.frame()->services().Replace<SpeakerEditor>(&user);
    settings.edit.speakers = {{.master = "WITNESS"}};
    run.Define(*GetMainDictionary(), "STHEUPBS", "{S:DR. OAK}");
    run.WriteNotes("Smith.not", "STHEUPBS KAT -FPLT STHEUPBS KAT -FPLT");
    run.Translate("Smith.qvx");
    if (!c.is_open) GetMainFrame()->windows().CloseFile(run.JobFile("Smith.qvx"));
    run.Define(*GetMainDictionary(), "STHEUPBS", "{S:MRS. ELM}");
    if (c.is_damaged) {
      EXPECT_TRUE(
          KeepPresentVersion(GetUserSet().ResolveFolder("BACKUP"), run.JobFile("Smith.qvx")));
      std::filesystem::resize_file(run.JobFile("Smith.qvx"), 300);
      run.prompts.Answer(0, Answer::kYes);
    }

    run.prompts.Answer(str::kJobExists, c.existing);
    run.prompts.Answer(str::kDictionariesNameOthers, Answer::kYes);
    run.prompts.Forget();
    settings.translation.real_time = true;
    user.has_begun = true;
    {
      const Prompts::Replacement replacement(user);
      WhenOpen([](QDialog& dialog) { dialog.accept(); });
      StartTranslation(*run.app.frame(), run.JobFile("Smith.qvx"), kAskHow);
      user.Write();
    }
    const auto count = [&] {
      const std::string text = ToLowerCase(run.Read());
      int dogs = 0;
      for (auto at = text.find("dog"); at != text.npos; at = text.find("dog", at + 1)) ++dogs;
      return dogs;
    };
    run.Wait([&] { return count() == user.written; });
    run.app.frame()->StopTranslation();
    EXPECT_EQ(count(), user.written) << run.Read();
    EXPECT_EQ(user.speaker_lists, 1);
    EXPECT_THAT(run.prompts.Asked(), testing::IsSupersetOf(c.asked));
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// She cancels the first question, or the program dies under it, and the machine keeps nothing. The
/// job may be closed, or a title page that she is still writing.
TEST(StartTranslation, GivesBackWhatWasWrittenUnderAQuestion) {
  struct Writes : ScriptedPrompts {
    std::function<void()> act;
    int ShowAlert(int id, Buttons buttons, std::string_view extra) override {
      if (id == str::kJobExists) act();
      return ScriptedPrompts::ShowAlert(id, buttons, extra);
    }
  };
  constexpr int kGemini = 33;
  Translating run;
  MachineLine machine(MakeSimulatedMachine(kGemini), run.home / "port");
  ASSERT_TRUE(GetUserSet().profile.WriteText("Ports", "COM1", (run.home / "port").string()));
  UserSettings& settings = GetUserSet().settings;
  settings.translation.current_writer = kGemini;
  settings.translation.record_audio = false;
  run.WriteNotes("Smith.not", "KAT KAT -FPLT");
  run.Translate("Smith.qvx");
  GetMainFrame()->windows().CloseFile(run.JobFile("Smith.qvx"));
  GetMainFrame()->windows().Open(run.JobFile("Title.qvx"), DocumentKind::kTranscript);
  CDocHandle title(run.Transcript());
  InsertTypedText(title, "In the court", kTypedText);
  run.Transcript().Get<Saving>().Finish(false);

  for (const std::string job : {"Smith", "Title"}) {
    SCOPED_TRACE(job);
    const std::filesystem::path transcript = run.JobFile((job + ".qvx").c_str());
    const std::filesystem::path waiting = run.JobFile((job + ".not-waiting").c_str());
    settings.translation.real_time = true;
    {
      Writes prompts;
      prompts.Answer(str::kJobExists, 2);
      prompts.act = [&] {
        for (int i = 0; i < 2; ++i)
          machine.Press(KeysAt(EncodeStenoText(kStandardLayout, "TKOG"), 0));
        ProgramRun::WaitFor(500ms);
        EXPECT_TRUE(std::filesystem::exists(waiting)) << "so that a crash costs none";
      };
      WhenOpen([](QDialog& dialog) { dialog.accept(); });
      StartTranslation(*run.app.frame(), transcript, kAskHow);
      run.Wait(
          [&] { return !prompts.Asked().empty() && prompts.Asked().back() == str::kStrokesWait; });
      EXPECT_THAT(prompts.Asked(), Contains(str::kStrokesWait));
    }
    for (int i = 0; i < 2; ++i) {
      EXPECT_THAT(run.Read(), testing::MatchesRegex(".*(Cat cat\\.|In the court)\n: Dog dog\n"));
      EXPECT_FALSE(std::filesystem::exists(waiting));
      GetMainFrame()->windows().CloseFile(transcript);
      GetMainFrame()->windows().Open(transcript, DocumentKind::kTranscript);
      ProgramRun::WaitFor(100ms);
    }
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// After lunch somebody chooses "Retranslate" for the job in which she goes on.
TEST(StartTranslation, KeepsTheMorningWhenRealtimeReplacesTheJob) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT");
  run.Translate("Smith.qvx");
  BeginDayOnAir(run.Transcript());
  run.Transcript().GetFirstParagraph().PutOnAir([](int) { return true; });
  GetUserSet().settings.translation.real_time = true;
  WhenOpen([](QDialog& dialog) { dialog.accept(); });
  run.prompts.Answer(str::kJobExists, 1);
  StartTranslation(*run.app.frame(), run.JobFile("Smith.qvx"), kAskHow);
  EXPECT_TRUE(run.app.frame()->IsTranslating());
  EXPECT_EQ(run.Text(), u"Cat dog.");
  run.app.frame()->StopTranslation();
  EXPECT_EQ(run.Text(), u"Cat dog.");
  EXPECT_TRUE(run.Transcript().GetFirstParagraph().air().IsKnown()) << "viewers still have it";
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// The power may fail at any moment.
TEST(StartTranslation, LetsTheOldJobStandUntilTheNewOneIsWhole) {
  Translating run;
  std::string steno;
  for (int i = 0; i < 1000; ++i) steno += "KAT TKOG -FPLT ";
  run.WriteNotes("Smith.not", steno);
  run.Translate("Smith.qvx");
  const auto read = [&run] {
    const auto copy = run.JobFile("Copy.qvx");
    std::filesystem::copy_file(run.JobFile("Smith.qvx"), copy,
                               std::filesystem::copy_options::overwrite_existing);
    return ReadQuietly(copy)->GetFirstParagraph().GetPlainText();
  };
  const std::u16string before = run.Text();
  run.Define(*GetMainDictionary(), "TKOG", "hound");
  GetUserSet().settings.translation.quick_tran = false;
  run.prompts.Answer(str::kJobExists, 1);
  WhenOpen([](QDialog& dialog) { dialog.accept(); });
  StartTranslation(*run.app.frame(), run.JobFile("Smith.qvx"), kAskHow);
  EXPECT_TRUE(run.Wait([&] { return !run.Text().empty(); }));
  run.Transcript().Get<Saving>().Finish(true);
  ASSERT_TRUE(run.app.frame()->IsTranslating());
  EXPECT_EQ(read(), before);
  ASSERT_TRUE(run.Wait([&] { return !run.app.frame()->IsTranslating(); }));
  EXPECT_EQ(read(), run.Text());
  EXPECT_TRUE(run.Text().starts_with(u"Cat hound."));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

TEST(StartTranslation, BringsTheOldJobBackWhenNothingComesOfTheNewOne) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT -FPLT");
  run.Translate("Smith.qvx");
  std::filesystem::remove(run.JobFile("Smith.not"));
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_EQ(run.Text(), u"Cat.");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A stroke opens a dialog. Translation must go on beneath it, nothing may be translated twice or
/// out of order, and a window that is closed meanwhile must wait.
TEST(StartTranslation, GoesOnUnderADialogThatAStrokeHasOpened) {
  Translating run;
  // Between two of these strokes, the steno machine types into the window in front.
  GetUserSet().settings.translation.keymode_stroke = EncodeStenoText(kStandardLayout, "SKP");
  run.WriteNotes("Smith.not", "KAT SKP KAT SKP TKOG KAT TKOG -FPLT");
  int dialogs = 0;
  std::u16string under_dialog;
  struct Keyboard : MacroPlayer {
    std::function<void()> type;
    void RunMacro(std::string_view) override {}
    void RunMacroCommand(int) override {}
    void TypeKeys(std::string_view) override { type(); }
    void PlayElsewhere(std::string_view, std::u16string_view) override {}
  } keyboard;
  run.app.frame()->services().Replace<MacroPlayer>(&keyboard);
  keyboard.type = [&] {
    ++dialogs;
    EXPECT_TRUE(IsInTurn());
    QDialog dialog;
    QTimer::singleShot(300, &dialog, [&] {
      under_dialog = run.Text();
      EXPECT_FALSE(GetMainFrame()->windows().active()->CloseWindow());
      dialog.accept();
    });
    RunDialog(dialog);
  };
  run.app.frame()->services().Replace<ReplayControl>(nullptr);  // so that replay starts by itself
  ChildFrame* frame = run.app.frame()->windows().Open(run.JobFile("Smith.qvx"));
  TranslationRequest request;
  request.mode = TranslationMode::kVirtualRealtime;
  request.notes = run.JobFile("Smith.not");
  ASSERT_TRUE(BeginTranslation(*frame->transcript(), request, run.app.host()));
  ASSERT_TRUE(run.Wait([&] { return dialogs == 1 && !IsInTurn(); }));
  EXPECT_EQ(under_dialog, u"Cat dog cat dog.");
  ASSERT_TRUE(run.Wait([&] { return run.app.frame()->windows().all().empty(); }));
  run.app.frame()->windows().Open(run.JobFile("Smith.qvx"));
  EXPECT_EQ(run.Text(), u"Cat dog cat dog.");
  EXPECT_EQ(dialogs, 1);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// The strokes of a day may switch output. Whoever has it off for their replay still sends nothing.
TEST(StartTranslation, StrokesOfAReplaySwitchNoOutputThatItsUserHasOff) {
  Translating run;
  run.app.frame()->services().Replace<ReplayControl>(nullptr);
  for (const char* const macro : {"Off/10000/0/80BD1038000D", "On/10001/0/80BD1037000D"}) {
    GetUserSet().settings.keyboard.macros.push_back(CMacro::FromText(macro));
  }
  run.Define(*GetMainDictionary(), "SKPWR", "{M:Off}");
  run.Define(*GetMainDictionary(), "STKWR", "{M:On}");
  run.WriteNotes("Smith.not", "KAT SKPWR TKOG STKWR KAT KAT -FPLT");
  run.app.host().outputs()->CreateOutput({.output_type = kOutAnsi,
                                          .connection_type = kSharedFile,
                                          .address = run.JobFile("File.txt")});
  enum Output { kNotEnabled, kSwitchedOff, kOn };
  const auto get_job = [&run](Output output) {
    return run.JobFile(("Replay" + std::to_string(output) + ".qvx").c_str());
  };
  for (const Output output : {kNotEnabled, kSwitchedOff, kOn}) {
    CEngDoc& document = *run.app.frame()->windows().Open(get_job(output))->transcript();
    TranslationRequest request;
    request.mode = TranslationMode::kVirtualRealtime;
    request.notes = run.JobFile("Smith.not");
    request.enable_output = output != kNotEnabled;
    ASSERT_TRUE(BeginTranslation(document, request, run.app.host()));
    if (output == kSwitchedOff) GetTranslationSession(document)->SetSendingOutput(false);
    ASSERT_TRUE(run.Wait([&] { return !run.app.frame()->IsTranslating(); }));
    EXPECT_EQ(run.Text(), u"Cat dog cat cat.");
  }
  const auto read_received = [&](Output output) {
    std::string text;
    std::ignore = ReadWholeFile(get_job(output).replace_extension("txt"), text);
    return text;
  };
  const auto has_all = [&] { return read_received(kOn).find("Cat cat cat.") != std::string::npos; };
  EXPECT_TRUE(run.Wait(has_all)) << read_received(kOn);
  EXPECT_EQ(read_received(kNotEnabled), "");
  EXPECT_EQ(read_received(kSwitchedOff), "") << "a colleague may write there";
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// The user refuses to close the program, so translation and windows must stay.
TEST(StartTranslation, GoesOnWhenTheUserDoesNotWantToStopIt) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT -FPLT");
  run.app.frame()->windows().Open(run.JobFile("Jones.qvx"));
  ChildFrame* frame = run.app.frame()->windows().Open(run.JobFile("Smith.qvx"));
  struct Paused : ReplayControl {
    bool TakeTurn() override { return false; }
    bool IsStopped() const override { return false; }
  } paused;
  run.app.frame()->services().Replace<ReplayControl>(&paused);
  TranslationRequest request;
  request.mode = TranslationMode::kVirtualRealtime;
  request.notes = run.JobFile("Smith.not");
  ASSERT_TRUE(BeginTranslation(*frame->transcript(), request, run.app.host()));

  constexpr int kStopTranslation = 5030;
  run.prompts.Answer(kStopTranslation, {Answer::kNo, Answer::kYes});
  EXPECT_FALSE(run.app.PrepareToEnd());
  EXPECT_TRUE(run.app.frame()->IsTranslating());
  EXPECT_EQ(run.app.frame()->windows().all().size(), 2U);
  EXPECT_TRUE(run.app.PrepareToEnd());
  EXPECT_TRUE(run.app.frame()->windows().all().empty());
}

/// If another user is loaded from the dialog, OK must not overwrite that user's settings with the
/// former user's values.
TEST(TranslateDialog, FollowsTheUserWhoIsLoadedFromIt) {
  Translating run;
  struct Sheet : SettingsEditor {
    void EditUserSettings(SettingsPage, QWidget*) override {
      UserSettings& settings = GetUserSet().settings;
      settings.translation.steno_phonetic = true;
      settings.translation.final_block = "Certificate.qvx";
      settings.edit.dictionaries = {{"", true}, {"Medical", true}};
    }
    void EditParagraphFormat(CEngDoc*, int, QWidget*) override {}
  } sheet;
  run.app.frame()->services().Replace<SettingsEditor>(&sheet);
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.real_time = true;
  CTranDlg dialog({.notes = run.JobFile("Smith.not"), .text = run.JobFile("Smith.qvx")});
  dialog.show();
  Press(dialog, "&User");
  dialog.accept();
  EXPECT_TRUE(settings.steno_phonetic);
  EXPECT_EQ(settings.final_block, "Certificate.qvx");
  EXPECT_THAT(dialog.choice.dictionaries, Contains(JobDictionaryRef{1, "Medical"}));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Translating notes without sound must not switch off the recording for the next realtime job.
TEST(TranslateDialog, LeavesTheRecordingToRealtime) {
  Translating run;
  TranslationSettings& settings = GetUserSet().settings.translation;
  const struct {
    bool before;
    std::vector<const char*> presses;
    bool shown;
    bool records;
  } cases[] = {{true, {"Tran and &edit"}, false, true},
               {true, {"&Quick tran", "&Realtime"}, true, true},
               {true, {"&Virtual realtime", "&Realtime", "Rec&ord audio"}, false, false},
               {false, {"Rec&ord audio", "Tran and &edit"}, false, true}};
  for (const auto& c : cases) {
    settings.record_audio = c.before;
    settings.real_time = true;
    CTranDlg dialog({.notes = run.JobFile("Smith.not"), .text = run.JobFile("Smith.qvx")});
    dialog.show();
    for (const char* const button : c.presses) Press(dialog, button);
    EXPECT_EQ(dialog.IsChecked(dlg::translate::kRecordAudio), c.shown);
    dialog.accept();
    EXPECT_EQ(settings.record_audio, c.records);
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A dictated job can't be continued on a steno machine. But the reporter who has chosen Realtime
/// needs a job at once, so it gets a new name.
TEST(StartTranslation, BeginsAnewBesideADictatedJob) {
  Translating run;
  run.UseOneRealtimeJob();
  CMainFrame& frame = *run.app.frame();
  CEngDoc& dictated = *frame.windows().Open(run.JobFile("RT-fixed.qvx"))->transcript();
  dictated.SetInfoInt(DocInfoKey::kVoice, 1);
  WriteFile(dictated, true, false);
  ASSERT_TRUE(run.Wait([&] { return std::filesystem::exists(run.JobFile("RT-fixed.qvx")); }));
  StartTranslation(frame, {}, kOneButton);
  const CEngDoc* const live = frame.FindTranslatingDocument();
  ASSERT_NE(live, nullptr);
  EXPECT_EQ(live->GetPath(), run.JobFile("RT-fixed-2.qvx"));
  EXPECT_EQ(dictated.translation(), nullptr);
  EXPECT_THAT(run.prompts.Asked(), testing::IsEmpty()) << "nothing takes the keys";
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A scopist waits for the old job, and nobody else would tell him that there is a new one. Whoever
/// was off the record would be on air there. She may have opened other transcripts since.
TEST(StartTranslation, OffersWithOneButtonToGoOnAfterACrash) {
  Translating run;
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.current_writer = kNoWriter;
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  run.WriteNotes("Smith.not", "KAT -FPLT");
  const struct {
    int answer;
    bool goes_on;
  } cases[] = {{0, true}, {1, false}, {0, true}, {1, false}};  // then there is the other job, too
  for (const auto& c : cases) {
    settings.realtime_name = "Smith";
    StartTranslation(frame, {}, kOneButton);
    frame.StopTranslation();
    SetLiveMark(run.Transcript(), 0, false);
    frame.windows().CloseFile(run.JobFile("Smith.qvx"));
    frame.windows().Open(run.JobFile("Script.qvx"));
    settings.realtime_name = "Jones";
    run.prompts.Answer(str::kJobWasInterrupted, c.answer);
    StartTranslation(frame, {}, kOneButton);
    const CEngDoc* const live = frame.FindTranslatingDocument();
    ASSERT_NE(live, nullptr);
    EXPECT_EQ(live->GetPath() == run.JobFile("Smith.qvx"), c.goes_on);
    frame.StopTranslation();
  }
  run.prompts.Forget();
  settings.realtime_name = "Miller";
  StartTranslation(frame, {}, kOneButton);
  EXPECT_THAT(run.prompts.Asked(), Not(Contains(str::kJobWasInterrupted)));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Its stick isn't there, but the folder to which that belongs is.
TEST(StartTranslation, SaysThatTheLastJobIsMissing) {
  Translating run;
  run.UseOneRealtimeJob();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  for (const bool is_missing : {false, false, true}) {
    if (is_missing) std::filesystem::remove(run.JobFile("RT-fixed.qvx"));
    StartTranslation(frame, {}, kOneButton);
    EXPECT_EQ(std::ranges::count_if(frame.findChildren<CAlertDlg*>(), &QWidget::isVisible),
              is_missing);
    frame.StopTranslation();
    frame.windows().CloseFile(run.JobFile("RT-fixed.qvx"));
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

TEST(StartTranslation, SaysOnceThatAListedDictionaryIsNotHere) {
  Translating run;
  run.UseOneRealtimeJob();
  GetUserSet().settings.edit.dictionaries = {{"", true}, {"Medical", true}};
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  const auto file = GetUserSet().ResolveFolder("DIX", "Medical.dix");
  const bool is_there[] = {false, false, true, false};
  const int notices[] = {1, 0, 0, 1};
  for (int i = 0; i < 4; ++i) {
    std::filesystem::remove(file);
    if (is_there[i]) DocumentRegistry::Get().dictionaries.Open(file);
    StartTranslation(frame, {}, kOneButton);
    EXPECT_EQ(std::ranges::count_if(frame.findChildren<CAlertDlg*>(), &QWidget::isVisible),
              notices[i]);
    for (CAlertDlg* const notice : frame.findChildren<CAlertDlg*>()) notice->close();
    frame.StopTranslation();
    frame.windows().CloseFile(run.JobFile("RT-fixed.qvx"));
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Two cases that begin within a minute, or on one day, would share a transcript, and nobody would
/// notice. After a crash the reporter expects to go on.
TEST(StartTranslation, SaysThatTheLastJobGoesOnWhereANewOneWouldHaveItsName) {
  for (const char* const name : {"RT-%H", "RT-%m%d"}) {
    SCOPED_TRACE(name);
    Translating run;
    run.UseOneRealtimeJob();
    GetUserSet().settings.translation.realtime_name = name;
    run.prompts.Answer(str::kStopTranslation, Answer::kYes);
    CMainFrame& frame = *run.app.frame();
    enum { kIsEmpty, kHasText, kWasInterrupted };
    for (const int last : {kIsEmpty, kHasText, kWasInterrupted}) {
      StartTranslation(frame, {}, kOneButton);
      EXPECT_EQ(std::ranges::count_if(frame.findChildren<CAlertDlg*>(), &QWidget::isVisible),
                last == kHasText);
      GetTranslationSession(run.Transcript())->CommitEntry({.text = "cat"});
      frame.StopTranslation();
      if (last == kHasText) SetLiveMark(run.Transcript(), 0, false);
      for (CAlertDlg* const notice : frame.findChildren<CAlertDlg*>()) notice->close();
    }
    EXPECT_EQ(run.Text(), u"Cat cat cat");
    EXPECT_TRUE(run.app.PrepareToEnd());
  }
}

/// Whoever has translated a colleague's notes may have left her dictionary in the place of his own.
TEST(StartTranslation, SaysThatTheMainDictionaryIsAnother) {
  Translating run;
  run.UseOneRealtimeJob();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  std::string& main = GetUserSet().settings.general.main_dictionary;
  for (const bool is_other : {false, false, true, false}) {
    if (is_other) main = "Colleague.dix";
    StartTranslation(frame, {}, kOneButton);
    EXPECT_EQ(std::ranges::count_if(frame.findChildren<CAlertDlg*>(), &QWidget::isVisible),
              is_other);
    frame.StopTranslation();
    for (CAlertDlg* const notice : frame.findChildren<CAlertDlg*>()) notice->close();
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

TEST(StartTranslation, SaysWhetherOutputIsOnWhereTheJobWasStoppedOffTheRecord) {
  FakeClock clock;
  Translating run;
  run.UseOneRealtimeJob();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  const auto count_notices = [&frame] {
    return std::ranges::count_if(frame.findChildren<CAlertDlg*>(), &QWidget::isVisible);
  };
  const auto go_on = [&]() -> CTranThread& {
    StartTranslation(frame, {}, kOneButton);
    return *GetTranslationSession(*frame.FindTranslatingDocument());
  };
  go_on().SetSendingOutput(false);
  frame.StopTranslation();
  go_on();
  EXPECT_EQ(count_notices(), 0) << "nobody reads along";
  frame.StopTranslation();
  frame.host().outputs()->CreateOutput(
      {.connection_type = kSharedFile, .address = run.JobFile("File.law")});
  go_on().SetSendingOutput(false);
  for (const bool is_lunch : {false, true}) {
    frame.StopTranslation();
    for (CAlertDlg* const notice : frame.findChildren<CAlertDlg*>()) notice->close();
    if (is_lunch) clock.Advance(10min);
    EXPECT_EQ(go_on().IsSendingOutput(), is_lunch);
    EXPECT_EQ(count_notices(), 1);
  }
  frame.StopTranslation();
  for (CAlertDlg* const notice : frame.findChildren<CAlertDlg*>()) notice->close();
  go_on();
  EXPECT_EQ(count_notices(), 0) << "it was stopped on the record";
  frame.StopTranslation();
  (*frame.host().outputs())[0].SetEnabled(false);
  go_on();
  EXPECT_EQ(count_notices(), 1) << "its reader still gets nothing";
  for (const bool is_off_alone : {false, true}) {
    SCOPED_TRACE(is_off_alone);
    frame.StopTranslation();
    for (CAlertDlg* const notice : frame.findChildren<CAlertDlg*>()) notice->close();
    // The program dies, and starts with all outputs on.
    SetLiveMark(run.Transcript(), 0, false);
    run.Transcript().SetInfoString(DocInfoKey::kLiveOutputIsOff, is_off_alone ? u"0 0 0" : u"1");
    (*frame.host().outputs())[0].SetEnabled(true);
    EXPECT_EQ(go_on().IsSendingOutput(), is_off_alone);
    EXPECT_EQ(count_notices(), 1);
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A captioner ends her job while a colleague writes on the same encoder, and begins another one.
TEST(StartTranslation, BeginsNoJobAmongTheCaptionsOfAColleague) {
  FakeClock clock;
  Translating run;
  run.UseOneRealtimeJob();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  constexpr struct {
    int output;
    std::chrono::minutes rest;
    bool is_on;
  } kCases[] = {{kOutCC, 2min, false},     {kOutCC, 10min, true}, {kOutLaw, 2min, true},
                {kOutGoogle, 2min, false}, {kOutLC, 2min, false}, {kOutCC, 0min, false}};
  for (int job = 0; const auto& [output, rest, is_on] : kCases) {
    SCOPED_TRACE(job);
    while (!frame.host().outputs()->empty()) frame.host().outputs()->Remove(0);
    frame.host().outputs()->CreateOutput({.output_type = output,
                                          .connection_type = kSharedFile,
                                          .address = run.JobFile("File.cic")});
    const auto begin = [&]() -> CTranThread& {
      GetUserSet().settings.translation.realtime_name = "RT-" + std::to_string(job++);
      StartTranslation(frame, {}, kOneButton);
      return *GetTranslationSession(*frame.FindTranslatingDocument());
    };
    begin().SetSendingOutput(false);
    frame.StopTranslation();
    for (CAlertDlg* const notice : frame.findChildren<CAlertDlg*>()) notice->close();
    clock.Advance(rest);
    GetUserSet().settings.translation.outputs = frame.host().outputs()->GetSettings();
    CTranDlg replay({.notes = run.JobFile("Smith.not"), .text = run.JobFile("Smith.qvx")});
    replay.show();
    Press(replay, "&Virtual realtime");
    EXPECT_EQ(replay.IsChecked(dlg::translate::kEnableOutput), is_on) << "who practises meanwhile";
    replay.reject();
    EXPECT_EQ(begin().IsSendingOutput(), is_on);
    EXPECT_EQ(std::ranges::count_if(frame.findChildren<CAlertDlg*>(), &QWidget::isVisible), 1);
    GetTranslationSession(*frame.FindTranslatingDocument())->SetSendingOutput(true);
    frame.StopTranslation();
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A colleague takes over in a sidebar, or behind it.
TEST(StartTranslation, SwitchesOutputOnBehindAShortBreakOnlyIfTheUserTicksIt) {
  Translating run;
  run.UseOneRealtimeJob();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  run.prompts.Answer(str::kJobExists, 0);
  CMainFrame& frame = *run.app.frame();
  frame.host().outputs()->CreateOutput(
      {.connection_type = kSharedFile, .address = run.JobFile("File.law")});
  GetUserSet().settings.translation.outputs = frame.host().outputs()->GetSettings();
  StartTranslation(frame, {}, kOneButton);
  GetTranslationSession(run.Transcript())->SetSendingOutput(false);
  for (const bool is_ticked : {false, true}) {
    frame.StopTranslation();
    WhenOpen([is_ticked](QDialog& dialog) {
      EXPECT_FALSE(dynamic_cast<CTranDlg&>(dialog).IsChecked(dlg::translate::kEnableOutput));
      if (is_ticked) Press(dialog, "Ena&ble output");
      dialog.accept();
    });
    StartTranslation(frame, run.JobFile("RT-fixed.qvx"), kAskHow);
    EXPECT_EQ(GetTranslationSession(run.Transcript())->IsSendingOutput(), is_ticked);
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Nobody looks at a letter in the status bar while people speak.
TEST(StartTranslation, ShowsWhileStrokesComeThatOutputIsOff) {
  Translating run;
  run.UseOneRealtimeJob();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  frame.host().outputs()->CreateOutput(
      {.connection_type = kSharedFile, .address = run.JobFile("File.law")});
  StartTranslation(frame, {}, kOneButton);
  CTranThread& session = *GetTranslationSession(*frame.FindTranslatingDocument());
  const auto is_shown = [&frame] { return frame.trouble().contains("Output is off"); };
  const auto write = [&] {
    session.writer()->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0));
    return run.Wait([&] { return !session.writer()->HasStroke(); });
  };
  ASSERT_TRUE(write());
  session.SetSendingOutput(false);
  ASSERT_TRUE(write());
  EXPECT_TRUE(run.Wait(is_shown));
  session.SetSendingOutput(true);
  EXPECT_TRUE(run.Wait([&] { return !is_shown(); }));
  (*frame.host().outputs())[0].SetEnabled(false);
  EXPECT_TRUE(run.Wait([&] { return frame.trouble().contains("Off alone: "); }));
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// On her own screen the writer sees them as they are.
TEST(StartTranslation, TellsWhichLettersReadersCannotGet) {
  Translating run;
  run.UseOneRealtimeJob();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  frame.host().outputs()->CreateOutput(
      {.connection_type = kSharedFile, .address = run.JobFile("File.law")});
  StartTranslation(frame, {}, kOneButton);
  CTranThread& session = *GetTranslationSession(*frame.FindTranslatingDocument());
  const auto write = [&] {
    session.writer()->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "KAT"), 0));
    return run.Wait([&] { return !session.writer()->HasStroke(); });
  };
  ASSERT_TRUE(write());
  {
    EditSession edit(*frame.FindTranslatingDocument());
    edit.cursor.MoveToDocumentEnd();
    for (const char16_t letter : std::u16string_view(u" \u03C0 \u2264 \u00E9 \u2264 ")) {
      TypeChar(edit, letter);
    }
  }
  ASSERT_TRUE(write());
  EXPECT_TRUE(run.Wait([&] { return frame.trouble().contains(u"of \u03C0\u2264"); }))
      << frame.trouble().toStdString();
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Notes don't tell what was off the record, and their job only if somebody has read along with it.
TEST(StartTranslation, AsksBeforeAReplaySendsWhatMayHaveBeenOffTheRecord) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT TKOG -FPLT");
  run.Translate("Smith.qvx");
  CEngDoc& job = run.Transcript();
  run.prompts.Answer(str::kStopTranslation, Answer::kYes);
  CMainFrame& frame = *run.app.frame();
  enum Known { kNoOutput, kNothing, kMarks, kMarksOfAnAfternoon, kOneWasOff };
  int number = 0;
  for (const auto& [known, answer, asks, sends] :
       {std::tuple(kNoOutput, Answer::kYes, false, false),
        {kNothing, Answer::kNo, true, false},
        {kNothing, Answer::kYes, true, true},
        {kMarks, Answer::kNo, false, true},
        {kMarksOfAnAfternoon, Answer::kNo, false, true},
        {kOneWasOff, Answer::kNo, false, false},
        {kOneWasOff, Answer::kYes, false, true}}) {
    SCOPED_TRACE(++number);
    if (known == kNothing && frame.host().outputs()->empty()) {
      frame.host().outputs()->CreateOutput(
          {.connection_type = kSharedFile, .address = run.JobFile("File.law")});
    }
    const ParagraphUnit first = job.GetFirstParagraph().GetStrokeUnit(0);
    job.SetInfoString(DocInfoKey::kWrittenOnAir, {});
    const ParagraphUnit second = job.GetFirstParagraph().GetStrokeUnit(1);
    if (known == kMarks) KeepAirMark(job, first, AirMark::kOnAir);
    if (known == kMarksOfAnAfternoon) KeepAirMark(job, second, AirMark::kOnAir);
    if (known == kOneWasOff) KeepAirMark(job, first, AirMark::kOnAir.After(1));
    run.prompts.Forget();
    run.prompts.Answer(str::kReplaySendsAll, answer);
    constexpr int kText = 0;  // a question without an id of its own
    run.prompts.Answer(kText, answer);
    WhenOpen([](QDialog& dialog) {
      const auto modes = dialog.findChildren<QRadioButton*>();
      (*std::ranges::find(modes, "&Virtual realtime", &QRadioButton::text))->click();
      dialog.accept();
    });
    const std::string name = "Replay" + std::to_string(number) + ".qvx";
    StartTranslation(frame, run.JobFile(name.c_str()), kAskHow, run.JobFile("Smith.not"));
    ASSERT_TRUE(frame.IsTranslating());
    EXPECT_EQ(GetTranslationSession(*frame.FindTranslatingDocument())->IsSendingOutput(), sends);
    EXPECT_EQ(std::ranges::count(run.prompts.Asked(), str::kReplaySendsAll), asks);
    EXPECT_EQ(std::ranges::count(run.prompts.Asked(), kText), known >= kMarksOfAnAfternoon);
    frame.StopTranslation();
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A job that already has text gets no second title page unless the user asks for it.
TEST(TranslateDialog, OffersTheInitialBlockForNewJobs) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT -FPLT");
  run.Translate("Smith.qvx");
  const auto find_box = [](CTranDlg& dialog) {
    const auto boxes = dialog.findChildren<QCheckBox*>();
    return *std::ranges::find(boxes, "&Insert at the start", &QCheckBox::text);
  };
  for (const bool ticks : {false, true}) {
    CTranDlg dialog({.notes = run.JobFile("Smith.not"), .text = run.JobFile("Smith.qvx")});
    EXPECT_FALSE(find_box(dialog)->isChecked());
    if (ticks) find_box(dialog)->click();
    dialog.accept();
    EXPECT_EQ(dialog.choice.initial_block_again, ticks);
  }
  CTranDlg dialog({.notes = run.JobFile("Smith.not"), .text = run.JobFile("Jones.qvx")});
  EXPECT_TRUE(find_box(dialog)->isChecked());
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Yesterday's transcript is open when today's job is begun.
TEST(TranslateDialog, WritesAnotherJobIntoNotesOfItsOwn) {
  Translating run;
  GetUserSet().settings.translation.real_time = false;
  CTranDlg dialog({.notes = run.JobFile("Smith.not"), .text = run.JobFile("Smith.qvx")});
  dialog.show();
  WhenOpen([](QDialog& picker) {
    TypeText(picker.focusWidget(), "Day2");
    picker.accept();
  });
  Press(dialog, "&Text..");
  EXPECT_EQ(dialog.choice.text.filename(), "Day2.qvx");
  EXPECT_EQ(dialog.choice.notes.filename(), "Smith.not") << "these may be translated anew";
  Press(dialog, "&Realtime");
  dialog.accept();
  EXPECT_EQ(dialog.choice.notes.filename(), "Day2.not");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// One job is open when another is translated again, or gets strokes that were read from a machine.
TEST(TranslateDialog, TranslatesAJobFromItsOwnNotes) {
  Translating run;
  GetUserSet().settings.translation.real_time = false;
  run.WriteNotes("Jones.not", "TKOG -FPLT");
  run.Translate("Jones.qvx");
  for (const bool are_notes_open : {false, true}) {
    CTranDlg dialog({.notes = run.JobFile("Smith.not"),
                     .are_notes_open = are_notes_open,
                     .text = run.JobFile("Smith.qvx")});
    dialog.show();
    WhenOpen([](QDialog& picker) {
      TypeText(picker.focusWidget(), "Jones");
      picker.accept();
    });
    Press(dialog, "&Text..");
    EXPECT_EQ(dialog.choice.notes.filename(), are_notes_open ? "Smith.not" : "Jones.not");
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// A dictionary that the user has for all jobs, or that a job shares with others, also serves a
/// transcript that has just been made.
TEST(StartTranslation, GivesNewTranscriptsTheDictionaryForAllJobs) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT");
  EditSettings& edit = GetUserSet().settings.edit;
  edit.use_master_job = true;
  edit.dictionaries = {{"Names", true}};
  const auto first = [] {
    return GetMainFrame()->windows().active()->transcript()->header().dictionaries.front().name;
  };
  run.Translate("Smith.qvx");
  EXPECT_EQ(first(), "Names");
  GetMainFrame()->windows().active()->transcript()->EditHeader().dictionaries = {{1, "Series"}};
  run.prompts.Answer(str::kJobExists, 1);
  run.Translate("Smith.qvx");
  EXPECT_EQ(first(), "Series");
  EXPECT_TRUE(run.app.PrepareToEnd());
}

/// Whoever changes the list of a job that goes on begins with all that it has.
TEST(TranslateDialog, ShowsTheDictionariesOfTheJob) {
  Translating run;
  run.WriteNotes("Smith.not", "KAT");
  run.Translate("Smith.qvx");
  const std::vector<JobDictionaryRef> own = {{1, "Smith"}, {1, "Expert"}, {0, "Names"}};
  GetMainFrame()->windows().active()->transcript()->EditHeader().dictionaries = own;
  for (const bool is_open : {true, false}) {
    if (!is_open) {
      EXPECT_TRUE(GetMainFrame()->windows().CloseFile(run.JobFile("Smith.qvx")));
    }
    CTranDlg dialog({.notes = run.JobFile("Smith.not"), .text = run.JobFile("Smith.qvx")});
    EXPECT_EQ(dialog.choice.dictionaries, own) << is_open;
  }
  EXPECT_TRUE(run.app.PrepareToEnd());
}

}  // namespace
}  // namespace quorvex
