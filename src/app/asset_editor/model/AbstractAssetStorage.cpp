#include "app/asset_editor/model/AbstractAssetStorage.h"

#include <unicode/normalizer2.h>

#include <algorithm>

#include "app/asset_editor/import/ModelUploader.h"
#include "app/server/api/ServerApi.h"
#include "engine/base/Regex.h"
#include "engine/resources/Archive.h"

namespace app {

namespace {

constexpr int64_t kLargestContent = 256 << 20;

Routine Running(Ref<Asset>, Routine work, AbstractAssetStorage::Done onSuccess, AbstractAssetStorage::Failed onError) {
    try {
        co_await std::move(work);
    } catch (const std::exception& failure) {
        Log::Warning(failure.what());
        if (onError) onError(failure.what());
        co_return;
    }
    if (onSuccess) onSuccess();
}

std::string FormatOf(const Path& file) { return Replaced(ToLower(file.extension().string()), ".", ""); }

std::string NormalizedName(const std::string& name) {
    UErrorCode error = U_ZERO_ERROR;
    const auto* form = icu::Normalizer2::getNFKCInstance(error);
    std::string normalized;
    return form ? form->normalize(icu::UnicodeString::fromUTF8(name), error).toUTF8String(normalized) : name;
}

// As a whole: "my_blue.png" doesn't name "blue.png".
bool Names(std::string_view text, std::string_view file) {
    const auto isEnd = [&](size_t at) {
        return at >= text.size() || std::string_view(" \t\r\n\"/\\").find(text[at]) != std::string_view::npos;
    };
    for (size_t at = text.find(file); at != std::string_view::npos; at = text.find(file, at + 1))
        if ((at == 0 || isEnd(at - 1)) && isEnd(at + file.size())) return true;
    return false;
}

// An .obj names its colors in a file beside it, and that names pictures. A .gltf names its data and its pictures. They
// may lie in a folder beside the model, whose name then stands before theirs. Many come from systems where capitals
// make no difference.
std::vector<Path> CompanionsOf(const Path& model) {
    const std::string format = FormatOf(model);
    if (format != "obj" && format != "gltf") return {};
    std::vector<Path> companions;
    const auto take = [&](const std::string& text, std::initializer_list<std::string_view> formats) {
        const auto isNamed = [lower = ToLower(text)](const Path& path) {
            return Names(lower, ToLower(path.filename().string()));
        };
        std::vector<Path> files = ListFiles(model.parent_path());
        for (const Path& folder : ListFolders(model.parent_path()))
            if (isNamed(folder)) std::ranges::copy(ListFiles(folder), std::back_inserter(files));
        for (const Path& file : files)
            if (std::ranges::count(formats, FormatOf(file)) > 0 && isNamed(file)) companions.push_back(file);
    };
    const std::string text = ReadFile(model).value_or("");
    if (format == "gltf") {
        take(text + "\n" + UriUnescaped(text), {"bin", "png", "jpg", "jpeg"});
        return companions;
    }
    take(text, {"mtl"});
    std::string colors;
    for (const Path& file : companions) colors += ReadFile(file).value_or("") + "\n";
    take(colors, {"png", "jpg", "jpeg"});
    return companions;
}

// One model goes up, the first. A .max file goes with it, as the source that it was exported from. Empty without one.
Path KeepOneModel(const Path& folder) {
    Path model, source;
    for (const Path& file : ListFiles(folder)) {
        const std::string format = FormatOf(file);
        if (format == "max" && !std::exchange(source, file).empty()) throw AssetFailure("it holds several .max files");
        if (format == "zip" || std::ranges::count(ModelUploader::SupportedFileFormats, format) == 0) continue;
        if (model.empty()) model = file;
        else DeleteFileOrFolder(file);
    }
    return model;
}

}  // namespace

void AbstractAssetStorage::Start(Routine work, Done onSuccess, Failed onError) {
    StartRoutine(ServerApi::Host(), Running(&asset_, std::move(work), std::move(onSuccess), std::move(onError)));
}

std::optional<std::string> AbstractAssetStorage::Zip(const Path& path) {
    const TemporaryFolder work;
    const Path folder = work / "zipTemp", archive = work / "source.zip";
    try {
        MakeFolder(folder);
        if (FormatOf(path) != "zip") {
            std::filesystem::copy_file(path, folder / path.filename());
            std::error_code unreadable;  // then the model comes without it
            for (const Path& file : CompanionsOf(path)) {
                const Path copy = folder / file.lexically_relative(path.parent_path());
                std::filesystem::create_directories(copy.parent_path(), unreadable);
                std::filesystem::copy_file(file, copy, unreadable);
            }
        } else if (!Archive::Unpack(path, folder, false, kLargestContent)) {
            return {};
        }
        FixUTFSymbols(folder);
        PrepareUpload(folder, KeepOneModel(folder));
        if (Archive::Pack(folder, archive)) return ReadFile(archive);
    } catch (const std::exception& error) {
        ErrorHelper::LogError(Concat("Unable to pack ", path.string(), ": ", error.what()));
    }
    return {};
}

void AbstractAssetStorage::FixUTFSymbols(const Path& folder) {
    static const auto* escape = new Regex("#U([0-9a-f]{4})", Regex::IgnoreCase);
    for (const Path& file : ListFiles(folder)) {
        const std::string old = file.filename().string();
        const auto escapes = escape->FindAll(old);
        if (escapes.empty()) continue;
        const char32_t letter = char32_t(std::stoi(escapes.back().Group(1), nullptr, 16));
        const std::string name = NormalizedName(std::string(old).replace(
            escapes.back().position, escapes.back().Text().size(), FromCharacters({&letter, 1})));
        const bool isName = letter != 0 && name.find_first_of("/\\") == name.npos && name != "." && name != "..";
        if (isName && !std::filesystem::exists(folder / name)) RenameFile(file, folder / name);
    }
}

bool AbstractAssetStorage::UpdateServerId(const std::string& serverId) {
    return std::exchange(asset_.metaInfo->serverId, serverId) != serverId;
}

std::string AbstractAssetStorage::GetTempThumbnailPath(const std::string& variationId) const {
    return "temp_" + UriEscaped(variationId) + ".jpg";
}

bool AbstractAssetStorage::HasTempThumbnail(const AssetVariation& variation) const {
    return Contains(variation.thumbnail, GetTempThumbnailPath(variation.id));
}

bool AbstractAssetStorage::AllThumbnailsRendered() const {
    return std::ranges::none_of(asset_.variations, [&](const auto& each) { return HasTempThumbnail(*each); });
}

}  // namespace app
