#include "windows/settings/pages/translate_page.h"

#include "command_ids.h"
#include "dialog_ids/settings.h"

namespace quorvex {

using namespace dlg::translate_page;

CUTranDlg::CUTranDlg(const SheetContext& context)
    : SheetPage(dlg::kTranslatePage, cmd::kTranslateNotes, OnEscape::kKeepTyped, context) {
  TranslationSettings& translation = settings().translation;
  BindBorders();
  Bind(kSuppress, translation.suppress_untranslates);
  Bind(kNumberBar, translation.number_bar_untranslates);
  Bind(kPhonetic, translation.steno_phonetic);
  BindChoice(kPhoneticType, translation.phonetic_type, {0, 1});
  Bind(kIntegral, settings().integral_tran);
  Bind(kShowIntegral, translation.mark_composed_words);
  Bind(kTieRelated, translation.tie_related_items);
  Bind(kByLines, translation.auto_by);
  Bind(kTuckPunctuation, translation.quote_tuck);
  Bind(kFirstConflict, translation.first_conflict);
  Bind(kNoDoubleParagraphs, translation.join_same_speaker);
  Bind(kConvertAnswer, translation.answer_to_witness);
  Bind(kAnswerTo, translation.answer_to);
  Bind(kNonCapping, translation.uncapitalized_words);
  Bind(kFixMisstrokes, translation.fix_misstrokes);
  BindStrokes(kDragged, kDraggedSteno, translation.drag_keys);
  BindStrokes(kDropped, kDroppedSteno, translation.drop_keys);

  OnButton(kSetIntegral, [this] { context_.user.EditList(SettingsList::kOnestroke); });
  OnDialogButton(kArdelis, context.dialogs.ardelis);
  OnDialogButton(kSpeakers, context.dialogs.default_speakers);
}

/// Both borders are stored in one text, so there can't be a right border without a left one.
void CUTranDlg::BindBorders() {
  std::string& borders = settings().translation.untran_borders;
  Bind(
      [this, &borders] {
        SetText(kLeftBorder, borders.substr(0, 1));
        SetText(kRightBorder, borders.empty() ? "" : borders.substr(1, 1));
      },
      [this, &borders] {
        borders = GetText(kLeftBorder);
        if (!borders.empty()) borders += GetText(kRightBorder);
      });
}

}  // namespace quorvex
