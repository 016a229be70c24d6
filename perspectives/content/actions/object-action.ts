import type { ContentObject } from "#content/objects";
import type { RowAction, ToolbarAction } from "#shell/widgets";

/**
 * Something to do with an object. Lists offer it on their rows, the details panel in its bar; the object is selected
 * first.
 */
export interface ObjectAction extends Omit<RowAction<ContentObject>, "place"> {
  /** row: in the strip over the row; menu: under "More"; details: a button of the details panel. */
  place: "row" | "menu" | "details";
}

/** Something to do in the open folder. */
export interface BrowseAction extends Pick<ToolbarAction, "id" | "label" | "icon"> {
  /** new: creates an object (the first is the main button, the others are in its menu); bar: a button of its own. */
  place: "new" | "bar";
  show?(folder: ContentObject): boolean;
  run(folder: ContentObject): unknown;
  /** Takes files that were dropped on the folder's list. */
  takeFiles?(folder: ContentObject, files: File[]): void;
}
