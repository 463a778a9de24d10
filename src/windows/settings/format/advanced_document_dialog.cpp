#include "windows/settings/format/advanced_document_dialog.h"

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/storable_text.h"
#include "windows/settings/pages/display_page.h"

namespace quorvex {
namespace {

using namespace dlg::advanced_document;

void ShowRedactionsIn(Color color, const CEngDoc& document, CMainFrame& frame) {
  for (ChildFrame* child : frame.windows().all()) {
    auto* window = dynamic_cast<CEngChildFrame*>(child);
    if (!window || window->transcript() != &document) continue;
    ColorScheme scheme = window->active_view().screen().scheme();
    scheme.color[kColorRedacted] = color;
    ShowInScheme(*window, scheme);
  }
}

}  // namespace

CUADocDlg::CUADocDlg(const SheetContext& context, EditedFormat edited, QWidget* parent)
    : CDialogExt(dlg::kAdvancedDocument, parent),
      context_(context),
      edited_(edited),
      layout_(edited.layout()) {
  SetCaptionIcon(cmd::kPrint);
  Bind(kAllCaps, layout_.all_caps_print);
  Bind(kParliamentary, layout_.military);
  Bind(kNumberSelected, layout_.number_qs);
  Bind(kPageFormat, layout_.page_number_format);
  Bind(kLinesToPrint, layout_.lines_to_print);
  Bind(kBlankLine, layout_.blank_print_line);
  Bind(kSpeakerPad, layout_.speaker_pad);
  Bind(kHeaderLines, layout_.numbered_header_lines);
  BindRedaction();
  BindCommandMargin();
  BindFont(kPageFont, kPageSample, layout_.page_num_font);
  BindFont(kLineFont, kLineSample, layout_.line_num_font);
  for (const int id : {kAllCaps, kParliamentary, kNumberSelected, kPageFormat, kLinesToPrint,
                       kBlankLine, kSpeakerPad, kHeaderLines, kHideRedacted, kRedactedCharacter}) {
    OnUserChange(id, [this] { Store(); });
  }
  OnClick(kFontTable, [this] { EditFontTable(); });
}

void CUADocDlg::BindRedaction() {
  Bind(kHideRedacted, layout_.redact);
  Bind(
      [this] {
        SetText(kRedactedCharacter,
                std::string(layout_.redact_char != 0, static_cast<char>(layout_.redact_char)));
      },
      [this] {
        if (!HasStorableText(*this, kRedactedCharacter)) return;
        layout_.redact_char = GetText(kRedactedCharacter).c_str()[0];
      });
  RequireStorableText(*this, kRedactedCharacter);
  Color& color = context_.user.settings.display.scheme.color[kColorRedacted];
  SetNumber(kRedactedColor, static_cast<int>(color));
  OnUserChange(kRedactedColor, [this, &color] {
    color = static_cast<Color>(GetNumber(kRedactedColor));
    if (edited_.document()) ShowRedactionsIn(color, *edited_.document(), context_.frame);
  });
}

void CUADocDlg::BindCommandMargin() {
  int& twips = context_.user.settings.document.print_command_margin;
  SetNumber(kCommandMargin, twips / kTwipsPerColumn);
  OnUserChange(kCommandMargin, [this, &twips] {
    twips = GetNumber(kCommandMargin) * kTwipsPerColumn;
    context_.frame.ApplySettings();
  });
}

void CUADocDlg::BindFont(int button, int sample, std::int32_t& font) {
  const auto show = [this, sample, &font] {
    if (font < 0 || font >= std::ssize(edited_.fonts())) font = 0;
    ShowFontSample(Control(sample), edited_.GetFont(font));
  };
  Bind(show, [] {});
  OnClick(button, [this, show, &font] {
    edited_.PickFont(font);
    show();
    Store();
  });
}

void CUADocDlg::EditFontTable() {
  edited_.ChangeFonts([this](std::vector<FontEntry>& fonts) {
    context_.dialogs.font_table(this, fonts, edited_.document() == nullptr);
  });
  ShowValues();
  Store();
}

void CUADocDlg::Store() {
  StoreValues();
  edited_.SetLayout(layout_);
}

void CUADocDlg::accept() {
  Store();
  CDialogExt::accept();
}

}  // namespace quorvex
