// Text that was written while output was off must reach no receiver, and all other text must reach
// every one, whatever is switched, corrected, undone or closed meanwhile.

#include <array>
#include <map>
#include <random>
#include <set>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/delete_range.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/undo.h"
#include "document/files/reading_transcript.h"
#include "document/files/saving_job.h"
#include "document/model/redaction.h"
#include "document/pages/line_numbers.h"
#include "realtime/air_lines.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/crash.h"
#include "translation/globals/global_task.h"
#include "translation/road.h"
#include "translation/session/text_on_air.h"

namespace quorvex {
namespace {

/// Makes strokes and the words that they write, all different. A word is some letters between two
/// "q".
std::vector<std::pair<std::string, std::string>> MakeWords() {
  std::vector<std::pair<std::string, std::string>> words;
  for (const char* start : {"S", "T", "K", "P", "W", "H", "R", "TK", "PW", "HR", "TP", "TH"}) {
    for (const char* vowel : {"A", "O", "E", "U", "AEU", "AOE"}) {
      for (const char* end : {"T", "G", "D", "L", "P", "B", "R"}) {
        const auto number = static_cast<int>(words.size());
        std::string word = "q";
        for (int rest = number + 16; rest > 0; rest /= 16)
          word += static_cast<char>('a' + rest % 16);
        words.emplace_back(std::string(start) + vowel + end, word + "q");
      }
    }
  }
  return words;
}

/// The words in a text, without the letters that corrections have put into them.
std::vector<std::string> FindWords(std::string text) {
  text = ToLowerCase(text);
  std::erase(text, 'z');
  std::vector<std::string> words;
  for (std::size_t at = 0; (at = text.find('q', at)) != text.npos;) {
    const std::size_t end = text.find_first_not_of("abcdefghijklmnop", at + 1);
    if (end != text.npos && text[end] == 'q') {
      words.push_back(text.substr(at, end + 1 - at));
      at = end + 1;
    } else {
      ++at;
    }
  }
  return words;
}

/// The words that somebody reads on a screen. Teletext sends a row again for each of its words.
std::vector<std::string> FindShownWords(std::string received) {
  for (char& c : received) c &= 0x7F;
  std::vector<std::string> shown;
  for (std::string& word : FindWords(std::move(received))) {
    if (std::ranges::find(shown, word) == shown.end()) shown.push_back(std::move(word));
  }
  return shown;
}

/// Takes away what was erased, such as a word that no longer fits its row and comes on the next.
std::string TakeErased(std::string received) {
  for (const std::string_view erasing : {"\b \b", "\\LB\\\\"}) {
    for (std::size_t at; (at = received.find(erasing, 1)) != received.npos;) {
      received.erase(at - 1, erasing.size() + 1);
    }
  }
  return received;
}

/// The words that a terminal shows. It erases with a blank.
std::vector<std::string> FindWordsOnTerminal(const std::string& received) {
  return FindWords(ReadTerminal(received));
}

std::string ReadViewer(const std::string& received) {
  ViewerScreen screen;
  screen.Take(received);
  std::string text;
  for (const std::string& line : screen.Text()) text += line + '\n';
  return text;
}

/// The words that a viewer shows, whatever it was sent again as a correction.
std::vector<std::string> FindWordsOnViewer(const std::string& received) {
  return FindWords(ReadViewer(received));
}

class Editor;

class OffTheRecord : public testing::Test {
 protected:
  OffTheRecord() {
    road.host.live_outputs = &outputs;
    outputs.host().open_modem = [this](const OutputSettings& settings) {
      return std::make_unique<TestLink>(receivers.at(settings.device_id));
    };
    for (const auto& [steno, word] : words) road.Define(steno + " = " + word);
    road.user.settings.translation.word_buffer = 0;
    outputs.KeepHeldWordsIn(held_words);
  }

  ~OffTheRecord() override { road.End(); }

  TestReceiver& Add(OutputSettings settings) {
    settings.connection_type = kFirstModem;
    settings.device_id = static_cast<int>(receivers.size());
    outputs.CreateOutput(settings);
    return *receivers.emplace_back(std::make_shared<TestReceiver>());
  }

  void Wait() {
    for (int i = 0; i < 3; ++i) {
      road.Wait(2s);
      outputs.Pump();
    }
  }
  /// Gives outputs their turn every tenth of a second.
  void PassTime(unsigned tenths) {
    log += " /" + std::to_string(tenths);
    for (; tenths > 0; --tenths) {
      road.Wait(100ms);
      outputs.Pump();
    }
  }
  void Switch(bool on) {
    if (!road.session()) road.Begin();
    road.session()->SetSendingOutput(is_on = on);
  }
  bool IsForViewers(const std::string& word) const {
    if (is_for_them.at(word) || sent_by_hand.contains(word)) return true;
    // The notes may bring the two words of a longer entry together.
    const auto longer =
        std::ranges::find(words, word, &std::pair<std::string, std::string>::second);
    const auto number = static_cast<std::size_t>(longer - words.begin());
    return number >= kLonger && IsForViewers(words[number - kLonger].second) &&
           IsForViewers(words[number - kLonger + 1].second);
  }
  std::string NextWord() {
    if (next_word % kEveryLonger == 1) {
      const bool is_whole = is_on && is_for_them.at(words[next_word - 1].second);
      const std::string& longer = words.at(next_word - 1 + kLonger).second;
      is_for_them[longer] = is_whole;
      // It belongs to whoever has its beginning.
      if (missed_by_second.contains(words[next_word - 1].second)) missed_by_second.insert(longer);
    }
    const auto& [steno, word] = words.at(next_word++);
    is_for_them[word] = is_on;
    if (!second_is_on) missed_by_second.insert(word);
    log += ' ' + word + (is_on ? "" : "(off)");
    return steno;
  }

  using Day =
      std::function<void(std::mt19937& random, TestReceiver& viewer, TestReceiver& terminal)>;
  void RunDays(const Day& run) {
    TestReceiver& viewer = Add({.output_type = kOutLaw});
    TestReceiver& terminal = Add({.output_type = kOutAnsi});
    Add({.output_type = kOutLaw});
    DefineLongerEntries();
    // In the first, a line begins with another word once the text above it has become longer. In
    // the second, a delete stroke leads behind words from before a crash that a viewer has missed.
    for (const unsigned seed : KnownAndRandomSeeds({884, 72000113}, 20)) {
      if (HasFailure()) break;
      SCOPED_TRACE(seed);
      std::mt19937 random(seed);
      road.user.settings.translation.word_buffer = seed % 3 == 0 ? 3 : 0;
      StartAgain();
      run(random, viewer, terminal);
    }
  }
  void FollowDays(bool with_breaks);
  /// Writes a word or begins a paragraph. Now and then switches output instead, and returns true.
  bool WriteOrSwitch(std::mt19937& random) {
    const unsigned choice = random() % 12;
    if (choice == 0) {
      Switch(!is_on);
      log += is_on ? " ON" : " OFF";
      return true;
    }
    road.Write(choice > 2 ? NextWord() : choice == 1 ? "STKPWHR" : "-FRPBLGTS");
    if (choice < 3) log += " P";
    return false;
  }
  void TakeBreak(std::mt19937& random, std::optional<Editor>& editor);
  void NoteRestoredWords(const std::vector<std::string>& before);
  void EditAtRandom(Editor& editor);
  void DoAnything(std::mt19937& random, Editor& editor);
  void Retransmit(std::mt19937& random);
  void SwitchSecondViewer();
  void ExpectSecondViewerIsRight(const ViewerScreen& screen);
  void StartAgain() {
    road.StartAgain();
    road.clock.SetTimeOfDay(9, 0);
    for (const auto& receiver : receivers) receiver->Take();
    next_word = 0;
    is_for_them.clear();
    may_be_hidden.clear();
    sent_by_hand.clear();
    replaced_word.clear();
    missed_by_second.clear();
    second_is_on = true;
    for (int i = 0; i < outputs.size(); ++i) outputs[i].SetEnabled(true);
    is_on = true;
    log.clear();
  }
  void DefineLongerEntries() {
    for (std::size_t i = 0; i + kLonger < words.size(); i += kEveryLonger) {
      road.Define(words[i].first + '/' + words[i + 1].first + " = " + words[i + kLonger].second);
    }
  }

  /// Corrects one word everywhere, and no other.
  void RunGlobal(std::size_t number) {
    const auto& [steno, word] = words.at(number);
    const std::vector<std::string> before = ReadWords();
    RunGlobalTask(road.document(), StenoGlobal({.key = EncodeStenoText(kStandardLayout, steno),
                                                .text = "qz" + word.substr(1)}));
    log += " global:" + word;
    EXPECT_EQ(ReadWords(), before) << log;
  }

  std::string Log() const { return TakeLog(road); }
  /// The program dies, and starts with what its change log holds.
  void Crash(std::string logged) {
    if (road.session()) road.Crash();
    BeginOutputsAnew(outputs, held_words, {receivers.begin(), receivers.end()});
    LoadLog(road, std::move(logged));
  }
  /// Outputs still hold some of the last words.
  void CrashInMidSentence() {
    StartAgain();
    road.Write("STKPWHR " + NextWord());
    PassTime(30);
    for (int i = 0; i < 3; ++i) road.Write(NextWord());
    Crash(Log());
  }

  std::vector<std::string> ReadWords() {
    std::vector<std::string> found;
    for (const std::string& paragraph : road.Paragraphs()) {
      for (const std::string& word : FindWords(paragraph)) found.push_back(word);
    }
    return found;
  }

  /// The page and line on which each word stands.
  std::map<std::string, std::pair<int, int>> FindPlaces() {
    std::map<std::string, std::pair<int, int>> places;
    for (CParagraph* each = &road.document().GetFirstParagraph(); each; each = each->Next()) {
      for (const AirLine& line : ReadAirLines(road.document(), *each, AirScope::kAllOnAir)) {
        std::u16string text;
        for (const AirCharacter& shown : line.text) text += shown.character;
        const CDocHandle at(road.document(), *each, line.start);
        for (const std::string& word : FindWords(WStringToStdString(text))) {
          places[word] = {at.GetPage(), GetLineNumber(at)};
        }
      }
    }
    return places;
  }

  /// Some words also have an entry together with the word after them, which writes a third word.
  static constexpr std::size_t kEveryLonger = 5, kLonger = 300;
  const std::vector<std::pair<std::string, std::string>> words = MakeWords();
  Road road{"STKPWHR = {Q}\n-FRPBLGTS = {A}\n-FPLT = {.}\n* = {DELETE}"};
  const std::filesystem::path held_words = road.folder / "held-words";
  const std::filesystem::path translated_strokes = road.folder / "held-words-translated";
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
  std::size_t next_word = 0;
  std::map<std::string, bool> is_for_them;
  std::set<std::string> may_be_hidden;
  std::set<std::string> sent_by_hand;                ///< to viewers only
  std::map<std::string, std::string> replaced_word;  ///< what each correction stands for
  bool is_on = true;
  bool switches_second = false;  ///< of two viewers, the second is switched alone, too
  bool second_is_on = true;
  std::set<std::string> missed_by_second;
  std::string log;
};

/// Edits a transcript at random, and now and then undoes an edit.
class Editor {
 public:
  Editor(CEngDoc& document, std::mt19937& random) : document_(document), random_(random) {}

  /// Makes a random edit and returns its text for the log. `new_word` gives the words that replace
  /// an old one.
  std::string Edit(const std::function<std::string(const std::string& old)>& new_word) {
    CParagraph* paragraph = &document_.GetFirstParagraph();
    for (int i = static_cast<int>(random_() % 1000) % document_.GetParagraphCount(); i > 0; --i) {
      paragraph = paragraph->Next();
    }
    const std::u16string text = paragraph->GetPlainText();
    const std::size_t letter = text.find(u'q', text.empty() ? 0 : random_() % text.size());
    if (letter == text.npos) return {};
    CDocHandle at(document_, *paragraph, paragraph->text().SkipCodes(0));
    for (std::size_t i = 0; i < letter; ++i)
      at.SetCharIndex(paragraph->text().NextText(at.index()));
    const bool begins_word = letter == 0 || text[letter - 1] == u' ';

    steps_.emplace_back(at);
    const auto recording = steps_.back().Record();
    const auto deed = random_() % 7;
    const bool is_possible = deed == 2   ? paragraph->Next() && begins_word && letter > 0
                             : deed == 3 ? paragraph->Previous() != nullptr
                                         : begins_word || deed > 4;
    if (!is_possible) return {};
    const std::u16string old = text.substr(letter, text.find(u' ', letter) - letter);
    const auto gap = gaps_.extract(paragraph->GetId());
    switch (deed) {
      case 0: {
        const bool fills_gap = gap && letter - gap.mapped().letter <= 1;
        InsertTypedText(at, new_word(fills_gap ? gap.mapped().word : "") + " ", kTypedText);
        return " typed";
      }
      case 4: {
        // The last paragraph is left alone, since words inserted at the live end would be new text.
        if (!paragraph->Next()) return {};
        const std::vector<std::string> replaced = FindWords(WStringToStdString(old));
        if (replaced.size() != 1) return {};
        DeleteChars(at, static_cast<int>(old.size()));
        // Only the first one takes the place of the old word.
        const std::string first = new_word(replaced[0]);
        const std::string words = first + ' ' + new_word({});
        for (const char letter : words) InsertTypedText(at, std::string(1, letter), kTypedText);
        return " for:" + replaced[0];
      }
      case 1: {
        DeleteChars(at, static_cast<int>(old.size()));
        const std::vector<std::string> deleted = FindWords(WStringToStdString(old));
        if (deleted.size() == 1) gaps_[paragraph->GetId()] = {letter, deleted[0]};
        return " deleted";
      }
      case 2:
        SplitParagraph(at);
        return " split";
      case 3:
        at.SetCharIndex(paragraph->text().SkipCodes(0));
        gaps_.erase(paragraph->Previous()->GetId());
        JoinWithPreviousParagraph(at);
        SpaceSeam(at);
        return " joined";
      default:
        if (begins_word) at.MoveChars(1);
        InsertTypedText(at, "z", kTypedText);
        return " mended";
    }
  }
  std::string Undo() {
    if (steps_.empty()) return {};
    gaps_.erase(steps_.back().position().GetParagraphId());
    const bool done = steps_.back().Undo();
    steps_.pop_back();
    return done ? " undone" : "";
  }
  /// A global empties the undo list.
  void ForgetSteps() { steps_.clear(); }

 private:
  CEngDoc& document_;
  std::mt19937& random_;
  std::vector<CUndo> steps_;
  /// Where the last edit of a paragraph has deleted a word. One that is typed there replaces it.
  struct Gap {
    std::size_t letter;
    std::string word;
  };
  std::map<int, Gap> gaps_;
};

void OffTheRecord::EditAtRandom(Editor& editor) {
  log += editor.Edit([this](const std::string& old) {
    NextWord();
    std::string word = words[next_word - 1].second;
    // A correction is for those who have had what it corrects.
    if (!old.empty()) {
      is_for_them[word] = is_for_them.at(old);
      replaced_word[word] = old;
      missed_by_second.erase(word);
      if (missed_by_second.contains(old)) missed_by_second.insert(word);
      if (sent_by_hand.contains(old)) sent_by_hand.insert(word);
      if (may_be_hidden.contains(old)) may_be_hidden.insert(word);
      return word;
    }
    // Between hidden words it is as hidden as they are.
    if (is_on) may_be_hidden.insert(word);
    return word;
  });
}

/// Sends some paragraphs to viewers, whatever was off the record there.
void OffTheRecord::Retransmit(std::mt19937& random) {
  if (!road.session()) return;
  CDocHandle at(road.document());
  for (unsigned i = random() % road.document().GetParagraphCount(); i > 0; --i) {
    at.StepParagraph(true);
  }
  log += " RETRANSMIT";
  for (unsigned left = 1 + random() % 3; left > 0; --left) {
    if (road.session()->RetransmitParagraph(at)) {
      for (const std::string& word :
           FindWords(WStringToStdString(at.GetParagraph().GetPlainText()))) {
        log += ':' + word;
        may_be_hidden.erase(word);
        sent_by_hand.insert(word);
        // A delete stroke leaves the first part of a longer entry.
        for (std::size_t i = kLonger; i < words.size(); i += kEveryLonger) {
          if (words[i].second == word) sent_by_hand.insert(words[i - kLonger].second);
        }
        // Undo brings the old word back, perhaps among others that stay hidden.
        for (auto old = replaced_word.find(word); old != replaced_word.end();
             old = replaced_word.find(old->second)) {
          sent_by_hand.insert(old->second);
          may_be_hidden.insert(old->second);
        }
      }
    }
    if (!at.StepParagraph(true)) break;
  }
}

/// It gets what is written while it is on, with all corrections, and nothing else.
void OffTheRecord::SwitchSecondViewer() {
  if (!road.session()) return;
  second_is_on = !second_is_on;
  road.session()->SwitchOutput(outputs[2], second_is_on);
  log += second_is_on ? " SECOND-ON" : " SECOND-OFF";
}

/// Does one of the things that may happen while somebody reads the live text.
void OffTheRecord::DoAnything(std::mt19937& random, Editor& editor) {
  switch (random() % 14) {
    case 13:
      switches_second ? SwitchSecondViewer() : Retransmit(random);
      break;
    case 0:
      Switch(!is_on);
      log += is_on ? " ON" : " OFF";
      break;
    case 1:
      road.Write("STKPWHR");
      log += " Q";
      break;
    case 2:
      road.Write("-FRPBLGTS");
      log += " A";
      break;
    case 3:
      road.Write("-FPLT");
      log += " .";
      break;
    case 4:
      if (next_word > 3) road.Write("*");
      log += " *";
      break;
    case 5:
    case 6:
      EditAtRandom(editor);
      break;
    case 7:
      log += editor.Undo();
      break;
    case 8:
      if (next_word > 0) RunGlobal(random() % next_word);
      editor.ForgetSteps();
      break;
    default:
      road.Write(NextWord());
  }
}

TEST_F(OffTheRecord, WordsThatWaitForCorrectionsGoOutWhenOutputIsOnAgain) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  road.user.settings.translation.word_buffer = 3;
  for (int i = 0; i < 5; ++i) road.Write(NextWord());
  Wait();
  EXPECT_THAT(FindWords(terminal.received), testing::SizeIs(2));
  Switch(false);
  road.Write("*");
  for (int i = 0; i < 5; ++i) road.Write(NextWord());
  Wait();
  EXPECT_THAT(FindWords(terminal.received), testing::SizeIs(2));
  Switch(true);
  Wait();
  EXPECT_THAT(FindWords(terminal.received), testing::ElementsAre(words[0].second, words[1].second,
                                                                 words[2].second, words[3].second));
}

void OffTheRecord::FollowDays(bool with_breaks) {
  RunDays([this, with_breaks](std::mt19937& random, TestReceiver&, TestReceiver&) {
    std::optional<Editor> editor(std::in_place, road.document(), random);
    std::string shown;
    ViewerScreen screen, second;
    const auto look = [&] {
      screen.Take(receivers[0]->Take());
      shown += receivers[1]->Take();
      const std::string received = receivers[2]->Take();
      for (const std::string& word : FindWords(received)) {
        EXPECT_FALSE(missed_by_second.contains(word)) << word << log;
      }
      second.Take(received);
    };
    for (int step = 0; step < 80; ++step) {
      DoAnything(random, *editor);
      if (random() % 2 == 0) Wait();
      look();
      if (!with_breaks || random() % 20 != 0) continue;
      TakeBreak(random, editor);
      look();
    }
    if (!road.session()) return;
    Wait();
    road.End();
    outputs.Pump();
    look();

    std::vector<std::string> expected;
    for (const std::string& word : ReadWords()) {
      if (IsForViewers(word) && !may_be_hidden.contains(word)) expected.push_back(word);
    }
    // Lines that move while output is off are sent again once it is on.
    const auto places = is_on ? FindPlaces() : std::map<std::string, std::pair<int, int>>();
    for (const ViewerScreen::Line& line : screen.lines()) {
      for (const std::string& word : FindWords(line.text)) {
        const auto place = places.find(word);
        if (place == places.end()) continue;
        EXPECT_EQ(std::pair(line.page, line.number), place->second) << word << log;
      }
    }
    std::vector<std::string> read;
    for (const std::string& line : screen.Text()) {
      for (const std::string& word : FindWords(line)) {
        EXPECT_TRUE(IsForViewers(word)) << word << log;
        if (!may_be_hidden.contains(word)) read.push_back(word);
      }
    }
    EXPECT_EQ(read, expected) << log << '\n'
                              << testing::PrintToString(screen.Text()) << '\n'
                              << testing::PrintToString(road.Paragraphs());
    for (const std::string& word : FindWords(shown))
      EXPECT_TRUE(is_for_them.at(word)) << word << log;
    if (!with_breaks || switches_second) ExpectSecondViewerIsRight(second);
  });
}

void OffTheRecord::ExpectSecondViewerIsRight(const ViewerScreen& screen) {
  std::vector<std::string> expected, read;
  for (const std::string& word : ReadWords()) {
    const bool is_known = !may_be_hidden.contains(word);
    if (is_known && IsForViewers(word) && !missed_by_second.contains(word)) {
      expected.push_back(word);
    }
  }
  for (const std::string& line : screen.Text()) {
    for (const std::string& word : FindWords(line)) {
      if (!may_be_hidden.contains(word)) read.push_back(word);
    }
  }
  EXPECT_EQ(read, expected) << log << '\n'
                            << testing::PrintToString(screen.Text()) << '\n'
                            << testing::PrintToString(road.Paragraphs());
}

/// The job ends, or the program dies or is ended by the system. Somebody works in the transcript
/// before realtime goes on.
void OffTheRecord::TakeBreak(std::mt19937& random, std::optional<Editor>& editor) {
  editor.reset();
  const bool is_interrupted = road.session() && random() % 2 == 0;
  const bool is_crash = is_interrupted && random() % 2 == 0;
  bool goes_on_off_air = false;
  log += is_crash ? " CRASH" : is_interrupted ? " LOGOUT" : " END";
  if (!is_crash) {
    if (is_interrupted) road.session()->AwaitReturn();
    road.End();
    outputs.Pump();
  }
  Crash(Log());
  if (!is_interrupted) {
    const bool is_short = next_word % 2 == 0;
    road.clock.Advance(is_short ? 5min : 10min);
    goes_on_off_air = is_short && !is_on;
    if (is_short) log += " SHORT";
    is_on = true;
    outputs[2].SetEnabled(second_is_on);  // as the program does
  }
  const bool is_translated_again = random() % 3 == 0;
  if (is_translated_again) {
    TranslateInterrupted(road.document(), road.notes_path(), road.host);
  }
  const std::vector<std::string> before = ReadWords();
  if (is_translated_again) {
    road.Retranslate();
    if (!is_interrupted && random() % 2 == 0) road.Begin(TranslationMode::kQuickTran);
    log += " RETRANSLATED";
  }
  editor.emplace(road.document(), random);
  std::size_t typed = next_word;
  for (unsigned edits = random() % 6; edits > 0; --edits) EditAtRandom(*editor);
  // One that is typed where another was just deleted is for whoever had that.
  for (; typed < next_word; ++typed) {
    const std::string& word = words[typed].second;
    if (may_be_hidden.contains(word)) missed_by_second.erase(word);
  }
  if (random() % 3 == 0) {
    road.document().EditHeader().layout.lines_per_page = 5 + static_cast<int>(random() % 20);
    log += " layout";
  }
  road.Begin();
  is_on &= !goes_on_off_air;
  log += " BEGIN";
  if (is_translated_again) NoteRestoredWords(before);
  Wait();
}

/// Notes still have the words that were deleted or replaced. Nobody knows whether those of a
/// sidebar were there when it was sent by hand.
void OffTheRecord::NoteRestoredWords(const std::vector<std::string>& before) {
  for (const std::string& word : ReadWords()) {
    const bool was_there = std::ranges::find(before, word) != before.end();
    if (!was_there && !is_for_them.at(word)) may_be_hidden.insert(word);
  }
}

/// A colleague takes over, or a cable is changed.
TEST_F(OffTheRecord, ASidebarGoesOnBehindAShortBreak) {
  Add({.output_type = kOutLaw});
  road.Write(words[0].first);
  Switch(false);
  constexpr struct {
    std::chrono::minutes time;
    bool is_crash;
  } kBreaks[] = {{9min, false}, {0min, true}, {9min, false}, {10min, false}};
  for (int word = 1; const auto& [time, is_crash] : kBreaks) {
    is_crash ? Crash(Log()) : road.End();
    road.clock.Advance(time);
    road.Begin();
    road.Write("STKPWHR " + words[word++].first);
    Wait();
  }
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received),
            (std::vector{words[0].second, words[4].second}));
}

/// At lunch the reporter chooses "Retranslate" for the job in which she goes on.
TEST_F(OffTheRecord, AMorningThatIsTranslatedAgainStaysAtViewers) {
  Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  road.Write("STKPWHR " + words[0].first + ' ' + words[1].first + ' ' + words[2].first);
  Wait();
  Switch(false);
  road.Write("-FRPBLGTS " + words[3].first + " -FPLT STKPWHR " + words[4].first);
  Wait();
  Switch(true);
  road.Write("-FRPBLGTS " + words[5].first + " -FPLT");
  Wait();
  const auto find = [this](int word) {
    CDocHandle at(road.document());
    const std::u16string text = StdStringToWString(words[word].second.substr(1));
    while (at.GetParagraphText().find(text) == std::u16string::npos && at.StepParagraph(true)) {
    }
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(text)) - 1);
    return at;
  };
  const auto mend = [&](int word, const std::string& text) {
    CDocHandle at = find(word);
    DeleteChars(at, 4);
    InsertTypedText(at, text, kTypedText);
    for (int i = 0; i < 3; ++i) Wait();
  };
  Switch(false);
  mend(1, words[20].second + ' ' + words[25].second);  // only the first one has its place
  Switch(true);
  CDocHandle replaced = find(5);
  ReplaceWithTypedText(replaced, 4, StdStringToWString(words[24].second), kTypedText);
  CDocHandle deleted = find(4);
  DeleteChars(deleted, 4);
  ViewerScreen screen;
  for (int part = 0; part < 2; ++part) {
    road.Retranslate();
    outputs.Pump();
    screen.Take(receivers[0]->Take());
    road.Begin();
    for (int i = 0; i < 3; ++i) Wait();
    std::string received = receivers[0]->Take();
    EXPECT_EQ(FindWords(received), part == 0 ? std::vector({words[0].second, words[1].second,
                                                            words[2].second, words[5].second})
                                             : std::vector<std::string>());
    screen.Take(received);
    road.Write("STKPWHR " + words[6 + part].first + " -FRPBLGTS " + words[8 + part].first);
    Wait();
  }
  mend(6, words[21].second);
  mend(0, words[22].second);
  mend(3, words[23].second);
  road.End();
  outputs.Pump();
  screen.Take(receivers[0]->Take());
  EXPECT_THAT(screen.Text(), testing::ElementsAre("     Q    qgcq qbbq qcbq?", "     A    Qfbq.",
                                                  "     Q    qfcq?", "     A    Qibq.",
                                                  "     Q    Qhbq?", "     A    Qjbq"));
}

/// One stroke ends the sentence before and says "Yes, sir": the mark belongs to that, and not the
/// words.
TEST_F(OffTheRecord, NotesLeaveAnAnswerWithWhoeverHadItThoughItsStrokeHasEndedTheQuestion) {
  Add({.output_type = kOutLaw});
  road.Define("KWRES = {?}{A}" + words[20].second + "\nPHAPL = {,}" + words[21].second +
              "\nPAUZ = {P}(" + words[22].second + ".)");
  const auto say = [this](bool on, const std::string& strokes) {
    Switch(on);
    road.Write(strokes);
  };
  for (const auto& [off, on, expected] : std::vector<std::array<std::string, 3>>{
           {"KWRES", words[2].first, words[2].second},
           {words[1].first, "KWRES", words[20].second},
           {words[1].first, "PHAPL", words[21].second},
           {"-FRPBLGTS", "PAUZ", words[22].second},
       }) {
    SCOPED_TRACE(off + ' ' + on);
    StartAgain();
    say(true, "STKPWHR " + words[0].first);
    say(false, off);
    say(true, on);
    Wait();
    road.Retranslate();
    road.Begin();
    for (int i = 0; i < 3; ++i) Wait();
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), (std::vector{words[0].second, expected}));
  }
}

/// Somebody adds a word to a sidebar and deletes another before the reporter sends it by hand.
TEST_F(OffTheRecord, DeletedWordsThatNotesBringBackAreForWhoeverHadThem) {
  Add({.output_type = kOutLaw});
  Switch(false);
  road.Write("STKPWHR " + words[0].first + ' ' + words[1].first + ' ' + words[2].first);
  Switch(true);
  road.Write("-FRPBLGTS " + words[3].first + ' ' + words[4].first);
  Wait();
  CDocHandle at(road.document(), *road.document().GetLastParagraph().Previous());
  const std::u16string word = StdStringToWString(words[1].second);
  at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(word)));
  InsertTypedText(at, words[20].second + ' ', kTypedText);
  at.SkipToTextChar();
  DeleteChars(at, 5);
  EXPECT_TRUE(road.session()->RetransmitParagraph(at));
  at.MoveTo(road.document().GetLastParagraph(), 0);
  at.SkipToTextChar();
  ReplaceWithTypedText(at, 4, StdStringToWString(words[21].second), kTypedText);
  road.Write("STKPWHR " + words[5].first);
  for (int i = 0; i < 3; ++i) Wait();
  const auto read = [this] { return FindWordsOnViewer(receivers[0]->received); };
  EXPECT_EQ(read(), (std::vector{words[0].second, words[20].second, words[2].second,
                                 words[21].second, words[4].second, words[5].second}));
  road.Retranslate();
  road.Begin();
  for (int i = 0; i < 3; ++i) Wait();
  EXPECT_EQ(read(), (std::vector{words[0].second, words[2].second, words[3].second, words[4].second,
                                 words[5].second}));
}

/// The next stroke would make one word of both.
TEST_F(OffTheRecord, NotesDontJoinAWordToWhatWasWrittenOffTheRecord) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  DefineLongerEntries();
  road.Write("STKPWHR " + words[5].first);
  Wait();
  Switch(false);
  road.Write(words[6].first);
  Wait();
  road.session()->AwaitReturn();
  road.Retranslate();
  road.Begin();
  Wait();
  EXPECT_EQ(ReadWords(), (std::vector{words[5].second, words[6].second}));
  road.Write("*");
  road.End();
  EXPECT_EQ(FindWordsOnViewer(viewer.Take()), std::vector{words[5].second});
}

/// The amount is what the closed part is about, and the transcript has it as one number.
TEST_F(OffTheRecord, AmountsAndNamesAreForWhoeverHasHeardAllOfThem) {
  road.Define(
      "KAT = cat\nTWEPB = twenty\nTPAOEUF = five\nPHEUL = million\nTPHAOEUPB = nineteen\n"
      "TPHAOEUPBT = ninety\nPW* = {&b}\nA* = {&a}\nTPH* = {&n}\nTKOG = dog\n-G = {^ing}");
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  const struct {
    const char* before;
    const char* since;
    const char* text;
    const char* has_before;  ///< whoever was on before, and off since
  } cases[] = {
      {"TWEPB", "TPAOEUF PHEUL", "25 million", ""},
      {"TPHAOEUPB", "TPHAOEUPBT TPAOEUF", "nineteen ninety-five", ""},
      {"PW*", "A* TPH*", "ban", " b"},
  };
  for (const auto& c : cases) {
    for (const bool is_alone : {false, true}) {
      for (const bool is_on : {false, true}) {
        SCOPED_TRACE(std::string(c.text) + (is_alone ? " alone" : " all") +
                     (is_on ? " on" : " off"));
        StartAgain();
        road.Write("STKPWHR KAT");
        const auto turn = [&](bool on) {
          for (int i = 0; i < 2 && is_alone; ++i) road.session()->SwitchOutput(outputs[i], on);
          if (!is_alone) Switch(on);
        };
        if (is_on) turn(false);
        road.Write(c.before);
        turn(is_on);
        road.Write(std::string(c.since) + " TKOG");
        turn(true);
        road.Write("STKPWHR KAT");
        for (int i = 0; i < 5; ++i) Wait();
        road.End();
        EXPECT_EQ(road.Paragraphs().front(), "Q Cat " + std::string(c.text) + " dog.");
        EXPECT_EQ(
            ReadViewer(viewer.received),
            std::string("     Q    Cat") + (is_on ? " dog." : c.has_before) + "\n     Q    Cat\n");
        const std::string all = viewer.received + terminal.received;
        for (const char* const secret : {"25", "illion", "inety", "an"}) {
          EXPECT_THAT(all, testing::Not(testing::HasSubstr(secret)));
        }
      }
    }
  }
}

TEST_F(OffTheRecord, NotesJoinWhatLiveTextHasJoinedOverLunch) {
  Add({.output_type = kOutLaw});
  Add({.output_type = kOutAnsi});
  road.Define("KAT = cat\nTHEU = thirty\nAEUGT = eight");
  RealtimeOutputs none(road.user);
  enum Lunch { kPlain, kOneIsOff, kNone, kNextDay, kOff, kOffUntilNextDay };
  for (const Lunch lunch : {kPlain, kOneIsOff, kNone, kNextDay, kOff, kOffUntilNextDay}) {
    const bool is_off = lunch == kOff || lunch == kOffUntilNextDay;
    SCOPED_TRACE(lunch);
    StartAgain();
    road.host.live_outputs = lunch == kNone ? &none : &outputs;
    road.Write("STKPWHR");
    if (lunch == kOneIsOff) road.session()->SwitchOutput(outputs[1], false);
    if (is_off) Switch(false);
    road.Write("KAT THEU");
    road.End();
    const bool is_next_day = lunch == kNextDay || lunch == kOffUntilNextDay;
    road.clock.Advance(is_next_day ? 24h : 1h);
    road.Begin();
    if (lunch == kOneIsOff) road.session()->SwitchOutput(outputs[1], true);
    road.Write("AEUGT -FPLT");
    road.End();
    const std::string live = road.Text();
    EXPECT_EQ(live, is_off ? "Q Cat 30 8." : "Q Cat 38.");
    road.Retranslate();
    road.Begin(TranslationMode::kQuickTran);
    EXPECT_EQ(road.Text(), live) << "from the notes";
  }
}

/// A global joins both words. They are apart again when its entry has gone and the notes are
/// translated once more.
TEST_F(OffTheRecord, AWordComesBackThatAGlobalHasJoinedToASidebar) {
  Add({.output_type = kOutLaw});
  road.Write("STKPWHR " + words[0].first + ' ' + words[1].first);
  Wait();
  Switch(false);
  road.Write(words[2].first);
  Switch(true);
  road.Write(words[3].first);
  Wait();
  DixEntry joined{.key = EncodeStenoText(kStandardLayout, words[1].first + '/' + words[2].first),
                  .text = words[20].second};
  road.dictionary().StoreEntry(joined);
  RunGlobalTask(road.document(), StenoGlobal(joined));
  Wait();
  EXPECT_EQ(ReadWords(), (std::vector{words[0].second, words[20].second, words[3].second}));
  road.dictionary().DeleteEntry(joined);
  road.Retranslate();
  road.Begin();
  for (int i = 0; i < 3; ++i) Wait();
  EXPECT_EQ(ReadWords(),
            (std::vector{words[0].second, words[1].second, words[2].second, words[3].second}));
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received),
            (std::vector{words[0].second, words[1].second, words[3].second}));
}

/// Others may read along when a job is replayed, on whatever day and from whatever is left of it.
TEST_F(OffTheRecord, AReplaySendsWhatWasOnTheRecordAndNothingElse) {
  RunDays([this](std::mt19937& random, TestReceiver&, TestReceiver&) {
    for (int sitting = 0; sitting < 3; ++sitting) {
      log += " SITTING";
      for (int step = 0; step < 15; ++step) {
        if (!WriteOrSwitch(random) && random() % 2 == 0) Wait();
      }
      const bool is_crash = random() % 4 == 0;
      is_crash ? Crash(Log()) : road.End();
      if (random() % 3 != 0) continue;
      road.clock.Advance(24h);
      is_on |= !is_crash;
    }
    outputs.Pump();
    // Nobody has read along, so the user is asked whether all may go out now.
    if (GetAllChangesOfAirMark(road.document()).empty()) return;
    for (int replay = 0; replay < 2; ++replay) {
      if (random() % 2 == 0) {
        road.Retranslate();
        road.Begin(TranslationMode::kQuickTran);
      }
      if (random() % 2 == 0) road.clock.Advance(24h);
      road.Retranslate();
      outputs.Pump();
      for (const auto& receiver : receivers) receiver->Take();
      log += " REPLAY";
      road.Begin(TranslationMode::kVirtualRealtime);
      while (road.session()) Wait();
      outputs.Pump();
      std::vector<std::string> expected = ReadWords();
      std::erase_if(expected, [this](const std::string& word) { return !IsForViewers(word); });
      EXPECT_EQ(FindWordsOnTerminal(receivers[1]->Take()), expected) << log;
      EXPECT_EQ(FindWordsOnViewer(receivers[0]->Take()), expected) << log;
    }
  });
}

/// A colleague may be live on the same encoder while somebody practises with the notes of a day.
TEST_F(OffTheRecord, AReplayIsSentOnlyWhileItsUserHasOutputOn) {
  Add({.output_type = kOutLaw});
  Add({.output_type = kOutAnsi});
  struct : ReplayControl {
    bool TakeTurn() override { return std::exchange(next, false); }
    bool IsStopped() const override { return false; }
    bool next = false;
  } control;
  road.host.replay_control = &control;
  const auto write = [this](bool on) {
    Switch(on);
    for (int i = 0; i < 2; ++i) road.Write(NextWord());
  };
  for (const bool on : {true, false, true}) write(on);
  for (const bool begins_on : {true, false}) {
    road.Retranslate();
    outputs.Pump();
    for (const auto& receiver : receivers) receiver->Take();
    road.Begin(TranslationMode::kVirtualRealtime);
    std::vector<std::string> expected;
    for (int i = 0; i < 6; ++i) {
      const bool on = begins_on == (i % 5 == 0);
      Switch(on);
      control.next = true;
      Wait();
      if (on && i / 2 != 1) expected.push_back(words[i].second);
    }
    while (road.session()) Wait();
    outputs.Pump();
    EXPECT_EQ(FindWordsOnTerminal(receivers[1]->Take()), expected) << begins_on;
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->Take()), expected) << begins_on;
  }
  road.host.replay_control = nullptr;
}

/// Whoever replays it is asked then, since nobody can have told what was off the record.
TEST_F(OffTheRecord, ASittingWithoutOutputsIsKnownFromOneThatWasOff) {
  Add({.output_type = kOutLaw});
  std::vector<AirMark> marks;
  for (const auto& [has_output, is_on] :
       {std::pair(true, true), std::pair(false, true), std::pair(true, false)}) {
    road.host.live_outputs = has_output ? &outputs : nullptr;
    road.Begin();
    road.session()->SetSendingOutput(is_on);
    road.Write(NextWord());
    road.End();
    marks.push_back(has_output ? is_on ? AirMark::kOnAir : AirMark::kOffAir : AirMark::kUnknown);
  }
  std::vector<AirMark> kept;
  for (const auto& [stroke, mark] : GetAllChangesOfAirMark(road.document())) kept.push_back(mark);
  EXPECT_THAT(kept, testing::UnorderedElementsAreArray(marks));
}

/// A viewer isn't sent hundreds of pages because a job goes on.
TEST_F(OffTheRecord, ABreakBringsViewersWhatWasChangedAndNothingElse) {
  Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  for (int i = 0; i < 12; ++i) road.Write("STKPWHR " + NextWord() + " -FPLT");
  Wait();
  ViewerScreen screen;
  for (const bool is_crash : {false, true}) {
    if (!is_crash) road.End();
    outputs.Pump();
    screen.Take(receivers[0]->Take());
    Crash(Log());
    const auto find = [this](int word) {
      CDocHandle at(road.document());
      const std::u16string text = StdStringToWString("Q" + words[word].second.substr(1));
      while (at.GetParagraphText().find(text) == std::u16string::npos) at.StepParagraph(true);
      at.SetCharIndex(static_cast<int>(at.GetParagraphText().find(text)));
      return at;
    };
    const int first = is_crash ? 5 : 1;
    const CDocHandle secret = find(first);
    CDocHandle end(secret);
    end.MoveChars(4);
    RedactText(secret, end);
    CDocHandle typo = find(first + 2);
    typo.MoveChars(1);
    InsertTypedText(typo, "z", kTypedText);
    road.Begin();
    for (int i = 0; i < 10; ++i) Wait();
    const std::string received = receivers[0]->Take();
    const auto refreshes = SplitString(received, '\2');
    EXPECT_EQ(std::ranges::count(refreshes, "E\3"), is_crash ? 3 : 2)
        << "after a crash also the end";
    screen.Take(received);
    EXPECT_THAT(screen.Text(), testing::Contains("     Q"));
    EXPECT_THAT(screen.Text(), testing::SizeIs(12));
    EXPECT_THAT(FindWords(received), testing::Contains(words[first + 2].second));
    EXPECT_THAT(FindWords(received), testing::Not(testing::Contains(words[first].second)));
  }
}

/// A scopist gives the copy a name of her own, and a viewer may be away when something is
/// corrected.
TEST_F(OffTheRecord, WhatIsSealedLeavesTheViewersWhereverItWasSealed) {
  Add({.output_type = kOutLaw});
  const std::filesystem::path name = road.document().GetPath();
  enum Case { kInScopistsCopy, kWhileViewerIsAway, kAtTheEndWhileViewerIsAway };
  for (const Case at : {kInScopistsCopy, kWhileViewerIsAway, kAtTheEndWhileViewerIsAway}) {
    SCOPED_TRACE(at);
    StartAgain();
    receivers[0]->reachable = true;
    road.document().EditHeader().layout.redact = 1;
    for (int i = 0; i < 3; ++i) {
      road.Write("STKPWHR " + NextWord() + " -FPLT");
      Wait();
    }
    if (at == kInScopistsCopy) {
      road.End();
      road.document().SetPath(road.folder / "job, scoped.qvx");
      Crash(Log());
    } else {
      receivers[0]->reachable = false;
    }
    CDocHandle secret(road.document(), *road.document().GetFirstParagraph().Next());
    secret.SkipToTextChar();
    CDocHandle end(secret);
    end.MoveChars(4);
    RedactText(secret, end);
    if (at != kInScopistsCopy) Wait();
    if (at == kAtTheEndWhileViewerIsAway) road.End();
    const std::string saved = Log();
    road.document().SetPath(name);
    Crash(saved);
    receivers[0]->reachable = true;
    road.Begin();
    for (int i = 0; i < 3; ++i) Wait();
    ViewerScreen screen;
    screen.Take(receivers[0]->Take());
    std::string text;
    for (const std::string& line : screen.Text()) text += line + '\n';
    const std::string sealed = ReadWords().at(1);
    EXPECT_THAT(FindWords(text), testing::SizeIs(2)) << sealed << '\n' << text;
    EXPECT_THAT(FindWords(text), testing::Not(testing::Contains(sealed)));
    road.End();
  }
}

/// The last word of a question may only go out when the answer has begun.
TEST_F(OffTheRecord, AWrappedWordStaysWithItsParagraphWhenTheNextOneIsCorrected) {
  TestReceiver& viewer =
      Add({.output_type = kOutLaw, .force_margins = 1, .flush_word_delay = 1500});
  const auto write = [this](const std::string& stroke) {
    road.Write(stroke);
    road.Wait(100ms);
  };
  write("STKPWHR");
  for (int i = 0; i < 6; ++i) write(NextWord());
  for (const char* const label : {"-FRPBLGTS", "STKPWHR"}) {
    write(label);
    write(NextWord());
  }
  Wait();
  CDocHandle answer(road.document(), *road.document().GetLastParagraph().Previous());
  answer.SkipToTextChar();
  answer.MoveChars(1);
  InsertTypedText(answer, "z", kTypedText);
  road.End();
  EXPECT_EQ(FindWordsOnViewer(viewer.Take()), ReadWords());
}

TEST_F(OffTheRecord, AnAnswerOfOneWordThatWaitsAtACrashMayBeCorrected) {
  Add({.output_type = kOutLaw});
  road.user.settings.translation.word_buffer = 3;
  road.Write("STKPWHR " + NextWord() + ' ' + NextWord() + " -FRPBLGTS " + NextWord());
  Wait();
  Crash(Log());
  CDocHandle answer(road.document(), road.document().GetLastParagraph());
  answer.SkipToTextChar();
  answer.MoveChars(3);
  InsertTypedText(answer, "z", kTypedText);
  road.Begin();
  road.Write("STKPWHR " + NextWord());
  road.End();
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->Take()), ReadWords());
}

TEST_F(OffTheRecord, WordsThatWaitAtACrashGoOutThoughTheJobIsTranslatedAgain) {
  Add({.output_type = kOutLaw});
  Add({.output_type = kOutAnsi});
  road.user.settings.translation.word_buffer = 3;
  for (const bool is_at_once : {false, true}) {
    SCOPED_TRACE(is_at_once);
    StartAgain();
    road.Write("STKPWHR " + NextWord() + ' ' + NextWord() + " -FRPBLGTS");
    for (int i = 0; i < 4; ++i) road.Write(NextWord());
    Wait();
    const std::string shown = receivers[0]->Take(), written = receivers[1]->Take();
    Crash(Log());
    road.Retranslate();
    if (!is_at_once) road.Begin(TranslationMode::kQuickTran);
    road.Begin();
    road.Write(NextWord());
    road.End();
    outputs.Pump();
    EXPECT_EQ(FindWordsOnViewer(shown + receivers[0]->Take()), ReadWords());
    EXPECT_EQ(FindWords(written + receivers[1]->Take()), ReadWords());
    EXPECT_EQ(ReadWords().size(), 7u);
  }
}

TEST_F(OffTheRecord, AfterABreakASingleViewerIsCorrectedInAllButWhatItHasMissed) {
  for (int i = 0; i < 2; ++i) Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  ViewerScreen screen;
  const auto read = [&] {
    screen.Take(receivers[1]->Take());
    return JoinStrings(screen.Text(), '|');
  };
  for (const bool is_crash : {false, true}) {
    SCOPED_TRACE(is_crash);
    StartAgain();
    screen = {};
    road.Write("STKPWHR " + words[0].first + ' ' + words[1].first);
    road.session()->SwitchOutput(outputs[1], false);
    road.Write(words[2].first + " -FRPBLGTS " + words[3].first);
    Wait();
    road.session()->SwitchOutput(outputs[1], true);
    road.Write(words[4].first + " STKPWHR " + words[5].first);
    Wait();
    EXPECT_EQ(read(), "     Q    Qabq qbbq|     A    qebq.|     Q    Qfbq");
    if (!is_crash) road.End();
    outputs.Pump();
    const std::string logged = Log();
    Crash(logged);
    for (CParagraph* at = &road.document().GetFirstParagraph(); at; at = at->Next()) {
      CDocHandle word(road.document(), *at);
      word.SkipToTextChar();
      word.MoveChars(1);
      InsertTypedText(word, "z", kTypedText);
    }
    road.Begin();
    road.Write("-FRPBLGTS " + words[6].first);
    Wait();
    const CDocHandle secret(road.document());
    CDocHandle end(secret);
    end.MoveChars(5);
    RedactText(secret, end);
    Wait();
    EXPECT_EQ(read(), "     Q          qbbq|     A    qebq.|     Q    Qzfbq?|     A    Qgbq");
    road.End();
  }
}

TEST_F(OffTheRecord, AViewerThatIsAddedAtLunchGetsNothingOfTheMorning) {
  Add({.output_type = kOutAnsi});
  for (int i = 0; i < 2; ++i) {
    Add({.output_type = kOutLaw});
    road.Write("STKPWHR " + NextWord() + " -FRPBLGTS " + NextWord());
    Wait();
    road.End();
    CDocHandle word(road.document());
    word.MoveChars(1);
    InsertTypedText(word, "z", kTypedText);
  }
  road.Write("STKPWHR " + NextWord());
  Wait();
  road.End();
  std::vector<std::string> written = ReadWords();
  EXPECT_EQ(FindWordsOnViewer(receivers[1]->received), written);
  written.erase(written.begin(), written.begin() + 2);
  EXPECT_EQ(FindWordsOnViewer(receivers[2]->received), written);
}

/// Whoever is off is switched on after lunch or a crash, and somebody else has left.
TEST_F(OffTheRecord, AViewerMissesNothingMoreAndNothingLessWhenAnotherLeaves) {
  for (int i = 0; i < 3; ++i) Add({.output_type = kOutLaw});
  const std::string open = NextWord(), closed = NextWord(), later = NextWord();
  road.Write("STKPWHR " + open);
  road.session()->SwitchOutput(outputs[1], false);
  road.Write("-FRPBLGTS " + closed);
  Wait();
  road.End();
  const std::string off = DescribeSwitchedOff(outputs);
  outputs.Remove(0);
  outputs[0].SetEnabled(true);
  SwitchOffAgain(outputs, off);
  EXPECT_FALSE(outputs[0].enabled());
  EXPECT_TRUE(outputs[1].enabled());
  road.Begin();
  CDocHandle answer(road.document(), road.document().GetLastParagraph());
  answer.MoveChars(1);
  InsertTypedText(answer, "z", kTypedText);
  road.session()->SwitchOutput(outputs[0], true);
  road.Write("STKPWHR " + later);
  Wait();
  road.End();
  std::vector<std::string> written = ReadWords();
  EXPECT_EQ(FindWordsOnViewer(receivers[2]->received), written);
  written.erase(written.begin() + 1);
  EXPECT_EQ(FindWordsOnViewer(receivers[1]->received), written);
}

TEST_F(OffTheRecord, ANewWordThatIsTypedWhileAViewerIsOffAloneNeverComesToIt) {
  for (int i = 0; i < 2; ++i) Add({.output_type = kOutLaw});
  const auto type = [this](int behind, const std::string& text, int replaced = 0) {
    CDocHandle at(road.document());
    const std::u16string word = StdStringToWString(words[behind].second.substr(1));
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(word) + word.size()));
    if (replaced > 0) DeleteChars(at, replaced);
    for (const char letter : text) InsertTypedText(at, std::string(1, letter), kTypedText);
    for (int i = 0; i < 3; ++i) Wait();
  };
  road.Write("STKPWHR");
  for (int i = 0; i < 4; ++i) road.Write(NextWord());
  road.Write("-FRPBLGTS " + NextWord());
  type(0, ' ' + words[10].second);
  road.session()->SwitchOutput(outputs[0], false);
  type(0, ' ' + words[11].second);
  type(1, ' ' + words[12].second + ' ' + words[13].second, 5);  // the first one is a correction
  road.session()->SwitchOutput(outputs[0], true);
  type(3, "z");
  type(3, ' ' + words[14].second);
  road.End();
  outputs.Pump();
  Crash(Log());
  road.Begin();
  type(0, "z");  // behind a break the whole paragraph goes out again
  road.End();
  const auto read = [this](std::initializer_list<int> numbers) {
    std::vector<std::string> all;
    for (const int number : numbers) all.push_back(words[number].second);
    return all;
  };
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->Take()), read({0, 10, 1, 12, 3, 14, 4}));
  EXPECT_EQ(FindWordsOnViewer(receivers[1]->Take()), read({0, 11, 10, 1, 12, 13, 3, 14, 4}));
}

/// It has nothing of that answer, so what is added there would stand as another one.
TEST_F(OffTheRecord, WhatIsTypedIntoAnAnswerThatAViewerHasMissedNeverComesToIt) {
  for (int i = 0; i < 2; ++i) Add({.output_type = kOutLaw});
  road.Write("STKPWHR " + NextWord());
  road.session()->SwitchOutput(outputs[0], false);
  for (int i = 0; i < 3; ++i) {
    road.Write("-FRPBLGTS " + NextWord());
    road.Write(NextWord() + " -FPLT");
  }
  road.session()->SwitchOutput(outputs[0], true);
  road.Write("STKPWHR " + NextWord());
  Wait();
  CDocHandle at(road.document());
  at.StepParagraph(true);
  InsertTypedText(at, "Front ", kTypedText);
  at.StepParagraph(true);
  at.MoveToParagraphEnd();
  InsertTypedText(at, "  Behind him.", kTypedText);
  at.StepParagraph(true);
  at.MoveToParagraphEnd();
  at.MoveChars(-1);
  DeleteChars(at, 1);
  InsertTypedText(at, ", sir.", kTypedText);
  for (int i = 0; i < 3; ++i) Wait();
  EXPECT_EQ(ReadViewer(receivers[0]->Take()), "     Q    Qabq?\n     Q    Qhbq\n");
  EXPECT_EQ(ReadViewer(receivers[1]->Take()),
            "     Q    Qabq?\n     A    Front Qbbq qcbq.\n     A    Qdbq qebq.  Behind him.\n"
            "     A    Qfbq qgbq, sir.\n     Q    Qhbq\n");
}

/// The viewer has only missed the word that stands before the old one.
TEST_F(OffTheRecord, AViewerThatIsSwitchedOnGetsTheCorrectionOfItsFirstWord) {
  Add({.output_type = kOutLaw});
  road.Write("STKPWHR");
  road.session()->SwitchOutput(outputs[0], false);
  road.Write(words[0].first);
  road.session()->SwitchOutput(outputs[0], true);
  road.Write(words[1].first + " STKPWHR " + words[2].first);
  Wait();
  CDocHandle at(road.document());
  at.MoveToParagraphEnd();
  at.MoveChars(-5);
  DeleteChars(at, 4);
  InsertTypedText(at, words[3].second, kTypedText);
  for (int i = 0; i < 3; ++i) Wait();
  EXPECT_EQ(ReadWords(), (std::vector{words[0].second, words[3].second, words[2].second}));
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received),
            (std::vector{words[3].second, words[2].second}));
}

/// Both words wait for corrections until they are one.
TEST_F(OffTheRecord, AViewerThatIsSwitchedOnGetsAWordThatJoinsOneItHasMissed) {
  Add({.output_type = kOutLaw});
  road.user.settings.translation.word_buffer = 3;
  road.Begin();
  road.session()->SwitchOutput(outputs[0], false);
  road.Write("STKPWHR " + words[0].first + " -FPLT");
  road.session()->SwitchOutput(outputs[0], true);
  road.Write("-FRPBLGTS " + words[1].first + " -FPLT");
  CDocHandle answer(road.document(), road.document().GetLastParagraph());
  JoinWithPreviousParagraph(answer);
  road.End();
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), std::vector{words[1].second});
}

/// A delete stroke lets her go on with the last outline of the morning.
TEST_F(OffTheRecord, AViewerThatIsSwitchedOnAtLunchGetsNoWordThatBeganBefore) {
  for (int i = 0; i < 2; ++i) Add({.output_type = kOutLaw});
  DefineLongerEntries();
  road.Write("STKPWHR " + words[0].first);
  road.session()->SwitchOutput(outputs[0], false);
  road.Write(words[5].first);
  Wait();
  road.End();
  road.Begin();
  road.session()->SwitchOutput(outputs[0], true);
  road.Write("-FPLT * " + words[6].first);
  for (int i = 0; i < 3; ++i) Wait();
  road.End();
  const std::string& longer = words[5 + kLonger].second;
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), std::vector{words[0].second});
  EXPECT_EQ(FindWordsOnViewer(receivers[1]->received), (std::vector{words[0].second, longer}));
}

/// The viewer has the label of an answer that becomes a question while it is off.
TEST_F(OffTheRecord, AViewerThatIsSwitchedOnInAQuestionGetsItsRestOnALineOfItsOwn) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write(words[0].first + " -FRPBLGTS");
  Wait();
  road.session()->SwitchOutput(outputs[0], false);
  road.Write("STKPWHR " + words[1].first);
  for (int i = 0; i < 3; ++i) Wait();
  RunGlobal(1);
  for (int i = 0; i < 3; ++i) Wait();
  road.session()->SwitchOutput(outputs[0], true);
  road.Write(words[2].first);
  Wait();
  ViewerScreen screen;
  screen.Take(viewer.received);
  EXPECT_EQ(screen.Text(), (std::vector<std::string>{"Qabq", "     Q    qcbq"}));
}

/// Of a paragraph that it has missed, a viewer has no name either, once its words there are gone.
TEST_F(OffTheRecord, AViewerThatWasOffAloneKnowsNobodyWhoseWordsAreDeleted) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write("STKPWHR " + words[0].first + " -FPLT");
  road.session()->SwitchOutput(outputs[0], false);
  road.Write("-FRPBLGTS " + words[1].first);
  road.session()->SwitchOutput(outputs[0], true);
  road.Write(words[2].first);
  Wait();
  CDocHandle end(road.document());
  end.MoveToDocumentEnd();
  CDocHandle start(end);
  start.MoveChars(-5);
  DeleteRange(start, end);
  road.WriteEntries({"{N}", "qnewq", "{.}"});
  road.Write("STKPWHR " + words[3].first);
  Wait();
  EXPECT_EQ(ReadViewer(viewer.received), "     Q    Qabq.\n     A    Qnewq.\n     Q    Qdbq\n");
}

/// A viewer has the label of a question, but not the sidebar with which that begins.
TEST_F(OffTheRecord, TheLabelGoesToTheLineOfTheFirstWordsThatAreOnTheRecord) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write("STKPWHR");
  road.session()->WriteWaitingWords();  // somebody is about to type
  Wait();
  Switch(false);
  for (int i = 0; i < 14; ++i) road.Write(NextWord());
  Switch(true);
  road.Write(NextWord());
  Wait();
  ViewerScreen screen;
  screen.Take(viewer.received);
  const auto place = FindPlaces().at(words[14].second);
  EXPECT_GT(place.second, 1);
  EXPECT_EQ(screen.Text(), std::vector{"     Q    " + words[14].second});
  EXPECT_EQ(std::pair(screen.lines().back().page, screen.lines().back().number), place);
  EXPECT_GT(viewer.received.rfind("\2F"), viewer.received.rfind("\2D"));
}

TEST_F(OffTheRecord, ARedactedWordGoesFromAViewerThatHasMissedOthersBesideIt) {
  for (int i = 0; i < 2; ++i) Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  road.Write("STKPWHR " + NextWord());
  road.Write("-FRPBLGTS " + NextWord());
  Switch(false);
  road.Write(NextWord());
  Switch(true);
  road.Write("STKPWHR " + NextWord());
  Wait();
  CDocHandle answer(road.document(), *road.document().GetLastParagraph().Previous());
  road.session()->SwitchOutput(outputs[1], false);
  EXPECT_TRUE(road.session()->RetransmitParagraph(answer));
  road.session()->SwitchOutput(outputs[1], true);
  answer.SkipToTextChar();
  CDocHandle end(answer);
  end.MoveChars(2);
  RedactText(answer, end);
  Wait();
  road.Write(NextWord());
  Wait();
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received),
            (std::vector{words[0].second, words[2].second, words[3].second, words[4].second}));
  EXPECT_EQ(FindWordsOnViewer(receivers[1]->Take()),
            (std::vector{words[0].second, words[3].second, words[4].second}));
}

/// The judge lets a sidebar on the record. The last word behind it is taken back off the record.
TEST_F(OffTheRecord, AWordThatIsRetransmittedLeavesViewersWhenItIsTakenBack) {
  Add({.output_type = kOutLaw});
  road.Write("-FRPBLGTS");
  Switch(false);
  road.Write(words[0].first);
  Switch(true);
  road.Write(words[1].first + " -FPLT " + words[2].first);
  Wait();
  EXPECT_TRUE(road.session()->RetransmitParagraph(CDocHandle(road.document())));
  Switch(false);
  road.Write("*");
  road.End();
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received),
            (std::vector{words[0].second, words[1].second}));
}

/// The judge lets an answer on the record. One viewer is switched off while it is sent.
TEST_F(OffTheRecord, AnAnswerThatIsRetransmittedIsOnAirFromThenOn) {
  for (const int type : {kOutLaw, kOutLaw, kOutAnsi}) Add({.output_type = type});
  road.document().EditHeader().layout.redact = 1;
  road.Write("STKPWHR " + NextWord());
  Switch(false);
  road.Write("-FRPBLGTS " + NextWord());
  road.Write(NextWord());
  Switch(true);
  road.Write("STKPWHR " + NextWord());
  Wait();
  const auto find = [this](int word) {
    CDocHandle at(road.document());
    const std::u16string text = StdStringToWString(words[word].second.substr(1, 2));
    while (at.GetParagraph().GetText().find(text) == std::u16string::npos) at.StepParagraph(true);
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(text)));
    return at;
  };
  std::vector<ViewerScreen> screens(2);
  const auto read = [&](int viewer) {
    screens[viewer].Take(receivers[viewer]->Take());
    std::string text;
    for (const std::string& line : screens[viewer].Text()) text += line + '\n';
    return FindWords(text);
  };
  const auto pick = [this](std::initializer_list<int> numbers) {
    std::vector<std::string> picked;
    for (const int number : numbers) picked.push_back(words[number].second);
    return picked;
  };

  road.session()->SwitchOutput(outputs[1], false);
  EXPECT_TRUE(road.session()->RetransmitParagraph(find(1)));
  road.session()->SwitchOutput(outputs[1], true);
  EXPECT_EQ(read(0), pick({0, 1, 2, 3}));
  CDocHandle question = find(0);
  InsertTypedText(question, "z", kTypedText);
  Wait();
  EXPECT_EQ(read(0), pick({0, 1, 2, 3})) << "the question above was corrected";
  CDocHandle end = find(2);
  end.MoveChars(2);
  RedactText(find(2), end);
  Wait();
  EXPECT_EQ(read(0), pick({0, 1, 3}));

  Crash(Log());
  CDocHandle answer = find(1);
  InsertTypedText(answer, "z", kTypedText);
  road.Begin();
  road.Write("-FRPBLGTS " + NextWord());
  for (int i = 0; i < 3; ++i) Wait();
  const std::string received = receivers[0]->Take();
  EXPECT_THAT(received, testing::HasSubstr("Qzbbq"));
  screens[0].Take(received);
  EXPECT_EQ(read(0), pick({0, 1, 3, 4}));
  EXPECT_EQ(read(1), pick({0, 3, 4}));
  EXPECT_EQ(FindWords(receivers[2]->received), pick({0, 3, 4}));
}

/// The next word is on the record, whatever it would mean together with that of the sidebar.
TEST_F(OffTheRecord, AnOutlineThatEndsASittingOffTheRecordGoesOnInNone) {
  for (const int type : {kOutLaw, kOutAnsi}) Add({.output_type = type});
  DefineLongerEntries();
  for (const bool is_retransmitted : {false, true}) {
    for (const bool is_interrupted : {false, true}) {
      SCOPED_TRACE(testing::Message() << is_retransmitted << is_interrupted);
      StartAgain();
      road.Write("STKPWHR " + words[2].first);
      Switch(false);
      road.Write(words[5].first + " -FPLT");
      road.End();
      road.clock.Advance(10min);
      Crash(Log());
      road.Begin();
      if (is_retransmitted) road.session()->RetransmitParagraph(CDocHandle(road.document()));
      road.Write("*");
      if (is_interrupted) {
        Crash(Log());
        road.Begin();
      }
      road.Write(words[6].first);
      Wait();
      std::vector<std::string> shown{words[2].second, words[6].second};
      EXPECT_EQ(FindWordsOnTerminal(receivers[1]->received), shown);
      if (is_retransmitted) shown.insert(shown.begin() + 1, words[5].second);
      EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), shown);
    }
  }
}

TEST_F(OffTheRecord, ADeleteStrokeTakesNothingOfASidebarThatWasRetransmitted) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  for (const std::string& last : {words[3].first, std::string("-FPLT")}) {
    SCOPED_TRACE(last);
    StartAgain();
    road.Write("STKPWHR " + words[0].first);
    Switch(false);
    road.Write(words[1].first + ' ' + words[2].first);
    Switch(true);
    Wait();
    EXPECT_TRUE(road.session()->RetransmitParagraph(CDocHandle(road.document())));
    road.Write(last);
    Wait();
    road.Write("*");
    Wait();
    EXPECT_EQ(FindWordsOnViewer(viewer.received), ReadWords());
    EXPECT_EQ(ReadWords().size(), 3u);
  }
}

TEST_F(OffTheRecord, AWordIsDeletedBehindTheLineOfAnEarlierSession) {
  Add({.output_type = kOutLaw});
  road.Write("STKPWHR " + NextWord());
  Wait();
  Crash(Log());
  Switch(false);
  road.Write(NextWord());
  Switch(true);
  road.Write(NextWord());
  Wait();
  road.Write("*");
  Wait();
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), std::vector{words[0].second});
}

/// Somebody has deleted the blank between a word of a sidebar and one that viewers have, and later
/// writes the private one anew.
TEST_F(OffTheRecord, AWordStaysThereThoughItSticksToAnother) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  for (const bool is_first : {true, false}) {
    SCOPED_TRACE(is_first);
    StartAgain();
    road.Write("STKPWHR " + words[0].first + " -FRPBLGTS");
    Switch(!is_first);
    road.Write(words[1].first);
    Switch(is_first);
    road.Write(words[2].first);
    Switch(true);
    road.Write("STKPWHR " + words[3].first);
    Wait();
    CDocHandle answer(road.document(), *road.document().GetLastParagraph().Previous());
    answer.SkipToTextChar();
    CDocHandle second(answer);
    second.MoveChars(4);
    DeleteChars(second, 1);
    EXPECT_EQ(answer.GetParagraph().GetPlainText(), u"Qbbqqcbq.");
    answer.GetParagraph().EndAirEdit();
    CDocHandle& hidden = is_first ? answer : second;
    DeleteChars(hidden, 4);
    InsertTypedText(hidden, "secret", kTypedText);
    Wait();
    road.End();
    EXPECT_THAT(viewer.received, testing::Not(testing::HasSubstr("ecret")));
  }
}

/// The first of two words that somebody has put together is defined. Viewers may lack it, or have
/// missed the other one alone.
TEST_F(OffTheRecord, AGlobalLeavesAWordToItsReadersThoughItSticksToAnother) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  for (const bool is_off_alone : {false, true}) {
    StartAgain();
    road.Write("STKPWHR");
    Switch(is_off_alone);
    road.Write(NextWord());
    Switch(true);
    if (is_off_alone) road.session()->SwitchOutput(outputs[0], false);
    road.Write(NextWord());
    if (is_off_alone) road.session()->SwitchOutput(outputs[0], true);
    road.Write(NextWord());
    Wait();
    CDocHandle blank(road.document(), road.document().GetLastParagraph());
    blank.SkipToTextChar();
    blank.MoveChars(4);
    DeleteChars(blank, 1);
    RunGlobal(0);
    Wait();
    road.End();
    EXPECT_EQ(FindWordsOnViewer(viewer.received),
              (std::vector{words[is_off_alone ? 0 : 1].second, words[2].second}));
  }
}

/// About a line that was written off the record is sent by hand. Then the next word is deleted, and
/// perhaps a stroke before it.
TEST_F(OffTheRecord, LiveTextGoesOnBehindAParagraphThatWasRetransmitted) {
  Add({.output_type = kOutLaw});
  Add({.output_type = kOutAnsi});
  DefineLongerEntries();
  const auto follow = [this](int off_air, bool is_interrupted, int deletes) {
    StartAgain();
    road.Write("STKPWHR " + NextWord() + " -FPLT");
    Switch(false);
    for (int i = 0; i < off_air; ++i) road.Write(NextWord());
    Wait();
    if (is_interrupted) Crash(Log());
    Switch(true);
    EXPECT_TRUE(
        road.session()->RetransmitParagraph({road.document(), road.document().GetLastParagraph()}));
    road.Write(NextWord());
    for (int i = 0; i < deletes; ++i) road.Write("*");
    // What was sent by hand is corrected once the writer rests.
    for (int i = 0; i < deletes; ++i) Wait();
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), ReadWords());
    road.Write("-FRPBLGTS " + words[20].first);
    Wait();
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), ReadWords());
    EXPECT_EQ(FindWordsOnTerminal(receivers[1]->received),
              (std::vector{words[0].second, words[20].second}));
  };
  for (int off_air = 7; off_air < 15; ++off_air) {
    for (const bool is_interrupted : {false, true}) {
      for (const int deletes : {1, 2}) {
        SCOPED_TRACE(testing::Message() << off_air << ' ' << is_interrupted << ' ' << deletes);
        follow(off_air, is_interrupted, deletes);
      }
    }
  }
}

TEST_F(OffTheRecord, StaysThereWhateverHappensAfterwards) { FollowDays(false); }
TEST_F(OffTheRecord, ViewersAreCorrectedThoughTheJobWasInterrupted) { FollowDays(true); }
TEST_F(OffTheRecord, WhatASingleViewerHasMissedStaysAwayAndAllElseIsCorrected) {
  switches_second = true;
  FollowDays(false);
}
TEST_F(OffTheRecord, TheSameHoldsForASingleViewerThoughTheJobWasInterrupted) {
  switches_second = true;
  FollowDays(true);
}

TEST_F(OffTheRecord, TypedWordsThatADeleteStrokeLeavesBelongToWhoHadThem) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  for (const bool is_typed_on : {true, false}) {
    StartAgain();
    road.Write(NextWord());
    Switch(is_typed_on);
    road.Write(NextWord() + " -FRPBLGTS");
    NextWord();
    CDocHandle end(road.document(), road.document().GetFirstParagraph());
    end.MoveToParagraphEnd();
    InsertTypedText(end, " " + words[2].second, kTypedText);
    Wait();
    Switch(!is_typed_on);
    road.Write("* * " + NextWord());
    Switch(true);
    road.Write("STKPWHR " + NextWord());
    road.End();
    std::string expected;
    for (const std::string& word : ReadWords()) expected += is_for_them.at(word) ? word : "";
    ViewerScreen screen;
    screen.Take(viewer.Take());
    std::string read;
    for (const std::string& line : screen.Text()) {
      for (const std::string& word : FindWords(line)) read += word;
    }
    EXPECT_EQ(read, expected) << log;
    EXPECT_EQ(road.Paragraphs().size(), 2);
  }
}

TEST_F(OffTheRecord, AJobThatBeginsWithASidebarShowsNoLabelOfIt) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  Switch(false);
  road.Write("STKPWHR " + NextWord());
  Switch(true);
  road.Write("-FRPBLGTS " + NextWord());
  road.End();
  ViewerScreen screen;
  screen.Take(viewer.Take());
  EXPECT_EQ(screen.Text(), std::vector<std::string>{"     A    Qbbq"});
  EXPECT_THAT(terminal.Take(), testing::Not(testing::HasSubstr("Q  ")));
}

/// A colleague is about to speak when the judge calls counsel up.
TEST_F(OffTheRecord, WhoeverIsNamedRightBeforeASidebarStaysUnnamed) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  road.Define("SKWRAO = {S:MR. ROE}");
  road.Write("STKPWHR " + NextWord() + " SKWRAO");
  Switch(false);
  road.Write(NextWord() + " -FPLT");
  // What was said before is complete at once.
  EXPECT_THAT(terminal.received, testing::EndsWith("Q    Qabq?"));
  Switch(true);
  road.Write("-FRPBLGTS " + NextWord());
  road.End();
  EXPECT_EQ(ReadViewer(viewer.Take()), "     Q    Qabq?\n     A    Qcbq\n");
  EXPECT_THAT(terminal.Take(), testing::Not(testing::HasSubstr("ROE")));
}

/// The next speaker's first words were wrong, and are taken back with his label.
TEST_F(OffTheRecord, WhoeverWasOnlyNamedThereStaysUnnamed) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  road.Define("SKWRAO = {S:MR. ROE}");
  road.Write("STKPWHR " + NextWord() + " -FPLT");
  Switch(false);
  road.Write("SKWRAO");
  Switch(true);
  road.Write("-FRPBLGTS " + NextWord());
  Wait();
  road.Write("* * -FRPBLGTS " + NextWord());
  road.End();
  EXPECT_EQ(ReadViewer(viewer.Take()), "     Q    Qabq.\n     A    Qcbq\n");
  EXPECT_THAT(terminal.Take(), testing::Not(testing::HasSubstr("ROE")));
}

TEST_F(OffTheRecord, AWordThatIsDeletedLeavesTheViewersThoughAllBesideItIsOff) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write(NextWord() + " STKPWHR " + NextWord());
  Switch(false);
  road.Write(NextWord() + " -FRPBLGTS " + NextWord());
  Wait();
  CParagraph& question = *road.document().GetLastParagraph().Previous();
  CDocHandle word(road.document(), question, question.text().SkipCodes(0));
  DeleteChars(word, static_cast<int>(words[1].second.size()));
  Switch(true);
  road.Write("STKPWHR " + NextWord());
  road.End();
  ViewerScreen screen;
  screen.Take(viewer.Take());
  EXPECT_EQ(screen.Text(), (std::vector<std::string>{"Qbbq", "     Q", "     Q    Qebq"}));
}

TEST_F(OffTheRecord, TheWordThatReplacesTheLastOneIsForWhoeverHadThat) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write("STKPWHR " + words[0].first + ' ' + words[1].first);
  Wait();
  Switch(false);
  CDocHandle end(road.document());
  end.MoveToDocumentEnd();
  end.MoveChars(-4);
  DeleteChars(end, 4);
  for (const char letter : words[2].second + " hidden") {
    InsertTypedText(end, std::string(1, letter), kTypedText);
  }
  Wait();
  Switch(true);
  road.Write("STKPWHR " + words[3].first);
  road.End();
  ViewerScreen screen;
  screen.Take(viewer.Take());
  EXPECT_EQ(screen.Text(), (std::vector<std::string>{"     Q    Qabq qcbq", "     Q    Qdbq"}));
}

TEST_F(OffTheRecord, ViewersFollowWhoeverEditsBesideTheLiveText) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  ViewerScreen screen;
  const auto read = [&] {
    Wait();
    screen.Take(viewer.Take());
    return screen.Text();
  };
  const auto paragraph = [this](int number) {
    CDocHandle at(road.document());
    while (number-- > 0) at.StepParagraph(true);
    return at;
  };

  road.Write("STKPWHR " + words[0].first + " -FRPBLGTS " + words[1].first);
  Wait();
  for (const int number : {0, 1}) {
    CDocHandle end = paragraph(number);
    end.SetCharIndex(end.GetParagraphLength() - 1);
    InsertTypedText(end, "z", kTypedText);
  }
  road.Write("* STKPWHR " + words[2].first);
  EXPECT_EQ(read(), (std::vector<std::string>{"     Q    Qabqz.", "     Q    Qcbq"}));

  // What is typed has no time of its own.
  road.StartAgain();
  viewer.Take();
  screen = {};
  road.Write(words[0].first + " STKPWHR " + words[1].first);
  Wait();
  CDocHandle end = paragraph(0);
  end.MoveToParagraphEnd();
  InsertTypedText(end, " no", kTypedText);
  end.MoveChars(-2);
  SplitParagraph(end);
  EXPECT_EQ(read(), (std::vector<std::string>{"Qabq", "no", "     Q    Qbbq"}));

  // A part of the answer goes out while it stands in the question's paragraph.
  road.StartAgain();
  viewer.Take();
  screen = {};
  road.user.settings.translation.word_buffer = 3;
  road.Write("STKPWHR " + words[0].first + " -FRPBLGTS " + words[1].first + ' ' + words[2].first +
             ' ' + words[3].first + " STKPWHR");
  Wait();
  CDocHandle answer = paragraph(1);
  CUndo join(answer);
  {
    const auto recording = join.Record();
    JoinWithPreviousParagraph(answer);
  }
  road.Write(words[4].first);
  Wait();
  EXPECT_TRUE(join.Undo());
  for (const int word : {5, 6, 7}) road.Write(words[word].first);
  EXPECT_EQ(read(), (std::vector<std::string>{"     Q    Qabq?", "     A    Qbbq qcbq qdbq.",
                                              "     Q    Qebq"}));
}

TEST_F(OffTheRecord, GoesOnAfterACrash) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  const auto edit_end = [this] {
    CDocHandle end(road.document());
    end.MoveToDocumentEnd();
    InsertTypedText(end, "z", kTypedText);
  };
  const auto translate_again = [this] {
    const auto notes = road.folder / "kept.not";
    const auto switches = FindLiveSwitches(road.document());
    std::filesystem::rename(road.notes_path(), notes);
    road.StartAgain();
    std::filesystem::rename(notes, road.notes_path());
    BeginTranslation(road.document(),
                     {.mode = TranslationMode::kQuickTran,
                      .notes = road.notes_path(),
                      .replaced_session = switches},
                     road.host);
  };
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.Write(NextWord());
  Switch(false);
  for (int time = 0; time < 4; ++time) {
    road.Write(NextWord());
    Wait();
    road.Crash();
    if (time == 1) translate_again();
    if (time > 1) edit_end();
    road.Begin();
    EXPECT_FALSE(road.session()->IsSendingOutput());
  }
  road.Write(NextWord());
  Wait();
  Switch(true);
  road.Write(NextWord());
  Wait();
  EXPECT_THAT(FindWords(terminal.received), testing::ElementsAre(words[0].second, words[6].second));
}

TEST_F(OffTheRecord, GoesOnAfterACrashForASingleReceiver) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  TestReceiver& other = Add({.output_type = kOutAnsi});
  road.Write(NextWord());
  road.session()->SwitchOutput(outputs[1], false);
  for (const bool somebody_looks : {true, false}) {
    road.Write(NextWord());
    road.Crash();
    outputs[1].SetEnabled(true);  // as in a program that has just started
    if (somebody_looks) TranslateInterrupted(road.document(), road.notes_path(), road.host);
    road.Begin();
    EXPECT_FALSE(outputs[1].enabled());
  }
  Wait();
  road.session()->SwitchOutput(outputs[1], true);
  road.Write(NextWord());
  Wait();
  EXPECT_THAT(FindWords(other.received), testing::ElementsAre(words[0].second, words[3].second));
  EXPECT_THAT(FindWords(terminal.received), testing::Contains(words[2].second));
}

TEST_F(OffTheRecord, ACrashNeitherLosesNorRepeatsAWordForThoseWhoReadAlong) {
  Add({.output_type = kOutAnsi});
  Add({.output_type = kOutLaw});
  DefineLongerEntries();
  for (const unsigned seed : RandomSeeds(12)) {
    if (HasFailure()) break;
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    StartAgain();
    road.user.settings.translation.word_buffer = seed % 2 == 0 ? 3 : 0;
    for (int crash = 0; crash < 3; ++crash) {
      road.Begin();
      if (!is_on && random() % 2 == 0) Switch(true);
      std::string logged = Log();
      for (int strokes = random() % 25; strokes > 0; --strokes) {
        const unsigned choice = random() % 20;
        if (choice == 0) {
          Switch(!is_on);
          log += is_on ? " ON" : " OFF";
        } else if (choice < 3) {
          road.Write(choice == 1 ? "STKPWHR" : "-FRPBLGTS");
          log += " P";
        } else {
          road.Write(NextWord());
        }
        if (choice == 0 || random() % 4 == 0) {
          logged = Log();
          log += " LOG";
        }
      }
      log += " CRASH";
      Crash(std::move(logged));
      if (random() % 4 == 0) PassTime(400);
      if (random() % 2 == 0) {
        log += " LOOK";
        TranslateInterrupted(road.document(), road.notes_path(), road.host);
        Crash(Log());
      }
    }
    Switch(true);
    road.Write(NextWord());
    road.End();
    Wait();
    std::vector<std::string> expected;
    for (const std::string& word : ReadWords()) {
      if (is_for_them.at(word)) expected.push_back(word);
    }
    const std::string& viewer = receivers[1]->received;
    EXPECT_EQ(FindWordsOnTerminal(receivers[0]->received), expected) << log;
    EXPECT_EQ(FindWordsOnViewer(viewer), expected) << log << '\n' << viewer;
  }
}

/// The change log has lost the words, and their paragraph was begun off the record.
TEST_F(OffTheRecord, ACrashRepeatsNoWordOfWhoeverWasNamedOffTheRecord) {
  Add({.output_type = kOutAnsi});
  road.Write(words[0].first);
  Switch(false);
  road.Write("-FRPBLGTS");
  Switch(true);
  std::string logged = Log();
  road.Write(words[1].first + ' ' + words[2].first);
  Crash(std::move(logged));
  road.Begin();
  Wait();
  road.End();
  EXPECT_EQ(FindWords(receivers[0]->received),
            (std::vector{words[0].second, words[1].second, words[2].second}));
}

/// Encoders, teletext and displays can't erase, so each holds its last word for a while. More words
/// wait for an encoder that changes its mode, for their distance and for whoever is away.
TEST_F(OffTheRecord, ACrashTakesNoWordThatAnOutputHolds) {
  std::vector<std::size_t> leaving;
  std::map<std::size_t, std::string> viewers;  // what each has received
  for (const int type : {kOutCC, kOutTT, kOutAnsi, kOutLaw, kOutCO, kOutSR}) {
    for (const int way : {0, 1, 2, 3}) {
      if (type == kOutLaw) viewers[receivers.size()] = "";
      OutputSettings settings;
      ChooseOutputType(settings, type);
      if (way == 1 && type != kOutLaw) settings.force_margins = !settings.force_margins;
      if (way == 1) settings.flush_word_delay = 1500;
      if (way == 2) settings.maximum_wpm = 60;
      if (way == 3 && !settings.force_margins) leaving.push_back(receivers.size());
      Add(settings);
    }
  }
  DefineLongerEntries();
  for (const unsigned seed : RandomSeeds(12)) {
    if (HasFailure()) break;
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    StartAgain();
    road.user.settings.translation.word_buffer = seed % 3 == 0 ? 3 : 0;
    std::vector<std::vector<std::string>> shown(receivers.size());
    for (auto& [number, received] : viewers) received.clear();
    const auto read = [&] {
      for (std::size_t i = 0; i < receivers.size(); ++i) {
        const std::string received = receivers[i]->Take();
        EXPECT_THAT(ToLowerCase(received), testing::Not(testing::HasSubstr("qq"))) << i << log;
        if (viewers.contains(i)) {
          shown[i] = FindWordsOnViewer(viewers[i] += received);
          continue;
        }
        std::vector<std::string> words = FindShownWords(TakeErased(received));
        // Who was away may have a word twice that was to be erased there and written on the next
        // row.
        const bool may_be_twice = std::ranges::count(leaving, i) > 0 && !shown[i].empty();
        if (may_be_twice && !words.empty() && words.front() == shown[i].back()) shown[i].pop_back();
        std::ranges::move(words, std::back_inserter(shown[i]));
      }
    };
    for (int crash = 0; crash < 4; ++crash) {
      road.Begin();
      PassTime(30);  // encoders have been switched
      std::string logged = Log();
      for (int strokes = random() % 12; strokes > 0; --strokes) {
        const bool has_switched = WriteOrSwitch(random);
        if (has_switched || random() % 3 == 0) logged = Log();
        for (const std::size_t receiver : leaving) {
          if (random() % 5 == 0) receivers[receiver]->reachable ^= true;
        }
        PassTime(random() % 3 == 0 ? random() % 25 : random() % 3);
      }
      const bool is_logout = random() % 4 == 0;
      log += is_logout ? " LOGOUT" : " CRASH";
      if (is_logout) {
        road.session()->AwaitReturn();
        road.End();
        PassTime(random() % 2 == 0 ? 3 : 150);
        logged = Log();
      }
      Crash(std::move(logged));
      read();
    }
    for (const std::size_t receiver : leaving) receivers[receiver]->reachable = true;
    road.Begin();
    PassTime(30);
    Switch(true);
    road.Write(NextWord());
    PassTime(600);
    road.End();
    PassTime(30);
    read();
    std::vector<std::string> expected = ReadWords();
    std::erase_if(expected, [this](const std::string& word) { return !is_for_them.at(word); });
    for (std::size_t i = 0; i < receivers.size(); ++i) {
      std::vector<std::string> due = expected;
      if (std::ranges::count(leaving, i) > 0 && !outputs[i].CatchesUp()) {
        // A sign that was away is only shown its last rows.
        std::erase_if(due, [&](const auto& word) { return !std::ranges::count(shown[i], word); });
        EXPECT_EQ(due.back(), expected.back()) << "receiver " << i << log;
      }
      EXPECT_EQ(shown[i], due) << "receiver " << i << log;
    }
  }
}

/// The strokes are translated anew, and give the next paragraph the answer's id.
TEST_F(OffTheRecord, ACrashTakesNoAnswerThatAnOutputHolds) {
  OutputSettings encoder;
  ChooseOutputType(encoder, kOutCC);
  Add(encoder);
  road.user.settings.translation.word_buffer = 3;
  road.Write(NextWord() + " -FRPBLGTS");
  road.session()->AwaitReturn();
  road.End();
  PassTime(3);
  Crash(Log());
  road.Begin();
  PassTime(30);
  std::string logged = Log();
  road.Write(NextWord() + " STKPWHR " + NextWord() + " STKPWHR " + NextWord());
  road.Write(NextWord());
  Crash(std::move(logged));
  road.Begin();
  PassTime(200);
  road.End();
  PassTime(30);
  EXPECT_EQ(FindShownWords(receivers[0]->received), ReadWords());
}

/// Later a colleague writes on the same screen.
TEST_F(OffTheRecord, CaptionsThatACrashHeldBackComeSoonOrNever) {
  for (const int type : {kOutCC, kOutTT, kOutCO, kOutLaw}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.flush_word_delay = 1500;
    Add(settings);
  }
  for (const int word_buffer : {0, 3}) {
    for (const bool is_late : {false, true}) {
      SCOPED_TRACE(testing::Message() << word_buffer << ' ' << is_late);
      road.user.settings.translation.word_buffer = word_buffer;
      CrashInMidSentence();
      PassTime(is_late ? 400 : 50);
      std::vector<std::string> before;
      for (const auto& receiver : receivers) before.push_back(receiver->received);
      const auto read = [&](std::size_t i) {
        return FindShownWords(receivers[i]->received.substr(before[i].size()));
      };
      road.Begin();
      PassTime(120);
      for (std::size_t i = 0; i < 3; ++i) EXPECT_THAT(read(i), testing::IsEmpty()) << i;
      for (int i = 0; i < 4; ++i) road.Write(NextWord());
      PassTime(60);
      road.End();
      PassTime(150);
      std::vector<std::string> expected = ReadWords();
      EXPECT_EQ(FindWordsOnViewer(receivers[3]->received), expected);
      if (is_late) expected.erase(expected.begin(), expected.end() - 4);
      for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(is_late ? read(i) : FindShownWords(receivers[i]->received), expected) << i;
        if (!is_late) continue;
        const auto rows =
            ReadShownLines(outputs[i].settings(), receivers[i]->received.substr(before[i].size()));
        EXPECT_THAT(JoinStrings(rows, ' '), testing::MatchesRegex(" *Q +[Qq].*")) << i;
      }
    }
  }
}

/// She is back, and sees that a colleague has gone on. Teletext isn't even cleared.
TEST_F(OffTheRecord, CaptionsThatACrashHeldBackStayAwayUnlessSheWritesAgain) {
  for (const int type : {kOutCC, kOutTT, kOutCO}) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.flush_word_delay = 1500;
    Add(settings);
  }
  for (const int pre_send : {0, 1}) {
    Add({.output_type = kOutTT, .caption_mode = kPopOn, .pre_send = pre_send});
  }
  for (const auto& [word_buffer, is_alone] :
       {std::pair(0, false), {3, false}, {0, true}, {3, true}}) {
    for (const unsigned off_after : {10, 50, 400}) {
      SCOPED_TRACE(testing::Message() << word_buffer << is_alone << ' ' << off_after);
      road.user.settings.translation.word_buffer = word_buffer;
      CrashInMidSentence();
      PassTime(50);
      for (const auto& receiver : receivers) receiver->Take();
      road.Begin();
      PassTime(off_after);
      for (int i = 0; is_alone && i < outputs.size(); ++i) {
        road.session()->SwitchOutput(outputs[i], false);
      }
      if (!is_alone) Switch(false);
      road.Write(NextWord());
      PassTime(150);
      for (const auto& receiver : receivers) {
        const std::string received = receiver->Take();
        EXPECT_THAT(FindShownWords(received), testing::IsEmpty());
        EXPECT_THAT(received, testing::Not(testing::StartsWith("\x98")));
        EXPECT_THAT(received, testing::Not(testing::HasSubstr("\x98\x98")));
      }
    }
  }
}

/// Whoever stops then without a word has nothing to show.
TEST_F(OffTheRecord, NoCaptionsFollowALongBreakBehindACrash) {
  OutputSettings encoder;
  ChooseOutputType(encoder, kOutCC);
  Add(encoder);
  for (const bool is_on_at_the_end : {false, true}) {
    StartAgain();
    road.Write("STKPWHR " + NextWord() + ' ' + NextWord());
    Crash(Log());
    PassTime(400);
    receivers[0]->Take();
    road.Begin();
    Switch(is_on_at_the_end);
    PassTime(60);
    road.End();
    PassTime(150);
    EXPECT_THAT(FindShownWords(receivers[0]->Take()), testing::IsEmpty()) << is_on_at_the_end;
  }
}

/// Each sentence waits until it is complete, and until the one before it can have been read. What
/// others show of it meanwhile is no matter, whichever of them comes first.
TEST_F(OffTheRecord, ACrashTakesNoWholeCaption) {
  const OutputSettings pop_on{.output_type = kOutTT, .caption_mode = kPopOn};
  OutputSettings encoder;
  ChooseOutputType(encoder, kOutCC);
  for (const unsigned seed : RandomSeeds(12)) {
    if (HasFailure()) break;
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    StartAgain();
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    const std::size_t whole = seed % 2;
    for (const std::size_t number : {0, 1}) Add(number == whole ? pop_on : encoder);
    road.user.settings.translation.word_buffer = seed % 3 == 0 ? 3 : 0;
    road.Begin();
    for (int sentence = 0; sentence < 12; ++sentence) {
      road.Write(sentence % 2 == 0 ? "STKPWHR" : "-FRPBLGTS");
      log += " P";
      const unsigned length = 1 + random() % 5, crash = random() % 8;
      for (unsigned word = 0; word < length; ++word) {
        road.Write(NextWord());
        PassTime(random() % 4 == 0 ? random() % 30 : random() % 4);
        if (word != crash) continue;
        log += " CRASH";
        Crash(Log());
        road.Begin();
      }
      road.Write("-FPLT");
      if (random() % 4 == 0) PassTime(random() % 60);
    }
    PassTime(600);
    road.End();
    PassTime(100);
    std::vector<std::vector<std::string>> captions, sentences;
    for (const auto& line : ReadShownLines(pop_on, receivers[whole]->received)) {
      if (const auto words = FindWords(line); !words.empty()) captions.push_back(words);
    }
    for (const auto& paragraph : road.Paragraphs()) sentences.push_back(FindWords(paragraph));
    EXPECT_EQ(captions, sentences) << log;
    EXPECT_EQ(FindShownWords(receivers[1 - whole]->received), ReadWords()) << log;
  }
}

/// With "Pre-send", a caption is shown when the next one begins. Nobody reads it twice.
TEST_F(OffTheRecord, ACaptionThatHasWaitedForTheNextOneComesOnce) {
  const OutputSettings pop_on{.output_type = kOutTT, .caption_mode = kPopOn, .pre_send = 1};
  Add(pop_on);
  for (const bool is_logout : {false, true}) {
    for (const int pause : {0, 100}) {
      StartAgain();
      for (const int rest : {100, 100, pause}) {
        road.Write("STKPWHR " + NextWord() + " -FPLT");
        PassTime(rest);
      }
      if (is_logout) {
        road.session()->AwaitReturn();
        road.End();
        PassTime(150);
      }
      Crash(Log());
      road.Begin();
      road.Write("-FRPBLGTS " + NextWord() + " -FPLT");
      PassTime(300);
      road.End();
      PassTime(100);
      const auto lines = ReadShownLines(pop_on, receivers[0]->received);
      EXPECT_EQ(FindWords(JoinStrings(lines, '\n')), ReadWords()) << is_logout << pause;
    }
  }
}

/// One of them is away, and perhaps off alone by now.
TEST_F(OffTheRecord, ACrashBringsEachOutputTheCaptionsThatItLacks) {
  const OutputSettings pop_on{.output_type = kOutTT, .caption_mode = kPopOn};
  for (const int number : {0, 1}) Add(pop_on).name += std::to_string(number);
  for (const bool is_off : {false, true}) {
    StartAgain();
    road.Write("STKPWHR " + NextWord() + " -FPLT");
    PassTime(100);
    receivers[1]->reachable = false;
    road.Write("-FRPBLGTS " + NextWord() + " -FPLT STKPWHR " + NextWord() + " -FPLT");
    PassTime(100);
    if (is_off) road.session()->SwitchOutput(outputs[1], false);
    road.Write("-FRPBLGTS " + NextWord());
    road.session()->WriteWaitingWords();  // somebody is about to type
    PassTime(1);
    Crash(Log());
    receivers[1]->reachable = true;
    road.Begin();
    PassTime(200);
    road.End();
    PassTime(100);
    const std::vector<std::string> all = ReadWords();
    for (const int number : {0, 1}) {
      const auto lines = ReadShownLines(pop_on, receivers[number]->received);
      const bool lacks_last = is_off && number == 1;
      EXPECT_EQ(FindWords(JoinStrings(lines, '\n')),
                std::vector(all.begin(), all.end() - (lacks_last ? 1 : 0)))
          << number << is_off;
    }
  }
}

/// Attorneys shut their laptops and open them again, also at lunch. The program may have been
/// closed meanwhile, by whomever.
TEST_F(OffTheRecord, WhoeverComesAndGoesHasAllThatWasSaidInTheEnd) {
  for (const int type : {kOutLaw, kOutLA, kOutLiveNote, kOutCaseView, kOutAnsi}) {
    Add({.output_type = type});
  }
  for (const unsigned seed : RandomSeeds(20)) {
    if (HasFailure()) break;
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    StartAgain();
    road.user.settings.translation.word_buffer = seed % 3 == 0 ? 3 : 0;
    std::vector<std::size_t> had(receivers.size());  // before this sitting or connection
    const auto come_or_go = [&] {
      const std::size_t number = random() % receivers.size();
      TestReceiver& receiver = *receivers[number];
      if (random() % 3 == 0) {
        receiver.is_stalled = !receiver.is_stalled;
        log += (receiver.is_stalled ? " stalls:" : " moves:") + std::to_string(number);
        return;
      }
      receiver.reachable = !receiver.reachable;
      log += (receiver.reachable ? " +" : " -") + std::to_string(number);
      const std::size_t lost =
          std::min<std::size_t>(random() % 20, receiver.received.size() - had[number]);
      const bool has_commands = number == 0;  // which can't be cut just anywhere
      if (receiver.reachable || !road.session() || has_commands) return;
      std::string left = receiver.received.substr(0, receiver.received.size() - lost);
      left.resize(std::min(left.size(), left.rfind(' ')));  // words leave one by one
      if (left.size() < had[number]) return;
      receiver.lost = std::exchange(receiver.received, left).substr(left.size());
      for (int i = 0; i < 2; ++i) outputs.Pump();
    };
    const auto change_output = [&] {
      const int number = static_cast<int>(random() % receivers.size());
      OutputSettings changed = outputs[number].settings();
      changed.login_name += 'x';
      log += " changed:" + std::to_string(number);
      ChangeOutput(outputs, number, changed, &road.document());
      had[number] = receivers[number]->received.size();
    };
    for (int sitting = 0; sitting < 4; ++sitting) {
      for (std::size_t i = 0; i < had.size(); ++i) had[i] = receivers[i]->received.size();
      road.Begin();
      for (int strokes = random() % 15; strokes > 0; --strokes) {
        WriteOrSwitch(random);
        if (random() % 4 == 0) come_or_go();
        if (random() % 12 == 0) change_output();
        PassTime(random() % 3 == 0 ? random() % 25 : random() % 3);
      }
      const unsigned way = random() % 5;
      log += std::vector<std::string>{" CRASH", " LOGOUT", " QUIT", " END", " END"}[way];
      if (way == 1) road.session()->AwaitReturn();
      if (way != 0) road.End();
      if (way != 0 && random() % 2 == 0) PassTime(random() % 150);
      if (way < 3) Crash(Log());
      for (unsigned i = random() % 4; i > 0; --i) come_or_go();
      if (random() % 4 == 0) change_output();
      if (way > 2 && random() % 2 == 0) PassTime(random() % 150);
    }
    for (const auto& receiver : receivers) {
      receiver->reachable = true;
      receiver->is_stalled = false;
    }
    road.Begin();
    Switch(true);
    road.Write(NextWord());
    PassTime(60);
    road.End();
    PassTime(30);
    std::vector<std::string> expected = ReadWords();
    std::erase_if(expected, [this](const std::string& word) { return !is_for_them.at(word); });
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), expected) << log;
    for (std::size_t i = 1; i < receivers.size(); ++i) {
      EXPECT_EQ(FindWords(receivers[i]->received), expected) << "receiver " << i << log;
    }
  }
}

/// The program stays open, and perhaps another job comes before this one goes on.
TEST_F(OffTheRecord, AViewerThatReturnsAfterTheEndGetsTheLastWordsOfItsJobOnly) {
  Add({.output_type = kOutLaw});
  OutputSettings encoder;
  ChooseOutputType(encoder, kOutCC);
  Add(encoder);
  enum Case { kReturns, kOtherJob, kNextDay };
  for (const Case at : {kReturns, kOtherJob, kNextDay}) {
    SCOPED_TRACE(at);
    StartAgain();
    for (const auto& receiver : receivers) receiver->reachable = true;
    road.Write("STKPWHR " + words[0].first);
    Wait();
    for (const auto& receiver : receivers) receiver->reachable = false;
    road.Write("-FRPBLGTS " + words[1].first);
    road.End();
    for (int i = 0; i < 5; ++i) Wait();
    const std::filesystem::path job = road.document().GetPath();
    const auto lacks_end = testing::HasSubstr(" lacks the end of " + job.stem().string());
    EXPECT_THAT(outputs.DescribeAwaited(), lacks_end);
    EXPECT_EQ(outputs.DescribeLeftWords(), "");
    const auto read = [&] {
      for (const auto& receiver : receivers) receiver->reachable = true;
      for (int i = 0; i < 5; ++i) Wait();
      EXPECT_THAT(FindShownWords(receivers[1]->received),
                  testing::Not(testing::Contains(words[1].second)));
      return FindWordsOnViewer(receivers[0]->received);
    };
    if (at == kOtherJob) {
      for (const auto& file : {job, road.folder / "other.qvx"}) ASSERT_TRUE(ReplaceFile(file, {}));
      const auto document = road.Exchange(nullptr);
      road.document().SetPath(road.folder / "other.qvx");
      road.Begin();
      EXPECT_EQ(read(), std::vector{words[0].second});
      OutputSettings renamed = outputs[0].settings();
      renamed.login_name += "Mary";
      ChangeOutput(outputs, 0, renamed, &road.document());
      road.End();
      EXPECT_THAT(outputs.DescribeLeftWords(), lacks_end);
      road.Exchange(document);
      road.Begin();
    } else if (at == kNextDay) {
      road.clock.Advance(24h);
      outputs.Pump();
      EXPECT_EQ(read(), std::vector{words[0].second});
      road.Begin();
    }
    std::vector<std::string> expected{words[0].second};
    if (at != kNextDay) expected.push_back(words[1].second);
    EXPECT_EQ(read(), expected);
    EXPECT_EQ(outputs.DescribeLeftWords() + outputs.DescribeAwaited(), "");
    if (road.session()) road.End();
  }
}

/// All that he lacks then are corrections. The reporter still has the transcript open.
TEST_F(OffTheRecord, AViewerThatReturnsAfterTheEndGetsWhatWasCorrectedInABreak) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  auto open = road.registry.transcripts.Open(road.document().GetPath());
  for (const bool is_deleted : {false, true}) {
    StartAgain();
    viewer.reachable = true;
    road.Write("STKPWHR " + words[0].first + " -FRPBLGTS " + words[1].first);
    Wait();
    Switch(false);
    CDocHandle answer(road.document(), road.document().GetLastParagraph());
    if (is_deleted) {
      CDocHandle end(answer);
      end.MoveToParagraphEnd();
      DeleteRange(answer, end);
    } else {
      SetSpeakerLabel(answer, u"MR. LEE");
    }
    viewer.reachable = false;
    Wait();
    road.End();
    Wait();
    viewer.reachable = true;
    Wait();
    EXPECT_EQ(ReadViewer(viewer.received),
              is_deleted ? "     Q    Qabq?\n     A\n" : "     Q    Qabq?\n     MR. LEEQbbq\n");
  }
  road.registry.transcripts.Close(open);
}

/// Its settings are changed between the two, when there are still words to come.
TEST_F(OffTheRecord, AnOutputEndsOneJobBeforeItBeginsTheNext) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi, .maximum_wpm = 120});
  for (int i = 0; i < 6; ++i) road.Write(NextWord());
  road.End();
  OutputSettings changed = outputs[0].settings();
  changed.login_name = "Mary";
  ChangeOutput(outputs, 0, changed, nullptr);
  for (int i = 0; i < 6; ++i) road.Write(NextWord());
  road.End();
  for (int i = 0; i < 5; ++i) Wait();
  EXPECT_EQ(FindWords(terminal.received), ReadWords());
}

TEST_F(OffTheRecord, AFullStopThatAViewerHasMissedFollowsItsSentence) {
  for (const int type : {kOutLaw, kOutLiveNote, kOutAnsi}) Add({.output_type = type});
  for (const bool is_logout : {false, true}) {
    StartAgain();
    for (const auto& receiver : receivers) receiver->reachable = true;
    road.Write("STKPWHR " + NextWord());
    Wait();
    for (const auto& receiver : receivers) receiver->reachable = false;
    road.Write("-FPLT STKPWHR " + NextWord());
    if (is_logout) road.session()->AwaitReturn();
    road.End();
    Crash(Log());
    for (const auto& receiver : receivers) receiver->reachable = true;
    road.Begin();
    road.Write("STKPWHR " + NextWord());
    for (int i = 0; i < 5; ++i) Wait();
    ViewerScreen screen;
    screen.Take(receivers[0]->Take());
    EXPECT_EQ(screen.Text(),
              (std::vector<std::string>{"     Q    Qabq.", "     Q    Qbbq.", "     Q    Qcbq"}));
    EXPECT_THAT(receivers[1]->Take(), testing::HasSubstr("\f0001.\xF9"));
    EXPECT_THAT(receivers[2]->Take(), testing::HasSubstr("Q    Qabq.\r\n     Q    Qbbq."));
    road.End();
  }
}

TEST_F(OffTheRecord, AFullStopThatAViewerHasMissedStandsInNoOtherJob) {
  for (const int type : {kOutLA, kOutAnsi}) Add({.output_type = type});
  const std::filesystem::path job = road.document().GetPath();
  road.Write("STKPWHR " + words[0].first);
  Wait();
  for (const auto& receiver : receivers) receiver->reachable = false;
  road.Write("-FPLT");
  Wait();
  road.End();
  road.document().SetPath(road.folder / "other.qvx");
  road.Begin();
  for (const auto& receiver : receivers) receiver->reachable = true;
  road.Write("STKPWHR " + words[1].first);
  Wait();
  road.End();
  Wait();
  for (const auto& receiver : receivers) receiver->Take();
  road.document().SetPath(job);
  road.Begin();
  road.Write("STKPWHR " + words[2].first);
  Wait();
  for (const auto& receiver : receivers) {
    EXPECT_THAT(receiver->received, testing::HasSubstr("Qcbq"));
    EXPECT_THAT(receiver->received, testing::Not(testing::StartsWith(".")));
  }
}

TEST_F(OffTheRecord, AViewerThatIsAwayAtACrashGetsItsLinesAfterwards) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  road.Define("SKWR = {^}--off");
  const auto redact = [this](const std::string& word) {
    CDocHandle at(road.document());
    while (at.GetParagraphText().find(StdStringToWString(word)) == std::u16string::npos) {
      ASSERT_TRUE(at.StepParagraph(true));
    }
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(StdStringToWString(word))));
    CDocHandle end(at);
    end.MoveChars(static_cast<int>(word.size()));
    RedactText(at, end);
  };
  road.Write("STKPWHR " + NextWord());
  Wait();
  viewer.reachable = false;
  road.Write("-FRPBLGTS");
  for (int i = 0; i < 15; ++i) road.Write(NextWord());
  redact(words[3].second);
  Switch(false);
  road.Write("STKPWHR " + NextWord());
  Switch(true);
  road.Write("-FRPBLGTS " + NextWord() + ' ' + NextWord() + " *");
  Switch(false);
  road.Write("SKWR");
  Wait();
  Crash(Log());
  redact(words[5].second);
  road.Begin();
  Wait();
  receivers[0]->reachable = true;
  Switch(true);
  Wait();
  road.Write(words[20].first);
  Wait();
  ViewerScreen screen;
  screen.Take(receivers[0]->Take());
  std::vector<std::string> lines;
  for (const ViewerScreen::Line& line : screen.lines()) {
    if (!line.text.empty()) lines.push_back(std::to_string(line.number) + line.text);
  }
  EXPECT_EQ(lines, (std::vector<std::string>{
                       "1     Q    Qabq?",
                       "2     A    Qbbq qcbq **** qebq **** qgbq qhbq qibq qjbq qkbq ",
                       "3qlbq qmbq qnbq qobq qpbq.",
                       "5     A    Qccq qecq",
                   }));
}

/// Somebody opens the job after the crash and works in it before realtime goes on.
TEST_F(OffTheRecord, WaitingWordsAreFoundThoughSomebodyHasEditedTheTranscript) {
  road.user.SetNamedFolder("NOT", road.folder.path());
  Add({.output_type = kOutAnsi});
  const auto find = [this](const std::string& word) {
    CDocHandle at(road.document());
    while (at.GetParagraphText().find(StdStringToWString(word)) == std::u16string::npos) {
      if (!at.StepParagraph(true)) break;
    }
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(StdStringToWString(word))));
    return at;
  };
  const std::vector<std::pair<std::string, std::function<void()>>> edits{
      {"none", [] {}},
      {"notes translated again", [this] { road.Begin(TranslationMode::kQuickTran); }},
      {"typed at the end",
       [&] {
         CDocHandle end(road.document());
         end.MoveToDocumentEnd();
         InsertTypedText(end, " typed", kTypedText);
       }},
      {"deleted at the end",
       [&] {
         CDocHandle last = find(words[7].second);
         last.MoveChars(-1);
         DeleteChars(last, 5);
       }},
      {"typed and corrected further up",
       [&] {
         CDocHandle at = find(words[2].second);
         InsertTypedText(at, "typed ", kTypedText);
         at = find(words[4].second);
         at.MoveChars(1);
         InsertTypedText(at, "z", kTypedText);
       }},
      {"joined with the paragraph before",
       [&] {
         CDocHandle last(road.document(), road.document().GetLastParagraph());
         JoinWithPreviousParagraph(last);
       }},
      {"split",
       [&] {
         CDocHandle last = find(words[6].second);
         SplitParagraph(last);
       }},
  };
  enum Reason { kReceiverIsAway, kWordBuffer, kOutputIsOff, kStrokeWaits };
  const auto try_out = [&](const std::function<void()>& edit, Reason reason) {
    StartAgain();
    const bool has_buffer = reason == kWordBuffer || reason == kOutputIsOff;
    road.user.settings.translation.word_buffer = has_buffer ? 3 : 0;
    receivers[0]->reachable = true;
    road.Write("STKPWHR " + NextWord());
    Wait();
    receivers[0]->reachable = reason != kReceiverIsAway;
    road.Write("-FRPBLGTS");
    for (int i = 0; i < 3; ++i) road.Write(NextWord());
    road.Write("STKPWHR *");
    Wait();
    std::string logged = Log();
    road.Write("STKPWHR");
    for (int i = 0; i < 4; ++i) road.Write(NextWord());
    Wait();
    if (reason == kOutputIsOff) Switch(false);
    if (reason != kReceiverIsAway) logged = Log();
    if (reason == kStrokeWaits) road.Write(NextWord());
    Crash(std::move(logged));
    TranslateInterrupted(road.document(), road.notes_path(), road.host);
    edit();
    road.Begin();
    Wait();
    receivers[0]->reachable = true;
    Switch(true);
    road.Write(NextWord());
    road.End();
    Wait();
    const std::vector<std::string> expected = ReadWords();
    std::vector<std::string> read = FindWords(receivers[0]->received);
    // What had gone out before it was deleted stays.
    std::erase_if(read, [&](const std::string& word) {
      return reason == kStrokeWaits && !std::ranges::count(expected, word);
    });
    EXPECT_EQ(read, expected) << receivers[0]->received;
    EXPECT_THAT(receivers[0]->received, testing::Not(testing::HasSubstr("typed")));
  };
  for (const auto& [name, edit] : edits) {
    for (const Reason reason : {kReceiverIsAway, kWordBuffer, kOutputIsOff, kStrokeWaits}) {
      SCOPED_TRACE(name + ' ' + std::to_string(reason));
      try_out(edit, reason);
    }
  }
}

TEST_F(OffTheRecord, WhoComesBackBehindABreakGetsWordsAsTheyWereCorrectedBefore) {
  Add({.output_type = kOutAnsi});
  const std::vector<std::function<void(CDocHandle at)>> corrections{
      [](CDocHandle at) {
        DeleteChars(at, 5);
        for (const char16_t letter : u"Qzz "s) InsertTypedText(at, {&letter, 1}, kTypedText);
      },
      [](CDocHandle at) { ReplaceWithTypedText(at, 4, u"Qzz", kTypedText); },
  };
  for (const auto& correct : corrections) {
    StartAgain();
    receivers[0]->reachable = true;
    road.Write("STKPWHR " + NextWord() + " -FPLT");
    Wait();
    receivers[0]->reachable = false;
    road.Write("-FRPBLGTS " + NextWord());
    road.Write(NextWord() + " -FPLT");
    Wait();
    CDocHandle answer(road.document(), road.document().GetLastParagraph());
    answer.SkipToTextChar();
    correct(answer);
    Wait();
    road.End();
    road.Begin();
    receivers[0]->reachable = true;
    Wait();
    road.End();
    EXPECT_THAT(ReadTerminal(receivers[0]->received),
                testing::HasSubstr("A    Qzz " + words[2].second + '.'));
  }
}

/// The notes have a stroke before anything is done with it, and that may be what the program dies
/// of.
TEST_F(OffTheRecord, AStrokeAtWhichTheProgramDiesStillReachesReceivers) {
  Add({.output_type = kOutAnsi});
  for (const bool somebody_looks : {false, true}) {
    SCOPED_TRACE(somebody_looks);
    StartAgain();
    road.Write(NextWord());
    std::string logged = Log();
    for (int i = 0; i < 3; ++i) road.Write(NextWord());
    std::string translated;
    ASSERT_TRUE(ReadWholeFile(translated_strokes, translated));
    const std::string received = receivers[0]->received;
    for (int i = 0; i < 3; ++i) road.Write(NextWord());
    receivers[0]->received = received;
    ASSERT_TRUE(ReplaceFile(translated_strokes, translated));
    Crash(std::move(logged));
    if (somebody_looks) TranslateInterrupted(road.document(), road.notes_path(), road.host);
    road.Begin();
    road.Write(NextWord());
    road.End();
    Wait();
    EXPECT_EQ(FindWords(receivers[0]->received), ReadWords()) << receivers[0]->received;
  }
}

/// Whoever has got text goes on behind it on a new line, though the transcript ends in a paragraph
/// that has none yet.
TEST_F(OffTheRecord, ANewParagraphBeginsALineAfterACrash) {
  Add({.output_type = kOutAnsi});
  for (const bool is_away : {false, true}) {
    StartAgain();
    receivers[0]->reachable = true;
    road.Write(NextWord());
    Wait();
    road.Write("STKPWHR");
    Wait();
    Crash(Log());
    road.Begin();
    receivers[0]->reachable = !is_away;
    road.Write(NextWord());
    Wait();
    if (is_away) Crash(Log());
    receivers[0]->reachable = true;
    road.Write(NextWord());
    road.End();
    Wait();
    EXPECT_THAT(receivers[0]->received, testing::HasSubstr("\r\n     Q    Qbbq qcbq"));
    EXPECT_THAT(receivers[0]->received, testing::Not(testing::HasSubstr("Q         Q")));
  }
}

TEST_F(OffTheRecord, AnEncoderThatWasAwayAtACrashIsShownThePresent) {
  OutputSettings settings;
  ChooseOutputType(settings, kOutCC);
  Add(settings);
  road.Begin();
  Wait();
  receivers[0]->reachable = false;
  for (int i = 0; i < 40; ++i) road.Write(NextWord());
  Wait();
  Crash(Log());
  receivers[0]->reachable = true;
  receivers[0]->Take();
  road.Begin();
  Wait();
  road.Write(NextWord());
  Wait();
  Wait();  // rows only go up when they can have been read
  const std::vector<std::string> shown = FindWords(receivers[0]->Take());
  ASSERT_THAT(shown, testing::SizeIs(testing::AllOf(testing::Gt(10), testing::Le(20))));
  EXPECT_EQ(shown.back(), words[40].second);
}

/// Its driver has taken them, but they go with the program.
TEST_F(OffTheRecord, WordsInAStalledLineOfAnEncoderComeAgain) {
  OutputSettings settings;
  ChooseOutputType(settings, kOutCC);
  settings.auto_block = 0;
  Add(settings);
  for (const bool is_crash : {true, false}) {
    for (const bool has_lasted : {true, false}) {
      if (is_crash && !has_lasted) continue;  // nobody can tell yet
      SCOPED_TRACE(is_crash);
      StartAgain();
      road.Write("STKPWHR " + words[0].first);
      Wait();
      receivers[0]->is_stalled = true;
      road.Write(words[1].first + ' ' + words[2].first);
      road.Wait(1s);
      outputs.Pump();
      if (has_lasted) Wait();
      if (!is_crash) {
        road.session()->AwaitReturn();
        road.End();
        Wait();
      }
      EXPECT_THAT(FindShownWords(receivers[0]->received), testing::ElementsAre(words[0].second));
      Crash(Log());
      receivers[0]->is_stalled = false;
      road.Begin();
      road.End();
      Wait();
      EXPECT_THAT(FindShownWords(receivers[0]->received),
                  testing::ElementsAre(words[0].second, words[1].second, words[2].second));
    }
  }
}

TEST_F(OffTheRecord, WordsThatACrashHoldsBackOutlastABreakOfTheLine) {
  for (const int type : {kOutCC, kOutTT, kOutCO, kOutLC, kOutSR}) {
    SCOPED_TRACE(type);
    OutputSettings settings;
    ChooseOutputType(settings, type);
    while (!outputs.empty()) outputs.Remove(0);
    receivers.clear();
    Add(settings);
    StartAgain();
    road.Write("STKPWHR " + NextWord());
    Wait();
    receivers[0]->reachable = false;
    road.Write(NextWord() + ' ' + NextWord());
    road.Wait(1s);
    outputs.Pump();
    Crash(Log());
    receivers[0]->reachable = true;
    road.Begin();
    Wait();
    for (const bool reachable : {false, true}) {
      receivers[0]->reachable = reachable;
      Wait();
    }
    road.Write(NextWord());
    Wait();
    EXPECT_THAT(FindShownWords(receivers[0]->received),
                testing::IsSupersetOf({words[1].second, words[2].second, words[3].second}));
    road.End();
  }
}

TEST_F(OffTheRecord, NoHeldWordComesBackThatWasRedactedAfterTheCrash) {
  OutputSettings settings;
  ChooseOutputType(settings, kOutCC);
  settings.auto_block = 0;
  Add(settings);
  for (const bool is_redacted : {false, true}) {
    StartAgain();
    road.document().EditHeader().layout.redact = 1;
    road.Write("STKPWHR " + words[0].first);
    Wait();
    road.Write(words[1].first);
    road.Wait(3s);  // it is no part of a longer entry
    Crash(Log());
    EXPECT_THAT(FindWords(receivers[0]->Take()), testing::ElementsAre(words[0].second));
    CParagraph& question = road.document().GetLastParagraph();
    const int last = static_cast<int>(question.GetText().rfind(u' ')) + 1;
    CDocHandle end(road.document(), question, question.GetTextLength());
    if (is_redacted) RedactText({road.document(), question, last}, end);
    road.Begin();
    road.End();
    Wait();
    EXPECT_THAT(FindWords(receivers[0]->Take()), testing::SizeIs(is_redacted ? 0 : 1));
  }
}

TEST_F(OffTheRecord, TextGoesOnBehindAHeldWordAfterACrash) {
  const std::vector<std::pair<int, bool>> outputs_to_try{
      {kOutCC, true}, {kOutCC, false}, {kOutCO, true}};
  for (const auto& [type, own_rows] : outputs_to_try) {
    SCOPED_TRACE(type);
    StartAgain();
    outputs.Load({});
    receivers.clear();
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.auto_block = 0;
    settings.all_caps = 1;
    settings.force_margins = own_rows;
    Add(settings);
    road.Begin();
    Wait();
    road.Write("STKPWHR " + words[0].first + " -FPLT");
    Crash(Log());
    road.Begin();
    Wait();
    road.Write("-FRPBLGTS " + words[1].first);
    Crash(Log());
    road.Begin();
    road.Write(words[2].first + ' ' + words[3].first);
    Wait();
    EXPECT_THAT(receivers[0]->received, testing::HasSubstr("Q    QABQ."));
    EXPECT_THAT(receivers[0]->received, testing::HasSubstr("A    QBBQ QCBQ QDBQ"));
    road.End();
  }
}

TEST_F(OffTheRecord, AnAnswerThatWaitsAtACrashKeepsItsLabel) {
  Add({.output_type = kOutAnsi});
  road.user.settings.translation.word_buffer = 3;
  road.Begin();
  road.Write("STKPWHR " + NextWord() + ' ' + NextWord() + ' ' + NextWord() + " -FRPBLGTS");
  road.Write(NextWord());
  Switch(false);
  for (int i = 0; i < 3; ++i) road.Write(NextWord());
  Crash(Log());
  road.Begin();
  Switch(true);
  road.Write("STKPWHR " + NextWord());
  road.End();
  Wait();
  EXPECT_THAT(receivers[0]->received, testing::HasSubstr("     A    Qdbq\r"));
}

TEST_F(OffTheRecord, StaysThereWhenItIsTranslatedAfterACrash) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  DefineLongerEntries();
  BeginTranslation(
      road.document(),
      {.mode = TranslationMode::kRealtime, .notes = road.notes_path(), .enable_output = false},
      road.host);
  road.Write(words[2].first);
  road.Write(words[5].first);  // which waits for a longer entry
  road.Crash();
  CDocHandle end(road.document());
  end.MoveToDocumentEnd();
  InsertTypedText(end, " z", kTypedText);
  road.Begin();
  road.Write(words[3].first);
  road.End();
  EXPECT_THAT(ReadWords(), testing::SizeIs(3));
  EXPECT_THAT(FindWords(terminal.received), testing::ElementsAre(words[3].second));
}

/// It is written where a hidden word has been deleted.
TEST_F(OffTheRecord, AWordThatWaitsTakesNothingFromTheLinesAbove) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.user.settings.translation.word_buffer = 3;
  road.Write(words[0].first);
  Switch(false);
  road.Write("-FRPBLGTS " + words[1].first + ' ' + words[2].first);
  road.End();
  road.clock.Advance(10min);
  road.Begin();
  road.Write("* " + words[3].first + " -FRPBLGTS " + words[4].first);
  road.End();
  EXPECT_THAT(FindWordsOnViewer(viewer.Take()),
              testing::ElementsAre(words[0].second, words[3].second, words[4].second));
}

/// The question was begun twice, so its second beginning knows what its paragraph was before.
TEST_F(OffTheRecord, AnAnswerKeepsLabelAndStrokesWhenAJoinedQuestionIsDeleted) {
  road.Write("-FRPBLGTS " + words[0].first + " STKPWHR");
  Switch(false);
  road.Write("STKPWHR " + words[1].first);
  Wait();
  CDocHandle question(road.document(), road.document().GetLastParagraph());
  JoinWithPreviousParagraph(question);
  road.Write("* STKPWHR " + words[2].first + ' ' + words[3].first);
  Wait();
  for (const int word : {0, 2, 3}) RunGlobal(word);
  EXPECT_EQ(road.Text(), "A Qzabq. | Q Qzcbq qzdbq");

  StartAgain();
  road.Write("STKPWHR " + words[0].first + " -FRPBLGTS -FPLT -FRPBLGTS " + words[1].first);
  Wait();
  CDocHandle answer(road.document(), road.document().GetLastParagraph());
  JoinWithPreviousParagraph(answer);
  road.Write("* " + words[2].first + ' ' + words[3].first);
  Wait();
  for (const int word : {0, 2, 3}) RunGlobal(word);
  EXPECT_EQ(road.Text(), "Q Qzabq? | A Qzcbq qzdbq");
}

/// A word that was added behind it hides for another reason: the next question is hidden, too.
TEST_F(OffTheRecord, AHiddenWordStaysHiddenHoweverOftenItIsCorrected) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write("-FRPBLGTS " + words[0].first);
  Switch(false);
  road.Write(words[1].first + " STKPWHR " + words[2].first);
  Wait();
  Switch(true);
  CDocHandle at(road.document());
  const auto replace = [&](int old, const std::string& by) {
    const std::u16string text = StdStringToWString(words[old].second);
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(text)));
    DeleteChars(at, static_cast<int>(text.size()));
    for (const char letter : by) InsertTypedText(at, std::string(1, letter), kTypedText);
  };
  replace(1, words[10].second + ' ' + words[11].second);
  replace(10, words[12].second);
  road.Write("-FRPBLGTS " + words[3].first);
  road.End();
  EXPECT_EQ(road.Paragraphs().front(), "A Qabq qmbq qlbq.");
  EXPECT_EQ(FindWordsOnViewer(viewer.Take()), (std::vector{words[0].second, words[3].second}));
}

/// Viewers have lost its line with the old word.
TEST_F(OffTheRecord, AnAnswerIsNamedAgainWhenItsOnlyPublicWordIsReplaced) {
  for (const std::string mark : {"", " -FPLT"}) {
    TestReceiver& viewer = Add({.output_type = kOutLaw});
    StartAgain();
    road.Write("STKPWHR " + words[0].first + " -FPLT");
    Switch(false);
    road.Write("-FRPBLGTS " + words[1].first + mark);
    Switch(true);
    road.Write(words[2].first + mark);
    Wait();
    CDocHandle at(road.document());
    at.MoveToDocumentEnd();
    const int length = mark.empty() ? 4 : 5;
    for (int i = 0; i < length; ++i) {
      at.MoveChars(-1);
      DeleteChars(at, 1);
    }
    Wait();
    InsertTypedText(at, "qnewq", kTypedText);
    road.Write(words[3].first + " -FPLT STKPWHR " + words[4].first);
    Wait();
    EXPECT_EQ(ReadViewer(viewer.received),
              "     Q    Qabq.\n     A    qnewq qdbq.\n     Q    Qebq\n");
  }
}

/// Viewers find lines by their times, and the new beginning has another one, or the same.
TEST_F(OffTheRecord, AnAnswerThatIsBegunAnewLeavesNothingOfTheOldOne) {
  Add({.output_type = kOutLaw});
  DefineLongerEntries();
  for (const bool is_hidden : {true, false}) {
    SCOPED_TRACE(is_hidden);
    StartAgain();
    road.user.settings.translation.word_buffer = is_hidden ? 0 : 3;
    road.Write("STKPWHR " + words[1].first + " STKPWHR " + words[8].first + " -FRPBLGTS");
    for (const bool on : {false, true}) Switch(on);  // the label goes out by itself
    road.Write(words[5].first);
    Wait();
    if (is_hidden) {
      Switch(false);
      road.Write("* -FRPBLGTS " + words[7].first);
      Wait();
    } else {
      road.Write("STKPWHR");
      road.session()->AwaitReturn();
      road.End();
      outputs.Pump();
    }
    ViewerScreen screen;
    screen.Take(receivers[0]->Take());
    Crash(Log());
    road.Begin();
    if (!is_hidden) road.Write("* " + words[6].first);
    for (const int word : {2, 3, 4}) road.Write("STKPWHR " + words[word].first);
    for (int i = 0; i < 5; ++i) Wait();
    road.End();
    outputs.Pump();
    screen.Take(receivers[0]->Take());
    std::string text;
    for (const std::string& line : screen.Text()) text += line + '\n';
    std::vector<std::string> expected = ReadWords();
    if (is_hidden) expected.resize(2);
    EXPECT_EQ(FindWords(text), expected) << text;
  }
}

TEST_F(OffTheRecord, AWordOfTheMorningThatLosesAStrokeAtLunchReachesViewers) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  DefineLongerEntries();
  road.Write("STKPWHR " + words[1].first + " -FRPBLGTS " + words[5].first + ' ' + words[6].first);
  Wait();
  road.End();
  outputs.Pump();
  road.Begin();
  road.Write("*");
  for (int i = 0; i < 5; ++i) Wait();
  for (const int word : {2, 3}) road.Write("STKPWHR " + words[word].first);
  for (int i = 0; i < 5; ++i) Wait();
  road.End();
  EXPECT_EQ(ReadWords().at(1), words[5].second);
  EXPECT_EQ(FindWordsOnViewer(viewer.Take()), ReadWords());
}

/// A stroke of the morning's last entry is deleted off the record, and so is the word behind it.
TEST_F(OffTheRecord, AWordThatIsDeletedAfterLunchTakesNothingOfTheMorning) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  DefineLongerEntries();
  road.Write("STKPWHR " + words[1].first + ' ' + words[5].first + ' ' + words[6].first);
  Wait();
  road.End();
  outputs.Pump();
  road.Begin();
  Switch(false);
  road.Write("*");
  Switch(true);
  road.Write(words[2].first);
  Wait();
  Switch(false);
  road.Write("* " + words[3].first);
  road.End();
  EXPECT_EQ(FindWordsOnViewer(viewer.received), (std::vector{words[1].second, words[5].second}));
}

/// The answer has nothing but its label then.
/// All else that its speaker has said is off the record.
TEST_F(OffTheRecord, AWordOfTheMorningThatIsDeletedRightBeforeABreakLeavesTheViewers) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write("STKPWHR " + NextWord() + " -FPLT");
  Switch(false);
  road.Write("-FRPBLGTS " + NextWord());
  Switch(true);
  road.Write(NextWord());
  Wait();
  road.End();
  road.Begin();
  road.Write("*");
  PassTime(10);
  road.End();
  EXPECT_EQ(ReadViewer(viewer.Take()), "     Q    Qabq.\n");
}

TEST_F(OffTheRecord, AViewerWhoseSettingsAreChangedGetsCorrectionsOfTheLineThatGoesOn) {
  Add({.output_type = kOutLaw});
  road.Write("STKPWHR " + NextWord() + " -FRPBLGTS");
  Switch(false);
  OutputSettings changed = outputs[0].settings();
  changed.login_name = "Mary";
  ChangeOutput(outputs, 0, changed, &road.document());
  Switch(true);
  road.Write(NextWord());
  Wait();
  RunGlobal(1);
  road.Write("STKPWHR " + NextWord());
  road.End();
  Wait();
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), ReadWords());
}

/// A delete stroke leaves the first stroke of an entry, which may mean something by itself.
TEST_F(OffTheRecord, AStrokeThatADeleteStrokeLeavesWaitingIsForWhoeverHadItsEntry) {
  Add({.output_type = kOutLaw});
  DefineLongerEntries();
  enum Break { kNone, kCrash, kLogout };
  for (const bool was_on : {true, false}) {
    for (const Break at : {kNone, kCrash, kLogout}) {
      SCOPED_TRACE(std::to_string(was_on) + ' ' + std::to_string(at));
      StartAgain();
      road.Write("STKPWHR " + words[1].first);
      Switch(was_on);
      road.Write(words[5].first + ' ' + words[6].first);
      Switch(!was_on);
      road.Write("*");
      if (at == kLogout) {
        road.session()->AwaitReturn();
        road.End();
      }
      if (at != kNone) Crash(Log());
      road.Begin();
      road.Write(words[2].first);
      Switch(true);
      road.Write("-FRPBLGTS " + words[3].first);
      road.End();
      Wait();
      EXPECT_EQ(road.Paragraphs().front(), "Q Qbbq qfbq qcbq?");
      const std::string& word = words[was_on ? 5 : 2].second;
      EXPECT_THAT(FindWordsOnViewer(receivers[0]->received),
                  testing::ElementsAre(words[1].second, word, words[3].second));
    }
  }
}

TEST_F(OffTheRecord, LooksIntoAnInterruptedJobChangeNothingForReaders) {
  TestReceiver& terminal = Add({.output_type = kOutAnsi});
  for (const bool was_on : {true, false}) {
    StartAgain();
    road.Write(NextWord());
    if (!was_on) Switch(false);
    road.Write(NextWord());
    road.Crash();
    TranslateInterrupted(road.document(), road.notes_path(), road.host);
    EXPECT_EQ(ReadWords().size(), 2u);
    road.Begin();
    EXPECT_EQ(road.session()->IsSendingOutput(), was_on);
    Wait();
    road.Write(NextWord());
    Wait();
    std::vector<std::string> expected = {words[0].second};
    if (was_on) expected.insert(expected.end(), {words[1].second, words[2].second});
    EXPECT_EQ(FindWords(terminal.received), expected);
    road.End();
  }
}

TEST_F(OffTheRecord, AWordThatUndoBringsBackKeepsItsStroke) {
  DefineLongerEntries();
  road.Write(NextWord());
  Wait();
  for (int i = 0; i < 3; ++i) road.Write(NextWord());
  CDocHandle at(road.document());
  at.SetCharIndex(static_cast<int>(road.document().GetFirstParagraph().GetText().find(u"qcbq")));
  CUndo step(at);
  {
    const auto recording = step.Record();
    DeleteChars(at, 4);
  }
  Wait();
  step.Undo();
  road.Write("*");
  Wait();
  RunGlobal(0);
  RunGlobal(2);
  EXPECT_EQ(road.Text(), "Qzabq qbbq qzcbq");
  road.Write("*");
  EXPECT_EQ(road.Text(), "Qzabq qbbq");
}

/// The paragraph is sent by hand while the word is deleted.
TEST_F(OffTheRecord, AHiddenWordThatUndoBringsBackStaysHiddenThoughAllBesideItWasRetransmitted) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write("STKPWHR");
  Switch(false);
  for (int i = 0; i < 4; ++i) road.Write(NextWord());
  Switch(true);
  road.Write(NextWord());
  Wait();
  CDocHandle at(road.document(), road.document().GetLastParagraph());
  at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(u"qcbq")));
  CUndo step(at);
  {
    const auto recording = step.Record();
    DeleteChars(at, 4);
  }
  road.Write(NextWord());
  Wait();
  EXPECT_TRUE(road.session()->RetransmitParagraph(at));
  EXPECT_TRUE(step.Undo());
  Wait();
  road.End();
  EXPECT_EQ(ReadWords().size(), 6u);
  std::vector<std::string> expected = ReadWords();
  std::erase(expected, words[2].second);
  EXPECT_EQ(FindWordsOnViewer(viewer.received), expected);
}

/// A word that viewers lack, or one of them, comes back in front of one that they have.
TEST_F(OffTheRecord, AWordThatUndoBringsBackIsForWhoeverHadItAndHidesNoOther) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  for (const bool is_off_alone : {false, true}) {
    StartAgain();
    road.Write("STKPWHR");
    const auto turn = [&](bool on) {
      is_off_alone ? road.session()->SwitchOutput(outputs[0], on) : Switch(on);
    };
    turn(false);
    for (int i = 0; i < 3; ++i) road.Write(NextWord());
    road.Write("*");
    CDocHandle at(road.document(), road.document().GetLastParagraph());
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(u"qbbq")));
    CUndo step(at);
    {
      const auto recording = step.Record();
      DeleteChars(at, 4);
    }
    turn(true);
    road.Write(NextWord());
    Wait();
    EXPECT_TRUE(step.Undo());
    Wait();
    road.End();
    EXPECT_EQ(ReadWords().size(), 3u);
    EXPECT_EQ(FindWordsOnViewer(viewer.received), std::vector{words[3].second});
  }
}

/// Viewers get corrected words, and a terminal keeps what it was sent.
TEST_F(OffTheRecord, ADeleteStrokeTakesFromEachReceiverWhatThatHasOfAWord) {
  RunDays([this](std::mt19937& random, TestReceiver& viewer, TestReceiver& terminal) {
    constexpr std::size_t kOnOneLine = 8;  // a terminal can't go back to the one above
    const auto as_written = [](std::string text) {
      std::erase_if(text, [](char c) { return c == 'z' || c == '\r' || c == '\n'; });
      return ToLowerCase(text);
    };
    road.Begin();
    for (int step = 0; step < 50; ++step) {
      const unsigned choice = random() % 8;
      const std::size_t count = ReadWords().size();
      if (choice < 4 && count < kOnOneLine) {
        road.Write(NextWord());
      } else if (choice < 6 && next_word > 0) {
        RunGlobal(next_word - 1 - random() % std::min<std::size_t>(next_word, 4));
      } else if (count > 0) {
        road.Write("*");
        log += " *";
      }
      for (unsigned i = random() % 4; i > 0; --i) Wait();
    }
    road.End();
    outputs.Pump();
    const std::string written = JoinStrings(road.Paragraphs(), '|');
    EXPECT_EQ(as_written(ReadTerminal(terminal.Take())), as_written(written)) << log;
    ViewerScreen screen;
    screen.Take(viewer.Take());
    EXPECT_EQ(JoinStrings(screen.Text(), '|'), written) << log;
  });
}

/// Live text has gone on in a joined paragraph before Undo parts it again, or somebody cuts it.
TEST_F(OffTheRecord, ADeleteStrokeTakesTheLastWordWhereverThatStandsNow) {
  for (const bool is_cut : {false, true}) {
    SCOPED_TRACE(is_cut);
    StartAgain();
    road.Write("STKPWHR " + words[0].first + " -FRPBLGTS " + words[1].first);
    Wait();
    CDocHandle at(road.document(), road.document().GetLastParagraph());
    CUndo join(at);
    if (!is_cut) {
      const auto recording = join.Record();
      JoinWithPreviousParagraph(at);
    }
    road.Write(words[2].first + ' ' + words[3].first);
    Wait();
    if (is_cut) {
      at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(u"qcbq")));
      SplitParagraph(at);
    } else {
      EXPECT_TRUE(join.Undo());
    }
    road.Write("*");
    Wait();
    RunGlobal(1);
    RunGlobal(2);
    EXPECT_EQ(ReadWords(), (std::vector{words[0].second, words[1].second, words[2].second}));
  }
}

/// Its stroke is gone, and another word stands there now.
TEST_F(OffTheRecord, UndoBringsNoWordBackThatWasDeletedOnceMoreByAStroke) {
  road.Write(words[0].first + ' ' + words[1].first);
  Wait();
  CDocHandle at(road.document());
  at.SetCharIndex(static_cast<int>(road.document().GetFirstParagraph().GetText().find(u"qbbq")));
  CUndo step(at);
  {
    const auto recording = step.Record();
    DeleteChars(at, 4);
  }
  road.Write("* " + words[2].first + ' ' + words[3].first);
  Wait();
  EXPECT_FALSE(step.Undo());
  EXPECT_EQ(road.Text(), "Qabq qcbq qdbq");
}

/// The network corrects a laptop's clock, or somebody does at lunch.
TEST_F(OffTheRecord, ViewersKeepTheirLinesWhenTheClockIsSetBack) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  for (const bool is_at_lunch : {false, true}) {
    SCOPED_TRACE(is_at_lunch);
    StartAgain();
    for (int i = 0; i < 30; ++i) {
      if (i == 15) {
        if (is_at_lunch) road.End();
        road.clock.SetNow(road.clock.Now() - 15s);
      }
      road.Write((i % 2 == 0 ? "STKPWHR " : "-FRPBLGTS ") + NextWord());
      road.Wait(2s);
    }
    for (int number = 0; number < 30; number += 3) {
      RunGlobal(number);
      Wait();
    }
    road.End();
    outputs.Pump();
    EXPECT_EQ(FindWordsOnViewer(viewer.Take()), ReadWords());
  }
}

/// Viewers can't tell lines of the same time from each other.
TEST_F(OffTheRecord, ARedactionReachesViewersThoughItsMinutesCameTwice) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  for (const bool is_over : {false, true}) {
    SCOPED_TRACE(is_over);
    StartAgain();
    road.document().EditHeader().layout.redact = 1;
    for (int i = 0; i < (is_over ? 30 : 18); ++i) {
      if (i == 12) road.clock.SetNow(road.clock.Now() - 15s);
      road.Write((i % 2 == 0 ? "STKPWHR " : "-FRPBLGTS ") + NextWord());
      road.Wait(2s);
    }
    for (const int number : {8, 14}) {
      CDocHandle secret(road.document());
      for (int i = 0; i < number; ++i) secret.StepParagraph(true);
      secret.SkipToTextChar();
      CDocHandle end(secret);
      end.MoveChars(4);
      RedactText(secret, end);
      Wait();
    }
    road.Write("STKPWHR " + NextWord());
    road.End();
    outputs.Pump();
    std::vector<std::string> expected = ReadWords();
    std::erase(expected, words[8].second);
    std::erase(expected, words[14].second);
    EXPECT_EQ(FindWordsOnViewer(viewer.Take()), expected);
  }
}

TEST_F(OffTheRecord, TheRestOfACutOffCorrectionIsSentWithoutWhatWasRedactedSince) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  const auto find = [this](int word) {
    CDocHandle at(road.document());
    const std::u16string text = StdStringToWString(words[word].second);
    at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(text)));
    return at;
  };
  enum Case { kBeforeItGoesOn, kAfterwards, kInOtherSettings };
  for (const Case at : {kBeforeItGoesOn, kAfterwards, kInOtherSettings}) {
    SCOPED_TRACE(at);
    StartAgain();
    road.document().EditHeader().layout.redact = 1;
    viewer.reachable = true;
    road.Write("STKPWHR");
    for (int i = 0; i < 5; ++i) road.Write(NextWord());
    Wait();
    viewer.Take();
    CDocHandle typo = find(1);
    typo.MoveChars(1);
    InsertTypedText(typo, "z", kTypedText);
    road.Write("-FRPBLGTS " + NextWord());
    Wait();
    viewer.lost = viewer.received.substr(viewer.received.find(words[3].second));
    viewer.received.resize(viewer.received.size() - viewer.lost.size());
    viewer.reachable = false;
    Wait();
    const auto redact = [&] {
      CDocHandle end = find(3);
      end.MoveChars(4);
      RedactText(find(3), end);
      Wait();
    };
    if (at == kBeforeItGoesOn) redact();
    if (at == kInOtherSettings) {
      OutputSettings changed = outputs[0].settings();
      changed.login_name += 'x';
      ChangeOutput(outputs, 0, changed, &road.document());
    } else {
      road.End();
      Wait();
      road.Begin();
    }
    if (at != kBeforeItGoesOn) redact();
    viewer.reachable = true;
    for (int i = 0; i < 3; ++i) Wait();
    const std::string received = viewer.Take();
    EXPECT_THAT(received, testing::Not(testing::HasSubstr(words[3].second)));
    EXPECT_THAT(FindWordsOnViewer(received), testing::Contains(words[4].second));
    road.End();
  }
}

/// Live text goes on behind the morning's lines, whatever is typed into these and taken back.
TEST_F(OffTheRecord, TheMorningStaysAtViewersWhenItIsCorrected) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  const auto type = [this](std::size_t word, const std::string& text) {
    CDocHandle at(road.document());
    const std::u16string before = StdStringToWString(words[word].second.substr(1));
    while (at.GetParagraphText().find(before) == std::u16string::npos) {
      ASSERT_TRUE(at.StepParagraph(true));
    }
    const std::size_t end = at.GetParagraph().GetText().find(before) + before.size();
    at.SetCharIndex(static_cast<int>(end));
    InsertTypedText(at, text, kTypedText);
    for (int i = 0; i < 3; ++i) Wait();
  };
  for (const int word_buffer : {0, 3}) {
    SCOPED_TRACE(word_buffer);
    StartAgain();
    road.user.settings.translation.word_buffer = word_buffer;
    road.Write("STKPWHR");
    for (int i = 0; i < 4; ++i) road.Write(NextWord());
    road.Write("-FRPBLGTS " + NextWord() + ' ' + NextWord());
    road.End();
    outputs.Pump();
    road.Begin();
    road.Write(NextWord());
    type(5, "z");
    road.Write("*");
    type(1, ' ' + words[30].second);
    road.Write("STKPWHR " + NextWord());
    road.Write("* *");
    type(2, "z");
    road.Write("STKPWHR " + NextWord());
    road.End();
    EXPECT_EQ(FindWordsOnViewer(viewer.Take()), ReadWords());
  }
}

/// Viewers have nothing above the first answer.
TEST_F(OffTheRecord, AnAnswerIsntShownTwiceWhenASidebarAboveItIsJoinedForAWhile) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  Switch(false);
  road.Write(words[0].first);
  Switch(true);
  road.Write("-FRPBLGTS " + words[1].first + " STKPWHR " + words[2].first);
  Wait();
  CDocHandle answer(road.document(), *road.document().GetFirstParagraph().Next());
  CUndo join(answer);
  {
    const auto recording = join.Record();
    JoinWithPreviousParagraph(answer);
  }
  Wait();
  EXPECT_TRUE(join.Undo());
  Wait();
  road.End();
  EXPECT_THAT(FindWordsOnViewer(viewer.Take()),
              testing::ElementsAre(words[1].second, words[2].second));
}

/// What was sent by hand stands on the line on which live text goes on.
TEST_F(OffTheRecord, ADeleteStrokeTakesNoLetterOfTextThatWasSentByHand) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.Write(words[0].first + " STKPWHR");
  for (int i = 1; i < 15; ++i) {
    if (i == 4 || i == 6) Switch(i == 6);
    road.Write(words[i].first);
  }
  Wait();
  CDocHandle sidebar(road.document(), road.document().GetLastParagraph());
  EXPECT_TRUE(road.session()->RetransmitParagraph(sidebar));
  road.Write("-FRPBLGTS *");
  Switch(false);
  Switch(true);
  road.Write(words[15].first);
  sidebar.SetCharIndex(0);
  JoinWithPreviousParagraph(sidebar);
  SpaceSeam(sidebar);
  Wait();
  road.Write("*");
  Wait();
  road.End();
  EXPECT_EQ(FindWordsOnViewer(viewer.Take()), ReadWords());
}

/// Somebody has worked in the transcript at lunch, and takes that back when people speak again.
TEST_F(OffTheRecord, TheMorningStaysAtViewersWhenAnEditOfLunchIsUndone) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.user.settings.translation.word_buffer = 3;
  road.Write(words[0].first + ' ' + words[1].first);
  Switch(false);
  road.Write("STKPWHR " + words[2].first);
  Switch(true);
  road.Write("STKPWHR " + words[3].first + " STKPWHR");
  Switch(false);
  road.End();
  outputs.Pump();
  CDocHandle first(road.document());
  first.SkipToTextChar();
  CUndo edit(first);
  {
    const auto recording = edit.Record();
    first.MoveChars(1);
    InsertTypedText(first, "z", kTypedText);
  }
  road.Begin();
  Wait();
  EXPECT_TRUE(edit.Undo());
  Wait();
  road.Write("-FPLT");
  first.MoveToDocumentStart();
  first.SkipToTextChar();
  first.MoveChars(1);
  InsertTypedText(first, "z", kTypedText);
  for (int i = 0; i < 3; ++i) Wait();
  road.End();
  EXPECT_EQ(FindWordsOnViewer(viewer.Take()),
            (std::vector{words[0].second, words[1].second, words[3].second}));
}

/// A question is begun on the record, and becomes an answer off it or after a break.
TEST_F(OffTheRecord, AQuestionWithoutWordsLeavesNoLabelBehind) {
  TestReceiver& viewer = Add({.output_type = kOutLaw});
  enum Case { kOff, kOffWhileItWaits, kBreak, kTakenBackAfterBreak, kLogout };
  for (const Case at : {kOff, kOffWhileItWaits, kBreak, kTakenBackAfterBreak, kLogout}) {
    SCOPED_TRACE(at);
    StartAgain();
    road.user.settings.translation.word_buffer = at == kOffWhileItWaits ? 3 : 0;
    road.Write("STKPWHR " + words[0].first + " -FRPBLGTS " + words[1].first + " STKPWHR");
    Wait();
    const bool is_break = at > kOffWhileItWaits;
    if (is_break) {
      if (at == kLogout) road.session()->AwaitReturn();
      road.End();
      outputs.Pump();
      road.Begin();
    } else {
      Switch(false);
    }
    if (at == kTakenBackAfterBreak) road.Write("*");
    road.Write("-FRPBLGTS " + words[2].first);
    Switch(true);
    road.Write("STKPWHR " + words[3].first);
    road.End();
    std::vector<std::string> expected{"     Q    Qabq?", "     A    Qbbq."};
    if (is_break) expected.push_back("     A    Qcbq.");
    expected.push_back("     Q    Qdbq");
    ViewerScreen screen;
    screen.Take(viewer.Take());
    EXPECT_EQ(screen.Text(), expected) << testing::PrintToString(road.Paragraphs());
  }
}

/// Viewers find lines by their time of day, so one of yesterday would replace one of today.
TEST_F(OffTheRecord, NothingOfAnotherDayGoesOut) {
  RunDays([this](std::mt19937& random, TestReceiver&, TestReceiver&) {
    for (int day = 0; day < 3; ++day) {
      is_on = true;
      log += " DAY";
      Editor editor(road.document(), random);
      for (int step = 0; step < 25; ++step) {
        DoAnything(random, editor);
        if (random() % 2 == 0) Wait();
      }
      road.End();
      outputs.Pump();
      for (const auto& receiver : receivers) {
        for (const std::string& word : FindWords(receiver->Take())) {
          EXPECT_TRUE(IsForViewers(word)) << word << log;
        }
      }
      if (random() % 2 == 0) Crash(Log());
      road.clock.Advance(24h - 5s);
      for (auto& [word, is_for_today] : is_for_them) is_for_today = false;
      sent_by_hand.clear();
    }
  });
}

/// A trial goes on in yesterday's transcript. Viewers still have that, and lose nothing of it.
TEST_F(OffTheRecord, AnAnswerOfYesterdayIsSentAgainAndCorrectedAlone) {
  Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  const std::chrono::seconds same_minutes = 24h - 20s;
  for (const std::chrono::seconds pause : {same_minutes, same_minutes + 4h, same_minutes - 4h}) {
    SCOPED_TRACE(pause.count());
    StartAgain();
    const auto write = [this] {
      for (int i = 0; i < 4; ++i) {
        road.Write((i % 2 == 0 ? "STKPWHR " : "-FRPBLGTS ") + NextWord());
        Wait();
      }
    };
    write();
    road.End();
    outputs.Pump();
    road.clock.Advance(pause);
    Crash(Log());
    write();
    std::string received = receivers[0]->received;
    const auto expect = [&](std::vector<std::string> words_left) {
      for (int i = 0; i < 3; ++i) Wait();
      EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), words_left);
    };
    std::vector<std::string> all = ReadWords();
    EXPECT_EQ(all.size(), 8u);
    CDocHandle answer(road.document());
    answer.StepParagraph(true);
    EXPECT_TRUE(road.session()->RetransmitParagraph(answer));
    expect(all);
    answer.SkipToTextChar();
    InsertTypedText(answer, "z", kTypedText);
    expect(all);
    CDocHandle end(answer);
    end.MoveChars(4);
    RedactText(answer, end);
    all.erase(all.begin() + 1);
    expect(all);
    CDocHandle unknown(road.document());  // nobody knows what viewers have of it
    unknown.SkipToTextChar();
    end = unknown;
    end.MoveChars(4);
    RedactText(unknown, end);
    road.document().Get<UrgentCorrections>().paragraphs.insert(unknown.GetParagraphId());
    all.erase(all.begin());
    expect(all);
    CDocHandle today(road.document());
    for (int i = 0; i < 4; ++i) today.StepParagraph(true);
    today.SkipToTextChar();
    DeleteChars(today, 4);
    all.erase(all.begin() + 2);
    expect(all);
    CDocHandle last(road.document(), road.document().GetLastParagraph());
    last.SkipToTextChar();
    InsertTypedText(last, "z", kTypedText);
    road.Wait(11s);
    expect(all);
    road.End();
  }
}

/// Attorneys go on reading the pages that bear the old name.
TEST_F(OffTheRecord, AJobThatIsRenamedAtLunchIsCorrectedWhereViewersHaveIt) {
  Add({.output_type = kOutLaw});
  road.document().EditHeader().layout.redact = 1;
  for (int i = 0; i < 3; ++i) road.Write("STKPWHR " + NextWord());
  Wait();
  road.End();
  outputs.Pump();
  road.document().Get<Saving>().Wait();
  const std::filesystem::path old = road.document().GetPath();
  const std::filesystem::path renamed = road.folder / "Smith.qvx";
  if (std::filesystem::exists(old)) std::filesystem::rename(old, renamed);
  road.document().SetPath(renamed);
  Crash(Log());
  CDocHandle secret(road.document(), *road.document().GetFirstParagraph().Next());
  secret.SkipToTextChar();
  CDocHandle end(secret);
  end.MoveChars(4);
  RedactText(secret, end);
  for (int sitting = 0; sitting < 2; ++sitting) {
    road.Write("STKPWHR " + NextWord());
    for (int i = 0; i < 3; ++i) Wait();
    road.End();
    outputs.Pump();
    Crash(Log());
  }
  EXPECT_EQ(FindWordsOnViewer(receivers[0]->received),
            (std::vector{words[0].second, words[2].second, words[3].second, words[4].second}));
  EXPECT_THAT(receivers[0]->received, testing::Not(testing::HasSubstr("Smith")));
}

/// An earlier version comes back at lunch. Viewers keep what has been said and redacted since.
TEST_F(OffTheRecord, WhoRevertsATranscriptTakesAndShowsViewersNothing) {
  Add({.output_type = kOutLaw});
  for (const bool was_live : {true, false}) {
    SCOPED_TRACE(was_live);
    StartAgain();
    road.document().EditHeader().layout.redact = 1;
    const auto write = [this](int count) {
      for (; count > 0; --count) {
        road.Write("STKPWHR " + NextWord());
        Wait();
      }
    };
    const auto redact = [this](int number) {
      CDocHandle secret(road.document());
      for (; number > 0; --number) secret.StepParagraph(true);
      secret.SkipToTextChar();
      CDocHandle end(secret);
      end.MoveChars(4);
      RedactText(secret, end);
      road.document().Get<UrgentCorrections>().paragraphs.insert(secret.GetParagraphId());
      Wait();
    };
    write(4);
    if (!was_live) road.End();
    const std::string earlier = Log();
    write(4);
    RunGlobal(0);
    redact(1);
    redact(5);
    road.End();
    outputs.Pump();
    CEngDoc present(road.user);
    LoadSnapshot(present, TakeSnapshot(road.document()));
    Crash(earlier);
    LeaveTextOnAir(present, road.document());
    for (int sitting = 0; sitting < 2; ++sitting) {
      write(2);
      RunGlobal(2);
      RunGlobal(8);
      for (int i = 0; i < 3; ++i) Wait();
      road.End();
      outputs.Pump();
    }
    std::vector<std::string> expected = ReadWords();
    EXPECT_EQ(expected.size(), 12u);
    const CParagraph* from_notes = &road.document().GetFirstParagraph();
    for (int i = 0; i < 5; ++i) from_notes = from_notes->Next();
    EXPECT_FALSE(HiddenText(*from_notes, 0, from_notes->GetTextLength()).IsEmpty());
    for (const int redacted : {1, 5}) std::erase(expected, words[redacted].second);
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), expected);
    const std::string mended = "Qz" + words[0].second.substr(1);
    EXPECT_THAT(ReadViewer(receivers[0]->received), testing::Not(testing::HasSubstr(mended)));

    write(1);
    expected.push_back(words[12].second);
    RunGlobal(0);
    for (const int redacted : {2, 6}) {
      redact(redacted);
      std::erase(expected, words[redacted].second);
    }
    road.End();
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->received), expected);
    EXPECT_THAT(ReadViewer(receivers[0]->received), testing::HasSubstr(mended));
  }
}

/// Only what is typed into the sidebar or behind it belongs to that.
TEST_F(OffTheRecord, WordsAddedAtLunchReachViewersThoughTheMorningEndedOffTheRecord) {
  Add({.output_type = kOutLaw});
  for (const bool has_sidebar : {false, true}) {
    SCOPED_TRACE(has_sidebar);
    StartAgain();
    road.Write("STKPWHR " + words[0].first + ' ' + words[1].first + " -FRPBLGTS " + words[2].first);
    Switch(false);
    if (has_sidebar) road.Write("STKPWHR " + words[3].first + ' ' + words[4].first);
    Wait();
    road.End();
    outputs.Pump();
    road.clock.Advance(1h);
    Crash(Log());
    const auto type = [this](CDocHandle at, int word) {
      for (const char letter : ' ' + words[word].second) {
        InsertTypedText(at, std::string(1, letter), kTypedText);
      }
    };
    CDocHandle at(road.document());
    at.SetCharIndex(static_cast<int>(road.document().GetFirstParagraph().GetText().find(u' ')));
    type(at, 10);
    if (has_sidebar) {
      at = CDocHandle(road.document(), road.document().GetLastParagraph());
      at.SetCharIndex(static_cast<int>(at.GetParagraph().GetText().find(u' ')));
      type(at, 11);
    }
    at.MoveToDocumentEnd();
    type(at, 12);
    SplitParagraph(at);
    type(at, 13);
    road.Begin();
    road.Write("STKPWHR " + words[5].first);
    for (int i = 0; i < 5; ++i) Wait();
    road.End();
    EXPECT_EQ(FindWordsOnViewer(receivers[0]->Take()),
              (std::vector{words[0].second, words[10].second, words[1].second, words[2].second,
                           words[5].second}))
        << road.Text();
  }
}

TEST_F(OffTheRecord, WhatWasReadFromTheMachineAtABreakGoesToNobody) {
  const TestReceiver& viewer = Add({.output_type = kOutLaw});
  road.user.SetNamedFolder("NOT", road.folder.path());
  road.Write(words[0].first);
  Wait();
  road.End();
  outputs.Pump();
  road.AddNotes(words[1].first);
  road.Write(words[2].first);
  Wait();
  EXPECT_EQ(ReadWords(), (std::vector{words[0].second, words[1].second, words[2].second}));
  EXPECT_EQ(FindWordsOnViewer(viewer.received), (std::vector{words[0].second, words[2].second}));
  road.Retranslate();
  road.Write("STKPWHR " + words[3].first);
  for (int i = 0; i < 3; ++i) Wait();
  EXPECT_EQ(FindWordsOnViewer(viewer.received),
            (std::vector{words[0].second, words[2].second, words[3].second}));
}

/// A machine may hand over several strokes at once, the command and what follows it.
TEST_F(OffTheRecord, SwitchingTakesNoStrokeThatStillWaits) {
  const TestReceiver& terminal = Add({.output_type = kOutAnsi});
  for (const bool on : {false, true}) {
    road.Write(words[on ? 2 : 0].first);
    road.host.writer->AddStroke(
        KeysAt(EncodeStenoText(kStandardLayout, words[on ? 3 : 1].first), 0));
    road.session()->SetSendingOutput(on);
    Wait();
  }
  road.End();
  EXPECT_THAT(FindWordsOnTerminal(terminal.received),
              testing::ElementsAre(words[0].second, words[3].second));
}

}  // namespace
}  // namespace quorvex
