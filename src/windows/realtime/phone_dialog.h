#pragma once

#include <QTimer>
#include <filesystem>
#include <string>
#include <vector>

#include "windows/kit/dialog_ext.h"
#include "writers/modem/phone_book.h"

class QKeyEvent;

namespace quorvex {

class CTapiDevice;
class RealtimeOutputs;

/// "Access numbers": the phone book and the calls that carry realtime outputs. The dialog closes by
/// itself when a call is connected.
class CPhoneDlg : public CDialogExt {
 public:
  /// Selects the modem with this id, or the first one if there is none.
  CPhoneDlg(int device_id, RealtimeOutputs& outputs, QWidget* parent = nullptr);
  ~CPhoneDlg() override;

  /// Dials the modem's last number at once, and again until it is connected or the user hangs up.
  /// The button "Dial" does the same until the user picks an entry.
  void Redial();
  /// Whether this modem is selected.
  bool UsesModem(int device_id) const;
  void reject() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  // For the phone book:
  void LoadPhoneBook(const std::filesystem::path& path);
  void ShowBook(int selected);
  void ShowTitle(const std::filesystem::path& path);
  void OnLoad();
  bool OnSave();
  void OnAdd();
  void OnChange();
  void OnDelete();
  void OnClear();
  bool OnListKey(const QKeyEvent& key);

  // For calls:
  void ListModems(int device_id);
  CTapiDevice* SelectedDevice() const;
  void OnDial();
  void OnHangUp();
  void OnStatus(int status, int detail);
  void AddStatusLine(const std::string& line);

  RealtimeOutputs& outputs_;
  std::vector<int> device_ids_;
  PhoneBook book_;
  bool is_changed_ = false;
  bool redials_ = false;
  QTimer next_try_;
};

}  // namespace quorvex
