/*
 * Lets the player choose a character, its name and its looks, and asks for it to be created. Set
 * opens the panel and binds the buttons; pressing one that is not owned yet leads to SetClassInfo,
 * which resets the choices and reports the character through characterObjectAction_. Init fills
 * the looks and picks the first option of each kind. Choose puts each choice into createOpt_,
 * which OnCreateCharacter reads, and onto the shown model. The camera runs beside this:
 * SetZoomCamera starts a move, Update carries it out and OnDisabled puts the camera back.
 */
#include "screens/characters/CharacterMakingPanel.h"

#include "base/Entries.h"
#include "base/Numbers.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterInfoHelper.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "player/SkillMangementUtility.h"
#include "protocol/Characters.h"
#include "screens/characters/Nickname.h"
#include "tables/CharacterCostomizeTable.h"
#include "tables/Messages.h"
#include "ui/CoroutineExtension.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <charconv>

using System::Linq::MessageExtentions;
using TBL::CharacterCostomizeTable::CostomizeTable;

namespace {

constexpr int kInfoTab = 0, kLooksTab = 1, kZoomOutButton = 2, kZoomInButton = 3;

// "FF0000FF" is red. What is no such number is white.
std::int64_t ReadColour(std::string_view text) {
  std::uint32_t rgba = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), rgba, 16);
  // The whole text has to be read: "12G4" stops at the G and "1FFFFFFFF" does not fit 32 bits, so
  // both give white, as does an empty text.
  return error == std::errc() && end == text.data() + text.size() ? rgba : 0xFFFFFFFF;
}

Color ToColour(std::int64_t rgba) {
  // Each part is one byte, red on top and alpha at the bottom: FF8000FF gives 1, 128 / 255 or
  // about 0.5, 0 and 1.
  const auto part = [rgba](int shift) { return static_cast<float>(rgba >> shift & 0xFF) / 255; };
  return {part(24), part(16), part(8), part(0)};
}

}  // namespace

ComponentParts CharacterCustomizeElement::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterCustomizeElement, _buttonUIModule, _selected, _dataObj);
  return {fields, {}};
}

void CharacterCustomizeElement::Set(std::int64_t data, Action action) {
  data_ = data;
  const auto choose = [this, action = std::move(action)] {
    if (!action) return;
    // The action comes first, as it takes the highlight off the option chosen before; this one is
    // lit afterwards.
    action(this);
    SetSelected(true);
  };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, choose});
}

static constexpr Member offsetMembers[] = MEMBERS(CharacterZoomOffset, pos, name);
constinit const Type CharacterZoomOffset::type = StructType<CharacterZoomOffset>(offsetMembers);

ComponentParts CharacterMakingPanel::Parts() {
  using Panel = CharacterMakingPanel;
  static constexpr Member fields[] =
      MEMBERS(Panel, _nicknameInput, _characterStatInfoElement, _createButtonUIModule, _randomNicknameButtonUIModule,
              _backButtonUIModule, _skillIcon, CharacterMakingSelectButtons, _characterNameText, _characterDescText,
              _skillInfoObj, _skillName, _skillDesc, _skillImg, _tabObject, _faceElement, _hairElement,
              _hairColorElement, _clothElement, _zoomOffset, _zoomInObj, _zoomOutObj);
  static constexpr NamedOperation operations[] = {OPERATION(Panel, SaveCustomizing),
                                                  OPERATION(Panel, OnClickCloseSkillInfo)};
  return {fields, operations};
}

void CharacterMakingPanel::OnCreated() {
  for (const int tab : {kInfoTab, kLooksTab}) SetCustomButton(tab, {this, [this, tab] { SetTabInfo(tab); }});
  SetCustomButton(kZoomOutButton, {this, [this] { SetZoomCamera(CharacterZoomType::ZoomOut); }});
  SetCustomButton(kZoomInButton, {this, [this] { SetZoomCamera(CharacterZoomType::ZoomIn); }});
  SetTabInfo(curTabIndex_);
  if (_nicknameInput) _nicknameInput->onValueChanged.Add({this, &CharacterMakingPanel::OnNameChanged});
}

void CharacterMakingPanel::Set(int characterid, Callback<int> characterObjectAction, Callback<int> action) {
  SetActive(Host(), true);
  OnClickCloseSkillInfo();
  characterid_ = characterid;
  // An empty action keeps the one from an earlier call.
  if (action) action_ = std::move(action);
  characterObjectAction_ = std::move(characterObjectAction);
  if (_createButtonUIModule)
    _createButtonUIModule->SetButtonAction(true, {this, &CharacterMakingPanel::ConfirmCreation});
  if (_backButtonUIModule) _backButtonUIModule->SetButtonAction(true, {this, [this] { action_(characterid_); }});
  const auto& owned = Global::DataManager()->DisplayGameServerInfos;
  int id = 0;
  for (const Ref<CharacterSelectButton>& button : CharacterMakingSelectButtons) {
    // The buttons stand in the order of the character ids, which start at 1: the third button is
    // for character 3.
    ++id;
    const auto entry = std::ranges::find_if(
        owned, [id](const auto& each) { return each->m_t_character && each->m_t_character->character_id == id; });
    const bool isOwned = entry != owned.end();
    // A character that is owned already ends the making and goes back with its id; the others are
    // shown here for creation.
    const auto press = [this, id, isOwned] { isOwned ? action_(id) : SetClassInfo(id); };
    button->Set(id, isOwned ? *entry : nullptr, isOwned, {this, press});
    if (id == characterid) button->OnClick();
  }
}

// ---- Who it is

void CharacterMakingPanel::SetClassInfo(int characterid) {
  characterid_ = characterid;
  // Indexed by Kind: face 1, hair 1, hair colour 0 and body 0. These hold until Init picks the
  // first options.
  createOpt_ = {1, 1, 0, 0};
  if (_randomNicknameButtonUIModule) {
    _randomNicknameButtonUIModule->SetButtonAction(true, {this, &CharacterMakingPanel::SetRandomNickName});
  }
  SetRandomNickName();
  int shown = 0;
  for (const Ref<CharacterSelectButton>& button : CharacterMakingSelectButtons) {
    if (button->_button) button->_button->on = ++shown == characterid;
  }
  const auto row = TBL::CharacterTable::Character::Find(characterid);
  if (!row) return;
  SetText(_characterNameText, row->Name);
  SetText(_characterDescText, row->Description);
  SetStats(characterid, row->class_type);
  SetSkills(*row);
  characterObjectAction_(characterid);
}

void CharacterMakingPanel::SetStats(int characterid, int classType) {
  struct Titles {
    int attack, defence;
  };
  constexpr Titles titles[] = {{160012, 160015}, {160012, 160015}, {160013, 160016}, {160014, 160017}};
  const auto status = CharacterManager::GetPlayerStatusManager(characterid, 1);
  if (!status) return;
  const auto whole = [](int value) { return static_cast<float>(value); };
  const auto base = status->BaseStatus();
  std::vector<StatRows::Row> rows = {{130400, whole(base.strangth)},
                                     {130412, whole(base.intelligence)},
                                     {130413, whole(base.life)},
                                     {130399, whole(status->MaxHP())}};
  // class_type counts from 1, so class 3 takes titles[2], which is {160013, 160016}. A class
  // outside 1 to 4 gets just the four rows above.
  if (classType >= 1 && classType <= std::ssize(titles)) {
    const Titles& own = titles[classType - 1];
    const Tolvane::Status::Damage damage = status->GetStatInfo().damage;
    rows.push_back({own.attack, damage.Attack()});
    rows.push_back({own.defence, damage.PhysicalDefence()});
    rows.push_back({130398, damage.Criticality()});
  }
  StatRows::Show(_characterStatInfoElement, rows);
}

void CharacterMakingPanel::SetSkills(const TBL::CharacterTable::Character& row) {
  const auto skills = SkillMangementUtility::Listed(row);
  if (skills.empty()) return;
  const auto icons = Global::UIManager()->GetListElementArray(_skillIcon, static_cast<int>(skills.size()));
  for (std::size_t i = 0; i < icons.size(); ++i) {
    icons[i]->Set(row.character_id, skills[i], {this, &CharacterMakingPanel::OnClickSkill});
  }
}

void CharacterMakingPanel::OnClickSkill(const SkillIcon::SkillInfo::Handle& tbl_skillinfo) {
  SetActive(_skillInfoObj, true);
  SetText(_skillName, tbl_skillinfo->Desc);
  SetText(_skillDesc, tbl_skillinfo->Description);
  UIExtension::ImageExtension::SetSprite(_skillImg, tbl_skillinfo->skillimage_ResourcePath);
}

// ---- Its looks

void CharacterMakingPanel::Init() {
  // Forgotten before the new options are made, so that Choose does not take the highlight off an
  // element picked for the former character.
  for (Element& element : selected_) {
    if (element) element->SetSelected(false);
    element = nullptr;
  }
  SetTabInfo(kLooksTab);
  // rest_ is held from the first zoom until the panel is disabled. Without it the camera has not
  // been moved, and there is nothing to go back to.
  if (rest_) SetZoomCamera(CharacterZoomType::ZoomOut);
  const auto row = CostomizeTable::Find(characterid_);
  for (const Kind kind : {Face, Hair, HairColor, Body}) {
    const std::vector<Element> elements = SetOptions(kind, row.get());
    // Picking the first option brings model and createOpt_ into line through Choose. A kind
    // without options keeps its number from SetClassInfo.
    if (!elements.empty()) elements[0]->Click();
  }
}

// A button for each option that the row has.
std::vector<CharacterMakingPanel::Element> CharacterMakingPanel::SetOptions(Kind kind, const CostomizeTable* row) {
  struct Option {
    std::int64_t data;
    std::string icon;
  };
  std::vector<Option> options;
  const auto add = [&options](const auto& numbers, const auto& icons) {
    // The two lists go in pairs, so there must be an icon for each number.
    for (std::size_t i = 0; i < numbers.size(); ++i) options.push_back({numbers[i], icons[i]});
  };
  if (row && kind == Face) add(row->Face, row->Face_Icon);
  if (row && kind == Hair) add(row->Hair, row->Hair_Icon);
  if (row && kind == Body) add(row->Body, row->Body_Icon);
  if (row && kind == HairColor) {
    for (const std::string& colour : row->HairColor) options.push_back({ReadColour(colour), ""});
  }
  // Indexed by Kind, so the order has to be that of the enum; partNames in Choose depends on it
  // too.
  const Element templates[] = {_faceElement, _hairElement, _hairColorElement, _clothElement};
  const auto elements = Global::UIManager()->GetListElementArray(templates[kind], static_cast<int>(options.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) {
    const auto choose = [this, kind](const Element& element) { Choose(kind, element); };
    elements[i]->Set(options[i].data, {this, choose});
    elements[i]->SetSelected(false);
    if (kind == HairColor) {
      UIExtension::SetColor(elements[i]->_dataObj, ToColour(options[i].data));
    } else {
      SetIcon(elements[i]->_dataObj, options[i].icon);
    }
  }
  return elements;
}

void CharacterMakingPanel::Choose(Kind kind, const Element& element) {
  constexpr const char* partNames[] = {"Face", "Hair", nullptr, "Body"};
  const Element before = std::exchange(selected_[kind], element);
  if (before && before != element) before->SetSelected(false);
  createOpt_[kind] = element->GetData();
  // A colour needs nothing loaded. Leaving here also keeps the nullptr in partNames from being
  // turned into a std::string, which is not allowed.
  if (kind == HairColor) return ColourHair();
  StartCustomCoroutine(SetCharacterPart(partNames[kind], element->GetData()));
}

// Looked up anew on each call through the selection page above this panel, so that no model of a
// former character is held. It gives null where a link of the chain is missing, and its callers
// check for that.
Ref<Character> CharacterMakingPanel::Model() const {
  const Ref<CharacterSelectPage1> page = Host()->GetAbove<CharacterSelectPage1>();
  const Ref<CharacterUISlot> slot = page ? page->_characterUISlot : nullptr;
  return slot && slot->CharacterUISlotData ? slot->CharacterUISlotData->Character() : nullptr;
}

// The name is taken by value because the coroutine still needs it after the wait, when the
// caller's own may be gone.
Task CharacterMakingPanel::SetCharacterPart(std::string partName, std::int64_t number) {
  const Ref<::Character> model = Model();
  if (!model) co_return;
  const std::string base = CharacterInfoHelper::GetCharacterPartResourcePathBase(characterid_);
  co_await model->Part->SetCharacterPart(partName,
                                         CharacterInfoHelper::PartPath(base, partName, static_cast<int>(number)), 0);
  if (partName == "Hair") ColourHair();  // new hair comes in the model's own colour
}

void CharacterMakingPanel::ColourHair() {
  // The colour is read at the time of the call, so one that was chosen while new hair was loading
  // is the one that the hair gets.
  if (const Ref<::Character> model = Model()) model->Part->SetHairColor(ToColour(createOpt_[HairColor]));
}

void CharacterMakingPanel::SetTabInfo(int idx) {
  curTabIndex_ = idx;
  for (int i = 0; i < std::ssize(_tabObject); ++i) SetActive(_tabObject[static_cast<std::size_t>(i)], i == idx);
  for (const int tab : {kInfoTab, kLooksTab}) {
    const CustomButton* const button = EntryOf(ButtonList, tab);
    if (button && button->_buttonUIModule->_button) button->_buttonUIModule->_button->on = tab == idx;
  }
}

void CharacterMakingPanel::SaveCustomizing() {
  // Nothing has to be stored here, as Choose has already put the choices into createOpt_.
  SetZoomCamera(CharacterZoomType::ZoomOut);
  SetTabInfo(kInfoTab);
}

// ---- The camera

// The selection page sees what it saw before.
void CharacterMakingPanel::OnDisabled() {
  const Ref<Camera> camera = Camera::Main();
  if (camera && rest_) camera->Host()->SetPosition(*rest_);
  rest_.reset();
  EndZoom();
  Widget::OnDisabled();
}

void CharacterMakingPanel::EndZoom() {
  // A full zoomTime_ makes Update return at once, and ZoomNone lets either direction start again.
  // OnDisabled relies on this to stop a move halfway.
  zoomTime_ = kZoomSeconds;
  zoom_ = CharacterZoomType::ZoomNone;
  SetActive(_zoomInObj, true);
  SetActive(_zoomOutObj, true);
}

void CharacterMakingPanel::SetZoomCamera(CharacterZoomType zoomType) {
  const Ref<Camera> camera = Camera::Main();
  const Ref<::Character> model = Model();
  const Ref<SceneObject> head = model ? model->Host()->FindBelow("Bip001 Head", Visit::All) : nullptr;
  // A second press in the direction of a running move would start it over, so it is ignored. The
  // opposite direction is accepted and turns the camera round where it is.
  if (zoomType == zoom_ || !camera) return;
  const bool isIn = zoomType == CharacterZoomType::ZoomIn;
  // The offsets start with character 1, so character 3 reads _zoomOffset[2].
  const CharacterZoomOffset* const offset = EntryOf(_zoomOffset, characterid_ - 1);
  // Zooming in needs a head to aim at and an offset from it; zooming out needs a place to return
  // to.
  if (isIn ? !head || !offset : !rest_) return;
  // Recorded by the first zoom alone. If the camera rests at z = 10 and is turned back at z = 6,
  // origin_ is 6 but dest_ is still 10; recording again would make 6 the resting place.
  if (!rest_) rest_ = camera->Host()->Position();
  origin_ = camera->Host()->Position();
  dest_ = isIn ? head->Position() + Vector3{0, offset->pos.y, offset->pos.z} : *rest_;
  zoom_ = zoomType;
  zoomTime_ = 0;
  SetActive(isIn ? _zoomOutObj : _zoomInObj, false);
}

void CharacterMakingPanel::Update() {
  if (zoomTime_ >= kZoomSeconds) return;
  // The cap lets the ratio below end at exactly 1, so the last step lands on dest_ even when a
  // long frame overshoots. Half the time gives 0.5, the middle of the way.
  zoomTime_ = std::min(zoomTime_ + Time().delta, kZoomSeconds);
  if (const Ref<Camera> camera = Camera::Main()) {
    camera->Host()->SetPosition(Lerp(origin_, dest_, zoomTime_ / kZoomSeconds));
  }
  if (zoomTime_ >= kZoomSeconds) EndZoom();
}

// ---- Its name

void CharacterMakingPanel::SetRandomNickName() {
  if (_nicknameInput) _nicknameInput->Set(Nickname::Random(characterid_));
}

// Nobody is asked whether to create a hero without a name.
void CharacterMakingPanel::OnNameChanged(std::string name) {
  if (!_createButtonUIModule || !_createButtonUIModule->_button) return;
  // The name is trimmed first, so one of nothing but spaces locks the button as well.
  _createButtonUIModule->_button->interactable = !Numbers::Trim(name).empty();
}

void CharacterMakingPanel::ConfirmCreation() {
  constexpr int kCreate = 20028;
  const std::string name = _nicknameInput ? _nicknameInput->text : "";
  // The name is read here for the question alone; once confirmed, OnCreateCharacter hands over the
  // input field itself.
  Global::UIManager()->OnPopUp(ePopup::TwoBtn,
                               StringUtil::Format(MessageExtentions::SystemMessage(kCreate, "{0}"), Plain(name)),
                               {this, &CharacterMakingPanel::OnCreateCharacter});
}

void CharacterMakingPanel::OnCreateCharacter() {
  // Face and hair are sent with an offset of their own, the colour as it is: face 3 becomes 1003
  // and hair 2 becomes 2002.
  Nickname::CreateCharacter(_nicknameInput, characterid_,
                            {createOpt_[Face] + 1000, createOpt_[Hair] + 2000, createOpt_[HairColor]},
                            {this, &CharacterMakingPanel::ReceivedCreateCharacter});
}

void CharacterMakingPanel::ReceivedCreateCharacter(bool result) {
  const auto close = [this] {
    SetActive(Host(), false);
    action_(characterid_);
  };
  if (result) return close();
  // A plain refusal ends here with the panel still open. After a lost answer the character may
  // exist or not, so the list of characters is asked for.
  if (!Global::NetworkManager()->IsAnswerLost()) return;
  // The list tells whether he was made all the same. If not, name and looks stay for another try.
  const auto listed = [this, close](bool) {
    const auto isHe = [this](const auto& each) {
      return each->m_t_character && each->m_t_character->character_id == characterid_;
    };
    // The list itself decides, whatever result the request reports. The callback has its own copy
    // of close, which therefore outlasts this method.
    if (std::ranges::any_of(Global::DataManager()->DisplayGameServerInfos, isHe)) close();
  };
  Requests<CharacterRequests>().RequestGameServerInfo({this, listed}, ShowFailure());
}
