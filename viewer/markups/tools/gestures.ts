import {
  applyToPoint,
  compose,
  identity,
  type Matrix,
  type Point,
  rotation,
  translation,
} from "#base/matrix";
import { type PageText, type Quad, quadsOfRange, readingAngle, type Size } from "#viewer/services";
import {
  about,
  type Box,
  boundingBox,
  boxAround,
  centerOf,
  cornersOf,
  degreesOf,
  distance,
  mapPoints,
  origin,
  overlaps,
  rectToRectMatrix,
  resizeByHandle,
  sizeOf,
  unitBox,
} from "../model/geometry.ts";
import type { Markup, Rectangle } from "../model/markup.ts";
import { areasOf } from "../render/text.ts";
import type { DrawingPage, ToolDefinition } from "./tool.ts";

type Outline = (markup: Markup) => Point[];
type Transform = (markup: Markup, matrix: Matrix) => Markup;

/** The box that the handles of a selected markup stand on. It is upright before it is turned by `angle`. */
export interface Frame {
  box: Box;
  /** Counterclockwise degrees, from -45 to 45. */
  angle: number;
}

/** Page units. A markup can't be resized to less, since it could never be stretched again. */
const minimumSide = 0.5;

/** The frame follows a markup's matrix, so that resizing a turned markup doesn't shear it. */
export function frameOf(outline: Point[], { a, b }: Matrix = identity): Frame {
  const turned = degreesOf({ x: a, y: b });
  const angle = turned - 90 * Math.round(turned / 90);
  return { box: boxAround(mapPoints(rotation(-angle), outline)), angle };
}

export const frameCenter = ({ box, angle }: Frame): Point => applyToPoint(rotation(angle), centerOf(box));

/** The editing operations of a kind, from its outline and from how a matrix changes it. */
export function editing(outline: Outline, transform: Transform, stretch = transform): ToolDefinition {
  return {
    outline,
    transform,
    getBoundingBox: (markup) => ({ ...markup, boundingBoxPoints: boundingBox(outline(markup)) }),
    translate: (markup, { x, y }) => transform(markup, translation(x, y)),
    rotate: (markup, degrees) =>
      transform(markup, about(frameCenter(frameOf(outline(markup), markup.matrix)), rotation(degrees))),
    resize(markup, handle, delta, pageRotation) {
      const { box, angle } = frameOf(outline(markup), markup.matrix);
      const corners = cornersOf(box);
      const moved = resizeByHandle(corners, handle, applyToPoint(rotation(-angle), delta), box, pageRotation);
      const [before, after] = [sizeOf(box), sizeOf(boxAround(moved))];
      const collapses = (side: keyof Size) => after[side] < Math.min(minimumSide, before[side] / 2);
      if (collapses("width") || collapses("height")) return markup;
      return stretch(markup, compose(rotation(angle), rectToRectMatrix(moved, corners), rotation(-angle)));
    },
  };
}

/** For the kinds that their matrix places. */
export const transformMatrix: Transform = (markup, matrix) => ({
  ...markup,
  matrix: compose(matrix, markup.matrix ?? identity),
});

/** A markup that is its points. While it is drawn, the last point follows the pointer. */
export const pointPathGestures = (minimumPoints: number, outline: Outline = ({ points = [] }) => points) =>
  ({
    ...editing(outline, (markup, matrix) => ({ ...markup, points: mapPoints(matrix, markup.points) })),
    maximumPoints: Number.POSITIVE_INFINITY,
    start: (draft, point) => ({ ...draft, points: [point, point] }),
    next: (draft, point) => ({ ...draft, points: draft.points?.with(-1, point) }),
    complete(draft, { tolerance }) {
      const isApart = (point: Point, other?: Point) => !other || distance(point, other) > tolerance;
      const points = (draft.points ?? []).filter((point, n, all) => isApart(point, all[n - 1]));
      // A closed shape needs no last point on its first.
      if (draft.fillOpacity && !isApart(points[0] ?? origin, points.at(-1))) points.pop();
      return points.length < minimumPoints ? undefined : { ...draft, points };
    },
    translatePoint: (markup, position, delta) => ({
      ...markup,
      points: markup.points?.map((point, n) =>
        n === position ? { x: point.x + delta.x, y: point.y + delta.y } : point,
      ),
    }),
  }) satisfies ToolDefinition;

export const freehandGestures = (minimumPoints: number): ToolDefinition => ({
  ...pointPathGestures(minimumPoints),
  maximumPoints: undefined,
  repeats: true,
  start: (draft, point) => ({ ...draft, points: [point] }),
  next(draft, point, { tolerance }) {
    const points = draft.points ?? [];
    return distance(point, points.at(-1) ?? point) < tolerance / 2
      ? draft
      : { ...draft, points: [...points, point] };
  },
  complete: (draft) => ((draft.points?.length ?? 0) < minimumPoints ? undefined : draft),
});

/** Maps the unit square onto the box between two corners, so that it stands upright on the screen. */
function uprightBoxMatrix(corners: Point[], pageRotation: number): Matrix {
  const box = boundingBox(mapPoints(rotation(-pageRotation), corners));
  return compose(rotation(pageRotation), rectToRectMatrix(box, unitBox));
}

/**
 * A markup that is its matrix applied to the unit square. While it is drawn, `points` are the dragged corners.
 * With `clickSize`, a click makes one of that size about the pointer.
 */
export const boxGestures = (clickSize?: (draft: Markup, page: DrawingPage) => Size): ToolDefinition => {
  const next = (draft: Markup, point: Point, page: DrawingPage): Markup => {
    const points = [draft.points?.[0] ?? point, point];
    return { ...draft, points, matrix: uprightBoxMatrix(points, page.rotation) };
  };
  return {
    ...editing(({ matrix = identity }) => mapPoints(matrix, unitBox), transformMatrix),
    start: next,
    next,
    complete({ points = [], ...markup }, page) {
      const dragged = sizeOf(boxAround(points));
      if (Math.min(dragged.width, dragged.height) > page.tolerance) return markup;
      if (!clickSize) return undefined;
      const { width, height } = clickSize(markup, page);
      const { x, y } = points[0] ?? origin;
      const place = compose(translation(x, y), rotation(page.rotation), translation(-width / 2, -height / 2));
      return { ...markup, matrix: compose(place, { ...identity, a: width, d: height }) };
    },
  };
};

const transformAreas: Transform = (markup, matrix) => {
  const moved = { ...markup, points: mapPoints(matrix, markup.points) };
  for (const field of ["rectangles", "adds", "peeks"] as const) {
    if (markup[field]) moved[field] = markup[field].map((area) => mapPoints(matrix, area));
  }
  return moved;
};

/** An upright rectangle in `points`. While it is drawn, the first point is the corner where the drag began. */
export const rectangleAreaGestures = {
  ...editing((markup) => areasOf(markup).flat(), transformAreas),
  repeats: true,
  start: (draft, point) => ({ ...draft, points: cornersOf({ ll: point, ur: point }) }),
  next: (draft, point) => ({ ...draft, points: cornersOf({ ll: draft.points?.[0] ?? point, ur: point }) }),
  complete(draft, page) {
    const { width, height } = sizeOf(boxAround(draft.points ?? []));
    const isThin = Math.min(width, height) <= page.tolerance;
    // A stroke through a line of text has no area, but covers that text.
    if (isThin && (!draft.rectangles?.length || Math.max(width, height) <= page.tolerance)) return undefined;
    const points = mapPoints(uprightBoxMatrix(draft.points ?? [], page.rotation), unitBox);
    return { ...draft, points, ...(draft.adds && { adds: isThin ? [] : [points] }) };
  },
} satisfies ToolDefinition;

/** The same, with the runs of text that the rectangle touches in `rectangles`. */
export const textAreaGestures = {
  ...rectangleAreaGestures,
  next(draft, point, page) {
    const area = rectangleAreaGestures.next(draft, point);
    return { ...area, rectangles: page.text ? textAreasIn(page.text, boxAround(area.points)) : [] };
  },
} satisfies ToolDefinition;

/** The same, but over several lines with the running text between the drag's ends, as when text is selected. */
export const runningTextGestures = {
  ...textAreaGestures,
  next(draft, point, page) {
    const area = textAreaGestures.next(draft, point, page);
    const dragged = boxAround(area.points);
    if (!page.text || !isOverSeveralLines(page.text, dragged)) return area;
    const lines = linesOf(page.text, textRunsIn(page.text, dragged));
    return { ...area, rectangles: textAreasBetween(page.text, lines, draft.points?.[0] ?? point, point) };
  },
} satisfies ToolDefinition;

/** Also if the drag ends beside a line that is shorter than the one it touches, as the last of a paragraph is. */
function isOverSeveralLines(page: PageText, area: Box): boolean {
  const [run, other] = textRunsIn(page, area);
  if (!run || other) return Boolean(other);
  const line = boxAround(linesOf(page, [run]));
  const { width, height } = sizeOf(line);
  const along = width > height ? "x" : "y";
  const ll = { ...area.ll, [along]: line.ll[along] };
  const ur = { ...area.ur, [along]: line.ur[along] };
  return textRunsIn(page, { ll, ur }).length > 1;
}

/** The corners of the whole lines that the runs are in. */
const linesOf = (page: PageText, runs: [number, number][]): Point[] =>
  runs.flatMap(([position]) => {
    const end = page.text.indexOf("\n", position);
    const start = page.text.lastIndexOf("\n", position) + 1;
    return rectanglesOf(quadsOfRange(page, start, end < 0 ? page.text.length : end)).flat();
  });

function textAreasBetween(page: PageText, lines: Point[], from: Point, to: Point): Rectangle[] {
  const [one, other] = [nearestCharacter(page, lines, from), nearestCharacter(page, lines, to)];
  return rectanglesOf(quadsOfRange(page, Math.min(one, other), Math.max(one, other) + 1));
}

/**
 * The nearest character of the nearest line, in the columns of the lines that are given. Between two lines of a column,
 * another column's line isn't nearer.
 */
function nearestCharacter({ quads }: PageText, lines: Point[], point: Point): number {
  const first = quads.find(Boolean);
  const turn = rotation(first ? -readingAngle(first) : 0);
  const { x, y } = applyToPoint(turn, point);
  const columns = boxAround(mapPoints(turn, lines));
  let [nearest, least] = [0, Number.POSITIVE_INFINITY];
  for (const [position, quad] of quads.entries()) {
    if (!quad) continue;
    const { ll, ur } = boxAround(mapPoints(turn, Object.values(quad)));
    if (ur.x < columns.ll.x || ll.x > columns.ur.x) continue;
    const [beside, above] = [Math.max(ll.x - x, 0, x - ur.x), Math.max(ll.y - y, 0, y - ur.y)];
    const away = beside + above + 1000 * Math.max(above - (ur.y - ll.y) / 5, 0);
    if (away < least) [nearest, least] = [position, away];
  }
  return nearest;
}

const textAreasIn = (page: PageText, area: Box): Rectangle[] =>
  rectanglesOf(textRunsIn(page, area).flatMap(([start, end]) => quadsOfRange(page, start, end)));

/** For each line, the run from the first to the last character that touches the area. */
function textRunsIn(page: PageText, area: Box): [number, number][] {
  const runs: [number, number][] = [];
  let run: [number, number] | undefined;
  for (const [position, quad] of page.quads.entries()) {
    if (page.text[position] === "\n") run = undefined;
    if (!quad || !overlaps(area, boxAround(Object.values(quad)))) continue;
    if (run) run[1] = position + 1;
    else {
      run = [position, position + 1];
      runs.push(run);
    }
  }
  return runs;
}

const rectanglesOf = (quads: Quad[]): Rectangle[] => quads.map(({ ll, lr, ur, ul }) => [ll, lr, ur, ul]);
