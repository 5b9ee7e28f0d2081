#pragma once

#include <memory>

#include "engine/object/template.h"

/// What the measurements look at: made by hand, so that they depend on no content.

/// Forgets every object and stands on the stepped clock, with the back end that only counts.
void startBenchmark();

/// 25 rows of an image, a label and a button: 101 objects.
std::shared_ptr<const Template> popupOfRows();

/// A level's model with so many screws and pieces; returns what turns it.
Object& buildModel(int screws, int pieces);
/// About 150 images, labels and buttons, in six styles of letters.
Object& buildHud();

/// A view of 768 x 1000 with a list of that class, and a row for a ranking: a slab, a picture and three texts.
Object& buildListView(const std::string& listClass);
std::shared_ptr<const Template> rowOfRanking();

/// Calls of `operator new` since the program began.
size_t countAllocations();
