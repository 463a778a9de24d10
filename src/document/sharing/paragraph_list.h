#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace quorvex {

class CEngDoc;

// Compares whole copies of a shared transcript by lists of their paragraphs.

/// Marks all paragraphs as known to the peers in their present state.
void TakeAllAsSent(CEngDoc& document);

/// The list of all paragraphs, with "12.2B1AF300/" for each: its id, then the low 16 bits of its
/// text hash and of its units hash, each with the low byte first. All paragraphs count as sent
/// afterwards.
std::u16string BuildParagraphHashList(CEngDoc& document);
/// The high 16 bits of the same hashes, one paragraph after the other. Of a hundred thousand
/// changed paragraphs, one or two have the low ones that they had before.
std::u16string BuildHighHashes(const CEngDoc& document);

/// Arranges the document's paragraphs as in the host's list, and returns the ids of those that have
/// to be fetched. An incomplete or impossible list changes nothing, and the result is empty.
std::optional<std::vector<int>> ReconcileParagraphList(CEngDoc& document, std::u16string_view list,
                                                       std::u16string_view high_hashes = {});

/// Whether following this list would remove or replace a paragraph that has text.
bool LosesTextTo(const CEngDoc& document, std::u16string_view list);

/// Ids of paragraphs as a list: "4/9/12/".
std::u16string BuildIdList(const std::vector<int>& ids);
std::vector<int> ReadIdList(std::u16string_view list);

/// Works out one number for everything that these lists say. Only paragraphs that have changed are
/// read again, so it can be done every few seconds. No changes may be waiting to be sent.
class ParagraphDigest {
 public:
  std::uint32_t Compute(const CEngDoc& document);
  void Forget() { known_.clear(); }

 private:
  struct Known {
    std::uint64_t revision;
    std::uint32_t text_hash;
    std::uint32_t units_hash;
  };

  std::unordered_map<int, Known> known_;
};

}  // namespace quorvex
