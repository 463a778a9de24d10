#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace quorvex {

class CEngDoc;

// How whole copies of a shared transcript are compared.

/// From now on all paragraphs count as known to the peers.
void TakeAllAsSent(CEngDoc& document);

/// "12.2B1AF300/" for each paragraph: its id, and the low 16 bits of its text hash and of its units
/// hash, low bytes first. Takes all as sent.
std::u16string BuildParagraphHashList(CEngDoc& document);

/// Gives the document the paragraphs of the host's list, in its order, and returns the ids of those
/// that have to be fetched. A list that is cut short or impossible changes nothing, and nothing is
/// returned.
std::optional<std::vector<int>> ReconcileParagraphList(CEngDoc& document, std::u16string_view list);

/// Whether that would remove or replace a paragraph with text in it.
bool LosesTextTo(const CEngDoc& document, std::u16string_view list);

/// "4/9/12/"
std::u16string BuildIdList(const std::vector<int>& ids);
std::vector<int> ReadIdList(std::u16string_view list);

/// One number for all that the list says, cheap enough to be asked every few seconds: only
/// paragraphs that have changed are read again. Nothing may be waiting to be sent.
class ParagraphDigest {
 public:
  std::uint32_t Compute(const CEngDoc& document);
  void Forget() { known_.clear(); }

 private:
  struct Known {
    std::uint64_t revision;
    std::uint32_t hashes;
  };

  std::unordered_map<int, Known> known_;
};

}  // namespace quorvex
