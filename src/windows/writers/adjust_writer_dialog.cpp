#include "windows/writers/adjust_writer_dialog.h"

#include <QListWidget>
#include <QTimer>

#include "command_ids.h"
#include "dialog_ids/pickers.h"
#include "settings/user_set.h"
#include "string_ids/settings_pages.h"
#include "translation/session/machine_bookmark.h"
#include "writers/host_packets.h"
#include "writers/writer_factory.h"

namespace quorvex {
namespace {

using namespace dlg::adjust_writer;

constexpr int kListedStrokes = 9;
constexpr std::chrono::milliseconds kStateInterval{200};

QString DescribeState(const CWriter& writer) {
  const QString name = ToQt(writer.options().name);
  if (const std::string trouble = writer.trouble(); !trouble.empty()) {
    return name + ": " + ToQt(trouble);
  }
  const bool is_ready = writer.state() == CWriter::State::kReady;
  return ResourceText(is_ready ? str::kWriterListening : str::kWriterConnecting)
      .replace("%s", name);
}

void Repeat(QObject& owner, std::function<void()> step) {
  auto* timer = new QTimer(&owner);
  QObject::connect(timer, &QTimer::timeout, &owner, std::move(step));
  timer->start(kStateInterval);
}

}  // namespace

CWriterAdjDlg::CWriterAdjDlg(QWidget* parent) : CDialogExt(dlg::kAdjustWriter, parent) {
  SetCaptionIcon(cmd::kRealtime);
  OnClick(kClear, [this] { Control<QListWidget>(kStrokes).clear(); });
  OnClick(kReset, [this] { Connect(); });
  Repeat(*this, [this] { ShowState(); });
  Connect();
}

CWriterAdjDlg::~CWriterAdjDlg() { RetireWriter(std::move(writer_)); }

void CWriterAdjDlg::Connect() {
  RetireWriter(std::move(writer_));
  writer_ = CreatePracticeWriter(GetUserSet());
  if (writer_) {
    writer_->SetOnStroke([this] { ListStrokes(); });
    TakeHostStrokes(*writer_);
  }
  ShowState();
}

void CWriterAdjDlg::ListStrokes() {
  auto& list = Control<QListWidget>(kStrokes);
  for (TimedStroke timed; writer_ && writer_->GetStroke(timed);) {
    list.addItem(ToQt(StrokeToStenoText(timed.stroke, StenoForm::kTape)));
    if (list.count() > kListedStrokes) delete list.takeItem(0);
  }
  ShowState();
}

void CWriterAdjDlg::ShowState() { SetText(kState, writer_ ? DescribeState(*writer_) : QString()); }

void FormatWriterDisk(QWidget* parent) {
  std::unique_ptr<CWriter> writer = CreateWriter(GetUserSet(), WriterMode::kFormat);
  const auto is_at_work = [&] {
    return writer && (writer->state() == CWriter::State::kConnecting || writer->IsBusy());
  };
  if (is_at_work()) {
    CDialogExt waiting(dlg::kWriterAtWork, parent);
    Repeat(waiting, [&] {
      waiting.SetText(dlg::writer_at_work::kState, DescribeState(*writer));
      if (!is_at_work()) waiting.accept();
    });
    RunDialog(waiting);
  }
  RetireWriter(std::move(writer));
}

}  // namespace quorvex
