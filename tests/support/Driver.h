#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Files.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Texture.h"

// A person in front of the application: looks at what the window shows, taps, drags and types. Everything goes through
// the same door as a real mouse, so what is covered or switched off can't be tapped.
//
//     Driver driver;
//     StartTheApplication();
//     EXPECT_TRUE(driver.Tap("Save"));
//     EXPECT_TRUE(driver.Shows("Saved"));
//
// An element is named by its object's name or by a text that it shows; where several fit, the front-most one is meant.
// Failed steps say why, and what was there instead.
class Driver {
public:
    explicit Driver(int width = 1280, int height = 800);
    // Leaves an empty scene behind.
    ~Driver();

    // ---- Time ----
    void Frames(int count = 1);
    void Seconds(float seconds);
    // Runs frames until it holds, for at most half a real minute.
    testing::AssertionResult WaitFor(const std::function<bool()>& condition);

    // ---- Hands ----
    testing::AssertionResult Tap(const std::string& what);
    testing::AssertionResult LongPress(const std::string& what, float seconds = 0.8f);
    // In interface-independent pixels, over several frames.
    testing::AssertionResult Drag(const std::string& what, engine::Vec2 by);
    testing::AssertionResult Drag(const std::string& what, const std::string& onto);
    void TapAt(engine::Vec2 pixels);
    void DragFrom(engine::Vec2 from, engine::Vec2 to, int frames = 10);
    void Wheel(engine::Vec2 notches, engine::Vec2 at);
    void Type(const std::string& text);
    void Press(engine::Key key, bool withControl = false);

    // ---- Eyes ----
    // The front-most visible element, or none.
    engine::SceneObject* Find(const std::string& what) const;
    testing::AssertionResult Shows(const std::string& text) const;
    // All texts in the window, line by line, without markup.
    std::vector<std::string> Texts() const;
    // The whole window; without a renderer only its interface.
    engine::Ref<engine::Texture> Picture() const;
    bool SavePicture(const engine::Path& file) const;
    // The same for whoever wants to look: into the folder that the environment's PICTURES names, if it does.
    void Keep(const std::string& name) const;

private:
    testing::AssertionResult PlaceOf(const std::string& what, engine::Vec2& pixels) const;
};
