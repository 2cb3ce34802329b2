#pragma once
#include "screens/companions/CompanionThumnailListElement.h"
#include "screens/companions/CompanionView.h"
#include "ui/controls/TabButtons.h"

namespace CompanionCommon {
enum class eCompanionWindowType : std::int32_t { All = 0, Tanker = 1, Melee = 2, Ranger = 3, Supporter = 4 };
}

// All companions there are, the player's own first, and the one that was touched.
class CompanionThumnailList : public CompanionView {
 public:
  Ref<Box> _listGrid;
  Ref<CompanionThumnailListElement> _companionThumbnailListElement;
  Ref<Text> _characterLevelText, _characterNameText;
  Ref<Image> _evolutionImage, _evolutionbackgroudImage;
  Ref<Text> _combatPowerText;
  Ref<SceneObject> _summonLinkPanel;
  Ref<Image> _summonStoneImage, _summonStoneSlider;
  Ref<Text> _summonStoneSliderText;
  Ref<ButtonUIModule> _summonLinkButtonUIModule, _InfoStateButtonUIModule;
  std::vector<Ref<ButtonUIModule>> _tapButtonUIModule;  // by `eCompanionWindowType`
  Ref<SceneObject> _notifyImage;
  Ref<Text> _companionPromotionGradeText;

  using eCompanionWindowType = CompanionCommon::eCompanionWindowType;
  // With the tab that was open last, and its first companion unless one is named. The callback hears of the one whom
  // the player wants to train.
  void SetInfo(int target_character_id, Callback<int> OnCompanionInfosAction);
  void OnClose();
  std::vector<Row> GetCurrentCharacterListTables() const { return GetCharacterList(type_); }
  int Target_character_id() const { return target_; }
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  static ComponentParts Parts();

 private:
  static std::vector<Row> GetCharacterList(eCompanionWindowType eType);
  void SetCompanionList();
  void OnCompanionInfo(int characterid);
  void SetStones(int characterid);
  void OnSummonRefused() override;

  TabButtons tabs_;
  eCompanionWindowType type_ = eCompanionWindowType::All;
  std::vector<Ref<CompanionThumnailListElement>> entries_;
  Callback<int> train_;
  int target_ = -1;
};
