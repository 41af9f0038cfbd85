/*
 * Makes the finished variations of a modular layout by filling its open choices with catalog
 * variations. GetAll collects the choices, and Combinations tries the candidates for each place
 * depth first, writing them into the layout's own modules and cloning the layout whenever all
 * places are filled. Each clone then gets its price, its countries and an id made from its parts,
 * in that order. The candidate lists are shared between calls and stay until Reload, which must
 * not run while combinations are being made, since these point into the lists.
 */
#include "document/catalog/ModuleVariations.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>

#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace document {

namespace {

using Variations = std::vector<Ref<FurnitureVariationInfo>>;

// A key: the tags of a choice, then the filters.
auto& Candidates() {
    // Allocated once and not destroyed, so it can still be used while other statics are torn down.
    static auto* candidates = new std::map<std::vector<std::string>, Variations>();
    return *candidates;
}

const Variations& CandidatesFor(const ModuleInfo& choice, const VariationFilters* filters) {
    std::vector<std::string> key = choice.listTags;
    // The marker separates tags from filters and keeps "no filters" apart from an empty list of
    // filters. Tags "a" and "b" without filters give the key "a", "b", "".
    key.push_back(filters ? "filters" : "");
    for (const VariationFilter& filter : filters ? *filters : VariationFilters()) key.push_back(filter.ToString());
    if (const auto known = Candidates().find(key); known != Candidates().end()) return known->second;

    Variations found;
    for (const auto& item : FurnitureCatalog::GetFurniture(choice.listTags, false))
        for (auto& variation : item->GetVariations(filters)) found.push_back(std::move(variation));
    static const Variations none;
    // An empty result isn't stored, so the catalog is asked again next time. The returned
    // reference holds while other keys are added, because a std::map doesn't move its entries.
    return found.empty() ? none : Candidates()[key] = std::move(found);
}

// Depth first. False when a fixed module can't be filled.
bool CollectChoices(ModuleInfo& module, const VariationFilters* filters, std::vector<ModuleInfo*>& choices) {
    // A module with both ids is fixed and must have a variation that passes the filters. One with
    // tags alone is a choice. Those in between are let through unchecked, and their children are
    // still visited.
    if (!module.furnitureId.empty() && !module.variationId.empty()) {
        if (!module.GetVariation(filters)) return false;
    } else if (module.furnitureId.empty() && module.variationId.empty() && !module.listTags.empty()) {
        choices.push_back(&module);
    }
    // Stops at the first failure, so the choices are complete only when the result is true.
    return std::all_of(module.modules.begin(), module.modules.end(),
                       [&](const auto& child) { return CollectChoices(*child.second, filters, choices); });
}

// Goes through the choices by backtracking. The choices point into the modules of layout_, so
// trying a candidate changes the layout itself, and the last one tried stays in it afterwards.
// candidates_ runs parallel to choices_.
class Combinations {
public:
    Combinations(FurnitureVariationInfo& layout, std::vector<ModuleInfo*> choices, const VariationFilters* filters)
        : layout_(layout), choices_(std::move(choices)) {
        for (const ModuleInfo* choice : choices_) candidates_.push_back(&CandidatesFor(*choice, filters));
    }

    // One place without candidates rules out every full combination, so the search isn't started.
    // The result is moved out, so this is to be called once.
    Variations Make() {
        if (std::none_of(candidates_.begin(), candidates_.end(), [](const auto* list) { return list->empty(); }))
            Fill(0, {});
        return std::move(made_);
    }

private:
    // Fills the places from this one on. The colour filter comes from the first candidate that
    // yields one and then binds all later places; candidates without an entity can't be tested and
    // pass.
    void Fill(size_t place, const std::optional<VariationFilter>& color) {
        if (place == choices_.size()) {
            if (auto variation = MakeOne()) made_.push_back(std::move(variation));
            return;
        }
        for (const auto& candidate : *candidates_[place]) {
            if (color && candidate->entity && !color->IsMatched(*candidate->entity)) continue;
            // SetVariation leaves furnitureId alone, so it is set here, from the item's file name:
            // "beds/frame.xml" gives "frame".
            choices_[place]->furnitureId = Path(candidate->item->id).stem().string();
            choices_[place]->SetVariation(candidate);
            Fill(place + 1, color ? color : VariationFilter::CreateColorFilter(*candidate));
            // Tested after each step down, so reaching the limit ends the loops of all outer
            // places too and keeps what was made.
            if (made_.size() >= ModuleVariations::kMaxCount) {
                Log::Debug("Too many variations for " + candidate->UniqueId());
                return;
            }
        }
    }

    // Clones the layout as it is filled now. Coloured parts must all have the same caption,
    // otherwise there is no variation; parts without colours don't count.
    Ref<FurnitureVariationInfo> MakeOne() const {
        const FurnitureVariationInfo* colored = nullptr;
        for (const ModuleInfo* choice : choices_) {
            const auto& part = choice->GetCachedVariation();
            if (part->colors.empty()) continue;
            if (colored && part->caption != colored->caption) return {};
            if (!colored) colored = part.Get();
        }
        const auto variation = Clone(layout_);
        if (colored) {
            variation->colors = colored->colors;
            // "Frame" with parts in "White" becomes "Frame;White".
            if (colored->caption != variation->caption) variation->caption += ";" + colored->caption;
        }
        ModuleVariations::AdjustPriceAndAvailability(*variation);
        // Keeps the layout's id before the next call overwrites it: the modular id is built from
        // id2.
        variation->id2 = variation->id;
        ModuleVariations::SetModularIdAndThumbnail(*variation);
        return variation;
    }

    FurnitureVariationInfo& layout_;
    std::vector<ModuleInfo*> choices_;
    std::vector<const Variations*> candidates_;
    Variations made_;
};

std::optional<std::string> Token(const ModuleInfo& module);

// Plain furniture is known by its id, modular furniture by id2 with its parts in brackets: "K"
// with the parts "A" and "B" gives "K[A,B]".
std::optional<std::string> Token(const FurnitureVariationInfo* variation) {
    if (!variation) return {};
    if (variation->moduleInfo->IsEmpty()) return variation->id;
    const auto modules = Token(*variation->moduleInfo);
    return variation->id2 + (modules ? "[" + *modules + "]" : "");
}

std::optional<std::string> Token(const ModuleInfo& module) {
    if (module.IsEmpty()) return {};
    // A module that is filled or has no children speaks for itself, with variationId before the
    // cached variation. An empty token counts as none and is left out by the parent.
    if (module.GetCachedVariation() || module.modules.IsEmpty()) {
        const auto token = module.variationId.empty() ? Token(module.GetCachedVariation().Get()) : module.variationId;
        return token && !token->empty() ? token : std::nullopt;
    }
    std::vector<std::string> tokens;
    for (const auto& [name, child] : module.modules)
        if (auto token = Token(*child)) tokens.push_back(std::move(*token));
    // Repeated parts become the index of an equal earlier token: A,B,A gives A,B,#0. The inner
    // loop goes on after a replacement, so A,A,A gives A,#0,#1, as the third, now #0, equals the
    // second. Thumbnail names are made from these ids, so the form has to stay stable.
    for (size_t i = 1; i < tokens.size(); ++i)
        for (size_t earlier = 0; earlier < i; ++earlier)
            if (tokens[i] == tokens[earlier]) tokens[i] = Concat("#", earlier);
    return Join(tokens, ",");
}

}  // namespace

Variations ModuleVariations::GetAll(const Ref<FurnitureVariationInfo>& layout, const VariationFilters* filters) {
    std::vector<ModuleInfo*> choices;
    // A fixed part that can't be filled makes the whole layout unavailable.
    if (!CollectChoices(*layout->moduleInfo, filters, choices)) return {};
    // Without choices the caller gets the layout itself back, not a clone, with price and
    // countries updated in place if it has modules.
    if (choices.empty()) {
        if (!layout->moduleInfo->IsEmpty()) AdjustPriceAndAvailability(*layout);
        return {layout};
    }
    return Combinations(*layout, std::move(choices), filters).Make();
}

void ModuleVariations::AdjustPriceAndAvailability(FurnitureVariationInfo& variation) {
    float price = 0;
    std::optional<std::vector<std::string>> countries;
    for (const auto& part : variation.moduleInfo->GetModuleLayout()) {
        // Parts that have modules are skipped, as the layout lists their parts as well and the
        // price would count twice.
        if (!part->moduleInfo->IsEmpty()) continue;
        price += part->Price();
        const std::vector<std::string> own = Split(part->onSale, ",", false);
        // The first part sets the countries and the later ones narrow them: "SE,DK" and then
        // "DK,NO" leave "DK". A part on sale nowhere empties the list.
        if (!countries) countries = own;
        std::erase_if(*countries,
                      [&](const auto& country) { return std::find(own.begin(), own.end(), country) == own.end(); });
    }
    // Rounds to a multiple of 5: parts for 200 make 224, which becomes 225.
    variation.SetPrice(float(Round(price * 1.12f / 5) * 5));
    variation.onSale = Join(countries.value_or(std::vector<std::string>()), ",");
}

void ModuleVariations::SetModularIdAndThumbnail(FurnitureVariationInfo& variation) {
    // Token gives none only for a null pointer, so it can be dereferenced here. The thumbnail
    // below needs the new id, hence the order.
    variation.id = *Token(&variation);
    if (variation.item->HasModularThumbnails())
        variation.thumbnail = GetThumbnailPath(variation.thumbnail, variation.id);
}

// Takes only the folder from the thumbnail and makes the file name from the id, mapping parts with
// the same front to one picture. The two dots are removed last, because taking out slashes can
// bring dots together. A thumbnail without a folder comes back unchanged.
std::string ModuleVariations::GetThumbnailPath(const std::string& thumbnail, const std::string& uniqueId) {
    // Parts 38 cm deep, and those 61 cm deep that look the same from the front.
    static constexpr std::array<std::pair<const char*, const char*>, 27> kSameFront = {{
        {"20265424", "50265427"}, {"40265437", "20265438"}, {"30265433", "90265425"}, {"20265443", "80265440"},
        {"20265400", "00265401"}, {"70265426", "80265421"}, {"40265442", "00265444"}, {"60265422", "70265431"},
        {"30265447", "70265445"}, {"90265430", "50265432"}, {"60265436", "00265439"}, {"40265423", "10265434"},
        {"60265441", "10265448"}, {"70265412", "70265407"}, {"70265394", "20265396"}, {"90265406", "50265413"},
        {"40265395", "90265388"}, {"30265391", "00265397"}, {"10265387", "10265405"}, {"90265393", "10265392"},
        {"30265409", "60265403"}, {"60265399", "30265414"}, {"50265408", "80265402"}, {"50265390", "30265386"},
        {"40265404", "90265411"}, {"70265389", "80265398"}, {"-d38-", "-d61-"},
    }};
    const Path folder = Path(thumbnail).parent_path();
    if (folder.empty()) return thumbnail;
    std::string name = uniqueId;
    for (const char* part : {"black-frame", "white-frame"}) name = Replaced(name, part, "");
    for (const auto& [shallow, deep] : kSameFront) name = Replaced(name, shallow, deep);
    // The id may come from somebody else's project: it stays within the folder.
    for (const char* part : {"external-handle", "embeded-door", "/", "\\", ".."}) name = Replaced(name, part, "");
    // Strips closing brackets at both ends: "K[A[B]]" becomes "K[A[B". For a name of nothing but
    // brackets, begin is held at the size, so that substr gives an empty text instead of throwing.
    const size_t begin = std::min(name.find_first_not_of(']'), name.size());
    name = name.substr(begin, name.find_last_not_of(']') + 1 - begin);
    return (folder / (name + ".jpg")).generic_string();
}

// Needed when the catalog changes, or choices would still be filled with variations from before.
void ModuleVariations::Reload() { Candidates().clear(); }

}  // namespace document
