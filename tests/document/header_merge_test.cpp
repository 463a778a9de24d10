#include "document/sharing/header_merge.h"

#include <gmock/gmock.h>

#include "core/text/strings.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// "ONE=SMITH TWO -" for two people, of whom the second has no other name, and a free place.
std::vector<SpeakerEntry> People(std::string_view text) {
  std::vector<SpeakerEntry> people;
  for (const std::string& each : SplitString(std::string(text), ' ')) {
    SpeakerEntry& speaker = people.emplace_back();
    const std::size_t equals = each.find('=');
    if (equals != each.npos) speaker.master = each.substr(0, equals);
    if (each != "-") speaker.current = each.substr(equals + 1);
  }
  return people;
}

std::string Describe(const std::vector<SpeakerEntry>& people) {
  std::string text;
  for (const SpeakerEntry& each : people) {
    text += (text.empty() ? "" : " ") + each.master + (each.master.empty() ? "" : "=") +
            (each.current.empty() ? "-" : each.current);
  }
  return text;
}

TEST(HeaderMerge, KeepsWhoHasLeftTheListOnEitherSide) {
  const auto left = [](std::initializer_list<const char*> past) {
    TranscriptData data;
    for (const char* const names : past) data.header.former_speakers.push_back({.past = names});
    return data;
  };
  TranscriptData own = left({"SMITH", "LEE"});
  EXPECT_THAT(MergeHeader(left({"SMITH"}), left({"SMYTHE", "KIM"}), own, Precedence::kOwn),
              IsEmpty());
  EXPECT_EQ(own.header.former_speakers, left({"SMYTHE", "LEE", "KIM"}).header.former_speakers);
}

TEST(HeaderMerge, FollowsPeopleThroughTheList) {
  const struct {
    const char *base, *theirs, *own, *merged;
    const char* refused = "";
  } cases[] = {
      {"A=A B=B", "A=SMITH B=B", "A=A B=B C=C", "A=SMITH B=B C=C"},
      {"A=A B=B", "B=B A=A", "A=SMITH B=B C=C", "B=B A=SMITH C=C"},
      {"A=A B=B", "A=SMITH B=B", "B=B A=A", "B=B A=SMITH"},
      {"A=A B=B", "A=A B=B C=C", "A=A B=B D=D", "A=A B=B D=D C=C"},
      {"A=A B=B", "A=A B=B C=C", "A=A B=B C=C", "A=A B=B C=C"},
      {"A=A - -", "A=A C=C -", "A=A D=D -", "A=A D=D C=C"},
      {"A=A B=B", "A=A", "A=A B=B C=C", "A=A C=C"},
      {"A=A B=B", "A=A", "A=A B=SMITH", "A=A B=SMITH", "B"},
      {"A=A B=B", "A=SMITH B=B", "A=JONES B=HILL", "A=JONES B=HILL", "SMITH"},
      {"SMITH LEE", "SMITH=SMYTHE LEE", "SMITH LEE C=C", "SMITH=SMYTHE LEE C=C"},
      {"SMITH LEE", "SMYTHE LEE", "SMITH LEA", "SMYTHE LEA"},
  };
  for (const auto& [base, theirs, own, merged, refused] : cases) {
    SCOPED_TRACE(std::string(base) + " | " + theirs + " | " + own);
    TranscriptData before{.header = {.speakers = People(base)}};
    TranscriptData peer{.header = {.speakers = People(theirs)}};
    TranscriptData here{.header = {.speakers = People(own)}};
    const auto told = MergeHeader(before, peer, here, Precedence::kOwn);
    EXPECT_EQ(Describe(here.header.speakers), merged);
    EXPECT_EQ(told.empty() ? u"" : told.front(),
              *refused ? u"the name " + std::u16string(refused, refused + strlen(refused)) : u"");
  }
}

TEST(HeaderMerge, LabelsKeepTheNumbersThatParagraphsHave) {
  const TranscriptData before{.header = {.labels = {u"", u"A:", u"B:", u"NEW:"}}};
  TranscriptData peer = before;
  peer.header.labels = {u"", u"SMITH:", u"B:", u"NEW:", u"LEE:", u"HILL:"};
  TranscriptData here = before;
  here.header.labels = {u"", u"A:", u"JONES:"};  // a deleted stroke has taken the last one back
  EXPECT_THAT(MergeHeader(before, peer, here, Precedence::kOwn), IsEmpty());
  EXPECT_THAT(here.header.labels, ElementsAre(u"", u"SMITH:", u"JONES:", u"LEE:", u"HILL:"));
  peer.header.labels = {u"", u"B:", u"NEW:"};
  EXPECT_THAT(MergeHeader(before, peer, here, Precedence::kOwn),
              ElementsAre(u"what was deleted from a list"));
  EXPECT_EQ(here.header.labels[1], u"SMITH:");
}

}  // namespace
}  // namespace quorvex
