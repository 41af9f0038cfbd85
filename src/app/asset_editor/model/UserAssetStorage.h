#pragma once

#include "app/asset_editor/model/AbstractAssetStorage.h"
#include "app/server/account/UserProfile.h"
#include "app/server/assets/UserAssetEntityStorage.h"

namespace app {

// A person's own model: it lives at the import service and in their account's list, and here only in the cache. Its id
// is that of its task, so each upload makes another item. The one before stays whole until the new one is converted,
// and for good in the projects that hold it.
class UserAssetStorage final : public AbstractAssetStorage {
public:
    using AbstractAssetStorage::AbstractAssetStorage;
    static constexpr const char* AssetTag = UserAssetEntityStorage::AssetTag;

    static bool Supported();
    // With a temporary id, until a model is uploaded.
    static Ref<Asset> CreateAsset();
    // Those of the profile's table that the catalog finds. `unprocessedOnly`: those that aren't Ready.
    static std::vector<Ref<Asset>> GetAssets(bool unprocessedOnly);

    std::string XmlPath() const override { return UserAssetEntityStorage::GetXmlCachePath(asset_.id); }
    bool IsSaved() const override;
    Routine Saving() override;
    void SaveXml() override;
    // Takes the uploads that a converted one replaces out of the account.
    static void DeleteReplaced(const Ref<AssetMetaInfo>& info);
    // The account's list learns the status.
    Routine Submit();
    void Delete(Done onDeleted) override;
    bool UpdateServerId(const std::string& serverId) override;
    Routine TakeModel(std::string bundleUrl, std::string sourceUrl) override;
    Routine SaveTempThumbnail(Ref<AssetVariation> variation, std::string jpgBytes) override;
    Routine SaveThumbnailsAndShadow(OrderedMap<std::string> variationThumbnailUrls, std::string shadowUrl,
                                    std::function<void(const std::string&)> onThumbnailSaved) override;
    std::string GetTempThumbnailPath(const std::string& variationId) const override;
    bool ShadowRendered() const override;

private:
    // What this device has of it.
    void Forget();
    // An import goes on in the background: its answers may come when somebody else is signed in. Throws then.
    void CheckOwner() const;

    const int signOuts_ = UserProfile::SignOuts();
    std::string owner_ = UserProfile::Current().ServerUserId();  // none: whoever signs in next
    // Until a sign-out it is the same person under another id: signing in brings one, and so does a new backend.
    const Subscription ids_ = UserProfile::UserIdChanged.Subscribe([this] {
        if (signOuts_ == UserProfile::SignOuts()) owner_ = UserProfile::Current().ServerUserId();
    });
    bool isSubmitted_ = IsSaved();
};

}  // namespace app
