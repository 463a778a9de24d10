#pragma once

#include <QString>
#include <filesystem>
#include <string>
#include <string_view>
#include <utility>

namespace quorvex {

// The engine keeps text as bytes of the user's code page or as 16-bit units, widgets as QString.

QString ToQt(std::string_view text);  ///< from the code page
QString ToQt(std::u16string_view text);
QString PathToQt(const std::filesystem::path& path);
std::string FromQt(const QString& text);  ///< to the code page
std::u16string FromQtWide(const QString& text);
std::filesystem::path PathFromQt(const QString& path);

QString Utf8ToQt(std::string_view text);

/// Names and paths in the code page, as PathText writes them: no letter is lost either way.
QString NameToQt(std::string_view text);
std::string NameFromQt(const QString& name);

/// Text in whichever form the caller has it, on its way into a control.
class AnyText {
 public:
  AnyText(QString text = {}) : text_(std::move(text)) {}
  AnyText(std::u16string_view text) : text_(ToQt(text)) {}
  AnyText(const std::u16string& text) : text_(ToQt(text)) {}
  AnyText(const char16_t* text) : text_(ToQt(text)) {}
  AnyText(const std::filesystem::path& path) : text_(PathToQt(path)) {}
  AnyText(std::string_view text) : text_(ToQt(text)), is_narrow_(true) {}
  AnyText(const std::string& text) : AnyText(std::string_view(text)) {}
  AnyText(const char* text) : AnyText(std::string_view(text)) {}

  /// To be edited: it comes back as it was.
  const QString& Exact() const { return text_; }
  /// To be read: the escapes of PathText become their letters.
  QString Shown() const;

 private:
  QString text_;
  bool is_narrow_ = false;
};

/// A text of the string table. Of a command's text it is the prompt, without the short name.
QString ResourceText(int id);

}  // namespace quorvex
