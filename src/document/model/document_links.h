#pragma once

namespace quorvex {

class CDocHandle;
class CParagraph;

// What a document tells the world above it. Higher floors implement these and hang themselves in.

/// What those who show the document should look at anew.
enum class UpdateHint : int {
  kLayout = 0,  ///< everything
  kText = 1,
  kFonts = 2,
  kFollow = 3,  ///< the live end has moved
};

/// Who changes a paragraph. Every change is unsaved; what else follows from it depends on this.
enum class ChangeOrigin {
  kUser,        ///< can be undone; due at the outputs and the peers
  kTranslator,  ///< due at the peers; the outputs get it as live text
  kPeer,        ///< due at the outputs
};

class DocumentObserver {
 public:
  virtual void OnDocumentChanged(UpdateHint hint, const CDocHandle* at) = 0;

 protected:
  ~DocumentObserver() = default;
};

/// The shared session that a document takes part in. Edits tell it what peers need to know.
class SessionSink {
 public:
  /// Whether the session is open and this side may speak. What it says while the connection is down
  /// isn't lost for that.
  virtual bool CanSend() const = 0;
  virtual bool IsOpen() const = 0;
  virtual bool IsHost() const = 0;
  /// Whether a translation writes into the host's copy, and counts on every stroke there.
  virtual bool IsHostTranslating() const { return false; }

  /// The user or the translator is about to change a ParagraphPart. The session sends it by itself
  /// in a moment; the calls below only make that sooner.
  virtual void OnChanging(const CParagraph& /*paragraph*/, int /*part*/) {}

  virtual void SendDocHeader() = 0;
  virtual void SendParagraphHeader(const CDocHandle& at) = 0;
  /// Sends the text that peers don't have yet.
  virtual void SendParagraphChange(const CDocHandle& at) = 0;
  virtual void SendSplit(const CDocHandle& at, int new_id, bool back_over_codes) = 0;
  virtual void SendJoin(const CDocHandle& at) = 0;
  virtual void SendAddSteno(const CDocHandle& at) = 0;
  /// Tells that the paragraph has lost its units from this index on.
  virtual void SendDeleteSteno(const CDocHandle& at, int first_unit) = 0;

 protected:
  ~SessionSink() = default;
};

/// The translation that writes into a document, and the realtime outputs behind it.
class TranslationSink {
 public:
  virtual bool IsRunning() const = 0;
  /// Whether it has ended by itself: it failed to start, or the user cancelled it.
  virtual bool HasStopped() const = 0;
  /// Completes the run. Afterwards the document has no translation.
  virtual void Finish() = 0;
  /// Whether translated text goes to the realtime outputs.
  virtual bool IsSendingOutput() const = 0;
  /// Where the translator writes; none while it has no place.
  virtual const CDocHandle* GetWritingPosition() const = 0;
  /// Sends a corrected paragraph again to the outputs that take refreshes.
  virtual void ResendParagraph(const CDocHandle& at) = 0;
  /// Whether what it writes next is redacted.
  virtual bool IsRedacting() const { return false; }

 protected:
  ~TranslationSink() = default;
};

}  // namespace quorvex
