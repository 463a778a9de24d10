#pragma once

#include <string>
#include <string_view>

#include "settings/values/color_scheme.h"

namespace quorvex {

class CDixDoc;
class CEngDoc;
class SharedSession;

/// What sessions need of the program around them. These functions are called while a message is
/// being handled: none may wait for the user or close a document before it returns.
class SharingHost {
 public:
  virtual ~SharingHost() = default;

  /// Shows a line of chat, or one about a session.
  virtual void ShowServerMessage(const std::u16string& /*text*/, const std::u16string& /*from*/,
                                 Color /*color*/) {}
  /// Shows something that the user must not miss: the string `id` with `extra` for its "%s", or
  /// `extra` alone when the id is 0.
  virtual void ShowNotice(int /*id*/, const std::u16string& /*extra*/) {}

  /// The user has created or joined the session; the server has yet to agree.
  virtual void OnSessionAdded(SharedSession& /*session*/) {}
  virtual void OnSessionConfirmed(SharedSession& /*session*/) {}
  /// The session is closed, and may be deleted right after this.
  virtual void OnSessionClosed(SharedSession& /*session*/) {}
  /// Others have come or gone, or moved their cursors.
  virtual void OnUsersChanged() {}
  virtual void OnNameChecked(const std::u16string& /*name*/, bool /*is_free*/) {}
  /// Closes a guest's copy of a transcript, which is of no more use, once the message is handled.
  virtual void CloseTranscriptSoon(CEngDoc& /*document*/) {}

  virtual CDixDoc* GetMainDictionary() { return nullptr; }
  /// The job's own dictionary, made when there is none; null when that failed.
  virtual CDixDoc* GetJobDictionary(CEngDoc& /*document*/) { return nullptr; }
  /// The service's `entry_offers` have changed.
  virtual void OnEntryOffered() {}
  /// The dictionary of the document's running translation.
  virtual CDixDoc* GetTranslationDictionary(CEngDoc& /*document*/) { return nullptr; }

  virtual std::string ReadAudioBlock(CEngDoc& /*document*/, int /*block*/) { return {}; }
  virtual void StoreAudioBlock(CEngDoc& /*document*/, std::string_view /*bytes*/, int /*block*/) {}
};

}  // namespace quorvex
