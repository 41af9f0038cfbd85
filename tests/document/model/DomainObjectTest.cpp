/*
 * Checks what plan objects announce when they change, how deep a clone goes, and what a collection
 * tells about its own edits. Events gathers the names from both signals of an object in one list,
 * so a test can compare their order as well as their number. Take empties that list, so an
 * expectation covers just what has happened since the last one. The collection test writes its
 * changes out as short texts instead.
 */
#include "Plan.h"

namespace document {
namespace {

// NaN differs from itself under ==, so a setter with a plain comparison would announce a change
// when NaN replaces NaN.
constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

using Names = std::vector<std::string>;

// The events of an object: "Width?" before a change, "Width" after it.
struct Events {
    // Both handlers hold the address of this record, so it must stay where it was built, uncopied
    // and alive, for as long as the object may announce anything.
    explicit Events(DomainObject& object) {
        object.PropertyChanging.Subscribe(
            object, [this](auto&, std::string_view name) { names.push_back(std::string(name) + "?"); });
        object.PropertyChanged.Subscribe(object, [this](auto&, const PropertyChange& change) {
            names.emplace_back(change.name);
            last = change;
        });
    }
    Names Take() { return std::exchange(names, {}); }

    Names names;
    PropertyChange last;
};

TEST_F(PlanTest, AChangeIsAnnouncedBeforeAndAfterAndAnEqualValueNever) {
    const auto item = Make<Furniture>(1.f, 2.f, 3.f);
    Events events(*item);
    {
        // The handle lives in this inner scope because its handler insists on a width of 1; the
        // changes further down happen at width 4 and would fail it.
        const auto subscription = item->PropertyChanging.Subscribe([&](auto&, auto) { EXPECT_EQ(item->Width(), 1); });
        item->SetWidth(4);
    }
    EXPECT_EQ(events.Take(), (Names{"Width?", "Width"}));
    EXPECT_EQ(std::get<float>(events.last.oldValue), 1);
    EXPECT_EQ(std::get<float>(events.last.newValue), 4);

    item->SetPlaneOffset(kNaN);
    const auto oak = Make<MaterialData>("Textures/a/oak.jpg", 100.f, 100.f);
    item->SetMaterial(oak);
    events.Take();
    item->SetWidth(4);
    item->SetPlaneOffset(kNaN);
    // Another folder and extension with the same name and size make an equal material, so nothing
    // is announced and the object keeps the record it had.
    item->SetMaterial(Make<MaterialData>("Textures/b/oak.png", 100.f, 100.f));
    EXPECT_EQ(events.Take(), Names{});
    EXPECT_EQ(item->Material(), oak);
    item->SetMaterial(Make<MaterialData>("Textures/a/oak.jpg", 120.f, 100.f));
    EXPECT_EQ(events.Take(), (Names{"Material?", "Material"}));
}

TEST_F(PlanTest, BothEndsOfAWallChangeBeforeAnybodyHearsOfOne) {
    const auto wall = WallBetween({0, 0}, {2, 0});
    Events events(*wall);
    // Runs for both announcements. At that of Start the end must already be (5, 1), so storing and
    // announcing one end after the other would fail here.
    const auto subscription = wall->PropertyChanged.Subscribe([&](auto&, auto&) {
        EXPECT_EQ(wall->Start(), Vec2(1, 1));
        EXPECT_EQ(wall->End(), Vec2(5, 1));
    });
    wall->SetStartEnd({1, 1}, {5, 1});
    EXPECT_EQ(events.Take(), (Names{"Start?", "End?", "Start", "End"}));
    wall->SetStartEnd({1, 1}, {5, 1});
    EXPECT_EQ(events.Take(), Names{});
}

TEST_F(PlanTest, ACopyHasItsOwnPartsAndNoListeners) {
    const auto lamp = Make<Furniture>(1.f, 1.f, 1.f);
    lamp->SetMaterial(Make<MaterialData>(Color(1, 0, 0)));
    lamp->SetLight(Make<LightData>());
    const auto variation = Make<LightData>();  // any record will do
    lamp->SetInfo(variation);
    Events events(*lamp);
    const auto copy = Clone(lamp);
    copy->SetWidth(9);
    copy->Light()->range = 7;
    EXPECT_EQ(events.Take(), Names{});
    EXPECT_EQ(lamp->Light()->range, 0);
    EXPECT_NE(copy->Material().Raw(), lamp->Material().Raw());
    EXPECT_TRUE(copy->Material()->Equals(*lamp->Material()));
    // The info is shared by both lamps, unlike the light and the material, which are cloned.
    EXPECT_EQ(copy->Info<LightData>(), variation.Get());

    const auto level = Make<Level>();
    level->Walls().Add(WallBetween({0, 0}, {3, 0}));
    level->Walls()[0]->Front()->Openings().Add(Make<Opening>());
    level->SetBlueprint(Make<Blueprint>());
    const auto upper = Clone(level);
    upper->Blueprint()->SetVisible(false);
    upper->Walls()[0]->Front()->Openings().Clear();
    upper->Walls()[0]->SetStartEnd({0, 0}, {9, 0});
    EXPECT_TRUE(level->Blueprint()->Visible());
    EXPECT_EQ(level->Walls()[0]->Front()->Openings().Count(), 1);
    EXPECT_EQ(level->Walls()[0]->Front()->Length(), 3);
    EXPECT_EQ(upper->Walls()[0]->Front()->Length(), 9);
}

// Whatever a class's setters announce, undo must find in its list.
TEST_F(PlanTest, EveryRecordedPropertyComesBackByItsName) {
    for (const Ref<DomainObject>& object : std::initializer_list<Ref<DomainObject>>{
             Make<Furniture>(), Make<Opening>(), Make<Plinth>(), Make<Blueprint>(), Make<Wall>(), Make<WallSide>(),
             Make<Floor>(), Make<Ceiling>(), Make<Room>(), Make<Level>(), Make<Building>()}) {
        Events events(*object);
        for (const Property& property : object->Properties()) {
            const PropertyValue before = property.get(*object);
            // Becomes a value that differs from the current one, whatever type the property holds.
            // A reference to an object matches no branch below and is skipped.
            PropertyValue other = before;
            if (auto* number = std::get_if<float>(&other)) *number += 1;
            else if (auto* flag = std::get_if<bool>(&other)) *flag = !*flag;
            else if (auto* point = std::get_if<Point>(&other)) point->X += 1;
            else if (auto* flat = std::get_if<Vec2>(&other)) flat->x += 1;
            else if (auto* vector = std::get_if<Vec3>(&other)) vector->x += 1;
            else if (auto* text = std::get_if<std::string>(&other)) *text += "x";
            else continue;
            // Forgets what restoring the previous property announced, or back() could find an old
            // name.
            events.Take();
            property.set(*object, property.name, other);
            EXPECT_EQ(events.Take().back(), property.name) << ClassName(object);
            EXPECT_EQ(property.get(*object), other);
            property.set(*object, property.name, before);
            EXPECT_EQ(property.get(*object), before);
        }
    }
}

TEST(DomainCollection, EachOperationTellsWhatItDidAndWhere) {
    using Items = DomainCollection<Furniture>;
    const Ref<Furniture> a = Make<Furniture>(), b = Make<Furniture>(), c = Make<Furniture>(), d = Make<Furniture>();
    const std::vector names{std::pair(a, 'a'), {b, 'b'}, {c, 'c'}, {d, 'd'}};
    const auto text = [&](const std::vector<Ref<Object>>& items) {
        std::string letters;
        for (const auto& item : items)
            for (const auto& [object, letter] : names)
                if (item == object) letters += letter;
        return letters;
    };
    // Each case starts from abc. An event reads as sign, letters, @ and index, where -1 stands for
    // the end, or for the whole list when it is cleared: inserting d at 3 into three items gives
    // +d@-1. Replacing removes first and adds second, so for the last item c leaves place 2 and d
    // then joins at the end.
    const struct {
        const char* what;
        std::function<void(Items&)> action;
        std::string events, left;
    } cases[] = {
        {"Add", [&](Items& items) { items.Add(d); }, "+d@-1 ", "abcd"},
        {"Insert", [&](Items& items) { items.Insert(1, d); }, "+d@1 ", "adbc"},
        {"Insert at the end", [&](Items& items) { items.Insert(3, d); }, "+d@-1 ", "abcd"},
        {"Remove", [&](Items& items) { EXPECT_TRUE(items.Remove(b)); }, "-b@1 ", "ac"},
        {"Remove what is absent", [&](Items& items) { EXPECT_FALSE(items.Remove(d)); }, "", "abc"},
        {"RemoveAt past the end", [&](Items& items) { items.RemoveAt(3); }, "", "abc"},
        {"Replace", [&](Items& items) { items.Replace(1, d); }, "-b@1 +d@1 ", "adc"},
        {"Replace the last", [&](Items& items) { items.Replace(2, d); }, "-c@2 +d@-1 ", "abd"},
        {"Clear", [&](Items& items) { items.Clear(); }, "-abc@-1 ", ""},
    };
    for (const auto& [what, action, events, left] : cases) {
        LogCapture log;
        const auto items = Make<Items>();
        for (const auto& item : {a, b, c}) items->Add(item);
        std::string seen;
        const auto subscription = items->CollectionChanged.Subscribe([&](auto&, const CollectionChange& change) {
            seen += (change.isAddition ? "+" : "-") + text(change.items) + "@" + std::to_string(change.index) + " ";
        });
        action(*items);
        EXPECT_EQ(seen, events) << what;
        EXPECT_EQ(text(items->Items()), left) << what;
    }
}

// Removing the current item moves the others up while the walk goes on by position: of 0 1 2 3 it
// visits 0, finds 2 at the second place of 1 2 3, and then stands past the end of 1 3. Two are
// seen and two remain.
TEST(DomainCollection, MayChangeWhileSomebodyWalksOverIt) {
    const auto items = Make<DomainCollection<Furniture>>();
    for (int i = 0; i < 4; ++i) items->Add(Make<Furniture>());
    int seen = 0;
    for (Furniture* item : *items) {
        ++seen;
        items->Remove(item);
    }
    EXPECT_EQ(seen, 2);
    EXPECT_EQ(items->Count(), 2);
}

}  // namespace
}  // namespace document
