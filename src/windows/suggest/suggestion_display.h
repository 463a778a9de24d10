#pragma once

#include <QPointer>
#include <QTimer>
#include <functional>

#include "suggest/list/suggestion_list.h"

namespace quorvex {

class CPopWnd;

/// Shows the list in the information bar and, for a while, beside the caret.
class SuggestionDisplay {
 public:
  /// `pick` gets the digit of an item that is clicked.
  SuggestionDisplay(QWidget& owner, std::function<void(char digit)> pick);

  /// Takes the pop-up away.
  void ShowInBar(const SuggestionList& list);
  /// A full one ends at `caret`, a place on the screen.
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
