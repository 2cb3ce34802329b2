#pragma once
#include "base/DateTime.h"
#include "engine/Event.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

// A named job of the client: it reports its start, its end and its own events as a text command.
class EventJob {
 public:
  using OnEventJobCallBack = std::function<void(std::string_view command, EventJob& job)>;

  static constexpr std::string_view COMMAND_START_EVENT_JOB = "START_EVENT_JOB";
  static constexpr std::string_view COMMAND_END_EVENT_JOB = "END_EVENT_JOB";

  // Hears the commands of all jobs that have a callback of their own, before that one does.
  static inline Event<std::string_view, EventJob&> OnEventCallBack;

  EventJob(std::string name, OnEventJobCallBack callback) : name_(std::move(name)), callback_(std::move(callback)) {}
  virtual ~EventJob() = default;

  const std::string& Name() const { return name_; }

  // The job's step of each frame, in seconds, and what it does when it fires.
  virtual void ExecuteJob(float /*delta*/) {}
  virtual void DoJob() {}

  void CallBackEventDelegate(std::string_view command);

 private:
  std::string name_;
  OnEventJobCallBack callback_;
};

// Fires each time an interval has passed, or once when the device's clock has passed a finish time.
class TimeEventJob : public EventJob {
 public:
  using EventJob::EventJob;

  void StartTimer(float repetitionInterval);
  void StartTimer(DateTime finishTime);
  void StopTimer() { isPlayTimer_ = false; }

  // Advances the timer, and says whether the job fires now.
  bool UpdateTimer(float delta);

  // A subclass that repeats says so, and keeps the interval.
  virtual bool IsRepeatable() const { return false; }
  virtual void SetRepetitionInterval(float /*interval*/) {}
  virtual float GetRepetitionInterval() const { return 0; }

 private:
  DateTime finishTime_;
  bool isPlayTimer_ = false;
  float currentTime_ = 0;
};

// Runs the scheduled jobs each frame. Jobs and their callbacks don't add or remove jobs meanwhile.
class EventScheduler {
 public:
  void InitializeEventScheduler() { eventJobs_.clear(); }
  void FinalizeEventScheduler() { RemoveAllEventJob(); }

  // False for no job, and where one of its name is scheduled already.
  bool AddEventJob(std::shared_ptr<EventJob> eventJob);
  bool IsEventJob(std::string_view name) const { return eventJobs_.contains(name); }
  std::shared_ptr<EventJob> GetEventJob(std::string_view name) const;
  void RemoveEventJob(const std::shared_ptr<EventJob>& eventJob);
  void RemoveEventJobWithName(std::string_view name);
  void RemoveAllEventJob();
  void ExecuteAllJob(float delta);

 private:
  std::map<std::string, std::shared_ptr<EventJob>, std::less<>> eventJobs_;
};
