// The same strokes must give the same transcript, however they reach the translator and whatever
// stands among them. The random runs take a second each. QUORVEX_FUZZ_SECONDS gives them more time,
// and QUORVEX_FUZZ_FIRST lets them begin with another seed.

#include <array>
#include <atomic>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/language/words.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_doc.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/files/close_transcript.h"
#include "document/files/open_transcript.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving.h"
#include "document/files/saving_job.h"
#include "document/model/index_comments.h"
#include "document/model/print_command.h"
#include "document/model/redaction.h"
#include "document/model/speakers.h"
#include "document/notes/begun_paragraphs.h"
#include "document/pages/header_text.h"
#include "document/transcript_fixture.h"
#include "document/xml/transcript_xml.h"
#include "settings/rules/rule_lists.h"
#include "string_ids/notes.h"
#include "string_ids/translation.h"
#include "translation/globals/colleagues_entries.h"
#include "translation/globals/global_task.h"
#include "translation/receiver.h"
#include "translation/road.h"
#include "translation/session/begun_before.h"
#include "translation/session/live_mark.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr const char* kCourtDictionary = R"(
    RED = red
    KAT = cat
    KAT/HROG = catalog
    HROG = log
    HROG/KAT/RED = everything
    TKOG = dog
    W-D = wedding
    RE = {re^}
    -G = {^ing}
    W-PB = one
    HUPB = hundred
    U = \you\ewe
    KW = {"}
    KPA = {&a}
    KP = {-|}
    -FPLT = {.}
    STPH = {?}
    TPH = {N}
    -FPLT/KAT = {.}cat
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    SKWRAO = {S:MR. SMITH}
    * = {DELETE}
    TK-LT = {DELETE}
    PWHR-PBG = {BLANK}
    TPHR-RB = {FLUSH}
    PWHROBG = {<certificate}
    SA*EUF = {M:Save}
    SA*EUF/SA*EUF = {M:Save}
    KHROS = {M:Close}
    AUB = {/"1/?AUB}
    TPO = five
    THO = thousand
    TKO = dollars
    PHO = March
    PO = {DECIMAL}
    SO = {^s}
    RO = {,}
    RAO = {--}
    KWRO = {(}
    KWRAO = {)}
    PWO = {N}
    A = \a\an
    HO = apple
    KHO = {S:THE COURT}
    KO = {CAPON}
    KAO = {CAPOFF}
    HRO = {ALLCAPS}
    WO = {/?RDT}
    WAO = {/?GLT}
    PRO = {|-}
    PRAO = {PRT:Comment}
    KPWHO = 230
    KPWHAO = in the afternoon
    TWHO = to
    TWHAO = was
    PWHO = point
    PWHAO = oh
    TPHO = forty
    TPHAO = foot
    HAU = log{Q}
)";

/// Strokes of an ordinary day in court, of which most of the random text is made.
constexpr const char* kRoadWords[] = {"RED",   "KAT",  "HROG",    "TKOG",      "RE",     "-G",
                                      "W-PB",  "HUPB", "U",       "KW",        "KPA",    "KP",
                                      "-FPLT", "STPH", "STKPWHR", "-FRPBLGTS", "SKWRAO", "STPHREU",
                                      "KAT",   "HROG", "KAT"};
constexpr const char* kRoadIdioms[] = {"TPO",  "TPO",   "THO",  "TKO",   "PHO",   "PO",     "SO",
                                       "RO",   "RO",    "RAO",  "KWRO",  "KWRAO", "PWO",    "A",
                                       "A",    "HO",    "HO",   "KHO",   "KO",    "KAO",    "HRO",
                                       "WO",   "WAO",   "PRO",  "PRAO",  "KPWHO", "KPWHAO", "TWHO",
                                       "TWHO", "TWHAO", "PWHO", "PWHAO", "TPHO",  "TPHAO",  "HAU"};
/// Reporters save strokes by entries that hold a mark, a remark and whoever speaks next. Each
/// random text has others.
constexpr const char* kComposed[] = {"HAEU", "HAOEU"};
constexpr const char* kPiecesOfEntries[] = {
    "{P}",  "{Q}", "{A}",   "{S:MR. DOE}", "{S:MS. ROE}", "{N}", "{C}",  "{.}", "{?}",
    "{--}", "{,}", "{re^}", "{^s}",        "(Pause.)",    "so",  "five", "20",  "did you"};
constexpr const char* kRoadCommands[] = {
    "SPEL",  "STEUFP",   "KAOE",    "KREBGT",  "SA*EUF", "KHROS",  "*",    "*",   "*",
    "TK-LT", "PWHR-PBG", "TPHR-RB", "PWHROBG", "E",      "T-FPLT", "SPEL", "KAOE"};

/// Among strokes: longer than any stroke waits for the next one.
constexpr const char* kPause = "...";
/// The same, with strokes that nobody hears or keeps.
constexpr const char* kGap = "/";
/// Followed by the number of a mode that is chosen by hand.
constexpr char kChoice = '=';

bool IsStroke(const std::string& told) {
  return told != kPause && told != kGap && told.front() != kChoice;
}

std::vector<std::string> RandomDay(std::mt19937& random, unsigned longest) {
  std::vector<std::string> strokes(1 + random() % longest);
  const auto pick = [&](const auto& list) { return list[random() % std::size(list)]; };
  for (std::string& stroke : strokes) {
    const unsigned kind = random() % 16;
    stroke = kind == 0   ? random() % 3 == 0 ? kGap : kPause
             : kind == 1 ? std::string{kChoice, static_cast<char>('0' + random() % 5)}
             : kind < 5  ? pick(kRoadCommands)
             : kind < 8  ? pick(kRoadIdioms)
             : kind == 8 ? pick(kComposed)
                         : pick(kRoadWords);
  }
  return strokes;
}

std::string InOneLine(std::span<const std::string> strokes) {
  std::string all;
  for (const std::string& stroke : strokes) all += stroke + ' ';
  return all;
}

std::vector<std::string> InPieces(const std::string& strokes) { return SplitString(strokes, ' '); }

class Roads : public testing::Test {
 protected:
  Roads() {
    TranslationSettings& settings = road.user.settings.translation;
    const auto stroke = [](const char* steno) { return EncodeStenoText(kStandardLayout, steno); };
    settings.spellmode_stroke = stroke("SPEL");
    settings.stitchmode_stroke = stroke("STEUFP");
    settings.keymode_stroke = stroke("KAOE");
    settings.correctionmode_stroke = stroke("KREBGT");
    road.user.List(SettingsList::kSlop) = {"-E=T-", "T-=HROG", "T-FPLT=-FPLT"};
    for (const char* const name : {"Save", "Close"}) {
      CMacro macro;
      macro.name = name;
      road.user.settings.keyboard.macros.push_back(macro);
    }
    auto block =
        road.registry.transcripts.Open(road.user.ResolveFolder("INCLUDE", "certificate.qvx"));
    CDocHandle at(*block);
    InsertText(at, std::string("I certify"));
    SplitParagraph(at);
    InsertText(at, std::string("the above."));
    road.registry.transcripts.Close(block);
  }

  /// Defines the outlines of `kComposed` anew, and one of two strokes, and tells how.
  std::string BeginRun(unsigned run) {
    road.host.types_into_transcript = run % 2 != 0;
    std::mt19937 random(run);
    std::string entries;
    for (const std::string outline : {kComposed[0], kComposed[1], "HROG/TKOG"}) {
      entries += outline + " = ";
      for (unsigned pieces = 2 + random() % 3; pieces > 0; --pieces) {
        entries += kPiecesOfEntries[random() % std::size(kPiecesOfEntries)];
      }
      entries += '\n';
    }
    road.Define(entries);
    return std::to_string(run) + ": " + entries;
  }
  void Write(std::span<const std::string> strokes) {
    if (road.session() == nullptr) road.Begin();
    for (const std::string& stroke : strokes) {
      if (stroke == kPause) {
        road.Wait(pause);
      } else if (stroke == kGap) {
        road.PullCable();
      } else if (stroke.front() == kChoice) {
        road.session()->SetStrokeMode(static_cast<StrokeMode>(stroke.back() - '0'));
      } else {
        road.Write(stroke);
      }
    }
  }
  std::string Live(std::span<const std::string> strokes) {
    road.StartAgain();
    Write(strokes);
    road.End();
    return Result();
  }
  /// As the change log takes the transcript.
  std::string Log() const {
    return WriteTranscriptXml(TakeSnapshot(road.document()), XmlKind::kChangesOfHeader);
  }
  /// The program dies, and starts with what its change log holds. The notes may be ahead of it.
  void Crash(std::string log) {
    road.Crash();
    TranscriptData data;
    ASSERT_TRUE(ReadTranscriptXml(log, data));
    LoadSnapshot(road.document(), std::move(data));
  }
  /// Somebody opens the transcript, which is saved and read again.
  void Look() {
    TranslateInterrupted(road.document(), road.notes_path(), road.host);
    std::string saved = Log();
    TranscriptData data;
    ASSERT_TRUE(ReadTranscriptXml(saved, data));
    LoadSnapshot(road.document(), std::move(data));
  }
  /// From the notes that the day has left.
  std::string AgainFromNotes(TranslationMode mode) {
    const auto kept = road.folder / "kept.not";
    std::filesystem::rename(road.notes_path(), kept);
    road.StartAgain();
    std::filesystem::rename(kept, road.notes_path());
    road.TranslateNotes("", mode);
    while (road.session() != nullptr) road.Wait(2s);  // a replay may be halted at any stroke
    return Result();
  }
  std::string Result() const { return testing::PrintToString(road.MarkedParagraphs()); }

  static int ReadNumber(const char* variable, int otherwise) {
    const char* const number = std::getenv(variable);
    return number != nullptr ? std::atoi(number) : otherwise;
  }
  static unsigned FirstText() { return ReadNumber("QUORVEX_FUZZ_FIRST", 0); }
  static std::function<bool()> GetTimeLimit() {
    const auto end = std::chrono::steady_clock::now() + 1s * ReadNumber("QUORVEX_FUZZ_SECONDS", 1);
    return [end, texts = 0]() mutable {
      RecordProperty("texts", texts++);
      return std::chrono::steady_clock::now() < end && !HasFailure();
    };
  }

  Road road{kCourtDictionary};
  std::chrono::minutes pause = 1min;
};

TEST_F(Roads, ASlipOfTheFingerIsTakenBack) {
  const struct {
    const char* strokes;
    const char* text;
    const char* typed;
  } cases[] = {
      {"RED KAT SPEL * HROG TKOG STPH", "Red catalog dog?", ""},
      {"RED KAT STEUFP * TKOG", "Red cat dog", ""},
      {"RED SPEL HROG SPEL * KAT", "Red LOGKAT", ""},
      {"RED SPEL HROG -FPLT * KAT", "Red LOGKAT", ""},
      {"RED SA*EUF * KAT", "Red cat", ""},
      {"RE SA*EUF * KAT", "Recat", ""},
      {"RED KAOE HROG * KAOE TKOG", "Red dog", "log\b"},
      {"RED KREBGT KAT TKOG KREBGT HROG", "Red log", "catdog"},
      {"RED KAOE KAOE * TKOG", "Red", "dog"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.strokes);
    road.host.typed.clear();
    Live(InPieces(c.strokes));
    EXPECT_EQ(road.Text(), c.text);
    EXPECT_EQ(road.host.typed, c.typed);
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), c.text);
  }
}

/// Whoever has spelled a name or defined a word may forget to end that.
TEST_F(Roads, WhoeverSpeaksNextIsNeitherSpelledNorTyped) {
  road.Define("TKPWRA = {U:grew}\nPHEUS/ROE = {S:MS. ROE}");
  const struct {
    const char* in_dialog;
    const char* in_transcript;
    const char* text;
    const char* typed;
  } cases[] = {
      {"", "RED SPEL HROG KHO KAT", "Red LOG | THE COURT:  Cat", ""},
      {"", "RED STEUFP HROG SKWRAO KAT", "Red L-O-G | MR. SMITH:  Cat", ""},
      {"", "RED SPEL HROG STPH KAT", "Red LOGSNKAT", ""},
      {"", "RED SPEL HROG KHO * KAT", "Red LOGKAT", ""},
      {"", "RED SPEL HROG PHEUS ROE KAT", "Red LOG | MS. ROE:  Cat", ""},
      {"", "RED STEUFP HROG PHEUS ROE KAT", "Red L-O-G | MS. ROE:  Cat", ""},
      {"", "RED SPEL HROG PHEUS ROE * KAT", "Red LOGMISKAT", ""},
      {"", "RED KREBGT KAT PHEUS ROE TKOG KREBGT HROG", "Red | MS. ROE:  Dog", "catlog"},
      {"RED KREBGT KAT", "STKPWHR TKOG KREBGT HROG", "Red | Q Dog", "catlog"},
      {"RED KREBGT KAT", "TKOG STPH", "Red dog?", "cat"},
      {"RED KREBGT KAT", "SA*EUF KREBGT TKOG", "Red dog", "cat"},
      {"RED KREBGT KAT", "* TKOG", "Red dog", "cat"},
      {"RED KREBGT KAT STKPWHR KREBGT", "TKOG", "Red dog", "cat{Q}"},
      {"RED KAOE KAT", "TKOG", "Red dog", "kat"},
      {"", "RED KREBGT KAT TKPWRA TKOG -FRPBLGTS HROG", "Red | A Log", "catgrewdog"},
      {"", "RED KAOE KAT STKPWHR * TKOG", "Red dog", "kat"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.in_dialog) + " | " + c.in_transcript);
    road.host.typed.clear();
    road.StartAgain();
    road.host.types_into_transcript = false;
    Write(InPieces(c.in_dialog));
    road.Wait(2s);
    road.host.types_into_transcript = true;
    Write(InPieces(c.in_transcript));
    road.End();
    EXPECT_EQ(road.Text(), c.text);
    EXPECT_EQ(road.host.typed, c.typed);
    for (const auto mode : {TranslationMode::kQuickTran, TranslationMode::kVirtualRealtime}) {
      AgainFromNotes(mode);
      EXPECT_EQ(road.Text(), c.text) << "from the notes";
    }
  }
}

/// The cable was out in mid-answer and in again in the midst of the next question.
TEST_F(Roads, WordsOnBothSidesOfAGapStandApart) {
  const struct {
    const char* strokes;
    const char* text;
  } cases[] = {
      {"-FRPBLGTS RED KAT / HROG STPH -FRPBLGTS TKOG", "A Red cat | Log? | A Dog"},
      {"SKWRAO RED / * KAT", "MR. SMITH:  Red | Cat"},
      {"RED / STKPWHR KAT", "Red | Q Cat"},
      {"/ RED KAT", "Red cat"},
      // Who goes on by hand has seen where the text ends.
      {"RED SPEL KAT / =0 HROG", "Red KAT log"},
      {"RED SPEL KAT / HROG SPEL TKOG", "Red KAT | LOG dog"},
  };
  for (const auto& c : cases) {
    const std::vector<std::string> strokes = InPieces(c.strokes);
    for (std::size_t crash = 0; crash <= strokes.size(); ++crash) {
      SCOPED_TRACE(testing::Message() << c.strokes << ", crash at " << crash);
      road.StartAgain();
      Write(std::span(strokes).first(crash));
      if (crash > 0) Crash(Log());
      if (crash % 2 != 0) Look();
      Write(std::span(strokes).subspan(crash));
      road.End();
      EXPECT_EQ(road.Text(), c.text);
      AgainFromNotes(TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), c.text) << "from the notes";
    }
  }
}

/// The name of somebody who has no entry yet.
TEST_F(Roads, ACrashPartsNoOutlineThatIsDefinedLater) {
  const std::vector<std::string> strokes = InPieces("RED TPOBGS TPOBG KAT");
  const std::span<const std::string> all(strokes);
  const DixEntry name{.key = EncodeStenoText(kStandardLayout, "TPOBGS/TPOBG"),
                      .text = "{S:MR. FOX}"};
  for (std::size_t cut = 1; cut <= all.size(); ++cut) {
    for (std::size_t logged = 1; logged <= cut; ++logged) {
      SCOPED_TRACE(testing::Message() << "crash at " << cut << ", logged " << logged);
      road.StartAgain();
      road.dictionary().DeleteEntry(name);
      Write(all.first(logged));
      const std::string log = Log();
      Write(all.subspan(logged, cut - logged));
      Crash(log);
      if (cut % 2 == 0) Look();
      Write(all.subspan(cut));
      road.End();
      road.dictionary().StoreEntry(name);
      AgainFromNotes(TranslationMode::kQuickTran);
      EXPECT_EQ(road.Text(), "Red | MR. FOX:  Cat");
    }
  }
}

/// Whoever writes on over lunch may begin the next sitting in the midst of another's answer.
TEST_F(Roads, ASittingGoesOnWithAnAnswerUnlessStrokesAreMissing) {
  for (const bool is_late : {false, true}) {
    road.StartAgain();
    road.Write("-FRPBLGTS RED KAT");
    road.End();
    if (is_late) road.PullCable();
    road.Write("TKOG -FRPBLGTS RED");
    road.End();
    const char* const text = is_late ? "A Red cat | Dog? | A Red" : "A Red cat dog. | A Red";
    EXPECT_EQ(road.Text(), text);
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text) << "from the notes";
  }
}

TEST_F(Roads, NotesGiveTheTextOfTheDay) {
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    const std::vector<std::string> strokes = RandomDay(random, run % 2 ? 12 : 60);
    SCOPED_TRACE(BeginRun(run) + InOneLine(strokes));
    // Each pause ends a division.
    road.user.settings.translation.division_interval = run % 4 == 0 ? 15 : 0;
    pause = run % 4 == 0 ? 16min : 1min;
    const std::string live = Live(strokes);
    for (const auto mode : {TranslationMode::kQuickTran, TranslationMode::kTranAndEdit,
                            TranslationMode::kVirtualRealtime}) {
      EXPECT_EQ(live, AgainFromNotes(mode)) << static_cast<int>(mode);
    }
    road.KeepParagraphs();
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran)) << "in place of the earlier text";
    road.earlier_paragraphs = nullptr;
  }
}

/// Nobody has done anything by hand, though an entry may begin or delete as another one does.
TEST_F(Roads, ADayThatNobodyHasEditedComesAgainFromItsNotes) {
  road.Define(R"(
      */* = {DELETE}
      RO/RO = {--}
      PRO = {.}{Q}
      KHO/SKWRAO = {P}(Pause.){S:THE COURT}
      HAEU = {S:MR. DOE}{P}five
  )");
  for (const auto& [strokes, text] : std::vector<std::pair<std::string, std::string>>{
           {"STPH PRO PWHROBG RO RO KAT TK-LT TK-LT * *", "? | I certify | the above. | Q"},
           {"KHO KAT KHO SKWRAO STPH PWO", "THE COURT:  Cat. | (Pause.) | THE COURT:  ? | "},
           {"KAT HAEU", "Cat | MR. DOE: | Five"}}) {
    Live(InPieces(strokes));
    EXPECT_EQ(road.Text(), text);
    road.KeepParagraphs();
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text) << "from the notes";
    road.earlier_paragraphs = nullptr;
  }
}

TEST_F(Roads, BurstsGiveTheTextOfSingleStrokes) {
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    const std::vector<std::string> strokes = RandomDay(random, 60);
    SCOPED_TRACE(BeginRun(run) + InOneLine(strokes));
    const std::string live = Live(strokes);
    road.StartAgain();
    road.Begin();
    for (const std::string& stroke : strokes) {
      if (!IsStroke(stroke)) {
        // What came before has been read by then.
        for (std::size_t i = 0; i < strokes.size(); ++i) road.Wait(0ms);
        Write({&stroke, 1});
      } else {
        road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, stroke), 0));
        if (random() % 8 == 0) road.Wait(10ms);
      }
    }
    road.End();
    EXPECT_EQ(live, Result());
  }
}

// The machine has kept what follows, or somebody goes on after a pause.
TEST_F(Roads, ACrashChangesNothing) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    const std::vector<std::string> strokes = RandomDay(random, 40);
    const std::span all(strokes);
    const std::size_t cut = random() % strokes.size();
    std::size_t logged = cut - std::min<std::size_t>(cut, random() % 6);
    // What somebody chooses is in the log at once.
    for (std::size_t i = logged; i < cut; ++i) {
      if (strokes[i].front() == kChoice) logged = i + 1;
    }
    SCOPED_TRACE(BeginRun(run) + InOneLine(all.first(logged)) + "| " +
                 InOneLine(all.subspan(logged, cut - logged)) + "| " + InOneLine(all.subspan(cut)));
    const bool pauses = random() % 2 == 0;
    enum Way { kWithoutCrash, kCrash, kCrashAndLook, kCrashAndAppend, kLogOut, kLogOutAndAppend };
    const auto write = [&](Way way) {
      road.StartAgain();
      Write(all.first(logged));
      const std::string log = Log();
      Write(all.subspan(logged, cut - logged));
      // Whoever starts anew doesn't expect that testimony is typed away.
      if (IsForTyping(road.session()->stroke_mode())) road.session()->LeaveStrokeMode();
      if (way >= kLogOut) {
        road.session()->AwaitReturn();
        road.End();
      } else if (way != kWithoutCrash) {
        Crash(log);
      }
      if (way == kCrashAndLook) Look();
      if (way == kCrashAndAppend || way == kLogOutAndAppend)
        road.Begin(TranslationMode::kQuickTran);
      if (way != kWithoutCrash) road.Begin();
      if (pauses) road.Wait(2s);
      Write(all.subspan(cut));
      road.End();
      return Result();
    };
    const std::string live = write(kWithoutCrash);
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
    for (const Way way : {kCrash, kCrashAndLook, kCrashAndAppend, kLogOut, kLogOutAndAppend}) {
      EXPECT_EQ(live, write(way)) << way;
      EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran)) << way;
    }
  }
}

/// Earlier versions kept the notes of cases together with those of all other jobs.
TEST_F(Roads, ACaseTakesItsNotesIntoItsOwnFolder) {
  Live(InPieces("KAT -FPLT"));
  ASSERT_TRUE(road.document().Get<Saving>().Finish(false));
  road.user.SetNamedFolder("JOB", road.folder.path());
  road.user.SetNamedFolder("NOT", road.folder.path());
  for (const char* const name : {"Lee", "Poe"}) {
    const std::filesystem::path transcript = road.folder / (std::string(name) + "/job.qvx");
    std::filesystem::create_directory(transcript.parent_path());
    CEngDoc document(road.user);
    if (name == std::string("Poe")) std::filesystem::rename(road.document().GetPath(), transcript);
    ASSERT_TRUE(OnOpenDocument(document, transcript));
    EXPECT_EQ(PathExists(transcript.parent_path() / "job.not"), name == std::string("Poe"));
  }
}

/// Jobs whose files are read again after each crash.
class Crashes : public Roads {
 protected:
  ~Crashes() override { SetFileFault({}); }
  Saving& saving() const { return road.document().Get<Saving>(); }

  void RemoveLogs() {
    for (const auto& log : FindFiles(road.user.ResolveFolder("LOG"), ".*.elg")) {
      std::filesystem::remove(log);
    }
  }
  void BeginJob() {
    road.StartAgain();
    RemoveLogs();
    std::filesystem::remove(road.document().GetPath());
    ASSERT_TRUE(saving().Finish(false));
    road.Begin();
    saving().Wait();
  }
  /// The program dies when the transcript and its change log have taken so many steps of writing.
  /// The notes have all strokes.
  void WriteAndCrash(std::span<const std::string> strokes, int steps, unsigned saves_every = 99) {
    std::atomic<int> left = steps;
    SetFileFault([&left](std::string_view, const std::filesystem::path& file) {
      return (file.extension() == ".elg" || file.stem() == "job") && left-- <= 0;
    });
    if (road.session() == nullptr) road.Begin();
    saving().Wait();
    for (std::size_t i = 0; i < strokes.size(); ++i) {
      Write(strokes.subspan(i, 1));
      if (i % saves_every == saves_every - 1) saving().StartFullSave(false);
      saving().Wait();
    }
    road.Crash();
    road.OpenAgain();
    saving().Wait();
    SetFileFault({});
  }
  void OpenForReader() {
    TranslateInterrupted(road.document(), road.notes_path(), road.host);
    saving().Wait();
  }
};

TEST_F(Crashes, LeaveForTheNextWhatTheTextDoesNotTell) {
  for (const char* const day :
       {"WO RED | KAT | HROG", "KO RED | KAT | TKOG", "RED KW | RED | KW KAT",
        "RED SPEL | KAT | RED", "RED | KAT | HROG"}) {
    const std::vector<std::string> parts = SplitString(day, '|');
    std::string strokes = day;
    ReplaceAll(strokes, "| ", "");
    const std::string live = Live(InPieces(strokes));
    for (int steps = 0; steps < 2; ++steps) {
      SCOPED_TRACE(std::string(day) + " " + std::to_string(steps));
      BeginJob();
      road.Write(parts[0]);
      saving().Wait();
      WriteAndCrash(InPieces(TrimBlanks(parts[1])), 0);
      OpenForReader();
      WriteAndCrash({}, steps);
      road.Write(parts[2]);
      road.End();
      EXPECT_EQ(live, Result());
    }
  }
}

/// Somebody has copied what he saw of the job from the broken computer.
TEST_F(Crashes, LoseNothingWithoutTheChangeLog) {
  const std::string live = Live(InPieces("KAT -FPLT RED TKOG -FPLT"));
  BeginJob();
  for (const char* const sitting : {"KAT -FPLT", "RED TKOG -FPLT"}) {
    road.Write(sitting);
    saving().Wait();
    road.Crash();
    RemoveLogs();
    road.OpenAgain();
    OpenForReader();
    road.Begin();
    saving().Wait();
  }
  road.End();
  EXPECT_EQ(live, Result());
}

/// A virus scanner takes the transcript away, or the power cut leaves zeros where the notes begin.
TEST_F(Crashes, LoseNothingWithoutTheTranscriptOrTheBeginningOfTheNotes) {
  road.prompts.Answer(0, Answer::kYes);
  const std::string live = Live(InPieces("KAT -FPLT RED TKOG -FPLT KAT RED -FPLT"));
  for (const bool has_transcript : {false, true}) {
    SCOPED_TRACE(has_transcript);
    BeginJob();
    saving().Claim();
    road.Write("KAT -FPLT");
    saving().Wait();
    if (!has_transcript) std::filesystem::remove(road.document().GetPath());
    road.Write("RED TKOG -FPLT");
    saving().Wait();
    EXPECT_TRUE(PathExists(road.document().GetPath()));
    road.Crash();
    if (has_transcript) {
      std::fstream file(road.notes_path(), std::ios::in | std::ios::out | std::ios::binary);
      file.write(std::string(40, '\0').data(), 40);
    }
    road.OpenAgain();
    road.Begin();
    road.Write("KAT RED -FPLT");
    road.End();
    EXPECT_EQ(live, Result());
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
  }
}

TEST_F(Crashes, InARowChangeNothing) {
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::vector<std::string> strokes = RandomDay(random, 20);
    std::erase_if(strokes, [](const std::string& stroke) {
      // What types keys ends with a crash, and a choice is on the disk at once.
      return stroke.front() == kChoice || stroke == "KAOE" || stroke == "KREBGT";
    });
    std::string told = BeginRun(run);
    const std::string live = Live(strokes);
    BeginJob();
    std::span<const std::string> rest(strokes);
    for (int crashes = 1 + random() % 3; crashes > 0; --crashes) {
      const std::size_t count = std::min<std::size_t>(rest.size(), random() % 6);
      const int steps = random() % 8;
      WriteAndCrash(rest.first(count), steps, 1 + random() % 8);
      told += InOneLine(rest.first(count)) + "X" + std::to_string(steps) + " ";
      rest = rest.subspan(count);
      if (random() % 4 == 0) road.clock.SetTimeOfDay(random() % 24, random() % 60);
      if (random() % 2 == 0) {
        OpenForReader();
        told += "looks ";
      }
    }
    SCOPED_TRACE(told + InOneLine(rest));
    road.Begin();
    Write(rest);
    road.End();
    EXPECT_EQ(live, Result());
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
  }
}

TEST_F(Roads, ACrashLeavesOpenWhatTheTextDoesNotTell) {
  for (const char* const cut : {"RED | KAT",
                                "RED -FPLT | KAT",
                                "RED KW KAT | TKOG KW RED",
                                "STKPWHR RED | -FRPBLGTS KAT",
                                "SKWRAO RED STKPWHR | KAT",
                                "STKPWHR SPEL | KAT HROG",
                                "RED STKPWHR SPEL | KAT HROG",
                                "RED KAT -FRPBLGTS SPEL | * KAT HROG",
                                "RED KPA | KPA SPEL HROG | KAT SPEL RED",
                                "RED KP | KAT KAT",
                                "RED KW KW | KAT KW TKOG",
                                "RED PWHROBG | KAT",
                                "RED WO KAT | KAT RED WO TKOG",
                                "KO RED | KAT KAO RED",
                                "RED KAT TKOG | * HROG",
                                "RED STKPWHR KAT | * * TKOG",
                                "RE W-PB KPA | KPA",
                                "RED KP KAT | * TKOG",
                                "RED HAU | KAT",
                                "KO RED SPEL RED KAT HROG TKOG RED | * * * * KAT",
                                "RED HAU KAT | * TKOG",
                                "RED HAU KAT | * * TKOG",
                                "WO RED KAT WO * * | TKOG",
                                "WO RED KAT WO * * | KAT TKOG"}) {
    SCOPED_TRACE(cut);
    std::string strokes = cut;
    ReplaceAll(strokes, "| ", "");
    const std::string live = Live(InPieces(strokes));
    road.StartAgain();
    for (const std::string& part : SplitString(cut, '|')) {
      if (road.session() != nullptr) Crash(Log());
      road.Write(part);
    }
    road.End();
    EXPECT_EQ(live, Result());
  }
}

/// A machine that keeps its strokes until somebody asks for them.
class KeepingWriter : public CWriter {
 public:
  using CWriter::SetOlder;

  KeepingWriter() { BeginAt(0); }
  void Answer(const char* steno = "") {
    const std::string keys = EncodeStenoText(kStandardLayout, steno);
    for (int i = 0; i < static_cast<int>(keys.size() / kKeyBytes); ++i) {
      AddKeptStrokes({KeysAt(keys, i)}, strokes_++);
    }
    SetCaughtUp();
  }

 private:
  std::int64_t strokes_ = 0;
};

TEST_F(Roads, AnOutlineGoesOnInWhatTheMachineHasKept) {
  KeepingWriter* machine = nullptr;
  road.host.make_writer = [&] {
    auto made = std::make_unique<KeepingWriter>();
    machine = made.get();
    return made;
  };
  constexpr struct {
    bool crashes;
    std::chrono::seconds unheard;
    const char* kept;
    const char* text;
  } kCases[] = {
      {true, 5s, "HROG", "Red catalog"},  {true, 5s, "*/TKOG", "Red dog"},
      {true, 5s, "", "Red cat log"},      {true, 15s, "HROG", "Red cat log"},
      {false, 5s, "HROG", "Red catalog"}, {false, 5s, "*/TKOG", "Red dog"},
      {false, 5s, "", "Red cat log"},     {false, 15s, "HROG", "Red cat log"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(testing::Message() << c.crashes << c.unheard.count() << c.kept);
    road.StartAgain();
    road.Begin();
    machine->Answer("RED/KAT");
    road.Wait(10ms);
    if (c.crashes) {
      road.Crash();
      road.Begin();
    }
    road.Wait(c.unheard);
    machine->Answer(c.kept);
    road.Wait(10ms);
    if (*c.kept == 0) machine->Answer("HROG");
    road.End();
    EXPECT_EQ(road.Text(), c.text);
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), c.text);
  }
}

/// Nobody is sent what the machine held at first, but the text is the same.
TEST_F(Roads, LiveStrokesGoOnBehindThoseThatTheMachineHeld) {
  ReceiverHost attorney;
  attorney.Connect(road.user);
  road.host.live_outputs = attorney.outputs();
  KeepingWriter* machine = nullptr;
  std::int64_t held = 0;
  road.host.make_writer = [&] {
    auto made = std::make_unique<KeepingWriter>();
    machine = made.get();
    machine->SetOlder(0, held);
    return made;
  };
  const auto write = [&](const std::vector<std::string>& strokes) {
    road.StartAgain();
    road.Begin();
    for (const std::string& stroke : strokes) {
      machine->Answer(stroke.c_str());
      road.Wait(200ms);
    }
    road.End();
    return Result();
  };
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::vector<std::string> strokes = RandomDay(random, 8);
    std::erase_if(strokes, std::not_fn(IsStroke));
    const int kept = 1 + static_cast<int>(random() % 3);
    SCOPED_TRACE(BeginRun(run) + std::to_string(kept) + " of " + InOneLine(strokes));
    held = 0;
    const std::string live = write(strokes);
    held = kept;
    EXPECT_EQ(live, write(strokes));
    // A delete stroke behind a command finds no trace of that in the notes.
    if (std::ranges::find(strokes, "*") != strokes.end()) continue;
    road.Retranslate();
    road.Begin(TranslationMode::kQuickTran);
    EXPECT_EQ(live, Result());
  }
}

/// Whoever has clicked on a word before she goes off the record has seen where it ends.
TEST_F(Roads, AnOutlineEndsWhereOutputIsSwitched) {
  ReceiverHost attorney;
  attorney.Connect(road.user);
  road.host.live_outputs = attorney.outputs();
  for (const bool clicks : {false, true}) {
    SCOPED_TRACE(clicks);
    road.StartAgain();
    road.Write("KAT");
    if (clicks) road.session()->WriteWaitingWords();
    road.session()->SetSendingOutput(false);
    road.Write("HROG");
    road.End();
    EXPECT_EQ(road.Text(), "Cat log");
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), "Cat log") << "from the notes";
  }
}

/// She is a stroke late, or switches in the midst of a number, a spelled name or a quotation. Only
/// outlines end there, as by a pause.
TEST_F(Roads, TheTextIsTheSameWhereverOutputIsSwitched) {
  ReceiverHost attorney;
  attorney.Connect(road.user);
  road.host.live_outputs = attorney.outputs();
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::vector<std::string> strokes = RandomDay(random, run % 2 ? 12 : 60);
    std::erase_if(strokes, [](const std::string& stroke) {
      return stroke == "*" || stroke == "TK-LT" || !IsStroke(stroke);
    });
    SCOPED_TRACE(BeginRun(run) + InOneLine(strokes));
    std::vector<bool> switches(strokes.size());
    for (std::size_t i = 0; i < switches.size(); ++i) switches[i] = random() % 4 == 0;
    const auto write = [&](const std::function<void()>& change) {
      road.StartAgain();
      road.Begin();
      for (std::size_t i = 0; i < strokes.size(); ++i) {
        if (switches[i]) change();
        Write({&strokes[i], 1});
      }
      road.End();
      return Result();
    };
    bool is_on = true;
    const std::string text = write([&] { road.Wait(pause); });
    EXPECT_EQ(text, write([&] { road.session()->SetSendingOutput(is_on = !is_on); }));
    EXPECT_EQ(text, AgainFromNotes(TranslationMode::kQuickTran)) << "from the notes";
  }
}

TEST_F(Roads, WhoOpensAnInterruptedJobFindsAllOfItOnce) {
  const auto crash = [this](const char* logged, const char* lost) {
    road.StartAgain();
    road.Write(logged);
    const std::string log = Log();
    road.Write(lost);
    Crash(log);
    Look();
  };
  crash("RED KAT", "HROG TKOG");
  EXPECT_EQ(road.Text(), "Red catalog dog");
  crash("RED", "W-PB HUPB");
  EXPECT_EQ(road.Text(), "Red 100");
  crash("RED SPEL", "KAT");
  EXPECT_EQ(road.Text(), "Red KAT");

  // However much it is, the last outline stays open.
  std::string lost;
  for (int i = 0; i < 11; ++i) lost += "RED KAT ";
  crash("RED", lost.c_str());
  EXPECT_TRUE(road.Text().ends_with(" red cat"));
  road.Write("HROG");
  road.End();
  EXPECT_TRUE(road.Text().ends_with(" red catalog"));

  // Behind words that somebody has added there, no outline goes on.
  crash("RED", "KAT");
  {
    CDocHandle end(road.document());
    end.MoveToDocumentEnd();
    InsertText(end, std::string(", he said,"));
  }
  road.Write("HROG");
  road.End();
  EXPECT_EQ(road.Text(), "Red cat, he said, log");
  AgainFromNotes(TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "Red cat log");

  // What somebody takes out then stays out.
  crash("RED KAT", "TKOG HROG");
  CDocHandle end(road.document());
  end.MoveToDocumentEnd();
  end.MoveChars(-4);
  DeleteChars(end, 4);
  Look();
  EXPECT_EQ(road.Text(), "Red cat dog");
  road.Write("RED");
  road.End();
  EXPECT_EQ(road.Text(), "Red cat dog red");
}

TEST_F(Roads, WhoReadsAnInterruptedJobWithoutAWindowLeavesItAsItIs) {
  road.StartAgain();
  road.Write("RED KAT");
  const std::string log = Log();
  road.Write("HROG TKOG STPH SPEL KAT");
  Crash(log);
  const std::filesystem::path file = road.document().GetPath();
  ASSERT_TRUE(SavingJob(TakeSnapshot(road.document())).WriteTo(file).file);
  road.registry.hooks.copy_with_last_words = [this](const CEngDoc& document) {
    return CopyWithLastWords(document, road.notes_path(), road.host);
  };
  const auto read = [&] {
    auto transcript = OpenForReading(file);
    const std::string text = WStringToStdString(transcript->GetFirstParagraph().GetPlainText());
    EXPECT_TRUE(CloseAfterReading(transcript));
    return text;
  };
  const auto files = [&] {
    std::string transcript, notes;
    EXPECT_TRUE(ReadWholeFile(file, transcript) && ReadWholeFile(road.notes_path(), notes));
    return transcript + notes;
  };
  const auto count_uses = [&] {
    DixEntry dog{.key = EncodeStenoText(kStandardLayout, "TKOG")};
    road.dictionary().Lookup(dog);
    return dog.use_count;
  };
  const int uses = count_uses();
  const std::string whole = read();
  EXPECT_EQ(whole, "Red catalog dog?  KAT");
  // Its first opening has named its dictionary.
  const std::string before = files();
  EXPECT_EQ(read(), whole);
  EXPECT_TRUE(before == files());
  EXPECT_EQ(count_uses(), uses);

  // Also beside another job's session, which keeps what it has for itself.
  CEngDoc other(road.user);
  other.SetPath(road.folder / "other.qvx");
  const TranslationRequest request{.mode = TranslationMode::kRealtime,
                                   .notes = road.folder / "other.not"};
  ASSERT_TRUE(BeginTranslation(other, request, road.host));
  CDixDoc& own = *GetTranslationSession(other)->session_dictionary();
  Road::Define(own, "TKOG = wolf");
  EXPECT_EQ(read(), whole);
  DixEntry wolf{.key = EncodeStenoText(kStandardLayout, "TKOG")};
  EXPECT_TRUE(own.Lookup(wolf));
  DetachRealtime(other);

  // What a session is just writing isn't lost.
  road.Begin();
  EXPECT_EQ(CopyWithLastWords(road.document(), road.notes_path(), road.host), nullptr);
  road.End();
  EXPECT_EQ(road.Text(), whole);
}

TEST_F(Roads, WhoMayOnlyReadAnInterruptedJobFindsAllOfItToo) {
  road.Write("RED KAT");
  const std::string log = Log();
  road.Write("TKOG STPH");
  Crash(log);
  road.document().DisableSaving();
  std::string before, after;
  ASSERT_TRUE(ReadWholeFile(road.notes_path(), before));
  TranslateInterrupted(road.document(), road.notes_path(), road.host);
  EXPECT_EQ(road.Text(), "Red cat dog?");
  EXPECT_TRUE(road.document().changes().empty());
  ASSERT_TRUE(ReadWholeFile(road.notes_path(), after));
  EXPECT_TRUE(before == after);
}

TEST_F(Roads, APauseEndsAnOutline) {
  Live(InPieces("RED KAT ... HROG TKOG"));
  EXPECT_EQ(road.Text(), "Red cat log dog");
  AgainFromNotes(TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "Red cat log dog");
  // A writer's own notes don't tell.
  road.StartAgain();
  road.TranslateNotes("RED KAT @10:00:00 HROG TKOG");
  EXPECT_EQ(road.Text(), "Red catalog dog");
}

/// A machine that keeps nothing never brings the rest of an outline that a crash has cut.
TEST_F(Roads, AWordDoesNotWaitForAStrokeThatACrashHasTaken) {
  const std::function<void()> ways[] = {[&] {
                                          road.Begin();
                                          road.Wait(2s);
                                          EXPECT_EQ(road.Text(), "Red cat");
                                        },
                                        [&] { road.clock.Advance(1h); }};
  for (const std::function<void()>& pause : ways) {
    road.StartAgain();
    road.Write("RED KAT");
    road.Crash();
    pause();
    road.Write("HROG TKOG");
    road.End();
    EXPECT_EQ(road.Text(), "Red cat log dog");
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), "Red cat log dog");
  }
}

/// An entry may have begun the paragraph that the next one has changed.
TEST_F(Roads, DeleteStrokesReachBothOverLunch) {
  road.Define("PAUS = {Q}{|-}{P}\nPWAOEU = (Pause.){S:MR. DOE}{.}");
  road.Write("PAUS PWAOEU");
  road.End();
  road.Write("* * KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Cat");
}

TEST_F(Roads, APrefixWaitsForItsWordOverLunch) {
  for (const std::string prefix : {"{re^}", "re{^}"}) {
    road.Define("RE = " + prefix);
    road.StartAgain();
    road.Write("RED RE");
    road.End();
    road.Write("TKOG RED");
    road.End();
    EXPECT_EQ(road.Text(), "Red redog red") << prefix;
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), "Red redog red") << prefix << " from the notes";
  }
}

TEST_F(Roads, ASentenceGoesOnOverLunchAsItBegan) {
  StringList& rules = road.user.List(SettingsList::kEntryFormat);
  rules.push_back("{Mr.}={/\"Mr./?TTL}");
  SortSettingsLines(rules);
  const std::pair<std::vector<std::string>, std::vector<std::string>> cases[] = {
      {{"dog", "Exhibit No."}, {"twelve", "cat"}},
      {{"dog", "5 p.m."}, {"and", "cat"}},
      {{"dog", "5 p.m.", "{.}"}, {"and", "cat"}},
      {{"dog", "{Mr.}"}, {"and", "cat"}},
      {{"dog", "cat"}, {"five", "five", "cat"}},
      {{"they", "left", "at"}, {"two", "ten", "cat"}},
      {{"{Q}", "what", "time", "was", "that", "{A}"}, {"ten", "fifteen", "cat"}},
      {{"{Q}", "can", "you"}, {"tell", "us", "how", "many", "men", "you", "saw", "{A}", "two"}},
      // Whoever speaks next has no stroke of his own.
      {{"{P}(Recess taken.){S:MR. DOE}"}, {"{Q}", "cat"}},
      {{"dog", "{.}{Q}"}, {"{S:MR. DOE}", "cat"}},
      {{"{P}(On the record.){N}"}, {"{Q}", "cat"}},
      {{"{--}{A}"}, {"{P}(Pause.){N}", "cat"}},
      {{"{A}", "dog{C}"}, {"cat", "{Q}", "dog"}},
      // The first one is cut short before she asks.
      {{"{Q}", "{S:MS. ROE}", "{S:MR. DOE}"}, {"{Q}", "cat"}},
  };
  for (const auto& [morning, afternoon] : cases) {
    std::string texts[2];
    for (const bool has_lunch : {false, true}) {
      road.StartAgain();
      road.WriteEntries(morning);
      if (has_lunch) road.End();
      road.WriteEntries(afternoon);
      road.End();
      texts[has_lunch] = road.Text();
    }
    EXPECT_EQ(texts[1], texts[0]);
  }
}

TEST_F(Roads, ANumberFollowsTheWordThatAGlobalHasWritten) {
  for (const std::string word : {"by", "at"}) {
    road.StartAgain();
    road.WriteEntries({"they", "left"});
    road.Write("TPH-S");
    road.Wait(2s);
    RunGlobalTask(road.document(),
                  StenoGlobal({.key = EncodeStenoText(kStandardLayout, "TPH-S"), .text = word}));
    road.WriteEntries({"eight", "fifteen"});
    road.End();
    EXPECT_EQ(road.Text(), "They left " + word + " 8:15");
  }
}

TEST_F(Roads, TheWitnessAnswersAByLinesQuestionOverLunch) {
  road.user.settings.translation.answer_to_witness = true;
  road.Define("PWAOEU = {Q}{S:MR. ZANE}");
  road.Define("A*PB = {A}");
  for (const bool has_lunch : {false, true}) {
    road.StartAgain();
    road.Write("PWAOEU RED");
    if (has_lunch) road.End();
    road.Write("A*PB TKOG");
    road.End();
    EXPECT_EQ(road.Text(), "Q     (By Mr. Zane:) Red? | A Dog") << has_lunch;
  }
}

TEST_F(Roads, TwoSittingsAreOneDay) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    const std::vector<std::string> strokes = RandomDay(random, 40);
    const std::span all(strokes);
    const std::size_t cut = random() % strokes.size();
    SCOPED_TRACE(BeginRun(run) + InOneLine(all.first(cut)) + "| " + InOneLine(all.subspan(cut)));
    road.user.settings.translation.final_block = run % 2 ? "certificate" : "";
    road.StartAgain();
    Write(all.first(cut));
    // The system may have ended the program in the midst of it.
    if (run % 3 == 0 && road.session() != nullptr) road.session()->AwaitReturn();
    road.End();
    if (run % 4 == 0) AgainFromNotes(TranslationMode::kQuickTran);
    Write(all.subspan(cut));
    road.End();
    const std::string live = Result();
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
  }
}

/// While she writes, over lunch or after a crash, somebody corrects who was speaking or asking.
TEST_F(Roads, LiveTextGoesOnWithWhoeverSpeaksNow) {
  road.user.settings.translation.auto_by = true;
  road.Define("PWAOEU = {S:MR. ZANE}{Q}");
  const std::function<void()> ways[] = {[&] { road.session()->WriteWaitingWords(); },
                                        [&] { road.End(); },
                                        [&] {
                                          Crash(Log());
                                          Look();
                                        }};
  for (const std::function<void()>& interrupt : ways) {
    for (const std::string examiner : {"MS. LEE", "MR. NEW"}) {
      SCOPED_TRACE(testing::Message() << &interrupt - ways << examiner);
      road.StartAgain();
      road.Write("PWAOEU KAT SKWRAO");
      interrupt();
      CDocHandle at(road.document());
      at.MoveToDocumentEnd();
      SetSpeakerLabel(at, u"MS. LEE");
      road.Write("RED");
      interrupt();
      CEngDoc& document = road.document();
      const std::u16string by_line = StdStringToWString("BY " + examiner + ":");
      document.GetFirstParagraph().SetLabel(FindOrAddLabel(document, by_line));
      if (road.session()) road.session()->KeepCorrectedSpeakers();
      road.Write("STKPWHR TKOG");
      road.End();
      EXPECT_EQ(road.Text(), "BY " + examiner + ": | Q Cat? | MS. LEE:  Red. | Q     (By " +
                                 CapitalizeWordStarts(examiner) + ":) Dog");
    }
  }
}

/// Whoever types "(Pause.)" interrupts the questions there as a stroke does, and nowhere else.
TEST_F(Roads, AQuestionNamesWhoAsksBehindWhatHasInterruptedHim) {
  road.user.settings.translation.auto_by = true;
  road.Define("PWAOEU = {S:MR. ZANE}{Q}");
  for (const bool is_above : {false, true}) {
    road.StartAgain();
    road.Write("PWAOEU KAT -FRPBLGTS RED STKPWHR KAT -FRPBLGTS RED");
    road.session()->WriteWaitingWords();
    CDocHandle at(road.document());
    if (!is_above) at.MoveToDocumentEnd();
    at.MoveToParagraphEnd();
    SplitParagraph(at);
    ApplyFormat(at, kParentheticalFormat);
    InsertTypedText(at, u"(Pause.)", kTypedText);
    road.Write("STKPWHR TKOG");
    road.End();
    EXPECT_THAT(road.Text(), testing::EndsWith(is_above ? "A Red. | Q Dog" : "(By Mr. Zane:) Dog"));
  }
}

TEST_F(Roads, AQuestionKeepsItsMarkOverLunch) {
  road.Define("TKEU = did you\nP*PL = {#T}p.m.");
  for (const char* const block : {"", "certificate"}) {
    road.user.settings.translation.final_block = block;
    road.StartAgain();
    road.Write("STKPWHR TKEU RED TPO P*PL");
    road.End();
    road.Write("-FRPBLGTS KAT");
    road.End();
    EXPECT_THAT(road.Text(), testing::StartsWith("Q Did you red 5:00 p.m.? | A Cat"));
  }
}

/// No word of them shows then, and the mark before the closing block depends on it, too.
TEST_F(Roads, AGlobalReachesStrokesThatWereTakenForMarksAndParagraphs) {
  TranslationSettings& settings = road.user.settings.translation;
  settings.fix_misstrokes = settings.quote_tuck = true;
  settings.final_block = "certificate";
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"-FRPBLGTS KAT KWR -FPLT STKPWHR TKOG", "KWR"},
      {"SKWRAO STKPWHR RED KHO KAT STKPWHRA STKPWHR TKOG", "STKPWHRA"},
      {"-FRPBLGTS KAT TPHR", "TPHR"},
      {"STKPWHR KAT STPHR TKOG", "STPHR"}};
  for (const auto& [strokes, outline] : kCases) {
    SCOPED_TRACE(strokes);
    const DixEntry entry{.key = EncodeStenoText(kStandardLayout, outline), .text = "ago"};
    std::string known_later;
    for (const bool is_known : {false, true}) {
      if (!is_known) road.dictionary().DeleteEntry(entry);
      road.StartAgain();
      road.Write(strokes);
      road.End();
      if (!is_known) road.dictionary().StoreEntry(entry);
      if (!is_known) RunGlobalTask(road.document(), StenoGlobal(entry));
      std::string text = road.Text();
      road.Write("RED");
      road.End();
      text += " || " + road.Text();
      if (is_known) {
        EXPECT_EQ(known_later, text);
      }
      known_later = text;
    }
  }
}

/// Names are given just when somebody begins to speak, while speakers and outlines still wait.
TEST_F(Roads, AGlobalGivesTheSameTextWheneverItComes) {
  road.user.settings.translation.fix_misstrokes = true;
  road.Define("STH-F = {S:ATTORNEY 1}");
  constexpr struct {
    const char* strokes;
    const char* outline;
    const char* text;
  } kCases[] = {
      // A word in front of a speaker whose stroke was a slip, and that slip itself
      {"STKPWHR KAT -FRPBLGTS TPHR -FPLT STH-FR STKPWHR KAT", "TPHR", "Webb"},
      {"STKPWHR KAT -FRPBLGTS RED STH-FR STKPWHR KAT", "STH-FR", "{S:MS. ROE}"},
      // Somebody else speaks at once.
      {"STKPWHR KAT SKWRAO KHO RED", "SKWRAO", "{S:MS. ROE}"},
      {"STKPWHR KAT -FRPBLGTS TPHR SKR SPWR RED", "TPHR/SKR/SPWR", "Kowalski"},
  };
  for (const auto& each : kCases) {
    const DixEntry entry{.key = EncodeStenoText(kStandardLayout, each.outline), .text = each.text};
    DixEntry before = entry;
    before.text.clear();
    road.dictionary().Lookup(before, CDixDoc::kCopyText);
    const std::vector<std::string> strokes = InPieces(each.strokes);
    std::string known;
    for (std::size_t moment = 0; moment <= strokes.size(); ++moment) {
      road.StartAgain();
      before.text.empty() ? void(road.dictionary().DeleteEntry(entry))
                          : void(road.dictionary().StoreEntry(before));
      for (std::size_t i = 0; i <= strokes.size(); ++i) {
        if (i == moment) {
          road.dictionary().StoreEntry(entry);
          RunGlobalTask(road.document(), StenoGlobal(entry));
        }
        if (i < strokes.size()) road.Write(strokes[i]);
      }
      road.End();
      if (moment == 0) known = road.Text();
      EXPECT_EQ(road.Text(), known) << each.strokes << ", before stroke " << moment;
    }
  }
}

/// Their paragraph goes then, and he waits for his first word while the text above is searched.
TEST_F(Roads, AGlobalThatLeavesNothingOfTheLastWordsNamesWhoSpeaks) {
  road.Write("STKPWHR KAT -FRPBLGTS TPWOUPB TPWOUPB");
  road.session()->WriteWaitingWords();
  GlobalRun global =
      StenoGlobal({.key = EncodeStenoText(kStandardLayout, "TPWOUPB"), .text = "{S:MS. ROE}"});
  global.both_ways = true;
  CDocHandle end(road.document());
  end.MoveToDocumentEnd();
  RunGlobalTask(end, global);
  road.Write("RED");
  road.End();
  EXPECT_EQ(road.Text(), "Q Cat? | MS. ROE:  Red");
}

/// A global may name somebody hours above the live end, or change the last words of a job that was
/// interrupted and opened.
TEST_F(Roads, AGlobalLeavesQuestionsToWhoeverAsksThem) {
  road.user.settings.translation.auto_by = true;
  const auto define = [this](const char* text) {
    const std::string key = EncodeStenoText(kStandardLayout, "TPHR");
    RunGlobalTask(road.document(), StenoGlobal({.key = key, .text = text}));
  };
  road.Write("TPHR STKPWHR KAT -FRPBLGTS");
  for (int i = 0; i < 600; ++i) road.Write("RED");
  road.Write("KHO KAT");
  define("{S:MS. ROE}");
  road.Write("STKPWHR HROG");
  road.End();
  EXPECT_THAT(road.Text(), testing::EndsWith("THE COURT:  Cat. | Q     (By Ms. Roe:) Log"));

  road.StartAgain();
  road.Write("KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT KAT -FPLT TPHR SKWRAO STKPWHR");
  Crash(Log());
  Look();
  define("Webb");
  road.Write("KHO RED");
  road.End();
  EXPECT_THAT(road.Text(), testing::EndsWith("Webb | BY MR. SMITH: | THE COURT:  Red"));
}

/// A stop is a pause: the next stroke means what it would have meant without.
TEST_F(Roads, AStopChangesNothing) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::vector<std::string> strokes = RandomDay(random, 40);
    std::ranges::replace(strokes, kGap, "KAT");
    const std::span all(strokes);
    const std::size_t cut = random() % strokes.size();
    // Whoever is to speak when an entry ends, and doesn't, is the hardest to tell from the text.
    if (cut > 0 && random() % 2 == 0) {
      strokes[cut - 1] = kComposed[0];
      strokes[cut] = kComposed[1];
    }
    SCOPED_TRACE(BeginRun(run) + InOneLine(all.first(cut)) + "| " + InOneLine(all.subspan(cut)));
    road.user.settings.translation.final_block = run % 2 ? "certificate" : "";
    enum Way { kPauses, kStops, kLooks, kStopsTwice, kCrashes };
    const auto write = [&](Way way) {
      road.StartAgain();
      Write(all.first(cut));
      road.session()->LeaveStrokeMode();
      road.Wait(2s);
      if (way != kPauses) road.End();
      if (way == kLooks) Look();
      if (way == kStopsTwice || way == kCrashes) road.Begin();
      if (way == kStopsTwice) road.End();
      if (way == kCrashes) Crash(Log());
      Write(all.subspan(cut));
      road.End();
      return Result();
    };
    const std::string live = write(kPauses);
    const Way way = std::array{kStops, kLooks, kStopsTwice, kCrashes}[run / 2 % 4];
    EXPECT_EQ(live, write(way)) << way;
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran)) << way;
  }
}

/// Whether a job is written live or from a machine's notes, its own notes have all of it.
TEST_F(Roads, NotesFromElsewhereAreTheJobsToo) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const auto card = road.folder / "card.not";
  constexpr TranslationMode kModes[] = {TranslationMode::kQuickTran, TranslationMode::kTranAndEdit};
  const auto translate = [&](const std::vector<std::string>& strokes, TranslationMode mode) {
    std::filesystem::remove(card);
    auto notes = road.registry.notes.Open(card);
    for (const std::string& stroke : strokes) {
      if (!IsStroke(stroke)) continue;
      const StenoKeys keys = KeysAt(EncodeStenoText(kStandardLayout, stroke), 0);
      notes->AppendStroke({{0, kStandardLayout, keys}, {}, 0});
    }
    road.registry.notes.Close(notes);
    BeginTranslation(road.document(), {.mode = mode, .notes = card}, road.host);
    while (road.session() != nullptr) road.Wait(10ms);
  };
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::string told = BeginRun(run);
    road.StartAgain();
    for (unsigned part = 2 + random() % 2; part > 0; --part) {
      const std::vector<std::string> strokes = RandomDay(random, 20);
      const bool is_live = random() % 2 == 0;
      told += InOneLine(strokes) + (is_live ? "| " : "(card) ");
      if (is_live) {
        Write(strokes);
        road.End();
      } else {
        translate(strokes, kModes[random() % 2]);
      }
    }
    SCOPED_TRACE(told);
    const std::string live = Result();
    for (const auto mode : kModes) {
      EXPECT_EQ(live, AgainFromNotes(mode)) << static_cast<int>(mode);
    }
  }
}

/// Strokes are read from the machine into the job's own notes, whose translation goes on where it
/// has ended or was stopped.
TEST_F(Roads, NotesThatHaveGrownAddWhatIsNew) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::string told = BeginRun(run);
    road.StartAgain();
    bool is_whole = true;
    for (unsigned part = 2 + random() % 2; part > 0; --part) {
      std::vector<std::string> strokes = RandomDay(random, 20);
      if (is_whole && random() % 3 == 0) {
        told += InOneLine(strokes) + "| ";
        Write(strokes);
        road.End();
        continue;
      }
      std::erase_if(strokes, std::not_fn(IsStroke));
      strokes.push_back("KAT");
      told += InOneLine(strokes) + "(read) ";
      road.AddNotes(InOneLine(strokes));
      road.Begin(TranslationMode::kTranAndEdit);
      is_whole = part == 1 || random() % 2 == 0;
      for (unsigned left = random() % 10; road.session() && (is_whole || left > 0); --left) {
        PumpTranslation(road.document());
      }
      is_whole = road.session() == nullptr;
      road.End();
    }
    SCOPED_TRACE(told);
    const std::string text = Result();
    EXPECT_EQ(text, AgainFromNotes(TranslationMode::kQuickTran));
  }
}

/// The last word of a sitting was a number, and the machine has kept what belongs to it.
TEST_F(Roads, NotesThatHaveGrownGoOnWithANumber) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.Write("KAT TPHO");
  road.End();
  road.AddNotes("TPHAO KAT");
  road.Begin(TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "Cat 40-foot cat");
}

TEST_F(Roads, NotesThatWereEditedAddOnlyWhatIsNew) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.Write("RED KAT TKOG KAT");
  road.End();
  auto notes = road.registry.notes.Open(road.notes_path());
  notes->TruncateStrokes(2);
  road.registry.notes.Close(notes);
  road.AddNotes("HROG RED");
  road.Begin(TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "Red cat dog cat log red");
}

/// Sittings, crashes, log-outs, somebody who looks, and strokes that are read from the machine.
TEST_F(Roads, ADayAsPeopleHaveItIsOneText) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::string told = BeginRun(run);
    road.StartAgain();
    for (unsigned part = 2 + random() % 5; part > 0; --part) {
      std::vector<std::string> strokes = RandomDay(random, 12);
      if (random() % 4 == 0) {
        std::erase_if(strokes, std::not_fn(IsStroke));
        told += InOneLine(strokes) + "(read) ";
        road.AddNotes(InOneLine(strokes) + "KAT");
        road.Begin(TranslationMode::kQuickTran);
        continue;
      }
      Write(strokes);
      told += InOneLine(strokes);
      const unsigned end = part == 1 ? 0 : random() % 3;
      if (end == 1) {
        if (IsForTyping(road.session()->stroke_mode())) road.session()->LeaveStrokeMode();
        Crash(Log());
      } else {
        if (end == 2) road.session()->AwaitReturn();
        road.End();
      }
      const bool looks = end != 0 && random() % 2 == 0;
      if (looks) Look();
      told += std::array{"| ", "X ", "logs out "}[end] + std::string(looks ? "looks " : "");
    }
    SCOPED_TRACE(told);
    const std::string live = Result();
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
  }
}

/// A reporter who looks for what a crash has cost gets that, and nothing twice. Then she goes on
/// as if she had not looked.
TEST_F(Roads, NotesAddOnlyWhatACrashHasCost) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  for (const bool looks : {false, true}) {
    road.StartAgain();
    road.Write("RED KAT");
    road.End();
    std::string text = "Red cat";
    for (int crash = 0; crash < 3; ++crash) {
      road.Write("TKOG KAT");  // the last word waits
      Crash(Log());
      if (looks) Look();
      text += " dog cat";
      for (const auto mode : {TranslationMode::kQuickTran, TranslationMode::kVirtualRealtime,
                              TranslationMode::kQuickTran}) {
        road.Begin(mode);
        while (road.session() != nullptr) road.Wait(2s);
        EXPECT_EQ(road.Text(), text) << crash;
      }
    }
    road.Write("HROG");
    road.End();
    EXPECT_EQ(road.Text(), text + "alog");
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text + "alog");
  }
}

TEST_F(Roads, NotesThatTheTextHasComeOnceMoreOnlyWhenTheyAreWanted) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  for (const auto mode : {TranslationMode::kQuickTran, TranslationMode::kTranAndEdit,
                          TranslationMode::kVirtualRealtime}) {
    road.StartAgain();
    road.Write("RED KAT");
    road.End();
    for (const int answer : {Answer::kNo, Answer::kYes}) {
      road.prompts.Answer(str::kNotesAreInText, answer);
      road.Begin(mode);
      while (road.session() != nullptr) road.Wait(2s);
      EXPECT_EQ(road.Text(), answer == Answer::kYes ? "Red cat red cat" : "Red cat");
    }
  }
}

TEST_F(Roads, AMachinesWholeDayAddsOnlyWhatTheMorningLacks) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  const std::string morning =
      "RED KAT TKOG KAT RED HROG TKOG TKOG RED KAT RED TKOG KAT TKOG RED "
      "RED TKOG KAT RED TKOG ";
  road.Write(morning);
  road.End();
  const std::string text = road.Text();
  const auto card = road.folder / "card.not";
  for (const std::string before : {"", "HROG "}) {  // what the machine had when the job began
    std::filesystem::remove(card);
    auto notes = road.registry.notes.Open(card);
    for (const std::string& stroke : InPieces(before + morning + "HROG RED")) {
      const StenoKeys keys = KeysAt(EncodeStenoText(kStandardLayout, stroke), 0);
      notes->AppendStroke({{0, kStandardLayout, keys}, {}, 0});
    }
    road.registry.notes.Close(notes);
    road.StartAgain();
    road.Write(morning);
    road.End();
    road.prompts.Answer(str::kStrokesAreInNotes, Answer::kYes);
    road.prompts.Answer(str::kStrokesAreOlder, Answer::kYes);
    BeginTranslation(road.document(), {.mode = TranslationMode::kQuickTran, .notes = card},
                     road.host);
    EXPECT_EQ(road.Text(), text + (before.empty() ? " log red" : " log log red"));
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), text + (before.empty() ? " log red" : " log log red"));
  }
}

/// Many machines keep no times, so their strokes are all alike.
TEST_F(Roads, EachCardThatIsReadAfterALogOutAddsItsWords) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.Write("RED KAT");
  road.session()->AwaitReturn();
  road.End();
  for (const char* const card : {"TKOG KAT", "RED KAT"}) {
    auto notes = road.registry.notes.Open(road.notes_path());
    for (const std::string& stroke : InPieces(card)) {
      const StenoKeys keys = KeysAt(EncodeStenoText(kStandardLayout, stroke), 0);
      notes->AppendStroke({{0, kStandardLayout, keys}, {}, 0});
    }
    road.registry.notes.Close(notes);
    road.Begin(TranslationMode::kQuickTran);
  }
  EXPECT_EQ(road.Text(), "Red cat dog cat red cat");
}

/// The scopist's morning is copied over a job that has gone on since.
TEST_F(Roads, AnEarlierCopyIsOfferedWhatItLacks) {
  road.Write("RED KAT");
  road.End();
  TranscriptData morning = TakeSnapshot(road.document());
  road.Write("TKOG");
  road.End();
  for (const bool is_wanted : {false, true}) {
    LoadSnapshot(road.document(), morning);
    TranslateReadIn(road.document(), road.host);
    EXPECT_EQ(road.Text(), "Red cat") << "nobody can be asked";
    road.prompts.Forget();
    road.prompts.Answer(str::kNotesMayBeAnothers, is_wanted ? Answer::kYes : Answer::kNo);
    for (int i = 0; i < 2; ++i) TranslateReadIn(road.document(), road.host, true);
    EXPECT_EQ(road.Text(), is_wanted ? "Red cat dog" : "Red cat");
    EXPECT_EQ(std::ranges::count(road.prompts.Asked(), str::kNotesMayBeAnothers), 1);
  }
  // Realtime goes on in it while its window opens, which asks, too.
  LoadSnapshot(road.document(), morning);
  BusyUser reporter(str::kNotesMayBeAnothers,
                    [&] { TranslateReadIn(road.document(), road.host, true); });
  road.Write("RED");
  EXPECT_TRUE(reporter.has_worked());
  EXPECT_EQ(std::ranges::count(reporter.Asked(), str::kNotesMayBeAnothers), 1);
  road.End();
  EXPECT_EQ(road.Text(), "Red cat dog red");
}

/// The scopist has had the morning since before anything was sealed.
TEST_F(Roads, AnEarlierCopyShowsNothingThatWasSealedSince) {
  for (const bool was_interrupted : {false, true}) {
    SCOPED_TRACE(was_interrupted);
    road.StartAgain();
    CEngDoc& document = road.document();
    road.Write("RED KAT");
    if (!was_interrupted) road.End();
    const TranscriptData morning = TakeSnapshot(document);
    road.Write("TKOG HROG");
    road.End();
    for (const auto& [from, to] : {std::pair{0, 3}, {8, 11}}) {
      CDocHandle start(document), end(document);
      for (CDocHandle* at : {&start, &end}) at->SkipToTextChar();
      start.MoveChars(from);
      end.MoveChars(to);
      RedactText(start, end);
    }
    document.EditHeader().layout.redact = 1;
    const std::string sealed = Result();
    ASSERT_THAT(sealed, testing::HasSubstr("<redacted:Red> cat <redacted:dog> log"));
    ASSERT_TRUE(document.Get<Saving>().Finish(true));
    LoadSnapshot(document, morning);
    road.prompts.Answer(str::kNotesMayBeAnothers, Answer::kYes);
    TranslateInterrupted(document, road.notes_path(), road.host);
    TranslateReadIn(document, road.host, true);
    EXPECT_EQ(Result(), sealed);
    EXPECT_TRUE(HidesRedacted(document));
    if (was_interrupted) continue;
    // She doesn't want the afternoon, and then has all of it translated anew.
    LoadSnapshot(document, morning);
    road.prompts.Answer(str::kNotesMayBeAnothers, Answer::kNo);
    TranslateReadIn(document, road.host, true);
    road.Retranslate();
    road.Begin();
    road.End();
    EXPECT_EQ(Result(), sealed);
  }
}

/// The scopist has worked on the morning, and the reporter on the afternoon.
TEST_F(Roads, AnEarlierCopyGetsTheAfternoonWithAllCorrections) {
  road.prompts.Answer(str::kNotesMayBeAnothers, Answer::kYes);
  for (const char* const afternoon :
       {"STKPWHR RED KAT -FRPBLGTS TKOG HROG", "HROG -FRPBLGTS TKOG HROG", "HROG TKOG"}) {
    SCOPED_TRACE(afternoon);
    road.StartAgain();
    CEngDoc& document = road.document();
    road.Write("SKWRAO RED KAT");
    road.End();
    const TranscriptData morning = TakeSnapshot(document);
    RenameSpeaker(document, "MR. SMITH", "MS. ROE", 3);
    road.Write(afternoon);
    road.End();
    CDocHandle at(document);
    at.MoveToDocumentEnd();
    InsertTypedText(at, u" indeed", kTypedText);
    at.MoveChars(-10);
    DeleteChars(at, 2);
    const std::string corrected = Result();
    ASSERT_TRUE(document.Get<Saving>().Finish(true));
    LoadSnapshot(document, morning);
    road.prompts.Answer(str::kTakeCorrectedText, {Answer::kNo, Answer::kYes});
    TranslateReadIn(document, road.host, true);
    EXPECT_THAT(Result(), testing::Not(testing::HasSubstr("indeed")));
    LoadSnapshot(document, morning);
    TranslateReadIn(document, road.host, true);
    EXPECT_EQ(Result(), corrected);
    road.Write("KAT SKWRAO RED");
    road.End();
    EXPECT_THAT(Result(), testing::HasSubstr("indeed> cat"));
    EXPECT_EQ(road.Paragraphs().back(), "MS. ROE:  Red");
    EXPECT_EQ(CountHeld(document), std::ssize(InPieces(road.StrokesInNotes())));
  }
}

/// Only the transcript comes back from her, with a word that she has defined there.
TEST_F(Roads, AColleaguesDefinitionsAreOfferedToTheJob) {
  for (const bool is_wanted : {false, true}) {
    SCOPED_TRACE(is_wanted);
    std::filesystem::remove(road.folder / "job.qvx");
    road.StartAgain();
    const auto open_as = [&](const char* name) {
      ASSERT_TRUE(road.document().Get<Saving>().Finish(true));
      road.user.settings.general.user_name = name;
      road.OpenAgain();
    };
    road.user.settings.general.user_name = "Reporter";
    road.document().SetInfoString(DocInfoKey::kEditor, u"Reporter");
    road.document().EditHeader().dictionaries = {{1, "job"}};
    road.Write("RED TPROG");
    road.End();
    open_as("Scopist");
    DixEntry frog{.key = EncodeStenoText(kStandardLayout, "TPROG"), .text = "frog"};
    frog.SetLayout(kStandardLayout);
    RunGlobalTask(road.document(), StenoGlobal(frog));
    ASSERT_EQ(road.Text(), "Red frog");
    open_as("Reporter");
    road.prompts.Forget();
    road.prompts.Answer(str::kColleaguesEntries, is_wanted ? Answer::kYes : Answer::kNo);
    for (int i = 0; i < 2; ++i) {
      OfferColleaguesEntries(road.document());
      open_as("Reporter");
    }
    EXPECT_EQ(std::ranges::count(road.prompts.Asked(), str::kColleaguesEntries), 1);
    road.Write("TPROG");
    road.End();
    EXPECT_EQ(road.Text() == "Red frog frog", is_wanted) << road.Text();
  }
}

/// A reporter and her colleague have both gone on in copies of one job, and hers gets his text.
TEST_F(Roads, NotesThatHaveGoneOnApartTakeNoStrokesOfAColleague) {
  road.Write("RED KAT");
  road.End();
  const auto common = road.folder / "common.not", own = road.folder / "own.not";
  std::filesystem::copy_file(road.notes_path(), common);
  const TranscriptData morning = TakeSnapshot(road.document());
  road.Write("HROG");
  road.End();
  std::filesystem::rename(road.notes_path(), own);
  std::filesystem::rename(common, road.notes_path());
  LoadSnapshot(road.document(), morning);
  road.Write("TKOG TKOG RED");
  road.End();
  std::filesystem::rename(own, road.notes_path());
  road.prompts.Answer(str::kNotesMayBeAnothers, Answer::kYes);
  road.Write("KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Red cat dog dog red log cat");
  EXPECT_EQ(road.StrokesInNotes(), "RED KAT HROG KAT");
}

/// Somebody has begun another transcript with this job's notes, or gone on in a copy without notes.
TEST_F(Roads, AnotherTranscriptsSittingComesInOnlyWhenItsWanted) {
  for (const bool is_wanted : {false, true}) {
    SCOPED_TRACE(is_wanted);
    road.StartAgain();
    road.Write("RED KAT");
    road.End();
    CEngDoc other(road.user);
    BeginTranscript(other);
    other.SetPath(road.folder / "other.qvx");
    BeginTranslation(other, {.mode = TranslationMode::kRealtime, .notes = road.notes_path()},
                     road.host);
    road.host.writer->AddStroke(KeysAt(EncodeStenoText(kStandardLayout, "TKOG"), 0));
    PumpTranslation(other);
    DetachRealtime(other);
    road.prompts.Forget();
    road.prompts.Answer(str::kNotesMayBeAnothers, is_wanted ? Answer::kYes : Answer::kNo);
    for (const char* const sitting : {"RED", "KAT"}) {
      road.Write(sitting);
      road.End();
    }
    EXPECT_EQ(road.Text(), is_wanted ? "Red cat dog red cat" : "Red cat red cat");
    EXPECT_EQ(std::ranges::count(road.prompts.Asked(), str::kNotesMayBeAnothers), 1);
    EXPECT_EQ(road.StrokesInNotes(), "RED KAT TKOG RED KAT");
  }
}

TEST_F(Roads, ASittingThatDiesBeforeItsFirstStrokeHasBegun) {
  for (const bool looks : {false, true}) {
    road.StartAgain();
    road.Write("RED KAT TPO");
    road.End();
    road.Begin();
    Crash(Log());
    if (looks) Look();
    road.Write("TPO");
    road.End();
    EXPECT_EQ(road.Text(), "Red cat five five");
    AgainFromNotes(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), "Red cat five five");
  }
}

TEST_F(Roads, AnHourWithoutItsNumberKeepsItsBlankBehindWhatWasTakenBack) {
  road.Define("PH-PL = p.m.\nKPWHR = {#}");
  EXPECT_EQ(Live(InPieces("RED KAT TKOG * PH-PL HROG")), Live(InPieces("RED KAT PH-PL HROG")));
  for (const char* const last : {"PH-PL", "PH-PL TKOG", "KPWHR TKOG", "KPWHR", "PH-PL PH-PL"}) {
    SCOPED_TRACE(last);
    const std::string live = Live(InPieces(std::string("RED KAT ") + last + " HROG"));
    road.StartAgain();
    road.Write("RED KAT");
    const std::string log = Log();
    road.Write(last);
    Crash(log);
    Look();
    road.Write("HROG");
    road.End();
    EXPECT_EQ(Result(), live);
  }
}

TEST_F(Roads, EveryWordCountsAsUsedOnce) {
  for (const bool from_notes : {false, true}) {
    Live(InPieces("RED TKOG KAT HROG RED RED TKOG"));
    if (from_notes) AgainFromNotes(TranslationMode::kQuickTran);
  }
  const auto used = [&](const char* steno) {
    DixEntry entry{.key = EncodeStenoText(kStandardLayout, steno)};
    road.dictionary().Lookup(entry);
    return entry.use_count;
  };
  EXPECT_EQ(used("RED"), 9);
  EXPECT_EQ(used("TKOG"), 6);
  EXPECT_EQ(used("KAT/HROG"), 3);
  EXPECT_EQ(used("KAT"), 0);
}

TEST_F(Roads, SpeakersKeepTheirNamesInANewTranslation) {
  road.user.SetNamedFolder("DIXJOB", road.folder.path());
  road.Define("PWAO = {S:ATTORNEY 1}");
  const std::vector<JobDictionaryRef> own = {{1, "job"}};
  road.document().EditHeader().dictionaries = own;
  road.document().EditHeader().speakers = {{.master = "ATTORNEY 1", .current = "MR. SMITH"}};
  road.Write("PWAO KAT");
  road.End();
  EXPECT_EQ(road.Text(), "MR. SMITH:  Cat");
  std::filesystem::rename(road.notes_path(), road.folder / "kept.not");
  road.StartAgain();
  std::filesystem::rename(road.folder / "kept.not", road.notes_path());
  road.document().EditHeader().dictionaries = own;
  road.TranslateNotes("");
  EXPECT_EQ(road.Text(), "MR. SMITH:  Cat");
}

TEST_F(Roads, ACaptionersLinesGoOnWithTheirSentence) {
  road.user.settings.document.default_pgh = kFixedFormat;
  for (const char* const cut :
       {"RED TPH | KAT", "RED -FPLT TPH | KAT", "TPH | KAT", "RED | TPH KAT", "RED -FPLT | TPH KAT",
        "RED -FPLT TPH TPH | KAT", "RED -FPLT TPH KAT | * KAT", "RED TPH KAT | * KAT"}) {
    SCOPED_TRACE(cut);
    std::string strokes = cut;
    ReplaceAll(strokes, "| ", "");
    const std::string live = Live(InPieces(strokes));
    road.StartAgain();
    for (const std::string& part : SplitString(cut, '|')) {
      if (road.session() != nullptr) road.Crash();
      road.Write(part);
    }
    road.End();
    EXPECT_EQ(live, Result());
  }
}

class Blocks : public Roads {
 protected:
  Blocks() {
    SaveBlock("title", "The title");
    SaveBlock("end", "The end");
    road.user.settings.translation.init_block = "title";
    road.user.settings.translation.final_block = "end";
  }
  int CountLostWords() {
    return CountWordsWithoutNotes(road.document(), road.notes_path(), &road.dictionary(), {},
                                  road.earlier_paragraphs);
  }
  void SaveBlock(const std::string& name, const std::string& text, bool goes_on = true) {
    std::vector<std::string> paragraphs{text};
    if (goes_on) paragraphs.push_back(text + " goes on");
    road.SaveBlock(name, paragraphs);
  }
};

TEST_F(Blocks, FrameAnEarlierCopyThatGetsTheAfternoonOnce) {
  road.Write("STKPWHR RED KAT");
  road.End();
  const TranscriptData morning = TakeSnapshot(road.document());
  road.Write("-FRPBLGTS TKOG");
  road.End();
  const std::string text = road.Text();
  ASSERT_TRUE(road.document().Get<Saving>().Finish(true));
  LoadSnapshot(road.document(), morning);
  road.prompts.Answer(str::kNotesMayBeAnothers, Answer::kYes);
  TranslateReadIn(road.document(), road.host, true);
  EXPECT_EQ(road.Text(), text);
  road.Write("RED");
  road.End();
  EXPECT_THAT(road.Text(), testing::EndsWith("| A Dog red. | The end | The end goes on"));
}

TEST_F(Blocks, FrameTheWholeJobOnce) {
  constexpr const char* kWhole =
      "The title | The title goes on | Q Red cat? | A Dog red log. | The end | The end goes on";
  road.Write("STKPWHR RED KAT -FRPBLGTS TKOG");
  road.Crash();
  road.Write("RED HROG");
  road.End();
  EXPECT_EQ(road.Text(), kWhole);
  road.StartAgain();
  road.Write("STKPWHR RED KAT -FRPBLGTS TKOG");
  road.End();
  road.Write("RED");
  road.End();
  road.Write("HROG");
  road.End();
  EXPECT_EQ(road.Text(), kWhole);
  AgainFromNotes(TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), kWhole);
}

/// The reporter has begun without a stroke for him.
TEST_F(Blocks, StayWhatTheyAreWhereSomebodyIsNamedBehindThemByHand) {
  road.user.settings.translation.final_block = "";
  road.Write("KAT TKOG");
  road.End();
  CDocHandle at(road.document(), road.document().GetLastParagraph());
  at.MoveToParagraphEnd();
  at.MoveChars(-7);
  SplitParagraph(at);
  ApplyFormat(at, kAnswerFormat);
  road.KeepParagraphs();
  AgainFromNotes(TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), "The title | The title goes on | A Cat dog");
}

TEST_F(Blocks, LeaveOpenWhoSpeaksBehindThem) {
  road.user.settings.translation.init_block = road.user.settings.translation.final_block = "";
  SaveBlock("certificate", "I swear", false);
  for (const auto& [strokes, shown] : std::vector<std::pair<std::string, std::string>>{
           {"-FRPBLGTS TKOG PWHROBG ... RED -FPLT STKPWHR KAT", "A Dog. | I swear | Red. | Q Cat"},
           {"-FRPBLGTS TKOG SKWRAO PWHROBG ... RED -FPLT -FRPBLGTS KAT",
            "A Dog. | I swear | MR. SMITH:  Red. | A Cat"},
           {"-FRPBLGTS TKOG HAU PWHROBG RED * KAT", "A Dog log. | I swear | Q Cat"},
           {"-FRPBLGTS TKOG HAU PWHROBG * * RED", "A Dog red"},
           {"-FRPBLGTS TKOG SKWRAO PWHROBG * RED", "A Dog. | MR. SMITH:  Red"}}) {
    const std::string live = Live(InPieces(strokes));
    EXPECT_EQ(road.Text(), shown);
    road.KeepParagraphs();
    EXPECT_EQ(AgainFromNotes(TranslationMode::kQuickTran), live);
    road.earlier_paragraphs = nullptr;
  }
}

TEST_F(Blocks, AndWordsWithAnEndingOutliveAGlobal) {
  road.user.settings.translation.init_block = road.user.settings.translation.final_block = "";
  road.Define("WAPBT = want\n-D = {^ed}");
  Live(InPieces("-FRPBLGTS KAT WAPBT -D KAT -FPLT"));
  const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "WAPBT"), .text = "hope"};
  road.dictionary().StoreEntry(entry);
  RunGlobalTask(road.document(), StenoGlobal(entry));
  ASSERT_EQ(road.Text(), "A Cat hoped cat.");
  road.KeepParagraphs();
  EXPECT_EQ(CountLostWords(), 0);
}

/// No notes have the exhibits that somebody has marked, headers and page breaks.
TEST_F(Blocks, AndTestimonyKeepTheCommandsInFrontOfThem) {
  SaveBlock("certificate", "(Marked.)", false);
  road.Write("STKPWHR RED KAT -FRPBLGTS TKOG PWHROBG SKWRAO RED -FPLT -FRPBLGTS KAT");
  road.End();
  const auto insert = [&](const char16_t* before, int command, const char16_t* text) {
    CDocHandle at(road.document());
    while (!at.GetParagraph().GetPlainText().starts_with(before)) at.StepParagraph(true);
    InsertPrintCommand(at, command, 0).GetParagraph().SetText(text);
  };
  insert(u"The title", kHeaderCommand, u"People v. Lee");
  insert(u"Dog", kIndexCommand, u"Exhibits|1");
  insert(u"(Marked", kIndexCommand, u"Exhibits|2");
  insert(u"Red.", kPageBreak, u"");
  insert(u"Red.", kIndexCommand, u"Exhibits|3");
  insert(u"Cat", kIndexCommand, u"Exhibits|4");
  insert(u"The end", kPageBreak, u"");
  const std::string text = road.Text();
  CDocHandle marked(road.document());  // by a proofreader
  while (!marked.GetParagraph().GetPlainText().starts_with(u"Dog")) marked.StepParagraph(true);
  marked.SetCharIndex(0);
  InsertTypeCode(marked, kEditedText);
  for (const auto mode : {TranslationMode::kQuickTran, TranslationMode::kTranAndEdit}) {
    road.KeepParagraphs();
    EXPECT_EQ(CountLostWords(), 0);
    AgainFromNotes(mode);
    EXPECT_EQ(road.Text(), text);
  }
  road.Retranslate();
  road.Write("KAT");
  road.End();
  EXPECT_THAT(road.Text(), testing::HasSubstr("[In:  Exhibits|4] | A Cat cat. | The end"));
}

/// Nothing but the notes is new, so every page is as it was.
TEST_F(Blocks, AndTestimonyKeepAllCommandsInTheirOrder) {
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    SCOPED_TRACE(BeginRun(run));
    road.user.settings.translation.init_block = random() % 2 == 0 ? "title" : "";
    road.user.settings.translation.final_block = random() % 2 == 0 ? "end" : "";
    std::vector<std::string> strokes = RandomDay(random, 30);
    strokes.insert(strokes.begin(), {"STKPWHR", "KAT"});
    Live(strokes);
    const int paragraphs = std::ssize(road.Paragraphs());
    for (unsigned commands = 1 + random() % 8; commands > 0; --commands) {
      static constexpr int kKinds[] = {kPageBreak,      kNewPageNumber, kHeaderCommand,
                                       kFooterCommand,  kOmitElements,  kPageNumberFormatCommand,
                                       kCommentCommand, kIndexCommand,  kNewVolumeNumber};
      CDocHandle at(road.document());
      const unsigned place = random() % 2 == 0 ? 0 : random() % paragraphs;
      for (unsigned i = 0; i < place; ++i) at.StepParagraph(true);
      const int kind = kKinds[random() % std::size(kKinds)];
      CDocHandle made = InsertPrintCommand(at, kind, static_cast<int>(random() % 3));
      if (TakesText(kind)) InsertTypedText(made, random() % 2 == 0 ? u"One" : u"Two", kTypedText);
    }
    if (random() % 4 == 0) {
      CDocHandle at(road.document());
      for (unsigned i = random() % paragraphs; i > 0; --i) at.StepParagraph(true);
      for (const std::u16string_view text :
           {kIndexStart, std::u16string_view(u"Title"), kIndexEnd}) {
        CDocHandle made = InsertPrintCommand(at, kCommentCommand, 0);
        InsertTypedText(made, text, kTypedText);
        if (text.starts_with('<')) continue;
        made.GetParagraph().SetPrintCommandFlag(false);
        ApplyFormat(made, kFixedFormat);
      }
    }
    const std::string before = Result();
    road.KeepParagraphs();
    EXPECT_EQ(CountLostWords(), 0) << before;
    EXPECT_EQ(AgainFromNotes(TranslationMode::kQuickTran), before) << InOneLine(strokes);
    road.earlier_paragraphs = nullptr;
  }
}

/// In a take that has begun while somebody was speaking, nobody is named yet.
TEST_F(Blocks, WithARemarkStandAloneThoughNobodyIsNamed) {
  road.user.settings.translation.init_block = road.user.settings.translation.final_block = "";
  SaveBlock("certificate", "(The question was put.)", false);
  constexpr const char* kText = "Dog. | (The question was put.) | Red cat. | MR. SMITH:  Dog";
  const std::vector<std::string> strokes = InPieces("TKOG -FPLT PWHROBG RED KAT -FPLT SKWRAO TKOG");
  for (std::size_t cut = 1; cut < strokes.size(); ++cut) {
    for (const bool crashes : {false, true}) {
      SCOPED_TRACE(testing::Message() << "cut at " << cut << (crashes ? " by a crash" : ""));
      road.StartAgain();
      Write(std::span(strokes).first(cut));
      crashes ? Crash(Log()) : road.End();
      Write(std::span(strokes).subspan(cut));
      road.End();
      EXPECT_EQ(road.Text(), kText);
    }
  }
  AgainFromNotes(TranslationMode::kQuickTran);
  EXPECT_EQ(road.Text(), kText);
}

/// Whatever has ended a sentence, the next entry doesn't end it again. Nor is a line left over from
/// a paragraph that a block has filled.
TEST_F(Blocks, AndOtherEndsTakeNoSecondMark) {
  road.user.settings.translation.init_block = road.user.settings.translation.final_block = "";
  SaveBlock("certificate", "(Back on the record.)", false);
  SaveBlock("heading", "Proceedings", false);
  SaveBlock("oath", "Do you swear", false);
  auto oath = road.registry.transcripts.Open(road.user.ResolveFolder("INCLUDE", "oath.qvx"));
  CDocHandle at(*oath);
  ApplyFormat(at, kQuestionFormat);
  road.registry.transcripts.Close(oath);
  road.Define(R"(
      -P = {.}{P}
      -B = {.}{C}
      -L = {?}{A}
      -T = {.}{A}
      -S = {!}
      -Z = with Fox et al.
      -Z/-Z = Fox Univ.
      -D = Thank you, Your Honor.
      -D/-D = {.}{P}(Recess taken.)
      -G = {,?}Inc.{,?}
      -G/-G = {P}(Exhibit{#N}
      -G/-D = marked.)
      -D/-G = What?
      -R = {<heading}
      -F = {<oath}
  )");
  for (const auto& [strokes, shown] : std::vector<std::pair<std::string, std::string>>{
           {"STKPWHR RED STPH -P KAT", "Q Red? | Cat"},
           {"STKPWHR RED RAO -P KAT", "Q Red -- | Cat"},
           {"STKPWHR RED -S -T KAT", "Q Red! | A Cat"},
           {"STKPWHR RED KW KAT STPH KW -T KAT", "Q Red \"cat?\" | A Cat"},
           {"STKPWHR RED -P KAT", "Q Red. | Cat"},
           {"STKPWHR RED -Z -FRPBLGTS KAT", "Q Red with Fox et al.? | A Cat"},
           {"STKPWHR RED -Z -L KAT", "Q Red with Fox et al.? | A Cat"},
           {"STKPWHR RED -Z/-Z -L KAT", "Q Red Fox Univ.? | A Cat"},
           {"STKPWHR -D -FRPBLGTS KAT", "Q Thank you, Your Honor. | A Cat"},
           {"STKPWHR -D -L KAT", "Q Thank you, Your Honor. | A Cat"},
           {"STKPWHR RED -D/-D -T KAT", "Q Red. | (Recess taken.) | A Cat"},
           {"-FRPBLGTS RED -G -T KAT", "A Red, Inc. | A Cat"},
           {"-FRPBLGTS RED -G/-G TPO -G/-D -T KAT", "A Red. | (Exhibit 5 marked.) | A Cat"},
           {"STKPWHR -D/-G STPH -FRPBLGTS KAT", "Q What? | A Cat"},
           {"STKPWHR RED RO -P KAT", "Q Red. | Cat"},
           {"STKPWHR RED PWHROBG -L KAT", "Q Red. | (Back on the record.) | A Cat"},
           {"STKPWHR RED PWHROBG -T KAT", "Q Red. | (Back on the record.) | A Cat"},
           {"STKPWHR RED PWHROBG STPH KAT", "Q Red. | (Back on the record.) | Cat"},
           {"STKPWHR RED -R -L KAT", "Q Red. | Proceedings | A Cat"},
           {"-FRPBLGTS RED -F -L KAT", "A Red. | Q Do you swear? | A Cat"},
           {"-FRPBLGTS RED -P PWHROBG -FRPBLGTS KAT", "A Red. | (Back on the record.) | A Cat"},
           {"-FRPBLGTS RED -B PWHROBG -FRPBLGTS KAT", "A Red. | (Back on the record.) | A Cat"}}) {
    SCOPED_TRACE(strokes);
    const std::vector<std::string> pieces = InPieces(strokes);
    const std::size_t stop = pieces.size() - 2;
    road.StartAgain();
    Write(std::span(pieces).first(stop));
    road.End();
    Write(std::span(pieces).subspan(stop));
    road.End();
    EXPECT_EQ(road.Text(), shown) << "with a stop";
    const std::string live = Live(pieces);
    EXPECT_EQ(road.Text(), shown);
    road.KeepParagraphs();
    EXPECT_EQ(AgainFromNotes(TranslationMode::kQuickTran), live);
    road.earlier_paragraphs = nullptr;
  }
}

/// Those that end with a label keep it, and whoever has the last word in one speaks on.
TEST_F(Blocks, MayEndWithSomebodysName) {
  road.user.settings.translation.init_block = road.user.settings.translation.final_block = "";
  const auto save = [&](const std::string& name, int format, const char16_t* text) {
    SaveBlock(name, "So ordered.");
    const auto file = road.user.ResolveFolder("INCLUDE", name + ".qvx");
    auto block = road.registry.transcripts.Open(file);
    CDocHandle last(*block, block->GetLastParagraph(), 0);
    DeleteChars(last, last.GetParagraphLength());
    ApplyFormat(last, format);
    last.GetParagraph().SetLabel(
        FindOrAddLabel(*block, format == kSpeakerFormat ? u"MS. KIM:  " : u"BY MR. LEE:"));
    InsertText(last, std::u16string(text));
    road.registry.transcripts.Close(block);
  };
  save("certificate", kByLineSQFormat, u"");
  save("oath", kSpeakerFormat, u"Agreed.");
  SaveBlock("marked", "Marked as cat ", false);
  road.Define("HRAOE = {<oath}\nPHARBGD = {<marked}");
  for (const auto& [strokes, shown] : std::vector<std::pair<std::string, std::string>>{
           {"-FRPBLGTS TKOG PWHROBG RED KAT STKPWHR HROG",
            "A Dog. | So ordered. | BY MR. LEE: | Red cat. | Q Log"},
           {"-FRPBLGTS TKOG PWHROBG STKPWHR RED", "A Dog. | So ordered. | BY MR. LEE: | Q Red"},
           {"-FRPBLGTS TKOG PHARBGD RED STKPWHR HROG", "A Dog. | Marked as cat red | Q Log"},
           {"STKPWHR KAT HRAOE RED -FRPBLGTS KAT",
            "Q Cat. | So ordered. | MS. KIM:  Agreed. Red. | A Cat"},
           {"STKPWHR KAT SKWRAO HRAOE RED",
            "Q Cat? | So ordered. | MS. KIM:  Agreed. | MR. SMITH:  Red"}}) {
    const std::string live = Live(InPieces(strokes));
    EXPECT_EQ(road.Text(), shown);
    road.KeepParagraphs();
    EXPECT_EQ(AgainFromNotes(TranslationMode::kQuickTran), live);
    road.earlier_paragraphs = nullptr;
    EXPECT_EQ(AgainFromNotes(TranslationMode::kQuickTran), live);
    const std::vector<std::string> all = SplitString(strokes, ' ');
    for (std::size_t cut = 1; cut < all.size(); ++cut) {
      for (const bool crashes : {false, true}) {
        if (!crashes && all[cut - 1] == "SKWRAO") continue;  // a stop writes his name at once
        SCOPED_TRACE(testing::Message() << strokes << cut << crashes);
        road.StartAgain();
        for (std::size_t i = 0; i < all.size(); ++i) {
          if (i == cut) crashes ? road.Crash() : road.End();
          road.Write(all[i]);
        }
        road.End();
        EXPECT_EQ(road.Text(), shown);
      }
    }
  }
}

TEST_F(Blocks, StandOnceHoweverOftenADayIsInterrupted) {
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::string told = BeginRun(run);
    road.StartAgain();
    for (unsigned part = 2 + random() % 3; part > 0; --part) {
      const std::vector<std::string> strokes = RandomDay(random, 15);
      const bool crashes = part > 1 && random() % 2 == 0;
      told += InOneLine(strokes) + (crashes ? "X " : "| ");
      Write(strokes);
      if (crashes) {
        Crash(Log());
        if (random() % 2 == 0) Look();
      } else {
        road.End();
      }
    }
    SCOPED_TRACE(told);
    const std::string live = Result();
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
  }
}

TEST_F(Blocks, ASittingWithoutStrokesAddsNoEntries) {
  road.user.settings.translation.division_interval = 15;
  Live(InPieces("RED KAT TKOG"));
  const int entries = road.document().GetInfoInt(DocInfoKey::kEntries);
  road.Begin();
  road.End();
  EXPECT_EQ(road.document().GetInfoInt(DocInfoKey::kEntries), entries);
  EXPECT_EQ(entries, 3);
}

TEST_F(Blocks, ComeLateWhenTheProgramDiedBeforeThem) {
  std::string& title = road.user.settings.translation.init_block;
  const std::string name = std::exchange(title, {});
  road.Begin();
  road.Crash();
  title = name;
  road.Write("STKPWHR RED");
  road.End();
  EXPECT_EQ(road.Text(), "The title | The title goes on | Q Red. | The end | The end goes on");
}

TEST_F(Blocks, LeaveTheTestimonyAsItWas) {
  road.user.settings.translation.quote_tuck = true;
  for (const char* const day :
       {"STKPWHR RED STPH -FRPBLGTS | KAT", "STKPWHR RED RO | KAT", "STKPWHR KW RED KW | KAT",
        "STKPWHR RED -FPLT | KAT", "SKWRAO | RED", "STKPWHR RED -FRPBLGTS | * KAT",
        "WO STKPWHR RO | KAT", "WO RED RO WO | KAT", "WO RED WO RO | KAT", "RED RO WO | KAT",
        "WO KW RED KW | KAT", "WO KW RED KW WO | KAT"}) {
    SCOPED_TRACE(day);
    road.StartAgain();
    for (const std::string& part : SplitString(day, '|')) {
      road.Write(part);
      road.End();
    }
    const std::string live = Result();
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
  }
}

TEST_F(Blocks, GoBehindTestimonyThatWasCorrectedMeanwhile) {
  for (const bool is_wanted : {true, false}) {
    road.StartAgain();
    road.Write("STKPWHR RED KAT");
    road.End();
    CDocHandle word(road.document(), *road.document().GetFirstParagraph().Next()->Next(), 0);
    InsertText(word, std::string("Big "));
    road.user.session.final_block = is_wanted;
    road.Write("HROG");
    road.End();
    EXPECT_EQ(road.Text(), std::string("The title | The title goes on | Q Big Red cat log") +
                               (is_wanted ? ". | The end | The end goes on" : ""));
  }
}

TEST_F(Blocks, StayWhenSomebodyHasChangedThem) {
  road.Write("STKPWHR RED");
  road.End();
  CDocHandle end(road.document());
  end.MoveToDocumentEnd();
  InsertText(end, std::string(", signed"));
  road.Write("STKPWHR KAT");
  road.End();
  EXPECT_EQ(road.Text(),
            "The title | The title goes on | Q Red. | The end | The end goes on, signed | Q Cat. | "
            "The end | The end goes on");
}

TEST_F(Roads, AutoBlocksComeAgainFromTheNotes) {
  road.user.SetNamedFolder("AUTOBLOCK", road.folder / "blocks");
  auto block = road.registry.transcripts.Open(road.user.ResolveFolder("AUTOBLOCK", "Oath.qvx"));
  CDocHandle at(*block);
  InsertText(at, std::string("Dog cat dog red is what they said."));
  road.registry.transcripts.Close(block);
  for (const char* const strokes :
       {"TKOG KAT TKOG RED AUB TKOG", "TKOG KAT TKOG RED AUB * AUB TKOG", "TKOG KAT AUB TKOG"}) {
    const std::string live = Live(InPieces(strokes));
    const std::string told = road.prompts.questions().back().text;
    EXPECT_EQ(live, AgainFromNotes(TranslationMode::kQuickTran));
    EXPECT_EQ(told, road.prompts.questions().back().text);
    const bool is_offered = live.find("they said") != std::string::npos;
    EXPECT_EQ(is_offered,
              told.find("No AutoBlock was found for the number 1") == std::string::npos);
    EXPECT_EQ(is_offered, std::string_view(strokes).find("RED") != std::string_view::npos);
  }
  road.StartAgain();
  road.Write("TKOG KAT TKOG RED");
  road.End();
  road.Write("AUB TKOG");
  road.End();
  EXPECT_EQ(road.Text(), "Dog cat dog red is what they said. dog");
  Live(InPieces("STKPWHR TKOG KAT TKOG RED AUB -FRPBLGTS TKOG"));
  EXPECT_EQ(road.Text(), "Q Dog cat dog red is what they said. | A Dog");
}

/// A reporter defines words while she writes, some of them only for this session.
class Definitions : public Roads {
 protected:
  Definitions() {
    for (const char* const outline : kOutlines) {
      DixEntry& entry = first_.emplace_back(Entry(outline));
      road.dictionary().Lookup(entry, CDixDoc::kCopyText);
    }
  }
  void StartAgain() {
    road.StartAgain();
    for (const DixEntry& entry : first_) {
      entry.text.empty() ? road.dictionary().DeleteEntry(entry)
                         : road.dictionary().StoreEntry(entry);
    }
  }
  /// Defines something behind one stroke in eight.
  void WriteAndDefine(std::span<const std::string> strokes, std::mt19937& random) {
    if (road.session() == nullptr) road.Begin();
    for (std::size_t i = 0; i < strokes.size(); ++i) {
      Write(strokes.subspan(i, 1));
      if (random() % 8 != 0) continue;
      DixEntry entry = Entry(kOutlines[random() % std::size(kOutlines)]);
      entry.text = kTexts[random() % std::size(kTexts)];
      CDixDoc* const session = random() % 2 == 0 ? road.session()->session_dictionary() : nullptr;
      (session ? *session : road.dictionary()).StoreEntry(entry);
      if (random() % 2 == 0) RunGlobalTask(road.document(), StenoGlobal(entry));
      road.Wait(0ms);
    }
  }

 private:
  static constexpr const char* kOutlines[] = {"PWAR",    "KAT",      "KAT/HROG",
                                              "STPHREU", "PWAR/KAT", "HROG/TKOG"};
  static constexpr const char* kTexts[] = {"bar", "wolf", "Reno", "{^s}", "{re^}", "five", "{.}"};
  static DixEntry Entry(const char* outline) {
    return {.key = EncodeStenoText(kStandardLayout, outline)};
  }

  std::vector<DixEntry> first_;
};

TEST_F(Definitions, OutliveACrash) {
  const auto goes_on = GetTimeLimit();
  for (unsigned run = FirstText(); goes_on(); ++run) {
    std::mt19937 random(run);
    std::vector<std::string> strokes = RandomDay(random, 25);
    std::erase_if(strokes,
                  [](const auto& stroke) { return stroke == "KAOE" || stroke == "KREBGT"; });
    const std::span all(strokes);
    const std::size_t cut = random() % (strokes.size() + 1);
    SCOPED_TRACE(BeginRun(run) + InOneLine(all.first(cut)) + "| " + InOneLine(all.subspan(cut)));
    const auto write = [&](bool crashes) {
      std::mt19937 same(run);
      StartAgain();
      WriteAndDefine(all.first(cut), same);
      if (IsForTyping(road.session()->stroke_mode())) road.session()->LeaveStrokeMode();
      if (crashes) {
        Crash(Log());
        if (run % 2 == 0) Look();
      }
      WriteAndDefine(all.subspan(cut), same);
      road.End();
      return Result();
    };
    const std::string live = write(false);
    EXPECT_EQ(live, write(true));
  }
}

}  // namespace
}  // namespace quorvex
