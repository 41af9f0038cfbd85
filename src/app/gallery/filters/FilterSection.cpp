/*
 * Builds a titled section of toggles and reports each change with the full list of active names.
 * The section keeps that list itself: AddTags stores it, each toggle edits it and passes it to
 * onSelect. Clear empties the list, switches the toggles off and then calls the callback given to
 * Create.
 */
#include "app/gallery/filters/FilterSection.h"

#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Templates.h"
#include "engine/canvas/Toggle.h"

namespace app {

using namespace document;

namespace {

constexpr Color kTagSelected = Color::Bytes(200, 200, 200), kTagUnselected = Color::Bytes(238, 239, 241);

// Looked up by the tag's name; a colour tag that isn't here keeps the swatch of its template.
constexpr std::pair<std::string_view, Color> kSwatches[] = {
    {"Black", Color::Bytes(0, 0, 0)},       {"White", Color::Bytes(255, 255, 255)},
    {"Blue", Color::Bytes(31, 117, 254)},   {"Brown", Color::Bytes(116, 64, 33)},
    {"Cyan", Color::Bytes(0, 255, 255)},    {"Dark", Color{.5f, .5f, .5f, 1}},
    {"Light", Color::Bytes(236, 230, 219)}, {"Gray", Color{.5f, .5f, .5f, 1}},
    {"Green", Color::Bytes(140, 197, 137)}, {"Magenta", Color::Bytes(90, 0, 157)},
    {"Orange", Color::Bytes(255, 127, 0)},  {"Pink", Color::Bytes(255, 105, 180)},
    {"Red", Color::Bytes(237, 41, 57)},     {"Yellow", Color::Bytes(255, 217, 106)}};

}  // namespace

FilterSection& FilterSection::Create(SceneObject& parent, const std::string& title, std::function<void()> onClear) {
    const auto object = Templates::Instantiate("Dialogs/filters-dialog/online-project-filter-section", &parent);
    // The untranslated key names the object, so the name is the same in each language.
    object->SetName(title);
    auto* section = object->Add<FilterSection>();
    section->onClear_ = std::move(onClear);
    object->Find("Title")->Get<Label>()->SetText(ToUpper(I18n::Translate(title)));
    const auto clear = object->Find("ClearButton");
    clear->GetBelow<Label>()->SetText(I18n::Translate("Clear"));
    clear->Get<Button>()->Clicked.Subscribe(*section, [section] { section->ClearSection(); });
    return *section;
}

void FilterSection::AddTags(Tags tags) {
    // Stored first, as AddTag reads the names, the colour flag and the callback from the member.
    tags_ = std::move(tags);
    SceneObject& flow = *Owner().Find("Tags");
    flow.SetActive(true);
    if (tags_.isOnlyOne) flow.Add<ToggleGroup>()->SetAllowAllOff(true);
    for (const std::string& name : tags_.all) AddTag(name, flow);
}

void FilterSection::AddTag(const std::string& name, SceneObject& parent) {
    const auto tag = Templates::Instantiate(
        tags_.areColors ? "Dialogs/filters-dialog/filter-color-item" : "Dialogs/filters-dialog/filter-tag-item",
        &parent);
    tag->SetName(name);
    tag->GetBelow<Label>()->SetText(I18n::Translate(name));
    for (const auto& [color, swatch] : kSwatches)
        if (tags_.areColors && color == name) tag->Find("Swatch")->Get<Image>()->SetColor(swatch);
    Toggle& toggle = *tag->Get<Toggle>();
    toggle.SetColors(kTagSelected, kTagUnselected);
    // Set silently and before the subscription below, so that building the section doesn't report
    // a choice. The ring therefore has to be drawn by hand once.
    toggle.SetOnSilently(std::ranges::count(tags_.active, name) > 0);
    const auto showRing = [ground = tag->Get<Image>()](bool isOn) {
        ground->SetOutline(isOn ? 2 : 0, Colors::kAccent);
    };
    showRing(toggle.IsOn());
    toggle.Changed.Subscribe(*this, [this, name, showRing](bool isOn) {
        showRing(isOn);
        // Erasing first keeps a name from being listed twice. With White and Gray active, turning
        // on Pink reports White, Gray, Pink; turning off White then reports Gray, Pink.
        std::erase(tags_.active, name);
        if (isOn) tags_.active.push_back(name);
        tags_.onSelect(tags_.active, name);
    });
}

void FilterSection::ClearSection() {
    // Emptied before the toggles go off, so that their handlers report an empty list rather than a
    // shrinking one. onClear_ comes last and so has the final word.
    tags_.active.clear();
    for (Toggle* toggle : Owner().Find("Tags")->GetAllBelow<Toggle>(false)) toggle->SetOn(false);
    onClear_();
}

}  // namespace app
