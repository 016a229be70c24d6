/** How the controls of a grid make room for those that are dropped, moved or resized. */
import {
  type GridReference,
  getBounds,
  isInsideGrid,
  lastColumn,
  lastRow,
  overlaps,
  type Placement,
  shift,
  willItFitSpace,
} from "./grid-reference.ts";

export interface GridLayout {
  columns: number;
  placements: readonly Placement[];
}

export interface Gesture {
  /** Where the gesture puts its controls: inside the grid, and apart from each other. They may be new to it. */
  targets: readonly Placement[];
  /** The area of the targets one step earlier. Without it, covered controls go down. */
  previous?: GridReference | undefined;
  resize?: boolean;
}

/** Where the covered controls go. */
type Direction = "up" | "down" | "left" | "right";

/** Rows and columns of one step. */
const steps = { up: [-1, 0], down: [1, 0], left: [0, -1], right: [0, 1] } as const;

/**
 * The placements after a gesture: first the other controls in their order, then the targets. Each step of a
 * drag starts from the stored layout, so shifts never add up.
 */
export function arrange({ columns, placements }: GridLayout, gesture: Gesture): Placement[] {
  const { targets, previous, resize = false } = gesture;
  const ids = new Set(targets.map(({ id }) => id));
  const others = placements.filter(({ id }) => !ids.has(id));
  if (targets.every((target) => isDropZoneFree(others, target))) return [...others, ...targets];

  const shadow = getBounds(targets);
  const covered = getAllControlsUnderShadow(others, shadow);
  const vacated = placements.filter(({ id }) => ids.has(id));
  const giveWay = (direction: Direction): Placement[] => {
    const distance = getColumnRowAdjustment(direction, shadow, getBounds(covered));
    const [rows, across] = steps[direction];
    const move = (control: Placement) => shift(control, rows * distance, across * distance);
    // Controls that fit where the moved ones stood change places with them, and nothing else has to move.
    const swaps = covered.every((control) => vacated.some((space) => willItFitSpace(move(control), space)));
    const queue = new Set(swaps ? covered : scan(others, shadow, direction));
    return others.map((control) => (queue.has(control) ? move(control) : control));
  };

  const direction = previous ? getDirectionToMove(shadow, previous, resize) : "down";
  if (hasPassed(shadow, getBounds(covered), direction)) {
    const shifted = giveWay(direction);
    const fits = shifted.every(
      (control, index) => control === others[index] || isInsideGrid(control, columns),
    );
    if (fits) return [...shifted, ...targets];
  }
  return [...giveWay("down"), ...targets];
}

/** A resize by keyboard displaces nothing: a control whose target is taken or outside the grid stays as it is. */
export function resizeIntoFreeSpace(layout: GridLayout, targets: readonly Placement[]): Placement[] {
  let placements = [...layout.placements];
  for (const target of targets) {
    const others = placements.filter(({ id }) => id !== target.id);
    const hasSize = target.gridRowEnd >= 1 && target.gridColumnEnd >= 1;
    if (hasSize && isInsideGrid(target, layout.columns) && isDropZoneFree(others, target)) {
      placements = [...others, target];
    }
  }
  return placements;
}

/** The area of a resize, changed by each of the covered controls in turn. The designer resizes without it. */
export function getResizeGridShadow(
  cells: readonly GridReference[],
  reference: GridReference,
): GridReference {
  const area = { ...reference };
  const follow = (
    cell: GridReference,
    start: keyof GridReference,
    span: keyof GridReference,
    limit: number,
  ) => {
    if (cell[start] < limit) Object.assign(area, { [start]: cell[start], [span]: cell[span] });
    if (cell[start] + cell[span] > area[start] + area[span])
      area[span] += area[start] - cell[start] + cell[span];
  };
  for (const cell of cells) {
    follow(cell, "gridRowStart", "gridRowEnd", reference.gridRowStart);
    follow(cell, "gridColumnStart", "gridColumnEnd", area.gridColumnStart);
  }
  return area;
}

function getAllControlsUnderShadow(placements: readonly Placement[], shadow: GridReference): Placement[] {
  return placements.filter((control) => overlaps(control, shadow));
}

export function isDropZoneFree(placements: readonly Placement[], area: GridReference): boolean {
  return !placements.some((control) => overlaps(control, area));
}

/** Against the movement of the shadow, or against its growth. */
function getDirectionToMove(shadow: GridReference, previous: GridReference, resize: boolean): Direction {
  const rows = shadow.gridRowStart - previous.gridRowStart;
  const columns = shadow.gridColumnStart - previous.gridColumnStart;
  if (rows > 0 || (rows === 0 && resize && shadow.gridRowEnd > previous.gridRowEnd)) return "up";
  if (columns > 0 || (columns === 0 && resize && shadow.gridColumnEnd > previous.gridColumnEnd))
    return "left";
  return columns < 0 ? "right" : "down";
}

/** Whether the shadow has reached the far edge of the covered controls, so that they can pass behind it. */
function hasPassed(shadow: GridReference, covered: GridReference, direction: Direction): boolean {
  if (direction === "up") return lastRow(shadow) >= lastRow(covered);
  if (direction === "left") return lastColumn(shadow) >= lastColumn(covered);
  return direction === "right" && shadow.gridColumnStart <= covered.gridColumnStart;
}

/** The number of rows or columns by which the covered controls leave the shadow. */
function getColumnRowAdjustment(direction: Direction, shadow: GridReference, covered: GridReference): number {
  if (direction === "up") return lastRow(covered) - shadow.gridRowStart + 1;
  if (direction === "down") return lastRow(shadow) - covered.gridRowStart + 1;
  return shadow.gridColumnEnd;
}

/**
 * The block that shifts together: every control in the shadow's band from the shadow onwards. Each one widens
 * the band to its own extent, so that nothing stays in its way.
 */
function scan(controls: readonly Placement[], shadow: GridReference, direction: Direction): Placement[] {
  const origin = project(shadow, direction);
  const ahead = controls
    .map((control) => ({ control, ...project(control, direction) }))
    .filter(({ far }) => far >= origin.near)
    .sort((a, b) => a.near - b.near);
  const block: Placement[] = [];
  let { low, high } = origin;
  for (const entry of ahead) {
    if (entry.high < low || entry.low > high) continue;
    block.push(entry.control);
    low = Math.min(low, entry.low);
    high = Math.max(high, entry.high);
  }
  return block;
}

/** An area as a scan sees it: from `near` to `far` along the direction, from `low` to `high` across it. */
function project(area: GridReference, direction: Direction) {
  const rows = [area.gridRowStart, lastRow(area)] as const;
  const columns = [area.gridColumnStart, lastColumn(area)] as const;
  const [[first, last], [low, high]] = steps[direction][0] === 0 ? [columns, rows] : [rows, columns];
  const isForward = direction === "down" || direction === "right";
  return { near: isForward ? first : -last, far: isForward ? last : -first, low, high };
}
