/*
 * Shows a character's bars, names, elements, states and buffs, or the health of a body part, on a
 * gauge that is fixed in its layout or floats over its target. A new character first clears what
 * the last one left and then fills in picture, class, element and name; Refresh brings the rest up
 * to date each frame. A fixed gauge refreshes itself, a floating one is refreshed by
 * HpGaugeManagerWidget. The values shown last are kept in hp_, ep_ and sp_, so texts are written
 * again only when numbers change.
 */
#include "screens/battle/marks/HpGaugeWidget.h"

#include "base/Numbers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"
#include "screens/battle/scenes/OverScene.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionStatInfo.h"
#include "tables/MonsterTable.h"
#include "ui/UIExtension.h"

#include <algorithm>
#include <array>
#include <cmath>

ComponentParts HpGaugeWidget::Parts() {
  using Self = HpGaugeWidget;
  static constexpr Member fields[] =
      MEMBERS(Self, isFixedUI, showDisplayName, showHpGauge, showEpGauge, showSpGauge, showMoribundHpGauge,
              showSpTextByPercentage, showTargetAlarm, spGaugeMinRatio, spGaugeMaxRatio, _baseDistance, hpGuage,
              epGuage, spGuage, spGaugeGaugeEffect, hpGaugeSprite, hpGaugeDelaySprite, epGaugeSprite,
              epGaugeDelaySprite, spGaugeSprite, hpGaugeText, epGaugeText, spGaugeLabel, displayLevelLabel,
              displayNameLabel, displayIconSprite, _displayClassSprite, _main_Element_Image, _weak_Element_Image,
              _weak_Element_Title_Object, _classMarkSprites, _main_Element_Resources, stunMark, moribundMark, deathMark,
              aggroTargetAlarmImage, restoringImage, _shakeAnimator, _buffIcon);
  static constexpr NamedOperation operations[] = {OPERATION(Self, OnClickCharacterProfile)};
  return {fields, operations};
}

// ---- Whom it shows

void HpGaugeWidget::SetTargetCharacter(const Ref<Character>& target) {
  // The same target again must not clear the bars and build the buff icons anew.
  if (targetCharacter_ == target) return;
  targetCharacter_ = target;
  if (isFixedUI) Host()->Get<Box>()->look.alpha = target ? 1 : 0;  // whoever shows and hides it isn't disturbed
  OnChangedTargetCharacter();
}

void HpGaugeWidget::Init() {
  for (const auto& part : {hpGuage, epGuage, spGuage, stunMark, moribundMark, deathMark, aggroTargetAlarmImage}) {
    SetActive(part, false);
  }
  // The map is emptied before the icons are destroyed, and the loop runs over what it held.
  for (const auto& [buff, icon] : std::exchange(buffIcons_, {})) {
    if (icon) Destroy(icon->Host());
  }
  hp_ = ep_ = sp_ = {};
}

void HpGaugeWidget::OnChangedTargetCharacter() {
  // Clearing comes before the test, so a gauge whose target is taken away loses its bars and buff
  // icons as well.
  Init();
  if (!targetCharacter_) return;
  const Character& target = *targetCharacter_;
  UIExtension::ImageExtension::SetSprite(displayIconSprite, target.displayIconSprite);
  SetActive(displayIconSprite, true);
  SetClassIcon(target.characterTableIDX);
  const auto monster = TBL::MonsterTable::Monster::Find(target.characterTableIDX);
  // A monster has its element in its own row. Any other character is looked up by the same id
  // among the companions' stats.
  if (monster) {
    Set_main_Element_Image(monster.get());
    Set_weak_Element_Image(monster.get());
  } else {
    Set_main_Element_Image(target.characterTableIDX);
  }
  UpdateDisplayNameLabel();
}

void HpGaugeWidget::UpdateDisplayNameLabel() {
  if (!targetCharacter_) return;
  SetText(displayLevelLabel,
          UIExtension::TextExtension::GetText(130032) + Numbers::Format(std::int64_t{targetCharacter_->Level}, "n0"));
  SetText(displayNameLabel, targetCharacter_->OriginalDisplayName());
}

void HpGaugeWidget::SetTargetBodyCollider(const Ref<BodyCollider>& target) {
  targetBodyCollider_ = target;
  if (!target || !target->OwnerCharacter) return;
  const auto& parts = target->OwnerCharacter->Battle->partBodyColliders;
  const auto found = std::ranges::find(parts, target);
  // The label is the part's place in its owner's list, from 0: the third reads PartBody[2], and
  // one that isn't in the list reads PartBody[-1].
  SetText(displayNameLabel, fmt::format("PartBody[{}]", found == parts.end() ? -1 : found - parts.begin()));
}

void HpGaugeWidget::SetClassIcon(int characterid) {
  if (_classMarkSprites.empty() || !_displayClassSprite) return;
  const auto row = TBL::CharacterTable::Character::Find(characterid);
  UIExtension::SetClassIcon(_displayClassSprite, _classMarkSprites, row ? row->class_type : 0);
}

// The element is an index into the sprite names. Callers pass -1 for none, which hides the
// picture, as does an index past the end or an empty name.
void HpGaugeWidget::SetElement(const Ref<Image>& image, int element) {
  const auto index = static_cast<std::size_t>(element);
  const bool isKnown = element >= 0 && index < _main_Element_Resources.size();
  SetActive(image, isKnown && !_main_Element_Resources[index].empty());
  if (isKnown) UIExtension::ImageExtension::SetSprite(image, _main_Element_Resources[index]);
}

void HpGaugeWidget::Set_main_Element_Image(const TBL::MonsterTable::Monster* monster) {
  SetElement(_main_Element_Image, monster ? monster->Element : -1);
}

// A companion's, from its stats.
void HpGaugeWidget::Set_main_Element_Image(int characterid) {
  // A monster shown before may have left its weakness on the gauge, so this is hidden ahead of any
  // return.
  SetActive(_weak_Element_Image, false);
  SetActive(_weak_Element_Title_Object, false);
  if (!_main_Element_Image) return;
  const auto row = TBL::CompanionStatInfo::Companion_Type_Base_Stat::FindIf(
      [characterid](const auto& stats) { return stats.character_id == characterid; });
  SetElement(_main_Element_Image, row && row->Main_Element >= 2 ? row->Main_Element : -1);
}

void HpGaugeWidget::Set_weak_Element_Image(const TBL::MonsterTable::Monster* monster) {
  // The index is the monster's own element and the value the one shown as its weakness: 3 gives 6,
  // and 6 gives 4. For 0 and 1 there is none.
  static constexpr std::array<int, 7> weakTo = {-1, -1, 3, 6, 5, 2, 4};
  const int element = monster ? monster->Element : -1;
  const bool isKnown = element >= 0 && element < std::ssize(weakTo);
  SetElement(_weak_Element_Image, isKnown ? weakTo[static_cast<std::size_t>(element)] : -1);
  // The title follows the picture, so this has to come after SetElement has shown or hidden it.
  SetActive(_weak_Element_Title_Object, _weak_Element_Image && _weak_Element_Image->Host()->IsActiveSelf());
}

void HpGaugeWidget::OnClickCharacterProfile() {
  // Outside a battle this stays null, and the click does nothing.
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const Ref<Character> player = battle ? battle->PlayerCharacter : nullptr;
  const Ref<Character> target = targetCharacter_;
  // Only a character of another team can be picked by a click.
  if (!player || !target || target == player || target->characterTeam == player->characterTeam) return;
  player->SetCameraTargetCharacter(target);
  player->SetTargetCharacter(target);
  if (battle->PlayerCamera) battle->PlayerCamera->OnChangeTargetInTargetCameraMode();
  player->Battle->Provoke(target, 5);
  if (target->Battle->IsTargetDisableState()) player->AddNoticeMessageText(battle->TargetDisableStateMessage);
}

// ---- Each frame

void HpGaugeWidget::LateUpdate() {
  // A floating gauge switches off its own host when it has no place, and the manager's call is
  // what can bring it back.
  if (isFixedUI) Refresh();
}

void HpGaugeWidget::Refresh() {
  // If both targets are set, the character comes first.
  if (targetCharacter_) {
    UpdateForTargetCharacter();
  } else if (targetBodyCollider_) {
    UpdateForTargetBodyCollider();
  }
}

// The player and his companions have fixed gauges, and so has the one at whom he aims.
bool HpGaugeWidget::IsFloating() const {
  // The target must be set here, which Refresh has tested.
  const Character& target = *targetCharacter_;
  if (!IsWanted || target.Battle->IsDeathState || target.IsReleasedCharacter) return false;
  const IngameManager* battle = Level::IngameManager();
  const Ref<Character> player = battle ? battle->PlayerCharacter : nullptr;
  if (player && (player == targetCharacter_ || player->TargetCharacter() == targetCharacter_)) return false;
  // With one player only monsters have floating gauges; in a game of several the other characters
  // have them too.
  return target.IsMonster() || CurrentIngameSetting().IsMultiPlayerGame();
}

void HpGaugeWidget::UpdateForTargetCharacter() {
  const Character& target = *targetCharacter_;
  if (!isFixedUI) {
    const auto point = IsFloating() ? OverScene::PointOf(OverScene::AboveHead(target)) : std::nullopt;
    SetActive(Host(), point.has_value());
    // Without a place the whole gauge is off, so bars, states and buffs are left alone until it is
    // back.
    if (!point) return;
    OverScene::Place(*Host()->Get<Box>(), *point, OverScene::Anchor::Bottom);
  }
  const CharacterBattle& battle = *target.Battle;
  const bool hasBars = !target.IsReleasedCharacter && !(showMoribundHpGauge && battle.IsMoribundState);
  const Bar health{hpGuage,     hpGaugeSprite,        hpGaugeDelaySprite,
                   hpGaugeText, battle.HealthPoint(), battle.MaxHealthPoint()};
  // ShowBar has to stand first, since it draws the bar and the other conditions only concern the
  // shake. The shake starts again only after it has ended; otherwise a bar that keeps moving would
  // hold it at its beginning.
  if (ShowBar(health, hp_, hasBars && showHpGauge) && _shakeAnimator && !_shakeAnimator->IsPlaying()) {
    _shakeAnimator->ResetToBeginning();
    _shakeAnimator->PlayForward();
  }
  if (showEpGauge) {
    const int most = battle.MaxMana();
    // Whoever has no mana at all gets no bar for it.
    ShowBar({epGuage, epGaugeSprite, epGaugeDelaySprite, epGaugeText, battle.Mana(), most}, ep_, hasBars && most > 0);
  }
  if (showSpGauge) ShowSkillPoints(hasBars && IsSpShow && battle.MaxSkillPoint() > 0);
  ShowStates();
  ShowBuffs();
}

// True while the second picture still follows the first one.
bool HpGaugeWidget::ShowBar(const Bar& bar, Shown& shown, bool isShown) {
  SetActive(bar.group, isShown);
  // Leaving before the comparison keeps the old values, so a change made while the bar was hidden
  // is drawn once it is shown again.
  if (!isShown) return false;
  if (shown.now != bar.now || shown.max != bar.max) {
    // New numbers also set the second picture moving again.
    shown = {bar.now, bar.max, false};
    const float ratio =
        bar.max < 1 ? 0 : std::clamp(static_cast<float>(bar.now) / static_cast<float>(bar.max), 0.0f, 1.0f);
    if (bar.fill) bar.fill->fillAmount = ratio;
    if (bar.text) {
      SetText(bar.text, fmt::format("{}/{}", Numbers::Format(std::int64_t{bar.now}, "n0"),
                                    Numbers::Format(std::int64_t{bar.max}, "n0")));
    }
  }
  if (shown.isSettled || !bar.fill) return false;
  const float goal = bar.fill->fillAmount;
  // The second picture closes a part of the gap each frame. With the goal at 0.4 and the picture
  // at 0.8, a frame of 0.1 seconds takes away three tenths of the gap and leaves 0.68. Within 0.01
  // it jumps to the goal and rests. Without a second picture the gap is 0, so the bar settles at
  // once and causes no shake.
  const float apart = bar.delayed ? goal - bar.delayed->fillAmount : 0;
  shown.isSettled = std::abs(apart) <= 0.01f;
  if (bar.delayed)
    bar.delayed->fillAmount = shown.isSettled ? goal : goal - apart * (1 - std::min(3 * Time().delta, 1.0f));
  return !shown.isSettled;
}

void HpGaugeWidget::ShowSkillPoints(bool isShown) {
  SetActive(spGuage, isShown);
  const int now = targetCharacter_->Battle->SkillPoint(), max = targetCharacter_->Battle->MaxSkillPoint();
  if (!isShown || (sp_.now == now && sp_.max == max)) return;
  // There is no second picture here, so it counts as settled at once.
  sp_ = {now, max, true};
  // The caller asks for the bar only with a maximum above 0, and this division relies on it.
  const float ratio = std::clamp(static_cast<float>(now) / static_cast<float>(max), 0.0f, 1.0f);
  // The ratio is spread over the part of the picture in use: from 0.2 to 0.8, a quarter of the
  // points fills 0.35.
  if (spGaugeSprite) spGaugeSprite->fillAmount = spGaugeMinRatio + (spGaugeMaxRatio - spGaugeMinRatio) * ratio;
  SetActive(spGaugeGaugeEffect, ratio > 0.99f);
  if (!spGaugeLabel) return;
  // The cast cuts the fraction off, so 2 of 3 reads 66%.
  SetText(spGaugeLabel, showSpTextByPercentage ? fmt::format("{}%", static_cast<int>(ratio * 100))
                                               : fmt::format("{} / {}", now, max));
}

void HpGaugeWidget::ShowStates() {
  const CharacterBattle& battle = *targetCharacter_->Battle;
  SetActive(aggroTargetAlarmImage, showTargetAlarm && IsBossAggroTargetState);
  SetActive(stunMark, battle.IsStunState() || targetCharacter_->Is(MotionCount::Groggy));
  SetActive(moribundMark, battle.IsMoribundState);
  SetActive(deathMark, battle.IsDeathState);
}

void HpGaugeWidget::ShowBuffs() {
  const auto& manager = targetCharacter_->NewBuffManager;
  if (!_buffIcon || !manager || targetCharacter_->IsReleasedCharacter) return;
  const auto buffs = manager->BuffList();
  if (buffs.empty() && buffIcons_.empty()) return;
  // An icon destroys itself with its buff and leaves an empty entry behind. That has to go before
  // the search below, because the key is the buff's bare address, which a later buff may get
  // again. As long as the icon lives it shares the buff, so the address stays taken.
  std::erase_if(buffIcons_, [](const auto& entry) { return !entry.second; });
  for (const auto& buff : buffs) {
    // A buff without a picture is passed over, since SetIcon would destroy its icon and a new one
    // would be made each frame.
    if (buff->isDeleted || buff->Info->buffIcon.empty() || buffIcons_.contains(buff.get())) continue;
    const Ref<SceneObject> made = Instantiate(_buffIcon->Host(), _buffIcon->Host()->Parent());
    buffIcons_[buff.get()] = made->Get<BuffIcon>();
    made->Get<BuffIcon>()->Set(buff);
  }
}

void HpGaugeWidget::UpdateForTargetBodyCollider() {
  const BodyCollider& part = *targetBodyCollider_;
  const Ref<Character>& owner = part.OwnerCharacter;
  // A part without an owner counts as there; otherwise it goes with its owner's death or release.
  const bool isThere = !owner || (!owner->Battle->IsDeathState && !owner->IsReleasedCharacter);
  const bool hasName = showDisplayName && Global::LogManager()->Setting()->showDetailBattleInfo;
  const bool isBroken = part.IsDestructionState();
  const Vector3 place = part.HpGaugeAnchor()->Position();
  // The gauge takes a place only if there is something to show: the name, the bar or the mark of a
  // broken part.
  const auto point = isThere && (hasName || showHpGauge || isBroken) ? OverScene::PointOf(place) : std::nullopt;
  SetActive(Host(), point.has_value());
  if (!point) return;
  const float distance = Distance(place, Level::IngameManager()->PlayerCamera->Host()->Position());
  // The size is 1 at _baseDistance and shrinks with the distance: with a base of 10 it is 0.5 at
  // 20. At 4 it would be 2.5 and is held at 1.5.
  const float scale = std::min(_baseDistance / std::max(0.001f, distance), 1.5f);
  Host()->SetLocalScale({scale, scale, scale});
  OverScene::Place(*Host()->Get<Box>(), *point);
  // Without a maximum the bar keeps its last fill, and nothing is divided by zero.
  if (hpGaugeSprite && part.MaxHealthPoint() > 0) {
    hpGaugeSprite->fillAmount = std::clamp(part.HealthPoint() / part.MaxHealthPoint(), 0.0f, 1.0f);
  }
  SetActive(hpGuage, showHpGauge);
  SetActive(displayNameLabel, hasName);
  SetActive(_displayClassSprite, hasName);
  SetActive(restoringImage, isBroken);
}
