// Lets the code of each folder use the namespaces of the folders that it builds on, without a prefix.
#pragma once

// clang-format off
namespace platform {}
namespace card_core { using namespace platform; }
namespace framework { using namespace platform; }
namespace server_client { using namespace framework; }
namespace sessions { using namespace server_client; }
namespace match { using namespace sessions; using namespace card_core; }
namespace ui_kit { using namespace match; }
namespace economy { using namespace ui_kit; }
namespace palace { using namespace ui_kit; }
namespace profile { using namespace ui_kit; }
namespace social { using namespace ui_kit; }
namespace clans { using namespace ui_kit; }
namespace table { using namespace ui_kit; }
namespace shell { using namespace ui_kit; }
namespace realtime { using namespace framework; }
// clang-format on
