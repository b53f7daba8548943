// The names that maps, saves, scripts and battles of generation 1 share: one constant each, in a small header by kind. Use the constant
// everywhere, and never rename one: saves hold these names. Rooms of the generation see `maps::HOME_TOWN`, all others
// `core::gen1::maps::HOME_TOWN`.
#pragma once

namespace core::gen1 {}
namespace gen1 {
using namespace core::gen1;
}
