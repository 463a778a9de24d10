#include "translation/session/division.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <memory>
#include <sstream>
#include <utility>

#include "audio/transcript/timecodes.h"
#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "dictionary/dix_doc.h"
#include "document/eng_doc.h"
#include "document/job/job_dictionaries.h"
#include "document/model/word_moves.h"
#include "settings/user_set.h"
#include "translation/session/division_files.h"
#include "translation/session/division_start.h"
#include "translation/session/session_host.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

constexpr int kMinuteMs = 60'000;
constexpr int kDay = kDayMs / kMinuteMs;

int MinuteOfDay() { return GetTimeOfDayMs() / kMinuteMs; }

int Interval(const CEngDoc& document) {
  return std::abs(document.user().settings.translation.division_interval);
}

/// "smith1007.qvx" for what was written from seven minutes past ten.
fs::path FileName(const CEngDoc& document, int minute) {
  char time[8];
  std::snprintf(time, sizeof time, "%02d%02d", minute / 60 % 24, minute % 60);
  CUserSet& user = GetUserSet();
  const std::string name = PathText(document.GetPath().stem()) + time;
  fs::path path = user.ResolveFolder("DIVISION", name + ".qvx");
  // Yesterday's division of the same minute stays.
  for (int i = 2; PathExists(path); ++i) {
    path = user.ResolveFolder("DIVISION", name + "-" + std::to_string(i) + ".qvx");
  }
  return path;
}

/// Where the division began that a crash has interrupted.
CDocHandle FindLastStart(CEngDoc& document) {
  CDocHandle start(document);
  start.SetBeforeParagraphStart();
  std::istringstream place(WStringToStdString(document.GetInfoString(DocInfoKey::kDivisionStart)));
  int id = 0;
  int index = 0;
  CParagraph* const paragraph = place >> id >> index ? document.GetParagraphById(id) : nullptr;
  if (paragraph == nullptr) return start;
  return {document, *paragraph, std::clamp(index, -1, paragraph->GetTextLength())};
}

}  // namespace

void Division::Start(const CDocHandle& end, bool after_crash) {
  start_.emplace(end);
  if (after_crash) *start_ = FindLastStart(document_);
  if (start_->IsAtParagraphTextStart()) start_->SetBeforeParagraphStart();
  RememberStart();
  minute_ = MinuteOfDay();
  const int interval = document_.user().settings.translation.division_interval;
  // Below 0 the divisions keep to the clock: at a quarter past, half past ...
  if (interval < 0) minute_ -= minute_ % -interval;
}

void Division::Check(const CDocHandle& end) {
  if (!start_) return;
  TellOfTrouble(false);
  int now = MinuteOfDay();
  // A time that is much earlier means that midnight has passed, a little earlier that the clock was
  // set.
  if (now < minute_ - kDay / 2) now += kDay;
  const int interval = Interval(document_);
  if (interval == 0 || now < minute_ + interval) return;
  const bool overlaps = document_.user().settings.translation.division_overlap;
  if (overlaps && start_->GetParagraphId() == end.GetParagraphId()) return;
  Write(end);
  minute_ = (minute_ + (now - minute_) / interval * interval) % kDay;
}

void Division::Finish(const CDocHandle& end) {
  if (start_ && start_->IsBefore(end)) Write(end);
  start_.reset();
  RememberStart();
  TellOfTrouble(true);
}

void Division::Write(const CDocHandle& end) {
  const TranslationSettings& settings = document_.user().settings.translation;
  auto files = std::make_shared<DivisionFiles>();
  files->path = FileName(document_, minute_);
  const DivisionStart start(*start_, settings.division_overlap);
  files->text = start.TakeTextTo(end);

  SessionRecorder* const recorder = host_.recorder();
  if (recorder != nullptr && recorder->IsRecording() &&
      GetUserSet().IsNamedFolderDefined("WAVREC")) {
    // Words are spoken a few seconds before they are written.
    constexpr int kLead = 5000;
    const int from = std::max(GetTimeOfSound(start.at()).elapsed - kLead, 0);
    const TimeShift shift{.relative = -from};
    files->audio = {recorder->GetRecordingName(), from, host_.GetAudioTime()};
    for (StoredParagraph& paragraph : files->text.paragraphs) {
      ParagraphTime& begin = paragraph.content.attributes.time;
      begin = shift.Apply(begin);
      for (ParagraphUnit& unit : paragraph.content.units) shift.ApplyTo(unit);
    }
  }
  CDixDoc* const dictionary = OpenJobDictionary(document_, 0, kOnlyInUse);
  if (settings.make_edit_info && dictionary != nullptr) {
    files->dictionary = dictionary->store().Snapshot();
  }
  writing_.push_back(std::async(std::launch::async, [files] { return files->Write(); }));
  MoveOn(end);
  host_.PlaySoundFile(GetUserSet().program_folder() / "Division.wav");
}

/// Divisions overlap a little, so that nobody has to guess what came before.
void Division::MoveOn(const CDocHandle& end) {
  *start_ = end;
  if (document_.user().settings.translation.division_overlap) {
    for (int i = 0; i < 2; ++i) start_->StepParagraph(false, false);
    start_->MoveToParagraphEnd();
  } else {
    for (int i = 0; i < 3; ++i) MoveWord(*start_, false);
  }
  RememberStart();
}

/// Keeps where the division begins in the transcript, for the session that follows a crash.
void Division::RememberStart() {
  const std::u16string place =
      start_ ? StdStringToWString(std::to_string(start_->GetParagraphId()) + ' ' +
                                  std::to_string(start_->GetCharIndex()))
             : std::u16string();
  if (place == document_.GetInfoString(DocInfoKey::kDivisionStart)) return;
  document_.SetInfoString(DocInfoKey::kDivisionStart, place);
  document_.EditHeaderKeepingLayout();  // the change log takes it with the header
}

void Division::StayBefore(const CDocHandle& end) {
  if (!start_ || start_->IsBefore(end)) return;
  MoveWord(*start_, false);
  if (start_->IsAtParagraphTextStart()) start_->SetBeforeParagraphStart();
  RememberStart();
}

void Division::TellOfTrouble(bool wait) {
  std::vector<Result> written;
  std::erase_if(writing_, [&](std::future<Result>& files) {
    if (!wait && files.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    written.push_back(files.get());
    return true;
  });
  // The pump goes on while the user reads.
  for (const Result& result : written) ShowExceptionMessage("", result);
}

}  // namespace quorvex
