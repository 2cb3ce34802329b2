/*
 * Shows the count of bullets and a reload that fills its dial over time. Initialize sets the
 * limits, ActiveReload starts the filling, and Update ends it by showing a full magazine.
 */
#include "screens/battle/control/ReloadWidget.h"

#include "engine/Time.h"
#include "tables/Lookups.h"

#include <algorithm>

ComponentParts ReloadWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(ReloadWidget, reloadUI, bulletCount, reloadImage);
  return {fields, {}};
}

void ReloadWidget::Initialize() {
  using Weights = UIExtension::Table::GlobalWeight::Function;
  isReloading_ = false;
  SetActive(reloadUI, false);
  maxBulletCount = static_cast<int>(Weights::GetValue("Range_FireNumber", static_cast<float>(maxBulletCount)));
  duration = Weights::GetValue("Range_ReloadTime", duration);
  UpdateBulletCount(maxBulletCount);
}

void ReloadWidget::UpdateBulletCount(int count) { SetText(bulletCount, std::to_string(count)); }

void ReloadWidget::ActiveReload() {
  isReloading_ = true;
  // A call during a reload starts it over from zero.
  if (reloadImage) reloadImage->fillAmount = 0;
  SetActive(reloadUI, true);
}

void ReloadWidget::Update() {
  if (!isReloading_ || !reloadImage) return;
  // With a duration of 2 and a delta of 0.5 each frame adds 0.25, so the fourth fills it. A
  // duration of 0 fills it at once instead of dividing by zero.
  const float step = duration > 0 ? Time().delta / duration : 1;
  reloadImage->fillAmount = std::min(reloadImage->fillAmount + step, 1.0f);
  if (reloadImage->fillAmount < 1) return;
  isReloading_ = false;
  SetActive(reloadUI, false);
  UpdateBulletCount(maxBulletCount);
}
