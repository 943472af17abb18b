#pragma once

#include <map>

#include "base/rectangle.h"
#include "imaging/dark_pixels.h"
#include "imaging/gray_image.h"

namespace tavix {

// A picture and its copies of half the size, a quarter and so on, gray and in black and white, each made when first
// asked for. Large modules are found and read where they are small: there noise is averaged out, and each costs no more
// than any other. Not for several threads.
class ImagePyramid {
 public:
  // Keeps a reference to the picture.
  explicit ImagePyramid(const GrayImage& picture);

  // The levels on which there is something to see: one for small pictures.
  int Count() const { return count_; }
  // Level 0 is the picture itself; each pixel of a level is the mean of 4 of the level before.
  const GrayImage& Get(int level) const;
  const DarkPixels& GetDark(int level) const;
  // The smallest copy that shows modules of this size, in pixels of the picture, well.
  int FindLevel(double module_size) const;

  // Where a rectangle of the picture lies in a copy reduced by a whole factor. One pixel wider and higher, so that
  // nothing is cut off.
  static Rectangle ScaleRectangle(const Rectangle& rectangle, int scale);

 private:
  const GrayImage& picture_;
  int count_ = 1;
  // Entries of a map stay where they are.
  mutable std::map<int, GrayImage> smaller_;
  mutable std::map<int, DarkPixels> dark_;
};

}  // namespace tavix
