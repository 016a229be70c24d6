/*
 * Describes the BPMN elements that annotate a process or stand for its data: text annotation, data
 * object, data store and group. Each of the last three pairs its texts and properties with a view,
 * an SVG drawing made of paths, lines, labels and magnets. The views are built once, when the
 * module loads, so the constants among them must stand above the list that uses them.
 */
import { general } from "../bundles.ts";
import type { Stencil } from "../stencil-set.ts";
import { textAnnotation } from "../text-annotation.ts";
import { label, outerLabel } from "../views/label.ts";
import { clear, outlinePen, paint } from "../views/paint.ts";
import { element, nodeView, path, sideMagnets } from "../views/svg.ts";
import { groups } from "./groups.ts";

/**
 * A sheet of 36 by 50 whose upper right corner is cut from (25, 0) to (36, 11). The second path
 * draws the fold along that cut. Magnets and label repeat the size of the sheet and have to change
 * with it.
 */
const dataObjectView = nodeView(
  { magnets: sideMagnets(36, 50) },
  path("M0 0H25L36 11V50H0Z", { id: "bg_frame", fill: paint.task, ...outlinePen }),
  path("M25 0V11H36", { fill: "none", ...outlinePen }),
  outerLabel("below", 36, 50),
);

/** Quarter arcs: the editor takes the size of a path, and what lies inside, from the ends of its arcs. */
const dataStoreView = nodeView(
  { magnets: sideMagnets(50, 46) },
  path("M0 7A25 7 0 0 1 25 0A25 7 0 0 1 50 7V39A25 7 0 0 1 25 46A25 7 0 0 1 0 39Z", {
    id: "bg_frame",
    fill: paint.task,
    ...outlinePen,
  }),
  path("M0 7A25 7 0 0 0 25 14A25 7 0 0 0 50 7M0 12A25 7 0 0 0 25 19A25 7 0 0 0 50 12", {
    fill: "none",
    ...outlinePen,
  }),
  outerLabel("below", 50, 46),
);

/**
 * Four lines with round corners between them: a rectangle would catch every shape that is dropped inside. Wide
 * clear lines below them make the thin ones easy to grab.
 */
function groupView(): string {
  const width = 200;
  const height = 150;
  // The arcs in `corners` write this radius as "A8 8", so both must change together.
  const radius = 8;
  // Each line stops a radius short of the corners: the top one runs from x = 8 to 192, the left
  // one from y = 8 to 142.
  const sides = [
    { x1: radius, y1: 0, x2: width - radius, y2: 0, anchors: "left right top", id: "top" },
    { x1: radius, y1: height, x2: width - radius, y2: height, anchors: "left right bottom", id: "bottom" },
    { x1: 0, y1: radius, x2: 0, y2: height - radius, anchors: "left top bottom", id: "left" },
    { x1: width, y1: radius, x2: width, y2: height - radius, anchors: "right top bottom", id: "right" },
  ];
  // Clockwise from the upper left, each arc joins the ends of two sides. The second goes from
  // (192, 0) to (200, 8).
  const corners = [
    { d: `M0 ${radius}A8 8 0 0 1 ${radius} 0`, anchors: "left top" },
    { d: `M${width - radius} 0A8 8 0 0 1 ${width} ${radius}`, anchors: "right top" },
    { d: `M${width} ${height - radius}A8 8 0 0 1 ${width - radius} ${height}`, anchors: "right bottom" },
    { d: `M${radius} ${height}A8 8 0 0 1 0 ${height - radius}`, anchors: "left bottom" },
  ];
  // The `id` is taken out of `ends`, so the thin line has it and the clear one below doesn't. The
  // dash offset of 10 skips the first dash, so a side begins with a gap of 4, then a dot of 1.5.
  return nodeView(
    // Only the sides: a line to the middle would run through the frame.
    { magnets: sideMagnets(width, height).slice(1), minimumSize: { width: 60, height: 40 } },
    ...sides.flatMap(({ anchors, id, ...ends }) => [
      element("line", { ...ends, stroke: clear, "stroke-width": 12, "dg:anchors": anchors }),
      element("line", {
        id,
        ...ends,
        "dg:anchors": anchors,
        "stroke-dasharray": "10 4 1.5 4",
        "stroke-dashoffset": 10,
        ...outlinePen,
      }),
    ]),
    ...corners.map(({ d, anchors }) => path(d, { fill: "none", "dg:anchors": anchors, ...outlinePen })),
    label({ x: 4, y: -5, align: "bottom left", fit: "top", anchors: "left top", color: paint.note }),
  );
}

/**
 * The shared annotation gets its group here; `groups` must follow the spread to take effect.
 */
export const artifacts: Stencil[] = [
  { ...textAnnotation, groups: [groups.artifacts] },
  {
    type: "node",
    id: "DataObject",
    title: "Data object",
    description: "Data that steps read or write.",
    groups: [groups.artifacts],
    icon: "data_object",
    iconColor: paint.note,
    view: dataObjectView,
    properties: general(),
  },
  {
    type: "node",
    id: "DataStore",
    title: "Data store",
    description: "Data that outlives the process.",
    groups: [groups.artifacts],
    icon: "data_store",
    iconColor: paint.note,
    view: dataStoreView,
    properties: general(),
  },
  {
    type: "node",
    id: "Group",
    title: "Group",
    description: "Frames elements that belong together, without any effect.",
    groups: [groups.artifacts],
    icon: "group",
    iconColor: paint.note,
    view: groupView(),
    properties: general(),
  },
];
