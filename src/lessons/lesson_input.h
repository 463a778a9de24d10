#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace quorvex {

class CWriter;
class LessonSession;
class SessionHost;
struct TranslationRequest;

/// Brings what the student writes into a lesson for as long as this object lives.
class LessonInput {
 public:
  virtual ~LessonInput() = default;
  /// Why no strokes come; empty while all is well. A realtime translation reports its trouble
  /// itself.
  virtual std::string DescribeTrouble() const { return {}; }
};

/// Connects a writer, whose strokes reach the lesson untranslated. Null without a writer.
std::unique_ptr<LessonInput> ConnectWriter(LessonSession& lesson, std::unique_ptr<CWriter> writer);

/// Starts a realtime translation, whose strokes and text reach the lesson through two outputs of
/// its own. It writes into a transcript without a window. Null when it can't start.
std::unique_ptr<LessonInput> ConnectTranslation(LessonSession& lesson, SessionHost& host,
                                                const std::filesystem::path& transcript,
                                                const TranslationRequest& request);

}  // namespace quorvex
