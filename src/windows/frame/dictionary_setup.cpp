#include "windows/frame/dictionary_setup.h"

#include <QFile>

#include "dictionary/dix_doc.h"
#include "dictionary/files/dix_text_lines.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

std::vector<DixEntry> StarterEntries() {
  QFile file(QStringLiteral(":/dictionary/starter.txt"));
  if (!file.open(QIODevice::ReadOnly)) return {};
  return EntriesFromText(file.readAll().toStdString());
}

}  // namespace

std::shared_ptr<const DixOptions> MakeDixOptions(const CUserSet& user) {
  auto options = std::make_shared<DixOptions>();
  options->make_conflicts = user.settings.edit.make_conflicts;
  options->compose = user.settings.integral_tran;
  options->mark_composed = user.settings.translation.pre_suf_untrans;
  options->one_stroke_rules = user.one_stroke_rules();
  options->built_in = StarterEntries;
  return options;
}

Result MakeFirstDictionary(const std::filesystem::path& path) {
  CDixDoc dictionary;
  if (!dictionary.OnOpenDocument(path))
    return Result::Failure("The first dictionary can't be made.");
  {
    const CDixDoc::Batch batch(dictionary);
    for (DixEntry& entry : StarterEntries()) {
      dictionary.StoreEntry(std::move(entry), CDixDoc::kNewEntry);
    }
  }
  return dictionary.SaveDictionary() ? Result::Ok()
                                     : Result::Failure("The first dictionary can't be written.");
}

}  // namespace quorvex
