// The parts of the table's looks that come and go.
#pragma once

#include "table/DoviUIManager.h"

namespace table {

void TrumpPanels(Node& screen, DoviUIManager& ui);
void BidPanels(Node& screen, DoviUIManager& ui);
void KittyPanels(Node& screen, DoviUIManager& ui);
void Messages(Node& screen, DoviUIManager& ui);  // toasts and questions
void ThrowPanel(Node& screen, DoviUIManager& ui);
void ResultPanels(Node& screen, DoviUIManager& ui);

}  // namespace table
