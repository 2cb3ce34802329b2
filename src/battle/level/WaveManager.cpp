/*
 * Brings a battle's monsters in waves. Init builds a processer for each row of the group,
 * StartWave activates the first, and an active wave's task then summons through
 * WaveManager::Summon, which counts the living against a shared limit. Deaths enter by OnDead,
 * which frees a place and tells the current wave. When a wave ends, ActivateNextWave starts the
 * one its row names or, if there is none, lets the battle check whether it is over. Init has to
 * come before StartWave, because it clears and refills the list.
 */
#include "battle/level/WaveManager.h"

#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "tables/Lookups.h"

#include <algorithm>
#include <fmt/format.h>

namespace Tolvane::Systems {

// ---- One wave

Ref<Component> WaveProcesser::TaskOwner() const { return waves_.TaskOwner(); }

void WaveProcesser::SetActive(bool isActive) {
  // A repeated call does nothing, so a wave never has two processes running at once.
  if (isActive == isActive_) return;
  isActive_ = isActive;
  if (isActive) {
    process_ = StartTask(TaskOwner(), Process());
  } else {
    process_.Stop();
  }
}

// Whoever hears of the end may end all waves, this one too: nothing may follow.
Task WaveProcesser::Process() {
  co_await waves_.battle_.ShowWaveMessage(data_->WaveStartMessageID);
  co_await Seconds(data_->WaveStartTime);
  for (int pass = 0; pass < data_->SummonCount; ++pass) {
    for (std::size_t slot = 0; slot < data_->SummonMonster_ID.size(); ++slot) {
      const int id = data_->SummonMonster_ID[slot];
      // An id of 0 or less is an empty slot: it costs neither a wait for a free place nor the
      // interval.
      if (id <= 0) continue;
      co_await Until([this] { return waves_.currentSummonCount_ < waves_.maxSummonCount_; });
      // Awaited, so that the new monster is counted before the next slot is compared with the
      // limit.
      co_await StartTask(TaskOwner(),
                         waves_.Summon(id, data_->SummonMonster_Status[slot], data_->SummonLocation[slot]));
      co_await Seconds(data_->IntervalTime);
    }
  }
  // Frees WaitWave even when no summon of this wave succeeded.
  waves_.waitWave_ = false;
  // Copied into the task, because an AutoWave's OnProcessFinish already goes on to the next wave
  // or the battle's end, and the call should then need nothing of this wave.
  const Callback<> finished = waves_.onFinish_;
  OnProcessFinish();
  finished();
}

void WaveProcesser::End() {
  // IsLastWave is false while any wave is active, so this one is switched off before the battle
  // may check for its end.
  SetActive(false);
  waves_.ActivateNextWave(*data_);
}

// The count is of passes, not of slots: with a SummonCount of 3 and two filled slots, the third
// death or failed summon ends the wave, and what was still to be summoned stays away.
WaveClear::WaveClear(WaveManager& waves, Row::Handle data)
    : WaveProcesser(waves, std::move(data)), currentMonsterCount_(WaveData()->SummonCount) {}

void WaveClear::OnPostDead(int monsterID) {
  // A survivor of an earlier wave counts here only if this wave's row lists its id too.
  if (!IsActive() || std::ranges::count(WaveData()->SummonMonster_ID, monsterID) == 0) return;
  if (--currentMonsterCount_ == 0) End();
}

// Nobody can kill who never came.
void WaveClear::OnSummonFailed() {
  if (IsActive() && --currentMonsterCount_ == 0) End();
}

// ---- All of them

Ref<Component> WaveManager::TaskOwner() const { return battle_.TaskOwner(); }

std::unique_ptr<WaveProcesser> WaveManager::CreateWave(const Row::Handle& data) {
  if (data->WaveTrigger == "Auto") return std::make_unique<AutoWave>(*this, data);
  if (data->WaveTrigger == "Manual") return std::make_unique<ManualWave>(*this, data);
  if (data->WaveTrigger != "WaveClear") {
    LogError(fmt::format("Wave {} has the unknown trigger \"{}\": it ends with its monsters.", data->WaveID,
                         data->WaveTrigger));
  }
  return std::make_unique<WaveClear>(*this, data);
}

void WaveManager::Init(int groupID, Callback<> onFinishWave) {
  ClearWave();
  for (const auto& row : Row::All()) {
    if (row->WaveGroup != groupID) continue;
    waves_.push_back(CreateWave(row));
  }
  // StartWave's increment turns this into 0, the first row.
  currentWave_ = -1;
  onFinish_ = std::move(onFinishWave);
  maxSummonCount_ =
      static_cast<int>(UIExtension::Table::GlobalWeight::Function::GetValue("Ingame_MonsterLimitCount", 10));
}

void WaveManager::ClearWave() {
  ++run_;
  // Each wave's destructor stops its process. A Summon already begun has its own task and finds
  // out by run_.
  waves_.clear();
  currentWave_ = 0;
  currentSummonCount_ = 0;
  waitWave_ = false;
}

void WaveManager::StartWave() {
  if (waves_.empty()) return LogError("The battle's group of waves has none, so no monsters come.");
  waitWave_ = true;
  IncreaseWaveIndex();
  waves_.front()->SetActive(true);
}

// Looks once a frame, and returns at once if no wave was started or the waves have been cleared.
Task WaveManager::WaitWave() {
  while (waitWave_) co_await EndOfFrame();
}

void WaveManager::StartMaunalWave() {
  IncreaseWaveIndex();
  if (auto* const wave = dynamic_cast<ManualWave*>(Current())) wave->SetActive(true);
}

void WaveManager::IncreaseWaveIndex() {
  // With three waves the index goes -1, 0, 1, 2 and then stays at 2; without waves it is -1.
  currentWave_ = std::min(currentWave_ + 1, static_cast<int>(waves_.size()) - 1);
}

void WaveManager::ActivateNextWave(const Row& after) {
  const auto next =
      std::ranges::find_if(waves_, [&](const auto& wave) { return wave->WaveData()->WaveID == after.Nextwave; });
  // The last death may have come before this wave's end. Victory ends all waves: nothing here may follow.
  if (next == waves_.end()) return battle_.CheckIsGameOverByDeathOrMoribund();
  // The wave is found by its id but the index moves by one, so the index fits as long as the rows
  // stand in the order of their Nextwave.
  IncreaseWaveIndex();
  (*next)->SetActive(true);
}

WaveProcesser* WaveManager::Current() const {
  const auto index = static_cast<std::size_t>(currentWave_);  // -1 is beyond the last one too
  return index < waves_.size() ? waves_[index].get() : nullptr;
}

WaveManager::Row::Handle WaveManager::CurrentWaveData() const { return Current() ? Current()->WaveData() : nullptr; }

bool WaveManager::NeedCutScene() const {
  const Row::Handle wave = CurrentWaveData();
  return wave && wave->IntroCutcence;
}

bool WaveManager::IsLastWave() const {
  return currentWave_ == static_cast<int>(waves_.size()) - 1 &&
         std::ranges::none_of(waves_, [](const auto& wave) { return wave->IsActive(); });
}

void WaveManager::OnDead(int id) {
  WaveProcesser* const wave = Current();
  if (!wave || id == 0) return;
  // The place is freed before the wave hears of the death, since that can end this wave and begin
  // another.
  currentSummonCount_ = std::max(0, currentSummonCount_ - 1);
  wave->OnPostDead(id);
}

// The start of the battle prepares the first one together with everybody else.
Task WaveManager::Summon(int id, int statID, int spawnIndex) {
  const int run = run_;
  // Both are settled before the wait, as waitWave_ and the current wave may be different after it.
  const bool isFirst = waitWave_, isIntroduced = !isFirst && NeedCutScene();
  if (isIntroduced) battle_.SetActiveCharacterAIs(false);
  const Ref<Character> monster = co_await Engine::Want<Ref<Character>>(
      this, [&](auto give) { return battle_.CreateMonster(id, statID, spawnIndex, give); });
  // This comes before the counters are touched: by now they belong to another run.
  if (run != run_) {
    battle_.RemoveCharacterFromList(monster);
    Global::CharacterManager()->DestroyMonster(monster);
    co_return;
  }
  // waitWave_ stays as it is, so after a failed first summon the next monster counts as the first.
  if (!monster) {
    if (isIntroduced) battle_.SetActiveCharacterAIs(true);
    if (WaveProcesser* const wave = Current()) wave->OnSummonFailed();
    co_return;
  }
  ++currentSummonCount_;
  waitWave_ = false;
  if (!isFirst) co_await battle_.InitWaveMonster(monster, statID, isIntroduced);
}

}  // namespace Tolvane::Systems
