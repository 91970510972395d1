// The gift inbox: coins from other players, claimed one gift at a time.
#pragma once

#include <map>

#include "platform/objects/Node.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "server_client/services/People.h"

namespace economy {

class GiftRowUI : public Component {
 public:
  using Collect = Callback<GiftRowUI&, const std::string&>;  // the row, the gift's id
  void Setup(const std::string& id, const std::string& sId, int32_t amount, Collect onCollect);
  void ShowSender(const QuarnServer::Person& sender);

  Ref<Label> senderNameText, amountText;
  Ref<Image> avatarImage;
  Ref<Button> btnCollect, btnOpenProfile;
};

class GiftInboxPanelUI : public Component {
 public:
  static inline Ref<GiftInboxPanelUI> Instance;

  void OpenPanel();
  void ClosePanel();

  Ref<Node> panel, contentContainer, emptyHint;
  Ref<Label> totalGiftsAmountText;
  Ref<Button> btnClose;
  Template<GiftRowUI> rowTemplate;

  void OnCreate() override;

 private:
  void BuildList();
  void Claim(GiftRowUI& row, const std::string& giftId);
  std::map<std::string, Ref<GiftRowUI>> rows;  // by gift
};

// The number of waiting gifts, on the menu's gift button.
class GiftBadgeUI : public Component {
 public:
  static inline Ref<GiftBadgeUI> Instance;
  void RefreshBadge();

  Ref<Node> badgeObject;
  Ref<Label> countText;

  void OnCreate() override;
  void OnEnable() override { RefreshBadge(); }
};

GiftInboxPanelUI& GiftInboxLayout(Node& screen);
GiftRowUI& GiftRowLayout(Node& list);

}  // namespace economy
