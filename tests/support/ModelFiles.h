#pragma once

#include <map>
#include <string>

#include "engine/base/Files.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Pictures.h"

// Models as other programs write them.
namespace model_files {

using namespace engine;
using Files = std::map<std::string, std::string>;

inline std::string Zip(const Files& files) {
    const TemporaryFolder work;
    for (const auto& [name, bytes] : files) WriteFile(work / "files" / name, bytes);
    Archive::Pack(work / "files", work / "files.zip");
    return ReadFile(work / "files.zip").value_or("");
}

inline std::string Png(Color color) { return Pictures::EncodePng(*Texture::Of(color)); }

// A box between two corners, as lines of an OBJ file.
inline std::string ObjBox(Vec3 from, Vec3 to, const std::string& material) {
    std::string text = "usemtl " + material + "\n";
    for (int i = 0; i < 8; ++i)
        text += Concat("v ", (i & 1 ? to : from).x, " ", (i & 2 ? to : from).y, " ", (i & 4 ? to : from).z, "\n");
    for (const auto& face :
         {std::array{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}})
        text += Concat("f ", face[0] - 8, "/1 ", face[1] - 8, "/2 ", face[2] - 8, "/3 ", face[3] - 8, "/4\n");
    return text;
}

// A red top of 80 x 50 cm, with a picture, on a blue foot; 45 cm high, in centimetres and far from the origin.
inline Files ObjTable(const std::string& picture = "maps/top.png") {
    return {{"table.obj", "mtllib table.mtl\nvt 0 0\nvt 1 0\nvt 1 1\nvt 0 1\n" +
                              ObjBox({100, 40, 0}, {180, 45, 50}, "top") + ObjBox({130, 0, 15}, {150, 40, 35}, "foot")},
            {"table.mtl", "newmtl top\nKd 1 1 1\nmap_Kd " + picture + "\nnewmtl foot\nKd 0 0 1\n"},
            {"maps/top.png", Png({1, 0, 0})}};
}

// An upright green triangle, 1 m wide and 2 m high, whose right angle is at the smaller x, and one that lies 0.5 m
// deep.
inline std::string GltfSail(std::string bufferUri = "") {
    const float points[] = {0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, .5f, 1, 0, 0};
    if (bufferUri.empty())
        bufferUri =
            "data:application/octet-stream;base64," + ToBase64({reinterpret_cast<const char*>(points), sizeof points});
    return R"({"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}],
        "materials": [{"name": "cloth", "pbrMetallicRoughness": {"baseColorFactor": [0, 1, 0, 1], "metallicFactor": 0}}],
        "accessors": [{"bufferView": 0, "componentType": 5126, "count": 6, "type": "VEC3", "min": [0, 0, 0], "max": [1, 2, 0.5]}],
        "bufferViews": [{"buffer": 0, "byteLength": 72}], "buffers": [{"byteLength": 72, "uri": ")" +
           bufferUri + "\"}]}";
}

}  // namespace model_files
