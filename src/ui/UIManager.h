#pragma once
#include "base/List.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/widgets/Box.h"
#include "protocol/ResultCodes.h"
#include "ui/ScreenMaker.h"

namespace TBL::HuntTable {
struct FieldInfo;
}
namespace TBL::ItemTable {
struct Item;
}
namespace GameSlice {
struct SinglegameRanker;
struct MatchRankInfo;
enum class eDualmatch_League : std::int32_t;
}  // namespace GameSlice
class RewardItemCollection;
class Widget;

class UIManagerSetting : public ManagerSetting {
 public:
  float ScreenBlurRatio = 0;  // what lies behind a window
  static ComponentParts Parts();
};

enum class ePopup { OneBtn = 0, TwoBtn = 1 };

// What "Widgets/PopupWidget" is opened with.
struct PopupData {
  ePopup eui = ePopup::OneBtn;
  std::string Contents;
  Callback<> OkButtonAction;
  Callback<> CancelButtonAction;
  int fontsize = 46;
};

// Keeps the player from touching anything, and says that he has to wait, as long as it lives: a local of a routine, so
// that the overlay also goes where the routine is stopped.
class WaitingOverlay {
 public:
  WaitingOverlay();
  ~WaitingOverlay();
  WaitingOverlay(const WaitingOverlay&) = delete;
  WaitingOverlay& operator=(const WaitingOverlay&) = delete;
};

// What belongs to no single page: messages, the overlays above everything, and what all screens look up.
class UIManager : public GlobalManager<UIManagerSetting> {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void Update() override;
  void OnAppEnd() override;

  ScreenMaker Screens;

  // One message is shown at a time: a new one takes the place of the one that is open, whose actions never run.
  void OnPopUp(ePopup eui, std::string _Contents, Callback<> ConfirmAction = {}, Callback<> CancelAction = {},
               int fontsize = 32);
  // What a failed request says; the action follows its confirmation.
  void ShowError(GameSlice::eErrorCode code, Callback<> then = {});
  void ShowToast(std::string text);  // for three seconds
  // The player can't pay: offers the shop that sells what is missing. The action runs if he goes there.
  void OfferShop(std::string widgetPath, int category, Callback<> leave = {});
  void ShowRewards(std::string title, std::shared_ptr<RewardItemCollection> rewards);

  // The overlays. The last call wins.
  void OnLoadingProgress(bool isActive, bool IsShowLoadingImage = true,
                         std::shared_ptr<const TBL::HuntTable::FieldInfo> tbl_hunt = {});
  void OnNetworkCommunicationProgress(bool isCommunicating, std::string msg = "");
  void OnLoadTouchWidget(bool isActive);

  // 1 to 4 for the grades 20, 30, 40 and 50 of items, else 0.
  static int GetGradeType(int gradeValue);
  static int GetGemEnchantLevel() { return 0; }  // at which gems tell what they give
  static std::string ChangeLevelToString(int level);
  // Whether the character who is signed in may wear the item.
  static bool GetCharacterWearingEquipmentType(const TBL::ItemTable::Item& tbl_item);

  // Rankings as the server told them last; none for what is no league. An empty list changes nothing, and each battle
  // forgets them all.
  using CampaignRanks = List<std::shared_ptr<GameSlice::SinglegameRanker>>;
  using DualMatchRanks = List<GameSlice::MatchRankInfo>;
  const CampaignRanks& GetCampaignRankList() const { return campaignRanks_; }
  void SetCampaignRankList(const CampaignRanks& rankList);
  const DualMatchRanks& GetDualMatchRankList(GameSlice::eDualmatch_League leagueType) const;
  void SetDualMatchRankList(GameSlice::eDualmatch_League leagueType, const DualMatchRanks& rankList);
  void ClearAllRankList();

  // Exactly `count` active copies of a template that lies in a list; those that are there are used again.
  template <class T>
  std::vector<Ref<T>> GetListElementArray(const Ref<T>& source, int count) {
    std::vector<Ref<T>> elements;
    if (!source) return elements;
    SetActive(source, false);
    const Ref<SceneObject> list = source->Host()->Parent();
    for (const Ref<SceneObject>& child : list->Children()) {
      const Ref<T> element = child->IsActiveSelf() ? child->Get<T>() : nullptr;
      if (!element) continue;
      if (std::ssize(elements) < count) {
        elements.push_back(element);
      } else {
        Destroy(child);
      }
    }
    while (std::ssize(elements) < count) {
      elements.push_back(Instantiate(source->Host(), list)->template Get<T>());
    }
    for (std::size_t i = 0; i < elements.size(); ++i) {
      elements[i]->Host()->SetName(std::to_string(i));
      SetActive(elements[i], true);
    }
    return elements;
  }

 private:
  // Each is made when it is shown first, and stays over all pages and scenes.
  Ref<Widget> ShowOverlay(std::string_view path, const Value& data);
  void HideOverlay(std::string_view path);

  std::map<std::string, Ref<Widget>, std::less<>> overlays_;
  CampaignRanks campaignRanks_;
  std::array<DualMatchRanks, 5> dualMatchRanks_;  // by league, from 1 on
};
