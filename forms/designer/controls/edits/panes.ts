/** The panes of containers. Each is a form container that holds one responsive grid. */
import { type DesignControl, FormsCommon } from "#forms/definition";
import type { ContextWith, ItemManagerHelper } from "../../services/index.ts";
import { toCount } from "./placements.ts";

type Context = ContextWith<"strings" | "itemManagerHelper" | "availableComponents">;

/**
 * Passed to `toCount` in place of its default limit of 12, which is meant for columns.
 */
const maxPaneCount = 100;
const typesWithPanes = ["canvas", "control-container", "section", "tabs", "accordion"];

/**
 * Gives a new container its first pane, and a pane its grid. This stays out of the history: they leave the design
 * and come back with their container.
 */
export function completeContainer(context: Context, container: DesignControl): void {
  const { id, runtime } = container;
  const isPane = runtime.type === "form-container";
  if (!isPane && !typesWithPanes.includes(runtime.type)) return;
  // Children mean that the container is complete already; without this check it would get a second
  // pane or grid.
  if (context.itemManagerHelper.getConfigsByParentId(id).length > 0) return;
  // `createPanel` adds the grid too, so one call completes a container. Passing the parent id
  // directly keeps the pane out of the history.
  if (isPane) addGrid(context, container);
  else createPanel(context, container, 1, id);
}

/** Adds panes at the end, or removes the last ones, until there are `runtime.tabs`. */
export async function tabsChanged(context: Context, container: DesignControl, transactionId: string) {
  const helper = context.itemManagerHelper;
  const panes = helper.getConfigsByParentId(container.id);
  // An invalid count, such as 0, 2.5 or 101, keeps the panes there are.
  const count = toCount(container.runtime.tabs, maxPaneCount) ?? panes.length;
  const changes = panes.slice(count).map(({ id }) => helper.removeControl(id, transactionId));
  for (let number = panes.length + 1; number <= count; number++) {
    changes.push(createPanelWithParent(context, container, number, transactionId));
  }
  await Promise.all(changes);
}

/** After a pane was deleted, the numbers of the others close the gap. One pane always remains. */
export async function panesChanged(context: Context, container: DesignControl, transactionId: string) {
  const helper = context.itemManagerHelper;
  const panes = helper.getConfigsByParentId(container.id);
  if (panes.length === 0) return createPanelWithParent(context, container, 1, transactionId);
  // Panes count from 1, as in `createPanel`. Without the second of three, the indexes 1 and 3
  // become 1 and 2, while the titles stay.
  await recordOrder(helper, panes, 1, transactionId);
  // Now equal to the number of panes, so `tabsChanged` finds nothing to add or remove for this
  // value.
  await helper.change("runtime.tabs", panes.length, container.id, transactionId);
}

/**
 * The position in `children` decides the index, so callers pass the order they want: panes from 1,
 * table columns from 0.
 */
export async function recordOrder(
  helper: ItemManagerHelper,
  children: readonly DesignControl[],
  firstIndex: number,
  transactionId: string,
): Promise<void> {
  await Promise.all(
    children.map(({ id }, index) =>
      helper.change("runtime.panelIndex", firstIndex + index, id, transactionId),
    ),
  );
}

function createPanelWithParent(
  context: Context,
  container: DesignControl,
  number: number,
  transactionId: string,
): Promise<void> {
  // Created without a parent and then attached through the helper, so that the step belongs to the
  // transaction and can be undone.
  const pane = createPanel(context, container, number, "");
  return context.itemManagerHelper.setParentId(pane.id, container.id, transactionId);
}

function createPanel(context: Context, container: DesignControl, number: number, parentId: string) {
  const { availableComponents, strings, itemManagerHelper } = context;
  const titles: Record<string, string> = {
    tabs: strings.getLocalisationsForControl("tabs").initialTabTitle,
    accordion: strings.getLocalisationsForControl("accordion").initialAccordionTitle,
  };
  // Tabs and accordions have titles of their own and a numbered index; the other containers get
  // "Section" and index 0.
  const title = titles[container.runtime.type];
  const builder = availableComponents
    .createControlConfig("form-container", true, "Form control")
    .toggleRearrangeControlsForSmallScreens(true)
    .addDesignerGridConfig(toCount(container.designer.grid?.numberOfColumns))
    .updateTitleConfig(`${title ?? "Section"} ${number}`)
    .panelIndex(title ? number : 0)
    .parentId(parentId);
  const pane = builder.getConfig();
  // A pane takes over the flag when it is off, because `completePlacements` looks for it there
  // first when it determines the columns of a grid.
  if (pane.designer.grid && container.designer.grid?.inheritParentColumnCount === false) {
    pane.designer.grid.inheritParentColumnCount = false;
  }
  builder.addModelToItemState();
  addGrid(context, pane);
  itemManagerHelper.processDroppedControlLocalization(FormsCommon.toModel(pane));
  return pane;
}

/**
 * The column count passes from the container to the pane, and from there to the grid.
 */
function addGrid({ availableComponents }: Context, pane: DesignControl): void {
  availableComponents
    .getControlByType("responsive-form-grid")
    .updateResponsiveFormsGridConfig(toCount(pane.designer.grid?.numberOfColumns))
    .parentId(pane.id)
    .addModelToItemState();
}

/** The grid in a container's first pane. */
export function getInnerGrid(helper: ItemManagerHelper, container: DesignControl): DesignControl | undefined {
  // Undefined when the container has no pane, or when its first pane is empty.
  const [pane] = helper.getConfigsByParentId(container.id);
  return pane && helper.getConfigsByParentId(pane.id)[0];
}
