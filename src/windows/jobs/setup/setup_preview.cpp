#include "windows/jobs/setup/setup_preview.h"

#include <QScrollBar>

#include "core/time/time_text.h"
#include "jobs/setup/setup_sample.h"
#include "layout/layout_options.h"
#include "string_ids/settings.h"
#include "string_ids/setup.h"
#include "windows/frame/main_frame.h"

namespace quorvex {
namespace {

bool IsAboutColloquy(int page_id) {
  return page_id >= str::kSetupSpeakerIndentPage && page_id <= str::kSetupParentheticalMarginPage;
}

int MagnificationOf(int page_id) {
  switch (page_id) {
    case str::kSetupLineNumbersPage:
      return 3;
    case str::kSetupBoxThicknessPage:
    case str::kSetupBoxDoubleLinesPage:
      return 5;
    case str::kSetupQaDistancePage:
    case str::kSetupQaIndentPage:
    case str::kSetupContinuationPage:
    case str::kSetupSpeakerIndentPage:
    case str::kSetupSpeakerMarginPage:
    case str::kSetupParentheticalIndentPage:
    case str::kSetupParentheticalMarginPage:
      return 2;
    default:
      return 1;
  }
}

}  // namespace

SetupPreview::SetupPreview(CMainFrame& frame)
    : frame_(frame),
      was_in_full_screen_(frame.IsInFullScreen()),
      window_(sample_, str::kSetupSampleTitle, TranscriptSample::Place::kRightHalf) {
  FillSetupSample(sample_, GetUserSet().settings.document, true);
  QObject::connect(&window_, &TranscriptSample::Resized, &window_, [this] { Zoom(); });
  if (!was_in_full_screen_) frame_.ToggleFullScreen();
}

SetupPreview::~SetupPreview() {
  if (frame_.IsInFullScreen() != was_in_full_screen_) frame_.ToggleFullScreen();
  GetUserSet().RebuildDerived();  // restores the user's own style of clock times
}

void SetupPreview::Show(const SetupAnswers& answers, int page_id) {
  page_id_ = page_id;
  if (FindSetupProblem(answers) == 0) {
    const DocumentSettings settings = WriteSetupAnswers(answers, GetUserSet().settings.document);
    SetClockStyle(static_cast<HourRange>(settings.hour_range));
    FillSetupSample(sample_, settings, answers.header != SetupAnswers::Alignment::kNone);
  }
  Zoom();
}

void SetupPreview::Zoom() {
  constexpr int kTwipsAPixel = 14;  // for a zoom of 100 %, roughly
  // Pixels of the left margin that are scrolled out of sight on an enlarged page.
  constexpr int kLeftOut = 100;
  const PageLayout layout = MakeReadable(sample_.header().layout);
  const QSize room = window_.view().maximumViewportSize();
  const int whole_page = std::min(room.height() * 100 / (layout.page_length / kTwipsAPixel),
                                  room.width() * 100 / (layout.page_width / kTwipsAPixel));
  const int magnification = MagnificationOf(page_id_);
  window_.SetZoom(std::max(whole_page * magnification, 1));
  // Pages about colloquy also show by-lines, which aren't on the first page if that has few lines.
  window_.ScrollTo(IsAboutColloquy(page_id_) ? FindSampleColloquy(sample_) : CDocHandle(sample_));
  window_.view().horizontalScrollBar()->setValue(magnification > 1 ? kLeftOut : 0);
}

}  // namespace quorvex
