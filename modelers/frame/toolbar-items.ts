/*
 * Describes the toolbar as ordered groups of command ids, each with the configuration flag that
 * shows it. A filter reduces them to what the configuration and the given commands allow, so lines
 * between groups need no entries of their own.
 */
import type { Command } from "#diagram/editor";
import type { ModelerConfig } from "./modeler-config.ts";

export interface ToolbarItem {
  /** The command's id. */
  readonly id: string;
  readonly shownBy: keyof ModelerConfig;
}

/** The toolbar from left to right, in groups with a line between them. */
export const toolbarGroups: readonly (readonly ToolbarItem[])[] = [
  [
    { id: "cut", shownBy: "showCut" },
    { id: "copy", shownBy: "showCopy" },
    { id: "paste", shownBy: "showPaste" },
    { id: "deleteItem", shownBy: "showDelete" },
  ],
  [
    { id: "undo", shownBy: "showUndo" },
    { id: "redo", shownBy: "showRedo" },
  ],
  [
    { id: "alignVertical", shownBy: "showAlignVertical" },
    { id: "alignHorizontal", shownBy: "showAlignHorizontal" },
    { id: "sameSize", shownBy: "showSameSize" },
  ],
  [
    { id: "zoomIn", shownBy: "showZoomIn" },
    { id: "zoomOut", shownBy: "showZoomOut" },
    { id: "zoomActual", shownBy: "showZoomActualSize" },
    { id: "zoomFit", shownBy: "showZoomFit" },
  ],
  [
    { id: "addBendPoint", shownBy: "showAddBendPoint" },
    { id: "removeBendPoint", shownBy: "showRemoveBendPoint" },
  ],
  [
    { id: "validate", shownBy: "showValidation" },
    { id: "exportModel", shownBy: "showExport" },
    { id: "importProcess", shownBy: "showImport" },
  ],
];

/**
 * Stands outside the groups, so `shownGroups` never returns it.
 */
export const helpItem: ToolbarItem = { id: "help", shownBy: "showHelp" };

/** What the configuration shows of the commands that there are. Empty groups fall away. */
export function shownGroups(config: ModelerConfig, commands: readonly Command[]): ToolbarItem[][] {
  // Both conditions must hold: a flag that is on shows nothing if no command has the id, and an
  // unset flag counts as off.
  const isShown = ({ id, shownBy }: ToolbarItem) =>
    Boolean(config[shownBy]) && commands.some((command) => command.id === id);
  // The order is kept. If `undo` alone passes, the result is one group with one item, not six
  // groups of which five are empty.
  return toolbarGroups.map((items) => items.filter(isShown)).filter((items) => items.length > 0);
}
