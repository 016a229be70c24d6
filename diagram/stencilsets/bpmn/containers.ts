import { execution, general, listeners, multiInstance } from "../bundles.ts";
import type { Stencil } from "../stencil-set.ts";
import { containerView } from "../views/activity.ts";
import { label } from "../views/label.ts";
import { lineWidth, paint } from "../views/paint.ts";
import { nodeView, rect } from "../views/svg.ts";
import { groups } from "./groups.ts";

/** The editor moves the bend points inside along with the sub-process. */
const subProcessLayout = [{ type: "layout.bpmn2_0.subprocess" }];

export const subProcesses: Stencil[] = [
  {
    type: "node",
    id: "SubProcess",
    title: "Sub-process",
    description: "Steps that belong together.",
    groups: [groups.structural],
    icon: "subprocess",
    iconColor: paint.label,
    view: containerView({}),
    layout: subProcessLayout,
    properties: general(...execution, ...multiInstance, "isforcompensation"),
  },
  {
    type: "node",
    id: "EventSubProcess",
    title: "Event sub-process",
    description: "Runs when its start event occurs, while the steps around it are at work.",
    groups: [groups.structural],
    icon: "event_subprocess",
    iconColor: paint.label,
    view: containerView({ dotted: true }),
    layout: subProcessLayout,
    properties: general(...listeners),
  },
  {
    type: "node",
    id: "AdhocSubProcess",
    title: "Ad-hoc sub-process",
    description: "Steps that people do in the order they like.",
    groups: [groups.structural],
    icon: "adhoc_subprocess",
    iconColor: paint.label,
    view: containerView({ mark: "M93 150C94 146 97 146 100 149C103 152 106 152 107 148" }),
    layout: subProcessLayout,
    properties: general(
      "ordering",
      "completioncondition",
      "cancelremaininginstances",
      ...execution,
      ...multiInstance,
    ),
  },
];

/** The band at the left of pools and lanes; the lane layout counts on this width. */
const bandWidth = 30;

/** With antialiasing, such long straight lines would be sharp at some sizes and blurred at others. */
const outline = {
  stroke: paint.laneLine,
  "stroke-width": lineWidth,
  "shape-rendering": "crispEdges",
};
const stretch = { "dg:resize": "horizontal vertical" };

const band = (height: number) =>
  rect(0, 0, bandWidth, height, {
    id: "header",
    fill: paint.laneHead,
    "dg:anchors": "left top bottom",
    ...outline,
  });

const bandLabel = (height: number, color: string) =>
  label({
    x: bandWidth / 2,
    y: height / 2,
    align: "middle center",
    fit: "header",
    anchors: "left",
    rotate: 270,
    color,
  });

const height = 250;

export const swimlanes: Stencil[] = [
  {
    type: "node",
    id: "Pool",
    title: "Pool",
    description: "One participant, with lanes for its roles.",
    groups: [groups.swimlanes],
    icon: "pool",
    iconColor: paint.label,
    view: nodeView(
      { magnets: [{ x: 300, y: height / 2 }] },
      rect(0, 0, 600, height, { id: "bg_frame", fill: paint.lane, ...outline, ...stretch }),
      band(height),
      bandLabel(height, paint.label),
    ),
    layout: [{ type: "layout.bpmn2_0.pool" }],
    properties: general(),
  },
  {
    type: "node",
    id: "Lane",
    title: "Lane",
    description: "What one role does.",
    groups: [groups.swimlanes],
    icon: "lane",
    iconColor: paint.label,
    view: nodeView(
      { magnets: [{ x: 285, y: height / 2 }] },
      // The pool paints the background, so a lane never hides a shape or a name that reaches into it.
      rect(0, 0, 570, height, { id: "bg_frame", fill: "transparent", ...outline, ...stretch }),
      // Without its caption the frame is hidden and clicks go to the pool, but shapes are still dropped into the lane.
      rect(0, 0, 570, height, { fill: "transparent", stroke: "none", "pointer-events": "none", ...stretch }),
      band(height),
      bandLabel(height, paint.note),
    ),
    properties: general("showcaption"),
  },
];
