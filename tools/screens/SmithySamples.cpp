/*
 * Opens the smithy, its tabs and widgets, and the page for skills. Each sample starts with
 * OpenAtServer, which signs in and runs frames until the page, and the widget if there is one, has
 * settled. The samples differ only in the data they hand to the widget or in the tab they press.
 */
#include "core/Global.h"
#include "screens/smithy/SmithyExtractWidget.h"
#include "screens/smithy/SmithyPage.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/CharacterManagementDataType.h"

namespace {

using Tolvane::Item::eEquipmentType;
constexpr const char* kSmithy = "SmithyPage";

void ShowSmithy() { OpenAtServer(kSmithy); }
void ShowTab(int tab) {
  OpenAtServer(kSmithy);
  // Pressed through the button itself, as a player would do it. The index counts from 0, so
  // ShowOthers and ShowEssences press the second and third button.
  Global::PageManager()->CurrentPage()->ButtonList[tab]._buttonUIModule->_button->Click();
}
void ShowOthers() { ShowTab(1); }
void ShowEssences() { ShowTab(2); }

// The empty value goes to the page, while `data` goes to the widget.
void OpenForge(const SmithyManufactureData& data) {
  OpenAtServer(kSmithy, {}, "Widgets/SmithyManufactureWidget", data);
}
void ShowForge() { OpenForge({eEquipmentType::Weapon, 10102, true}); }
void ShowRings() { OpenForge({eEquipmentType::RING, 10502, true}); }
void ShowGems() { OpenForge({GeneralClassForUI::ItemForUI::eItemTypeGroup::AttribGem, 301001, false}); }
void ShowProvisions() { OpenForge({GeneralClassForUI::ItemForUI::eItemTypeGroup::Consumable, 0, false}); }
void ShowSkills() {
  OpenAtServer("CharacterManagementPage", CharacterManagementDataType(CharacterManagementType::skill));
}
void ShowExtraction() {
  OpenAtServer(kSmithy, {}, "Widgets/SmithyExtractWidget", SmithyExtractData(eEssenceType::All));
}

const AddSamples samples{{"skills", ShowSkills, true},        {"smithy", ShowSmithy, true},
                         {"smithy-others", ShowOthers, true}, {"smithy-essences", ShowEssences, true},
                         {"forge", ShowForge, true},          {"forge-rings", ShowRings, true},
                         {"forge-gems", ShowGems, true},      {"forge-provisions", ShowProvisions, true},
                         {"extraction", ShowExtraction, true}};

}  // namespace
