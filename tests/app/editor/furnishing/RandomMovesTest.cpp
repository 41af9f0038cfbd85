#include <random>

#include "app/editor/PackagedHome.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/furniture_edit/RotateFurniture.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/WallSideController.h"
#include "document/furnishing/FitInside.h"
#include "support/Wished.h"

namespace app {
namespace {

// Does to the furnished homes whatever chance tells it, and asks after each step whether all still stands as it should.
// ACTIONS=1000 moves long; SEED is the first one of as many runs as there are homes. HOME_PLAN=Square takes only that,
// and repeats with the SEED of a message what that tells of.
class RandomMoves : public FurnishedEditor {
protected:
    int Below(size_t count) { return int(chance() % count); }
    template <class T>
    const T& AnyOf(const std::vector<T>& all) {
        return all.at(size_t(Below(all.size())));
    }
    static std::vector<Ref<Furniture>> Placed(bool (FurnitureInfo::*is)() const) {
        auto all = LevelFurniture::FindAll(FirstLevel());
        std::erase_if(all, [&](const auto& each) {
            const FurnitureInfo* kind = CatalogItemOf(*each);
            return !kind || kind->IsOpening() || kind->IsPlinthOrCeilingMolding() || kind->IsCurtains() ||
                   kind->IsPrimitive() || !AbstractController::For<DraggableFurnitureController>(each.Get()) ||
                   !(kind->*is)();
        });
        return all;
    }

    void Drag(const Ref<Furniture>& item, Vec3 to) {
        Session().selection->Set(item);
        BaseEditorView::Current()->UpdateCameraZoomAndPosition();  // a hand that missed may have moved the plan
        driver.Frames(3);
        driver.DragFrom(PixelsOf(Shown(item).GetBoxCenter()), PixelsOf(to), 8);
        Session().selection->Set(nullptr);
    }
    Vec3 Somewhere() {
        const Room& room = *FirstLevel().Rooms()[Below(size_t(FirstLevel().Rooms().Count()))];
        const auto outline = room.Shape();
        const Vec2 way = outline[size_t(Below(outline.size()))] - room.Center(),
                   place = room.Center() + way * (float(Below(100)) / 100);
        return {place.x, 0, place.y};
    }
    // What is larger than a room reaches into its walls, as does a bed that is turned askew in a hall.
    static bool IsTooLargeFor(const Room& room, const Ref<Furniture>& item) {
        std::vector<Vec2> shape;
        for (const Vec3 corner : Shown(item).GetBoxVertices()) shape.emplace_back(corner.x, corner.z);
        for (Vec2& corner : shape) corner -= shape.back();
        return !FitInside(room.Shape(), shape).Nearest(room.Center());
    }
    // What is wider than all that can be seen of its wall reaches into both neighbours, then equally far.
    static bool IsTooLargeForItsPlace(const Ref<Furniture>& item) {
        const auto* face = dynamic_cast<const WallSideController*>(Shown(item).ParentPlain());
        if (!face) return IsTooLargeFor(Shown(item).ParentPlain()->ParentRoom()->GetRoom(), item);
        const WallStretch wall = face->ExtentInLine();
        if (Shown(item).GetSizeOnPlane(*face).Width < wall.right - wall.left) return false;
        EXPECT_NEAR(face->ProjectTo2D(Shown(item).GetBoxCenter()).X, (wall.left + wall.right) / 2, .003f);
        return true;
    }
    // A hand has pushed the two into each other. What stands on one of them is within the other when that one goes.
    static bool IsWithinAnother(const Ref<Furniture>& item) {
        return std::ranges::any_of(Tidiness::Of(FirstLevel()), [&](const auto& fault) {
            return Contains(fault, " is in ") && Contains(fault, Tidiness::NameOf(item));
        });
    }
    // A blind hand leaves trees on furniture, televisions on the arm of a sofa, and lamps where two beds are one.
    static bool IsWhereNobodyPutsIt(const Ref<Furniture>& item) {
        const auto isAnyOf = [](const Furniture& each, std::initializer_list<const char*> tags) {
            return std::ranges::any_of(
                tags, [&](const char* tag) { return std::ranges::count(CatalogItemOf(each)->Tags(), tag) > 0; });
        };
        const auto* carrier = Stacking(Shown(item)).Carrier();
        return carrier && (IsWithinAnother(carrier->Domain().As<Furniture>()) || isAnyOf(*item, {"StandPlant"}) ||
                           (isAnyOf(*item, {"Tv", "Speaker"}) &&
                            isAnyOf(carrier->Item(), {"Sofa", "CornerSofa", "Armchair", "Chair", "Stool"})));
    }
    Ref<FurnitureInfo> Like(const FurnitureInfo& kind) {
        auto all = FurnitureCatalog::GetFurniture({kind.Tags().at(0)}, false);
        std::erase_if(all, [&](const auto& each) { return each->GetFurnitureType() != kind.GetFurnitureType(); });
        return all.empty() ? nullptr : AnyOf(all);
    }

    // What was done, and the thing that a hand has put down.
    std::pair<std::string, Ref<Furniture>> Move() {
        const auto item = AnyOf(Placed(&FurnitureInfo::IsAsset));
        const std::string name = Tidiness::NameOf(item);
        switch (Below(7)) {
            case 0: {
                Ref<Furniture> copy, refused;
                const Subscription full =
                    ProjectHelper::NoFreePlace.Subscribe([&](Furniture& each) { refused = &each; });
                // The copy of a lamp that a hand has left in two cupboards at once is in both, too. So may be that of a
                // plant on a chair that was pushed below a lamp.
                const auto* carrier = Stacking(Shown(item)).Carrier();
                const bool isWithin =
                    IsWithinAnother(item) || (carrier && IsWithinAnother(carrier->Domain().As<Furniture>()));
                Change([&] { copy = ProjectHelper::DuplicateFurniture(item); });
                return {"duplicate " + name, isWithin && !refused ? copy : refused};
            }
            case 1: {
                const auto kind = Like(*CatalogItemOf(*item));
                if (!kind || IsWithinAnother(item)) return {"nothing", nullptr};
                Ref<Furniture> placed;
                Change([&] { placed = ProjectHelper::ReplaceFurniture(item, New(kind->id)); });
                return {Concat("replace ", name, " by ", kind->id), placed};
            }
            case 2: {
                const auto small = Placed(&FurnitureInfo::IsTableTopFurniture),
                           carriers = Placed(&FurnitureInfo::IsTablePlaneFurniture);
                if (small.empty() || carriers.empty()) return {"nothing", nullptr};
                const auto &moved = AnyOf(small), &onto = AnyOf(carriers);
                if (moved == onto) return {"nothing", nullptr};
                // Nobody puts a television onto a nightstand that is half as wide.
                if (Shown(moved).GetUserDimensions().x > 2 * Shown(onto).GetUserDimensions().x)
                    return {"nothing", nullptr};
                Drag(moved, Shown(onto).GetBoxCenter());
                return {Concat("put ", Tidiness::NameOf(moved), " onto ", Tidiness::NameOf(onto)), moved};
            }
            case 3: {
                if (!Shown(item).IsRotatable()) return {"nothing", nullptr};
                RotateAnimation::Rotate(Shown(item));
                driver.Seconds(1);
                return {"turn " + name, item};
            }
            case 4: {
                const auto carriers = Placed(&FurnitureInfo::IsTablePlaneFurniture);
                if (carriers.empty()) return {"nothing", nullptr};
                const auto& carrier = AnyOf(carriers);
                if (IsWithinAnother(carrier)) return {"nothing", nullptr};
                Change([&] { RemoveFurniture::Remove(Shown(carrier)); });
                return {"remove " + Tidiness::NameOf(carrier), nullptr};
            }
            default: {
                const Vec3 to = Somewhere();
                if (IsTooLargeFor(*Shown(item).ParentLevel()->Plan().RoomAt({to.x, to.z}), item))
                    return {"nothing", nullptr};
                Drag(item, to);
                return {Concat("drag ", name, " to ", to.x, ", ", to.z), item};
            }
        }
    }

    std::mt19937 chance;
};

TEST_F(RandomMoves, LeaveNothingInAWallOrInTheAirOrInAnotherThing) {
    if (!Resources::Has("NewProjects/Tutorial/metadata")) GTEST_SKIP() << "the package isn't made";
    int seed = Wished("SEED").value_or(1);
    for (const char* home : {"Tutorial", "Square", "BayWindow1"}) {
        if (const char* only = std::getenv("HOME_PLAN"); only && only != std::string(home)) continue;
        chance.seed(uint32_t(seed));
        OpenPlan(PackagedHome(home));
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        driver.Seconds(1);
        Tidiness::Faults before = Tidiness::Of(FirstLevel(), false);
        for (int i = 0; i < Wished("ACTIONS").value_or(25); i++) {
            HistoryManager& history = Session().History();
            const int steps = history.Count();
            auto [done, held] = Move();
            const auto settle = [&] {
                driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
                driver.Frames(3);
            };
            settle();
            if (held && IsWhereNobodyPutsIt(held)) {
                while (history.Count() > steps) history.Undo();
                settle();
                // A model may be drawn a millimetre beside its former place.
                before = Tidiness::Of(FirstLevel(), false);
                continue;
            }
            if (held && IsTooLargeForItsPlace(held)) before.insert(Tidiness::NameOf(held) + " stands in a wall");
            EXPECT_EQ(Tidiness::Since(before, FirstLevel(), held), "")
                << home << ", SEED=" << seed << ", move " << i << ": " << done;
            before = Tidiness::Of(FirstLevel(), false);
        }
        seed++;
    }
}

}  // namespace
}  // namespace app
