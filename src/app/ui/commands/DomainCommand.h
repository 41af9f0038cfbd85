#pragma once

#include <stdexcept>
#include <utility>

#include "app/state/IDomainController.h"
#include "app/state/SelectionManager.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

using namespace document;

// A command that acts on what is selected in the editor. Without an open project nothing ever is.
class DomainCommand : public Command {
public:
    Ref<DomainObject> selectedObject, clickedObject;
    Ref<IDomainController> activeController;

protected:
    void Init() override;
    // Once when the command is made, then whenever the selection changed. The place to decide whether the command is
    // visible and enabled, and what it would act on.
    virtual void OnSelectionChanged() {}

private:
    void Follow(const Ref<DomainObject>& selected, const Ref<DomainObject>& clicked);
};

// A list whose selected item stands for a value of the plan, such as the selected wall's material. The list and the
// plan are kept in step; TItem is the class of its items.
template <class TItem, class TDomain>
class DomainListCommand : public ListCommand {
public:
    const Ref<DomainObject>& SelectedObject() const { return follower_->selectedObject; }
    const Ref<DomainObject>& ClickedObject() const { return follower_->clickedObject; }

    // Asked without a choice made, it selects the item that shows the plan's value.
    Ref<GalleryItem> SelectedItem() override {
        if (!BaseGetSelectedItem()) BaseSetSelectedItem(DomainToItem(Value()));
        return BaseGetSelectedItem();
    }
    // A value that the plan refuses is not left selected.
    void SetSelectedItem(Ref<GalleryItem> item) override {
        const auto own = item.template As<TItem>();
        if (item && !own) throw std::invalid_argument(ClassName(item) + " is no item of " + ClassName(*this));
        SetValue(ItemToDomain(own));
        BaseSetSelectedItem(Value() ? std::move(item) : nullptr);
    }
    void Dispose() override {
        ListCommand::Dispose();
        follower_->Dispose();
    }

protected:
    void Init() override {
        ListCommand::Init();
        // The first items are those that the derived class begins with; later ones replace what was shown.
        ItemsChanged.Subscribe(*this, [this] {
            if (!std::exchange(isFirstFill_, false) && !IsDisposed()) BaseSetSelectedItem(DomainToItem(Value()));
        });
        follower_ = Make<Follower>(*this);
        OnSelectionChanged();
    }
    // The item that shows a value, or none, and the other way round.
    virtual Ref<TItem> DomainToItem(const TDomain& value) = 0;
    virtual TDomain ItemToDomain(const Ref<TItem>& item) = 0;
    // The value in the plan. TDomain is something that can be none: a Ref or an optional.
    virtual TDomain Value() = 0;
    virtual void SetValue(TDomain value) = 0;
    // Once when the list is made, then whenever the selection in the editor changed.
    virtual void OnSelectionChanged() {}

private:
    class Follower : public DomainCommand {
    public:
        explicit Follower(DomainListCommand& list) : list_(&list) {}

    private:
        void OnSelectionChanged() override {
            if (list_->follower_ == this) list_->OnSelectionChanged();  // else it is still being made
        }
        DomainListCommand* list_;  // which owns this
    };

    Ref<Follower> follower_;
    bool isFirstFill_ = true;
};

}  // namespace app
