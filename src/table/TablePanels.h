// The parts of the table's looks that come and go.
#pragma once

#include "table/DoviUIManager.h"

namespace table {

void TrumpPanels(Node& screen, TrumpParts& trump);
BidPanel TarneebBids(Node& screen);
BidPanel ShelemBids(Node& screen);
KittyPanel KittyPanels(Node& screen);
void Messages(Node& screen, DoviUIManager& ui);  // toasts and questions
// Over all that lies open: nothing else can be done meanwhile.
void Reconnecting(Node& screen, DoviUIManager& ui);
void ThrowPanel(Node& screen, DoviUIManager& ui);
ResultParts ResultPanels(Node& screen);

}  // namespace table
