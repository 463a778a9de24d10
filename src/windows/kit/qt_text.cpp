#include "windows/kit/qt_text.h"

#include "core/files/path_text.h"
#include "core/resources.h"
#include "core/text/code_page.h"

namespace quorvex {

QString ToQt(std::string_view text) { return ToQt(StdStringToWString(text)); }

QString ToQt(std::u16string_view text) {
  return QString(reinterpret_cast<const QChar*>(text.data()), static_cast<qsizetype>(text.size()));
}

QString PathToQt(const std::filesystem::path& path) { return Utf8ToQt(path.native()); }

std::string FromQt(const QString& text) { return WStringToStdString(FromQtWide(text)); }

std::u16string FromQtWide(const QString& text) { return text.toStdU16String(); }

std::filesystem::path PathFromQt(const QString& path) { return path.toStdString(); }

QString Utf8ToQt(std::string_view text) {
  return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

QString NameToQt(std::string_view text) { return Utf8ToQt(NameFromText(text)); }

std::string NameFromQt(const QString& name) { return EscapedText(FromQtWide(name)); }

QString AnyText::Shown() const {
  return is_narrow_ && text_.contains("%u") ? NameToQt(FromQt(text_)) : text_;
}

QString ResourceText(int id) {
  const std::string_view text = FindString(id);
  return QString::fromUtf8(text.substr(0, text.find('\n')));
}

}  // namespace quorvex
