#pragma once

#include <QFont>
#include <QRect>
#include <QString>
#include <cstdint>
#include <functional>
#include <vector>

#include "windows/frame/services/services.h"

namespace quorvex {

/// The information bar. Each section keeps what it was given last, and goes when given nothing.
/// The bar itself looks whether the user wants a section.
class InfoDisplay {
 public:
  struct Suggestion {
    QString text;
    QString keys;     ///< that do the same
    int command = 0;  ///< whose picture stands in front
  };
  /// `pick` gets the row that is clicked, from 0.
  virtual void ShowSuggestions(const QString& caption, std::vector<Suggestion> rows,
                               std::function<void(int row)> pick) = 0;
  /// A line that begins with "{1}" is a reminder, one with "{2}" was asked for.
  virtual void ShowBriefs(const QString& lines, const QFont& font) = 0;
  virtual void ShowStatistics(const QString& lines) = 0;
  /// The shared sessions and their users. The service's last message follows them.
  virtual void ShowSessions(const QString& lines) = 0;

  struct Channel {
    std::uint8_t level = 0;
    std::vector<std::uint8_t> trace;  ///< a sample for each column; 128 is silence
  };
  /// None: nothing is being recorded.
  virtual void ShowLevels(std::vector<Channel> channels) = 0;
  /// How long a trace should be.
  virtual int CountTraceColumns() const = 0;

  virtual bool IsShown() const = 0;
  /// On the screen; empty while it isn't shown.
  virtual QRect GetPlace() const = 0;
  /// Pop-ups have the bar's font too.
  virtual QFont GetFont() const = 0;

 protected:
  ~InfoDisplay() = default;
};

}  // namespace quorvex
