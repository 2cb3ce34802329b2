/*
 * Makes the texts that float over a battle. Those for a place are recycled copies of a template
 * chosen by type and view; those for buffs are fresh copies bound to their owner. Two lists
 * remember what was made: recent_ lets a new text begin above its neighbours, and buffTexts_ lets
 * an owner's older texts rise. Without a battle camera nothing is made.
 */
#include "screens/battle/marks/TextEffectManager.h"

#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "engine/widgets/Canvas.h"
#include "screens/battle/scenes/OverScene.h"

#include <algorithm>
#include <cmath>

ComponentParts TextEffectManager::Parts() {
  static constexpr Member fields[] = MEMBERS(TextEffectManager, textEffectInfos, buffTextEffect);
  return {fields, {}};
}

void TextEffectManager::OnStarted() { CurrentIngameSetting().TextEffectManager = {this, this}; }

void TextEffectManager::Preload() {
  for (const auto& source : textEffectInfos) Global::RecycleManager()->Resize(source->Host(), 3);
}

// Where a view has no template of its own, others' serves.
Ref<TextEffectWidget> TextEffectManager::TemplateOf(TextEffectType type, TextEffectView view) const {
  Ref<TextEffectWidget> usual;
  for (const Ref<TextEffectWidget>& source : textEffectInfos) {
    if (!source || source->type != type) continue;
    // An exact match ends the search, while the fallback is only remembered, since a better
    // template may still follow.
    if (source->view == view) return source;
    if (source->view == TextEffectView::Others) usual = source;
  }
  return usual;
}

void TextEffectManager::AddTextEffect(TextEffectType type, const std::string& text, const Vector3& position,
                                      bool isPlayerAttack, bool isPlayerDamaged) {
  // Damage to the player is asked first, so a blow that he both deals and takes counts as
  // PlayerSelf.
  const TextEffectView view = isPlayerDamaged  ? TextEffectView::PlayerSelf
                              : isPlayerAttack ? TextEffectView::Player
                                               : TextEffectView::Others;
  const Ref<TextEffectWidget> source = TemplateOf(type, view);
  if (!source || !OverScene::BattleCamera()) return;
  // Measured before the new text joins recent_, or it would count itself as a neighbour.
  const float height = ClearHeight(position);
  const Ref<SceneObject> made = Global::RecycleManager()->GetInstance(source->Host(), Host());
  const Ref<TextEffectWidget> widget = made ? made->Get<TextEffectWidget>() : nullptr;
  if (!widget) return;
  SetActive(made, true);
  widget->IsCutsceneEffect = Level::IngameManager()->IsPlayingCutscene();
  widget->SetText(text);
  widget->SetTextPosition(position, height);
  widget->Initialize();
  recent_.push_back(widget);
}

// Blows that follow each other fast would write over each other: each begins above those that have just begun there.
float TextEffectManager::ClearHeight(const Vector3& position) {
  constexpr float kLine = 30, kNear = 90, kMoment = 0.25f;  // units, and seconds
  constexpr int kMostLines = 4;
  // A recycled text can outlast its showing, so a hidden one is dropped as well as one that is
  // gone.
  std::erase_if(recent_,
                [](const auto& text) { return !text || !text->Host()->IsActiveSelf() || text->Age() > kMoment; });
  const auto point = OverScene::PointOf(position);
  if (!point) return 0;
  const auto isNear = [&](const Ref<TextEffectWidget>& text) {
    // Earlier places are projected anew, because the camera may have moved since those texts were
    // made.
    const auto other = OverScene::PointOf(text->TextPosition());
    return other && std::hypot(other->x - point->x, other->y - point->y) < kNear * PixelsInUnit();
  };
  const auto lines = std::ranges::count_if(recent_, isNear);
  // Heights run 0, 30, 60, 90 and then begin again: five near texts leave 5 % 4 = 1 line, a height
  // of 30. So a long series doesn't climb without end.
  return kLine * static_cast<float>(lines % kMostLines);
}

void TextEffectManager::AddTextBuffEffect(TextEffectType /*type*/, const std::string& text, const Ref<Character>& owner,
                                          bool /*useMainResource*/) {
  if (!buffTextEffect || !owner || !OverScene::BattleCamera()) return;
  const Ref<SceneObject> made = Instantiate(buffTextEffect->Host(), Host());
  SetActive(made, true);
  // Entries that have become null must go first, as the loop asks each one for its owner.
  std::erase(buffTexts_, nullptr);
  // The older texts rise before the new one is listed, so that it keeps the lowest place. Texts of
  // other owners stay where they are.
  for (const Ref<BuffTextEffectWidget>& older : buffTexts_) {
    if (older->Owner() == owner) older->Rise();
  }
  buffTexts_.push_back(made->Get<BuffTextEffectWidget>());
  buffTexts_.back()->Initialize(owner, text);
}
