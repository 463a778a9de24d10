#include "windows/dictionary/entry/ai_data_dialog.h"

#include "command_ids.h"
#include "core/language/word_class.h"
#include "dialog_ids/dictionary.h"
#include "string_ids/core.h"
#include "windows/kit/pick_lists.h"

namespace quorvex {
namespace {

using namespace dlg::ai_data;
namespace box = dlg::grammar;

constexpr std::pair<int, WordClass> kPlainClasses[] = {
    {box::kArticle, kArticle},        {box::kNoun, kNoun},     {box::kVerb, kVerb},
    {box::kAdjective, kAdjective},    {box::kAdverb, kAdverb}, {box::kPreposition, kPreposition},
    {box::kConjunction, kConjunction}};

}  // namespace

CConAIDlg::CConAIDlg(std::string conflict, std::string_view ai_data, QWidget* parent)
    : CDialogExt(dlg::kAiData, parent),
      conflict_(std::move(conflict)),
      items_(ReadAIItems(ai_data)) {
  setWindowTitle(ToQt(conflict_));
  SetCaptionIcon(cmd::kOpenDictionary);
  FillList(0);
  for (const int button : {kModify, kDelete}) {
    EnableWhen(button, [this] { return GetNumber(kItems) >= 0; });
  }
  OnClick(kAdd, [this] {
    AIItem item;
    if (!AskItem(item)) return;
    items_.insert(items_.begin(), item);
    FillList(0);
  });
  OnClick(kModify, [this] {
    const int row = GetNumber(kItems);
    if (row >= 0 && AskItem(items_[static_cast<std::size_t>(row)])) FillList(row);
  });
  OnClick(kDelete, [this] {
    const int row = GetNumber(kItems);
    if (row < 0) return;
    items_.erase(items_.begin() + row);
    FillList(row);
  });
  OnClick(kLock, [this] {
    if (items_.empty() || items_.back() != kConflictLock) items_.push_back(kConflictLock);
    FillList(GetNumber(kItems));
  });
}

void CConAIDlg::FillList(int chosen) {
  std::vector<std::string> lines;
  for (const AIItem& item : items_) lines.push_back(DescribeAIItem(item, conflict_));
  SetItems(kItems, lines);
  SetNumber(kItems, std::min(chosen, static_cast<int>(lines.size()) - 1));
}

bool CConAIDlg::AskItem(AIItem& item) {
  CGramDlg left(item.left, tr("The word before the conflict is:"), this);
  if (!RunDialog(left)) return false;
  CPickDlg choice(ConflictAlternatives(conflict_), item.alternative - 1, this);
  if (!RunDialog(choice) || choice.selection < 0) return false;
  CGramDlg right(item.right, tr("The word after the conflict is:"), this);
  if (!RunDialog(right)) return false;
  item = {static_cast<std::uint8_t>(left.GetCode()), static_cast<std::uint8_t>(right.GetCode()),
          choice.selection + 1};
  return true;
}

CGramDlg::CGramDlg(int code, const QString& which_word, QWidget* parent)
    : CDialogExt(dlg::kGrammar, parent) {
  SetText(box::kSide, which_word);
  std::vector<std::string> names(1);
  for (int special = kStatementEdge; special <= kQuestionEdge; ++special) {
    names.push_back(LoadResString(str::kClassStatementEdge + special - kStatementEdge));
  }
  SetItems(box::kSpecial, names);
  const bool is_special = code >= kStatementEdge;
  SetNumber(box::kSpecial, is_special ? code - kStatementEdge + 1 : 0);
  for (const auto& [check, bit] : kPlainClasses) {
    SetChecked(check, !is_special && (code & bit) != 0);
    EnableWhen(check, [this] { return GetNumber(box::kSpecial) <= 0; });
  }
}

int CGramDlg::GetCode() const {
  if (const int row = GetNumber(box::kSpecial); row > 0) return kStatementEdge + row - 1;
  int code = kUnknownClass;
  for (const auto& [check, bit] : kPlainClasses) code |= IsChecked(check) ? bit : kUnknownClass;
  return code;
}

}  // namespace quorvex
