import type { Point } from "#base/matrix";
import { openInNewWindow } from "#viewer/services";
import { cornersOf } from "../model/geometry.ts";
import type { Markup, MarkupsById } from "../model/markup.ts";

/** Where the pointer is, in page units. */
export interface Hit {
  pagePid: string;
  pageIndex: number;
  point: Point;
}

export interface SelectionContext {
  markups: MarkupsById;
  /** The corner where a selection box began. */
  startPoint?: Point;
  setStartPoint(point?: Point): void;
  isSelectable(markup: Markup): boolean;
  setSelection(markups: Markup[]): void;
  addToOrRemoveFromSelection(markups: Markup[]): void;
  clearSelection(): void;
  selectBehindSelectionBox(pid: string, index: number, hitPoint: Point): void;
  selectPolygon(pid: string, index: number, polygon: Point[]): void;
  /** Ends the gesture and keeps what it has changed. */
  selectEndMarkups(): void;
  showSelectionTextEditor(textMarkupId: string): void;
}

/** `targetId` starts with a markup's id. That of the box around several markups lists theirs with commas. */
export interface SelectionEvent {
  targetId: string;
  ctrlKey?: boolean;
  metaKey?: boolean;
}

const idLength = 36;

/** The markup that an element belongs to. A child stands for its group. */
export function markupOfTarget(targetId: string, markups: MarkupsById): Markup | undefined {
  const id = targetId.slice(0, idLength);
  return (
    markups[id] ??
    Object.values(markups).find((group) => !group.deleted && group.markups?.some((child) => child.id === id))
  );
}

export const selectionTool = {
  start({ targetId, ctrlKey, metaKey }: SelectionEvent, hit: Hit, context: SelectionContext): void {
    const markup = markupOfTarget(targetId, context.markups);
    if (!markup || !context.isSelectable(markup)) {
      context.clearSelection();
      context.setStartPoint(hit.point);
      return;
    }
    const isSingle = !targetId.includes(",");
    if (!ctrlKey && !metaKey) context.setSelection([markup]);
    else if (!isSingle) context.selectBehindSelectionBox(hit.pagePid, hit.pageIndex, hit.point);
    else if (markup.hyperlink) openInNewWindow(markup.hyperlink);
    else context.addToOrRemoveFromSelection([markup]);
    context.setStartPoint();
  },

  end({ pagePid, pageIndex, point }: Hit, context: SelectionContext): void {
    context.selectEndMarkups();
    if (!context.startPoint) return;
    context.selectPolygon(pagePid, pageIndex, cornersOf({ ll: context.startPoint, ur: point }));
    context.setStartPoint();
  },

  doubleClick({ targetId }: SelectionEvent, context: SelectionContext): void {
    const markup = context.markups[targetId.slice(0, idLength)];
    if (!markup || !context.isSelectable(markup) || targetId.includes(",")) return;
    context.setSelection([markup]);
    context.setStartPoint();
    if (markup.type === "text") context.showSelectionTextEditor(markup.id);
    else context.selectEndMarkups();
  },
};
