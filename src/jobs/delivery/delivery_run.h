#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "jobs/delivery/delivery_tasks.h"
#include "jobs/files/file_use.h"
#include "layout/print/print_run.h"

namespace quorvex {

/// What a delivery needs of the windows. False when nothing came of it; the user has been told why.
class DeliveryOffice {
 public:
  using Files = std::vector<std::filesystem::path>;

  virtual bool Print(CEngDoc& transcript, const PrintJob& job) = 0;
  virtual bool WritePdf(CEngDoc& transcript, const PrintJob& job, const PdfOptions& options,
                        const std::filesystem::path& path) = 0;
  virtual bool WriteBundle(const CEngDoc& transcript, const Files& files,
                           const std::filesystem::path& path) = 0;
  virtual bool Mail(const Files& files, const std::vector<std::string>& recipients) = 0;
  virtual void ShowBundle(const std::filesystem::path& path) = 0;

 protected:
  ~DeliveryOffice() = default;
};

/// Does every task for one job after the other. A task that fails stops its job, so nothing goes
/// out incomplete, and the user is told. Returns how many jobs were delivered.
int RunDelivery(const std::vector<DeliveryJob>& jobs, const std::vector<DeliveryTask>& tasks,
                DeliveryOffice& office, FileReleaser& release);

}  // namespace quorvex
