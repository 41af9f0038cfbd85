/*
 * Works out which of the retailer's stores suit the user by sending a test search to candidate
 * locales, and lets the user choose when several are left. FindNearestStores feeds the answers to
 * a Search in order and hands the list that its End makes to Deliver, which puts the user's
 * selection first and gives an empty list a fallback. The outcome of a round without network
 * errors is kept in the shared State and spares later calls the questions. ChooseIkeaStore builds
 * on the same list and remembers the selection.
 */
#include "app/retail/ikea/IkeaStoreLocator.h"

#include <algorithm>
#include <map>

#include "app/server/downloads/UrlHelper.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "app/server/services/IpLocationController.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/retail/ContinentHelper.h"
#include "document/retail/ShopAddresses.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"

namespace app {

namespace {

using Stores = IkeaStoreLocator::Stores;

constexpr Setting<std::string> kSelected{"SelectedIkeaStore"};
constexpr char kProbeKeyword[] = "hemnes";

struct State {
    std::optional<Stores> validStores;          // none until a search has ended well
    std::map<std::string, std::string> titles;  // by locale; empty while it is asked for
};

State& Kept() {
    static PerRun<State> state;
    return *state;
}

std::string DeviceLocale() { return I18n::LanguageCode() + "-" + I18n::CountryCode(); }

std::string DefaultStoreLocale() {
    // A kept list may be empty: then a search ended well without finding a store, and `en-US` is
    // taken. Before such a search the device's own locale is the better guess.
    return !kSelected().empty() ? kSelected() : Kept().validStores ? "en-US" : DeviceLocale();
}

// Moves the selected store to the front and keeps the order of the others: a, b, c with c selected
// becomes c, a, b.
void SortBySelection(Stores& stores) {
    const auto chosen = std::ranges::find(stores, kSelected(), &IkeaStore::Locale);
    if (chosen != stores.end()) std::rotate(stores.begin(), chosen, chosen + 1);
}

std::string Listed(const Stores& stores, std::string_view separator) {
    std::vector<std::string> locales;
    for (const IkeaStore& store : stores) locales.push_back(store.Locale());
    return Join(locales, separator);
}

// One round of asking the stores that come into question.
class Search {
public:
    Search() {
        const std::string own = I18n::CountryCode(), byAddress = IpLocationController::CountryCode();
        std::vector countries{own};
        if (!byAddress.empty() && byAddress != own) countries.push_back(byAddress);
        for (const std::string& country : countries)
            Add({I18n::LanguageCode() + "-" + country, I18n::LanguageCodeUI() + "-" + country});
        for (const std::string& country : countries) Add(CultureInfoHelper::GetCountryLocales(country));
        ofOwnCountry_ = candidates_.size();
        // Goes by index and up to the count taken above, because Add appends to the very list that
        // is walked. Iterators could become invalid, and the locales added here must not be walked
        // themselves.
        for (size_t i = 0; i < ofOwnCountry_; i++)
            Add(CultureInfoHelper::GetLanguageLocales(candidates_[i].languageCode));
    }

    std::vector<std::string> ProbeUrls() const {
        std::vector<std::string> urls;
        for (const IkeaStore& store : candidates_) urls.push_back(store.GetJsonSearchUrl(kProbeKeyword));
        return urls;
    }

    // The next candidate's answer. True when the own country has a store, and no more need be heard.
    bool Hear(const UrlHelper::DownloadInfo& answer) {
        hadNetworkError_ |= answer.isNetworkError;
        // Answers are matched to candidates by counting, so one must come for each probe address,
        // in the order of ProbeUrls.
        const IkeaStore& store = candidates_.at(heard_++);
        if (!answer.responseText.empty() || !store.SupportsJsonSearch()) accepted_.push_back(store);
        // This can be true only at the last candidate of the own country. With three of them, the
        // third answer ends the round if at least one of the three was accepted; otherwise the
        // remaining candidates are heard as well.
        return heard_ == ofOwnCountry_ && !accepted_.empty();
    }

    Stores End(bool isInOwnCountry) const {
        Stores stores = isInOwnCountry ? Stores() : OnOwnContinent();
        if (stores.empty()) stores = InOwnLanguage();
        if (Settings::IsDebug()) Log::Warning("Found stores: " + Listed(stores, ", "));
        // After a network error the list serves this call only. Nothing is kept or logged as
        // unsupported, and the next call asks again.
        if (hadNetworkError_) return stores;
        IkeaStoreLocator::IsLocalStore.Set(isInOwnCountry);
        if (!isInOwnCountry)
            AppAnalytics::LogEvent(Listed(candidates_, ","), "IkeaLocaleIsNotSupportedNew", DeviceLocale(), -1);
        Kept().validStores = stores;
        return stores;
    }

private:
    void Add(const std::vector<std::string>& locales) {
        for (const std::string& locale : locales) {
            const IkeaStore store(locale);
            if (!store.countryCode.empty() && std::ranges::count(candidates_, store.Locale(), &IkeaStore::Locale) == 0)
                candidates_.push_back(store);
        }
    }

    // Where a country has a store in the user's language, its others are dropped.
    Stores InOwnLanguage() const {
        const auto isPreferred = [](const IkeaStore& store) {
            return store.Locale().starts_with(I18n::LanguageCode()) ||
                   store.Locale().starts_with(I18n::LanguageCodeUI());
        };
        Stores stores = accepted_;
        // Compares with `accepted_`, not with the list that is being thinned out. For the language
        // `de`, de-CH drives out fr-CH, while it-IT stays because its country has no preferred
        // store.
        std::erase_if(stores, [&](const IkeaStore& store) {
            return !isPreferred(store) && std::ranges::any_of(accepted_, [&](const IkeaStore& other) {
                return other.countryCode == store.countryCode && isPreferred(other);
            });
        });
        return stores;
    }

    Stores OnOwnContinent() const {
        const std::array own{ContinentHelper::GetContinentByCountry(IpLocationController::CountryCode()),
                             ContinentHelper::GetContinentByCountry(I18n::CountryCode())};
        Stores stores = accepted_;
        std::erase_if(stores, [&](const IkeaStore& store) {
            const std::string continent = ContinentHelper::GetContinentByCountry(store.countryCode);
            // A store of unknown continent is dropped first, because `own` may hold an empty entry
            // too and the two would match.
            return continent.empty() || std::ranges::count(own, continent) == 0;
        });
        return stores;
    }

    Stores candidates_, accepted_;  // those of the own country first
    size_t ofOwnCountry_ = 0, heard_ = 0;
    bool hadNetworkError_ = false;
};

void Deliver(Stores stores, const std::function<void(const Stores&)>& callback) {
    SortBySelection(stores);
    // Callers can thus count on at least one store. The fallback is not kept, so it never makes
    // CanChooseIkeaStore true.
    if (stores.empty()) stores.emplace_back(DefaultStoreLocale());
    else if (Kept().validStores) Kept().validStores = stores;
    if (stores.size() > 1) std::ranges::for_each(stores, IkeaStoreLocator::LocalizeTitle);
    if (callback) callback(stores);
}

}  // namespace

void IkeaStoreLocator::FindNearestStores(std::function<void(const Stores&)> callback) {
    if (Kept().validStores || ShopAddresses::Current().search.empty())
        return Deliver(Kept().validStores.value_or(Stores()), callback);
    // Both lambdas share the search, which keeps it alive until the last answer has been heard.
    const auto search = std::make_shared<Search>();
    UrlHelper::EnumerateUrls(
        search->ProbeUrls(), [search](const std::string&, const auto& answer) { return search->Hear(answer); },
        [search, callback](bool isInOwnCountry) { Deliver(search->End(isInOwnCountry), callback); }, true);
}

void IkeaStoreLocator::ChooseIkeaStore(std::function<void(const IkeaStore&)> callback, bool force) {
    FindNearestStores([callback, force](const Stores& stores) {
        const auto take = [callback](const IkeaStore& store, bool remembers) {
            if (remembers) kSelected.Set(store.Locale());
            if (callback) callback(store);
        };
        // The only one that a failing network has left is nobody's choice.
        if (stores.size() == 1) return take(stores.front(), Kept().validStores.has_value());
        // Deliver has put the selected store first, so a look at the front of the list, which is
        // never empty here, is enough.
        const bool isChosen = stores.front().Locale() == kSelected();
        if (isChosen && !force) return take(stores.front(), false);

        DialogParameters box{
            .title = "#ChooseIkeaStore", .cancelButton = DialogButton("Cancel"), .activeButton = isChosen};
        // The button copies the store and `take`, as the list may be gone by the time the user
        // clicks.
        for (const IkeaStore& store : stores) box.buttons.emplace_back(TitleOf(store), [=] { take(store, true); });
        MessageBox::Show(std::move(box), true);
    });
}

bool IkeaStoreLocator::CanChooseIkeaStore() { return Kept().validStores && Kept().validStores->size() > 1; }

std::string IkeaStoreLocator::UserSelectedIkeaStore() { return kSelected(); }

std::string IkeaStoreLocator::TitleOf(const IkeaStore& store) {
    const auto translated = Kept().titles.find(store.Locale());
    if (translated != Kept().titles.end() && !translated->second.empty()) return translated->second;
    const bool isHere = ToUpper(store.countryCode) == IpLocationController::CountryCode();
    return store.EnglishTitle(isHere ? IpLocationController::Country() : "");
}

void IkeaStoreLocator::LocalizeTitle(const IkeaStore& store) {
    // The new empty entry marks the title as asked for, so later calls don't ask again. Until the
    // answer comes TitleOf passes over it and gives the English title, which is also the text sent
    // for translation.
    if (I18n::LanguageCodeUI() == "en" || !Kept().titles.try_emplace(store.Locale()).second) return;
    GoogleTranslateApi::Translate(
        TitleOf(store), "en", I18n::LanguageCodeUI(),
        [locale = store.Locale()](const std::string& title) { Kept().titles[locale] = I18n::Drawn(title); });
}

}  // namespace app
