#include "jobs/setup/setup_route.h"

#include <algorithm>
#include <array>
#include <utility>

#include "string_ids/settings.h"

namespace quorvex {
namespace {

using namespace str;
using Answers = SetupAnswers;

constexpr std::array kSections{kSetupPaperSizePage,   kSetupNumberPlacePage,
                               kSetupHeaderPlacePage, kSetupTimestampRatePage,
                               kSetupRightMarginPage, kSetupDonePage};
constexpr int kFinished = kSections.size() - 1;
constexpr std::array kParagraphKinds{kSetupQaSymbolsPage, kSetupSpeakerIndentPage,
                                     kSetupParentheticalIndentPage, kSetupTopicsPage};

constexpr std::pair<int, Measure Answers::*> kMeasures[] = {
    {kSetupPitchPage, &Answers::pitch},
    {kSetupPaperLengthPage, &Answers::page_length},
    {kSetupPaperWidthPage, &Answers::page_width},
    {kSetupTopMarginPage, &Answers::top_margin},
    {kSetupBottomMarginPage, &Answers::bottom_margin},
    {kSetupLeftMarginPage, &Answers::left_margin},
    {kSetupNumberTopPage, &Answers::number_from_top},
    {kSetupNumberBottomPage, &Answers::number_from_bottom},
    {kSetupNumberRightPage, &Answers::number_from_right},
    {kSetupNumberLeftPage, &Answers::number_from_left},
    {kSetupLineNumbersPage, &Answers::line_number_distance},
    {kSetupHeaderDistancePage, &Answers::header_margin},
    {kSetupFooterDistancePage, &Answers::footer_margin},
    {kSetupTimestampLeftPage, &Answers::stamp_from_left},
    {kSetupTimestampRightPage, &Answers::stamp_from_right},
    {kSetupBoxThicknessPage, &Answers::box_thickness},
    {kSetupBoxDoubleLinesPage, &Answers::box_separation},
    {kSetupQaDistancePage, &Answers::symbol_distance},
    {kSetupQaIndentPage, &Answers::symbol_indent},
    {kSetupContinuationPage, &Answers::continuation_indent},
    {kSetupSpeakerIndentPage, &Answers::speaker_indent},
    {kSetupSpeakerMarginPage, &Answers::speaker_margin},
    {kSetupParentheticalIndentPage, &Answers::parenthetical_indent},
    {kSetupParentheticalMarginPage, &Answers::parenthetical_margin},
};

/// The page of a menu's choice. The menu offers the following one next time.
template <class Pages>
int TakeChoice(const Pages& pages, int& choice) {
  const int count = static_cast<int>(pages.size());
  const int taken = std::clamp(choice, 0, count - 1);
  choice = (taken + 1) % count;
  return pages[static_cast<std::size_t>(taken)];
}

int PageAfterStampRate(Answers::Stamps stamps) {
  using enum Answers::Stamps;
  if (stamps == kNever) return kSetupBoxPage;
  const bool of_chosen = stamps == kEveryChosenLine || stamps == kFirstChosenLine;
  return of_chosen ? kSetupTimestampParagraphsPage : kSetupTimestampKindPage;
}

}  // namespace

int SetupRoute::Next(int page, const SetupAnswers& answers) {
  constexpr auto kNone = Answers::Alignment::kNone;
  switch (page) {
    case kSetupTopicsPage:
      if (!pitch_is_set && section != kFinished) return kSetupPitchPage;
      [[fallthrough]];
    case kSetupPitchPage:
      return TakeChoice(kSections, section);
    case kSetupPaperSizePage:
      return answers.paper == Answers::Paper::kOther ? kSetupPaperLengthPage : kSetupTopMarginPage;
    case kSetupLeftMarginPage:
    case kSetupLineNumbersPage:
    case kSetupBoxDoubleLinesPage:
    case kSetupParentheticalMarginPage:
      return kSetupTopicsPage;
    case kSetupNumberPlacePage:
      return answers.NumberIsAtTop() ? kSetupNumberTopPage : kSetupNumberBottomPage;
    case kSetupNumberTopPage:
    case kSetupNumberBottomPage:
      if (answers.NumberIsOnRight()) return kSetupNumberRightPage;
      return answers.NumberIsOnLeft() ? kSetupNumberLeftPage : kSetupLineCountPage;
    case kSetupNumberRightPage:
      return kSetupLineCountPage;
    case kSetupHeaderPlacePage:
      return answers.header == kNone ? kSetupFooterPlacePage : kSetupHeaderNumberedPage;
    case kSetupFooterPlacePage:
      return answers.footer == kNone ? kSetupTopicsPage : kSetupFooterDistancePage;
    case kSetupFooterTextPage:
      footer_line = footer_line < answers.footer_lines.size() ? footer_line + 1 : 0;
      return footer_line > 0 ? kSetupFooterTextPage : kSetupTopicsPage;
    case kSetupTimestampRatePage:
      return PageAfterStampRate(answers.stamps);
    case kSetupTimestampSidePage:
      return answers.stamps_on_right ? kSetupTimestampRightPage : kSetupTimestampLeftPage;
    case kSetupTimestampLeftPage:
      return kSetupBoxPage;
    case kSetupBoxPage:
      return answers.box.left == 0 ? kSetupTopicsPage : kSetupBoxThicknessPage;
    case kSetupParagraphsPage:
      return TakeChoice(kParagraphKinds, paragraph_kind);
    case kSetupQaSymbolsPage:
      return answers.labels == Answers::Labels::kOther ? kSetupQuestionLabelPage
                                                       : kSetupQaDistancePage;
    case kSetupContinuationPage:
    case kSetupQuestionByLinePage:
      return kSetupParagraphsPage;
    default:
      return page + 1;
  }
}

int SetupRoute::Previous(int page) {
  if (const auto first = std::ranges::find(kSections, page); first != kSections.end()) {
    section = static_cast<int>(first - kSections.begin());
    return kSetupTopicsPage;
  }
  switch (page) {
    case kSetupTopicsPage:
      return page;
    case kSetupFooterPlacePage:
      return Previous(kSetupHeaderPlacePage);
    case kSetupTopMarginPage:
      return kSetupPaperSizePage;
    case kSetupNumberTopPage:
    case kSetupNumberBottomPage:
    case kSetupNumberRightPage:
    case kSetupNumberLeftPage:
    case kSetupLineCountPage:
      return kSetupNumberPlacePage;
    case kSetupTimestampKindPage:
    case kSetupTimestampLeftPage:
    case kSetupTimestampRightPage:
    case kSetupBoxPage:
      return kSetupTimestampRatePage;
    case kSetupQaDistancePage:
      return kSetupQaSymbolsPage;
    case kSetupSpeakerIndentPage:
    case kSetupParentheticalIndentPage:
      return kSetupParagraphsPage;
    case kSetupFooterTextPage:
      if (footer_line == 0) return kSetupFooterDistancePage;
      --footer_line;
      return page;
    default:
      return page - 1;
  }
}

Measure* FindMeasureOfPage(SetupAnswers& answers, int page) {
  for (const auto& [id, measure] : kMeasures) {
    if (id == page) return &(answers.*measure);
  }
  return nullptr;
}

}  // namespace quorvex
