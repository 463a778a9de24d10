#include "windows/dictionary/find/regex_dialog.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/dictionary.h"
#include "string_ids/settings.h"

namespace quorvex {
namespace {

using namespace dlg::search_builder;
using Kind = PatternPiece::Kind;
using Times = PatternPiece::Times;

}  // namespace

CRegexDlg::CRegexDlg(QWidget* parent) : CDialogExt(dlg::kSearchBuilder, parent) {
  SetCaptionIcon(cmd::kFind);
  Bind(kPattern, pattern);
  ClearPiece();
  OnChange(kKind, [this] {
    if (const auto text = PatternPiece::TextOf(ReadPiece().kind)) SetText(kText, *text);
  });
  EnableWhen(kText, [this] { return ReadPiece().TakesText(); });
  EnableWhen(kNumber, [this] { return ReadPiece().times >= Times::kExactly; });
  EnableWhen(kMaximum, [this] { return ReadPiece().times == Times::kBetween; });
  EnableWhen(kAdd, [this] {
    const PatternPiece piece = ReadPiece();
    return piece.kind > Kind::kNone && piece.times > Times::kNone && !piece.text.empty();
  });
  OnChange(kAtStart,
           [this] { SetText(kPattern, AnchorStart(GetText(kPattern), IsChecked(kAtStart))); });
  OnChange(kAtEnd, [this] { SetText(kPattern, AnchorEnd(GetText(kPattern), IsChecked(kAtEnd))); });
  OnClick(kAdd, [this] { AddToPattern(); });
}

PatternPiece CRegexDlg::ReadPiece() const {
  return {static_cast<Kind>(GetNumber(kKind)), GetText(kText),
          static_cast<Times>(GetNumber(kTimes)), GetNumber(kNumber), GetNumber(kMaximum)};
}

void CRegexDlg::AddToPattern() {
  const std::optional<std::string> piece = ReadPiece().ToPattern();
  if (!piece) {
    ShowAlert(str::kRangeNeedsHyphen);
    return FocusControl(kText);
  }
  SetText(kPattern, AnchorEnd(AnchorEnd(GetText(kPattern), false) + *piece, IsChecked(kAtEnd)));
  ClearPiece();
}

void CRegexDlg::ClearPiece() {
  for (const int control : {kKind, kTimes, kNumber, kMaximum}) SetNumber(control, 0);
  SetText(kText, "");
  FocusControl(kKind);
}

}  // namespace quorvex
