#pragma once

#include <deque>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "translation/session/session_modes.h"
#include "translation/strokes/longest_match.h"

namespace quorvex {

/// What the last strokes did. A delete stroke takes back the one before it, and the stroke that
/// follows may make a longer entry with those that are left.
class WrittenEntries {
 public:
  /// The stroke mode before a step and behind it.
  struct ModeChange {
    StrokeMode before = StrokeMode::kNormal;
    StrokeMode after = StrokeMode::kNormal;
  };
  /// Strokes that wrote nothing: they changed the mode, ran a macro or pressed keys.
  struct Command {
    int strokes = 1;
    bool was_typed = false;        ///< keys were pressed, which the notes tell
    bool wrote_held_text = false;  ///< text that would otherwise have waited for the next word
  };

  struct Step {
    std::string keys;  ///< empty: these strokes can't be part of a longer entry
    ModeChange mode;
    std::optional<Command> command;
    std::string spelled = {};  ///< the keys of which the letters were written
  };

  WrittenEntries() = default;
  explicit WrittenEntries(const std::vector<Step>& last) : steps_(last.begin(), last.end()) {}
  /// How many steps have been added to those of the constructor, from the first one on that wrote
  /// text.
  int CountNew() const;
  /// The last steps, as many as a longer entry may begin with.
  std::vector<Step> GetLast() const;
  /// The keys of the last entries.
  std::string GetKeys(int entries) const;
  /// How many of the last entries have so many strokes, or more. 0 if they aren't remembered.
  int CountEntries(int strokes) const;

  void Add(std::string keys, ModeChange mode) { Add({std::move(keys), mode, {}}); }
  /// Letters that were spelled make no longer entry with anything, unless `ReadSpelledAnew`.
  void AddSpelled(std::string keys, ModeChange mode) { Add({{}, mode, {}, std::move(keys)}); }
  void AddCommand(const Command& command, ModeChange mode) { Add({{}, mode, command}); }
  /// Lets no longer entry begin with what was written so far.
  void EndOutline() {
    if (steps_.empty()) return;
    steps_.back().keys.clear();
    steps_.back().spelled.clear();
  }
  /// The keys that were spelled last, one after the other.
  std::string GetSpelled() const;
  /// Lets a longer entry begin with the last keys that were spelled.
  void ReadSpelledAnew(int strokes);

  /// The command that the last stroke was; none when it wrote text.
  std::optional<Command> LastCommand() const;
  /// Drops the last entry or command, which has been taken back. Returns the mode of before, unless
  /// somebody has chosen another one since.
  StrokeMode RemoveLast(StrokeMode now);

  /// How many entries have to be taken back because a longer one may begin with theirs and go on
  /// with the keys that wait.
  int CountUndecided(const std::string& waiting, LayoutId layout,
                     const DictionarySearch& search) const;

 private:
  void Add(Step step);

  std::deque<Step> steps_;
  int new_ = 0;
};

}  // namespace quorvex
