#include <algorithm>
#include <random>
#include <set>

#include <gtest/gtest.h>

#include "core/language/language_rules.h"
#include "settings/user_set.h"
#include "writers/strokes/keyboard_keys.h"
#include "writers/strokes/keyboard_pictures.h"
#include "writers/strokes/stroke_sequence.h"

namespace quorvex {
namespace {

/// Uses a new user's phonetic table, in which "d" is TK.
class StrokeEntering : public testing::Test {
 protected:
  StrokeEntering() {
    LanguageRules rules;
    rules.phonetics = CUserSet().List(SettingsList::kPhonetic);
    SetLanguageRules(rules);
  }
  ~StrokeEntering() override { SetLanguageRules({}); }
};

/// Plays keys. A blank begins the next stroke, < and > move, [ inserts, ] deletes, " copies, { is
/// Backspace, and } is Ctrl+Backspace.
void Enter(StrokeSequence& sequence, std::string_view keys) {
  for (const char key : keys) {
    const auto place = static_cast<std::ptrdiff_t>(sequence.place());
    // clang-format off
    switch (key) {
      case ' ': sequence.Append(); break;
      case '<': sequence.MoveTo(place - 1); break;
      case '>': sequence.MoveTo(place + 1); break;
      case '{': sequence.TakeBackStroke(); break;
      case '}': sequence.TakeBackKey(); break;
      case '[': sequence.Insert(); break;
      case ']': sequence.Delete(); break;
      case '"': sequence.AppendCopyOfLast(); break;
      default: sequence.Type(key);
    }
    // clang-format on
  }
}

TEST_F(StrokeEntering, FollowsTheKeys) {
  const struct {
    const char* keys;
    const char* steno;
  } cases[] = {
      {"", ""},
      {"skwr", "SKWR-"},
      {"-t", "-T"},
      {"-t t", "-T/T-"},
      {"tak", "TKA"},  // if no such key follows, the search begins anew
      {"dog", "TKOG"},
      {"bad fab", "PWAD/TPAB"},
      {"12", "12-"},
      {"#k", "#K-"},
      {"k=", "K-+"},
      {"k?", "K-"},
      {"kat  tkog ", "KAT/TKOG"},
      {"kat{o", "O"},
      {"kat {{o", "O"},
      {"kat o <<{", "O"},
      {"kat o}}}", "KA"},
      {"k4}", "K-"},
      {"-t}t", "T-"},
      {"!k}", ""},
      {"kat]]o", "O"},
      {"a o e<]u", "A/EU"},
      {"a e[o<<<t>>>>s", "AT/O/ES"},
      {"kat\"s", "KAT/KATS"},
  };
  for (const auto& c : cases) {
    StrokeSequence sequence;
    Enter(sequence, c.keys);
    EXPECT_EQ(KeysToStenoText(kStandardLayout, sequence.GetOutline().keys), c.steno) << c.keys;
  }
}

/// This is how a steno machine fills in strokes: in key mode the translator types the text of each
/// stroke.
TEST_F(StrokeEntering, TypingTheTextOfAStrokeGivesThatStroke) {
  std::mt19937 random(5);
  for (const LayoutId layout : {0, 1, 5, 7, 10}) {
    const std::string names = NamesOfKeys(layout).normal;
    for (int round = 0; round < 300; ++round) {
      StenoKeys keys;
      for (int bit = 1; bit <= GetLayoutInfo(layout).key_count + 1; ++bit) {
        keys.Set(bit, names[bit + 1] != ' ' && random() % 4 == 0);
      }
      StrokeSequence sequence({layout, {}});
      for (const char letter : StrokeText(layout, keys)) sequence.Type(letter);
      ASSERT_EQ(StrokeText(layout, sequence.current()), StrokeText(layout, keys)) << int{layout};
    }
  }
}

TEST(StenoKeyboards, HaveEveryKeyOfTheirLayoutAndRoomForIt) {
  const struct {
    LayoutId layout;
    int writer_type;
    int picture;
  } cases[] = {{0, 3, 0}, {0, 25, 1}, {1, 25, 1}, {10, 25, 1}, {0, 20, 2}, {10, 43, 2},
               {1, 3, 3}, {5, 3, 4},  {7, 3, 5},  {0, 34, 6},  {10, 44, 6}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << int{c.layout} << " on " << c.writer_type);
    const KeyboardChoice choice = ChooseKeyboard(c.layout, c.writer_type);
    ASSERT_EQ(choice.picture, c.picture);
    const KeyboardPicture& picture = GetKeyboardPicture(choice.picture);
    ASSERT_EQ(choice.keys.size(), picture.faces.size());

    std::set<std::pair<int, int>> taken;
    for (const KeyFace& face : picture.faces) {
      EXPECT_TRUE(face.x + face.width <= picture.width && face.y + face.height <= picture.height);
      for (int i = 0; i < face.width * face.height; ++i) {
        ASSERT_TRUE(taken.emplace(face.x + i % face.width, face.y + i / face.width).second);
      }
    }
    const std::string names = NamesOfKeys(c.layout).normal;
    for (const int key : choice.keys) EXPECT_TRUE(key == kNoKey || names[key] != ' ') << key;
    // Every key must be in the picture, with two exceptions: the extended layout has more keys than
    // any one machine, and the Palantype's last key is a spare.
    if (c.layout == kExtendedLayout) continue;
    const int count = GetLayoutInfo(c.layout).key_count - (c.picture == 5 ? 1 : 0);
    for (int key = 3; key < 3 + count; ++key) {
      EXPECT_GT(std::ranges::count(choice.keys, key), 0) << key;
    }
  }
}

}  // namespace
}  // namespace quorvex
