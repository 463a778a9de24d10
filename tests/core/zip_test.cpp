#include <cstdlib>
#include <random>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/files/compression.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/files/zip_archive.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

std::string RandomBytes(std::size_t size) {
  std::mt19937 random(3);
  std::string bytes(size, '\0');
  for (char& byte : bytes) byte = static_cast<char>(random() % 60);
  return bytes;
}

int Shell(const std::string& command) {
  return std::system((command + " >/dev/null 2>&1").c_str());
}

TEST(Compression, InflatesWholeStreamsWithinALimit) {
  const std::string text = RandomBytes(300'000);
  const std::string compressed = DeflateBytes(text);
  std::string inflated;
  EXPECT_TRUE(InflateBytes(compressed, text.size(), inflated));
  EXPECT_EQ(inflated, text);
  EXPECT_FALSE(InflateBytes(compressed, text.size() - 1, inflated));
  EXPECT_FALSE(InflateBytes(compressed.substr(0, compressed.size() - 1), 1 << 20, inflated));
  EXPECT_EQ(inflated, "");
  EXPECT_FALSE(InflateBytes("no stream", 100, inflated));
  EXPECT_EQ(InflateStart(compressed, 32'768), text.substr(0, 32'768));
  EXPECT_EQ(InflateStart(DeflateBytes("short"), 32'768), "short");
  EXPECT_TRUE(InflateBytes(DeflateBytes(""), 0, inflated));
}

TEST(Zip, OtherProgramsReadOurArchives) {
  const TempFolder folder;
  const std::string audio = RandomBytes(2'000'000);
  const fs::path source = folder.Write("a.wav", audio);
  ZipWriter writer(folder / "job.zip");
  EXPECT_TRUE(writer.AddFile(source, "audio\\M\xFCller.wav"));
  EXPECT_TRUE(writer.AddContent("", "empty"));
  EXPECT_FALSE(writer.AddFile(folder / "missing", "missing"));
  EXPECT_FALSE(fs::exists(folder / "job.zip"));
  EXPECT_TRUE(writer.Close());

  const std::string at = "cd " + folder.path().native() + " && ";
  EXPECT_EQ(Shell(at + "LC_ALL=C.UTF-8 unzip -d out job.zip"), 0);
  EXPECT_EQ(folder.Read("out/audio/Müller.wav"), audio);
  EXPECT_TRUE(fs::exists(folder / "out/empty"));
}

TEST(Zip, ReadsArchivesOfOtherPrograms) {
  const TempFolder folder;
  const std::string text = RandomBytes(500'000);
  folder.Write("in/SMITH.qvx", text);
  folder.Write("in/sub/x.not", "notes");
  ASSERT_EQ(Shell("cd " + (folder / "in").native() + " && zip -r ../job.zip ."), 0);
  folder.Write("out/smith.QVX", "old");

  ZipReader reader;
  ASSERT_TRUE(reader.Open(folder / "job.zip"));
  for (const ZipItem& item : reader.items()) {
    EXPECT_TRUE(reader.UnzipItemToFile(item, folder / "out")) << item.name;
  }
  EXPECT_EQ(folder.Read("out/smith.QVX"), text);
  EXPECT_EQ(folder.Read("out/sub/x.not"), "notes");
  EXPECT_LT(std::chrono::abs(fs::last_write_time(folder / "out/smith.QVX") -
                             fs::last_write_time(folder / "in/SMITH.qvx")),
            std::chrono::seconds(3));
  EXPECT_FALSE(reader.Open(folder / "in/SMITH.qvx"));
  EXPECT_TRUE(reader.items().empty());

  // Some programs pack in a way that we can't unpack. Then the existing file must stay.
  ASSERT_EQ(Shell("cd " + (folder / "in").native() + " && zip -Z bzip2 ../other.zip SMITH.qvx"), 0);
  ASSERT_TRUE(reader.Open(folder / "other.zip"));
  (void)reader.UnzipItemToFile(reader.items()[0], folder / "out");
  EXPECT_EQ(folder.Read("out/smith.QVX"), text);
}

TEST(Zip, KnowsNamesOfOtherDesktops) {
  const TempFolder folder;
  ZipWriter writer(folder / "job.zip");
  ASSERT_TRUE(writer.AddContent("text", "M_ller.qvx"));
  ASSERT_TRUE(writer.Close());
  std::string archive = folder.Read("job.zip");
  const std::size_t entry = archive.find("PK\1\2");
  constexpr std::size_t kMadeBy = 5;
  for (const auto& [system, letter] : {std::pair{'\0', '\x81'}, {'\x0B', '\xFC'}}) {
    archive[entry + kMadeBy] = system;
    archive[archive.find("ller", entry) - 1] = letter;
    ZipReader reader;
    ASSERT_TRUE(reader.Open(folder.Write("other.zip", archive)));
    EXPECT_EQ(reader.items().at(0).name, "M\xFCller.qvx");
  }
}

TEST(Zip, RefusesNamesThatLeaveTheFolder) {
  const TempFolder folder;
  const char* names[] = {"../x", "a/../../x", "/x", "..\\x", "C:x", "a//x", "..", "a/\x01"};
  ZipWriter writer(folder / "evil.zip");
  for (const char* name : names) EXPECT_TRUE(writer.AddContent("evil", name));
  ASSERT_TRUE(writer.Close());
  ZipReader reader;
  ASSERT_TRUE(reader.Open(folder / "evil.zip"));
  ASSERT_EQ(reader.items().size(), std::size(names));
  fs::create_directory(folder / "out");
  for (const ZipItem& item : reader.items()) {
    const Result unzipped = reader.UnzipItemToFile(item, folder / "out");
    EXPECT_FALSE(unzipped) << item.name;
    EXPECT_THAT(unzipped.reason(), HasSubstr("leads out of the folder"));
  }
  EXPECT_TRUE(fs::is_empty(folder / "out"));
  EXPECT_FALSE(fs::exists(folder / "x"));
}

TEST(Zip, DamageIsToldAndLeavesTheOldFile) {
  const TempFolder folder;
  ZipWriter writer(folder / "job.zip");
  EXPECT_TRUE(writer.AddContent(RandomBytes(10'000), "SMITH.qvx"));
  ASSERT_TRUE(writer.Close());
  std::string archive = folder.Read("job.zip");
  archive[5'000] ^= 1;
  folder.Write("job.zip", archive);
  folder.Write("SMITH.qvx", "old");

  ZipReader reader;
  ASSERT_TRUE(reader.Open(folder / "job.zip"));
  EXPECT_FALSE(reader.UnzipItemToFile(reader.items()[0], folder.path()));
  EXPECT_EQ(folder.Read("SMITH.qvx"), "old");
}

}  // namespace
}  // namespace quorvex
