#include "spelling/aspell_library.h"

#include <algorithm>

#include <aspell.h>

#include "core/text/code_page.h"

namespace quorvex {
namespace {

/// Calls `function` with the word in UTF-8 and its length. Most words are plain ASCII, which needs
/// no conversion.
template <typename Function>
auto WithUtf8(std::string_view word, Function function) {
  const bool is_ascii =
      std::all_of(word.begin(), word.end(), [](unsigned char c) { return c < 0x80; });
  if (is_ascii) return function(word.data(), static_cast<int>(word.size()));
  const std::string utf8 = NarrowToUtf8(word);
  return function(utf8.data(), static_cast<int>(utf8.size()));
}

}  // namespace

void AspellLibrary::Deleter::operator()(AspellConfig* config) const {
  delete_aspell_config(config);
}

void AspellLibrary::Deleter::operator()(AspellSpeller* speller) const {
  delete_aspell_speller(speller);
}

AspellLibrary::AspellLibrary() : config_(new_aspell_config()) { SetConfig("encoding", "utf-8"); }

bool AspellLibrary::SetConfig(const std::string& key, const std::string& value) {
  return aspell_config_replace(config_.get(), key.c_str(), value.c_str()) != 0;
}

bool AspellLibrary::Open() {
  AspellCanHaveError* result = new_aspell_speller(config_.get());
  if (aspell_error_number(result) != 0) {
    delete_aspell_can_have_error(result);
    return false;
  }
  speller_.reset(to_aspell_speller(result));
  return true;
}

bool AspellLibrary::Check(std::string_view word) const {
  if (!IsOpen()) return false;
  return WithUtf8(word, [this](const char* text, int size) {
    return aspell_speller_check(speller_.get(), text, size) == 1;
  });
}

std::vector<std::string> AspellLibrary::Suggest(std::string_view word) const {
  std::vector<std::string> suggestions;
  if (!IsOpen() || word.empty()) return suggestions;
  const AspellWordList* list = WithUtf8(word, [this](const char* text, int size) {
    return aspell_speller_suggest(speller_.get(), text, size);
  });
  if (list == nullptr) return suggestions;
  AspellStringEnumeration* elements = aspell_word_list_elements(list);
  while (const char* element = aspell_string_enumeration_next(elements)) {
    suggestions.push_back(Utf8ToNarrow(element));
  }
  delete_aspell_string_enumeration(elements);
  return suggestions;
}

bool AspellLibrary::AddToSession(std::string_view word) {
  if (!IsOpen() || word.empty()) return false;
  return WithUtf8(word, [this](const char* text, int size) {
    return aspell_speller_add_to_session(speller_.get(), text, size) == 1;
  });
}

void AspellLibrary::ClearSession() {
  if (IsOpen()) aspell_speller_clear_session(speller_.get());
}

DictionaryNames AspellLibrary::Names() const {
  if (!IsOpen()) return {};
  const auto value = [config = aspell_speller_config(speller_.get())](const char* key) {
    const char* text = aspell_config_retrieve(config, key);
    return std::string(text != nullptr ? text : "");
  };
  return {value("lang"), value("master-path"), value("dict-dir"), value("data-dir")};
}

}  // namespace quorvex
