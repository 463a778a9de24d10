#include "jobs/setup/setup_sample.h"

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/pages/header_text.h"

namespace quorvex {
namespace {

constexpr int kRounds = 8;
constexpr int kFirstTime = (20 * 60 + 30) * 60'000;  // where 12 and 24 hours differ
constexpr int kFirstElapsed = 65 * 60'000;
constexpr int kTimeOfParagraph = 17'000;

class SampleWriter {
 public:
  SampleWriter(CEngDoc& sample, const DocumentSettings& settings)
      : sample_(sample), settings_(settings) {}

  std::vector<ParagraphContent> Write(bool with_header) {
    if (with_header) Add(kHeaderFormat, u"Sample header");
    for (int round = 0; round < kRounds; ++round) {
      AddTestimony();
      AddColloquy();
    }
    return std::move(paragraphs_);
  }

 private:
  void AddTestimony() {
    Add(kQuestionFormat,
        u"Where were you standing when the truck reached the intersection of Elm Street and Third "
        u"Avenue?");
    Add(kAnswerFormat,
        u"On the north corner, in front of the pharmacy, waiting for the light to change.");
    Add(kAnswerContinuation,
        u"I remember it well, because it had just begun to rain and I had no umbrella.");
  }

  void AddColloquy() {
    Add(kSpeakerFormat,
        u"Before the witness goes on, may we have this photograph of the corner marked?",
        u"MS. JONES");
    Add(kParentheticalFormat,
        u"(Exhibit 1, a photograph of the intersection, was marked for identification.)");
    AddByLine(settings_.sq_by_template, settings_.sq_by_pgh, settings_.sq_by_use_q,
              u"Could you see the signal from there?");
    Add(kAnswerFormat, u"Yes.  Nothing was in the way.");
    Add(kSpeakerFormat, u"Please speak up.", u"THE COURT");
    AddByLine(settings_.qs_by_template, settings_.qs_by_pgh, settings_.qs_by_use_q,
              u"What happened next?");
    Add(kAnswerFormat, u"The driver looked to his left and began to turn.");
  }

  void AddByLine(std::string pattern, int format, bool holds_question, const char16_t* question) {
    ReplaceAll(pattern, "{C", "MR. SMITH");
    ReplaceAll(pattern, "{M", "Mr. Smith");
    if (!pattern.empty()) Add(format, holds_question ? question : u"", StdStringToWString(pattern));
    if (pattern.empty() || !holds_question) Add(kQuestionFormat, question);
  }

  void Add(int format, const char16_t* text, const std::u16string& label = {}) {
    const PghFormatData& definition = sample_.GetPghFormat(format);
    ParagraphContent& paragraph = paragraphs_.emplace_back();
    paragraph.id = static_cast<int>(paragraphs_.size());
    paragraph.text = text;
    paragraph.attributes.format = format;
    paragraph.attributes.label = label.empty() ? definition.label : FindOrAddLabel(sample_, label);
    paragraph.attributes.spacing = definition.spacing;
    const int later = paragraph.id * kTimeOfParagraph;
    paragraph.attributes.time = {MsToTimeBytes(kFirstTime + later), kFirstElapsed + later};
  }

  CEngDoc& sample_;
  const DocumentSettings& settings_;
  std::vector<ParagraphContent> paragraphs_;
};

}  // namespace

void FillSetupSample(CEngDoc& sample, const DocumentSettings& settings, bool with_header) {
  TranscriptHeader& header = sample.EditHeader();
  header.layout = settings.page_layout;
  header.formats = settings.pgh_formats;
  header.labels = settings.pgh_labels;
  sample.SetParagraphs(SampleWriter(sample, settings).Write(with_header));
}

CDocHandle FindSampleColloquy(CEngDoc& sample) {
  CDocHandle at(sample);
  while (at.GetParagraphFormat() != kSpeakerFormat && at.StepParagraph(true)) {
  }
  return at;
}

}  // namespace quorvex
