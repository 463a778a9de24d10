// Whatever text a dictionary holds, the translator must neither hang nor crash.
// QUORVEX_FUZZ_SECONDS gives the search more time.

#include <chrono>
#include <cstdlib>
#include <random>

#include <gmock/gmock.h>

#include "core/text/strings.h"
#include "translation/output_stage.h"
#include "translation/receiver.h"

namespace quorvex {
namespace {

/// Joins random pieces of entries and rules, some of them odd.
std::string OddEntry(std::mt19937& random, const StringList& rules) {
  static const std::vector<std::string> kPieces = SplitString(
      "{ } [ ] \\ _ ~ ^ / \" ' < > | ? % * = {^ ^} {/ /< /> /? /| /\" {# {&*} {&- word 5 21st five "
      "hundred and point dollars the a\\an {/?PGH} {/?NUM} {/\"5>/?NUM} {/?TGE} {/\"x/'y/?TGE} "
      "{/?INC} {/?PGA} {/\"9,1/?PGA} {/?FNT} {/\"a,b,c/?FNT} {/?FNA} {/?FNN} {/?TIM} {/\"_%q/?TIM} "
      "{/?CCP} {/?CCB} {/?AUB} {/?PRT} {/<^^^^^^^^^^^^[ab]x/\"y} {/<^/\"} {xord} \x01 \x02\x0f\x0f "
      "\x03\x08 \x10 \x15 \x16 \xff \x94",
      ' ');
  std::string entry;
  for (std::size_t length = 1 + random() % 6; length > 0; --length) {
    switch (random() % 8) {
      case 0:
        entry += LineValue(rules[random() % rules.size()]);
        break;
      case 1:
        entry += LineKey(rules[random() % rules.size()]);
        break;
      case 2:
        entry += static_cast<char>(random());
        break;
      case 3:
        entry += ' ';
        break;
      default:
        entry += kPieces[random() % kPieces.size()];
        break;
    }
  }
  return entry;
}

TEST(Entries, OfAnyTextAreWrittenAndTakenBack) {
  using namespace std::chrono_literals;
  const char* const seconds = std::getenv("QUORVEX_FUZZ_SECONDS");
  const auto end = std::chrono::steady_clock::now() + 1s * (seconds ? std::atoi(seconds) : 1);
  const auto goes_on = [&] { return std::chrono::steady_clock::now() < end && !HasFailure(); };
  for (unsigned seed = 0; goes_on(); ++seed) {
    std::mt19937 random(seed);
    ReceiverHost host;
    OutputStage stage(&host);
    host.Connect(stage.user);
    UserSettings& settings = stage.settings();
    settings.translation.auto_by = random() % 2;
    settings.translation.quote_tuck = random() % 2;
    settings.translation.first_conflict = random() % 2;
    settings.translation.language = random() % 4 == 0 ? 12 : 9;
    settings.numbers.use_number_rules = random() % 4 != 0;
    settings.document.answer_by = random() % 2;
    stage.stage().SetLive(true);
    stage.stage().SetSendingOutput(true);
    const StringList& rules = stage.user.List(SettingsList::kEntryFormat);
    std::string written;
    for (int i = 0; i < 40 && goes_on(); ++i) {
      TranslatedEntry entry{.text = OddEntry(random, rules), .strokes = 1};
      if (random() % 5 == 0) entry.conflict_data = OddEntry(random, rules);
      if (random() % 5 == 0) entry.text_type = kUntranslated;
      written += entry.text + "\n";
      const std::string before = stage.Everything();
      stage.WriteEntry(entry);
      if (random() % 3 == 0) {
        EXPECT_EQ(stage.TakeBack(), 1);
        stage.ForgetStrokes(1);
        EXPECT_EQ(stage.Everything(), before) << seed << '\n' << written;
      }
    }
    stage.stage().after_pass().Run();
    stage.Text();
    EXPECT_TRUE(stage.AccountsForAllStrokes()) << seed << '\n' << written;
  }
}

}  // namespace
}  // namespace quorvex
