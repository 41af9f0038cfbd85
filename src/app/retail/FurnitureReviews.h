#pragma once

#include <vector>

#include "document/retail/IkeaRecords.h"
#include "engine/scene/SceneObject.h"

namespace app {

// What customers think of a product, in the parts of its sheet. Their words are shown as plain text.
class FurnitureReviews {
public:
    // Hidden without a rating; the count is told from 1 on.
    static void ShowRating(engine::SceneObject& part, float rating, int count);
    // Hidden without any.
    static void ShowReviews(engine::SceneObject& section, const std::vector<document::IkeaReview>& reviews);
};

}  // namespace app
