/*
 * Throws the `std::logic_error` that dereferencing an empty `Ref` ends in.
 */
#include "base/ref.hpp"

#include <stdexcept>

namespace base {

void raiseEmptyRef() { throw std::logic_error("something is used that is not there (any more)"); }

}  // namespace base
