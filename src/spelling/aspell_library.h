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

/// The spelling library behind texts in the user's code page.
class AspellLibrary {
 public:
  AspellLibrary();

  bool SetConfig(const std::string& key, const std::string& value);
  bool Open();
  bool IsOpen() const { return speller_ != nullptr; }

  bool Check(std::string_view word) const;
  std::vector<std::string> Suggest(std::string_view word) const;
  /// False for texts that the library doesn't take for a word.
  bool AddToSession(std::string_view word);
  void ClearSession();

  /// What the open dictionary is called.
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
