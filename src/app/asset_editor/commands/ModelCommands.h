#pragma once

#include "app/asset_editor/model/Asset.h"
#include "app/ui/commands/Command.h"
#include "engine/base/Files.h"

// What looks after an asset's model and the files that are made of it.
namespace app {

// A command on one asset. `onDone` may be none.
class AssetCommand : public Command {
public:
    explicit AssetCommand(Ref<Asset> asset, std::function<void()> onDone = nullptr)
        : asset_(std::move(asset)), onDone_(onDone ? std::move(onDone) : [] {}) {}

protected:
    bool HasModel() const { return asset_->GetStatus() > AssetStatus::BundleError; }

    const Ref<Asset> asset_;
    const std::function<void()> onDone_;
};

// Asks for a model file and uploads it.
class ReplaceAssetModel final : public AssetCommand {
public:
    static constexpr int64_t kLargestFile = 10 << 20;
    using AssetCommand::AssetCommand;
    // True, and the person is told, for one that is too large.
    static bool CheckFileSize(const Path& file);
    void Click() override;
};

// Uploads the model's source once more. After a failure the person is told, and `onDone` doesn't run.
class ReimportModel final : public AssetCommand {
public:
    using AssetCommand::AssetCommand;
    bool Visible() const override { return HasModel(); }
    void Click() override;

private:
    void Upload(const std::optional<std::string>& archive);
    std::optional<std::string> PackLocalFiles() const;
};

// Marks thumbnails to be drawn anew at the next save.
class ForceRenderThumbnails final : public AssetCommand {
public:
    ForceRenderThumbnails(Ref<Asset> asset, std::function<Ref<AssetVariation>()> variationGetter,
                          std::function<void()> onDone)
        : AssetCommand(std::move(asset), std::move(onDone)), current_(std::move(variationGetter)) {}
    bool Visible() const override { return HasModel(); }
    void Click() override;

private:
    std::function<Ref<AssetVariation>()> current_;
};

class ForceRenderShadow final : public AssetCommand {
public:
    using AssetCommand::AssetCommand;
    bool Visible() const override { return StandsOnFloor() && HasModel(); }
    void Click() override;

private:
    bool StandsOnFloor() const;
};

// For an item of the catalog: offers to delete what lies beside its model and no definition names.
class DeleteUnusedFiles final : public AssetCommand, public ICaptionCommand {
public:
    using AssetCommand::AssetCommand;
    void Refresh();
    document::Caption Caption() const override { return caption_; }
    void Click() override;

private:
    void Init() override;

    std::vector<Path> unused_;
    document::Caption caption_;
};

}  // namespace app
