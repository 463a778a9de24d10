#pragma once

#include <QFont>
#include <QRect>
#include <QString>
#include <cstdint>
#include <functional>
#include <vector>

#include "windows/frame/services/services.h"

namespace quorvex {

/// The information bar. Each section shows what it was given last, and is hidden when that is
/// empty. The bar itself checks whether the user wants to see a section.
class InfoDisplay {
 public:
  struct Suggestion {
    QString text;
    QString keys;     ///< keys that do the same as a click on the row
    int command = 0;  ///< the command whose picture is shown in front
  };
  /// Shows the suggestions. `pick` is called with the index of a row that is clicked.
  virtual void ShowSuggestions(const QString& caption, std::vector<Suggestion> rows,
                               std::function<void(int row)> pick) = 0;
  /// Shows briefs, one in each line. A line that begins with "{1}" is a reminder, one with "{2}"
  /// was requested.
  virtual void ShowBriefs(const QString& lines, const QFont& font) = 0;
  virtual void ShowStatistics(const QString& lines) = 0;
  /// Shows the shared sessions and their users. The bar adds the last message of the service.
  virtual void ShowSessions(const QString& lines) = 0;

  struct Channel {
    std::uint8_t level = 0;
    std::vector<std::uint8_t> trace;  ///< a sample for each column; 128 is silence
  };
  /// Shows the levels of the recording; no channels when nothing is being recorded.
  virtual void ShowLevels(std::vector<Channel> channels) = 0;
  /// How many samples a trace needs to fill its width.
  virtual int CountTraceColumns() const = 0;

  virtual bool IsShown() const = 0;
  /// The bar's area in screen coordinates; empty while it isn't shown.
  virtual QRect GetPlace() const = 0;
  /// The bar's font, which pop-up windows use too.
  virtual QFont GetFont() const = 0;

 protected:
  ~InfoDisplay() = default;
};

}  // namespace quorvex
