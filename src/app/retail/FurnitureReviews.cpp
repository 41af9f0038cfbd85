/*
 * Writes a product's rating and its customers' reviews into the parts of its sheet. Stars and
 * review rows are made from templates, and the old ones are cleared first, so the same sheet can
 * be filled again for another product. Parts with nothing to tell are hidden.
 */
#include "app/retail/FurnitureReviews.h"

#include <algorithm>

#include "app/server/api/ServerTime.h"
#include "app/ui/gallery/TileParts.h"
#include "document/core/DateTimeHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

namespace {

constexpr int kStars = 5;
// A shop may send any amount; this much is laid out at once.
constexpr size_t kMostReviews = 50;
// Applies to the author, the title and the content separately.
constexpr int kLongestText = 2000;

void Clear(const SceneObject& parent) {
    // Loops over a copy, because destroying a child may change the list itself.
    for (const auto& child : std::vector(parent.Children())) child->Destroy();
}

void ShowStars(SceneObject& row, float rating) {
    Clear(row);
    for (int i = 0; i < kStars; i++) {
        const auto star = Templates::Instantiate("Dialogs/furniture-info-dialog/furniture-rating-star", &row);
        Rectangle& filled = *star->Find("Filled")->Get<Rectangle>();
        // Each star shows its share of the rating: 3.7 fills three stars whole, the fourth to 0.7
        // and the fifth not at all. The width shrinks from the template's own, which is why the
        // stars are made anew.
        filled.SetWidth(filled.Width() * std::clamp(rating - float(i), 0.f, 1.f));
    }
}

void LoadReview(SceneObject& row, const IkeaReview& review) {
    const auto created = ServerTime::Read(review.created);
    ShowStars(*row.Find("Stars"), review.rating);
    // A date that can't be read leaves the text empty.
    ShowText(row, "Date", created ? DateTimeHelper::GetRelativeDate(Clock::ToLocal(*created)) : "");
    for (const auto& [part, text] :
         {std::pair("Author", &review.author), {"Title", &review.title}, {"Content", &review.content}})
        ShowText(row, part, Characters(*text, 0, kLongestText));
}

}  // namespace

void FurnitureReviews::ShowRating(SceneObject& part, float rating, int count) {
    part.SetActive(rating > 0);
    if (rating <= 0) return;
    ShowStars(*part.Find("Stars"), rating);
    // Where the decimal sign is a comma, 4.5 becomes 4,5. With a count of 12 the text reads 4,5
    // (12).
    const std::string number = Replaced(ToGeneralText(rating, 2), ".", I18n::CurrentCultureInfo().DecimalSign());
    ShowText(part, "RatingText", count < 1 ? number : Concat(number, " (", count, ")"));
}

void FurnitureReviews::ShowReviews(SceneObject& section, const std::vector<IkeaReview>& reviews) {
    SceneObject& rows = *section.Find("Rows");
    Clear(rows);
    section.SetActive(!reviews.empty());
    ShowText(section, "Header", I18n::Translate("#CustomersReviews"));
    // The word is a plural, and one needs no counting.
    ShowText(section, "Count", reviews.size() > 1 ? I18n::Concat({ToText(reviews.size()), " ", "reviews"}) : "");
    // Only the rows are limited: of 120 reviews 50 are laid out, while the count above still says
    // 120.
    for (size_t i = 0; i < std::min(reviews.size(), kMostReviews); i++) {
        const auto row = Templates::Instantiate("Dialogs/furniture-info-dialog/furniture-review-item", &rows);
        row->SetName(Concat("review", i));
        LoadReview(*row, reviews[i]);
    }
}

}  // namespace app
