/*
 * Opens popups, toasts and reward screens through the PageManager, keeps its own overlays for
 * loading, waiting and blocked touch, and stores the last ranking lists. An overlay is loaded by
 * ShowOverlay, finalized by HideOverlay and shown again from overlays_. Popups take another way in
 * the login scene, where the scene's own page shows them. OnAppStart must run first, since the
 * overlays are loaded under the root object made there.
 */
#include "ui/UIManager.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "player/EventPopups.h"
#include "player/Item.h"
#include "protocol/Battles.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"
#include "tables/Messages.h"
#include "ui/PageManager.h"
#include "ui/ScenePages.h"
#include "ui/ScreenLinks.h"
#include "ui/ScreenPaths.h"
#include "ui/messages/LoadingWidget.h"

namespace {

constexpr std::string_view kLoading = "Widgets/LoadingWidget", kWaiting = "Widgets/NetworkcommunicationWidget",
                           kTouchBlock = "Widgets/TouchBlockWidget";

}  // namespace

ComponentParts UIManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(UIManagerSetting, ScreenBlurRatio);
  return {fields, {}};
}

void UIManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  CreateRootObject("UIManagerSetting");
  ScreenMaker::FillWithRoom(RootObject());
}

void UIManager::Update() { RenderState().globals.Set("_ScreenBlurRatio", setting_->ScreenBlurRatio); }

void UIManager::OnAppEnd() { DestroyRootObject(); }

void UIManager::OnPopUp(ePopup eui, std::string _Contents, Callback<> ConfirmAction, Callback<> CancelAction,
                        int fontsize) {
  // A popup ends the waiting: that overlay is hidden before the popup appears.
  OnNetworkCommunicationProgress(false);
  PopupData popup{eui, std::move(_Contents), std::move(ConfirmAction), std::move(CancelAction), fontsize};
  if (World::Current().SceneName() != "LoginScene") {
    Global::PageManager()->AddWidget("Widgets/PopupWidget", std::move(popup));
  } else if (const Ref<SceneObject> login = FindObjectByTag("LoginPage")) {
    if (const auto page = login->Get<PopupPage>()) page->SetPopup(popup);
  }
}

void UIManager::ShowError(GameSlice::eErrorCode code, Callback<> then) {
  OnPopUp(ePopup::OneBtn, System::Linq::EnumExtensions::GetErrorMessage(code), std::move(then));
}

void UIManager::ShowToast(std::string text) {
  Global::PageManager()->AddWidget("Widgets/ToastMessageWidget", std::move(text));
}

void UIManager::OfferShop(std::string widgetPath, int category, Callback<> leave) {
  constexpr int kNotEnough = 11000103;
  // Runs when the player confirms, after OfferShop has returned, so it owns the path and the leave
  // action. The leave action comes before the new screen opens.
  const auto open = [path = std::move(widgetPath), category, leave = std::move(leave)] {
    leave();
    OpenScreen(path, category);
  };
  OnPopUp(ePopup::TwoBtn, System::Linq::MessageExtentions::SystemMessage(kNotEnough, "Not enough."),
          {RootObject(), open});
}

void UIManager::ShowRewards(std::string title, std::shared_ptr<RewardItemCollection> rewards) {
  Global::PageManager()->AddWidget("Widgets/RewardCompleteWidget",
                                   NotificationEntity{std::move(title), std::move(rewards)});
}

// ---- Overlays

Ref<Widget> UIManager::ShowOverlay(std::string_view path, const Value& data) {
  // The reference points into the map, so the assignment below stores a freshly loaded overlay. An
  // entry that is empty, on the first call or after a failed load, is loaded again.
  Ref<Widget>& overlay = overlays_[std::string(path)];
  if (!overlay) {
    const Ref<SceneObject> screen = Screens.Load(path, RootObject());
    overlay = screen ? screen->Get<Widget>() : nullptr;
    if (!overlay) return nullptr;
    overlay->Canvas = screen->GetOrAdd<Canvas>();
    overlay->Canvas->sortingOrder = FindScreenPath(path)->order;
  }
  // Runs at each call, also for an overlay already shown, so that it gets the new data; the plain
  // setup goes before the one with data.
  overlay->InitializeWidget();
  overlay->InitializeWidget(data);
  return overlay;
}

void UIManager::HideOverlay(std::string_view path) {
  const auto found = overlays_.find(path);
  // Hiding one that was never loaded or is hidden already does nothing, so callers needn't check.
  if (found != overlays_.end() && found->second && found->second->IsActive) found->second->FinalizeWidget();
}

void UIManager::OnLoadingProgress(bool isActive, bool IsShowLoadingImage, TBL::HuntTable::FieldInfo::Handle tbl_hunt) {
  if (!isActive) return HideOverlay(kLoading);
  ShowOverlay(kLoading, LoadingData{IsShowLoadingImage, std::move(tbl_hunt)});
}

void UIManager::OnNetworkCommunicationProgress(bool isCommunicating, std::string msg) {
  constexpr int kPleaseWait = 1001200;
  if (!isCommunicating) return HideOverlay(kWaiting);
  if (msg.empty()) msg = System::Linq::MessageExtentions::LoginTextMessage(kPleaseWait);
  ShowOverlay(kWaiting, std::move(msg));
}

// Shows the waiting screen from construction to destruction, so leaving the scope early also takes
// it away.
WaitingOverlay::WaitingOverlay() { Global::Screens().ShowWaiting(true); }
WaitingOverlay::~WaitingOverlay() { Global::Screens().ShowWaiting(false); }

void UIManager::OnLoadTouchWidget(bool isActive) {
  if (!isActive) return HideOverlay(kTouchBlock);
  ShowOverlay(kTouchBlock, -1);
}

int UIManager::GetGradeType(int gradeValue) {
  // Grades come in tens: 20 gives 1, 30 gives 2, 50 gives 4. Others, such as 10, 25 or 60, give 0.
  return gradeValue >= 20 && gradeValue <= 50 && gradeValue % 10 == 0 ? gradeValue / 10 - 1 : 0;
}

std::string UIManager::ChangeLevelToString(int level) { return "Lv " + Numbers::Format(std::int64_t{level}, "n0"); }

// Asks whether the item suits the class of the player's character, not whether it is worn. The
// thousands of ItemType are the class, so 2013 belongs to class 2; types that are no equipment are
// refused.
bool UIManager::GetCharacterWearingEquipmentType(const TBL::ItemTable::Item& tbl_item) {
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto row = TBL::CharacterTable::Character::Find(player.m_t_character->character_id);
  return row && row->class_type == tbl_item.ItemType / 1000 &&
         UIExtension::Table::Item::Function::GetEquipmentType(tbl_item.ItemType) != Tolvane::Item::eEquipmentType::None;
}

// ---- Rankings

void UIManager::SetCampaignRankList(const CampaignRanks& rankList) {
  // An empty list keeps the ranks known before.
  if (!rankList.empty()) campaignRanks_ = rankList;
}

const UIManager::DualMatchRanks& UIManager::GetDualMatchRankList(GameSlice::eDualmatch_League leagueType) const {
  const auto league = static_cast<std::size_t>(leagueType);
  // A league out of range gets slot 0, which SetDualMatchRankList refuses to fill, so the caller
  // sees an empty list.
  return dualMatchRanks_[league < dualMatchRanks_.size() ? league : 0];
}

void UIManager::SetDualMatchRankList(GameSlice::eDualmatch_League leagueType, const DualMatchRanks& rankList) {
  const auto league = static_cast<std::size_t>(leagueType);
  if (!rankList.empty() && league > 0 && league < dualMatchRanks_.size()) dualMatchRanks_[league] = rankList;
}

// Needed because the setters ignore empty lists and so can't clear anything.
void UIManager::ClearAllRankList() {
  campaignRanks_ = {};
  dualMatchRanks_ = {};
}
