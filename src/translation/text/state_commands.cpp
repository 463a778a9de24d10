// Commands that write no text but change how later text looks.

#include "command_ids.h"
#include "core/files/paths.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "translation/text/unit_writer.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

CapitalsMode Toggled(CapitalsMode now, CapitalsMode mode) {
  return now == CapitalsMode::kNormal ? mode : CapitalsMode::kNormal;
}

}  // namespace

bool UnitWriter::IsStateCommand(TranCode code) const {
  return code == TranCode::kPunctuationSuggestion ||
         (code >= TranCode::kCapitalsOn && code <= TranCode::kRedactToggle) ||
         code == TranCode::kSound || code == TranCode::kClearCaptions ||
         code == TranCode::kCaptionRows || code == TranCode::kNothing ||
         (code >= TranCode::kFlushCaptions && code <= TranCode::kReplaceBrief);
}

void UnitWriter::RunStateCommand(CTranEntry& unit) {
  constexpr char kOn = static_cast<char>(kLiteralOn);
  constexpr char kOff = static_cast<char>(kLiteralOff);
  CapitalsMode& capitals = state_.capitals;
  switch (unit.code) {
    case TranCode::kPunctuationSuggestion:
      if (state_.closing_mark.empty() &&
          (writer_.document().GetPghFormat(FindFormatOfSpeech()).flags & kPghAutoPunctuate)) {
        state_.closing_mark = unit.text;
      }
      break;
    case TranCode::kCapitalsOn:
      capitals = CapitalsMode::kCapitalized;
      break;
    case TranCode::kAllCapsOn:
      capitals = CapitalsMode::kAllCaps;
      break;
    case TranCode::kCapitalsOff:
    case TranCode::kAllCapsOff:
      capitals = CapitalsMode::kNormal;
      break;
    case TranCode::kCapitalsToggle:
      capitals = Toggled(capitals, CapitalsMode::kCapitalized);
      break;
    case TranCode::kAllCapsToggle:
      capitals = Toggled(capitals, CapitalsMode::kAllCaps);
      break;
    case TranCode::kGlueOn:
      state_.glue = true;
      break;
    case TranCode::kGlueOff:
      state_.glue = false;
      break;
    case TranCode::kGlueToggle:
      state_.glue = !state_.glue;
      break;
    case TranCode::kLiteralOn:
      WriteLiteralMarker(kOn, unit.text_type);
      break;
    case TranCode::kLiteralOff:
      WriteLiteralMarker(kOff, unit.text_type);
      break;
    case TranCode::kLowerCaseOn:
      capitals = CapitalsMode::kLowerCase;
      WriteLiteralMarker(kOn, unit.text_type);
      break;
    case TranCode::kLowerCaseOff:
      capitals = CapitalsMode::kNormal;
      WriteLiteralMarker(kOff, unit.text_type);
      break;
    case TranCode::kLowerCaseToggle:
      WriteLiteralMarker(capitals == CapitalsMode::kNormal ? kOn : kOff, unit.text_type);
      capitals = Toggled(capitals, CapitalsMode::kLowerCase);
      break;
    case TranCode::kRedactOn:
      state_.redact = true;
      break;
    case TranCode::kRedactOff:
      state_.redact = false;
      break;
    case TranCode::kRedactToggle:
      state_.redact = !state_.redact;
      break;
    case TranCode::kSound:
      PlaySound(unit.text);
      break;
    case TranCode::kFlushCaptions:
      stage_.SendToOutputs(OutputEvent::kFlush);
      break;
    case TranCode::kSendScript:
      stage_.after_pass().Add([&host = stage_.host()] { host.RunCommand(cmd::kSendScript); });
      break;
    case TranCode::kUndoBrief:
    case TranCode::kNextBrief:
    case TranCode::kAcceptBrief:
    case TranCode::kRejectBrief:
    case TranCode::kEnterBrief:
    case TranCode::kReplaceBrief:
      if (stage_.aids()) stage_.aids()->RunBriefCommand(stage_, unit.code);
      break;
    default:
      break;
  }
}

/// Receivers leave the letters between two markers as they are, whatever capitals they show.
void UnitWriter::WriteLiteralMarker(char marker, int type) {
  if (marker == static_cast<char>(kLiteralOn)) state_.previous.capitalize_next = false;
  WriteRun(std::string_view(&marker, 1), type);
}

void UnitWriter::PlaySound(const std::string& name) {
  if (name.empty()) return;
  const std::filesystem::path file = StoredPath(name, writer_.document().user().program_folder());
  stage_.after_pass().Add([&host = stage_.host(), file] { host.PlaySoundFile(file); });
}

}  // namespace quorvex
