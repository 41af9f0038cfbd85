#pragma once

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "app/editor/finishes/MaterialList.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"

// Commands that read or change one property of a finish. A change writes a changed copy, in one undo step. Without a
// finish they read nothing and write nothing.
namespace app {

// Which finish is meant. By default that of whatever is clicked.
struct EditedFinish {
    std::optional<FurnitureMaterialCategory> category = {};  // of this part, where that is furniture
    Ref<DomainObject> object = {};                           // of this object instead
    // Whatever this list reads and writes, for as long as it lives: reveals, or all walls of a room.
    WeakRef<MaterialList> list = {};

    Ref<DomainObject> Object() const;
    Ref<MaterialData> Get() const;
    // `change` is given the copy, and says whether it is to be written.
    void Change(const std::function<bool(MaterialData&)>& change) const;
};

class MaterialCommand : public Command {
public:
    explicit MaterialCommand(EditedFinish finish = {}) : finish_(std::move(finish)) {}

protected:
    const EditedFinish finish_;
};

// Opens the size picker for one repeat of the texture. Enabled where that has a size, or with `forceEnabled` wherever
// there is a texture; never for one that is stretched.
class TextureScale final : public MaterialCommand {
public:
    explicit TextureScale(EditedFinish finish = {}, bool forceEnabled = false)
        : MaterialCommand(std::move(finish)), forceEnabled_(forceEnabled) {}

    // One of the user's pictures.
    bool IsCustomTexture() const;
    bool Enabled() const override;
    void Click() override;

private:
    bool forceEnabled_;
};

// The width (`dim` 0) or height (1) of one repeat.
class ChangeTextureDimension final : public ChangeDimensionBase {
public:
    ChangeTextureDimension(int dim, document::Caption title, EditedFinish finish = {})
        : ChangeDimensionBase(std::move(title)), dim_(dim), finish_(std::move(finish)) {}

    float MaxValue() const override { return 2048; }
    float LargestUsual() const override { return 10; }
    int Dim() const override { return dim_; }
    float Value() const override;
    void SetValue(float metres) override;

private:
    int dim_;
    EditedFinish finish_;
};

// Asks for the angle of a texture, in degrees.
class RotateMaterial final : public MaterialCommand {
public:
    using MaterialCommand::MaterialCommand;

    int Value() const;
    void SetValue(int degrees);
};

// The colour as #RRGGBB; empty for none.
class SetHexColor final : public MaterialCommand {
public:
    using MaterialCommand::MaterialCommand;

    std::string Value() const;
    // An empty text takes the colour away; one that is no colour changes nothing.
    void SetValue(const std::string& text);
    // For a swatch.
    Color DefaultColor() const;
};

// The kind of surface: metal, glass and so on. A tile's id is the kind's name, empty for the usual one.
class SetMaterialName final : public MaterialCommand {
public:
    using MaterialCommand::MaterialCommand;

    static constexpr std::pair<const char*, const char*> PossibleMaterials[] = {
        {"", "Default"},          {"mtl_steel", "Metal"},   {"mtl_glass", "Glass"}, {"mtl_plastic", "Plastic"},
        {"mtl_mirror", "Mirror"}, {"mtl_fabric", "Fabric"}, {"mtl_mesh", "Mask"}};

    // The present finish in each kind.
    std::vector<Ref<MaterialListItem>> GetItems() const;
    Ref<MaterialListItem> Selection() const;
    void SetSelection(const GalleryItem& tile);
};

// The path of the texture; none takes it away.
class SetMaterialTexture final : public MaterialCommand {
public:
    using MaterialCommand::MaterialCommand;

    std::optional<std::string> Value() const;
    void SetValue(std::optional<std::string> path) { ReplaceTexture(std::move(path), 0, 0); }
    // Where the texture is transparent, one sees through the finish.
    bool IsSeeThrough() const;
    // The relief goes with the texture that it belongs to. On a finish without a size the picture, which is that many
    // pixels large, is a metre wide.
    void ReplaceTexture(std::optional<std::string> path, int width, int height);
};

}  // namespace app
