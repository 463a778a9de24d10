#include <cstdlib>
#include <regex>
#include <thread>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "realtime/held_words_file.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "support/temp_folder.h"
#include "writers/links/tcp_link.h"
#include "writers/links/tcp_listener.h"

namespace quorvex {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

/// A caption service on this computer, for which the test answers.
class WebCaptions : public Outputs {
 protected:
  WebCaptions() {
    setenv("no_proxy", "*", 1);
    EXPECT_TRUE(
        listener.Listen("", 0, [this](auto caller) { connection.Take(std::move(caller)); }));
    outputs.host().show_server_message = [this](std::string_view text) {
      shown.emplace_back(text);
    };
    Add(kOutGoogle, [this](auto& s) {
      s.header = "http://127.0.0.1:" + std::to_string(listener.port()) + "/cc?key=secret";
    });
  }

  /// Waits in real time while the test's clock stands still.
  void WaitUntil(const std::function<bool()>& done) {
    for (int i = 0; i < 30'000 && !done(); ++i) {
      std::this_thread::sleep_for(1ms);
      Post::Get().Run();
      outputs.Pump();
    }
    ASSERT_TRUE(done());
  }
  std::string TakeRequest() {
    PassTime(100ms);
    WaitUntil([this] { return received.ends_with('\n') && !received.ends_with("\r\n"); });
    return std::exchange(received, {});
  }
  void Reply(const std::string& status, const std::string& body = {}) {
    connection.Send("HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
                    "\r\n\r\n" + body);
    WaitUntil([this] { return outputs.GetStates()[0].waiting == 0; });
  }

  std::string received;
  std::vector<std::string> shown;
  TcpListener listener;
  TcpLink connection{{.received = [this](const std::string& bytes) { received += bytes; }}};
};

TEST_F(WebCaptions, AreStampedByTheServicesClock) {
  Text(u"¶Καφέ");
  Say(OutputEvent::kBackspace);
  Say(OutputEvent::kEndOfLine, line_end::kScript);
  EXPECT_THAT(TakeRequest(),
              AllOf(HasSubstr("POST /cc?key=secret&seq=0 "), HasSubstr("charset=utf-8"),
                    testing::ContainsRegex("\r\n[-0-9]+T[:0-9]+\\.[0-9]{3}\n\u266A"
                                           "Καφέ\n[-0-9T:.]+\n<br>\n$")));
  Reply("200 OK", "2020-02-03T04:05:06.000\n");
  PassTime(10s);
  EXPECT_THAT(TakeRequest(),
              AllOf(HasSubstr("&seq=1 "), HasSubstr("\n2020-02-03T04:05:1"), EndsWith("\n\n")));
  EXPECT_EQ(outputs.GetStates()[0].receiver.find("secret"), std::string::npos);
}

/// He may be struck with his only word, and whoever speaks next has the line.
TEST_F(WebCaptions, NameWhoeverSpeaksWithHisFirstWord) {
  OutputSettings settings = outputs[0].settings();
  settings.flush_word_delay = 2000;
  ASSERT_TRUE(outputs[0].TakeSettings(settings));
  Text("Cat?");
  Say(OutputEvent::kEndOfLine);
  Say(OutputEvent::kParagraph, "A.  ");
  Text("Dog");
  for (int i = 0; i < 3; ++i) Say(OutputEvent::kBackspace);
  Say(OutputEvent::kTakeBackParagraph, "A.  ");
  Say(OutputEvent::kTakeBackLineEnd);
  Say(OutputEvent::kEndOfLine);
  Say(OutputEvent::kParagraph, "Q.  ");
  Text("Car");
  Say(OutputEvent::kFlush);
  Say(OutputEvent::kPass);
  const std::string request = TakeRequest();
  const std::string body = request.substr(request.find("\r\n\r\n") + 4);
  EXPECT_EQ(std::regex_replace(body, std::regex("[-0-9T:.]+\n(.*)\n"), "$1|"),
            "Cat?|<br>|Q.  |Car|");
}

TEST_F(WebCaptions, ARefusalIsShownOnceAndNotRepeated) {
  for (const char* sequence : {"&seq=0 ", "&seq=1 "}) {
    Text(" word");
    EXPECT_THAT(TakeRequest(), HasSubstr(sequence));
    Reply("403 Forbidden");
  }
  EXPECT_THAT(shown, ElementsAre("HTTP error: 403 Forbidden"));
  EXPECT_THAT(outputs.DescribeTrouble(), HasSubstr("403"));
}

TEST_F(WebCaptions, AreSentAgainToAServiceThatCannotTakeThemNow) {
  int sequence = 0;
  for (const char* status : {"500 Internal Server Error", "503 Service Unavailable",
                             "429 Too Many Requests", "408 Request Timeout"}) {
    const std::string number = "&seq=" + std::to_string(sequence++) + ' ';
    shown.clear();
    Text(" early");
    const std::string request = TakeRequest();
    EXPECT_THAT(request, HasSubstr(number));
    connection.Send(std::string("HTTP/1.1 ") + status + "\r\nContent-Length: 0\r\n\r\n");
    WaitUntil([this] { return !shown.empty(); });
    Text(" late");
    EXPECT_THAT(outputs.DescribeTrouble(), HasSubstr(status));
    PassTime(500ms);
    EXPECT_EQ(TakeRequest(), request);
    connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
    EXPECT_THAT(TakeRequest(), AllOf(HasSubstr("&seq=" + std::to_string(sequence++) + ' '),
                                     EndsWith("\n late\n")));
    Reply("200 OK");
    EXPECT_EQ(outputs.DescribeTrouble(), "");
  }
}

/// One that breaks down over everything is ill, and gets every word once it is well.
TEST_F(WebCaptions, ATextOverWhichTheServiceBreaksDownHoldsUpTheRestForSecondsOnly) {
  std::string taken;
  const auto answer = [&](bool is_ill) {
    WaitUntil([this] {
      PassTime(100ms);
      return received.ends_with("\n") && !received.ends_with("\r\n");
    });
    const std::string request = std::exchange(received, {});
    const std::string body = request.substr(request.find("\r\n\r\n") + 4);
    const bool breaks_down = is_ill || body.find("poison") != body.npos;
    if (!breaks_down) taken += std::regex_replace(body, std::regex("[-0-9T:.]+\n(.*)\n"), "$1");
    connection.Send(std::string("HTTP/1.1 ") + (breaks_down ? "500 Error" : "200 OK") +
                    "\r\nContent-Length: 0\r\n\r\n");
  };
  for (const char* word : {"one", " poison", " two"}) Text(word);
  for (int i = 0; i < 8; ++i) answer(true);
  Text(" three");
  EXPECT_EQ(taken, "");
  for (int i = 0; i < 7; ++i) answer(false);
  EXPECT_EQ(taken, "one two three");
  EXPECT_THAT(shown, testing::Contains(HasSubstr("left out")));
}

/// Addresses hold keys in any place, and services repeat them when something is wrong.
TEST_F(WebCaptions, TellNobodyTheirKeys) {
  const TempFolder folder;
  OpenLog(folder / "log");
  outputs.Remove(0);
  const std::string host = "127.0.0.1:" + std::to_string(listener.port());
  Add(kOutGoogle, [&](auto& s) {
    s.header = "http://mary:password@" + host + "/captions/key%2Dkey1?cid=key2";
  });
  Text("word");
  TakeRequest();
  Reply("404 No /captions/key-key1",
        "<p>/captions/key%2Dkey1?cid=key2&amp;seq=0 (Basic bWFyeTpwYXNzd29yZA==) is gone");
  CloseLog();
  const std::string told = folder.Read("log") + shown.at(0) + outputs.DescribeTrouble() +
                           outputs.GetStates()[0].receiver;
  for (const char* part : {"key", "password", "mary", "bWFyeT"}) {
    EXPECT_THAT(told, testing::Not(HasSubstr(part)));
  }
  EXPECT_THAT(told, AllOf(HasSubstr("404 No /"), HasSubstr("is gone"), EndsWith("http://" + host)));
}

TEST_F(WebCaptions, KeepTheirNumbersWhenASettingChangesAndOverARestart) {
  Text("one");
  TakeRequest();
  Reply("200 OK");
  OutputSettings settings = outputs[0].settings();
  settings.all_caps = 1;
  settings.login_name = "Mary";
  ChangeOutput(outputs, 0, settings, nullptr);
  Say(OutputEvent::kOpen);
  Text("two");
  EXPECT_THAT(TakeRequest(), AllOf(HasSubstr("&seq=1 "), EndsWith("\nTWO\n")));
  Reply("200 OK");
  for (const char* number : {"&seq=1000 ", "&seq=2000 "}) {
    outputs.Load(outputs.GetSettings());
    Say(OutputEvent::kOpen);
    Text("three");
    EXPECT_THAT(TakeRequest(), HasSubstr(number));
    Reply("200 OK");
  }
}

TEST_F(WebCaptions, SurviveABreakAndTheEnd) {
  Text("first");
  TakeRequest();
  connection.Close();
  WaitUntil([this] { return !shown.empty(); });
  Text(" last");
  outputs.Close();
  PassTime(500ms);
  EXPECT_THAT(TakeRequest(), AllOf(HasSubstr("&seq=0 "), EndsWith("\nfirst\n")));
  connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
  // The last request is never answered. That must hold up nobody.
  EXPECT_THAT(TakeRequest(), AllOf(HasSubstr("&seq=1 "), EndsWith("\n last\n")));
}

/// A killed program takes along what its service hasn't taken yet.
TEST_F(WebCaptions, AreHeldForTheNextStartUntilTheirServiceHasThem) {
  const TempFolder folder;
  outputs.KeepHeldWordsIn(folder / "held");
  CEngDoc document(user);
  document.SetPath(folder / "job.qvx");
  ParagraphContent content;
  content.text = u"one two";
  document.SetParagraphs({content});
  const auto say_word = [&](int from, std::string_view text) {
    const CDocHandle at(document, document.GetFirstParagraph(), from);
    Say(OutputEvent::kWord, {}, &at);
    Text(text);
  };
  /// What the next start of the program finds if this one dies now.
  const auto count_held = [&] {
    std::string held;
    EXPECT_TRUE(ReadWholeFile(folder / "held", held));
    EXPECT_TRUE(ReplaceFile(folder / "copy", held));
    HeldWordsFile file;
    file.Open(folder / "copy");
    std::ptrdiff_t words = 0;
    for (const auto& [index, output] :
         file.Take(DescribeDayOnAir() + ' ' + PathText(GetPathOnAir(document)))) {
      for (const auto& [id, paragraph] : output.paragraphs) {
        words += std::ranges::count_if(
            paragraph.words, [&](const auto& word) { return word.number >= output.from; });
      }
    }
    return words;
  };
  const CDocHandle start(document, document.GetFirstParagraph(), 0);
  Say(OutputEvent::kDocument, {}, &start);
  say_word(0, "one");
  EXPECT_EQ(count_held(), 1);
  TakeRequest();
  say_word(3, " two");
  EXPECT_EQ(count_held(), 2);
  connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
  EXPECT_THAT(TakeRequest(), EndsWith("\n two\n"));
  EXPECT_EQ(count_held(), 1);
  Reply("200 OK");
  EXPECT_EQ(count_held(), 0);
}

TEST_F(WebCaptions, AreHiddenWhenTheyWereRedactedDuringABreak) {
  CEngDoc document(user);
  document.EditHeader().layout.redact = 1;
  ParagraphContent content;
  content.text = u"caf\u00e9 open";
  document.SetParagraphs({content});
  CParagraph& paragraph = document.GetFirstParagraph();
  const auto say_word = [&](int from, std::string_view text) {
    const CDocHandle at(document, paragraph, from);
    Say(OutputEvent::kWord, {}, &at);
    Text(text);
  };
  say_word(0, "caf\xE9");
  say_word(4, " open");
  TakeRequest();
  connection.Close();
  WaitUntil([this] { return !shown.empty(); });
  RedactText({document, paragraph, 0}, {document, paragraph, 4});
  PassTime(500ms);
  EXPECT_THAT(TakeRequest(), AllOf(HasSubstr("\n     \n"), HasSubstr("\n open\n")));
}

}  // namespace
}  // namespace quorvex
