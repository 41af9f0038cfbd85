/*
 * Finds a model's assets in memory, in the package, in the cache or on the host, and hands them to
 * a callback as a bundle. LoadAssets derives an id and folder from the path and tries the package
 * first, unless an address is given; LoadAssetsAtUrl does the rest, with a limit on loads at once.
 * Bundles in use are shared through weak references, so a model lives just as long as somebody
 * holds it. A failed load calls back with null.
 */
#include "document/core/ResourcesHelper.h"

#include <map>
#include <set>

#include "document/core/CacheProvider.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/net/WebRequest.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

constexpr char kBundleExtension[] = ".glb";

// By folder or address: what somebody still holds.
std::map<std::string, WeakRef<Bundle>>& Shared() {
    // Allocated once and never deleted, so it can still be used while other static objects are
    // destroyed at exit.
    static auto* shared = new std::map<std::string, WeakRef<Bundle>>();
    return *shared;
}

std::set<std::string>& Loading() {
    static auto* loading = new std::set<std::string>();
    return *loading;
}

// A place among the loads that run at once. However the load ends, the place is free again.
struct LoadingPlace {
    std::string url;
    explicit LoadingPlace(std::string address) : url(std::move(address)) { Loading().insert(url); }
    ~LoadingPlace() { Loading().erase(url); }
    // A copy would free the address in its destructor while the load still runs.
    LoadingPlace(const LoadingPlace&) = delete;
};

bool IsFullAsset(const Bundle& bundle) { return bool(bundle.Find<SceneObject>()); }

// A model's folder in the package: its model files with all they hold, then the pictures and texts beside them.
Ref<Bundle> LoadPackaged(const std::string& folder) {
    auto all = Make<Bundle>();
    for (const std::string& path : Resources::List(folder, Resources::Kind::Model)) {
        const auto model = Models::Load(Resources::Read(path, Resources::Kind::Model).value_or(""), path);
        if (model) all->TakeAll(*model);
    }
    // Without a scene object the folder doesn't count as a model; the null lets LoadAssets go on
    // to the host.
    if (!IsFullAsset(*all)) return nullptr;
    // For a path without a slash, npos + 1 is 0 and the whole path is the name.
    const auto name = [](const std::string& path) { return path.substr(path.rfind('/') + 1); };
    for (const std::string& path : Resources::List(folder, Resources::Kind::Texture))
        all->Add(name(path), Pictures::Packaged(path));
    for (const std::string& path : Resources::List(folder, Resources::Kind::Text))
        all->Add(name(path), Make<TextAsset>(Resources::Read(path).value_or("")));
    return all;
}

// The sixth line of a manifest is "name: hash". Empty when there is none.
std::string ParseHash(const std::string& manifest) {
    const auto lines = Split(manifest, "\n");
    const auto fields = lines.size() >= 6 ? Split(lines[5], ":") : std::vector<std::string>();
    // A sixth line "a: 1f" gives "1f".
    return fields.size() >= 2 ? Trimmed(fields[1]) : "";
}

bool IsHash(const std::string& text) {
    return text.size() == 32 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos &&
           text.find_first_not_of('0') != text.npos;
}

}  // namespace

// Makes "Assets\Resources\a\Model\b.png" into "a/Model/b". Without a dot the path keeps its full
// length.
std::string ResourcesHelper::FixResourcePath(const std::string& path) {
    constexpr std::string_view prefix = "Assets/Resources/";
    std::string fixed = Replaced(path, "\\", "/");
    if (fixed.starts_with(prefix)) fixed.erase(0, prefix.size());
    return fixed.substr(0, fixed.rfind('.'));
}

// Splits a path around its "Model" folder. "Things/12/Model/Wood/oak.png" gives the Id "12", the
// ModelDirPath "Things/12/Model" and the Name "Wood/oak".
AssetResourceInfo ResourcesHelper::GetAssetInfoByPath(const std::string& path) {
    AssetResourceInfo info;
    const auto parts = Split(FixResourcePath(path), "/");
    for (size_t i = 0; i < parts.size(); i++) {
        if (parts[i] == "Model") {
            if (i > 0) info.Id = parts[i - 1];
            info.ModelDirPath = Join({parts.begin(), parts.begin() + std::ptrdiff_t(i) + 1}, "/");
        } else if (!info.Id.empty()) {
            info.Name += (info.Name.empty() ? "" : "/") + parts[i];
        }
    }
    // A short path such as "oak.png" has no id, so its last part serves as the name.
    if (parts.size() <= 2 && info.Name.empty()) info.Name = parts.back();
    return info;
}

int ResourcesHelper::LoadingCount() { return int(Loading().size()); }

Routine ResourcesHelper::LoadAssets(ModelSource source, Callback callback) {
    AssetResourceInfo info = GetAssetInfoByPath(source.path);
    // The user asset's id takes precedence over the one in the path.
    if (!source.userAssetId.empty()) info.Id = source.userAssetId;
    if (info.Id.empty() && source.url.empty()) {
        ErrorHelper::LogError(Concat("info id IsNullOrEmpty, path:", source.path, ", isUserAsset:False"));
        callback(nullptr);
        co_return;
    }
    // A known address is that of a model which is newer than the package's.
    if (!info.ModelDirPath.empty() && source.url.empty()) {
        WeakRef<Bundle>& shared = Shared()[info.ModelDirPath];
        // The package is read again once the last holder has let go of the bundle.
        auto bundle = shared ? shared.Lock() : LoadPackaged(info.ModelDirPath);
        // Nothing suspends between taking this reference and writing to it, so no other load gets
        // in between. A null bundle leaves the entry empty.
        shared = bundle;
        if (bundle) {
            callback(bundle);
            co_return;
        }
    }
    if (source.url.empty())
        source.url = Concat(AssetBundlesUrl(), "/", GetBundlesPathPart(), "/", UriEscaped(info.Id), kBundleExtension);
    co_await LoadAssetsAtUrl(source.url, std::move(callback));
}

Routine ResourcesHelper::LoadAssetsAtUrl(std::string url, Callback callback) {
    while (Loading().contains(url) || LoadingCount() >= MaxRequestsCount) co_await NextFrame();
    // Looked up after the wait, as the load that was waited for may have just put the bundle
    // there. From here to the LoadingPlace nothing may suspend, or two routines could load the
    // same address.
    if (const auto inUse = Shared()[url].Lock()) {
        callback(inUse);
        co_return;
    }
    // Declared outside the block because Shared holds it weakly: this reference keeps the bundle
    // alive until the callback has it.
    Ref<Bundle> bundle;
    {
        const LoadingPlace place(url);
        // The version's hash is remembered for some time; while it is, nothing is asked of the host.
        const std::string manifestUrl = url + ".manifest";
        std::string hash = CacheProvider::GetItem(manifestUrl).value_or("");
        if (hash.empty()) {
            // The random number varies the address, so that a cache on the way doesn't answer with
            // an old manifest.
            const auto manifest = WebRequest::Get(Concat(manifestUrl, "?r=", engine::Random::Next(10'000'000)));
            co_await manifest->Send();
            // A failed manifest doesn't end the load: the hash stays empty and the model is still
            // fetched from the host.
            if (!ErrorHelper::ProcessWebError(*manifest, "load assetBundle manifest error.")) {
                hash = ParseHash(manifest->Answer());
                if (hash.empty())
                    ErrorHelper::LogError("assetBundle manifest file parse error, url:" + manifestUrl,
                                          manifest->Answer());
                else CacheProvider::SaveItem(manifestUrl, hash, false);
            }
        }
        // With the hash in the key, a new version of the model misses the old entry. Lower case
        // keeps one hash from making two keys.
        const std::string key = IsHash(hash) ? url + "#" + ToLower(hash) : "";
        if (const auto bytes = CacheProvider::GetItem(key)) bundle = Models::Load(*bytes, url);
        // Also reached when cached bytes were found but couldn't be loaded as a model.
        if (!bundle) {
            const auto request = WebRequest::Get(url);
            co_await request->Send();
            if (!ErrorHelper::ProcessWebError(*request, "load assetBundle error."))
                bundle = Models::Load(request->Answer(), url);
            // Saved after loading, so an answer that is no model doesn't get into the cache.
            if (bundle) CacheProvider::SaveItem(key, request->Answer(), false);
        }
        // Entered before the place is freed, so that those who wait for this address find it.
        // After a failure the entry is empty and the next caller tries again.
        Shared()[url] = bundle;
    }
    callback(bundle);
}

// The bundle is searched by the name below the "Model" folder; without a bundle, a name or a
// match, the package is asked for the full path.
Ref<Texture> ResourcesHelper::LoadFromModelAssets(const std::string& texturePath, const Ref<Bundle>& bundle) {
    const std::string name = GetAssetInfoByPath(texturePath).Name;
    auto texture = bundle && !name.empty() ? bundle->Find<Texture>(name) : nullptr;
    return texture ? texture : Pictures::Packaged(texturePath);
}

}  // namespace document
