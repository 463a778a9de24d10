#pragma once

#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

class CEngDoc;

/// In the order of their tabs.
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

/// The user settings. What was changed is in force when a call returns.
class SettingsEditor {
 public:
  /// Without a parent the sheet belongs to the main window.
  virtual void EditUserSettings(SettingsPage page, QWidget* parent = nullptr) = 0;
  /// "Advanced paragraph data" of a transcript's format, or without one of a master format.
  virtual void EditParagraphFormat(CEngDoc* document, int format, QWidget* parent = nullptr) = 0;

 protected:
  ~SettingsEditor() = default;
};

}  // namespace quorvex
