#pragma once

#include <QString>
#include <filesystem>
#include <string>
#include <string_view>
#include <utility>

namespace quorvex {

// Conversions of text. The engine has text as bytes of the user's code page or as 16-bit units,
// widgets have it as QString.

QString ToQt(std::string_view text);  ///< from text in the code page
QString ToQt(std::u16string_view text);
QString PathToQt(const std::filesystem::path& path);
std::string FromQt(const QString& text);  ///< to text in the code page
std::u16string FromQtWide(const QString& text);
std::filesystem::path PathFromQt(const QString& path);

QString Utf8ToQt(std::string_view text);

/// These convert names and paths. In the code page they are written as PathText does it, so no
/// letter is lost in either direction.
QString NameToQt(std::string_view text);
std::string NameFromQt(const QString& name);

/// Text in any of these forms, for functions that put it into a control.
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

  /// The text for a control in which it can be edited: it will be read back unchanged.
  const QString& Exact() const { return text_; }
  /// The text for a control that only shows it: the escapes of PathText are replaced by their
  /// letters.
  QString Shown() const;

 private:
  QString text_;
  bool is_narrow_ = false;
};

/// A text of the string table. If it belongs to a command, this is the explanation without the
/// short name.
QString ResourceText(int id);

}  // namespace quorvex
