#pragma once
#include "battle/character/CharacterTypes.h"
#include "battle/level/BattleWidgets.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"
#include "screens/battle/control/CrosshairWidget.h"
#include "screens/battle/control/ItemSkillButtonInfo.h"
#include "screens/battle/control/ReloadWidget.h"
#include "screens/battle/control/SkillButtonInfo.h"
#include "screens/battle/control/TouchStickWidget.h"

// The sticks and buttons of a battle. They do nothing to the game: the player's controller reads the sticks, hears of
// the buttons, and binds skills and items to them. Which ones show depends on the player's class.
class IngameControlWidget : public Component, public BattleControl {
 public:
  // From its layout. The first two have capitals there.
  Ref<TouchStickWidget> movingStick, aimingStick, fullTouchStick;
  std::vector<Ref<SkillButtonInfo>> skillButtons, companionSkillButtons;  // there "skillButtonInfos", and so on
  std::vector<Ref<ItemSkillButtonInfo>> itemSkillButtons;
  Ref<ChargeSkillGauge> chargeSkillGauge;  // one for all skills
  Ref<ReloadWidget> reloadUI;
  std::vector<Ref<Button>> MeleeAttackButtons;  // of Tanker and Melee
  Ref<::CrosshairWidget> CrosshairWidget;
  std::vector<Ref<SceneObject>> noneItemSkillButtonInfos;  // hidden in a dual match, like the items
  std::vector<Ref<SceneObject>> _tutorialHiddenObj;

  const TouchStick& MovingStick() const override { return StickOf(movingStick); }
  const TouchStick& AimingStick() const override { return StickOf(aimingStick); }
  const TouchStick& FullTouchStick() const override { return StickOf(fullTouchStick); }
  void SetActiveFullTouchStick(bool state) override { SetActive(fullTouchStick, state); }
  void CenterAimingStick() override;
  void ShowCompanionSkillCutScene(int characterTableId) override;

  // For the battle's page, after it has registered this in `IngameSetting`.
  void Initialize();
  void DeInitialize() { ReleaseAllButtons(); }  // before it is taken out of there
  void SetSkillButtons();
  void SetAttackControlButtons();
  void SetActiveAttackBtn(CharacterClass type);
  void SetReloadUI();

  // Lets go of all that is held. The player does so by leaving the game, or when the controls are hidden.
  void ReleaseAllButtons() { ImplReleaseAllButtons(); }
  void ReleaseAllButtonsGameOver() { ImplReleaseAllButtons(); }
  void ImplReleaseAllButtons();

  // The tutorial hides them all, and shows one after another.
  void HiddenTutorialMode();
  void SetActiveSkillBtn(int index);
  void SetSkill(int index, const std::shared_ptr<Skill>& skill);
  Ref<SceneObject> GetActiveSkillBtn(int index) const;
  Ref<SceneObject> GetActiveAttackBtn(CharacterClass type) const;

  void UpdateSkillButtonInfos();
  void UpdateCompanionSkillButtonInfos();
  void UpdateItemSkillButtonInfos();

  // What the layout binds; buttons hand over their place in their row.
  void OnPressMeleeAttackButton() { OnPressMeleeAttackButtonEvent(); }
  void OnReleaseMeleeAttackButton() { OnReleaseMeleeAttackButtonEvent(); }
  void OnPressSkillButton(int index);
  void OnReleaseSkillButton(int index);
  void OnPressCompanionSkillButton(int index);
  void OnReleaseCompanionSkillButton(int index);
  void OnPressItemSkillButton(int index) { OnPressItemSkillButtonEvent(index); }

  void OnCreated() override;
  void OnDisabled() override { ReleaseAllButtons(); }
  void OnApplicationFocus(bool focused) override;
  void OnApplicationPause(bool paused) override;
  void Update() override;
  static ComponentParts Parts();

 private:
  static const TouchStick& StickOf(const Ref<TouchStickWidget>& stick);
};
