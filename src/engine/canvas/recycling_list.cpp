#include "engine/canvas/recycling_list.h"

#include <algorithm>

void RecyclingList::startList() {
  if (!content()) return;
  // The content hangs from the view's top and is as wide as the view, so that only its height has to follow the items.
  content()->setAnchoring({.min = {0, 1}, .max = {1, 1}, .pivot = {0.5f, 1}});
  _listStarted = true;
  sumHeights();
  showRows();
}

void RecyclingList::resetItems(int count) {
  _heights.resize(size_t(std::max(count, 0)), _usualHeight);
  for (auto& row : _rows) row->itemIndex = -1;
  if (!_listStarted) return;
  sumHeights();
  setOffset(std::clamp(offset(), 0.0f, room()));
  showRows();
  tellChange();
}

float RecyclingList::UpdateItemSizeOnTwinPass(ListRow& row) { return row.root->size().y * row.root->localScale().y; }

// --- where the items lie ---

void RecyclingList::sumHeights() {
  _starts.resize(_heights.size());
  float place = _padding.x;
  for (size_t i = 0; i < _heights.size(); ++i) {
    _starts[i] = place;
    place += _heights[i] + _spacing;
  }
  if (!_heights.empty()) place -= _spacing;
  content()->setHeight(place + _padding.y);
}

bool RecyclingList::isInView(int itemIndex) const {
  if (itemIndex < 0 || itemIndex >= countItems()) return false;
  return endOf(itemIndex) > offset() && startOf(itemIndex) < offset() + object().size().y;
}

float RecyclingList::visibility(int itemIndex) const {
  if (itemIndex < 0) return -1;
  if (itemIndex >= countItems() || !_listStarted) return 1;
  float before = offset() - startOf(itemIndex), after = endOf(itemIndex) - offset() - object().size().y;
  float height = std::max(_heights[size_t(itemIndex)], 1.0f), hidden = std::max(before, after);
  if (hidden <= 0) return 0;
  return std::min(hidden / height, 1.0f) * (before > after ? -1.0f : 1.0f);
}

ListRow* RecyclingList::rowOf(int itemIndex) const {
  for (const auto& row : _rows) {
    if (row->itemIndex == itemIndex && itemIndex >= 0 && row->root) return row.get();
  }
  return nullptr;
}

// --- rows ---

void RecyclingList::showRows() {
  if (!_listStarted || _showing || !content()) return;
  struct Showing {
    bool& flag;
    ~Showing() { flag = false; }
  } showing{_showing = true};

  std::erase_if(_rows, [](const auto& row) { return !row->root; });
  while (showMissing()) {
  }
  _shownFor = {object().size().y, offset()};
  for (auto& row : _rows) {
    if (!isInView(row->itemIndex)) row->itemIndex = -1;
    // What has left the view waits above it, switched on until the list rests: its next item comes soon.
    const float top = row->itemIndex < 0 ? -2 * _shownFor.x : startOf(row->itemIndex);
    const float ownTop = row->root->rectangle().max.y * row->root->localScale().y;
    row->root->setAnchoredPosition({row->root->anchoredPosition().x, -top - ownTop});
  }
  _moves = true;
}

/// Fills a row for each item in the view that has none. True when heights turned out different, so that others may have
/// come into the view.
bool RecyclingList::showMissing() {
  bool moved = false;
  int item = int(std::upper_bound(_starts.begin(), _starts.end(), offset()) - _starts.begin());
  if (item > 0 && isInView(item - 1)) --item;
  for (; isInView(item); ++item) {
    if (rowOf(item)) continue;
    float before = _heights[size_t(item)];
    fill(item);
    moved = moved || _heights[size_t(item)] != before;
  }
  return moved;
}

void RecyclingList::fill(int itemIndex) {
  auto free = std::find_if(_rows.begin(), _rows.end(),
                           [&](const auto& row) { return !isInView(row->itemIndex) && IsRecyclable(*row, itemIndex); });
  if (free == _rows.end()) {
    auto made = CreateViewsHolder(itemIndex);
    if (!made || !made->root) throw std::logic_error("a list's row has no object");
    adopt(*made);
    free = _rows.insert(_rows.end(), std::move(made));
  }
  ListRow& row = **free;
  row.itemIndex = itemIndex;
  row.root->setActive(true);
  UpdateViewsHolder(row);
  measure(row);
}

void RecyclingList::adopt(ListRow& row) {
  Object& root = *row.root;
  if (root.parent() != content().get()) root.setParent(content().get(), false);
  float height = root.size().y;
  Anchoring place = root.anchoring();
  place.min.y = place.max.y = 1;
  place.size.y = height;
  root.setAnchoring(place);
}

void RecyclingList::measure(ListRow& row) {
  const float height = UpdateItemSizeOnTwinPass(row);
  if (!std::exchange(_anyMeasured, true)) {  // the best guess for all the others
    _usualHeight = height;
    std::fill(_heights.begin(), _heights.end(), height);
    return sumHeights();
  }
  float& known = _heights[size_t(row.itemIndex)];
  const float growth = height - known;
  if (growth == 0) return;
  const bool startsBefore = startOf(row.itemIndex) < offset();
  known = height;
  sumHeights();
  if (startsBefore) makeUpFor(growth);
}

// --- scrolling ---

void RecyclingList::scrollToItem(int itemIndex, double seconds) {
  if (itemIndex < 0 || itemIndex >= countItems() || !_listStarted) return;
  beginTravel();
  _travel.kill();
  // Heights may change on the way, so each step covers its share of what is left.
  _travel = tweenValue(0, 1, seconds, [this, itemIndex, last = 0.0](double share) mutable {
    if (itemIndex >= countItems() || !isTravelling()) return;
    float target = std::min(startOf(itemIndex) - _padding.x, room());
    double step = share >= 1 ? 1 : (share - last) / (1 - last);
    last = share;
    setOffset(glm::mix(offset(), target, float(step)));
    tellChange();
  });
  _travel.owner(this);
}

void RecyclingList::late() {
  ScrollView::late();
  if (_shownFor != glm::vec2(object().size().y, offset())) showRows();  // the view has another size now
  if (std::exchange(_moves, false)) return;
  for (auto& row : _rows) {
    if (row->root && row->itemIndex < 0) row->root->setActive(false);
  }
}
