#include "writers/notes/note_doc.h"

#include <map>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/post.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "support/fake_clock.h"
#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using namespace std::string_literals;

const std::string kMark = "Quorvex notes\r\n\x1a";

TimedStroke Stroke(std::uint8_t key, std::uint8_t hundredths = 53) {
  return {{0, 4, {{key}}}, {10, 20, 30, hundredths}, 1000 + key};
}

TEST(NoteDoc, StoresStrokesAsOtherVersionsReadThem) {
  TempFolder folder;
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  EXPECT_EQ(folder.Read("day.not"), kMark);
  notes.AppendStroke(Stroke(1, 0));
  notes.AppendStroke(Stroke(2, 50));
  notes.AppendStroke(Stroke(3, 99));
  EXPECT_EQ(folder.Read("day.not").substr(16, 16),
            "\x00\x04\x01\x00\x00\x00\x00\x00\x0A\x14\x1E\x00\xE9\x03\x00\x00"s);
  EXPECT_EQ(folder.Read("day.not").size(), 64u);

  TimedStroke read;
  for (const auto& [index, expected] :
       {std::pair{0, Stroke(1, 3)}, {1, Stroke(2, 53)}, {2, Stroke(3, 99)}}) {
    ASSERT_TRUE(notes.ReadStroke(index, read));
    EXPECT_EQ(read, expected);
  }
  EXPECT_FALSE(notes.ReadStroke(3, read));
  EXPECT_FALSE(notes.ReadStroke(-1, read));

  EXPECT_TRUE(notes.WriteStroke(1, Stroke(9)));
  EXPECT_FALSE(notes.WriteStroke(4, Stroke(9))) << "it would leave a gap";
  notes.TruncateStrokes(2);
  notes.TruncateStrokes(10);
  EXPECT_EQ(notes.GetStrokeCount(), 2);
  ASSERT_TRUE(notes.ReadStroke(1, read));
  EXPECT_EQ(read, Stroke(9));

  CNoteDoc second;
  EXPECT_FALSE(second.OnOpenDocument(folder / "day.not")) << "two writers would mix their strokes";
}

TEST(NoteDoc, GoesOnAfterACrashInTheMiddleOfAStroke) {
  TempFolder folder;
  folder.Write("day.not", kMark + std::string(5 * 16 + 7, 'x'));
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  EXPECT_EQ(notes.GetStrokeCount(), 5);
  notes.AppendStroke(Stroke(1));
  EXPECT_EQ(folder.Read("day.not").size(), 112u);
}

TEST(NoteDoc, LeavesOtherFilesAlone) {
  TempFolder folder;
  ScriptedPrompts user;
  for (const std::string& content : {"Quorvex dictionary, not notes"s, "short"s}) {
    folder.Write("other", content);
    CNoteDoc notes;
    EXPECT_FALSE(notes.OnOpenDocument(folder / "other"));
    EXPECT_EQ(folder.Read("other"), content);
  }
  EXPECT_THAT(user.Asked(), testing::ElementsAre(str::kNotOurFile, str::kNotOurFile));
  CNoteDoc nowhere;
  EXPECT_FALSE(nowhere.OnOpenDocument(folder / "missing/day.not"));
  EXPECT_EQ(user.Asked().size(), 3u);
}

TEST(NoteDoc, OutlivesADeletedFileAndAnOlderOneInItsPlace) {
  TempFolder folder;
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  notes.AppendStroke(Stroke(1));
  const std::string older = folder.Read("day.not");
  std::filesystem::remove(folder / "day.not");
  notes.AppendStroke(Stroke(2));
  std::filesystem::rename(folder / "day.not", folder / "trash");
  std::filesystem::rename(folder.Write("older.not", older), folder / "day.not");
  notes.AppendStroke(Stroke(3));
  EXPECT_EQ(notes.GetStrokeCount(), 3);
  EXPECT_EQ(folder.Read("day.not").size(), kMark.size() + 3 * sizeof(StrokeRecord));
  EXPECT_EQ(folder.Read("day (other version 1).not"), older);
}

/// The disk comes back when the program has died.
TEST(NoteDoc, TakesBackWhatWentElsewhereWhileItsDiskWasAway) {
  CUserSet user;
  const UserSetReplacement use(user);
  TempFolder folder;
  const std::filesystem::path day = folder / "day.not";
  {
    CNoteDoc notes;
    ASSERT_TRUE(notes.OnOpenDocument(day));
    for (int key = 0; key < 3; ++key) notes.AppendStroke(Stroke(key));
    std::filesystem::copy_file(day, folder / "disk");
    std::filesystem::resize_file(day, 0);  // none of them can be read
    ASSERT_TRUE(notes.MoveTo(folder / "rescue.not"));
    for (int key = 3; key < 6; ++key) notes.AppendStroke(Stroke(key));
    std::filesystem::rename(folder / "disk", day);
  }
  for (int opened = 0; opened < 2; ++opened) {
    CNoteDoc notes;
    ASSERT_TRUE(notes.OnOpenDocument(day));
    ASSERT_EQ(notes.GetStrokeCount(), 6);
    TimedStroke last;
    EXPECT_TRUE(notes.ReadStroke(5, last) && last == Stroke(5));
  }
}

TEST(NoteDoc, BeginsOnAFullDisk) {
  TempFolder folder;
  ScriptedPrompts user;
  user.Answer(0, Answer::kClosed);
  CNoteDoc notes;
  {
    const FullDisk disk(5);
    ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
    notes.AppendStroke(Stroke(1));
    EXPECT_EQ(notes.waiting(), 1);
  }
  notes.AppendStroke(Stroke(2));
  EXPECT_EQ(folder.Read("day.not").size(), kMark.size() + 2 * sizeof(StrokeRecord));
}

TEST(NoteDoc, KeepsStrokesThatDontFitOnTheDisk) {
  TempFolder folder;
  ScriptedPrompts user;
  user.Answer(0, Answer::kClosed);
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  {
    const FullDisk disk(16 + 16 * 2 + 5);
    for (int key = 0; key < 6; ++key) notes.AppendStroke(Stroke(key));
    EXPECT_TRUE(user.Asked().empty()) << "a pass of the translation isn't interrupted";
    Post::Get().Run();
    EXPECT_EQ(user.Asked().size(), 1u) << "told at once, but not for every stroke";
    EXPECT_EQ(notes.waiting(), 4);
    EXPECT_EQ(notes.GetStrokeCount(), 6);
    TimedStroke read;
    ASSERT_TRUE(notes.ReadStroke(5, read));
    EXPECT_EQ(read, Stroke(5));
    EXPECT_FALSE(notes.OnCloseDocument()) << "the user has not given the strokes up";
  }
  notes.AppendStroke(Stroke(6));
  EXPECT_EQ(notes.waiting(), 0);
  for (int i = 0; i < 7; ++i) {
    TimedStroke read;
    ASSERT_TRUE(notes.ReadStroke(i, read));
    EXPECT_EQ(read, Stroke(i));
  }
  EXPECT_TRUE(notes.OnCloseDocument());
}

/// Whoever else fills the disk, it still takes the strokes of the day.
TEST(NoteDoc, HasRoomOfItsOwn) {
  const TempFolder folder;
  const auto count_bytes = [](const std::filesystem::path& file) {
    struct stat info {};
    stat(file.c_str(), &info);
    return info.st_blocks * 512;
  };
  const int probe = open((folder / "probe").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  const bool is_possible = fallocate(probe, FALLOC_FL_KEEP_SIZE, 0, 4096) == 0;
  close(probe);
  if (!is_possible) GTEST_SKIP() << "not on this file system";
  const auto file = folder / "job.not";
  {
    CNoteDoc notes;
    ASSERT_TRUE(notes.OnOpenDocument(file));
    notes.AppendStroke({});
    EXPECT_GE(count_bytes(file), 50'000 * 16);
    EXPECT_EQ(std::filesystem::file_size(file), 32u);
  }
  EXPECT_LT(count_bytes(file), 50'000);
  EXPECT_EQ(std::filesystem::file_size(file), 32u);
}

TEST(NoteDoc, WarnsOnceOfAFullDisk) {
  TempFolder folder;
  FakeClock clock;
  ScriptedPrompts user;
  user.Answer(0, Answer::kClosed);
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  for (const std::size_t warnings : {1, 2}) {
    {
      const FullDisk disk(16);
      for (int minute = 0; minute < 3; ++minute) {
        notes.AppendStroke(Stroke(1));
        Post::Get().Run();
        clock.Advance(std::chrono::seconds(61));
      }
    }
    EXPECT_EQ(user.Asked().size(), warnings);
    EXPECT_TRUE(notes.WriteWaiting());
  }
}

/// Otherwise she couldn't make room, nor end the job.
TEST(NoteDoc, LeavesAUserInPeaceWhoTriesAgainInVain) {
  TempFolder folder;
  ScriptedPrompts user;
  user.Answer(0, 0);
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  const FullDisk disk(16);
  notes.AppendStroke(Stroke(1));
  Post::Get().Run();
  EXPECT_EQ(user.Asked().size(), 1u);
  EXPECT_FALSE(notes.OnCloseDocument());
  EXPECT_EQ(user.Asked().size(), 2u);
  EXPECT_EQ(notes.waiting(), 1);
}

TEST(NoteDoc, GoesOnInAnotherFile) {
  TempFolder folder;
  folder.Write("taken.not", "something else");
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  notes.AppendStroke(Stroke(0));
  {
    const FullDisk disk(16 + 16);
    notes.AppendStroke(Stroke(1));
  }
  ASSERT_EQ(notes.waiting(), 1);
  EXPECT_FALSE(notes.MoveTo(folder / "taken.not"));
  ASSERT_TRUE(notes.MoveTo(folder / "other.not"));
  notes.AppendStroke(Stroke(2));
  EXPECT_EQ(notes.path(), folder / "other.not");
  EXPECT_EQ(folder.Read("other.not").size(), 16u + 3 * 16);
  EXPECT_EQ(folder.Read("day.not").size(), 16u + 16);
  EXPECT_EQ(folder.Read("taken.not"), "something else");
}

TEST(NoteDoc, StaysOpenForASession) {
  TempFolder folder;
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  notes.close_allowed = false;
  EXPECT_FALSE(notes.OnCloseDocument());
  notes.AppendStroke(Stroke(1));
  EXPECT_EQ(notes.GetStrokeCount(), 1);
  notes.close_allowed = true;
  EXPECT_TRUE(notes.OnCloseDocument());
}

TEST(NoteDoc, ShowsTheKeysOfTheCompanion) {
  TempFolder folder;
  std::string records(39, '\0');
  records[0] = '\x03';   // "#"
  records[1] = '\x50';   // "^"
  records[24] = '\x10';  // "!" of the second stroke
  for (const std::size_t size : {std::size_t{38}, std::size_t{39}}) {
    folder.Write("day.PNT", std::string_view(records).substr(0, size));
    CNoteDoc notes;
    ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
    std::vector<std::uint8_t> values;
    EXPECT_EQ(notes.GetPntKeyRow(0, values), " #^" + std::string(25, ' '));
    EXPECT_EQ(values[1], 3);
    EXPECT_EQ(values[2], 5);
    EXPECT_EQ(notes.GetPntKeyRow(1, values).empty(), size == 38);
    EXPECT_EQ(notes.GetPntKeyRow(-1, values), "");
  }
}

TEST(NoteDoc, ShowsShadowsThatComeWithItsFirstStrokes) {
  TempFolder folder;
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  folder.Write("day.pnt", std::string(24, '\x88'));
  notes.AppendStroke({});
  std::vector<std::uint8_t> values;
  EXPECT_NE(notes.GetPntKeyRow(0, values), "");
}

TEST(NoteDoc, TranslatesTheLongestEntry) {
  struct Dictionary : StrokeDictionary {
    std::map<std::string, std::string> entries;
    Found FindLongest(const StenoOutline& strokes) override {
      for (const auto& [keys, text] : entries) {
        const auto count = static_cast<int>(StrokeCount(keys));
        if (strokes.keys.starts_with(keys)) return {text, count, count == 1};
      }
      return {};
    }
  } dictionary;
  TempFolder folder;
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  std::string run;
  for (int key = 0; key < 5; ++key) {
    notes.AppendStroke(Stroke(key));
    if (key < 3) AppendKeys(run, Stroke(key).stroke.keys);
  }
  dictionary.entries = {{run, "three"}, {KeyBytes(Stroke(3).stroke.keys), "one"}};

  int covered = 0;
  std::vector<std::string> shown;
  std::vector<bool> jobs;
  for (int i = 0; i < 5; ++i) {
    bool from_job = false;
    shown.push_back(notes.TranslationAt(i, covered, from_job, dictionary));
    jobs.push_back(from_job);
  }
  EXPECT_THAT(shown, testing::ElementsAre("three", "", "", "one", ""));
  EXPECT_THAT(jobs, testing::ElementsAre(false, false, false, true, false));
}

}  // namespace
}  // namespace quorvex
