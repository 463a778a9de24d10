#include "windows/notes/read_notes_dialog.h"

#include <QDeadlineTimer>
#include <utility>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "dialog_ids/notes.h"
#include "document/files/job_files.h"
#include "document/files/reading_transcript.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/notes.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/folder_browser.h"
#include "windows/kit/style.h"
#include "windows/notes/notes_picker.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace dlg::read_notes;
using ReaderState = StoredNotesReader::State;

constexpr std::chrono::milliseconds kStepEvery{10};

std::string Filled(int id, std::string_view extra) {
  std::string text = LoadResString(id);
  ReplaceAll(text, "%s", extra);
  return text;
}

}  // namespace

CReadNotesDlg::CReadNotesDlg(std::unique_ptr<CWriter> writer, QWidget* parent)
    : CDialogExt(dlg::kReadNotes, parent), writer_(std::move(writer)), preview_(*writer_) {
  SetCaptionIcon(cmd::kReadNotes);
  bool& open_after_reading = GetUserSet().settings.translation.open_read_notes;
  SetChecked(kOpenAfterReading, open_after_reading);
  OnUserChange(kOpenAfterReading,
               [this, &open_after_reading] { open_after_reading = IsChecked(kOpenAfterReading); });
  SetChecked(kReadShadows);
  ShowControl(kReadShadows, DriverFor(writer_->options()) == WriterDriver::kPassport);
  OnUserChange(kFiles, [this] { OnFileChosen(); });
  OnUserChange(kName, [this] { SetDefaultButton(kRead); });
  OnDoubleClick(kFiles, [this] { BeginReading(); });
  OnClick(kRead, [this] { BeginReading(); });
  OnClick(kBrowse, [this] { Browse(); });
  OnClick(kNewSource, [this] { ChooseSource(); });
  FollowWriter();
  connect(&timer_, &QTimer::timeout, this, &CReadNotesDlg::Step);
  timer_.start(kStepEvery);
}

CReadNotesDlg::~CReadNotesDlg() {
  if (reader_) reader_->Stop();
  RetireWriter(std::move(writer_));
}

void CReadNotesDlg::reject() {
  if (!notes_) return CDialogExt::reject();
  if (reader_) reader_->Stop();
  EndReading(false);
}

void CReadNotesDlg::Step() {
  if (!notes_) FollowWriter();
  if (const auto lines = preview_->Step()) SetItems(kContents, *lines);
  if (notes_ && preview_->IsIdle()) ReadOn();
}

// --- What the writer holds

void CReadNotesDlg::FollowWriter() {
  const CWriter::State state = writer_->state();
  if (std::exchange(writer_state_, state) == state) return;
  if (state == CWriter::State::kReady) return ListFiles();
  const std::string& name = writer_->options().name;
  const std::string trouble = writer_->trouble();
  SetText(kStatus, state == CWriter::State::kConnecting
                       ? Filled(str::kConnectingToWriter, name)
                       : name + ": " + (trouble.empty() ? "not connected" : trouble));
  EnableControls();
}

void CReadNotesDlg::ListFiles() {
  std::vector<std::string> lines;
  for (const StoredNotes& notes : writer_->stored_notes()) lines.push_back(notes.line);
  SetItems(kFiles, lines);
  SetText(kStatus, lines.empty() ? LoadResString(str::kNoStoredNotes) : std::string());
  SetNumber(kFiles, lines.empty() ? -1 : 0);
  OnFileChosen();
}

void CReadNotesDlg::OnFileChosen() {
  SetItems(kContents, std::vector<AnyText>());
  const int row = GetNumber(kFiles);
  preview_->Want(row < 0 ? std::nullopt : std::optional<std::size_t>(row));
  EnableControls();
  SetDefaultButton(kRead);
}

/// Notes of a machine may also be in a folder, for example on its memory card.
void CReadNotesDlg::ChooseSource() {
  std::unique_ptr<CWriter> reader;
  if (writer_->options().mode != WriterMode::kFolder) {
    reader = CreateWriter(GetUserSet(), WriterMode::kFolder);
    if (!reader) return;
  }
  fs::path folder = (reader ? reader : writer_)->options().folder;
  if (!BrowseForFolder(this, folder)) return;
  if (reader) {
    RetireWriter(std::exchange(writer_, std::move(reader)));
    preview_.emplace(*writer_);
    writer_state_ = writer_->state();
  }
  writer_->SetFolder(folder);
  ListFiles();
}

// --- Reading

void CReadNotesDlg::Browse() {
  std::optional<fs::path> file = PickNotesFile(this, CFilePicker::kOpen, 0);
  if (file) SetText(kName, file->replace_extension());
  SetDefaultButton(kRead);
}

bool CReadNotesDlg::CanRead() const {
  return !notes_ && writer_state_ == CWriter::State::kReady && GetNumber(kFiles) >= 0;
}

std::optional<fs::path> CReadNotesDlg::AskForTarget() {
  std::string name = TrimBlanks(GetName(kName));
  if (name.empty() && (!AskForName(str::kEnterFileName, name) || name.empty())) {
    FocusControl(kName);
    return std::nullopt;
  }
  SetText(kName, NameToQt(name));
  if (!ToUpperCase(name).ends_with(".NOT")) name += ".not";
  fs::path path = StoredPath(name, GetUserSet().ResolveFolder("NOT"));
  // Whoever names a job means its notes, wherever these lie.
  if (const fs::path job = GetTranscriptOf(path); IsJob(job)) path = GetNotesOfJob(job);
  if (PathExists(path) && !ConfirmAppending()) return std::nullopt;
  return path;
}

void CReadNotesDlg::BeginReading() {
  const std::optional<fs::path> path = CanRead() ? AskForTarget() : std::nullopt;
  if (!path) return;
  SetText(kStatus, Filled(str::kReadingBrokenOff, "0"));
  NotesLease notes = DocumentRegistry::Get().notes.Open(*path);
  if (!notes) return;
  if (!notes->close_allowed) {
    ShowAlert(str::kNotAllStrokesCopied, Buttons::kOk,
              PathText(path->filename()) + " is being translated.");
    return;
  }
  if (CMainFrame* frame = GetMainFrame(); frame && IsChecked(kOpenAfterReading)) {
    frame->windows().Open(*path, DocumentKind::kNotes);
  }
  notes_ = std::move(notes);
  SetText(kStatus, '0' + LoadResString(str::kStrokesSuffix));
  EnableControls();
}

void CReadNotesDlg::ReadOn() {
  if (!reader_) {
    writer_->SetTargetNotesName(PathText(fs::path(notes_->path()).replace_extension()));
    // Shadows are stored for strokes counted from the start of the file, so they can't be added to
    // notes that have strokes already.
    writer_->SetReadShadows(IsChecked(kReadShadows) && notes_->GetStrokeCount() == 0);
    reader_.emplace(*writer_, GetNumber(kFiles), *notes_);
  }
  // A writer is busy after each step, but files in a folder aren't. So several strokes are read in
  // a turn.
  const QDeadlineTimer turn(kStepEvery);
  ReaderState state = reader_->Step();
  while (state == ReaderState::kReading && !writer_->IsBusy() && !turn.hasExpired()) {
    state = reader_->Step();
  }
  SetText(kStatus, std::to_string(reader_->strokes()) + LoadResString(str::kStrokesSuffix));
  if (state != ReaderState::kReading) EndReading(state == ReaderState::kDone);
}

void CReadNotesDlg::EndReading(bool is_whole) {
  NotesLease notes = std::exchange(notes_, {});
  const std::string count = std::to_string(reader_ ? reader_->strokes() : 0);
  const std::optional<int> expected = reader_ ? reader_->expected() : std::nullopt;
  const int before = reader_ ? reader_->first() : notes->GetStrokeCount();
  if (reader_) AddStoredStrokes(*notes, reader_->undecided());
  const std::string added = std::to_string(notes->GetStrokeCount() - before);
  reader_.reset();
  const bool is_written = notes->waiting() == 0 || notes->WriteWaiting();
  SetText(kStatus, is_whole && is_written ? added + LoadResString(str::kDoneSuffix)
                                          : Filled(str::kReadingBrokenOff, count));
  EnableControls();
  FocusControl(kFiles);
  SetDefaultButton(dlg::kCancel);
  if (!is_whole) {
    const std::string of_all = expected ? " of " + std::to_string(*expected) : std::string();
    ShowAlert(str::kNotesNotRead, Buttons::kOk, count + of_all + " strokes came");
  } else if (!is_written) {
    ShowAlert(str::kNotesNotWritten, Buttons::kOk, notes->trouble());
  }
  const fs::path job = GetTranscriptOf(notes->path());
  DocumentRegistry::Get().notes.Close(notes);
  // An open job shows its new words at once, and a closed one may be delivered as it is.
  OpenDocuments<CEngDoc>& transcripts = DocumentRegistry::Get().transcripts;
  auto closed = PathExists(job) ? transcripts.Open(job) : nullptr;
  for (const auto& transcript : std::vector(transcripts.all())) AddLastWords(*transcript);
  if (closed) transcripts.Close(closed);
}

// --- Controls

void CReadNotesDlg::SetDefaultButton(int id) { MakeDefault(Control<QPushButton>(id)); }

void CReadNotesDlg::EnableControls() {
  for (const int id : {kFiles, kName, kBrowse, kOpenAfterReading, kReadShadows}) {
    EnableControl(id, !notes_);
  }
  EnableControl(kRead, CanRead());
  EnableControl(kNewSource, !notes_);
}

void ReadNotesFromWriter(QWidget* parent) {
  CUserSet& user = GetUserSet();
  const auto device = static_cast<WriterDevice>(user.settings.translation.writer_reading_device);
  const WriterMode mode =
      device == WriterDevice::kFolder ? WriterMode::kFolder : WriterMode::kMemory;
  if (auto writer = CreateWriter(user, mode)) RunDialog(CReadNotesDlg(std::move(writer), parent));
}

}  // namespace quorvex
