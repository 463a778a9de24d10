#pragma once

#include <QWidget>
#include <vector>

namespace quorvex {

class CEngChildFrame;
class CEngView;

/// The bar at the left of the text: a button for each paragraph with the initial of its format,
/// which opens "Paragraph data".
class CPghBar : public QWidget {
 public:
  struct Button {
    QRect area;
    QString format;  ///< the format's name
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
