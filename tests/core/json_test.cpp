#include <nlohmann/json.hpp>
#include <random>

#include <gtest/gtest.h>

#include "core/net/json_value.h"
#include "core/text/base64.h"
#include "core/text/code_page.h"

namespace quorvex {
namespace {

TEST(Json, WritesWhatItReads) {
  for (const char* json : {
           R"({"cmd":"type","data":{"at":1234567,"text":"Z\u0001\"\\\n"},"func":"session_cmd"})",
           R"([null,true,false,-0.5,1e+300,"",[],{}])",
           "\"\xC3\xA9\xF0\x9F\x98\x80\"",
           // A surrogate pair cut in two, as edits by 16-bit units can do.
           R"(["\uD83D","\uDE00"])",
       }) {
    const auto value = ParseJson(json);
    ASSERT_TRUE(value) << json;
    EXPECT_EQ(WideToUtf8(value->Stringify()), json);
  }
  EXPECT_EQ(ParseJson(R"( "\ud83d\uDE00\/" )")->AsString(), u"\U0001F600/");
  EXPECT_EQ(JsonValue(std::nan("")).Stringify(), u"null");
}

TEST(Json, AsksForMembersThatMayBeMissing) {
  const auto value = ParseJson(R"({"status":0,"data":{"n":2.9,"ok":true}})");
  ASSERT_TRUE(value);
  EXPECT_EQ((*value)[u"data"][u"n"].AsNumber(), 2.9);
  EXPECT_TRUE((*value)[u"data"][u"ok"].AsBool());
  EXPECT_TRUE((*value)[u"err"][u"deeper"].IsNull());
  EXPECT_EQ((*value)[u"status"].AsString(), u"");
  EXPECT_EQ((*value)[u"status"].kind(), JsonValue::kNumber);
}

TEST(Json, RefusesWhatIsNone) {
  for (const char* json :
       {"",           " ",       "{",           "[1,]",  "{\"a\":1,}", "{a:1}", "nul",
        "true false", "01",      "1.",          ".5",    "+1",         "1e",    "--1",
        "\"",         "\"\\x\"", "\"\\u12G4\"", "[1 2]", "{\"a\" 1}",  "1e999"}) {
    EXPECT_FALSE(ParseJson(json)) << json;
  }
  const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  EXPECT_TRUE(ParseJson(nested(100)));
  EXPECT_FALSE(ParseJson(nested(1'000'000)));
  EXPECT_TRUE(ParseJson(uR"({"a":[1,2]})", 4));
  EXPECT_FALSE(ParseJson(uR"({"a":[1,2]})", 3)) << "more values than were expected";
}

TEST(Json, AgreesWithAnotherReaderOnDamagedTexts) {
  const std::string whole =
      R"({"a":[1,-2.5e3,"x\n\u00e9"],"b":{"c":null,"d":[true,false]},"e":""})";
  constexpr std::string_view kSigns = "{}[],:\"\\0123456789.eE+-truefalsn \t";
  std::mt19937 random(7);
  for (int round = 0; round < 50'000; ++round) {
    std::string json = whole;
    for (int change = random() % 3; change >= 0; --change) {
      const std::size_t at = random() % json.size();
      if (random() % 2) {
        json[at] = kSigns[random() % kSigns.size()];
      } else {
        json.erase(at, 1);
      }
    }
    // Our parser accepts tabs within texts, since careless peers send them. The strict one gets
    // blanks instead.
    std::string strict = json;
    std::ranges::replace(strict, '\t', ' ');
    const auto value = ParseJson(strict);
    ASSERT_EQ(value != nullptr, nlohmann::json::accept(strict)) << strict;
    if (value) {
      ASSERT_EQ(nlohmann::json::parse(WideToUtf8(value->Stringify())),
                nlohmann::json::parse(strict));
    }
  }
}

TEST(Base64, EncodesInLinesAndDecodesWhatPeersSend) {
  EXPECT_EQ(EncodeBase64(""), "");
  EXPECT_EQ(EncodeBase64("steno"), "c3Rlbm8=");
  EXPECT_EQ(EncodeBase64(std::string(58, 'a')).find("\r\n"), 76u);
  std::mt19937 random(1);
  for (std::size_t size = 0; size < 200; ++size) {
    std::string bytes(size, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    ASSERT_EQ(DecodeBase64(EncodeBase64(bytes)), bytes);
  }
  EXPECT_EQ(DecodeBase64("c3Rl\n bm8"), "steno");
  for (const char* text : {"c3Rlb", "c3=lbm8=", "c3Rl*m8=", "\xE9\xE9\xE9\xE9", "="}) {
    EXPECT_EQ(DecodeBase64(text), "") << text;
  }
}

}  // namespace
}  // namespace quorvex
