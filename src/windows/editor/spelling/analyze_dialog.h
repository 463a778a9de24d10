#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Asks what the vocabulary analysis is to read and where it is to write.
class CAnalyzeDlg : public CDialogExt {
 public:
  using Paths = std::vector<std::filesystem::path>;

  explicit CAnalyzeDlg(QWidget* parent = nullptr);

  Paths dictionaries;  ///< dictionaries to be read besides the main one
  Paths documents;
  std::filesystem::path conflicts;
  std::filesystem::path new_words;

  /// Writes the results and shows them. Call it after the dialog was accepted.
  void RunAnalysis() const;

 private:
  void AddFiles(int list, Paths& paths, std::string_view extension, std::string_view pattern);
  void RemoveFile(int list, Paths& paths);
  void ChooseOutput(std::filesystem::path& path, std::string_view extension);
  bool MayWrite(const std::filesystem::path& path) const;
  void ShowPaths();
};

}  // namespace quorvex
