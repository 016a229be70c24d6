import type { GlyphName } from "#modelers/icons";
import type { ModelerConfig } from "./modeler-config.ts";
import type { Separator, SeparatorGroup } from "./toolbar-separators.ts";

/** An entry of `TOOLBAR_CONFIG`. Hosts may reorder the entries and add secondary ones before the modeler starts. */
export interface ToolbarItem {
  readonly type: "button" | "separator";
  /** The button's element id. */
  readonly id?: string;
  /** The dotted name of a function in the page namespace, such as "WORKFLOW.TOOLBAR.ACTIONS.undo". */
  readonly action?: string;
  /** The label of a button whose action is not an editor command. */
  readonly title?: string;
  readonly icon?: GlyphName;
  readonly enabled?: boolean;
  /** "element": the button needs at least `minSelectionCount` selected shapes. */
  readonly enabledAction?: "element";
  readonly minSelectionCount?: number;
  /** The entry is shown only if a visible button belongs to this group. */
  readonly separatorPosition?: SeparatorGroup;
  readonly disableInForm?: boolean;
}

interface Tool {
  readonly item: Omit<ToolbarItem, "type" | "action">;
  readonly shownBy: keyof ModelerConfig;
}

const onSelection = { enabledAction: "element" } as const;
const diagramOnly = { disableInForm: true };
const arranging = { ...onSelection, ...diagramOnly, minSelectionCount: 2 };

/** By command id, in toolbar order. */
const tools: Readonly<Record<string, Tool>> = {
  cut: { item: { icon: "action_cut", ...onSelection }, shownBy: "showCut" },
  copy: { item: { icon: "action_copy", ...onSelection }, shownBy: "showCopy" },
  paste: { item: { icon: "action_paste" }, shownBy: "showPaste" },
  deleteItem: { item: { icon: "action_delete", ...onSelection }, shownBy: "showDelete" },
  undo: { item: { icon: "action_undo" }, shownBy: "showUndo" },
  redo: { item: { icon: "action_redo" }, shownBy: "showRedo" },
  alignVertical: { item: { icon: "action_align_vr_center", ...arranging }, shownBy: "showAlignVertical" },
  alignHorizontal: { item: { icon: "action_align_hr_center", ...arranging }, shownBy: "showAlignHorizontal" },
  sameSize: { item: { icon: "action_same_size", ...arranging }, shownBy: "showSameSize" },
  zoomIn: { item: { icon: "action_zoom_in" }, shownBy: "showZoomIn" },
  zoomOut: { item: { icon: "action_zoom_out" }, shownBy: "showZoomOut" },
  zoomActual: { item: { icon: "action_zoom_actual_size" }, shownBy: "showZoomActualSize" },
  zoomFit: { item: { icon: "action_zoom_fit" }, shownBy: "showZoomFit" },
  addBendPoint: {
    item: { id: "add-bendpoint-button", icon: "action_add_bendpoint", ...diagramOnly },
    shownBy: "showAddBendPoint",
  },
  removeBendPoint: {
    item: { id: "remove-bendpoint-button", icon: "action_remove_bendpoint", ...diagramOnly },
    shownBy: "showRemoveBendPoint",
  },
  validate: { item: { icon: "action_validate", ...diagramOnly }, shownBy: "showValidation" },
  exportModel: { item: { icon: "action_export", ...diagramOnly }, shownBy: "showExport" },
  importProcess: { item: { icon: "action_import", ...diagramOnly }, shownBy: "showImport" },
  help: { item: { id: "help-button", icon: "help" }, shownBy: "showHelp" },
};

export const toolCommandIds = Object.keys(tools);

/** The action of a host's own separators, which are always shown. It does nothing. */
export const separatorAction = "seperator";

/** The last segment of the item's action. */
export const commandIdOf = ({ action = "" }: ToolbarItem): string =>
  action.slice(action.lastIndexOf(".") + 1);

/** @param canRun is asked each time an item's `enabled` is read */
export function createToolbarItems(
  namespace: string,
  separators: readonly Separator[],
  canRun: (commandId: string) => boolean,
): ToolbarItem[] {
  return Object.entries(tools).flatMap(([commandId, { item }]): ToolbarItem[] => {
    const button: ToolbarItem = {
      type: "button",
      ...item,
      action: `${namespace}.TOOLBAR.ACTIONS.${commandId}`,
      get enabled() {
        return canRun(commandId);
      },
      // A host's own actions assign it; without a setter that would throw.
      set enabled(_) {},
    };
    const separatorPosition = separators.find(({ after }) => after === commandId)?.group;
    return separatorPosition ? [button, { type: "separator", separatorPosition }] : [button];
  });
}

/** The entries that the configuration shows. A form model ignores the flags and has no grouped separators. */
export function visibleItems(
  items: readonly ToolbarItem[],
  separators: readonly Separator[],
  config: ModelerConfig,
  modelType: string | undefined,
): ToolbarItem[] {
  if (modelType === "form") return items.filter((item) => !item.disableInForm && !item.separatorPosition);
  const shown = items.filter((item) => {
    const commandId = commandIdOf(item);
    const tool = tools[commandId];
    if (item.type === "separator" || commandId === separatorAction) return true;
    return (item.id === "help-button" && config.showHelp) || (tool !== undefined && config[tool.shownBy]);
  });
  const shownIds = shown.map(commandIdOf);
  const groups = separators
    .filter(({ tools: ids, requires = {} }) =>
      ids.some((id) => shownIds.includes(id) && (requires[id] ?? []).every((flag) => config[flag])),
    )
    .map(({ group }) => group);
  return shown.filter(({ separatorPosition }) => !separatorPosition || groups.includes(separatorPosition));
}
