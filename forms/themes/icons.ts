/*
 * Draws the pictures of a theme as small SVG images, each packed into a CSS url() value.
 * iconVariables binds the colors of a palette to a few local helpers for boxes, radio buttons,
 * circled signs and arrows; these build markup, partly through outline, and image wraps it into a
 * data URL. The colors are written into the picture, because an SVG used as an image can't see the
 * CSS variables of the page. Another palette therefore means another call of iconVariables, and
 * overriding a color variable leaves the icons as they are.
 */
import type { Palette } from "./palettes.ts";

/** Outlines on a grid of 16 by 16. */
const paths = {
  calendar: "M2.5 3.5h11v10h-11zM2.5 6.5h11M5.5 2v3M10.5 2v3",
  chevron: "m3.5 6 4.5 4.5L12.5 6",
  circle: "M8 1.2a6.8 6.8 0 1 0 0 13.6A6.8 6.8 0 0 0 8 1.2z",
  cross: "m4 4 8 8M12 4l-8 8",
  eye: "M1.5 8C3 5 5.3 3.5 8 3.5S13 5 14.5 8C13 11 10.7 12.5 8 12.5S3 11 1.5 8zM8 6a2 2 0 1 0 0 4 2 2 0 0 0 0-4z",
  magnifier: "M7 2.5a4.5 4.5 0 1 0 0 9 4.5 4.5 0 0 0 0-9zM10.3 10.3 14 14",
  page: "M3.5 1.5h6l3 3v10h-9zM9.5 1.5v3h3",
  tick: "m3.5 8.5 3 3 6-7",
};

/** The icon variables of a theme, in the order in which they are declared. */
export function iconVariables(palette: Palette) {
  const { accent, accentHover, accentPressed, disabled, edge, error, field, label, line, onAccent } = palette;
  // Scales the 16 by 16 outline to the size asked for, and its stroke with it: at size 20 a stroke
  // of 1.4 shows as 1.75 pixels.
  const icon = (path: string, color = label, size = 16) => image(size, size, outline(path, color));
  // The border is centered on the edge of the rectangle, so .6 + 14.8 + half of 1.2 ends exactly
  // at 16 and nothing is clipped. Without a mark the inner expression gives the empty text, which
  // leaves a plain box.
  const box = (fill: string, stroke: string, mark = "", markColor = onAccent) =>
    image(
      14,
      14,
      `<rect x=".6" y=".6" width="14.8" height="14.8" rx="3" fill="${fill}" stroke="${stroke}" stroke-width="1.2"/>${
        mark && outline(mark, markColor, 2)
      }`,
    );
  // The dot is part of the markup even when the button is off; the fill "none" makes it invisible.
  // Radius 7.3 plus half the stroke of 1.3 is 7.95, just inside the 8 units that there are.
  const radio = (stroke: string, dot = "none", fill = field) =>
    image(
      14,
      14,
      `<circle cx="8" cy="8" r="7.3" fill="${fill}" stroke="${stroke}" stroke-width="1.3"/><circle cx="8" cy="8" r="4" fill="${dot}"/>`,
    );
  // Joins both outlines into one path, so the mark has to begin with an absolute "M". A relative
  // "m", as in the tick and the cross, would count from the circle's starting point at 8, 1.2 and
  // land in the wrong place.
  const circled = (mark: string, color: string) => icon(paths.circle + mark, color, 14);
  const plus = (color: string) => circled("M8 5v6M5 8h6", color);
  const minus = (color: string) => circled("M5 8h6", color);
  // Has a view box of its own size, 8 by 13, so its units are pixels and the stroke isn't scaled.
  const arrow = (color: string) => image(8, 13, outline("M6.5 1.5 1.5 6.5l5 5", color), "0 0 8 13");
  // Three rows, each a small square and a bar, 22 units apart. The bar starts 2 units lower, which
  // centers its height of 10 on the square's 14. A radius of 7, half the square's side, turns the
  // square into a circle for radio buttons.
  const placeholder = (radius: number) =>
    image(
      120,
      66,
      [4, 26, 48]
        .map(
          (y) =>
            `<rect y="${y}" width="14" height="14" rx="${radius}" fill="${line}"/><rect x="22" y="${y + 2}" width="90" height="10" rx="5" fill="${line}"/>`,
        )
        .join(""),
      "0 0 120 66",
    );
  // The keys become variable names once iconTheme has put its prefix before them. Their endings
  // matter too: the fallback theme finds the icons that it empties by endings such as "-hover" and
  // "-read-only", so renaming one here can change the fallback.
  return {
    "arrow-left": arrow(label),
    "arrow-left-active": arrow(accent),
    "calendar-icon": icon(paths.calendar, label, 20),
    "calendar-icon-disabled": icon(paths.calendar, disabled, 20),
    "chevron-last": icon("m4 3.5 4.5 4.5L4 12.5M12 3.5v9"),
    "chevron-first": icon("M12 3.5 7.5 8l4.5 4.5M4 3.5v9"),
    "checkbox-off": box(field, edge),
    "checkbox-on": box(accent, accent, paths.tick),
    "checkbox-mixed": box(accent, accent, "M4.5 8h7"),
    "checkbox-on-disabled": box(palette.disabledField, line, paths.tick, disabled),
    "checkbox-off-disabled": box(palette.disabledField, line),
    "checkbox-off-hover": box(palette.hover, accent),
    "checkbox-off-active": box(palette.pressed, accentPressed),
    "checkbox-on-active": box(accentPressed, accentPressed, paths.tick),
    "checkbox-on-hover": box(accentHover, accentHover, paths.tick),
    "checkbox-on-read-only": box("none", edge, paths.tick, palette.text),
    chevron: icon(paths.chevron),
    "chevron-disabled": icon(paths.chevron, disabled),
    "curved-edged-chevron": icon(paths.chevron, accent),
    delete: icon("M2.5 4.5h11M6 4.5v-2h4v2M4 4.5l.6 9h6.8l.6-9M6.7 7v4M9.3 7v4"),
    "delete-curved-corners": minus(label),
    "delete-curved-corners-active": minus(accentPressed),
    "delete-curved-corners-hover": minus(accentHover),
    "delete-curved-corners-focus": minus(accent),
    "double-chevron": icon("m4 3.5 4 4 4-4M4 8.5l4 4 4-4"),
    error: icon(`${paths.circle}M5.7 5.7l4.6 4.6M10.3 5.7l-4.6 4.6`, error),
    columns: icon("M2.5 3h11v10h-11zM6.2 3v10M9.8 3v10"),
    funnel: icon("M2 3h12L9.5 8.5v4.5l-3-1.5v-3z"),
    "magnifying-glass": icon(paths.magnifier),
    "magnifying-glass-grey": icon(paths.magnifier, disabled, 20),
    "missing-entry": icon(`${paths.circle}M6.2 6.3a1.8 1.8 0 1 1 1.8 1.9v1M8 11.3v.1`, label, 24),
    "no-entry": minus(label),
    "no-entry-red": minus(error),
    plus: icon("M8 3.5v9M3.5 8h9", accent, 24),
    "plus-curved-corners": plus(label),
    "plus-curved-corners-active": plus(accentPressed),
    "plus-curved-corners-hover": plus(accentHover),
    "plus-curved-corners-focus": plus(accent),
    "plus-curved-corners-focus-within": plus(accent),
    radio: radio(edge),
    "radio-disabled": radio(line, "none", palette.disabledField),
    "radio-on": radio(accent, accent),
    "radio-on-disabled": radio(line, disabled, palette.disabledField),
    "radio-hover": radio(accent, "none", palette.hover),
    "radio-active": radio(accentPressed, "none", palette.pressed),
    "radio-on-hover": radio(accentHover, accentHover),
    "radio-on-active": radio(accentPressed, accentPressed),
    "radio-on-read-only": radio(edge, palette.text, "none"),
    "red-cross": icon(paths.cross, error, 20),
    "checkbox-group-loading-indicator": placeholder(3),
    "file-upload-properties-icon": icon("M2 4.5h12M2 11.5h12M5.5 2.5v4M10.5 9.5v4"),
    "loading-indicator": image(
      36,
      12,
      [6, 18, 30].map((x) => `<circle cx="${x}" cy="6" r="3" fill="${edge}"/>`).join(""),
      "0 0 36 12",
    ),
    mask: icon(`${paths.eye}M2.5 2.5l11 11`),
    "omni-button": icon("M13 8H3M7 4 3 8l4 4"),
    "preview-design-definition": icon("M2 2.5h12v11H2zM2 6h12M6.5 6v7.5"),
    "preview-desktop": icon("M1.5 2.5h13v8.5h-13zM8 11v2.5M5 13.5h6"),
    "preview-disabled": icon(`${paths.circle}M3.2 3.2l9.6 9.6`),
    "preview-editable": icon("M2.5 13.5v-3l8-8 3 3-8 8zM8.5 4.5l3 3"),
    "preview-form-schema": icon(`${paths.page}M5.5 8.5h5M5.5 11.5h5`),
    "preview-laptop": icon("M3 3.5h10v7H3zM1 12.5h14"),
    "preview-merged-schema": icon("M2.5 2.5h8v8h-8zM5.5 5.5h8v8h-8z"),
    "preview-mobile": icon("M4.5 1.5h7v13h-7zM7.3 12.3h1.4"),
    "preview-model-schema": icon("M6 2.5H4.5V7L3 8l1.5 1v4.5H6M10 2.5h1.5V7L13 8l-1.5 1v4.5H10"),
    "preview-readonly": icon(paths.eye),
    "preview-runtime-definition": icon("M4.5 2.5v11l8.5-5.5z"),
    "preview-tablet": icon("M2.5 1.5h11v13h-11zM7.3 12.3h1.4"),
    "radio-loading-indicator": placeholder(7),
    "row-cross": icon(paths.cross, error),
    "row-drag-handle": image(16, 16, outline("M6 4v0M10 4v0M6 8v0M10 8v0M6 12v0M10 12v0", label, 2.2)),
    "row-tick": icon(paths.tick, palette.success),
    "tick-light-grey": image(12, 12, outline(paths.tick, disabled, 2)),
    "tick-white": image(12, 12, outline(paths.tick, onAccent, 2)),
    "transparent-indicator": image(
      16,
      16,
      '<path d="M0 0h16v16H0z" fill="#fff"/><path d="M0 0h8v16h8V8H0z" fill="#bbb"/>',
    ),
    unmask: icon(paths.eye),
    "user-icon": icon(
      "M6 3a2.3 2.3 0 1 0 0 4.6A2.3 2.3 0 0 0 6 3zM1.5 13c.4-2.3 2-3.5 4.5-3.5s4.1 1.2 4.5 3.5M10.5 3.2a2.2 2.2 0 0 1 0 4.2M12.3 9.9c1.2.5 1.9 1.5 2.2 3.1",
      onAccent,
    ),
    warning: icon("M8 2 1.5 13.5h13zM8 6.5v3M8 11.5v.1", palette.warning),
  };
}

/**
 * The round caps also make segments of no length visible: "M6 4v0" in the drag handle is drawn as
 * a dot as wide as the stroke.
 */
function outline(path: string, color: string, width = 1.4): string {
  return `<path d="${path}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;
}

function image(width: number, height: number, content: string, viewBox = "0 0 16 16"): string {
  // The namespace is required, since a browser doesn't render a standalone SVG image without it.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${viewBox}">${content}</svg>`;
  // The encoding is needed because a raw "#" of a color would start the URL's fragment and cut the
  // picture off, and a raw double quote would end the CSS string.
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}")`;
}
