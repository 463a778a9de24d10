#pragma once

namespace quorvex {

class CDocHandle;
class CParagraph;

// Interfaces through which a document reaches code above it, which implements them.

/// What a view has to show anew.
enum class UpdateHint : int {
  kLayout = 0,  ///< everything
  kText = 1,
  kFonts = 2,
  kFollow = 3,  ///< text was added at the live end
};

/// Who makes a change. Every change makes the transcript unsaved; this decides what else follows.
enum class ChangeOrigin {
  kUser,        ///< can be undone, and is sent to outputs and peers
  kTranslator,  ///< is sent to the peers; the outputs get it as live text
  kPeer,        ///< is sent to the outputs
};

class DocumentObserver {
 public:
  virtual void OnDocumentChanged(UpdateHint hint, const CDocHandle* at) = 0;

 protected:
  ~DocumentObserver() = default;
};

/// The shared session in which a document takes part. It is told of edits that the peers need.
class SessionSink {
 public:
  /// Whether the session is open and this side may send changes. That is also so while the
  /// connection is interrupted; they are sent later.
  virtual bool CanSend() const = 0;
  virtual bool IsOpen() const = 0;
  virtual bool IsHost() const = 0;
  /// Whether a translation is writing into the host's copy. It relies on the number of strokes
  /// there.
  virtual bool IsHostTranslating() const { return false; }

  /// Called before the user or the translator changes a part of a paragraph (see ParagraphPart).
  /// The session sends all changes by itself shortly afterwards; the functions below only make it
  /// sooner.
  virtual void OnChanging(const CParagraph& /*paragraph*/, int /*part*/) {}
  /// Called when a guest has typed or erased there at the live end, as only his program knows.
  virtual void OnTypedLive(const CParagraph& /*paragraph*/) {}

  virtual void SendDocHeader() = 0;
  virtual void SendParagraphHeader(const CDocHandle& at) = 0;
  /// Sends the changes of the paragraph's text that the peers don't have yet.
  virtual void SendParagraphChange(const CDocHandle& at) = 0;
  virtual void SendSplit(const CDocHandle& at, int new_id, bool back_over_codes) = 0;
  virtual void SendJoin(const CDocHandle& at) = 0;
  virtual void SendAddSteno(const CDocHandle& at) = 0;

 protected:
  ~SessionSink() = default;
};

/// The translation that writes into a document, with its realtime outputs.
class TranslationSink {
 public:
  virtual bool IsRunning() const = 0;
  /// Whether the translation has ended by itself, because it failed to start or the user cancelled
  /// it.
  virtual bool HasStopped() const = 0;
  /// Completes the run. Afterwards the document has no translation.
  virtual void Finish() = 0;
  /// Whether translated text goes to the realtime outputs.
  virtual bool IsSendingOutput() const = 0;
  /// Whether the outputs were opened for it, though nothing may go to them at present.
  virtual bool HasOutputs() const { return false; }
  /// Where the translator is writing; null while it has no place.
  virtual const CDocHandle* GetWritingPosition() const = 0;
  /// Sends a corrected paragraph again to the outputs that accept corrections.
  virtual void ResendParagraph(const CDocHandle& at) = 0;
  /// Makes what was said so far a caption of its own on outputs that show only whole ones.
  virtual void EndWholeCaption() {}
  /// Gives outputs text again that they still hold for their receivers, but have lost.
  virtual void GiveBackHeldWords() {}
  /// Whether the text that is written next will be redacted.
  virtual bool IsRedacting() const { return false; }
  /// Words that wait to be written, and by-lines that follow, are to have the new name.
  virtual void OnSpeakerRenamed(const std::string& /*old_name*/, const std::string& /*new_name*/) {}
  /// To be called when somebody is about to change the text at its end: words that wait for the
  /// next strokes are written there first.
  virtual void WriteWaitingWords() {}
  /// To be called when a command is about to change the text at its end, and not only a key: what
  /// was dictated before it, and is still being recognised, is written there first.
  virtual void TakeInSpokenWords() {}
  /// To be called when somebody deletes the last word that he reads. The same if nothing waits but
  /// an ending of that, which would join the word in front.
  virtual void WriteWaitingEnding() {}
  /// To be called when a global has written the text from `to` up to `end` in the place of that
  /// from `from` up to `to`, which goes next. Outputs have the old one.
  virtual void PassSentTextOn(CParagraph& /*paragraph*/, int /*from*/, int /*to*/, int /*end*/) {}

 protected:
  ~TranslationSink() = default;
};

}  // namespace quorvex
