/*
 * Draws the lines that join shapes in a workflow diagram and offers them as stencils. For each
 * kind, the end markers, the line and sometimes a label are built as SVG text and joined by
 * edgeView; the list at the end pairs each view with its palette data and properties. A line finds
 * its markers through url(#start) and url(#end), so those references must match the marker ids
 * within the same view.
 */
import { general, listeners } from "../bundles.ts";
import type { Stencil } from "../stencil-set.ts";
import { lineWidth, paint } from "../views/paint.ts";
import { circle, edgeLine, edgeView, element, path } from "../views/svg.ts";
import { groups } from "./groups.ts";

/** An end of a line. Its size doesn't follow the line's width, which the debugger changes. */
const marker = (id: string, width: number, height: number, refX: number, ...content: string[]) =>
  element(
    "marker",
    {
      id,
      markerUnits: "userSpaceOnUse",
      markerWidth: width,
      markerHeight: height,
      refX,
      refY: height / 2,
      orient: "auto",
    },
    ...content,
  );

/** Above the marks that a flow can have at its start. A halo keeps it readable where it crosses a line. */
const edgeLabel = (position: string) =>
  element("text", {
    id: "text_name",
    x: 0,
    y: 0,
    fill: paint.note,
    stroke: paint.lane,
    "stroke-width": 4,
    "stroke-linejoin": "round",
    "paint-order": "stroke",
    "dg:edgePosition": position,
    "dg:level": "yes",
    "dg:offsetTop": 10,
  });

/**
 * Outline of the marker shapes. It is spread last into their attributes, so a stroke given before
 * it would be overridden.
 */
const pen = { stroke: paint.flow, "stroke-width": lineWidth, "stroke-linejoin": "round" };
/**
 * A dash of 0.1 with round caps shows as a dot about as wide as the line, repeated every 4.1
 * units. Without the round caps it would be a hairline.
 */
const dots = { "stroke-dasharray": "0.1 4", "stroke-linecap": "round" };
/**
 * The tip lies at 9,6. Markers that use it are 12 high with refX 9, and refY is then 6, so the tip
 * lands exactly on the line's end.
 */
const openArrow = "M2 1.5L9 6L2 10.5";

/**
 * Both start marks are present from the outset but hidden, each with an id by which it can be
 * shown. The diamond begins at x 1, which is also refX, so it touches the line's start.
 */
const sequenceFlowView = edgeView(
  [
    marker(
      "start",
      20,
      14,
      1,
      path("M1 7L8.5 2.5L16 7L8.5 11.5Z", { id: "conditional", fill: paint.task, display: "none", ...pen }),
      path("M7 12L12 2", { id: "default", fill: "none", display: "none", ...pen }),
    ),
    marker("end", 10, 10, 9, path("M0 0.5L10 5L0 9.5Z", { fill: paint.flow })),
  ],
  edgeLine({ "marker-start": "url(#start)", "marker-end": "url(#end)" }),
  edgeLabel("starttop"),
);

/**
 * The circle and the arrowhead are filled rather than left open, so the dashes don't show through
 * them. The arrow's tip is at x 12, the same as refX.
 */
const messageFlowView = edgeView(
  [
    marker("start", 10, 10, 1, circle(5, 5, 3.5, { fill: paint.task, ...pen })),
    marker("end", 14, 12, 12, path("M1.5 1.5L12 6L1.5 10.5Z", { fill: paint.task, ...pen })),
  ],
  edgeLine({ "stroke-dasharray": "6 4", "marker-start": "url(#start)", "marker-end": "url(#end)" }),
  edgeLabel("midtop"),
);

/**
 * The automatic orientation turns both markers the same way along the line, so the start arrow is
 * drawn pointing backwards, with its tip at refX 3. Both arrows are hidden until something shows
 * them by id.
 */
const associationView = edgeView(
  [
    marker(
      "start",
      12,
      12,
      3,
      path("M10 1.5L3 6L10 10.5", { id: "arrowstart", fill: "none", display: "none", ...pen }),
    ),
    marker("end", 12, 12, 9, path(openArrow, { id: "arrowend", fill: "none", display: "none", ...pen })),
  ],
  edgeLine({ ...dots, "marker-start": "url(#start)", "marker-end": "url(#end)" }),
);

/**
 * The arrow here is fixed, so it needs neither an id nor a hidden state.
 */
const dataAssociationView = edgeView(
  [marker("end", 12, 12, 9, path(openArrow, { fill: "none", ...pen }))],
  edgeLine({ ...dots, "marker-end": "url(#end)" }),
);

/**
 * The associations list their properties by hand instead of calling general, because their views
 * have no label to show a name. The rules refer to some of these ids as plain strings, so an id
 * changed here must be changed there too.
 */
export const connections: Stencil[] = [
  {
    type: "edge",
    id: "SequenceFlow",
    title: "Sequence flow",
    description: "Leads from one step to the next.",
    groups: [groups.connections],
    icon: "sequenceflow",
    iconColor: paint.flow,
    view: sequenceFlowView,
    layout: [{ type: "layout.bpmn2_0.sequenceflow" }],
    properties: general(
      "conditionexpression",
      "conditiontype",
      "showdiamondmarker",
      "defaultflow",
      "skipexpression",
      ...listeners,
    ),
  },
  {
    type: "edge",
    id: "MessageFlow",
    title: "Message flow",
    description: "Carries a message from one participant to another.",
    groups: [groups.connections],
    icon: "messageflow",
    iconColor: paint.flow,
    view: messageFlowView,
    properties: general(),
  },
  {
    type: "edge",
    id: "Association",
    title: "Association",
    description: "Ties a note to what it is about.",
    groups: [groups.connections],
    icon: "association_undirected",
    iconColor: paint.flow,
    view: associationView,
    properties: ["overrideid", "associationdirection", "documentation"],
  },
  {
    type: "edge",
    id: "DataAssociation",
    title: "Data association",
    description: "Shows which way data goes.",
    groups: [groups.connections],
    icon: "data_association",
    iconColor: paint.flow,
    view: dataAssociationView,
    properties: ["overrideid", "documentation"],
  },
];
