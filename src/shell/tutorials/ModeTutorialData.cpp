#include "shell/tutorials/ModeTutorialData.h"

#include "platform/Json.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace shell {

ModeTutorialData ModeTutorialData::Of(std::string_view tableMode) {
  JsonObject all = ParseJsonObject(Files::Read(Folders::Assets() / "Tutorials.json").value_or(""));
  ModeTutorialData data;
  data.modeName = "Dovi";
  for (auto& [mode, ignored] : all)
    if (tableMode.starts_with(std::string_view(mode))) data.modeName = mode;
  const Json* found = Find(all, data.modeName);
  if (!found) return data;
  data.titleFa = TextOf(Find(*found, "title"));
  const Json* slides = Find(*found, "slides");
  if (!slides || !slides->is_array()) return data;
  for (const Json& slide : slides->get_array())
    data.slides.push_back({Picture::Load("Pictures/Tutorials/" + TextOf(Find(slide, "picture"))),
                           TextOf(Find(slide, "caption"))});
  return data;
}

}  // namespace shell
