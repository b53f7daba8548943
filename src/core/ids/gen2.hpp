// The names that maps, saves, scripts and battles of generation 2 share, by kind. What the first generation calls by the same name is
// taken over from there. Rooms of the generation see `moves::HEADBUTT`, all others `core::gen2::moves::HEADBUTT`.
#pragma once

namespace core::gen2 {}
namespace gen2 {
using namespace core::gen2;
}
