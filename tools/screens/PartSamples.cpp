/*
 * Shows single parts of the interface, such as icons, popups and a long list, without one of the
 * game's pages around them. A sample either calls the UI manager directly or writes a small layout
 * as text, has MakePanel build it, and then finds the components in it to fill them. Where several
 * components of one kind are filled, they are matched to their data by order, so a layout and the
 * values below it must be changed together.
 */
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/HuntTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/Page.h"
#include "ui/UIManager.h"
#include "ui/controls/ItemModules.h"
#include "ui/icons/CharacterIcon.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/icons/ItemIcon.h"
#include "ui/lists/DynamicListGrid.h"
#include "ui/messages/CountSliderPopup.h"
#include "ui/rewards/RewardItemCollection.h"

namespace {

using namespace Database::game;

void ShowRewards() {
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = 12'500, .cash = 30, .exp = 840, .stamina = 5}, {}, eRewardItemType::HuntReward);
  rewards.Additem(10201, 1, eRewardItemType::ClassReward);
  rewards.Additem(200, 3, eRewardItemType::companionMission);
  // A copy on the heap, as the local collection ends with this function.
  Global::UIManager()->ShowRewards("Stage cleared!", std::make_shared<RewardItemCollection>(rewards));
}

void ShowIcons() {
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  panel center middle w=1080 gap=26
    title "Items"
    "Items": row gap=22
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
      ItemIcon
    title "Companions"
    "Companions": row gap=22
      CompanionIcon
      CompanionIcon
      CompanionIcon
      CompanionIcon
      CompanionIcon)");
  const auto icons = panel->GetAllBelow<ItemIcon>();
  // Item doesn't skip the gem id 0: it makes a socket entry too, so this item has four and the
  // last 306001 stays in fourth place.
  const std::shared_ptr<t_inventory> items[] = {Item(100, 12'500), Item(10101, 1, 12, {301001, 306001, 0, 306001}),
                                                Item(10201, 1, 3), Item(60201, 1, 7, {302001, 306001}),
                                                Item(10401, 1),    Item(10501, 1, 1),
                                                Item(200, 25),     Item(10601, 4)};
  int i = 0;
  // Eight items for the eight icons of the layout; one more item would need one more ItemIcon.
  for (const auto& item : items) icons[static_cast<std::size_t>(i++)]->SetIcon(*item);
  i = 0;
  using TBL::CharacterTable::Character;
  const auto companions = panel->GetAllBelow<CompanionIcon>();
  for (const auto& row : Character::All()) {
    // i counts the companions shown, not the rows passed, so skipped rows leave no gap. Once the
    // five icons are used, the rest of the table is passed over.
    if (row->Character_division != 2 || i == std::ssize(companions)) continue;
    // The second value runs 10, 17, 24, 31, 38, and just the last icon gets true.
    companions[static_cast<std::size_t>(i)]->Show({row, 10 + i * 7, i, i + 1, i == 4});
    ++i;
  }
}

void ShowPopup() {
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, "New content has to be downloaded (12.4 MB). Download it now?");
}

void ShowToastOfLock() {
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  row center middle gap=30
    ButtonList: main w=260 icon=sword "Campaign"
    ButtonList: button w=260 icon=castle "Dungeons"
    ButtonList: button w=260 icon=trophy "Arena")");
  const Ref<Page> page = panel->Get<Page>();
  page->SetCustomButton(0, {});
  page->SetCustomButton(1, {});
  const auto locked = page->GetCustomButton(2)->_buttonUIModule;
  // Locked before the click, since the click is there to show what a locked button answers.
  locked->Lock("Opens at level 30.");
  locked->_button->Click();
}

void ShowLoading() {
  const auto field = TBL::HuntTable::FieldInfo::FindIf([](const auto& row) { return row.Area_ID == 30; });
  Global::UIManager()->OnLoadingProgress(true, true, field);
}

void ShowDawn() { Global::UIManager()->OnLoadingProgress(true, false); }

void ShowWaiting() { Global::UIManager()->OnNetworkCommunicationProgress(true, "Connecting..."); }

void ShowCount() {
  const Ref<SceneObject> panel = MakePanel("Page: page\n  CountSliderPopup");
  const auto popup = panel->GetBelow<CountSliderPopup>(Engine::Visit::All);
  popup->Set(Item(200, 25), 25, {popup, [](bool, int) {}});
  // Comes after Set, so that 9 of the 25 is what stays on the slider.
  popup->_sliderUIModule->_slider->Set(9);
}

// A room as its host sees it, and a stack of items.
void ShowMembers() {
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  row center middle gap=30
    panel
      title "Party"
      CharacterIcon
      CharacterIcon
      CharacterIcon
      CharacterIcon
    StackItemInfoUIModule middle)");
  // Makes the player the host: both get uid 1, and the members are numbered on from there.
  const std::int64_t host = Global::DataManager()->GameDataTable()->uid = 1;
  const char* const names[] = {"Marisol", "Wren", "Aldous the Patient"};
  int i = 0;
  for (const auto& icon : panel->GetAllBelow<CharacterIcon>()) {
    GameSlice::DisplayGameTables member;
    if (i < std::ssize(names)) member.name = names[i];
    member.uid = host + i;
    member.is_ready = i == 1;
    member.m_t_character = std::make_shared<t_character>();
    member.m_t_character->character_id = i + 1;
    member.m_t_character->level = static_cast<std::int16_t>(24 - 3 * i);
    // The fourth icon has no name in the list and gets null in place of a member, as an empty
    // place in the room. The three before it have levels 24, 21 and 18.
    icon->SetIconByGuildUserInfo(i, host, i < std::ssize(names) ? &member : nullptr, {});
    // i goes up after the comparison, so the second icon is the selected one, the same that is
    // ready.
    icon->SetSelectedObjectActive(i++ == 1);
  }
  panel->GetBelow<StackItemInfoUIModule>()->SetInfo(Item(72001, 25).get());
}

// A row for ShowList. Nothing here assigns the three references; Parts lists them for the
// component system, and its array is static so that it outlives the call.
class SampleRow : public DynamicListElement {
 public:
  Ref<ItemIcon> icon;
  Ref<Text> name, count;
  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(SampleRow, icon), MEMBER(SampleRow, name), MEMBER(SampleRow, count)};
    return {fields, {}};
  }
};

// Of a thousand rows, on the way down.
void ShowList() {
  // The type and its name are set up before MakePanel reads the layout, which asks for a
  // SampleRow.
  RegisterComponent<SampleRow, DynamicListElement>();
  componentTypeOf<SampleRow>.name = "SampleRow";
  const Ref<SceneObject> panel = MakePanel(R"(Page: page
  panel center middle w=760 h=560
    title "Inventory"
    "List": DynamicListGrid tall
      SampleRow)");
  const auto list = panel->FindBelow("List")->Get<DynamicListGrid>();
  const auto items = TBL::ItemTable::Item::All();
  // Sets all three parts on each call, so nothing of an earlier index stays on an element. The
  // remainder repeats the table when it has fewer than a thousand items, and needs it not to be
  // empty. The items are captured by copy because the list can call this after ShowList has
  // returned.
  list->fill = {list, [items](const Ref<DynamicListElement>& element, int index) {
                  const auto row = CastTo<SampleRow>(element);
                  const auto& item = items[static_cast<std::size_t>(index) % items.size()];
                  row->icon->SetIconByTable(item.get());
                  SetText(row->name, item->Name);
                  SetText(row->count, fmt::format("Nr. {}", index + 1));
                }};
  // Comes after fill, which supplies what the rows show, and before PlaceOf, which is asked about
  // one of these rows.
  list->SetContents(1000);
  // Goes 30 beyond the place of index 437, the row labelled Nr. 438.
  list->ScrollTo(list->PlaceOf(437) + 30);
}

const AddSamples samples{{"rewards", ShowRewards},  {"icons", ShowIcons},           {"popup", ShowPopup},
                         {"lock", ShowToastOfLock}, {"loading", ShowLoading, true}, {"waiting", ShowWaiting},
                         {"dawn", ShowDawn},        {"count", ShowCount},           {"members", ShowMembers},
                         {"list", ShowList}};

}  // namespace
