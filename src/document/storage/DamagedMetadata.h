#pragma once

#include <string_view>

#include <pugixml.hpp>

// A project's title and its id on the server stand nowhere but in its metadata file. When a byte of that file is lost
// or wrong, they are still in the text.
namespace document::DamagedMetadata {

// Of what the parser made of the file; the empty node when it gave up.
bool IsDamaged(pugi::xml_node metadata);
// An element in `document` with the attributes that can still be made out.
pugi::xml_node Salvage(std::string_view text, pugi::xml_document& document);

}  // namespace document::DamagedMetadata
