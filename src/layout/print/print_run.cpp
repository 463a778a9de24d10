#include "layout/print/print_run.h"

#include <algorithm>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/time_text.h"
#include "document/job/pending_globals.h"
#include "document/model/redaction.h"
#include "document/pages/pagination.h"
#include "layout/lay_out_page.h"
#include "layout/lines/line_parts.h"
#include "layout/pages/page_maker.h"
#include "layout/pages/running_paragraphs.h"
#include "layout/pages/running_text.h"
#include "layout/print/condensed_sheet.h"
#include "layout/print/cover_page.h"
#include "layout/print/multi_page_options.h"
#include "settings/files/settings_table.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

/// Takes the page layout from a settings file in the folder JOB. A file that isn't there changes
/// nothing.
void TakeLayoutFromFile(PageLayout& layout, CUserSet& user, const std::u16string& name) {
  const std::string file_name = GetFileNamePart(WStringToStdString(name));
  if (!IsPlainFileName(file_name)) return;
  const std::filesystem::path path = user.ResolveFolder("JOB", file_name);
  std::string text;
  if (!IsRegularFile(path) || !ReadWholeFile(path, text)) return;
  SettingsFile file = SettingsFile::Parse(text);
  UserSettings settings = user.settings;
  settings.document.page_layout = layout;
  ReadSettings(file, PartSet::All(), Reading::kReplace, settings);
  // No choice of looks may bring out what the transcript hides.
  const auto redact = layout.redact;
  layout = settings.document.page_layout;
  if (redact) layout.redact = redact;
}

PrintJob WithRoomForTimes(PrintJob job, const CEngDoc& document) {
  const PageLayout& layout = document.header().layout;
  const bool has_times = job.settings.print_timecodes != 0 && GetTimeLength(document) > 0;
  const bool on_right = layout.time_margin > layout.page_width / 2;
  if (IsMultiPage(job.settings) && has_times &&
      (on_right || layout.time_margin < layout.left_offset)) {
    MakeRoomForTimes(job.settings, on_right);
  }
  return job;
}

std::unique_ptr<CEngDoc> CopyForPrinting(CEngDoc& document, CUserSet& user,
                                         const PrintSettings& settings) {
  WaitForGlobalTask(document);
  auto copy = std::make_unique<CEngDoc>(user);
  TranscriptHeader header = document.header();
  if (IsMultiPage(settings)) {
    TakeLayoutFromFile(header.layout, user, settings.multi_set);
    header.layout.page_number_format =
        MakeReducedLayout(header.layout, settings).page_number_format;
  }
  copy->EditHeader() = std::move(header);
  copy->SetParagraphs(document.GetParagraphs());
  copy->SetPath(document.GetPath());
  copy->SetTimeOffset(document.time_offset());
  return copy;
}

/// Calls `visit` with the start and the position of every page, without laying any out.
template <class Visit>
void ForEachPage(CEngDoc& document, const LayoutOptions& options, Visit visit) {
  Pagination& pagination = document.pagination();
  std::optional<int> page;
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (!IsShown(document, options, *at)) continue;
    if (at->Next() && pagination.GetFirstLine(*at->Next()).abs_page == page) continue;
    const auto& lines = pagination.GetLines(*at);
    for (const DisplayLines::Line& line : lines) {
      const bool is_first = &line == &lines.front();
      const PagePosition position =
          is_first ? pagination.GetFirstLine(*at) : pagination.GetPosition(*at, line.start);
      if (position.abs_page == page) continue;
      page = position.abs_page;
      visit(TextPosition{at->GetId(), line.start},
            is_first ? pagination.GetFirstLine(FindFirstText(document, *at)) : position);
    }
  }
}

std::vector<std::u16string> GetLines(const Page& page, LineKind kind) {
  std::vector<std::u16string> lines;
  for (const PageLine& line : page.lines) {
    if (line.kind != kind) continue;
    std::u16string text = RunningText(line).text;
    text.erase(text.find_last_not_of(u' ') + 1);
    lines.push_back(std::move(text));
  }
  return lines;
}

}  // namespace

void ResetPrintDefaults(PrintSettings& settings) {
  settings.multi_print = kPrintFullSized;
  settings.copies = 1;
  settings.draft_mode = 0;
  settings.force_watermark = 0;
  settings.print_timecodes = 1;
  settings.excerpt = 0;
}

PrintRun::PrintRun(CEngDoc& document, CUserSet& user, PrintJob job, const TextMeasurer& measurer)
    : job_(WithRoomForTimes(std::move(job), document)),
      measurer_(measurer),
      document_(CopyForPrinting(document, user, job_.settings)),
      options_(PaperOptions(*document_, job_.settings, IsMultiPage(job_.settings))),
      copies_(std::max(job_.settings.copies, 1)) {
  fields_.job = GetJobValues(*document_);
  fields_.time = LocalTime(std::time(nullptr));
  index_.index().SetExcludedWords(document_->GetUserData(u"COMMON"));
  index_.index().SetCommonWords(user.List(SettingsList::kCommon));
  ChoosePages();
  BeginPrintRun();
  if (IsMultiPage(job_.settings) && user.List(SettingsList::kCoverPage).size() > 1) {
    phase_ = Phase::kCover;
  }
  if (IsEmpty()) phase_ = Phase::kDone;
}

PrintRun::~PrintRun() = default;

void PrintRun::ChoosePages() {
  auto& running = document_->Get<RunningParagraphs>();
  ForEachPage(*document_, options_, [&](const TextPosition& start, const PagePosition& at) {
    last_page_ = at;
    const PageName name = running.NamePage(*document_->GetParagraphById(start.paragraph), at.page);
    if (PageInRange(job_.pages, name.InRange()) && PageInRange(job_.volumes, at.volume) &&
        (job_.settings.excerpt == 0 || at.in_excerpt)) {
      chosen_.push_back(start);
    } else {
      is_whole_ = false;
    }
  });
}

/// Begins a copy. Each has an index and numbers of sheets of its own.
void PrintRun::BeginPrintRun() {
  phase_ = Phase::kPages;
  next_page_ = 0;
  fields_.sheet = 0;
  index_.index().Reset();
  index_.index().half_lines = options_.layout.military == 0;
}

std::optional<Sheet> PrintRun::NextSheet() {
  while (phase_ != Phase::kDone) {
    if (std::optional<Sheet> sheet = Step()) {
      ++sheets_done_;
      return sheet;
    }
  }
  return std::nullopt;
}

std::optional<Sheet> PrintRun::Step() {
  switch (phase_) {
    case Phase::kCover:
      phase_ = Phase::kPages;
      return MakeCoverPage(GetCoverText(*document_), CoverKind::kPrintout,
                           MakeReadable(document_->user().settings.document.page_layout),
                           measurer_);
    case Phase::kPages:
      if (next_page_ == chosen_.size()) break;
      if (job_.settings.multi_print != kPrintIndexOnly) return MakePagesSheet();
      TakePage();
      return std::nullopt;
    case Phase::kIndex:
      return MakeIndexSheet();
    default:
      return EndCopy();
  }
  phase_ = HasWordIndex(job_.settings) ? Phase::kIndex : Phase::kEndOfCopy;
  if (phase_ == Phase::kIndex) BeginIndex();
  return std::nullopt;
}

void PrintRun::BeginIndex() {
  ReadRunningLines(chosen_.back());
  if (job_.settings.multi_print == kPrintIndexOnly) {  // it belongs behind the whole transcript
    fields_.last_page = last_page_.page;
    index_.index().page_count = last_page_.abs_page;
  }
  // The index goes on counting, but behind a single page it begins with 1.
  if (fields_.last_page == 1) fields_.last_page = 0;
}

std::optional<Sheet> PrintRun::EndCopy() {
  if (++copies_done_ >= copies_) {
    phase_ = Phase::kDone;
    return std::nullopt;
  }
  BeginPrintRun();
  if (job_.two_sided && sheets_done_ % 2 == 1) return MakeBlankSheet();
  return std::nullopt;
}

Page PrintRun::LayOut(const TextPosition& start, const LayoutOptions& options) {
  CDocHandle at(*document_);
  MoveTo(at, start);
  return LayOutPage(at, options, measurer_);
}

Page PrintRun::TakePage() {
  Page page = LayOut(chosen_[next_page_++], options_);
  if (HasWordIndex(job_.settings)) AddPage(index_.index(), page);
  fields_.last_page = page.position.page;
  ++pages_done_;
  return page;
}

/// A sheet may quote the header and footer of a page, also where the page is printed without them.
void PrintRun::ReadRunningLines(const TextPosition& start) {
  if (job_.settings.multi_hdr_ftr.empty()) return;
  LayoutOptions whole = options_;
  whole.headers = whole.footers = true;
  const Page page = LayOut(start, whole);
  fields_.header_lines = GetLines(page, LineKind::kHeader);
  fields_.footer_lines = GetLines(page, LineKind::kFooter);
}

SheetStyle PrintRun::GetStyle() const {
  const bool is_back = sheets_done_ % 2 == 1;
  return {job_.settings, options_.layout, measurer_,
          is_back && job_.settings.multi_marg == kDuplexedMargin};
}

Sheet PrintRun::MakeBlankSheet() const {
  Sheet sheet;
  sheet.width = options_.layout.page_width;
  sheet.height = options_.layout.page_length;
  return sheet;
}

Sheet PrintRun::MakePagesSheet() {
  if (!IsMultiPage(job_.settings)) {
    Sheet sheet = MakeBlankSheet();
    Page page = TakePage();
    // One that is longer than its paper becomes smaller as a whole, so that printers and PDFs
    // agree.
    SheetPlace place{.sheet_height = sheet.height};
    place.scale_x = place.scale_y = std::min(1.0, static_cast<double>(sheet.height) / page.height);
    sheet.pages.push_back({std::move(page), place});
    return sheet;
  }
  ReadRunningLines(chosen_[next_page_]);
  std::vector<Page> pages;
  while (pages.size() < CountPagesOnSheet(job_.settings) && next_page_ < chosen_.size()) {
    pages.push_back(TakePage());
  }
  ++fields_.sheet;
  fields_.first_page = pages.front().position.page;
  return MakeCondensedSheet(std::move(pages), fields_, GetStyle());
}

Sheet PrintRun::MakeIndexSheet() {
  ++fields_.sheet;
  fields_.first_page = ++fields_.last_page;
  Sheet sheet = index_.PrintWordIndex(fields_, GetStyle());
  if (index_.index().IsEmpty()) phase_ = Phase::kEndOfCopy;
  return sheet;
}

}  // namespace quorvex
