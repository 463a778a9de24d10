#include "windows/suggest/suggestion_display.h"

#include <QGuiApplication>
#include <QWindow>

#include "settings/user_set.h"
#include "windows/frame/command_router.h"
#include "windows/frame/services/info_display.h"
#include "windows/kit/qt_text.h"
#include "windows/translation/pop_window.h"

namespace quorvex {
namespace {

InfoDisplay::Suggestion RowOf(const SuggestionItem& item) {
  const SuggestionItem::Caption caption = item.GetCommandText();
  // Brackets at the end of a command's text contain its key. In a text of the user's own they are
  // part of the text.
  const bool names_key = item.label.empty() || item.code == SuggestionList::kHyphen;
  InfoDisplay::Suggestion row{.text = ToQt(caption.text), .command = caption.icon_command};
  if (!GetUserSet().settings.display.plivane_hotkeys) return row;
  if (names_key && !caption.shortcut.empty()) {
    row.text = ToQt(caption.WithoutShortcut());
    row.keys = ToQt(caption.shortcut);
  } else if (item.IsCommand()) {
    row.keys = ShortcutOf(item.command);
  }
  return row;
}

}  // namespace

SuggestionDisplay::SuggestionDisplay(QWidget& owner, std::function<void(char digit)> pick)
    : owner_(owner), pick_(std::move(pick)) {
  hide_timer_.setSingleShot(true);
  hide_timer_.callOnTimeout([this] { HidePopup(); });
  // The pop-up is hidden when another window gets the keyboard, since it would cover a dialog or
  // another program.
  QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, &hide_timer_,
                   [this] { HidePopup(); });
}

void SuggestionDisplay::ShowInBar(const SuggestionList& list) {
  HidePopup();
  InfoDisplay* const bar = FindService<InfoDisplay>();
  if (!bar) return;
  std::vector<InfoDisplay::Suggestion> rows;
  for (const SuggestionItem& item : list.items()) rows.push_back(RowOf(item));
  bar->ShowSuggestions(ToQt(list.title), std::move(rows),
                       [this](int row) { pick_(SuggestionList::IndexToKey(row)); });
}

void SuggestionDisplay::ShowSuggestionPopup(const SuggestionList& list, QPoint caret) {
  constexpr int kMostLines = 9;
  constexpr std::chrono::milliseconds kTimeForLetter{70};
  QStringList lines;
  for (int i = 0; i < std::min(list.GetCount(), kMostLines); ++i) {
    const SuggestionItem& item = list.items()[i];
    lines << QString::number(i + 1) + (item.IsCommand() ? "  " : " ") +
                 RowOf(item).text.replace("&", "&&");
  }
  if (!popup_) {
    popup_ = new CPopWnd(&owner_);
    QObject::connect(popup_, &CPopWnd::LineClicked, &hide_timer_,
                     [this](int line) { pick_(SuggestionList::IndexToKey(line)); });
  }
  if (const InfoDisplay* const bar = FindService<InfoDisplay>()) popup_->setFont(bar->GetFont());
  const std::string text = FromQt(lines.join("\r\n"));
  popup_->ShowText(text, caret - QPoint(0, kMostLines * popup_->GetLineHeight()));
  hide_timer_.start(kTimeForLetter * std::ssize(text));
}

bool SuggestionDisplay::IsPopupShown() const { return popup_ && popup_->isVisible(); }

void SuggestionDisplay::HidePopup() {
  hide_timer_.stop();
  if (popup_) popup_->hide();
}

}  // namespace quorvex
