/** A template that is wider than the room on its grid keeps its layout in a container of its own. */
import type { DesignControl } from "#forms/definition";
import { type GridReference, getBounds, shift } from "../../layout/index.ts";
import type { ContextWith } from "../../services/index.ts";
import { completeContainer, getInnerGrid } from "./panes.ts";
import { getPlacement } from "./placements.ts";

/** The rows include the empty one that every grid offers. */
export function getNumberOfColumnAndRowsRequired(controls: readonly DesignControl[]) {
  const bounds = getBounds(controls.map(getPlacement));
  return {
    columnsRequired: bounds.gridColumnEnd,
    rowsRequired: bounds.gridRowEnd + 1,
    rowsStart: bounds.gridRowStart - 1,
    colsStart: bounds.gridColumnStart - 1,
  };
}

/** A new borderless container, itself without a parent yet, with the template's top-level controls in it. */
export function createContainer(
  context: ContextWith<"strings" | "itemManagerHelper" | "availableComponents">,
  controls: readonly DesignControl[],
  reference: GridReference,
): DesignControl {
  const helper = context.itemManagerHelper;
  const { columnsRequired, rowsRequired, rowsStart, colsStart } = getNumberOfColumnAndRowsRequired(controls);
  const container = context.availableComponents
    .getControlByType("control-container")
    .addGridChildConfig(
      reference.gridRowStart,
      reference.gridColumnStart,
      reference.gridColumnEnd,
      rowsRequired,
    )
    .addDesignerGridConfig(columnsRequired)
    .addModelToItemState()
    .getConfig();
  const { runtime } = container;
  Object.assign(runtime, { noBorder: true, noMargin: true });
  if (runtime.border) runtime.border.style = "dotted";
  if (runtime.title) runtime.title.show = false;
  keepColumnCount(container);
  completeContainer(context, container);

  const grid = getInnerGrid(helper, container);
  if (grid?.runtime.grid) grid.runtime.grid.padding = 0;
  for (const control of controls.flatMap(({ id }) => helper.getConfig(id) ?? [])) {
    const { id: _, ...gridChild } = shift(getPlacement(control), -rowsStart, -colsStart);
    Object.assign(control.runtime, { gridChild, parentId: grid?.id });
    keepColumnCount(control);
  }
  return container;
}

function keepColumnCount({ designer }: DesignControl): void {
  if (designer.grid) designer.grid.inheritParentColumnCount = false;
}
