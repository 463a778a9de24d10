#include "windows/translation/translate_dialog.h"

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "settings/user_set.h"
#include "windows/kit/file_picker.h"

namespace quorvex {
namespace {

enum Control {
  kDictionaries = 61,
  kNotesName = 1122,
  kTextName = 1123,
  kUseInitialBlock = 1124,
  kNotes = 1125,
  kUseFinalBlock = 1126,
  kText = 1127,
  kMakeEditInfo = 1129,
  kPhonetic = 1131,
  kInitialBlock = 1136,
  kFinalBlock = 1137,
  kInitialBlockName = 1138,
  kFinalBlockName = 1139,
  kEnableOutput = 1218,
  kShowStatistics = 1219,
  kRecordAudio = 1258,
  kFirstMode = 1348,
  kLastMode = 1351,
  kUser = 1465,
  kDictionaryList = 1578,
  kWriterLine = 1737,
  kOutputLine = 1738,
  kShare = 1871,
  kStartStroke = 1897,
};

constexpr int kTextFilter = 133;
constexpr int kNotesFilter = 134;
constexpr int kRealtimePage = 6;

std::filesystem::path WithExtension(std::filesystem::path path, const char* extension) {
  return path.replace_extension(extension);
}

}  // namespace

CTranDlg::CTranDlg(const TranslationChoice& choice, const ProgramHost::Services& services,
                   QWidget* parent)
    : CDialogExt(189, parent), choice(choice), services_(services) {
  UserSettings& settings = GetUserSet().settings;
  SessionRecord& session = GetUserSet().session;
  TranslationSettings& translation = settings.translation;
  if (translation.real_time) this->choice.mode = TranslationMode::kRealtime;
  initial_block_ = translation.init_block;
  final_block_ = translation.final_block;

  SetCaptionIcon(cmd::kTranslateNotes);
  Bind(kUseInitialBlock, session.initial_block);
  Bind(kUseFinalBlock, session.final_block);
  Bind(kPhonetic, translation.steno_phonetic);
  Bind(kRecordAudio, translation.record_audio);
  Bind(kShowStatistics, translation.show_stats);
  Bind(kMakeEditInfo, translation.make_edit_info);
  Bind(kStartStroke, translation.start_stroke);
  Bind(kEnableOutput, this->choice.enable_output);
  Bind(kShare, this->choice.share);
  ShowValues();
  SetNumber(kFirstMode, static_cast<int>(this->choice.mode));

  OnClick(kNotes, [this] { PickNotes(); });
  OnClick(kText, [this] { PickText(); });
  OnClick(kInitialBlock, [this] { PickBlock(initial_block_, kInitialBlockName); });
  OnClick(kFinalBlock, [this] { PickBlock(final_block_, kFinalBlockName); });
  OnClick(kDictionaries, [this] { EditDictionaries(); });
  OnClick(kUser, [this] {
    services_.edit_user_settings(kRealtimePage);
    ShowUser();
  });
  for (int id = kFirstMode; id <= kLastMode; ++id) OnChange(id, [this] { OnModeChanged(); });

  EnableControl(kDictionaries, static_cast<bool>(services_.edit_job_dictionaries));
  SetText(kInitialBlockName, initial_block_);
  SetText(kFinalBlockName, final_block_);
  this->choice.dictionaries = DefaultJobDictionaries(GetUserSet(), this->choice.text);
  ShowFiles();
  ShowUser();
  OnModeChanged();
}

TranslationMode CTranDlg::Mode() const {
  return static_cast<TranslationMode>(GetNumber(kFirstMode));
}

void CTranDlg::OnModeChanged() {
  const bool realtime = Mode() == TranslationMode::kRealtime;
  const bool live = realtime || Mode() == TranslationMode::kVirtualRealtime;
  if (!realtime && IsChecked(kRecordAudio)) SetChecked(kRecordAudio, false);
  EnableControl(kRecordAudio, realtime);
  EnableControl(kUser, live && services_.edit_user_settings);
}

void CTranDlg::PickNotes() {
  // Live strokes go into notes that needn't be there yet.
  const bool realtime = Mode() == TranslationMode::kRealtime;
  CFilePicker picker(realtime ? CFilePicker::kSave : CFilePicker::kOpen, "not", {},
                     realtime ? CFilePicker::kCallerAsksAboutExisting : CFilePicker::kFileMustExist,
                     LoadResString(kNotesFilter), this);
  picker.SetTitle("Notes");
  picker.SetFolder("NOT");
  if (!picker.exec()) return;
  choice.notes = WithExtension(picker.GetFilePath(), ".not");
  choice.text = GetUserSet().ResolveFolder("JOB") / WithExtension(choice.notes.filename(), ".qvx");
  OnFilesChanged(choice.notes);
}

void CTranDlg::PickText() {
  CFilePicker picker(CFilePicker::kSave, "qvx", {}, CFilePicker::kCallerAsksAboutExisting,
                     LoadResString(kTextFilter), this);
  picker.SetTitle("Text");
  picker.SetFolder("JOB");
  if (!picker.exec()) return;
  choice.text = WithExtension(picker.GetFilePath(), ".qvx");
  if (choice.notes.empty()) {
    choice.notes =
        GetUserSet().ResolveFolder("NOT") / WithExtension(choice.text.filename(), ".not");
  }
  OnFilesChanged(choice.text);
}

void CTranDlg::OnFilesChanged(const std::filesystem::path& picked) {
  if (!dictionaries_changed_) {
    choice.dictionaries = DefaultJobDictionaries(GetUserSet(), choice.text);
  } else if (!choice.dictionaries.empty() && choice.dictionaries.front().name.empty()) {
    choice.dictionaries.front().name = PathText(picked.stem());
  }
  ShowFiles();
}

void CTranDlg::PickBlock(std::string& name, int label) {
  CFilePicker picker(CFilePicker::kOpen, "qvx", name, CFilePicker::kFileMustExist,
                     LoadResString(kTextFilter), this);
  picker.SetFolder("INCLUDE");
  name = picker.exec() ? picker.GetFileName() : std::string();
  SetText(label, name);
}

void CTranDlg::EditDictionaries() {
  std::vector<JobDictionaryRef> edited = choice.dictionaries;
  if (!services_.edit_job_dictionaries(edited)) return;
  choice.dictionaries = std::move(edited);
  dictionaries_changed_ = true;
  ShowFiles();
}

void CTranDlg::ShowFiles() {
  SetText(kNotesName, PathText(choice.notes.filename()));
  SetText(kTextName, PathText(choice.text.filename()));
  SetText(kDictionaryList, DescribeDictionaries(GetUserSet(), choice.dictionaries));
}

void CTranDlg::ShowUser() {
  const CUserSet& user = GetUserSet();
  SetText(kWriterLine, DescribeWriter(user));
  SetText(kOutputLine, DescribeOutput(user));
  EnableControl(kEnableOutput, !user.settings.translation.outputs.empty());
}

void CTranDlg::accept() {
  constexpr int kNoFile = 5026;
  if (choice.notes.empty() || choice.text.empty()) {
    ShowAlert(kNoFile);
    Mode() == TranslationMode::kRealtime ? PickText() : PickNotes();
    if (choice.notes.empty() || choice.text.empty()) return;
  }
  choice.mode = Mode();
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.real_time = choice.mode == TranslationMode::kRealtime;
  settings.init_block = initial_block_;
  settings.final_block = final_block_;
  CDialogExt::accept();
}

}  // namespace quorvex
