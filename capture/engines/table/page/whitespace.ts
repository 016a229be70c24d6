/** Cuts a zone where whole rows or columns of it are free of text, then cuts the pieces again. */
import { at, compare, NoBottomLimit, smallest } from "../arithmetic.ts";
import type { TableParams } from "../params.ts";
import { GraphicalCell } from "./graphical-cell.ts";
import { Rectangle } from "./rectangle.ts";
import { MergeSeparators, type SeparatorLine } from "./separator-line.ts";

/** A gap inside a zone. */
interface Whitespace {
  /** A run of free rows, as opposed to free columns. */
  Horizontal: boolean;
  /** Counted from the zone's top or left. */
  Center: number;
  Size: number;
  Area: number;
  DistanceToNextGap: number;
}

/** The positions of the separators known so far. */
interface Separators {
  horizontal: readonly number[];
  vertical: readonly number[];
}

const WhitespaceComparerByPosition = (a: Whitespace, b: Whitespace) =>
  a.Center - b.Center || compare(a.Horizontal, b.Horizontal) || a.Size - b.Size;

const WhitespaceComparerByArea = (a: Whitespace, b: Whitespace) =>
  b.Area - a.Area ||
  a.DistanceToNextGap - b.DistanceToNextGap ||
  a.Center - b.Center ||
  compare(a.Horizontal, b.Horizontal);

/** The pieces of all levels, level by level, without the root. */
export function Subdivide(root: GraphicalCell, params: TableParams): GraphicalCell[] {
  const levels: GraphicalCell[][] = [];
  let separators: SeparatorLine[] = [];
  let level = [root];
  while (level.length && levels.length < params.TopDownMaxRecursions) {
    const positions = (vertical: boolean) => [
      ...new Set(separators.filter(({ Vertical }) => Vertical === vertical).map(({ Position }) => Position)),
    ];
    const known = { horizontal: positions(false), vertical: positions(true) };
    level = level.flatMap((cell) => subdivideCell(cell, known, params));
    levels.push(level);
    const borders = separators.concat(level.flatMap((cell) => cell.GetBorders()));
    separators = [false, true].flatMap((vertical) =>
      MergeSeparators(borders.filter(({ Vertical }) => Vertical === vertical)),
    );
  }
  return levels.flat();
}

/** The gaps between the words of a zone, the horizontal ones first. Free edges are no gaps. */
function ComputeGaps(
  zone: Rectangle,
  words: readonly Rectangle[],
  known: Separators,
  params: TableParams,
): Whitespace[] {
  if (Math.min(zone.Width, zone.Height) <= params.TopDownMinGap) return [];
  const inside = words.map((word) => Rectangle.Intersect(word, zone)).filter((word) => !word.IsEmpty);
  return [true, false].flatMap((Horizontal) => {
    const spans = inside.map(
      (word): Span => (Horizontal ? [word.Top, word.Bottom] : [word.Left, word.Right]),
    );
    // The blank between two words is no column gap, while any leading parts two lines.
    return freeRuns(spans, Horizontal ? 1 : params.ShortlineGap).map(([begin, end]) => {
      const position = (begin + end) >> 1;
      return {
        Horizontal,
        Center: position - (Horizontal ? zone.Top : zone.Left),
        Size: end - begin,
        Area: (end - begin) * (Horizontal ? zone.Width : zone.Height),
        DistanceToNextGap: ComputeDistanceToNextGap(position, Horizontal ? known.horizontal : known.vertical),
      };
    });
  });
}

function ComputeDistanceToNextGap(position: number, known: readonly number[]): number {
  return smallest(known.map((other) => Math.abs(other - position))) || NoBottomLimit;
}

type Span = [begin: number, end: number];

function freeRuns(occupied: Span[], minSize: number): Span[] {
  const runs: Span[] = [];
  let reached: number | undefined;
  for (const [begin, end] of occupied.sort((a, b) => a[0] - b[0])) {
    if (reached !== undefined && begin - reached >= minSize) runs.push([reached, begin]);
    reached = Math.max(reached ?? end, end);
  }
  return runs;
}

function subdivideCell(cell: GraphicalCell, known: Separators, params: TableParams): GraphicalCell[] {
  const { Zone, IntersectingGeowords: words } = cell;
  const gaps = ComputeGaps(Zone, words, known, params)
    .sort(WhitespaceComparerByArea)
    .slice(0, params.KeepNBest)
    .sort(WhitespaceComparerByPosition);
  if (!gaps.length) return [];

  const cuts = (horizontal: boolean, origin: number) =>
    gaps
      .filter((gap) => gap.Horizontal === horizontal)
      .map((gap) => ({ position: origin + gap.Center, depth: cell.Depth + 1 }));
  const ys = [
    { position: Zone.Top, depth: cell.DepthTop },
    ...cuts(true, Zone.Top),
    { position: Zone.Bottom, depth: cell.DepthBottom },
  ];
  const xs = [
    { position: Zone.Left, depth: cell.DepthLeft },
    ...cuts(false, Zone.Left),
    { position: Zone.Right, depth: cell.DepthRight },
  ];
  const pieces = ys.slice(1).flatMap((bottom, row) =>
    xs.slice(1).map((right, column) => {
      const [top, left] = [at(ys, row), at(xs, column)];
      const zone = Rectangle.FromEdges(left.position, top.position, right.position, bottom.position);
      return new GraphicalCell(zone, words, left.depth, right.depth, top.depth, bottom.depth);
    }),
  );
  return pieces.filter((piece) => piece.IntersectingGeowords.length);
}
