#pragma once

#include <string>

#include "engine/base/Files.h"

// A shell script in the place of one of the backend's workers, which need a display and take their time.
//
//     const StandIn photographer = StandIn::Photographer(jpeg);
//     TestBackend backend({}, {photographer.Setting()});
class StandIn {
public:
    // `worker` is "PHOTOGRAPHER", "CONVERTER" or "THUMBNAILER". The lines run in the job's folder. $OWN names a folder
    // of the script's own, where `picture` lies as "picture".
    StandIn(const std::string& worker, const std::string& lines, const std::string& picture = "")
        : setting_("MARBELVINE_" + worker + "=" + File("script").string()) {
        engine::WriteFile(File("picture"), picture);
        engine::WriteFile(File("script"), "#!/bin/sh\nOWN=$(dirname \"$0\")\n" + lines + "\n");
        std::filesystem::permissions(File("script"), std::filesystem::perms::owner_all);
    }
    // Every photo is that one, and is ready once the lines `before` have run.
    static StandIn Photographer(const std::string& jpeg, const std::string& before = "") {
        return {"PHOTOGRAPHER", before + "\ncp \"$OWN/picture\" photo.jpg", jpeg};
    }
    // Every picture of a model is that one: taking real ones needs a display.
    static StandIn Thumbnailer(const std::string& jpeg) {
        return {"THUMBNAILER", "for n in 0 1 2 shadow; do cp $OWN/picture $n.jpg; done", jpeg};
    }

    // For the backend's environment.
    const std::string& Setting() const { return setting_; }
    // In its own folder.
    engine::Path File(const std::string& name) const { return folder_ / name; }

private:
    engine::TemporaryFolder folder_;
    std::string setting_;
};
