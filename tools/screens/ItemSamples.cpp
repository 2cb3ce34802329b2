#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/PlayerState.h"
#include "screens/equipment/CharacterEquipmentManagementWidget.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/CharacterManagementDataType.h"

// Equipment and items of a character of some weeks, who plays on the stand-in server.

namespace {

void EnterPage(std::string page, Value data) {
  SignInAtServer(2);
  PageManager& pages = *Global::PageManager();
  pages.TransitionWithData(std::move(page), std::move(data));
  RunUntil([&] { return !pages.IsChangingPage() && !Global::NetworkManager()->IsNotworkProcessing(); });
}

template <CharacterManagementType tab>
void ShowTab() {
  EnterPage("CharacterManagementPage", CharacterManagementDataType{tab});
}

void ShowWeapons() {
  ShowTab<CharacterManagementType::inven>();
  Global::PageManager()->AddWidget("Widgets/CharacterEquipmentManagementWidget", 2001);
}

const AddSamples samples{{"hero", ShowTab<CharacterManagementType::info>, true},
                         {"gear", ShowTab<CharacterManagementType::inven>, true},
                         {"gems", ShowTab<CharacterManagementType::attribGem>, true},
                         {"wear", ShowWeapons, true}};

}  // namespace
