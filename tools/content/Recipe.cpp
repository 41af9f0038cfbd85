/*
 * Reads recipes from text files and builds the shapes of items from them. ReadFile sorts lines
 * into items, pieces, looks and photos; sizes, modules and things in photos are worked out at
 * once, while the lines of shapes stay words until Build. Build has Run go through these lines,
 * RunLine makes a shape or runs a piece, which leads back to Run, and a Work gathers the results
 * by material slot. Then the whole is checked against the item's stated size and moved to where
 * its place needs it. What goes wrong in a line is thrown as a RecipeError that tells file and
 * line.
 */
#include "content/Recipe.h"

#include <algorithm>
#include <set>

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace content {

namespace {

// The words that end the numbers of a shape, and how many words may follow each.
const std::map<std::string, int, std::less<>> kOptions{
    {"at", 3},     {"turn", 3},  {"spin", 1},   {"round", 2},  {"mirror", 1}, {"repeat", 1}, {"grain", 1}, {"cuts", 3},
    {"bend", 1},   {"sway", 1},  {"taper", 2},  {"lean", 2},   {"crease", 1}, {"when", 1},   {"seed", 1},  {"sides", 1},
    {"smooth", 1}, {"open", 0},  {"closed", 0}, {"thick", 2},  {"puff", 1},   {"pipe", 1},   {"soft", 1},  {"pinch", 1},
    {"fine", 1},   {"whole", 0}, {"cut", 1},    {"middle", 2}, {"as", 9},     {":", 1}};

// A shape's line, taken apart.
struct Order {
    std::vector<std::string> words;  // after the shape's name
    std::map<std::string, std::vector<std::string>, std::less<>> options;

    // "box 60 4 30 at 0 86 0 : wood" gives the words 60, 4, 30 and the options at (0, 86, 0) and
    // ":" (wood). The first word, the shape's name, is skipped.
    explicit Order(const std::vector<std::string>& line) {
        std::vector<std::string>* to = &words;
        size_t room = 99;
        for (size_t i = 1; i < line.size(); i++) {
            const bool isSlot = line[i - 1] == ":";  // a slot may be called like an option
            if (const auto option = kOptions.find(line[i]); option != kOptions.end() && !isSlot) {
                // Makes an entry even when no words follow, which is what Has looks for. An option
                // that is named twice goes on filling the same list and can run out of room.
                to = &options[line[i]], room = size_t(option->second);
                continue;
            }
            // Once an option is full, a further word has nowhere to go, so a shape's own numbers
            // must stand before its options.
            if (to->size() >= room) throw RecipeError(Concat("there is no place for \"", line[i], "\""));
            to->push_back(line[i]);
        }
    }
};

// Works out an order's words as numbers when asked. It only refers to the order and the values, so
// both must outlive it.
class Numbers {
public:
    Numbers(const Order& order, const Values& values) : order_(order), values_(values) {}

    float Of(std::string_view text) const { return Evaluate(text, values_); }
    bool Has(std::string_view option) const { return order_.options.contains(option); }
    float Get(std::string_view option, float missing, size_t index = 0) const {
        const auto found = order_.options.find(option);
        // The fallback also serves an option that has too few words: "round 2" gives 2 at index 0
        // and the fallback at index 1.
        return found == order_.options.end() || found->second.size() <= index ? missing : Of(found->second[index]);
    }
    Vec3 Three(std::string_view option) const { return {Get(option, 0, 0), Get(option, 0, 1), Get(option, 0, 2)}; }
    std::string Word(std::string_view option) const {
        const auto found = order_.options.find(option);
        return found == order_.options.end() || found->second.empty() ? "" : found->second[0];
    }
    float Main(size_t index) const {
        if (index >= order_.words.size()) throw RecipeError(Concat("it needs ", index + 1, " numbers"));
        return Of(order_.words[index]);
    }
    Vec3 Size() const { return {Main(0), Main(1), Main(2)}; }
    // "1,2,3"; what is missing is none.
    std::vector<float> List(std::string_view text) const {
        std::vector<float> numbers;
        // Commas within brackets belong to an expression: "f(1,2),3" has two parts, "f(1,2)" and
        // "3".
        int depth = 0;
        std::string part;
        // The comma added at the end closes the last part.
        for (const char c : std::string(text) + ",") {
            depth += c == '(' ? 1 : c == ')' ? -1 : 0;
            if (c == ',' && depth == 0) numbers.push_back(Of(part)), part.clear();
            else part += c;
        }
        return numbers;
    }

private:
    const Order& order_;
    const Values& values_;
};

// None when no shape has that name.
std::optional<Shape> MakeShape(std::string_view name, const Order& order, const Numbers& n, uint32_t seed) {
    if (name == "box") {
        // At least 1 on each axis: "cuts 3" reads as (3, 0, 0) and becomes (3, 1, 1).
        const glm::ivec3 cuts = n.Has("cuts") ? glm::max(glm::ivec3(1), glm::ivec3(n.Three("cuts"))) : glm::ivec3(1);
        return RoundedBox(n.Size(), n.Get("round", .2f), int(n.Get("round", 1, 1)), cuts);
    }
    if (name == "cushion") {
        CushionForm form{.size = n.Size()};
        form.radius = n.Get("round", 4), form.steps = int(n.Get("round", 2, 1));
        form.puff = n.Get("puff", 1.5f), form.pipe = n.Get("pipe", 0), form.soft = n.Get("soft", 0),
        form.pinch = n.Get("pinch", 0), form.cuts = int(n.Get("fine", 4));
        return Cushion(form, seed);
    }
    if (name == "lathe" || name == "loft") {  // each word: height:diameter, or height:width,depth,roundness,x,z
        std::vector<Ring> rings;
        for (const std::string& word : order.words) {
            const size_t colon = word.find(':');
            if (colon == std::string::npos) throw RecipeError(Concat("\"", word, "\" should be height:width"));
            auto v = n.List(word.substr(colon + 1));
            // "0:30" is a ring as deep as it is wide, "40:30,20" one of 30 by 20. What isn't given
            // further on keeps Ring's defaults.
            Ring ring{.y = n.Of(word.substr(0, colon)), .width = v[0], .depth = v.size() > 1 ? v[1] : v[0]};
            if (v.size() > 2) ring.roundness = v[2];
            if (v.size() > 3) ring.x = v[3];
            if (v.size() > 4) ring.z = v[4];
            rings.push_back(ring);
        }
        if (rings.size() < 2) throw RecipeError("it needs two rings");
        // Both ends are closed unless the line says "open".
        return Loft(rings, int(n.Get("sides", 20)), int(n.Get("smooth", 0)), !n.Has("open"), !n.Has("open"));
    }
    if (name == "rod") {
        std::vector<Vec3> path;
        for (const std::string& word : order.words) {
            const auto v = n.List(word);
            if (v.size() != 3) throw RecipeError(Concat("\"", word, "\" should be x,y,z"));
            path.emplace_back(v[0], v[1], v[2]);
        }
        if (path.size() < 2) throw RecipeError("it needs two points");
        const float thick = n.Get("thick", 2);
        // A rod is bent here while it is made, which is why RunLine leaves out its own bend for
        // rods. A single "thick" serves both directions.
        return Tube(path, {thick, n.Get("thick", thick, 1)}, n.Get("bend", 0), int(n.Get("sides", 8)), n.Has("closed"));
    }
    if (name == "cloth") return HangingCloth(n.Size(), int(n.Main(3)), seed);
    if (name == "blanket") return Blanket(n.Size(), n.Get("thick", 2.5f), seed);
    if (name == "face")
        return Face({n.Main(0), n.Main(1)}, n.Has("whole"), {n.Get("middle", 0), n.Get("middle", 0, 1)},
                    int(n.Get("cut", -1)));
    if (name == "disc") return Disc(n.Main(0), int(n.Get("sides", 64)));
    if (name == "books") return Books(n.Size(), seed);
    if (name == "leaf") return Leaf(n.Main(0), n.Main(1), n.Main(2), n.Main(3), int(n.Get("fine", 5)));
    // RunLine then looks for a piece of that name. Shapes come first, so a piece called like a
    // shape can't be reached.
    return std::nullopt;
}

}  // namespace

// What one run of lines gathers: finished shapes by slot, the next seed and how deep pieces are
// nested. A piece gets a Work of its own, which takes over seed and depth.
struct RecipeBook::Work {
    std::map<std::string, Shape> slots;
    uint32_t seed = 1;
    int depth = 0;
};

namespace {

// look "Black oak" wood=oak-black handle=steel
Look LookOf(const std::vector<std::string>& words) {
    // Needs at least two words, which the callers see to.
    Look look{.caption = words[1]};
    for (size_t i = 2; i < words.size(); i++) {
        const auto [slot, finish] = PairOf(words[i]);
        // So no slot can be called "id".
        if (slot == "id") look.id = finish;
        else look.finishes.Set(slot, finish);
    }
    return look;
}

// module top top-w61  at 0 86 0  turn 90
Module ModuleOf(const std::vector<std::string>& words, const Values& values) {
    if (words.size() < 3) throw RecipeError(Concat("a ", words[0], " needs a name and what it is"));
    // Order skips its first word, here what the module is, so the options come right after it:
    // "top-w61 at 0 86 0" gives at (0, 86, 0).
    const Order order({words.begin() + 2, words.end()});
    const Numbers numbers(order, values);
    Module module{.name = words[1], .at = numbers.Three("at"), .turn = numbers.Get("turn", 0)};
    // A choice names tags instead of an item; Find then takes an item that has them all.
    if (words[0] == "choice") module.tags = Split(words[2], ",");
    else module.item = words[2];
    return module;
}

}  // namespace

// All files fill the same book, so ids must differ across files, and shared looks must be read
// before the items that use them.
RecipeBook::RecipeBook(const Path& folder) {
    for (const Path& path : ListFiles(folder))
        if (path.extension() == ".txt") ReadFile(path);
}

void RecipeBook::ReadFile(const Path& path) {
    const auto text = engine::ReadFile(path);
    if (!text) throw RecipeError(Concat("can't read ", path.string()));
    int number = 0;
    // These tell which part the indented lines belong to. At most one is set at a time, and each
    // new part clears them first.
    std::vector<RecipeLine>* lines = nullptr;
    std::vector<Look>* looks = nullptr;
    PhotoRecipe* photo = nullptr;
    for (const std::string& raw : Split(*text, "\n")) {
        number++;
        std::string line = raw;
        // Only "# " with a space begins a comment, so a # within a word stays. Quotes don't
        // protect it.
        if (const size_t comment = line.find("# "); comment != std::string::npos) line.resize(comment);
        if (IsBlank(line) || Trimmed(line) == "#") continue;
        const std::string place = Concat(path.filename().string(), ":", number);
        try {
            auto words = WordsOf(line);
            // A line that doesn't begin with a space begins a new part.
            if (line[0] != ' ') {
                lines = nullptr, looks = nullptr, photo = nullptr;
                if (words[0] == "item" && words.size() == 7) {
                    ItemRecipe item{
                        .id = words[1], .group = words[2], .caption = words[3], .file = path.stem().string()};
                    // No values exist here yet, so a size can't refer to W, H or D.
                    for (int k = 0; k < 3; k++) item.size[k] = Evaluate(words[size_t(4 + k)], {});
                    if (Find(item.id)) throw RecipeError(Concat("there are two items ", item.id));
                    items_.push_back(std::move(item));
                    // Points into the last item and is only used until the next part begins, as
                    // adding items may move them.
                    lines = &items_.back().shapes;
                } else if (words[0] == "piece" && words.size() > 1) {
                    // Checked before the [] below, which would make the piece.
                    if (pieces_.contains(words[1])) throw RecipeError(Concat("there are two pieces ", words[1]));
                    Piece& piece = pieces_[words[1]];
                    for (size_t i = 2; i < words.size(); i++)
                        piece.parameters.push_back(Contains(words[i], "=") ? PairOf(words[i])
                                                                           : std::pair{words[i], std::string()});
                    lines = &piece.lines;
                } else if (words[0] == "looks" && words.size() == 2) {
                    // Looks of the same name add up, even from several files.
                    looks = &looks_[words[1]];
                } else if (words[0] == "photo" && words.size() == 4) {
                    photo = &photos_.emplace_back(words[1], glm::ivec2(Evaluate(words[2], {}), Evaluate(words[3], {})));
                } else {
                    throw RecipeError(
                        "a part begins with: item ID GROUP \"Caption\" WIDTH HEIGHT DEPTH, piece NAME, looks NAME, "
                        "or photo PATH WIDTH HEIGHT");
                }
                continue;
            }
            if (photo) {
                words.insert(words.begin(), "thing");
                // In a photo, a line gives the item first and then the name; ModuleOf expects them
                // the other way round.
                if (words.size() > 2) std::swap(words[1], words[2]);
                photo->things.push_back(ModuleOf(words, {}));
            } else if (looks) {
                words.insert(words.begin(), "look");
                looks->push_back(LookOf(words));
            } else if (!items_.empty() && lines == &items_.back().shapes) {
                // Only items have lines about themselves. Within a piece, a line that begins with
                // "set" is kept to be run like the others.
                const RecipeLine entry{place, words};
                static const std::set<std::string> about{"tags", "words", "price",  "place",  "folder",    "set",
                                                         "look", "looks", "module", "choice", "variations"};
                if (about.contains(words[0])) ReadAbout(items_.back(), entry);
                else lines->push_back(entry);
            } else if (lines) {
                lines->push_back({place, words});
            } else {
                throw RecipeError("this line belongs to nothing");
            }
        } catch (const RecipeError& error) {
            // Puts the place in front once for the whole line, such as "chairs.txt:12: ", so the
            // code above needn't know it.
            throw RecipeError(Concat(place, ": ", error.what()));
        }
    }
}

void RecipeBook::ReadAbout(ItemRecipe& item, const RecipeLine& line) {
    const auto& words = line.words;
    const auto rest = [&](size_t from) { return std::vector<std::string>(words.begin() + long(from), words.end()); };
    if (words[0] == "tags") item.tags = rest(1);
    if (words[0] == "words") item.words = rest(1);
    if (words[0] == "place") {
        static constexpr std::pair<const char*, Place> kPlaces[] = {
            {"floor", Place::Floor},     {"wall", Place::Wall},       {"ceiling", Place::Ceiling},
            {"opening", Place::Opening}, {"curtain", Place::Curtain}, {"middle", Place::Middle}};
        const auto* place = std::find_if(std::begin(kPlaces), std::end(kPlaces),
                                         [&](const auto& entry) { return words.at(1) == entry.first; });
        if (place == std::end(kPlaces)) throw RecipeError(Concat("an item can't be placed \"", words[1], "\""));
        item.place = place->second;
    }
    if (words[0] == "folder") item.folder = words.at(1);
    if (words[0] == "price") item.attributes["Price"] = words.at(1);
    if (words[0] == "set")
        for (const std::string& word : rest(1)) item.attributes.insert(PairOf(word));
    if (words[0] == "variations") item.variations = rest(1);
    // Worked out now, from the size in the item's first line. Values that the item's own lines set
    // with "=" aren't known here.
    if (words[0] == "module" || words[0] == "choice")
        item.modules.push_back(ModuleOf(words, {{"W", item.size.x}, {"H", item.size.y}, {"D", item.size.z}}));
    if ((words[0] == "look" || words[0] == "looks") && words.size() < 2) throw RecipeError("a look needs a name");
    if (words[0] == "look") item.looks.push_back(LookOf(words));
    if (words[0] == "looks") AddSharedLooks(item, rest(1));
}

// "leaves=leaf pots stem=leaf": what stands before the name comes first.
void RecipeBook::AddSharedLooks(ItemRecipe& item, const std::vector<std::string>& words) const {
    // The first word without "=" is the name; the others are pairs of slot and finish.
    const auto name = std::ranges::find_if(words, [](const auto& word) { return !Contains(word, "="); });
    const auto shared = name == words.end() ? looks_.end() : looks_.find(*name);
    if (shared == looks_.end()) throw RecipeError("no looks of that name stand above this line");
    for (const Look& each : shared->second) {
        Look look{.caption = each.caption, .id = each.id};
        const auto add = [&](const std::string& slot, const std::string& finish) {
            // The first finish for a slot stays. In the example, "leaves=leaf" beats what the
            // shared look says of leaves, while "stem=leaf" only counts for looks without a stem.
            if (!look.finishes.Has(slot)) look.finishes.Set(slot, finish);
        };
        for (auto word = words.begin(); word != words.end(); ++word) {
            if (word == name)
                for (const auto& [slot, finish] : each.finishes) add(slot, finish);
            else std::apply(add, PairOf(*word));
        }
        item.looks.push_back(std::move(look));
    }
}

const ItemRecipe* RecipeBook::Find(std::string_view id) const {
    const auto found =
        std::find_if(items_.begin(), items_.end(), [&](const ItemRecipe& item) { return item.id == id; });
    return found == items_.end() ? nullptr : &*found;
}

// False only when folder is the id of an item in the same group. A folder that names no item, or
// one of another group, counts as the item's own.
bool RecipeBook::OwnsModel(const ItemRecipe& item) const {
    const ItemRecipe* other = Find(item.folder);
    return !other || other->group != item.group;
}

const ItemRecipe& RecipeBook::Find(const Module& module) const {
    // With tags, the first item that has them all is taken, so the order in which items were read
    // decides between several.
    for (const ItemRecipe& item : items_)
        if (module.tags.empty() ? item.id == module.item
                                : std::all_of(module.tags.begin(), module.tags.end(),
                                              [&](const std::string& tag) { return item.HasTag(tag); }))
            return item;
    throw RecipeError(Concat("there is no item for the part ", module.name));
}

namespace {

// What looks like the wall around it goes on with that wall's rows of tiles, whatever pieces it is made of.
void MapAsWall(Shape& shape) {
    for (size_t i = 0; i < shape.points.size(); i++) {
        // Where a point lies gives its place on the texture, at a hundredth: (150, 80, 4) on a
        // face to the front maps to (1.5, .8). Sides use z and y, tops x and z.
        const Vec3 place = shape.points[i] * .01f, normal = glm::abs(shape.normals[i]);
        shape.uvs[i] = normal.z > .5f        ? Vec2(place.x, place.y)
                       : normal.x > normal.y ? Vec2(place.z, place.y)
                                             : Vec2(place.x, place.z);
    }
}

}  // namespace

std::map<std::string, Shape> RecipeBook::Build(const ItemRecipe& item) const {
    Work work;
    const Values values{{"W", item.size.x}, {"H", item.size.y}, {"D", item.size.z}};
    Run(item.shapes, values, "", work);
    for (const Module& module : item.modules)
        for (auto& [slot, shape] : Build(Find(module)))
            work.slots[slot].Add(shape.Turn({0, module.turn, 0}).Move(module.at));
    Box box;
    for (const auto& [slot, shape] : work.slots) box.Grow(shape.Bounds());
    // An item whose lines make nothing has no shapes and isn't checked.
    if (box.IsEmpty()) return {};

    // A flat shape has a size of 0 on one axis; the .001 keeps the division from failing.
    const Vec3 is = box.Size(), fit = item.size / glm::max(is, Vec3(.001f));
    // Shapes are scaled to fit below, so they may be off by a tenth or by 1, whichever is more: 63
    // passes for a width of 60. Items with modules aren't scaled and have to be within .1.
    for (int axis = 0; axis < 3; axis++)
        if (std::abs(is[axis] - item.size[axis]) >
            (item.modules.empty() ? std::max(1.f, item.size[axis] * .1f) : .1f)) {
            const auto text = [](Vec3 size) {
                return Concat(ToGeneralText(size.x, 4), " x ", ToGeneralText(size.y, 4), " x ",
                              ToGeneralText(size.z, 4));
            };
            throw RecipeError(Concat("item ", item.id, " is ", text(is), ", not ", text(item.size)));
        }
    if (!item.modules.empty()) return std::move(work.slots);  // the parts stand where they are told
    // Zero is the middle, except where the item touches something: the bottom for floor, wall and
    // opening, the top for ceiling and curtain, and the back for wall and curtain.
    Vec3 origin = box.Center();
    if (item.place == Place::Floor || item.place == Place::Wall || item.place == Place::Opening) origin.y = box.min.y;
    if (item.place == Place::Ceiling || item.place == Place::Curtain) origin.y = box.max.y;
    if (item.place == Place::Wall || item.place == Place::Curtain) origin.z = box.min.z;
    // Moved before it is scaled, as the origin was measured at the unscaled size.
    for (auto& [slot, shape] : work.slots) shape.Move(-origin).Scale(fit);
    // Has to follow the fitting, as the mapping is taken from the final positions. The attribute
    // holds the name of the slot.
    if (const auto slot = item.attributes.find("WallMaterial"); slot != item.attributes.end())
        MapAsWall(work.slots[slot->second]);
    if (item.place == Place::Curtain)
        for (auto& [slot, shape] : work.slots) shape.Move({0, 0, 3});
    return std::move(work.slots);
}

// The values are a copy, so what these lines set doesn't reach the caller.
void RecipeBook::Run(const std::vector<RecipeLine>& lines, Values values, const std::string& slot, Work& work) const {
    // Each piece within a piece counts one further, so the 21st level throws instead of going on
    // without end.
    if (++work.depth > 20) throw RecipeError("pieces use each other in a circle");
    for (const RecipeLine& line : lines) {
        try {
            if (line.words.size() == 3 && line.words[1] == "=") {
                // Lines run from top to bottom, so an expression can only use names that were set
                // above it.
                values[line.words[0]] = Evaluate(line.words[2], values);
                continue;
            }
            const Order order(line.words);
            // Worked out once, before i is set for this line; 0 leaves the line out.
            const int times = int(Numbers(order, values).Get("repeat", 1));
            for (int i = 0; i < times; i++) {
                // Counts from 0: with "repeat 3", an x of ten times i gives 0, 10 and 20.
                // Afterwards i keeps its last value for the lines below.
                if (order.options.contains("repeat")) values["i"] = float(i);
                RunLine(line, values, slot, work);
            }
        } catch (const RecipeError& error) {
            const std::string what = error.what();
            // An error from within a piece already tells its own place, which is nearer to the
            // cause than the line that used the piece.
            throw RecipeError(Contains(what, ".txt:") ? what : Concat(line.place, ": ", what));
        }
    }
    work.depth--;
}

void RecipeBook::RunLine(const RecipeLine& line, const Values& values, const std::string& inherited, Work& work) const {
    const Order order(line.words);
    const Numbers n(order, values);
    // Comes before the seed is taken, so a line that is left out doesn't use one up.
    if (n.Get("when", 1) == 0) return;
    // A line without a slot of its own takes the one given to the piece it stands in.
    const std::string named = n.Word(":"), slot = named.empty() ? inherited : named;
    // Lines count the seed on: the first gets 7919, the second 15838. So a new line changes what
    // the lines after it look like, unless they have a "seed" of their own, which leaves the count
    // alone.
    const uint32_t seed = n.Has("seed") ? uint32_t(n.Get("seed", 0)) : work.seed++ * 7919;

    std::map<std::string, Shape> made;
    if (auto shape = MakeShape(line.words[0], order, n, seed)) {
        if (slot.empty()) throw RecipeError("it needs a material slot, such as \": wood\"");
        if (line.words[0] == "lathe" || line.words[0] == "loft") shape->MapAround(seed);
        const std::string grain = n.Word("grain");
        // -1 stands for no grain given.
        shape->Map(grain == "x" ? 0 : grain == "y" ? 1 : grain == "z" ? 2 : -1, seed);
        // Bending and tapering come after the mapping, so the texture follows the form. A single
        // "taper" number serves both directions.
        if (n.Has("taper")) shape->Taper(n.Get("taper", 1), n.Get("taper", n.Get("taper", 1), 1));
        if (n.Has("sway")) shape->BendHeight(n.Get("sway", 0));
        if (n.Has("bend") && line.words[0] != "rod") shape->BendWidth(n.Get("bend", 0));
        if (n.Has("lean")) shape->Lean(n.Get("lean", 0), n.Get("lean", 0, 1));
        // Only for shapes that came without normals, and after the bending, so that the normals
        // fit the final form.
        if (shape->normals.empty()) shape->Shade(n.Get("crease", 60));
        made[slot] = std::move(*shape);
    } else {
        const auto piece = pieces_.find(line.words[0]);
        if (piece == pieces_.end()) throw RecipeError(Concat("there is no shape or piece \"", line.words[0], "\""));
        // Starts empty: a piece sees its parameters, but not the caller's i, W, H or D.
        Values inner;
        size_t next = 0;
        // Words without "=" fill the parameters in order, and named ones don't use up a position.
        // With parameters w, h and d, "40 d=5 70" gives w 40, d 5 and h 70. All are worked out
        // with the caller's values.
        for (const std::string& word : order.words) {
            const auto& parameters = piece->second.parameters;
            if (Contains(word, "=")) {
                const auto [name, value] = PairOf(word);
                inner[name] = n.Of(value);
            } else if (next < parameters.size()) {
                inner[parameters[next++].first] = n.Of(word);
            } else {
                throw RecipeError("it has too many numbers");
            }
        }
        for (const auto& [name, missing] : piece->second.parameters)
            if (!inner.contains(name)) {
                if (missing.empty()) throw RecipeError(Concat("it needs a value for ", name));
                // Worked out with the piece's own values, in the order of the parameters, so a
                // default may refer to a parameter that stands before it.
                inner[name] = Evaluate(missing, inner);
            }
        // Kept apart from the caller's shapes, so that the piece can be renamed, moved and
        // mirrored as a whole.
        Work part{.seed = work.seed, .depth = work.depth};
        Run(piece->second.lines, inner, slot, part);
        // The count goes on from where the piece stopped, so a second copy of it gets other seeds.
        work.seed = part.seed;
        if (const auto renamed = order.options.find("as"); renamed != order.options.end())
            for (const std::string& word : renamed->second) {
                const auto [from, to] = PairOf(word);
                // Taken out of the part, so the loop below adds only what wasn't renamed. "as a=b
                // b=a" swaps two slots, since made is filled separately.
                if (auto node = part.slots.extract(from)) made[to].Add(node.mapped());
            }
        for (auto& [name, shape] : part.slots) made[name].Add(shape);
    }
    const std::string mirror = n.Word("mirror");
    for (auto& [name, shape] : made) {
        // The order matters: "turn" turns the shape about its own zero, "at" moves it, and "spin"
        // swings it around the origin. With "repeat 4" and a quarter turn more each time, "spin"
        // sets four legs in a ring.
        shape.Turn(n.Three("turn")).Move(n.Three("at")).Turn({0, n.Get("spin", 0), 0});
        for (const char axis : mirror) {
            // Each letter doubles what is there, so "xz" makes four out of one. Mirrored after the
            // move, the copies land on the other side of the origin.
            Shape other = shape;
            shape.Add(other.Mirror(axis == 'x' ? 0 : axis == 'y' ? 1 : 2));
        }
        work.slots[name].Add(shape);
    }
}

}  // namespace content
