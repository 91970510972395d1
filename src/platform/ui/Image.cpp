#include "platform/ui/Image.h"

namespace platform {

void ShadedGraphic::SetShade(float value) {
  if (shade == value) return;
  shade = value;
  node.MarkChanged();
}

void Image::SetPicture(Picture value) {
  if (picture == value) return;
  picture = std::move(value);
  node.MarkChanged();
}

void Image::SetFillAmount(float value) {
  value = std::clamp(value, 0.f, 1.f);
  if (fillAmount == value) return;
  fillAmount = value;
  node.MarkChanged();
}

void Image::SetOutline(std::optional<Outline> value) {
  outline = value;
  node.MarkChanged();
}

Rect Image::PictureRect() const {
  Rect full = node.LocalRect();
  if (!keepAspect || !picture || slice > 0) return full;
  Vec2 natural = picture.Size();
  if (natural.x <= 0 || natural.y <= 0) return full;
  float scale = std::min(full.width / natural.x, full.height / natural.y);
  Vec2 size = natural * scale, center = full.Center();
  return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
}

void Image::Draw(Painter& painter) {
  if (!picture) return;
  Rect place = PictureRect();
  PictureLook look{.tint = Shaded(color),
                   .slice = slice,
                   .fill = fill,
                   .fillAmount = fillAmount,
                   .clockwise = clockwise,
                   .round = round,
                   .light = light};
  if (outline) {
    PictureLook behind = look;
    behind.tint = outline->color;
    behind.tint.a *= color.a;
    behind.silhouette = true;
    for (Vec2 way : {Vec2{1, 1}, {1, -1}, {-1, 1}, {-1, -1}}) {
      Vec2 step = outline->distance * way;
      painter.DrawPicture(picture, {place.x + step.x, place.y + step.y, place.width, place.height}, behind);
    }
  }
  painter.DrawPicture(picture, place, look);
}

void RawImage::SetPicture(Picture value) {
  if (picture == value) return;
  picture = std::move(value);
  node.MarkChanged();
}

void RawImage::SetPart(const Rect& value) {
  if (part == value) return;
  part = value;
  node.MarkChanged();
}

void RawImage::Draw(Painter& painter) {
  if (picture) painter.DrawPicture(picture, node.LocalRect(), {.tint = Shaded(color), .part = part});
}

void Surface::SetLook(const ShapeLook& value) {
  look = value;
  node.MarkChanged();
}

void Surface::Draw(Painter& painter) {
  Rect place = node.LocalRect();
  auto tinted = [this](Color value) {
    return Shaded({value.r * color.r, value.g * color.g, value.b * color.b, value.a * color.a});
  };
  if (shadow > 0) {
    // It falls a little downwards, as from a light above.
    Rect below{place.x, place.y - shadow * 0.35f, place.width, place.height};
    painter.DrawShape(below,
                      {.color = {0, 0, 0, 0.35f * color.a}, .radius = look.radius, .softness = shadow});
  }
  ShapeLook shown = look;
  shown.color = tinted(look.color);
  shown.lower = tinted(look.lower);
  shown.borderColor = tinted(look.borderColor);
  painter.DrawShape(place, shown);
}

void Veil::Draw(Painter& painter) {
  // Large enough to have no edge on any screen, also in the first frames of a popup that grows from nothing.
  constexpr float kFar = 1e8f;
  painter.DrawShape({-kFar, -kFar, 2 * kFar, 2 * kFar}, {.color = color});
}

}  // namespace platform
