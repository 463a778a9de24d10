#pragma once

#include "windows/kit/dialog_ext.h"
#include "windows/translation/translation_choice.h"

namespace quorvex {

/// "Translate notes": which notes, into which transcript, and how.
class CTranDlg : public CDialogExt {
 public:
  explicit CTranDlg(const TranslationChoice& choice, QWidget* parent = nullptr);

  TranslationChoice choice;

  /// Chooses "Quick tran" whatever was done last.
  void OfferQuickTran();
  void accept() override;

 private:
  TranslationMode Mode() const;
  void OnModeChanged();
  void PickNotes();
  void PickText();
  void PickBlock(std::string& name, int label);
  void OnFilesChanged(const std::filesystem::path& picked);
  void EditDictionaries();
  void EditUser();
  void ShowBlocks();
  void ShowFiles();
  void OfferInitialBlock();
  void ShowUser();

  bool dictionaries_changed_ = false;
  bool records_audio_ = false;  ///< in realtime, whatever the box shows for another mode
  bool goes_on_ = false;        ///< the job has text already
  std::string initial_block_;
  std::string final_block_;
};

}  // namespace quorvex
