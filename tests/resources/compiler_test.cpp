#include <fstream>

#include <gmock/gmock.h>

#include "compiler/headers.h"
#include "support/temp_folder.h"

namespace resources {
namespace {

using testing::HasSubstr;

/// What the compiler makes of two resource files.
struct Compiled {
  Compiled(bool dialogs, const std::string& first, const std::string& second = {}) {
    const quorvex::TempFolder folder;
    std::ofstream(folder.path() / "first.txt") << first;
    std::ofstream(folder.path() / "second.txt") << second;
    Faults faults;
    testing::internal::CaptureStderr();
    header = dialogs ? MakeDialogIds(ReadDialogs(folder.path(), folder.path(), faults), "first")
                     : MakeStringIds(ReadStrings(folder.path(), {}, faults), "first");
    complaints = testing::internal::GetCapturedStderr();
    EXPECT_EQ(faults.IsEmpty(), complaints.empty());
  }

  std::string header;
  std::string complaints;
};

TEST(ResourceCompiler, RefusesControlsThatItDoesNotUnderstand) {
  const std::pair<const char*, const char*> cases[] = {
      {"edit Name \"\" widht=30", "no option widht"},
      {"edit Name \"\" readonly=true", "expected one of: yes"},
      {"edit Name \"\" secret=Yes", "expected one of: yes"},
      {"memo Name \"\" secret=yes", "memo has no option secret"},
      {"edit Name \"\" width=3 width=4", "given twice"},
      {"button Go \"\" icon=nothere", "name of an icon"},
      {"number Count \"\" range=abc", "LOW-HIGH"},
      {"number Count \"\" range=9-1", "LOW-HIGH"},
      {"number Count \"\" range=0-1.5", "LOW-HIGH"},
      {"check 7 \"\"", "needs a name"},
      {"box Name \"\"", "no kind of control"},
      {"check A \"&Add\"\n  check B \"P&ause\"", "line 2 already has the mnemonic a"},
      {"check A \"Q & A &list\"", "one \"&\""},
      {"check A \"\"\n  check A \"\"", "already has the name A"},
      {"check A \"\"\n    check B \"\"", "only groups and tabs"},
      {"tabs \"\"\n    check B \"\"", "only groups can be pages"},
  };
  for (const auto& [lines, complaint] : cases) {
    EXPECT_THAT(Compiled(true, std::string("dialog Test \"\"\n  ") + lines).complaints,
                HasSubstr(complaint))
        << lines;
  }
  EXPECT_EQ(Compiled(true,
                     "page Test \"\"\n"
                     "  decimal Size \"\" range=-1.5--0.5 step=0.25\n"
                     "  check A \"Q && A &list\"\n"
                     "  check B \"&Long\" mnemonic=shared\n"
                     "  tabs \"\"\n"
                     "    group \"One\"\n"
                     "      check C \"&Same\"\n"
                     "    group \"Two\"\n"
                     "      check D \"&Same\"\n")
                .complaints,
            "");
}

TEST(ResourceCompiler, SubjectsCannotShareIdsOrNames) {
  EXPECT_THAT(Compiled(true, "dialog 9 One \"\"", "dialog 9 Two \"\"").complaints,
              HasSubstr("first.txt:1 already has the id 9"));
  EXPECT_THAT(Compiled(false, "9 One a", "9 Two b").complaints, HasSubstr("already has the id 9"));
  EXPECT_THAT(Compiled(false, "8 One a", "One b").complaints, HasSubstr("already has the name"));
  EXPECT_THAT(Compiled(false, "Sure Really?|11|").complaints, HasSubstr("needs a number"));
}

TEST(ResourceCompiler, AHeaderChangesOnlyWithTheNamesOfItsSubject) {
  const Compiled before(true, "dialog GoTo \"Go\"\n  edit 5 Page \"\"");
  EXPECT_THAT(before.header, HasSubstr("namespace go_to {\ninline constexpr int kPage = 5;"));
  EXPECT_EQ(before.header, Compiled(true, "dialog GoTo \"Go to\"\n  edit 5 Page \"\" width=9",
                                    "dialog Another \"\"")
                               .header);
  EXPECT_EQ(Compiled(false, "One a").header, Compiled(false, "One b", "Another c").header);
}

}  // namespace
}  // namespace resources
