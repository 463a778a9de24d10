#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "session/cloud/file_service_client.h"
#include "settings/user_set.h"
#include "string_ids/cloud.h"
#include "string_ids/session.h"
#include "support/cloud_server.h"
#include "support/scripted_prompts.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class CloudFiles : public testing::Test {
 protected:
  CloudFiles() {
    login.trellis_url = server.Address();
    login.trellis_email = "ann@example.org";
    login.trellis_password = CloudServer::kPassword;
  }

  std::vector<std::string> SentPositions() const {
    std::vector<std::string> positions;
    for (const auto& request : server.requests()) positions.push_back(request["streampos"]);
    return positions;
  }

  CloudServer server;
  ScriptedPrompts user;
  CUserSet user_set;
  UserSetReplacement replacement{user_set};
  GeneralSettings& login = user_set.settings.general;
  std::vector<std::string> messages;
  FileServiceClient client{
      {.edit_login = [] { return false; },
       .show_server_message = [this](std::string_view text) { messages.emplace_back(text); },
       .first_wait = std::chrono::milliseconds(1)}};
};

TEST_F(CloudFiles, LongTextGoesInChunksAndComesBackEqual) {
  std::u16string text;
  while (text.size() < 140'000) text += u"\"Łódź\"\\\r\n\t";
  ASSERT_TRUE(client.SaveFile(u"unfiled/Smith", text));
  EXPECT_THAT(SentPositions(), ElementsAre("0", "65536", "131072", "-1"));
  ASSERT_TRUE(client.LoadFile(u"unfiled/Smith"));
  EXPECT_TRUE(client.data() == text);

  text.replace(65'535, 2, u"😀");  // a character across the border of two chunks
  ASSERT_TRUE(client.SaveFile(u"unfiled/Smith", text));
  EXPECT_TRUE(server.files()["unfiled/Smith"] == text);
}

TEST_F(CloudFiles, ListsRenamesAndDeletes) {
  ASSERT_TRUE(client.SaveFile(u"b", u""));
  EXPECT_THAT(SentPositions(), ElementsAre("-1"));
  server.Put("a", u"one");
  server.Put("c", u"three");
  ASSERT_TRUE(client.RenameFile(u"a", u"d"));
  ASSERT_TRUE(client.DeleteFile(u"c"));
  ASSERT_TRUE(client.ListFiles());
  EXPECT_THAT(client.file_names(), ElementsAre(u"b", u"d"));
  EXPECT_EQ(server.requests().back(), (nlohmann::json{{"func", "listfiles"},
                                                      {"licenseid", ""},
                                                      {"email", "ann@example.org"},
                                                      {"password", CloudServer::kPassword},
                                                      {"machineid", "0"}}));
  server.AnswerNext(200, R"({"func":"listfiles","status":0})");
  EXPECT_TRUE(client.ListFiles());
  EXPECT_EQ(client.file_names().size(), 2);
  EXPECT_FALSE(client.DeleteFile(u"c"));
  EXPECT_THAT(user.Asked(), IsEmpty());
}

TEST_F(CloudFiles, AFailedSaveSaysWhyAndTheNextOneWorks) {
  const struct {
    int status;
    const char* reply;
    const char* error;
  } cases[] = {
      {200, "", "Failed to parse response"},
      {200, "<html>", "Failed to parse response"},
      {200, R"({"status":0})", "function/status missing"},
      {200, R"({"func":"savefile","status":3,"err":"quota","streampos":"4"})", "quota"},
      {200, R"({"func":"savefile","status":0,"streampos":"3"})", "save failed"},
      {200, R"({"func":"savefile","status":0})", "save failed"},
      {200, R"({"func":"deletefile","status":0})", "unknown function: deletefile"},
      {404, "gone", "HTTP error: 404 Said so"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.reply);
    user.Forget();
    server.AnswerNext(c.status, c.reply);
    EXPECT_FALSE(client.SaveFile(u"a", u"text"));
    ASSERT_THAT(user.Asked(), ElementsAre(str::kCloudError));
    EXPECT_EQ(user.questions()[0].extra, c.error);
    EXPECT_TRUE(client.SaveFile(u"a", u"text"));
  }
}

TEST_F(CloudFiles, WrongOrMissingLoginLeavesTheClientUsable) {
  login.trellis_password = "";
  EXPECT_FALSE(client.LoadFile(u"a"));
  EXPECT_THAT(server.requests(), IsEmpty());
  login.trellis_password = "wrong";
  EXPECT_FALSE(client.SaveFile(u"a", u"text"));
  EXPECT_THAT(user.Asked(), ElementsAre(str::kCloudLoginMissing, str::kCloudLoginRefused));
  login.trellis_password = CloudServer::kPassword;
  EXPECT_TRUE(client.SaveFile(u"a", u"text"));
  login.trellis_url = "";
  EXPECT_FALSE(client.ListFiles());
  EXPECT_THAT(client.last_error(), HasSubstr("address"));
}

TEST_F(CloudFiles, AFileThatNeverEndsIsGivenUp) {
  constexpr int kChunk = 4'000'000;
  const std::string chunk(kChunk, 'x');
  for (int i = 1; i <= 9; ++i) {
    server.AnswerNext(200, R"({"func":"loadfile","status":0,"stream":")" + chunk +
                               R"(","streampos":")" + std::to_string(i * kChunk) + "\"}");
  }
  EXPECT_FALSE(client.LoadFile(u"a"));
  EXPECT_THAT(client.last_error(), HasSubstr("too long"));
  EXPECT_THAT(client.data(), IsEmpty());
}

TEST_F(CloudFiles, NetworkErrorsAreTriedFourTimesAndHalfATextIsNone) {
  server.Put("a", u"text");
  for (int i = 0; i < 3; ++i) server.AnswerNext(0, "");
  EXPECT_TRUE(client.LoadFile(u"a"));
  EXPECT_EQ(messages.size(), 3);

  server.AnswerNext(200, R"({"func":"loadfile","status":0,"stream":"te","streampos":"2"})");
  for (int i = 0; i < 4; ++i) server.AnswerNext(0, "");
  EXPECT_FALSE(client.LoadFile(u"a"));
  EXPECT_THAT(client.data(), IsEmpty());
  EXPECT_THAT(client.last_error(), HasSubstr("HTTP error: "));

  user.CancelProgressAfter(0);
  EXPECT_FALSE(client.SaveFile(u"a", u"other"));
  EXPECT_THAT(user.Asked(), IsEmpty());
  EXPECT_FALSE(client.IsBusy());
}

}  // namespace
}  // namespace quorvex
