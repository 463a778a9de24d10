#pragma once

#include <algorithm>
#include <cstdio>
#include <initializer_list>

#include <gtest/gtest.h>

#include "../document/made_transcript.h"
#include "core/text/strings.h"
#include "document/document_registry.h"
#include "document/files/saving.h"
#include "jobs/files/file_use.h"
#include "jobs/manager/job_folder.h"
#include "settings/user_set.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"

namespace quorvex {

/// A user with a folder of jobs. No file is in use except those in `held`.
struct JobDesk : testing::Test, FileReleaser {
  bool ReleaseOpenFile(const std::filesystem::path& file, FileUse) override {
    return file.filename() != held;
  }

  /// Makes files, each with its own name as content.
  void Make(std::initializer_list<std::string> names) {
    for (const std::string& name : names) home.Write("jobs/" + name, name);
    folder.ScanJobs(jobs);
  }
  void MakeTranscript(const std::string& name, int paragraphs,
                      const std::function<void(CEngDoc&)>& change = {}) {
    auto transcript = registry.transcripts.Open(jobs / name);
    transcript->SetParagraphs(MakeParagraphs(paragraphs));
    if (change) change(*transcript);
    transcript->Get<Saving>().Finish(false);
    registry.transcripts.Close(transcript);
  }
  void SelectAll() {
    folder.SetCurrent({0});
    folder.ToggleUpTo(static_cast<int>(folder.jobs().size()) - 1);
  }

  static std::string Names(const std::vector<std::filesystem::path>& files) {
    std::vector<std::string> names;
    for (const std::filesystem::path& file : files) names.push_back(file.filename());
    return JoinStrings(names, ' ');
  }
  std::string Listing(std::string_view name = "jobs") const {
    std::error_code error;
    std::vector<std::filesystem::path> files(
        std::filesystem::directory_iterator(home / name, error),
        std::filesystem::directory_iterator{});
    std::ranges::sort(files);
    return Names(files);
  }
  /// The output of a shell command that runs in the home folder.
  std::string Shell(const std::string& command) const {
    const int status =
        std::system(("cd " + home.path().native() + " && (" + command + ") >said 2>&1").c_str());
    EXPECT_EQ(status, 0) << command << '\n' << home.Read("said");
    return home.Read("said");
  }

  TempFolder home;
  CUserSet settings{{home.path(), home.path(), home.path(), {}}};
  UserSetReplacement use_settings{settings};
  const std::filesystem::path jobs =
      (settings.SetNamedFolder("JOB", home / "jobs"), settings.ResolveFolder("JOB"));
  DocumentRegistry registry;
  DocumentRegistry::Replacement use_registry{registry};
  ScriptedPrompts user;
  JobFolder folder;
  std::string held;
};

}  // namespace quorvex
