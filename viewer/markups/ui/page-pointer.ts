import { type MouseEvent, type PointerEvent, useRef, useState } from "react";
import { applyToPoint, invert, type Point } from "#base/matrix";
import { constrainDirection } from "#viewer/services";
import type { Action, ViewerStore } from "#viewer/store";
import { type PageLayerProps, useViewerStore } from "#viewer/ui";
import { degreesOf, difference, distance, handles } from "../model/geometry.ts";
import {
  clickTolerance,
  drawing,
  endDrawing,
  moveDrawing,
  releaseDrawing,
  startDrawing,
} from "../state/drawing.ts";
import { markups } from "../state/markups.ts";
import * as actions from "../state/selection.ts";
import { frameCenter, frameOf } from "../tools/gestures.ts";
import { outlineOf, toolOf } from "../tools/registry.ts";
import { type SelectionContext, selectionTool } from "../tools/selection-tool.ts";

/** With Shift, a markup turns in steps of this many degrees. */
const rotationStep = 15;

/** A finger that presses beside a handle, at most this many screen pixels from its middle, means the handle. */
const fingerReach = 20;

/** A press with the selection tool, until its release. */
interface Press {
  start: Point;
  isDrag: boolean;
  /** What dragging to a point does. Absent while a selection box is drawn. */
  actionAt?(point: Point, shiftKey: boolean): Action;
}

/** Turns the pointer's events on a page into drawing and selection. `band` is the selection box being drawn. */
export function usePagePointer({ pid, index, world, scale, worldToDeviceMatrix }: PageLayerProps) {
  const store = useViewerStore();
  const { dispatch, getState } = store;
  const [band, setBand] = useState<[Point, Point]>();
  const press = useRef<Press>(undefined);
  /** The layer captures the pointer, so a double click doesn't name its own target. */
  const pressedId = useRef("");
  const context = selectionContext(store, band?.[0], (point) => setBand(point && [point, point]));
  const isDrawing = () => (drawing.select(getState()).toolData?.tool ?? "selection") !== "selection";

  /** In page units, and never outside the page. */
  function pointOf({ clientX, clientY, currentTarget }: MouseEvent): Point {
    const { left, top } = currentTarget.getBoundingClientRect();
    const { x, y } = applyToPoint(invert(worldToDeviceMatrix), { x: clientX - left, y: clientY - top });
    return { x: Math.min(Math.max(x, world.llx), world.urx), y: Math.min(Math.max(y, world.lly), world.ury) };
  }

  function gestureOf(event: MouseEvent) {
    const point = pointOf(event);
    const { draftMarkup } = drawing.select(getState());
    const anchor =
      event.shiftKey && draftMarkup && toolOf(draftMarkup.type).maximumPoints && draftMarkup.points?.at(-2);
    return {
      pid,
      pageIndex: index,
      point,
      snapPoint: anchor ? constrainDirection(point, anchor) : undefined,
    };
  }

  const hitOf = (event: MouseEvent) => ({ pagePid: pid, pageIndex: index, point: pointOf(event) });

  function onPointerDown(event: PointerEvent) {
    const { target, ctrlKey, metaKey } = event;
    if (event.button !== 0 || !(target instanceof Element) || target.matches("textarea")) return;
    leaveField(target);
    event.currentTarget.setPointerCapture(event.pointerId);
    pressedId.current = "";
    if (isDrawing()) return dispatch(startDrawing(gestureOf(event)));
    const isBeside = event.pointerType === "touch" && target === event.currentTarget;
    const handle = (isBeside ? handleNear(event) : target)?.getAttribute("data-handle") ?? null;
    const isToggle = ctrlKey || metaKey;
    // A plain press on the box around several markups drags them all.
    if (handle === null && (isToggle || !target.id.includes(","))) {
      pressedId.current = pressedElement(target, event).id;
      selectionTool.start({ targetId: pressedId.current, ctrlKey, metaKey }, hitOf(event), context);
    }
    const start = pointOf(event);
    press.current = { start, isDrag: false, actionAt: isToggle ? undefined : dragOf(store, handle, start) };
  }

  function onPointerMove(event: PointerEvent) {
    if (!press.current) {
      if (drawing.select(getState()).draftMarkup) dispatch(moveDrawing(gestureOf(event)));
      return;
    }
    const [point, { start, actionAt }] = [pointOf(event), press.current];
    press.current.isDrag ||= distance(point, start) * scale > clickTolerance;
    if (!press.current.isDrag) return;
    if (band) setBand([start, point]);
    else if (actionAt) dispatch(actionAt(point, event.shiftKey));
  }

  function onPointerUp(event: PointerEvent) {
    if (press.current?.isDrag) selectionTool.end(hitOf(event), context);
    // Not before the release, since a pane that opens moves the page.
    else if (press.current) actions.showComments(store);
    else if (event.button === 0 && isDrawing()) dispatch(releaseDrawing(gestureOf(event)));
    press.current = undefined;
    setBand(undefined);
  }

  function onPointerCancel() {
    press.current = undefined;
    setBand(undefined);
    dispatch(actions.setPreview({ markups: [] }));
    dispatch(endDrawing());
  }

  function onDoubleClick({ target }: MouseEvent) {
    if (!(target instanceof HTMLTextAreaElement))
      selectionTool.doubleClick({ targetId: pressedId.current }, context);
  }

  return { band, handlers: { onPointerDown, onPointerMove, onPointerUp, onPointerCancel, onDoubleClick } };
}

/** The browser does it later, when what was typed would go to a markup that the press has selected. */
function leaveField(target: Element): void {
  const { activeElement } = target.getRootNode() as Document | ShadowRoot;
  if (activeElement instanceof HTMLInputElement) activeElement.blur();
}

function handleNear({ currentTarget, clientX, clientY }: PointerEvent): Element | undefined {
  const awayOf = (handle: Element) => {
    const { x, y, width, height } = handle.getBoundingClientRect();
    return Math.hypot(x + width / 2 - clientX, y + height / 2 - clientY);
  };
  return [...currentTarget.querySelectorAll("[data-handle]")]
    .filter((handle) => awayOf(handle) <= fingerReach)
    .sort((one, other) => awayOf(one) - awayOf(other))[0];
}

/** An unfilled shape takes presses in its whole area, but leaves them to a smaller markup that shows through it. */
function pressedElement(target: Element, { clientX, clientY }: MouseEvent): Element {
  const root = target.getRootNode() as Document | ShadowRoot;
  const stack = root
    .elementsFromPoint(clientX, clientY)
    .filter((element) => element.matches(".qv-ny-markups *"));
  if (!stack.includes(target)) return target;
  const lastVisible = stack.findIndex(
    (element) => !element.matches("[fill='transparent'], [fill-opacity='0']"),
  );
  const areaOf = (element: Element) => {
    const { width, height } = element.getBoundingClientRect();
    return width * height;
  };
  const visible = lastVisible < 0 ? stack : stack.slice(0, lastVisible + 1);
  return visible.reduce((smallest, element) => (areaOf(element) < areaOf(smallest) ? element : smallest));
}

/** What dragging the selection does. A handle is a side, a corner, "rotate" or the position of a point. */
function dragOf({ getState }: ViewerStore, handle: string | null, start: Point): Press["actionAt"] {
  const [markup] = actions.selectSelectedMarkups(getState());
  if (!markup) return undefined;
  const side = handles.find((name) => name === handle);
  const center = frameCenter(frameOf(outlineOf(markup), markup.matrix));
  return (point, shiftKey) => {
    if (side) return actions.resizeSelection({ handle: side, delta: difference(point, start) });
    if (handle === "rotate") {
      const degrees = degreesOf(difference(point, center)) - degreesOf(difference(start, center));
      return actions.rotateSelection({
        degrees: shiftKey ? Math.round(degrees / rotationStep) * rotationStep : degrees,
      });
    }
    const delta = difference(shiftKey ? constrainDirection(point, start) : point, start);
    return handle === null
      ? actions.translateSelection({ delta })
      : actions.translateSelectionPoint({ position: Number(handle), delta });
  };
}

function selectionContext(
  { getState, dispatch }: ViewerStore,
  startPoint: Point | undefined,
  setStartPoint: (point?: Point) => void,
): SelectionContext {
  return {
    get markups() {
      return markups.select(getState()).byId;
    },
    startPoint,
    setStartPoint,
    isSelectable: actions.isSelectable,
    setSelection: (list) => dispatch(actions.setSelection({ markups: list })),
    addToOrRemoveFromSelection: (list) => dispatch(actions.addToOrRemoveFromSelection({ markups: list })),
    clearSelection: () => dispatch(actions.clearSelection()),
    selectBehindSelectionBox: (pid, index, hitPoint) =>
      dispatch(actions.selectBehindSelectionBox({ pid, index, hitPoint })),
    selectPolygon: (pid, index, polygon) => dispatch(actions.selectPolygon({ pid, index, polygon })),
    selectEndMarkups: () => dispatch(actions.endSelectionDrag()),
    showSelectionTextEditor: (textMarkupId) => dispatch(actions.showSelectionTextEditor({ textMarkupId })),
  };
}
