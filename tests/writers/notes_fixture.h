#pragma once

#include <gtest/gtest.h>

#include "settings/user_set.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "writers/notes/note_doc.h"

namespace quorvex {

/// An open notes file that tests write and read as steno text.
struct OpenNotes : testing::Test {
  OpenNotes() { EXPECT_TRUE(notes.OnOpenDocument(folder / "day.not")); }

  static TimedStroke Stroke(std::string_view steno, StrokeTime time = {}, int milliseconds = 0) {
    return {{0, kStandardLayout, KeysAt(StenoTextToKeys(steno, kStandardLayout), 0)},
            time,
            milliseconds};
  }
  std::vector<TimedStroke> All() const { return notes.ReadStrokes(0, notes.GetStrokeCount()); }
  std::string Steno() const {
    std::string keys;
    for (const TimedStroke& next : All()) AppendKeys(keys, next.stroke.keys);
    return KeysToStenoText(kStandardLayout, keys, ' ');
  }

  ScriptedPrompts prompts;
  CUserSet user;
  UserSetReplacement use{user};
  TempFolder folder;
  CNoteDoc notes;
};

}  // namespace quorvex
