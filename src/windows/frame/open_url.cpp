#include "windows/frame/open_url.h"

#include "windows/kit/desktop_programs.h"

namespace quorvex {

QUrl WebAddress(const QString& address) {
  // In the last part of the address, as in a search, these characters are plain text and have to be
  // encoded.
  const QString encoded = "^&`{}|][\"<>\\";
  const qsizetype last_part = address.lastIndexOf('/') + 1;
  QString text = address.left(last_part);
  for (const QChar character : address.mid(last_part)) {
    const bool is_text = last_part > 0 && encoded.contains(character);
    text += is_text ? QString::fromLatin1(QUrl::toPercentEncoding(character)) : character;
  }
  QUrl url(text);
  if (url.scheme().isEmpty()) url = QUrl("https://" + text);
  const bool is_web = url.scheme() == "http" || url.scheme() == "https";
  return is_web && url.isValid() && !url.host().isEmpty() ? url : QUrl();
}

void OpenUrl(const QString& address, std::function<void()> tell) {
  const QUrl url = WebAddress(address);
  url.isEmpty() ? tell() : ShowOnDesktop(url, std::move(tell));
}

}  // namespace quorvex
