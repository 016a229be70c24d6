/** A color of the theme's figures, with its light value where no theme is set. */
const figure = (name: string, light: string) => `var(--lum-palette-figure-${name}, ${light})`;

export const paint = {
  lane: figure("lane", "#FFFFFF"),
  laneHead: figure("laneHead", "#EDF1F5"),
  laneLine: figure("laneLine", "#C4CDD6"),
  task: figure("task", "#FFFFFF"),
  taskLine: figure("taskLine", "#74828F"),
  label: figure("label", "#17212B"),
  note: figure("note", "#4D5A67"),
  flow: figure("flow", "#55636F"),
  start: figure("start", "#E2F3E9"),
  startLine: figure("startLine", "#2B8052"),
  end: figure("end", "#FCEAE8"),
  endLine: figure("endLine", "#BC2A22"),
  event: figure("event", "#FFF3D6"),
  eventLine: figure("eventLine", "#97690A"),
  gateway: figure("gateway", "#FFF3D6"),
  gatewayLine: figure("gatewayLine", "#97690A"),
  people: figure("people", "#2550C4"),
  service: figure("service", "#0B6B70"),
  document: figure("document", "#7A3E92"),
  agent: figure("agent", "#A34A00"),
};

/** Takes clicks and can be colored later, unlike "none", which makes an element ignore the pointer. */
export const clear = "transparent";

/** The width of outlines and flows. */
export const lineWidth = 1.5;

export const outlinePen = { stroke: paint.taskLine, "stroke-width": lineWidth, "stroke-linejoin": "round" };
