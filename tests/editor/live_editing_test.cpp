// Edits a transcript while the machine writes into it.

#include <functional>
#include <map>
#include <optional>
#include <random>
#include <regex>
#include <set>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/made_entries.h"
#include "document/editing/change_scope.h"
#include "document/editing/text_edit.h"
#include "document/files/saving.h"
#include "document/model/paragraph_label.h"
#include "document/model/translation_moves.h"
#include "document/model/word_moves.h"
#include "document/notes/entry_words.h"
#include "editor/asides.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/blocks/marking.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_commands.h"
#include "editor/edit_observer.h"
#include "editor/edit_session.h"
#include "editor/paragraph_styles.h"
#include "editor/typing/typed_text.h"
#include "editor/utilities/document_utilities.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/crash.h"
#include "translation/globals/global.h"
#include "translation/globals/global_task.h"
#include "translation/receiver.h"
#include "translation/road.h"
#include "translation/session/session_start.h"

namespace quorvex {
namespace {

/// Simulates the viewer of an attorney (output type 0). It stores each line with its time. A
/// corrected paragraph replaces the lines that have times within it.
class Viewer {
  static constexpr std::string_view kNameRecord = "\n{FILENAME}";

 public:
  void Read(std::string_view bytes) {
    for (std::size_t at = 0; at < bytes.size(); ++at) {
      if (bytes[at] != '\2') {
        Last().text += bytes[at];
        continue;
      }
      const char command = bytes[++at];
      std::size_t length = 0;
      if (command == 'F' || command == 'N') length = 1;
      if (command == 'P') length = 2;
      if (command == 'T') length = 4;
      if (command == 'R') length = 8;
      if (command == 'G') length = kNameRecord.size() + 1 + bytes.at(at + 1 + kNameRecord.size());
      Obey(command, std::string(bytes.substr(at + 1, length)));
      at += length + 1;
    }
  }

  std::vector<std::string> Page() const {
    std::vector<std::string> page;
    for (const Line& line : lines_) {
      std::string text = line.text;
      text.erase(text.find_last_not_of(' ') + 1);
      if (!text.empty()) page.push_back(text);
    }
    return page;
  }

 private:
  struct Line {
    std::string time;
    std::string text;
  };

  Line& Last() { return refreshing_ ? refreshed_.back() : lines_.back(); }

  void Obey(char command, const std::string& data) {
    if (command == 'N') (refreshing_ ? refreshed_ : lines_).emplace_back();
    if (command == 'T') Last().time = data;
    if (command == 'D') {
      if (!Last().text.empty()) {
        Last().text.pop_back();
      } else if (lines_.size() > 1) {
        lines_.pop_back();
      }
    }
    if (command == 'R') {
      refreshing_ = true;
      refreshed_.assign(1, {});
      begin_ = data.substr(0, 4);
      end_ = data.substr(4);
    }
    if (command == 'E') {
      refreshing_ = false;
      const auto is_later = [this](const Line& line) { return line.time >= begin_; };
      const auto first = std::ranges::find_if(lines_, is_later);
      const auto last =
          std::find_if(first, lines_.end(), [this](const Line& line) { return line.time >= end_; });
      lines_.insert(lines_.erase(first, last), refreshed_.begin() + 1, refreshed_.end());
    }
  }

  std::vector<Line> lines_{1};
  std::vector<Line> refreshed_;
  std::string begin_, end_;
  bool refreshing_ = false;
};

constexpr std::string_view kDictionary = R"(
    STKPWHR = {Q}
    -FRPBLGTS = {A}
    STHORT = {S:THE COURT}
    KAT = cat
    TKEUD = did
    HE = he
    TPHO = no
    KAT/HROG = catalog
    KAR = car
    KAR/TKOG/KAR = carnival
    RE = {re^}
    RE/HROG = relic
    TKOG = dog
    TPAOEUF = five
    HUPB = hundred
    TWEPB = twenty
    THEURT = thirty
    PHAEU = May
    PHAEU/TPAOEUF = May five
    AOEPB = 2014
    UPB = {un^}
    PERS = percent
    -G = {^ing}
    -FL = {^ful}
    AES = {^'s}
    H-PB = {-}
    TK-RB = {--}
    -FPLT = {.}
    -RBGS = {,}
    STPH = {?}
    EU = \a\an
    AP = apple
    PAR = {N}
    SKHR-PB = {;}
    KW = {"}
    STPHA = {?}{A}
    TKARB = {--}{A}
    STHORTS = {S:THE COURT}Sustained.
    KWRES = {A}Yes, sir.
    PAEUPBLG = page
    PH-PL = p.m.
    REF = {F}exhibit
    RES = {P}(recess.)
    KA*T = cat{.}
    PWAEUBG = {M:K:BACKSPACE}
    * = {DELETE}
)";

const std::map<std::string_view, int> kKeys = {
    {"<Top>", cmd::kTopOfText},
    {"<Bottom>", cmd::kBottomOfText},
    {"<WordLeft>", cmd::kWordLeft},
    {"<WordRight>", cmd::kWordRight},
    {"<Down>", cmd::kMoveDown},
    {"<Left>", cmd::kMoveLeft},
    {"<Right>", cmd::kMoveRight},
    {"<Home>", cmd::kMoveHome},
    {"<End>", cmd::kMoveEnd},
    {"<Return>", cmd::kReturn},
    {"<Q>", cmd::kQuestionStyle},
    {"<A>", cmd::kAnswerStyle},
    {"<Paren>", cmd::kParentheticalStyle},
    {"<Centered>", cmd::kCenteredStyle},
    {"<Join>", cmd::kJoinParagraph},
    {"<DelWord>", cmd::kDeleteWord},
    {"<Bksp>", cmd::kBackspace},
    {"<Undo>", cmd::kUndo},
    {"<Period>", cmd::kPeriodAtEnd},
    {"<Flip>", cmd::kWordFlip},
    {"<Question>", cmd::kQuestionMarkAtEnd},
    {"<Dash>", cmd::kDashAtEnd},
    {"<Del>", cmd::kDelete},
    {"<DelLine>", cmd::kDeleteLine},
    {"<DelEnd>", cmd::kDeleteToParagraphEnd},
    {"<Case>", cmd::kToggleCase},
    {"<Upper>", cmd::kUpperCase},
    {"<Lock>", cmd::kLockspace},
    {"<MarkWord>", cmd::kBlockWordRight},
    {"<NewPgh>", cmd::kContinuationStyle},
    {"<MarkBack>", cmd::kBlockWordLeft},
    {"<MarkUp>", cmd::kBlockUp},
    {"<MarkHome>", cmd::kBlockHome},
};

constexpr std::string_view kHearing = "STKPWHR KAT TKOG STPH -FRPBLGTS KAT KAT -FPLT";

/// Words that are all different: "zabu", "zadu", ...
std::string MadeWord(char first, int number) {
  return {first, "aeiou"[number / 15 % 5], "bdfghklmnprstvj"[number % 15], 'u'};
}

/// A reporter writes, a scopist edits, and an attorney reads along.
struct Courtroom {
  explicit Courtroom(std::string_view said = kHearing) {
    outputs.host().open_modem = [this](const OutputSettings& output) {
      return std::make_unique<TestLink>(output.output_type == kOutLaw    ? receiver
                                        : output.output_type == kOutAnsi ? terminal
                                                                         : GetCaptions(output));
    };
    outputs.CreateOutput({.output_type = kOutLaw, .connection_type = kFirstModem});
    outputs.CreateOutput({.output_type = kOutAnsi, .connection_type = kFirstModem});
    road.host.live_outputs = &outputs;
    road.Write(said);
    edit.emplace(road.document());
    road.document().SetCursor(&edit->cursor);
  }
  ~Courtroom() { road.document().SetCursor(nullptr); }

  /// The same for an entry, and for a word that begins with "z": these are said.
  void SayOrDo(const std::string& step, std::chrono::milliseconds rest) {
    if (!IsSaid(step)) return Do(step, rest);
    road.Wait(rest);
    road.WriteEntries({step});
    outputs.Pump();
  }
  static bool IsSaid(std::string_view step) {
    return step.starts_with('z') || step.starts_with('{');
  }

  /// Does one step: writes a stroke in steno, presses a key in "<>", or types text in small
  /// letters, in which "_" stands for a blank.
  void Do(std::string_view step, std::chrono::milliseconds rest = 150ms) {
    road.Wait(rest);
    if (step == "<Pause>") {
      road.Wait(3s);
    } else if (step == "<Stop>") {
      End();
    } else if (step == "<Begin>") {
      road.Begin();
    } else if (step == "<Moment>") {
      road.Wait(400ms);
    } else if (step == "<Off>" || step == "<On>") {
      road.session()->SetSendingOutput(step == "<On>");
    } else if (step == "<Crash>") {
      road.Crash();
      road.Begin();
    } else if (step == "<Kill>") {
      Kill();
    } else if (step == "<KillAndOpen>") {
      Kill(true);
    } else if (step == "<Close>") {
      road.document().Get<Saving>().Finish(false);
      OpenAgain();
    } else if (step == "<Click>") {  // right behind the newest word
      edit->TakeInWaitingWords();
      CDocHandle end(road.document());
      end.MoveToDocumentEnd();
      ClickAt(*edit, end, false);
    } else if (step == "<Lee>") {
      ChangeParagraphStyle(*edit, kSpeakerFormat, u"MR. LEE");
    } else if (step == "<Copy>") {
      CopyBlock(*edit, keep);
    } else if (step == "<Cut>") {
      CutBlock(*edit, keep);
    } else if (step == "<Paste>") {
      PasteBlock(*edit, clipboard);
    } else if (step == "<MarkDown>") {
      RunEditCommand(*edit, cmd::kBlockDown);
    } else if (const auto key = kKeys.find(step); key != kKeys.end()) {
      RunEditCommand(*edit, key->second);
    } else if (IsLowerLetter(step.front()) || IsOneOf(ByteToWide(step.front()), u"_.,:?()") ||
               step == "-") {
      for (const char letter : step) TypeChar(*edit, letter == '_' ? u' ' : letter);
    } else {
      road.Write(step);
    }
    outputs.Pump();
  }
  /// Does steps that have a time each, in milliseconds: people speak, and somebody types or clicks.
  /// An entry, or a word of four letters, is a stroke. Returns the story.
  std::string DoInTime(const std::vector<std::pair<int, std::string>>& steps) {
    constexpr std::chrono::milliseconds kStroke(200);  // takes that long
    constexpr std::chrono::milliseconds kInWord(500);  // nobody who knows it rests longer
    std::string story, typed;
    const auto begin = road.clock.Steady();
    auto last_key = begin;
    for (const auto& [at, step] : steps) {
      const auto rest = std::chrono::duration_cast<std::chrono::milliseconds>(
          begin + std::chrono::milliseconds(at) - road.clock.Steady());
      story += std::to_string(at) + ':' + step + ' ';
      if (step.starts_with('{') || step.size() == 4) {
        road.Wait(std::max(rest - kStroke, 0ms));
        road.WriteEntries({step});
        outputs.Pump();
      } else {
        const bool goes_on = IsLowerLetter(step.front()) && !typed.empty();
        Do(step, std::max(rest, 0ms));
        if (goes_on && road.clock.Steady() - last_key > kInWord) halves.insert(typed);
        last_key = road.clock.Steady();
        IsLowerLetter(step.front()) ? void(typed += step) : typed.clear();
      }
    }
    return story;
  }
  /// From now on all is kept that `Kill` leaves.
  void KeepFiles() {
    road.document().Get<Saving>().Finish(false);
    outputs.KeepHeldWordsIn(held_words);
  }
  /// The program is killed in the midst of realtime. Realtime goes on with what its files hold, or
  /// somebody opens the job before that.
  void Kill(bool is_opened = false) {
    road.Crash();
    OpenAgain();
    std::vector<std::reference_wrapper<std::shared_ptr<TestReceiver>>> all{receiver, terminal};
    for (auto& [output, screen] : captions) all.emplace_back(screen);
    BeginOutputsAnew(outputs, held_words, all);
    if (is_opened) {
      TranslateInterrupted(road.document(), road.notes_path(), road.host);
    } else {
      road.Begin();
    }
  }
  void OpenAgain() {
    road.document().SetCursor(nullptr);
    edit.reset();
    road.OpenAgain();
    edit.emplace(road.document());
    road.document().SetCursor(&edit->cursor);
  }
  /// What the program does every ten milliseconds.
  void Log() {
    road.Wait(10ms);
    CheckAutoSave(road.document());
    road.document().Get<Saving>().Wait();
  }
  void End() {
    road.Wait(3s);
    road.End();
    outputs.Pump();
  }

  void GiveReadersTime() {
    for (int i = 0; i < 20; ++i) {
      road.Wait(500ms);
      outputs.Pump();
    }
  }

  std::shared_ptr<TestReceiver> GetCaptions(const OutputSettings& output) {
    for (const auto& [known, screen] : captions) {
      const bool is_same = known.output_type == output.output_type;
      if (is_same && known.caption_mode == output.caption_mode) return screen;
    }
    return captions.emplace_back(output, std::make_shared<TestReceiver>()).second;
  }

  /// The lines on a terminal, which takes no corrections.
  std::string GetTerminalLines() const {
    std::string lines;
    for (const std::string& line : SplitString(ReadTerminal(terminal->received), '\n')) {
      const std::size_t first = line.find_first_not_of(' ');
      if (first != line.npos) lines += (lines.empty() ? "" : " | ") + line.substr(first);
    }
    return lines;
  }

  Road road{kDictionary};
  const std::filesystem::path held_words = road.folder / "held-words";
  std::shared_ptr<TestReceiver> receiver = std::make_shared<TestReceiver>();
  std::shared_ptr<TestReceiver> terminal = std::make_shared<TestReceiver>();
  std::vector<std::pair<OutputSettings, std::shared_ptr<TestReceiver>>> captions;
  RealtimeOutputs outputs{road.user};
  std::optional<EditSession> edit;
  std::set<std::string> halves;  ///< of words within which `DoInTime` has rested
  ClipboardBlock clipboard;
  const KeepCopy keep = [this](const ClipboardBlock& block) {
    clipboard = block;
    return true;
  };
};

/// Somebody types at the live end while people speak: words, marks, parentheticals and headings.
class TypingScript {
 public:
  /// `with_slips`: words are taken back, most often the first one of a paragraph.
  explicit TypingScript(unsigned seed, bool with_slips = false)
      : random_(seed), with_slips_(with_slips) {
    Speak();
    for (int texts = 1 + Pick(4); texts > 0; --texts) {
      for (int words = Pick(7); words > 0; --words) Speak();
      if (Pick(3) == 0) steps.emplace_back(Pick(2) ? "<Pause>" : "<Moment>");
      speed_ = Pick(5);
      steps.emplace_back("<Bottom>");
      const std::string aside = Pick(2) ? MakeWord() : MakeWord() + '_' + MakeWord();
      switch (Pick(7)) {
        case 0:
          TypeAll("_" + MakeWord() + (Pick(2) ? "_" : ""));
          break;
        case 1:
          TypeAll("_" + MakeWord() + "_" + MakeWord() + (Pick(2) ? "," : ""));
          break;
        case 2:
          TypeAll(",_" + (Pick(2) ? MakeWord() : ""));
          break;
        case 3:
          TypeAll("_");
          break;
        case 4:
          Press("<Return>");
          TypeAll(Pick(3) ? '(' + aside + ".)" : aside);
          if (Pick(4) > 0) Press("<Return>");
          break;
        case 5:
          Press("<Paren>");
          TypeAll('(' + aside + ".)");
          if (Pick(2)) Press("<Return>");
          break;
        default:
          Press("<Centered>");
          TypeAll(aside);
          if (Pick(2)) break;
          Press("<Return>");
          if (Pick(2)) break;
          TypeAll(MakeWord() + '_' + MakeWord() + ':');  // by whom
          Press("<Return>");
          break;
      }
    }
    for (int words = Pick(4); words > 0; --words) Speak();
  }

  /// The program is killed once, before somebody begins to type or at the end.
  void Kill() {
    std::vector<std::size_t> places{steps.size()};
    for (std::size_t i = 1; i < steps.size(); ++i) {
      if (steps[i] == "<Bottom>") places.push_back(i);
    }
    const std::size_t place = places[random_() % places.size()];
    steps.insert(steps.begin() + static_cast<std::ptrdiff_t>(place), "<Kill>");
  }

  std::vector<std::string> steps;
  std::string typed;

 private:
  int Pick(int count) { return static_cast<int>(random_() % count); }
  std::string MakeWord(char first = 'y') { return MadeWord(first, words_++); }
  /// The next stroke.
  void Speak() {
    if (said_.empty()) {
      said_.push_back(MakeWord('z'));
      const bool begins_paragraph = Pick(8) == 0;
      if (with_slips_ && Pick(begins_paragraph ? 2 : 12) == 0) {
        said_.emplace_back("{DELETE}");
        said_.push_back(MakeWord('z'));
      }
      if (begins_paragraph) said_.emplace_back(Pick(2) ? "{Q}" : "{A}");
      if (Pick(6) == 0) said_.emplace_back(Pick(3) ? "{.}" : Pick(2) ? "{,}" : "{?}");
    }
    steps.push_back(said_.back());
    said_.pop_back();
  }
  void Press(std::string key) {
    steps.push_back(std::move(key));
    if (Pick(6) < speed_) Speak();
  }
  void TypeAll(const std::string& text) {
    for (const char letter : text) typed += letter == '_' ? ' ' : letter;
    typed += ' ';
    for (const char letter : text) {
      if (Pick(20) == 0 && IsLowerLetter(letter) && letter != 'y') {
        Press("w");
        Press("<Bksp>");
      }
      Press(std::string(1, letter));
    }
  }

  std::mt19937 random_;
  bool with_slips_;
  std::vector<std::string> said_;  ///< the rest, in reverse
  int words_ = 0;
  int speed_ = 0;
};

/// The words between blanks, without the marks around them.
std::vector<std::string> ReadWords(const std::string& text) {
  std::vector<std::string> words = SplitString(ToLowerCase(text), ' ');
  for (std::string& word : words) {
    word.erase(0, word.find_first_not_of("(|"));
    word.erase(word.find_last_not_of(").,?:|") + 1);
  }
  std::erase(words, "");
  return words;
}

/// Checks how the transcript ends after these steps behind what has been said.
void ExpectEnd(const char* end, const char* steps, std::string_view said = kHearing) {
  SCOPED_TRACE(steps);
  Courtroom room(said);
  for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
  room.End();
  EXPECT_THAT(room.road.Text(), testing::EndsWith(end));
}

TEST(LiveEditing, ReachesTheViewerWhereTheTranslatorWrites) {
  for (const char* const steps : {
           "STKPWHR TKOG TKOG <Bottom> <A> TKOG",            // a mark ends the paragraph
           "KAT TKOG TKOG <Bottom> <WordLeft> <Q> KAT KAT",  // edited in the middle
           "STKPWHR TKOG <Bottom> x <Return> TKOG",
           "TKOG TKOG <Bottom> <Join> KAT -FRPBLGTS KAT",
           "<Bottom> <A> -FRPBLGTS KAT STKPWHR <Bottom> <Top> x",  // both began the paragraph
           "STKPWHR KAT TKOG <Crash> * TKOG KAT",
           "STKPWHR KAT <Crash> * * * TKOG",
           "STKPWHR KAT TKOG <Pause> <Crash> <Pause> * * TKOG STPH -FRPBLGTS KAT",
           // The mark for a sentence arrives behind an aside.
           "STKPWHR KAT TKOG <Bottom> <Paren> STPH TKOG x TKOG",
           "STKPWHR KAT TKOG <Bottom> <Centered> x -FRPBLGTS KAT x KAT",
           "STKPWHR KAT <Bottom> <Paren> x <Return> -RBGS -FRPBLGTS KAT",
           // An outline goes on behind what somebody has typed.
           "STKPWHR KAT <Bottom> <Paren> x <Return> HROG TKOG",
           "STKPWHR KAT <Bottom> x HROG TKOG",
           // Whole paragraphs are cut, copied and moved.
           "STKPWHR TKOG -FRPBLGTS KAT STKPWHR TKOG <Pause> <Top> <Down> <Down> <MarkDown> <Cut> "
           "KAT",
           "STKPWHR TKOG STPH -FRPBLGTS <Top> <Down> <MarkDown> <Copy> <Top> <Paste> <Bottom> KAT",
           "STKPWHR TKOG STPH -FRPBLGTS <Top> <MarkDown> <Cut> <Down> <Paste> <Bottom> KAT",
           "-FRPBLGTS TKOG <Top> <MarkDown> <Copy> <Bottom> <Paste> KAT STKPWHR KAT",
           "-FRPBLGTS <Top> <MarkDown> <Copy> <Bottom> <Paste> <Pause> KAT STKPWHR KAT",
           "STKPWHR KAT KAT HROG KAT STPH -FRPBLGTS KAT <Top> <Down> <Down> <Join> <Pause> <Undo> "
           "<Bottom> KAT STKPWHR KAT",
       }) {
    SCOPED_TRACE(steps);
    Courtroom room;
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    Viewer viewer;
    viewer.Read(room.receiver->received);
    std::vector<std::string> page = PageOf(room.road.document());
    std::erase(page, "");
    EXPECT_EQ(viewer.Page(), page);
  }
}

/// Viewers find lines by their time of day, and that begins anew.
TEST(LiveEditing, ViewersFindThePlaceOfWhatIsBegunByKeyAfterMidnight) {
  for (const char* const steps : {
           "STKPWHR KAT <Pause> -FRPBLGTS TKOG KAT <Bottom> <WordLeft> <Q> KAT",
           "STKPWHR KAT <Pause> -FRPBLGTS TKOG KAT KAR <Bottom> <WordLeft> <A> <WordLeft> <Return> "
           "<Pause> KAT",
           "STKPWHR KAT -FRPBLGTS TKOG <Pause> KAT KAR <Bottom> <WordLeft> <Q> <Pause> KAT",
           "STKPWHR KAT -FRPBLGTS TKOG <Pause> <Crash> -FRPBLGTS KAT KAR <Bottom> <WordLeft> <Q> "
           "KAT",
       }) {
    SCOPED_TRACE(steps);
    Courtroom room("");
    room.road.clock.SetTimeOfDay(23, 59, 58);
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    ViewerScreen viewer;
    viewer.Take(room.receiver->received);
    EXPECT_EQ(viewer.Text(), PageOf(room.road.document()));
  }
}

TEST(LiveEditing, WhoeverSpeaksGoesOnBehindWhatIsPasted) {
  constexpr struct {
    const char* before;
    const char* after;
    const char* spoken;
  } kCases[] = {
      {"-FRPBLGTS TKOG", "KAT -FPLT", "2Dog 1Cat dog? 2Cat. "},
      {"-FRPBLGTS", "KAT -FPLT", "1Cat dog? 2Cat. "},
      {"STKPWHR TKOG", "KAT -FPLT", "1Dog 1Cat dog? Cat. "},
      {"-FRPBLGTS TKOG -FPLT", "STKPWHR KAT", "2Dog. 1Cat dog? 1Cat "},
      {"-FRPBLGTS TKOG -FPLT RES", "-FRPBLGTS KAT", "2Dog. 7(recess.) 1Cat dog? 2Cat "},
      {"-FRPBLGTS TKOG -FPLT RES", "KAT", "2Dog. 7(recess.) 1Cat dog? 4Cat "},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.before);
    Courtroom room;
    for (const std::string& step : SplitString(c.before, ' ')) room.Do(step);
    for (const char* const step : {"<Top>", "<MarkDown>", "<Copy>", "<Bottom>", "<Paste>"}) {
      room.Do(step);
    }
    EXPECT_EQ(room.edit->cursor.GetPreviousChar(), u'?');
    for (const std::string& step : SplitString(c.after, ' ')) room.Do(step);
    room.End();
    std::string spoken;
    const CParagraph* at = room.road.document().GetFirstParagraph().Next()->Next();
    for (; at; at = at->Next()) {
      spoken += std::to_string(at->GetFormat()) + WStringToStdString(at->GetPlainText()) + ' ';
    }
    EXPECT_EQ(spoken, c.spoken);
  }
}

TEST(LiveEditing, RedactedWordsLeaveTheViewerThoughTheCursorStays) {
  for (const bool by_global : {false, true}) {
    Courtroom room;
    CEngDoc& document = room.road.document();
    document.EditHeader().layout.redact = 1;
    document.EditHeader().layout.redact_char = '*';
    room.Do("<Top>");
    if (by_global) {
      const DixEntry entry = Entry("KAT", "{/?RDO}cat{/?RDF}");
      CGlobal(CDocHandle(document), StenoGlobal(entry), CGlobal::Direction::kForward).RunStep();
    } else {
      RunEditCommand(*room.edit, cmd::kBlockWordRight);
      SetBlockTextType(*room.edit, kRedactedText);
    }
    room.Do("KAT");
    Viewer viewer;
    viewer.Read(room.receiver->received);
    EXPECT_THAT(viewer.Page(), testing::Contains(testing::EndsWith("*** dog?"))) << by_global;
    room.End();
  }
}

/// Viewers find the lines of a correction by their times, and it's strokes that have one.
TEST(LiveEditing, WhatIsTypedBeforeTheFirstStrokeIsCorrectedAtTheViewer) {
  for (const char* const typed : {
           "opening_remarks_",
           "<Centered> in_re_smith_minor",
           "<Paren> opening_remarks <Return>",
           "monday <Return> in_re_smith <Return>",
           "<Crash> opening_remarks_ <Crash>",
           "opening <Undo> <Undo> remarks_",
           "<Guest> remarks_",
       }) {
    for (const char* const said : {kHearing.data(), "KAT KAT STKPWHR KAT"}) {
      SCOPED_TRACE(testing::Message() << typed << ", " << said);
      Courtroom room("");
      room.road.Begin();
      for (const std::string& step : SplitString(typed, ' ')) {
        if (step == "<Guest>") {
          const ChangeScope of_peer(room.road.document(), ChangeOrigin::kPeer);
          CDocHandle at(room.road.document());
          InsertTypedText(at, "opening ", kTypedText);
        } else {
          room.Do(step);
        }
      }
      room.road.Write(said);
      for (const char* const step : {"<Top>", "x", "<WordRight>", "<Bottom>"}) room.Do(step);
      room.road.Write("STKPWHR KAT");
      Viewer viewer;
      viewer.Read(room.receiver->Take());
      std::vector<std::string> page = PageOf(room.road.document());
      std::erase(page, "");
      EXPECT_EQ(viewer.Page(), page);

      room.road.document().EditHeader().layout.redact = 1;
      room.Do("<Top>");
      RunEditCommand(*room.edit, cmd::kBlockWordRight);
      SetBlockTextType(*room.edit, kRedactedText);
      room.Do("<Bottom>");
      room.End();
      viewer.Read(room.receiver->Take());
      EXPECT_THAT(viewer.Page().front(), testing::Not(testing::HasSubstr("x")));
    }
  }
}

TEST(LiveEditing, LiveWordsBehindAnEarlierTitleAreCorrectedAtTheViewer) {
  for (const char* const title : {"in_re_smith_", "in_re_smith <Return>"}) {
    Courtroom room("");
    for (const std::string& step : SplitString(title, ' ')) room.Do(step);
    room.road.Write("KAT TKOG");
    for (const char* const step : {"<Bottom>", "<WordLeft>", "x", "<Bottom>"}) room.Do(step);
    room.road.Write("STKPWHR KAT");
    room.End();
    Viewer viewer;
    viewer.Read(room.receiver->received);
    EXPECT_THAT(viewer.Page(), testing::ElementsAre("cat xdog", "     Q    Cat")) << title;
  }
}

/// Terminals and caption encoders keep what they get, so they get typed text whole.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsTypedTextWhenItIsFinished) {
  constexpr struct {
    const char* steps;
    const char* terminal;
  } kCases[] = {
      {"_inde TKOG TKOG ed <Pause> TKOG STPH", "Q    Cat cat dog indeed dog dog?"},
      {"_indeed TKOG TKOG <Pause> TKOG STPH", "Q    Cat cat dog indeed dog dog?"},
      // Whoever rests within a word has half of it there, and then all.
      {"_inde TKOG STPH STKPWHR TKOG TKOG ed STPH",
       "Q    Cat cat dog? inde | Q    Dog dog? | Q    indeed"},
      // The next live word may use a typed blank.
      {"_ TKOG indeed TKOG <Pause> TKOG STPH", "Q    Cat cat dog indeed dog dog?"},
      {"_in_ TKOG fact TKOG <Pause> TKOG STPH", "Q    Cat cat dog in fact dog dog?"},
      // It stays with whoever was speaking.
      {"_indeed TKOG STPH STKPWHR TKOG STPH", "Q    Cat cat dog? indeed | Q    Dog?"},
      {"_inde -FRPBLGTS ed TKOG STPH <Pause> TKOG STKPWHR KAT",
       "Q    Cat cat? | A    Dog?  Dog. | Q    indeed | Q    Cat"},
      // Who goes on below a parenthetical has no label of his own.
      {"-FRPBLGTS TKOG <Paren> (exhibit) <Return> TKOG <Bottom> _inde STKPWHR ed TKOG -FRPBLGTS "
       "KAT",
       "Q    Cat cat? | A    Dog. | (exhibit) | Dog. | Q    Dog? | A    indeed | A    Cat"},
      // Who types a word herself writes on behind it.
      {"_indeed <Moment> TKOG STPH", "Q    Cat cat indeed dog?"},
      {"_inde TKOG TKOG ed <Pause> TKOG * * * TKOG STPH", "Q    Cat cat indeed dog?"},
      {"<Centered> -FRPBLGTS TKOG TKOG cross <Bottom> TKOG STPH STKPWHR TKOG STPH",
       "Q    Cat cat? | A    Dog dog dog? | cross | Q    Dog?"},
      {"<Paren> (exh -FRPBLGTS TKOG TKOG ibit) TKOG STPH STKPWHR TKOG STPH",
       "Q    Cat cat? | A    Dog dog dog? | (exhibit) | Q    Dog?"},
      {"<Centered> cross <Bottom> -FRPBLGTS TKOG STPH", "Q    Cat cat? | cross | A    Dog?"},
      {"<Centered> cross <Return> <Pause> -FRPBLGTS TKOG", "Q    Cat cat? | cross | A    Dog"},
      {"<Centered> -FRPBLGTS TKOG STPH cross", "Q    Cat cat? | A    Dog? | cross"},
      // The by-line of a heading belongs right below it.
      {"<Centered> exhibit <Return> by_lee: <Return> <Bottom> STKPWHR TKOG STPH STKPWHR TKOG",
       "Q    Cat cat. | exhibit | by lee: | Q    Dog? | Q    Dog"},
      {"<Centered> exhibit <Return> STKPWHR TKOG TKOG by_lee: <Bottom> STPH STKPWHR TKOG",
       "Q    Cat cat. | Q    Dog dog? | exhibit | by lee: | Q    Dog"},
      {"<Centered> exhibit <Return> by STKPWHR TKOG STPH _lee: <Return> STKPWHR TKOG",
       "Q    Cat cat. | Q    Dog? | exhibit | by lee: | Q    Dog"},
      // A word goes on though somebody types between its strokes, and waits for that.
      {"TKOG KAT <Paren> ( HROG exhibit) TKOG", "Q    Cat cat dog catalog. | (exhibit) | Dog"},
      {"TKOG KAT <Paren> (exhibit) TKOG", "Q    Cat cat dog cat. | (exhibit) | Dog"},
      {"TKOG KAT <Paren> (exhibit) <Pause>", "Q    Cat cat dog cat. | (exhibit)"},
      {"TKOG KAT _so * TKOG", "Q    Cat cat dog so dog"},
      // What has gone out before it went on follows whole, unless the ending can stand there.
      {"TKOG RE _so <Pause> TKOG KAT", "Q    Cat cat dog redog so cat"},
      {"TKOG RE <Pause> _so TKOG KAT", "Q    Cat cat dog redog so cat"},
      {"TKOG RE <Pause> _so <Pause> TKOG KAT", "Q    Cat cat dog re so dog cat"},
      {"TKOG <Pause> <Bottom> <Paren> -G (exhibit) TKOG",
       "Q    Cat cat dogging. | (exhibit) | Dog"},
      {"TKOG <Pause> <Bottom> <Paren> H-PB KAT (exhibit) TKOG",
       "Q    Cat cat dog-cat. | (exhibit) | Dog"},
      // A mark goes to the word that they have, and else to the one that it ends.
      {"_so -RBGS TKOG KAT", "Q    Cat cat, dog so cat"},
      {"-FRPBLGTS <Bottom> indeed -FPLT STKPWHR TKOG", "Q    Cat cat? | A    Indeed. | Q    Dog"},
      // An ending stays behind the word that somebody has typed.
      {"TKOG _cross -G TKOG", "Q    Cat cat dog crossing dog"},
      // They keep a word that was replaced, and only lose the next speaker's label for a moment.
      {"<WordLeft> <DelWord> so -FRPBLGTS <Bottom> <Pause> TKOG", "Q    Cat cat so? | A    Dog"},
      // They keep the mark above what has gone out, and get nothing twice.
      {"<Paren> (exhibit) <Return> -RBGS -FRPBLGTS TKOG", "Q    Cat cat. | (exhibit) | A    Dog"},
      {"<Centered> cross -FPLT <Bottom> ,_so", "Q    Cat cat. | cross, so"},
  };
  for (const auto& [steps, expected] : kCases) {
    SCOPED_TRACE(steps);
    Courtroom room("STKPWHR KAT KAT");
    room.Do("<Pause>");
    room.Do("<Bottom>");
    for (const std::string& step : SplitString(steps, ' ')) {
      const bool is_stroke = IsUpperLetter(step.front()) || IsOneOf(step.front(), u"-*");
      is_stroke ? room.road.Write(step) : room.Do(step);
    }
    room.End();
    EXPECT_EQ(room.GetTerminalLines(), expected) << room.road.Text();
  }
}

/// Those that wait for corrections go out one by one, and an outline may go on after a while.
TEST(LiveEditing, NoLateWordStandsAmongThoseOfOneOutline) {
  for (const int buffer : {0, 1, 2}) {
    for (const std::string said : {"HAR TKOG <Pause>", "PHAEU <Moment> <Moment> TPAOEUF TKOG"}) {
      Courtroom room("");
      room.road.Define("HAR = 12 Harbor Street");
      room.road.user.settings.translation.word_buffer = buffer;
      for (const char* const step : {"STKPWHR", "KAT", "<Bottom>", "_now"}) room.Do(step);
      for (const std::string& step : SplitString(said, ' ')) room.Do(step, 90ms);
      for (const char* const step : {"KAT", "KAT", "KAT"}) room.Do(step, 500ms);
      room.End();
      EXPECT_THAT(room.GetTerminalLines(), testing::ContainsRegex("12 Harbor Street|May 5"))
          << buffer;
    }
  }
}

/// What stands beside a word in the text may be hidden from them, or gone there and still on their
/// screen.
TEST(LiveEditing, WhoTakesNoCorrectionsReadsWordsApart) {
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"<Off> zafu <Top> <MarkWord> <Cut> <Bottom> <Paste> <Top> <MarkWord> <Del> <Bottom> <On> "
       "zagu",
       "Zabu zadu zagu"},
      {"{,} <Pause> <Bottom> <MarkBack> <MarkBack> <Del> <Bottom> <Pause> zagu", "Zabu zadu, Zagu"},
      // An ending joins no word but its own.
      {"<Pause> <Bottom> <MarkBack> <Del> {^ful} zagu", "Zabu zadu Zabuful zagu"},
  };
  for (const auto& [steps, shown] : kCases) {
    Courtroom room("STKPWHR");
    room.road.WriteEntries({"zabu", "zadu"});
    for (const std::string& step : SplitString(steps, ' ')) {
      const bool is_entry = step.starts_with('z') || step.starts_with('{');
      is_entry ? room.road.WriteEntries({step}) : room.Do(step);
    }
    room.End();
    EXPECT_EQ(room.GetTerminalLines(), std::string("Q    ") + shown) << steps;
  }
}

TEST(LiveEditing, HeldWordsFollowInTheirOrderWhenADeletionIsUndone) {
  for (int first = 0; first < 3; ++first) {
    for (int count = 1; count < 6; ++count) {
      Courtroom room("");
      room.road.user.settings.translation.word_buffer = 3;
      room.road.WriteEntries(SplitString("{Q} zabu zadu {?} {A} zafu {.} {Q} zagu zahu zaku", ' '));
      room.Do("<Top>");
      for (int i = 0; i < first; ++i) room.Do("<WordRight>");
      for (int i = 0; i < count; ++i) room.Do("<MarkWord>");
      for (const char* const key : {"<Del>", "<Undo>", "<Bottom>"}) room.Do(key);
      room.road.WriteEntries({"zalu", "zamu", "zanu", "zapu"});
      room.End();
      const auto shown = [](const std::string& text) { return JoinStrings(ReadWords(text), ' '); };
      EXPECT_EQ(shown(room.GetTerminalLines()),
                "q zabu zadu a zafu q zagu zahu zaku zalu zamu zanu zapu")
          << first << ' ' << count;
      Viewer viewer;
      viewer.Read(room.receiver->received);
      EXPECT_EQ(viewer.Page(), PageOf(room.road.document())) << first << ' ' << count;
    }
  }
}

TEST(LiveEditing, AHeldWordStaysWithItsMarkWhenTheOneBehindItIsDeleted) {
  const std::string deletion = "<Top> <WordRight> <DelWord> <Bottom>";
  for (const std::string& steps : {deletion, "<Off> " + deletion + " <On>"}) {
    Courtroom room("");
    room.road.user.settings.translation.word_buffer = 3;
    room.road.WriteEntries({"{Q}", "zabu", "zadu", "{.}"});
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.road.WriteEntries({"zafu", "zagu", "zahu", "zaku"});
    room.End();
    EXPECT_EQ(room.GetTerminalLines(), "Q    Zabu.  Zafu zagu zahu zaku") << steps;
  }
}

TEST(LiveEditing, HeldWordsReachEveryReaderAsTheyWereCorrected) {
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"<DelWord>", "Zabu?"},
      {"<DelWord> <DelWord>", "Zabu"},
      {"<End> <Left> <Del>", "Zabu zadu"},
  };
  for (const auto& [keys, question] : kCases) {
    SCOPED_TRACE(keys);
    OutputSettings captions;
    ChooseOutputType(captions, kOutTT);
    captions.caption_mode = kPopOn;
    captions.connection_type = kFirstModem;
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    room.road.user.settings.translation.word_buffer = 4;
    room.road.WriteEntries({"{Q}", "zabu", "zadu", "{?}", "{A}", "zafu", "zagu"});
    for (const char* const key : {"<Top>", "<WordRight>"}) room.Do(key);
    for (const std::string& key : SplitString(keys, ' ')) room.Do(key);
    for (const char* const entry : {"{A}", "zahu", "zaku", "zalu", "zamu", "zanu", "zapu"}) {
      room.road.WriteEntries({entry});
      room.road.Wait(200ms);
    }
    room.End();
    room.GiveReadersTime();
    const std::string expected =
        std::string("Q    ") + question + " | A    Zafu zagu. | A    Zahu zaku zalu zamu zanu zapu";
    EXPECT_EQ(room.GetTerminalLines(), expected);
    const std::string shown =
        JoinStrings(ReadShownLines(captions, room.captions.front().second->received), ' ');
    EXPECT_EQ(ReadWords(shown), ReadWords(expected)) << shown;
  }
}

/// Strokes that come between two letters are soon followed by others, so it isn't the reporter who
/// types.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsWhatSomebodyTypesSlowlyWhole) {
  Courtroom room("");
  room.DoInTime({{0, "{Q}"},
                 {300, "zabu"},
                 {400, "<Bottom>"},
                 {481, "_"},
                 {503, "zadu"},
                 {730, "x"},
                 {734, "zafu"},
                 {981, "zagu"},
                 {1056, "o"},
                 {1346, "zahu"},
                 {1393, "t"},
                 {1699, "zaku"},
                 {1699, "u"},
                 {2000, "zalu"},
                 {2300, "zamu"}});
  room.End();
  EXPECT_THAT(room.GetTerminalLines(), testing::HasSubstr(" xotu")) << room.road.Text();
}

/// Her own words are an answer there, and no heading that is still being typed.
TEST(LiveEditing, AnAnswerThatSheTypesStandsBeforeTheNextQuestion) {
  Courtroom room("");
  room.road.WriteEntries({"{Q}", "zabu", "{?}", "{A}"});
  room.Do("<Bottom>");
  for (const char letter : std::string("zaduzafu")) {
    room.Do(std::string(1, letter));
    room.road.Wait(200ms);
  }
  room.road.WriteEntries({"{Q}", "zagu"});
  room.End();
  EXPECT_EQ(room.GetTerminalLines(), "Q    Zabu? | A    Zaduzafu. | Q    Zagu");
}

/// Strokes fall between any two letters of an abbreviation that becomes longer text.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsWhatAbbreviationsStandFor) {
  struct Abbreviations final : EditObserver {
    std::optional<std::u16string> FindMacroText(std::u16string_view name) override {
      if (name != u"ae") return {};
      return u"any exhibit";
    }
  } abbreviations;
  for (const std::string keys : {"_ae_so", "_so_ae_", "_ae,"}) {
    for (std::size_t first = 0; first < keys.size(); ++first) {
      for (std::size_t last = first; last < keys.size(); ++last) {
        Courtroom room("STKPWHR KAT KAT");
        const EditWatch watch(abbreviations, &*room.edit);
        room.Do("<Pause>");
        room.Do("<Bottom>");
        for (std::size_t i = 0; i < keys.size(); ++i) {
          room.Do(keys.substr(i, 1));
          if (i == first) room.road.Write("TKOG TKOG");
          if (i == last) room.road.Write("KAT");
        }
        room.Do("TKOG");
        room.End();
        EXPECT_EQ(SortWords(room.GetTerminalLines()), SortWords(room.road.Text()))
            << keys << ' ' << first << ' ' << last << ": " << room.road.Text();
      }
    }
  }
}

OutputSettings MakePopOnCaptions() {
  OutputSettings captions;
  ChooseOutputType(captions, kOutTT);
  captions.caption_mode = kPopOn;
  captions.all_caps = 0;
  captions.connection_type = kFirstModem;
  return captions;
}

TEST(LiveEditing, PopOnCaptionsShowAsidesAndWhatStandsAboveThemWhole) {
  const std::pair<const char*, const char*> cases[] = {
      {"<Centered> cross <Return> by_lee: <Return> STKPWHR TKOG STPH", "cross|by lee:|Q Dog?"},
      {"<Centered> cross STKPWHR <Return> TKOG by_lee: <Return> STPH", "cross|by lee:|Q Dog?"},
      {"<Centered> STKPWHR TKOG cross <Return> by_lee: <Return> STPH", "cross|by lee:|Q Dog?"},
      // By then the question has gone out.
      {"<Centered> cross <Return> STKPWHR TKOG STPH -FRPBLGTS <Pause> by_lee: <Return> KAT",
       "cross|Q Dog?|by lee:|A Cat"},
      {"<Centered> cross <Return> STKPWHR TKOG STPH -FRPBLGTS by <Pause> <Pause> <Pause> <Pause> "
       "_lee: <Return> KAT",
       "cross|by|Q Dog?|by lee:|A Cat"},
      // An outline goes on behind the parenthetical.
      {"STKPWHR TKOG KAT <Paren> ( HROG exhibit) STKPWHR TKOG", "Q Dog catalog.|(exhibit)|Q Dog"},
  };
  const OutputSettings captions = MakePopOnCaptions();
  for (const auto& [steps, expected] : cases) {
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    room.Do("STKPWHR KAT KAT -FPLT");
    room.Do("<Pause>");
    room.Do("<Bottom>");
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    room.GiveReadersTime();
    std::string shown =
        JoinStrings(ReadShownLines(captions, room.captions.front().second->received), '|');
    while (shown.find("  ") != shown.npos) ReplaceAll(shown, "  ", " ");
    EXPECT_THAT(shown, testing::EndsWith(expected)) << steps;
  }
}

/// Whoever has erased a word or its ending types another one, though somebody else speaks
/// meanwhile.
TEST(LiveEditing, PopOnCaptionsShowAnswersAsSomebodyHasMendedThem) {
  const OutputSettings captions = MakePopOnCaptions();
  // In the first, somebody begins a word in front of one that is held back and goes out then.
  for (const unsigned seed : KnownAndRandomSeeds({1128}, 50)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    auto make_word = [number = 0](char first) mutable {
      ++number;
      return std::string{first, "aeiou"[number / 15 % 5], "bdfghklmnprstvj"[number % 15]};
    };
    std::vector<std::pair<int, std::string>> steps;
    for (int turn = 0, time = 0, mended = 0; turn < 8; ++turn) {
      steps.emplace_back(time += 300, turn % 2 ? "{A}" : "{Q}");
      const int words = 2 + pick(pick(3) ? 6 : 20);
      for (int i = 0; i < words; ++i)
        steps.emplace_back(time += 250 + pick(150), make_word('z') + 'u');
      steps.emplace_back(time += 300, turn % 2 ? "{.}" : "{?}");
      if (pick(3) == 0) continue;
      time = std::max(time + 100, mended + 100);
      const auto press = [&](const std::string& key, int count) {
        for (; count > 0; --count) steps.emplace_back(time += 60, key);
      };
      press("<Bottom>", 1);
      const bool takes_word = words < 9 && pick(2);  // a long answer is shown in parts
      press(takes_word ? "<WordLeft>" : "<Left>", takes_word ? 1 + pick(std::min(words, 4)) : 1);
      press(takes_word ? "<DelWord>" : "<Bksp>", takes_word ? 1 : 1 + pick(3));
      mended = time + 300 + pick(2200);
      for (const char letter : make_word('x') + (takes_word ? "_" : ""))
        steps.emplace_back(mended += 80 + pick(120), std::string{letter});
      if (pick(2)) steps.emplace_back(mended += 300, "<Bottom>");
    }
    std::ranges::stable_sort(steps, {}, &std::pair<int, std::string>::first);
    Courtroom room("");
    room.road.user.settings.translation.word_buffer = seed % 3 ? 0 : pick(9);
    room.outputs.CreateOutput(captions);
    const std::string story = room.DoInTime(steps);
    room.End();
    room.GiveReadersTime();
    const auto rows = ReadShownLines(captions, room.captions.front().second->received);
    const auto read = [](const std::string& text) { return JoinStrings(ReadWords(text), ' '); };
    EXPECT_EQ(read(JoinStrings(rows, ' ')), read(room.road.Text())) << seed << ": " << story;
    // Terminals keep what they got before somebody has changed it, but no half of a word.
    std::set<std::string> whole;
    for (const std::string& word : ReadWords(room.road.Text())) whole.insert(word);
    for (const auto& [time, step] : steps) whole.insert(step);
    std::vector<std::string> halves = ReadWords(room.GetTerminalLines());
    std::erase_if(halves, [&](const std::string& word) { return whole.contains(word); });
    EXPECT_THAT(halves, testing::IsEmpty()) << seed << ": " << story << '\n'
                                            << room.GetTerminalLines() << '\n'
                                            << room.road.Text();
  }
}

/// Somebody deletes what was said last, with captions that were shown, and takes that back.
TEST(LiveEditing, PopOnCaptionsShowWhatWasDeletedAndBroughtBackOnce) {
  const OutputSettings captions = MakePopOnCaptions();
  const std::string said = "{Q} zabu zadu {?} {A} zafu zagu {.} {Q} zahu zaku {?} {A} zalu zamu";
  const std::string more = " zebu zedu zefu zegu zehu zeku zelu zemu zenu zepu zeru zesu zetu";
  for (const std::string& speech : {said + " {.}", said + more + " {.}", said}) {
    for (const std::string deed : {"<Del>", "<Cut>", "x"}) {
      for (const std::string rest :
           {"<Moment>", "<Pause> KAT <Pause> -FPLT <Pause>", "STKPWHR KAT",
            // This question is shown before the answer above it has come back.
            "STKPWHR KAT STPH -FRPBLGTS TKOG -FPLT STKPWHR KAT"}) {
        for (const int lines : {1, 3}) {
          Courtroom room("");
          room.outputs.CreateOutput(captions);
          room.road.WriteEntries(SplitString(speech, ' '));
          room.Do("<Bottom>");
          for (int i = 0; i < lines; ++i) room.Do("<MarkUp>");
          room.Do(deed);
          for (const std::string& step : SplitString(rest, ' ')) room.Do(step);
          for (const char* const step : {"<Undo>", "<Bottom>"}) room.Do(step);
          room.road.WriteEntries({"{Q}", "zanu", "{?}", "{A}", "zapu", "{.}"});
          room.End();
          room.GiveReadersTime();
          const auto rows = ReadShownLines(captions, room.captions.front().second->received);
          EXPECT_THAT(ReadWords(JoinStrings(rows, ' ')),
                      testing::UnorderedElementsAreArray(ReadWords(room.road.Text())))
              << speech << ' ' << deed << ' ' << rest << ' ' << lines << '\n'
              << JoinStrings(rows, '|');
        }
      }
    }
  }
}

/// Somebody deletes, mends, types, moves and brings back words while people speak on.
TEST(LiveEditing, PopOnCaptionsShowEveryWordOnceWhateverIsEdited) {
  const OutputSettings captions = MakePopOnCaptions();
  for (const unsigned seed : KnownAndRandomSeeds({128, 70256, 70289, 900124}, 50)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    auto make_word = [number = 0](char first) mutable {
      ++number;
      return std::string{first, "aeiou"[number / 15 % 5], "bdfghklmnprstvj"[number % 15],
                         "uo"[number / 75 % 2]};
    };
    std::vector<std::pair<int, std::string>> steps;
    int time = 0;
    for (int turn = 0; turn < 14; ++turn) {
      steps.emplace_back(time += pick(4) ? 300 : 2500, turn % 2 ? "{A}" : "{Q}");
      for (int words = 1 + pick(pick(4) ? 6 : 20); words > 0; --words) {
        steps.emplace_back(time += 250 + pick(150), make_word('z'));
      }
      if (pick(5)) steps.emplace_back(time += 300, turn % 2 ? "{.}" : "{?}");
    }
    const int end = std::exchange(time, 3000 + pick(3000));
    const auto press = [&](const std::string& key, int count = 1) {
      for (; count > 0; --count) steps.emplace_back(time += 60, key);
    };
    const auto type = [&](const std::string& text) {
      for (const char letter : text)
        steps.emplace_back(time += 80 + pick(120), std::string{letter});
    };
    while (time < end) {
      press("<Bottom>");
      switch (pick(5)) {
        case 0:  // a long deletion
          press("<MarkUp>", 1 + pick(4));
          press(pick(2) ? "<Del>" : "<Cut>");
          time += pick(5000);
          press("<Undo>");
          break;
        case 1:
          press("<WordLeft>", 1 + pick(5));
          press("<DelWord>", 1 + pick(2));
          time += pick(6000);
          type(make_word('x') + '_');
          if (pick(2)) type(make_word('x') + '_');
          break;
        case 2:
          type('_' + make_word('y'));
          if (pick(2)) time += pick(3000);
          if (pick(2)) type('_' + make_word('y'));
          break;
        case 3:
          press("<WordLeft>", 2 + pick(4));
          press("<MarkWord>", 1 + pick(2));
          press("<Cut>");
          time += pick(2000);
          press(pick(2) ? "<WordLeft>" : "<WordRight>", pick(5));
          press("<Paste>");
          break;
        default:
          press("<WordLeft>", 1 + pick(5));
          press("<DelWord>", 1 + pick(3));
          time += pick(5000);
          press("<Undo>", 3);
          break;
      }
      press("<Bottom>");
      time += pick(4000);
    }
    std::ranges::stable_sort(steps, {}, &std::pair<int, std::string>::first);
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    const std::string story = room.DoInTime(steps);
    room.End();
    room.GiveReadersTime();
    const auto rows = ReadShownLines(captions, room.captions.front().second->received);
    // Each word has four letters. Whoever joins two has made another one of them.
    std::string faults;
    std::set<std::string> joined;
    const auto count = [&](std::string text) {
      std::ranges::replace_if(
          text, [](char c) { return !IsLetter(ByteToWide(c)); }, ' ');
      std::map<std::string, int> words;
      for (const std::string& each : ReadWords(text)) {
        if (each.size() % 4 > 0) continue;  // a label, or half a word that somebody has left
        for (std::size_t i = 0; i < each.size(); i += 4) {
          ++words[each.substr(i, 4)];
          if (each.size() > 4) joined.insert(each.substr(i, 4));
        }
      }
      return words;
    };
    std::map<std::string, int> shown = count(JoinStrings(rows, ' '));
    for (const auto& [word, times] : count(room.road.Text())) {
      // What replaces a word that was shown is a correction.
      if (shown[word] == 0 && !word.starts_with('x')) faults += " missing:" + word;
    }
    for (const auto& [word, times] : shown) {
      if (times > 1 && !joined.contains(word)) faults += " twice:" + word;
    }
    EXPECT_EQ(faults, "") << seed << ": " << story << '\n'
                          << JoinStrings(rows, '|') << '\n'
                          << room.road.Text();
  }
}

/// The answer was shown without the word that he has deleted, and others speak.
TEST(LiveEditing, PopOnCaptionsShowAWordThatIsTypedLongAfterItsDeletion) {
  const OutputSettings captions = MakePopOnCaptions();
  for (const int rest : {1000, 4000, 8000}) {
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    std::vector<std::pair<int, std::string>> steps = {
        {0, "{A}"},           {300, "zabu"},        {600, "zadu"},       {900, "zafu"},
        {1000, "<WordLeft>"}, {1100, "<WordLeft>"}, {1200, "<DelWord>"}, {1500, "{.}"},
        {1800, "{Q}"},        {2100, "zagu"}};
    for (int time = 2500; time < 12'000; time += 500) steps.emplace_back(time, "zahu");
    for (const char* const key : {"x", "a", "k", "u", "_"}) {
      steps.emplace_back(1250 + rest + 10 * std::ssize(steps), key);
    }
    std::ranges::stable_sort(steps, {}, &std::pair<int, std::string>::first);
    const std::string story = room.DoInTime(steps);
    room.End();
    room.GiveReadersTime();
    const auto rows = ReadShownLines(captions, room.captions.front().second->received);
    EXPECT_EQ(std::ranges::count(ReadWords(JoinStrings(rows, ' ')), "xaku"), 1)
        << story << '\n'
        << JoinStrings(rows, '|') << '\n'
        << room.road.Text();
  }
}

/// Their readers can't wait until he has finished.
TEST(LiveEditing, PopOnCaptionsComeThoughSomebodyWorksOnAnAnswerForLong) {
  const OutputSettings captions = MakePopOnCaptions();
  for (const std::vector<std::string>& next :
       {std::vector<std::string>{}, {"{Q}", "zafu"}, {"{Q}", "zafu", "{?}", "{A}", "zagu"}}) {
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    room.road.WriteEntries({"{A}", "zabu", "zadu", "{.}"});
    for (const char* const key : {"<Bottom>", "<WordLeft>", "x"}) room.Do(key);
    room.road.WriteEntries(next);
    const auto shows_answer = [&] {
      const auto rows = ReadShownLines(captions, room.captions.front().second->received);
      return JoinStrings(rows, ' ').find("abu") != std::string::npos;
    };
    int seconds = 0;
    for (; seconds < 30 && !shows_answer(); ++seconds) room.Do("x", 1s);
    room.End();
    EXPECT_THAT(seconds, testing::AllOf(testing::Ge(9), testing::Le(12))) << next.size();
  }
}

/// Somebody replaces a word when the court goes off the record. A colleague may have the screen
/// until output is on again.
TEST(LiveEditing, PopOnCaptionsAwaitTheRightWordThoughOutputIsSwitchedOff) {
  const OutputSettings captions = MakePopOnCaptions();
  for (const bool others_speak : {false, true}) {
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    room.road.WriteEntries({"{Q}", "zabu", "zadu", "zafu", "{?}"});
    for (const char* const key : {"<Bottom>", "<WordLeft>", "<DelWord>"}) room.Do(key);
    room.road.session()->SetSendingOutput(false);
    if (others_speak) room.road.WriteEntries({"{A}", "zagu", "zahu"});
    for (const char* const key : {"x", "e", "b"}) room.Do(key, 500ms);
    for (int i = 0; i < 5; ++i) room.Do("<Left>", 1s);
    const std::string& received = room.captions.front().second->received;
    EXPECT_THAT(ReadWords(JoinStrings(ReadShownLines(captions, received), ' ')),
                testing::IsEmpty());
    room.road.session()->SetSendingOutput(true);
    room.road.WriteEntries({"{A}", "zaku", "{.}", "{Q}"});
    for (int i = 0; i < 5; ++i) room.Do("<Left>", 1s);
    EXPECT_THAT(JoinStrings(ReadShownLines(captions, received), ' '),
                testing::HasSubstr("Zabu zadu xeb?"))
        << others_speak;
    room.End();
  }
}

/// Somebody replaces the newest word while people speak, and output is switched at any moment.
/// Whoever takes no corrections gets each word that is on the record, or the one that it replaces,
/// and nobody gets one that is off the record.
TEST(LiveEditing, WhatReplacesAWordIsForWhoeverHadThatThoughOutputIsSwitched) {
  // In the first, words off the record part a corrected one from the next. In the other, somebody
  // goes on with a word that has got its mark meanwhile.
  for (const unsigned seed : KnownAndRandomSeeds({97500143, 610001642}, 40)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    Courtroom room("");
    OutputSettings roll_up;
    ChooseOutputType(roll_up, kOutCC);
    roll_up.connection_type = kFirstModem;
    for (const OutputSettings& captions : {roll_up, MakePopOnCaptions()}) {
      room.outputs.CreateOutput(captions);
    }
    room.road.user.settings.translation.word_buffer = seed % 4 == 0 ? 1 : 0;
    std::string story = std::to_string(seed) + ':';
    const auto act = [&](const std::string& step) {
      const int rest = pick(Courtroom::IsSaid(step) ? 90 : pick(4) ? 150 : 1200);
      story += ' ' + std::to_string(rest) + ':' + step;
      room.SayOrDo(step, std::chrono::milliseconds(rest));
    };
    auto make_word = [number = 0](char first) mutable { return MadeWord(first, ++number); };
    bool is_on = true;
    std::set<std::string> off_the_record;
    const auto speak = [&] {
      const std::string word = pick(8) ? make_word('z') : pick(2) ? "{.}" : "{A}";
      if (!is_on) off_the_record.insert(word);
      act(word);
    };
    const auto type = [&](const std::string& word) {
      for (const char letter : word) {
        if (pick(12) == 0) act((is_on = !is_on) ? "<On>" : "<Off>");
        if (pick(12) == 0) speak();
        act({letter});
      }
    };
    std::map<std::string, std::string> replaced;
    act("{Q}");
    for (int edits = 1 + pick(3); edits > 0; --edits) {
      for (int words = 1 + pick(4); words > 0; --words) speak();
      act("<Click>");
      const std::string text = room.road.Text();
      const std::string last = text.substr(text.rfind(' ') + 1);
      if (last.size() != 4) continue;  // a mark or a label
      const bool types_over = pick(3) == 0;
      for (int keys = types_over ? 1 : 4; keys > 0; --keys)
        act(types_over ? "<MarkBack>" : "<Bksp>");
      const std::string word = make_word('x');
      replaced[word] = ToLowerCase(last);
      type(word);
      if (pick(4) == 0) type('_' + make_word('y'));
      if (pick(2)) act("<Bottom>");
    }
    if (pick(2)) act("<On>");
    room.End();
    room.GiveReadersTime();

    std::string on_air, off_air;
    const CEngDoc& document = room.road.document();
    for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
      for (int i = at->text().SkipCodes(0); i < at->GetTextLength(); i = at->text().NextText(i)) {
        const char letter = static_cast<char>(at->GetCharAt(i));
        const bool is_on_air = at->air().At(i) >= AirMark::kOnAir;
        on_air += is_on_air ? letter : ' ';
        off_air += is_on_air ? ' ' : letter;
      }
      on_air += ' ';
      off_air += ' ';
    }
    for (const std::string& word : ReadWords(off_air)) off_the_record.insert(word);
    const auto check = [&](const std::string& shown, bool is_corrected) {
      SCOPED_TRACE(story + '\n' + shown + '\n' + room.road.Text());
      const std::vector<std::string> words = ReadWords(shown);
      const auto has = [&](const std::string& word) {
        return std::ranges::find(words, word) != words.end();
      };
      for (const std::string& word : off_the_record) EXPECT_FALSE(word.size() == 4 && has(word));
      for (std::string word : ReadWords(on_air)) {
        while (!is_corrected && !has(word) && replaced.contains(word)) word = replaced[word];
        EXPECT_TRUE(word.size() != 4 || has(word)) << word;
      }
    };
    Viewer viewer;
    viewer.Read(room.receiver->received);
    check(JoinStrings(viewer.Page(), ' '), true);
    check(room.GetTerminalLines(), false);
    for (const auto& [captions, screen] : room.captions) {
      check(JoinStrings(ReadShownLines(captions, screen->received), ' '), false);
    }
  }
}

/// They keep the word that somebody has corrected, whatever he has typed before it, or takes back
/// afterwards.
TEST(LiveEditing, ACorrectedWordBringsNothingToThoseWhoKeepTheOldOne) {
  constexpr struct {
    const char* steps;
    const char* shown;
  } kCases[] = {
      {"<Bottom> _ y a d u <Moment> <Moment> zafu zagu zahu <Bottom> <WordLeft> <WordLeft> "
       "<WordLeft> <DelWord> x a b u _ <Bottom> <Moment> zaku zalu",
       "zafu zagu yadu zahu zaku zalu"},
      {"zafu <Off> <Moment> <Bottom> <WordLeft> <DelWord> x a b u _ <Bottom> <Pause> * *", "zafu"},
      {"zafu <Off> <Moment> <Bottom> <WordLeft> <WordLeft> <DelWord> x a b u _ <Bottom> <Pause> * "
       "* *",
       "zafu"},
      // Whoever is off has finished typing: later the captions may be a colleague's.
      {"<Bottom> _ y a d u <Moment> <Moment> <Off> <Pause>", "yadu"},
  };
  for (const auto& [steps, shown] : kCases) {
    SCOPED_TRACE(steps);
    Courtroom room("");
    OutputSettings captions;
    ChooseOutputType(captions, kOutCC);
    captions.connection_type = kFirstModem;
    room.outputs.CreateOutput(captions);
    for (const std::string& step : SplitString(std::string("{Q} zabu zadu ") + steps, ' ')) {
      const bool is_stroke = step.starts_with('z') || step.starts_with('{');
      if (is_stroke) room.road.Wait(100ms);
      is_stroke ? room.road.WriteEntries({step}) : room.Do(step, 20ms);
      room.outputs.Pump();
    }
    room.End();
    room.GiveReadersTime();
    const std::vector<std::string> expected = ReadWords(std::string("q zabu zadu ") + shown);
    EXPECT_EQ(ReadWords(room.GetTerminalLines()), expected);
    const std::string& received = room.captions.front().second->received;
    EXPECT_EQ(ReadWords(JoinStrings(ReadShownLines(captions, received), ' ')), expected);
  }
}

/// Somebody types at the live end, goes back to correct a word and takes words back, on the air and
/// off it. A colleague may have the captions whenever output is off. Whoever takes no corrections
/// gets each word once, and none that was written off the air, also when the job ends there.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsEachWordOnceWhateverIsCorrectedAndTakenBack) {
  for (const unsigned seed : KnownAndRandomSeeds({261}, 40)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    Courtroom room("");
    for (const int type : {kOutCC, kOutTT}) {
      OutputSettings captions;
      ChooseOutputType(captions, type);
      captions.connection_type = kFirstModem;
      room.outputs.CreateOutput(captions);
    }
    std::string story = std::to_string(seed) + ':';
    const auto act = [&](const std::string& step, int rest) {
      story += ' ' + std::to_string(rest) + ':' + step;
      room.SayOrDo(step, std::chrono::milliseconds(rest));
    };
    auto make_word = [number = 0](char first) mutable { return MadeWord(first, ++number); };
    bool is_on = true;
    std::set<std::string> off_the_record;
    const auto type = [&](const std::string& word) {
      if (!is_on) off_the_record.insert(word);
      for (const char letter : word) act({letter}, 20 + pick(100));
    };
    const auto read_captions = [&room] {
      std::string shown;
      for (const auto& [captions, screen] : room.captions)
        shown += JoinStrings(ReadShownLines(captions, screen->received), ' ') + " # ";
      return shown;
    };
    std::string at_rest;
    const auto expect_rest = [&] {
      if (is_on) return;
      EXPECT_EQ(ReadWords(read_captions()), ReadWords(at_rest)) << story;
    };
    act("{Q}", 0);
    for (int turns = 3 + pick(6); turns > 0; --turns) {
      for (int words = 1 + pick(5); words > 0; --words) {
        const std::string word = make_word('z');
        if (!is_on) off_the_record.insert(word);
        act(word, 100 + pick(250));
      }
      switch (pick(4)) {
        case 0:
          act("<Bottom>", pick(800));
          act("_", 20);
          type(make_word('y'));
          break;
        case 1:
          act("<Bottom>", pick(800));
          for (int back = 1 + pick(3); back > 0; --back) act("<WordLeft>", 20);
          act("<DelWord>", 20);
          type(make_word('x'));
          act("_", 20);
          act("<Bottom>", 20);
          break;
        case 2:
          for (int deleted = 1 + pick(3); deleted > 0; --deleted) act("*", 200);
          break;
        default:
          expect_rest();
          act((is_on = !is_on) ? "<On>" : "<Off>", 600);  // nobody types then
          if (is_on) break;
          act("<Pause>", 0);  // a colleague goes on
          at_rest = read_captions();
      }
      if (pick(3) == 0) act("<Pause>", 0);
    }
    room.End();
    room.GiveReadersTime();
    expect_rest();
    const auto check = [&](const std::string& shown, bool may_repeat) {
      SCOPED_TRACE(story + '\n' + shown + '\n' + room.road.Text());
      std::set<std::string> seen;
      for (const std::string& word : ReadWords(shown)) {
        if (word.size() != 4) continue;
        const bool is_new = seen.insert(word).second;
        EXPECT_TRUE(is_new || (word.starts_with('y') && may_repeat)) << word << " comes twice";
        EXPECT_FALSE(off_the_record.contains(word)) << word << " was written off the air";
      }
      for (const std::string& word : ReadWords(room.road.Text())) {
        const bool was_said = word.starts_with('z') && !off_the_record.contains(word);
        EXPECT_TRUE(!was_said || seen.contains(word)) << word << " is missing";
      }
    };
    // A typed word comes again behind a rest when those before it were taken back meanwhile.
    check(room.GetTerminalLines(), true);
    for (const auto& [captions, screen] : room.captions)
      check(JoinStrings(ReadShownLines(captions, screen->received), ' '), false);
    if (testing::Test::HasFailure()) break;
  }
}

/// The first output decides whether text can be taken back.
TEST(LiveEditing, TerminalsBesidePopOnCaptionsBeginALineBehindAMarkThatWasReplaced) {
  Courtroom room("");
  room.outputs.InsertOutput(0, MakePopOnCaptions());
  room.road.WriteEntries({"zabu", "{.}"});
  for (const char* step : {"<Pause>", "<Bottom>", ",", "_", "<Bottom>", "<Return>"}) room.Do(step);
  room.road.WriteEntries({"zadu"});
  room.End();
  EXPECT_EQ(room.GetTerminalLines(), "Zabu. | zadu") << room.road.Text();
}

/// Whatever is typed while people speak, receivers that take no corrections get each word once and
/// whole, and what was said in order.
void ExpectEveryWordOnce(unsigned usual, bool is_killed, bool pop_on_is_first = false,
                         bool holds_words = false) {
  // Among these a word waits in the captions when the program is killed, or has just left, one is
  // typed behind a caption that was shown, and some are typed across the end of a line.
  const unsigned first = is_killed ? 20'018 : pop_on_is_first ? 120 : holds_words ? 320 : 0;
  for (const unsigned seed : RandomSeeds(usual, first)) {
    TypingScript script(seed);
    if (is_killed) script.Kill();
    SCOPED_TRACE(testing::Message() << seed << ": " << JoinStrings(script.steps, ' '));
    Courtroom room("");
    if (holds_words)
      room.road.user.settings.translation.word_buffer = 1 + static_cast<int>(seed % 5);
    for (const auto& [type, mode] : {std::pair(kOutCC, kRollUp),
                                     {kOutTT, kRollUp},
                                     {kOutTT, kPopOn},
                                     {kOutLC, kRollUp},
                                     {kOutCO, kRollUp}}) {
      // A caption that isn't complete is lost with the program.
      if (is_killed && mode == kPopOn) continue;
      OutputSettings captions;
      ChooseOutputType(captions, type);
      captions.caption_mode = mode;
      captions.connection_type = kFirstModem;
      const bool is_first = pop_on_is_first && mode == kPopOn;
      room.outputs.InsertOutput(is_first ? 0 : room.outputs.size(), captions);
    }
    if (is_killed) room.KeepFiles();
    for (const std::string& step : script.steps) {
      const bool is_stroke = step.starts_with('z') || step.starts_with('{');
      is_stroke ? room.road.WriteEntries({step}) : room.Do(step);
      if (is_killed) room.Log();
    }
    room.End();
    room.GiveReadersTime();
    const auto is_typed = [](const std::string& word) { return !word.starts_with('z'); };
    // Captions show no label that has no words, and words that come late bring theirs along.
    const auto read = [&](const std::string& text) {
      std::vector<std::string> words = ReadWords(text), speech = words;
      std::erase_if(speech, is_typed);
      std::erase_if(words,
                    [&](const std::string& word) { return !is_typed(word) || word.size() == 1; });
      std::ranges::sort(words);
      return std::pair(speech, words);
    };
    const std::string text = room.road.Text();
    const std::string lines = room.GetTerminalLines();
    EXPECT_EQ(read(lines), read(text)) << lines << '\n' << text;
    Viewer viewer;
    viewer.Read(room.receiver->received);
    EXPECT_EQ(read(JoinStrings(viewer.Page(), ' ')), read(text));
    for (const auto& [captions, screen] : room.captions) {
      const std::string rows = JoinStrings(ReadShownLines(captions, screen->received), ' ');
      EXPECT_EQ(read(rows), read(text))
          << captions.output_type << ' ' << captions.caption_mode << '\n'
          << rows << '\n'
          << text;
    }
  }
}

TEST(LiveEditing, WhoTakesNoCorrectionsGetsEveryWordOnce) { ExpectEveryWordOnce(100, false); }
TEST(LiveEditing, WhoTakesNoCorrectionsGetsEveryWordOnceThoughTheProgramIsKilled) {
  ExpectEveryWordOnce(10, true);
}

/// The log may not know yet what has just gone out, so it goes out again.
TEST(LiveEditing, ViewersKeepNoWordTwiceWhenTheProgramIsKilled) {
  for (const std::string steps : {"zabu <Moment> <Bottom> <Centered> y a d u zafu <Kill>",
                                  "zabu zadu zafu <Bottom> <Return> y a g u {.} <Return> <Kill>"}) {
    Courtroom room("");
    room.KeepFiles();
    for (const std::string& step : SplitString(steps, ' ')) {
      const bool is_stroke = step.starts_with('z') || step.starts_with('{');
      is_stroke ? room.road.WriteEntries({step}) : room.Do(step);
      room.Log();
    }
    room.End();
    Viewer viewer;
    viewer.Read(room.receiver->received);
    EXPECT_EQ(ReadWords(JoinStrings(viewer.Page(), ' ')), ReadWords(room.road.Text())) << steps;
  }
}

TEST(LiveEditing, WhoTakesNoCorrectionsGetsEveryWordOnceThoughTheLastOnesAreHeldBack) {
  ExpectEveryWordOnce(100, false, false, true);
}

/// Words that still wait for corrections, or for the next stroke, may be put above what has gone
/// out.
TEST(LiveEditing, EverybodyGetsHeldWordsWhereverTheyArePut) {
  constexpr std::string_view kCases[] = {
      // Into the line that is being written, and behind its last word that has gone out.
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Cut> <Home> <Paste>",
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <MarkWord> <Cut> <Home> <WordRight> <Paste> _",
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Cut> <WordLeft> <WordLeft> <Paste>",
      // Into what somebody else has said.
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Cut> <Top> <WordRight> <Paste>",
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Cut> zoru <Pause> zosu <Top> <Paste>",
      "<Bottom> <WordLeft> <MarkWord> <Cut> <Top> <Paste> _ <Pause> {Q} zoru",
      "{Q} zoru <Top> <Down> <End> <WordLeft> <MarkWord> <Cut> zosu zomu zodu <Undo>",
      "<Bottom> <WordLeft> <WordLeft> <Flip>",
      "<Bottom> <WordLeft> <WordLeft> <WordLeft> <Flip>",
      "<Bottom> <WordLeft> <WordLeft> <WordLeft> <WordLeft> <Flip>",
      "<Bottom> <WordLeft> <WordLeft> <WordLeft> <WordLeft> <WordLeft> <Flip>",
      "{Q} zoru <Bottom> <Home> <MarkWord> <Cut> <Top> <Paste> _",
      // While output is off.
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Off> <Cut> <Top> <WordRight> <Paste> <On>",
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Cut> <Off> <Home> <Paste> <Pause> <On>",
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Cut> <Home> <Paste> <Off> <Pause> <On>",
      "<Bottom> <MarkBack> <MarkBack> <Cut> <Off> <Paste> <On>",
      "<Bottom> <MarkBack> <MarkBack> <MarkBack> <Cut> <Pause> <Off> <Paste> <Pause> <On>",
      // A whole line.
      "{Q} zoru zosu <Bottom> <Home> <MarkDown> <Cut> <Top> <Paste>",
      "<Bottom> <WordLeft> <WordLeft> <WordLeft> <NewPgh> <Top> <Down> <Down> <MarkDown> <Cut> "
      "<Top> <Down> <Paste>",
      // Another word is defined while they are gone.
      "<Bottom> <WordLeft> <WordLeft> <MarkWord> <Cut> <Global> <Home> <Paste>",
  };
  constexpr std::string_view kEnds[] = {"", "<Off>", "<Pause> zotu zovu", "zotu {Q} zovu {A} zobu",
                                        "<Pause> <Kill> zotu"};
  std::size_t number = 0;
  for (const std::string_view keys : kCases) {
    for (const int buffer : {0, 3}) {
      const std::string_view end = kEnds[number++ % std::size(kEnds)];
      const bool is_killed = end.find("<Kill>") != end.npos;
      SCOPED_TRACE(testing::Message() << buffer << ": " << keys << " | " << end);
      Courtroom room("");
      room.road.user.settings.translation.word_buffer = buffer;
      for (const int mode : {kRollUp, kPopOn}) {
        if (is_killed && mode == kPopOn) continue;  // a caption that isn't complete is lost
        OutputSettings captions;
        ChooseOutputType(captions, mode == kPopOn ? kOutTT : kOutCC);
        captions.caption_mode = mode;
        captions.connection_type = kFirstModem;
        room.outputs.CreateOutput(captions);
      }
      if (is_killed) room.KeepFiles();
      const std::string said = "{Q} zabu zadu zafu {?} {A} zagu zahu zaku zalu zamu z zapu ";
      for (const std::string& step : SplitString(
               said + std::string(keys) + (end.empty() ? "" : " ") + std::string(end), ' ')) {
        if (step == "<Off>" || step == "<On>") {
          room.road.session()->SetSendingOutput(step == "<On>");
        } else if (step == "<Global>") {
          room.Do("KWREFD");
          room.road.Wait(3s);
          const std::string key = EncodeStenoText(kStandardLayout, "KWREFD");
          RunGlobalTask(room.road.document(), StenoGlobal({.key = key, .text = "defined"}));
        } else if (step.starts_with('z') || step.starts_with('{')) {
          room.road.WriteEntries({step});
        } else {
          room.Do(step, 20ms);
        }
        if (is_killed) room.Log();
      }
      room.End();
      room.GiveReadersTime();
      const auto read = [](const std::string& text) {
        std::vector<std::string> words = ReadWords(text);
        std::erase_if(words, [](const std::string& word) { return !word.starts_with('z'); });
        std::ranges::sort(words);
        return words;
      };
      const std::string text = room.road.Text(), lines = room.GetTerminalLines();
      EXPECT_EQ(read(lines), read(text)) << lines << '\n' << text;
      Viewer viewer;
      viewer.Read(room.receiver->received);
      EXPECT_EQ(ReadWords(JoinStrings(viewer.Page(), ' ')), ReadWords(text));
      for (const auto& [captions, screen] : room.captions) {
        const std::string rows = JoinStrings(ReadShownLines(captions, screen->received), ' ');
        EXPECT_EQ(read(rows), read(text)) << captions.caption_mode << '\n' << rows << '\n' << text;
      }
    }
  }
}

/// An answer whose words somebody has deleted isn't the next speaker's, who has begun below it.
TEST(LiveEditing, AnAnswerIsCorrectedWhileTheNextSpeakerBegins) {
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"STKPWHR <Pause> <Top> <Down> <DelWord> TKOG KAT no", "Q Cat? | A No. | Q Dog cat"},
      {"STKPWHR <Pause> <Top> <Down> <DelWord> TKOG KAT <Undo>", "Q Cat? | A Apple. | Q Dog cat"},
      {"STHORT <Pause> <Top> <Down> <DelWord> TKOG no", "Q Cat? | A No. | THE COURT:  Dog"},
      // Delete strokes take back what he has said, and who he is.
      {"STKPWHR KAT <Top> <Down> <DelWord> * TKOG no", "Q Cat? | A No. | Q Dog"},
      {"STKPWHR KAT <Top> <Down> <DelWord> * * TKOG", "Q Cat? | A Dog"},
  };
  for (const auto& [steps, text] : kCases) {
    Courtroom room("STKPWHR KAT -FRPBLGTS AP");
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    EXPECT_EQ(room.road.Text(), text) << steps;
  }
}

/// They can't take it back any more when the sentence gets another mark.
TEST(LiveEditing, CaptionsKeepTheCommaBehindWhichSomebodyIsInterrupted) {
  Courtroom room("");
  OutputSettings captions;
  ChooseOutputType(captions, kOutCC);
  captions.connection_type = kFirstModem;
  room.outputs.CreateOutput(captions);
  room.road.WriteEntries({"{Q}", "no", "{,}"});
  for (int i = 0; i < 2; ++i) room.Do("<Pause>");
  room.road.WriteEntries({"{A}", "yes"});
  room.End();
  room.GiveReadersTime();
  const auto rows = ReadShownLines(captions, room.captions.front().second->received);
  EXPECT_THAT(rows, testing::ElementsAre(testing::EndsWith("NO,"), testing::EndsWith("YES")));
}

/// These have a paragraph begin for each caption, also in the midst of what somebody types.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsEveryWordOnceBesidePopOnCaptions) {
  ExpectEveryWordOnce(60, false, true);
}

/// Somebody types words, headings and by-lines at the speed of people while a witness is examined.
class Examination {
 public:
  explicit Examination(unsigned seed) : random_(seed) {
    for (int turn = 0; turn < 12; ++turn) {
      Add(Pick(3) ? 0 : 1500, turn % 2 ? "{A}" : "{Q}");
      for (int words = 1 + Pick(7); words > 0; --words) Add(180 + Pick(200), MakeWord('z'));
      if (Pick(5)) Add(250, turn % 2 ? "{.}" : "{?}");
    }
    const int end = std::exchange(time_, 2000);
    while (time_ < end) {
      time_ += Pick(5000);
      const int pace = 80 + Pick(220);
      Add(pace, "<Bottom>");
      if (Pick(4)) {
        const std::string words = '_' + MakeWord('y');
        Type(pace, Pick(2) ? words : words + '_' + MakeWord('y'));
        continue;
      }
      Add(pace, "<Centered>");
      headings.push_back(MakeWord('x'));
      Type(pace, headings.back());
      Add(300 + Pick(700), "<Return>");
      headings.back() += " | " + MakeWord('x');
      Type(pace, headings.back().substr(headings.back().size() - 4) + ':');
      Add(pace, "<Bottom>");
    }
    std::ranges::stable_sort(steps, {}, &std::pair<int, std::string>::first);
  }

  std::vector<std::pair<int, std::string>> steps;  ///< each with its time in milliseconds
  std::vector<std::string> headings;               ///< with their by-lines

 private:
  int Pick(int count) { return static_cast<int>(random_() % count); }
  void Add(int rest, std::string step) { steps.emplace_back(time_ += rest, std::move(step)); }
  void Type(int pace, const std::string& text) {
    for (const char letter : text) Add(pace * (80 + Pick(40)) / 100, {letter});
  }
  std::string MakeWord(char first) {
    const int number = words_++;
    return {first, "aeiou"[number / 15 % 5], "bdfghklmnprstvj"[number % 15], "uo"[number / 75 % 2]};
  }

  std::mt19937 random_;
  int time_ = 0;
  int words_ = 0;
};

/// Each word that isn't part of a heading, with the label under which it stands.
std::set<std::string> ReadSpeakers(const std::string& text) {
  std::set<std::string> said;
  std::string label;
  for (const std::string& word : ReadWords(text)) {
    if (word.size() == 1) label = word;
    if (!word.starts_with('x')) said.insert(word + ' ' + label);
  }
  return said;
}

/// What only one of two texts has.
std::string Compare(const std::set<std::string>& shown, const std::set<std::string>& expected) {
  std::vector<std::string> different;
  std::ranges::set_symmetric_difference(shown, expected, std::back_inserter(different));
  return JoinStrings(different, ',');
}

TEST(LiveEditing, WhoTakesNoCorrectionsSeesWhoHasSaidWhat) {
  // In the first, the first letter of a word falls right behind a stroke, and the next one is late.
  // In the second, he rests within a word while the next speaker begins.
  for (const unsigned seed : KnownAndRandomSeeds({810100, 41000564}, 100)) {
    const Examination examination(seed);
    Courtroom room("");
    OutputSettings captions;
    ChooseOutputType(captions, kOutCC);
    captions.connection_type = kFirstModem;
    room.outputs.CreateOutput(captions);
    const std::string story = room.DoInTime(examination.steps);
    room.End();
    room.GiveReadersTime();
    SCOPED_TRACE(testing::Message() << seed << ": " << story);
    const std::string text = room.road.Text(), lines = room.GetTerminalLines();
    const auto read_whole = [&room](const std::string& shown) {
      std::set<std::string> said = ReadSpeakers(shown);
      std::erase_if(said, [&](const std::string& word) {
        return room.halves.contains(word.substr(0, word.find(' ')));
      });
      return said;
    };
    EXPECT_EQ(Compare(read_whole(lines), ReadSpeakers(text)), "") << lines << '\n' << text;
    const auto& [settings, screen] = room.captions.front();
    std::string rows;
    for (const std::string& row : ReadShownLines(settings, screen->received)) rows += " | " + row;
    EXPECT_EQ(Compare(read_whole(rows), ReadSpeakers(text)), "") << rows << '\n' << text;
    for (const std::string& heading : examination.headings) {
      EXPECT_THAT(ToLowerCase(text), testing::HasSubstr(heading));
      EXPECT_THAT(lines, testing::HasSubstr(heading)) << text;
      EXPECT_THAT(ToLowerCase(rows), testing::HasSubstr(heading)) << text;
    }
  }
}

/// Somebody clicks behind the newest word and changes it while people speak on. Whoever takes no
/// corrections gets it as it was or as it is in the end, once, and apart from the others.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsMendedWordsWhole) {
  // In the first, somebody erases the last letter that they have when the next speaker's label has
  // been written; in the second, he presses Backspace where an answer has no words yet.
  for (const unsigned seed : KnownAndRandomSeeds({70187, 70258}, 100, 2300)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    auto make_word = [number = 0](char first) mutable {
      ++number;
      return std::string{first, "aeiou"[number / 15 % 5], "bdfghklmnprstvj"[number % 15]};
    };
    std::vector<std::pair<int, std::string>> steps{{0, "{Q}"}};
    const bool has_endings = seed % 2;
    std::set<std::string> said;
    for (int i = 1, pace = 250 + pick(200); i < 50; ++i) {
      const std::string word = pick(12) ? make_word('z') + 'u' : pick(2) ? "{.}" : "{A}";
      steps.emplace_back(i * pace, word);
      const bool has_ending = has_endings && word.starts_with('z') && pick(6) == 0;
      if (has_ending) steps.emplace_back(++i * pace, "{^ful}");
      said.insert(has_ending ? word + "ful" : word);
    }
    for (int time = 500 + pick(1000), end = steps.back().first; time < end; time += pick(3000)) {
      const int pace = 50 + pick(200);
      steps.emplace_back(time, "<Click>");
      time += 20 + pick(700);
      if (const int erased = pick(4); erased < 2) {
        steps.emplace_back(time, "<Bksp>");
      } else if (erased == 2) {
        steps.emplace_back(time, "<Left>");
        steps.emplace_back(time += pace, "<Del>");
      }
      const std::string added = make_word('x') + "ib" + (has_endings || pick(3) ? "" : "_");
      for (const char letter : added) steps.emplace_back(time += pace, std::string{letter});
      if (pick(2)) steps.emplace_back(time += pace, "<Bottom>");
    }
    std::ranges::stable_sort(steps, {}, &std::pair<int, std::string>::first);

    Courtroom room("");
    OutputSettings captions;
    ChooseOutputType(captions, kOutCC);
    captions.connection_type = kFirstModem;
    room.outputs.CreateOutput(captions);
    const std::string story = room.DoInTime(steps);
    room.End();
    room.GiveReadersTime();
    SCOPED_TRACE(testing::Message() << seed << ": " << story);

    const std::string text = room.road.Text(), lines = room.GetTerminalLines();
    const std::vector<std::string> written = ReadWords(text);
    // A word that has gone out before it was changed counts as what it has become.
    const auto read = [&](const std::string& shown) {
      std::vector<std::string> words = ReadWords(shown);
      for (std::string& word : words) {
        if (std::ranges::find(written, word) != written.end() || !said.contains(word)) continue;
        const auto now = std::ranges::find_if(written, [&word](const std::string& other) {
          const auto holds = [&](int from) {
            return other.find(word.substr(from, 3)) != other.npos;
          };
          return other.size() > 4 && (holds(0) || holds(1));  // the first letter may be gone
        });
        if (now != written.end()) word = *now;
      }
      std::erase_if(words, [](const std::string& word) { return word.size() == 1; });
      std::ranges::sort(words);
      return words;
    };
    EXPECT_EQ(read(lines), read(text)) << lines << '\n' << text;
    const auto& [settings, screen] = room.captions.front();
    std::string rows;
    for (const std::string& row : ReadShownLines(settings, screen->received)) {
      // What joins the last word of the row above brings that along.
      const std::string first = row.substr(0, row.find(' '));
      const std::string last = rows.substr(rows.rfind(' ') + 1);
      if (first.size() > last.size() && first.starts_with(last)) {
        rows.erase(rows.size() - last.size());
      }
      rows += ' ' + row;
    }
    EXPECT_EQ(read(rows), read(text)) << rows << '\n' << text;
  }
}

/// What these receivers have of a word stays as it was said, whatever is written beside it
/// meanwhile.
TEST(LiveEditing, WhoTakesNoCorrectionsKeepsMendedWordsWhole) {
  constexpr std::pair<const char*, const char*> kCases[] = {
      // Its ending was the last stroke.
      {"KAR -FL <Click> <Left> <Left> <Left> x KAT TKOG", "carful cat dog"},
      {"KAR -FL <Click> <Bksp> KAT l TKOG", "carful cat dog"},
      // The ending comes while he mends the word.
      {"KAR <Pause> <Click> <Bksp> -FL r KAT TKOG", "carful cat dog"},
      // A longer outline takes the place of the word behind it.
      {"KAR KAT <Click> <WordLeft> <Left> <Bksp> HROG <Moment> r TKOG", "car catalog dog"},
      {"KAR RE <Click> <WordLeft> <Left> <Bksp> HROG <Moment> r TKOG", "car relic dog"},
      // Its mark comes behind it.
      {"KAR <Click> <Moment> <Moment> <Moment> <Left> x <Pause> -FPLT KAT", "caxr.  Cat"},
      // Whoever mends what they have had for long doesn't speak to them.
      {"KAR KAT <Pause> <Top> <WordRight> <WordRight> so_ <Bottom> TKOG <Pause> KAR",
       "car cat dog car"},
  };
  for (const auto& [steps, shown] : kCases) {
    SCOPED_TRACE(steps);
    Courtroom room("STKPWHR TKOG");
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    EXPECT_EQ(room.GetTerminalLines(), std::string("Q    Dog ") + shown) << room.road.Text();
  }
}

/// Somebody switches a single output off or on while a word is being written.
TEST(LiveEditing, AWordGoesWholeToWhoeverHasItsBeginning) {
  constexpr struct {
    const char* before;
    const char* behind;
    const char* text;
    const char* first;   ///< what somebody gets who reads until then
    const char* second;  ///< and from then on
  } kCases[] = {
      {"TKOG KAT", "HROG TKOG", "Q Cat dog catalog dog", "Cat dog catalog", "Cat dog"},
      {"KAR", "TKOG KAR TKOG", "Q Cat carnival dog", "Cat carnival", "Cat dog"},
      {"TKOG TPAOEUF", "KAT", "Q Cat dog five cat", "Cat dog five", "Cat cat"},
      {"TKOG", "-FPLT KAT", "Q Cat dog.  Cat", "Cat dog.", "Cat  Cat"},
      {"TKOG TPAOEUF", "HUPB KAT", "Q Cat dog 500 cat", "Cat dog", "Cat cat"},
      {"TKOG EU", "AP KAT", "Q Cat dog an apple cat", "Cat dog an", "Cat apple cat"},
      {"TKOG", "-G KAT", "Q Cat dogging cat", "Cat dogging", "Cat cat"},
      {"TKOG RE", "HROG KAT", "Q Cat dog relic cat", "Cat dog relic", "Cat cat"},
  };
  for (const auto& [before, behind, text, first, second] : kCases) {
    for (const bool is_first : {true, false}) {
      SCOPED_TRACE(testing::Message() << before << " | " << behind << ' ' << is_first);
      Courtroom room("STKPWHR KAT");
      room.Do("<Pause>");
      const auto turn = [&room](bool on) {
        for (const int i : {0, 1}) room.road.session()->SwitchOutput(room.outputs[i], on);
      };
      turn(is_first);
      for (const std::string& step : SplitString(before, ' ')) room.Do(step);
      turn(!is_first);
      for (const std::string& step : SplitString(behind, ' ')) room.Do(step);
      room.End();
      EXPECT_EQ(room.road.Text(), text);
      Viewer viewer;
      viewer.Read(room.receiver->received);
      const std::string expected = std::string("Q    ") + (is_first ? first : second);
      EXPECT_EQ(JoinStrings(viewer.Page(), '|'), "     " + expected);
      EXPECT_EQ(room.GetTerminalLines(), expected);
    }
  }
}

/// The first output decides whether text may be taken back. Nobody has words that still wait.
TEST(LiveEditing, AnOutlineGoesOnThoughCaptionsComeFirst) {
  OutputSettings captions;
  ChooseOutputType(captions, kOutCC);
  captions.all_caps = 0;
  captions.connection_type = kFirstModem;
  constexpr struct {
    const char* before;
    const char* behind;
    const char* word;
  } kCases[] = {
      {"KAT", "HROG TKOG", " catalog"},
      {"KAR", "TKOG KAR TKOG", " carnival"},
      {"RE", "HROG TKOG", " relic"},
  };
  for (const auto& [before, behind, word] : kCases) {
    for (const std::string_view event : {"off", "on", "<Bottom>"}) {
      SCOPED_TRACE(testing::Message() << before << ' ' << event);
      Courtroom room("");
      COutReal& first = room.outputs.InsertOutput(0, captions);
      room.Do("STKPWHR");
      room.Do("TKOG");
      if (event == "on") room.road.session()->SwitchOutput(first, false);
      room.Do(before);
      event.starts_with('<') ? room.Do(event)
                             : room.road.session()->SwitchOutput(first, event == "on");
      for (const std::string& step : SplitString(behind, ' ')) room.Do(step);
      room.End();
      room.GiveReadersTime();
      const std::string begin = std::string("Dog") + word;
      EXPECT_THAT(room.road.Text(), testing::HasSubstr(begin + " dog"));
      const std::string shown = event == "off" ? begin : event == "on" ? "Dog dog" : begin + " dog";
      const auto rows = ReadShownLines(captions, room.captions.front().second->received);
      EXPECT_THAT(JoinStrings(rows, '|'), testing::EndsWith(shown));
    }
  }
}

/// Whatever output decides whether text can be taken back, and whenever somebody looks at the end,
/// the strokes give the same text, and everybody gets it.
TEST(LiveEditing, StrokesMeanTheSameWhateverOutputComesFirst) {
  const std::vector<std::string> strokes = SplitString(
      "KAT HROG KAR TKOG KAR RE RE HROG TKOG TPAOEUF HUPB EU AP PERS -G -FPLT -RBGS SU KPA", ' ');
  const std::vector<std::string> events = SplitString("<Bottom> <Bottom> <Moment> <Pause>", ' ');
  const std::pair<int, CaptionMode> captions_to_try[] = {
      {kOutCC, kRollUp}, {kOutTT, kRollUp}, {kOutTT, kPopOn}};
  for (const unsigned seed : KnownAndRandomSeeds({41000234}, 30)) {
    std::mt19937 random(seed);
    std::vector<std::string> steps{"STKPWHR", "TKOG"};
    for (int i = 0; i < 8; ++i) {
      if (random() % 3 == 0) steps.push_back(events[random() % events.size()]);
      steps.push_back(strokes[random() % strokes.size()]);
    }
    steps.emplace_back("TKOG");
    SCOPED_TRACE(testing::Message() << seed << ": " << JoinStrings(steps, ' '));
    std::vector<std::string> expected;
    for (const auto& [type, mode] : captions_to_try) {
      for (const bool is_first : {false, true}) {
        Courtroom room("");
        room.road.Define("SU = as you\nSU/HROG = assured\nKPA = {-|}");
        OutputSettings captions;
        ChooseOutputType(captions, type);
        captions.caption_mode = mode;
        captions.connection_type = kFirstModem;
        room.outputs.InsertOutput(is_first ? 0 : room.outputs.size(), captions);
        for (const std::string& step : steps) room.Do(step);
        room.End();
        room.GiveReadersTime();
        // Captions have more paragraphs, and the last sentence has its mark there.
        std::string written = room.road.Text();
        written.erase(written.find_last_not_of(" |.?") + 1);
        std::vector<std::string> words = SplitString(written, ' ');
        std::erase_if(words, [](const std::string& word) { return word.empty() || word == "|"; });
        if (expected.empty()) expected = words;
        EXPECT_EQ(words, expected) << type << ' ' << is_first;
        const std::vector<std::string> text = ReadWords(written);
        Viewer viewer;
        viewer.Read(room.receiver->received);
        EXPECT_EQ(ReadWords(JoinStrings(viewer.Page(), ' ')), text);
        EXPECT_EQ(ReadWords(room.GetTerminalLines()), text);
        const auto rows = ReadShownLines(captions, room.captions.front().second->received);
        EXPECT_EQ(ReadWords(JoinStrings(rows, ' ')), text) << type << ' ' << mode;
      }
    }
  }
}

/// After a break nobody reads the last sentence any more. Its mark is a correction.
TEST(LiveEditing, TheMarkOfASentenceFromBeforeABreakStandsNowhereAlone) {
  const std::pair<const char*, const char*> cases[] = {
      {"-FPLT TKOG", "Q    Cat | Dog"},      {"-FRPBLGTS TKOG", "Q    Cat | A    Dog"},
      {"-RBGS TKOG", "Q    Cat | dog"},      {"-RBGS -FRPBLGTS TKOG", "Q    Cat | A    Dog"},
      {"-G TKOG", "Q    Cat | Catting dog"},
  };
  for (const auto& [strokes, terminal] : cases) {
    SCOPED_TRACE(strokes);
    Courtroom room("STKPWHR KAT");
    room.End();
    room.GiveReadersTime();
    room.road.Begin();
    for (const std::string& stroke : SplitString(strokes, ' ')) room.Do(stroke);
    room.End();
    EXPECT_EQ(room.GetTerminalLines(), terminal);
    Viewer viewer;
    viewer.Read(room.receiver->received);
    EXPECT_EQ(viewer.Page(), PageOf(room.road.document()));
  }
}

/// The sentence was shown in a pause, and goes on with more than the caption has room for.
TEST(LiveEditing, PopOnCaptionsGoOnWithTheFirstWordThatIsNew) {
  const std::string said = "zabu zadu zafu zagu zahu zaku zalu zamu zanu zapu zaru zasu zatu zavu";
  const std::string more = " zebu zedu zefu zegu zehu zeku zelu zemu";
  const OutputSettings captions = MakePopOnCaptions();
  for (const auto& [steps, next] : {std::pair("", "Zebu"),
                                    {" {DELETE} {DELETE}", "zebu"},
                                    {" {DELETE} {,}", "zebu"},
                                    {" {DELETE} {^s}", "zavus zebu"}}) {
    SCOPED_TRACE(steps);
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    room.Do("STKPWHR");
    for (const std::string& step : SplitString(said + " {.}" + steps + more, ' ')) {
      room.road.WriteEntries({step});
      for (int i = 0; i < 2 && step == "{.}"; ++i) room.Do("<Pause>");
    }
    room.End();
    room.GiveReadersTime();
    EXPECT_EQ(JoinStrings(ReadShownLines(captions, room.captions.front().second->received), '|'),
              "Q    Z" + said.substr(1) + ".|" + next + more.substr(5));
  }
}

/// The last words still wait in the captions when the program is killed. Then strokes delete what
/// stands behind them, and somebody has deleted them before and brought them back.
TEST(LiveEditing, ACrashTakesNothingOfAWordThatStays) {
  const std::string said = "zabu zadu {?} {A} zafu zagu {.}";
  for (const auto& [word_buffer, steps] :
       {std::pair(0, std::string("zabu {.} <Top> <Kill> {DELETE} <Pause> zadu")),
        {0, "zabu zadu <Top> <Kill> {DELETE} zafu zagu"},
        {0, said + " <Kill> zahu <Moment> {DELETE} <Moment> {DELETE}"},
        {0, said + " <Moment> <Kill> zahu <Moment> {DELETE} <Moment> {DELETE}"},
        {0, said + " <Kill> zahu {DELETE} <Moment> {DELETE}"},
        {3, said + " <Top> <MarkWord> <Del> <Undo> <Kill> zahu"},
        {3, said + " <Top> <MarkWord> <MarkWord> <Del> <Undo> <Kill> zahu"}}) {
    SCOPED_TRACE(steps);
    OutputSettings captions;
    ChooseOutputType(captions, kOutCC);
    captions.connection_type = kFirstModem;
    Courtroom room("");
    room.outputs.CreateOutput(captions);
    room.road.user.settings.translation.word_buffer = word_buffer;
    room.KeepFiles();
    room.road.WriteEntries({"{Q}"});
    for (const std::string& step : SplitString(steps, ' ')) {
      const bool is_stroke = step.starts_with('z') || step.starts_with('{');
      is_stroke ? room.road.WriteEntries({step}) : room.Do(step);
      room.outputs.Pump();
      room.Log();
    }
    room.End();
    room.GiveReadersTime();
    const std::string rows =
        JoinStrings(ReadShownLines(captions, room.captions.front().second->received), ' ');
    EXPECT_THAT(ReadWords(rows), testing::IsSupersetOf(ReadWords(room.road.Text()))) << rows;
  }
}

/// Its captions still hold the last word of an answer that is deleted off the record.
TEST(LiveEditing, ACrashGivesNoSidebarAwayInPlaceOfADeletedWord) {
  OutputSettings captions;
  ChooseOutputType(captions, kOutCC);
  captions.connection_type = kFirstModem;
  Courtroom room("");
  room.outputs.CreateOutput(captions);
  room.KeepFiles();
  room.road.WriteEntries({"{Q}", "zabu", "{?}", "{A}", "zadu", "zafu", "{.}"});
  room.Do("<Off>");
  room.road.WriteEntries({"{S:THE COURT}", "zonu"});
  for (const char* const step : {"<Top>", "<Down>", "<Home>", "<MarkDown>", "<Del>"}) room.Do(step);
  EXPECT_EQ(room.road.Text(), "Q Zabu? | THE COURT:  Zonu");
  room.Log();
  room.Do("<Kill>");
  room.GiveReadersTime();
  room.End();
  const auto rows = ReadShownLines(captions, room.captions.front().second->received);
  EXPECT_THAT(JoinStrings(rows, ' '), testing::Not(testing::HasSubstr("ZONU")));
}

/// A receiver that is away gets the rest of what somebody has deleted and brought back.
TEST(LiveEditing, NobodyGetsAWordThatWasRedactedWhenItWasBack) {
  Courtroom room;
  room.road.document().EditHeader().layout.redact = 1;
  room.terminal->reachable = false;
  room.Do("<Pause>");
  for (const std::string& step :
       SplitString("STKPWHR TKOG KAT KAR STPH -FRPBLGTS KAT <Pause> <Bottom> <Home> <Left> <Home> "
                   "<MarkWord> <MarkWord> <Del> <Undo> <Home> <MarkWord>",
                   ' ')) {
    room.Do(step);
  }
  SetBlockTextType(*room.edit, kRedactedText);
  room.terminal->reachable = true;
  room.GiveReadersTime();
  room.End();
  EXPECT_THAT(room.GetTerminalLines(), testing::EndsWith("cat car? | A    Cat"))
      << room.road.Text();
  EXPECT_THAT(room.GetTerminalLines(), testing::Not(testing::HasSubstr("Dog cat")));
}

/// What waits for them when the program is killed follows when the job goes on.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsTypedTextAfterACrash) {
  constexpr struct {
    const char* steps;
    const char* terminal;
  } kCases[] = {
      // What is typed behind the last word has gone to nobody.
      {"_indeed TKOG <Kill> TKOG STPH", "Q    Cat cat | indeed dog dog?"},
      {"_indeed <Kill> TKOG STPH", "Q    Cat cat | indeed dog?"},
      {"_indeed <Pause> <Pause> <Pause> <Pause> <Pause> <Kill> TKOG STPH",
       "Q    Cat cat indeed | dog?"},
      {"<Centered> cross <Return> by_lee: -FRPBLGTS TKOG <Kill> STPH STKPWHR TKOG",
       "Q    Cat cat | cross | by lee: | A    Dog? | Q    Dog"},
      // Words have gone out behind it.
      {"_indeed TKOG TKOG <Kill> TKOG STPH", "Q    Cat cat dog | indeed | dog dog?"},
      {"_indeed TKOG TKOG <Kill> <Kill> TKOG STPH", "Q    Cat cat dog | indeed | dog dog?"},
      {"_indeed TKOG TKOG <Kill> TKOG STPH <Kill> TKOG TKOG",
       "Q    Cat cat dog | indeed | dog dog | Dog dog"},
      // A mark is for the sentence that has gone out.
      {"-FPLT <Kill> -FRPBLGTS TKOG", "Q    Cat cat | A    Dog"},
      {"_indeed TKOG TKOG <Pause> TKOG <Kill> TKOG STPH", "Q    Cat cat dog indeed dog | dog dog?"},
      {"<Paren> (exhibit -FRPBLGTS TKOG TKOG <Kill> TKOG STPH STKPWHR TKOG STPH",
       "Q    Cat cat? | A    Dog | (exhibit | dog dog? | Q    Dog?"},
      {"<Centered> cross <Return> by -FRPBLGTS TKOG TKOG <Kill> TKOG STPH STKPWHR TKOG",
       "Q    Cat cat? | A    Dog | cross | by | dog dog? | Q    Dog"},
  };
  for (const auto& [steps, expected] : kCases) {
    SCOPED_TRACE(steps);
    Courtroom room("STKPWHR KAT KAT");
    room.KeepFiles();
    room.Do("<Pause>");
    room.Do("<Bottom>");
    for (const std::string& step : SplitString(steps, ' ')) {
      const bool is_stroke = IsUpperLetter(step.front()) || IsOneOf(step.front(), u"-*");
      is_stroke ? room.road.Write(step) : room.Do(step);
      room.Log();
    }
    room.End();
    EXPECT_EQ(room.GetTerminalLines(), expected) << room.road.Text();
    Viewer viewer;
    viewer.Read(room.receiver->received);
    std::vector<std::string> page = PageOf(room.road.document());
    std::erase(page, "");
    EXPECT_EQ(viewer.Page(), page);
  }
}

/// Whatever delete strokes take back beside somebody who types, his words stay whole, and viewers
/// see the transcript as it is.
TEST(LiveEditing, DeleteStrokesLeaveTypedWordsWhole) {
  for (const unsigned seed : RandomSeeds(100)) {
    const TypingScript script(seed, true);
    SCOPED_TRACE(testing::Message() << seed << ": " << JoinStrings(script.steps, ' '));
    Courtroom room("");
    for (const std::string& step : script.steps) {
      const bool is_stroke = step.starts_with('z') || step.starts_with('{');
      is_stroke ? room.road.WriteEntries({step}) : room.Do(step);
    }
    room.End();
    const auto read_typed = [](const std::string& text) {
      std::vector<std::string> words = ReadWords(text);
      std::erase_if(words, [](const std::string& word) { return !word.starts_with('y'); });
      std::ranges::sort(words);
      return words;
    };
    EXPECT_EQ(read_typed(room.road.Text()), read_typed(script.typed)) << room.road.Text();
    Viewer viewer;
    viewer.Read(room.receiver->received);
    std::vector<std::string> page = PageOf(room.road.document());
    std::erase(page, "");
    EXPECT_EQ(viewer.Page(), page);
  }
}

TEST(LiveEditing, LosesNoStroke) {
  const std::vector<std::string> strokes = SplitString(
      "STKPWHR -FRPBLGTS STHORT KAT KAT HROG TKOG TKOG -G -FPLT -RBGS STPH * * SKWRAO", ' ');
  for (unsigned seed = 0; seed < 40 && !testing::Test::HasFailure(); ++seed) {
    std::mt19937 random(seed);
    Courtroom room;
    std::string done;
    for (int i = 0; i < 60; ++i) {
      std::string step = strokes[random() % strokes.size()];
      if (random() % 5 < 2) {
        step = std::next(kKeys.begin(), random() % kKeys.size())->first;
        if (random() % 3 == 0) step = "x";
      }
      done += ' ' + step;
      room.Do(step);
    }
    room.End();
    std::string in_transcript = room.road.StrokesInTranscript();
    std::erase(in_transcript, '!');
    EXPECT_EQ(in_transcript, room.road.StrokesInNotes()) << "seed " << seed << ":" << done;
  }
}

TEST(LiveEditing, KeysFollowWhatWasWrittenBeforeThem) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAT TKOG <Bottom> _indeed KAT", "Cat dog indeed cat"},
      {"KAT TPAOEUF HUPB <Pause> <Bottom> <Q> why", "Cat 500. | Q Why"},
      {"KAT TKOG <Bottom> <Return> why KAT", "Cat dog. | Why cat"},
      {"KAT TKOG <Bottom> <Bksp> <Bksp> <Bksp> <Bksp> KAT", "Cat cat"},
      {"STKPWHR <Bottom> why", "| Q Why"},
      {"KAT <Bottom> <Q> TKOG why KAT", "Cat. | Q Dog why cat"},
      {"STKPWHR <Bottom> <Return> TKOG why KAT", "cat. | Q Dog why cat"},
      // What is typed in one go stays in one piece, also around a delete stroke.
      {"KAT <Bottom> _in TKOG deed", "Cat indeed dog"},
      {"KAT <Pause> <Bottom> _in <Moment> TKOG deed", "Cat indeed dog"},
      {"KAT <Pause> <Bottom> _inn <Moment> TKOG <Bksp> deed", "Cat indeed dog"},
      {"KAT TKOG <Pause> <Bottom> _ * smith", "Cat smith"},
      {"KAT TKOG <Pause> <Bottom> _do * es", "Cat does"},
      {"STKPWHR TKOG <Bottom> _in * KAT deed KAT", "| Q indeed cat cat"},
      // Who has had the time to write the strokes in between himself goes on behind them.
      {"KAT <Pause> <Bottom> _in <Moment> TKOG <Moment> so", "Cat in dog so"},
      {"KAT <Pause> <Bottom> _in <Moment> TKOG <Moment> <Bksp>", "Cat in do"},
      {"KAT <Pause> <Bottom> _not_ <Moment> TKOG <Moment> so", "Cat not dog so"},
      {"KAT <Pause> <Bottom> _not_ <Moment> TKOG -RBGS <Moment> so", "Cat not dog, so"},
      {"KAT <Pause> <Bottom> _lee <Moment> TKOG <Moment> _so", "Cat lee dog so"},
      {"KAT <Pause> <Bottom> _lee <Moment> -FRPBLGTS <Moment> so KAT", "Cat lee. | A So cat"},
      // Whoever has gone to the live end stays there, also when strokes come in the midst of a
      // word.
      {"KAT <Pause> <Bottom> _in TKOG deed <Pause> STKPWHR KAT <Pause> _so TKOG",
       "Cat indeed dog. | Q Cat so dog"},
      {"KAT <Pause> <Bottom> _lee_ TKOG <Pause> so KAT", "Cat lee dog so cat"},
      {"KAT <Pause> <Bottom> _in TKOG deed <Return> why KAT", "Cat indeed dog. | Why cat"},
      {"KAT <Pause> <Bottom> _in TKOG deed <DelWord> <Del> KAT", "Cat indeed dog cat"},
      // Also between a word and the mark of its entry.
      {"TKOG KA*T <Pause> <Bottom> <Left> _so <Bottom> * KAT", "Dog so cat"},
      // The word that is being typed can be marked from where the cursor is shown.
      {"KAT <Pause> <Bottom> _so TKOG <MarkBack> z", "Cat z dog"},
      {"KAT <Pause> <Bottom> _so TKOG _ <Pause> KAT", "Cat so dog cat"},
      {"KAT <Pause> <Bottom> _so TKOG _ on KAT", "Cat so on dog cat"},
      // The delete stroke takes back the stroke before it and leaves the new paragraph.
      {"KAT TKOG <Bottom> <Q> * why", "Cat. | Q Why"},
      {"KAT TKOG <Bottom> <Return> why * KAT", "Cat. | Why cat"},
      {"KAT TKOG <Bottom> _in_ <Return> why * KAT", "Cat in.  | Why cat"},
      {"KAT TKOG <Bottom> <Q> * HROG", "Catalog. | Q"},
      {"KAT HROG <Bottom> <Q> * TKOG", "Cat. | Q Dog"},
      {"TKOG KAT HROG <Bottom> <Q> * * TKOG", "Dog. | Q Dog"},
      // Nor does it pass over what has been typed in place of the answer's first word.
      {"KAT STPHA KAT TKOG <Pause> <Bottom> <WordLeft> <WordLeft> <DelWord> so_ * * * *",
       "Cat? | A So"},
      // Strokes go on with the text as somebody has left it.
      {"KAT <Bottom> <Q> TKOG", "Cat. | Q Dog"},
      {"KAT <Bottom> <Period> TKOG", "Cat.  Dog"},
      {"KAT <Bottom> . <Pause> TKOG", "Cat.  Dog"},
      {"KAT -FPLT <Bottom> <Bksp> TKOG", "Cat dog"},
      {"KAT <Bottom> _so_ -FPLT TKOG", "Cat so.  Dog"},
      {"STKPWHR KAT STPH -FRPBLGTS TKOG <Bottom> <DelLine> KAT", "| Q Cat?  Cat"},
      {"STKPWHR KAT -FPLT PAR TKOG KAT <Bottom> <DelLine> KAT", "| Q Cat.  Cat"},
      {"STKPWHR KAT STPH -FRPBLGTS <Bottom> <Join> KAT", "| Q Cat?  Cat"},
      {"KAT TKOG <Pause> <Bottom> <WordLeft> <DelWord> TKOG", "Cat dog"},
      {"KAT KW TKOG <Pause> <Bottom> <WordLeft> <DelWord> TKOG KW", "Cat \"dog\""},
      {"KAT TKOG <Pause> <Bottom> <WordLeft> <DelWord> KAT so TKOG", "Cat so cat dog"},
      {"KAT TKOG <Pause> <Bottom> <WordLeft> <DelWord> KAT <Pause> so TKOG", "Cat so cat dog"},
      // After so long, who may have written it anew herself goes on behind that.
      {"KAT TKOG <Pause> <Bottom> <WordLeft> <DelWord> KAT <Pause> <Pause> so TKOG",
       "Cat cat so dog"},
      {"KAT TKOG <Pause> <Bottom> <WordLeft> <Del> <Del> <Del> KAT so TKOG", "Cat so cat dog"},
      {"KAT TKOG -FPLT <Pause> <Bottom> <WordLeft> <A> * TKOG", "Cat?  | A Dog dog"},
      {"KAR KAT TKOG <Pause> <Bottom> <WordLeft> <A> <Bottom> * KAR", "Car cat?  | A Car"},
      // A marked word that a delete stroke has taken back leaves nothing to delete or to replace.
      {"KAT TKOG <Pause> <Bottom> <MarkBack> * <Del>", "Cat"},
      {"KAT TKOG <Pause> <Bottom> <MarkBack> * <DelWord>", "Cat"},
      {"KAT TKOG <Pause> <Bottom> <MarkBack> * x", "Cat x"},
      // What is marked stays marked when strokes write it anew, and nothing else becomes so.
      {"TKOG KAT <Pause> <Bottom> <MarkBack> TKOG KAT <Del>", "Dog  dog cat"},
      {"KAT TKOG <Pause> <Bottom> <MarkBack> -G KAT <Del>", "Cat cat"},
      {"KAT -RBGS <Pause> <Bottom> <MarkBack> STKPWHR TKOG KAT z", "Z. | Q Dog cat"},
      {"KAT STKPWHR <Pause> <Bottom> <MarkBack> KAR TKOG z", "Cat.zCar dog"},
      // Whoever joins a paragraph that was begun by mistake before its first word.
      {"KAT STKPWHR <Bottom> <Join> TKOG", "Cat.  Dog"},
      // A command at the live end sees all that was written before it.
      {"KAT TKOG <Bottom> <Period>", "Cat dog."},
      {"STKPWHR TKOG -FRPBLGTS <Bottom> <A> so", "Q Dog? | A So"},
      // Until somebody has typed, strokes may still join those before the key.
      {"KAT <Bottom> _ <Bksp> HROG", "Catalog"},
      {"TPAOEUF <Bottom> _x <Bksp> <Bksp> HUPB KAT", "500 cat"},
      // Typing elsewhere leaves them alone.
      {"KAT <Top> x HROG", "Catalog"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);
}

/// Neither a delete stroke nor a longer entry that might begin with it writes a word again that
/// somebody has deleted or corrected.
TEST(LiveEditing, StrokesBringNoDeletedWordBack) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAR <Pause> TKOG * TKOG KAR", "cat.  Carnival"},
      {"KAR <Pause> <Bottom> <WordLeft> <DelWord> TKOG * TKOG", "cat.  Dog"},
      {"KAR <Pause> <Bottom> <WordLeft> <DelWord> TKOG KAT * * TKOG", "cat.  Dog"},
      {"KAR <Pause> <Bottom> <WordLeft> <DelWord> <Stop> TKOG * TKOG", "cat.  Dog"},
      {"KAR <Stop> <Bottom> <WordLeft> <DelWord> TKOG * TKOG", "cat.  Dog"},
      {"KAR <Pause> <Bottom> <Bksp> TKOG * TKOG", "cat.  Ca dog"},
      {"KAT KAR TKOG <Pause> <Bottom> <WordLeft> <WordLeft> <DelWord> * TKOG", "cat.  Cat dog"},
      // Nothing is left of an outline either.
      {"KAT HROG <Pause> * TKOG", "cat.  Cat dog"},
      {"KAT HROG <Pause> <Bottom> <WordLeft> <DelWord> * TKOG", "cat.  Dog"},
      {"KAT HROG <Pause> <Bottom> <WordLeft> <DelWord> <Stop> * TKOG", "cat.  Dog"},
      {"KAT HROG <Pause> <Bottom> <WordLeft> <DelWord> <Q> * TKOG", "cat. | Q Dog"},
      // The mark before a speaker stays, and ends the sentence.
      {"TKOG STHORT KAR <Pause> <Bottom> <DelLine> TKOG", "cat.  Dog.  Dog"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);

  // Nor do the notes join its strokes to those that have written other words since.
  const std::pair<const char*, const char*> translated_again[] = {
      {"KAR <Pause> KAT * <Bottom> <WordLeft> <DelWord> TKOG KAR", "Dog car dog car"},
      {"KAR <Pause> KAT * <Bottom> <WordLeft> <DelWord> TKOG * TKOG KAR", "Dog car dog car"},
      // A remark that has taken the place of a deleted word keeps apart from it.
      {"<Bottom> <WordLeft> <DelWord> RES", "Dog (recess.)"},
  };
  for (const auto& [steps, text] : translated_again) {
    SCOPED_TRACE(steps);
    Courtroom room("TKOG");
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    room.road.document().SetCursor(nullptr);
    room.edit.reset();
    room.road.Retranslate();
    room.road.Begin();
    room.road.End();
    EXPECT_EQ(room.road.Text(), text);
  }
}

/// Nobody sees a speaker whom a stroke has named before he says something.
TEST(LiveEditing, WhatIsTypedBehindTheLastWordIsNoneOfTheNextSpeaker) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAT TKOG <Bottom> -FRPBLGTS <Moment> _so <Pause> <Pause> _it KAT", "dog so it. | A Cat"},
      {"KAT TKOG <Bottom> -FRPBLGTS <Moment> _so <Pause> <Pause> <Bksp> KAT", "dog s. | A Cat"},
      {"KAT TKOG <Bottom> -FRPBLGTS <Moment> ? KAT", "dog? | A Cat"},
      {"KAT TKOG <Bottom> -FRPBLGTS <Moment> _(so) KAT", "dog (so). | A Cat"},
      {"KAT TKOG <Bottom> -FRPBLGTS s KAT", "dogs. | A Cat"},
      // A reporter may type a word of his that she can't write.
      {"KAT TKOG <Bottom> -FRPBLGTS <Moment> so KAT", "dog. | A So cat"},
      // Now he is seen.
      {"KAT TKOG -FRPBLGTS <Bottom> so KAT", "dog. | A So cat"},
      {"KAT TKOG <Bottom> -FRPBLGTS <Moment> _so <Bottom> so KAT", "dog so. | A So cat"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);
}

/// Nor do those who take no corrections get the mark behind such a word without the word.
TEST(LiveEditing, AnAnswerThatSomebodyAddsToEndsOnceAtATerminal) {
  Courtroom room;
  for (const char* const step : {"<Bottom>", "<Pause>", "-FRPBLGTS", "_", "s", "TKOG", "o", "KAT",
                                 "x", "KAT", "x", "_", "TKOG"}) {
    room.Do(step, 50ms);
  }
  room.End();
  EXPECT_THAT(room.road.Text(), testing::EndsWith("Cat cat. soxx. | A Dog cat cat dog"));
  EXPECT_THAT(room.GetTerminalLines(), testing::HasSubstr("Cat cat. | A    Dog cat"));
}

TEST(LiveEditing, ABlankTypedInFrontOfLiveWordsIsTheirOwn) {
  const std::pair<const char*, const char*> cases[] = {
      {"TKOG <Bottom> _s KAT o KAT _ KAT", "Dog so cat cat cat"},
      {"TKOG <Bottom> _s KAT o -RBGS _ KAT", "Dog so cat, cat"},
      {"TKOG <Bottom> _s -RBGS KAT o_ KAT", "Dog so, cat cat"},
      {"TKOG <Bottom> _s -RBGS KAT o_it_ KAT", "Dog so it, cat cat"},
      {"-FRPBLGTS <Bottom> _ KAT", "A  Cat"},
      {"-FRPBLGTS <Bottom> _ -FPLT KAT", "A Cat"},
      {"-FRPBLGTS <Bottom> _ STKPWHR KAT", "Cat cat. | Q Cat"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);
}

/// What somebody sees at the end of the text is what his cursor moves through and his keys change,
/// though it may still wait for the next stroke, and that may come at any moment.
TEST(LiveEditing, WhoeverChangesTheLastWordChangesTheOneHeSees) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAT TKOG <Bottom> <WordLeft> <DelWord> so KAT", "Cat so cat"},
      {"KAT TKOG <Bottom> <MarkBack> so KAT", "Cat so cat"},
      {"KAT TKOG <Bottom> <WordLeft> <WordLeft> <WordRight> <DelWord> so KAT", "Cat so cat"},
      // The next stroke writes it anew.
      {"TKOG KAT <Bottom> <WordLeft> HROG <DelWord> so KAT", "Dog so cat"},
      {"TKOG KAT <Bottom> <MarkBack> HROG so KAT", "Dog so cat"},
      {"TKOG KAR <Bottom> <MarkBack> TKOG KAR so KAT", "Dog so cat"},
      {"TKOG TPAOEUF <Bottom> <WordLeft> HUPB <DelWord> so KAT", "Dog so cat"},
      {"TKOG TPAOEUF <Bottom> <MarkBack> KAT so KAT", "Dog so cat cat"},
      {"TKOG EU <Bottom> <MarkBack> AP so KAT", "Dog so apple cat"},
      // Whatever he has corrected before it, it still waits for that one.
      {"KAT EU <Bottom> <WordLeft> <WordLeft> x AP", "XCat an apple"},
      {"KAT TPAOEUF <Bottom> <WordLeft> <WordLeft> x HUPB", "XCat 500"},
      {"KAT -RBGS STKPWHR <Bottom> <WordLeft> <WordLeft> x * TKOG", "XCat, dog"},
      // A word in front of a mark is parted from the one before it.
      {"KAT TKOG -FPLT <Pause> <Bottom> <WordLeft> <DelWord> so KAT", "Cat so.  Cat"},
      {"KAT TKOG -FPLT <Pause> <Bottom> <WordLeft> <DelWord> _so KAT", "Cat so.  Cat"},
      // Nobody sees at once what the next stroke writes, or who speaks then.
      {"KAT TKOG <Bottom> <Pause> -FPLT <Bksp> KAT", "Cat do.  Cat"},
      {"KAT TKOG <Bottom> <Pause> TK-RB <Bksp> KAT", "Cat do -- cat"},
      {"KAT TKOG <Bottom> <Pause> KAT <Bksp> g KAT", "Cat dog cat cat"},
      {"KAT TKOG <Bottom> <Pause> -FRPBLGTS <Bksp> <Bksp> t KAT", "Cat dt. | A Cat"},
      {"KAT TKOG <Bottom> <Pause> KAT * <Bksp> KAT", "Cat do cat"},
      {"KAT TKOG <Bottom> <Pause> -FPLT <Moment> <Bksp> KAT", "Cat dog cat"},
      {"KAT TKOG <Bottom> <Pause> STKPWHR <Join> KAT", "Cat dog. | Q Cat"},
      // What he has marked, he types over, whoever speaks by then.
      {"KAT TKOG <Bottom> <WordLeft> <MarkWord> STKPWHR KAT so TKOG", "Cat so. | Q Cat dog"},
      {"KAT TKOG -FPLT <Bottom> <WordLeft> <MarkWord> STKPWHR KAT TKOG so KAT",
       "Cat so | Q Cat dog cat"},
      // He has marked nothing.
      {"KAT STKPWHR <Bottom> <MarkWord> TKOG <Del> KAT", "Cat. | Q Dog cat"},
      // The next speaker draws breath. Who takes him away does that later, or by a command.
      {"KAT TKOG <Bottom> -FRPBLGTS <Moment> <Bksp> <Bksp> t KAT", "Cat dt. | A Cat"},
      {"KAT TKOG -FRPBLGTS <Pause> <Bottom> <Bksp> <Pause> <Bksp> t KAT", "Cat dt. | A Cat"},
      {"KAT TKOG -FPLT -FRPBLGTS <Bottom> <Bksp> <Bksp> t KAT", "Cat dot. | A Cat"},
      {"KAT TKOG -FRPBLGTS <Bottom> KAT <Bksp> <Bksp> t KAT", "Cat dt. | A Cat cat"},
      // An outline goes on where somebody has joined its paragraph.
      {"KAT TKOG <Bottom> <A> KAT <Bottom> <Join> HROG TKOG", "Cat dog?  Catalog dog"},
      {"KAT TKOG -FRPBLGTS STHORT <Bottom> <Bksp> <Bksp> <Bksp> <Bksp> KAT", "| THE COURT:  Cat"},
      {"KAT TKOG -FRPBLGTS <Pause> <Pause> <Bottom> <Bksp> <Bksp> KAT", "Cat dog.  Cat"},
      {"KAT TKOG -FRPBLGTS <Bottom> <Join> KAT", "Cat dog.  Cat"},
      {"KAT TKOG -FRPBLGTS <Click> <Bksp> <Bksp> KAT", "Cat dog.  Cat"},
      // Where an answer has no words yet, the first one leaves him there.
      {"KAT TKOG -FRPBLGTS <Pause> <Pause> <Click> <Bksp> KAT <Bksp> TKOG", "Cat dog. | A Cat dog"},
      // Words that came since he has placed his cursor are none that he goes on with.
      {"KAT <Bottom> <Q> KAT TKOG so", "Q Cat dog so"},
      {"KAT <Bottom> <Q> KAT STPH so", "Q Cat? so"},
      {"KAT TKOG <Bottom> s", "Cat dogs"},
      {"KAT <Bottom> <Q> <Pause> KAT TKOG <Moment> s", "Q Cat dogs"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);

  // Whoever erases by a stroke knows what she has written.
  Courtroom room;
  for (const char* const step : {"<Bottom>", "<Pause>", "TKOG", "PWAEUBG"}) room.Do(step, 50ms);
  EXPECT_EQ(room.road.host.typed, "\b");
  RunEditCommand(*room.edit, cmd::kBackspace);
  room.End();
  EXPECT_THAT(room.road.Text(), testing::EndsWith("Do"));
}

/// Whoever has just clicked behind the newest word, or has gone there by a cursor key, means that
/// one, however many have come before his next key.
TEST(LiveEditing, WhoeverClicksBehindTheNewestWordMendsThatOne) {
  const std::pair<const char*, const char*> cases[] = {
      {"TKOG KAT <Click> KAR <Bksp> <Bksp> <Bksp> so TKOG", "Dog so car dog"},
      {"TKOG KAT <Click> <Bksp> KAR <Bksp> TKOG <Bksp> so TKOG", "Dog so car dog dog"},
      {"TKOG KAT <Click> <Bksp> <Bksp> <Bksp> KAR TKOG <Pause> so TKOG", "Dog so car dog dog"},
      {"TKOG KAT <Pause> <Click> KAR TKOG TKOG <Pause> <Bksp> r TKOG", "Dog car car dog dog dog"},
      {"TKOG KAT <Pause> <Bottom> <WordLeft> <WordRight> KAR TKOG s", "Dog cats car dog"},
      {"TKOG KAT <Click> KAR TKOG _so", "Dog cat so car dog"},
      // However he mends it, he belongs to the live end then.
      {"TKOG KAT <Click> KAR <Left> <Del> r <A> TKOG", "Dog car car? | A Dog"},
      {"TKOG KAT <Click> <Left> KAR x <A> TKOG", "Dog caxt car? | A Dog"},
      {"TKOG KAT <Click> <Left> KAR x <Return> <A> TKOG", "Dog cax car? | A Dog"},
      {"TKOG KAT <Click> <Left> <Left> KAR x <Del> TKOG <Pause> s", "Dog cxst car dog"},
      {"TKOG KAT <Bottom> <WordLeft> KAR <Del> b <A> TKOG", "Dog bat car? | A Dog"},
      // Without a speller, the second letter keeps the capital that it had for a moment.
      {"-FRPBLGTS KAT <Pause> <Bottom> <Home> <Right> <Bksp> b TKOG", "| A BAt dog"},
      {"TKOG KAT <Bottom> <Left> <Left> <Left> KAR so <Pause> _ a _ TKOG", "Dog so a cat car dog"},
      {"TKOG KAT <Bottom> <WordLeft> <WordLeft> <Right> <Del> KAR i <A> TKOG",
       "Di? | A G cat car dog"},
      // The next stroke writes it anew.
      {"TKOG KAT <Click> HROG TKOG <Bksp> <Bksp> so", "Dog catalso dog"},
      {"TKOG TPAOEUF <Click> HUPB KAT <Bksp>", "Dog 50 cat"},
      {"TKOG KAT <Click> * KAR TKOG <Bksp>", "Dog car dog"},
      // Somebody else begins to speak.
      {"TKOG KAT <Click> -FRPBLGTS KAR <Bksp> r", "Dog car. | A Car"},
      {"TKOG KAT <Click> KAR <A> TKOG", "Dog cat car? | A Dog"},
      {"TKOG KAT <Click> KAR <Bksp> r KAT <Pause> <A> TKOG", "Dog car car cat? | A Dog"},
      {"TKOG KAT <Click> KAR <Bksp> r KAT <Pause> <Paren> (so.) KAT",
       "Dog car car cat. | (so.) | Cat"},
      {"TKOG KAT <Click> KAR <Bksp> r <Pause> <Pause> KAT s KAT", "Dog car car cat s cat"},
      // While nobody speaks on, a pause ends nothing.
      {"TKOG KAT STPH <Pause> <Bottom> <Left> _so <Pause> <Pause> so", "Dog cat soso?"},
      // A paragraph that is none of theirs goes behind all that was said.
      {"TKOG KAT <Click> KAR <Return> why KAT", "Dog cat car. | Why cat"},
      {"TKOG KAT <Click> KAR <Paren> (so.) KAT", "Dog cat car. | (so.) | Cat"},
      // At the bottom of the job, he means the live end.
      {"TKOG KAT <Click> <Bottom> KAR <Moment> <Bksp> r", "Dog cat car"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);

  // Others have come while he aimed, or the next speaker hasn't said anything yet.
  for (const auto& [said, end] : {std::pair("KAR TKOG", "Dog car car dog? | A Dog"),
                                  {"-FRPBLGTS <Moment> <Moment>", "Dog car. | A Dog"}}) {
    Courtroom room;
    for (const char* const step : {"TKOG", "KAT", "<Pause>", "<Bottom>"}) room.Do(step);
    const StayingPosition seen(room.edit->cursor);
    for (const std::string& step : SplitString(said, ' ')) room.Do(step);
    ClickAt(*room.edit, seen, false);
    for (const char* const step : {"<Bksp>", "r", "<A>", "TKOG"}) room.Do(step);
    room.End();
    EXPECT_THAT(room.road.Text(), testing::EndsWith(end));
  }
}

/// What is said never stands in a heading, "(Pause.)" or the like that somebody has typed.
TEST(LiveEditing, TestimonyGoesOnBehindWhatIsNone) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAT <Bottom> <Paren> (pause.) TKOG KAT", "A Cat cat.  Cat. | (pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pau TKOG se.) KAT", "A Cat cat.  Cat. | (pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> KAT (pause.) TKOG", "A Cat cat.  Cat. | (pause.) | Cat dog"},
      {"KAT <Bottom> <Paren> (pause TKOG <Pause> _two.) KAT", "(pause two.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pause.) TKOG <Pause> _so KAT", "(pause.) | Dog so cat"},
      {"KAT <Bottom> <Paren> (pause.) <Return> TKOG KAT", "(pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pause.) TKOG <Return> KAT", "(pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pause.) TKOG TKOG <Return> KAT", "(pause.) | Dog dog cat"},
      {"KAT <Bottom> <Paren> (pause.) -FPLT TKOG KAT", "Cat. | (pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pause.) * TKOG", "A Cat cat. | (pause.) | Dog"},
      {"KAT <Bottom> <Paren> (pause.) TKOG * KAT", "(pause.) | Cat"},
      {"KAT <Bottom> <Paren> (pause.) STKPWHR TKOG", "(pause.) | Q Dog"},
      // The answer ends where it would without the aside.
      {"KAT <Bottom> <Paren> (pause.) TKOG REF", "(pause.) | Dog. | exhibit"},
      {"KAT <Bottom> <Paren> (pause.) TKOG RES", "(pause.) | Dog. | (recess.)"},
      // A mark belongs to the sentence before it, and whoever types stays in it.
      {"STKPWHR KAT <Bottom> <Paren> STPH TKOG (pause.)", "Q Cat? | (pause.) | Dog"},
      {"STKPWHR KAT <Bottom> <Paren> -FRPBLGTS TKOG (pause.)", "Q Cat? | (pause.) | A Dog"},
      {"KAT -FPLT <Bottom> <Paren> STKPWHR KAT <Pause> (pause.) TKOG", "(pause.) | Q Cat dog"},
      {"STKPWHR <Bottom> <Paren> KAT <Pause> (pause.) TKOG", "cat. | (pause.) | Q Cat dog"},
      {"KAT <Bottom> <Paren> -FPLT (so_ STHORT KAT it.) TKOG", "(so it.) | THE COURT:  Cat dog"},
      {"KAT <Bottom> <Centered> cross <Pause> <Pause> <Pause> <Pause> KAT ing TKOG",
       "Cat. | crossing | Cat dog"},
      {"KAT <Bottom> <Paren> (pause.) TKOG KAT <Pause> <Return> TKOG", "(pause.) | Dog cat dog"},
      {"KAT <Bottom> <Centered> recess TKOG <Return> KAT", "Cat. | recess | Dog cat"},
      // The next speaker's first word is taken back, and he says another one.
      {"KAT <Bottom> <Centered> re STKPWHR cess <Return> TKOG <Bottom> _ * so KAT",
       "Cat. | recess | Q So cat"},
      // Return begins a line beneath a heading, whatever is said meanwhile, if something is typed.
      {"KAT <Bottom> <Centered> cross <Return> by_me: <Return> STKPWHR TKOG",
       "Cat. | cross | by me: | Q Dog"},
      {"KAT <Bottom> <Centered> cross STKPWHR TKOG <Return> KAT <Pause> by_me: KAT <Return> -FPLT",
       "Cat. | cross | by me: | Q Dog cat cat."},
      {"KAT <Bottom> <Centered> cross <Return> <Return> <Bksp> ing TKOG", "Cat. | crossing | Dog"},
      {"KAT <Bottom> <Centered> cross <Return> KAT <Pause> <Bksp> TKOG", "Cat. | cross | Ca dog"},
      {"KAT <Bottom> <Centered> cross <Return> KAT <Pause> <Period> TKOG", "| cross | Cat.  Dog"},
      {"KAT <Bottom> <Centered> cross <Return> KAT <Paren> (pause.) TKOG",
       "Cat. | cross | (pause.) | Cat dog"},
      // So it does when a slip has been mended there, with or without a word behind it.
      {"KAT <Bottom> <Centered> coss <Left> <Left> <Left> r <End> <Return> by_me: TKOG",
       "Cat. | cross | by me: | Dog"},
      {"KAT <Bottom> <Centered> coss <Left> <Left> <Left> r <End> TKOG <Return> KAT by_me: TKOG",
       "Cat. | cross | by me: | Dog cat dog"},
      {"KAT <Bottom> <Centered> coss TKOG <Left> <Left> <Left> r KAT <End> <Return> by_me: TKOG",
       "Cat. | cross | by me: | Dog cat dog"},
      {"KAT <Bottom> <Centered> crosss TKOG <Left> <Del> <Return> KAT by_me: TKOG",
       "Cat. | cross | by me: | Dog cat dog"},
      {"KAT <Bottom> <Centered> crosss <Left> <Del> TKOG <Return> KAT by_me: TKOG",
       "Cat. | cross | by me: | Dog cat dog"},
      {"KAT <Bottom> <Paren> (paue.) <Left> <Left> <Left> s <End> TKOG <Return> KAT",
       "Cat. | (pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> (paue.) TKOG <Left> <Left> <Left> s <End> <Return> KAT",
       "Cat. | (pause.) | Dog cat"},
      {"KAT <Bottom> <Centered> cross <Bottom> TKOG <Centered> recess KAT",
       "Cat. | cross | Dog | recess | Cat"},
      {"KAT <Bottom> <Paren> (pause.) <Return> so KAT", "(pause.) | So cat"},
      {"KAT <Bottom> <Paren> (pause.) <Return> TKOG <Pause> _so KAT", "(pause.) | Dog so cat"},
      {"KAT <Bottom> <Centered> recess TKOG <Centered> lunch KAT", "recess | lunch | Dog cat"},
      {"KAT <Bottom> <Paren> (pause.) TKOG <Pause> <Top> <Down> <Down> <MarkDown> <Copy> "
       "<Bottom> <Paste> KAT",
       "(pause.) | Dog | (pause.) | Cat"},
      // Whoever speaks since a key has begun his paragraph speaks on.
      {"KAT <Bottom> <Q> so <Paren> (pause.) TKOG -FRPBLGTS", "Q So. | (pause.) | Dog? | A"},
      // Before the first word of a question, it stands above that.
      {"STKPWHR <Bottom> <Paren> (pause.) TKOG KAT", "cat. | (pause.) | Q Dog cat"},
      {"STKPWHR <Bottom> <Paren> (pau TKOG se.) KAT", "cat. | (pause.) | Q Dog cat"},
      {"KAT TKARB <Bottom> <Paren> (pause.) TKOG", "Cat -- | (pause.) | A Dog"},
      {"KAT TKARB KAT <Bottom> <Paren> (pause.) * TKOG", "Cat -- | (pause.) | A Dog"},
      {"KAT <Bottom> <Q> <Paren> (pause.) TKOG", "Cat. | (pause.) | Q Dog"},
      // A bracket behind a Return begins it, too.
      {"STKPWHR <Bottom> <Return> (pause.) TKOG", "cat. | (pause.) | Q Dog"},
      {"STHORT <Bottom> <Return> TKOG (pause.) KAT", "cat. | (pause.) | THE COURT:  Dog cat"},
      {"KAT <Bottom> <Return> x <Bksp> (pause.) TKOG", "Cat. | (pause.) | Dog"},
      {"KAT <Bottom> <NewPgh> TKOG (pause.) KAT", "Cat. | (pause.) | Dog cat"},
      {"KAT <Bottom> <Return> (two.) TKOG <Return> (pause.) KAT", "(two.) | (pause.) | Dog cat"},
      {"KAT <Bottom> <Return> TKOG <Pause> <Pause> (pause.) KAT", "Cat. | Dog (pause.) Cat"},
      {"KAT <Bottom> <Return> so_ (pause.) TKOG", "Cat. | So (pause.) Dog"},
      // Whoever is named behind it has said what came since, if strokes name nobody else.
      {"KAT <Bottom> <Paren> (pause.) TKOG <Q> KAT", "Cat. | (pause.) | Q Dog cat"},
      {"KAT <Bottom> <Centered> recess TKOG <A> KAT", "Cat. | recess | A Dog cat"},
      {"KAT <Bottom> <Paren> (pause.) -FRPBLGTS TKOG <Q> KAT", "(pause.) | A Dog. | Q Cat"},
      {"KAT <Bottom> <Paren> (pause.) TKOG <NewPgh> KAT", "Cat. | (pause.) | Dog cat"},
      // Where somebody has just deleted the last word of a question, it stands above the answer.
      {"STKPWHR KAT TKOG <Bottom> <WordLeft> <DelWord> -FRPBLGTS KAT <Paren> (pause.) TKOG",
       "Q Cat? | (pause.) | A Cat dog"},
      {"STKPWHR KAT TKOG <Bottom> <Bksp> <Bksp> <Bksp> -FRPBLGTS KAT <Return> (pause.) TKOG",
       "Q Cat? | (pause.) | A Cat dog"},
      {"STKPWHR KAT TKOG <Bottom> <WordLeft> <DelWord> -FRPBLGTS KAT <Return> so TKOG",
       "Q Cat? | A Cat. | So dog"},
      {"STKPWHR KAT TKOG <Bottom> <WordLeft> <DelWord> TKOG <Paren> (pause.) KAT",
       "Q Cat dog. | (pause.) | Cat"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);
}

TEST(LiveEditing, WhoeverIsNamedTakesThePlaceOfWhoHasSaidNothing) {
  const std::pair<const char*, const char*> cases[] = {
      {"STKPWHR <Bottom> <A> TKOG", "A Cat cat. | A Dog"},
      {"STHORT <Bottom> <Q> TKOG", "A Cat cat. | BY THE COURT: | Q Dog"},
      {"KAT <Bottom> <Return> <Q> TKOG", "A Cat cat.  Cat. | Q Dog"},
      {"STKPWHR <Bottom> <Return> TKOG", "A Cat cat. | Q Dog"},
      // Something has been changed above him meanwhile.
      {"KAT STHORT <Bottom> <Left> <Question> -FRPBLGTS TKOG", "Cat? | A Dog"},
      {"KAT STHORT <Bottom> <Question> -FRPBLGTS TKOG", "Cat? | A Dog"},
      {"KAT STHORT <Bottom> <WordLeft> <WordLeft> <NewPgh> STHORT TKOG", "Cat. | THE COURT:  Dog"},
      {"KAT STKPWHR <Bottom> <Left> <Question> STHORT TKOG", "Cat? | Q     (By The Court:) Dog"},
      {"STKPWHR STHORT <Bottom> <Left> <Left> <Bksp> -FRPBLGTS TKOG", "A Cat ca. | A Dog"},
      // His only word was deleted.
      {"STHORT KAT <Bottom> <WordLeft> <DelWord> -FRPBLGTS TKOG", "A Cat cat. | A Dog"},
      {"STHORT KAT <Bottom> <WordLeft> <DelWord> <Pause> STHORT TKOG", "cat. | THE COURT:  Dog"},
      {"STHORT KAT <Bottom> <WordLeft> <DelWord> <A> TKOG", "A Cat cat. | A Dog"},
      {"STHORT KAT <Bottom> <WordLeft> <DelWord> <Lee> TKOG", "A Cat cat. | MR. LEE:  Dog"},
      // A key has named him.
      {"<Bottom> <Lee> STHORT TKOG", "A Cat cat. | THE COURT:  Dog"},
      {"<Bottom> <Lee> -FRPBLGTS TKOG", "A Cat cat. | A Dog"},
      {"<Bottom> <Lee> STKPWHR TKOG", "A Cat cat. | BY MR. LEE: | Q Dog"},
      // A stroke has only ended the sentence.
      {"STHORT -FPLT -FRPBLGTS TKOG", "A Cat cat. | A Dog"},
      // A pause is nobody's.
      {"STHORT RES -FRPBLGTS TKOG", "THE COURT: | (recess.) | A Dog"},
      {"STHORT RES STKPWHR TKOG", "THE COURT: | (recess.) | BY THE COURT: | Q Dog"},
      {"STHORT RES PAR STKPWHR TKOG", "THE COURT: | (recess.) | BY THE COURT: | Q Dog"},
      {"STHORT RES <Stop> STKPWHR TKOG", "THE COURT: | (recess.) | BY THE COURT: | Q Dog"},
      {"STHORT RES PAR <Stop> STKPWHR TKOG", "THE COURT: | (recess.) | BY THE COURT: | Q Dog"},
      {"STHORT KAT RES STKPWHR TKOG", "THE COURT:  Cat. | (recess.) | Q Dog"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);
  ExpectEnd("(pause.) | Q Dog", "STKPWHR <Bottom> <Paren> (pause.) TKOG", "");
}

/// The words that ask stay in the question.
TEST(LiveEditing, AnAnswerThatIsCutOffAQuestionDoesNotAsk) {
  const std::pair<const char*, const char*> cases[] = {
      {"STKPWHR TKEUD HE TPHO <Pause> <Bottom> <WordLeft> <A> <Bottom> STKPWHR KAT",
       "A No. | Q Cat"},
      {"STKPWHR TKEUD HE <Pause> <Bottom> <A> TPHO STHORT KAT",
       "Q Did he? | A No. | THE COURT:  Cat"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);
}

/// With "Suppress double paragraphs", an answer may have no label only because the question before
/// it was taken for one, or because nobody had begun that.
TEST(LiveEditing, AnAnswerIsNoParagraphOfAMendedQuestion) {
  for (const char* const steps : {"-FRPBLGTS TKEUD HE -FRPBLGTS TPHO <Pause> <Top> <Home> <Q>",
                                  "-FRPBLGTS TPHO TKEUD HE -FRPBLGTS TPHO <Pause> <Top> "
                                  "<WordRight> <Q>"}) {
    SCOPED_TRACE(steps);
    Courtroom room("");
    room.road.user.settings.translation.join_same_speaker = true;
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    EXPECT_THAT(room.road.Text(), testing::EndsWith("Q Did he. | A No"));
  }
}

/// A global may reach his answer before it has its mark, and whoever speaks next.
TEST(LiveEditing, AnAnswerThatIsCutOffAQuestionDoesNotAskBehindAGlobal) {
  for (const char* const word : {"Kowalski", "no"}) {
    Courtroom room("STKPWHR TKEUD HE TPEFT TKEUD");
    for (const char* const step : {"<Pause>", "<Bottom>", "<WordLeft>", "<WordLeft>", "<A>"}) {
      room.Do(step);
    }
    const std::string key = EncodeStenoText(kStandardLayout, "TPEFT");
    RunGlobalTask(room.road.document(), StenoGlobal({.key = key, .text = word}));
    for (const char* const step : {"<Bottom>", "STKPWHR", "KAT"}) room.Do(step);
    room.End();
    EXPECT_THAT(room.road.Text(), testing::EndsWith(" did. | Q Cat"));
  }
}

TEST(LiveEditing, AHeadingThatWasScrolledAwayIsLeftOnlyAfterAWhile) {
  struct Window final : EditWindow {
    std::optional<CDocHandle> GetFirstLine() override {
      CDocHandle end(*document);
      end.MoveToDocumentEnd();
      return end;
    }
    CEngDoc* document = nullptr;
  } window;
  const std::pair<const char*, const char*> cases[] = {
      {"<Centered> cross TKOG <Pause> <Return> by_me: KAT", "cross | by me: | Dog cat"},
      {"<Centered> cross TKOG <Pause> <Pause> <Pause> <Pause> _so KAT", "cross | Dog so cat"},
  };
  for (const auto& [steps, text] : cases) {
    Courtroom room;
    window.document = &room.road.document();
    room.edit.emplace(*window.document, window);
    window.document->SetCursor(&room.edit->cursor);
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    EXPECT_THAT(room.road.Text(), testing::EndsWith(text));
    room.edit.reset();
  }
}

TEST(LiveEditing, NobodyNeedsANameToSpeakOnBehindAParenthetical) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAT TKOG <Bottom> <Paren> (pause.) <Pause> TKOG KAT", "Cat dog | (pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pau TKOG se.) KAT", "Cat | (pause.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pause TKOG <Pause> _two.) KAT", "Cat | (pause two.) | Dog cat"},
      {"KAT TKOG <Bottom> <Centered> -FPLT PAR r KAT TKOG ecess", "Cat dog. | recess | Cat dog"},
      {"KAT <Bottom> <Paren> TKOG (music_ KAT playing.)", "Cat | (music playing.) | Dog cat"},
      {"KAT <Bottom> <Paren> (pause.) TKOG <Pause> <Return> KAT", "Cat | (pause.) | Dog cat"},
      {"KAT -FPLT <Pause> <Bottom> PAR <Centered> TKOG recess", "Cat. | recess | Dog"},
      {"<Centered> in_re:_ <Pause> KAT TKOG", "in re: cat dog"},
      {"<Centered> recess <Pause> KAT TKOG", "recess | Cat dog"},
      {"<Centered> KAT <Crash> TKOG", "Cat dog"},
      {"<Centered> <Pause> KAT TKOG", "Cat dog"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps, "");
}

/// Strokes fall between any two keys of a reporter who makes headings and parentheticals.
/// Terminals get every word, and none twice.
TEST(LiveEditing, AsidesAndTestimonyStayApart) {
  for (const unsigned seed : RandomSeeds(60)) {
    const AsideScript script(seed);
    SCOPED_TRACE(testing::Message() << seed << ": " << JoinStrings(script.steps, ' '));
    const auto play = [](const std::vector<std::string>& steps) {
      auto room = std::make_unique<Courtroom>("");
      for (const std::string& step : steps) room->Do(step);
      room->End();
      return room;
    };
    const auto room = play(script.steps);
    EXPECT_EQ(script.ReadTestimony(room->road), script.ReadTestimony(play(script.said)->road))
        << room->road.Text();
    EXPECT_EQ(SortWords(room->GetTerminalLines()), SortWords(room->road.Text()))
        << room->road.Text() << '\n'
        << room->GetTerminalLines();
  }
}

TEST(LiveEditing, TheNotesGoOnWhereAParentheticalStood) {
  Courtroom room;
  for (const char* const step : {"<Bottom>", "<Paren>", "(pause.)", "TKOG", "KAT"}) room.Do(step);
  room.End();
  EXPECT_THAT(room.road.Text(), testing::EndsWith("A Cat cat. | (pause.) | Dog cat"));
  room.road.document().SetCursor(nullptr);
  room.edit.reset();
  room.road.Retranslate();
  room.road.Write("KAT");
  room.road.End();
  EXPECT_EQ(room.road.Text(), "Q Cat dog? | A Cat cat.  Dog cat cat");
}

TEST(LiveEditing, ARefusalTakesNoKeysWhileStrokesCome) {
  struct Window final : EditWindow {
    void ShowMessage(std::string_view text) override { message = text; }
    std::string message;
  } window;
  Courtroom room;
  EditSession edit(room.road.document(), window);
  CDocHandle end(edit.document());
  end.MoveToDocumentEnd();
  edit.block.Set(CDocHandle(edit.document()), end);
  EXPECT_FALSE(MarkForGlobal(edit));
  EXPECT_THAT(window.message, testing::EndsWith("."));
  EXPECT_THAT(room.road.prompts.Asked(), testing::IsEmpty());
  room.End();
}

/// Whatever the pauses, the text is the same as if everybody had waited before each key.
TEST(LiveEditing, NoPauseBeforeAKeyChangesTheText) {
  const std::vector<std::string> strokes =
      SplitString("KAT TKOG KAT TKOG TPAOEUF HUPB -G -FPLT STKPWHR -FRPBLGTS *", ' ');
  const std::vector<std::string> keys = SplitString("_x _so_ <Return> <Q> <A> <Bksp>", ' ');
  const auto play = [&](const std::vector<std::string>& steps, bool waits) {
    Courtroom room;
    bool has_waited = false;  // much later, Backspace means a label that stands at the end
    for (const std::string& step : steps) {
      if (step == "<Bottom>" && waits && !std::exchange(has_waited, true)) room.Do("<Pause>");
      room.Do(step);
      has_waited &= std::ranges::count(strokes, step) == 0;
    }
    room.End();
    return room.road.Text();
  };
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    std::vector<std::string> steps;
    for (int i = 0; i < 20; ++i) {
      const bool is_key = random() % 4 == 0;
      if (is_key) steps.push_back("<Bottom>");
      steps.push_back(is_key ? keys[random() % keys.size()] : strokes[random() % strokes.size()]);
    }
    EXPECT_EQ(play(steps, false), play(steps, true)) << seed << ": " << JoinStrings(steps, ' ');
  }
}

/// Whatever somebody types while people speak, the strokes say what they say without it.
TEST(LiveEditing, NobodyTypesIntoAnOutline) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAT <Bottom> <Paren> (pause.) <Return> HROG TKOG", "Catalog. | (pause.) | Dog"},
      {"TKOG KAT <Bottom> _so HROG TKOG", "Dog catalog so dog"},
      {"TKOG <Bottom> <Return> TKOG KAT TKOG so TKOG", "Dog cat dog so dog"},
      {"TKOG KAT <Bottom> <Q> HROG TKOG", "Dog catalog. | Q Dog"},
      {"TKOG KAT <Bottom> . HROG TKOG", "Dog catalog.  Dog"},
      {"TKOG KAT <Bottom> <Period> HROG TKOG", "Dog catalog.  Dog"},
      {"TKOG KAT <Bottom> _s HROG o TKOG", "Dog catalog so dog"},
      {"TKOG KAT <Bottom> _so HROG * TKOG", "Dog cat so dog"},
      {"KAT <Bottom> <Paren> (pause.) HROG * TKOG", "Cat. | (pause.) | Dog"},
      {"KAT <Bottom> <Paren> (pause.) HROG TKOG * * * TKOG", "Cat cat. | (pause.) | Dog"},
      {"TKOG KAT <Bottom> _so TKOG * HROG TKOG", "Dog catalog so dog"},
      {"TKOG KAT <Bottom> _so HROG TKOG * * TKOG", "Dog cat so dog"},
      // An outline of three strokes, the second of which comes while somebody is typing.
      {"TKOG KAR <Bottom> _s TKOG o KAR KAT", "Dog carnival so cat"},
      {"TKOG KAR <Bottom> <Paren> (pau TKOG se.) KAR KAT", "Dog carnival. | (pause.) | Cat"},
      // Numbers and endings become part of what stands before the typed text.
      {"TKOG TPAOEUF <Bottom> _so HUPB TKOG", "Dog 500 so dog"},
      {"TKOG TPAOEUF <Bottom> <Paren> (pause.) HUPB TKOG", "Dog 500. | (pause.) | Dog"},
      {"TKOG KAT <Bottom> <Paren> (pause.) -G TKOG", "Dog catting. | (pause.) | Dog"},
      {"TKOG 12- <Bottom> <Paren> (pause.) -9 TKOG", "Dog 129. | (pause.) | Dog"},
      {"TKOG TPAOEUF <Bottom> , TPAOEUF TKOG", "Dog five, five dog"},
      {"TKOG 2- <Bottom> <Paren> (pause.) -9 TKOG", "Dog 29. | (pause.) | Dog"},
      {"TKOG 12- <Bottom> <Paren> (pause.) -9 * TKOG", "Dog 12. | (pause.) | Dog"},
      {"TKOG KAT <Bottom> <Paren> (pause.) AES TKOG", "Dog cat's. | (pause.) | Dog"},
      {"TKOG KAT <Bottom> <Paren> (pause.) H-PB KAR TKOG", "Dog cat-car. | (pause.) | Dog"},
      // So do they before a mark, but not before a word.
      {"TKOG KAT <Bottom> , -G TKOG", "Dog catting, dog"},
      {"TKOG KAT <Bottom> , AES TKOG", "Dog cat's, dog"},
      {"TKOG KAT <Bottom> . AES TKOG", "Dog cat's.  Dog"},
      {"TKOG KAT <Bottom> <Period> -G TKOG", "Dog catting.  Dog"},
      {"TKOG KAT <Bottom> , TKOG TKOG", "Dog cat, dog dog"},
      {"TKOG KAT <Bottom> _so -G TKOG", "Dog cat soing dog"},
      {"TKOG TPAOEUF HUPB <Bottom> <Paren> (pause.) PERS TKOG",
       "Dog 500 percent. | (pause.) | Dog"},
      // The next word decides a conflict, whoever has written it, and stands in its own place.
      {"TKOG EU <Bottom> <Paren> (pause.) AP TKOG", "Dog an. | (pause.) | Apple dog"},
      {"TKOG EU <Bottom> _so AP TKOG", "Dog a so apple dog"},
      {"TKOG EU <Bottom> _acme TKOG", "Dog an acme dog"},
      {"TKOG EU <Bottom> , AP TKOG", "Dog an, apple dog"},
      // Whoever interrupts leaves the dashes there.
      {"TKOG KAT <Bottom> <Paren> (pause.) TKARB KAR", "Dog cat -- | (pause.) | A Car"},
      {"TKOG KAT TK-RB <Bottom> <Paren> (pause.) STKPWHR KAR", "Dog cat -- | (pause.) | Q Car"},
      // New words and numbers, and marks between words, don't.
      {"TKOG KAT <Bottom> <Paren> (pause.) 12- -9 TKOG", "Dog cat. | (pause.) | 129 dog"},
      {"TKOG KAT <Bottom> <Paren> (pause.) TK-RB TKOG", "Dog cat. | (pause.) | -- dog"},
      {"TKOG KAT <Bottom> <Paren> (pause.) -RBGS TKOG", "Dog cat. | (pause.) | Dog"},
      {"TKOG 12- <Bottom> <Paren> (pause.) -FPLT -9 TKOG", "Dog 12. | (pause.) | Nine dog"},
      // The next speaker's number is his own.
      {"-FRPBLGTS 12- <Bottom> <Q> -9 TKOG", "A Twelve. | Q Nine dog"},
      {"TKOG KAT <Bottom> <Q> -G TKOG", "Dog catting. | Q Dog"},
      // What the reporter types herself ends her number and outline, and stays where it is.
      {"TKOG TPAOEUF <Moment> <Bottom> . <Moment> HUPB", "Dog five.  Hundred"},
      {"TKOG TPAOEUF <Moment> <Bottom> _men <Moment> PERS", "Dog five men percent"},
      {"TKOG TPAOEUF <Moment> <Bottom> _men <Moment> AES KAT", "Dog five men's cat"},
      {"TKOG PAEUPBLG <Moment> <Bottom> . <Moment> TPAOEUF KAT", "Dog page.  Five cat"},
      {"TKOG KAT <Moment> <Bottom> , <Moment> HROG TKOG", "Dog cat, HROG dog"},
      {"TKOG EU <Moment> <Bottom> _acme <Moment> TKOG", "Dog an acme dog"},
      {"TKOG RE <Moment> <Bottom> _so <Moment> TKOG KAT", "Dog re so dog cat"},
      {"TKOG TPAOEUF <Pause> <Bottom> . HUPB KAT", "Dog five.  Hundred cat"},
      {"TKOG KAT <Bottom> <Q> TPAOEUF HUPB KAT", "Dog cat. | Q 500 cat"},
      // Her mark goes with the stroke that she has typed it behind, and somebody else's stays.
      {"TKOG PAEUPBLG 2- 1- <Moment> <Bottom> . <Moment> * 2- KAT", "Dog page 22 cat"},
      {"TKOG PAEUPBLG 2- 1- <Bottom> . * 2- KAT", "Dog page 22.  Cat"},
      {"TKOG TWEPB TPAOEUF <Moment> <Bottom> . <Moment> * KAT", "Dog 20 cat"},
      // A period behind an abbreviation's own one only leaves the gap of a sentence.
      {"TKOG TPAOEUF PH-PL <Moment> <Bottom> . <Moment> KAT", "Dog 5:00 p.m.  Cat"},
      {"TKOG TPAOEUF <Bottom> <Paren> (pause.) PH-PL KAT", "Dog 5:00 p.m. | (pause.) | Cat"},
      {"TKOG TPAOEUF <Bottom> <Paren> (pause.) PH-PL -FPLT KAT", "Dog 5:00 p.m. | (pause.) | Cat"},
      // A pause ends it, with or without keys.
      {"TKOG KAT <Bottom> _so <Pause> HROG TKOG", "Dog cat so HROG dog"},
      // Nobody else's word is written anew.
      {"TKOG KAT <Bottom> <Bksp> r HROG TKOG", "Dog car HROG dog"},
      // What stands in front of a word doesn't matter to its outline.
      {"TKOG KAT <Bottom> <WordLeft> , HROG TKOG", "Dog, catalog dog"},
      {"TKOG KAT <Moment> <Bottom> <WordLeft> , HROG TKOG", "Dog, catalog dog"},
      {"TKOG KAT <Bottom> <WordLeft> so_ HROG TKOG", "Dog so catalog dog"},
      {"TKOG KAR <Bottom> <WordLeft> so_ TKOG KAR KAT", "Dog so carnival cat"},
      {"TKOG KAR TKOG <Bottom> <WordLeft> <WordLeft> so_ KAR KAT", "Dog so carnival cat"},
      {"TKOG KAT <Bottom> <WordLeft> <WordLeft> <DelWord> HROG TKOG", "Catalog dog"},
      {"TKOG KAT <Bottom> <WordLeft> <WordLeft> <DelWord> so_ HROG TKOG", "So catalog dog"},
      {"TKOG TPAOEUF <Bottom> <WordLeft> so_ HUPB TKOG", "Dog so 500 dog"},
      {"TKOG KAT <Bottom> <WordLeft> so_ HROG * TKOG", "Dog so cat dog"},
      {"TKOG KAT <Bottom> <WordLeft> so_ -G TKOG", "Dog so catting dog"},
      {"TKOG KAT <Bottom> <WordLeft> so_ * TKOG", "Dog so dog"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps);
}

/// A number goes on behind words that somebody mends before it, and joins no other number.
TEST(LiveEditing, NobodyMakesNumbersThatWerentSaid) {
  const std::pair<const char*, const char*> cases[] = {
      {"TKOG TWEPB <Bottom> <WordLeft> about_ <Bottom> TPAOEUF KAT", "Dog about 25 cat"},
      {"TKOG TPAOEUF HUPB <Bottom> <WordLeft> about_ <Bottom> TWEPB KAT", "Dog about 520 cat"},
      {"TKOG TWEPB <Bottom> <WordLeft> about_ <Bottom> KAT KAT", "Dog about 20 cat cat"},
      {"TKOG TWEPB <Bottom> <WordLeft> <DelWord> TPAOEUF KAT", "Dog five cat"},
      {"TKOG PHAEU 5- <Bottom> <WordLeft> <WordLeft> <DelWord> <Left> _June <Bottom> AOEPB KAT",
       "Dog June 5, 2014, cat"},
      {"TKOG TPAOEUF THEURT <Bottom> <WordLeft> <WordLeft> about_ <Bottom> PH-PL KAT",
       "Dog about 5:30 p.m. cat"},
      // Nor does it matter who cuts and joins paragraphs above it.
      {"TKOG TWEPB <Bottom> <Top> <WordRight> <A> TPAOEUF KAT", "Dog 25 cat"},
      {"TKOG TWEPB <Bottom> <Top> <Down> <Join> TPAOEUF KAT", "Dog 25 cat"},
      {"STKPWHR TWEPB <Bottom> <Top> <Down> <Join> TPAOEUF KAT", "Q Twenty-five cat"},
      // Nor in which paragraph it stands then, or whether it begins that.
      {"TKOG TWEPB <Bottom> <WordLeft> <A> TPAOEUF KAT", " | A Twenty-five cat"},
      {"STKPWHR TKOG TPAOEUF <Bottom> <Top> <Down> <Down> <DelWord> HUPB KAT", "Q 500 cat"},
      {"TKOG EU <Bottom> <WordLeft> <A> AP KAT", " | A An apple cat"},
      {"TKOG KAT EU <Bottom> <WordLeft> <WordLeft> <DelWord> AP KAT", "Dog an apple cat"},
      {"STKPWHR EU <Bottom> <Join> AP KAT", "  An apple cat"},
      // A prefix has got its word.
      {"TKOG UPB <Bottom> happy TKOG KAT", "Dog unhappy dog cat"},
      {"TKOG UPB <Bottom> <WordLeft> so_ <Bottom> TKOG KAT", "Dog so undog cat"},
  };
  for (const auto& [steps, text] : cases) {
    ExpectEnd(text, steps);
    std::string slowly;
    for (const std::string& step : SplitString(steps, ' ')) slowly += "<Moment> " + step + ' ';
    slowly.pop_back();
    ExpectEnd(text, slowly.c_str());
  }
}

/// The key before the global has written it out, so it is finished.
TEST(LiveEditing, ANumberGoesOnBehindAWordThatWasDefinedAsTheNewest) {
  const DixEntry entry{.key = EncodeStenoText(kStandardLayout, "KWREFD"), .text = "twenty"};
  for (const bool is_known : {true, false}) {
    Courtroom room(is_known ? "STKPWHR KAT" : "STKPWHR KAT KWREFD");
    room.road.dictionary().StoreEntry(entry);
    if (is_known) room.Do("KWREFD");
    for (const char* const step : {"<Moment>", "<Top>"}) room.Do(step);
    room.road.Wait(3s);
    RunGlobalTask(room.road.document(), StenoGlobal(entry));
    room.outputs.Pump();
    for (const char* const step : {"<Bottom>", "<Moment>", "TPAOEUF", "KAT"}) room.Do(step);
    room.End();
    EXPECT_EQ(room.road.Text(), "Q Cat 25 cat") << is_known;
  }
}

/// The next speaker would have ended his sentence if it had been there.
TEST(LiveEditing, AnUndoneDeletionBringsNoOpenSentenceBack) {
  ExpectEnd(
      "Q Car? | A Cat car. | Q Dog",
      "<Bottom> <MarkBack> <MarkBack> <MarkBack> <MarkBack> <Del> STKPWHR TKOG <Pause> <Undo>",
      "STKPWHR KAR STPH -FRPBLGTS KAT KAR");
}

/// The second period writes nothing, and waits while somebody deletes the words before it.
TEST(LiveEditing, AnUndoneDeletionLeavesEachStrokeWithItsText) {
  Courtroom room("KAT STKPWHR TKOG KAT");
  for (const char* const step : {"<Top>", "<MarkDown>", "<MarkWord>", "-FPLT", "-FPLT", "<Del>",
                                 "STKPWHR", "KAT", "<Pause>", "<Undo>"}) {
    room.Do(step);
  }
  room.End();
  EXPECT_EQ(room.road.Text(), "Cat | Q Dog cat. | Q Cat");
  const CParagraph& question = *room.road.document().GetFirstParagraph().Next();
  EXPECT_EQ(question.GetStrokeNumberAt(question.GetTextLength()).end(), question.CountEntries());
}

/// Each deletion takes a part of what the one before it has left.
TEST(LiveEditing, DeletionsUpToTheLiveEndAreUndoneOneAfterTheOther) {
  const std::string deletion = "<Bottom> <MarkUp> <MarkUp> <Del> ";
  for (const std::string& steps :
       {deletion + "KAT <Pause> " + deletion + "TKOG <Pause> <Undo> <Undo>",
        deletion + "KAT <Pause> <Undo> " + deletion + "TKOG <Pause> <Undo>"}) {
    ExpectEnd("Q Cat dog? | A Dog cat. | Q Car? | A Car car cat dog", steps.c_str(),
              "STKPWHR KAT TKOG STPH -FRPBLGTS TKOG KAT -FPLT STKPWHR KAR STPH -FRPBLGTS KAR KAR");
  }
}

TEST(LiveEditing, ParagraphsThatWereJoinedAtTheLiveEndArePartedAgain) {
  for (const char* const steps : {"<Bottom> <Home> <Join> <Undo> <Bottom> KAR STKPWHR TKOG",
                                  "<Bottom> <Join> KAR <Pause> <Undo> STKPWHR TKOG",
                                  "<Bottom> <Join> KAR STKPWHR TKOG <Pause> <Undo>"}) {
    ExpectEnd("Q Cat dog? | A Dog cat car. | Q Dog", steps,
              "STKPWHR KAT TKOG STPH -FRPBLGTS TKOG KAT");
  }
}

using Steps = std::vector<std::string>;

/// What is said, without and with what somebody types at the live end meanwhile: now and then one
/// of `typed`, whose keys are parted by "|" and fall between the strokes.
std::pair<Steps, Steps> TypeBetween(std::mt19937& random, const Steps& typed,
                                    const std::function<std::string()>& next_stroke) {
  Steps said;
  Steps steps;
  Steps keys;
  for (int i = 0; i < 14; ++i) {
    said.push_back(next_stroke());
    steps.push_back(said.back());
    if (keys.empty() && random() % 4 == 0) {
      keys = SplitString(typed[random() % typed.size()], '|');
      steps.push_back("<Bottom>");
    }
    if (keys.empty()) continue;
    steps.push_back(keys.front());
    keys.erase(keys.begin());
  }
  return {said, steps};
}

/// Each word behind the strokes that have written its first letter.
std::string ReadWithStrokes(CEngDoc& document) {
  std::string record;
  CDocHandle at(document);
  for (at.SkipToTextChar(); !at.IsAtDocumentEnd(); MoveWord(at, true)) {
    if (!IsOnWord(at)) continue;  // in front of a paragraph
    const TextSteno steno = GetSteno(at);
    for (std::size_t i = 0; i < StrokeCount(steno.keys); ++i) {
      record += StrokeText(steno.layout, KeysAt(steno.keys, i)) + '=';
    }
    record += WStringToStdString(GetWordAt(at)) + ' ';
  }
  return record;
}

/// Somebody deletes a passage and takes that back while people speak. Afterwards nobody sees it.
TEST(LiveEditing, AnUndoneDeletionLeavesNoTrace) {
  const auto play = [](const Steps& steps, bool deletes) {
    auto room = std::make_unique<Courtroom>("");
    bool is_undone = true;
    for (const std::string& step : steps) {
      if (step.starts_with('z') || step.starts_with('{')) {
        room->road.WriteEntries({step});
        room->outputs.Pump();
      } else if (step == "<Pause>" || step == "<Moment>") {
        room->Do(step);
      } else if (deletes && step == "<Undo>") {
        room->road.Wait(150ms);
        is_undone = room->edit->Undo();
        room->outputs.Pump();
      } else if (deletes) {
        room->Do(step);
      }
    }
    room->End();
    room->GiveReadersTime();
    return std::pair(std::move(room), is_undone);
  };
  // A mark was said while its sentence was gone, or a comma had stood before what was deleted.
  for (const unsigned seed : KnownAndRandomSeeds({61000050, 61000067, 61000158}, 30)) {
    std::mt19937 random(seed);
    const auto pick = [&random](std::size_t count) { return random() % count; };
    Steps steps;
    unsigned word = 0;
    const auto speak = [&](std::size_t count) {
      for (; count > 0; --count) {
        const auto kind = pick(12);
        if (word > 0 && kind < 3) {
          if (pick(6)) steps.emplace_back(std::array{"{.}", "{?}", "{.}"}[pick(3)]);
          steps.emplace_back(std::array{"{Q}", "{A}", "{S:SMITH}"}[pick(3)]);
        } else if (word > 0 && kind < 5) {
          steps.emplace_back(std::array{"{.}", "{?}", "{,}"}[pick(3)]);
        }
        steps.push_back({'z', "aeiou"[word / 15 % 5], "bdfghklmnprstvj"[word % 15], 'u'});
        ++word;
      }
    };
    speak(4 + pick(12));
    steps.emplace_back("<Pause>");
    if (pick(2)) {
      steps.emplace_back("<Bottom>");
      for (auto i = pick(8); i > 0; --i) steps.emplace_back("<WordLeft>");
      const bool by_lines = pick(3) == 0;
      for (auto i = 1 + pick(by_lines ? 4 : 9); i > 0; --i)
        steps.emplace_back(by_lines ? "<MarkUp>" : "<MarkBack>");
    } else {
      steps.emplace_back("<Top>");
      for (auto i = pick(8); i > 0; --i) steps.emplace_back("<WordRight>");
      for (auto i = 1 + pick(9); i > 0; --i) steps.emplace_back("<MarkWord>");
    }
    steps.emplace_back("<Del>");
    speak(pick(8));
    if (pick(4) == 0) steps.emplace_back("{.}");
    steps.emplace_back(pick(2) ? "<Pause>" : "<Moment>");
    steps.emplace_back("<Undo>");
    speak(pick(5));
    const auto [room, is_undone] = play(steps, true);
    if (!is_undone) continue;  // all of it was in the paragraph being written
    const auto undisturbed = play(steps, false).first;
    SCOPED_TRACE(testing::Message() << seed << ": " << JoinStrings(steps, ' '));
    EXPECT_EQ(room->road.Text(), undisturbed->road.Text());
    EXPECT_EQ(ReadWithStrokes(room->road.document()),
              ReadWithStrokes(undisturbed->road.document()));
    for (const bool keeps_line_above : {false, true}) {
      ViewerScreen viewer(keeps_line_above);
      viewer.Take(room->receiver->received);
      EXPECT_EQ(viewer.Text(), PageOnAir(undisturbed->road.document()));
    }
  }
}

/// Whoever types before, behind or in numbers and prefixes, each word that was said stands there
/// once, and no number that wasn't.
TEST(LiveEditing, NumbersAndPrefixesStandWholeAmongTypedWords) {
  const std::vector<Steps> phrases = {{"KAT"},
                                      {"TWEPB", "TPAOEUF", "KAT"},
                                      {"UPB", "KAT"},
                                      {"TPAOEUF", "HUPB", "KAT"},
                                      {"TWEPB", "KAT"}};
  const Steps typed = {"_so", "so", ",", "<WordLeft>|so_|<Bottom>", "<Left>|x|<Bottom>"};
  const std::regex word("(un)?(cat|five|hundred|20|25|100|500)?(so)*");
  const std::regex cats("cat"), twenties("20|25"), fives("25|five|500");
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    Steps phrase;
    const auto [said, steps] = TypeBetween(random, typed, [&] {
      if (phrase.empty()) phrase = phrases[random() % phrases.size()];
      const std::string stroke = phrase.front();
      phrase.erase(phrase.begin());
      return stroke;
    });
    SCOPED_TRACE(std::to_string(seed) + ": " + JoinStrings(steps, ' '));
    Courtroom room("TKOG");
    const bool is_slow = random() % 2 == 0;
    for (const std::string& step : steps) room.Do(step, is_slow ? 600ms : 150ms);
    room.End();
    std::string text = ToLowerCase(room.road.Text()).substr(3);
    std::erase_if(text, [](char c) { return c == 'x' || c == ','; });
    SCOPED_TRACE(text);
    for (const std::string& each : SplitString(text, ' ')) {
      EXPECT_TRUE(std::regex_match(each, word)) << each;
    }
    const auto count = [&text](const std::regex& form) {
      return std::distance(std::sregex_iterator(text.begin(), text.end(), form),
                           std::sregex_iterator());
    };
    EXPECT_EQ(count(cats), std::ranges::count(said, "KAT"));
    EXPECT_EQ(count(twenties), std::ranges::count(said, "TWEPB"));
    EXPECT_EQ(count(fives), std::ranges::count(said, "TPAOEUF"));
  }
}

/// Whatever somebody does over lunch, the next sitting goes on as behind the same in a pause, also
/// when he has closed the job meanwhile, or the program has died before it. So do the notes.
TEST(LiveEditing, HandWorkOverLunchIsThatOfAPause) {
  const std::pair<const char*, const char*> cases[] = {
      {"KAT <Stop> <Bottom> <A> STPH TKOG", "Q Cat dog cat? | A Dog"},
      {"KAT <Bottom> <A> <Stop> STPH TKOG", "Q Cat dog cat? | A Dog"},
      {"KAT <Bottom> <A> <Stop> -RBGS TKOG", "Q Cat dog cat? | A Dog"},
      {"KAT <Stop> <Bottom> <A> -G TKOG", "Q Cat dog catting? | A Dog"},
      {"KAT <Stop> <Bottom> <Paren> (recess.) * * TKOG", "Q Cat. | (recess.) | Dog"},
      {"KAT <Stop> <Bottom> <Paren> (recess.) <Return> STPH -FRPBLGTS KAT",
       "Q Cat dog cat? | (recess.) | A Cat"},
      {"PAR KAT <Stop> <Bottom> <Return> TKOG", "Q Cat dog. | Cat. | Dog"},
      {"TPAOEUF <Stop> <Bottom> . HUPB", "Q Cat dog five.  Hundred"},
      {"TWEPB <Stop> <Begin> <Bottom> , TPAOEUF", "Q Cat dog 20, five"},
      {"TWEPB <Stop> <Close> <Begin> <Bottom> <Paren> (pause.) TPAOEUF",
       "Q Cat dog 20. | (pause.) | 5"},
      {"TPAOEUF <Bottom> <Paren> (pause.) <Stop> HUPB TKOG", "Q Cat dog 500. | (pause.) | Dog"},
      {"TPAOEUF <Bottom> . <Stop> HUPB", "Q Cat dog five.  Hundred"},
      {"TPAOEUF HUPB <Bottom> <Home> <Bottom> <Paren> (pause.) <Stop> AES TKOG",
       "Q Cat dog 500's. | (pause.) | Dog"},
      {"STHORT KAR TKOG KAR <Bottom> <Join> <Bottom> <A> <Stop> *", "Q Cat dog?  Car dog? | A"},
      {"-FPLT -FRPBLGTS KAR <Stop> <Bottom> <Join> <Bottom> <Centered> recess <Return> -G KAT",
       "Q Cat dog.  Carring. | recess | Cat"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps, "STKPWHR KAT TKOG");

  enum Way { kPauses, kStops, kCloses, kDies, kDiesUnsaved };
  const auto play = [](const std::vector<std::string>& steps, Way way) {
    Courtroom room("STKPWHR KAT TKOG");
    room.road.Define("WRES = {?}{A}Yes{,}");
    if (way >= kDies) room.KeepFiles();
    for (const std::string& step : steps) {
      const bool is_stop = step == "<Stop>";
      if (is_stop && way == kDies) room.Log();
      room.Do(!is_stop ? step : way == kPauses ? "<Pause>" : way >= kDies ? "<KillAndOpen>" : step);
      const bool is_closed = way == kCloses ? is_stop : way >= kDies && step == "<Pause>";
      if (is_closed) room.Do("<Close>");
    }
    room.End();
    const std::string day = testing::PrintToString(room.road.MarkedParagraphs());
    room.road.document().SetCursor(nullptr);
    room.edit.reset();
    room.road.Retranslate();
    room.road.Begin();
    room.road.End();
    return day + "\nfrom the notes: " + room.road.Text();
  };
  // A number goes on though somebody has mended the words before it, and nobody else's speaker
  // comes again.
  for (const char* const steps : {
           "TPAOEUF THEURT <Stop> <Bottom> <WordLeft> <WordLeft> about_ <Pause> PH-PL KAT",
           "TPAOEUF THEURT <Stop> <Bottom> <WordLeft> about_ <Pause> PH-PL KAT",
           "KAR TWEPB TPAOEUF <Stop> <Top> <DelWord> <Pause> HUPB KAT",
           "KAT TPAOEUF <Stop> <Bottom> <WordLeft> so_ <Pause> PERS",
           "KAT WRES <Stop> <Bottom> <Q> <Pause> KAT",
           "-FRPBLGTS KAR TKOG <Stop> <Bottom> <Join> <Bottom> <Return> <Pause> * KAT",
           // Nobody has a name.
           "* * * KAT <Stop> <Bottom> <Paren> (pause.) <Return> KAT",
       }) {
    for (const Way way : {kStops, kCloses, kDies, kDiesUnsaved}) {
      const Steps all = SplitString(steps, ' ');
      EXPECT_EQ(play(all, way), play(all, kPauses)) << way << ' ' << steps;
    }
  }
  // Whoever presses a key ends the outline that waits, for the notes as well, but no number.
  for (const char* const steps :
       {"KAR <Bottom> <Stop> TKOG KAR KAT", "TPAOEUF <Bottom> <Dash> <Stop> HUPB KAT"}) {
    const Steps all = SplitString(steps, ' ');
    EXPECT_EQ(play(all, kDies), play(all, kPauses));
  }

  const Steps words = SplitString("KAT TKOG KAR TPAOEUF HUPB", ' ');
  const Steps strokes = SplitString(
      "KAT TKOG KAT TKOG KAR TPAOEUF HUPB PH-PL EU AP RE -G AES -FPLT -RBGS STPH STKPWHR -FRPBLGTS "
      "STHORT PAR * * *",
      ' ');
  const Steps above = SplitString(
      "<Top>|so_ <Top>|<DelWord> <Bottom>|<WordLeft>|so_ <Bottom>|<WordLeft>|<WordLeft>|<Return> "
      "<Bottom>|<Join>",
      ' ');
  const Steps at_end = SplitString(
      "_so _so_ . , ? <Period> <Question> <Dash> <Q> <A> <Return> <Paren>|(pause.) "
      "<Paren>|(pause.)|<Return> <Centered>|recess <Centered>|recess|<Return> <WordLeft>|<DelWord>",
      ' ');
  for (const unsigned seed : RandomSeeds(30)) {
    std::mt19937 random(seed);
    const auto pick = [&](const Steps& list) { return list[random() % list.size()]; };
    Steps steps;
    for (unsigned i = random() % 8; i > 0; --i) steps.push_back(pick(strokes));
    // Only while people speak, a speaker's label waits for his first word.
    steps.push_back(pick(words));
    const bool is_before = seed % 3 == 0;  // while people still speak
    if (!is_before) steps.emplace_back("<Stop>");
    for (const Steps* const edits : {&above, &at_end}) {
      if (random() % 3 == 0) continue;
      if (edits == &at_end) steps.emplace_back("<Bottom>");
      for (const std::string& key : SplitString(pick(*edits), '|')) steps.push_back(key);
    }
    steps.emplace_back(is_before ? "<Stop>" : "<Pause>");
    for (unsigned i = 1 + random() % 6; i > 0; --i) steps.push_back(pick(strokes));
    // What somebody has typed right before a crash may be lost.
    const Way dies = is_before ? kDies : kDiesUnsaved;
    const Way way = std::array{kStops, kCloses, kDies, dies}[seed % 4];
    EXPECT_EQ(play(steps, way), play(steps, kPauses))
        << seed << ": " << way << ' ' << JoinStrings(steps, ' ');
  }
}

/// Whatever somebody deletes, moves and brings back at the live end, viewers show what is left,
/// also behind a break.
TEST(LiveEditing, ViewersShowWhatIsLeftOfADeletion) {
  const auto check = [](const Steps& steps) {
    Courtroom room("");
    const bool is_killed = std::ranges::find(steps, "<Kill>") != steps.end();
    if (is_killed) room.KeepFiles();
    for (const std::string& step : steps) {
      const bool is_stroke = step.starts_with('z') || step.starts_with('{');
      is_stroke ? room.road.WriteEntries({step}) : room.Do(step);
      if (is_killed) room.Log();
    }
    room.End();
    room.GiveReadersTime();
    // Some keep the blank at a line's end that was erased.
    static const std::regex kBlanks(" +");
    const auto read = [](const std::vector<std::string>& page) {
      return std::regex_replace(JoinStrings(page, '\n'), kBlanks, " ");
    };
    for (const bool keeps_line_above : {false, true}) {
      ViewerScreen viewer(keeps_line_above);
      viewer.Take(room.receiver->received);
      EXPECT_EQ(read(viewer.Text()), read(PageOnAir(room.road.document())))
          << JoinStrings(steps, ' ');
    }
  };
  for (const char* const steps : {
           // A typed blank stays behind the answer of before the break.
           "{Q} zabu zadu {?} {A} zafu zagu zahu zaku {.} <Stop> {Q} zalu zamu <Bottom> _same_ "
           "<MarkBack> <MarkBack> <MarkBack> <MarkBack> <Del> {S:SMITH} zanu {.}",
           "zadu {A} zahu zaku <Stop> {S:SMITH} zalu zamu <MarkBack> <MarkBack> <MarkBack> "
           "<MarkBack> <MarkBack> <Del> {S:SMITH}",
           "{A} <Stop> zanu _yes_ <MarkBack> <MarkBack> <Del> {A}",
           "{Q} zabu {?} {A} zafu zagu zahu {.} <Kill> {Q} zalu <Bottom> _same_ <MarkBack> "
           "<MarkBack> <MarkBack> <MarkBack> <Del> {S:SMITH} zanu {.}",
           // Nothing is left at all.
           "{A} zabu <Click> <A> <MarkBack> <MarkBack> <Del> <Pause> {S:SMITH} zahu {?}",
           "{A} _yes_ <A> <MarkBack> <MarkBack> <MarkBack> <Del> <Undo>",
           // Words come back that were taken away from viewers, or stand elsewhere.
           "zabu {S:SMITH} zagu _yes <WordLeft> <MarkBack> <MarkBack> <Del> <Undo>",
           "zabu {A} zahu _yes_ <MarkBack> <MarkBack> <MarkBack> <Del> <Undo> {DELETE}",
           "zabu {A} zamu {S:SMITH} zanu zapu zaru _yes <MarkBack> <MarkBack> <MarkBack> "
           "<MarkBack> <MarkBack> <MarkBack> <Cut> <Paste> {Q}",
           "{Q} zahu {A} zamu <Pause> <MarkBack> <MarkBack> <MarkBack> <Cut> <Paste> zanu zapu "
           "<Bottom> _yes <MarkBack> <MarkBack> <MarkBack> <Del> {A}",
           "{S:SMITH} {Q} zalu zamu _yes_ <WordLeft> <MarkBack> <MarkBack> <MarkBack> <Del> <Undo> "
           "{DELETE}",
           // They stand above what was said before the break, where no backspace leads.
           "{S:SMITH} zafu {Q} zaku zalu zamu <Stop> {A} zanu zapu {.} _yes_ <MarkBack> <MarkBack> "
           "<MarkBack> <Cut> <Top> <Paste> {S:SMITH} zatu",
           // No stroke has begun the first paragraph.
           "<Paren> zasu {Q} zabu <MarkBack> <Cut> <Top> <Paste>",
           // Delete strokes go on there.
           "zabu {A} zapu zaru _yes <Home> <MarkBack> <Del> {DELETE} {DELETE}",
           "{S:SMITH} zaru {.} . <Return> {DELETE}",
       }) {
    check(SplitString(steps, ' '));
  }

  const Steps keys = SplitString(
      "<WordLeft> <WordLeft> <Home> <Return> <Bksp> <DelWord> <Join> <A> <Paren> <Undo> x .", ' ');
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    const auto pick = [&random](std::size_t count) { return random() % count; };
    Steps steps;
    unsigned word = 0;
    const auto speak = [&] {
      steps.emplace_back(std::array{"{Q}", "{A}", "{S:SMITH}"}[pick(3)]);
      for (auto words = 1 + pick(4); words > 0; --words, ++word) {
        steps.push_back({'z', "aeiou"[word / 15 % 5], "bdfghklmnprstvj"[word % 15], 'u'});
      }
      if (pick(3) > 0) steps.emplace_back(pick(3) ? "{.}" : "{?}");
    };
    for (auto turns = 3 + pick(4); turns > 0; --turns) {
      speak();
      const std::array breaks{"<Stop>", "<Stop>", "<Pause>", "<Pause>", "<Kill>"};
      if (pick(3) == 0) steps.emplace_back(breaks[pick(breaks.size())]);
      if (pick(2) == 0) continue;
      steps.emplace_back(pick(5) ? "<Bottom>" : "<Click>");
      if (pick(2) == 0) steps.emplace_back(pick(2) ? "_yes_" : "_yes");
      for (auto count = pick(3); count > 0; --count) steps.push_back(keys[pick(keys.size())]);
      if (const auto marked = pick(7); marked > 0) {
        steps.insert(steps.end(), marked, "<MarkBack>");
        static const Steps kWays =
            SplitString("<Del> <Del> <Del> <Del>|<Undo> <Cut>|<Paste> <Cut>|<Top>|<Paste>", ' ');
        for (const std::string& key : SplitString(kWays[pick(kWays.size())], '|')) {
          steps.push_back(key);
        }
      }
      if (pick(4) == 0) steps.insert(steps.end(), 1 + pick(2), "{DELETE}");
      if (pick(4) == 0) steps.emplace_back("<Pause>");
    }
    speak();
    SCOPED_TRACE(seed);
    check(steps);
  }
}

/// What is taken back off the record goes from a terminal before the broadcast ends.
TEST(LiveEditing, AWordThatIsTakenBackOffTheRecordLeavesTheTerminal) {
  for (const bool is_late : {false, true}) {
    Courtroom room("STKPWHR KAT TKOG");
    for (const char* const step : {"<Pause>", "<Off>", "*"}) room.Do(step);
    if (is_late) room.Do("<Pause>", 2s);
    room.road.End();
    room.outputs.Pump();
    EXPECT_EQ(room.GetTerminalLines(), "Q    Cat");
  }
}

/// Everybody has three words when somebody replaces some. Whoever can be corrected sees the text as
/// it is, and the others keep what they have and get what is new, but nothing off the record.
TEST(LiveEditing, WhatReplacesWordsIsNewToThoseWhoKeepThem) {
  constexpr struct {
    const char* steps;
    const char* kept;  ///< behind the three
    const char* corrected;
  } kCases[] = {
      {"<MarkHome> yagu_yahu <Bottom>", "yagu yahu", "yagu yahu"},
      {"<MarkHome> <Del> yagu_yahu <Bottom>", "yagu yahu", "yagu yahu"},
      {"<MarkBack> <MarkBack> yagu_yahu", "yagu yahu", "zabu yagu yahu"},
      {"<Top> <MarkWord> <Copy> <Bottom> <MarkBack> <Del> <Paste>", "zabu", "zabu zadu zabu"},
      {"<Off> <MarkHome> xagu_xahu <Bottom> <On>", "", "xagu xahu"},
      {"<Off> <MarkHome> <Del> xagu_xahu <Bottom> <On>", "", "xagu xahu"},
      {"<Off> <MarkHome> xagu <Undo> <Bottom> <On>", "", "xagu"},
      // Output is switched while he types.
      {"<Off> <MarkHome> xagu_ <On> yahu", "yahu", "xagu yahu"},
      {"<MarkHome> yagu_ <Off> xahu <On>", "yagu", "yagu xahu"},
      {"<MarkHome> ya <Off> gu <On>", "yagu", "yagu"},
      // What joins a word is for whoever has that.
      {"<Off> <MarkHome> xa <On> gu", "", "xagu"},
      {"<Off> <MarkHome> xagu <Bottom> <On> {^ing}", "", "xaguing"},
  };
  for (const auto& [steps, kept, corrected] : kCases) {
    SCOPED_TRACE(steps);
    Courtroom room("");
    for (const int mode : {kRollUp, kPopOn}) {
      OutputSettings captions;
      ChooseOutputType(captions, mode == kPopOn ? kOutTT : kOutCC);
      captions.caption_mode = mode;
      captions.connection_type = kFirstModem;
      room.outputs.CreateOutput(captions);
    }
    room.road.WriteEntries({"{Q}", "zabu", "zadu", "zafu"});
    for (const char* const step : {"<Pause>", "<Bottom>"}) room.Do(step);
    for (const std::string& step : SplitString(steps, ' ')) {
      step.starts_with('{') ? room.road.WriteEntries({step}) : room.Do(step);
    }
    room.Do("<Pause>");
    room.road.WriteEntries({"zaku", "{?}"});
    room.End();
    room.GiveReadersTime();
    const auto expect = [&](const std::string& shown, const std::string& words) {
      EXPECT_EQ(ReadWords(shown), ReadWords("Q " + words + " zaku")) << shown;
    };
    Viewer viewer;
    viewer.Read(room.receiver->received);
    expect(JoinStrings(viewer.Page(), ' '), corrected);
    const std::string all = std::string("zabu zadu zafu ") + kept;
    // Captions that are shown whole come when output is switched off, or with the right words.
    const bool is_shown = std::string_view(steps).starts_with("<Off>");
    // Behind a pause he is named again: a colleague may have written there.
    const auto name_once = [is_shown](std::string text) {
      const std::size_t named_again = ToUpperCase(text).rfind("Q    ZAKU");
      if (is_shown && named_again != text.npos) text.erase(named_again, 1);
      return text;
    };
    expect(name_once(room.GetTerminalLines()), all);
    for (const auto& [captions, screen] : room.captions) {
      const std::string rows = JoinStrings(ReadShownLines(captions, screen->received), ' ');
      expect(name_once(rows), captions.caption_mode == kPopOn && !is_shown ? corrected : all);
    }
  }
}

/// It keeps what it has while it is off, as all do when everything is.
TEST(LiveEditing, ATerminalThatIsOffAloneGetsNothingThatReplacesItsWords) {
  Courtroom room("");
  room.road.WriteEntries({"{Q}", "zabu", "zadu"});
  room.Do("<Pause>");
  room.road.session()->SwitchOutput(room.outputs[1], false);
  for (const char* const step : {"<Bottom>", "<MarkHome>", "xagu", "<Bottom>"}) room.Do(step);
  room.road.session()->SwitchOutput(room.outputs[1], true);
  room.road.WriteEntries({"zafu"});
  room.End();
  EXPECT_EQ(room.GetTerminalLines(), "Q    Zabu zadu zafu");
}

/// Captions hold their last word back for a moment, and can't erase it afterwards.
TEST(LiveEditing, AWordThatIsTakenBackOffTheRecordWhileItIsHeldBackReachesNoCaptions) {
  for (const auto& [type, said, gone] : {std::tuple(kOutCC, "KAT TKOG KAR", "car"),
                                         {kOutTT, "KAT TKOG KAR", "car"},
                                         {kOutCC, "KAT TKOG RE", "re"},
                                         {kOutTT, "KAT TKOG 1-", "one"}}) {
    for (const bool goes_on : {false, true}) {
      SCOPED_TRACE(testing::Message() << type << said << goes_on);
      Courtroom room("");
      OutputSettings captions;
      ChooseOutputType(captions, type);
      captions.connection_type = kFirstModem;
      captions.all_caps = 0;
      room.outputs.CreateOutput(captions);
      room.Do("STKPWHR");
      for (const std::string& stroke : SplitString(said, ' ')) room.Do(stroke);
      for (const char* const step : {"<Off>", "*", "*", "<Pause>"}) room.Do(step);
      if (goes_on) {
        for (const char* const step : {"<On>", "AP", "-FPLT"}) room.Do(step);
      }
      room.Do("<Stop>");
      room.GiveReadersTime();
      const std::string& received = room.captions.front().second->received;
      const std::string shown = JoinStrings(ReadShownLines(captions, received), ' ');
      EXPECT_THAT(shown, testing::HasSubstr("Cat"));
      EXPECT_THAT(shown, testing::Not(testing::HasSubstr(gone)));
    }
  }
}

/// Whoever opens a job behind a crash reads its last words, which nobody else has got yet. They
/// stay in front of what he types, and reach everybody when the job goes on.
TEST(LiveEditing, WordsStayBeforeWhatSomebodyTypesBehindACrash) {
  constexpr struct {
    const char* steps;
    const char* text;
    const char* said;
  } kCases[] = {
      {"<Paren> (recess.) <Close> TKOG", "Q Cat dog car. | (recess.) | Dog", "Q Cat dog car dog"},
      {"<Q> why? <Close> -FRPBLGTS TKOG", "Q Cat dog car. | Q Why? | A Dog", "Q Cat dog car A dog"},
      {"_so <Close> TKOG", "Q Cat dog car so dog", "Q Cat dog car dog"},
      {"<Close> TKOG KAR", "Q Cat dog carnival", "Q Cat dog carnival"},
  };
  for (const auto& [steps, text, said] : kCases) {
    for (const bool is_logged : {false, true}) {
      SCOPED_TRACE(testing::Message() << steps << is_logged);
      Courtroom room("STKPWHR KAT TKOG");
      room.KeepFiles();
      room.Do("KAR");
      if (is_logged) room.Log();
      room.Do("<KillAndOpen>");
      room.Do("<Bottom>");
      for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
      room.End();
      room.GiveReadersTime();
      EXPECT_EQ(room.road.Text(), text);
      EXPECT_EQ(SortWords(room.GetTerminalLines()), SortWords(said)) << room.GetTerminalLines();
      Viewer viewer;
      viewer.Read(room.receiver->received);
      std::vector<std::string> page = PageOf(room.road.document());
      std::erase(page, "");
      EXPECT_EQ(viewer.Page(), page);
    }
  }
}

TEST(LiveEditing, NotesAndDaySayTheSameWhoeverTypes) {
  const Steps strokes =
      SplitString("KAT HROG KAT 12- -9 HROG TKOG KAR TKOG KAR -FPLT STKPWHR -FRPBLGTS", ' ');
  const Steps typed = SplitString(
      "_so _s|o . <Return> <Paren>|(pause.) <Paren>|(pau|se.)|<Return> <Centered>|recess "
      "<WordLeft> <MarkBack>|<WordLeft>",
      ' ');
  // The words of the strokes, without marks and paragraphs.
  const auto read = [](const Road& road) {
    std::string words;
    for (std::string text : road.MarkedParagraphs()) {
      for (std::size_t at; (at = text.find("<typed:")) != text.npos;) {
        text.replace(at, text.find('>', at) + 1 - at, " ");
      }
      text += ' ';
      if (text.starts_with("Q ") || text.starts_with("A ")) text.erase(0, 2);
      words += ToLowerCase(text);
    }
    ReplaceAll(words, "<auto:", "");
    ReplaceAll(words, "twelve", "12");  // in words only where nobody has begun its sentence
    std::string plain;
    for (const char c : words) {
      if (IsLowerLetter(c) || IsDigitChar(c)) plain += c;
      if (c == ' ' && !plain.ends_with(' ')) plain += c;
    }
    return plain;
  };
  const auto play = [&](const Steps& steps) {
    Courtroom room;
    for (const std::string& step : steps) room.Do(step);
    room.End();
    const std::string day = read(room.road);
    room.road.document().SetCursor(nullptr);
    room.edit.reset();
    room.road.Retranslate();
    room.road.Begin();
    room.road.End();
    return std::pair(day, read(room.road));
  };
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    Steps next;
    const auto take_next = [&] {
      if (next.empty()) next = {strokes[random() % strokes.size()]};
      if (next.back() == "STKPWHR" && random() % 2) next = {"*", "TKOG", "STKPWHR"};  // a slip
      const std::string stroke = next.back();
      next.pop_back();
      return stroke;
    };
    const auto [said, steps] = TypeBetween(random, typed, take_next);
    const auto [day, notes] = play(steps);
    const auto [expected, expected_notes] = play(said);
    EXPECT_EQ(day, expected) << seed << ": " << JoinStrings(steps, ' ');
    EXPECT_EQ(notes, expected_notes) << seed << ": " << JoinStrings(steps, ' ');
  }
}

/// "(Pause.)" and headings that were typed are in no notes, so whoever has spoken on around them
/// does so without a break when the notes are translated again.
TEST(LiveEditing, TheNotesJoinWhatAsidesHaveParted) {
  const Steps words = SplitString("KAT TKOG KAR TPAOEUF EU", ' ');
  const Steps others = SplitString(
      "-FPLT STPH -RBGS SKHR-PB TK-RB -G HUPB STKPWHR -FRPBLGTS STHORT STPHA TKARB * *", ' ');
  const Steps typed = SplitString(
      "<Paren>|(pause.) <Paren>|(pause.)|<Return> <Paren>|(pau|se.)|<Return> <Centered>|recess "
      "<Centered>|reess|<Left>|<Left>|<Left>|c|<Bottom> "
      "<Centered>|recess|<Return>|by_mr._snow:|<Bottom>",
      ' ');
  const auto play = [](const Steps& steps) {
    auto room = std::make_unique<Courtroom>("-FRPBLGTS KAT");
    for (const std::string& step : steps) room->Do(step);
    room->End();
    room->road.document().SetCursor(nullptr);
    room->edit.reset();
    return room;
  };
  // An answer without words stands behind "(pause.)".
  for (const unsigned seed : KnownAndRandomSeeds({71000755}, 40)) {
    std::mt19937 random(seed);
    bool was_word = false;
    const auto [said, steps] = TypeBetween(random, typed, [&] {
      was_word = !was_word || random() % 2 == 0;
      const Steps& strokes = was_word ? words : others;
      return strokes[random() % strokes.size()];
    });
    const auto room = play(steps);
    const std::string day = room->road.Text();
    room->road.Retranslate();
    room->road.Begin();
    room->road.End();
    EXPECT_EQ(room->road.Text(), play(said)->road.Text())
        << seed << ": " << JoinStrings(steps, ' ') << '\n'
        << day;
  }
}

/// The words of the strokes, and who says them: "Q cat dog A five".
std::string ReadTestimony(const CEngDoc& document) {
  std::string said;
  std::string speaker;
  std::string last_speaker;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    const std::string label = WStringToStdString(GetLabelText(document, *at));
    if (!label.empty()) speaker = label;
    bool is_in_word = false;
    for (int i = at->text().SkipCodes(0); i < at->GetTextLength(); i = at->text().NextText(i)) {
      const bool was_in_word = std::exchange(is_in_word, IsWrittenWord(*at, i));
      if (!is_in_word) continue;
      if (!was_in_word && std::exchange(last_speaker, speaker) != speaker) said += " " + speaker;
      if (!was_in_word) said += ' ';
      said += ToLowerCase(WStringToStdString(std::u16string(1, at->GetCharAt(i))));
    }
  }
  // Which article it is depends on the word behind it.
  ReplaceAll(said, " an", " a");
  return said;
}

/// Who asks and who answers stays as it was during the day, by strokes or by hand, whatever was
/// typed and deleted around it, and whenever the job goes on.
TEST(LiveEditing, TheNotesLeaveEachWordToItsSpeaker) {
  std::string all;
  const auto sit = [&all](Courtroom& room, const Steps& steps) {
    for (const std::string& step : steps) room.Do(step);
    all += JoinStrings(steps, ' ') + " | ";
    room.End();
    const std::string text = room.road.Text();
    const std::string day = ReadTestimony(room.road.document());
    room.road.document().SetCursor(nullptr);
    room.edit.reset();
    room.road.Retranslate();
    room.road.Begin();
    room.road.End();
    EXPECT_EQ(ReadTestimony(room.road.document()), day) << all << '\n'
                                                        << text << '\n'
                                                        << room.road.Text();
    room.edit.emplace(room.road.document());
    room.road.document().SetCursor(&room.edit->cursor);
  };
  for (const char* const steps : {
           // An answer that was taken back, and others that were begun by hand behind it.
           "STPH -FRPBLGTS TKOG <Pause> * * KAR STPH <Bottom> <A> KAT <Bottom> <Q> TKOG STPH "
           "-FRPBLGTS KAT",
           // An article whose word was taken back in front of an aside.
           "EU KAR <Bottom> <Paren> (pause.) * TKOG STPH -FRPBLGTS KAT <Bottom> <Q> TKOG STPH",
           "TPAOEUF <Bottom> <A> TPAOEUF TKOG",
           "STPH <Bottom> <A> <Paren> (pause.) KAT",
           // An answer that begins behind an aside, with a number whose next word was taken back.
           "STPH -FRPBLGTS TPAOEUF KAT <Bottom> <Paren> (pause.) * TKOG -FPLT",
           "STPH -FRPBLGTS -9 KAT <Bottom> <Paren> (pause.) * TKOG -FPLT",
           "STPH -FRPBLGTS EU KAT <Bottom> <Paren> (pause.) * TKOG -FPLT",
           // Delete strokes in front of a paragraph begun by hand, for what had written nothing, or
           // whose text waits again.
           "STHORT -FPLT <Bottom> <Q> * TKOG",
           "TPAOEUF -FRPBLGTS STHORT <Bottom> <A> * * TKOG",
           // An empty question that became another speaker's paragraph.
           "STKPWHR <Pause> STHORT <Bottom> <Q> * TKOG",
           // No outline goes on over the cut, and no word before it is lost.
           "KAR <Bottom> <A> TKOG TKOG * KAR",
           // A delete stroke behind typed text takes nothing back.
           "-FRPBLGTS (pause.) * EU",
           // The label of an answer that goes on in the next paragraph.
           "<Bottom> <A> <Return> KAT",
           // One whose typed words the notes lack.
           "STPH <Bottom> <A> so <Return> KAT TKOG",
           "STPH <Bottom> <A> so <Paren> (pause.) KAT TKOG",
           // A delete stroke behind typed text, for a speaker whose paragraph was begun by hand.
           "<Bottom> <A> -FRPBLGTS (pause.) * TPAOEUF",
           // An answer that was begun by hand, and by a stroke that was taken back behind an aside.
           "<A> -FPLT -FRPBLGTS <Paren> * KAR",
           // One that goes on behind two asides, between which everything was taken back.
           "-FRPBLGTS KAT <Paren> AP STKPWHR <Bottom> <Paren> * * * TPAOEUF",
           // Numbers behind a label that aren't joined, since it is no name of a road.
           "STHORT TPAOEUF <Bottom> <Paren> TPAOEUF (pause.)",
           // An outline that an aside has parted, behind a stroke that was taken back.
           "-FRPBLGTS KAR <Bottom> <Paren> TKOG (pause.) -FPLT * KAR TKOG KAT",
           // "BY THE COURT:" that becomes "THE COURT:" again below a question begun by hand.
           "<Q> TKOG STHORT STKPWHR <Pause> * KAT",
       }) {
    all.clear();
    Courtroom room("STKPWHR KAT");
    sit(room, SplitString(steps, ' '));
  }

  const Steps strokes = SplitString(
      "KAT KAT TKOG TKOG KAR EU AP TPAOEUF -FPLT STPH STKPWHR -FRPBLGTS STHORT * * * *", ' ');
  const Steps typed = SplitString(
      "<Q> <A> <Q> <A> <Paren>|(pause.) <Paren>|(pause.)|<Return> <Centered>|recess|<Return> "
      "<Pause>",
      ' ');
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    all = std::to_string(seed) + ": ";
    Courtroom room("STKPWHR KAT");
    for (int sitting = 0; sitting < 2; ++sitting) {
      int left = 0;  // of the strokes that the next ones may take back
      const auto next_stroke = [&] {
        const std::string& stroke = strokes[random() % strokes.size()];
        left += stroke == "*" ? -1 : 1;
        return left < 0 ? strokes[static_cast<std::size_t>(left = 0)] : stroke;
      };
      sit(room, TypeBetween(random, typed, next_stroke).second);
    }
  }
}

/// People speak while somebody types remarks and names speakers by keys. Nobody's label stands
/// alone, and each word is his who has said it, in the notes as well.
TEST(LiveEditing, RemarksAndNamesLeaveEachWordToItsSpeaker) {
  for (const unsigned seed : RandomSeeds(80)) {
    std::mt19937 random(seed);
    Courtroom room("");
    std::string story;
    Steps said;
    std::map<std::size_t, std::string> speakers;  // from which word on
    const auto write = [&](const std::string& entry) {
      story += entry + ' ';
      room.road.Wait(150ms);
      room.road.WriteEntries({entry});
      room.outputs.Pump();
    };
    const auto begin = [&](const std::string& speaker) {
      speakers[said.size()] = speaker;
      write('{' + speaker + '}');
    };
    const auto say_word = [&] {
      const std::size_t number = said.size();
      write(said.emplace_back(
          std::string{'z', "aeiou"[number / 15 % 5], "bdfghklmnprstvj"[number % 15], 'u'}));
    };
    const auto speak = [&] {
      // Everybody says something before the next one does.
      const auto& [first_word, speaker] = *speakers.rbegin();
      if (first_word == said.size() || random() % 3 > 0) return say_word();
      begin(speaker == "Q" ? "A" : "Q");
    };
    const auto press = [&](const std::string& key) {
      story += key + ' ';
      room.Do(key);
    };
    begin("Q");
    say_word();
    for (int remarks = 0; remarks < 3; ++remarks) {
      for (auto words = random() % 5; words > 0; --words) speak();
      press("<Bottom>");
      press(random() % 2 ? "<Return>" : "<Paren>");
      const std::size_t place = said.size();
      for (const char* const key : {"(", "y", "e", ".", ")"}) {
        if (random() % 4 == 0) speak();
        press(key);
      }
      if (random() % 2 == 0) continue;
      const std::string named = random() % 2 ? "Q" : "A";
      press('<' + named + '>');
      // What was said since the remark is his, unless strokes have named somebody else.
      const auto next = speakers.find(place);
      if (next == speakers.end()) {
        speakers[place] = named;
      } else if (next->second != named) {
        speakers[said.size()] = named;
      }
    }
    say_word();
    room.End();

    std::string expected;
    std::string last;
    for (std::size_t i = 0; i < said.size(); ++i) {
      const std::string& speaker = std::prev(speakers.upper_bound(i))->second;
      if (std::exchange(last, speaker) != speaker) expected += ' ' + speaker;
      expected += ' ' + said[i];
    }
    SCOPED_TRACE(testing::Message() << seed << ": " << story << '\n' << room.road.Text());
    EXPECT_EQ(ReadTestimony(room.road.document()), expected);
    EXPECT_THAT(room.road.Paragraphs(), testing::Not(testing::Contains(testing::AnyOf("Q", "A"))));
    room.road.document().SetCursor(nullptr);
    room.edit.reset();
    room.road.Retranslate();
    room.road.Begin();
    room.road.End();
    EXPECT_EQ(ReadTestimony(room.road.document()), expected) << room.road.Text();
  }
}

/// Whoever speaks next takes the place of an empty paragraph, and a delete stroke gives it back.
TEST(LiveEditing, AnEditBesideALabelLeavesItToTheStrokes) {
  const std::pair<const char*, const char*> cases[] = {
      // Behind a mark that belongs to the sentence before it.
      {"<A> TKOG <A> STPH STKPWHR <Centered> recess * AP", "A Dog? | recess | A Apple"},
      // The last letter of the sentence before it is deleted.
      {"STKPWHR TKOG STKPWHR <Pause> <Bottom> <Left> <Left> <Bksp> -FRPBLGTS KAT", "Q Do? | A Cat"},
      {"STKPWHR TKOG STHORT <Pause> <Bottom> <Left> <Left> <Bksp> STKPWHR KAT",
       "Q Do. | BY THE COURT: | Q Cat"},
      // Paragraphs are joined in which nobody has said a word.
      {"STHORT -FPLT <Bottom> -FRPBLGTS -FPLT STKPWHR <Bottom> <Join> * KAT", "Q Cat?  Cat"},
  };
  for (const auto& [steps, text] : cases) ExpectEnd(text, steps, "STKPWHR KAT");
}

/// Whether a paragraph that was begun or joined by hand ends as a question or an answer.
TEST(LiveEditing, TheNotesKeepTheMarksOfParagraphsBegunByHand) {
  for (const char* const steps : {
           "STPH <Bottom> <A> KAT STHORT KAR -FPLT STKPWHR KAT",
           "STPH -FRPBLGTS KAT -FPLT <Bottom> <Q> KAT KAR STHORT KAT -FPLT",
           // One that was made an answer or a question before somebody spoke by a single stroke.
           "STPH STKPWHR KAT KAR <Pause> <Bottom> <Home> <Home> <A> STHORTS",
           "STPH -FRPBLGTS KAT KAR <Pause> <Bottom> <Home> <Home> <Q> KWRES",
           // One that was joined to a question, also before its first word.
           "TKOG -FRPBLGTS TKOG <Pause> <Bottom> <Join> <Bottom> KAT STHORT KAT",
           "TKOG -FRPBLGTS <Pause> <Bottom> <Join> <Bottom> KAT -FRPBLGTS KAT",
       }) {
    Courtroom room("STKPWHR KAT");
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    const std::string day = room.road.Text();
    room.road.document().SetCursor(nullptr);
    room.edit.reset();
    room.road.Retranslate();
    room.road.Begin();
    room.road.End();
    EXPECT_EQ(room.road.Text(), day) << steps;
  }
}

/// The text without what only tells where its words part: capitals and the number of blanks.
std::string WordsOf(const std::string& text) {
  std::string words;
  for (const char c : ToLowerCase(text)) {
    const bool is_mark = IsOneOf(ByteToWide(c), u".,?");
    if (words.ends_with(' ') && (is_mark || c == ' ')) words.pop_back();
    words += c;
  }
  return words;
}

/// Whoever edits while strokes come gets what he would have got if they had come before it or after
/// it: no word is torn, and none is lost.
TEST(LiveEditing, StrokesComeBeforeAnEditOrAfterIt) {
  const std::vector<std::string> strokes =
      SplitString("KAT TKOG KAT TKOG KAT TKOG -FPLT -RBGS STPH STKPWHR -FRPBLGTS *", ' ');
  const std::vector<std::string> places = {
      "<Bottom>", "<Bottom>",    "<Bottom> <WordLeft>", "<Bottom> <WordLeft> <WordLeft>",
      "<Top>",    "<Top> <Down>"};
  const std::vector<std::string> edits = SplitString(
      "_|s|o _|s|o|_ _|s|x|<Bksp>|o . , ? - <Return> <Q> <A> <Bksp> <Del> <DelWord> <DelLine> "
      "<DelEnd> <Join> <Period> <Question> <Dash> <Flip> <Case> <Upper> <Lock> <MarkBack>|<Del> "
      "<MarkBack>|z <MarkBack>|<Upper> <MarkWord>|<Del>",
      ' ');
  const auto play = [](const Steps& steps) {
    Courtroom room;
    room.Do("<Pause>");
    for (const std::string& step : steps) room.Do(step);
    room.End();
    return WordsOf(room.road.Text());
  };
  for (const unsigned seed : KnownAndRandomSeeds({41000043}, 60)) {
    std::mt19937 random(seed);
    const auto pick = [&](const Steps& list) { return list[random() % list.size()]; };
    Steps written(6);
    for (std::string& stroke : written) stroke = pick(strokes);
    const Steps place = SplitString(pick(places), ' ');
    const Steps edit = SplitString(pick(edits), '|');

    const std::size_t first = random() % written.size();
    const std::size_t last = edit.size() == 1 ? first : first + random() % (written.size() - first);
    Steps steps(written.begin(), written.begin() + first);
    steps.insert(steps.end(), place.begin(), place.end());
    const std::size_t cut = random() % edit.size();
    steps.insert(steps.end(), edit.begin(), edit.begin() + cut);
    steps.insert(steps.end(), written.begin() + first, written.begin() + last);
    steps.insert(steps.end(), edit.begin() + cut, edit.end());
    steps.insert(steps.end(), written.begin() + last, written.end());
    const std::string text = play(steps);

    Steps allowed;
    for (std::size_t before = last + 1;
         before-- > 0 && (allowed.empty() || allowed.back() != text);) {
      Steps apart(written.begin(), written.begin() + before);
      apart.push_back("<Pause>");
      apart.insert(apart.end(), place.begin(), place.end());
      apart.insert(apart.end(), edit.begin(), edit.end());
      apart.insert(apart.end(), written.begin() + before, written.end());
      allowed.push_back(play(apart));
    }
    EXPECT_EQ(allowed.back(), text) << seed << ": " << JoinStrings(steps, ' ') << "\n"
                                    << testing::PrintToString(allowed);
  }
}

// Cutting leaves some strokes behind. When their text is pasted, they must move there and not be in
// the transcript twice.
TEST(LiveEditing, CutAndPastedStrokesStandOnce) {
  for (const bool ends_before_cut : {true, false}) {
    Courtroom room;
    for (const std::string& step : SplitString(
             "STKPWHR TKOG STPH -FRPBLGTS KAT -FPLT STKPWHR KAT <Pause> <Top> <Down> <Down> "
             "<MarkDown> <MarkDown>",
             ' ')) {
      room.Do(step);
    }
    const auto count_strokes = [&] {
      return SplitString(room.road.StrokesInTranscript(), ' ').size();
    };
    const std::size_t strokes = count_strokes();
    if (ends_before_cut) room.End();
    room.Do("<Cut>");
    if (!ends_before_cut) room.End();
    for (const char* const step : {"<Top>", "<WordRight>"}) room.Do(step);
    const auto before = room.road.document().GetParagraphs();
    room.Do("<Paste>");
    EXPECT_EQ(count_strokes(), strokes);
    EXPECT_EQ(room.road.Text(), "Q Cat  | Q Dog? | A Cat. | Q dog? | A Cat cat. | Q Cat");
    room.Do("<Undo>");
    EXPECT_TRUE(room.road.document().GetParagraphs() == before);
  }
}

/// Every letter and stroke, with the times of the strokes that it belongs to.
std::vector<std::string> ReadRecord(const CEngDoc& document) {
  std::vector<std::string> record;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) {
      record.push_back(std::to_string(unit.milliseconds));
    }
    for (int i = at->text().SkipCodes(0); i < at->GetTextLength(); i = at->text().NextText(i)) {
      if (at->GetCharAt(i) == u' ') continue;
      std::string letter(1, static_cast<char>(ToLowerChar(at->GetCharAt(i))));
      const StrokeRange strokes = at->GetStrokeNumberAt(i);
      for (int stroke = strokes.first; stroke < strokes.end(); ++stroke) {
        letter += '/' + std::to_string(at->GetStrokeUnit(stroke).milliseconds);
      }
      record.push_back(letter);
    }
  }
  std::ranges::sort(record);
  return record;
}

TEST(LiveEditing, BlocksKeepTheirStrokes) {
  const std::vector<std::string> strokes =
      SplitString("STKPWHR -FRPBLGTS STHORT KAT KAT HROG TKOG -G -FPLT STPH *", ' ');
  for (unsigned seed = 0; seed < 30 && !testing::Test::HasFailure(); ++seed) {
    std::mt19937 random(seed);
    Courtroom room;
    for (int i = 0; i < 20; ++i) room.Do(strokes[random() % strokes.size()]);
    room.End();
    const CEngDoc& document = room.road.document();
    const auto find_word = [&] {
      CDocHandle at(room.road.document());
      at.MoveChars(static_cast<int>(random() % 80));
      while (!at.IsAtParagraphTextStart() && at.GetPreviousChar() != u' ') at.MoveChars(-1);
      return at;
    };
    const auto content = document.GetParagraphs();
    for (const char* const step : {"<Copy>", "<Cut>", "<Copy>", "<Cut>"}) {
      SCOPED_TRACE(std::to_string(seed) + step + room.road.Text());
      room.edit->block.Set(find_word(), find_word());
      if (room.edit->block.IsEmpty()) continue;
      const std::vector<std::string> before = ReadRecord(document);
      room.Do(step);
      const int paragraphs = document.GetParagraphCount();
      const std::string left = room.road.Text() + "\n" + room.road.StrokesInTranscript();
      room.edit->ClearBlock();
      room.edit->cursor = find_word();
      room.Do("<Paste>");
      // Words that are pasted into a paragraph come without their strokes.
      EXPECT_TRUE(document.GetParagraphCount() == paragraphs ||
                  std::ranges::includes(ReadRecord(document), before))
          << left << "\n"
          << room.road.Text() << "\n"
          << room.road.StrokesInTranscript();
      while (document.GetParagraphs() != content && room.edit->Undo()) {
      }
      ASSERT_EQ(document.GetParagraphs(), content);
    }
  }
}

// The strokes of copied text stay with the original, so the question still follows the stroke that
// began it.
TEST(LiveEditing, ACopyLeavesTheStrokesOfItsText) {
  Courtroom room;
  room.End();
  const std::string strokes = room.road.StrokesInTranscript();
  for (const char* const step : {"<Top>", "<MarkDown>", "<Copy>", "<Bottom>", "<Paste>"}) {
    room.Do(step);
  }
  EXPECT_EQ(room.road.StrokesInTranscript(), strokes + " STKPWHR- KAT TKOG STPH-");
}

// Strokes that the cut has left behind are in the paragraph into which the first pasted one goes.
TEST(LiveEditing, AWholeTranscriptGoesAndComesBack) {
  Courtroom room;
  room.End();
  const std::vector<std::string> record = ReadRecord(room.road.document());
  CDocHandle end(room.road.document());
  end.MoveToDocumentEnd();
  room.edit->block.Set(CDocHandle(room.road.document()), end);
  room.Do("<Cut>");
  room.Do("<Paste>");
  EXPECT_TRUE(std::ranges::includes(ReadRecord(room.road.document()), record))
      << room.road.StrokesInTranscript();
}

TEST(LiveEditing, ADeleteStrokeFindsItsWordInFrontOfAnotherParagraph) {
  Road road(kDictionary);
  road.Write("STKPWHR KAT TKOG");
  road.session()->FlushPending();
  road.document().CreateParagraph(road.document().GetLastParagraph(), 0).SetText(u"Exhibit");
  road.Write("* KAT");
  road.End();
  EXPECT_EQ(road.Text(), "Q Cat cat | Exhibit");
}

/// What somebody has typed, or begun by a key, stays where it is, and so does whoever speaks.
TEST(LiveEditing, GlobalsAndBreaksChangeNothingForTheDeleteStrokesBehindThem) {
  const std::pair<const char*, const char*> cases[] = {
      // A comma that the next speaker's stroke had replaced by a question mark.
      {", STKPWHR TPAOEUF TKOG * <Global> * * KAT", "Q Cat TPEFT cat, cat"},
      {", TPEFT STHORT KAT <Global> * * KAT", "Q Cat TPEFT cat, TPEFT cat"},
      // A blank in front of the replaced word.
      {"- TPEFT <Global>", "Q Cat TPEFT cat -- TPEFT"},
      // Dashes and an answer of one stroke, which still waits for its first word.
      {"TKARB AP <Global> * * TKOG", "Q Cat TPEFT cat dog"},
      {"<Global> <A> * * KAT", "Q Cat? | A Cat"},
      {"<A> <Crash> * * KAT", "Q Cat? | A Cat"},
      {"<Crash> <A> * * KAT", "Q Cat? | A Cat"},
      {"<Stop> <A> * * KAT", "Q Cat? | A Cat"},
  };
  for (const auto& [steps, text] : cases) {
    Courtroom room("STKPWHR KAT TPEFT KAT");
    for (const std::string& step : SplitString(steps, ' ')) {
      if (step == "<Global>") {
        room.road.Wait(150ms);
        const std::string key = EncodeStenoText(kStandardLayout, "TPEFT");
        RunGlobalTask(room.road.document(), StenoGlobal({.key = key, .text = "TPEFT"}));
      } else {
        room.Do(step);
      }
    }
    room.End();
    EXPECT_EQ(room.road.Text(), text) << steps;
  }
}

/// The program closes the sentence anew behind a word that somebody has mended.
TEST(LiveEditing, AMendedWordBringsNoSecondMark) {
  for (const char* steps :
       {"<Moment> <Bottom> <Bksp> s <Moment>", "<Pause> <Bottom> <Bksp> s <Pause>",
        "<Bottom> <Bksp> <Bksp> <Bksp> r s"}) {
    Courtroom room("STKPWHR KAT STPH -FRPBLGTS KAT -FPLT STKPWHR");
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.Do("TKOG");
    room.End();
    EXPECT_THAT(room.road.Text(), testing::EndsWith("s. | Q Dog")) << steps;
    EXPECT_EQ(room.GetTerminalLines(), "Q    Cat? | A    Cat. | Q    Dog") << steps;
  }
}

TEST(LiveEditing, AViewerReadsTheRightSpeakerWhileHeSpeaks) {
  Courtroom room("STKPWHR KAT STPH STKPWHR KAT");
  for (const char* step : {"<Bottom>", "<Home>", "<Home>", "<A>", "TKOG", "<Pause>"}) room.Do(step);
  Viewer viewer;
  viewer.Read(room.receiver->received);
  EXPECT_THAT(viewer.Page(), testing::ElementsAre("     Q    Cat?", "     A    Cat dog"));
  room.End();
}

/// The reporter has forgotten the stroke for the next speaker, whose words have gone out by now.
TEST(LiveEditing, WhoeverIsNamedAtTheNewestWordsIsNamedWhereHeGoesOn) {
  Courtroom room("-FRPBLGTS TKOG KAT TKOG KAT");
  for (const char* step : {"<Pause>", "<Bottom>", "<WordLeft>", "<WordLeft>", "<Q>", "<Bottom>",
                           "TKOG", "KAT", "-FRPBLGTS", "KAT"}) {
    room.Do(step);
  }
  room.End();
  EXPECT_EQ(room.GetTerminalLines(), "A    Dog cat dog cat | Q    dog cat? | A    Cat");
}

/// They keep what somebody joins or deletes above the next words.
TEST(LiveEditing, WhoTakesNoCorrectionsReadsWhoGoesOnBehindAnEdit) {
  constexpr struct {
    const char* steps;
    const char* shown;
  } kCases[] = {
      {"STKPWHR KAT STPH -FRPBLGTS TKOG -FPLT <Pause> <Bottom> <Join> KAT",
       "Q    Cat? | A    Dog. | Q    Cat"},
      {"STKPWHR KAT STPH STHORT TKOG -FPLT STKPWHR KAT <Pause> <Bottom> <Home> <Join> <Bottom> KAT",
       "Q    Cat? | THE COURT:  Dog. | Q    Cat | THE COURT:  cat"},
      {"KAT <Pause> <Bottom> <WordLeft> <DelWord> TKOG", "Cat Dog"},
      {"STKPWHR KAT TKOG <Pause> <Bottom> <DelLine> TKOG", "Q    Cat dog Dog"},
      {"KAT TKOG KAT TKOG <Bottom> <WordLeft> <WordLeft> <DelWord> KAT", "Cat dog cat dog cat"},
  };
  for (const auto& [steps, shown] : kCases) {
    Courtroom room("");
    for (const std::string& step : SplitString(steps, ' ')) room.Do(step);
    room.End();
    EXPECT_EQ(room.GetTerminalLines(), shown) << steps;
  }
}

/// Who has said each word of a text. `X:` is a speaker from the list.
std::map<std::string, std::string> FindSpeakers(const std::string& text) {
  std::map<std::string, std::string> speakers;
  std::string speaker;
  for (const std::string& word : ReadWords(text)) {
    word.size() == 1 ? speaker = word : speakers[word] = speaker;
  }
  return speakers;
}

/// Somebody cuts out words or whole speeches and puts them elsewhere, or undoes that, while people
/// speak, in a pause, over lunch or before a crash. Whoever takes no corrections gets each word
/// once and in order, under the name of somebody to whom it has belonged.
TEST(LiveEditing, WhoTakesNoCorrectionsGetsNothingAgainThatSomebodyMoves) {
  for (const unsigned seed : RandomSeeds(60)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    Courtroom room("");
    const bool holds_words = pick(2);
    room.road.user.settings.translation.word_buffer = holds_words ? 3 : 0;
    const std::string pause = std::array{"<Pause>", "<Moment>", "<Stop>", "<Kill>"}[pick(4)];
    if (pause == "<Kill>") room.KeepFiles();
    std::string story;
    std::map<std::string, std::set<std::string>> speakers;
    const auto act = [&](const std::string& step) {
      story += step + ' ';
      const bool is_stroke = step.starts_with('z') || step.starts_with('{');
      is_stroke ? room.road.WriteEntries({step}) : room.Do(step, 20ms);
      if (pause == "<Kill>") room.Log();
      for (const auto& [word, name] : FindSpeakers(room.road.Text())) speakers[word].insert(name);
    };
    std::vector<std::string> said;
    int turns = 0;
    const auto go_on = [&](int words) {
      for (; words > 0; --words) {
        const std::size_t number = said.size();
        said.push_back({'z', "aeiou"[number / 15], "bdfghklmnprstvj"[number % 15], 'u'});
        act(said.back());
      }
    };
    const auto speak = [&](int words) {
      act(turns++ % 2 ? "{A}" : "{Q}");
      go_on(words);
    };
    for (int i = 3 + pick(3); i > 0; --i) speak(2 + pick(4));
    if (pick(2)) speak(0);
    std::set<std::string> moved;
    const auto rest = [&] {
      if (pick(3) == 0) act(pause);
    };
    rest();
    const bool is_off = pick(4) == 0 && pause != "<Stop>";
    if (is_off) act("<Off>");
    act("<Top>");
    for (int i = pick(3); i > 0; --i) act("<Down>");
    for (int i = 1 + pick(2), by_word = pick(2); i > 0; --i)
      act(by_word ? "<MarkWord>" : "<MarkDown>");
    act("<Cut>");
    const auto left = FindSpeakers(room.road.Text());
    for (const std::string& word : said) {
      if (!left.contains(word)) moved.insert(word);
    }
    if (pick(4) == 0) {
      act("<Undo>");
    } else {
      act("<Bottom>");
      act("<Paste>");
      if (pick(4) == 0) act("<Undo>");
    }
    if (is_off) act("<On>");
    rest();
    go_on(pick(4));
    speak(2);
    room.End();
    const std::string text = room.road.Text(), lines = room.GetTerminalLines();
    for (const auto& [word, name] : FindSpeakers(text)) speakers[word].insert(name);
    SCOPED_TRACE(testing::Message() << seed << ": " << holds_words << ' ' << story << '\n'
                                    << text << '\n'
                                    << lines);
    for (const auto& [word, name] : FindSpeakers(lines)) {
      EXPECT_TRUE(speakers[word].contains(name)) << word;
    }
    std::vector<std::string> shown = ReadWords(lines);
    for (const std::string& word : said) {
      const auto count = std::ranges::count(shown, word);
      const bool is_gone = ToLowerCase(text).find(word) == text.npos;
      EXPECT_TRUE(count == 1 || (count == 0 && is_gone)) << word;
    }
    std::erase_if(shown,
                  [&](const auto& word) { return word.size() == 1 || moved.contains(word); });
    std::erase_if(said, [&](const auto& word) {
      return moved.contains(word) || std::ranges::find(shown, word) == shown.end();
    });
    EXPECT_EQ(shown, said);
  }
}

/// The reporter has the wrong speaker, and corrects him before his first word, behind it or in the
/// midst of a speech. Some first words are wrong as well. Whoever takes no corrections keeps what
/// he has, but reads all that follows under the right name.
TEST(LiveEditing, ACorrectedSpeakerStaysForAllThatFollows) {
  for (const unsigned seed : RandomSeeds(40)) {
    std::mt19937 random(seed);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    Courtroom room("");
    room.road.user.settings.translation.answer_to_witness = false;
    OutputSettings captions;
    ChooseOutputType(captions, kOutCC);
    captions.connection_type = kFirstModem;
    room.outputs.CreateOutput(captions);
    const bool is_killed = seed % 4 == 0;
    if (is_killed) room.KeepFiles();
    constexpr const char* kNames[] = {"q", "a", "x"};
    struct Word {
      std::string text;
      std::set<std::string> speakers;  ///< under whom it may have gone out
    };
    std::vector<Word> speech;
    std::map<std::string, std::string> said;
    std::map<std::string, std::set<std::string>> heard;
    std::string story, speaker;
    const auto write = [&](const std::string& entry) {
      story += entry + ' ';
      room.road.WriteEntries({entry});
      room.outputs.Pump();
    };
    const auto rest = [&] {
      if (pick(3) == 0) story += "<Pause> ";
      room.Do(story.ends_with("<Pause> ") ? "<Pause>" : "<Moment>");
    };
    const auto end_speech = [&] {
      for (const Word& word : speech) {
        said[word.text] = speaker;
        heard[word.text] = word.speakers;
      }
      speech.clear();
    };
    int words = 0;
    for (int i = 0; i < 30; ++i) {
      const int step = pick(8);
      if (speaker.empty() || (step == 0 && !speech.empty())) {
        const int next = pick(3);
        if (speaker == kNames[next]) continue;
        end_speech();
        speaker = kNames[next];
        write(next == 0 ? "{Q}" : next == 1 ? "{A}" : "{S:X}");
      } else if (step < 3) {
        const int next = pick(3);
        story += std::string("<to ") + kNames[next] + "> ";
        room.edit->TakeInWaitingWords();
        CDocHandle label(room.road.document(), room.road.document().GetLastParagraph());
        label.SetBeforeParagraphStart();
        ClickAt(*room.edit, label, false);
        next == 2 ? ChangeParagraphStyle(*room.edit, kSpeakerFormat, u"X")
                  : room.Do(next == 0 ? "<Q>" : "<A>", 20ms);
        speaker = kNames[next];
        for (Word& word : speech) word.speakers.insert(speaker);
        if (pick(2)) room.Do("<Bottom>");
      } else if (step == 3 && !speech.empty()) {
        speech.pop_back();
        write("*");
      } else {
        const int number = words++;
        speech.push_back(
            {{'z', "aeiou"[number / 15 % 5], "bdfghklmnprstvj"[number % 15], 'u'}, {speaker}});
        write(speech.back().text);
      }
      if (pick(3) == 0) rest();
      if (!is_killed) continue;
      room.Log();
      if (pick(10) > 0) continue;
      story += "<Kill> ";
      room.Do("<Kill>");
    }
    end_speech();
    room.End();
    room.GiveReadersTime();
    SCOPED_TRACE(testing::Message() << seed << ": " << story);
    const std::string text = room.road.Text(), lines = room.GetTerminalLines();
    EXPECT_EQ(FindSpeakers(text), said) << text;
    Viewer viewer;
    viewer.Read(room.receiver->received);
    const std::string page = JoinStrings(viewer.Page(), ' ');
    EXPECT_EQ(FindSpeakers(page), said) << page << '\n' << text;
    if (is_killed) continue;  // nobody knows any more under whom the others have read his words
    const auto& [settings, screen] = room.captions.front();
    std::string rows;
    for (const std::string& row : ReadShownLines(settings, screen->received)) rows += " | " + row;
    for (const std::string& shown : {lines, rows}) {
      const auto speakers = FindSpeakers(shown);
      for (const auto& [word, names] : heard) {
        const auto found = speakers.find(word);
        EXPECT_TRUE(found != speakers.end() && names.contains(found->second))
            << word << " in " << shown << '\n'
            << text;
      }
    }
    if (HasFailure()) break;
  }
}

}  // namespace
}  // namespace quorvex
