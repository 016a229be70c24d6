import { compose, identity, invert, rotation, translation } from "#base/matrix";
import { quadOfBox } from "#viewer/services";
import { boxAround, mapPoints, origin, sizeOf } from "../model/geometry.ts";
import { type Markup, markupVersion, pick } from "../model/markup.ts";
import { fitText, fontSizeOf, textExtents } from "../model/text-layout.ts";
import type { Renderer } from "../render/svg-node.ts";
import * as render from "../render/text.ts";
import {
  editing,
  rectangleAreaGestures,
  runningTextGestures,
  textAreaGestures,
  transformMatrix,
} from "./gestures.ts";
import { copying, editable, withDefaults } from "./shape-tools.ts";
import type { ToolDefinition } from "./tool.ts";

const textDefaults = {
  font: "sans-serif",
  size: 0.152,
  foregroundColor: "#d92d20",
  backgroundColor: "#ffffff00",
  italic: false,
  bold: false,
  underline: false,
};
const textFields = copying(
  "font",
  "size",
  "foregroundColor",
  "backgroundColor",
  "italic",
  "bold",
  "underline",
  "text",
);

/** The widths of a text box that is made by a click, in font sizes. Beside the page's edge it is narrower. */
const clickedTextWidths = { least: 6, usual: 14 };

/** A text box from `left` to `right` below `top`, in its own coordinates. */
export const withTextWidth = (markup: Markup, left: number, right: number, top: number): Markup =>
  fitText({ ...markup, points: [left, right, right, left].map((x) => ({ x, y: top })) });

const text: ToolDefinition = {
  ...editing(
    ({ matrix = identity, points }) => mapPoints(matrix, points),
    transformMatrix,
    // Resizing changes where the text wraps, not the size of its letters.
    (markup, stretch) => {
      const { matrix = identity, points } = markup;
      const { ll, ur } = boxAround(mapPoints(compose(invert(matrix), stretch, matrix), points));
      return withTextWidth(markup, ll.x, ur.x, ur.y);
    },
  ),
  ...withDefaults(textDefaults),
  baseProperties: editable,
  getBoundingBox: (markup) => ({ ...markup, ...textExtents(markup) }),
  start: (draft, { x, y }, page) =>
    withTextWidth(
      { ...draft, angle: 0, matrix: compose(translation(x, y), rotation(page.rotation)) },
      0,
      0,
      0,
    ),
  next(draft, point) {
    const { ll, ur } = boxAround([origin, ...mapPoints(invert(draft.matrix ?? identity), [point])]);
    return withTextWidth(draft, ll.x, ur.x, ur.y);
  },
  complete(draft, { world }) {
    const fontSize = fontSizeOf(draft);
    if (sizeOf(boxAround(draft.points ?? [])).width >= fontSize) return draft;
    const page = mapPoints(invert(draft.matrix ?? identity), Object.values(quadOfBox(world)));
    const room = boxAround(page).ur.x - fontSize / 2;
    const right = Math.min(clickedTextWidths.usual * fontSize, room);
    return withTextWidth(draft, Math.min(0, right - clickedTextWidths.least * fontSize), right, 0);
  },
  storage: {
    required: ["points", "size"],
    load: (stored) => ({ ...textFields.load(stored), angle: 0 }),
    save: textFields.save,
  },
  render: render.textBox,
};

/** The service calls a decoration's color `color`. */
const decoration = (field: "fill" | "strokeColor", color: string, draw: Renderer): ToolDefinition => ({
  ...runningTextGestures,
  ...withDefaults({ [field]: color }),
  baseProperties: { ...editable, groupable: false },
  storage: {
    load: (stored) => ({ ...pick(stored, ["rectangles"]), ...(stored.color && { [field]: stored.color }) }),
    save: (markup) => ({ ...pick(markup, ["rectangles"]), color: markup[field] }),
  },
  render: draw,
  isLine: field === "strokeColor",
});

const redactionDefaults = { redactionColor: "#000000", reasons: [] };

export const textTools = {
  text,
  textHighlight: decoration("fill", "#ffd447", render.textHighlight),
  textStrike: decoration("strokeColor", "#d92d20", render.textStrike),
  textUnderline: decoration("strokeColor", "#1a7846", render.textUnderline),
  redaction: {
    ...textAreaGestures,
    ...withDefaults(redactionDefaults),
    baseProperties: {
      ...editable,
      ...{ type: "redaction", reasons: [], rectangles: [], adds: [], peeks: [] },
      groupable: false,
      inline: false,
    },
    next(draft, point, page) {
      const area = textAreaGestures.next(draft, point, page);
      return { ...area, adds: [area.points] };
    },
    storage: copying("redactionColor", "reasons", "rectangles", "adds", "peeks"),
    render: render.redaction,
  },
  /** Its draft becomes a redaction of exactly that area. */
  redactionArea: {
    ...rectangleAreaGestures,
    pickProperties: ["redactionColor"],
    getDefaults: () => redactionDefaults,
    baseProperties: { delete: true },
    render: render.redactionArea,
  },
  /** Its draft becomes a peek in the redactions under it. */
  peekRectangle: {
    ...rectangleAreaGestures,
    baseProperties: { type: "peekRectangle", groupable: false, delete: true },
    render: render.peekOutline,
  },
  comment: {
    baseProperties: { version: markupVersion, groupable: false },
    storage: { required: ["root"], ...copying("comment") },
  },
} satisfies Record<string, ToolDefinition>;
