import type { GlyphName } from "#modelers/kit";
import type { ModelerConfig } from "./modeler-config.ts";

type SeparatorGroup =
  "editSeparator" | "rollbakSeparator" | "zoomSeparator" | "bendpointSeparator" | "alignmentSeparator";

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

type ConfigFlag = keyof ModelerConfig;

interface Tool {
  readonly item: Omit<ToolbarItem, "type" | "action">;
  readonly shownBy: ConfigFlag;
  readonly group?: SeparatorGroup;
  /** The tool counts for its group only if all these flags are set. */
  readonly groupRequires?: readonly ConfigFlag[];
}

const onSelection = { enabledAction: "element" } as const;
const diagramOnly = { disableInForm: true };
const arranging = { ...onSelection, ...diagramOnly, minSelectionCount: 2 };
const alignment = {
  group: "alignmentSeparator",
  groupRequires: ["showImport", "showExport", "showHelp", "showValidation"],
} as const;

/** By command id, in toolbar order. */
const tools: Readonly<Record<string, Tool>> = {
  cut: { item: { icon: "action_cut", ...onSelection }, shownBy: "showCut", group: "editSeparator" },
  copy: { item: { icon: "action_copy", ...onSelection }, shownBy: "showCopy", group: "editSeparator" },
  paste: { item: { icon: "action_paste" }, shownBy: "showPaste", group: "editSeparator" },
  deleteItem: {
    item: { icon: "action_delete", ...onSelection },
    shownBy: "showDelete",
    group: "editSeparator",
  },
  undo: { item: { icon: "action_undo" }, shownBy: "showUndo", group: "rollbakSeparator" },
  redo: { item: { icon: "action_redo" }, shownBy: "showRedo", group: "rollbakSeparator" },
  alignVertical: {
    item: { icon: "action_align_vr_center", ...arranging },
    shownBy: "showAlignVertical",
    ...alignment,
  },
  alignHorizontal: {
    item: { icon: "action_align_hr_center", ...arranging },
    shownBy: "showAlignHorizontal",
    ...alignment,
  },
  sameSize: {
    item: { icon: "action_same_size", ...arranging },
    shownBy: "showSameSize",
    group: "zoomSeparator",
  },
  zoomIn: { item: { icon: "action_zoom_in" }, shownBy: "showZoomIn" },
  zoomOut: { item: { icon: "action_zoom_out" }, shownBy: "showZoomOut" },
  zoomActual: { item: { icon: "action_zoom_actual_size" }, shownBy: "showZoomActualSize" },
  zoomFit: {
    item: { icon: "action_zoom_fit" },
    shownBy: "showZoomFit",
    group: "zoomSeparator",
    groupRequires: ["showValidation"],
  },
  addBendPoint: {
    item: { id: "add-bendpoint-button", icon: "action_add_bendpoint", ...diagramOnly },
    shownBy: "showAddBendPoint",
    group: "bendpointSeparator",
  },
  removeBendPoint: {
    item: { id: "remove-bendpoint-button", icon: "action_remove_bendpoint", ...diagramOnly },
    shownBy: "showRemoveBendPoint",
    group: "bendpointSeparator",
  },
  validate: {
    item: { icon: "action_validate", ...diagramOnly },
    shownBy: "showValidation",
    group: "alignmentSeparator",
  },
  exportModel: {
    item: { icon: "action_export", ...diagramOnly },
    shownBy: "showExport",
    group: "alignmentSeparator",
  },
  importProcess: { item: { icon: "action_import", ...diagramOnly }, shownBy: "showImport" },
  help: { item: { id: "help-button", icon: "help" }, shownBy: "showHelp" },
};

/** Each separator follows the tool with this command id. */
const separatorsAfter: Readonly<Record<string, SeparatorGroup>> = {
  deleteItem: "editSeparator",
  redo: "rollbakSeparator",
  sameSize: "zoomSeparator",
  zoomFit: "bendpointSeparator",
  removeBendPoint: "alignmentSeparator",
};

export const toolCommandIds = Object.keys(tools);

/** The last segment of the item's action. */
export const commandIdOf = ({ action = "" }: ToolbarItem): string =>
  action.slice(action.lastIndexOf(".") + 1);

/** @param canRun is asked each time an item's `enabled` is read */
export function createToolbarItems(namespace: string, canRun: (commandId: string) => boolean): ToolbarItem[] {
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
    const separatorPosition = separatorsAfter[commandId];
    return separatorPosition ? [button, { type: "separator", separatorPosition }] : [button];
  });
}

/** The entries that the configuration shows. A form model ignores the flags and has no grouped separators. */
export function visibleItems(
  items: readonly ToolbarItem[],
  config: ModelerConfig,
  modelType: string | undefined,
): ToolbarItem[] {
  if (modelType === "form") return items.filter((item) => !item.disableInForm && !item.separatorPosition);
  const groups = new Set<SeparatorGroup>();
  const shown = items.filter((item) => {
    if (item.type === "separator") return true;
    const tool = tools[commandIdOf(item)];
    if (!tool || !config[tool.shownBy]) return false;
    const { group, groupRequires = [] } = tool;
    if (group && groupRequires.every((flag) => config[flag])) groups.add(group);
    return true;
  });
  return shown.filter(({ separatorPosition }) => !separatorPosition || groups.has(separatorPosition));
}
