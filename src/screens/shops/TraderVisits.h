/*
 * Timed jobs that report a trader's visit by a command string. ExecuteJob feeds the elapsed time
 * to UpdateTimer and, once that returns true, DoJob hands the command to the callback.
 */
#pragma once
#include "core/EventScheduler.h"

// Announces once, at its finish time, that a trader has come. Nobody schedules these visits yet.
class TraderVisit : public TimeEventJob {
 public:
  TraderVisit(std::string name, OnEventJobCallBack callback, std::string_view command)
      : TimeEventJob(std::move(name), std::move(callback)), command_(command) {}

  void ExecuteJob(float delta) override {
    if (UpdateTimer(delta)) DoJob();
  }
  void DoJob() override { CallBackEventDelegate(command_); }

 private:
  // A view that doesn't own its text, so the text must outlive the job. Both classes below pass
  // constants with static lifetime.
  std::string_view command_;
};

class VisitRandomShopTrader : public TraderVisit {
 public:
  static constexpr std::string_view COMMAND_VISIT_RANDOM_SHOP_TRADER = "VISIT_RANDOM_SHOP_TRADER";
  VisitRandomShopTrader(std::string name, OnEventJobCallBack callback)
      : TraderVisit(std::move(name), std::move(callback), COMMAND_VISIT_RANDOM_SHOP_TRADER) {}
};

class VisitHiddenShopTrader : public TraderVisit {
 public:
  static constexpr std::string_view COMMAND_VISIT_HIDDEN_SHOP_TRADER = "VISIT_HIDDEN_SHOP_TRADER";
  VisitHiddenShopTrader(std::string name, OnEventJobCallBack callback)
      : TraderVisit(std::move(name), std::move(callback), COMMAND_VISIT_HIDDEN_SHOP_TRADER) {}
};
