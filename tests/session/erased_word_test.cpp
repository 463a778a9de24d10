// Somebody deletes the last word and types another while people go on speaking.

#include <random>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "core/language/language_rules.h"
#include "editor/edit_commands.h"
#include "editor/edit_session.h"
#include "editor/typing/typed_text.h"
#include "session/peer/simulated_network.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

enum class Typist { kAlone, kHost, kGuest };

/// What is said, and what somebody does to its last word. Of two hearings with one seed, one has
/// nobody who edits.
class ExchangedWord {
 public:
  ExchangedWord(unsigned seed, Typist who, bool is_edited)
      : random_(seed),
        is_shared_(who != Typist::kAlone),
        may_take_long_(who == Typist::kGuest),
        is_edited_(is_edited) {
    road_.WriteEntries({"{Q}", "window", "garden", "{?}", "{A}"});
    for (int words = 1 + Pick(3); words > 0; --words) WriteWord();
    if (is_shared_) {
      host_.Share(road_.document());
      guest_.Join(copy_);
    }
    network_.Run(1s);
    network_.longest_delay = std::chrono::milliseconds(1 + Pick(100));
    edit_.emplace(who == Typist::kGuest ? copy_ : road_.document());
  }
  ~ExchangedWord() {
    edit_.reset();
    if (road_.session()) road_.End();
  }

  /// Returns the transcript.
  std::string Run() {
    road_.WriteEntries({is_edited_ ? "room" : "kitchen"});
    road_.session()->FlushPending();
    network_.Run(1500ms);
    const int way = Pick(3);
    if (is_edited_) Erase(way);
    int typed_at = Pick(Pick(2) ? 100 : 600);  // in steps of 10 ms
    if (may_take_long_ && Pick(8) == 0) typed_at += 4000;
    int said_at = Pick(9);  // too soon for the hand that has erased the word
    int words = 1 + Pick(12);
    std::string text = Pick(2) ? "kitchen " : "kitchen";
    story = std::to_string(way) + ' ' + std::to_string(typed_at) + (text.size() == 8 ? "_ " : " ");
    for (int time = 0; !text.empty() || words > 0; ++time) {
      if (words > 0 && time >= said_at) {
        --words;
        said_at = time + 12 + Pick(Pick(6) ? 15 : 100);
        story += std::to_string(time) + ':';
        Speak();
        time += 20;  // a stroke takes that long
      }
      if (!text.empty() && time >= typed_at) {
        if (is_edited_) TypeChar(*edit_, static_cast<char16_t>(text.front()));
        text.erase(0, 1);
        typed_at = time + 4 + Pick(10);
      }
      network_.Run(10ms);
      road_.Wait(0ms);
    }
    road_.session()->FlushPending();
    network_.Run(5s);
    EXPECT_TRUE(!is_shared_ || copy_.GetParagraphs() == road_.document().GetParagraphs());
    edit_.reset();
    road_.End();
    return road_.Text();
  }

  std::string story;

 private:
  int Pick(int count) { return static_cast<int>(random_() % count); }

  void Erase(int way) {
    RunEditCommand(*edit_, cmd::kBottomOfText);
    if (way == 0) {
      for (int i = 0; i < 4; ++i) RunEditCommand(*edit_, cmd::kBackspace);
    } else {
      RunEditCommand(*edit_, way == 1 ? cmd::kWordLeft : cmd::kBlockWordLeft);
      RunEditCommand(*edit_, way == 1 ? cmd::kDeleteWord : cmd::kDelete);
    }
  }

  void Speak() {
    constexpr const char* kOthers[] = {"{.}", "{,}", "{?}", "{Q}", "{A}", "{S:MR. SNOW}"};
    if (spoken_ && Pick(3) == 0) {
      spoken_ = false;
      Say(kOthers[Pick(6)]);
    } else {
      spoken_ = true;
      WriteWord();
    }
  }
  void WriteWord() {
    constexpr const char* kWords[] = {"book", "week", "face", "home", "hour", "case"};
    Say(kWords[Pick(6)]);
  }
  void Say(const char* entry) {
    story += std::string(entry) + ' ';
    road_.WriteEntries({entry});
  }

  std::mt19937 random_;
  const bool is_shared_;
  const bool may_take_long_;
  const bool is_edited_;
  bool spoken_ = true;
  Road road_;
  SimulatedNetwork network_{road_.clock};
  Station& host_ = network_.Add(road_.user);
  Station& guest_ = network_.Add(road_.user);
  CEngDoc copy_;
  std::optional<EditSession> edit_;
};

TEST(ErasedWord, GivesItsPlaceToTheOneThatIsTyped) {
  SetSpellChecker([](std::string_view) { return true; });
  for (const unsigned seed : RandomSeeds(30)) {
    for (const Typist who : {Typist::kAlone, Typist::kHost, Typist::kGuest}) {
      ExchangedWord edited(seed, who, true);
      const std::string text = edited.Run();
      EXPECT_EQ(text, ExchangedWord(seed, who, false).Run())
          << seed << ", " << static_cast<int>(who) << ": " << edited.story;
    }
  }
  SetSpellChecker({});
}

/// Otherwise it would join the new one, or the word in front.
TEST(ErasedWord, TakesAnEndingAlongThatStillWaits) {
  SetSpellChecker([](std::string_view) { return true; });
  for (const auto wait : {100ms, 1000ms, 3000ms}) {
    for (const auto thought : {100ms, 3000ms}) {
      Road road;
      SimulatedNetwork network(road.clock);
      CEngDoc copy;
      road.WriteEntries({"{A}", "the", "boy", "walk"});
      network.Add(road.user).Share(road.document());
      network.Add(road.user).Join(copy);
      network.Run(1s);
      road.WriteEntries({"{^ing}"});
      network.Run(wait);
      road.Wait(wait);
      {
        EditSession guest(copy);
        for (const int key : {cmd::kBottomOfText, cmd::kWordLeft, cmd::kDeleteWord}) {
          RunEditCommand(guest, key);
        }
        network.Run(thought);
        road.Wait(thought);
        for (const char letter : std::string("was ")) TypeChar(guest, ByteToWide(letter));
        network.Run(1s);
      }
      road.WriteEntries({"late", "{.}"});
      road.End();
      EXPECT_EQ(road.Text(), "A The boy was late.") << wait.count() << ' ' << thought.count();
    }
  }
  SetSpellChecker({});
}

}  // namespace
}  // namespace quorvex
