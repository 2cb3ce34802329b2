/*
 * Describes the sample screens to the engine and fills them with invented data. RegisterScreens
 * hands over the component types and the notes for generated layouts; the descriptions come from
 * the Parts and Operations functions, a few of which are written out here instead of in the
 * header. FillScreen then looks on a finished screen for the components it knows and writes texts,
 * icons and gauges through their fields. It creates nothing itself, so the fields must already be
 * filled by a layout.
 */
#include "tools/show/SampleScreens.h"

#include "engine/widgets/Layouts.h"

#include <fmt/format.h>

// Defines a static member, so it belongs in one source file and not in the header.
PLAIN(CustomButton, _buttonUIModule)

ComponentParts InventoryList::Parts() {
  // Written here and not with FIELDS because the header only declares InventoryPage ahead of this
  // class; at this point both are complete.
  static constexpr Member fields[] = {EXPAND(EACH(InventoryList, _inventoryPage, _countText))};
  return {fields, {}};
}

ComponentParts HpGaugeWidget::Parts() {
  using T = HpGaugeWidget;
  // Two EACH lists joined by a comma make one array of sixteen fields. EACH leaves no comma at its
  // end, so the one between them is needed.
  static constexpr Member fields[] = {EXPAND(EACH(T, isFixedUI, hpGuage, epGuage, spGuage, hpGaugeSprite,
                                                  hpGaugeDelaySprite, epGaugeSprite, spGaugeSprite, displayIconSprite)),
                                      EXPAND(EACH(T, _displayClassSprite, _main_Element_Image, _weak_Element_Image,
                                                  hpGaugeText, epGaugeText, displayLevelLabel, displayNameLabel))};
  return {fields, {}};
}

std::span<const NamedOperation> IngameControlWidget::Operations() {
  using T = IngameControlWidget;
  // Static, because the returned span only points at the array and has to stay valid after the
  // call. FIELDS in the header passes this list on through T::Operations(), so a new handler
  // counts only once it is named here.
  static constexpr NamedOperation operations[] = {
      OPERATION(T, OnPressMeleeAttackButton),     OPERATION(T, OnReleaseMeleeAttackButton),
      OPERATION(T, OnPressMovingStickTouchStick), OPERATION(T, OnReleaseMovingStickTouchStick),
      OPERATION(T, OnPressSkillButton),           OPERATION(T, OnReleaseSkillButton),
      OPERATION(T, OnPressCompanionSkillButton),  OPERATION(T, OnReleaseCompanionSkillButton),
      OPERATION(T, OnPressItemSkillButton)};
  return operations;
}

// Looks up the exact pair of class and field, and gives an empty note if there is none. ButtonList
// is declared by Widget, yet its entry stands under LobbyPage, so other widgets don't get these
// button names.
static Ui::FieldNote NoteOf(std::string_view type, std::string_view field) {
  static const std::map<std::pair<std::string_view, std::string_view>, Ui::FieldNote> notes = {
      {{"LobbyPage", "ButtonList"},
       {"Campaign, Mail, Options, Friends, Arena, Dungeons, Guild, -, Missions, Events", ""}},
      {{"InvenIndividualSalesWidget", ""}, {"Sell", ""}},
      {{"InventoryPage", "_invenTypeButtons"}, {"All, Use, Material, Gems, Runes, Shards", ""}},
      {{"InventoryPage", "_inventoryList"}, {"", "InventoryListElement"}},
      {{"InvenIndividualSalesWidget", "_holdtext"}, {"In the bag", ""}},
      {{"InvenIndividualSalesWidget", "_salesCosttext"}, {"Price", ""}},
  };
  const auto found = notes.find({type, field});
  return found == notes.end() ? Ui::FieldNote{} : found->second;
}

// A class with a base among these names it as the second argument, and Widget comes before those
// built on it. A new component in the header needs a line here too. CustomButton has none, as it
// is a plain value with a type of its own.
void RegisterScreens() {
  Ui::noteOf = NoteOf;
  RegisterComponent<ButtonUIModule>();
  RegisterComponent<UIBackButton>();
  RegisterComponent<Widget>();
  RegisterComponent<LobbyPage, Widget>();
  RegisterComponent<HudWidget, Widget>();
  RegisterComponent<ItemIcon>();
  RegisterComponent<InventoryListElement>();
  RegisterComponent<InventoryList, LongList>();
  RegisterComponent<InvenTypeButton>();
  RegisterComponent<InventoryInfo>();
  RegisterComponent<InventoryPage, Widget>();
  RegisterComponent<PopupWidget, Widget>();
  RegisterComponent<TouchStickWidget>();
  RegisterComponent<SkillButtonInfo>();
  RegisterComponent<ItemSkillButtonInfo>();
  RegisterComponent<HpGaugeWidget>();
  RegisterComponent<IngameControlWidget>();
  RegisterComponent<IngameBattlePage, Widget>();
  RegisterComponent<SliderUIModule>();
  RegisterComponent<InvenIndividualSalesWidget, Widget>();
}

namespace {

// Indexed by grade without a check, so grades run from 0 to 4.
constexpr Ui::Fill kGrades[] = {{{92, 104, 140, 255}, {52, 60, 88, 255}},
                                {{84, 158, 92, 255}, {36, 84, 56, 255}},
                                {{76, 132, 224, 255}, {34, 62, 134, 255}},
                                {{164, 96, 224, 255}, {82, 40, 138, 255}},
                                {{244, 170, 70, 255}, {152, 76, 26, 255}}};

// Skips an image that the layout left out. The part runs from 0 for empty to 1 for full.
void SetPart(const Ref<Image>& image, float part) {
  if (image) image->fillAmount = part;
}

// The icon is either an emoji or the name of a picture; both go through SetIcon.
struct Item {
  const char *icon, *name;
  int grade;
};
constexpr Item kItems[] = {{"🧪", "Healing potion", 1},
                           {"💎", "Clear diamond", 3},
                           {"📜", "Old blueprint", 2},
                           {"🔮", "Seer's orb", 4},
                           {"Item_20102", "Wave cutter", 4},
                           {"🦴", "Dragon bone", 2},
                           {"Item_30101", "Hunting bow", 0},
                           {"🪶", "Griffin feather", 2},
                           {"💍", "Ring of tides", 3},
                           {"🧿", "Ward eye", 3},
                           {"🌿", "Moonwort", 0},
                           {"🔥", "Ember", 1},
                           {"🪙", "Relic coin", 4},
                           {"🎁", "Mystery box", 2},
                           {"Item_40102", "Staff of tides", 3},
                           {"⚗", "Elixir", 2}};

// cooling is the share of the waiting time still left. At 0 the button shows its active image and
// no gauge; at .62 the active image goes and the gauge is filled to 62 percent. The seconds are a
// text of their own and aren't worked out from the share, so the caller has to keep the two
// plausible.
void Cool(const Ref<SkillButtonInfo>& button, const char* icon, const char* cost, float cooling, const char* seconds) {
  SetIcon(button->skillIconImage, icon);
  SetText(button->EpCostText, cost);
  SetActive(button->skillActiveImage, cooling == 0);
  SetActive(button->skillCoolTimeGaugeImage, cooling > 0);
  SetPart(button->skillCoolTimeGaugeImage, cooling);
  SetText(button->_skillCoolTimeGaugeText, seconds);
}

}  // namespace

void ItemIcon::Show(const char* icon, int count, int grade, const char* enchanted) {
  SetIcon(_iconImage, icon);
  // A single item shows no number. The text is emptied rather than skipped, so an icon that is
  // filled again keeps no old count.
  SetText(_itemCountText, count > 1 ? fmt::format("{}", count) : "");
  SetText(EnchantedText, enchanted);
  if (_gradeImage) _gradeImage->Host()->Get<Box>()->look.fill = kGrades[grade];
}

void HpGaugeWidget::Show(const char* name, const char* level, const char* icon, float hp, float ep) {
  SetText(displayNameLabel, name);
  SetText(displayLevelLabel, level);
  SetIcon(displayIconSprite, icon);
  // Full health is 8420 points, and the text is cut to whole points with a comma for the
  // thousands: .27 gives 2273, shown as "2,273". The padding to three digits keeps 2005 from
  // becoming "2,5".
  SetText(hpGaugeText, fmt::format("{},{:03}", int(hp * 8420) / 1000, int(hp * 8420) % 1000));
  SetPart(hpGaugeSprite, hp);
  SetPart(epGaugeSprite, ep);
}

// The checks stand side by side, without else, so a screen gets the data for each of these
// components that it carries. Inside a block most fields are used unchecked: a layout that lacks
// one of them can't be filled.
void FillScreen(const Ref<SceneObject>& screen) {
  if (const Ref<HudWidget> hud = screen->Get<HudWidget>()) {
    SetText(hud->_pageNameText, "Port Ossel");
    SetText(hud->CashText, "1,280"), SetText(hud->GoldText, "4,806,250");
    SetText(hud->StaminaText, "48/60"), SetText(hud->StaminaRemainTimeText, "(03:21)");
  }
  if (const Ref<PopupWidget> popup = screen->Get<PopupWidget>()) {
    SetText(popup->ContentsText, "Your bag is full.\nSell 12 items for 36,400 gold?");
    popup->ContentsText->Host()->Get<Box>()->look.size = 32 * .75f;  // sizes that code names are larger than ours
    // The text asks a question, so the panel for a single button is hidden and the one for two
    // stays as the layout has it.
    SetActive(popup->OnebuttontypePanel, false);
  }
  if (const Ref<InventoryPage> page = screen->Get<InventoryPage>()) {
    // The first count is the sum of the other five, and also the length of the list below. There
    // are six, so the page may have no more than six type buttons.
    const char* counts[] = {"64", "12", "31", "9", "8", "4"};
    for (size_t i = 0; i < page->_invenTypeButtons.size(); ++i)
      SetText(page->_invenTypeButtons[i]->_countText, counts[i]);
    page->_inventoryList->SetContents(64, [](const Ref<SceneObject>& element, int index) {
      // 7 and 16 share no factor, so sixteen rows in a row show all sixteen items, in the order 0,
      // 7, 14, 5 and so on. The 16 has to follow the length of kItems.
      const Item& item = kItems[index * 7 % 16];
      const Ref<InventoryListElement> row = element->Get<InventoryListElement>();
      // Counts lie between 1 and 90: row 0 gets 1 and so no number, row 1 gets 38, row 2 gets 75.
      row->_itemicon->Show(item.icon, index * 37 % 90 + 1, item.grade);
      SetActive(row->_toggleimage, index == 2);
    });
    const Ref<InventoryInfo> info = page->_inventoryInfo;
    SetText(info->_nameText, "Seer's orb"), SetText(info->_typeText, "Quest material"),
        SetText(info->_gradeText, "Legendary");
    SetText(info->_descText,
            "Looks back at whoever looks in. Three of them open the vault below the lighthouse.\n\nSells for 2,400 "
            "gold each.");
    info->_itemIcon->Show("🔮", 15, 4);
  }
  if (const Ref<IngameBattlePage> battle = screen->Get<IngameBattlePage>()) {
    // From here on the layout must offer two companion gauges, three star marks, four skill
    // buttons, two companion skill buttons and three item buttons, as they are reached by index.
    battle->playerHpGauge->Show("Yssa", "12", "Icon_Yssa", .82f, .55f);
    battle->companionHpGaugeList[0]->Show("Hadrik", "11", "Icon_Hadrik", .64f, .9f);
    battle->companionHpGaugeList[1]->Show("Mirune", "12", "Icon_Mirune", .27f, .35f);
    battle->bossMonsterHpGauge->Show("Lamp Eater", "15", "Monster_LampEater", .46f, .7f);
    SetText(battle->battleTimeText, "02:41");
    battle->StarMarks[2]->Get<Box>()->look.color = {{70, 80, 110, 255}, {46, 54, 80, 255}};
    const auto& control = battle->_ingameControlWidget;
    Cool(control->skillButtonInfos[0], "💨", "", 0, "");
    Cool(control->skillButtonInfos[1], "🔥", "20", .62f, "4.8");
    Cool(control->skillButtonInfos[2], "❄", "35", 0, "");
    Cool(control->skillButtonInfos[3], "☄", "80", 0, "");
    Cool(control->companionSkillButtonInfos[0], "🛡", "", 0, "");
    Cool(control->companionSkillButtonInfos[1], "⚡", "", .3f, "2.1");
    const char* items[] = {"🧪", "🍖", "💣"};
    // Counts down from "x3" to "x1".
    for (size_t i = 0; i < 3; ++i)
      SetIcon(control->itemSkillButtonInfos[i]->itemSkillIconImage, items[i]),
          SetText(control->itemSkillButtonInfos[i]->itemSkillRemainCountText, fmt::format("x{}", 3 - i));
  }
  if (const Ref<InvenIndividualSalesWidget> sale = screen->Get<InvenIndividualSalesWidget>()) {
    sale->_ItemIcon->Show("🧪", 15, 1);
    SetText(sale->_itemNametext, "Healing potion"), SetText(sale->_selectCounttext, "3"),
        SetText(sale->_holdtext, "15"), SetText(sale->_salesCosttext, "360");
  }
}
