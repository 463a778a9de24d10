#include <atomic>
#include <thread>

#include "realtime/links/shared_file_link.h"
#include "realtime/output_fixture.h"
#include "settings/user_set.h"
#include "support/full_disk.h"
#include "support/temp_folder.h"

namespace quorvex {
namespace {

using E = OutputEvent;

using Displays = Outputs;

TEST_F(Displays, SpeakTheirOwnCodes) {
  struct {
    int type;
    std::vector<std::pair<E, std::string>> events;
    std::string received;
  } const cases[] = {
      {kOutSR, {{E::kDocument, ""}}, "\x1B\x03\x0F\x0C\x04"},
      {kOutSR,
       {{E::kCaptionRows, "\x0D\x03"}, {E::kText, "Hi"}, {E::kBackspace, ""}, {E::kEndOfLine, ""}},
       "Hi\b \b\x1B"
       "C\x1BS2\r\n"},
      {kOutSR,
       {{E::kClearScreen, ""}},
       "\x1B"
       "C\x1BS2\r\n\x1B"
       "C\x1BS2\r\n\x1B"
       "C\x1BS2\r\n\x1B"
       "C\x1BS2\r\n"},
      {kOutAnsi,
       {{E::kText, "Hi"}, {E::kBackspace, ""}, {E::kEndOfLine, ""}, {E::kEndOfLine, ""}},
       "Hi\b \b\r\n"},
      {kOutAnsi, {{E::kClearScreen, ""}}, "\r\n\r\n\r\n"},
      {kOutAnsi,
       {{E::kText, "one job"}, {E::kDocument, ""}, {E::kEndOfLine, ""}, {E::kText, "another"}},
       "one job\r\nanother"},
      // Row 14 is sent as "." (32 + 14) and column 5 as "%". The backspace then blanks the "I".
      {kOutDW,
       {{E::kCaptionRows, "\x0D\x03"}, {E::kLineText, "     HI"}, {E::kBackspace, ""}},
       "\x01 .%HI\x01\x01 .& \x01"},
      {kOutDW,
       {{E::kEndOfLine, ""}, {E::kBackspace, ""}},
       "\x01 \x7F"
       "F  \x01"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "type " << c.type);
    const auto display = Add(c.type);
    for (const auto& [event, text] : c.events) Say(event, text);
    EXPECT_EQ(display->received, c.received);
    outputs.Remove(0);
  }
}

/// The captioner moves her captions out of the way of a picture.
TEST_F(Displays, AWallWhoseWindowIsMovedKeepsNoOldRows) {
  const auto wall = Add(kOutDW);
  Say(E::kCaptionRows, CaptionRowsText(3, 2));
  Text("Old row");
  wall->Take();
  Say(E::kCaptionRows, CaptionRowsText(3, 2));
  PassTime(3s);
  EXPECT_EQ(wall->Take(), "");
  Say(E::kCaptionRows, CaptionRowsText(1, 2));
  Text("New");
  PassTime(3s);
  std::string received;
  for (int row = 0; row < 4; ++row) received += "\x01 \x7F\x46  \x01";
  EXPECT_EQ(wall->Take(), received + "\x01 ! New\x01");
}

class CartWindow : public TextWindow {
 public:
  explicit CartWindow(std::u16string& text) : text_(text) {}
  ~CartWindow() override { text_ += u"(closed)"; }
  void AddText(std::u16string_view text) override { text_ += text; }
  void EraseChar() override { text_.pop_back(); }
  void EndLine() override { text_ += u'|'; }
  void Clear() override { text_.clear(); }
  void HideWord(const RedactedWord& word) override { quorvex::HideWord({&text_}, word); }

 private:
  std::u16string& text_;
};

TEST_F(Displays, CartWindowLivesWhileTheOutputIsOpen) {
  std::u16string text;
  outputs.host().open_cart_window = [&text] { return std::make_unique<CartWindow>(text); };
  outputs.CreateOutput({.output_type = kOutCART, .flush_word_delay = 500});
  Text("unseen");
  Say(E::kOpen, "job");
  for (const char* word : {"Hello", " there", "s"}) Text(word);
  Say(E::kEndOfLine);
  Say(E::kBackspace);
  Text(" all");
  Say(E::kAwaitReaders);
  outputs.Close();
  PassTime(2900ms);
  EXPECT_EQ(text, u"Hello theres all");
  PassTime(200ms);
  EXPECT_EQ(text, u"(closed)");
}

class CaptionFile : public Outputs {
 protected:
  CaptionFile() {
    OutputSettings settings;
    settings.output_type = kOutInc;
    settings.connection_type = kSharedFile;
    settings.address = (folder / "captions.txt").string();
    settings.total_rows = 3;
    outputs.CreateOutput(settings);
    Say(E::kOpen, "job");
    Say(E::kDocument);
  }

  /// The content of the output file once everything has been written.
  std::string Written() {
    while (outputs.GetStates()[0].waiting > 0) {
      outputs.Pump();
      std::this_thread::yield();
    }
    return folder.Read("CC.txt");
  }
  static std::string Row(const std::string& text) {
    return text + std::string(32 - text.size(), ' ');
  }

  TempFolder folder;
};

TEST_F(CaptionFile, HoldsTheLastLines) {
  for (const char* line : {"one", "two", "three"}) {
    Text(line);
    Say(E::kEndOfLine);
    Say(E::kEndOfLine);
  }
  EXPECT_EQ(Written(), Row("one") + "\r\n" + Row("two") + "\r\n" + Row("three"));
  Text("four");
  EXPECT_EQ(Written(),
            Row("one") + "\r\n" + Row("two") + "\r\n" + Row("three") + "\r\n" + Row("four"));
  Text("!");
  EXPECT_EQ(Written(), Row("two") + "\r\n" + Row("three") + "\r\n" + Row("four!"));
  // Takes back "four!" and then the line end, which is one step though the file has two characters.
  Say(E::kTakeBack, "four!\n");
  Text("?");
  EXPECT_EQ(Written(), Row("two") + "\r\n" + Row("three?"));
  Say(E::kClearScreen, kWhenRead);
  Text("new");
  EXPECT_EQ(Written(), Row("two") + "\r\n" + Row("three?")) << "it can't have been read yet";
  PassTime(3000ms);
  EXPECT_EQ(Written(), Row("new"));
}

TEST_F(CaptionFile, IsNeverReadHalfWritten) {
  std::atomic<bool> done = false;
  std::atomic<int> reads = 0;
  std::string broken;
  std::thread reader([&] {
    for (; !done; ++reads) {
      const std::string text = folder.Read("CC.txt");
      if (text.size() % 34 != 32 && !text.empty()) broken = text;
    }
  });
  for (int i = 0; i < 300 || reads < 300; ++i) {
    Text("word" + std::to_string(i % 10));
    if (i % 4 == 3) Say(E::kEndOfLine);
    Written();
  }
  done = true;
  reader.join();
  EXPECT_EQ(broken, "");
}

TEST_F(CaptionFile, TroubleIsShownAndPasses) {
  std::filesystem::create_directory(folder / "CC.txt");  // a folder, which no file can replace
  Text("one");
  const auto in_trouble = [this] { return !outputs.GetStates()[0].trouble.empty(); };
  while (!in_trouble()) PassTime(100ms);
  std::filesystem::remove(folder / "CC.txt");
  while (in_trouble()) PassTime(100ms);
  EXPECT_EQ(Written(), Row("one"));
}

TEST_F(Displays, SharedFileTakesTheNameOfTheJob) {
  TempFolder folder;
  folder.Write("smith.txt", "before");
  OutputSettings settings;
  settings.output_type = kOutAnsi;
  settings.connection_type = kSharedFile;
  settings.address = (folder / "rt.txt").string();
  outputs.CreateOutput(settings);
  Say(E::kOpen, "c:\\jobs\\smith_0412");
  Text(" and after");
  outputs.Close();
  while (!outputs.IsClosed()) outputs.Pump();
  EXPECT_EQ(folder.Read("smith.txt"), "beforeand after");

  CUserSet user;
  const UserSetReplacement use(user);
  user.SetNamedFolder("JOB", folder / "jobs");
  const std::string job = folder / "jobs/2026/Lee/day.qvx";
  EXPECT_EQ(SharedFilePath("/share/rt.law", job), "/share/2026 Lee day.law");
  EXPECT_EQ(SharedFilePath("rt.law", job), folder / "jobs/2026/Lee/day.law");
}

/// It is there all the time, so viewers get nothing again, and the trouble doesn't come and go.
TEST_F(Displays, ASharedFileGoesOnWhenItsDiskHasRoomAgain) {
  TempFolder folder;
  outputs.CreateOutput({.output_type = kOutAnsi,
                        .connection_type = kSharedFile,
                        .address = (folder / "File.cic").string()});
  Say(E::kOpen, "smith");
  const auto wait = [this](std::chrono::milliseconds time) {
    int troubles = 0;
    bool was_in_trouble = false;
    for (; time > 0ms; time -= 50ms) {
      PassTime(50ms);
      std::this_thread::sleep_for(1ms);  // the file is written beside all this
      const bool is_in_trouble = !outputs.GetStates()[0].trouble.empty();
      if (!std::exchange(was_in_trouble, is_in_trouble) && is_in_trouble) ++troubles;
    }
    return troubles;
  };
  Text("one");
  EXPECT_EQ(wait(1s), 0);
  {
    const FullDisk full(5);
    Text(" two");
    EXPECT_EQ(wait(20s), 1);
    EXPECT_THAT(outputs.DescribeTrouble(), testing::HasSubstr("late"));
  }
  wait(5s);
  EXPECT_EQ(outputs.DescribeTrouble(), "");
  EXPECT_EQ(outputs.GetStates()[0].interruptions, 0);
  EXPECT_EQ(folder.Read("smith.cic"), "one two");
}

/// Whoever reads it later wants all of it.
TEST_F(Displays, AFileOfCaptionsHasTheRowsOfABreakToo) {
  for (const int type : {kOutCC, kOutCO, kOutLC}) {
    const TempFolder folder;
    outputs.CreateOutput({.output_type = type,
                          .connection_type = kSharedFile,
                          .address = (folder / "share/File.cic").string()});
    Say(E::kOpen, "smith");
    Say(E::kDocument);
    for (int row = 10; row < 20; ++row) {
      Say(E::kEndOfLine);
      Text("row" + std::to_string(row));
      PassTime(1s);
    }
    std::filesystem::create_directory(folder / "share");
    for (int i = 0; i < 400; ++i) {
      PassTime(50ms);
      std::this_thread::sleep_for(1ms);
    }
    const std::string text = folder.Read("share/smith.cic");
    for (int row = 10; row < 20; ++row) {
      EXPECT_THAT(text, testing::HasSubstr("row" + std::to_string(row))) << type;
    }
    outputs.Remove(0);
  }
}

TEST_F(Displays, OutputsWithOneFolderHaveFilesOfTheirOwn) {
  TempFolder folder;
  for (const int type : {kOutAnsi, kOutSR, kOutAnsi}) {
    outputs.CreateOutput({.output_type = type,
                          .connection_type = kSharedFile,
                          .address = (folder / "File.cic").string()});
  }
  for (const char* words : {"one", " two"}) {  // the job goes on in the same files
    Say(E::kOpen, "smith");
    Text(words);
    outputs.Close();
    while (!outputs.IsClosed()) outputs.Pump();
  }
  for (const char* file : {"smith.cic", "smith (2).cic", "smith (3).cic"}) {
    EXPECT_EQ(folder.Read(file), "onetwo") << file;
  }
}

TEST_F(Displays, FilesWithoutAFolderLieBesideTheJob) {
  TempFolder jobs;
  OutputSettings settings;
  settings.output_type = kOutInc;
  outputs.CreateOutput(settings);
  settings.output_type = kOutAnsi;
  settings.connection_type = kSharedFile;
  settings.address = "rt.txt";
  outputs.CreateOutput(settings);
  Say(E::kOpen, (jobs / "Smith v. Jones.qvx").string());
  Say(E::kDocument);
  Text("one ");
  outputs.Close();
  while (!outputs.IsClosed()) outputs.Pump();
  for (const char* file : {"CC.txt", "Smith v. Jones.txt"}) {
    EXPECT_NE(jobs.Read(file).find("one"), std::string::npos) << file;
  }
}

}  // namespace
}  // namespace quorvex
