/*
 * Bends a label's letters along a curve, places children in a grid, holds an animator back and
 * registers component classes by name. For the bending, `late` decides whether anything has
 * changed, and `WarpText` then takes the label's unbent corners, moves them and hands them back.
 */
#include "foundation/curved_text.h"

#include <cmath>

#include "engine/object/component_class.h"
#include "engine/time/timers.h"
#include "foundation/screen_adapters.h"
#include "foundation/ui_util.h"

// Stores the scale it compared, so a change is reported once. The huge initial value makes the
// first call report one. `VertexCurve` is not watched.
bool CurvedText::ParametersHaveChanged() {
  bool changed = !FloatEqual(CurveScale, _oldCurveScale, 0.000001f);
  _oldCurveScale = CurveScale;
  return changed;
}

void CurvedText::late() {
  if (!m_TextComponent) return;
  // Called ahead of the test, which could otherwise skip it.
  bool rebuilt = m_TextComponent->rebuild();
  // `exchange` stands first so that the flag is cleared in any case. When an earlier term decides,
  // the scale goes uncompared, and a later call may bend once more; that does no harm, since
  // bending starts from settled corners.
  if (!std::exchange(m_forceUpdate, false) && !rebuilt && !ParametersHaveChanged()) return;
  WarpText();
}

void CurvedText::WarpText() {
  Label& label = *m_TextComponent;
  label.settle();  // the corners as they were before any bending
  _curveScaleUsed = CurveScale * 10;
  std::vector<LabelLetter> letters = label.letters();
  if (letters.empty()) return;
  Rectangle area = object().rectangle();
  const float minX = area.min.x, width = area.size().x;
  if (width <= 0) return;
  for (LabelLetter& letter : letters) {
    if (!letter.visible) continue;
    // Each letter turns about the middle of its width on the baseline.
    glm::vec3 offset((letter.corners[0].x + letter.corners[2].x) / 2, letter.baseline, 0);
    float t0 = (offset.x - minX) / width, t1 = t0 + 0.0001f;
    // Two heights a tiny step apart give the slope. The scale counts tenfold: at `CurveScale` 1, a
    // curve value of 2 lifts the letter by 20.
    float y0 = VertexCurve.at(t0) * _curveScaleUsed, y1 = VertexCurve.at(t1) * _curveScaleUsed;
    float angle = std::atan2(y1 - y0, minX + width * t1 - offset.x);
    float c = std::cos(angle), s = std::sin(angle);
    for (glm::vec3& corner : letter.corners) {
      glm::vec3 own = corner - offset;
      corner = offset + glm::vec3(own.x * c - own.y * s, own.x * s + own.y * c + y0, own.z);
    }
  }
  label.setLetters(letters);
}

void CustomLayoutGroup::Layout() {
  std::vector<Object*> children;
  for (Object* child : object().children()) {
    if (child->isActive()) children.push_back(child);
  }
  if (column <= 0) return;
  // Rounds up, so a last row that is not full counts: 7 children in 3 columns make 3 rows.
  const int count = int(children.size()), rows = (count + column - 1) / column;
  for (int i = 0; i < count; ++i) {
    int row = i / column, inRow = std::min(column, count - row * column);
    // Each row is centred by its own number of children, so the seventh child above stands alone
    // at x 0. The rows lie at 1, 0 and -1 times `itemHeight`, the first on top, all shifted by
    // `topOffset`.
    children[size_t(i)]->setLocalPosition({(float(i % column) - float(inRow) / 2 + 0.5f) * float(itemWidth),
                                           (float(rows) / 2 - 0.5f - float(row)) * float(itemHeight) + float(topOffset),
                                           0});
  }
}

void AnimatorDelay::enabled() {
  if (!animator) return;
  animator->setEnabled(false);
  after(this, delay, [this] {
    // The animator may have gone during the delay, so it is tested again.
    if (animator) animator->setEnabled(true);
  });
}

void registerFoundation() {
  // Templates find the classes by these strings, so they must stay as they are even if a class is
  // renamed.
  componentClasses().add<CameraAdapter>("CameraAdapter");
  componentClasses().add<MainCameraAdapter>("MainCameraAdapter");
  componentClasses().add<PadAdapter>("PadAdapter");
  componentClasses().add<PadAdapterOffset>("PadAdapterOffset");
  componentClasses().add<PageAdapter>("PageAdapter");
  componentClasses().add<BackgroundAdapter>("BackgroundAdapter");
  componentClasses().add<SafeAreaAdapter>("SafeAreaAdapter");
  componentClasses().add<CurvedText>("CurvedText");
  componentClasses().add<CustomLayoutGroup>("CustomLayoutGroup");
  componentClasses().add<AnimatorDelay>("AnimatorDelay");
  componentClasses().add<ButtonExt>("ButtonExt");
}
