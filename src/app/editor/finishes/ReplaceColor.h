#pragma once

#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/ui/commands/DomainCommand.h"

namespace app {

struct ReplaceColorOptions {
    bool hideApplyToAll = false;          // each choice goes to all of the kind, so no button is needed for that
    std::string furnitureSearchTag = {};  // the fronts of the cabinets with this tag, whatever is selected
    std::optional<FurnitureMaterialCategory> category = {};  // the part of an item
    bool destroyAllActivePopup = true;                       // the open sheet makes room
    Ref<DomainObject> otherDomainObject = {};                // in place of the selection
    bool isSlope = false;                                    // the reveals of an opening
    bool isShowBackCommand = true;                           // from an item's finishes back to its parts or colours
    std::function<void()> onClose = {};
};

// Opens the sheet with all finishes for a face, a floor, a ceiling, a plinth or a part of an item. With a search tag it
// needs no object.
void ShowFinishes(Ref<DomainObject> object, ReplaceColorOptions options = {});

// The button for that.
class ReplaceColorBase : public DomainCommand {
public:
    // The other object, else the clicked one if it is of the command's kind, else the selected one.
    Ref<DomainObject> GetDomainObject() const;
    void Click() override { ShowFinishes(GetDomainObject(), options_); }

protected:
    explicit ReplaceColorBase(ReplaceColorOptions options) : options_(std::move(options)) {}
    void OnSelectionChanged() override;
    virtual bool IsOfKind(const Ref<DomainObject>& object) const = 0;

private:
    ReplaceColorOptions options_;
};

// T is WallSide, Floor, Ceiling or Furniture.
template <class T>
class ReplaceColor : public ReplaceColorBase {
public:
    explicit ReplaceColor(ReplaceColorOptions options = {}) : ReplaceColorBase(std::move(options)) {}

private:
    bool IsOfKind(const Ref<DomainObject>& object) const override { return bool(object.As<T>()); }
};

class ReplacePlinthOrCeilingMoldingColor final : public ReplaceColor<Furniture> {
    void OnSelectionChanged() override;
};

}  // namespace app
