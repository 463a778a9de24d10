#include "windows/dictionary/starter_dictionary.h"

#include <QFile>

#include "dictionary/dix_doc.h"
#include "dictionary/files/dix_text_lines.h"

namespace quorvex {

std::vector<DixEntry> StarterEntries() {
  QFile file(QStringLiteral(":/dictionary/starter.txt"));
  if (!file.open(QIODevice::ReadOnly)) return {};
  return EntriesFromText(file.readAll().toStdString());
}

Result MakeFirstDictionary(const std::filesystem::path& path) {
  CDixDoc dictionary;
  if (!dictionary.OnOpenDocument(path))
    return Result::Failure("The first dictionary can't be made.");
  if (dictionary.store().main_index().GetCount() > 0)
    return Result::Ok();  // the user has brought this dictionary along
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
