#pragma once

// See engine/Precompiled.h.
#include <pugixml.hpp>

#include "engine/Precompiled.h"
