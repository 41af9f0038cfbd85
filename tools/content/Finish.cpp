/*
 * Reads every .txt file of a folder into a list of finishes and answers questions about them. A
 * line at the margin starts a finish, and an indented line adds a painter and its palette to the
 * finish read last, so the order of lines matters. The list is filled once, in the constructor;
 * the lookups afterwards only read it.
 */
#include "content/Finish.h"

#include <algorithm>

#include "content/Recipe.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace content {

std::string FinishRecipe::Option(std::string_view name, std::string missing) const {
    const auto option = options.find(name);
    return option == options.end() ? std::move(missing) : option->second;
}

// The option may be a sum but can't use names: "pixels=512*2" gives 1024.
float FinishRecipe::Number(std::string_view name, float missing) const {
    const auto option = options.find(name);
    return option == options.end() ? missing : Evaluate(option->second, {});
}

glm::ivec2 FinishRecipe::Pixels() const {
    const int width = int(Number("pixels", 1024));
    // As many pixels a centimetre in both directions, in powers of two.
    int height = width;
    // Halves the height until it is within a factor of about the square root of 2 of the true
    // proportion. A repeat of 100 by 30 allows 0.426, so 1024 goes to 512 (0.5) and stops at 256
    // (0.25). The height never exceeds the width.
    for (; float(height) / float(width) > repeat.y / repeat.x * 1.42f; height /= 2) {
    }
    return {width, std::max(64, height)};
}

FinishBook::FinishBook(const Path& folder) {
    for (const Path& path : ListFiles(folder)) {
        if (path.extension() != ".txt") continue;
        const auto text = ReadFile(path);
        if (!text) throw RecipeError(Concat("can't read ", path.string()));
        int number = 0;
        for (const std::string& line : Split(*text, "\n")) {
            number++;
            if (IsBlank(line) || line[0] == '#') continue;
            const auto words = WordsOf(line);
            try {
                if (line[0] == ' ') {
                    if (finishes_.empty()) throw RecipeError("this line belongs to nothing");
                    finishes_.back().painter = words[0];
                    // Of two entries with the same name the first one stays, as insert doesn't
                    // overwrite.
                    for (size_t i = 1; i < words.size(); i++) finishes_.back().palette.insert(PairOf(words[i]));
                    finishes_.back().text += Trimmed(line);
                    continue;
                }
                if (words[0] != "finish" || words.size() < 6)
                    throw RecipeError("a finish begins with: finish ID FOLDER \"Caption\" WIDTH HEIGHT");
                // Ids are unique across the whole folder, since all files fill the same list.
                if (Find(words[1])) throw RecipeError(Concat("there are two finishes ", words[1]));
                FinishRecipe finish{.id = words[1], .folder = words[2], .caption = words[3]};
                finish.repeat = {Evaluate(words[4], {}), Evaluate(words[5], {})};
                for (size_t i = 6; i < words.size(); i++)
                    finish.options.insert(PairOf(words[i])), finish.surface += words[i] + " ";
                // Of the options only pixels and depth enter the text; a change to another one
                // shows in `surface` alone.
                finish.text =
                    Concat(words[4], " ", words[5], " ", finish.Option("pixels"), " ", finish.Option("depth"), "\n");
                finishes_.push_back(std::move(finish));
            } catch (const RecipeError& error) {
                throw RecipeError(Concat(path.filename().string(), ":", number, ": ", error.what()));
            }
        }
    }
    // Checked only after the last file, so that a finish may share the picture of one that is read
    // later.
    for (const FinishRecipe& finish : finishes_)
        if (const std::string same = finish.Option("same"); !same.empty() && !Find(same))
            throw RecipeError(Concat("the finish ", finish.id, " shares the picture of ", same, ", which isn't there"));
}

// Points into the book's own list, so the result must not outlive the book.
const FinishRecipe* FinishBook::Find(std::string_view id) const {
    const auto found =
        std::find_if(finishes_.begin(), finishes_.end(), [&](const FinishRecipe& finish) { return finish.id == id; });
    return found == finishes_.end() ? nullptr : &*found;
}

const FinishRecipe* FinishBook::PictureOf(const FinishRecipe& finish) const {
    if (!finish.painter.empty()) return &finish;
    const std::string same = finish.Option("same");
    return same.empty() ? nullptr : Find(same);
}

}  // namespace content
