#pragma once

#include <string>

#include "app/onboarding/flow/FlowItems.h"
#include "document/model/RoomTypes.h"

namespace app {

using namespace document;

// A question about the room, asked in the ChatPrompt: yes opens what answers it, "Skip" asks the next one, "Skip all"
// none any more while this project is open. It can be started again after it has ended.
class BaseCatalogPromptHint : public BaseOnboardingFlowItem {
public:
    // Names the question in usage events.
    const std::string promptTitleKey;

    // Only in 3D.
    bool IsActive() override;
    void StartHint() override;
    void EndHint() override;

protected:
    BaseCatalogPromptHint(std::string promptTitleKey, document::Caption yesButton)
        : promptTitleKey(std::move(promptTitleKey)), yesButton_(std::move(yesButton)) {}

    virtual document::Caption GetTitle() const { return document::Caption::Key(promptTitleKey); }
    virtual void ShowPrompt();
    virtual void YesFunc() = 0;
    // Yes opens nothing: the next question comes at once.
    virtual bool FastSkipYesFunc() const { return false; }

    // ---- The three answers ----
    virtual void OnYes();
    virtual void OnNo();
    void OnSkipAll();
    void ShowPrompt(bool isSingle);
    void Log(const char* answer) const;
    // On to the next question, or to the end of them.
    void OnSkip(bool isLastItem, bool isSkipAll);

private:
    document::Caption yesButton_;
};

// Opens the catalog on what such a room usually has.
class AddFurniturePromptHint final : public BaseCatalogPromptHint {
public:
    explicit AddFurniturePromptHint(const RoomTypeInfo::RoomFurnitureInfo& furnitureInfo);

private:
    document::Caption GetTitle() const override;
    void YesFunc() override;

    std::string caption_;
    Subscription dragging_;
};

// Runs a command, which is made only then. What is chosen through it is praised.
class MaterialChangePromptHint : public BaseCatalogPromptHint {
public:
    using GetCommand = std::function<Ref<Command>()>;
    MaterialChangePromptHint(std::string promptTitleKey, document::Caption yesButton, GetCommand getCommand)
        : BaseCatalogPromptHint(std::move(promptTitleKey), std::move(yesButton)), getCommand_(std::move(getCommand)) {}

private:
    void YesFunc() override;

    GetCommand getCommand_;
};

class WallChangePromptHint final : public MaterialChangePromptHint {
public:
    WallChangePromptHint();
};

// A single question, for a room that came from somebody else's design: whether to change its shape.
class EditRoomSizeOnlineProjectHint final : public BaseCatalogPromptHint {
public:
    EditRoomSizeOnlineProjectHint() : BaseCatalogPromptHint("#EditRoomSizeOnlineProjectHint", "#ChangeRoom") {}

private:
    void ShowPrompt() override { BaseCatalogPromptHint::ShowPrompt(true); }
    void YesFunc() override;
    void OnYes() override;
    void OnNo() override;
};

}  // namespace app
