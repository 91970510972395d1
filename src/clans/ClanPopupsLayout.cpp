#include "clans/ClanParts.h"
#include "ui_kit/Popups.h"

namespace clans {

ClanContextMenuView& ClanContextMenuLayout(Node& overlays) {
  ContextMenu parts = MakeContextMenu(overlays, "ContextMenu");
  return parts.whole->Add<ClanContextMenuView>([&](ClanContextMenuView& context) {
    context.Box = parts.box;
    context.Title = parts.title;
    auto action = [](const Tone& tone) {
      return [tone](Node& parent) -> Button& {
        return PriceButton(parent, "", nullptr, "Action", {.height = 90, .tone = tone});
      };
    };
    context.ActionTemplate = action(Tones::kSlate);
    context.NegativeActionTemplate = action(Tones::kRed);
  });
}

ClanConfirmation ClanConfirmationLayout(Node& overlays) {
  Node& dialog = MakePopup(overlays, "Confirmation", {.title = "اتحاد", .crown = "Icons/Clan"});
  Label& text = Sized(Large(dialog, "", "ConfirmationText"), 43, TextWeight::Medium);
  text.style.persianDigits = true;
  FillAcross(text.node).Get<LayoutItem>()->minHeight = 120;
  Node& answers = FillAcross(Row(dialog, {.gap = 20, .name = "Answers"}));
  Button& yes = ActionButton(answers, "بله", "Confirm");
  Button& no = ActionButton(answers, "نه", "Cancel", Tones::kSlate);
  Closable(dialog);
  return {dialog, text, yes, no};
}

Label& ClanNoticeLayout(Node& overlays) {
  Label& notice = Toast(overlays, "", Tones::kDeep, "ClanNotice");
  notice.style.wrap = true;
  notice.style.persianDigits = true;
  notice.node.GetOrAdd<LayoutItem>().maxWidth = 880;
  notice.node.Parent()->SetAnchor({0.5f, 0});
  return notice;
}

}  // namespace clans
