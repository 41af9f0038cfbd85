#pragma once

#include <bitset>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace backend {

// Tells which of very many things have a combination of traits, by one bit for each thing and trait. An index of the
// database can't: it serves one column, and leaves the others to be looked at row by row.
//
//     index.Put("a", {{"color", kRed | kBlue}, {"rug"}});
//     index.Find({{"color", kBlue | kGreen}}, {{"crib"}}, 100);  // blue or green, and without a crib
class TraitIndex {
public:
    struct Trait {
        std::string name;
        uint64_t values = 1;  // a bit for each that a thing has, or for each that will do
    };
    using Traits = std::vector<Trait>;

    // In place of what was known of it.
    void Put(const std::string& id, const Traits& traits);
    void Remove(const std::string& id);
    // Those with all that is wanted and nothing unwanted. None when they are more than `most`.
    std::optional<std::vector<std::string>> Find(const Traits& wanted, const Traits& unwanted, size_t most) const;

private:
    static constexpr size_t kBlockSize = 8192;
    using Members = std::bitset<kBlockSize>;
    // A rare trait takes room only in the blocks where it occurs.
    struct Block {
        Members Having(const Trait& trait) const;

        std::vector<std::string> ids;
        Members present;
        std::unordered_map<std::string, std::map<int, Members>> byNameAndValue;
    };

    std::vector<Block> blocks_;
    std::unordered_map<std::string, size_t> places_;  // none is used twice
};

}  // namespace backend
