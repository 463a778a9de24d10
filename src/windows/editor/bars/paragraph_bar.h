#pragma once

#include <QWidget>
#include <vector>

namespace quorvex {

class CEngChildFrame;
class CEngView;

/// At the left of the text: a button with the initial of each paragraph's format, which opens
/// "Paragraph data" for it.
class CPghBar : public QWidget {
 public:
  struct Button {
    QRect area;
    QString format;  ///< its name
    int paragraph = 0;
    CEngView* view = nullptr;

    bool operator==(const Button&) const = default;
  };

  explicit CPghBar(CEngChildFrame& window);

  std::vector<Button> FindButtons() const;

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  void AddButtons(std::vector<Button>& buttons, CEngView& view) const;

  CEngChildFrame& window_;
  std::vector<Button> painted_;
};

}  // namespace quorvex
