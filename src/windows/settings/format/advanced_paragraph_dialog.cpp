#include "windows/settings/format/advanced_paragraph_dialog.h"

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "string_ids/settings_pages.h"
#include "windows/kit/font_picker.h"

namespace quorvex {
namespace {

using namespace dlg::advanced_paragraph;

constexpr int kAlignments = 4;
constexpr int kBehaviours = kPghCaption + 1;

template <class Number>
void ResetUnlessBelow(Number& number, std::size_t count) {
  if (static_cast<std::size_t>(number) >= count) number = 0;
}

}  // namespace

CUAPghDlg::CUAPghDlg(const SheetContext& context, EditedFormat edited, int number, QWidget* parent)
    : CDialogExt(dlg::kAdvancedParagraph, parent),
      context_(context),
      edited_(edited),
      number_(number),
      format_(edited.formats()[number]) {
  SetCaptionIcon(cmd::kNewParagraph);
  SetText(kName, format_.name);
  BindChoices();
  Bind(kCaps, format_.caps);
  BindFlag(kTimecoded, format_.flags, kPghTimecoded);
  BindFlag(kNumbered, format_.flags, kPghNumbered);
  BindFlag(kAutoPunctuate, format_.flags, kPghAutoPunctuate);
  SetChecked(kIsDefault, number == context.user.settings.document.default_pgh);
  BindFont(kTextFont, kTextSample, format_.font);
  BindFont(kLabelFont, kLabelSample, format_.label_font);
  BindLabel();
  for (const int id :
       {kBase, kSpacing, kAlign, kNext, kCaps, kTimecoded, kNumbered, kAutoPunctuate}) {
    OnUserChange(id, [this] { Exchange(); });
  }
  OnClick(kTabStops, [this] { Exchange([this] { context_.dialogs.tab_stops(this, format_); }); });
}

void CUAPghDlg::BindChoices() {
  std::vector<AnyText> names;
  for (const PghFormatData& format : edited_.formats()) names.push_back(format.name);
  names.front() = ResourceText(str::kAnyContinuation);
  SetItems(kNext, names);
  ResetUnlessBelow(format_.next, names.size());
  ResetUnlessBelow(format_.base, kBehaviours);
  ResetUnlessBelow(format_.align, kAlignments);
  format_.spacing = std::clamp<std::uint8_t>(format_.spacing, 1, 2);
  Bind(kNext, format_.next);
  Bind(kBase, format_.base);
  Bind(kAlign, format_.align);
  BindChoice(kSpacing, format_.spacing, {1, 2});
}

void CUAPghDlg::BindFont(int button, int sample, std::int32_t& font) {
  ResetUnlessBelow(font, edited_.fonts().size());
  Bind([this, sample, &font] { ShowFontSample(Control(sample), edited_.GetFont(font)); }, [] {});
  OnClick(button, [this, &font] { Exchange([&] { edited_.PickFont(font); }); });
}

void CUAPghDlg::BindLabel() {
  const auto show = [this] {
    ResetUnlessBelow(format_.label, edited_.labels().size());
    SetText(kLabel, edited_.labels().empty() ? u"" : edited_.labels()[format_.label]);
  };
  Bind(show, [] {});
  const auto choose = [this] {
    const auto label =
        context_.dialogs.labels(this, edited_.document(), format_.name, format_.label);
    // If the user has deleted labels, the others have new numbers, so this format's number is read
    // again.
    format_.label = label.value_or(edited_.formats()[number_].label);
  };
  OnClick(kChooseLabel, [this, choose] { Exchange(choose); });
}

void CUAPghDlg::Exchange(const std::function<void()>& change) {
  StoreValues();
  if (change) change();
  edited_.SetFormat(number_, format_);
  ShowValues();
}

void CUAPghDlg::accept() {
  Exchange();
  DocumentSettings& master = context_.user.settings.document;
  if (IsChecked(kIsDefault) && number_ < std::ssize(master.pgh_formats)) {
    master.default_pgh = number_;
  }
  CDialogExt::accept();
}

void EditParagraphData(const SheetContext& context, EditedFormat edited, int number,
                       QWidget* parent) {
  if (number < 0 || number >= std::ssize(edited.formats())) return;
  RunDialog(CUAPghDlg(context, edited, number, parent));
}

}  // namespace quorvex
