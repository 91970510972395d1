#include "clans/ClanMenuView.h"
#include "ui_kit/Popups.h"

namespace clans {

void ClanPopupsLayout(Node& overlays, ClanMenuView& view) {
  ContextMenu parts = MakeContextMenu(overlays, "ContextMenu");
  view.ContextMenu = parts.whole->Add<ClanContextMenuView>([&](ClanContextMenuView& context) {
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

  Node& dialog = MakePopup(overlays, "Confirmation", {.title = "اتحاد", .crown = "Icons/Clan"});
  view.ConfirmationPanel = dialog;
  view.ConfirmationText = Sized(Large(dialog, "", "ConfirmationText"), 43, TextWeight::Medium);
  view.ConfirmationText->style.persianDigits = true;
  FillAcross(view.ConfirmationText->node).Get<LayoutItem>()->minHeight = 120;
  Node& answers = FillAcross(Row(dialog, {.gap = 20, .name = "Answers"}));
  view.ConfirmButton = ActionButton(answers, "بله", "Confirm");
  view.CancelConfirmation = ActionButton(answers, "نه", "Cancel", Tones::kSlate);
  Closable(dialog);

  view.Notice = Toast(overlays, "", Tones::kDeep, "ClanNotice");
  view.Notice->style.wrap = true;
  view.Notice->style.persianDigits = true;
  view.Notice->node.GetOrAdd<LayoutItem>().maxWidth = 880;
  view.Notice->node.Parent()->SetAnchor({0.5f, 0});
}

}  // namespace clans
