#pragma once

#include <vector>

#include "dictionary/dix_entry.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

class CDixDoc;

/// Offers entries that go with a new one, and adds those that the user chooses. The new entry
/// itself has to be added by the caller.
class COthEntDlg : public CDialogExt {
 public:
  COthEntDlg(const DixEntry& entry, CDixDoc& dictionary, QWidget* parent);

  const std::vector<DixEntry>& added() const { return added_; }

  void accept() override;

 private:
  void ShowSuggestions();
  void AddAndClose(const std::vector<DixEntry>& entries);

  const DixEntry entry_;
  CDixDoc& dictionary_;
  std::vector<DixEntry> suggestions_;
  std::vector<DixEntry> added_;
};

}  // namespace quorvex
