#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "dictionary/dix_doc.h"
#include "dictionary/editing/entry_spelling.h"
#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

struct CMacro;

/// What dictionary windows ask of other subjects. Each fills in its own when its part is added.
struct DictionaryLinks {
  std::function<SpellingVerdict(QWidget* parent, const std::string& word)> ask_about_word;
  /// The definitions of exactly this word; empty without any.
  std::function<std::string(const std::string& word)> define_word;
  /// False when cancelled.
  std::function<bool(QWidget* parent, CMacro& macro)> edit_macro;
  /// Reads a dictionary of any format.
  std::function<void(CDixDoc& dictionary, const std::filesystem::path& file)> import_file;
  /// Formats count the rows of the export dialog. An empty key starts at the first row.
  std::function<void(CDixDoc& dictionary, DixSortIndex& rows, const std::filesystem::path& file,
                     int format, const std::string& start_key)>
      export_rows;
};

/// Made for whoever asks first.
inline DictionaryLinks& GetDictionaryLinks(Services& services) {
  if (auto* links = FindService<DictionaryLinks>()) return *links;
  auto& links = services.Keep<DictionaryLinks>();
  services.Offer<DictionaryLinks>(links);
  return links;
}

/// For those who call them; all are empty without a main window.
inline const DictionaryLinks& DictionaryHelp() {
  static const DictionaryLinks kNone;
  const auto* links = FindService<DictionaryLinks>();
  return links ? *links : kNone;
}

}  // namespace quorvex
