#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "settings/values/ascii_options.h"
#include "settings/values/print_settings.h"

namespace quorvex {

enum DeliveryTaskType : std::int32_t {
  kDeliverPrint = 0,
  kDeliverAscii = 1,
  kDeliverEmail = 2,
  kDeliverCopy = 3,
  kDeliverMove = 4,
  kDeliverPdf = 5,
  kDeliverBundle = 6,
};

struct BundleOptions {
  std::int32_t bundle_pdf = 1;
  std::int32_t bundle_ascii = 1;

  bool operator==(const BundleOptions&) const = default;
};

/// Which files of a job are handed over and where to.
struct TransferOptions {
  std::vector<std::string> trans_extensions;  ///< types of the files: "TXT", "PDF", "QVX" and so on
  std::vector<std::string> trans_destinations;  ///< folders or addresses
  std::int32_t trans_type = 0;                  ///< a DeliveryTaskType

  bool operator==(const TransferOptions&) const = default;
};

/// One thing that is done with every finished job. Options that it lacks are taken from the user's
/// settings.
struct DeliveryTask {
  std::int32_t type = kDeliverPrint;
  std::int32_t value = 0;  ///< for printing its kind, for a text file the index of the ASCII style
  std::string description;
  std::optional<PrintSettings> print;
  std::optional<AsciiOptions> ascii;
  std::optional<PdfOptions> pdf;
  std::optional<BundleOptions> bundle;
  std::optional<TransferOptions> transfer;

  bool operator==(const DeliveryTask&) const = default;
};

}  // namespace quorvex
