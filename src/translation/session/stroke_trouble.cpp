#include "translation/session/stroke_trouble.h"

#include <algorithm>
#include <vector>

#include "translation/tran_thread.h"

namespace quorvex {
namespace {

using NotesLease = OpenDocuments<CNoteDoc>::Lease;

NotesLease FindUnwritten(bool also_of_sessions) {
  for (const NotesLease& notes : DocumentRegistry::Get().notes.all()) {
    if (notes->waiting() > 0 && (notes->close_allowed || also_of_sessions)) return notes;
  }
  return nullptr;
}

std::string DescribeMissing(const CWriter& writer) {
  return writer.missing() == 1 ? "1 stroke is" : std::to_string(writer.missing()) + " strokes are";
}

}  // namespace

std::string DescribeWriterTrouble(const CTranThread& session) {
  const CWriter* const writer = session.writer();
  const std::string name = writer != nullptr ? writer->options().name : "Writer";
  if (session.LacksWriter()) return name + ": not connected. Choose Realtime to try again.";
  if (writer == nullptr) return {};
  const std::string trouble = writer->trouble();
  if (!trouble.empty()) return name + ": " + trouble;
  if (writer->state() == CWriter::State::kConnecting) return name + ": not connected yet";
  return writer->missing() == 0 ? "" : name + ": " + DescribeMissing(*writer) + " missing.";
}

std::string DescribeMissingSound(const CTranThread& session) {
  return session.WritesWithoutSound() ? "Audio: paused. No sound is recorded." : "";
}

std::string DescribeNotesTrouble() {
  const NotesLease notes = FindUnwritten(true);
  if (notes == nullptr) return {};
  return "Notes: " + std::to_string(notes->waiting()) + " strokes not written. " + notes->trouble();
}

std::string WarnOfMissingStrokes(const CTranThread& session) {
  const CWriter* const writer = session.writer();
  if (writer == nullptr) return {};
  const std::string& name = writer->options().name;
  if (writer->state() == CWriter::State::kLost) {
    return "The writer was lost (" + name + ": " + writer->trouble() +
           ").\nWhat was written since then is not in this job, only in the writer.\n\n";
  }
  if (writer->state() == CWriter::State::kConnecting) {
    return "The writer (" + name +
           ") was not connected yet.\nWhat was written may be only in the writer.\n\n";
  }
  if (writer->IsBehind()) {
    return "The writer (" + name +
           ") had not sent all strokes yet.\nWhat was written last may be only in the "
           "writer.\n\n";
  }
  if (writer->missing() > 0) {
    return "The writer (" + name +
           ") did not have all strokes any more when it was connected again: " +
           DescribeMissing(*writer) + " missing in this job.\n\n";
  }
  if (!writer->has_gap()) return {};
  return "The writer (" + name +
         ") began a new file during this job.\nWhat was written just before that may be only in "
         "the writer.\n\n";
}

bool HasUnwrittenStrokes() { return FindUnwritten(true) != nullptr; }

bool CloseLeftNotes() {
  NotesLease notes = FindUnwritten(false);
  return notes == nullptr || DocumentRegistry::Get().notes.Close(notes);
}

}  // namespace quorvex
