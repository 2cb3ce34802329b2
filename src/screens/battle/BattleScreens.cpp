/*
 * Registers the component types that make up the battle's screens, from the controls and the marks
 * over the scene to the pause, result and cutscene widgets. A single function does it with one
 * RegisterComponent call for each type. The first template argument is the type itself; those that
 * follow, where there are any, name further types to go with it, such as Page, Widget or a
 * narrower one like Crosshair. The calls take no arguments at run time and pass nothing to one
 * another.
 */
#include "screens/ScreenTypes.h"
#include "screens/battle/IngameBattlePage.h"
#include "screens/battle/IngameTesterPage.h"
#include "screens/battle/control/AutoBattleWidget.h"
#include "screens/battle/control/InGameItemSettingWidget.h"
#include "screens/battle/control/InGameItemUIModule.h"
#include "screens/battle/control/IngameControlWidget.h"
#include "screens/battle/control/PausePanel.h"
#include "screens/battle/end/IngameMonsterChallengeResultWidget.h"
#include "screens/battle/end/IngameSingleResultWidget.h"
#include "screens/battle/end/LowRaidInGameResultWidget.h"
#include "screens/battle/end/ResurrectionWidget.h"
#include "screens/battle/marks/CharacterIndicatorManagerWidget.h"
#include "screens/battle/marks/HpGaugeManagerWidget.h"
#include "screens/battle/marks/ImageNumberManagerWidget.h"
#include "screens/battle/marks/InGameNoticeWidget.h"
#include "screens/battle/marks/MinimapManagerWidget.h"
#include "screens/battle/marks/TargetViewWidget.h"
#include "screens/battle/marks/TextEffectManager.h"
#include "screens/battle/marks/UIBattleStatusModule.h"
#include "screens/battle/marks/WeakPointMarkManagerWidget.h"
#include "screens/battle/scenes/CompanionSkillCutSceneWidget.h"
#include "screens/battle/scenes/CutSceneWidget.h"
#include "screens/battle/scenes/CutsceneController.h"
#include "screens/battle/scenes/DualMatchStartCountWidget.h"
#include "screens/battle/scenes/IngameIntroTutorialWidget.h"
#include "screens/battle/scenes/IngameTutorialWidget.h"
#include "screens/battle/scenes/TutorialEvent.h"

// A new type for the battle's screens needs its header included above and a call of its own here,
// under the group it belongs to.
void RegisterBattleScreens() {
  RegisterComponent<IngameBattlePage, Page, BattlePage>();
#ifndef NDEBUG
  // Compiled only where NDEBUG is not defined. Its header is included in both cases, so code that
  // names the page still compiles in a build where it is not registered.
  RegisterComponent<IngameTesterPage, Page>();
#endif
  // What is touched.
  RegisterComponent<TouchStickWidget, Component, PointerHandler>();
  // Component is written out here because template arguments go by position: a third one can't be
  // given without the second. The calls with a single argument leave it to the default.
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
  // CharacterMarks also goes with CharacterIndicatorManagerWidget, so that type alone doesn't tell
  // the two managers apart.
  RegisterComponent<MinimapManagerWidget, Component, CharacterMarks>();
  // Registered in its own right, and named again as the second argument for TextEffectWidget and
  // ImageNumberWidget.
  RegisterComponent<FloatingWidget>();
  RegisterComponent<TextEffectWidget, FloatingWidget>();
  // Unlike TextEffectWidget, this one is registered without FloatingWidget.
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
  // Of the monster challenge only the result shown at the end of the battle is registered here;
  // the arena's matching page and ready widget are not in this list.
  RegisterComponent<IngameMonsterChallengeResultWidget, Widget>();
  // The element of the list and the widget after it are separate types, and each needs its own
  // call.
  RegisterComponent<LowRaidInGameListElement>();
  RegisterComponent<LowRaidInGameResultWidget, Widget>();
  RegisterComponent<ResurrectionWidget, Widget>();
  RegisterComponent<CutsceneController, Component, BattleCutscene>();
  // The one type here that goes with CutsceneClip; the controller before it goes with Component
  // and BattleCutscene.
  RegisterComponent<DirectorHideGameCharacters, CutsceneClip>();
  RegisterComponent<CutSceneWidget, Widget>();
  RegisterComponent<CompanionSkillCutSceneWidget, Widget>();
  RegisterComponent<IngameTutorialWidget, Widget>();
  RegisterComponent<IngameIntroTutorialWidget, Widget>();
  RegisterComponent<TutorialEvent, Component, ContactHandler>();
}
