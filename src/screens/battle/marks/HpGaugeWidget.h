#pragma once
#include "battle/Forward.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/WidgetTween.h"
#include "screens/battle/marks/BuffIcon.h"

#include <map>
#include <string>
#include <vector>

namespace TBL::MonsterTable {
struct Monster;
}

// The health of a character, or of a part of a monster's body. Some have a fixed place on the battle's page; the others
// float over the one they show, and are gone from the screen where he is. Nothing is written that hasn't changed.
class HpGaugeWidget : public Component {
 public:
  // What it shows, by its layout. It may lack any part.
  bool isFixedUI = false;
  bool showDisplayName = true, showHpGauge = true, showEpGauge = false, showSpGauge = false;
  bool showMoribundHpGauge = true;  // its bars go while the character is moribund
  bool showSpTextByPercentage = false, showTargetAlarm = false;
  float spGaugeMinRatio = 0, spGaugeMaxRatio = 1;  // of the picture at no points and at all
  float _baseDistance = 20;                        // metres; from there the gauge of a part has its own size

  Ref<SceneObject> hpGuage, epGuage, spGuage, spGaugeGaugeEffect;
  Ref<Image> hpGaugeSprite, hpGaugeDelaySprite, epGaugeSprite, epGaugeDelaySprite, spGaugeSprite;
  Ref<Text> hpGaugeText, epGaugeText, spGaugeLabel, displayLevelLabel, displayNameLabel;
  Ref<Image> displayIconSprite, _displayClassSprite, _main_Element_Image, _weak_Element_Image;
  Ref<SceneObject> _weak_Element_Title_Object;
  std::vector<std::string> _classMarkSprites;        // of the classes 1 to 4
  std::vector<std::string> _main_Element_Resources;  // by element
  Ref<SceneObject> stunMark, moribundMark, deathMark, aggroTargetAlarmImage, restoringImage;
  Ref<Engine::WidgetTween> _shakeAnimator;  // plays while the character loses health
  Ref<BuffIcon> _buffIcon;                  // copied beside itself, for each buff

  bool IsBossAggroTargetState = false, IsSpShow = true;
  bool IsWanted = true;  // of one that floats: its character has no other body at the moment

  const Ref<Character>& TargetCharacter() const { return targetCharacter_; }
  void SetTargetCharacter(const Ref<Character>& target);
  const Ref<BodyCollider>& TargetBodyCollider() const { return targetBodyCollider_; }
  void SetTargetBodyCollider(const Ref<BodyCollider>& target);
  void UpdateDisplayNameLabel();

  void SetClassIcon(int characterid);
  void Set_main_Element_Image(const TBL::MonsterTable::Monster* monster);
  void Set_main_Element_Image(int characterid);
  void Set_weak_Element_Image(const TBL::MonsterTable::Monster* monster);

  // For touches: aims at the one it shows.
  void OnClickCharacterProfile();

  // Each frame; the manager calls it for those that float, which may be hidden.
  void Refresh();
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  struct Bar {
    const Ref<SceneObject>& group;
    const Ref<Image>&fill, &delayed;
    const Ref<Text>& text;
    int now, max;
  };
  struct Shown {
    int now = -1, max = -1;
    bool isSettled = false;
  };
  void Init();
  void OnChangedTargetCharacter();
  void UpdateForTargetCharacter();
  void UpdateForTargetBodyCollider();
  bool IsFloating() const;
  bool ShowBar(const Bar& bar, Shown& shown, bool isShown);
  void ShowSkillPoints(bool isShown);
  void ShowStates();
  void ShowBuffs();
  void SetElement(const Ref<Image>& image, int element);

  Ref<Character> targetCharacter_;
  Ref<BodyCollider> targetBodyCollider_;
  Shown hp_, ep_, sp_;
  std::map<const Tolvane::NewBuff::Buff*, Ref<BuffIcon>> buffIcons_;
};
