#pragma once

#include <string>
#include <vector>

#include "dictionary/dix_registry.h"
#include "dictionary/list/dix_list.h"
#include "dictionary/made_entries.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {

inline std::vector<std::string> TextsOf(const std::vector<DixEntry>& entries) {
  std::vector<std::string> texts;
  for (const DixEntry& entry : entries) texts.push_back(entry.text);
  return texts;
}

/// The text of an entry; empty if the dictionary doesn't have the steno.
inline std::string TextOf(CDixDoc& dictionary, std::string_view steno) {
  DixEntry entry = Entry(steno);
  dictionary.Lookup(entry);
  return entry.text;
}

/// A dictionary listed by text, with a user who wants to be asked about conflicts.
struct ListedDictionary {
  explicit ListedDictionary(std::vector<DixEntry> entries = {
                                Entry("A*PBT", "ant"), Entry("PWAOE", "bee"), Entry("KAT", "cat"),
                                Entry("TKOG", "dog"), Entry("AOEL", "eel")}) {
    for (const DixEntry& entry : entries) dictionary->StoreEntry(entry);
    list.SetOrder(DixSortKind::kText, true);
    list.SelectRow(0);
  }

  std::vector<std::string> Rows() const {
    std::vector<std::string> texts;
    for (int row = 0; row < list.GetRowCount(); ++row) texts.push_back(list.EntryAt(row).text);
    return texts;
  }
  std::vector<std::string> Marked() const { return TextsOf(list.MarkedEntries()); }
  void Mark(int from, int to) {
    list.SelectRow(from);
    list.ClickRow(to, DixList::Click::kExtend);
  }

  TempFolder folder;
  ScriptedPrompts user;
  DixRegistry registry{std::make_shared<DixOptions>(DixOptions{.make_conflicts = true})};
  DixRegistry::Lease dictionary = registry.Open(folder / "Own.dix");
  DixList list{*dictionary};
};

}  // namespace quorvex
