#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace document {

// What somebody has typed into the search, and how well a name answers it.
//
// A word counts in each of its forms: as typed, in the singular, and as the catalog calls the same thing. Words that
// say nothing, such as "with", are left out. One that the catalog has never met is taken for a compound ("bunkbed") or
// a slip of the finger.
class SearchWords {
public:
    using Words = std::vector<std::string>;

    // Words as GetWords gives them.
    explicit SearchWords(const Words& typed);

    size_t Count() const { return words_.size(); }
    // Of all words.
    Words Forms() const;
    // Those that were typed, also in the singular.
    Words TypedForms() const;

    // How well something answers each word. 0 is not at all.
    using Answer = std::vector<int>;
    // The name of an item or a category, in English and as it is shown. It answers best for the thing that it names: a
    // coffee table is a table, a table lamp is none.
    Answer ByName(std::string_view english, std::string_view shown) const;
    // A text that only mentions things.
    Answer ByMention(std::string_view text) const;
    static void Improve(Answer& answer, const Answer& other);

    // Whether a name answers every word that the catalog knows.
    bool IsNamed(const Answer& answer) const;
    // Grows with the number of words that are answered, and counts the thing itself ("lamp" in "bedside lamp") most. 0
    // for a colour, a material, a shape or a size alone.
    int Sum(const Answer& answer) const;

    // The form in which texts are compared: in lower case and without accents.
    static std::string Folded(std::string_view text);

private:
    struct Word {
        Words forms;
        bool isVague = false;  // a colour, a material, a shape or a size
        bool isExtra = false;  // stands behind "with"
        bool isKnown = true;   // the catalog has met it, or what it is taken for

        bool IsTyped(const std::string& form) const;
    };
    // `folded` as typed, or what it is made of.
    static std::vector<Word> Understood(const std::string& folded, const std::string& typed);

    std::vector<Word> words_;
    size_t thing_ = 0;
};

}  // namespace document
