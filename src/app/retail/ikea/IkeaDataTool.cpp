/*
 * Goes through the catalog's furniture, looks each wanted variation up in the stores of the given
 * locales and writes what is found into the item's XML file. Run selects and sorts the items, then
 * updates them one after another; for each it holds one Definition, the loaded file, which is
 * saved again after each store that answered. Everything on this path is awaited in turn, so a
 * file has one writer at a time. Photos are the exception: they are fetched without waiting. The
 * command asks for a first model and starts the run.
 */
#include "app/retail/ikea/IkeaDataTool.h"

#include <algorithm>
#include <sstream>

#include "app/editor/export/share/ExportFolder.h"
#include "app/retail/ikea/IkeaCatalog.h"
#include "app/retail/ikea/IkeaSearchApi.h"
#include "app/server/api/ServerApi.h"
#include "app/server/downloads/DownloadManager.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/SerializationHelper.h"
#include "document/core/Settings.h"
#include "document/retail/IkeaUtils.h"
#include "document/storage/Backward.h"
#include "engine/base/Log.h"

namespace app {

namespace {

// Items with this model number or a higher one get an "Added" date if they have none.
constexpr int kDatedFromModel = 1601;
// A shorter answer isn't stored as a photo, even if the request succeeded.
constexpr size_t kSmallestPicture = 17;  // bytes

// The number is the name of the folder right above the item: "a/1602/b" gives 1602. A folder that
// is no number gives 0, so such items sort first and fall below a positive starting model.
int ModelNumber(const Ref<FurnitureInfo>& item) {
    return ParseInt(Path(item->id).parent_path().filename().string()).value_or(0);
}

void Set(pugi::xml_node element, const std::string& name, const std::string& value) {
    (element.attribute(name.c_str()) ? element.attribute(name.c_str()) : element.append_attribute(name.c_str()))
        .set_value(value.c_str());
}

pugi::xml_node ChildOf(pugi::xml_node parent, const std::string& name) {
    return parent.child(name.c_str()) ? parent.child(name.c_str()) : parent.append_child(name.c_str());
}

// The definition file of one item.
class Definition {
public:
    // Comments are parsed too, because pugixml drops them by default and Save would then lose them
    // from the file.
    explicit Definition(Path path) : path_(std::move(path)) {
        if (!document_.load_file(path_.c_str(), pugi::parse_default | pugi::parse_comments))
            throw std::runtime_error("Can't be read: " + path_.string());
    }

    // Writes the whole document anew, indented by two spaces and without an XML declaration. It
    // throws if the file can't be written, which ends the run.
    void Save() const {
        std::ostringstream text;
        document_.save(text, "  ", pugi::format_default | pugi::format_no_declaration);
        if (!WriteFile(path_, Trimmed(text.str()))) throw std::runtime_error("Can't be written: " + path_.string());
    }

    // A missing attribute reads as an empty string, so both a missing and an empty date are
    // filled. An existing date is kept, whatever the number of runs.
    void SetAddedDate() {
        if (!*Root().attribute("Added").value()) Set(Root(), "Added", ExportFolder::Now("yyyy-MM-dd"));
    }

    // A variation without an element of its own is described by the root, so its numbers, price
    // and countries go there.
    pugi::xml_node ElementOf(const FurnitureVariationInfo& variation) const {
        for (const pugi::xml_node group : Root().children("Variations"))
            if (const auto item = group.find_child_by_attribute("Item", "Id", variation.id.c_str())) return item;
        return Root();
    }

    // Texts belong to the item and go below the root's Description, while numbers and the price go
    // to the variation's element. English texts have plain names, others the language as a suffix,
    // as in "MetricDE". Stores that share a language write the same texts, and the last one stays.
    void Write(const IkeaVariation& article, pugi::xml_node element, const IkeaStore& store) {
        AddNumber(article.articleNumber, element);
        const bool isEnglish = store.languageCode == "en";
        const std::string language = isEnglish ? "" : ToUpper(store.languageCode);
        const auto describe = [&](const std::string& name, const std::string& text) {
            // What the store doesn't tell leaves the earlier text in place.
            if (text.empty()) return;
            pugi::xml_node child = ChildOf(ChildOf(Root(), "Description"), name);
            child.remove_children();
            child.text().set(text.c_str());
        };
        describe("Metric" + language, article.metric);
        if (isEnglish) describe("Imperial", article.imperial);
        describe("Features" + language, article.features);
        if (isEnglish) describe("Designer", article.designer), describe("Environment", article.environment);
        describe("Materials" + language, article.materials);
        describe("ProductType" + language, article.name);
        // Cents are cut off, not rounded: 129.99 is written as "129". The attribute is "Price" for
        // the US and has the country as a suffix elsewhere, as in "PriceDE". A price of 0 means
        // unknown and keeps the old one.
        if (article.priceNumeric > 0)
            Set(element, "Price" + (store.countryCode == "us" ? "" : ToUpper(store.countryCode)),
                ToFixedText(std::trunc(article.priceNumeric), 0));
    }

private:
    pugi::xml_node Root() const { return document_.document_element(); }

    static void AddNumber(const std::string& number, pugi::xml_node element) {
        const auto value = [&](const char* name) { return std::string(element.attribute(name).value()); };
        auto known = Split(value("Id3"), ",");
        known.insert(known.end(), {value("Id"), value("Id2"), value("IkeaId")});
        // A known number counts also when it is only a part of the new one, so a longer form of
        // the same number isn't added again.
        const auto isThat = [&](const std::string& id) { return IkeaUtils::IsIkeaId(id) && Contains(number, id); };
        if (!IkeaUtils::IsIkeaId(number) || std::ranges::any_of(known, isThat)) return;
        Log::Warning("Adding new ID: " + number);
        // The first extra number goes to Id2. Later ones are put at the front of Id3: "a" and a
        // new "b" give "b,a". Id itself is never changed.
        if (value("Id2").empty()) Set(element, "Id2", number);
        else Set(element, "Id3", value("Id3").empty() ? number : value("Id3") + "," + number);
    }

    Path path_;
    pugi::xml_document document_;
};

// The state of one run. Its coroutines use the members after each wait, so it has to outlive them;
// the caller keeps it in its own frame and awaits each one.
class Run {
public:
    Run(IkeaParserParams parameters, Path root) : parameters_(std::move(parameters)), root_(std::move(root)) {}

    FurnitureCatalog::Items SelectItems() const {
        auto items = FurnitureCatalog::GetFurniture(parameters_.searchTags, false);
        std::erase_if(items, [&](const Ref<FurnitureInfo>& item) {
            if (!FileExists(DefinitionOf(*item))) return true;  // it is made from a recipe
            // The starting model counts only if no models are named. With names, an item stays if
            // its path contains one of them, and one without a path is dropped.
            if (!parameters_.modelId) return ModelNumber(item) < parameters_.startFromModelId;
            return std::ranges::none_of(
                *parameters_.modelId, [&](const auto& id) { return !item->path.empty() && Contains(item->path, id); });
        });
        // A stable order gives the variations the same indexes in each run over the same catalog
        // and with the same parameters, which startFromIndex relies on.
        std::ranges::stable_sort(items, {}, ModelNumber);
        Log::Debug(Concat("Furniture: ", items.size()));
        return items;
    }

    // The definition lives in this coroutine's frame and is handed on by reference, which holds
    // because each lookup is awaited here.
    Routine Updating(Ref<FurnitureInfo> item, std::function<void(const std::string&)> begun) {
        Definition definition(DefinitionOf(*item));
        // Done before the item is judged, so items that aren't looked up get their date as well.
        if (ModelNumber(item) >= kDatedFromModel) definition.SetAddedDate(), definition.Save();
        if (!IsWanted(*item)) co_return;
        co_await NextFrame();
        const auto variations = item->GetVariations();
        Log::Warning(Concat("Furniture [", Path(item->path).stem().string(), "] Variations: ", variations.size()));
        if (begun) begun(Path(item->id).stem().string());

        for (const auto& variation : variations) {
            // Counted before the variation is judged, so skipped ones use up an index too. To go
            // on after a run that broke off, take the last "Index" in the log as startFromIndex.
            const int index = met_++;
            if (index < parameters_.startFromIndex || !IsWanted(*variation)) continue;
            co_await NextFrame();
            Log::Debug(Concat("Index: ", index));
            // With both options on, only stores of countries already in the variation's OnSale
            // list are asked. Otherwise all the given locales are.
            const bool onlyWhereSold = parameters_.checkOnlyOriginalThumbnails && parameters_.checkOnlyOnSaleFurniture;
            for (const std::string& locale : parameters_.languageCodes)
                if (const IkeaStore store(locale); !onlyWhereSold || Contains(variation->onSale, store.countryCode))
                    co_await ParseWebsiteByCountry(variation, store, definition);
        }
    }

private:
    Path DefinitionOf(const FurnitureInfo& item) const { return root_ / (item.id + ".xml"); }

    bool IsWanted(const FurnitureInfo& item) const {
        if ((parameters_.skipModuleFurniture && item.IsModuleFurniture()) ||
            std::ranges::count(item.Tags(), IkeaUtils::BrandTag) == 0)
            return false;
        // These kitchen cabinets are looked up only in runs that include the US store.
        if (std::ranges::count(parameters_.languageCodes, "en-US") == 0 &&
            Contains(item.id, "storage.cabinet.kitchen.ikea"))
            return false;
        return !(item.IsBaseCabinet() || item.IsWallCabinet()) || Backward::RequireKitchenBackward(&item);
    }

    // Leaves out variations that consist of modules. The two options narrow it further: to those
    // on sale somewhere, and to those whose store photo has a place but isn't there yet.
    bool IsWanted(const FurnitureVariationInfo& variation) const {
        return variation.moduleInfo->IsEmpty() && !(parameters_.checkOnlyOnSaleFurniture && variation.onSale.empty()) &&
               !(parameters_.checkOnlyOriginalThumbnails && MissingThumbnail(variation).empty());
    }

    Routine ParseWebsiteByCountry(Ref<FurnitureVariationInfo> variation, IkeaStore store, Definition& definition) {
        Log::Debug(Concat(variation->item->id, " > ", variation->id, " > ", store.countryCode));
        // Filled by the callback while the search is awaited. If it isn't called, the empty result
        // counts as no find.
        IkeaSearchApi::Result found;
        co_await IkeaSearchApi::SearchProduct(variation, store, [&](const auto& result) { found = result; },
                                              {.onlyById = true});

        const pugi::xml_node element = definition.ElementOf(*variation);
        auto onSale = Split(element.attribute("OnSale").value(), ",", false);
        if (found.article && !found.url.empty()) {
            definition.Write(*found.article, element, store);
            if (parameters_.downloadOriginalThumbnails) DownloadThumbnail(variation, store);
            Log::Warning(Concat("Success! ", found.article->name, " ", found.url));
            if (std::ranges::count(onSale, store.countryCode) > 0) ErrorHelper::LogError("Fail to parse");
            else onSale.push_back(store.countryCode);
        } else {
            Log::Error("Search failed for " + store.Locale());
            // Leaves before the list is touched or the file saved. Only a store that answered
            // without the product takes its country off the list.
            if (!found.wasAnswered) co_return;
            std::erase(onSale, store.countryCode);
            Log::Debug(Concat("Product Outdated ", variation->id, " - ",
                              store.GetUrl("", variation->GetBriefText(false).ToString(true))));
        }
        // An emptied list is still written if the attribute exists, or the old countries would
        // stay. A list that is empty from the start adds no attribute.
        if (!onSale.empty() || element.attribute("OnSale")) Set(element, "OnSale", Join(onSale, ","));
        // Saved after each store, so a run that breaks off keeps what it has found so far.
        definition.Save();
    }

    // ---- The store's own photo, kept beside the rendered thumbnail ----

    Path FileOf(const Path& thumbnail) const { return root_ / (GetRelativePath("", thumbnail.string()) + ".bytes"); }

    // For "chair.png" this is "chair-orig.png.bytes" in the same folder. Empty if the rendered
    // thumbnail has no file, is marked "!old", or belongs to one of the two kinds of TV furniture.
    Path GetOriginalThumbnailPath(const FurnitureVariationInfo& variation) const {
        const Path own = variation.thumbnail;
        const auto& tags = variation.item->Tags();
        if (own.empty() || Contains(variation.thumbnail, "!old") || !FileExists(FileOf(own)) ||
            std::ranges::count(tags, "TVStand") + std::ranges::count(tags, "TVStorage") > 0)
            return {};
        return FileOf(own.parent_path() / (own.stem().string() + "-orig" + own.extension().string()));
    }

    // Where it belongs; empty when it is there already, or has no place.
    Path MissingThumbnail(const FurnitureVariationInfo& variation) const {
        // A variation that has no place for a photo uses that of the item's default variation.
        Path path = GetOriginalThumbnailPath(variation);
        if (const auto usual = variation.item->DefaultVariation(); path.empty() && usual)
            path = GetOriginalThumbnailPath(*usual);
        return FileExists(path) ? Path() : path;
    }

    // Three steps: the place, the product's data, then its first picture. The lambdas hold copies
    // and not the Run, because the answers may come after the run has ended.
    void DownloadThumbnail(const Ref<FurnitureVariationInfo>& variation, const IkeaStore& store) const {
        const Path target = MissingThumbnail(*variation);
        const auto save = [target](const Ref<WebRequest>& photo) {
            if (photo && photo->IsOk() && photo->Answer().size() >= kSmallestPicture &&
                WriteFile(target, photo->Answer()))
                Log::Warning("Success! Image downloaded: " + target.string());
        };
        const auto fetch = [save](const std::optional<IkeaVariation>& article, const auto&) {
            if (article && !article->images.empty()) DownloadManager::Download(article->images.front(), save);
        };
        if (!target.empty()) IkeaCatalog::GetIkeaVariation(variation, fetch, store);
    }

    const IkeaParserParams parameters_;
    const Path root_;
    int met_ = 0;  // variations so far
};

// Shows the progress and the outcome. An exception from a definition file ends the whole run and
// is shown here; files saved by then stay as they are.
Routine RunningInSight(IkeaParserParams parameters) {
    try {
        co_await IkeaDataTool::DownloadAndSaveFurnitureInfo(
            std::move(parameters), AssetSettings::AuthoringFolder(),
            [](const std::string& item) { NotificationBox::Tell("Parsing " + item, nullptr, 2); },
            [] { MessageBox::Show("Successfully finished!", ""); });
    } catch (const std::exception& error) {
        MessageBox::Show("Error", error.what());
    }
}

}  // namespace

void IkeaDataTool::DownloadAndSaveFurnitureInfo() {
    InputBoxParameters box;
    box.title = "Start from Model:";
    box.inputValue = ToText(IkeaParserParams().startFromModelId);
    // Lets only integers through, which the value() call behind the "Start" button relies on.
    box.validate = [](const std::string& text) { return ParseInt(text).has_value(); };
    box.validationErrorMessage = "Should be integer";
    box.cancelButton = DialogButton("Cancel");
    box.activeButton = 1;
    box.buttons.emplace_back("Start", [](const std::string& text) {
        StartRoutine(ServerApi::Host(), RunningInSight({.startFromModelId = ParseInt(text).value()}));
    });
    InputBox::Show(std::move(box));
}

Routine IkeaDataTool::DownloadAndSaveFurnitureInfo(IkeaParserParams parameters, Path root,
                                                   std::function<void(const std::string& item)> modelParseCallback,
                                                   std::function<void()> callback) {
    // Lives in this coroutine's frame until the last item is done. The final callback isn't
    // reached if an item throws.
    Run run(std::move(parameters), std::move(root));
    for (const auto& item : run.SelectItems()) co_await run.Updating(item, modelParseCallback);
    if (callback) callback();
}

bool DebugCheckIkeaFurnitureOnSale::Visible() const {
    return Command::Visible() && Settings::IsDebug() && AssetSettings::IsAuthoring() && !Device::IsMobile();
}

// The hint about English doesn't stop anything: the question for the model follows in either case.
void DebugCheckIkeaFurnitureOnSale::Click() {
    Dialog::HideAll(false);
    if (I18n::LanguageCodeUI() != "en") NotificationBox::Show("It's recommended to switch to English");
    IkeaDataTool::DownloadAndSaveFurnitureInfo();
}

}  // namespace app
