// The program is killed while output is off, right behind what somebody has done in the transcript.
// Nobody gets a word of the sidebar, and viewers keep nothing that is gone.

#include <algorithm>
#include <random>
#include <regex>

#include <gmock/gmock.h>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "editor/blocks/clipboard_block.h"
#include "editor/edit_session.h"
#include "editor/keyboard.h"
#include "realtime/output_fixture.h"
#include "realtime/viewer_screen.h"
#include "support/random_runs.h"
#include "translation/crash.h"
#include "translation/receiver.h"
#include "translation/road.h"

namespace quorvex {
namespace {

/// Leaves out labels that stand alone.
std::vector<std::string> FindLinesWithWords(std::vector<std::string> lines) {
  std::erase_if(lines, [](const std::string& line) {
    return std::ranges::none_of(line, [](char letter) { return IsLowerLetter(letter); });
  });
  return lines;
}

class KilledOffAir : public testing::Test {
 protected:
  KilledOffAir() {
    road.host.live_outputs = &outputs;
    road.user.settings.edit.insert_mode = true;
    AddOutputs(outputs, receivers, {kOutLaw, kOutAnsi, kOutCC, kOutTT});
    outputs.KeepHeldWordsIn(held_words);
  }
  ~KilledOffAir() override { End(); }

  void End() {
    edit.reset();
    if (road.session()) road.End();
  }
  void Pass(std::chrono::milliseconds time) {
    for (; time > 0ms; time -= 200ms) {
      road.Wait(200ms);
      outputs.Pump();
    }
  }
  void Press(const std::string& keys) {
    if (!edit) edit.emplace(road.document(), EditSession::NoWindow(), road.user);
    const auto keep = [this](const ClipboardBlock& block) {
      clipboard = block;
      return true;
    };
    for (std::size_t at = 0; at < keys.size();) {
      const std::size_t end = keys[at] == '<' ? keys.find('>', at) + 1 : at + 1;
      PressKeys(*edit, keys.substr(at, end - at), [&](std::string_view name) {
        if (name == "Cut" && !edit->block.IsEmpty()) CutBlock(*edit, keep);
        if (name == "Paste") PasteBlock(*edit, clipboard);
        return name == "Cut" || name == "Paste";
      });
      Pass(200ms);
      at = end;
    }
  }
  void Kill() {
    edit.reset();
    std::string logged = TakeLog(road);
    road.Crash();
    road.Exchange(nullptr);  // what could be undone goes with the program
    BeginOutputsAnew(outputs, held_words, {receivers.begin(), receivers.end()});
    LoadLog(road, std::move(logged));
    road.Begin();
  }

  /// "off" and "on" switch output, "X" kills the program, and "..." is a pause. Keys begin with
  /// "<", and all else is written. Words that are said off the record begin with "x".
  void Follow(const std::string& day) {
    End();
    Pass(5s);
    road.StartAgain();
    for (const auto& receiver : receivers) receiver->Take();
    road.clock.SetTimeOfDay(9, 0);
    for (const std::string& step : SplitString(day, ' ')) {
      if (step == "off" || step == "on") {
        road.session()->SetSendingOutput(step == "on");
      } else if (step == "X") {
        Kill();
      } else if (step == "...") {
        Pass(3s);
      } else if (step.starts_with('<')) {
        Press(step);
      } else {
        road.WriteEntries({step});
        Pass(200ms);
      }
    }
    Pass(12s);
    End();
    Pass(5s);
  }

  void ExpectNothingPrivate() const {
    static const std::regex kPrivate("x[aeiou][b-z]u");
    for (const auto& receiver : receivers) {
      std::string letters = receiver->received;
      for (char& letter : letters) letter &= 0x7F;  // without the parity of captions
      letters = ToLowerCase(letters);
      EXPECT_FALSE(std::regex_search(letters, kPrivate)) << receiver->name << letters;
    }
    ViewerScreen screen;
    screen.Take(receivers[0]->received);
    EXPECT_EQ(FindLinesWithWords(screen.Text()), FindLinesWithWords(PageOnAir(road.document())));
  }

  Road road{"* = {DELETE}"};
  const std::filesystem::path held_words = road.folder / "held-words";
  std::vector<std::shared_ptr<TestReceiver>> receivers;
  RealtimeOutputs outputs{road.user};
  std::optional<EditSession> edit;
  ClipboardBlock clipboard;
};

TEST_F(KilledOffAir, NobodyGetsTheSidebarOrKeepsWhatIsGone) {
  for (const int word_buffer : {0, 3}) {
    road.user.settings.translation.word_buffer = word_buffer;
    for (const std::string steps : {
             // Captions still hold the end of the answer that goes.
             "off {S:LEE} xabu <Bottom><PghUp><PghUp><Mark><PghDown><Del> X on",
             "off {S:LEE} xabu <Bottom><PghUp><PghUp><Mark><PghDown><Del> X on zafu",
             // All that viewers have was deleted.
             "... off {S:LEE} xabu <Top><Mark><PghDown><PghDown><Del> ... X on zafu",
             "... off {S:LEE} xabu <Top><Mark><PghDown><PghDown><Del> X ... on",
             "... off {S:LEE} xabu <Top><Mark><PghDown><PghDown><Del> X xadu X on ... zafu",
             // Words that are held back stand above one that has gone out, since somebody has moved
             // it.
             "off {S:LEE} <Top><MarkWord><Cut><Bottom><Paste> X on",
             // He types where a word was deleted.
             "off {P} xabu <Bottom><WordLeft><DelWord> on X <Bottom>yadu zafu",
         }) {
      const std::string day = "{Q} zabu zadu {A} zagu zahu {.} " + steps + " {Q} zaku {.}";
      SCOPED_TRACE(testing::Message() << word_buffer << ": " << day);
      Follow(day);
      ExpectNothingPrivate();
    }
  }
}

TEST_F(KilledOffAir, WhateverWasDoneBeforeNobodyGetsTheSidebar) {
  for (const unsigned seed : KnownAndRandomSeeds({50032}, 40)) {
    std::mt19937 random(seed);
    const auto pick = [&random](std::initializer_list<const char*> all) {
      return std::string(all.begin()[random() % all.size()]);
    };
    road.user.settings.translation.word_buffer = random() % 4 ? 0 : 3;
    std::string day = "{Q} zabu zadu {A} zafu zagu {.}";
    bool is_on = true;
    int words = 0;
    const auto make_word = [&words](char first) {
      const int word = words++;
      return std::string{first, "eiou"[word / 15 % 4], "bdfghklmnprstvj"[word % 15], 'u'};
    };
    const auto speak = [&] {
      for (auto count = random() % 3; count > 0; --count) {
        day += pick({"", "", " {Q}", " {A}", " {S:LEE}", " {P}"}) + ' ';
        day += make_word(is_on ? 'z' : 'x') + pick({"", "", " {.}", " {?}", " *"});
      }
    };
    const auto work = [&] {
      day += ' ' + pick({"<Top>", "<Bottom>", "<Bottom><PghUp>", "<Bottom><PghUp><PghUp>"}) +
             pick({"", "<WordLeft>", "<WordRight>", "<WordRight><WordRight>"});
      day += pick({"<Mark><PghDown><Del>", "<Mark><PghDown><PghDown><Del>", "<Mark><Bottom><Del>",
                   "<MarkWord><Del>", "<DelWord>", "<Bksp><Bksp>", "<Join>", "<Return>",
                   "<MarkWord><Cut><Bottom><Paste>", "<Mark><PghDown><Cut><Top><Paste>",
                   "<MarkWord>", "<Mark><PghDown>", ""});
      if (day.back() != '>' || day.ends_with("<MarkWord>") || random() % 4 == 0) {
        day += make_word('y');
      }
      if (random() % 4 == 0) day += "<Undo>";
    };
    const auto change_output = [&] { day += (is_on = !is_on) ? " on" : " off"; };
    for (auto kills = 1 + random() % 3; kills > 0; --kills) {
      day += pick({"", " ..."});
      if (random() % 3) change_output();
      speak();
      for (auto count = random() % 3; count > 0; --count) work();
      if (random() % 4 == 0) change_output();
      day += pick({"", "", " ..."}) + " X" + pick({"", "", " ..."});
      if (random() % 3 == 0) work();
      if (!is_on && random() % 2) change_output();
      speak();
    }
    day = std::regex_replace(day + (is_on ? "" : " on") + " {Q} zaku {.}", std::regex(" +"), " ");
    SCOPED_TRACE(testing::Message() << seed << ": " << day);
    Follow(day);
    ExpectNothingPrivate();
  }
}

}  // namespace
}  // namespace quorvex
