/*
 * Keeps the quest's icon up to date with its time, mark and progress. Events about the quest and a
 * timer both lead to `refresh`, which reads everything anew from the activity.
 */
#include "activities/jungle_quest/quest_entrance.h"

#include "activities/jungle_quest/quest_activity.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"

void QuestActivityEntranceController::created() {
  ActivityEntranceBase::created();
  for (EventName event :
       std::initializer_list<EventName>{EventKeys::ActivityProgressChange, EventKeys::ActivityFinished,
                                        EventKeys::ActivityStatusChanged, EventKeys::ActivityExpired}) {
    EventManager::Instance().AddListener(event, this, &QuestActivityEntranceController::onChange);
  }
  // Time runs out without an event, so the label and the mark need a look each second.
  every(this, 1, [this] { refresh(); });
}

void QuestActivityEntranceController::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  // `refresh` only ever hides the icon, so it has to be switched on before.
  object().setActive(true);
  refresh();
}

void QuestActivityEntranceController::refresh() {
  auto* quest = dynamic_cast<QuestActivity*>(act.get());
  if (!quest || quest->isFinished()) return object().setActive(false);
  object().find("time/text")->get<Label>()->setText(quest->getLeftTimeInStr(true));
  object().find("mark")->setActive(quest->showReddot());
  object().find("progress/fill")->get<Image>()->setFill(quest->getProgress());
  // With no time left the icon still stays while a result is unseen or the mark asks for a tap.
  if (quest->getLeftTime() < 1 && !quest->hasResult() && !quest->showReddot()) object().setActive(false);
}
