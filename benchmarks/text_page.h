#pragma once

#include <cairo.h>

#include <string>

#include "benchmarks/photo.h"
#include "imaging/gray_image.h"

namespace tavix {

// 12 megapixels of small letters, as many as possible of them bars.
inline GrayImage DrawTextPage() {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_A8, kPhotoWidth, kPhotoHeight);
  cairo_t* page = cairo_create(surface);
  cairo_set_font_size(page, 30);
  for (int line = 2; line < kPhotoHeight / 36; ++line) {
    std::string text;
    for (int word = line; word < line + 45; ++word)
      text += std::string("illuminating ").substr(word * word % 7) + "l1| ";
    cairo_move_to(page, 60, 36 * line);
    cairo_show_text(page, text.c_str());
  }
  cairo_destroy(page);
  cairo_surface_flush(surface);
  GrayImage picture(kPhotoWidth, kPhotoHeight);
  for (int y = 0; y < kPhotoHeight; ++y) {
    const uint8_t* ink = cairo_image_surface_get_data(surface) + y * cairo_image_surface_get_stride(surface);
    for (int x = 0; x < kPhotoWidth; ++x) picture.Row(y)[x] = 255 - ink[x];
  }
  cairo_surface_destroy(surface);
  return picture;
}

}  // namespace tavix
