#pragma once
#include "battle/Forward.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "tables/WaveTable.h"

#include <memory>
#include <vector>

// The monsters of a stage come in waves. A wave summons its monsters one after another, as many as may live at once;
// its kind says what begins the next one.
namespace Tolvane::Systems {

class WaveManager;

// One wave of the present battle.
class WaveProcesser {
 public:
  using Row = TBL::WaveTable::WaveTable;

  WaveProcesser(WaveManager& waves, Row::Handle data) : waves_(waves), data_(std::move(data)) {}
  WaveProcesser(const WaveProcesser&) = delete;
  virtual ~WaveProcesser() { SetActive(false); }

  Ref<Component> TaskOwner() const;

  const Row::Handle& WaveData() const { return data_; }
  bool IsActive() const { return isActive_; }
  void SetActive(bool isActive);  // begins it, or cuts it short: a monster on its way still comes
  virtual void OnPostDead(int /*monsterID*/) {}
  virtual void OnSummonFailed() {}

 protected:
  virtual void OnProcessFinish() {}  // all its monsters have come
  void End();                        // begins the next wave

  WaveManager& waves_;

 private:
  Task Process();

  Row::Handle data_;
  bool isActive_ = false;
  Task process_;
};

// The next one comes when this one's monsters have all been summoned,
class AutoWave : public WaveProcesser {
 public:
  using WaveProcesser::WaveProcesser;

 protected:
  void OnProcessFinish() override { End(); }
};

// when the game asks for it,
class ManualWave : public WaveProcesser {
 public:
  using WaveProcesser::WaveProcesser;

 protected:
  void OnProcessFinish() override { SetActive(false); }
};

// or when so many of its monsters have died as it has passes.
class WaveClear : public WaveProcesser {
 public:
  WaveClear(WaveManager& waves, Row::Handle data);
  void OnPostDead(int monsterID) override;
  void OnSummonFailed() override;

 private:
  int currentMonsterCount_;
};

class WaveManager {
 public:
  using Row = WaveProcesser::Row;

  explicit WaveManager(IngameManager& battle) : battle_(battle) {}
  WaveManager(const WaveManager&) = delete;
  Ref<Component> TaskOwner() const;

  // The waves of a group. `onFinishWave` is called whenever one has summoned all its monsters.
  void Init(int groupID, Callback<> onFinishWave);
  void ClearWave();
  void StartWave();
  void StartMaunalWave();  // the next one, where it waits for this
  Task WaitWave();         // for the first monster, or until none will come

  Row::Handle CurrentWaveData() const;  // or none
  bool NeedCutScene() const;            // the present wave's monsters are introduced
  bool IsLastWave() const;              // and nobody else will come; never without waves

  void OnDead(int id);  // a monster, by its id in the table

 private:
  friend WaveProcesser;

  WaveProcesser* Current() const;  // or null
  std::unique_ptr<WaveProcesser> CreateWave(const Row::Handle& data);
  void IncreaseWaveIndex();
  void ActivateNextWave(const Row& after);
  Task Summon(int id, int statID, int spawnIndex);

  IngameManager& battle_;
  std::vector<std::unique_ptr<WaveProcesser>> waves_;  // one for each row
  Callback<> onFinish_;
  int currentWave_ = 0;  // -1 before the first one
  int maxSummonCount_ = 10, currentSummonCount_ = 0;
  bool waitWave_ = false;
  int run_ = 0;  // of waves: a monster that comes after their end is sent back
};

}  // namespace Tolvane::Systems
