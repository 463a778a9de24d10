#pragma once

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The settings of a serial port, which may belong to a writer or an output.
struct ComValues {
  int& port;  ///< 0 means COM1
  int& baud;
  int& parity;  ///< 0 none, 1 even, 2 odd, 3 mark
  int& data_bits;
  int& stop_bits;
};

/// "COM port setup". The values change only with OK. Which device belongs to a port number is a
/// setting of the computer, and is stored as soon as it is chosen.
///
///   RunDialog(CComDlg({out.port, out.baud_rate, out.parity, out.data_bits, out.stop_bits}, this));
class CComDlg : public CDialogExt {
 public:
  explicit CComDlg(const ComValues& values, QWidget* parent = nullptr);

 private:
  std::string PortName() const;
  void ShowDevice();
  void ChooseDevice();
};

}  // namespace quorvex
