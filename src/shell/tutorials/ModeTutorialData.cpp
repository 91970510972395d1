#include "shell/tutorials/ModeTutorialData.h"

#include "platform/Json.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace shell {

namespace {

const JsonObject& AllTutorials() {
  static const JsonObject& all =
      *new JsonObject(ParseJsonObject(Files::Read(Folders::Assets() / "Tutorials.json").value_or("")));
  return all;
}

std::string TutorialOf(std::string_view tableMode) {
  for (auto& [mode, ignored] : AllTutorials())
    if (tableMode.starts_with(std::string_view(mode))) return mode;
  return tableMode.starts_with("Table_") || tableMode == "Friendly" ? "Dovi" : "";
}

}  // namespace

bool ModeTutorialData::Exists(std::string_view tableMode) { return !TutorialOf(tableMode).empty(); }

ModeTutorialData ModeTutorialData::Of(std::string_view tableMode) {
  ModeTutorialData data;
  data.modeName = TutorialOf(tableMode);
  const Json* found = Find(AllTutorials(), data.modeName);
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
