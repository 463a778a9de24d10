#include "dictionary/editing/key_review.h"

#include "core/files/paths.h"
#include "dictionary/editing/entry_edits.h"

namespace quorvex {

KeyReview::KeyReview(DixEntry entry, DixRegistry& registry, OpenDictionary session)
    : entry_(std::move(entry)), registry_(registry), session_(std::move(session)) {
  entry_.text.clear();
  entry_.remarks.clear();
}

void KeyReview::Look(CDixDoc* dictionary, unsigned flags, Line line) {
  DixEntry found = entry_;
  if (dictionary) dictionary->Lookup(found, flags);
  if (found.text.empty()) return;
  line.text = found.Comment().empty() ? found.text : found.text + "~~" + found.GetComment();
  lines_.push_back(std::move(line));
}

void KeyReview::LookIntoMain(std::string_view name, OpenDictionary main) {
  Look(main(), 0, {.prefix = std::string(name) + "(Main): ", .open = main});
}

void KeyReview::LookIntoSession() {
  Look(session_(), 0, {.prefix = "(Temporary): ", .open = session_});
}

DixRegistry::Lease KeyReview::OpenExisting(const std::filesystem::path& file) const {
  return IsRegularFile(file) ? registry_.Open(file) : DixRegistry::Lease();
}

void KeyReview::LookIntoFile(std::string_view name, const std::filesystem::path& file) {
  DixRegistry::Lease dictionary = OpenExisting(file);
  Look(dictionary.get(), CDixDoc::kCopyText, {.prefix = std::string(name) + ": ", .file = file});
  registry_.Close(dictionary);
}

void KeyReview::DeleteFrom(CDixDoc* dictionary) const {
  if (dictionary == nullptr) return;
  const UndoGroup group(*dictionary);
  dictionary->DeleteEntry(entry_);
}

void KeyReview::DeleteLine(std::size_t line) { DeleteLine(line, session_()); }

void KeyReview::DeleteLine(std::size_t line, CDixDoc* session) {
  if (line >= lines_.size()) return;
  if (lines_[line].open) {
    DeleteFrom(lines_[line].open());
  } else {
    DixRegistry::Lease dictionary = OpenExisting(lines_[line].file);
    if (!dictionary) return;
    // The session has its own copy of the definition, which would go on being used.
    DeleteFrom(session);
    DeleteFrom(dictionary.get());
    registry_.Close(dictionary);
  }
  lines_.erase(lines_.begin() + static_cast<std::ptrdiff_t>(line));
}

void KeyReview::DeleteAllExcept(std::size_t kept) {
  const std::filesystem::path kept_file = kept < lines_.size() ? lines_[kept].file : "";
  const bool keeps_session =
      kept < lines_.size() && lines_[kept].open && lines_[kept].open() == session_();
  for (std::size_t line = lines_.size(); line-- > 0;) {
    // A job may list a file twice, so lines with the file of the kept one stay too.
    if (line == kept || (!kept_file.empty() && lines_[line].file == kept_file)) continue;
    DeleteLine(line, keeps_session ? nullptr : session_());
  }
}

}  // namespace quorvex
