// A save may name what a mod brought that is switched off now. `validateGen1` puts such creatures and items into the save's
// quarantine, `orphaned`, and gives them back once they are known again. A sound record stays exactly as it was.
#pragma once

#include "base/table.hpp"

namespace save {

// A record of generation 1 against the merged dataset. The report: `lostMons` {`species`, `from`}, `lostItems` {`id`, `count`, `from`},
// `remappedMaps` {`id`, `to`, `field`}, `restoredMons` {`species`, `box`}, `restoredItems` {`id`, `count`}. The owner adds `recovered` and
// `modsDiff` when the game goes on.
Ref<Table> validateGen1(Table& save, const Value& data);
bool emptyReport(const Value& report);

}  // namespace save
