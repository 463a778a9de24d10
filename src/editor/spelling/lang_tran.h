#pragma once

#include <functional>
#include <string_view>
#include <vector>

namespace quorvex {

class CEngDoc;

/// Corrects French text while it is written. The program comes without such a module.
class LanguageModule {
 public:
  enum Request { kReplace = 1 };
  enum Event { kBegin = 1, kCharacter = 2 };
  /// With kReplace, replaces `length` characters of the transcript by `text`. They end `offset`
  /// characters before the last one that the module was given. Returns 0 when the transcript
  /// accepts no corrections.
  using Callback = std::function<int(int request, int offset, int length, std::string_view text)>;

  virtual void Initialize(std::string_view language, Callback callback) = 0;
  virtual void Register(Event event, int character) = 0;
  virtual void Terminate() = 0;

 protected:
  ~LanguageModule() = default;
};

/// Gives live text to a language module and writes the module's corrections into the transcript.
/// Does nothing without a module.
class CLangTran {
 public:
  CLangTran() = default;
  ~CLangTran();
  CLangTran(const CLangTran&) = delete;
  CLangTran& operator=(const CLangTran&) = delete;

  /// Sets the module, which has to outlive this object. Only the first call counts.
  void Initialize(LanguageModule& module);
  /// To be called when a French translation begins to write into the document and when it ends.
  void AddDocument(CEngDoc& document) { documents_.push_back(&document); }
  void RemoveDocument(CEngDoc& document) { std::erase(documents_, &document); }

  /// Passes a character on. `following` characters of the same text are in the transcript already.
  void Register(char character, int following);

 private:
  int OnRequest(int request, int offset, int length, std::string_view text);

  LanguageModule* module_ = nullptr;
  std::vector<CEngDoc*> documents_;
  int pending_chars_ = 0;
};

}  // namespace quorvex
