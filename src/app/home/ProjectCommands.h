#pragma once

#include "app/home/ProjectLists.h"
#include "document/model/Blueprint.h"

namespace app {

// The person's projects of one kind of room, as a screen of their own.
void NavigateMyProjects(const std::string& roomType);

// Opens the list's selected project in the editor.
class OpenMyProject final : public OpenProject {
public:
    explicit OpenMyProject(Ref<ProjectList> list) : OpenProject(std::move(list)) {}
    void Click() override;
    static void PerformOpen(const Ref<MyProjectsGalleryItem>& item);
    // The open project, in a quiet moment, as another device has left it then; unless it is changed here before that.
    static Routine OpenAnew(std::string directoryPath, int64_t updated);

private:
    // `seen`: what was open of it before, whose view stays.
    static Routine DoOpen(Ref<ProjectData> record, Ref<Project> seen = nullptr);
};

// Leads to the shapes of an empty room, of the kind that the gallery is filtered for.
class BlankProject final : public Command {
public:
    void Click() override;
    static void StaticClick();
};

// Begins a room of that kind: empty, from one of the gallery's designs, or, for a whole home, from a picture of its
// plan. Without a kind the person chooses one, where the edition has several.
class NavigateCreateProject final : public Command {
public:
    explicit NavigateCreateProject(std::optional<std::string> type) : type_(std::move(type)) {}
    void Click() override { StartCreateProject(type_); }
    std::string GetLogEventId() const override;
    static void StartCreateProject(const std::optional<std::string>& type);
    static void StartFromOptionDialog(const std::string& type);
    static void StartFromBlankProject(const std::string& type);
    static void StartFromBlueprintImport(const std::string& type);

private:
    std::optional<std::string> type_;
};

// Opens a new project of that shape.
class OpenNewProject final : public Command {
public:
    // `picture`: to lie under its plan, and to be scaled first.
    OpenNewProject(Ref<ProjectData> shape, std::string roomType, Ref<Blueprint> picture = nullptr)
        : shape_(std::move(shape)), roomType_(std::move(roomType)), picture_(std::move(picture)) {}
    void Click() override;

private:
    Ref<ProjectData> shape_;
    std::string roomType_;
    Ref<Blueprint> picture_;
};

// Deletes what is ticked, after a question.
class DeleteProject final : public Command {
public:
    explicit DeleteProject(Ref<ProjectList> list) : projectListCmd_(std::move(list)) {}
    bool Enabled() const override { return !projectListCmd_->GetSelectedItems().empty(); }
    void Click() override { Delete(projectListCmd_->GetSelectedItems()); }
    void Delete(const ListCommand::ItemList& items);
    // Until the server has answered, it may still list what was deleted.
    static bool IsUnderWay();

private:
    static void PerformDeleteProject(const Ref<ProjectList>& list, const ListCommand::ItemList& items);

    Ref<ProjectList> projectListCmd_;
};

// Turns the list's selection mode on ("Edit") or off ("Cancel").
class SelectableModeChange final : public Command {
public:
    SelectableModeChange(Ref<ProjectList> list, bool setValue)
        : projectListCmd_(std::move(list)), setValue_(setValue) {}
    bool Visible() const override;
    void Click() override { projectListCmd_->SetSelectableMode(setValue_); }

private:
    Ref<ProjectList> projectListCmd_;
    bool setValue_;
};

class SelectAllMyProjects final : public Command {
public:
    explicit SelectAllMyProjects(Ref<ProjectList> list) : projectListCmd_(std::move(list)) {}
    bool Enabled() const override;
    void Click() override { projectListCmd_->SelectAll(); }

private:
    Ref<ProjectList> projectListCmd_;
};

// Two tabs that switch one list between projects and photos.
class MyProjectTypes final : public ListCommand {
public:
    explicit MyProjectTypes(Ref<MyProjectList> list) : projectListCmd_(std::move(list)) {}

protected:
    void Init() override;

private:
    Ref<MyProjectList> projectListCmd_;
};

}  // namespace app
