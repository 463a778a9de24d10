#include "spelling/master_sounds.h"

#include <exception>
#include <map>
#include <string>
#include <utility>

#include "core/log.h"
#include "core/text/code_page.h"
#include "spelling/phonetic_rules.h"

namespace quorvex {

namespace {

PhoneticIndex ListBySound(std::stop_token stop, const DictionaryNames& dictionary) {
  try {
    const PhoneticRules rules = PhoneticRules::Load(dictionary.data_folder, dictionary.language);
    return PhoneticIndex(rules, ReadMasterWords(dictionary, stop), stop);
  } catch (const std::exception& error) {
    WriteLog(std::string("No list of words by sound: ") + error.what());
    return {};
  }
}

}  // namespace

MasterSounds& MasterSounds::Of(const DictionaryNames& dictionary) {
  static std::map<std::pair<DictionaryNames, CodePage>, MasterSounds> lists;
  return lists.try_emplace({dictionary, GetCodePage()}, dictionary).first->second;
}

MasterSounds::MasterSounds(const DictionaryNames& dictionary)
    : patience_ends_(std::chrono::steady_clock::now() + std::chrono::seconds(10)) {
  std::packaged_task task(ListBySound);
  index_ = task.get_future();
  worker_ = std::jthread(std::move(task), dictionary);
}

const PhoneticIndex& MasterSounds::Index() {
  static const PhoneticIndex nothing;
  return index_.wait_until(patience_ends_) == std::future_status::ready ? index_.get() : nothing;
}

}  // namespace quorvex
