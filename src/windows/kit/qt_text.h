#pragma once

#include <QString>
#include <filesystem>
#include <string>
#include <string_view>

namespace quorvex {

// The engine keeps text as bytes of the user's code page or as 16-bit units, widgets as QString.

QString ToQt(std::string_view text);  ///< from the code page
QString ToQt(std::u16string_view text);
QString PathToQt(const std::filesystem::path& path);
std::string FromQt(const QString& text);  ///< to the code page
std::u16string FromQtWide(const QString& text);
std::filesystem::path PathFromQt(const QString& path);

/// A text of the string table. Of a command's text it is the prompt, without the short name.
QString ResourceText(int id);

}  // namespace quorvex
