#pragma once

#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

/// Lets the user choose which statistics of a translation are shown.
class StatisticsSetup {
 public:
  virtual void SetUpStatistics(QWidget* parent) = 0;

 protected:
  ~StatisticsSetup() = default;
};

/// Lets the user set how briefs are suggested.
class BriefSetup {
 public:
  virtual void SetUpBriefs(QWidget* parent) = 0;

 protected:
  ~BriefSetup() = default;
};

}  // namespace quorvex
