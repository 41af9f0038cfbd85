#pragma once

#include <cstdlib>
#include <memory>
#include <string>

#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Templates.h"
#include "support/Driver.h"

// The screens on which people use the application, for looking at parts of the interface and for checking them.
//
//     for (const Screen& screen : kScreens)
//         for (const char* language : {"en", "ar"}) {
//             OnScreen on(screen, language);
//             ... show something ...
//             on.driver.Seconds(1);
//             on.SavePicture("toolbars");
//         }
//
// Pictures are only written when the variable PICTURES names a folder.
struct Screen {
    const char* name;
    document::Device::Kind kind;
    int width, height;  // pixels
    float dpi;
    engine::Rect safe;
};

inline const Screen kScreens[] = {
    {"desktop", document::Device::Kind::Desktop, 1280, 800, 96, {0, 0, 1280, 800}},
    {"tablet", document::Device::Kind::Tablet, 2048, 1536, 264, {0, 0, 2048, 1536}},
    {"tablet-portrait", document::Device::Kind::Tablet, 1536, 2048, 264, {0, 0, 1536, 2048}},
    {"phone", document::Device::Kind::Phone, 1170, 2532, 460, {0, 102, 1170, 2289}},
    {"phone-landscape", document::Device::Kind::Phone, 2532, 1170, 460, {141, 63, 2250, 1107}},
};

class OnScreen {
public:
    OnScreen(const Screen& screen, const std::string& language)
        : driver(screen.width, screen.height), name_(std::string(screen.name) + "-" + language) {
        document::Device::SetKind(screen.kind);
        document::Device::SetFacts({.dpi = screen.dpi, .safeArea = screen.safe});
        document::I18n::SetCultureName(language);
        document::I18n::TranslateUI();
        app::GuiUtils::Start();
        driver.Frames(2);
    }
    ~OnScreen() {
        document::Device::SetKind(document::Device::Kind::Desktop);
        document::Device::SetFacts({});
        document::I18n::SetCultureName("en-US");
        document::I18n::TranslateUI();
        engine::Canvas::SetScale(1);
    }

    // Also looks for texts that are cut, or longer than their place.
    void SavePicture(const std::string& family) const {
        for (const engine::Canvas* canvas : engine::Canvas::Active())
            for (const engine::Label* label : canvas->Owner().GetAllBelow<engine::Label>(false)) {
                if (label->Text().empty() || label->Overflow() == engine::TextOverflow::Ellipsis) continue;
                const engine::Vec2 size = label->Laid().Size(), place = label->Area().Size();
                EXPECT_TRUE(!label->Laid().IsCut() && size.x <= place.x + 1 && size.y <= place.y + 1)
                    << family << "-" << name_ << ": \"" << label->Text() << "\" has " << place.x << " x " << place.y
                    << " and needs " << size.x << " x " << size.y;
            }
        driver.Keep(family + "-" + name_);
    }

    Driver driver;

private:
    std::string name_;
};
