/*
 * Draws a note as a bracket along its left edge, beside text that makes the node grow, and
 * describes it as a stencil.
 */
import type { Stencil } from "./stencil-set.ts";
import { label } from "./views/label.ts";
import { clear, outlinePen, paint } from "./views/paint.ts";
import { nodeView, path, rect, sideMagnets } from "./views/svg.ts";

/**
 * The bracket's arms end at x 8, where text_frame begins; that frame is 92 wide, so it reaches the
 * right edge at 100. The label finds it by its id.
 */
const noteView = nodeView(
  { magnets: sideMagnets(100, 50), minimumSize: { width: 40, height: 24 } },
  rect(0, 0, 100, 50, { id: "bg_frame", fill: clear, stroke: "none", "dg:resize": "horizontal vertical" }),
  rect(8, 3, 92, 44, {
    id: "text_frame",
    fill: "none",
    stroke: "none",
    "dg:anchors": "left right top bottom",
  }),
  path("M8 0H0V50H8", { fill: "none", "dg:anchors": "left top bottom", ...outlinePen }),
  label({
    x: 8,
    y: 25,
    align: "middle left",
    fit: "text_frame",
    grows: true,
    anchors: "left",
    color: paint.note,
  }),
);

/** The same in every language. */
export const textAnnotation: Stencil = {
  type: "node",
  id: "TextAnnotation",
  title: "Text annotation",
  description: "A note for readers.",
  icon: "text_annotation",
  iconColor: paint.note,
  view: noteView,
  properties: ["overrideid", "text"],
};
