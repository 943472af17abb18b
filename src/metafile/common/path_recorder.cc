#include "metafile/common/path_recorder.h"

#include <vector>

namespace tavix {

void PathRecorder::Begin() {
  Abort();
  is_recording_ = true;
}

void PathRecorder::End() {
  is_complete_ = is_recording_;
  is_recording_ = false;
}

void PathRecorder::Abort() { *this = {}; }

std::vector<PointF> PathRecorder::Prepare(std::span<const PointF> points, const DrawingMatrix& transform) {
  std::vector<PointF> mapped(points.begin(), points.end());
  transform.TransformPoints(mapped);
  if (!mapped.empty() && !path_.IsEmpty() && path_.LastPoint() != mapped.front()) path_.StartFigure();
  return mapped;
}

void PathRecorder::AddLines(std::span<const PointF> points, const DrawingMatrix& transform) {
  if (is_recording_) path_.AddLines(Prepare(points, transform));
}

void PathRecorder::AddBeziers(std::span<const PointF> points, const DrawingMatrix& transform) {
  if (is_recording_) path_.AddBeziers(Prepare(points, transform));
}

DrawingPath PathRecorder::TakePath() { return std::exchange(*this, {}).path_; }

}  // namespace tavix
