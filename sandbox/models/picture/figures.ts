/*
 * Draws one node of a diagram as SVG text. The kind of a shape leads to a group, and the group to
 * a function in a table that puts together outlines, an icon and the name. Default looks are
 * replaced when the step has a mark. If a small shape has a stored label, the name is written at
 * that place instead of the usual one. A shape without a box, or of a group without a figure,
 * yields an empty text.
 */
import type { Shape } from "#sandbox/models/bpmn";
import {
  type Box,
  bottom,
  center,
  hasOuterLabel,
  isBoundaryEvent,
  stencils,
  storedLabel,
} from "#sandbox/models/bpmn";
import { icons } from "./icons.ts";
import { type Mark, marks, paint } from "./paint.ts";
import { drawText } from "./text.ts";

/**
 * The keys are written as SVG attributes as they stand, so they must be spelled like these.
 */
interface Look {
  fill: string;
  stroke: string;
  "stroke-width": number;
}

/** Draws a node with its name. */
export function figure({ kind, properties, box, record }: Shape, mark: Mark | undefined): string {
  // Kinds of cases take precedence over the stencils, and a kind that neither knows is drawn as an
  // activity.
  const group = caseFigures.get(kind) ?? stencils.get(kind)?.group ?? "activity";
  const draw = group === "edge" || !box ? undefined : figures[group];
  const name = typeof properties.name === "string" ? properties.name : "";
  if (!draw || !box) return "";
  // Small shapes have external labels, which may have been moved.
  const [label] = hasOuterLabel(kind) && name ? (record.labels ?? []) : [];
  // Shapes without a name, such as annotations, may have their content in the property "text".
  const text = name || String(properties.text ?? "");
  if (!label) return draw({ box, kind, name: text, mark });
  const place = storedLabel(kind, label, box, name);
  const moved = drawText(name, { ...place, width: place.width + 6, grows: "down", align: "start" });
  // The name is left out here, or it would appear twice.
  return draw({ box, kind, name: "", mark }) + moved;
}

/** The figures of the stencils that only cases have. */
const caseFigures = new Map([
  ["CasePlanModel", "planModel"],
  ["Stage", "stage"],
  ["Milestone", "milestone"],
  ["EntryCriterion", "criterion"],
  ["ExitCriterion", "criterion"],
  ["TimerEventListener", "listener"],
  ["UserEventListener", "listener"],
  ["EventListener", "listener"],
]);

interface Drawn {
  box: Box;
  kind: string;
  name: string;
  mark: Mark | undefined;
}

/**
 * The keys are the groups that figure() looks up. Plan models, criteria, swimlanes and artifacts
 * take no notice of a mark.
 */
const figures: Record<string, (drawn: Drawn) => string> = {
  activity({ box, kind, name, mark }) {
    const look = marked(taskLook, mark);
    // This comes after the look in the spread below, so a call activity has a thick border with or
    // without a mark.
    const width = kind === "CallActivity" ? { "stroke-width": 3 } : {};
    return (
      frame(box, { ...look, ...width }, 8) +
      sign(kind, { ...box, x: box.x + 6, y: box.y + 6 }, paint.note) +
      drawText(name, { ...center(box), width: box.width - 14 })
    );
  },

  container({ box, kind, name, mark }) {
    // Dashes of almost no length with round caps appear as dots.
    const dots = kind === "EventSubProcess" ? ' stroke-dasharray="0.1 4" stroke-linecap="round"' : "";
    return frame(box, containerLook(mark), 8, dots) + heading(name, box);
  },

  planModel({ box, name }) {
    const { x, y, width } = box;
    // The tab stands on the upper border. It grows with the box up to a limit: at a width of 400
    // its foot runs from x + 20 to x + 272 and its top from x + 32 to x + 260.
    const tab = `M${x + 20} ${y}l12 -22H${x + Math.min(width - 32, 260)}l12 22Z`;
    return frame(box, taskLook) + outline(tab, taskLook) + heading(name, { ...box, x: x + 28, y: y - 24 });
  },

  stage({ box, name, mark }) {
    const { x, y, width, height } = box;
    // The lengths of the straight sides, as each corner is cut by 10 at both of its sides.
    const [wide, high] = [width - 20, height - 20];
    const path = `M${x + 10} ${y}h${wide}l10 10v${high}l-10 10h${-wide}l-10 -10v${-high}Z`;
    return outline(path, containerLook(mark)) + heading(name, box);
  },

  // A radius of half the height makes the short sides half circles.
  milestone: ({ box, name, mark }) =>
    frame(box, marked(taskLook, mark), box.height / 2) +
    drawText(name, { ...center(box), width: box.width - 20 }),

  // Exit criteria are filled with the dark color of labels, entry criteria with that of tasks.
  criterion: ({ box, kind }) =>
    outline(diamond(box), { ...taskLook, fill: kind === "ExitCriterion" ? paint.label : paint.task }),

  listener({ box, kind, name, mark }) {
    const { x, y } = center(box);
    // The second ring lies 3 inside the first and has no fill, so the color of a mark shows
    // through.
    const inner = { x: box.x + 3, y: box.y + 3, width: box.width - 6, height: box.height - 6 };
    return (
      frame(box, marked(eventLook, mark), box.width / 2) +
      frame(inner, { ...eventLook, fill: "none" }, inner.width / 2) +
      (kind === "TimerEventListener" ? sign("Timer", { x: x - 15, y: y - 15 }, paint.eventLine) : "") +
      (kind === "UserEventListener" ? sign("UserTask", { x: x - 8, y: y - 8 }, paint.eventLine) : "") +
      drawText(name, { x, y: bottom(box) + 3, width: 110, grows: "down" })
    );
  },

  // The icon is placed at the corner of the box, not at its center, so its path has to include the
  // distance to the middle. The name ends 5 above the upper tip.
  gateway({ box, kind, name, mark }) {
    return (
      outline(diamond(box), marked(eventLook, mark)) +
      sign(kind, box, paint.eventLine) +
      drawText(name, { x: center(box).x, y: box.y - 5, width: 90, grows: "up" })
    );
  },

  event({ box, kind, name, mark }) {
    const { x, y } = center(box);
    const isStart = kind.startsWith("Start");
    const isEnd = kind.startsWith("End");
    const plain = isStart
      ? { fill: paint.start, stroke: paint.startLine, "stroke-width": 1.5 }
      : isEnd
        ? { fill: paint.end, stroke: paint.endLine, "stroke-width": 3 }
        : eventLook;
    const ring = (radius: number, look: object) =>
      `<circle cx="${x}" cy="${y}" r="${radius}"${attributes(look)}/>`;
    // Only events between start and end have a second ring. It keeps the plain stroke even if the
    // outer one is marked.
    const inner = isStart || isEnd ? "" : ring(box.width / 2 - 3, { ...plain, fill: "none" });
    // "StartTimerEvent" gives "Timer". A kind that doesn't fit gives an empty text, and sign()
    // draws nothing for names without an icon.
    const trigger = /^(?:Start|Catch|Boundary|Throw|End)(\w+)Event$/.exec(kind)?.[1] ?? "";
    return (
      ring(box.width / 2, marked(plain, mark)) +
      inner +
      sign(trigger, box, plain.stroke) +
      drawText(name, { x: isBoundaryEvent(kind) ? x + 2 : x, y: bottom(box) + 3, width: 90, grows: "down" })
    );
  },

  swimlane({ box, name }) {
    const look = { fill: paint.lane, stroke: paint.laneLine, "stroke-width": 1.5 };
    // The name is turned and runs along the height of this band, so the height limits its lines,
    // not the width of 30.
    const band = { ...box, width: 30 };
    return (
      frame(box, look) +
      frame(band, { ...look, fill: paint.laneHead }) +
      drawText(name, { ...center(band), width: box.height - 10, turned: true })
    );
  },

  artifact({ box, kind, name }) {
    const isNote = kind === "TextAnnotation";
    // A bracket that is open to the right, with arms of 10.
    const note = `M${box.x + 10} ${box.y}H${box.x}V${bottom(box)}H${box.x + 10}`;
    const look = { fill: "none", stroke: paint.taskLine, "stroke-width": 1.5 };
    return isNote
      ? `<path d="${note}"${attributes(look)}/>` +
          drawText(name, {
            x: box.x + 8,
            y: center(box).y,
            width: box.width - 8,
            align: "start",
            color: paint.note,
          })
      : frame(box, look) + drawText(name, { x: center(box).x, y: bottom(box) + 3, width: 90, grows: "down" });
  },
};

/**
 * The functions above read these looks only when they draw, so the looks may be defined after the
 * table.
 */
const taskLook: Look = { fill: paint.task, stroke: paint.taskLine, "stroke-width": 1.5 };
const eventLook: Look = { fill: paint.event, stroke: paint.eventLine, "stroke-width": 1.5 };

/**
 * The fill of a mark is replaced, so a passed or failed container has only a colored border. Just
 * the current one gets a tint, behind the steps it holds.
 */
const containerLook = (mark: Mark | undefined): Look => ({
  ...marked(taskLook, mark),
  fill: mark === "current" ? "#F5FAFE" : paint.task,
});

const heading = (name: string, { x, y, width }: Box): string =>
  drawText(name, { x: x + 10, y: y + 6, width: width - 20, grows: "down", align: "start" });

const outline = (path: string, look: Look): string =>
  `<path d="${path}" stroke-linejoin="round"${attributes(look)}/>`;

/**
 * For a box of 40 by 40 at (0, 0) the corners are (20, 0), (40, 20), (20, 40) and (0, 20).
 */
function diamond(box: Box): string {
  const { x, y } = center(box);
  const [half, high] = [box.width / 2, box.height / 2];
  return `M${x} ${y - high}L${x + half} ${y}L${x} ${y + high}L${x - half} ${y}Z`;
}

/**
 * A mark replaces the whole look, including the width of the border.
 */
const marked = (look: Look, mark: Mark | undefined): Look =>
  mark ? { fill: marks[mark].fill, stroke: marks[mark].line, "stroke-width": 3 } : look;

const frame = ({ x, y, width, height }: Box, look: object, radius = 0, more = ""): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}"${attributes(look)}${more}/>`;

/**
 * Only own keys count, so a name such as "constructor" doesn't find an inherited member.
 */
const sign = (name: string, { x, y }: Pick<Box, "x" | "y">, color: string): string =>
  Object.hasOwn(icons, name)
    ? `<path d="${icons[name]}" transform="translate(${x} ${y})" fill="none" stroke="${color}" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round"/>`
    : "";

/**
 * Each attribute begins with a space, so the result can directly follow a closing quotation mark.
 */
const attributes = (look: object): string =>
  Object.entries(look)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join("");
