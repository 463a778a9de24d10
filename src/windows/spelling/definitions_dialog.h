#pragma once

#include <filesystem>
#include <string>

#include "spelling/definitions/definition_reader.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Shows the definition of a word in a list of the headwords around it.
class CDefDlg : public CDialogExt {
 public:
  explicit CDefDlg(const std::u16string& word, QWidget* parent = nullptr);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void showEvent(QShowEvent* event) override;

 private:
  void ShowDefinition();
  void ShowHeadwordsAround(int record);
  void TakeHeadword(int row);

  DefinitionReader reader_;
};

/// The folder with the spelling dictionaries and definitions that come with the program.
std::filesystem::path SpellFolder();

/// The definitions of exactly this word; empty when there are none.
std::string DefineWord(const std::string& word);

}  // namespace quorvex
