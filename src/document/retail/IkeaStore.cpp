/*
 * Turns a locale into a country and a language code, and rewrites addresses of the default store
 * into those of that country's store. An address starts as a default one, built from an article
 * number or a keyword. FormatUrlDomain then swaps its host and folder, and after that LocalizeUrl
 * swaps the parts of the path that differ by country. The hosts are read from
 * ShopAddresses::Current() at each call, so a store object holds nothing but its two codes.
 */
#include "document/retail/IkeaStore.h"

#include "document/core/CultureInfoHelper.h"
#include "document/retail/CultureFacts.h"
#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopAddresses.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace document {

namespace {

constexpr char kDefaultFolder[] = "/us/en/", kProductPath[] = "catalog/products/", kSearchPath[] = "search/?q=";

// Each for the countries named first.
using Row = std::pair<const char*, const char*>;
constexpr Row kLanguages[] = {{"sg cn", "zh-hans"}, {"tw mo hk", "zh-hant"}, {"il", "he"}, {"in us", "en"},
                              {"pl", "pl"},         {"gr cy", "el"},         {"ua", "uk"}, {"at", "de"}};
constexpr Row kSearchPaths[] = {{"bg", "search-results/?query="},
                                {"gr cy", "apotelesmata-anazitisis/?query="},
                                {"tr", "arama/?k="},
                                {"is", "search?search="},
                                {"il", "search/"}};

// The lists are searched for a substring, so the length has to be checked first: an empty code
// would be found in every list.
bool IsAmong(const std::string& country, std::string_view countries) {
    return country.size() == 2 && Contains(countries, country);
}

std::string At(const std::string& host, const std::string& path) { return host.empty() ? "" : host + path; }

std::string NationalHost(const std::string& country) {
    const auto& hosts = ShopAddresses::Current().national;
    return hosts.contains(country) ? hosts.at(country) : "";
}

std::string DefaultUrl(const std::string& path) { return At(ShopAddresses::Current().store, kDefaultFolder + path); }

}  // namespace

IkeaStore::IkeaStore(const std::string& locale) {
    if (!Contains(locale, "-")) {
        Log::Error("Invalid locale: " + locale);
        return;
    }
    languageCode = CultureInfoHelper::GetLanguageCode(locale);
    countryCode = ToLower(CultureInfoHelper::GetCountryCode(locale));
    // The country's language replaces the one asked for: "es-US" ends as "en" and "us", while
    // "fr-CH" has no row and keeps "fr".
    for (const auto& [countries, language] : kLanguages)
        if (IsAmong(countryCode, countries)) languageCode = language;
    if (languageCode == "nb") languageCode = "no";
}

std::string IkeaStore::Locale() const {
    return ToLower(languageCode) + (countryCode.empty() ? "" : "-" + ToUpper(countryCode));
}

std::string IkeaStore::EnglishTitle(const std::string& countryName) const {
    if (std::string name = CultureFacts::EnglishName(Locale()); !name.empty()) return name;
    std::string language = CultureFacts::EnglishLanguage(LanguageCodeTwoLetter());
    std::string country = CultureFacts::EnglishCountry(ToUpper(countryCode));
    if (language.empty()) language = languageCode;
    if (country.empty()) country = countryName.empty() ? countryCode : countryName;
    return language == country ? language : language + " (" + country + ")";
}

bool IkeaStore::SupportsJsonSearch() const { return !IsAmong(countryCode, "bg il tr tw gr is cy do"); }

// ---- Pages ----

std::string IkeaStore::GetDefaultUrl(const std::string& id, const std::string& keyword) {
    return DefaultUrl(keyword.empty() ? kProductPath + UriEscaped(id) : kSearchPath + UriEscaped(keyword));
}

std::string IkeaStore::LocalizeUrl(const std::string& url) const {
    if (!IkeaUtils::IsIkeaUrl(url)) return url;
    std::string own = FormatUrlDomain(url);
    // For "il" the keyword becomes part of the path: "search/?q=sofa" turns into "search/sofa".
    for (const auto& [countries, path] : kSearchPaths)
        if (IsAmong(countryCode, countries)) own = Replaced(own, kSearchPath, path);
    return IsAmong(countryCode, "sa se th es us fr pt no") ? Replaced(own, kProductPath, "p/product-") : own;
}

std::string IkeaStore::FormatUrlDomain(const std::string& url) const {
    // Without a colon, find gives npos and adding 1 wraps to 0, so the address stays whole.
    // Leaving out the schemes lets an http address match an https store.
    const auto withoutScheme = [](const std::string& address) { return address.substr(address.find(':') + 1); };
    const std::string prefix = withoutScheme(DefaultUrl("")), rest = withoutScheme(url);
    // With no store set the prefix is empty, and every address would seem to start with it.
    if (prefix.empty() || !rest.starts_with(prefix)) return url;
    const std::string path = rest.substr(prefix.size()), language = "/" + LanguageCodeTwoLetter() + "/";
    // These stores have their pages right under their own host, without country or language. If
    // that host isn't set, the result is empty, not the default address.
    if (IsAmong(countryCode, "bg il tr gr is cy")) return At(NationalHost(countryCode), "/" + path);
    if (IsAmong(countryCode, "tw do")) return At(NationalHost(countryCode), language + path);
    if (countryCode == "cn") return At(NationalHost(countryCode), "/cn/zh/" + path);
    // For "fr-FR" the path "/us/en/catalog/products/50211104" becomes
    // "/fr/fr/catalog/products/50211104", from which LocalizeUrl makes
    // "/fr/fr/p/product-50211104".
    return ShopAddresses::Current().store + "/" + countryCode + language + path;
}

// ---- Search services ----

std::string IkeaStore::GetJsonSearchUrl(const std::string& searchKeyword) const {
    // The codes stem from the caller's locale, so they are escaped like the keyword. Whether the
    // country has this search isn't checked here; SupportsJsonSearch tells.
    return At(ShopAddresses::Current().search, "/" + UriEscaped(countryCode) + "/" +
                                                   UriEscaped(LanguageCodeTwoLetter()) +
                                                   "/search-box?q=" + UriEscaped(searchKeyword));
}

}  // namespace document
