/*
 * Shows one rune of a skill and passes a touch on, with both table rows, to the callback given to
 * Set.
 */
#include "screens/skills/RuneElement.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"

ComponentParts RuneElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(RuneElement, _runeImage, _runeNameText, _lockmark, _toggle, _runeupgradeFx);
  static constexpr NamedOperation operations[] = {OPERATION(RuneElement, OnClick),
                                                  OPERATION(RuneElement, OnRuneupgradeFx)};
  return {fields, operations};
}

void RuneElement::Set(Skill tbl_SkillInfo, Rune tbl_Skillrune, Callback<const Skill&, const Rune&> action) {
  skill_ = std::move(tbl_SkillInfo);
  rune_ = std::move(tbl_Skillrune);
  action_ = std::move(action);
  SetIcon(_runeImage, rune_->Skillrune_Icon_Path);
  SetText(_runeNameText, rune_->Skillrune_Name_);
  // The lock is only a mark: a rune for level 10 has it at level 9 and loses it at 10, but OnClick
  // calls the callback in both cases.
  SetActive(_lockmark, Global::DataManager()->GameDataTable()->m_t_character->level < rune_->Skillrune_Learn_Level);
  SetActive(Host(), true);
}

void RuneElement::OnClick() {
  // Before the first Set there is neither a rune nor a callback to call.
  if (!rune_) return;
  SetToggle(_toggle, true);
  action_(skill_, rune_);
}

void RuneElement::OnRuneupgradeFx() {
  if (_runeupgradeFx) _runeupgradeFx->SetTrigger(NameHash("upgrade"));
}
