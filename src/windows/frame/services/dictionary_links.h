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

/// Functions that dictionary windows need from other subjects. Each subject sets its own when its
/// part is added.
struct DictionaryLinks {
  std::function<SpellingVerdict(QWidget* parent, const std::string& word)> ask_about_word;
  /// The definitions of exactly this word; empty when there are none.
  std::function<std::string(const std::string& word)> define_word;
  /// Lets the user edit a macro. False when cancelled.
  std::function<bool(QWidget* parent, CMacro& macro)> edit_macro;
  /// Imports a dictionary of any format.
  std::function<void(CDixDoc& dictionary, const std::filesystem::path& file)> import_file;
  /// Exports rows of a dictionary. `format` is the row chosen in the export dialog. An empty
  /// `start_key` begins at the first row.
  std::function<void(CDixDoc& dictionary, DixSortIndex& rows, const std::filesystem::path& file,
                     int format, const std::string& start_key)>
      export_rows;
};

/// Where subjects set their functions. The object is made at the first call.
inline DictionaryLinks& GetDictionaryLinks(Services& services) {
  if (auto* links = FindService<DictionaryLinks>()) return *links;
  auto& links = services.Keep<DictionaryLinks>();
  services.Offer<DictionaryLinks>(links);
  return links;
}

/// The functions, for dictionary windows that call them. All are empty without a main window.
inline const DictionaryLinks& DictionaryHelp() {
  static const DictionaryLinks kNone;
  const auto* links = FindService<DictionaryLinks>();
  return links ? *links : kNone;
}

}  // namespace quorvex
