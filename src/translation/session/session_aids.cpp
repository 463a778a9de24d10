#include "translation/session/session_aids.h"

#include <filesystem>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "core/files/paths.h"
#include "core/text/strings.h"
#include "settings/user_set.h"
#include "translation/ardelis/ardelis.h"
#include "translation/blocks/auto_blocks.h"
#include "translation/briefs/auto_briefs.h"
#include "translation/grammar/agreement.h"
#include "translation/tran_thread.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

std::optional<std::filesystem::file_time_type> ReadWriteTime(const std::filesystem::path& file) {
  std::error_code error;
  const auto time = std::filesystem::last_write_time(file, error);
  return error ? std::nullopt : std::optional(time);
}

class SessionAids final : public TranslationAids {
 public:
  SessionAids(CTranThread& session, const DictionarySearch& search, AidsFor whom)
      : session_(session),
        search_(search),
        stage_(session.stage()),
        settings_(session.document().user().settings.translation),
        ardelis_(stage_, search),
        somebody_writes_(session.IsLive() && whom == AidsFor::kSession),
        notes_written_(session.notes() && !session.IsLive() ? ReadWriteTime(session.notes()->path())
                                                            : std::nullopt) {
    if (!somebody_writes_) return;
    blocks_.LoadAutoBlocks(GetUserSet(), true);
    briefs();
  }

  Ardelis& ardelis() { return ardelis_; }

  /// None while the user doesn't want briefs. They are made when she first does, also in
  /// mid-session.
  AutoBriefs* briefs() {
    if (!settings_.auto_brief || !somebody_writes_) return nullptr;
    if (!briefs_) briefs_ = std::make_shared<AutoBriefs>(session_, search_);
    return briefs_.get();
  }

  void ApplyGrammar(CTranEntry& unit, TranState& state) override {
    quorvex::ApplyGrammar(unit, state, settings_, stage_.trace());
  }

  void OnWritten(CTranInfo& stage) override {
    if (briefs()) briefs_->CheckAutoBrief();
    OnTakenBack(stage);
  }

  void OnTakenBack(CTranInfo& stage) override {
    ShowAutoBlocks(blocks_.FindAutoBlocks(stage.position().GetParagraph()));
  }

  void RunBriefCommand(CTranInfo&, TranCode command) override {
    if (briefs()) briefs_->RunCommand(command);
  }

  std::optional<std::string> GetAutoBlock(int number) override {
    // Where nobody chooses any more, the number still means what was offered at this place.
    if (!somebody_writes_ && !std::exchange(has_blocks_, true)) {
      blocks_.LoadAutoBlocks(GetUserSet(), false);
    }
    blocks_.FindAutoBlocks(stage_.position().GetParagraph());
    return blocks_.GetOffered(number);
  }

  void MissAutoBlock(const std::string& number) override { missing_blocks_.insert(number); }
  void MissInclusion(const std::string& name) override { missing_inclusions_.insert(name); }

  void NoteInclusion(const std::filesystem::path& file) override {
    const auto written = ReadWriteTime(file);
    if (notes_written_ && written && *written > *notes_written_) {
      younger_texts_.insert(PathText(file.stem()));
    }
  }

  std::string TellOfMissingBlocks() const {
    const auto list = [](const std::set<std::string>& missing, char separator) {
      return JoinStrings(std::vector(missing.begin(), missing.end()), separator);
    };
    std::string text;
    if (!missing_inclusions_.empty()) {
      text +=
          "\n\nThis text is MISSING from the transcript, since its file was not found or can't "
          "be read:\n" +
          list(missing_inclusions_, '\n');
    }
    if (!younger_texts_.empty()) {
      text +=
          "\n\nThese stored texts were changed after the steno notes were written, and may have "
          "had other words then:\n" +
          list(younger_texts_, '\n');
    }
    if (!missing_blocks_.empty()) {
      text += "\n\nNo AutoBlock was found for the number " + list(missing_blocks_, ',') +
              ": what was written of it stays as it is.";
    }
    return text;
  }

  void ShowAutoBlocks(std::string lines) {
    if (lines == shown_blocks_) return;
    shown_blocks_ = lines;
    stage_.after_pass().Add([&host = stage_.host(), lines] { host.ShowAutoBlocks(lines); });
  }

 private:
  CTranThread& session_;
  const DictionarySearch& search_;
  CTranInfo& stage_;
  const TranslationSettings& settings_;
  Ardelis ardelis_;
  const bool somebody_writes_;
  AutoBlocks blocks_;
  bool has_blocks_ = false;  ///< loaded only to resolve their numbers, with nobody to offer them to
  std::string shown_blocks_;
  std::set<std::string> missing_blocks_;  ///< numbers of AutoBlocks
  std::set<std::string> missing_inclusions_;
  std::set<std::string> younger_texts_;
  const std::optional<std::filesystem::file_time_type> notes_written_;  ///< none while they grow
  std::shared_ptr<AutoBriefs> briefs_;
};

struct RunningAids {
  explicit RunningAids(CEngDoc&) {}
  std::unique_ptr<SessionAids> aids;
};

}  // namespace

void StartAids(CTranThread& session, const DictionarySearch& search, AidsFor whom) {
  auto& aids = session.document().Get<RunningAids>().aids;
  aids = std::make_unique<SessionAids>(session, search, whom);
  session.SetArdelisStep(&aids->ardelis());
  session.stage().SetAids(aids.get());
}

std::string EndAids(CTranThread& session) {
  session.SetArdelisStep(nullptr);
  session.stage().SetAids(nullptr);
  auto& aids = session.document().Get<RunningAids>().aids;
  const std::string trouble = aids ? aids->TellOfMissingBlocks() : std::string();
  aids = nullptr;
  session.stage().host().ShowAutoBlocks({});
  return trouble;
}

AutoBriefs* GetAutoBriefs(const CEngDoc& document) {
  const RunningAids* const running = document.Find<RunningAids>();
  return running && running->aids ? running->aids->briefs() : nullptr;
}

}  // namespace quorvex
