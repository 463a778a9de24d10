#pragma once

#include <filesystem>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/files/files.h"
#include "document/files/saving.h"
#include "document/xml/transcript_xml.h"
#include "realtime/output_choices.h"
#include "realtime/output_fixture.h"
#include "translation/road.h"

namespace quorvex {

/// Adds outputs of these types with the values that their dialog suggests, each with a receiver.
inline void AddOutputs(RealtimeOutputs& outputs,
                       std::vector<std::shared_ptr<TestReceiver>>& receivers,
                       std::initializer_list<OutputType> types) {
  outputs.host().open_modem = [&receivers](const OutputSettings& settings) {
    return std::make_unique<TestLink>(receivers.at(settings.device_id));
  };
  for (const OutputType type : types) {
    OutputSettings settings;
    ChooseOutputType(settings, type);
    settings.connection_type = kFirstModem;
    settings.device_id = static_cast<int>(receivers.size());
    outputs.CreateOutput(settings);
    receivers.push_back(std::make_shared<TestReceiver>());
  }
}

/// The program was killed, and begins its outputs anew with the held words that it has left. Nobody
/// hears what the old ones still send.
inline void BeginOutputsAnew(
    RealtimeOutputs& outputs, const std::filesystem::path& held_words,
    const std::vector<std::reference_wrapper<std::shared_ptr<TestReceiver>>>& receivers) {
  const std::filesystem::path translated = held_words.native() + "-translated";
  std::map<std::filesystem::path, std::string> files{{held_words, ""}, {translated, ""}};
  for (auto& [file, content] : files) {
    if (!ReadWholeFile(file, content)) content.clear();  // none was ever held
  }
  for (std::shared_ptr<TestReceiver>& receiver : receivers) {
    receiver = std::make_shared<TestReceiver>(*receiver);
    receiver->name += " again";
    receiver->in_line.clear();
  }
  outputs.Load(outputs.GetSettings());
  for (const auto& [file, content] : files) EXPECT_TRUE(ReplaceFile(file, content));
  outputs.KeepHeldWordsIn(held_words);
}

/// As the change log takes the transcript.
inline std::string TakeLog(const Road& road) {
  return WriteTranscriptXml(TakeSnapshot(road.document()), XmlKind::kChangesOfHeader);
}

/// The program starts with what its change log holds.
inline void LoadLog(Road& road, std::string logged) {
  TranscriptData data;
  ASSERT_TRUE(ReadTranscriptXml(logged, data));
  LoadSnapshot(road.document(), std::move(data));
}

}  // namespace quorvex
