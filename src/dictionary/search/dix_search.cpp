#include "dictionary/search/dix_search.h"

#include <boost/regex.hpp>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "dictionary/editing/ai_items.h"
#include "dictionary/editing/entry_edits.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "string_ids/suggest.h"

namespace quorvex {
namespace {

/// Changes the first match in a text. Letter case counts.
class Replacer {
 public:
  Replacer(const std::string& pattern, std::string replacement)
      : is_wanted_(!pattern.empty()),
        pattern_(pattern, boost::regex::perl | boost::regex::no_except),
        replacement_(std::move(replacement)) {}

  /// The text after the replacement, or unchanged if there is no replacement text. Nothing when the
  /// pattern isn't found.
  std::optional<std::string> Apply(const std::string& text) const {
    if (!is_wanted_) return text;
    boost::smatch match;
    try {
      if (pattern_.status() != 0 || !boost::regex_search(text, match, pattern_)) return {};
    } catch (const std::runtime_error&) {
      return {};  // the search was given up, since this pattern would need too many steps
    }
    if (replacement_.empty()) return text;
    return match.prefix().str() + Expanded(match) + match.suffix().str();
  }

 private:
  /// The replacement text with "\1" and so on filled in. The library's own formats aren't used,
  /// since they would also read the backslashes that separate the alternatives of a conflict.
  std::string Expanded(const boost::smatch& match) const {
    std::string expanded;
    for (std::size_t i = 0; i < replacement_.size(); ++i) {
      const char next = replacement_[i + 1];
      if (replacement_[i] == '\\' && IsDigitChar(next) && next - '0' < std::ssize(match)) {
        expanded += match.str(next - '0');
        ++i;
      } else {
        expanded += replacement_[i];
      }
    }
    return expanded;
  }

  bool is_wanted_;
  boost::regex pattern_;
  std::string replacement_;
};

std::optional<DixEntry> Replaced(DixEntry entry, const Replacer& steno, const Replacer& text) {
  std::optional<std::string> new_text = text.Apply(entry.text);
  if (!new_text) return {};
  entry.SetAIData(FollowAlternatives(entry.AIData(), entry.text, *new_text));
  entry.text = std::move(*new_text);
  const std::string old_steno = DixEntryStenoText(entry);
  const std::optional<std::string> new_steno = steno.Apply(old_steno);
  if (!new_steno) return {};
  if (*new_steno == old_steno) return entry;
  if (entry.IsTextKey()) {
    const bool is_quoted =
        new_steno->size() > 1 && new_steno->front() == '"' && new_steno->back() == '"';
    entry.key = is_quoted ? new_steno->substr(1, new_steno->size() - 2) : *new_steno;
  } else {
    entry.key = StenoTextToKeys(*new_steno, entry.GetLayout());
  }
  if (entry.key.empty()) return {};
  return entry;
}

enum Reply { kYes, kNo, kAll };

int AskToReplace(const DixEntry& from, const DixEntry& to) {
  return ShowAlert(str::kReplaceThisInstance, Buttons::kOwnLabels,
                   DixEntryStenoText(from) + " = " + from.text + " --> \n" + DixEntryStenoText(to) +
                       " = " + to.text + "      \n");
}

/// Offers to replace what the search finds, entry by entry. False when nothing was found.
bool ReplaceEntries(DixList& list, const DixSearch& search) {
  CDixDoc& dictionary = list.dictionary();
  const Replacer steno(search.steno_pattern, search.new_steno);
  const Replacer text(search.text_pattern, search.new_text);
  // The ids are collected first. A changed entry gets a new id, so it doesn't come up again.
  const std::vector<std::uint32_t> ids = list.index().GetIds();
  const UndoGroup group(dictionary);
  std::optional<CDixDoc::Batch> all_the_rest;
  std::unique_ptr<Progress> progress;
  bool found = false;
  int answer = CDixDoc::kOverwrite;
  for (std::size_t i = 0; i < ids.size() && answer != CDixDoc::kCancelled; ++i) {
    if (progress && !progress->Advance(static_cast<std::int64_t>(i))) break;
    const std::optional<DixEntry> entry = dictionary.store().GetEntry(ids[i]);
    const std::optional<DixEntry> changed = entry ? Replaced(*entry, steno, text) : std::nullopt;
    found = found || changed;
    if (!changed || changed == entry) continue;
    const int reply = all_the_rest ? kYes : AskToReplace(*entry, *changed);
    if (reply == kNo) continue;
    if (reply != kYes && reply != kAll) break;
    if (reply == kAll) {
      all_the_rest.emplace(dictionary);
      dictionary.store().MarkAllIndexesStale();
      progress = StartProgress(cmd::kFind, str::kWriting);
      progress->SetRange(0, std::ssize(ids));
    }
    answer = ChangeEntry(dictionary, *entry, *changed, answer);
  }
  return found;
}

}  // namespace

void FindEntries(DixList& list, const DixSearch& search) {
  bool found = false;
  if (search.ReplacesSteno() || search.ReplacesText()) {
    found = ReplaceEntries(list, search);
    list.dictionary().UpdateAllViews();
    list.SelectRow(0);
  } else {
    list.SetFilters(search.steno_pattern, search.text_pattern);
    found = list.GetRowCount() > 0;
  }
  if (list.GetRowCount() == 0) list.SetFilters({}, {});
  if (!found) ShowAlert(str::kNotFound, Buttons::kOk, search.name);
}

std::optional<std::string> FilterOfSuggestion(int code) {
  switch (code) {
    case str::kSuggestViewAllEntries:
      return "";
    case str::kSuggestFindCapitalized:
      return "^[A-Z](.*)$";
    case str::kSuggestFindConflicts:
      return R"(\\)";
    case str::kSuggestFindPhrases:
      return " ";
    case str::kSuggestFindAffixes:
      return R"((\^\})|(\{\^))";
    case str::kSuggestFindSpeakers:
      return R"(\{S:([^\}]+)\})";
    case str::kSuggestFindNumbers:
      return R"(\d)";
    case str::kSuggestFindParagraphs:
      return R"(\{([QANPC]|S:[^\}]*)\})";
    default:
      return {};
  }
}

}  // namespace quorvex
