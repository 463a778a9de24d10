#pragma once

#include <QPointer>
#include <QTimer>
#include <functional>

#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CPopWnd;

/// Shows the suggestion list in the information bar and, for a while, in a pop-up beside the caret.
class SuggestionDisplay {
 public:
  /// `pick` is called with the digit of an item that is clicked.
  SuggestionDisplay(QWidget& owner, std::function<void(char digit)> pick);

  /// Shows the list in the information bar only, and hides the pop-up.
  void ShowInBar(const SuggestionList& list);
  /// Shows the list in a pop-up as well. `caret` is in screen coordinates; the lower end of a full
  /// list is there.
  void ShowSuggestionPopup(const SuggestionList& list, QPoint caret);
  bool IsPopupShown() const;

 private:
  void HidePopup();

  QWidget& owner_;
  const std::function<void(char digit)> pick_;
  QPointer<CPopWnd> popup_;
  QTimer hide_timer_;
};

}  // namespace quorvex
