// The session's writer: connecting to it, and what follows when there is none.

#include <chrono>
#include <string>
#include <utility>

#include "core/post.h"
#include "settings/user_set.h"
#include "translation/session/live_mark.h"
#include "translation/tran_thread.h"
#include "writers/writer_factory.h"

namespace quorvex {

void CTranThread::UseWriter(std::unique_ptr<CWriter> opened) {
  CWriter* const writer = source_.UseWriter(std::move(opened));
  failed_ = writer == nullptr;
  if (failed_) return;
  writer->HoldQuestions(false);
  const std::weak_ptr<CTranThread> weak = weak_from_this();
  // Text is there as soon as the stroke is, not with the next tick.
  writer->SetOnStroke([weak] {
    if (const auto session = weak.lock()) PumpTranslation(session->document());
  });
  if (HostLink* const link = writer->host_link()) {
    link->SetHandler([weak](int command, const std::string& payload) {
      if (const auto session = weak.lock()) HandleHostPacket(command, payload, *session);
    });
  }
}

/// Opens the recogniser when speech is the writer, which takes some seconds.
void CTranThread::BeginDictation() {
  SpeechInput* const speech = host_.speech();
  if (speech && !failed_) {
    speech->BeginSession(
        GetUserSet().ResolveFolder("VOICE") / document_.GetPath().stem().concat(".dra"),
        &document_);
  }
}

bool CTranThread::LacksWriter() const {
  return mode() == TranslationMode::kRealtime && IsRunning() &&
         (writer() == nullptr || writer()->state() == CWriter::State::kFailed);
}

void CTranThread::ReopenWriter() {
  if (mode() != TranslationMode::kRealtime || !IsRunning() || IsBusy()) return;
  // The session may be ended under a message about the new writer.
  const auto self = shared_from_this();
  const bool was_missing = LacksWriter();
  const bool was_lost = writer() && writer()->state() == CWriter::State::kLost;
  const std::string before = writer() ? writer()->options().name : "";
  if (SpeechInput* const speech = host_.speech()) speech->EndSession();
  source_.NoteEarlyStrokes();
  source_.RetireWriter([weak = weak_from_this()](const TimedStroke& stroke) {
    const auto session = weak.lock();
    if (session && session->IsRunning()) session->source_.NoteLateStroke(stroke);
  });
  // The same machine goes on where the retired writer leaves it. Another one may have written for
  // this job before, and still holds those strokes.
  const bool is_other = before != ReadWriterOptions(GetUserSet(), WriterMode::kRealtime).name;
  if (is_other && was_lost) source_.MarkExchange();
  if ((was_missing || is_other) && notes() != nullptr && !request_.make_writer) {
    const auto waited = was_missing
                            ? std::chrono::ceil<std::chrono::seconds>(recording_.GetSilence())
                            : std::chrono::seconds();
    MachineBookmark::HandOver(GetUserSet(), WasInterrupted(document_), *notes(), waited);
  }
  UseWriter(OpenWriter(request_, host_, true));
  BeginDictation();
}

/// Connecting takes its time, so a writer that isn't there is found out after the start.
void CTranThread::WatchWriter() {
  if (writer()->state() != CWriter::State::kFailed || std::exchange(failed_, true)) return;
  if (phase_ == Phase::kFinishing) return;
  const std::string trouble = writer()->trouble();
  const std::string reason =
      trouble.empty() ? "" : "\n" + writer()->options().name + ": " + trouble;
  Post::Get().Send(
      [reason] { Prompts::Get().ShowText("Couldn't find writer." + reason, Buttons::kOk); });
}

}  // namespace quorvex
