#pragma once

#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

class CEngDoc;

/// The pages of the user settings, in the order of their tabs.
enum class SettingsPage {
  kUser,
  kParagraphs,
  kDocument,
  kEdit,
  kDisplay,
  kInput,
  kRealtime,
  kTranslate,
  kNumbers,
  kProgramming,
};

/// Opens the user settings. Changes are in force when a call returns.
class SettingsEditor {
 public:
  /// Without a parent, the dialog belongs to the main window.
  virtual void EditUserSettings(SettingsPage page, QWidget* parent = nullptr) = 0;
  /// Opens "Advanced paragraph data" for a format of the transcript or, without a document, for one
  /// of the master formats.
  virtual void EditParagraphFormat(CEngDoc* document, int format, QWidget* parent = nullptr) = 0;

 protected:
  ~SettingsEditor() = default;
};

}  // namespace quorvex
