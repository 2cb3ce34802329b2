/*
 * Holds jobs by their unique names and steps each of them once per ExecuteAllJob. Adding and
 * removing a job sends it a start or end command, which goes to the shared listeners and then to
 * the job's callback. A timed job fires only if its ExecuteJob asks UpdateTimer, as the base
 * version does nothing.
 */
#include "core/EventScheduler.h"

void EventJob::CallBackEventDelegate(std::string_view command) {
  if (!callback_) return;
  OnEventCallBack(command, *this);
  callback_(command, *this);
}

void TimeEventJob::StartTimer(float repetitionInterval) {
  SetRepetitionInterval(repetitionInterval);
  currentTime_ = 0;
  isPlayTimer_ = true;
}

void TimeEventJob::StartTimer(DateTime finishTime) {
  finishTime_ = finishTime;
  isPlayTimer_ = true;
}

bool TimeEventJob::UpdateTimer(float delta) {
  if (!isPlayTimer_) return false;
  if (!IsRepeatable()) {
    const bool isDue = DateTime::Now() > finishTime_;
    if (isDue) isPlayTimer_ = false;
    return isDue;
  }
  currentTime_ += delta;
  if (currentTime_ < GetRepetitionInterval()) return false;
  // Time beyond the interval is dropped, not carried over. With an interval of 1 and steps of 0.4
  // the sum reaches 1.2, fires once and starts again from 0.
  currentTime_ = 0;
  return true;
}

bool EventScheduler::AddEventJob(std::shared_ptr<EventJob> eventJob) {
  if (!eventJob || IsEventJob(eventJob->Name())) return false;
  // The job isn't in the map yet, so its start callback can't find it by name.
  eventJob->CallBackEventDelegate(EventJob::COMMAND_START_EVENT_JOB);
  eventJobs_.emplace(eventJob->Name(), eventJob);
  return true;
}

std::shared_ptr<EventJob> EventScheduler::GetEventJob(std::string_view name) const {
  const auto found = eventJobs_.find(name);
  return found == eventJobs_.end() ? nullptr : found->second;
}

void EventScheduler::RemoveEventJob(const std::shared_ptr<EventJob>& eventJob) {
  if (!eventJob || !IsEventJob(eventJob->Name())) return;
  eventJob->CallBackEventDelegate(EventJob::COMMAND_END_EVENT_JOB);
  eventJobs_.erase(eventJob->Name());
}

void EventScheduler::RemoveEventJobWithName(std::string_view name) { RemoveEventJob(GetEventJob(name)); }

void EventScheduler::RemoveAllEventJob() {
  for (const auto& [name, job] : eventJobs_) job->CallBackEventDelegate(EventJob::COMMAND_END_EVENT_JOB);
  eventJobs_.clear();
}

void EventScheduler::ExecuteAllJob(float delta) {
  for (const auto& [name, job] : eventJobs_) job->ExecuteJob(delta);
}
