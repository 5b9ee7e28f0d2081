#pragma once

#include <map>
#include <memory>

class ActivityBase;
class ActivityData;

/// Which class each kind of event is, by `ActivityType`. A new event adds its line in `activity_classes.cpp`; of an
/// entry without one nothing is made.
std::map<int, std::shared_ptr<ActivityBase> (*)()>& activityClasses();

/// An empty record for a save of this kind.
std::shared_ptr<ActivityData> newActivityData(int activityType);
