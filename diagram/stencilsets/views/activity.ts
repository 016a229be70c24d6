import type { IconName } from "../icons.ts";
import { icon } from "./icon.ts";
import { label } from "./label.ts";
import { compensationMark, type Foot, instanceMarks, ownMark } from "./marks.ts";
import { lineWidth, paint } from "./paint.ts";
import { element, nodeView, rect, sideMagnets } from "./svg.ts";

const cornerRadius = 8;
const iconPlace = { x: 6, y: 6, size: 15 };

interface Task {
  icon?: IconName;
  /** Says whether a person or a system does the work. */
  color?: string;
  /** A mark that the figure always carries at the middle of its lower edge. */
  mark?: string;
  outline?: number;
  /** Icons that take the place of the first one, by the id that shows them. */
  variants?: Record<string, IconName>;
  /** Draws the markers that properties show, in place of those of a BPMN activity. */
  markers?: (foot: Foot) => string;
}

/** The small figure of an activity whose inside isn't shown. */
export function taskView({
  icon: name,
  color = paint.label,
  mark,
  outline = lineWidth,
  variants = {},
  markers = (foot) => instanceMarks(foot, mark !== undefined) + compensationMark(foot),
}: Task) {
  const width = 100;
  const height = 80;
  const foot = { x: width / 2, y: height - 6 };
  return nodeView(
    { magnets: sideMagnets(width, height), minimumSize: { width: 80, height: 60 } },
    frame(width, height, { stroke: paint.taskLine, "stroke-width": outline }),
    rect(6, 20, width - 12, 40, {
      id: "text_frame",
      fill: "none",
      stroke: "none",
      "dg:anchors": "left right top bottom",
    }),
    name ? icon(name, color, iconPlace) : "",
    ...Object.entries(variants).map(([id, variant]) => variantIcon(id, variant, color)),
    mark ? ownMark(mark) : "",
    markers(foot),
    label({ x: width / 2, y: height / 2, align: "middle center", fit: "text_frame", grows: true }),
  );
}

/** Covers the first icon. */
const variantIcon = (id: string, name: IconName, color: string) =>
  element(
    "g",
    { id, display: "none" },
    rect(iconPlace.x, iconPlace.y, iconPlace.size, iconPlace.size, {
      fill: paint.task,
      stroke: "none",
      "dg:anchors": "left top",
    }),
    icon(name, color, iconPlace),
  );

interface Container {
  dotted?: boolean;
  mark?: string;
}

/** The large figure of an activity that shows what is inside. */
export function containerView({ dotted, mark }: Container) {
  const width = 200;
  const height = 160;
  const foot = { x: width / 2, y: height - 6 };
  return nodeView(
    { magnets: sideMagnets(width, height), minimumSize: { width: 120, height: 100 } },
    frame(width, height, {
      stroke: paint.taskLine,
      "stroke-width": lineWidth,
      ...(dotted && { "stroke-dasharray": "0.1 4", "stroke-linecap": "round" }),
    }),
    rect(10, 6, width - 20, 20, {
      id: "text_frame",
      fill: "none",
      stroke: "none",
      "dg:anchors": "left right top",
    }),
    mark ? ownMark(mark) : "",
    dotted ? "" : instanceMarks(foot, mark !== undefined) + compensationMark(foot),
    label({ x: 10, y: 6, align: "top left", fit: "text_frame", anchors: "left top" }),
  );
}

const frame = (width: number, height: number, more: Record<string, string | number>) =>
  rect(0, 0, width, height, {
    id: "bg_frame",
    rx: cornerRadius,
    ry: cornerRadius,
    fill: paint.task,
    "dg:resize": "horizontal vertical",
    ...more,
  });
