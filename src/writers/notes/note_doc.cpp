#include "writers/notes/note_doc.h"

#include <algorithm>
#include <utility>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/net/network_thread.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "string_ids/core.h"
#include "writers/notes/waiting_strokes.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::chrono::seconds kNextTry{5};
constexpr std::chrono::minutes kNextQuestion{1};
constexpr int kLongestEntry = 12;

constexpr std::string_view kPntKeys = "!#^+SZTKPWHRAO~*EUFRPBLGTSDZ";
constexpr std::size_t kPntRecordSize = 24;
constexpr std::size_t kPntKeyBytes = kPntKeys.size() / 2;

std::string ReadShadows(const fs::path& notes) {
  std::string shadows;
  return ReadWholeFile(StoredPath(SetFileExtension(PathText(notes), "pnt")), shadows) ? shadows
                                                                                      : "";
}

}  // namespace

CNoteDoc::~CNoteDoc() {
  if (!waiting_.empty() && !WriteWaiting()) {
    WriteLog(std::to_string(waiting_.size()) + " strokes could not be written to the notes.");
  }
}

bool CNoteDoc::OnOpenDocument(const fs::path& path) {
  auto file = std::make_unique<StrokeFile>();
  bool is_notes = true;
  const Result opened = file->Open(path, is_notes);
  if (!is_notes) {
    ShowAlert(str::kNotOurFile, Buttons::kOk, PathText(path));
    return false;
  }
  if (!opened) {
    ShowExceptionMessage("", opened);
    return false;
  }
  file_ = std::move(file);
  path_ = path;
  companion_ = ReadShadows(path);
  ReturnWaitingStrokes(*this);
  return true;
}

bool CNoteDoc::OnCloseDocument() {
  if (!close_allowed) return false;
  const bool was_asking = std::exchange(asking_, true);
  const bool may_close = AskAtClosing();
  asking_ = was_asking;
  if (may_close) file_ = nullptr;
  return may_close;
}

bool CNoteDoc::AskAtClosing() {
  while (!waiting_.empty() && !WriteWaiting()) {
    const int answer = Prompts::Get().ShowText(
        std::to_string(waiting_.size()) + " strokes of " + PathText(path_.filename()) +
            " could not be written: " + trouble_ + "\n|01|&Try again|&Other file|&Give them up",
        Buttons::kOwnLabels);
    if (answer == 2) {
      WriteLog(std::to_string(waiting_.size()) + " strokes of the notes were given up.");
      waiting_.clear();
    } else if (answer == 1) {
      AskForNewPlace();
    } else if (answer != 0 || !WriteWaiting()) {
      return false;
    }
  }
  return true;
}

// --- Strokes

int CNoteDoc::GetStrokeCount() const { return file_ ? file_->Count() + waiting() : 0; }

bool CNoteDoc::ReadStroke(int index, TimedStroke& stroke) const {
  if (index < 0 || index >= GetStrokeCount()) return false;
  const int in_file = file_->Count();
  StrokeRecord record;
  if (index >= in_file) {
    record = waiting_[index - in_file];
  } else if (!file_->Read(index, record)) {
    return false;
  }
  stroke = FromStrokeRecord(record);
  return true;
}

std::vector<TimedStroke> CNoteDoc::ReadStrokes(int first, int count) const {
  if (!file_ || first < 0 || count <= 0) return {};
  std::vector<StrokeRecord> records(count);
  records.resize(file_->Read(first, std::span(records)));
  std::vector<TimedStroke> strokes(records.size());
  std::ranges::transform(records, strokes.begin(), FromStrokeRecord);
  for (TimedStroke unwritten; waiting() > 0 && std::ssize(strokes) < count &&
                              ReadStroke(first + static_cast<int>(strokes.size()), unwritten);) {
    strokes.push_back(unwritten);
  }
  return strokes;
}

Result CNoteDoc::AppendStrokes(std::span<const TimedStroke> strokes) {
  const std::string name = PathText(path_.filename());
  if (!file_) return Result::Failure("No notes are open.");
  if (!close_allowed) return Result::Failure(name + " is being translated.");
  std::vector<StrokeRecord> records(strokes.size());
  std::ranges::transform(strokes, records.begin(), ToStrokeRecord);
  ++revision_;
  Result result = waiting_.empty() || WriteWaiting() ? Result::Ok() : Result::Failure(trouble_);
  if (result) file_->Write(file_->Count(), records, result);
  return result ? result
                : Result::Failure(name + " could not be written: " + result.reason() + '.');
}

void CNoteDoc::AppendStroke(const TimedStroke& stroke) {
  // Shadows come from the writer together with the first strokes, when the notes are open already.
  if (GetStrokeCount() == 0) companion_ = ReadShadows(path_);
  ++revision_;
  waiting_.push_back(ToStrokeRecord(stroke));
  if (!WriteWaiting()) OnTrouble();
}

bool CNoteDoc::WriteStroke(int index, const TimedStroke& stroke) {
  const int count = GetStrokeCount();
  if (!file_ || index < 0 || index > count) return false;
  if (index == count) {
    AppendStroke(stroke);
    return true;
  }
  ++revision_;
  const StrokeRecord record = ToStrokeRecord(stroke);
  const int in_file = file_->Count();
  if (index >= in_file) {
    waiting_[index - in_file] = record;
    return true;
  }
  Result failure;
  return file_->Write(index, {&record, 1}, failure) == 1;
}

void CNoteDoc::TruncateStrokes(int count) {
  if (!file_ || count < 0) return;
  ++revision_;
  const int in_file = file_->Count();
  if (count < in_file) file_->Truncate(count);
  waiting_.resize(std::clamp(count - in_file, 0, waiting()));
}

// --- Strokes that can't be written

bool CNoteDoc::WriteWaiting() {
  if (!file_) return waiting_.empty();
  Result failure;
  const std::size_t written = file_->Write(file_->Count(), waiting_, failure);
  waiting_.erase(waiting_.begin(), waiting_.begin() + written);
  trouble_ = failure.reason();
  if (waiting_.empty()) warned_ = false;
  return waiting_.empty();
}

/// The question comes when the present work is done: a pass of the translation isn't stopped by it.
/// It comes once; the status bar tells for as long as the trouble lasts.
void CNoteDoc::OnTrouble() {
  TryLater();
  if (std::exchange(warned_, true)) return;
  WriteLog("Notes can't be written: " + trouble_);
  Post::Get().Send([this, alive = std::weak_ptr(alive_)] {
    if (alive.expired() || std::exchange(asking_, true)) return;
    AskAboutTrouble();
    if (!alive.expired()) asking_ = false;
  });
}

void CNoteDoc::TryLater() {
  if (std::exchange(trying_later_, true)) return;
  PostAfter(kNextTry, [this, alive = std::weak_ptr(alive_)] {
    if (alive.expired()) return;
    trying_later_ = false;
    if (!WriteWaiting()) OnTrouble();
  });
}

void CNoteDoc::AskAboutTrouble() {
  const std::weak_ptr alive = alive_;
  while (!WriteWaiting()) {
    const int answer = Prompts::Get().ShowText(
        "Steno notes can't be written to " + PathText(path_) + ": " + trouble_ +
            "\nUntil they can be, the strokes are only in memory and would be lost with the "
            "program. Make room, or go on in a file on another disk.\n|01|&Try again|&Other file",
        Buttons::kOwnLabels);
    if (alive.expired() || answer < 0) return;
    if (answer == 1 && AskForNewPlace()) return;
    if (alive.expired()) return;
    if (answer == 0 && !WriteWaiting()) return WarnAgainLater();
  }
}

/// Whoever is asked first has to make room, or wants to end the job.
void CNoteDoc::WarnAgainLater() {
  PostAfter(kNextQuestion, [this, alive = std::weak_ptr(alive_)] {
    if (!alive.expired()) warned_ = false;
  });
}

bool CNoteDoc::AskForNewPlace() {
  const std::weak_ptr alive = alive_;
  std::string text = PathText(path_);
  if (!AskForName(str::kEnterFileName, text) || alive.expired()) return false;
  if (!ToUpperCase(text).ends_with(".NOT")) text += ".not";
  const Result moved = MoveTo(StoredPath(text, path_.parent_path()));
  ShowExceptionMessage("", moved);
  return static_cast<bool>(moved);
}

Result CNoteDoc::MoveTo(const fs::path& path) {
  if (!file_) return Result::Failure("No notes are open.");
  std::error_code ignored;
  if (fs::exists(path, ignored)) {
    return Result::Failure(PathText(path) + " exists already. Please choose another name.");
  }
  std::vector<StrokeRecord> strokes(file_->Count());
  const bool is_whole = file_->Read(0, strokes) == strokes.size();
  if (!is_whole) {
    // The old disk is gone. What it holds stays there, and the record goes on from here.
    WriteLog("The strokes in " + PathText(path_) + " can't be read; new ones go on elsewhere.");
    strokes.clear();
  }
  strokes.insert(strokes.end(), waiting_.begin(), waiting_.end());

  auto file = std::make_unique<StrokeFile>();
  bool is_notes = true;
  Result result = file->Open(path, is_notes);
  if (result && file->Write(0, strokes, result) < strokes.size()) fs::remove(path, ignored);
  if (!result) return result;
  if (!is_whole) KeepContinuation(path_, path);
  file_ = std::move(file);
  path_ = path;
  waiting_.clear();
  warned_ = false;
  if (on_moved) on_moved();
  return Result::Ok();
}

// --- What belongs to a stroke

std::string CNoteDoc::GetPntKeyRow(int index, std::vector<std::uint8_t>& values) const {
  if (index < 0) return {};
  const std::size_t place = kPntRecordSize * index;
  if (companion_.size() <= place + kPntKeyBytes) return {};
  std::string row;
  values.resize(kPntKeys.size());
  for (std::size_t key = 0; key < kPntKeys.size(); ++key) {
    const auto pair = static_cast<std::uint8_t>(companion_[place + key / 2]);
    values[key] = key % 2 == 0 ? pair >> 4 : pair & 0x0F;
    row += values[key] != 0 ? kPntKeys[key] : ' ';
  }
  return row;
}

std::string CNoteDoc::TranslationAt(int index, int& covered, bool& from_job,
                                    StrokeDictionary& dictionary) const {
  if (covered >= 2) {
    --covered;
    return {};
  }
  StenoOutline outline;
  for (const TimedStroke& next : ReadStrokes(index, kLongestEntry)) {
    if (outline.keys.empty()) outline.layout = next.stroke.layout;
    if (next.stroke.layout != outline.layout) break;
    AppendKeys(outline.keys, next.stroke.keys);
  }
  StrokeDictionary::Found found = dictionary.FindLongest(outline);
  covered = found.strokes;
  if (found.from_job) from_job = true;
  return std::move(found.text);
}

}  // namespace quorvex
