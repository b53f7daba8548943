// Every room uses the names of `base` without a prefix.
#pragma once

namespace base {}

namespace host {
using namespace base;
}
namespace events {
using namespace base;
}
namespace core {
using namespace base;
}
namespace creatures {
using namespace base;
}
namespace save {
using namespace base;
}
namespace mods {
using namespace base;
}
namespace import {
using namespace base;
}
namespace display {
using namespace base;
}
namespace sound {
using namespace base;
}
namespace render {
using namespace base;
}
namespace touch {
using namespace base;
}
namespace owner {
using namespace base;
}
namespace gen1 {
using namespace base;
}
namespace gen2 {
using namespace base;
}
namespace gen3 {
using namespace base;
}
namespace box {
using namespace base;
}
namespace links {
using namespace base;
}  // namespace links
namespace voxel {
using namespace base;
}
namespace launcher {
using namespace base;
}
namespace shell {
using namespace base;
}
