/** One drag, resize or keyboard move on a grid: its steps, and the layout that it would leave. */
import type { DesignControl } from "#forms/definition";
import {
  arrange,
  type GridLayout,
  type GridReference,
  getBounds,
  isSameArea,
  keepControlWithinBoundariesOfParent,
  type Placement,
  placeBlock,
  resizeIntoFreeSpace,
  stack,
} from "../../layout/index.ts";
import type { AvailableComponents } from "../../services/index.ts";
import { getPlacement } from "../edits/placements.ts";

export interface GestureOptions {
  keyboard?: boolean;
  resize?: boolean;
}

/** Controls that have stood on a grid keep their arrangement. New ones are stacked, each in its drop size. */
export function getBlock(catalogue: AvailableComponents, controls: readonly DesignControl[]): Placement[] {
  if (controls.every(({ runtime }) => runtime.gridChild?.gridRowStart)) return controls.map(getPlacement);
  return stack(
    controls.map((control) => ({
      ...getPlacement(control),
      gridRowEnd: catalogue.getRowDropSize(control),
      gridColumnEnd: catalogue.getColumnDropSize(control),
    })),
  );
}

export class GridGesture {
  /** Every control of the grid and of the gesture, by id, as the last step leaves it. */
  placements = new Map<string, Placement>();
  readonly ids: Set<string>;

  #reference: GridReference | undefined;
  readonly #fixedHeights: Set<string>;

  constructor(
    private readonly layout: GridLayout,
    private readonly block: readonly Placement[],
    controls: readonly DesignControl[],
    readonly options: GestureOptions,
  ) {
    this.ids = new Set(block.map(({ id }) => id));
    this.#fixedHeights = new Set(
      controls.flatMap(({ id, designer }) => (designer.allowHeightToBeResized ? [] : id)),
    );
  }

  /** Takes the controls to a new area. False when they are there already. */
  step(reference: GridReference): boolean {
    if (this.#reference && isSameArea(reference, this.#reference)) return false;
    const { layout, block, options } = this;
    const { keyboard = false, resize = false } = options;
    const isOnGrid = layout.placements.some(({ id }) => this.ids.has(id));
    // Keys count from where the move began, the pointer from its last step.
    const previous = isOnGrid ? (!keyboard && this.#reference) || getBounds(block) : undefined;
    const targets = resize ? this.#resize(reference) : placeBlock(block, reference, layout.columns);
    const clamp = (target: Placement) => keepControlWithinBoundariesOfParent(target, layout.columns);
    const placements =
      resize && (keyboard || targets.length > 1)
        ? resizeIntoFreeSpace(layout, targets)
        : arrange(layout, { targets: targets.map(clamp), previous, resize });
    this.placements = new Map(placements.map((placement) => [placement.id, placement]));
    this.#reference = { ...reference };
    return true;
  }

  /** Each control changes as the block's bounds do. */
  #resize(reference: GridReference): Placement[] {
    const bounds = getBounds(this.block);
    return this.block.map((control) => {
      const target = { ...control };
      const columns = ["gridColumnStart", "gridColumnEnd"] as const;
      const rows = this.#fixedHeights.has(control.id) ? [] : (["gridRowStart", "gridRowEnd"] as const);
      for (const name of [...columns, ...rows]) target[name] += reference[name] - bounds[name];
      return target;
    });
  }
}
