/*
 * Turns a model file into the bytes of a bundle by way of an Assimp scene. Run reads the scene,
 * measures it as a whole, then builds a part from each mesh with ReadMesh and has ReadMaterial
 * make a material when a mesh first needs it. ReadMaterial gets its pictures from ReadPicture and
 * fills slots_, which goes into the report, so the report has to wait for the last material. The
 * scene belongs to the importer inside Run, so scene_ may be followed only while Run is going on.
 * Warning reads just pictures_ and is meant for afterwards.
 */
#include "converter/Conversion.h"

#include <assimp/BaseImporter.h>
#include <assimp/GltfMaterial.h>
#include <assimp/config.h>
#include <assimp/postprocess.h>
#include <assimp/scene.h>

#include <assimp/Importer.hpp>

#include "document/core/TextureUtils.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Renderers.h"

namespace backend {

namespace {

constexpr int kMostTriangles = 1'000'000;
constexpr size_t kMostPictures = 64, kMostLargePictures = 16;  // together they stay within what a bundle may hold
// Limits for the longer side, in pixels. ReadPicture applies the larger one at once; the smaller
// one has to wait until Run knows how many pictures there are.
constexpr int kLargePicture = 2048, kSmallPicture = 1024;

// Ours is the mirror image of the importer's world.
Vec3 Mirrored(aiVector3D v) { return {-v.x, v.y, v.z}; }

// Most formats don't say their unit. No furniture is 20 metres long, and hardly any 6.
float MetresPerUnit(Vec3 size) {
    // A length of 1800 is taken for millimetres and 180 for centimetres, and both give 1.8 metres;
    // 1.8 stays as it is.
    const float longest = std::max({size.x, size.y, size.z});
    return longest > 600 ? .001f : longest > 20 ? .01f : 1;
}

// Without coordinates of its own, a surface takes a finish as seen along its nearest axis.
Vec2 Projected(Vec3 point, Vec3 normal) {
    const Vec3 n = glm::abs(normal);
    // Ties go to y first, then to z. The normal (0, 1, 0) at the point (2, 5, 3) gives (2, 3).
    return n.y >= n.x && n.y >= n.z ? Vec2(point.x, point.z)
           : n.x > n.z              ? Vec2(point.z, point.y)
                                    : Vec2(point.x, point.y);
}

Ref<Mesh> ReadMesh(const aiMesh& from, Vec3 origin, float scale) {
    const auto mesh = Make<Mesh>();
    for (unsigned i = 0; i < from.mNumVertices; ++i) {
        // The origin is mirrored already but still in the file's unit, so it is taken off between
        // mirroring and scaling.
        const Vec3 point = (Mirrored(from.mVertices[i]) - origin) * scale;
        Vec3 normal = from.HasNormals() ? Normalized(Mirrored(from.mNormals[i])) : kUp;
        // Put as a negation so that a normal with NaN in it, which fails every comparison, becomes
        // kUp just as one without length does.
        if (!(glm::length(normal) > .5f)) normal = kUp;
        mesh->positions.push_back(point);
        mesh->normals.push_back(normal);
        // Projected gets the scaled point, so one unit of these coordinates is one metre whatever
        // the file's unit was.
        mesh->uvs.push_back(from.HasTextureCoords(0) ? Vec2(from.mTextureCoords[0][i].x, from.mTextureCoords[0][i].y)
                                                     : Projected(point, normal));
    }
    // Mirroring turns a triangle's winding round, so its last two corners change places: (0, 1, 2)
    // becomes (0, 2, 1). Otherwise the front would face inwards.
    for (unsigned i = 0; i < from.mNumFaces; ++i)
        if (const aiFace& face = from.mFaces[i]; face.mNumIndices == 3)
            mesh->parts[0].insert(mesh->parts[0].end(), {face.mIndices[0], face.mIndices[2], face.mIndices[1]});
    mesh->Changed();
    return mesh;
}

// Encodes a linear value as sRGB, with a straight piece near black: .5 becomes about .735.
float FromLinear(float c) { return c <= .0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - .055f; }

// Expects four bytes to a pixel with alpha last. Only alpha below 128 counts, so a picture that is
// faintly see-through throughout has no holes.
bool HasHoles(const Texture& picture) {
    for (size_t i = 3; i < picture.Pixels().size(); i += 4)
        if (picture.Pixels()[i] < 128) return true;
    return false;
}

// The library goes by a file's content where its name doesn't fit, and has readers for some fifty formats.
void KeepReadersOf(Assimp::Importer& importer, const Path& model) {
    // Assimp lists extensions without the dot. An empty extension would make substr throw, but
    // SourceFiles picks its model by extension.
    const std::string format = ToLower(model.extension().string()).substr(1);
    // Goes backwards, because unregistering a reader moves those behind it one place down. A
    // reader that was taken out belongs to the caller, hence the delete.
    for (size_t i = importer.GetImporterCount(); i-- > 0;) {
        Assimp::BaseImporter* reader = importer.GetImporter(i);
        std::set<std::string> formats;
        reader->GetExtensionList(formats);
        if (!formats.contains(format) && importer.UnregisterLoader(reader) == AI_SUCCESS) delete reader;
    }
}

}  // namespace

std::string Conversion::Run(const std::string& modelName) {
    Assimp::Importer importer;
    KeepReadersOf(importer, files_.Model());
    // The importer owns this reader from here on. It holds a reference to files_, which has to
    // outlive the importer.
    importer.SetIOHandler(files_.MakeReader());
    // Where normals have to be generated, faces that meet at more than 40 degrees keep a hard
    // edge.
    importer.SetPropertyFloat(AI_CONFIG_PP_GSN_MAX_SMOOTHING_ANGLE, 40);
    // Works together with SortByPType below, which splits meshes by kind and then drops those of
    // points and lines.
    importer.SetPropertyInteger(AI_CONFIG_PP_SBP_REMOVE, aiPrimitiveType_POINT | aiPrimitiveType_LINE);
    // PreTransformVertices works the placement of the nodes into the vertices, so the meshes can
    // be read below without walking the node tree.
    scene_ = importer.ReadFile(files_.Model().string(),
                               aiProcess_ValidateDataStructure | aiProcess_GlobalScale | aiProcess_Triangulate |
                                   aiProcess_SortByPType | aiProcess_PreTransformVertices | aiProcess_GenSmoothNormals |
                                   aiProcess_JoinIdenticalVertices);
    // Comes before the check of scene_, so that a file named outside the archive is given as the
    // reason even where it made the reading fail.
    files_.RequireNothingOutside();
    if (!scene_) {
        Log::Warning(importer.GetErrorString());
        throw Unusable(files_.Model().filename().string() +
                       " can’t be read as a model. If it needs other files, put them all in one zip archive.");
    }
    // True for .gltf and .glb. ReadMaterial depends on it, so it is set before the first material
    // is read.
    isGltf_ = ToLower(files_.Model().extension().string()).starts_with(".gl");

    const std::span meshes(scene_->mMeshes, scene_->mNumMeshes);
    Box box;
    int64_t triangles = 0;
    // One box for all meshes: with a common origin and scale the parts keep their places to one
    // another. It is measured in mirrored coordinates, as ReadMesh expects.
    for (const aiMesh* mesh : meshes) {
        triangles += mesh->mNumFaces;
        for (unsigned i = 0; i < mesh->mNumVertices; ++i) box.Grow(Mirrored(mesh->mVertices[i]));
    }
    // A flat model passes, since only a box without extent in all three directions is refused.
    if (triangles == 0 || box.Size() == Vec3(0)) throw Unusable("The model has no surfaces.");
    if (triangles > kMostTriangles) throw Unusable(Concat("The model has more than ", kMostTriangles, " triangles."));

    const auto model = SceneObject::Create(modelName);
    std::map<unsigned, Ref<Material>> materials;
    for (const aiMesh* mesh : meshes) {
        Ref<Material>& material = materials[mesh->mMaterialIndex];
        if (!material) material = ReadMaterial(*scene_->mMaterials[mesh->mMaterialIndex]);
        // The origin is the middle of the box's underside, so the model stands on y = 0. glTF
        // prescribes metres and is believed while the box's diagonal is under 100: 30 stays 30
        // metres there, but becomes 0.3 in an OBJ.
        SceneObject::Create(material->name, model.Get())
            ->Add<MeshRenderer>(ReadMesh(*mesh, {box.Center().x, box.min.y, box.Center().z},
                                         isGltf_ && glm::length(box.Size()) < 100 ? 1 : MetresPerUnit(box.Size())),
                                material);
    }
    // Asked a second time because ReadMaterial has looked up pictures since, and their names can
    // lead outside as well.
    files_.RequireNothingOutside();
    // Missing pictures count towards the number too. Materials hold the same textures, so
    // shrinking in place reaches them. Each side is capped by itself: 2048 × 512 asks for 1024 ×
    // 512.
    for (const auto& [name, picture] : pictures_)
        if (picture && pictures_.size() > kMostLargePictures &&
            std::max(picture->Width(), picture->Height()) > kSmallPicture)
            document::TextureUtils::Shrink(*picture, std::min(picture->Width(), kSmallPicture),
                                           std::min(picture->Height(), kSmallPicture));

    const nlohmann::ordered_json report = {
        {"max_polycount", triangles}, {"fbx_polycount", triangles}, {"materials", slots_}};
    const std::string bundle = Models::Save({{modelName, model}, {"materials", Make<TextAsset>(report.dump())}});
    model->Destroy();
    // The finished bundle is read back once, so that one which doesn't load is refused here and
    // not handed on.
    if (!Models::Load(bundle, modelName)) throw Unusable("The model is damaged.");
    return bundle;
}

std::string Conversion::Warning() const {
    std::vector<std::string> names;
    // A null entry stands for a name that gave no picture. Of "C:\maps\oak.png" only "oak.png" is
    // told; without a separator, npos + 1 is 0 and the whole name stays.
    for (const auto& [name, picture] : pictures_)
        if (!picture) names.push_back(name.substr(name.find_last_of("/\\") + 1));
    return names.empty() ? "" : "These pictures are missing, or neither PNG nor JPEG: " + Join(names, ", ");
}

Ref<Material> Conversion::ReadMaterial(const aiMaterial& from) {
    const auto material = Make<Material>("StandardDoubleSide");
    material->name = FreeSlotName(from.GetName().C_Str());
    // These values stay wherever the file says nothing. "MASK" lets materials of other formats
    // than glTF use the alpha of their pictures.
    aiColor4D color(.8f, .8f, .8f, 1);
    float opacity = 1, metallic = 0, roughness = .7f;
    aiString alphaMode("MASK");
    from.Get(AI_MATKEY_COLOR_DIFFUSE, color);
    from.Get(AI_MATKEY_OPACITY, opacity);
    if (isGltf_) {
        from.Get(AI_MATKEY_METALLIC_FACTOR, metallic);
        from.Get(AI_MATKEY_ROUGHNESS_FACTOR, roughness);
        from.Get(AI_MATKEY_GLTF_ALPHAMODE, alphaMode);
        // That factor only scales a picture of where the metal is, which isn't taken over.
        if (from.GetTextureCount(aiTextureType_METALNESS) + from.GetTextureCount(aiTextureType_UNKNOWN) > 0)
            metallic = 0;
    }
    const bool isOpaque = alphaMode == aiString("OPAQUE");
    // NaN fails the comparison and becomes 0, which std::clamp would let through.
    const auto share = [](float value) { return value > 0 ? std::min(value, 1.f) : 0; };
    // glTF gives its colour factors in linear light; those of other formats are taken as they are.
    const auto shown = [&](float value) { return isGltf_ ? FromLinear(share(value)) : share(value); };
    // Some programs write 0 for "not see-through at all".
    const float alpha = isOpaque || share(opacity) == 0 ? 1 : share(opacity);
    material->SetMainColor({shown(color.r), shown(color.g), shown(color.b), alpha});
    material->SetFloat("_Metallic", share(metallic));
    material->SetFloat("_Glossiness", 1 - share(roughness));
    if (alpha < 1) material->SetBlendMode(Material::Blend::Transparent);

    const auto take = [&](aiTextureType type, const char* property, const char* slot) {
        aiString name;
        const auto picture = from.GetTexture(type, 0, &name) == AI_SUCCESS ? ReadPicture(name.C_Str()) : nullptr;
        if (!picture) return;
        aiUVTransform place;
        from.Get(AI_MATKEY_UVTRANSFORM(type, 0), place);
        material->SetTexture(property, picture);
        material->SetTextureScale(property, {place.mScaling.x, place.mScaling.y});
        material->SetTextureOffset(property, {place.mTranslation.x, place.mTranslation.y});
        // What the report names, the application paints anew: a relief alone would cost the material its colour.
        if (!material->MainTexture()) return;
        // The JSON library throws when it dumps text that isn't valid UTF-8, hence the conversion
        // of the model's own name. The ending follows from the alpha: ".png" for a picture with
        // holes, else ".jpg".
        slots_[material->name][slot] = {{"filename", picture->name + (picture->hasAlpha ? ".png" : ".jpg")},
                                        {"renamedFrom", MakeValidUtf8(name.C_Str())},
                                        {"opacity", picture->hasAlpha && !isOpaque},
                                        {"u_offset", place.mTranslation.x},
                                        {"v_offset", place.mTranslation.y},
                                        {"u_tiling", place.mScaling.x},
                                        {"v_tiling", place.mScaling.y}};
    };
    // The diffuse picture goes first, because a bump is reported only when the main texture is
    // already there.
    take(aiTextureType_DIFFUSE, "_MainTex", "diffuse");
    take(aiTextureType_NORMALS, "_BumpMap", "bump");
    // A picture takes the place of the material's colour, of which only alpha remains. Holes turn
    // even a Transparent material into a Cutout.
    if (const auto picture = material->MainTexture()) {
        material->SetMainColor({1, 1, 1, alpha});
        if (picture->hasAlpha && !isOpaque) material->SetBlendMode(Material::Blend::Cutout);
    }
    return material;
}

// Definitions list slots with commas between them, and letter case doesn't tell two apart.
std::string Conversion::FreeSlotName(std::string wanted) {
    // Without the cast, bytes of UTF-8 letters could be negative and pass for control characters.
    std::erase_if(wanted, [](char c) { return c == ',' || c == '(' || c == ')' || uint8_t(c) < ' '; });
    // Trimmed after the cut, which may itself leave a blank at the end.
    wanted = Trimmed(Characters(MakeValidUtf8(wanted), 0, 60));
    if (wanted.empty()) wanted = "material";
    std::string name = wanted;
    // The insertion both tests and reserves a name: "Oak", "oak" and "OAK" become "Oak", "oak_2"
    // and "OAK_3".
    for (int number = 2; !slotNames_.insert(ToLower(name)).second; ++number) name = Concat(wanted, "_", number);
    return name;
}

Ref<Texture> Conversion::ReadPicture(const std::string& name) {
    // Failures are remembered as null, so a missing picture is searched for only once.
    if (pictures_.contains(name)) return pictures_[name];
    if (pictures_.size() == kMostPictures)
        throw Unusable(Concat("The model has more than ", kMostPictures, " pictures."));
    std::string bytes;
    if (const aiTexture* inside = scene_->GetEmbeddedTexture(name.c_str())) {
        // A height of 0 marks a compressed file of mWidth bytes. Raw pixels leave `bytes` empty.
        if (inside->mHeight == 0) bytes.assign(reinterpret_cast<const char*>(inside->pcData), inside->mWidth);
    } else if (const Path file = files_.Find(name); !file.empty()) {
        bytes = ReadFile(file).value_or("");
    }
    const auto picture = Pictures::SizeOf(bytes).x > 0 ? Pictures::Decode(bytes, name) : nullptr;
    if (!picture || picture->IsEmpty()) return pictures_[name] = nullptr;
    if (std::max(picture->Width(), picture->Height()) > kLargePicture)
        document::TextureUtils::Shrink(*picture, std::min(picture->Width(), kLargePicture),
                                       std::min(picture->Height(), kLargePicture));
    // The number is the count of names seen before, failed ones included: after one picture and
    // one missing, the next ends in "_2". Numbers may skip but don't repeat.
    picture->name = Concat(id_, "_", pictures_.size());
    picture->hasAlpha = HasHoles(*picture);
    return pictures_[name] = picture;
}

}  // namespace backend
