/*
 * Tests the commands, lists and helpers behind buttons and galleries, mostly on objects made for
 * the purpose. Small types derived from the tested classes count what these report or supply a
 * value, and the tests compare the counts, the selection or a text after each step. What the code
 * would ask of the running app, such as the selected object or the open project, comes from hooks
 * that a test sets. These outlive the test and some refer to its local variables, so it must reset
 * them before it ends.
 */
#include <gtest/gtest.h>

#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/FileDialog.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/commands/DomainCommand.h"
#include "app/ui/commands/HistoryCommands.h"
#include "app/ui/commands/ImportTexture.h"
#include "app/ui/commands/ProjectList.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/model/EventListener.h"
#include "document/model/Furniture.h"
#include "engine/base/Frame.h"
#include "engine/base/Numbers.h"
#include "support/Driver.h"
#include "support/RecordingNative.h"

using namespace app;

namespace {

Ref<VisibilityCommand> Answering(bool visible) {
    return Make<VisibilityCommand>([visible] { return visible; });
}

struct Item : GalleryItem {
    explicit Item(std::string name) { id = std::move(name); }
};

struct List : ListCommand {
    int chosen = 0, replaced = 0;
    void Init() override {
        ListCommand::Init();
        SelectionChanged.Subscribe(*this, [this] { ++chosen; });
        ItemsChanged.Subscribe(*this, [this] { ++replaced; });
    }
};

ListCommand::ItemList Items(std::initializer_list<const char*> names) {
    ListCommand::ItemList items;
    for (const char* name : names) items.push_back(Make<Item>(name));
    return items;
}

}  // namespace

TEST(Commands, SwitchesAndChainsDecideTogether) {
    struct Case {
        bool own, chained, expected;
    };
    for (const auto& [own, chained, expected] : {Case{true, true, true}, {true, false, false}, {false, true, false}}) {
        const auto command = Make<CustomActionCommand>(nullptr);
        command->SetVisible(own), command->SetEnabled(own);
        command->visibilityCommand = command->enabledStateCommand = Answering(chained);
        EXPECT_EQ(command->Visible(), expected);
        EXPECT_EQ(command->Enabled(), expected);
        const Ref<Command> chain = command->visibilityCommand;
        command->Dispose();
        EXPECT_TRUE(chain->IsDisposed());
        // Only in debug mode does a question to a disposed command throw; otherwise it answers as
        // before.
        Settings::SetIsDebug(true);
        EXPECT_THROW(command->Visible(), std::logic_error) << "somebody still shows it";
        Settings::SetIsDebug(false);
        EXPECT_EQ(command->Visible(), expected);
    }
}

TEST(Commands, AsyncActionsLetTheButtonAnswerFirst) {
    std::string done;
    // The three actions run at different times: "a" within the click, "b" on the third frame after
    // it and "c" on Dispose.
    const auto command =
        Make<CustomActionCommand>([&] { done += "a"; }, "", [&] { done += "c"; }, [&] { done += "b"; });
    EXPECT_EQ(command->GetLogEventId(), "CustomActionCommand");
    command->Click();
    Frame::Run(), Frame::Run();
    EXPECT_EQ(done, "a");
    Frame::Run();
    EXPECT_EQ(done, "ab");
    command->Dispose();
    EXPECT_EQ(done, "abc");
}

TEST(Lists, KeepTheSelectionAsLongAsItsItemStays) {
    const auto list = Make<List>();
    const auto items = Items({"a", "b", "c"});
    list->SetItems(items);
    list->SetSelectedItem(items[1]);
    // Choosing the selected item again is no change, so chosen stays 1, until
    // forceSelectionChanged makes it count.
    list->SetSelectedItem(items[1]);
    EXPECT_EQ(list->chosen, 1);
    EXPECT_TRUE(items[1]->IsSelected());
    list->forceSelectionChanged = true;
    list->SetSelectedItem(items[1]);
    EXPECT_EQ(list->chosen, 2);
    // The selection follows the item and not its place: "b" moves from index 1 to 0. Once "b" is
    // missing the selection is empty, and neither replacement raises SelectionChanged.
    list->SetItems({items[1], items[2]});
    EXPECT_EQ(list->SelectedIndex(), 0);
    list->SetItems({items[2]});
    EXPECT_EQ(list->SelectedItem(), nullptr);
    EXPECT_EQ(list->chosen, 2) << "only people choose";
}

TEST(Lists, OnTheDetailsScreenTheNextProjectTakesThePlaceOfADeletedOne) {
    for (const bool isDetails : {true, false}) {
        AppHooks::IsDetailsScreen.Set([=] { return isDetails; });
        const auto list = Make<List>();
        const auto items = Items({"a", "b", "c"});
        list->SetItems(items);
        list->SetSelectedItem(items[1]);
        list->RemoveItems({items[1]});
        EXPECT_TRUE(items[1]->IsDisposed());
        // With "b" gone, "c" moves up to index 1 and is selected on the details screen. Removing
        // "c" then leaves no next item, and the list does not fall back to "a".
        EXPECT_EQ(list->SelectedIndex(), isDetails ? 1 : -1);
        list->RemoveItems({items[2]});
        EXPECT_EQ(list->SelectedIndex(), -1);
    }
    AppHooks::IsDetailsScreen.Reset();
}

TEST(Lists, HintsThatAreNotSetFollowFromOthers) {
    const auto list = Make<List>();
    // The end padding comes from the start padding if that is set, else from the rows padding:
    // first 4, then 10.
    list->SetRowsPadding(4);
    EXPECT_EQ(list->EndPadding(), 4);
    list->SetStartPadding(10);
    EXPECT_EQ(list->EndPadding(), 10);
    // Rows and columns take the common margin until they have their own, and a negative one counts
    // as set.
    list->SetCellMargin(-2);
    EXPECT_EQ(list->RowCellMargin(), -2);
    list->SetRowCellMargin(7);
    EXPECT_EQ(list->ColCellMargin(), -2);
}

namespace {

// Shows the width of the selected piece of furniture; the plan takes no more than 3 m.
class Widths final : public DomainListCommand<Item, std::optional<float>> {
public:
    int heard = 0;

private:
    void Init() override {
        DomainListCommand::Init();
        // The function above has to be named with ::, since the list's own Items() hides it inside
        // the class.
        SetItems(::Items({"1", "2", "3", "4"}));
    }
    // Compares texts, so a width of 2 finds the item "2"; a width without an item, or no width,
    // gives null.
    Ref<Item> DomainToItem(const std::optional<float>& value) override {
        for (const auto& item : ListCommand::Items())
            if (value && item->id == ToText(*value)) return item.As<Item>();
        return nullptr;
    }
    std::optional<float> ItemToDomain(const Ref<Item>& item) override {
        return item ? ParseFloat(item->id) : std::nullopt;
    }
    std::optional<float> Value() override {
        const auto furniture = SelectedObject().As<Furniture>();
        return furniture && furniture->Width() > 0 ? std::optional(furniture->Width()) : std::nullopt;
    }
    // Too large a width is stored as 0, which Value() reads as none. Choosing "4" thus ends with
    // nothing selected.
    void SetValue(std::optional<float> value) override {
        if (const auto furniture = SelectedObject().As<Furniture>())
            furniture->SetWidth(value.value_or(0) <= 3 ? *value : 0);
    }
    // Called for the plan's selection and once when the list is made; choosing an item in the list
    // does not count.
    void OnSelectionChanged() override { ++heard; }
};

}  // namespace

TEST(DomainLists, AndThePlanSayTheSame) {
    SelectionManager selection;
    EditorHelper::Selection.Set([&] { return &selection; });
    const auto sofa = Make<Furniture>(), table = Make<Furniture>();
    sofa->SetWidth(2);
    selection.Set(sofa);
    const auto list = Make<Widths>();
    EXPECT_EQ(list->heard, 1);
    EXPECT_EQ(list->SelectedIndex(), 1) << "asked, it finds the item of the plan's value";
    list->SetSelectedItem(list->Items()[2]);
    EXPECT_EQ(sofa->Width(), 3);
    list->SetSelectedItem(list->Items()[3]);
    EXPECT_EQ(list->SelectedIndex(), -1) << "the plan refused it";
    sofa->SetWidth(1);
    // The new items are matched with the plan's present value: width 1 is now at index 2.
    list->SetItems(Items({"3", "2", "1"}));
    EXPECT_EQ(list->SelectedIndex(), 2);
    EXPECT_THROW(list->SetSelectedItem(Make<GalleryItem>()), std::invalid_argument);

    selection.Set(table);
    EXPECT_EQ(list->SelectedObject(), table);
    EXPECT_EQ(list->heard, 2);
    list->Dispose();
    selection.Set(sofa);
    EXPECT_EQ(list->heard, 2);
    EditorHelper::Selection.Reset();
    const auto alone = Make<Widths>();
    EXPECT_EQ(alone->SelectedObject(), nullptr);
    EXPECT_EQ(alone->heard, 1);
}

TEST(HistoryCommands, FollowTheOpenProject) {
    const auto project = Make<Project>(Make<Building>());
    EditorHelper::OpenProject.Set([&] { return project; });
    Device::SetKind(Device::Kind::Phone);
    const Driver driver(1170, 2532);
    Device::SetFacts({.dpi = 460});
    const Ref<Undo> undo = Make<Undo>(), redo = Make<Redo>();
    // Tells undo first and redo second: "hidden", "grey" for visible but disabled, or "on".
    const auto state = [&] {
        std::string text;
        for (const Ref<Undo>& command : {undo, redo})
            text += command->Visible() ? command->Enabled() ? "on " : "grey " : "hidden ";
        return text;
    };
    EXPECT_EQ(state(), "grey hidden ");
    const auto level = Make<Level>();
    // Has to be there before the level is added, so that the change reaches the history and can be
    // undone.
    const auto listener = Make<EventListener>(project->building, project->history);
    project->building->Levels().Add(level);
    EXPECT_EQ(state(), "on hidden ");
    undo->Click();
    EXPECT_EQ(state(), "grey on ");
    EditorHelper::SetRenderMode(true);
    EXPECT_EQ(state(), "hidden hidden ");
    EditorHelper::SetRenderMode(false);
    // Measuring hides undo alone, whereas the render mode hid both.
    EditorHelper::SetIsMeasuringMode(true);
    EXPECT_EQ(state(), "hidden on ");
    EditorHelper::SetIsMeasuringMode(false);
    Device::SetKind(Device::Kind::Desktop);
    Device::SetFacts({});
    EditorHelper::OpenProject.Reset();
}

namespace {

struct Card final : GalleryItem, IProjectCard {
    std::optional<bool> ticked;
    std::optional<bool> IsTicked() const override { return ticked; }
    void SetTicked(std::optional<bool> value) override { ticked = value; }
};

struct Projects final : ProjectList {
    explicit Projects(bool selectable) : isSelectable(selectable) {}
    bool EnableSelectable() const override { return isSelectable; }
    bool isSelectable;
};

}  // namespace

TEST(ProjectLists, TickSeveralAfterALongTap) {
    const auto list = Make<Projects>(true);
    const auto first = Make<Card>(), second = Make<Card>();
    list->SetItems({first, second, Make<Item>("new")});
    int changes = 0;
    const auto counting = list->SelectableModeChange.Subscribe([&] { ++changes; });
    list->SelectAll();
    // Asks whether there is a value at all: outside the selectable mode SelectAll does not touch
    // the cards.
    EXPECT_FALSE(first->ticked);
    ASSERT_TRUE(first->longTapVisibility->Visible());
    first->longTapCommand->Click();
    EXPECT_TRUE(list->SelectableMode());
    EXPECT_FALSE(first->longTapVisibility->Visible());
    first->ticked = true;
    EXPECT_EQ(list->GetSelectedItem(), first);
    list->SelectAll();
    // The third entry is no IProjectCard and is not counted. GetSelectedItem() answers for a
    // single tick, so with two it is null.
    EXPECT_EQ(list->GetSelectedItems().size(), 2u);
    EXPECT_EQ(list->GetSelectedItem(), nullptr);
    list->SetSelectableMode(false);
    // A repeated switch is no change: the long tap and the first call make two.
    list->SetSelectableMode(false);
    EXPECT_EQ(changes, 2);

    // While the app is navigating, a choice is dropped.
    AppHooks::IsNavigating.Set([] { return true; });
    list->SetSelectedItem(second);
    AppHooks::IsNavigating.Reset();
    EXPECT_EQ(list->SelectedItem(), nullptr);

    const auto plain = Make<Projects>(false);
    plain->SetItems({Make<Card>()});
    // A list that does not enable the mode ignores the request.
    plain->SetSelectableMode(true);
    EXPECT_FALSE(plain->SelectableMode());
}

TEST(FilePickers, AskInTheOrderInWhichOneReads) {
    const Driver driver;
    auto& native = RecordingNative::Use();
    // Hebrew runs from right to left, yet both pickers must hand over the title in reading order,
    // not turned round for drawing.
    I18n::SetLanguageCodeUI("he");
    ImportTexture([](const Texture2DData&) {}, nullptr, 100);
    FileDialog::Open("#ChoosePhoto", "Image Files", {"png"}, [](const Path&) {});
    I18n::SetLanguageCodeUI("en");
    EXPECT_EQ(native.calls, std::vector<std::string>(2, "PickFiles בחירת תמונה"));
    Native::Use(nullptr);
}

TEST(GuiUtils, ShortensTitles) {
    struct Case {
        const char* title;
        int limit;
        const char* expected;
    };
    // The limit counts characters, not bytes: "Ванная" has 6 letters in 12 bytes of UTF-8 and fits
    // into 8. Here the cut goes back to a whole word, and the dots come on top, so "Living..." is
    // 9 long. An exact fit stays whole, and 0 sets no limit.
    for (const auto& [title, limit, expected] : {Case{"Living room", 8, "Living..."},
                                                 {"Kitchen", 7, "Kitchen"},
                                                 {"Kitchen", 0, "Kitchen"},
                                                 {"Ванная комната", 8, "Ванная..."}})
        EXPECT_EQ(GuiUtils::GetTruncatedTitle(title, limit), expected);
}

TEST(GuiUtils, NamesWhereAnEventCameFrom) {
    const Driver driver;
    const auto outer = SceneObject::Create("catalog(Clone)"), inner = SceneObject::Create("row", outer.Get());
    // The name of the outer object, without "(Clone)", follows the view's name, or "Default" if no
    // view is known. The object without a parent below adds nothing, so the view stands alone.
    EXPECT_EQ(GuiUtils::GetEventCategory(*inner), "Default::catalog");
    AppHooks::CurrentViewName.Set([] { return std::string("Plan2DView"); });
    EXPECT_EQ(GuiUtils::GetEventCategory(*SceneObject::Create("alone")), "Plan2DView");
    AppHooks::CurrentViewName.Reset();
}

TEST(GuiUtils, KeepTheUnitInTheOpenProjectAndOverRestarts) {
    const TemporaryFolder folder;
    SetFolders(folder / "data", folder / "cache");
    Settings::Clean();
    const auto project = Make<Project>(Make<Building>());
    EditorHelper::OpenProject.Set([&] { return project; });
    GuiUtils::SetUseInches(false);
    int changes = 0;
    const auto counting = GuiUtils::UseInchesChanged.Subscribe([&] { ++changes; });
    GuiUtils::SetUseInches(true);
    GuiUtils::SetUsedUnit(UnitsList::Inches()[0]);
    GuiUtils::SetUseInches(true);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(project->units, UnitsList::Inches()[0]);
    EXPECT_EQ(Settings::GetUnit("Units")->Unit(), "in");
    GuiUtils::SetUseInches(false);
    EXPECT_EQ(GuiUtils::UsedUnit(), UnitsList::Meters()[0]);
    EditorHelper::OpenProject.Reset();
    // Cleaned while the temporary folders are still set; only then are they given up.
    Settings::Clean();
    SetFolders({}, {});
}
