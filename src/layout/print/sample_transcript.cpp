#include "layout/print/sample_transcript.h"

namespace quorvex {
namespace {

constexpr int kRounds = 12;
constexpr std::pair<const char16_t*, const char16_t*> kExchanges[] = {
    {u"Where were you standing when the truck reached the intersection?",
     u"On the north corner, in front of the pharmacy, waiting for the light to change."},
    {u"Could you see the signal from there?", u"Yes.  Nothing was in the way."},
    {u"Please tell us, in your own words, what happened next.",
     u"The driver slowed down, looked to his left and began to turn.  Then I heard brakes."},
};
constexpr std::pair<const char16_t*, const char16_t*> kJob[] = {
    {u"PLAINTIFF", u"Plaintiff"},
    {u"DEFENDANT", u"Defendant"},
    {u"WITNESSNAME", u"Name of Witness"},
    {u"CASENUM", u"Case number"},
    {u"DATE", u"Date"},
};

}  // namespace

std::unique_ptr<CEngDoc> MakeSampleTranscript(const CUserSet& user) {
  auto document = std::make_unique<CEngDoc>(user);
  for (const auto& [key, value] : kJob) document->SetUserData(key, value);
  std::vector<ParagraphContent> paragraphs;
  const auto add = [&](StandardPgh format, const char16_t* text) {
    ParagraphContent& paragraph = paragraphs.emplace_back();
    paragraph.id = static_cast<int>(paragraphs.size());
    paragraph.attributes.format = format;
    paragraph.attributes.label = document->GetPghFormat(format).label;
    paragraph.attributes.spacing = document->GetPghFormat(format).spacing;
    paragraph.text = text;
  };
  add(kHeaderFormat, u"Header of the page");
  add(kFooterFormat, u"Footer of the page");
  for (int round = 0; round < kRounds; ++round) {
    for (const auto& [question, answer] : kExchanges) {
      add(kQuestionFormat, question);
      add(kAnswerFormat, answer);
    }
  }
  document->SetParagraphs(std::move(paragraphs));
  return document;
}

}  // namespace quorvex
