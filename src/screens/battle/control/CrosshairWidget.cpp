/*
 * Turns the middle of the screen into an aiming point in the battlefield and draws the crosshair
 * to match. Each frame first decides whether the crosshair is visible, then moves the bars, then
 * casts a sphere from the camera if the aim stick is held, and last draws the mark, its colour and
 * the distance from what the cast has found. The mark therefore relies on the search having run
 * before it.
 */
#include "screens/battle/control/CrosshairWidget.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/RepulsiveBodyCollider.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/scenes/OverScene.h"
#include "ui/UIExtension.h"

#include <algorithm>
#include <cmath>

ComponentParts CrosshairWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CrosshairWidget, crosshairAnchor, lockonImage, crosshairImages, targetDistanceText);
  return {fields, {}};
}

static glm::vec2 MiddleOf(const Ref<Image>& image) {
  const Ref<Box> box = image->Host()->Get<Box>();
  return box->ScreenPosition() + box->Size() / 2.f;
}

void CrosshairWidget::OnStarted() {
  CurrentIngameSetting().Crosshair = {this, this};
  const std::string unit = UIExtension::TextExtension::GetText(140015);
  if (!unit.empty()) strMeter = unit;
  if (!crosshairAnchor) return;
  const glm::vec2 middle = MiddleOf(crosshairAnchor);
  // A missing bar still takes an entry, so that the indexes of restPlaces_ and crosshairImages
  // keep matching.
  for (const Ref<Image>& bar : crosshairImages) restPlaces_.push_back(bar ? MiddleOf(bar) - middle : glm::vec2(0));
  HideCrosshair();
}

// Works at once, but lasts only until UpdateCrosshair next derives isShown_ from the state of the
// battle.
void CrosshairWidget::HideCrosshair() {
  isShown_ = false;
  UpdateCrosshairBars();
  UpdateLockonImage();
}

void CrosshairWidget::Update() {
  // For the first half second nothing is updated, and the crosshair stays as OnStarted left it.
  if (delay_ > 0) {
    delay_ -= Time().delta;
    return;
  }
  UpdateCrosshair();
}

void CrosshairWidget::UpdateCrosshair() {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  const Ref<PlayerController> player = battle ? battle->PlayerController : nullptr;
  // In auto battle the crosshair appears only while the player presses the range attack button.
  isShown_ =
      player && !battle->IsPlayingCutscene() && (!player->IsAutoBattleMode || player->IsPressingRangeAttackButton());
  UpdateCrosshairBars();
  UpdateLockonBodyCollider();
  UpdateLockonImage();
}

void CrosshairWidget::UpdateCrosshairBars() {
  // Covers a share of the way back to 1 each frame. After a shot, at speed 3 and 0.1 seconds a
  // frame, 2 becomes 1.7 and then 1.49. The cap of 1 keeps a long frame from overshooting.
  spread_ += (1 - spread_) * std::min(recoilRecoverySpeed * Time().delta, 1.0f);
  for (std::size_t i = 0; i < restPlaces_.size(); ++i) {
    const Ref<Image>& bar = crosshairImages[i];
    if (!bar) continue;
    // At a spread of 1 the offset is zero. A bar that rests 20 from the middle gets an offset of
    // 14 at 1.7.
    bar->Host()->Get<Box>()->offset = restPlaces_[i] * (spread_ - 1);
    SetActive(bar, isShown_);
  }
}

// ---- What lies there

void CrosshairWidget::UpdateLockonBodyCollider() {
  // Runs from 0 to 1 in _lockonTransitTime seconds after a change of body. The lower bound avoids
  // a division by zero.
  lockonTransitRatio_ = std::min(1.0f, lockonTransitRatio_ + Time().delta / std::max(0.001f, _lockonTransitTime));
  // Cleared before the early returns, so that without a camera or a held stick there is no
  // lock-on. lockonBodyCollider_ does keep the last body found, so it says nothing on its own
  // about a present lock-on.
  isLockonState_ = false;
  const Ref<Engine::Camera> camera = Global::IsInGame() ? OverScene::BattleCamera() : nullptr;
  if (!camera || !crosshairAnchor) return;
  const glm::vec2 middle = MiddleOf(crosshairAnchor);
  const Engine::Ray ray = camera->ScreenPointToRay(ToPixels({middle.x, middle.y}));
  const Vector3 direction = Normalize(ray.direction);
  // The search begins this far along the ray, so what lies nearer to the camera is passed over.
  const Vector3 from = ray.origin + direction * Level::IngameManager()->PlayerCamera->TargetView_CurrentCamDistance;
  lockonPosition_ = from + direction * lockonCheckDistance;
  hasSetLockonPosition_ = true;
  const Ref<BattleControl>& control = CurrentIngameSetting().IngameControl();
  if (control && control->AimingStick().IsPressingTouchStick) FindLockonBody(from, direction);
}

void CrosshairWidget::FindLockonBody(const Vector3& from, const Vector3& direction) {
  // Walls are searched too, so that one standing in front of an enemy takes the hit in its place.
  const auto hit = SphereCast(from, lockonCheckRadius, direction, 1000, LayerMask({"EnemyBody", "Wall"}));
  const Ref<SceneObject> found = hit ? hit->collider->Host() : nullptr;
  const Ref<BodyCollider> body = found ? found->Get<BodyCollider>() : nullptr;
  hitWall_ = found && found->Get<WallCollider>() ? hit->collider : nullptr;
  // A miss clears hitWall_ but leaves the last point and normal in hitInfo_.
  if (body || hitWall_) hitInfo_ = {hit->point, hit->normal};
  SetLockonBodyCollider(body);
  const Vector2 stick = CurrentIngameSetting().IngameControl()->AimingStick().StickOffset;
  // The stick must be pulled further than 15, compared as squares: (12, 9) gives exactly 225 and
  // isn't enough. It is read after SetLockonBodyCollider because that call may center it.
  isLockonState_ = body && stick.x * stick.x + stick.y * stick.y > 225;
}

void CrosshairWidget::SetLockonBodyCollider(const Ref<BodyCollider>& body) {
  // Without this check a body that stays under the crosshair would restart the transition and the
  // swelling of the mark every frame. Losing the body, a change to null, counts as a change as
  // well.
  if (body == lockonBodyCollider_) return;
  lockonTransitRatio_ = 0;
  prevLockonBodyCollider_ = std::exchange(lockonBodyCollider_, body);
  if (body) lockonImageScale_ = lockonImageMaxScaleRatio;
  const IngameSetting& setting = CurrentIngameSetting();
  if (!setting.IsUsingPartsLockon || !setting.IngameControl()) return;
  setting.IngameControl()->CenterAimingStick();
}

// In free target mode any position computed so far will do; otherwise an enemy has to be locked
// on.
bool CrosshairWidget::IsValidLockonPosition() const {
  const IngameManager* battle = Level::IngameManager();
  const Ref<PlayerController> player = battle ? battle->PlayerController : nullptr;
  if (player && player->IsAutoBattleMode && !player->IsPressingRangeAttackButton()) return false;
  return (player && player->IsRangeFreeTargetMode() && hasSetLockonPosition_) || isLockonState_;
}

// ---- Its mark

void CrosshairWidget::UpdateLockonImage() {
  ShowDistance();
  if (!lockonImage) return;
  // With the default values the mark swells to 1.5 and is back at 1 after a quarter of a second.
  lockonImageScale_ = std::max(1.0f, lockonImageScale_ - _lockonImageScaleRestoreSpeed * Time().delta);
  lockonImage->Host()->SetLocalScale({lockonImageScale_, lockonImageScale_, lockonImageScale_});
  SetActive(lockonImage, isShown_);
}

// The nearer to the best distance of the weapon, the redder.
void CrosshairWidget::ShowDistance() {
  const IngameManager* battle = Level::IngameManager();
  const Ref<Character> player = battle ? battle->PlayerCharacter : nullptr;
  const bool isAimed = isLockonState_ && isShown_ && player && lockonBodyCollider_;
  SetActive(targetDistanceText, isAimed);
  if (!isAimed || !targetDistanceText) return Paint(isAimed ? lockonActivationColor : lockonDeactivationColor);
  const float distance = Distance(player->Host()->Position(), lockonBodyCollider_->Host()->Position());
  const float damage = player->Battle->GetRangeAttackDamageRatio(distance);
  // Squaring holds the colour near that of the far distance until the ratio comes close to 1: a
  // ratio of 0.5 mixes in only 0.25 of the near colour, which by default puts green at 0.725.
  const float near = damage * damage;
  const auto mix = [near](float far, float close) { return far + (close - far) * near; };
  const Color &a = lockonMaxDistanceColor, &b = lockonMinDistanceColor;
  const Color color{mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), 1};
  Paint(color);
  const int metres = static_cast<int>(std::lround(distance));
  // The text is built anew only when the rounded number changes; 11.6 and 12.4 both show as 12.
  if (std::exchange(shownDistance_, metres) != metres) {
    SetText(targetDistanceText, fmt::format("{}{}", metres, strMeter));
  }
}

void CrosshairWidget::Paint(const Color& color) {
  // shownColor_ has to match what was last painted, or a needed change would be skipped here.
  if (std::exchange(shownColor_, color) == color) return;
  UIExtension::SetColor(lockonImage, color);
  UIExtension::SetColor(targetDistanceText, color);
}
