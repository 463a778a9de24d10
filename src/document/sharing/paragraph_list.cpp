#include "document/sharing/paragraph_list.h"

#include <unordered_set>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/change_scope.h"
#include "document/eng_doc.h"
#include "document/sharing/moved_cursors.h"
#include "document/xml/reading_limits.h"

namespace quorvex {

namespace {

constexpr std::size_t kHashDigits = 8;

enum class Half { kLow, kHigh };

/// A half of a paragraph's text hash and of its units hash, each with the low byte first.
std::string WriteHashes(const CParagraph& paragraph, Half half) {
  std::string text;
  for (std::uint32_t hash : {paragraph.GetTextHash(), paragraph.GetUnitsHash()}) {
    if (half == Half::kHigh) hash >>= 16;
    text += ByteToHex(hash & 0xFF) + ByteToHex(hash >> 8 & 0xFF);
  }
  return text;
}

struct ListedParagraphs {
  std::vector<int> ids;
  std::vector<std::string> hashes;
};

std::optional<ListedParagraphs> ReadHashList(std::u16string_view list) {
  if (!list.starts_with(u"1.") || !list.ends_with(u'/')) return {};
  list.remove_suffix(1);
  ListedParagraphs listed;
  std::unordered_set<int> seen;
  for (const std::string& entry : SplitString(WStringToStdString(list), '/')) {
    const std::size_t dot = entry.find('.');
    const int id = StringToInt(entry);
    const bool is_possible = dot != entry.npos && entry.size() == dot + 1 + kHashDigits && id > 0 &&
                             id <= ParagraphChain::kMaxGivenId && seen.insert(id).second;
    if (!is_possible || seen.size() > xml::kMaxItems) return {};
    listed.ids.push_back(id);
    listed.hashes.push_back(entry.substr(dot + 1));
  }
  return listed;
}

}  // namespace

void TakeAllAsSent(CEngDoc& document) {
  for (CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    each->SetFlags(kAllParts);
  }
}

std::u16string BuildParagraphHashList(CEngDoc& document) {
  TakeAllAsSent(document);
  std::string list;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    list += IntToString(each->GetId()) + '.' + WriteHashes(*each, Half::kLow) + '/';
  }
  return StdStringToWString(list);
}

std::u16string BuildHighHashes(const CEngDoc& document) {
  std::string hashes;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    hashes += WriteHashes(*each, Half::kHigh);
  }
  return StdStringToWString(hashes);
}

std::optional<std::vector<int>> ReconcileParagraphList(CEngDoc& document, std::u16string_view list,
                                                       std::u16string_view high_hashes) {
  const std::optional<ListedParagraphs> listed = ReadHashList(list);
  if (!listed) return {};
  const ChangeBatch batch(document);
  const ChangeScope scope(document, ChangeOrigin::kPeer);
  MovedCursors& cursors = document.Get<MovedCursors>();
  cursors.KeepTheirWords(listed->ids);
  cursors.StayAtEnd([&] { document.ArrangeParagraphs(listed->ids); });
  TakeAllAsSent(document);
  std::vector<int> wanted;
  const CParagraph* paragraph = &document.GetFirstParagraph();
  for (const std::string& hashes : listed->hashes) {
    const std::string high = WStringToStdString(high_hashes.substr(0, kHashDigits));
    high_hashes.remove_prefix(high.size());
    const bool is_same = WriteHashes(*paragraph, Half::kLow) == hashes &&
                         (high.empty() || WriteHashes(*paragraph, Half::kHigh) == high);
    if (!is_same) wanted.push_back(paragraph->GetId());
    paragraph = paragraph->Next();
  }
  return wanted;
}

bool LosesTextTo(const CEngDoc& document, std::u16string_view list) {
  const std::optional<ListedParagraphs> listed = ReadHashList(list);
  if (!listed) return false;
  std::unordered_map<int, std::string_view> hashes;
  for (std::size_t i = 0; i < listed->ids.size(); ++i) hashes[listed->ids[i]] = listed->hashes[i];
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    const bool stays = hashes[each->GetId()] == WriteHashes(*each, Half::kLow);
    if (!stays && !each->GetPlainText().empty()) return true;
  }
  return false;
}

std::u16string BuildIdList(const std::vector<int>& ids) {
  std::u16string list;
  for (const int id : ids) list += IntToWideText(id) + u'/';
  return list;
}

std::vector<int> ReadIdList(std::u16string_view list) {
  std::vector<int> ids;
  for (auto end = list.find(u'/'); end != list.npos; end = list.find(u'/')) {
    ids.push_back(WStringToInt(list.substr(0, end)));
    list.remove_prefix(end + 1);
  }
  return ids;
}

std::uint32_t ParagraphDigest::Compute(const CEngDoc& document) {
  constexpr std::uint32_t kPrime = 16777619;
  std::uint32_t digest = 0;
  for (const CParagraph* each = &document.GetFirstParagraph(); each; each = each->Next()) {
    const auto [known, is_new] = known_.try_emplace(each->GetId());
    if (is_new || known->second.revision != each->revision()) {
      known->second = {each->revision(), each->GetTextHash(), each->GetUnitsHash()};
    }
    digest = (digest ^ static_cast<std::uint32_t>(each->GetId())) * kPrime;
    digest = (digest ^ known->second.text_hash) * kPrime;
    digest = (digest ^ known->second.units_hash) * kPrime;
  }
  return digest;
}

}  // namespace quorvex
