/*
 * Edits a small plan and checks that undo, redo, cancelling and rolling back restore it exactly.
 * The fixture builds the plan, then attaches an EventListener, which turns the changes of its
 * objects into entries of the HistoryManager. Now takes a snapshot of the whole plan, and tests
 * compare such snapshots taken before and after. An edit outside a transaction is a step of its
 * own; edits inside one, however deeply nested, become a single step when the outermost level is
 * committed.
 */
#include "Plan.h"
#include "document/core/ErrorHelper.h"
#include "document/model/EventListener.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"

namespace document {
namespace {

// Every recorded value in the plan, exactly, with every list in its order.
using State = std::vector<PropertyValue>;
// Walks the plan depth first. Each object goes in as a reference before its contents, and
// references compare by identity, so undo must bring back the same object and not an equal one.
// Parts are followed into; other properties are stored as they are, which also keeps the walk from
// following references that aren't parts.
void AddState(State& state, const Ref<Object>& object) {
    state.push_back(object);
    if (const auto collection = object.As<DomainCollectionBase>()) {
        for (const auto& item : collection->Items()) AddState(state, item);
    } else if (const auto changing = object.As<DomainObject>()) {
        for (const Property& property : changing->Properties()) {
            if (property.isPart) AddState(state, std::get<Ref<Object>>(property.get(*changing)));
            else state.push_back(property.get(*changing));
        }
    }
}

class HistoryTest : public PlanTest {
protected:
    // The listener comes last, so building the plan leaves no steps behind and a test starts with
    // nothing to undo. The counter is attached after that too and starts at 0.
    HistoryTest() {
        building->Levels().Add(level);
        level->Walls().Add(WallBetween({0, 0}, {4, 0}));
        level->Walls().Add(WallBetween({4, 0}, {4, 4}));
        Room& room = *level->Rooms()[0];
        room.Floor()->SetShape({{0, 0}, {0, 4}, {4, 4}, {4, 0}});
        room.Ceiling()->SetShape({{0, 0}, {0, 4}, {4, 4}, {4, 0}});
        for (int i = 0; i < 3; ++i) room.Floor()->Furniture().Add(Make<Furniture>(1.f, 1.f, 1.f));
        lamp->SetLight(Make<LightData>());
        // The centre of the 4 by 4 ceiling, with x mirrored, as positions on a ceiling are. A lamp
        // there moves along when the ceiling changes its shape.
        lamp->SetPosition({-2, 2});
        room.Ceiling()->Furniture().Add(lamp);
        item = items[0];
        wall = level->Walls()[0];
        wall->Front()->Openings().Add(Make<Opening>(1.f, 2.f, 0.2f));
        listener = Make<EventListener>(building, history);
        history->TransactionsFinished.Subscribe(*building, [this] { ++finished; });
    }
    State Now() const {
        State state;
        AddState(state, Ref<Object>(building));
        return state;
    }
    int UndoAll() {
        int steps = 0;
        for (; history->CanUndo(); ++steps) history->Undo();
        return steps;
    }

    Ref<Building> building = Make<Building>();
    Ref<Level> level = Make<Level>(3.f);
    Ref<Furniture> lamp = Make<Furniture>();
    Ref<HistoryManager> history = Make<HistoryManager>();
    Ref<EventListener> listener;
    int finished = 0;
    // Must be declared after level, since members are initialised in this order and the reference
    // is taken through it.
    DomainCollection<Furniture>& items = level->Rooms()[0]->Floor()->Furniture();
    Ref<Furniture> item;
    Ref<Wall> wall;
};

TEST_F(HistoryTest, EveryEditComesBackExactlyAndInItsPlace) {
    Room& room = *level->Rooms()[0];
    // The order matters, as an edit works on what the earlier ones left. Once the clone is
    // inserted at 0, for instance, Levels()[0] is the copy and no longer level.
    const std::vector<std::function<void()>> edits = {
        [&] { item->SetWidth(1.23456789f); },
        [&] { items.RemoveAt(1); },
        [&] { items.Insert(1, Make<Furniture>()); },
        [&] { items.Clear(); },
        [&] { items.Add(Make<Opening>()); },
        [&] {
            level->Walls().Replace(0, WallBetween({0, 0}, {7, 7}));
        },
        [&] {
            level->Walls()[1]->SetStartEnd({1.1f, 2.2f}, {3.3f, 4.4f});
        },
        [&] { level->Walls()[1]->SetRotation(33); },
        [&] { level->SetHeight(2.4f); },
        [&] { room.Floor()->SetMaterial(Make<MaterialData>(Color(0.1f, 0.2f, 0.3f))); },
        [&] { room.Floor()->SetMaterial(nullptr); },
        [&] {
            // Moves the centre from x = 2 to 4.5, and the lamp with it from -2 to -4.5. One undo
            // has to take back both changes.
            room.Ceiling()->SetShape({{0, 0}, {0, 4}, {9, 4}, {9, 0}});
        },
        [&] { lamp->SetLight(Make<LightData>()); },
        [&] {
            lamp->SetPosition({-2.4f, 2});
        },
        [&] {
            room.Ceiling()->SetShape({{0, 0}, {0, 4}, {5, 4}, {5, 0}});
        },
        [&] { room.SetRoomType("bedroom"), level->SetLevelName("Attic"); },
        [&] { building->Levels().Insert(0, Clone(level)); },
        [&] { building->Levels()[0]->Walls()[0]->SetDepth(0.5f); },
        [&] { level->Walls()[0]->SetFront(Make<WallSide>()), level->Walls()[0]->Front()->SetThickness(7); },
    };
    std::vector<State> states{Now()};
    for (const auto& edit : edits) {
        history->OpenTransaction();
        edit();
        history->CommitTransaction();
        states.push_back(Now());
        // An edit without effect would leave no step, and the undo loop below would then be one
        // state off. The index is that of the edit, as states also holds the one before the first.
        ASSERT_TRUE(states.back() != states[states.size() - 2]) << "edit " << states.size() - 2 << " changed nothing";
    }
    // The second round shows that a full redo leaves steps that can be undone again.
    for (int round = 0; round < 2; ++round) {
        for (size_t i = edits.size(); i-- > 0;) {
            history->Undo();
            EXPECT_TRUE(Now() == states[i]) << "undoing edit " << i;
        }
        EXPECT_FALSE(history->CanUndo());
        for (size_t i = 0; i < edits.size(); ++i) {
            history->Redo();
            EXPECT_TRUE(Now() == states[i + 1]) << "redoing edit " << i;
        }
        EXPECT_FALSE(history->CanRedo());
    }
}

// Random edits in random transactions, some cancelled, some rolled back in part.
TEST_F(HistoryTest, AnyMixOfTransactionsComesBack) {
    // A fixed seed gives the same sequence in each run, so a failure can be repeated.
    Random::SetSeed(7);
    std::vector<State> states{Now()};
    const auto edit = [&] {
        Furniture* some = items.IsEmpty() ? lamp.Get() : items[Random::Next(items.Count())];
        switch (Random::Next(6)) {
            case 0: return some->SetWidth(Random::NextFloat());
            case 1: return some->SetPosition({Random::NextFloat(), Random::NextFloat()});
            case 2: return items.Insert(Random::Next(items.Count() + 1), Make<Furniture>());
            case 3: return items.IsEmpty() ? void() : items.RemoveAt(Random::Next(items.Count()));
            case 4: return wall->SetStartEnd({Random::NextFloat(), 0}, {Random::NextFloat(), 5});
            default: return wall->SetHeight(Random::NextFloat());
        }
    };
    // Opens a level, does one to five things in it and closes it. It may call itself down to depth
    // 3, so at most four levels are open at once; it is a std::function because a lambda can't
    // name itself.
    const std::function<void(int)> transaction = [&](int depth) {
        history->OpenTransaction();
        for (int i = Random::Next(5); i >= 0; --i) {
            if (depth < 3 && Random::Next(4) == 0) {
                transaction(depth + 1);
            } else if (Random::Next(4) == 0) {
                const State before = Now();
                const int mark = history->Mark();
                edit(), edit();
                history->RollBack(mark);
                EXPECT_TRUE(Now() == before);
            } else {
                edit();
            }
        }
        // One in eight is cancelled. At an inner level this takes back what the outer ones did so
        // far as well, while they stay open and go on.
        Random::Next(8) ? history->CommitTransaction() : history->CancelTransaction();
    };
    for (int i = 0; i < 200; ++i) {
        transaction(0);
        if (Now() == states.back()) continue;
        states.push_back(Now());
    }
    size_t at = states.size() - 1;
    while (history->CanUndo()) {
        history->Undo();
        // Steps back to the previous state when the plan matches it, and lets a step pass that
        // shows no earlier state. Reaching 0 proves that the states were met again in reverse
        // order.
        if (at > 0 && Now() == states[at - 1]) --at;
    }
    EXPECT_EQ(at, 0);
    EXPECT_TRUE(Now() == states.front());
    while (history->CanRedo()) history->Redo();
    EXPECT_TRUE(Now() == states.back());
}

TEST_F(HistoryTest, TransactionsNestIntoOneStep) {
    history->OpenTransaction();
    item->SetWidth(2);
    history->OpenTransaction();
    item->SetWidth(3);
    item->SetDepth(4);
    history->CommitTransaction();
    item->SetWidth(5);
    EXPECT_EQ(finished, 0);
    history->CommitTransaction();
    EXPECT_EQ(finished, 1);
    // A transaction in which nothing changed is neither told nor recorded.
    history->OpenTransaction();
    history->CommitTransaction();
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(UndoAll(), 1);
    EXPECT_EQ(item->Width(), 1);
    item->SetWidth(6);
    EXPECT_FALSE(history->CanRedo());

    // No level is open any more, so both calls just log a message.
    history->CommitTransaction();
    history->CancelTransaction();
    EXPECT_TRUE(log.Contains("transaction is already committed"));
    EXPECT_TRUE(log.Contains("transaction is already canceled"));
}

TEST_F(HistoryTest, WhatIsChangedBackIsNoStep) {
    // Leaves a step that can be redone. The Redo at the end succeeds only if the transactions
    // without effect have not thrown it away.
    item->SetDepth(9);
    history->Undo();
    for (const bool isMarked : {false, true}) {
        history->OpenTransaction();
        item->SetWidth(2), item->SetHeight(3);
        // A mark divides the changes of the step, and still the two halves must cancel out: width
        // goes 1, 2, 1 and height 1, 3, 1.
        if (isMarked) history->Mark();
        item->SetHeight(1), item->SetWidth(1);
        finished = 0;
        history->CommitTransaction();
        EXPECT_EQ(finished, 1) << "it may have been shown meanwhile";
        EXPECT_FALSE(history->CanUndo());
    }
    history->Redo();
    EXPECT_EQ(item->Depth(), 9);
}

TEST_F(HistoryTest, CancellingUndoesTheWholeStepAndAMarkOnlyItsPart) {
    history->OpenTransaction();
    item->SetWidth(2);
    history->OpenTransaction();
    item->SetWidth(3);
    // Takes back the outer width of 2 along with the inner 3. The outer level is still open, so
    // the depth set next belongs to it and waits for the last commit.
    history->CancelTransaction();
    EXPECT_EQ(item->Width(), 1);
    item->SetDepth(4);
    const int mark = history->Mark();
    item->SetDepth(5);
    items.Clear();
    history->RollBack(mark);
    EXPECT_EQ(item->Depth(), 4);
    EXPECT_EQ(items.Count(), 3);
    history->CommitTransaction();
    EXPECT_EQ(UndoAll(), 1);
    EXPECT_EQ(item->Depth(), 1);
}

TEST_F(HistoryTest, EarlierStepsCanBeTakenBackAsAPartOfALaterOne) {
    const State before = Now();
    item->SetWidth(2);
    items.RemoveAt(1), items.Insert(0, Make<Furniture>());
    const State changed = Now();
    // TakeBack gets the steps newest first, the reverse of the order in which Steps keeps them.
    const std::vector steps(history->Steps().rbegin(), history->Steps().rend());
    history->OpenTransaction();
    item->SetWidth(3);
    const int mark = history->Mark();
    // Returns to the width the earlier steps had left, so that they are taken back from the state
    // they produced. Rolling back to the mark then undoes this line too, hence the 3.
    item->SetWidth(2);
    history->TakeBack(steps);
    EXPECT_EQ(Now(), before);
    history->RollBack(mark);
    EXPECT_EQ(item->Width(), 3);
    item->SetWidth(2);
    history->TakeBack(steps);
    history->CommitTransaction();
    history->Undo();
    EXPECT_EQ(Now(), changed);
    history->Redo();
    EXPECT_EQ(Now(), before);
}

TEST_F(HistoryTest, AStepDoesNotGrowWithWhatEarlierOnesHadTakenBack) {
    const State before = Now();
    for (int i = 0; i < 12; i++) {
        const std::vector steps(history->Steps().rbegin(), history->Steps().rend());
        history->OpenTransaction();
        history->TakeBack(steps);
        EXPECT_EQ(Now(), before);
        item->SetWidth(float(i + 2)), items.RemoveAt(1);
        history->CommitTransaction();
        // Two changes to reverse the previous step and two of its own. If a step kept everything
        // it took back, the sizes would double, 2, 4, 8, up to 4096 for the twelfth.
        EXPECT_LE(history->Steps().back()->Changes().size(), 4u);
    }
    const State last = Now();
    EXPECT_EQ(UndoAll(), 12);
    EXPECT_EQ(Now(), before);
    while (history->CanRedo()) history->Redo();
    EXPECT_EQ(Now(), last);
}

TEST_F(HistoryTest, ADragIsSeenAsItGoesAndClosedWhenTheFingerLifts) {
    const auto drag = [&] {
        // Opened this way, a transaction tells of each change at once: ten new widths, 2 to 11,
        // give ten calls before it is closed.
        history->OpenTransaction(true, true);
        for (int i = 1; i <= 10; ++i) item->SetWidth(float(i) + 1);
    };
    drag();
    EXPECT_EQ(finished, 10);
    history->TouchEnded();
    // The first frame after the touch still finds the transaction open; the second closes it.
    Frame::Run();
    EXPECT_FALSE(history->TransactionClosed());
    Frame::Run();
    EXPECT_TRUE(history->TransactionClosed());
    EXPECT_EQ(UndoAll(), 1);

    // Whoever asks the user first decides alone.
    drag();
    history->WaitForTransactionClose();
    history->TouchEnded();
    Frame::Run(), Frame::Run(), Frame::Run();
    EXPECT_FALSE(history->TransactionClosed());
    // A caller that commits later still finds its levels open.
    history->OpenTransaction();
    // Two levels were opened, the drag's and the caller's, yet one commit is enough to close the
    // transaction, and it isn't logged as one too many.
    history->TouchEnded();
    Frame::Run(), Frame::Run(), Frame::Run();
    EXPECT_TRUE(history->CanUndo());
    history->CommitTransaction();
    EXPECT_TRUE(history->TransactionClosed());
    EXPECT_FALSE(log.Contains("transaction is already"));
}

TEST_F(HistoryTest, UndoInTheMiddleOfADragUndoesTheDrag) {
    item->SetDepth(9);
    history->OpenTransaction(true, true);
    item->SetWidth(5);
    history->Undo();
    EXPECT_EQ(item->Width(), 1);
    EXPECT_EQ(item->Depth(), 9);
    history->Redo();
    EXPECT_EQ(item->Width(), 5);
}

TEST_F(HistoryTest, WhatJoinsThePlanLaterIsRecordedToo) {
    const auto curtain = Make<Furniture>();
    const auto blueprint = Make<Blueprint>();
    wall->Front()->Openings()[0]->SetCurtain(curtain);
    level->SetBlueprint(blueprint);
    // Drops the steps that attached the two objects, so the count below covers just the changes
    // made to them afterwards.
    history->Clear();
    curtain->SetWidth(7);
    blueprint->SetVisible(false);
    EXPECT_EQ(UndoAll(), 2);
    EXPECT_EQ(curtain->Width(), 0);
    EXPECT_TRUE(blueprint->Visible());
    level->SetBlueprint(nullptr);
    // Without this the removal of the blueprint would itself be a step to undo, and the check
    // could not tell whether a detached object is still recorded.
    history->Clear();
    blueprint->SetVisible(false);
    EXPECT_FALSE(history->CanUndo());

    // Moved by adding it to its new place before it leaves the old one.
    wall->Front()->Furniture().Add(item);
    // Leaving the old list must not end the recording, since the item already stands in the new
    // one. Nor may its change be recorded twice.
    items.Remove(item);
    history->Clear();
    item->SetWidth(3);
    EXPECT_EQ(UndoAll(), 1);
}

TEST_F(HistoryTest, ForgottenTransactionsAreClosedAndTold) {
    history->OpenTransaction();
    history->OpenTransaction();
    item->SetWidth(3);
    std::string report;
    ErrorHelper::ReportError.Set(
        [&](const std::string&, const std::string&, const std::string& data) { report = data; });
    history->CheckAndLogLastTransaction(true);
    // The handler refers to the local report, so it must not stay in the static hook after this
    // test.
    ErrorHelper::ReportError.Reset();
    EXPECT_TRUE(history->TransactionClosed());
    EXPECT_TRUE(log.Contains("Transaction not closed"));
    EXPECT_EQ(UndoAll(), 1);
}

TEST_F(HistoryTest, UndoSelectsWhatWasClickedWhenTheStepWasMade) {
    Ref<DomainObject> clicked = item;
    auto& services = ModelServices::Instance();
    services.clickedObject.Set([&] { return clicked; });
    // Like a real selection it refuses what isn't on the floor, so an object that undo has just
    // removed can't be selected.
    services.select.Set([&](Ref<DomainObject> object) {
        clicked = object != nullptr && items.Contains(object.As<Furniture>()) ? object : nullptr;
        return clicked != nullptr;
    });
    const Ref<Furniture> added = Make<Furniture>();
    items.Add(added);
    // Clicked after the step was made. Undo therefore selects item, which was clicked at the time
    // of the addition, and redo returns to added, which was clicked when undo was called.
    clicked = added;
    history->Undo();
    EXPECT_EQ(clicked, item);
    history->Redo();
    EXPECT_EQ(clicked, added);
    history->Undo();
    EXPECT_EQ(clicked, item);
}

}  // namespace
}  // namespace document
