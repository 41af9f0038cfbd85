#pragma once

#include <string>

namespace document {

// One national web store, and how its addresses are formed. A default address is that of the store "en-US"; a store
// turns it into its own. Every address is empty while its host isn't set (ShopAddresses).
class IkeaStore {
public:
    // "de-DE", "zh-hans-CN". Some countries have one language whatever is asked for. Without a country it has no codes.
    explicit IkeaStore(const std::string& locale);

    std::string languageCode, countryCode;  // lower case; the language with its script: "zh-hans"

    std::string LanguageCodeTwoLetter() const { return languageCode.substr(0, languageCode.find('-')); }
    std::string Locale() const;
    // "German (Germany)". `countryName` stands in where the system doesn't know the country.
    std::string EnglishTitle(const std::string& countryName = "") const;
    bool SupportsJsonSearch() const;

    // The page that searches for the keyword; without one, that of the article.
    static std::string GetDefaultUrl(const std::string& id, const std::string& keyword = "");
    // An address that isn't the retailer's stays as it is.
    std::string LocalizeUrl(const std::string& url) const;
    std::string GetUrl(const std::string& id, const std::string& keyword = "") const {
        return LocalizeUrl(GetDefaultUrl(id, keyword));
    }

    // ---- Search services ----
    std::string GetJsonSearchUrl(const std::string& searchKeyword) const;

private:
    std::string FormatUrlDomain(const std::string& url) const;
};

}  // namespace document
