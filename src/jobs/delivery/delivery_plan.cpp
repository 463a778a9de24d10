#include "jobs/delivery/delivery_plan.h"

#include <algorithm>
#include <optional>

#include "audio/files/recording_names.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"
#include "jobs/files/folder_names.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using Files = std::vector<fs::path>;

constexpr std::string_view kBundleEnding = "_Bundle.pdf";

std::string PdfSuffix(int kind) {
  switch (kind) {
    case kPrintFullSizedWithIndex:
      return "_FULL-IX";
    case kPrintMultiPage:
      return "_MULTI";
    case kPrintMultiPageWithIndex:
      return "_MULTI-IX";
    default:
      return {};
  }
}

std::string TextSuffix(int style, const std::string& name) {
  std::string suffix = style == 0 ? "" : "_(" + name + ')';
  std::ranges::replace(suffix, '/', '-');
  return suffix;
}

void Append(Files& files, const Files& more) {
  files.insert(files.end(), more.begin(), more.end());
}

class Planner {
 public:
  Planner(std::string job, fs::path folder, const DocumentSettings& user)
      : job_(std::move(job)), folder_(std::move(folder)), user_(user) {}

  DeliveryStep Plan(const DeliveryTask& task) {
    DeliveryStep step{CompleteTask(task, user_), {}, {}, {}};
    if (task.type == kDeliverPdf) step.output = AddOutput(pdfs_, PdfSuffix(task.value), ".pdf");
    if (task.type == kDeliverAscii && step.task.ascii) PlanText(step);
    if (task.type == kDeliverBundle) PlanBundle(step);
    if (IsTransfer(task)) PlanTransfer(step);
    return step;
  }

 private:
  fs::path FileOf(std::string_view ending) {
    return names_.Find(folder_ / NameFromText(job_ + std::string(ending)));
  }

  /// Two tasks of one run never write the same file.
  fs::path AddOutput(Files& made, const std::string& suffix, const std::string& extension) {
    fs::path file = FileOf(suffix + extension);
    for (int number = 2; std::ranges::count(made, file) > 0; ++number) {
      file = FileOf(suffix + '_' + IntToString(number) + extension);
    }
    return made.emplace_back(file);
  }

  void PlanText(DeliveryStep& step) {
    step.output = AddOutput(texts_, TextSuffix(step.task.value, step.task.ascii->name), ".txt");
    if (step.task.ascii->html_index == 0) return;
    for (const char* ending : {".htm", "_B.htm", "_I.htm"}) {
      web_pages_.push_back(fs::path(step.output).replace_extension().concat(ending));
    }
  }

  void PlanBundle(DeliveryStep& step) {
    if (step.task.bundle->bundle_ascii != 0) Append(step.files, GetTexts());
    if (step.task.bundle->bundle_pdf != 0) Append(step.files, GetPdfs());
    bundle_ = step.output = FileOf(kBundleEnding);
  }

  void PlanTransfer(DeliveryStep& step) {
    const std::vector<std::string>& types = step.task.transfer->trans_extensions;
    const bool takes_bundle = bundle_ && std::ranges::count(types, "PDF") > 0;
    for (const std::string& type : types) {
      if (type == "TXT" && takes_bundle) continue;
      Files files = GetFilesOfType(type);
      if (files.empty()) files = FindDistant(type);
      if (files.empty()) step.missing_types.push_back(type);
      Append(step.files, files);
    }
  }

  Files GetFilesOfType(const std::string& type) {
    if (type == "TXT") return GetTexts();
    if (type == "DIX") return FindExisting({".dix", "_AB.dix"});
    if (type == "WAV") return GetRecording();
    if (type == "HTM") {
      return web_pages_.empty() ? FindExisting({".htm", "_B.htm", "_I.htm"}) : web_pages_;
    }
    if (type != "PDF") return IsPlainFileName(type) ? FindExisting({'.' + type}) : Files();
    if (bundle_) return {*bundle_};
    const Files pdfs = GetPdfs();
    return pdfs.empty() ? FindExisting({std::string(kBundleEnding)}) : pdfs;
  }

  Files GetTexts() {
    if (!texts_.empty()) return texts_;
    std::vector<std::string> endings;
    for (int style = 0; style < std::ssize(user_.ascii_styles); ++style) {
      endings.push_back(TextSuffix(style, user_.ascii_styles[style].name) + ".txt");
    }
    return FindExisting(endings);
  }

  Files GetPdfs() {
    if (!pdfs_.empty()) return pdfs_;
    std::vector<std::string> endings;
    for (int kind = kPrintFullSized; kind <= kPrintMultiPageWithIndex; ++kind) {
      endings.push_back(PdfSuffix(kind) + ".pdf");
    }
    return FindExisting(endings);
  }

  /// The job's recording, in which each microphone has a file of its own.
  Files GetRecording() {
    Files files;
    for (int channel = 0; channel < kAudioChannels; ++channel) {
      const fs::path file = ChannelFileName(FileOf(".wav"), channel);
      if (IsRegularFile(file)) files.push_back(file);
    }
    return files;
  }

  /// The files of this type that the job has in other folders: users may keep notes, recordings and
  /// dictionaries elsewhere.
  Files FindDistant(const std::string& type) {
    Files files = FindDistantFiles(FileOf(".qvx"));
    std::erase_if(files, [&type](const fs::path& file) {
      return ToUpperCase(GetFileExtension(PathText(file))) != type;
    });
    return files;
  }

  Files FindExisting(const std::vector<std::string>& endings) {
    Files files;
    for (const std::string& ending : endings) {
      if (const fs::path file = FileOf(ending); IsRegularFile(file)) files.push_back(file);
    }
    return files;
  }

  std::string job_;
  fs::path folder_;
  const DocumentSettings& user_;
  FolderNames names_;
  Files texts_;
  Files pdfs_;
  Files web_pages_;
  std::optional<fs::path> bundle_;
};

}  // namespace

std::vector<DeliveryStep> PlanDelivery(const DeliveryJob& job,
                                       const std::vector<DeliveryTask>& tasks,
                                       const fs::path& folder, const DocumentSettings& user) {
  Planner planner(GetFileNamePart(job.name), folder, user);
  std::vector<DeliveryStep> steps;
  for (const DeliveryTask& task : tasks) steps.push_back(planner.Plan(task));
  return steps;
}

}  // namespace quorvex
