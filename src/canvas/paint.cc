#include "canvas/paint.h"

#include <cmath>

namespace tavix::canvas {

double Paint::DashPeriod() const {
  double period = 0;
  for (float length : Dashes) {
    if (!(length >= 0)) return 0;
    period += length;
  }
  return Dashes.size() % 2 == 0 && std::isfinite(period + DashPhase) ? period : 0;
}

}  // namespace tavix::canvas
