// Somebody deletes several answers up to where the reporter is writing, and undoes it. Whoever
// reads along on a terminal, where nothing can be corrected, has each word once all the same.

#include <map>
#include <random>
#include <sstream>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/model/word_moves.h"
#include "editor/edit_commands.h"
#include "editor/edit_session.h"
#include "realtime/output_fixture.h"
#include "realtime/shown_lines.h"
#include "session/peer/simulated_network.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

std::vector<std::string> FindWords(const std::string& text) {
  std::vector<std::string> words;
  std::string word;
  for (const char letter : ToLowerCase(text) + ' ') {
    if (letter >= 'a' && letter <= 'z') {
      word += letter;
    } else if (!word.empty()) {
      words.push_back(std::exchange(word, {}));
    }
  }
  return words;
}

std::map<std::string, int> CountWords(const std::string& text) {
  std::map<std::string, int> words;
  for (const std::string& word : FindWords(text)) ++words[word];
  return words;
}

/// A hearing with a terminal. What happens is written in short:
///   w        the reporter writes a word that isn't like any other
///   Q A S .  she begins a paragraph, or ends a sentence
///   0 1      she switches output off and on
///   d21 D21  she, or a guest, deletes from two paragraphs above on, behind their first word
///   u        whoever has deleted last undoes that
///   , ;      a moment and some seconds pass
class HearingOnTerminal {
 public:
  HearingOnTerminal() {
    outputs_.host().open_modem = [this](const OutputSettings&) {
      return std::make_unique<TestLink>(terminal_);
    };
    outputs_.CreateOutput(settings_);
    road_.host.live_outputs = &outputs_;
    road_.clock.SetTimeOfDay(9, 0);
    road_.WriteEntries({"{Q}", "first", "words", "{?}", "{A}"});
    network_.Add(road_.user).Share(road_.document());
    network_.Add(road_.user).Join(copy_);
    network_.Run(1s);
    own_.emplace(road_.document());
    guest_.emplace(copy_);
  }
  ~HearingOnTerminal() {
    own_.reset();
    guest_.reset();
    if (road_.session()) road_.End();
  }

  void Play(const std::string& acts) {
    std::istringstream all(acts);
    for (std::string act; all >> act;) {
      Do(act);
      Wait(50ms, 0ms);
    }
  }

  /// Who has said what, in both copies.
  std::pair<std::string, std::string> ReadCopies() {
    Wait(4s, 8s);
    const auto read = [](const CEngDoc& document) {
      std::string text;
      for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
        text += WStringToStdString(document.GetPghLabel(at->GetLabel())) + ':';
        const std::string plain = WStringToStdString(at->GetPlainText());
        EXPECT_THAT(plain, testing::Not(testing::ContainsRegex("[a-z]  [A-Za-z]|[.?][A-Za-z]")));
        for (const std::string& word : FindWords(plain)) text += ' ' + word;
        text += '\n';
      }
      return text;
    };
    return {read(road_.document()), read(copy_)};
  }

  /// The words that the terminal lacks, has twice or mustn't have.
  std::string FindWrongWords() {
    Wait(4s, 4s);
    Play("1 Q w .");
    Wait(12s, 12s);
    std::string transcript;
    for (const std::string& paragraph : road_.Paragraphs()) transcript += paragraph + '\n';
    own_.reset();
    guest_.reset();
    road_.End();
    outputs_.Pump();
    std::string shown;
    for (const std::string& line : ReadShownLines(settings_, terminal_->received)) {
      shown += line + '\n';
    }
    std::map<std::string, int> written = CountWords(transcript), read = CountWords(shown);
    std::string wrong;
    for (const auto& [word, is_public] : words_) {
      const int least = is_public && written[word] > 0 ? 1 : 0;
      const int most = is_public ? 1 : 0;
      if (read[word] < least || read[word] > most) wrong += word + ' ';
    }
    return wrong.empty() ? "" : wrong + '\n' + transcript + '\n' + shown;
  }

 private:
  void Do(const std::string& act) {
    switch (act[0]) {
      case 'w':
        return WriteWord();
      case 'Q':
      case 'A':
      case '.':
        return road_.WriteEntries({'{' + act + '}'});
      case 'S':
        return road_.WriteEntries({"{S:MR. SNOW}"});
      case '0':
      case '1':
        is_on_ = act == "1";
        return road_.session()->SetSendingOutput(is_on_);
      case ',':
        return Wait(0ms, 200ms);
      case ';':
        return Wait(4s, 4s);
      case 'u':
        return Undo();
      default:
        return Delete(act[0] == 'D' ? *guest_ : *own_, act[1] - '0', act[2] - '0');
    }
  }

  void Undo() {
    if (deletions_.empty()) return;
    const auto [edit, is_live] = deletions_.back();
    deletions_.pop_back();
    EXPECT_TRUE(edit->Undo() || is_live);
  }

  void Delete(EditSession& edit, int paragraphs, int words) {
    CDocHandle end(edit.document());
    end.MoveToDocumentEnd();
    CDocHandle start(end);
    for (int i = 0; i < paragraphs; ++i) start.StepParagraph(false);
    start.MoveToParagraphStart();
    start.SkipToTextChar();
    for (int i = 0; i < words; ++i) MoveWord(start, true);
    if (!start.IsBefore(end)) return;
    deletions_.push_back({&edit, start.paragraph() == end.paragraph()});
    edit.Move([&] {
      edit.PlaceCursor(end);
      edit.Select(start, end);
    });
    RunEditCommand(edit, cmd::kDelete);
  }

  void WriteWord() {
    std::string word;
    for (int rest = 37 * (static_cast<int>(words_.size()) + 1); word.size() < 6; rest /= 7) {
      word += "bdfgklmnprstvz"[rest % 14];
      word += "aeiou"[rest % 5];
    }
    words_[word] = is_on_;
    road_.WriteEntries({word});
  }

  void Wait(std::chrono::milliseconds here, std::chrono::milliseconds in_session) {
    for (; here > 0ms || in_session > 0ms; here -= 50ms, in_session -= 50ms) {
      if (here > 0ms) road_.Wait(50ms);
      if (in_session > 0ms) network_.Run(50ms);
      outputs_.Pump();
    }
  }

  const OutputSettings settings_{.output_type = kOutAnsi, .connection_type = kFirstModem};
  Road road_;
  SimulatedNetwork network_{road_.clock};
  std::shared_ptr<TestReceiver> terminal_ = std::make_shared<TestReceiver>();
  RealtimeOutputs outputs_{road_.user};
  CEngDoc copy_;
  std::optional<EditSession> own_, guest_;
  std::map<std::string, bool> words_;  ///< and whether they are for the terminal
  bool is_on_ = true;
  struct Deletion {
    EditSession* edit;
    bool is_live;  ///< wholly in the paragraph being written, where it is for good
  };
  std::vector<Deletion> deletions_;  ///< those that aren't undone yet
};

std::string MakeActs(unsigned seed) {
  std::mt19937 random(seed);
  std::string acts = "w w . Q w w . A w ";
  const auto talk = [&](unsigned most) {
    constexpr const char* kActs[] = {"0 ",     "1 ",     ", ",     "; ",
                                     ". Q w ", ". A w ", ". A w ", ". S w "};
    for (auto count = random() % most; count > 0; --count) {
      acts += random() % 5 < 3 ? "w " : kActs[random() % std::size(kActs)];
    }
  };
  for (int i = 0; i < 2; ++i) {
    talk(12);
    const bool is_guest = random() % 2 == 0;
    acts += is_guest ? ", D" : "d";
    acts += static_cast<char>('0' + random() % 4);
    acts += static_cast<char>('0' + random() % 3);
    acts += random() % 2 == 0 ? " , " : " ";
    talk(6);
    acts += is_guest ? "u , " : "u ";
  }
  talk(6);
  return acts;
}

TEST(LongDeletion, LeavesEachWordOnceOnATerminalWhenItIsUndone) {
  std::vector<std::string> days{
      "w 0 d32 w w u",                        // private words in between
      "w w , D31 , u",                        // a guest's
      "w d10 u d10 u",                        // of a word that still waits
      "w w d10 A w w u",                      // another speaker in the emptied paragraph
      "w w w w d21 Q w w u , D12 u",          // a late word beside others
      "w Q w Q w d32 u A w Q , D30 , . w u",  // the same of what has followed late
      "w w Q w A w w , D21 u , d10 A w",      // one that stands
  };
  for (const unsigned seed : RandomSeeds(25)) days.push_back(MakeActs(seed));
  for (const std::string& acts : days) {
    HearingOnTerminal hearing;
    hearing.Play(acts);
    EXPECT_EQ(hearing.FindWrongWords(), "") << acts;
  }
}

std::string MakeDeletions(unsigned seed) {
  std::mt19937 random(seed);
  std::string acts = "w w . Q w w . A w w . Q w . A w w . Q w w . A w w . Q w . A w w . Q w w ";
  const auto talk = [&] {
    constexpr const char* kActs[] = {"0 ", "1 ", ", ", "; ", ". Q w ", ". A w ", ". S w "};
    for (auto count = random() % 5; count > 0; --count) {
      acts += random() % 5 < 3 ? "w " : kActs[random() % std::size(kActs)];
    }
  };
  const auto deletions = 2 + random() % 2;
  for (auto i = deletions; i > 0; --i) {
    talk();
    acts += random() % 2 == 0 ? "d" : ", D";
    acts += std::to_string(1 + random() % 3) + std::to_string(random() % 2) + " , ";
  }
  for (auto i = deletions; i > 0; --i) {
    talk();
    acts += ", u , ";
  }
  return acts;
}

std::string WithoutDeletions(const std::string& acts) {
  std::string said;
  std::istringstream all(acts);
  for (std::string act; all >> act;) {
    if (!IsOneOf(act[0], "dDu")) said += act + ' ';
  }
  return said;
}

/// Whoever deletes, and whatever is said meanwhile.
TEST(LongDeletion, IsUndoneBehindAnotherOne) {
  std::vector<std::string> days{
      // A guest's, whose letters the host has with other codes.
      "w w . Q w w . A w w . Q w . A w w . Q w w . A w w . Q w . A w w . Q w w "
      ", D21 , , D20 , , , D20 , , u , w w . Q w w , u , , u , ",
      // What was said behind a whole sentence goes on with another one.
      "w w . Q w w . A w w . Q w . A w w . Q w w . A w w . Q w . A w w . Q w w "
      "d21 , d30 , w w w , u , , u , ",
      // Of a whole sentence, behind which the next speaker has begun.
      "w w . Q w w . A w . w w . Q w w d11 , . Q w , u , ",
      // Of all but a blank, where somebody has begun to speak since.
      "w w . Q w w . A w w . Q w . A w w . Q w w . A w w . Q w . A w w . Q w w "
      ". A w , D11 , , D10 , , . A w , u , , u , ",
  };
  constexpr unsigned kCutInFrontOfTheFirstWord = 30693;
  constexpr unsigned kHostHasWrittenOnBehindACut = 31620;
  constexpr unsigned kMarkWhereNobodyHasSpoken = 32640;
  for (const unsigned seed : KnownAndRandomSeeds(
           {kCutInFrontOfTheFirstWord, kHostHasWrittenOnBehindACut, kMarkWhereNobodyHasSpoken},
           25)) {
    days.push_back(MakeDeletions(seed));
  }
  for (const std::string& acts : days) {
    HearingOnTerminal undisturbed, hearing;
    undisturbed.Play(WithoutDeletions(acts));
    hearing.Play(acts);
    const std::string expected = undisturbed.ReadCopies().first;
    const auto& [here, there] = hearing.ReadCopies();
    EXPECT_EQ(here, expected) << acts;
    EXPECT_EQ(there, expected) << acts;
    EXPECT_EQ(hearing.FindWrongWords(), "") << acts;
  }
}

}  // namespace
}  // namespace quorvex
