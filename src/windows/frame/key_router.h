#pragma once

#include <QObject>
#include <functional>
#include <map>
#include <vector>

#include "settings/keys/key_tables.h"
#include "windows/frame/space_chord.h"

class QWidget;

namespace quorvex {

class CommandRouter;

/// Whether what is typed into it stays there, as in a bar's field.
bool IsTextField(const QWidget& widget);

/// Turns keys into commands by the user's two key tables, before any widget of the main window sees
/// them: the letterkeys while they are on, then the standard keys. Qt's own shortcuts play no part.
/// Dialogs have their keys to themselves.
class KeyRouter : public QObject {
  Q_OBJECT

 public:
  KeyRouter(QWidget& main_window, CommandRouter& router);

  /// Gets the keys that aren't in the tables, before the window with the keyboard does. It returns
  /// true if it has used the key.
  using Handler = std::function<bool(const Accelerator& key)>;
  void AddHandler(Handler handler) { handlers_.push_back(std::move(handler)); }

  /// Whether the key of a command works while this other window of the program has the keyboard.
  std::function<bool(const QWidget& window, int command)> acts_beside;

 signals:
  void LocksChanged(bool caps_lock, bool num_lock);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void WatchLocks(const QKeyEvent& event);
  bool FilterChord(const QKeyEvent& event);
  bool IsForTables(const QWidget& receiver) const;
  bool RunKey(const QKeyEvent& event);
  bool RunKeyBeside(const QWidget& window, const QKeyEvent& event);
  void TellWhyNot(const QKeyEvent& event);
  int FindCommand(const QKeyEvent& event) const;

  QWidget& main_window_;
  CommandRouter& router_;
  std::vector<Handler> handlers_;
  SpaceChord chord_;
  std::map<unsigned, std::uint16_t> down_;  ///< the keys that the user is holding down, by place
};

}  // namespace quorvex
