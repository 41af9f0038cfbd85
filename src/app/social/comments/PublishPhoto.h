#pragma once

#include "app/ui/commands/Command.h"
#include "document/storage/IProjectData.h"

namespace app {

// Publishes one of the user's photos, with a description as its first comment, or takes it back. It says how that went,
// and takes no click until all of it is over.
class PublishPhoto final : public Command {
public:
    PublishPhoto(Ref<document::IProjectData> currentProjectData, bool publish, std::function<void()> onProjectPublished)
        : project_(std::move(currentProjectData)),
          publish_(publish),
          onProjectPublished_(std::move(onProjectPublished)) {}

    bool allowEdit = true;  // others may start a room of their own from it
    std::string descriptionText;

    void UpdateProjectData(Ref<document::IProjectData> projectData) { project_ = std::move(projectData); }
    bool Enabled() const override { return isEnabled_; }
    void Click() override;

private:
    void OnPublished(const Ref<document::IProjectData>& project, const std::string& description);
    void Describe(const Ref<document::IProjectData>& project, const std::string& description);
    // `error`: the key of a notice; empty when all went well.
    void Complete(const std::string& error);

    Ref<document::IProjectData> project_;
    bool publish_, isEnabled_ = true;
    std::function<void()> onProjectPublished_;
};

}  // namespace app
