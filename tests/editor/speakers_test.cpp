#include "document/model/speakers.h"

#include <gtest/gtest.h>

#include "core/text/code_page.h"
#include "document/editing/paragraph_style.h"
#include "editor/keyboard.h"
#include "editor/speakers/renaming.h"
#include "editor/speakers/seating.h"
#include "editor/speakers/speaker_slots.h"

namespace quorvex {
namespace {

SpeakerList Three() {
  return {{.current = "ANN", .hotkey = "1"},
          {.current = "BOB", .hotkey = "12"},
          {.current = "CY", .hotkey = "3"}};
}

std::string Shown(const SpeakerList& list) {
  std::string text;
  for (const SpeakerEntry& speaker : list) text += speaker.hotkey + ':' + speaker.current + ' ';
  return text;
}

void Label(Keyboard& keyboard, std::initializer_list<const char*> names) {
  CDocHandle at(keyboard.document());
  for (const char* name : names) {
    ApplyFormat(at, kSpeakerFormat);
    SetSpeakerLabel(at, name);
    at.StepParagraph(true);
  }
}

std::string Labels(const CEngDoc& document) {
  std::string text;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    text += WStringToStdString(document.GetPghLabel(at->GetLabel())) + '/';
  }
  return text;
}

TEST(SpeakerSlots, NamesMoveAndShortcutsStay) {
  SpeakerList list = Three();
  InsertSpeaker(list, 2, {.current = "DI", .hotkey = "4"});
  EXPECT_EQ(Shown(list), "1:ANN 12:BOB 3:DI 4:CY ");
  DeleteSpeaker(list, 0);
  EXPECT_EQ(Shown(list), "1:BOB 12:DI 3:CY 4: ");
  InsertSpeaker(list, 1, {.current = "ED", .hotkey = "9"});
  EXPECT_EQ(Shown(list), "1:BOB 12:ED 3:DI 4:CY ");
  EXPECT_FALSE(SwapSpeakers(list, 0, -1));
  EXPECT_TRUE(SwapSpeakers(list, 0, 1));
  DeleteSpeaker(list, 3);
  EXPECT_EQ(Shown(list), "1:ED 12:BOB 3:DI ");
}

TEST(SpeakerSlots, MicrophonesKeepTheirChannels) {
  SpeakerList list = {{.current = "ANN", .hotkey = "1"},
                      {.current = "MICROPHONE", .hotkey = "#1"},
                      {.current = "BOB", .hotkey = "2"}};
  InsertSpeaker(list, 0, {.current = "CY"});
  EXPECT_EQ(Shown(list), "1:CY #1:MICROPHONE 2:ANN :BOB ");
  DeleteSpeaker(list, 0);
  EXPECT_EQ(Shown(list), "1:ANN #1:MICROPHONE 2:BOB : ");
  SwapSpeakers(list, 1, 2);
  EXPECT_EQ(Shown(list), "1:ANN 2:BOB #1:MICROPHONE : ");
}

TEST(SpeakerSlots, TypingFindsShortcutsThenNamesThenRoom) {
  struct {
    const char* typed;
    int slot;
    bool picks_at_once;
  } cases[] = {{"", 0, false}, {"1", 0, false},  {"12", 1, true},
               {"3", 2, true}, {"bo", 1, false}, {"ZED", 3, false}};
  for (const auto& c : cases) {
    const SpeakerMatch match = MatchSpeaker(Three(), c.typed);
    EXPECT_EQ(match.slot, c.slot) << c.typed;
    EXPECT_EQ(match.by_shortcut && !match.has_longer, c.picks_at_once) << c.typed;
  }
}

TEST(SpeakerSlots, LabelsKeepLettersThatTheListLacks) {
  constexpr std::u16string_view kName = u"MR. DVO\u0158AK";
  Desk desk;
  Keyboard keyboard("o|ne");
  CDocHandle at(keyboard.document());
  ApplyFormat(at, kSpeakerFormat);
  SetSpeakerLabel(at, kName);
  const SpeakerList& list = keyboard.document().header().speakers;
  ASSERT_EQ(FindSpeakerOfLabel(list, kName), 0);
  EXPECT_EQ(NameInLabels(keyboard.document(), list[0].current), kName);
  // The speaker list stores both names with the same letters.
  SetSpeakerLabel(at, u"MR. DVO\u0141AK");
  EXPECT_EQ(NameInLabels(keyboard.document(), list[0].current), u"MR. DVO?AK");
}

TEST(Renaming, TakesWholeNamesOnce) {
  struct {
    const char *from, *to;
    std::u16string_view label, renamed;
  } cases[] = {{"MR. LEE", "MS. KIM", u"BY MR. LEE:", u"BY MS. KIM:"},
               {"MR. LEE", "MS. KIM", u"Q  (By Mr. Lee) ", u"Q  (By Ms. Kim) "},
               {"MR. LEE", "MS. KIM", u"MR. LEEDS", u"MR. LEEDS"},
               {"MR. LEE", "MS. KIM", u"MR. LEE JONES", u"MR. LEE JONES"},
               {"MR. LEE", "MS. KIM", u"MR. LEEDS FOR MR. LEE", u"MR. LEEDS FOR MS. KIM"},
               {"Lee", "Mr. Lee", u"Lee", u"Mr. Lee"}};
  for (const auto& c : cases) EXPECT_EQ(SpeakerRenaming(c.from, c.to).Rename(c.label), c.renamed);
}

TEST(Renaming, ReachesTheLastParagraphAndIsUndone) {
  Desk desk;
  Keyboard keyboard("one\ntw|o\nthree\nfour");
  Label(keyboard, {"LEE", "LEE", "LEEDS", "LEE"});
  const SpeakerRenaming renaming("LEE", "KIM");
  keyboard.edit.Change([&] { renaming.RenameFrom(keyboard.edit.cursor); });
  EXPECT_EQ(Labels(keyboard.document()), "LEE/KIM/LEEDS/KIM/");
  keyboard.edit.Undo();
  EXPECT_EQ(Labels(keyboard.document()), "LEE/LEE/LEEDS/LEE/");

  keyboard.Mark("one", "two");
  renaming.RenameFrom(keyboard.edit.block.start(), &keyboard.edit.block.end());
  EXPECT_EQ(Labels(keyboard.document()), "KIM/KIM/LEEDS/LEE/");
  renaming.RenameAll(keyboard.document());
  EXPECT_EQ(Labels(keyboard.document()), "KIM/KIM/LEEDS/KIM/");
}

TEST(Renaming, AllIsUndoneWithTheListsNameAndKeepsWhoCameSince) {
  Desk desk;
  Keyboard keyboard("|one\ntwo\nthree");
  CEngDoc& document = keyboard.document();
  Label(keyboard, {"LEE", "KIM", "LEE"});
  document.EditHeader().speakers = {{.current = "KIM"}, {.current = "KIM"}};
  SpeakerRenaming("LEE", "KIM", 1).RenameAll(document);
  EXPECT_EQ(Labels(document), "KIM/KIM/KIM/");
  Label(keyboard, {"ROE"});

  EXPECT_TRUE(keyboard.edit.Undo());
  EXPECT_EQ(Labels(document), "ROE/KIM/LEE/");
  EXPECT_EQ(document.header().speakers[0].current, "KIM");
  EXPECT_EQ(document.header().speakers[1].current, "LEE");
}

TEST(Renaming, WhoIsPickedForTheirOwnParagraphMakesNoStep) {
  Desk desk;
  Keyboard keyboard("^one\ntwo");
  ChangeParagraphStyle(keyboard.edit, kSpeakerFormat, u"LEE");
  const std::string named = Labels(keyboard.document());
  SpeakerRenaming("LEE", "KIM").RenameAll(keyboard.document());
  ChangeParagraphStyle(keyboard.edit, kSpeakerFormat, u"KIM");
  EXPECT_TRUE(keyboard.edit.Undo());
  EXPECT_EQ(Labels(keyboard.document()), named);
}

TEST(Seating, TheNearestMicrophoneHasTheSpeaker) {
  Desk desk;
  Keyboard keyboard("|one\ntwo\nthree");
  Label(keyboard, {"MR. LEE", "MR. LEEDS", "A VOICE"});
  CEngDoc& document = keyboard.document();
  CDocHandle at(document);
  EXPECT_EQ(GetSpeakerChannel(document, &at), -1);
  document.EditHeader().speakers = {{.master = "NOT NAMED YET"},
                                    {.current = "MR. LEE", .x = 10},
                                    {.current = "MR. LEEDS", .x = 300},
                                    {.current = "MICROPHONE", .hotkey = "#1", .x = 280},
                                    {.current = "MICROPHONE", .hotkey = "#2", .x = 40}};
  BorrowSlots(desk.user.settings.edit.speakers, document.EditHeader().speakers);
  for (const int channel : {2, 1, 0}) {
    EXPECT_EQ(GetSpeakerChannel(document, &at), channel);
    at.StepParagraph(true);
  }
}

}  // namespace
}  // namespace quorvex
