#pragma once

#include <functional>
#include <string_view>
#include <vector>

namespace quorvex {

class CEngDoc;

/// A corrector that reads French text as it is written. None comes with the program.
class LanguageModule {
 public:
  enum Request { kReplace = 1 };
  enum Event { kBegin = 1, kCharacter = 2 };
  /// kReplace puts the text in the place of the `length` characters that end `offset` characters
  /// before the last one that the module was given. 0 when the transcript takes no corrections.
  using Callback = std::function<int(int request, int offset, int length, std::string_view text)>;

  virtual void Initialize(std::string_view language, Callback callback) = 0;
  virtual void Register(Event event, int character) = 0;
  virtual void Terminate() = 0;

 protected:
  ~LanguageModule() = default;
};

/// Feeds a language module with live text and writes its corrections into the transcript. Without a
/// module nothing happens.
class CLangTran {
 public:
  CLangTran() = default;
  ~CLangTran();
  CLangTran(const CLangTran&) = delete;
  CLangTran& operator=(const CLangTran&) = delete;

  /// The first module stays, and has to outlive this object.
  void Initialize(LanguageModule& module);
  /// For as long as a French translation writes into it.
  void AddDocument(CEngDoc& document) { documents_.push_back(&document); }
  void RemoveDocument(CEngDoc& document) { std::erase(documents_, &document); }

  /// `following` characters of the same text are in the transcript already.
  void Register(char character, int following);

 private:
  int OnRequest(int request, int offset, int length, std::string_view text);

  LanguageModule* module_ = nullptr;
  std::vector<CEngDoc*> documents_;
  int pending_chars_ = 0;
};

}  // namespace quorvex
