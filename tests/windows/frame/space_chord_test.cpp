#include "windows/frame/space_chord.h"

#include <set>
#include <string>

#include <gtest/gtest.h>

namespace quorvex {
namespace {

/// Plays keys: "_" is the space bar, "^" is Ctrl, small letters are pressed, and "/" releases the
/// key that follows it. Returns what the focused window gets, where "^x" is x with Ctrl.
class Keyboard {
 public:
  std::string Play(const std::string& keys) {
    for (std::size_t i = 0; i < keys.size(); ++i) {
      const bool press = keys[i] != '/';
      const char key = press ? keys[i] : keys[++i];
      if (press) down_.insert(key);
      if (!press) down_.erase(key);
      Send({.code = CodeOf(key), .press = press});
    }
    return typed_;
  }

 private:
  static std::uint16_t CodeOf(char key) {
    if (key == '_') return 0x20;
    return key == '^' ? 0x11 : static_cast<std::uint16_t>(key - 'a' + 'A');
  }

  void Send(const KeyAction& key) {
    const bool others = down_.size() > (down_.contains(NameOf(key)) ? 1 : 0);
    const SpaceChord::Answer answer =
        key.press ? chord_.Press(key, others) : chord_.Release(key, down_.contains('_'));
    if (!answer.consumed && key.press) {
      if (key.modifiers & Qt::ControlModifier) typed_ += '^';
      typed_ += NameOf(key);
    }
    for (const KeyAction& sent : answer.send) Send(sent);
  }
  static char NameOf(const KeyAction& key) {
    if (key.code == 0x20) return '_';
    return key.code == 0x11 ? '^' : static_cast<char>(key.code - 'A' + 'a');
  }

  SpaceChord chord_;
  std::set<char> down_;
  std::string typed_;
};

TEST(SpaceChord, MakesTheSpaceBarACtrlKey) {
  const struct {
    const char* what;
    const char* keys;
    const char* typed;
  } cases[] = {
      {"tapped alone it types a space", "_/_a/a", "_a"},
      {"held it is Ctrl", "_x/x/_", "^x"},
      {"and stays it", "_x/xc/c/_a/a", "^x^ca"},
      {"in fast typing both keys are typed", "_x/_/x", "_x"},
      {"however many", "_th/_/t/he/e", "_the"},
      {"and the held space bar repeats itself", "_t_h_/_/t/h", "_th"},
      {"each is a command when it goes first", "_th/t/h/_", "^t^h"},
      {"twice", "_/__/_", "__"},
      {"with another key held it is a space", "a_/a/_", "a_"},
      {"Ctrl itself gives up", "_^/^/_a/a", "a"},
  };
  for (const auto& c : cases) EXPECT_EQ(Keyboard().Play(c.keys), c.typed) << c.what;
}

}  // namespace
}  // namespace quorvex
