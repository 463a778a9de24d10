#include "windows/translation/translate_dialog.h"

#include <utility>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "dialog_ids/translation.h"
#include "document/files/job_files.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/translation.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/closing_block.h"
#include "translation/session/live_mark.h"
#include "translation/session/output_of_last_job.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/job_dictionary_editor.h"
#include "windows/frame/services/settings_editor.h"
#include "windows/kit/file_picker.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

using namespace dlg::translate;

/// A file that is there is found whatever the letter case of its ending.
std::filesystem::path WithExtension(std::filesystem::path path, const char* extension) {
  return StoredPath(PathText(path.replace_extension(extension)));
}

}  // namespace

CTranDlg::CTranDlg(const TranslationChoice& choice, QWidget* parent)
    : CDialogExt(dlg::kTranslate, parent), choice(choice) {
  UserSettings& settings = GetUserSet().settings;
  SessionRecord& session = GetUserSet().session;
  TranslationSettings& translation = settings.translation;
  if (translation.real_time) this->choice.mode = TranslationMode::kRealtime;
  earlier_notes_ = choice.notes;
  initial_block_ = translation.init_block;
  final_block_ = translation.final_block;

  SetCaptionIcon(cmd::kTranslateNotes);
  Bind(kUseFinalBlock, session.final_block);
  Bind(kPhonetic, translation.steno_phonetic);
  Bind(kRecordAudio, translation.record_audio);
  Bind(kShowStatistics, translation.show_stats);
  Bind(kMakeEditInfo, translation.make_edit_info);
  Bind(kStartStroke, translation.start_stroke);
  Bind(kEnableOutput, this->choice.enable_output);
  Bind(kShare, this->choice.share);
  ShowValues();
  records_audio_ = translation.record_audio;
  OnUserChange(kRecordAudio, [this] { records_audio_ = IsChecked(kRecordAudio); });
  SetNumber(kFirstMode, static_cast<int>(this->choice.mode));
  SetChecked(kUseInitialBlock, session.initial_block);

  OnClick(kNotes, [this] { PickNotes(); });
  OnClick(kText, [this] { PickText(); });
  OnClick(kInitialBlock, [this] { PickBlock(initial_block_, kInitialBlockName); });
  OnClick(kFinalBlock, [this] { PickBlock(final_block_, kFinalBlockName); });
  OnClick(kDictionaries, [this] { EditDictionaries(); });
  OnClick(kUser, [this] { EditUser(); });
  for (int id = kFirstMode; id <= kLastMode; ++id) OnChange(id, [this] { OnModeChanged(); });

  EnableControl(kDictionaries, FindService<JobDictionaryEditor>() != nullptr);
  ShowBlocks();
  ShowUser();
  OnModeChanged();
}

void CTranDlg::OfferQuickTran() {
  SetNumber(kFirstMode, static_cast<int>(TranslationMode::kQuickTran));
}

TranslationMode CTranDlg::Mode() const {
  return static_cast<TranslationMode>(GetNumber(kFirstMode));
}

void CTranDlg::OnModeChanged() {
  const bool realtime = Mode() == TranslationMode::kRealtime;
  const bool live = realtime || Mode() == TranslationMode::kVirtualRealtime;
  SetChecked(kRecordAudio, realtime && records_audio_);
  EnableControl(kRecordAudio, realtime);
  EnableControl(kUser, live && FindService<SettingsEditor>());
  ChooseNotes();
  ChooseDictionaries();
}

/// What is written from now on belongs to the job that gets its text, and not into the notes of
/// another one that happened to be open. Nor does a job get the words of that one in place of its
/// own.
void CTranDlg::ChooseNotes() {
  if (choice.has_own_notes || !has_picked_text_) return;
  const bool has_own_notes =
      !choice.are_notes_open && PathExists(choice.text) && PathExists(FindNotesOf(choice.text));
  const bool follows_text =
      Mode() == TranslationMode::kRealtime || earlier_notes_.empty() || has_own_notes;
  choice.notes = follows_text ? FindPlaceForNotes(choice.text) : earlier_notes_;
}

/// Proposes dictionaries until the user has chosen some.
void CTranDlg::ChooseDictionaries() {
  if (!choice.has_own_dictionaries) {
    const bool is_live = Mode() == TranslationMode::kRealtime;
    choice.dictionaries = ChooseJobDictionaries(GetUserSet(), choice.text,
                                                is_live ? std::filesystem::path() : choice.notes);
  }
  ShowFiles();
}

void CTranDlg::PickNotes() {
  // For realtime the notes file needn't exist yet.
  const bool realtime = Mode() == TranslationMode::kRealtime;
  CFilePicker picker(realtime ? CFilePicker::kSave : CFilePicker::kOpen, "not", {},
                     realtime ? CFilePicker::kCallerAsksAboutExisting : CFilePicker::kFileMustExist,
                     LoadResString(str::kNotesFilter), this);
  picker.SetTitle("Notes");
  picker.SetFolder("NOT");
  if (!RunDialog(picker)) return;
  choice.has_own_notes = true;
  choice.notes = WithExtension(picker.GetFilePath(), ".not");
  choice.text = WithExtension(FindPlaceForText(choice.notes), ".qvx");
  OnFilesChanged(choice.notes);
}

void CTranDlg::PickText() {
  CFilePicker picker(CFilePicker::kSave, "qvx", {}, CFilePicker::kCallerAsksAboutExisting,
                     LoadResString(str::kTranscriptFilter), this);
  picker.SetTitle("Text");
  picker.SetFolder("JOB");
  if (!RunDialog(picker)) return;
  has_picked_text_ = true;
  choice.text = WithExtension(picker.GetFilePath(), ".qvx");
  ChooseNotes();
  OnFilesChanged(choice.text);
}

void CTranDlg::OnFilesChanged(const std::filesystem::path& picked) {
  if (choice.has_own_dictionaries) {
    if (!choice.dictionaries.empty() && choice.dictionaries.front().name.empty()) {
      choice.dictionaries.front().name = PathText(picked.stem());
    }
    ListOthers(choice.dictionaries, ReadJobDictionaries(choice.text), true);
  }
  ChooseDictionaries();
  // Otherwise the keyboard would stay on this button, and Enter would ask for the file again.
  FocusControl(dlg::kOk);
}

void CTranDlg::PickBlock(std::string& name, int label) {
  CFilePicker picker(CFilePicker::kOpen, "qvx", name, CFilePicker::kFileMustExist,
                     LoadResString(str::kTranscriptFilter), this);
  picker.SetFolder("INCLUDE");
  name = RunDialog(picker) ? picker.GetFileName() : std::string();
  SetText(label, name);
}

void CTranDlg::EditDictionaries() {
  std::vector<JobDictionaryRef> edited = choice.dictionaries;
  if (!FindService<JobDictionaryEditor>()->EditJobDictionaries(edited)) return;
  choice.dictionaries = std::move(edited);
  choice.has_own_dictionaries = true;
  ShowFiles();
}

/// In the settings the user may load another user or change some of the values that this dialog
/// also shows. OK stores what the dialog shows, so it has to show the new values.
void CTranDlg::EditUser() {
  const TranslationSettings& settings = GetUserSet().settings.translation;
  const TranslationSettings before = settings;
  FindService<SettingsEditor>()->EditUserSettings(SettingsPage::kRealtime, this);
  for (const auto& [box, setting] : {std::pair(kPhonetic, &TranslationSettings::steno_phonetic),
                                     std::pair(kRecordAudio, &TranslationSettings::record_audio),
                                     std::pair(kShowStatistics, &TranslationSettings::show_stats),
                                     std::pair(kMakeEditInfo, &TranslationSettings::make_edit_info),
                                     std::pair(kStartStroke, &TranslationSettings::start_stroke)}) {
    if (settings.*setting != before.*setting) SetChecked(box, settings.*setting);
  }
  if (settings.record_audio != before.record_audio) records_audio_ = settings.record_audio;
  if (settings.init_block != before.init_block) initial_block_ = settings.init_block;
  if (settings.final_block != before.final_block) final_block_ = settings.final_block;
  if (settings.real_time != before.real_time) {
    SetNumber(kFirstMode, static_cast<int>(settings.real_time ? TranslationMode::kRealtime
                                                              : TranslationMode::kTranAndEdit));
  }
  ShowBlocks();
  ShowUser();
  OnModeChanged();
}

void CTranDlg::ShowBlocks() {
  SetText(kInitialBlockName, initial_block_);
  SetText(kFinalBlockName, final_block_);
}

/// The initial block is usually a title page, and a job needs only one. So the box is off when the
/// job has text already, and that for output when it goes on off the record. The user can still
/// switch them on.
void CTranDlg::OfferSwitches() {
  const auto text =
      choice.text.empty() || !PathExists(choice.text) ? nullptr : ReadQuietly(choice.text);
  const bool goes_on = text != nullptr && HasText(*text);
  if (std::exchange(goes_on_, goes_on) != goes_on) {
    SetChecked(kUseInitialBlock, !goes_on && GetUserSet().session.initial_block);
  }
  const RealtimeOutputs* const outputs = GetMainFrame()->host().outputs();
  const bool is_off_air = Mode() == TranslationMode::kRealtime
                              ? text != nullptr && GoesOnOffAir(*text)
                              : Mode() == TranslationMode::kVirtualRealtime && outputs != nullptr &&
                                    MayRestFromCaptions(*outputs);
  if (std::exchange(is_off_air_, is_off_air) != is_off_air) SetChecked(kEnableOutput, !is_off_air);
}

void CTranDlg::ShowFiles() {
  OfferSwitches();
  SetText(kNotesName, PathText(choice.notes.filename()));
  SetText(kTextName, PathText(choice.text.filename()));
  Control(kNotesName).setToolTip(PathToQt(choice.notes));
  Control(kTextName).setToolTip(PathToQt(choice.text));
  SetText(kDictionaryList, DescribeDictionaries(GetUserSet(), choice));
}

void CTranDlg::ShowUser() {
  const CUserSet& user = GetUserSet();
  SetText(kWriterLine, DescribeWriter(user));
  SetText(kOutputLine, DescribeOutput(user));
  EnableControl(kEnableOutput, !user.settings.translation.outputs.empty());
}

void CTranDlg::accept() {
  if (choice.notes.empty() || choice.text.empty()) {
    ShowAlert(str::kNoFileToTranslate);
    Mode() == TranslationMode::kRealtime ? PickText() : PickNotes();
    if (choice.notes.empty() || choice.text.empty()) return;
  }
  choice.mode = Mode();
  TranslationSettings& settings = GetUserSet().settings.translation;
  settings.real_time = choice.mode == TranslationMode::kRealtime;
  settings.init_block = initial_block_;
  settings.final_block = final_block_;
  if (goes_on_) {
    choice.initial_block_again = IsChecked(kUseInitialBlock);
  } else {
    GetUserSet().session.initial_block = IsChecked(kUseInitialBlock);
  }
  // In a mode that records nothing, the box is off. The stored setting must be the user's choice
  // for realtime.
  SetChecked(kRecordAudio, records_audio_);
  CDialogExt::accept();
  // Output is only switched off then, so the status bar shows it.
  if (is_off_air_ && choice.mode == TranslationMode::kRealtime)
    choice.sends_output = std::exchange(choice.enable_output, true);
}

}  // namespace quorvex
