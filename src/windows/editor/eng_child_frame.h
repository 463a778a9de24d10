#pragma once

#include "settings/values/window_places.h"
#include "windows/frame/child_frame.h"

namespace quorvex {

class CEngView;
class SplitText;

/// The window of a transcript.
class CEngChildFrame : public ChildFrame {
  Q_OBJECT

 public:
  explicit CEngChildFrame(DocumentLease document);
  ~CEngChildFrame() override;

  CEngView& active_view() const;

  std::vector<CommandTable*> GetCommandRoute() override;
  void FollowTranslation() override;
  void SplitForRealtime(int percent) override;
  void KeepPlaceOfTranslations() override { is_translation_ = true; }

 protected:
  bool MayClose() override;
  void ReleaseDocument() override;
  void showEvent(QShowEvent* event) override;

 private:
  void AddTranslationCommands();
  void AddBoxCommands();
  void ShowMenu(CEngView& view, const QPoint& screen_place, int box_line);
  void ShowPlace();
  WindowPlacement& saved_place() const;

  SplitText* text_;
  int box_line_ = -1;  ///< that the menu was opened for
  bool is_translation_ = false;
  bool was_shown_ = false;
};

}  // namespace quorvex
