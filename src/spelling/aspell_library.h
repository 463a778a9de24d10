#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "spelling/master_words.h"

struct AspellConfig;
struct AspellSpeller;

namespace quorvex {

/// Wraps the spelling library, which speaks UTF-8, for texts in the user's code page.
class AspellLibrary {
 public:
  AspellLibrary();

  bool SetConfig(const std::string& key, const std::string& value);
  bool Open();
  bool IsOpen() const { return speller_ != nullptr; }

  bool Check(std::string_view word) const;
  std::vector<std::string> Suggest(std::string_view word) const;
  /// Makes the library accept a word until the session is cleared. False when the library doesn't
  /// take the text for a word.
  bool AddToSession(std::string_view word);
  void ClearSession();

  /// The names of the dictionary that is open.
  DictionaryNames Names() const;

 private:
  struct Deleter {
    void operator()(AspellConfig* config) const;
    void operator()(AspellSpeller* speller) const;
  };

  std::unique_ptr<AspellConfig, Deleter> config_;
  std::unique_ptr<AspellSpeller, Deleter> speller_;
};

}  // namespace quorvex
