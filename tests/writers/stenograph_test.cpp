#include <gmock/gmock.h>

#include "string_ids/core.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "writers/crc16.h"
#include "writers/notes/stored_notes_reader.h"
#include "writers/stenograph/replies.h"
#include "writers/stenograph/requests.h"
#include "writers/stenograph/stored_notes_writer.h"

namespace quorvex::stenograph {
namespace {

using namespace std::string_literals;

std::string Number(int number) {
  return {static_cast<char>(number & 0xFF), static_cast<char>(number >> 8)};
}

/// A packet as the machine expects it. The header is given without its checksum, and both checksums
/// are added here.
std::string WithChecksums(const std::string& header, const std::string& data = {}) {
  const std::string packet = header + Number(Crc16(header.substr(1)));
  return data.empty() ? packet : packet + data + Number(Crc16(data));
}

std::string MakeReply(int sequence, const std::string& data, int size = -1) {
  const int length = data.empty() ? 14 : 16 + static_cast<int>(data.size());
  return WithChecksums("\x01"s + static_cast<char>(sequence) + Number(length) +
                           "\x0B\x00\x00\x00"s +
                           Number(size < 0 ? static_cast<int>(data.size()) : size) + "\x00\x00"s,
                       data);
}

TEST(Crc16, IsTheOneOfTheMachines) {
  EXPECT_EQ(Crc16("123456789"), 0xBB3D);
  EXPECT_EQ(Crc16(""), 0);
}

TEST(StenographRequests, LookAsMachinesExpect) {
  EXPECT_EQ(WakeUp(), "\x01\x00\x12\x00\x14\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x22\x22"s);
  EXPECT_EQ(
      ListFiles(21, false),
      WithChecksums("\x01\x01\x15\x00\x18\x00\x41\x00\x00\x00\x15\x00\x00\x00\x00\x00"s, "*"));
  EXPECT_EQ(
      ListFiles(1, true),
      WithChecksums("\x01\x01\x15\x00\x18\x00\x41\x00\x01\x00\x01\x00\x00\x00\x00\x00"s, "*"));
  EXPECT_EQ(OpenFile("FILE.001"),
            WithChecksums("\x01\x02\x1C\x00\x0A\x00\x41\x00\x00\x00\x00\x00\x00\x00\x00\x00"s,
                          "FILE.001"));
  // Stroke 300 is stroke 44 of the third block of 128.
  EXPECT_EQ(ReadStrokes(9, 300, 128),
            WithChecksums("\x01\x09\x12\x00\x0B\x00\x01\x00\x00\x00\x80\x00\x02\x00\xB0\x00"s));
  EXPECT_EQ(CloseFile(),
            WithChecksums("\x01\x00\x12\x00\x02\x00\x01\x00\x00\x00\x00\x00\x00\x00\x00\x00"s));
  EXPECT_EQ(EndRealtime(),
            WithChecksums("\x01\x02\x12\x00\x19\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00"s));
  EXPECT_EQ(EndReading(),
            WithChecksums("\x01\x00\x12\x00\x15\x00\x01\x00\x00\x00\x00\x00\x00\x00\x00\x00"s));
}

TEST(StenographReplies, AreFoundAmongNoise) {
  std::string damaged = MakeReply(2, "abcdefgh");
  damaged[20] ^= 1;
  const std::string stream = "\x01\x01\x01noise"s + MakeReply(1, "abcd") + "\x00\x01"s + damaged +
                             MakeReply(3, "") + "\x01"s;
  ReplyParser parser;
  std::vector<Reply> replies;
  for (const char byte : stream) {
    parser.Add({&byte, 1});
    while (auto reply = parser.Next()) replies.push_back(*reply);
  }
  ASSERT_EQ(replies.size(), 3u);
  EXPECT_EQ(replies[0].sequence, 1);
  EXPECT_EQ(replies[0].action, 0x0B);
  EXPECT_TRUE(replies[0].intact);
  EXPECT_EQ(replies[0].data, "abcd");
  EXPECT_FALSE(replies[1].intact);
  EXPECT_TRUE(replies[2].intact);
  EXPECT_EQ(replies[2].size, 0);
}

TEST(StenographReplies, ListFilesAndTheirStrokes) {
  const auto entry = [](std::string name, int bytes) {
    name.resize(14, '\0');
    return name + Number(bytes % 512) + Number(bytes / 512) + std::string(6, '\0');
  };
  std::string data = std::string(32, 'x') + entry("REALTIME.000", 4 * 1000) +
                     entry("FILE.012", 4 * 7) + entry("FILE.X", 0);
  const auto read = [](std::string list) { return ReadFileList({.data = std::move(list)}); };
  const auto files = read(data);
  ASSERT_EQ(files.size(), 3u);
  EXPECT_EQ(files[0].name, "REALTIME.000");
  EXPECT_EQ(files[0].strokes, 1000);
  EXPECT_TRUE(files[0].IsRealtime());
  EXPECT_EQ(files[1].Number(), "012");
  EXPECT_EQ(files[1].strokes, 7);
  EXPECT_EQ(files[2].Number(), "");
  EXPECT_EQ(read(data.substr(0, 40)).size(), 1u) << "cut short";
  EXPECT_TRUE(read("").empty());
}

TEST(StenographStrokes, AreDecoded) {
  EXPECT_EQ(DecodeKeys("\xE1\xC2\xC4\xC8"), (StenoKeys{{0x04, 0x21, 0x08, 0x80}}));
  EXPECT_EQ(DecodeKeys("\xDF\xFF\xFF\xFF"), (StenoKeys{{0x7F, 0xFF, 0xFF, 0}}));
  EXPECT_EQ(DecodeTime(0x8B4F), (StrokeTime{17, 26, 28, 0}));
}

TEST(StenographNotes, AreReadFromAFolderWithTimesAndSound) {
  TempFolder folder;
  std::string strokes, times;
  for (int i = 0; i < 300; ++i) {
    strokes += "\xC0\xC0\xC0"s + static_cast<char>(i % 63 + 1);
    // The first hundred strokes are written at 23:59 and the others at 0:00. The last ten have no
    // time.
    if (i < 290) times += Number(i < 100 ? 23 << 11 | 59 << 5 : 0);
  }
  folder.Write("WRITER/file.001", strokes);
  folder.Write("WRITER/text/FILE001.hms", times);
  folder.Write("WRITER/Audio/File001.wav", "RIFF");
  folder.Write("JOB/day.wav", "old");
  WriterOptions options;
  options.mode = WriterMode::kFolder;
  options.folder = folder / "WRITER";
  options.job_folder = folder / "JOB";
  StenographStoredNotes writer(options);
  writer.Open();
  ASSERT_EQ(writer.stored_notes().size(), 1u);

  ScriptedPrompts user;
  user.Answer(str::kOverwriteFile, Answer::kNo);
  CNoteDoc notes;
  ASSERT_TRUE(notes.OnOpenDocument(folder / "day.not"));
  writer.SetTargetNotesName("day");
  StoredNotesReader reader(writer, 0, notes);
  while (reader.Step() == StoredNotesReader::State::kReading) continue;
  EXPECT_EQ(reader.Step(), StoredNotesReader::State::kDone);
  EXPECT_EQ(reader.strokes(), 300);
  EXPECT_EQ(notes.GetStrokeCount(), 300);
  EXPECT_THAT(user.Asked(), testing::ElementsAre(str::kOverwriteFile));
  EXPECT_EQ(folder.Read("JOB/day.wav"), "old");

  TimedStroke stroke;
  ASSERT_TRUE(notes.ReadStroke(0, stroke));
  EXPECT_EQ(stroke.time, (StrokeTime{23, 59, 0, 3}));
  EXPECT_EQ(stroke.stroke.keys, (StenoKeys{{0, 0, 1}}));
  ASSERT_TRUE(notes.ReadStroke(100, stroke));
  EXPECT_EQ(stroke.time, (StrokeTime{0, 0, 0, 3}));
  EXPECT_EQ(stroke.milliseconds, 60'000);
}

}  // namespace
}  // namespace quorvex::stenograph
