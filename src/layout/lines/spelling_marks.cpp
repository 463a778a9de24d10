#include "layout/lines/spelling_marks.h"

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "layout/pages/running_text.h"
#include "spelling/speller.h"

namespace quorvex {
namespace {

constexpr int kGap = 40;  ///< between the letters and the strip
constexpr int kStrip = 20;

}  // namespace

std::vector<PageRect> SpellingMarks::Find(std::span<const Page> pages,
                                          const std::unordered_set<std::u16string>& accepted) {
  if (const std::uint64_t revision = GetSpeller().revision(); revision != revision_) {
    revision_ = revision;
    known_.clear();
  }
  std::vector<PageRect> marks;
  for (const Page& page : pages) {
    for (const PageLine& line : page.lines) {
      if (line.kind != LineKind::kText || line.has_tab) continue;
      const RunningText words(line);
      for (std::size_t begin = 0; begin < words.text.size();) {
        std::size_t end = begin;
        while (end < words.text.size() && IsWordCharNotHyphen(words.text[end])) ++end;
        const std::u16string word = words.text.substr(begin, end - begin);
        const std::u16string name = word.substr(0, word.size() - (word.ends_with(u"'s") ? 2 : 0));
        if (end > begin && !accepted.contains(name) && !IsCorrect(word)) {
          marks.push_back({words.places[begin], page.top + line.bottom() + kGap,
                           words.places[end] - words.places[begin], kStrip});
        }
        begin = end + 1;
      }
    }
  }
  return marks;
}

bool SpellingMarks::IsCorrect(const std::u16string& word) {
  const auto [known, is_new] = known_.try_emplace(word, false);
  if (is_new) known->second = SpellCheckWord(WStringToStdString(word));
  return known->second;
}

}  // namespace quorvex
