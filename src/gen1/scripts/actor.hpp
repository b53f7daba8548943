#pragma once

#include "core/actor.hpp"

namespace gen1 {
using core::Actor;
}
