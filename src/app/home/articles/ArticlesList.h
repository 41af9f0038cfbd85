#pragma once

#include "app/home/HomeViews.h"
#include "app/server/api/Json.h"

namespace app {

// What the backend publishes to read, fetched page by page as one scrolls. Pages are kept for the run.
class ArticlesList final : public ListCommand {
public:
    // Fetches the first page without a word, for HasArticles.
    static void LookForArticles();
    static bool HasArticles();

    void ExtendItems() override;
    bool IsLoading() const override { return status_ == Status::Loading; }
    document::Caption EmptyItemsTitle() const override;
    std::vector<std::vector<int>> RowsPattern() const override;
    int RowsPadding() const override;
    int CellMargin() const override { return 12; }
    int StartPadding() const override { return CellMargin(); }
    void Dispose() override;

protected:
    void Init() override;

private:
    enum class Status { Ready, Loading, Error };
    Routine LoadItems();
    Ref<GalleryItem> CardOf(const Json& article);
    void SetStatus(Status status, std::string errorText = "");

    Status status_ = Status::Ready;
    std::string errorText_;
    int loadedItemsCount_ = 0;  // with those that were left out
    RunningRoutine loading_;
};

class ArticlesView final : public ListView {
    Ref<ListCommand> CreateList(const Parameters&) override { return Make<ArticlesList>(); }
    void FillToolbars(const Parameters& parameters) override;
};

void NavigateArticles();

}  // namespace app
