#pragma once

#include <string>
#include <string_view>

namespace engine {

// The text without the values of tokens, sign-in codes, passwords and device ids, as they stand in addresses, headers
// and JSON. Everything that is logged, reported or shown as an error passes here.
std::string WithoutSecrets(std::string_view text);

// From the system's own source of chance: no seed repeats them.
std::string UnguessableBytes(size_t count);

}  // namespace engine
