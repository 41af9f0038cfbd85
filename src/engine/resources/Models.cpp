/*
 * Turns binary glTF files into the engine's assets and back. Reading goes from the bottom up,
 * pictures, materials, meshes and then nodes, because these refer by index to lists made before
 * them. Writing starts at the nodes and adds a mesh, material or picture when it is first needed,
 * remembering its index. Both directions apply the same conversions: x is mirrored, v is turned
 * round, and colours change between linear and screen values. Problems are thrown as exceptions,
 * which Load and Save turn into a logged error and an empty result.
 */
#include "engine/resources/Models.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <sstream>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Renderers.h"

// Pictures are decoded here, and no file names another one, so the library gets neither a decoder nor the disk.
#define TINYGLTF_IMPLEMENTATION
#define TINYGLTF_NO_STB_IMAGE
#define TINYGLTF_NO_STB_IMAGE_WRITE
#define TINYGLTF_NO_EXTERNAL_IMAGE
#define TINYGLTF_NO_FS
#include <tiny_gltf.h>

namespace engine {

namespace {

using Value = tinygltf::Value;

// ---- The two worlds --------------------------------------------------------------------------------------------

Vec3 Mirrored(Vec3 v) { return {-v.x, v.y, v.z}; }
// A mirror image keeps turns around x and reverses those around y and z, so y and z change sign
// while w and x stay. Doing it twice gives back the original, so reading and writing share it.
Quat Mirrored(Quat q) { return {q.w, q.x, -q.y, -q.z}; }

// glTF's colours are linear; ours are as a screen shows them.
float ToLinear(float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); }
// The inverse of ToLinear: 0.5 on the screen is about 0.214 linear, and 0.214 comes back as 0.5.
// Alpha goes through neither of them.
float FromLinear(float c) { return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f; }

constexpr const char* kTransform = "KHR_texture_transform";
// Blend::Transparent has no glTF mode of its own: it is written as BLEND, with a note in the
// extras that tells it from Fade.
constexpr std::pair<Material::Blend, const char*> kAlphaModes[] = {
    {Material::Blend::Opaque, "OPAQUE"}, {Material::Blend::Cutout, "MASK"}, {Material::Blend::Fade, "BLEND"}};

// ---- Reading ---------------------------------------------------------------------------------------------------

// What is wrong with a file; ends the reading.
struct Damaged : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Takes a plain literal, so that a passed check builds no string; this matters in the loops over
// points and corners.
void Require(bool condition, const char* otherwise) {
    if (!condition) throw Damaged(otherwise);
}

// Reads one file and is then used up: its lists, totals and visited nodes are never reset, so Load
// makes a new reader for each file.
class ModelReader {
public:
    std::vector<Asset> Read(std::string_view file) {
        CheckJson(file);
        tinygltf::TinyGLTF reader;
        // Keeps what stands inside the JSON itself; the others are read from their part of the file.
        reader.SetImageLoader(
            [](tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes, int size,
               void*) {
                if (image->bufferView == -1) image->image.assign(bytes, bytes + size);
                // Accepts anything: ReadImage looks at the bytes later and decides then whether
                // they are a picture.
                return true;
            },
            nullptr);
        std::string error, warning;
        if (!reader.LoadBinaryFromMemory(&file_, &error, &warning, reinterpret_cast<const unsigned char*>(file.data()),
                                         unsigned(file.size())))
            throw Damaged(Trimmed(error));

        // The lists keep the file's numbering, so a picture that can't be had stays in images_ as
        // null instead of being left out.
        for (size_t i = 0; i < file_.images.size(); i++) images_.push_back(ReadImage(file_.images[i]));
        for (const auto& material : file_.materials) materials_.push_back(ReadMaterial(material));
        for (const auto& mesh : file_.meshes) meshes_.push_back(ReadMesh(mesh));
        std::vector<Asset> assets;
        try {
            for (const auto& scene : file_.scenes) {
                // A scene with one node gives that node itself as the model, under the node's
                // name. With none or several, an object named after the scene holds them, and it
                // is in `assets` before its children are read.
                const bool isOne = scene.nodes.size() == 1;
                auto root = isOne ? ReadNode(scene.nodes[0], nullptr, 0) : SceneObject::Create(scene.name);
                root->LeaveScene();
                assets.push_back({root->Name(), root});
                if (!isOne)
                    for (const int node : scene.nodes) ReadNode(node, root.Get(), 0);
            }
        } catch (...) {
            // Models already in the list, and a lone root that failed halfway and isn't in it yet,
            // are destroyed before the error goes on to Load.
            for (const Asset& asset : assets) asset.object->Destroy();
            if (unfinished_) unfinished_->Destroy();
            throw;
        }
        for (size_t i = 0; i < images_.size(); i++) {
            const std::string& name = file_.images[i].name;
            // A picture that was found becomes an asset of its own, even when only a material uses
            // it.
            if (images_[i]) assets.push_back({name.empty() ? images_[i]->name : name, images_[i]});
        }
        if (const Value& extras = file_.extras; extras.Has("texts") && extras.Get("texts").IsArray())
            for (size_t i = 0; i < extras.Get("texts").ArrayLen(); i++) {
                const Value& text = extras.Get("texts").Get(int(i));
                assets.push_back({TextOf(text, "name"), Make<TextAsset>(TextOf(text, "text"))});
            }
        // Fails only while no object has been made, so it can stand outside the try block.
        Require(!assets.empty(), "nothing is in it");
        return assets;
    }

private:
    static constexpr int kDeepest = 64;
    static constexpr size_t kMostValues = 60'000'000;

    // The library calls itself for each level of nesting, and copies the whole file for each buffer.
    static void CheckJson(std::string_view file) {
        // Twenty bytes are the file's header of 12 and the first chunk's header of 8. The upper
        // limit also keeps the size within the `unsigned` that the library is given.
        Require(file.size() >= 20 && file.starts_with("glTF") && file.size() < 1u << 30, "it is no binary glTF file");
        uint32_t length = 0;
        std::memcpy(&length, file.data() + 12, 4);
        // A length that goes past the end is cut by substr, and the parser then fails if the JSON
        // isn't whole. The callback throws from inside the parser, which so stops at the first
        // level that is too deep.
        const auto json = nlohmann::json::parse(file.substr(20, length), [](int depth, auto, auto&) {
            Require(depth <= kDeepest, "it is nested too deeply");
            return true;
        });
        Require(json.is_object() && (!json.contains("buffers") || json["buffers"].size() <= 1),
                "it has several buffers");
    }

    static std::string TextOf(const Value& value, const char* key) {
        return value.Has(key) && value.Get(key).IsString() ? value.Get(key).Get<std::string>() : "";
    }
    // Gives an empty list when the key is absent or holds no list or an empty one; the callers
    // then keep a default. Otherwise there are exactly `count` numbers.
    static std::vector<float> NumbersOf(const Value& value, const char* key, size_t count) {
        std::vector<float> numbers;
        if (value.Has(key))
            for (size_t i = 0; i < value.Get(key).ArrayLen(); i++)
                numbers.push_back(float(value.Get(key).Get(int(i)).GetNumberAsDouble()));
        Require(numbers.empty() || numbers.size() == count, "a list of numbers has the wrong length");
        return numbers;
    }
    template <class T>
    static const T& At(const std::vector<T>& list, int index) {
        // The library marks an absent reference with -1, which fails here. Where a reference is
        // optional, the caller has to test it first.
        Require(index >= 0 && size_t(index) < list.size(), "it refers to a part that isn't there");
        return list[size_t(index)];
    }

    // The result points into the buffer in file_, so it lasts only while that buffer stays as it
    // is.
    std::string_view Part(int viewIndex) const {
        const auto& view = At(file_.bufferViews, viewIndex);
        const auto& data = At(file_.buffers, view.buffer).data;
        // Subtracts instead of adding, as offset plus length could overflow and look small.
        Require(view.byteOffset <= data.size() && view.byteLength <= data.size() - view.byteOffset,
                "a part ends behind the file");
        return {reinterpret_cast<const char*>(data.data()) + view.byteOffset, view.byteLength};
    }

    Ref<Texture> ReadImage(const tinygltf::Image& image) {
        if (!image.uri.empty()) {
            // A plus is escaped first, so that it comes out as a plus even where unescaping takes
            // + for a space.
            const std::string path = UriUnescaped(Replaced(image.uri, "+", "%2B"));
            auto texture = Pictures::Packaged(path);
            // A picture that the package lacks is no damage: the model still loads, and its
            // materials go without that texture.
            if (!texture)
                Log::Warning(Concat("A model asks for the picture ", path, ", which the package doesn't hold"));
            return texture;
        }
        const std::string_view bytes =
            image.bufferView >= 0
                ? Part(image.bufferView)
                : std::string_view(reinterpret_cast<const char*>(image.image.data()), image.image.size());
        const Vec2 size = Pictures::SizeOf(bytes);
        // The total over all pictures inside the file is checked before Decode, so a small file
        // that unfolds into a huge picture is refused before its pixels take memory. Pictures from
        // the package don't count.
        pixels_ += double(size.x) * double(size.y);
        Require(pixels_ <= Pictures::kMostPixels, "its pictures are too large");
        auto texture = Pictures::Decode(bytes, image.name);
        // An empty result counts as a missing picture, not as a damaged file.
        return texture->IsEmpty() ? nullptr : texture;
    }

    template <class Info>
    void ReadTexture(Material& material, const char* property, const Info& info) {
        if (info.index < 0) return;
        const Ref<Texture>& texture = At(images_, At(file_.textures, info.index).source);
        if (!texture) return;
        // A normal map holds directions, not colours. The mark is on the texture itself, so other
        // materials with the same picture see it too.
        if (std::string_view(property) == "_BumpMap") texture->isLinear = true;
        material.SetTexture(property, texture);
        const auto transform = info.extensions.find(kTransform);
        if (transform == info.extensions.end()) return;
        // With scale s and offset o, s * v + o from the top becomes s * v + (1 - s - o) from the
        // bottom. Scale 2 and offset 0.25 give 1 - 2 - 0.25 = -1.25. A missing offset counts as 0.
        const auto scale = NumbersOf(transform->second, "scale", 2), offset = NumbersOf(transform->second, "offset", 2);
        const Vec2 by = scale.empty() ? Vec2(1) : Vec2(scale[0], scale[1]);
        material.SetTextureScale(property, by);
        // There v counts from the top, here from the bottom.
        material.SetTextureOffset(property, offset.empty() ? Vec2(0, 1 - by.y) : Vec2(offset[0], 1 - by.y - offset[1]));
    }

    Ref<Material> ReadMaterial(const tinygltf::Material& from) {
        const std::string shader = TextOf(from.extras, "shader");
        // A shader named in the extras wins if the engine knows it; otherwise doubleSided chooses
        // between the two standard ones.
        auto material = Make<Material>(Material::IsShader(shader) ? shader
                                       : from.doubleSided         ? "StandardDoubleSide"
                                                                  : "Standard");
        material->name = from.name;
        const auto& surface = from.pbrMetallicRoughness;
        if (const auto& c = surface.baseColorFactor; c.size() == 4)
            material->SetMainColor(
                {FromLinear(float(c[0])), FromLinear(float(c[1])), FromLinear(float(c[2])), float(c[3])});
        material->SetFloat("_Metallic", float(surface.metallicFactor));
        // Glossiness is roughness counted from the other end: 0.3 becomes 0.7.
        material->SetFloat("_Glossiness", 1 - float(surface.roughnessFactor));
        ReadTexture(*material, "_MainTex", surface.baseColorTexture);
        ReadTexture(*material, "_BumpMap", from.normalTexture);
        ReadTexture(*material, "_OcclusionMap", from.occlusionTexture);
        // Black means no glow, so it leaves the keyword off.
        if (const auto& c = from.emissiveFactor; c.size() == 3 && c[0] + c[1] + c[2] > 0) {
            material->SetColor("_EmissionColor",
                               {FromLinear(float(c[0])), FromLinear(float(c[1])), FromLinear(float(c[2]))});
            material->SetKeyword("_EMISSION", true);
        }
        for (const auto& [blend, mode] : kAlphaModes)
            if (from.alphaMode == mode) material->SetBlendMode(blend);
        // Has to follow the loop, because such a material also says BLEND, which has just set
        // Fade. The cutoff comes last, once the mode is settled.
        if (TextOf(from.extras, "blend") == "transparent") material->SetBlendMode(Material::Blend::Transparent);
        if (material->BlendMode() == Material::Blend::Cutout) material->SetFloat("_Cutoff", float(from.alphaCutoff));
        return material;
    }

    // `width` numbers for each element, whole ones taken as shares where the file says so.
    template <class T>
    std::vector<T> ReadNumbers(int accessorIndex, int width) {
        const auto& accessor = At(file_.accessors, accessorIndex);
        const std::string_view part = Part(accessor.bufferView);
        const int stride = accessor.ByteStride(At(file_.bufferViews, accessor.bufferView));
        const int size = tinygltf::GetComponentSizeInBytes(uint32_t(accessor.componentType));
        Require(tinygltf::GetNumComponentsInType(uint32_t(accessor.type)) == width && stride > 0 && size > 0 &&
                    !accessor.sparse.isSparse,
                "a list has an unknown form");
        // Counts each use of a list, not each list once: meshes that refer to the same long list
        // still get numbers of their own.
        values_ += accessor.count * size_t(width);
        // An element takes at least one byte, so there can't be more elements than bytes. With the
        // count bounded like this, the products in the next check can't overflow.
        Require(accessor.count <= part.size() && values_ <= kMostValues, "a list is too long");
        // The last element needs only its own bytes, not a whole stride: 3 points of 12 bytes at a
        // stride of 32 need 2 * 32 + 12 = 76 bytes. An empty list reads nothing, so its offset
        // doesn't matter.
        Require(accessor.count == 0 ||
                    (accessor.byteOffset <= part.size() &&
                     (accessor.count - 1) * size_t(stride) + size_t(width * size) <= part.size() - accessor.byteOffset),
                "a list ends behind its part");
        std::vector<T> numbers;
        numbers.reserve(accessor.count * size_t(width));
        // The first argument only tells the stored type; its value is ignored. `whole` is the
        // number that stands for 1.
        const auto read = [&]<class Stored>(Stored, double whole) {
            for (size_t i = 0; i < accessor.count; i++)
                for (int j = 0; j < width; j++) {
                    // Copied byte by byte, since the list may start at an address that doesn't
                    // suit its type.
                    Stored stored;
                    std::memcpy(&stored, part.data() + accessor.byteOffset + i * size_t(stride) + size_t(j * size),
                                sizeof stored);
                    // As shares, a byte of 255 becomes 1 and one of 51 becomes 0.2; without the
                    // flag they stay 255 and 51.
                    numbers.push_back(accessor.normalized ? T(double(stored) / whole) : T(stored));
                }
        };
        switch (accessor.componentType) {
            case TINYGLTF_COMPONENT_TYPE_FLOAT:
                // Corner indices are read as whole numbers, so a list of floats is refused for
                // them.
                Require(std::is_floating_point_v<T>, "a list has an unknown form");
                read(float(), 1);
                break;
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: read(uint8_t(), 255); break;
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: read(uint16_t(), 65535); break;
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: read(uint32_t(), 4294967295.); break;
            default: throw Damaged("a list has an unknown form");
        }
        return numbers;
    }

    // Leaves `to` empty when the attribute is absent. A count of 0 accepts any length: that is for
    // the positions, whose number then binds the other lists.
    template <class Element, class Convert>
    void ReadPoints(const tinygltf::Primitive& from, const char* attribute, std::vector<Element>& to, size_t count,
                    Convert convert) {
        const auto found = from.attributes.find(attribute);
        if (found == from.attributes.end()) return;
        constexpr int width = Element::length();
        const auto numbers = ReadNumbers<float>(found->second, width);
        Require(count == 0 || numbers.size() == count * width, "its lists differ in length");
        for (size_t i = 0; i < numbers.size(); i += width) {
            Element element;
            for (int j = 0; j < width; j++) {
                // Also false for what is no number.
                Require(std::abs(numbers[i + size_t(j)]) < 1e6f, "a point lies nowhere");
                element[j] = numbers[i + size_t(j)];
            }
            to.push_back(convert(element));
        }
    }

    struct MeshAndMaterials {
        Ref<Mesh> mesh;
        // The material at an index belongs to the mesh part at the same index, so the two lists
        // must grow together.
        std::vector<Ref<Material>> materials;
    };

    MeshAndMaterials ReadMesh(const tinygltf::Mesh& from) {
        MeshAndMaterials result{Make<Mesh>()};
        Mesh& mesh = *result.mesh;
        mesh.name = from.name;
        mesh.parts.clear();
        const std::map<std::string, int>* attributes = nullptr;  // of the part before
        size_t first = 0;
        for (const auto& primitive : from.primitives) {
            // A mode of -1 is one that was never set, and glTF's default is triangles. Lines and
            // points are skipped together with their material, which keeps parts and materials in
            // step.
            if (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1) continue;
            // Neighbouring parts with equal attributes share one set of points, as WriteMesh makes
            // them. `first` is where the current set begins in the mesh.
            if (!attributes || *attributes != primitive.attributes) {
                attributes = &primitive.attributes;
                first = mesh.positions.size();
                Mesh points;
                ReadPoints(primitive, "POSITION", points.positions, 0, [](Vec3 v) { return Mirrored(v); });
                const size_t count = points.positions.size();
                Require(count > 0, "a mesh has no points");
                ReadPoints(primitive, "NORMAL", points.normals, count, [](Vec3 v) { return Mirrored(v); });
                ReadPoints(primitive, "TEXCOORD_0", points.uvs, count, [](Vec2 v) { return Vec2(v.x, 1 - v.y); });
                // Mirroring reverses the cross product of normal and tangent, so w, the sign of
                // the third axis, changes as well.
                ReadPoints(primitive, "TANGENT", points.tangents, count,
                           [](Vec4 v) { return Vec4(-v.x, v.y, v.z, -v.w); });
                // A list that no part has stays empty. Once one part has it, the others are filled
                // up with default values: 100 points without uvs and then 50 with them make 150
                // entries, the first 100 of them filler. So each list that exists is as long as
                // the positions.
                const auto append = [&](auto& all, const auto& added) {
                    if (added.empty() && all.empty()) return;
                    all.resize(first);  // where some parts have them and others don't
                    all.insert(all.end(), added.begin(), added.end());
                    all.resize(first + count);
                };
                append(mesh.positions, points.positions), append(mesh.normals, points.normals);
                append(mesh.uvs, points.uvs), append(mesh.tangents, points.tangents);
            }
            std::vector<uint32_t> corners;
            if (primitive.indices >= 0) {
                corners = ReadNumbers<uint32_t>(primitive.indices, 1);
            } else {
                // Without indices, every three points in a row are a triangle.
                for (size_t i = first; i < mesh.positions.size(); i++) corners.push_back(uint32_t(i - first));
            }
            Require(corners.size() % 3 == 0, "a triangle isn't whole");
            for (uint32_t& corner : corners) {
                // Checked before `first` is added, so that a corner can't reach into another set
                // of points. In a set that starts at 100, corner 5 becomes 105.
                Require(corner < mesh.positions.size() - first, "a triangle has a corner that isn't there");
                corner += uint32_t(first);
            }
            // Mirroring turns a triangle's front to the back; swapping two corners, (0, 1, 2) to
            // (0, 2, 1), turns it round again. The loop relies on the check above that all
            // triangles are whole.
            for (size_t i = 0; i < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
            mesh.parts.push_back(std::move(corners));
            result.materials.push_back(primitive.material >= 0 ? At(materials_, primitive.material) : Make<Material>());
        }
        if (mesh.normals.empty()) mesh.RecalculateNormals();
        mesh.Changed();
        return result;
    }

    Ref<SceneObject> ReadNode(int index, SceneObject* parent, int depth) {
        const auto& node = At(file_.nodes, index);
        // A node may be read once in the whole file. That ends loops, and it also refuses a node
        // with two parents or in two scenes. The depth limits how often this method calls itself.
        Require(depth < kDeepest && read_.insert(index).second, "a part is inside itself");
        auto object = SceneObject::Create(node.name, parent);
        // Set before anything below can throw, so that Read can reach a root that isn't finished.
        if (!parent) unfinished_ = object;

        // Gives `missing` for an absent list. Numbers of a million or more are refused, and so is
        // NaN, which fails the comparison.
        const auto numbers = [](const std::vector<double>& from, size_t count, std::vector<double> missing) {
            Require(from.empty() || from.size() == count, "a list of numbers has the wrong length");
            for (const double number : from) Require(std::abs(number) < 1e6, "a part lies nowhere");
            return from.empty() ? missing : from;
        };
        const auto p = numbers(node.translation, 3, {0, 0, 0}), r = numbers(node.rotation, 4, {0, 0, 0, 1}),
                   s = numbers(node.scale, 3, {1, 1, 1});
        Vec3 position(p[0], p[1], p[2]), scale(s[0], s[1], s[2]);
        // The file lists x, y, z, w, while this constructor takes w first.
        Quat rotation(glm::dquat(r[3], r[0], r[1], r[2]));
        // A matrix replaces the three values above. Its first three columns are the turned and
        // scaled axes: their lengths are the scale, and what is left after dividing by it is the
        // turn. The fourth column is the position.
        if (const auto m = numbers(node.matrix, 16, {}); !m.empty()) {
            glm::mat3 turn;
            for (int column = 0; column < 3; column++) {
                turn[column] = Vec3(m[size_t(column) * 4], m[size_t(column) * 4 + 1], m[size_t(column) * 4 + 2]);
                scale[column] = glm::length(turn[column]);
            }
            // No turn can mirror, so the mirroring goes into the scale of x. Columns (-2, 0, 0),
            // (0, 1, 0), (0, 0, 1) have the determinant -2; the scale becomes (-2, 1, 1), and
            // dividing by it leaves the axes unturned.
            if (glm::determinant(turn) < 0) scale.x = -scale.x;
            // An axis that is flattened to length 0 stays as it is, since dividing by 0 would give
            // NaN.
            for (int column = 0; column < 3; column++)
                if (scale[column] != 0) turn[column] /= scale[column];
            position = Vec3(m[12], m[13], m[14]), rotation = glm::quat_cast(turn);
        }
        // Four zeros are no rotation. The comparison is false for NaN too.
        Require(glm::length(rotation) > 0.1f, "a part has no direction");
        object->SetLocalPosition(Mirrored(position));
        object->SetLocalRotation(Mirrored(rotation));
        // The scale runs along the object's own axes, so it is the same in the mirror image.
        object->SetLocalScale(scale);

        if (node.mesh >= 0) {
            // Nodes that name the same mesh share one Mesh object and its materials.
            const auto& [mesh, materials] = At(meshes_, node.mesh);
            object->Add<MeshRenderer>(mesh, nullptr)->SetSharedMaterials(materials);
        }
        if (node.extras.Has("light")) {
            const Value& from = node.extras.Get("light");
            auto* light = object->Add<Light>();
            if (const auto c = NumbersOf(from, "color", 3); !c.empty()) light->color = {c[0], c[1], c[2]};
            // The intensity comes first and the range second, in the order in which WriteNode puts
            // them.
            if (const auto c = NumbersOf(from, "strength", 2); !c.empty()) light->intensity = c[0], light->range = c[1];
        }
        // Only the presence of the key counts, not its value; WriteNode leaves it out for active
        // objects.
        if (node.extras.Has("inactive")) object->SetActive(false);
        for (const int child : node.children) ReadNode(child, object.Get(), depth + 1);
        return object;
    }

    tinygltf::Model file_;
    std::vector<Ref<Texture>> images_;
    std::vector<Ref<Material>> materials_;
    std::vector<MeshAndMaterials> meshes_;
    std::set<int> read_;
    Ref<SceneObject> unfinished_;
    // This total and the next run over the whole file, so that many small parts can't pass a limit
    // together that one large part would fail.
    double pixels_ = 0;
    size_t values_ = 0;
};

// ---- Writing ---------------------------------------------------------------------------------------------------

Value ToValue(std::initializer_list<float> numbers) {
    Value::Array list;
    for (const float number : numbers) list.emplace_back(double(number));
    return Value(std::move(list));
}

// Builds one file and is then used up. A part gets its index when it is added to its list, and
// others refer to it from then on, so the lists may only grow.
class ModelWriter {
public:
    std::string Write(const std::vector<Asset>& assets) {
        file_.asset.version = "2.0";
        file_.buffers.emplace_back();
        Value::Array texts;
        for (const Asset& asset : assets) {
            if (const auto object = asset.object.As<SceneObject>()) {
                tinygltf::Scene scene;
                scene.name = asset.name;
                scene.nodes = {WriteNode(*object, asset.name)};
                file_.scenes.push_back(std::move(scene));
            } else if (const auto texture = asset.object.As<Texture>()) {
                // A texture that a model uses as well is written once; the asset's name then
                // replaces the picture's own.
                file_.images[size_t(WriteImage(texture))].name = asset.name;
            } else if (const auto text = asset.object.As<TextAsset>()) {
                texts.emplace_back(Value::Object{{"name", Value(asset.name)}, {"text", Value(text->text)}});
            } else {
                throw Damaged(Concat(asset.name, " is nothing that a model file can hold"));
            }
        }
        if (!texts.empty()) file_.extras = Value(Value::Object{{"texts", Value(std::move(texts))}});
        if (!file_.scenes.empty()) file_.defaultScene = 0;
        // Must wait until everything is written, as WritePart adds to buffers[0]. A file with
        // nothing but texts, for example, ends up without a buffer.
        if (file_.buffers[0].data.empty()) file_.buffers.clear();
        std::ostringstream stream;
        tinygltf::TinyGLTF().WriteGltfSceneToStream(&file_, stream, false, true);
        return std::move(stream).str();
    }

private:
    int WritePart(const void* data, size_t size, int target) {
        auto& bytes = file_.buffers[0].data;
        // Pads to the next multiple of 4, because glTF wants 4-byte numbers aligned: after 5
        // bytes, the next part starts at 8. The offset is taken after the padding and before the
        // new bytes.
        bytes.resize((bytes.size() + 3) / 4 * 4);
        tinygltf::BufferView view;
        view.buffer = 0, view.byteOffset = bytes.size(), view.byteLength = size, view.target = target;
        bytes.insert(bytes.end(), static_cast<const uint8_t*>(data), static_cast<const uint8_t*>(data) + size);
        file_.bufferViews.push_back(std::move(view));
        return int(file_.bufferViews.size()) - 1;
    }

    template <class T>
    int WriteList(const std::vector<T>& list, int type, int componentType, int target) {
        tinygltf::Accessor accessor;
        // The elements go in just as they lie in memory, so T must consist of its numbers alone,
        // without gaps between them.
        accessor.bufferView = WritePart(list.data(), list.size() * sizeof(T), target);
        accessor.type = type, accessor.componentType = componentType, accessor.count = list.size();
        file_.accessors.push_back(std::move(accessor));
        return int(file_.accessors.size()) - 1;
    }

    template <class T, class Convert>
    void WritePoints(tinygltf::Primitive& to, const char* attribute, const std::vector<T>& list, Convert convert) {
        if (list.empty()) return;
        std::vector<T> converted;
        for (const T& element : list) converted.push_back(convert(element));
        // The library's codes for vectors of two, three and four numbers are 2, 3 and 4, so the
        // length serves as the type.
        to.attributes[attribute] =
            WriteList(converted, int(T::length()), TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TARGET_ARRAY_BUFFER);
    }

    int WriteImage(const Ref<Texture>& texture) {
        // What is written already is recognised by its address, here and for materials and meshes,
        // so the objects have to stay alive until Write is done.
        if (const auto known = images_.find(texture.Get()); known != images_.end()) return known->second;
        tinygltf::Image image;
        image.name = texture->name;
        // A name with a slash is taken for a path in the package: no pixels are written, and
        // ReadImage looks the path up again. "rooms/wall" gives a picture named "wall" with the
        // URI "rooms/wall". The parts are escaped one by one, so that the slashes between them
        // remain.
        if (const size_t slash = image.name.rfind('/'); slash != std::string::npos) {
            image.name.erase(0, slash + 1);
            for (const auto& part : Split(texture->name, "/"))
                image.uri += (image.uri.empty() ? "" : "/") + UriEscaped(part);
        } else {
            // Alpha needs PNG, as JPEG has none. Pictures without alpha go through JPEG and so
            // don't come back with exactly the same pixels.
            const std::string bytes =
                texture->hasAlpha ? Pictures::EncodePng(*texture) : Pictures::EncodeJpeg(*texture);
            Require(!bytes.empty(), "a picture has neither pixels nor a path");
            image.mimeType = texture->hasAlpha ? "image/png" : "image/jpeg";
            image.bufferView = WritePart(bytes.data(), bytes.size(), 0);
        }
        file_.images.push_back(std::move(image));
        return images_[texture.Get()] = int(file_.images.size()) - 1;
    }

    template <class Info>
    void WriteTexture(const Material& material, const char* property, Info& info) {
        const auto texture = material.GetTexture(property);
        if (!texture) return;
        info.index = int(file_.textures.size());
        // Each use gets a texture entry of its own, while the picture behind it is shared.
        file_.textures.emplace_back().source = WriteImage(texture);
        const Vec2 scale = material.TextureScale(property), offset = material.TextureOffset(property);
        if (scale == Vec2(1) && offset == Vec2(0)) return;
        // The same formula as in ReadTexture, which undoes itself: scale 2 and offset -1.25 give 1
        // - 2 + 1.25 = 0.25.
        info.extensions[kTransform] = Value(Value::Object{{"scale", ToValue({scale.x, scale.y})},
                                                          {"offset", ToValue({offset.x, 1 - scale.y - offset.y})}});
        // No other extension is ever listed, so an empty list means that this one is still
        // missing. With a second extension the test would have to look for the name.
        if (file_.extensionsUsed.empty()) file_.extensionsUsed.push_back(kTransform);
    }

    int WriteMaterial(const Ref<Material>& from) {
        if (const auto known = materials_.find(from.Get()); known != materials_.end()) return known->second;
        tinygltf::Material to;
        to.name = from->name;
        const Color color = from->MainColor();
        auto& surface = to.pbrMetallicRoughness;
        surface.baseColorFactor = {ToLinear(color.r), ToLinear(color.g), ToLinear(color.b), color.a};
        surface.metallicFactor = from->GetFloat("_Metallic");
        surface.roughnessFactor = 1 - from->GetFloat("_Glossiness", 0.5f);
        WriteTexture(*from, "_MainTex", surface.baseColorTexture);
        WriteTexture(*from, "_BumpMap", to.normalTexture);
        WriteTexture(*from, "_OcclusionMap", to.occlusionTexture);
        // The colour counts only while the keyword is on. ReadMaterial turns the keyword on again
        // for a colour that isn't black.
        if (const Color glow = from->GetColor("_EmissionColor"); from->HasKeyword("_EMISSION"))
            to.emissiveFactor = {ToLinear(glow.r), ToLinear(glow.g), ToLinear(glow.b)};
        // From this name ReadMaterial gets the same shader back; doubleSided alone could only tell
        // two of them apart.
        Value::Object extras{{"shader", Value(from->Shader())}};
        const auto blend = from->BlendMode();
        // Remains for a blend mode that the table doesn't hold.
        to.alphaMode = "BLEND";
        for (const auto& [ours, mode] : kAlphaModes)
            if (blend == ours) to.alphaMode = mode;
        if (blend == Material::Blend::Transparent) extras["blend"] = Value(std::string("transparent"));
        if (blend == Material::Blend::Cutout) to.alphaCutoff = from->GetFloat("_Cutoff", 0.5f);
        to.doubleSided = from->Shader() == "StandardDoubleSide";
        to.extras = Value(std::move(extras));
        file_.materials.push_back(std::move(to));
        return materials_[from.Get()] = int(file_.materials.size()) - 1;
    }

    int WriteMesh(const Mesh& mesh, const std::vector<Ref<Material>>& materials) {
        // In glTF a mesh carries its materials. The same mesh with other materials, or with the
        // same ones in another order, is therefore written again as a mesh of its own.
        std::vector<const void*> key{&mesh};
        for (const auto& material : materials) key.push_back(material.Get());
        if (const auto known = meshes_.find(key); known != meshes_.end()) return known->second;
        tinygltf::Mesh to;
        to.name = mesh.name;
        tinygltf::Primitive points;
        points.mode = TINYGLTF_MODE_TRIANGLES;
        WritePoints(points, "POSITION", mesh.positions, [](Vec3 v) { return Mirrored(v); });
        WritePoints(points, "NORMAL", mesh.normals, [](Vec3 v) { return Mirrored(v); });
        WritePoints(points, "TEXCOORD_0", mesh.uvs, [](Vec2 v) { return Vec2(v.x, 1 - v.y); });
        WritePoints(points, "TANGENT", mesh.tangents, [](Vec4 v) { return Vec4(-v.x, v.y, v.z, -v.w); });
        // glTF demands the bounds of the positions. They are those of the mirrored points: x from
        // -1 to 3 becomes -3 to 1.
        if (!mesh.positions.empty()) {
            Box bounds;
            for (const Vec3 position : mesh.positions) bounds.Grow(Mirrored(position));
            auto& accessor = file_.accessors[size_t(points.attributes["POSITION"])];
            accessor.minValues = {bounds.min.x, bounds.min.y, bounds.min.z};
            accessor.maxValues = {bounds.max.x, bounds.max.y, bounds.max.z};
        }
        for (size_t part = 0; part < mesh.parts.size(); part++) {
            auto corners = mesh.parts[part];
            if (corners.empty()) continue;
            // Undoes the swap in ReadMesh. It works on a copy, so the mesh itself stays unchanged.
            for (size_t i = 0; i + 2 < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
            // The parts all refer to the same lists of points, and ReadMesh knows them as one set
            // by their equal attributes.
            tinygltf::Primitive primitive = points;
            primitive.indices = WriteList(corners, TINYGLTF_TYPE_SCALAR, TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT,
                                          TINYGLTF_TARGET_ELEMENT_ARRAY_BUFFER);
            // Without a material the index stays -1, for which ReadMesh makes a new one.
            if (part < materials.size() && materials[part]) primitive.material = WriteMaterial(materials[part]);
            to.primitives.push_back(std::move(primitive));
        }
        // A mesh without triangles gives -1, which in a node means that it has no mesh.
        if (to.primitives.empty()) return -1;
        file_.meshes.push_back(std::move(to));
        return meshes_[key] = int(file_.meshes.size()) - 1;
    }

    // The name is handed in because a model's root is saved under the name of its asset, which may
    // differ from the object's.
    int WriteNode(const SceneObject& object, const std::string& name) {
        tinygltf::Node node;
        node.name = name;
        const Vec3 p = Mirrored(object.LocalPosition()), s = object.LocalScale();
        const Quat r = Mirrored(object.LocalRotation());
        // Position, turn and scale are left out where they equal glTF's defaults, which ReadNode
        // fills in again.
        if (p != Vec3(0)) node.translation = {p.x, p.y, p.z};
        if (r != kNoTurn) node.rotation = {r.x, r.y, r.z, r.w};
        if (s != Vec3(1)) node.scale = {s.x, s.y, s.z};
        if (const auto* renderer = object.Get<MeshRenderer>(); renderer && renderer->SharedMesh())
            node.mesh = WriteMesh(*renderer->SharedMesh(), renderer->SharedMaterials());
        Value::Object extras;
        if (const auto* light = object.Get<Light>())
            extras["light"] = Value(Value::Object{{"color", ToValue({light->color.r, light->color.g, light->color.b})},
                                                  {"strength", ToValue({light->intensity, light->range})}});
        if (!object.IsActive()) extras["inactive"] = Value(true);
        if (!extras.empty()) node.extras = Value(std::move(extras));
        // The children are added to the list before their parent, as it needs their indices; a
        // model's root so comes last. `node` is a local object because the list grows during these
        // calls.
        for (const auto& child : object.Children()) node.children.push_back(WriteNode(*child, child->Name()));
        file_.nodes.push_back(std::move(node));
        return int(file_.nodes.size()) - 1;
    }

    tinygltf::Model file_;
    std::map<const void*, int> images_, materials_;
    std::map<std::vector<const void*>, int> meshes_;
};

}  // namespace

// The models end with their bundle, so whoever still refers to one then holds a destroyed object.
void Bundle::OnDestroy() {
    for (const Asset& asset : assets_)
        if (const auto model = asset.object.As<SceneObject>()) model->Destroy();
}

// The name serves only the log. The catch takes in the JSON parser's own exceptions as well as
// Damaged; by then Read has destroyed the objects it had made.
Ref<Bundle> Models::Load(std::string_view file, std::string_view name) {
    try {
        return Make<Bundle>(ModelReader().Read(file));
    } catch (const std::exception& problem) {
        Log::Error(Concat("Can't read the model ", name, ": ", std::string(problem.what())));
        return nullptr;
    }
}

// An empty string means failure, for example an asset of an unknown kind or a picture that can't
// be encoded. The log names the first asset, since the file has no name here.
std::string Models::Save(const std::vector<Asset>& assets) {
    try {
        return ModelWriter().Write(assets);
    } catch (const std::exception& problem) {
        Log::Error(
            Concat("Can't write the model ", assets.empty() ? "" : assets[0].name, ": ", std::string(problem.what())));
        return "";
    }
}

}  // namespace engine
