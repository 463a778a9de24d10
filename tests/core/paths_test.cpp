#include "core/files/paths.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/text/code_page.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using testing::ElementsAre;

TEST(Paths, PartsOfAStoredPath) {
  struct {
    const char *path, *folder, *name, *extension, *base;
  } cases[] = {
      {"C:\\Jobs\\SMITH_1.wav", "C:\\Jobs\\", "SMITH_1.wav", "wav", "SMITH_1"},
      {"/home/x.y/notes", "/home/x.y/", "notes", "", "notes"},
      {"C:SMITH.QVX", "C:", "SMITH.QVX", "QVX", "SMITH"},
      {"Smith v. Jones", "", "Smith v. Jones", "", "Smith v. Jones"},
      {"a.verylong", "", "a.verylong", "", "a.verylong"},
      {"/jobs/call 10:30.qvx", "/jobs/", "call 10:30.qvx", "qvx", "call 10:30"},
      {"", "", "", "", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.path);
    EXPECT_EQ(GetFolderPart(c.path), c.folder);
    EXPECT_EQ(GetFileNamePart(c.path), c.name);
    EXPECT_EQ(GetFileExtension(c.path), c.extension);
    EXPECT_EQ(GetFileBaseName(c.path), c.base);
  }
}

TEST(Paths, SettingTheExtension) {
  struct {
    const char *path, *result;
  } cases[] = {
      {"C:\\Jobs\\SMITH.not", "C:\\Jobs\\SMITH.qvx"},
      {"SMITH", "SMITH.qvx"},
      {"C:\\a.b\\SMITH", "C:\\a.b\\SMITH.qvx"},
      {"page.html", "page.html.qvx"},
      {"Smith v. Li", "Smith v. Li.qvx"},
  };
  for (const auto& c : cases) EXPECT_EQ(SetFileExtension(c.path, "qvx"), c.result);
}

TEST(Paths, StoredPathFindsFilesInAnyLetterCase) {
  const TempFolder disk;
  const auto file = disk.Write("Jobs/Müller/Smith.qvx", "text");
  SetDriveFolder('c', disk.path());
  for (const char* path : {"C:\\Jobs\\M\xFCller\\Smith.qvx", "c:/JOBS/M\xDCLLER/SMITH.QVX",
                           "C:jobs\\\\m\xFCller\\smith.qvx"}) {
    EXPECT_EQ(StoredPath(path), file) << path;
  }
  EXPECT_EQ(StoredPath("C:\\JOBS\\New\\Other.QVX"), disk / "Jobs/New/Other.QVX");
  EXPECT_EQ(StoredPath("M\xDCLLER\\smith.QVX", disk / "Jobs"), file);
  EXPECT_EQ(StoredPath("\\etc"), "/etc");
  EXPECT_EQ(StoredPath("Q:\\etc"), "/etc");
}

TEST(Paths, TextOfAPathLeadsBackToTheFile) {
  const TempFolder folder;
  for (const char* name : {"plain", "Zoë €5", "Łódź", "速記 \xF0\x9F\x98\x80", "back\\slash",
                           "100%u0041", "latin \xE9 bytes", "10:30"}) {
    const auto file = folder.Write(name, "");
    EXPECT_EQ(StoredPath(PathText(file)), file) << PathText(file);
    EXPECT_EQ(GetFileNamePart(PathText(file)), PathText(name));
  }
  EXPECT_EQ(PathText("/jobs/Zo\xC3\xAB"), "/jobs/Zo\xEB");
}

TEST(Paths, FindingFilesByPattern) {
  const TempFolder folder;
  for (const char* name :
       {"b.qvx", "A.QVX", "c.not", "d.qvx.bak", ".e.qvx", "sub.qvx/x", "Desktop.ini"})
    folder.Write(name, "");
  EXPECT_THAT(FindFiles(folder.path(), "*.qvx"), ElementsAre(folder / "A.QVX", folder / "b.qvx"));
  EXPECT_EQ(FindFiles(folder.path(), "*.*").size(), 4u);
  EXPECT_TRUE(FindFiles(folder / "missing", "*").empty());
  EXPECT_THAT(FindFiles(folder.path(), "?.NOT"), ElementsAre(folder / "c.not"));

  EXPECT_TRUE(MatchesPattern("SMITH_AB12.dix", "smith*_*1?.DIX"));
  EXPECT_TRUE(MatchesPattern("aaab", "*aab"));
  EXPECT_FALSE(MatchesPattern("SMITH.dix", "SMITH?.dix"));
  EXPECT_FALSE(MatchesPattern("", "?"));
}

TEST(Paths, RelativePathsStayBelowTheirFolder) {
  EXPECT_EQ(MakeRelativePath("/jobs/smith/a.wav", "/jobs/smith"), "a.wav");
  EXPECT_EQ(MakeRelativePath("/jobs/smith/a.wav", "/jobs/"), "smith/a.wav");
  EXPECT_EQ(MakeRelativePath("/jobs2/a.wav", "/jobs"), "/jobs2/a.wav");
  const TempFolder folder;
  const std::filesystem::path file = folder.Write("disk/smith/a.wav", "");
  std::filesystem::create_symlink(folder / "disk", folder / "jobs");
  EXPECT_EQ(MakeRelativePath(file, folder / "jobs"), "smith/a.wav");
  EXPECT_EQ(MakeRelativePath(folder / "jobs/smith/b.wav", folder / "disk"), "smith/b.wav");
}

TEST(Paths, PlainFileNames) {
  for (const char* name : {"SMITH.qvx", "Smith v. Jones", "..a", "10:30"}) {
    EXPECT_TRUE(IsPlainFileName(name)) << name;
  }
  for (const char* name : {"", ".", "..", "a/b", "a\\b", "C:x", "a\nb", "x\x7F"}) {
    EXPECT_FALSE(IsPlainFileName(name)) << name;
  }
}

}  // namespace
}  // namespace quorvex
