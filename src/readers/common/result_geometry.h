#pragma once

#include <vector>

#include "base/point.h"
#include "imaging/geometry.h"
#include "readers/common/scan_result.h"

namespace tavix {

// How the corners of results lie to each other.
namespace ResultGeometry {

// 0 for fewer than three points.
double PolygonArea(const std::vector<Point>& points);
using Geometry::PointInPolygon;
// Whether a corner of `b` lies inside `a`.
bool Contains(const ScanResult& a, const ScanResult& b);
// The common area of the rectangles from the first to the third corner; 0 unless both results have four.
double OverlapArea(const ScanResult& a, const ScanResult& b);

}  // namespace ResultGeometry
}  // namespace tavix
