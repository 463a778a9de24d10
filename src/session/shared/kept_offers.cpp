#include "session/shared/kept_offers.h"

#include <utility>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/files/dix_journal.h"
#include "dictionary/files/hex_text.h"

namespace quorvex {
namespace {

// Each offer is a line of the file. Its fields are hexadecimal digits, with a blank behind each.

std::string FormatOffer(const EntryOffer& offer) {
  std::string line;
  for (const std::string& field :
       {FormatChange(true, offer.entry), WideToUtf8(offer.from), offer.dictionary.native(),
        offer.own_text, offer.job_dictionary.native(), offer.text_in_job, offer.defined}) {
    line += BytesToHex(field) + ' ';
  }
  return line + '\n';
}

std::optional<EntryOffer> ParseOffer(std::string_view line) {
  constexpr std::size_t kFields = 7;
  std::vector<std::string> fields = SplitString(line, ' ');
  if (fields.size() != kFields + 1) return {};
  for (std::string& field : fields) field = HexToBytes(field);
  const std::optional<DixChange> change = ParseChange(fields[0]);
  if (!change || !PathExists(fields[2])) return {};
  return EntryOffer{.from = Utf8ToWide(fields[1]),
                    .entry = change->entry,
                    .dictionary = fields[2],
                    .own_text = fields[3],
                    .job_dictionary = fields[4],
                    .text_in_job = fields[5],
                    .defined = fields[6]};
}

}  // namespace

Result KeepOffers(const std::filesystem::path& file, const std::deque<EntryOffer>& offers) {
  std::string lines;
  for (const EntryOffer& offer : offers) lines += FormatOffer(offer);
  if (!lines.empty()) return ReplaceFile(file, lines, kOnlyOwner);
  std::error_code ignored;
  std::filesystem::remove(file, ignored);
  return Result::Ok();
}

std::deque<EntryOffer> ReadKeptOffers(const std::filesystem::path& file) {
  std::string lines;
  std::deque<EntryOffer> offers;
  if (!PathExists(file) || !ReadWholeFile(file, lines)) return offers;
  for (const std::string& line : SplitString(lines, '\n')) {
    if (auto offer = ParseOffer(line)) offers.push_back(std::move(*offer));
  }
  return offers;
}

}  // namespace quorvex
