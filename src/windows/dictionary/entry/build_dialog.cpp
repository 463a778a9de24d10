#include "windows/dictionary/entry/build_dialog.h"

#include <QApplication>
#include <QFile>
#include <QListWidget>
#include <QTimer>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dialog_ids/dictionary.h"
#include "settings/user_set.h"
#include "string_ids/dictionary.h"
#include "translation/session/machine_bookmark.h"
#include "windows/frame/help_pages.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/file_picker.h"
#include "windows/writers/strokes/enter_steno_dialog.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

using namespace dlg::build_dictionary;

constexpr std::chrono::milliseconds kLookAtWriter{250};
constexpr std::string_view kMoreListsPage = "WordLists/index.html";

int& SavedPlace() { return GetUserSet().settings.edit.build_pos; }
LayoutId UsersLayout() { return GetUserSet().settings.translation.writer_language; }

/// An installation may come with a word list of its own.
Result ReadOwnList(std::string& words) {
  const std::filesystem::path file = StoredPath("Build.txt", GetUserSet().program_folder());
  if (PathExists(file)) return ReadWholeFile(file, words);
  QFile built_in(QStringLiteral(":/dictionary/build.txt"));
  if (built_in.open(QIODevice::ReadOnly)) words = built_in.readAll().toStdString();
  return Result::Ok();
}

std::unique_ptr<CWriter> OpenWriter() {
  // Two readers of one port would share the strokes, and the record would lose some.
  if (GetMainFrame() && GetMainFrame()->IsTranslating()) return nullptr;
  return CreatePracticeWriter(GetUserSet());
}

}  // namespace

CBuildDlg::CBuildDlg(CDixDoc& dictionary, std::string words, std::unique_ptr<CWriter> writer,
                     QWidget* parent)
    : CDialogExt(dlg::kBuildDictionary, parent),
      dictionary_(dictionary),
      list_(std::move(words), static_cast<std::size_t>(SavedPlace())),
      writer_(std::move(writer)) {
  SetCaptionIcon(cmd::kBuildDictionary);
  if (KeysAt(GetUserSet().settings.translation.automark_stroke, 0).IsEmpty()) {
    SetText(kHint,
            tr("Write the word and press 5: you have no automark stroke that would store it."));
  }
  ConnectButtons();
  ListenToWriter();
  ShowWord();
  FocusControl(kNext);
}

CBuildDlg::~CBuildDlg() {
  if (!writer_) return;
  writer_->SetOnStroke({});
  RetireWriter(std::move(writer_));
}

void CBuildDlg::ConnectButtons() {
  for (std::size_t i = 0; i < BuildList::kSuggestions; ++i) {
    OnClick(kTake1 + static_cast<int>(i), [this, i] {
      AcceptSteno({UsersLayout(), StenoTextToKeys(list_.word().outlines[i], UsersLayout())});
    });
  }
  OnClick(kByHand, [this] {
    // Users without an automark stroke store what they have written with this button.
    const auto strokes = AskForStrokes(this, StenoOutline{UsersLayout(), written_});
    if (strokes) AcceptSteno(*strokes);
  });
  OnClick(kNext, [this] {
    list_.ReadNextWord();
    ShowWord();
  });
  OnClick(kBack, [this] {
    list_.StepBack();
    ShowWord();
  });
  OnClick(kRestart, [this] {
    if (ShowAlert(str::kRestartDictionaryBuild, Buttons::kYesNo) != Answer::kYes) return;
    list_.Restart();
    ShowWord();
  });
  OnClick(kBrowse, [this] { Browse(); });
  OnClick(kMoreLists, [] { OpenInBrowser(FindDocumentation(kMoreListsPage)); });
  EnableControl(kMoreLists, !FindDocumentation(kMoreListsPage).empty());
}

void CBuildDlg::ListenToWriter() {
  if (!writer_) return SetText(kWriterState, tr("No writer is at hand."));
  writer_->SetOnStroke([this] {
    for (TimedStroke written; writer_->GetStroke(written);) {
      // While a question about this word is open, strokes are dropped: they would be taken for the
      // next word.
      if (QApplication::activeModalWidget() == this) OnStroke(written.stroke);
    }
  });
  auto* timer = new QTimer(this);
  connect(timer, &QTimer::timeout, this, [this] {
    const std::string trouble = writer_->trouble();
    SetText(kWriterState, trouble.empty() ? QString() : tr("Writer: %1").arg(ToQt(trouble)));
  });
  timer->start(kLookAtWriter);
}

void CBuildDlg::OnStroke(const StenoStroke& stroke) {
  if (stroke.keys.IsEmpty()) return;
  const TranslationSettings& special = GetUserSet().settings.translation;
  const std::string keys = KeyBytes(stroke.keys);
  if (keys == special.automark_stroke) {
    AcceptSteno({UsersLayout(), written_});
  } else if (keys == special.partition_stroke) {
    ClearStrokes();
  } else if (keys == special.stitchmode_stroke) {
    list_.StepBack();
    ShowWord();
  } else {
    written_ += keys;
    Control<QListWidget>(kStrokes).addItem(ToQt(StrokeToStenoText(stroke, StenoForm::kTape)));
    Control<QListWidget>(kStrokes).scrollToBottom();
  }
}

void CBuildDlg::ClearStrokes() {
  written_.clear();
  Control<QListWidget>(kStrokes).clear();
}

void CBuildDlg::ShowWord() {
  ClearStrokes();
  if (is_own_list_) SavedPlace() = static_cast<int>(list_.place());
  const BuildList::Word word = list_.word();
  SetText(kWord, word.text);
  for (int i = 0; const std::string& outline : word.outlines) SetText(kOutline1 + i++, outline);
  if (list_.IsDone()) accept();
}

void CBuildDlg::AcceptSteno(const StenoOutline& outline) {
  if (outline.keys.empty()) return;
  StoreBuiltWord(dictionary_, GetText(kWord), outline.layout, outline.keys);
  list_.ReadNextWord();
  ShowWord();
}

void CBuildDlg::Browse() {
  CFilePicker picker(CFilePicker::kOpen, "txt", {}, CFilePicker::kFileMustExist,
                     "Text files (*.txt)|*.txt||", this);
  if (!RunDialog(picker)) return;
  std::string words;
  const Result read = ReadWholeFile(picker.GetFilePath(), words);
  if (!read) return ShowExceptionMessage("", read);
  list_ = BuildList(std::move(words));
  is_own_list_ = false;
  ShowWord();
}

void BuildDictionary(CDixDoc& dictionary, QWidget* parent) {
  std::string words;
  const Result read = ReadOwnList(words);
  if (!read) return ShowExceptionMessage("", read);
  RunDialog(CBuildDlg(dictionary, std::move(words), OpenWriter(), parent));
}

}  // namespace quorvex
