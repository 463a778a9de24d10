#pragma once

#include "jobs/start/translation_choice.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Translate notes": asks which notes to translate, into which transcript, and how.
class CTranDlg : public CDialogExt {
 public:
  explicit CTranDlg(const TranslationChoice& choice, QWidget* parent = nullptr);

  TranslationChoice choice;

  /// Selects "Quick tran", whichever mode was used last.
  void OfferQuickTran();
  void accept() override;

 private:
  TranslationMode Mode() const;
  void OnModeChanged();
  void PickNotes();
  void PickText();
  void ChooseNotes();
  void ChooseDictionaries();
  void PickBlock(std::string& name, int label);
  void OnFilesChanged(const std::filesystem::path& picked);
  void EditDictionaries();
  void EditUser();
  void ShowBlocks();
  void ShowFiles();
  void OfferSwitches();
  void ShowUser();

  bool records_audio_ = false;  ///< the choice for realtime, even while another mode is shown
  bool goes_on_ = false;        ///< whether the job has text already
  bool is_off_air_ = false;     ///< see `GoesOnOffAir`
  bool has_picked_text_ = false;
  std::filesystem::path earlier_notes_;  ///< of the job for which the dialog was opened
  std::string initial_block_;
  std::string final_block_;
};

}  // namespace quorvex
