#pragma once

#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/gallery/data/OnlineProjectList.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/server/OnlineApplication.h"
#include "app/shell/AppScreen.h"
#include "document/core/I18n.h"
#include "engine/base/Frame.h"
#include "engine/resources/Resources.h"
#include "support/StandIn.h"

namespace app {

// The package's designs in a backend. Photos that are ordered there, and pictures of models, are ready at once: each is
// the same small picture.
class PublishedDesigns {
    const std::string picture_ =
        Resources::Read("DesignStyles/Other-livingroom.jpg.bytes", Resources::Kind::Bytes).value();
    const StandIn photographer_ = StandIn::Photographer(picture_), thumbnailer_ = StandIn::Thumbnailer(picture_);
    const Path designs_ = Resources::Find("Designs/List")->parent_path();

public:
    TestBackend backend{{"--designs", designs_.string()}, {photographer_.Setting(), thumbnailer_.Setting()}};
    const size_t count = Split(*ReadFile(designs_ / "List"), "\n", false).size();
    const size_t firstPage = std::min<size_t>(count, 20);  // of the gallery
};

// The application on its tab of ideas.
class Ideas : public OnlineApplication {
protected:
    static Ref<OnlineProjectList> List() {
        return GetValue<Ref<Object>>(App::CurrentScreen()->parameters, "command").As<OnlineProjectList>();
    }
    static RoomFilterInfo& Filter() { return RoomBuilderState::Current().Filter(); }

    void OpenIdeas() {
        ASSERT_TRUE(driver_->Tap(I18n::Translate("#FindIdeasTab")));
        ASSERT_TRUE(Settles());
    }
    // The filters have come to rest, and the list has followed them.
    testing::AssertionResult Settles() {
        for (int step = 0; step < 6; step++) Frame::Run(.25f);
        return driver_->WaitFor([] { return List() && !List()->IsLoading(); });
    }
    static std::vector<std::string> Titles(const ProjectList& list) {
        std::vector<std::string> titles;
        for (const auto& item : list.Items()) titles.push_back(dynamic_cast<IProjectCard&>(*item).Record()->Title());
        return titles;
    }
    // Sorted, in one line.
    std::string Found() {
        EXPECT_TRUE(Settles());
        auto titles = Titles(*List());
        std::ranges::sort(titles);
        return Join(titles, "; ");
    }
};

}  // namespace app
