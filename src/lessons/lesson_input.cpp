#include "lessons/lesson_input.h"

#include "document/document_registry.h"
#include "document/files/close_transcript.h"
#include "lessons/lesson_session.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/session/session_host.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "writers/host_packets.h"
#include "writers/writer_factory.h"

namespace quorvex {

namespace {

class WriterInput final : public LessonInput {
 public:
  WriterInput(LessonSession& lesson, std::unique_ptr<CWriter> writer)
      : lesson_(lesson), writer_(std::move(writer)) {
    writer_->SetOnStroke([this] { TakeStrokes(); });
    TakeHostStrokes(*writer_);
    lesson_.catch_up = [this] { TakeStrokes(); };
  }

  ~WriterInput() override {
    lesson_.catch_up = {};
    writer_->SetOnStroke({});
    RetireWriter(std::move(writer_));
  }

  std::string DescribeTrouble() const override {
    const std::string trouble = writer_->trouble();
    return trouble.empty() ? "" : writer_->options().name + ": " + trouble;
  }

 private:
  void TakeStrokes() {
    for (TimedStroke written; writer_->GetStroke(written);) lesson_.OnStroke(written.stroke.keys);
  }

  LessonSession& lesson_;
  std::unique_ptr<CWriter> writer_;
};

class TranslationInput final : public LessonInput, private LessonSink {
 public:
  TranslationInput(LessonSession& lesson, RealtimeOutputs& outputs,
                   OpenDocuments<CEngDoc>::Lease transcript)
      : lesson_(lesson), outputs_(outputs), transcript_(std::move(transcript)) {
    constexpr std::int32_t kEndlessLine = 268'435'455;
    OutputSettings text;
    text.output_type = kOutAnsi;
    text.force_margins = 1;
    text.right_margin = kEndlessLine;
    OutputSettings strokes;
    strokes.output_type = kOutRS;
    for (const OutputSettings& settings : {text, strokes}) {
      outputs_.CreateLessonOutput(settings, *this);
    }
    lesson_.catch_up = [this] { TranslateWhatWaits(); };
  }

  ~TranslationInput() override {
    lesson_.catch_up = {};
    outputs_.RemoveLessonOutputs(*this);
    DetachRealtime(*transcript_);
    DocumentRegistry::Get().transcripts.Close(transcript_);
  }

  CEngDoc& transcript() { return *transcript_; }

 private:
  void OnText(std::string_view text) override { lesson_.OnText(text); }

  /// In the text layout a word arrives as several records at once.
  void OnStroke(std::string_view records) override {
    constexpr std::size_t kRecord = sizeof(TimedStroke);
    for (; records.size() >= kRecord; records.remove_prefix(kRecord)) {
      lesson_.OnStroke(KeysAt(records.substr(offsetof(StenoStroke, keys)), 0));
    }
  }

  /// The translation holds the last strokes back, since they may begin a longer entry, and the
  /// output holds the last word back. This brings both into the lesson.
  void TranslateWhatWaits() {
    if (CTranThread* session = GetTranslationSession(*transcript_)) session->FlushPending();
    for (int i = 0; i < outputs_.size(); ++i) {
      if (outputs_[i].lesson() == this) outputs_[i].FlushWord();
    }
  }

  LessonSession& lesson_;
  RealtimeOutputs& outputs_;
  OpenDocuments<CEngDoc>::Lease transcript_;
};

}  // namespace

std::unique_ptr<LessonInput> ConnectWriter(LessonSession& lesson, std::unique_ptr<CWriter> writer) {
  return writer ? std::make_unique<WriterInput>(lesson, std::move(writer)) : nullptr;
}

std::unique_ptr<LessonInput> ConnectTranslation(LessonSession& lesson, SessionHost& host,
                                                const std::filesystem::path& transcript,
                                                const TranslationRequest& request) {
  auto document = host.outputs() ? DocumentRegistry::Get().transcripts.Open(transcript) : nullptr;
  if (!document) return nullptr;
  auto input = std::make_unique<TranslationInput>(lesson, *host.outputs(), std::move(document));
  if (!BeginTranslation(input->transcript(), request, host)) return nullptr;
  return input;
}

}  // namespace quorvex
