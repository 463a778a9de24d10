#include "windows/suggest/web_search.h"

#include <QObject>

#include "core/language/language_rules.h"
#include "core/prompts.h"
#include "settings/user_set.h"
#include "spelling/alternatives.h"
#include "string_ids/suggest.h"
#include "string_ids/writers.h"
#include "windows/frame/open_url.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

std::string SiteOfLanguage(int language) {
  constexpr int kGerman = 7;
  constexpr int kSpanish = 10;
  static const std::map<int, std::string> kCountries = {
      {kGerman, "de"}, {kSpanish, "es"}, {kFrench, "fr"}, {kItalian, "it"}};
  const auto country = kCountries.find(language);
  return "www.google." + (country == kCountries.end() ? "com" : country->second);
}

void ShowInBrowser(std::string_view address) {
  OpenUrl(ToQt(address), [] { ShowAlert(str::kNoBrowser); });
}

}  // namespace

void SearchTheWeb(std::u16string_view words) {
  const CUserSet& user = GetUserSet();
  std::string site = user.GetWebSearchSite();
  if (site.empty()) site = SiteOfLanguage(user.settings.translation.language);
  ShowInBrowser(WebSearchAddress(site, words));
}

QString WhyNoSupport() {
  return GetUserSet().profile.ReadText(Profile::kUserInfo, "SupportSite").empty()
             ? QObject::tr("Quorvex.ini names no SupportSite.")
             : QString();
}

void OnInternetSupport() {
  std::string address = GetUserSet().profile.ReadText(Profile::kUserInfo, "SupportSite");
  if (AskForText(str::kInternetAddress, address)) ShowInBrowser(address);
}

}  // namespace quorvex
