#pragma once

#include <string>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The markers, or named places, of a transcript or a dictionary window.
class MarkerList {
 public:
  virtual int CountMarkers() const = 0;
  virtual std::string GetMarkerName(int index) const = 0;
  /// The marker's place in a few letters: page and line, or steno.
  virtual std::string DescribeMarker(int index) const = 0;
  /// Adds a marker for the present place at the end of the list.
  virtual void AddMarker(const std::string& name) = 0;
  virtual void DeleteMarker(int index) = 0;
  virtual void JumpToMarker(int index) = 0;

 protected:
  ~MarkerList() = default;
};

/// Sets, deletes and visits markers. Every change takes effect at once, and the dialog stays open.
class CMarkDlg : public CDialogExt {
 public:
  explicit CMarkDlg(MarkerList& markers, QWidget* parent = nullptr);

 private:
  void FillList(int chosen);
  /// The index of the chosen marker; -1 if there is none.
  int GetChosen() const;
  void New();
  void Delete();
  void Jump();

  MarkerList& markers_;
};

}  // namespace quorvex
