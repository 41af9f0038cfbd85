/*
 * Finds ids by their traits with bitsets instead of looking at each entry. Ids fill blocks of
 * fixed size, and a block keeps, for each trait name and value, the set of places that have it.
 * Find combines these sets block by block and turns the places that are left into ids.
 */
#include "service/TraitIndex.h"

#include <algorithm>
#include <bit>

namespace backend {

void TraitIndex::Put(const std::string& id, const Traits& traits) {
    // An id that is put again gets a new place, and its old one no longer counts.
    Remove(id);
    if (blocks_.empty() || blocks_.back().ids.size() == kBlockSize) blocks_.emplace_back();
    Block& block = blocks_.back();
    const size_t place = block.ids.size();
    block.ids.push_back(id);
    block.present.set(place);
    // Block and place in one number, which Remove takes apart by division and remainder.
    places_[id] = (blocks_.size() - 1) * kBlockSize + place;
    for (const Trait& trait : traits)
        for (uint64_t rest = trait.values; rest; rest &= rest - 1)
            block.byNameAndValue[trait.name][std::countr_zero(rest)].set(place);
}

void TraitIndex::Remove(const std::string& id) {
    // Only the presence is cleared. The id and its trait bits stay behind, and the place isn't
    // used again.
    if (const auto known = places_.extract(id))
        blocks_[known.mapped() / kBlockSize].present.reset(known.mapped() % kBlockSize);
}

// Values within a trait are alternatives: having one of them is enough.
TraitIndex::Members TraitIndex::Block::Having(const Trait& trait) const {
    Members having;
    if (const auto named = byNameAndValue.find(trait.name); named != byNameAndValue.end())
        for (const auto& [value, members] : named->second)
            if (trait.values >> value & 1) having |= members;
    return having;
}

std::optional<std::vector<std::string>> TraitIndex::Find(const Traits& wanted, const Traits& unwanted,
                                                         size_t most) const {
    std::vector<std::pair<const Block*, Members>> hits;
    size_t count = 0;
    for (const Block& block : blocks_) {
        Members left = block.present;
        // Every wanted trait must fit and no unwanted one may; a block is left as soon as nothing
        // remains.
        if (!std::ranges::all_of(wanted, [&](const Trait& trait) { return (left &= block.Having(trait)).any(); }) ||
            !std::ranges::all_of(unwanted, [&](const Trait& trait) { return (left &= ~block.Having(trait)).any(); }))
            continue;
        // None means more than `most` hits; no hits at all give an empty list.
        if ((count += left.count()) > most) return {};
        hits.emplace_back(&block, left);
    }
    std::vector<std::string> ids;
    for (const auto& [block, members] : hits)
        for (size_t place = 0; place < block->ids.size(); ++place)
            if (members[place]) ids.push_back(block->ids[place]);
    return ids;
}

}  // namespace backend
