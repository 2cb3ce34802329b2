#include "screens/ScreenTypes.h"
#include "screens/battle/AutoBattleWidget.h"
#include "screens/battle/CharacterIndicatorManagerWidget.h"
#include "screens/battle/CompanionSkillCutSceneWidget.h"
#include "screens/battle/CutSceneWidget.h"
#include "screens/battle/CutsceneController.h"
#include "screens/battle/DualMatchStartCountWidget.h"
#include "screens/battle/HpGaugeManagerWidget.h"
#include "screens/battle/ImageNumberManagerWidget.h"
#include "screens/battle/InGameItemSettingWidget.h"
#include "screens/battle/InGameItemUIModule.h"
#include "screens/battle/InGameNoticeWidget.h"
#include "screens/battle/IngameBattlePage.h"
#include "screens/battle/IngameControlWidget.h"
#include "screens/battle/IngameIntroTutorialWidget.h"
#include "screens/battle/IngameMonsterChallengeResultWidget.h"
#include "screens/battle/IngameSingleResultWidget.h"
#include "screens/battle/IngameTesterPage.h"
#include "screens/battle/IngameTutorialWidget.h"
#include "screens/battle/LowRaidInGameResultWidget.h"
#include "screens/battle/MinimapManagerWidget.h"
#include "screens/battle/PausePanel.h"
#include "screens/battle/ResurrectionWidget.h"
#include "screens/battle/TargetViewWidget.h"
#include "screens/battle/TextEffectManager.h"
#include "screens/battle/TutorialEvent.h"
#include "screens/battle/UIBattleStatusModule.h"
#include "screens/battle/WeakPointMarkManagerWidget.h"

void RegisterBattleScreens() {
  RegisterComponent<IngameBattlePage, Page, BattlePage>();
#ifndef NDEBUG
  RegisterComponent<IngameTesterPage, Page>();
#endif
  // What is touched.
  RegisterComponent<TouchStickWidget, Component, PointerHandler>();
  RegisterComponent<CrosshairWidget, Component, Crosshair>();
  RegisterComponent<ReloadWidget, Component, ReloadDisplay>();
  RegisterComponent<ChargeSkillGauge>();
  RegisterComponent<SkillButtonInfo, Component, SkillButton>();
  RegisterComponent<ItemSkillButtonInfo, Component, ItemSkillButton>();
  RegisterComponent<IngameControlWidget, Component, BattleControl>();
  RegisterComponent<AutoBattleWidget>();
  RegisterComponent<TargetViewWidget>();
  // What is shown over the scene.
  RegisterComponent<BuffIcon>();
  RegisterComponent<HpGaugeWidget>();
  RegisterComponent<HpGaugeManagerWidget, Component, HpGauges>();
  RegisterComponent<CharacterIndicatorWidget>();
  RegisterComponent<CharacterIndicatorManagerWidget, Component, CharacterMarks>();
  RegisterComponent<WeakPointMarkWidget>();
  RegisterComponent<WeakPointMarkManagerWidget, Component, WeakPointMarks>();
  RegisterComponent<MinimapWidget>();
  RegisterComponent<MinimapManagerWidget, Component, CharacterMarks>();
  RegisterComponent<FloatingWidget>();
  RegisterComponent<TextEffectWidget, FloatingWidget>();
  RegisterComponent<BuffTextEffectWidget>();
  RegisterComponent<TextEffectManager, Component, TextEffects>();
  RegisterComponent<ImageNumberWidget, FloatingWidget>();
  RegisterComponent<ImageNumberManagerWidget, Component, ImageNumbers>();
  RegisterComponent<InGameNoticeWidget>();
  RegisterComponent<DualMatchStartCountWidget, Widget>();
  // Which potions come along.
  RegisterComponent<InGamePotionElement>();
  RegisterComponent<InGameItemSettingWidget, Widget>();
  RegisterComponent<InGameItemUIModule, EventHanlder>();
  // How a battle is paused, told and ended.
  RegisterComponent<PausePanel>();
  RegisterComponent<BattleStatisticsItem>();
  RegisterComponent<UIBattleStatusModule, MonoUIModule>();
  RegisterComponent<IngameSingleResultWidget, Widget>();
  RegisterComponent<IngameMonsterChallengeResultWidget, Widget>();
  RegisterComponent<LowRaidInGameListElement>();
  RegisterComponent<LowRaidInGameResultWidget, Widget>();
  RegisterComponent<ResurrectionWidget, Widget>();
  RegisterComponent<CutsceneController, Component, BattleCutscene>();
  RegisterComponent<DirectorHideGameCharacters, CutsceneClip>();
  RegisterComponent<CutSceneWidget, Widget>();
  RegisterComponent<CompanionSkillCutSceneWidget, Widget>();
  RegisterComponent<IngameTutorialWidget, Widget>();
  RegisterComponent<IngameIntroTutorialWidget, Widget>();
  RegisterComponent<TutorialEvent, Component, ContactHandler>();
}
