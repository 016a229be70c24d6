import { outerLabel } from "./label.ts";
import { clear, lineWidth, paint } from "./paint.ts";
import { circle, element, nodeView, path } from "./svg.ts";

/** The five positions of an event in a process, each with its style. */
const kinds = {
  start: { fill: paint.start, line: paint.startLine, width: lineWidth, double: false, filled: false },
  catch: { fill: paint.event, line: paint.eventLine, width: lineWidth, double: true, filled: false },
  boundary: { fill: paint.event, line: paint.eventLine, width: lineWidth, double: true, filled: false },
  throw: { fill: paint.event, line: paint.eventLine, width: lineWidth, double: true, filled: true },
  end: { fill: paint.end, line: paint.endLine, width: 2 * lineWidth, double: false, filled: true },
};

export type EventKind = keyof typeof kinds;

const disc = "M15 7.5A7.5 7.5 0 0 1 22.5 15A7.5 7.5 0 0 1 15 22.5A7.5 7.5 0 0 1 7.5 15A7.5 7.5 0 0 1 15 7.5Z";

/** An outline, filled where the event throws, with lines inside it. */
const symbols = {
  timer: {
    outline: disc,
    inside: "M15 10.5V15H18.5",
  },
  message: { outline: "M8.5 10.5H21.5V19.5H8.5Z", inside: "M8.5 10.5L15 15.5L21.5 10.5" },
  signal: { outline: "M15 8L21.5 19H8.5Z" },
  error: { outline: "M8.5 21L12 9.5L17 15L21.5 9L18 20.5L13 15Z" },
  escalation: { outline: "M15 7.5L20 21L15 16L10 21Z" },
  conditional: { outline: "M10 8.5H20V21.5H10Z", inside: "M12.5 12H17.5M12.5 15H17.5M12.5 18H17.5" },
  compensation: { outline: "M14.5 10.5V19.5L8 15ZM21 10.5V19.5L14.5 15Z" },
  terminate: {
    outline: disc,
  },
  starteventregistry: {
    outline: "M15 13A2 2 0 0 1 17 15A2 2 0 0 1 15 17A2 2 0 0 1 13 15A2 2 0 0 1 15 13Z",
    inside:
      "M11 11A5.66 5.66 0 0 0 11 19M19 11A5.66 5.66 0 0 1 19 19M8.5 9A8.5 8.5 0 0 0 8.5 21M21.5 9A8.5 8.5 0 0 1 21.5 21",
  },
} satisfies Record<string, { outline: string; inside?: string }>;

export type EventSymbol = keyof typeof symbols;

const size = 30;
const center = size / 2;
const radius = size / 2;
const innerRadius = 12;

/**
 * @param interruptible the event may or may not stop the activity around it: solid rings if it does, dashed
 * ones if not
 */
export function eventView(kind: EventKind, symbol?: EventSymbol, interruptible = false): string {
  const { fill, line, width, double } = kinds[kind];
  const stroke = { stroke: line, "stroke-width": width };
  const dashes = { ...stroke, "stroke-dasharray": "4 2.5" };
  const ring = (r: number, more: Record<string, string | number>) => circle(center, center, r, more);

  const rings = interruptible
    ? [
        // A little smaller, so that its soft edges don't show around the solid one.
        ring(radius - 0.4, { fill, ...dashes }),
        double ? ring(innerRadius, { fill: "none", ...dashes }) : "",
        ring(radius, { id: "frame", fill, ...stroke }),
        double ? ring(innerRadius, { id: "frame2", fill: "none", ...stroke }) : "",
      ]
    : [
        ring(radius, { id: "bg_frame", fill, ...stroke }),
        double ? ring(innerRadius, { fill: "none", ...stroke }) : "",
      ];
  // The outline that the editor colors lies over both kinds of ring.
  const outline = interruptible ? ring(radius, { id: "bg_frame", fill: clear, stroke: clear }) : "";

  return nodeView(
    {
      magnets: [{ x: center, y: center }],
      ...(kind === "boundary" && { docker: { x: center, y: center } }),
    },
    ...rings,
    symbol ? symbolPaths(kind, symbol) : "",
    outline,
    outerLabel(kind === "boundary" ? "beside flow" : "below", size, size),
  );
}

/** The symbol of an event that waits, for a figure of another size. */
export const catchingSymbol = (symbol: EventSymbol, figureSize: number): string => {
  const shift = (figureSize - size) / 2;
  return element("g", { transform: `translate(${shift} ${shift})` }, symbolPaths("catch", symbol));
};

function symbolPaths(kind: EventKind, symbol: EventSymbol): string {
  const { fill, line, filled } = kinds[kind];
  const { outline, inside }: { outline: string; inside?: string } = symbols[symbol];
  const pen = { "stroke-width": 1.25, "stroke-linejoin": "round", "stroke-linecap": "round" };
  return (
    path(outline, { fill: filled ? line : "none", stroke: line, ...pen }) +
    (inside ? path(inside, { fill: "none", stroke: filled ? fill : line, ...pen }) : "")
  );
}
