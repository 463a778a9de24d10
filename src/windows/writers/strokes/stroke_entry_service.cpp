#include "windows/writers/strokes/stroke_entry_service.h"

#include <QApplication>

#include "windows/frame/main_frame.h"
#include "windows/frame/services/stroke_entry.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {
namespace {

class StrokeEntryByDialog final : public StrokeEntry {
 public:
  explicit StrokeEntryByDialog(QWidget& main_window) : main_window_(main_window) {}

  std::optional<StenoOutline> AskForStrokes(StrokesWanted wanted) override {
    QWidget* const dialog = QApplication::activeModalWidget();
    return quorvex::AskForStrokes(dialog != nullptr ? dialog : &main_window_, wanted);
  }

 private:
  QWidget& main_window_;
};

}  // namespace

void OfferStrokeEntry(CMainFrame& frame) {
  frame.services().Offer<StrokeEntry>(frame.services().Keep<StrokeEntryByDialog>(frame));
}

}  // namespace quorvex
