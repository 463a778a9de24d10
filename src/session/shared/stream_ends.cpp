#include "session/shared/stream_ends.h"

#include <fstream>
#include <sstream>

#include "core/files/files.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/job/day_on_air.h"

namespace quorvex {

void StreamEnds::KeepIn(const std::filesystem::path& file) {
  file_ = file;
  std::string content;
  if (!ReadWholeFile(file_, content)) return;  // there is none yet
  DeleteFileForced(file_);
  for (const std::string& line : SplitString(content, '\n')) {
    std::istringstream words(line);
    std::string day, name;
    StreamEnd end;
    words >> day >> end.place >> end.reach;
    if (day != DescribeDayOnAir() || words.get() != ' ' || !std::getline(words, name)) continue;
    ends_[Utf8ToWide(name)] = end;
  }
  for (const auto& [name, end] : std::exchange(ends_, {})) Note(name, end);
}

StreamEnd StreamEnds::Find(const std::u16string& name) const {
  const auto found = ends_.find(name);
  return found == ends_.end() ? StreamEnd() : found->second;
}

/// A failure does little harm: tablets that sleep while the program is left may lack some text.
void StreamEnds::Note(const std::u16string& name, const StreamEnd& end) {
  if (Find(name) == end) return;
  ends_[name] = end;
  if (file_.empty()) return;
  // Each line begins with its break, so that half a line of a full disk spoils no other.
  std::ofstream(file_, std::ios::binary | std::ios::app)
      << '\n' + DescribeDayOnAir() + ' ' + std::to_string(end.place) + ' ' +
             std::to_string(end.reach) + ' ' + WideToUtf8(name);
}

void StreamEnds::NoteSending(const std::u16string& name, std::size_t begin, std::size_t end) {
  constexpr std::size_t kBetweenNotes = 256;  // some lines
  if (end > Find(name).reach) Note(name, {begin, end + kBetweenNotes});
}

}  // namespace quorvex
