#include "editor/paragraphs/label_draft.h"

#include <algorithm>
#include <functional>

namespace quorvex {
namespace {

std::u16string Cleaned(std::u16string text) {
  std::ranges::replace_if(
      text, [](char16_t c) { return c < u' '; }, u' ');
  return text;
}

}  // namespace

LabelDraft::LabelDraft(const std::vector<std::u16string>& labels) {
  for (const std::u16string& label : labels) {
    rows_.push_back({label, static_cast<int>(rows_.size())});
  }
}

int LabelDraft::Add(std::u16string text) {
  rows_.push_back({Cleaned(std::move(text))});
  return static_cast<int>(rows_.size()) - 1;
}

void LabelDraft::Change(int row, std::u16string text) {
  rows_[row].text = Cleaned(std::move(text));
  rows_[row].changed = true;
}

void LabelDraft::Delete(int row) {
  if (rows_.size() < 2) return;
  if (rows_[row].origin >= 0) deleted_.push_back(rows_[row].origin);
  std::ranges::sort(deleted_, std::greater());
  rows_.erase(rows_.begin() + row);
}

const PghFormatData* LabelDraft::FindFormatWith(int row,
                                                const std::vector<PghFormatData>& formats) const {
  const auto found = std::ranges::find(formats, rows_[row].origin, &PghFormatData::label);
  return found == formats.end() ? nullptr : &*found;
}

int LabelDraft::Apply(int row, std::vector<std::u16string>& labels,
                      std::vector<PghFormatData>* formats) const {
  int chosen = 0;
  for (int i = 0; i < std::ssize(rows_); ++i) {
    int number = rows_[i].origin;
    if (number < 0 || number >= std::ssize(labels)) {
      number = static_cast<int>(labels.size());
      labels.push_back(rows_[i].text);
    } else if (rows_[i].changed) {
      labels[number] = rows_[i].text;
    }
    if (i == row) chosen = number;
  }
  for (const int gone : deleted_) {
    if (gone >= std::ssize(labels)) continue;
    labels.erase(labels.begin() + gone);
    if (chosen > gone) --chosen;
    if (!formats) continue;
    for (PghFormatData& format : *formats) {
      if (format.label > gone) --format.label;
    }
  }
  return chosen;
}

}  // namespace quorvex
