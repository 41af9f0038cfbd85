#pragma once

#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "converter/SourceFiles.h"
#include "engine/resources/Models.h"
#include "engine/scene/Material.h"

struct aiMaterial;
struct aiScene;

namespace backend {

// Makes a bundle of a model: one part for each material, in metres, standing on the origin, with its pictures inside
// and the text "materials", which tells the application what each material wears.
class Conversion {
public:
    // `id` begins the names of the pictures: the application tells pictures apart by their names alone.
    Conversion(SourceFiles& files, std::string id) : files_(files), id_(std::move(id)) {}

    // The bundle's bytes. Throws Unusable.
    std::string Run(const std::string& modelName);
    // What was left out; empty when nothing was.
    std::string Warning() const;

private:
    Ref<Material> ReadMaterial(const aiMaterial& from);
    std::string FreeSlotName(std::string wanted);
    // None for one that is missing, or neither a PNG nor a JPEG.
    Ref<Texture> ReadPicture(const std::string& name);

    SourceFiles& files_;
    std::string id_;
    const aiScene* scene_ = nullptr;
    bool isGltf_ = false;
    std::map<std::string, Ref<Texture>> pictures_;  // by the model's name for them
    std::set<std::string> slotNames_;               // in lower case
    nlohmann::ordered_json slots_ = nlohmann::ordered_json::object();
};

}  // namespace backend
