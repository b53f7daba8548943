#include "host/picture.hpp"

namespace host {

FIELDS(Picture, width, height)

}  // namespace host
