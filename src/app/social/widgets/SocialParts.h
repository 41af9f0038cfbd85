#pragma once

#include <functional>

#include "app/server/account/UserTopInfo.h"
#include "app/ui/TemplateParts.h"
#include "engine/canvas/Label.h"

// Filling the templates that show people. A part that a template lacks is skipped.
namespace app::social {

// Into the first label at or below the part. A text of the interface, already translated.
void SetText(const SceneObject& root, std::string_view name, std::string text);
// The same for what a person wrote: as it stands, and in its own direction.
void SetPlainText(const SceneObject& root, std::string_view name, std::string text);
// In place of what the part's button did.
void OnTap(const SceneObject& root, std::string_view name, std::function<void()> action);

// At once or when it has come, unless the image is gone or shows somebody else by then.
void ShowAvatar(Image* image, const UserTopInfo& user);

// On one line, and no longer than that.
std::string ShortName(const UserTopInfo& user, int maxLength = 22);
// As a heading: shorter on an upright phone.
std::string TitleName(const UserTopInfo& user);
// Markup for within a sentence: bold, and whatever it holds can't change the words around it.
std::string BoldName(const UserTopInfo& user);

}  // namespace app::social
