#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace quorvex {

class CWriter;
class LessonSession;
class SessionHost;
struct TranslationRequest;

/// Brings what the student writes to a lesson, as long as it lives.
class LessonInput {
 public:
  virtual ~LessonInput() = default;
  /// Why no strokes come, unless a translation tells it anyway. Empty while all is well.
  virtual std::string DescribeTrouble() const { return {}; }
};

/// The strokes of a writer as they are. None without a writer.
std::unique_ptr<LessonInput> ConnectWriter(LessonSession& lesson, std::unique_ptr<CWriter> writer);

/// The strokes and the text of a realtime translation, which goes into a transcript without a
/// window and reaches the lesson through two outputs of its own. None when it can't start.
std::unique_ptr<LessonInput> ConnectTranslation(LessonSession& lesson, SessionHost& host,
                                                const std::filesystem::path& transcript,
                                                const TranslationRequest& request);

}  // namespace quorvex
