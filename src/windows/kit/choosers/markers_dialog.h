#pragma once

#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The named places of a transcript or of a dictionary window.
class MarkerList {
 public:
  virtual int CountMarkers() const = 0;
  virtual std::string GetMarkerName(int index) const = 0;
  /// Where it is, in a few letters: page and line, or steno.
  virtual std::string DescribeMarker(int index) const = 0;
  /// At the end of the list, for the present place.
  virtual void AddMarker(const std::string& name) = 0;
  virtual void DeleteMarker(int index) = 0;
  virtual void JumpToMarker(int index) = 0;

 protected:
  ~MarkerList() = default;
};

/// Sets, deletes and visits markers. Everything is done at once; the dialog stays open.
class CMarkDlg : public CDialogExt {
 public:
  explicit CMarkDlg(MarkerList& markers, QWidget* parent = nullptr);

 private:
  void FillList(int chosen);
  /// -1 without one.
  int GetChosen() const;
  void New();
  void Delete();
  void Jump();

  MarkerList& markers_;
};

}  // namespace quorvex
