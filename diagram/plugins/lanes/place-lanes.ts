import { Bounds } from "#diagram/core";

/** The band at the left of pools and lanes that holds their name. */
export const bandWidth = 30;

/** A pool or a lane, with the lanes inside it from top to bottom. */
export interface Swimlane<Self> {
  readonly height: number;
  /** Whether the inner lanes share this height. Otherwise it is the sum of theirs. */
  readonly isFixed: boolean;
  readonly lanes: readonly Self[];
}

/**
 * Stacks a pool's lanes without gaps, each from its parent's caption band to the pool's right border.
 *
 * @returns the bounds of the pool and its lanes, relative to the pool
 */
export function placeLanes<Lane extends Swimlane<Lane>>(pool: Lane, width: number): Map<Lane, Bounds> {
  const places = new Map<Lane, Bounds>();
  const place = (lane: Lane, box: Bounds) => {
    places.set(lane, box);
    const scale = box.height / sum(lane.lanes);
    let [wanted, top] = [0, box.top];
    for (const inner of lane.lanes) {
      wanted += heightOf(inner);
      const isLast = inner === lane.lanes.at(-1);
      // Borders at fractional positions would be blurred.
      const bottom = isLast ? box.bottom : box.top + (scale === 1 ? wanted : Math.round(wanted * scale));
      place(inner, new Bounds(box.left + bandWidth, top, box.right, bottom));
      top = bottom;
    }
  };
  place(pool, new Bounds(0, 0, width, heightOf(pool)));
  return places;
}

const heightOf = <Lane extends Swimlane<Lane>>({ height, isFixed, lanes }: Lane): number =>
  isFixed || lanes.length === 0 ? height : sum(lanes);

const sum = <Lane extends Swimlane<Lane>>(lanes: readonly Lane[]): number =>
  lanes.reduce((total, lane) => total + heightOf(lane), 0);
