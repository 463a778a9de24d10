// Whatever a stop, a break or a crash puts into the transcript or takes out of it, those who read
// along have in the end what the finished text would have given them.

#include <random>
#include <regex>

#include <gmock/gmock.h>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/delete_range.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/model/text_codes.h"
#include "document/model/word_moves.h"
#include "realtime/output_fixture.h"
#include "realtime/scripts/script_captions.h"
#include "realtime/shown_lines.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/crash.h"
#include "translation/receiver.h"
#include "translation/road.h"

namespace quorvex {
namespace {

constexpr std::string_view kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    SKWRAO = {S:MR. SMITH}
    KAT = cat
    KAT/HROG = catalog
    HROG = log
    TKOG = dog
    RE = {re^}
    -G = {^zing}
    -S = {^s}
    H-PB = {-}
    TPHU = community
    -FPLT = {.}
    STPH = {?}
    RO = {,}
    TPH = {N}
    PREPB = {P}(Recess.)
    HED = {C}EXAMINATION
    PWEU = {F}BY MR. SMITH:
    PWHROBG = {<oath}
    * = {DELETE}
    AEU = \a\an
    AP = apple
)";

class SittingsOnAir : public testing::Test {
 protected:
  SittingsOnAir() {
    road.host.live_outputs = &outputs;
    AddOutputs(outputs, receivers, {kOutLaw, kOutAnsi, kOutCC});
    outputs.KeepHeldWordsIn(held_words);
    outputs.host().lines_on_air.Open(lines_on_air);
    SaveBlock("end", {"I swear", "that this is all", "signed"});
    SaveBlock("oath", {"The witness was sworn"});
    SaveBlock("clerk", {"All rise"}, u"THE CLERK");
  }
  ~SittingsOnAir() override { road.End(); }

  void SaveBlock(const std::string& name, const std::vector<std::string>& paragraphs,
                 const std::u16string& speaker = {}) {
    auto block = road.registry.transcripts.Open(road.user.ResolveFolder("INCLUDE", name + ".qvx"));
    CDocHandle at(*block);
    for (const std::string& text : paragraphs) {
      if (&text != &paragraphs.front()) SplitParagraph(at);
      InsertText(at, text);
    }
    if (!speaker.empty()) {
      ApplyFormat(at, kSpeakerFormat);
      SetSpeakerLabel(at, speaker);
    }
    road.registry.transcripts.Close(block);
  }

  void Pass(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 400ms) {
      road.Wait(400ms);
      outputs.Pump();
    }
  }

  void StartAgain() {
    road.StartAgain();
    for (const auto& file : std::filesystem::directory_iterator(road.folder.path())) {
      if (file.path().stem().native().starts_with("job")) std::filesystem::remove(file.path());
    }
    // The day begins anew, so the former one's lines have the same times.
    std::filesystem::remove(lines_on_air);
    outputs.host().lines_on_air.Open(lines_on_air);
    road.clock.SetTimeOfDay(9, 0);
    for (const auto& receiver : receivers) receiver->Take();
    other_jobs = 0;
  }

  /// The program dies, and starts with what its change log holds.
  void Crash() {
    std::string logged = TakeLog(road);
    if (road.session()) road.Crash();
    BeginOutputsAnew(outputs, held_words, {receivers.begin(), receivers.end()});
    outputs.host().lines_on_air.Open(lines_on_air);
    LoadLog(road, std::move(logged));
  }

  /// She writes something else, and comes back to the job. Viewers have both. With `reaches_them`,
  /// those who were away come back in the midst of it.
  void WriteOtherJob(bool reaches_them = false) {
    std::vector<std::string> received;
    for (const auto& receiver : receivers) received.push_back(receiver->Take());
    const std::filesystem::path kept = road.folder / "kept.not";
    const bool has_begun = std::filesystem::exists(road.notes_path());
    if (has_begun) std::filesystem::rename(road.notes_path(), kept);
    const auto job = road.Exchange(nullptr);
    road.document().SetPath(road.folder / "other.qvx");
    const std::string block = std::exchange(road.user.settings.translation.final_block, {});
    road.Write("STKPWHR TKOG TKOG");
    Pass(2s);
    for (const auto& receiver : receivers) receiver->reachable |= reaches_them;
    Pass(2s);
    road.End();
    road.user.settings.translation.final_block = block;
    Pass(2s);
    road.Exchange(job);
    if (has_begun) std::filesystem::rename(kept, road.notes_path());
    received[0] += receivers[0]->received;
    ++other_jobs;
    for (const auto& receiver : receivers) {
      receiver->received = received[&receiver - receivers.data()];
    }
  }

  void SendFirstLineAgain() {
    const std::vector<ScriptLine> lines = ScriptLine::Read(CDocHandle(road.document()), false);
    ScriptCaptions(outputs, Receivers::kUncorrected).SendCaption(lines, kRollUp);
    road.session()->GoOnBehindRepeatedLine(lines.back());
  }

  void TypeInFront(const std::string& text, bool of_last_word = false) {
    if (road.session()) road.session()->WriteWaitingWords();
    CDocHandle at(road.document());
    at.MoveToDocumentEnd();
    of_last_word ? void(MoveWord(at, false)) : at.MoveToParagraphStart();
    at.SkipToTextChar();
    InsertTypedText(at, StdStringToWString(text), kTypedText);
  }

  /// Behind a shorter one, whoever has stopped off the record still is.
  void TakeBreak() {
    const bool is_off = road.session() && !road.session()->IsOutputWanted();
    road.End();
    if (is_off) road.clock.Advance(10min);
  }

  /// "|" ends the sitting, "J" as well, and another job follows. "X" kills the program, "off" and
  /// "on" switch output, "out" and "in" all but the first one by itself, "..." is a pause and "+5"
  /// one of five minutes. "unplugged" loses strokes. Nobody is reached from "away" to "back", or to
  /// "Jback", which is "J" as well. "LEE:" corrects who speaks, "again" sends the first line once
  /// more, and with "notes" these are translated again. With "key" somebody is about to type; a
  /// word behind "^" is typed in front of the last paragraph, and one behind "<" in front of the
  /// last word, and "cut" deletes the first paragraph. Words in small letters and those in braces
  /// are written as they stand.
  void Follow(const std::string& day) {
    StartAgain();
    GoOn(day);
  }
  void GoOn(const std::string& day, bool ends = true) {
    for (const std::string& step : SplitString(day, ' ')) {
      if (step == "|") {
        TakeBreak();
        Pass(1s);
      } else if (step == "J" || step == "Jback") {
        TakeBreak();
        Pass(5s);  // those who take no corrections get the rest of the job
        WriteOtherJob(step == "Jback");
      } else if (step == "off" || step == "on") {
        if (!road.session()) road.Begin();
        road.session()->SetSendingOutput(step == "on");
      } else if (step == "out" || step == "in") {
        for (int i = 1; i < outputs.size(); ++i) {
          road.session()->SwitchOutput(outputs[i], step == "in");
        }
      } else if (step == "away" || step == "back") {
        for (const auto& receiver : receivers) receiver->reachable = step == "back";
      } else if (step == "key") {
        road.session()->WriteWaitingWords();
      } else if (step == "notes") {
        TakeBreak();
        road.Retranslate();
        road.Begin();
        Pass(200ms);
      } else if (step.starts_with('<')) {
        TypeInFront(step.substr(1) + ' ', true);
      } else if (step.starts_with('^')) {
        TypeInFront(step.substr(1) + ' ');
      } else if (step == "again") {
        SendFirstLineAgain();
      } else if (step == "cut") {
        CDocHandle start(road.document());
        CDocHandle second(road.document(), *start.GetParagraph().Next());
        DeleteRange(start, second);
      } else if (step.ends_with(':')) {
        CDocHandle at(road.document());
        at.MoveToDocumentEnd();
        SetSpeakerLabel(at, Utf8ToWide(step.substr(0, step.size() - 1)));
      } else if (step == "midnight") {
        road.clock.SetTimeOfDay(23, 59, 57);
      } else if (step.starts_with('+')) {
        road.clock.Advance(std::chrono::minutes(StringToInt(step.substr(1))));
      } else if (step == "X") {
        Crash();
        road.Begin();
      } else if (step == "unplugged") {
        road.PullCable();
      } else if (step == "...") {
        Pass(3s);
      } else {
        const bool is_entry = step.starts_with('z') || step.starts_with('{');
        is_entry ? road.WriteEntries({step}) : road.Write(step);
        Pass(200ms);
      }
    }
    if (ends) road.End();
    Pass(20s);
  }

  /// `is_asleep`: the computer's lid is closed.
  void AwaitMorning(bool is_asleep) {
    do {
      is_asleep ? road.clock.SetNow(road.clock.Now() + 1h) : road.Wait(1h);
    } while (GetTimeOfDayMs() / (60 * 60 * 1000) != 8);
  }

  /// The first output decides what may be taken back.
  void PutCaptionsFirst(bool first) {
    std::vector<OutputSettings> settings = outputs.GetSettings();
    const bool are_first = settings.front().output_type == kOutCC;
    if (first != are_first) std::ranges::reverse(settings);
    outputs.Load(settings);
  }

  /// The text that the job's notes give by themselves.
  std::string ReadNotes() {
    road.Retranslate();
    road.Begin(TranslationMode::kQuickTran);
    return road.Text();
  }

  /// What a viewer has of the job. It keeps the lines of the others.
  std::string ReadViewer(bool keeps_line_above = false) const {
    ViewerScreen screen(keeps_line_above);
    screen.Take(receivers[0]->received);
    std::vector<std::string> lines = screen.Text();
    EXPECT_EQ(std::erase(lines, "     Q    Dog dog"), other_jobs);
    return JoinStrings(lines, '\n');
  }

  /// What a viewer has to show.
  std::string ReadTranscript() const { return JoinStrings(PageOnAir(road.document()), '\n'); }

  std::string ReadCaptions() const {
    return JoinStrings(ReadShownLines(outputs[2].settings(), receivers[2]->received), ' ');
  }

  /// Whatever they keep beside it, everybody has what was said.
  void ExpectEveryWord(bool have_captions = true) const {
    static const std::regex kWord("z[a-z]{2}u");
    const std::string said = ToLowerCase(ReadTranscript());
    std::vector<std::string> all{ReadTerminal(receivers[1]->received)};
    if (have_captions) all.push_back(ReadCaptions());
    for (const std::string& shown : all) {
      for (std::sregex_iterator word(said.begin(), said.end(), kWord), end; word != end; ++word) {
        EXPECT_THAT(ToLowerCase(shown), testing::HasSubstr(word->str()));
      }
    }
  }

  /// The words of testimony in one, without those of blocks, which may come and go. One that goes
  /// on behind a break comes whole, and counts once.
  static std::string ReadWords(const std::string& text) {
    std::string words, word, last;
    for (const char c : ToLowerCase(text) + " . .") {
      if ((c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '-') {
        word += c;
        continue;
      }
      word.erase(0, std::min(word.find('z'), word.size()));
      if (word.empty() && c != '.') continue;
      if (!word.starts_with(last) || word == last) words += last;
      last = std::exchange(word, {});
    }
    std::erase(words, '-');
    return words;
  }

  Road road{kDictionary};
  const std::filesystem::path held_words = road.folder / "held-words";
  const std::filesystem::path lines_on_air = road.folder / "lines-on-air";
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
  std::size_t other_jobs = 0;
};

TEST_F(SittingsOnAir, LeaveNothingBehindThatTheTranscriptLacks) {
  road.user.settings.translation.final_block = "end";
  for (const char* const day : {
           // The closing block stands behind a label.
           "STKPWHR TKOG KAT STPH -FRPBLGTS | KAT HROG -FPLT STKPWHR KAT",
           "STKPWHR TKOG KAT STPH SKWRAO | KAT HROG -FPLT STKPWHR KAT",
           "STKPWHR TKOG KAT STPH TPH | KAT HROG -FPLT STKPWHR KAT",
           "STKPWHR TKOG KAT STPH -FRPBLGTS KAT | KAT HROG -FPLT STKPWHR KAT",
           // The label that stands at the break is begun anew, at a later time.
           "STKPWHR TKOG -FPLT -FRPBLGTS PWHROBG | -FRPBLGTS KAT STKPWHR KAT",
           "midnight STKPWHR TKOG KAT TKOG TPH | HED KAT TKOG -FRPBLGTS KAT TKOG",
           "midnight STKPWHR zabu * SKWRAO SKWRAO RE ... | SKWRAO zadu zafu STKPWHR zagu",
           // Of all receivers, only viewers had the label when the program died.
           "-FRPBLGTS zabu ^zadu SKWRAO on X zafu",
           "-FRPBLGTS zabu ^zadu SKWRAO on X STKPWHR zafu",
           "midnight STKPWHR zabu * | STKPWHR zadu | STKPWHR zafu zagu",
           // Nothing has been said yet, or nothing is left of it.
           "on ... | STKPWHR zabu",
           "zabu * | ... zadu",
           "zabu * J STKPWHR zadu",
           "^title on ... | STKPWHR zabu",
           "^title STKPWHR zabu * * ... J zadu",
           "midnight on ... | STKPWHR zabu",
           "midnight zabu J #H",
           // The block goes above the answer that was begun before the other job.
           "STKPWHR zagu -FPLT -FRPBLGTS ... J PWHROBG zahu",
           // The line with the number is corrected before what follows the sidebar.
           "STKPWHR zanu | #T off zapu on zatu",
       }) {
    Follow(day);
    EXPECT_EQ(ReadViewer(), ReadTranscript()) << day;
  }
}

/// The one who was named before him goes on there, at an earlier time.
TEST_F(SittingsOnAir, LoseTheNameOfWhoeverIsTakenBackBehindABreak) {
  Follow("zabu -FRPBLGTS SKWRAO | <zadu -FRPBLGTS <zafu * *");
  EXPECT_EQ(ReadViewer(), ReadTranscript());
}

/// What waited for its next word was written at the break, and waits again behind it. It may be all
/// that its speaker has said.
TEST_F(SittingsOnAir, KeepAnAnswerOfASingleWord) {
  for (const std::string answer : {"-FRPBLGTS #H", "SKWRAO #H", "-FRPBLGTS RE", "-FRPBLGTS"}) {
    for (const std::string border : {" | ", " J ", " X "}) {
      for (const std::string next : {"HROG", "* #P -FPLT", "* zadu", "-FPLT -FRPBLGTS KAT",
                                     "HROG ... ... ... ... * -FPLT"}) {
        const std::string day = "STKPWHR zabu STPH " + answer + border + next + " STKPWHR zagu";
        Follow(day);
        EXPECT_EQ(ReadViewer(), ReadTranscript()) << day;
      }
    }
  }
}

/// A sitting ends off the record, and the next words are still held back when somebody types in
/// front of the sidebar.
TEST_F(SittingsOnAir, KeepTheMorningThoughSomebodyTypesInFrontOfASidebar) {
  for (const int word_buffer : {0, 3}) {
    road.user.settings.translation.word_buffer = word_buffer;
    for (const std::string speaker : {"-FRPBLGTS", "{P}"}) {
      for (const char* const afternoon :
           {" | zafu zagu ^zahu", " | zafu zagu ^zahu X", " X on zafu X ^zahu zagu"}) {
        const std::string day =
            "STKPWHR zabu zadu -FPLT off " + speaker + " zonu" + afternoon + " STKPWHR zaku zalu";
        Follow(day);
        EXPECT_EQ(ReadViewer(), ReadTranscript()) << day;
        const std::string terminal = ReadTerminal(receivers[1]->received);
        EXPECT_THAT(ToLowerCase(terminal), testing::HasSubstr("zadu.")) << day;
        EXPECT_THAT(ToLowerCase(terminal), testing::ContainsRegex("zafu\\s+zagu")) << day;
      }
    }
  }
}

/// The last word before a crash still waits for its captions when strokes go on behind it.
TEST_F(SittingsOnAir, KeepAWordWhenWhatFollowsItIsDeleted) {
  for (const char* const steps :
       {"zahu * *", "zahu ... * ... *", "zahu * * zahu", "... zahu * *", "RO STKPWHR zalu"}) {
    Follow(std::string("STKPWHR zabu zadu STPH -FRPBLGTS zafu zagu -FPLT X ") + steps);
    SCOPED_TRACE(steps);
    ExpectEveryWord();
    EXPECT_EQ(ReadViewer(), ReadTranscript());
  }
}

/// Nothing joins what they have, so a word that goes on comes whole.
TEST_F(SittingsOnAir, BringAWordThatGoesOnWholeToWhoeverTakesNoCorrections) {
  static const std::regex kLabelOrGap("\\s+([Qq]\\s+)?");
  constexpr struct {
    const char *before, *behind, *shown;
  } kCases[] = {
      {"RE", "zadu -FPLT", " rezadu."},
      {"TPHU", "-S zadu -FPLT", "community communities zadu."},
      {"TPHU", "H-PB zadu -FPLT", "community community-zadu."},
      {"TPHU H-PB", "RE off on zadu -FPLT", "u community- community-rezadu."},
  };
  for (const auto& [before, behind, shown] : kCases) {
    for (const char* const border : {" | ", " J ", " ... X "}) {
      const std::string day = std::string("STKPWHR zabu ") + before + border + behind;
      SCOPED_TRACE(day);
      Follow(day);
      const std::string captions =
          JoinStrings(ReadShownLines(outputs[2].settings(), receivers[2]->received), ' ');
      for (const std::string& text :
           {ReadTerminal(receivers[1]->received), ToLowerCase(captions)}) {
        EXPECT_THAT(std::regex_replace(text, kLabelOrGap, " "), testing::HasSubstr(shown));
      }
      EXPECT_EQ(ReadViewer(), ReadTranscript());
    }
  }
}

TEST_F(SittingsOnAir, KeepTheEndingOfAWordThatATerminalHasMissedInTwoSittings) {
  Follow("STKPWHR zabu away TPHU | -S | zadu back");
  EXPECT_THAT(ReadTerminal(receivers[1]->received), testing::HasSubstr("communities zadu"));
}

/// What waits for the next word goes out before that when somebody is about to type. Words that are
/// held back leave as a whole.
TEST_F(SittingsOnAir, BringANumberOnceAndWholeToWhoeverTakesNoCorrections) {
  road.Define("TPAOEUF = five\nHUPBD = hundred\nTHOUZ = thousand");
  constexpr struct {
    int word_buffer;
    const char *day, *shown;
  } kCases[] = {
      {0, "STKPWHR zabu TPAOEUF key ... | zadu", " Q Zabu five zadu "},
      {0, "STKPWHR zabu TPAOEUF key ... X zadu", " Q Zabu five zadu "},
      {0, "STKPWHR zabu TPAOEUF key ... X HUPBD zadu", " Q Zabu five 500 zadu "},
      {2, "STKPWHR zabu TPAOEUF THOUZ zadu ... X zafu", " Q Zabu 5,000 zadu zafu "},
  };
  for (const auto& [word_buffer, day, shown] : kCases) {
    road.user.settings.translation.word_buffer = word_buffer;
    Follow(day);
    const std::string text = ReadTerminal(receivers[1]->received);
    EXPECT_EQ(std::regex_replace(text, std::regex("\\s+"), " "), shown) << day;
    EXPECT_EQ(ReadViewer(), ReadTranscript()) << day;
  }
}

/// What comes first in a sitting belongs to the word before it, whoever reads along.
TEST_F(SittingsOnAir, GoOnWithTheLastWord) {
  road.user.settings.translation.final_block = "end";
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"-S", "Q Zabu communities zadu."},
      {"H-PB", "Q Zabu community-zadu."},
      {"STPH", "Q Zabu community?  Zadu."},
      {"-FPLT STKPWHR", "Q Zabu community. | Q Zadu."},
  };
  for (const bool has_captions_first : {false, true}) {
    PutCaptionsFirst(has_captions_first);
    for (const auto& [ending, text] : kCases) {
      for (const char* const border : {" | ", " J ", " ... X "}) {
        const std::string day = std::string("STKPWHR zabu TPHU") + border + ending + " zadu -FPLT";
        SCOPED_TRACE(testing::Message() << has_captions_first << day);
        Follow(day);
        EXPECT_EQ(road.Text(), std::string(text) + " | I swear | that this is all | signed");
        EXPECT_THAT(ReadNotes(), testing::StartsWith(text));
      }
    }
  }
}

/// The transcript is the same whoever reads along, also where the notes give it.
TEST_F(SittingsOnAir, WriteTheSameWhereverOutputIsSwitched) {
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"-FRPBLGTS zabu -FPLT SKWRAO / STKPWHR zadu", "A Zabu. | BY MR. SMITH: | Q Zadu"},
      {"-FRPBLGTS zabu -FPLT STKPWHR / SKWRAO zadu", "A Zabu. | Q     (By Mr. Smith:) Zadu"},
      {"-FRPBLGTS zabu -FPLT SKWRAO / zadu", "A Zabu. | MR. SMITH:  Zadu"},
      {"-FRPBLGTS RE / zadu", "A Rezadu"},
      {"-FRPBLGTS AEU / AP", "A An apple"},
      {"-FRPBLGTS zabu / -S", "A Zabus"},
  };
  for (const auto& [strokes, text] : kCases) {
    for (const std::string switched : {"on", "off", "off on"}) {
      const std::string before = switched == "on" ? "STKPWHR zagu STPH off " : "STKPWHR zagu STPH ";
      std::string day = before + strokes;
      day.replace(day.find('/'), 1, switched);
      Follow(day);
      EXPECT_EQ(road.Text(), std::string("Q Zagu? | ") + text) << day;
      EXPECT_EQ(ReadViewer(), ReadTranscript()) << day;
      EXPECT_EQ(ReadNotes(), std::string("Q Zagu? | ") + text) << day;
    }
  }
}

/// Under whose name people read a word: whoever was named last.
std::string FindSpeaker(std::string_view text, std::string_view word) {
  std::string speaker;
  for (const std::string& token : SplitString(text, ' ')) {
    if (token == "Q" || token == "A" || token.ends_with(':')) speaker = token;
    if (ToLowerCase(token).starts_with(word)) return speaker;
  }
  return "(missing)";
}

/// Their screen stays as it was, and the last name there may be another one's.
TEST_F(SittingsOnAir, GoOnUnderTheNameOfWhoeverSpeaks) {
  OutputSettings keeps_all = outputs[1].settings();
  keeps_all.allow_backspaces = 0;
  keeps_all.device_id = static_cast<int>(receivers.size());
  outputs.CreateOutput(keeps_all);
  receivers.push_back(std::make_shared<TestReceiver>());
  for (const std::string break_in : {"|", "X", "| X", "J"}) {
    for (const auto& [before, block] : {
             std::pair("STKPWHR zabu STPH SKWRAO zadu ... LEE:", ""),
             {"STKPWHR zabu STPH SKWRAO zadu -FPLT ... LEE:", ""},
             {"STKPWHR zabu STPH -FRPBLGTS zadu -FPLT ... again", ""},
             {"STKPWHR zabu STPH -FRPBLGTS zadu -FPLT SKWRAO zafu -FPLT ... * * *", ""},
             {"STKPWHR zabu STPH -FRPBLGTS zadu -FPLT", "clerk"},
             {"STKPWHR zabu STPH -FRPBLGTS zadu", ""},
             {"STKPWHR zabu STPH SKWRAO zadu -FPLT out -FRPBLGTS zafu in", ""},
             {"-FRPBLGTS zabu STPH SKWRAO zadu ... off STKPWHR zafu on | zagu RO", ""},
         }) {
      road.user.settings.translation.final_block = block;
      const std::string day = before + (' ' + break_in) + " zagu zahu -FPLT";
      Follow(day);
      const std::string speaker = FindSpeaker(road.Text(), "zagu");
      for (std::size_t i = 1; i < receivers.size(); ++i) {
        const std::string shown =
            JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), ' ');
        EXPECT_EQ(FindSpeaker(shown, "zagu"), speaker) << day << ' ' << i << '\n' << shown;
      }
    }
  }
}

/// Receivers of all kinds are away, off or just being cleared when somebody speaks on.
TEST_F(SittingsOnAir, BringEveryKindOfReceiverEachWordUnderItsSpeaker) {
  AddOutputs(outputs, receivers, {kOutTT, kOutCO, kOutSR, kOutLC, kOutTT});
  std::vector<OutputSettings> settings = outputs.GetSettings();
  settings.back().caption_mode = kPopOn;
  outputs.Load(settings);
  constexpr struct {
    int word_buffer;
    const char* day;
  } kCases[] = {
      {0, "STKPWHR zabu STPH | -FRPBLGTS zadu -FPLT"},
      {0, "away STKPWHR zabu STPH | -FRPBLGTS zadu -FPLT back"},
      {0, "away STKPWHR zabu STPH | ... off back ... ... on -FRPBLGTS zadu -FPLT"},
      {0, "STKPWHR zabu away STPH | off back ... ... on -FRPBLGTS zadu -FPLT"},
      {0, "STKPWHR zagu | zabu -FRPBLGTS zadu zafu X zahu"},
      {0, "zagu zafu away STKPWHR zabu STPH -FRPBLGTS zadu X back"},
      {0, "STKPWHR zabu STPH out -FRPBLGTS zonu in zadu -FPLT"},
      {0, "STKPWHR zabu STPH ... out -FRPBLGTS zonu in away zadu -FPLT | STKPWHR back zagu"},
      {2, "STKPWHR zabu STPH -FRPBLGTS zadu off zonu"},
      {3, "STKPWHR zabu STPH | -FRPBLGTS zadu off SKWRAO zonu"},
  };
  for (const auto& [word_buffer, day] : kCases) {
    road.user.settings.translation.word_buffer = word_buffer;
    Follow(day);
    EXPECT_EQ(ReadViewer(), ReadTranscript()) << day;
    for (std::size_t i = 1; i < receivers.size(); ++i) {
      const std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), ' ');
      EXPECT_EQ(FindSpeaker(shown, "zabu"), "Q") << day << ' ' << i << '\n' << shown;
      EXPECT_EQ(FindSpeaker(shown, "zadu"), "A") << day << ' ' << i << '\n' << shown;
    }
  }
}

/// Nobody is named anew there, and these outputs take no line ends from the transcript.
TEST_F(SittingsOnAir, BeginARowBehindACrashWhereAnOutputBreaksLinesItself) {
  AddOutputs(outputs, receivers, {kOutSR, kOutLC, kOutDW});
  std::vector<OutputSettings> settings = outputs.GetSettings();
  for (OutputSettings& output : settings) output.force_margins = 1;
  outputs.Load(settings);
  road.user.settings.translation.word_buffer = 3;
  for (const std::string border : {"X", "| ... X"}) {
    Follow("STKPWHR * zabu zadu zafu zagu zahu " + border + " zaku zalu");
    for (std::size_t i = 1; i < receivers.size(); ++i) {
      const std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), ' ');
      EXPECT_THAT(ToLowerCase(shown),
                  testing::ContainsRegex("zabu +zadu +zafu +zagu +zahu +zaku +zalu"))
          << border << ' ' << i;
    }
  }
}

/// The first word there was deleted, and nothing is left of it where it stood.
TEST_F(SittingsOnAir, NameWhoeverHasSaidTheRowsThatAnEncoderIsShownAgain) {
  Follow(
      "STKPWHR zagu -FPLT TPH zafu -FPLT ... away * * zabu -FPLT -FRPBLGTS zadu zalu -FPLT ... "
      "back");
  EXPECT_EQ(FindSpeaker(ReadCaptions(), "zabu"), "Q") << ReadCaptions();
}

/// What was said meanwhile is lost, and perhaps the name of whoever speaks now.
TEST_F(SittingsOnAir, NameNobodyBehindAGap) {
  Follow("STKPWHR zabu STPH SKWRAO zadu ... unplugged X zafu zagu -FPLT {N} zahu");
  EXPECT_EQ(FindSpeaker(ReadCaptions(), "zadu"), "SMITH:");
  EXPECT_THAT(ReadCaptions(), testing::ContainsRegex("ZADU +ZAFU"));
}

TEST_F(SittingsOnAir, NameWhoeverHasBegunWhileAnOutputWasOffAlone) {
  const auto turn = [&](bool on) {
    for (int i = 0; i < outputs.size(); ++i) road.session()->SwitchOutput(outputs[i], on);
  };
  for (const bool is_crash : {false, true}) {
    road.StartAgain();
    for (const auto& each : receivers) each->received.clear();
    road.WriteEntries({"{Q}", "zabu", "{?}"});
    Pass(3s);
    turn(false);
    road.WriteEntries({"{S:MR. SMITH}", "zadu"});
    Pass(3s);
    is_crash ? Crash() : road.End();
    road.Begin();
    road.WriteEntries({"zafu", "{.}"});
    Pass(3s);
    turn(true);
    road.WriteEntries({"zagu", "{.}"});
    road.End();
    Pass(20s);
    const std::string shown[] = {ReadViewer(), ReadTerminal(receivers[1]->received),
                                 ReadCaptions()};
    for (const std::string& each : shown) {
      EXPECT_EQ(FindSpeaker(ToUpperCase(each), "zagu"), "SMITH:") << is_crash << each;
    }
  }
}

/// No word stands there yet when the mark or the new paragraph comes.
TEST_F(SittingsOnAir, NameWhoeverBeginsWithoutAWordOnce) {
  for (const std::string break_in : {"|", "X", "J", "... again"}) {
    for (const auto& [start, shown_start] :
         {std::pair("{(}", "."), {"{\"}", "."}, {"{$^}", "."}, {"{N}", ""}}) {
      const std::string day = "STKPWHR zabu -FPLT " + break_in + " SKWRAO " + start + " zagu -FPLT";
      Follow(day);
      for (std::size_t i = 1; i < receivers.size(); ++i) {
        const std::string shown =
            JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), ' ');
        EXPECT_THAT(ToLowerCase(shown),
                    testing::ContainsRegex("zabu[^:]*smith: +" + std::string(shown_start) + "zagu"))
            << day << ' ' << i;
      }
    }
  }
}

/// His name comes with the mark, which would stand on a row of its own otherwise.
TEST_F(SittingsOnAir, KeepAnOpeningMarkWithItsWordWhereSomebodyIsNamedAgain) {
  AddOutputs(outputs, receivers, {kOutTT, kOutCO, kOutLC});
  for (const std::string border : {"... off ... ... on", "... X", "... again"}) {
    for (const std::string mark : {"(", "\"", "$^"}) {
      const std::string day = "STKPWHR zabu -FPLT " + border + " {" + mark + "} ... zagu -FPLT";
      Follow(day);
      for (std::size_t i = 1; i < receivers.size(); ++i) {
        const std::string shown =
            JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), '|');
        EXPECT_THAT(ToLowerCase(shown), testing::HasSubstr(mark[0] + std::string("zagu")))
            << day << ' ' << i;
      }
    }
  }
}

TEST_F(SittingsOnAir, BringEveryoneWhatTheFinishedTextHolds) {
  static const std::vector<std::string> kEnds = SplitString(
      "STKPWHR,-FRPBLGTS,SKWRAO,TPH,PREPB,HED,PWEU,PWHROBG,KAT,RE,-FPLT,STPH,RO,*,-G,H-PB,#H,#T",
      ',');
  for (const unsigned seed : RandomSeeds(40, 3000)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    road.user.settings.translation.final_block = pick(3) ? "end" : "";
    std::string day;
    int word = 0;
    const auto write_words = [&] {
      for (int i = 1 + pick(3); i > 0; --i, ++word) {
        day += std::string(" z") + "aeiou"[word / 15 % 5] + "bdfghklmnprstvj"[word % 15] + "u";
      }
    };
    for (int sitting = 2 + pick(2); sitting > 0; --sitting) {
      for (int turn = pick(3); turn >= 0; --turn) {
        day += turn % 2 ? " -FRPBLGTS" : " STKPWHR";
        write_words();
        day += pick(2) ? " -FPLT" : "";
      }
      for (int i = pick(3); i > 0; --i) day += ' ' + kEnds[random() % kEnds.size()];
      if (!pick(4)) day += pick(2) ? " -FRPBLGTS #H" : " SKWRAO RE";
      if (!pick(3)) day += " ...";
      if (sitting == 1) break;
      day += pick(4) ? " |" : pick(3) ? " X" : " J";
      if (pick(3) == 0) day += ' ' + kEnds[random() % kEnds.size()];
      const bool is_private = pick(6) == 0;
      if (is_private) day += " off";
      if (pick(2)) write_words();
      if (!pick(5)) day += " ... ... ... ...";  // time enough for corrections
      if (is_private) day += " on";
      if (pick(2)) write_words();
    }
    if (pick(5) == 0) day = " midnight" + day;
    SCOPED_TRACE(testing::Message() << seed << ':' << day);
    Follow(day.substr(1));
    EXPECT_EQ(ReadViewer(), ReadTranscript());
    ExpectEveryWord();
    // They keep what is deleted after a break.
    static const std::regex kBehindBreak("[|XJ] (off )?\\*");
    if (std::regex_search(day, kBehindBreak)) continue;
    const std::string words = ReadWords(ReadTranscript());
    EXPECT_EQ(ReadWords(ReadTerminal(receivers[1]->received)), words);
    EXPECT_EQ(ReadWords(ReadCaptions()), words);
  }
}

/// Sidebars, breaks and delete strokes, while somebody types in front of what is said.
TEST_F(SittingsOnAir, BringEveryWordWhateverIsTypedInFrontOfIt) {
  static const std::vector<std::string> kSteps =
      SplitString("STKPWHR,-FRPBLGTS,{P},-FPLT,*,*,...,off,on,|,X,J,^", ',');
  for (const unsigned seed : RandomSeeds(40, 7000)) {
    std::mt19937 random(seed);
    road.user.settings.translation.word_buffer = random() % 2 ? 3 : 0;
    std::string day = "STKPWHR zabu zadu -FPLT";
    for (int step = 0, word = 0; step < 24; ++step) {
      const bool writes = random() % 2 || day.ends_with("|") || day.ends_with("J");
      const std::string next = writes ? "" : kSteps[random() % kSteps.size()];
      day += ' ' + next;
      if (!next.empty() && next != "^") continue;
      day += next.empty() ? 'z' : 'y';
      day += std::string{"aeiou"[word / 15 % 5], "fghklmnprstvjbd"[word % 15], 'u'};
      ++word;
    }
    day = std::regex_replace(day + " on STKPWHR zuvu", std::regex(" +"), " ");
    SCOPED_TRACE(testing::Message() << seed << ':' << day);
    Follow(day);
    EXPECT_EQ(ReadViewer(), ReadTranscript());
    // Captions that a crash has held back wait for the next words, and go if output is off then.
    static const std::regex kGoneCaptions(" (off X|X( [^z ][^ ]*)* off)");
    ExpectEveryWord(!std::regex_search(day, kGoneCaptions));
  }
}

/// A number that was written before its notes were translated again waits anew.
TEST_F(SittingsOnAir, LeaveANumberBesideADeletedWordToWhoeverHadIt) {
  Follow("STKPWHR zabu STPH -FRPBLGTS zadu -FPLT off #P zonu notes * STKPWHR zagu");
  EXPECT_THAT(ReadViewer(), testing::Not(testing::ContainsRegex("[0-9]|[Tt]hree")));
  Follow("STKPWHR zabu STPH -FRPBLGTS zadu #P zafu notes off * on STKPWHR zagu");
  EXPECT_EQ(ReadViewer(), ReadTranscript());
  EXPECT_THAT(ReadViewer(), testing::ContainsRegex("Zadu (3|three)\\."));
}

/// A delete stroke leaves some of a number, which waits again for whoever had that. What goes on
/// with it is for nobody who has missed a part.
TEST_F(SittingsOnAir, LeaveTheRestOfANumberToWhoeverHadIt) {
  road.Define("SEUBGS = six\nTPAOEUF = five\nHUPBD = hundred");
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"off SEUBGS HUPBD notes *", "zabu?"},
      {"SEUBGS HUPBD notes off * on", "zabu? a six."},
      {"SEUBGS HUPBD off * TPAOEUF on", "zabu? a"},
      {"off SEUBGS HUPBD on * TPAOEUF", "zabu?"},
  };
  for (const auto& [steps, shown] : kCases) {
    Follow(std::string("STKPWHR zabu STPH -FRPBLGTS ") + steps + " STKPWHR zagu");
    const std::string viewer =
        std::regex_replace(ToLowerCase(ReadViewer()), std::regex("\\s+"), " ");
    EXPECT_EQ(viewer, std::string(" q ") + shown + " q zagu") << steps;
  }
}

/// They wait for their readers, or in the word buffer, when the job is translated again.
TEST_F(SittingsOnAir, KeepCaptionsThatWaitWhenNotesAreTranslatedAgainBeforeACrash) {
  for (const int word_buffer : {0, 3}) {
    road.user.settings.translation.word_buffer = word_buffer;
    Follow("STKPWHR zabu STPH -FRPBLGTS zadu notes X");
    ExpectEveryWord();
  }
}

/// It waits for the row above to be read. Somebody has typed in front of it, so the next line of
/// the page begins behind it.
TEST_F(SittingsOnAir, KeepACaptionThatWaitsWhenTheNextWordIsTakenBackAfterACrash) {
  Follow("{P} ^yagu zahu zaku zalu zamu zanu zapu zaru zasu ^yatu X *");
  ExpectEveryWord();
}

TEST_F(SittingsOnAir, EndTheLastQuestionWhereItStandsThoughTheJobEndsOffTheRecord) {
  outputs.Remove(2);  // beside captions, a colleague may go on there
  Follow("STKPWHR zabu off -FRPBLGTS");
  EXPECT_THAT(receivers[1]->received, testing::HasSubstr("Zabu?"));
}

TEST_F(SittingsOnAir, KeepAWordApartThatIsTypedBehindACrashAmongThoseHeldBack) {
  road.user.settings.translation.word_buffer = 2;
  Follow("STKPWHR zabu STPH -FRPBLGTS zadu zafu zagu ... X <zahu zaku -FPLT STKPWHR zalu");
  EXPECT_EQ(ReadViewer(), ReadTranscript());
  ExpectEveryWord();
}

/// He was named off the record, and has said nothing.
TEST_F(SittingsOnAir, KeepTheBracketOfAnAsideThatACrashInterrupts) {
  Follow("TKOG {(} KAT X {)} TKOG");
  EXPECT_THAT(ReadCaptions(), testing::ContainsRegex("[(]CAT[)] DOG"));
}

TEST_F(SittingsOnAir, NameNobodyWhomADeleteStrokeLeavesWithoutWords) {
  for (const std::string sidebar : {"off SKWRAO on", "off -FRPBLGTS zonu SKWRAO on"}) {
    Follow("STKPWHR zabu STPH -FRPBLGTS zadu -FPLT " + sidebar +
           " -FRPBLGTS zafu * * -FRPBLGTS zagu");
    for (const std::string& shown : {ReadViewer(), ReadTerminal(receivers[1]->received)}) {
      EXPECT_THAT(shown, testing::Not(testing::HasSubstr("SMITH"))) << sidebar;
    }
  }
}

TEST_F(SittingsOnAir, LeaveNothingOfAFirstLineThatWasDeletedBeforeTheRecord) {
  for (const std::string sidebar :
       {"off SKWRAO zadu -FPLT on cut", "off SKWRAO zadu -FPLT cut on"}) {
    Follow("STKPWHR zabu STPH " + sidebar + " ... STKPWHR zagu -FPLT");
    EXPECT_EQ(ReadViewer(), ReadTranscript()) << sidebar;
  }
}

TEST_F(SittingsOnAir, KeepTheMorningsJobWhenTheFirstLineOfTheNextIsCorrected) {
  StartAgain();
  road.WriteEntries({"{Q}", "zabu"});
  road.End();
  Pass(2s);
  std::filesystem::remove(road.notes_path());
  const auto morning = road.Exchange(nullptr);
  road.document().SetPath(road.folder / "afternoon.qvx");
  road.WriteEntries({"{Q}", "zadu"});
  Pass(2s);
  TypeInFront("zafu ", true);
  Pass(2s);
  road.WriteEntries({"{A}", "zagu"});
  road.End();
  Pass(20s);
  EXPECT_THAT(ToLowerCase(ReadViewer()),
              testing::AllOf(testing::HasSubstr("zabu"), testing::HasSubstr("zafu zadu")));
}

TEST_F(SittingsOnAir, LeaveALineToTheJobThatACrashHasInterrupted) {
  road.WriteEntries({"{Q}", "zabu"});
  Pass(2s);
  Crash();
  std::filesystem::remove(road.notes_path());
  const auto interrupted = road.Exchange(nullptr);
  road.document().SetPath(road.folder / "next.qvx");
  road.WriteEntries({"zadu"});
  road.End();
  EXPECT_THAT(ToLowerCase(receivers[1]->received), testing::HasSubstr("zabu\r\nzadu"));
}

/// Some outlines stand for a word, some only for the beginning of one. Whatever a delete stroke
/// leaves of a word, each stroke is for those who read along when it was written.
TEST_F(SittingsOnAir, BringTheStrokesThatWereOnTheRecordWhateverIsTakenBack) {
  constexpr std::pair<const char*, const char*> kSyllables[] = {
      {"KA", "ka"}, {"HREU", "hreu"}, {"PHO", "mo"}, {"TPHU", "nu"}};
  for (const auto& [first, start] : kSyllables) {
    if (first != kSyllables[1].first) road.Define(std::string(first) + " = " + start);
    for (const auto& [second, end] : kSyllables) {
      road.Define(std::string(first) + '/' + second + " = " + start + end);
    }
  }
  for (const unsigned seed : RandomSeeds(40, 9000)) {
    std::mt19937 random(seed);
    road.user.settings.translation.word_buffer = random() % 2 ? 3 : 0;
    std::string day = "STKPWHR zabu";
    std::vector<std::pair<std::string, bool>> strokes;
    bool is_on = true;
    for (int step = 0; step < 12; ++step) {
      const unsigned choice = random() % 8;
      if (choice == 0) {
        day += (is_on = !is_on) ? " on" : " off";
      } else if (choice < 3 && !strokes.empty()) {
        day += " *";
        strokes.pop_back();
      } else if (choice == 3) {
        day += " ...";
      } else {
        const auto& [stroke, text] = kSyllables[random() % 4];
        day += std::string(" ") + stroke;
        strokes.emplace_back(text, is_on);
      }
    }
    day += is_on ? " STKPWHR zagu" : " on STKPWHR zagu";
    std::string expected = "qzabu";
    for (const auto& [text, was_on] : strokes) expected += was_on ? text : "";
    SCOPED_TRACE(testing::Message() << seed << ':' << day);
    Follow(day);
    std::string shown = ToLowerCase(ReadViewer());
    std::erase_if(shown, [](char c) { return !IsLetter(ByteToWide(c)); });
    EXPECT_EQ(shown, expected + "qzagu") << road.Text();
  }
}

/// Viewers stay connected all day, also when the program starts anew.
TEST_F(SittingsOnAir, KeepTheLinesOfAnotherJobInBetween) {
  for (const bool is_started_anew : {false, true}) {
    StartAgain();
    road.WriteEntries({"{Q}", "zabu", "{?}", "{A}", "zadu", "{.}"});
    road.End();
    Pass(5s);
    WriteOtherJob();
    if (is_started_anew) {
      BeginOutputsAnew(outputs, held_words, {receivers.begin(), receivers.end()});
    }
    road.WriteEntries({"{Q}", "zafu", "{?}"});
    Pass(2s);
    CDocHandle first(road.document());
    first.SkipToTextChar();
    InsertTypedText(first, u"Zahu ", kTypedText);
    Pass(2s);
    road.WriteEntries({"{A}", "zagu", "{.}"});
    road.End();
    Pass(20s);
    ViewerScreen screen;
    screen.Take(receivers[0]->received);
    EXPECT_THAT(screen.Text(),
                testing::ElementsAre("     Q    Zahu Zabu?", "     A    Zadu.", "     Q    Dog dog",
                                     "     Q    Zafu?", "     A    Zagu."));
  }
}

/// A trial goes on in one job at the same times of day. What somebody corrects is today's, though
/// realtime may have been left running overnight.
TEST_F(SittingsOnAir, KeepTheLinesOfEarlierDays) {
  static const std::vector<std::string> kSteps =
      SplitString("STKPWHR,-FRPBLGTS,SKWRAO,-FPLT,*,...,...,^,<,|,X,off,on", ',');
  for (const unsigned seed : RandomSeeds(20, 11000)) {
    std::mt19937 random(seed);
    StartAgain();
    std::string log, expected;
    for (int day = 0, word = 0; day < 4; ++day) {
      road.clock.SetTimeOfDay(9, 0, 0, static_cast<int>(random() % 4000));
      std::string steps =
          random() % 3 == 0 && day > 0 ? "zabu zadu -FPLT" : "STKPWHR zabu zadu -FPLT";
      if (random() % 4 == 0) steps.insert(0, "midnight ");
      for (int step = 0; step < 16; ++step, ++word) {
        const std::string next = random() % 2 ? kSteps[random() % kSteps.size()] : "";
        steps += ' ' + next;
        if (!next.empty() && next != "^" && next != "<") continue;
        steps += next.empty() ? 'z' : 'y';
        steps += std::string{"aeiou"[word / 15 % 5], "fghklmnprstvjbd"[word % 15], 'u'};
      }
      steps = std::regex_replace(steps + " on STKPWHR zuvu", std::regex(" +"), " ");
      log += steps + " DAY ";
      GoOn(steps, seed % 2 == 0);
      expected += ReadTranscript() + '\n';
      SCOPED_TRACE(testing::Message() << seed << ':' << log);
      ASSERT_EQ(ReadViewer() + '\n', expected);
      AwaitMorning(seed % 4 == 1);
    }
  }
}

/// Each morning the last paragraph goes on at the same time.
TEST_F(SittingsOnAir, KeepAMorningThatBeginsLikeYesterdays) {
  Follow("... STKPWHR zabu");
  for (const char* const day :
       {"zadu -FPLT STKPWHR zafu", "zagu ... <yaku ... ... ... ... STKPWHR zahu"}) {
    AwaitMorning(false);
    road.clock.SetTimeOfDay(9, 0);
    GoOn(day);
  }
  EXPECT_EQ(
      ReadViewer(),
      "     Q    Zabu\n     Q    zadu.\n     Q    Zafu\n     Q    yaku zagu.\n     Q    Zahu");
}

/// She tries her machine in the morning, and mends a word of yesterday.
TEST_F(SittingsOnAir, KeepEarlierDaysWhenNothingIsLeftOfToday) {
  Follow("STKPWHR zabu STKPWHR zadu");
  AwaitMorning(false);
  GoOn("STKPWHR zafu ... * * <yagu ... STKPWHR zahu");
  EXPECT_EQ(ReadViewer(), "     Q    Zabu.\n     Q    Zadu\n     Q    Zahu");
}

/// Realtime goes on past four in the morning. The first line is deleted, of which viewers know when
/// nobody has paused for long.
TEST_F(SittingsOnAir, EndTheDayWhereNobodyWrites) {
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"+20 ...", " zadu zafu"},
      {"+40 ...", " zabu zadu zafu"},
      {"off zonu +40 ... zopu on", " zabu zadu zafu"},
  };
  for (const int word_buffer : {0, 3}) {
    road.user.settings.translation.word_buffer = word_buffer;
    for (const auto& [pause, shown] : kCases) {
      Follow(std::string("+1130 STKPWHR zabu -FPLT STKPWHR zadu -FPLT ") + pause +
             " cut ... STKPWHR zafu");
      std::string words = ToLowerCase(ReadViewer());
      words = std::regex_replace(words, std::regex("[^a-z]+(q +)?"), " ");
      EXPECT_EQ(words, shown) << pause << word_buffer;
    }
  }
}

/// Whoever has spoken in the evening goes on in the morning without being named.
TEST_F(SittingsOnAir, KeepTheEveningWhereItsParagraphGoesOnInTheMorning) {
  constexpr std::pair<const char*, const char*> kChanges[] = {
      {"", "MR. SMITH:  Zadu zafu."},  {"away ... back", "MR. SMITH:  Zadu zafu."},
      {"LEE:", "LEE:  Zadu zafu."},    {"<yagu", "MR. SMITH:  Zadu yagu zafu."},
      {"X", "MR. SMITH:  Zadu zafu."}, {"^yagu", "MR. SMITH:  yagu Zadu zafu."}};
  for (const std::string pause : {"+55 ...", "| +55", "| +345", "| +1200"}) {
    for (const auto& [change, morning] : kChanges) {
      Follow("+1095 SKWRAO zabu -FPLT ... " + pause + " zadu zafu -FPLT ... " + change +
             " ... ... ... ... ... STKPWHR zahu");
      const std::string indent(15, ' ');
      EXPECT_EQ(ReadViewer(),
                indent + "MR. SMITH:  Zabu.\n" + indent + morning + "\n     Q    Zahu")
          << pause << change;
    }
  }
}

/// A line stands where its job was when it was said, whoever has missed it or taken it back.
TEST_F(SittingsOnAir, HaveTheLinesOfSeveralJobsInTheOrderOfTime) {
  constexpr struct {
    int word_buffer;
    const char *day, *lines;
  } kCases[] = {
      {0, "zabu J * zadu zafu", "     Q    Dog dog|Zadu zafu"},
      {0, "STKPWHR zabu J * * ... zadu zafu", "     Q    Dog dog|Zadu zafu"},
      {0, "STKPWHR zabu STPH away -FRPBLGTS zadu -FPLT Jback STKPWHR zafu",
       "     Q    Zabu?|     A    Zadu.|     Q    Dog dog|     Q    Zafu"},
      {0, "STKPWHR zabu -FRPBLGTS zadu J -FPLT X zafu STKPWHR zagu",
       "     Q    Zabu?|     Q    Dog dog|     A    Zadu.  Zafu.|     Q    Zagu"},
      {3, "-FRPBLGTS zabu STKPWHR J zadu -FRPBLGTS zafu -FRPBLGTS",
       "     A    Zabu.|     Q    Dog dog|     Q    Zadu?|     A    Zafu.|     A"},
      // After midnight the evening's lines are later.
      {0, "+660 J +238 STKPWHR zabu +5 STKPWHR zadu | zafu STKPWHR zagu",
       "     Q    Dog dog|     Q    Zabu.|     Q    Zadu zafu.|     Q    Zagu"},
      // A paragraph that was begun after midnight goes on behind the other job.
      {0, "midnight -FRPBLGTS zabu STKPWHR zadu -FPLT STKPWHR J zafu zagu STKPWHR zahu",
       "     A    Zabu.|     Q    Zadu.|     Q    Dog dog|     Q    Zafu zagu.|     Q    Zahu"},
      {0,
       "midnight STKPWHR zabu zadu -FPLT -FRPBLGTS zafu zagu -FRPBLGTS J zahu ... ... ... ... "
       "STKPWHR zaku J -FRPBLGTS zalu",
       "     Q    Zabu zadu.|     A    Zafu zagu.|     A    Zahu.|     Q    Dog dog|"
       "     Q    Zaku?|     Q    Dog dog|     A    Zalu"},
      // Somebody was named before midnight, and speaks behind the other job.
      {0, "midnight zabu -FRPBLGTS J zadu ... zafu", "Zabu|     Q    Dog dog|     A    Zadu zafu"},
  };
  for (const auto& [word_buffer, day, lines] : kCases) {
    road.user.settings.translation.word_buffer = word_buffer;
    Follow(day);
    ViewerScreen screen;
    screen.Take(receivers[0]->received);
    EXPECT_EQ(JoinStrings(screen.Text(), '|'), lines) << day;
  }
}

TEST_F(SittingsOnAir, HaveOneMarkWhereWordsBehindACommaAreTakenBack) {
  Follow("STKPWHR zabu RO SKWRAO zadu zafu * * zagu -FPLT");
  const std::string shown = ReadTerminal(receivers[1]->received);
  EXPECT_EQ(std::ranges::count(shown, '?'), 1) << shown;
}

/// A terminal's row serves again, and the sentence above it has its mark.
TEST_F(SittingsOnAir, HaveNoMarkAloneWhereAnotherWordHasComeAndGone) {
  Follow("-FRPBLGTS zalu SKWRAO zamu ... * * zapu -FPLT * * -FRPBLGTS");
  EXPECT_THAT(ReadTerminal(receivers[1]->received), testing::ContainsRegex("A +Zalu[.]\n +A"));
}

/// Some viewers keep a letter of the line above when one is taken back.
TEST_F(SittingsOnAir, LeaveNoLetterOfALineThatIsTakenBackOffTheRecord) {
  Follow("zagu SKWRAO zahu off * * * on zabu");
  EXPECT_EQ(ReadViewer(true), ReadTranscript());
}

/// Whoever reads along follows speakers that come and go, also while output is off.
TEST_F(SittingsOnAir, FollowSpeakersThatAreTakenBack) {
  static const std::vector<std::string> kSpeakers{"STKPWHR", "-FRPBLGTS", "SKWRAO"};
  for (const unsigned seed : RandomSeeds(40, 5000)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    std::string day = "STKPWHR zabu zadu";
    int word = 0;
    bool is_on = true;
    for (int turn = 0; turn < 8; ++turn) {
      if (pick(3) == 0) day += (is_on = !is_on) ? " on" : " off";
      if (pick(3) == 0) {
        for (int i = 1 + pick(5); i > 0; --i) day += " *";
      }
      if (pick(4) == 0) day += " ...";
      if (pick(4)) day += ' ' + kSpeakers[pick(3)];
      for (int i = 1 + pick(2); i > 0; --i, ++word) {
        day += std::string(" z") + "aeiou"[word / 15 % 5] + "bdfghklmnprstvj"[word % 15] + "u";
      }
      if (pick(3) == 0) day += " -FPLT";
      if (pick(4) == 0) day += " ...";
    }
    day += is_on ? " ..." : " on ...";
    SCOPED_TRACE(testing::Message() << seed << ':' << day);
    Follow(day);
    EXPECT_EQ(ReadViewer(), ReadTranscript());
    EXPECT_EQ(ReadViewer(true), ReadTranscript());
    static const std::regex kLoneMark("(^|\n) *[.?]|[.?] *[.?]");
    for (std::size_t i = 1; i < receivers.size(); ++i) {
      const std::string shown =
          JoinStrings(ReadShownLines(outputs[i].settings(), receivers[i]->received), '\n');
      EXPECT_FALSE(std::regex_search(shown, kLoneMark)) << shown;
    }
  }
}

}  // namespace
}  // namespace quorvex
