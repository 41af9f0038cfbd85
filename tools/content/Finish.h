#pragma once

#include <map>
#include <string>
#include <vector>

#include "content/Paint.h"
#include "engine/base/Files.h"

namespace content {

// A finish of the catalog as its recipe describes it. README.md tells how recipes are written.
struct FinishRecipe {
    std::string id, folder, caption;  // folder: below "Textures", such as "floor/wood"
    Vec2 repeat{100};                 // what one picture covers, in centimetres
    std::map<std::string, std::string, std::less<>> options;
    std::string painter;  // none for a plain colour, or one that shares another's picture
    std::map<std::string, std::string, std::less<>> palette;
    std::string text;     // everything that its picture follows from
    std::string surface;  // its options, by which it is tinted and lit

    std::string Option(std::string_view name, std::string missing = "") const;
    float Number(std::string_view name, float missing) const;
    glm::ivec2 Pixels() const;
};

class FinishBook {
public:
    // Throws a RecipeError that names the file and line.
    explicit FinishBook(const Path& folder);

    const std::vector<FinishRecipe>& Finishes() const { return finishes_; }
    const FinishRecipe* Find(std::string_view id) const;
    // The one whose picture it shows: itself, another one, or none for a plain colour.
    const FinishRecipe* PictureOf(const FinishRecipe& finish) const;

private:
    std::vector<FinishRecipe> finishes_;
};

}  // namespace content
