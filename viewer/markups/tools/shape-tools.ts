import { identity } from "#base/matrix";
import { mapPoints, threePointArc } from "../model/geometry.ts";
import { type Markup, type MeasureType, markupVersion, pick, type ToolProperties } from "../model/markup.ts";
import { cloudBump, unitEllipse } from "../render/outlines.ts";
import * as shapes from "../render/shapes.ts";
import type { Renderer } from "../render/svg-node.ts";
import { boxGestures, freehandGestures, pointPathGestures } from "./gestures.ts";
import type { Storage, ToolDefinition } from "./tool.ts";

/** The base properties of a kind that can be moved, resized, turned and grouped. */
export const editable = {
  version: markupVersion,
  draggable: true,
  resizeable: true,
  rotatable: true,
  groupable: true,
};

/** Storage for fields that have the same name in both forms. */
export function copying(
  ...fields: (keyof ToolProperties | "text" | "rectangles" | "adds" | "peeks" | "comment")[]
) {
  return { load: (stored) => pick(stored, fields), save: (markup) => pick(markup, fields) } satisfies Storage;
}

const stroke = { strokeColor: "#d92d20", strokeWidth: 0.2, strokeStyle: "solid" };

/** Picks exactly the properties that it has defaults for. */
export const withDefaults = (defaults: ToolProperties): ToolDefinition => ({
  pickProperties: Object.keys(defaults) as (keyof ToolProperties)[],
  getDefaults: () => defaults,
});

function shape(style: "line" | "filled", gestures: ToolDefinition, render: Renderer, base?: Partial<Markup>) {
  const isLine = style === "line";
  const pointsEditable = gestures.maximumPoints !== undefined;
  return {
    ...gestures,
    ...withDefaults(isLine ? stroke : { ...stroke, fill: "#d92d2000" }),
    baseProperties: {
      ...editable,
      ...(pointsEditable && { pointsEditable }),
      ...(!isLine && { fillOpacity: true }),
      ...base,
    },
    storage: { required: [gestures.translatePoint ? "points" : "matrix"] },
    render,
    isLine,
  } satisfies ToolDefinition;
}

const cloud = { currentSegmentRatios: cloudBump };
const arcGestures = { ...pointPathGestures(3, ({ points = [] }) => threePointArc(points)), maximumPoints: 3 };

const drawn = {
  line: shape("line", { ...pointPathGestures(2), maximumPoints: 2 }, shapes.openLine),
  polyline: shape("line", pointPathGestures(2), shapes.openLine),
  arc: shape("line", arcGestures, shapes.arc),
  sketch: shape("line", freehandGestures(2), shapes.openLine),
  closedSketch: shape("filled", freehandGestures(3), shapes.closedOutline),
  polygon: shape("filled", pointPathGestures(3), shapes.closedOutline),
  cloudPolygon: shape("filled", pointPathGestures(3), shapes.segmentedOutline, cloud),
  rectangle: shape("filled", boxGestures(), shapes.rectangle),
  cloudRectangle: shape("filled", boxGestures(), shapes.segmentedBox, cloud),
  ellipse: shape("filled", boxGestures(), shapes.ellipse),
  crossout: shape("line", boxGestures(), shapes.cross),
  scratchout: shape("line", boxGestures(), shapes.scratchout),
};

/** A mark that is drawn like another kind, and adds to the total of a takeoff definition. */
const measuring = (
  kind: ToolDefinition & { render: Renderer },
  measureType: MeasureType,
): ToolDefinition => ({
  ...kind,
  ...withDefaults({}),
  pickProperties: ["takeoff"],
  baseProperties: { ...kind.baseProperties, groupable: false },
  render: shapes.asTakeoff(kind.render),
  repeats: true,
  measureType,
});

/** An image is first placed this share of the page wide, or at 96 dots per inch if that is smaller. */
const imageShare = 1 / 3;

export const shapeTools = {
  ...drawn,
  highlight: {
    ...boxGestures(),
    ...withDefaults({ highlightFill: "#ffd44766" }),
    baseProperties: editable,
    storage: {
      required: ["matrix"],
      load: ({ color, fill }) => ({ highlightFill: color ?? fill }),
      save: ({ highlightFill }) => ({ color: highlightFill }),
    },
    render: shapes.highlightBox,
  },
  changemark: {
    ...boxGestures((_, page) => page.markSize()),
    ...withDefaults({ fill: "#ffd447ff" }),
    baseProperties: { ...editable, groupable: false },
    storage: { required: ["matrix"] },
    render: shapes.changeMark,
  },
  raster: {
    ...boxGestures(({ imageWidth = 1, imageHeight = 1 }, { world }) => {
      const factor = Math.min(
        0.75,
        (imageShare * (world.urx - world.llx)) / Math.max(imageWidth, imageHeight),
      );
      return { width: imageWidth * factor, height: imageHeight * factor };
    }),
    // A dragged box would distort the image, so every gesture counts as a click.
    next: (draft, point) => ({ ...draft, points: [point] }),
    pickProperties: ["rasterUri", "imageWidth", "imageHeight"],
    baseProperties: editable,
    storage: { required: ["matrix", "rasterUri"], ...copying("rasterUri", "imageWidth", "imageHeight") },
    render: shapes.raster,
  },
  rasterData: { storage: { required: ["urn", "dataImage"] } },

  takeoff: {
    pickProperties: ["takeoffColor", "measureType", "category", "system", "units", "precision", "takeoff"],
    getDefaults: () => ({ takeoffColor: "#2550c4", system: "metric", units: "mm", precision: 1 }),
    baseProperties: { version: markupVersion, groupable: false },
    storage: copying("takeoffColor", "measureType", "category", "system", "units", "precision"),
  },
  takeoffLine: measuring(drawn.line, "length"),
  takeoffPolyline: measuring(drawn.polyline, "length"),
  takeoffRectangle: measuring(drawn.rectangle, "area"),
  takeoffPolygon: measuring(drawn.polygon, "area"),
  takeoffEllipse: {
    ...measuring(drawn.ellipse, "area"),
    outline: ({ matrix = identity }) => mapPoints(matrix, unitEllipse),
  },
  takeoffCount: {
    ...measuring(drawn.sketch, "count"),
    baseProperties: { version: markupVersion, draggable: true, groupable: false },
    next: (draft, point) => ({ ...draft, points: [point] }),
    complete: (draft) => draft,
    render: shapes.countMarker,
    isScreenSized: true,
  },
} satisfies Record<string, ToolDefinition>;
