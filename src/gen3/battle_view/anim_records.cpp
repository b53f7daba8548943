/*
 * Instantiates both pools with all their members, used or not.
 */
#include "gen3/battle_view/anim_records.hpp"

namespace gen3 {

template class AnimPool<AnimSprite, 128, false>;
template class AnimPool<AnimTask, 48, true>;

}  // namespace gen3
