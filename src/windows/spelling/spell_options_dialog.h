#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Chooses the files, the language and the kinds of fault of the spelling check. A chosen file is
/// used at once, however the dialog ends.
class CSpellOptDlg : public CDialogExt {
 public:
  explicit CSpellOptDlg(QWidget* parent = nullptr);

 private:
  void ShowFileNames();
  std::optional<std::filesystem::path> PickFile(std::string_view extension, std::string_view folder,
                                                unsigned flags, std::string_view description = {});
  void ChooseDefinitions();
  void ChooseSpellings();
  void ChooseUserWords();
  void ChooseGrammar();
  void PurgeIgnoredWords();
  void ImportWords();
};

}  // namespace quorvex
