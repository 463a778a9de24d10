#include "writers/dictionaries/stentura_boot_disk.h"

#include <gtest/gtest.h>

#include "support/full_disk.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "writers/dictionaries/little_endian.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace std::string_literals;
using little_endian::Get;

struct BootDisk : testing::Test {
  BootDisk() {
    CStenturaDix dix;
    EXPECT_TRUE(dix.Open(folder / "perdict$"));
    for (int i = 0; i < 900; ++i) dix.AddEntry(std::to_string(100000 + i), std::string(20, 'x'));
    EXPECT_TRUE(dix.Save());
    nodes = folder.Read("perdict$.dct");
    texts = folder.Read("perdict$.txt");
    fs::create_directory(drive);
    builder.SetSourceFolder(folder.path());
  }
  void TakeOutDisk() {
    fs::rename(drive, folder / std::to_string(++disks));
    fs::create_directory(drive);
  }
  /// Does what the load scripts say, as a writer would, and returns the types of their records.
  std::string Boot() {
    std::string types;
    for (int disk = 1; disk <= disks; ++disk) {
      const std::string place = std::to_string(disk) + '/';
      std::string script = folder.Read(place + LoadScript::FileName(disk));
      for (; !script.empty(); script.erase(0, Get(script, 0, 2))) {
        types += script[2];
        if (script[2] != 'P') continue;
        std::string name = script.substr(15, 8) + '.' + script.substr(23, 3);
        std::erase(name, ' ');
        const std::string piece = folder.Read(place + name);
        memory.replace(Get(script, 3, 4) - 0x80000, piece.size(), piece);
      }
    }
    return types;
  }
  void ExpectDictionaryInMemory() {
    EXPECT_EQ(memory.substr(0, 8), "\x1D\0MN\0\x02\0\0"s);
    EXPECT_EQ(memory.substr(512, nodes.size()), nodes);
    EXPECT_EQ(memory.substr(Get(memory, 8, 4), texts.size()), texts);
    EXPECT_EQ(Get(memory, 12, 4), 900u);
    EXPECT_EQ(memory.substr(20, 9), "Personal\0"s);
  }

  ScriptedPrompts user;
  TempFolder folder;
  fs::path drive = folder / "drive";
  std::string nodes, texts, memory = std::string(100000, '?');
  int disks = 0;
  CStenturaBootDisk builder;
};

TEST_F(BootDisk, OneDisk) {
  ASSERT_EQ(builder.Build(drive), CStenturaBootDisk::kDone);
  EXPECT_EQ(folder.Read("drive/BOOT.SYS").substr(0, 58),
            "\x2B\0M\xFF\xFF\x2A\x05\x96\x22\xFF"
            "CErasing Previous Dictionary...\0\0\x0F\0E\0\0\x08\0\0\0\x28\0\0\0\x08\0"s);
  TakeOutDisk();
  EXPECT_EQ(Boot(), "MEMPMPMPMX");
  ExpectDictionaryInMemory();
  EXPECT_EQ(Get(memory, 8, 4) % 256, 0u);
}

TEST_F(BootDisk, FilesGoOnOnFurtherDisks) {
  builder.free_space = [this](const fs::path&) {
    if (!fs::is_empty(drive)) TakeOutDisk();
    return 6144 + 10000;
  };
  ASSERT_EQ(builder.Build(drive), CStenturaBootDisk::kDone);
  TakeOutDisk();
  EXPECT_EQ(Boot(),
            "MEMPMPN"
            "MPN"
            "MPMPMX");
  ExpectDictionaryInMemory();
  EXPECT_NE(folder.Read("2/BOOT1.SYS")
                .find("NBOOT2   SYS\x2A\x05\x96\x22\xFF"
                      "CInsert Disk 3\0Cand\0"s),
            std::string::npos);
}

TEST_F(BootDisk, DiskThatWasNotChangedIsAskedForAgain) {
  builder.free_space = [](const fs::path&) { return 6144 + 10000; };
  user.Answer(0, {Answer::kOk, Answer::kOk, Answer::kRetry, Answer::kCancel});
  EXPECT_EQ(builder.Build(drive), CStenturaBootDisk::kFailed);
  EXPECT_EQ(user.questions().size(), 5u) << "the last one warns of the unfinished set";
  EXPECT_TRUE(texts.starts_with(folder.Read("drive/PERDICT$.TXT")));
}

TEST_F(BootDisk, DictionaryBeyondTheMemoryIsRefusedBeforeAnyDisk) {
  builder.memory_size = static_cast<std::uint32_t>(nodes.size() - 1);
  EXPECT_EQ(builder.Build(drive), CStenturaBootDisk::kFileTooLarge);
  builder.memory_size += static_cast<std::uint32_t>(texts.size());
  EXPECT_EQ(builder.Build(drive), CStenturaBootDisk::kPairTooLarge);
  EXPECT_TRUE(user.Asked().empty());
  ++builder.memory_size;
  EXPECT_EQ(builder.Build(drive), CStenturaBootDisk::kDone);
}

TEST_F(BootDisk, FailureIsToldAndLeavesNoScriptThatErases) {
  folder.Write("drive/BOOT.SYS", "of last year");
  FullDisk full(10000);
  EXPECT_EQ(builder.Build(drive), CStenturaBootDisk::kFailed);
  EXPECT_TRUE(fs::is_empty(drive));
  EXPECT_EQ(user.questions().size(), 2u);
}

}  // namespace
}  // namespace quorvex
