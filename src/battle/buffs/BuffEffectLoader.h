#pragma once
#include "battle/buffs/Buff.h"
#include "engine/Task.h"

namespace Tolvane::NewBuff {

// Loads one effect of a buff and has it made, by the carrier or by the caster. Then it goes.
class BuffEffectLoader : public Component {
 public:
  // `callback` gets the effect, or none.
  static void Load(const Ref<Character>& owner, const std::shared_ptr<BuffInfo>& buffInfo,
                   const std::shared_ptr<EffectInfo>& effectInfo, const BuffEffectCallBack& callback);

 private:
  Task CreateBuff();
  Ref<SceneObject> CreateEffectObject() const;

  Ref<Character> owner_;
  std::shared_ptr<BuffInfo> buffInfo_;
  std::shared_ptr<EffectInfo> effectInfo_;
  BuffEffectCallBack callback_;
  Ref<SceneObject> resource_;
};

}  // namespace Tolvane::NewBuff
