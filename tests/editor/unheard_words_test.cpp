// Somebody is renamed while the cable is out, and the machine has kept what was said meanwhile.

#include "editor/speakers/unheard_words.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <random>
#include <string>
#include <vector>

#include <gmock/gmock.h>

#include "core/text/strings.h"
#include "document/files/saving.h"
#include "document/model/speakers.h"
#include "editor/edit_session.h"
#include "editor/speakers/renaming.h"
#include "string_ids/edit_commands.h"
#include "support/random_runs.h"
#include "translation/road.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

/// A machine that keeps its strokes, but no times.
struct Memory {
  std::vector<StenoKeys> strokes;
  std::size_t sent = 0;
  bool is_plugged = true;
};

class KeepingMachine : public CWriter {
 public:
  KeepingMachine(WriterOptions options, Memory& memory)
      : CWriter(std::move(options)), memory_(memory) {}

  void Open(bool = false) override { SetState(State::kConnecting); }
  void Listen() {
    if (!memory_.is_plugged) return;
    SetState(State::kReady);
    auto& [strokes, sent, is_plugged] = memory_;
    AddKeptStrokes({strokes.begin() + static_cast<std::ptrdiff_t>(sent), strokes.end()},
                   static_cast<std::int64_t>(sent));
    sent = strokes.size();
    SetCaughtUp();
  }

 private:
  Memory& memory_;
};

/// A job that is written on such a machine.
struct Court {
  Court() {
    road.host.make_writer = [this] {
      auto machine = std::make_unique<KeepingMachine>(
          ReadWriterOptions(road.user, WriterMode::kRealtime), memory);
      machine->Open();
      return machine;
    };
    Begin();
  }

  void Begin() {
    road.Begin();
    Wait(1s);
  }
  void Wait(std::chrono::milliseconds time) {
    constexpr std::chrono::milliseconds kTurn = 200ms;
    for (; time > 0ms; time -= kTurn) {
      static_cast<KeepingMachine*>(road.host.writer)->Listen();
      road.Wait(kTurn);
      AskWhoSpokeUnheard(road.document());
    }
  }
  void Say(std::initializer_list<std::string_view> strokes) {
    for (const std::string_view stroke : strokes) {
      memory.strokes.push_back(KeysAt(EncodeStenoText(kStandardLayout, stroke), 0));
      Wait(200ms);
    }
  }
  /// From this point forward.
  void Rename(const std::string& from, const std::string& to) {
    CDocHandle end(road.document());
    end.MoveToDocumentEnd();
    SpeakerRenaming(from, to).RenameForward(end);
  }
  std::string Speakers() const {
    std::string all;
    for (const std::string& paragraph : road.Paragraphs()) {
      all += paragraph.substr(0, paragraph.find(':')) + ' ';
    }
    return all;
  }
  void TranslateAgain() {
    road.End();
    const TranscriptHeader header = road.document().header();
    const auto kept = road.folder / "kept.not";
    std::filesystem::rename(road.notes_path(), kept);
    road.StartAgain();
    std::filesystem::rename(kept, road.notes_path());
    TakeSpeakers(road.document(), header);
    road.TranslateNotes("");
  }

  Road road{"SKWRAO = {S:LEE}\nSTHORT = {S:COURT}\nKAT = cat"};
  Memory memory;
};

TEST(UnheardWords, StandUnderWhoeverTheReporterSays) {
  const struct {
    std::vector<const char*> renamed;  ///< each behind another answer of the break
    std::vector<int> answers;
    std::vector<int> picked;
    const char* speakers;
  } cases[] = {
      {{}, {Answer::kYes}, {0}, "LEE COURT LEE LEE LEE LEE "},
      {{"ROE"}, {Answer::kClosed}, {0}, "LEE COURT LEE LEE LEE ROE "},
      {{"ROE"}, {Answer::kYes}, {1}, "LEE COURT LEE ROE ROE ROE "},
      {{"ROE"}, {Answer::kYes}, {-1}, "LEE COURT LEE LEE LEE ROE "},
      {{"ROE", "POE"}, {Answer::kYes}, {1, 1}, "LEE COURT LEE ROE POE POE "},
      {{"ROE", "POE"}, {Answer::kNo, Answer::kYes}, {2}, "LEE COURT LEE LEE POE POE "},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.speakers);
    Court court;
    court.road.prompts.Answer(str::kNamedUnheard, c.answers);
    court.road.prompts.Answer(str::kWhereNewNameBegins, c.picked);
    court.Say({"SKWRAO", "KAT", "STHORT", "KAT"});
    court.Wait(3s);
    court.memory.is_plugged = false;
    std::string name = "LEE";
    for (std::size_t i = 0; i < 3; ++i) {
      court.Say({"SKWRAO", "KAT"});
      court.Wait(5s);
      if (i >= c.renamed.size()) continue;
      court.Rename(name, c.renamed[i]);
      name = c.renamed[i];
    }
    court.memory.is_plugged = true;
    court.Say({"SKWRAO", "KAT"});
    court.Wait(5s);
    EXPECT_EQ(court.Speakers(), c.speakers);
    court.TranslateAgain();
    EXPECT_EQ(court.Speakers(), c.speakers);
  }
}

/// Random days: the witness and the judge change, names are mended, the cable comes out and the
/// program dies. Every answer is a word of its own, so that it shows whose it is.
class Day : public Prompts {
 public:
  explicit Day(unsigned seed) : random_(seed) {
    const char* const onsets[] = {"S", "T", "K", "P", "W", "H", "R", "TR"};
    const char* const ends[] = {"F", "R", "P", "B", "L", "G", "T", "S"};
    for (const char* const onset : onsets) {
      for (const char vowel : {'A', 'O', 'E', 'U'}) {
        for (const char* const end : ends) outlines_.push_back(std::string(onset) + vowel + end);
      }
    }
    for (std::size_t i = 0; i < outlines_.size(); ++i) {
      court_.road.Define(outlines_[i] + " = word" + std::to_string(i));
    }
  }

  void Run() {
    ASSERT_TRUE(court_.road.document().Get<Saving>().Finish(false));
    Speak(0);
    for (int i = 0; i < 30; ++i) Do(static_cast<int>(random_() % 10));
    Plug(true);
    court_.Wait(4s);
    Compare("live");
    court_.TranslateAgain();
    Compare("again");
  }

  // The reporter knows who has spoken.
  int ShowAlert(int id, Buttons, std::string_view extra) override {
    if (id != str::kNamedUnheard) return Answer::kClosed;
    asked_ = extra.substr(extra.find(" = ") + 3);
    const auto is_his = [&](std::size_t i) { return spoken_[i] == asked_; };
    return std::ranges::any_of(unheard_, is_his) ? Answer::kYes : Answer::kNo;
  }
  int PickFromList(int, const std::vector<std::string>& items) override {
    const auto is_his = [&](const std::string& item) {
      return spoken_.at(StringToInt(item.substr(item.find("ord") + 3))) == asked_;
    };
    return static_cast<int>(std::ranges::find_if(items, is_his) - items.begin());
  }
  int ShowText(std::string_view, Buttons) override { return Answer::kClosed; }
  bool AskForText(int, std::string&, std::string_view) override { return false; }
  std::unique_ptr<Progress> StartProgress(int caption, int text, bool can_cancel) override {
    return court_.road.prompts.StartProgress(caption, text, can_cancel);
  }

 private:
  void Do(int what) {
    if (what < 5) return Speak(random_() % 2);
    if (what == 5) return Plug(!court_.memory.is_plugged);
    if (what == 6) return court_.Wait(std::chrono::seconds(random_() % 20));
    if (what == 7) return Crash();
    court_.Wait(3s);
    const std::size_t chair = random_() % 2;
    const std::string before = std::exchange(names_[chair], "P" + std::to_string(++people_));
    story_ += before + "=" + names_[chair] + (what == 8 ? " " : "! ");
    if (what == 8) {
      court_.Rename(before, names_[chair]);
      return court_.memory.is_plugged ? Speak(chair) : void();
    }
    SpeakerRenaming(before, names_[chair]).RenameAll(court_.road.document());
    std::ranges::replace(spoken_, before, names_[chair]);
  }
  void Speak(std::size_t chair) {
    story_ += names_[chair] + " ";
    if (!court_.memory.is_plugged) unheard_.push_back(spoken_.size());
    const std::string& outline = outlines_[spoken_.size()];
    spoken_.push_back(names_[chair]);
    court_.Say({chair == 0 ? "SKWRAO" : "STHORT", outline});
    if (random_() % 2 == 0) court_.Wait(3s);
  }
  void Plug(bool in) {
    story_ += in ? "in " : "out ";
    if (in) court_.Wait(3s);
    court_.memory.is_plugged = in;
    if (!in) return unheard_.clear();
    court_.Wait(5s);
    Speak(0);
  }
  void Crash() {
    story_ += "crash ";
    court_.road.document().Get<Saving>().Wait();
    court_.road.Crash();
    court_.road.OpenAgain();
    court_.Begin();
  }
  void Compare(const char* road) const {
    std::string expected;
    for (std::size_t i = 0; i < spoken_.size(); ++i) expected += spoken_[i] + ' ';
    EXPECT_EQ(court_.Speakers(), expected) << road << ": " << story_ << "\n"
                                           << court_.road.Text() << "\n"
                                           << court_.road.StrokesInNotes();
  }

  Court court_;
  std::mt19937 random_;
  std::vector<std::string> outlines_;
  std::array<std::string, 2> names_ = {"LEE", "COURT"};
  int people_ = 0;
  std::vector<std::string> spoken_;   ///< the name of who has given each answer
  std::vector<std::size_t> unheard_;  ///< answers since the cable was pulled last
  std::string asked_;
  std::string story_;
  Replacement replacement_{*this};
};

TEST(UnheardWords, StandUnderWhoHasSpokenOnRandomDays) {
  for (const unsigned seed : RandomSeeds(12)) {
    SCOPED_TRACE(seed);
    Day(seed).Run();
    if (HasFailure()) break;
  }
}

}  // namespace
}  // namespace quorvex
