/*
 * Loads the resource of an effect in the background, then has one of two characters create the
 * effect from it. Load puts its arguments into a component on a scene object of its own, because
 * the coroutine outlives the call. The callback gets the result, and after a short wait the object
 * destroys itself.
 */
#include "battle/buffs/BuffEffectLoader.h"

#include "battle/appearance/EffectInfo.h"
#include "battle/character/Character.h"
#include "core/Global.h"
#include "core/ResourceManager.h"

namespace Tolvane::NewBuff {

void BuffEffectLoader::Load(const Ref<Character>& owner, const std::shared_ptr<BuffInfo>& buffInfo,
                            const std::shared_ptr<EffectInfo>& effectInfo, const BuffEffectCallBack& callback) {
  const Ref<BuffEffectLoader> loader = SceneObject::Create("BuffEffectLoader")->Add<BuffEffectLoader>();
  loader->owner_ = owner;
  loader->buffInfo_ = buffInfo;
  loader->effectInfo_ = effectInfo;
  loader->callback_ = callback;
  StartTask(loader, loader->CreateBuff());
}

Task BuffEffectLoader::CreateBuff() {
  const auto store = [this](const Ref<SceneObject>& resource) { resource_ = resource; };
  co_await Global::ResourceManager()->LoadAssetAsync<SceneObject>(effectInfo_->effectResourcePath, {this, store},
                                                                  false);
  const Ref<SceneObject> effect = CreateEffectObject();
  if (callback_) callback_(effect);
  co_await Seconds(0.2);
  Destroy(Host());
}

Ref<SceneObject> BuffEffectLoader::CreateEffectObject() const {
  const Ref<Character> caster = buffInfo_->caster;
  // The load takes time, so a character may be gone by now, or the resource may not have come: the
  // callback then gets null.
  if (!resource_ || !owner_ || !caster) return nullptr;
  const bool isCasters = effectInfo_->isTargetBased;
  const Ref<Character>&maker = isCasters ? caster : owner_, &other = isCasters ? owner_ : caster;
  return maker->CreateEffectObject(resource_, *effectInfo_, maker->GetEffectAnchor(*effectInfo_, false),
                                   other->GetEffectAnchor(*effectInfo_, true));
}

}  // namespace Tolvane::NewBuff
