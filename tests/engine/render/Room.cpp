/*
 * Builds a furnished room in which every piece is a box, with edges rounded where a radius is
 * given. Wood and cloth are computed from a repeatable hash, so the textures come out the same
 * each time. The constructor makes the root and the camera, Furnish fills the room through AddBox,
 * and the destructor takes down all that hangs on the root. The front and the right side stay
 * open, and the camera looks in from there.
 */
#include "engine/render/Room.h"

#include <algorithm>
#include <functional>

namespace engine {

namespace {

// Mixes two whole numbers into a value from 0 to 1, both included, the same for the same pair. The
// arithmetic is unsigned so that overflow wraps around; signed overflow would be undefined.
float Hash(int a, int b) {
    uint32_t h = uint32_t(a) * 374761393u + uint32_t(b) * 668265263u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xffff) / 65535.f;
}

// Blends the hashes of the four surrounding grid points, so the result stays within 0 and 1.
// std::floor is needed below zero: -.5 belongs to column -1 with u = .5, where a plain cast would
// give column 0.
float Noise(float x, float y) {
    const int column = int(std::floor(x)), row = int(std::floor(y));
    float u = x - float(column), v = y - float(row);
    // Flattens the blend at grid points so that no creases show: .25 becomes .0625 * 2.5 = .16,
    // while 0, .5 and 1 stay.
    u = u * u * (3 - 2 * u), v = v * v * (3 - 2 * v);
    return (Hash(column, row) * (1 - u) + Hash(column + 1, row) * u) * (1 - v) +
           (Hash(column, row + 1) * (1 - u) + Hash(column + 1, row + 1) * u) * v;
}

Ref<Texture> Paint(int size, const std::function<Color(int, int)>& color) {
    auto texture = Make<Texture>(size, size);
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++) texture->SetPixel(x, y, color(x, y));
    return texture;
}

}  // namespace

Ref<Texture> Room::Planks() {
    return Paint(1024, [](int x, int y) {
        // Eight planks of 128 rows, each shifted by its own amount and cut into two boards of 512.
        // With a shift of 500, x = 600 gives 1100, which wraps to 76 and so to board 0. Wrapping
        // at 1024, the texture's width, lets the joints meet when it repeats.
        const int plank = y / 128, shifted = x + int(Hash(plank, 7) * 1024), board = (shifted % 1024) / 512;
        const bool isJoint = y % 128 < 2 || shifted % 512 < 2;
        // x advances far more slowly than y, which draws the noise out into fibres: about 80
        // pixels long and 3 high in the first term. The plank number shifts x so that neighbours
        // differ.
        const float grain = Noise(float(x) * .012f + float(plank) * 37, float(y) * .35f) * .5f +
                            Noise(float(x) * .03f + float(plank) * 91, float(y) * .9f) * .3f;
        const float shade = isJoint ? .55f : (.90f + .10f * Hash(plank, board + 31)) * (.88f + .16f * grain);
        return Color(.80f * shade, .66f * shade, .50f * shade);
    });
}

Ref<Texture> Room::Weave() {
    return Paint(256, [](int x, int y) {
        // Squares of two by two pixels alternate between .93 and 1, with a little noise for each
        // pixel. It is grey, so the finish's colour gives the hue.
        const float shade = ((x / 2 + y / 2) & 1 ? .93f : 1.f) * (.94f + .06f * Hash(x, y));
        return Color(shade, shade, shade);
    });
}

// Lays a grid over each of the six faces and pulls its points onto the rounded shape. A radius of
// 0 or less gives plain faces of four corners each.
Ref<Mesh> Room::RoundedBox(Vec3 size, float radius) {
    const Vec3 half = size * .5f;
    // A larger radius would turn the inner box below inside out, with its lower bound above its
    // upper one.
    radius = std::min({radius, half.x, half.y, half.z});
    const int steps = radius > 0 ? 6 : 0, side = 2 * steps + 2;
    const auto along = [&](int i, int axis) {
        if (steps == 0) return i ? half[axis] : -half[axis];
        return i <= steps ? -half[axis] + radius * float(i) / float(steps)
                          : half[axis] - radius + radius * float(i - steps - 1) / float(steps);
    };
    auto mesh = Make<Mesh>();
    for (int axis = 0; axis < 3; axis++)
        for (const int sign : {-1, 1}) {
            const int u = (axis + 1) % 3, v = (axis + 2) % 3;
            const uint32_t first = uint32_t(mesh->positions.size());
            for (int i = 0; i < side; i++)
                for (int j = 0; j < side; j++) {
                    Vec3 point(0);
                    point[axis] = float(sign) * half[axis], point[u] = along(i, u), point[v] = along(j, v);
                    // The nearest point of the box shrunk by the radius. The surface lies one
                    // radius from it, along the normal. The two points differ by the radius along
                    // the face's axis, so normalizing never meets a zero vector.
                    const Vec3 core = glm::clamp(point, -(half - radius), half - radius);
                    Vec3 normal(0);
                    normal[axis] = float(sign);
                    if (radius > 0) normal = glm::normalize(point - core);
                    mesh->positions.push_back(radius > 0 ? core + normal * radius : point);
                    mesh->normals.push_back(normal);
                    // Texture coordinates are lengths in the room, not fractions of a face, so
                    // boxes of different sizes show the pattern equally large. On level faces they
                    // are swapped to (x, z), so the planks run along x.
                    mesh->uvs.push_back(axis == 1 ? Vec2(point[v], point[u]) : Vec2(point[u], point[v]));
                }
            for (int i = 0; i + 1 < side; i++)
                for (int j = 0; j + 1 < side; j++) {
                    uint32_t a = first + uint32_t(i * side + j), b = a + 1, c = a + uint32_t(side), d = c + 1;
                    // Opposite faces need opposite corner order to both face outwards.
                    if (sign < 0) std::swap(b, c);
                    mesh->parts[0].insert(mesh->parts[0].end(), {a, c, b, b, c, d});
                }
        }
    mesh->Changed();
    return mesh;
}

Room::Room() : root_(SceneObject::Create("Room")) {
    auto eye = SceneObject::Create("Eye", root_.Get());
    eye_ = eye->Add<Camera>();
    eye_->fieldOfView = 45;
    eye_->hasAmbientOcclusion = true;
    eye->SetPosition({3.1f, 2.0f, -4.9f});
    // Needs the position set before it, as the direction is the target minus the eye: (-3.3,
    // -1.25, 4.9).
    eye->SetRotation(LookRotation(Vec3(-.2f, .75f, 0) - eye->Position()));
}

Room::~Room() { root_->Destroy(); }

// Every box hangs on the root, so ~Room removes it, and each has its own material. The turn is in
// degrees about the vertical. A repeat of .5 stretches one texture over 2 units, which makes a
// plank 2 / 8 = .25 wide.
Ref<SceneObject> Room::AddBox(const std::string& name, Vec3 center, Vec3 size, const Finish& finish, float radius, float turn) {
    auto object = SceneObject::Create(name, root_.Get());
    object->SetPosition(center);
    object->SetRotation(FromEuler(0, turn, 0));
    auto material = Make<Material>("StandardDoubleSide");
    material->SetMainColor(finish.color);
    material->SetFloat("_Glossiness", finish.smoothness);
    material->SetMainTexture(finish.texture);
    material->SetTextureScale("_MainTex", Vec2(finish.repeat));
    object->Add<MeshRenderer>(RoundedBox(size, radius), material);
    return object;
}

// Adds to what is there and removes nothing, so a second call would put a second set in the same
// places. The two textures are made once and shared.
void Room::Furnish() {
    const Ref<Texture> planks = Planks(), weave = Weave();
    const Finish wall{Color::Bytes(238, 236, 231)}, paint{Color::Bytes(248, 248, 248), .5f}, steel{Color::Bytes(60, 60, 62), .6f};
    const Finish sofa{Color::Bytes(172, 186, 192), .1f, weave, 24}, cushion{Color::Bytes(178, 192, 198), .1f, weave, 24};
    const Finish oak{{}, .5f, planks, .9f};

    // Floor, back wall, left wall with a window.
    AddBox("Floor", {0, -.05f, 0}, {5, .1f, 4}, {{}, .55f, planks, .5f});
    AddBox("Wall", {0, 1.35f, 2.05f}, {5.2f, 2.7f, .1f}, wall);
    AddBox("Wall", {-2.55f, .4f, 0}, {.1f, .8f, 4}, wall);
    AddBox("Wall", {-2.55f, 2.45f, 0}, {.1f, .5f, 4}, wall);
    // With the pieces above and below, these leave an opening from y = .8 to 2.2 and from z = -.9
    // to .9, which the window's bars fill.
    for (const float z : {-1.45f, 1.45f}) AddBox("Wall", {-2.55f, 1.5f, z}, {.1f, 1.4f, 1.1f}, wall);
    for (const float z : {-.88f, 0.f, .88f}) AddBox("Window", {-2.53f, 1.5f, z}, {.06f, 1.4f, .05f}, paint);
    AddBox("Window", {-2.53f, .81f, 0}, {.16f, .03f, 1.9f}, paint);
    AddBox("Window", {-2.53f, 2.19f, 0}, {.06f, .05f, 1.8f}, paint);
    AddBox("Plinth", {0, .05f, 1.985f}, {5, .1f, .03f}, paint);
    AddBox("Plinth", {-2.485f, .05f, 0}, {.03f, .1f, 4}, paint);

    AddBox("Rug", {-.1f, .008f, -.25f}, {2.6f, .016f, 1.8f}, {Color::Bytes(232, 228, 219), 0, weave, 20}, .006f);
    AddBox("Sofa", {-.1f, .27f, 1.35f}, {2.1f, .22f, .86f}, sofa, .05f);
    AddBox("Sofa", {-.1f, .56f, 1.71f}, {2.1f, .62f, .2f}, sofa, .08f);
    for (const float side : {-1.f, 1.f}) {
        AddBox("Sofa", {-.1f + side * 1.06f, .42f, 1.35f}, {.2f, .5f, .92f}, sofa, .08f);
        AddBox("Sofa", {-.1f + side * .48f, .45f, 1.29f}, {.94f, .18f, .76f}, cushion, .07f);
        AddBox("Sofa", {-.1f + side * .48f, .70f, 1.55f}, {.92f, .44f, .2f}, cushion, .09f);
        for (const float z : {1.7f, 1.f})
            AddBox("Sofa", {-.1f + side * .95f, .08f, z}, {.04f, .16f, .04f}, {Color::Bytes(150, 126, 104), .5f}, .01f);
    }
    AddBox("Cushion", {-.75f, .66f, 1.37f}, {.42f, .42f, .14f}, {Color::Bytes(236, 204, 148), 0, weave, 24}, .07f, -20);

    AddBox("Table", {-.1f, .38f, -.15f}, {1.1f, .035f, .6f}, {{}, .55f, planks, 1.2f}, .012f);
    for (const float x : {-1.f, 1.f})
        for (const float z : {-1.f, 1.f}) AddBox("Table", {-.1f + x * .48f, .18f, -.15f + z * .24f}, {.035f, .36f, .035f}, steel, .008f);
    AddBox("Book", {-.35f, .42f, -.1f}, {.24f, .03f, .17f}, {Color::Bytes(224, 160, 143), .3f}, .004f);
    AddBox("Vase", {.15f, .47f, -.2f}, {.1f, .14f, .1f}, {Color::Bytes(245, 244, 241), .7f}, .045f);
    AddBox("Sideboard", {1.75f, .42f, 1.72f}, {1.2f, .5f, .42f}, oak, .008f);
    for (const float x : {1.25f, 2.25f}) AddBox("Sideboard", {x, .085f, 1.72f}, {.04f, .17f, .36f}, steel, .006f);
    AddBox("Vase", {2.1f, .78f, 1.7f}, {.18f, .24f, .18f}, {Color::Bytes(241, 239, 234), .6f}, .07f);
    // The layers step forward from the wall, with fronts at z = 1.97, 1.963 and 1.959. Fronts in
    // one plane would flicker through each other.
    AddBox("Picture", {-.1f, 1.62f, 1.985f}, {1.1f, .75f, .03f}, {Color::Bytes(64, 64, 66), .5f}, .004f);
    AddBox("Picture", {-.1f, 1.62f, 1.968f}, {1.02f, .67f, .01f}, {Color::Bytes(247, 244, 238)});
    AddBox("Picture", {-.28f, 1.60f, 1.961f}, {.34f, .42f, .004f}, {Color::Bytes(231, 179, 143)});
    AddBox("Picture", {.12f, 1.68f, 1.961f}, {.34f, .30f, .004f}, {Color::Bytes(137, 166, 175)});
}

}  // namespace engine
