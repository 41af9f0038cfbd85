#pragma once

#include "app/editor/export/pages/ExportLists.h"

namespace app {

class GalleryController;

// A title over all cells of a list. It doesn't scroll by itself, but with the column in which it stands.
class ExportPlanGroup final : public Object {
public:
    ExportPlanGroup(SceneObject& parent, const Ref<FilesCommand>& files);
    // `width` is that of the column; texts are translated. Its share button runs `exportAction`.
    ExportPlanGroup(SceneObject& parent, float width, const Ref<PagesCommand>& pages, const std::string& title,
                    const std::string& subtitle, std::function<void()> exportAction);
    ~ExportPlanGroup() override;

    // The list stays its owner's.
    void Dispose();

private:
    void Build(SceneObject& parent, const Ref<ListCommand>& list, float height, const std::string& title,
               const std::string& subtitle, std::function<void()> exportAction);

    WeakRef<SceneObject> instance_;
    Ref<GalleryController> gallery_;
};

}  // namespace app
