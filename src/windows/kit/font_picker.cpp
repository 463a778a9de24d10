#include "windows/kit/font_picker.h"

#include <QFontDatabase>
#include <QFontMetricsF>
#include <QLabel>
#include <algorithm>

#include "dialog_ids/pickers.h"
#include "string_ids/notes.h"
#include "windows/kit/qt_color.h"

namespace quorvex {
namespace {

using namespace dlg::pick_font;

constexpr int kNormalWeight = 400;
constexpr int kBoldWeight = 700;
constexpr int kUsualPoints = 12;

bool IsBold(const FontEntry& font) { return font.weight >= QFont::DemiBold; }
int ShownPoints(const FontEntry& font) {
  return font.height == 0 ? kUsualPoints : FontPoints(font);
}

}  // namespace

CPickFont::CPickFont(const FontEntry& preset, QWidget* parent, FontUse use)
    : CDialogExt(dlg::kPickFont, parent), Font(preset) {
  QStringList faces = QFontDatabase::families();
  if (use == FontUse::kSteno) {
    faces.removeIf([](const QString& face) { return !QFontDatabase::isFixedPitch(face); });
  }
  SetItems(kFaces, faces);
  ShowControl(kVertical, use == FontUse::kTranscript);
  ShowControl(kColor, use == FontUse::kTranscript);
  Bind([this] { ShowFont(); }, [this] { Font = ReadFont(); });
  Require(kFace, [this] { return !GetText(kFace).empty(); });
  Require(
      kFace, [this, use] { return use != FontUse::kSteno || IsFixedPitch(ReadFont()); },
      str::kStenoFontNotFixed);

  const auto show_sample = [this] {
    QLabel& sample = Control<QLabel>(kSample);
    ShowFontSample(sample, ReadFont());
    QPalette paper = sample.palette();
    paper.setColor(QPalette::Window, Qt::white);
    paper.setColor(QPalette::WindowText, ToQColor(ReadFont().color));
    sample.setPalette(paper);
  };
  Control(kSample).setAutoFillBackground(true);
  show_sample();
  for (const int id : {kFace, kSize, kBold, kItalic, kUnderline, kStrikeOut, kColor}) {
    OnChange(id, show_sample);
  }
  OnUserChange(kFaces, [this] { SetText(kFace, GetWideText(kFaces)); });
  OnUserChange(kFace, [this] { SetText(kFaces, GetWideText(kFace)); });
  FocusControl(kFace);
}

void CPickFont::ShowFont() {
  SetText(kFace, Font.face.empty() ? AnyText(fontInfo().family()) : AnyText(Font.face));
  SetText(kFaces, GetWideText(kFace));
  SetNumber(kSize, ShownPoints(Font));
  SetChecked(kBold, IsBold(Font));
  SetChecked(kItalic, Font.italic != 0);
  SetChecked(kUnderline, Font.underline != 0);
  SetChecked(kStrikeOut, Font.strike_out != 0);
  SetNumber(kColor, static_cast<int>(Font.color));
  SetNumber(kVertical, Font.vertical);
}

FontEntry CPickFont::ReadFont() const {
  FontEntry font = Font;
  font.face = GetText(kFace).substr(0, FontEntry::kMaxFaceLength);
  if (font.height == 0 || GetNumber(kSize) != FontPoints(font)) {
    font.height = HeightOfPoints(GetNumber(kSize));
  }
  if (IsChecked(kBold) != IsBold(font))
    font.weight = IsChecked(kBold) ? kBoldWeight : kNormalWeight;
  font.italic = IsChecked(kItalic);
  font.underline = IsChecked(kUnderline);
  font.strike_out = IsChecked(kStrikeOut);
  font.color = static_cast<Color>(GetNumber(kColor));
  font.vertical = GetNumber(kVertical);
  return font;
}

std::optional<FontEntry> ChooseFont(QWidget* parent, const FontEntry& preset, FontUse use) {
  CPickFont picker(preset, parent, use);
  if (!RunDialog(picker)) return std::nullopt;
  return picker.Font;
}

QFont ToQFont(const FontEntry& font) {
  QFont result(ToQt(font.face));
  if (result.family().contains("Courier", Qt::CaseInsensitive)) {
    result.setStyleHint(QFont::TypeWriter);
  }
  result.setPixelSize(std::abs(font.height == 0 ? HeightOfPoints(kUsualPoints) : font.height));
  result.setWeight(
      static_cast<QFont::Weight>(font.weight <= 0 ? kNormalWeight : std::min(font.weight, 1000)));
  result.setItalic(font.italic != 0);
  result.setUnderline(font.underline != 0);
  result.setStrikeOut(font.strike_out != 0);
  return result;
}

bool IsFixedPitch(const FontEntry& font) {
  const QFontMetricsF metrics(ToQFont(font));
  return metrics.horizontalAdvance('i') == metrics.horizontalAdvance('M');
}

void ShowFontSample(QWidget& label, const FontEntry& font) {
  constexpr int kLargest = 32;  // pixels
  QFont shown = ToQFont(font);
  shown.setPixelSize(std::min(shown.pixelSize(), kLargest));
  label.setSizePolicy(QSizePolicy::Ignored, label.sizePolicy().verticalPolicy());
  label.setFont(shown);
}

}  // namespace quorvex
