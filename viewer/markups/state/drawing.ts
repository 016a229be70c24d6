import { compose, identity, type Point, rotation, translation } from "#base/matrix";
import type { PageRef } from "#viewer/services";
import {
  app,
  closeDocument,
  defineAction,
  defineSlice,
  type Epic,
  epic,
  selectPageBox,
  selectPageRotation,
  selectPageText,
  setPointerMode,
  ui,
  type ViewerState,
  type ViewerStore,
} from "#viewer/store";
import { boxAround, centerOf, distance, overlaps, sizeOf } from "../model/geometry.ts";
import type { Markup, ToolProperties } from "../model/markup.ts";
import { reviewMarkDefaultSize } from "../model/preferences.ts";
import { placeStamp } from "../tools/groups.ts";
import { pageToInches } from "../tools/measurement.ts";
import { outlineOf, type ToolName, toolOf } from "../tools/registry.ts";
import type { DrawingPage } from "../tools/tool.ts";
import { addMarkups, pageOf, selectMarkups, selectPageMarkups, updateMarkups } from "./markups.ts";
import { expandTemplate, newMarkup, newTakeoff } from "./new-markup.ts";
import {
  clearSelection,
  setSelection,
  showComments,
  showSelectionTextEditor,
  startComment,
  touching,
} from "./selection.ts";

export interface ToolData {
  tool: ToolName | "selection";
  /** Over the tool's defaults and what the user last chose for it. */
  props?: ToolProperties;
  /** Of the tool "stamp": the template to place. */
  stamp?: Markup;
}

interface DrawingState {
  /** Absent while the viewer's own pointer modes are in use. */
  toolData?: ToolData;
  toolProperties: ToolProperties;
  /** What the user last chose, by tool. */
  chosen: Record<string, ToolProperties>;
  draftMarkup?: Markup;
  /** The template of the stamp in the making. */
  draftStamp?: Markup;
}

interface Gesture {
  pid: string;
  pageIndex: number;
  point: Point;
  /** The point as Shift constrains it. */
  snapPoint?: Point;
}

export const activateTool = defineAction<{ toolData: ToolData }>("drawing/ACTIVATE_TOOL");
export const updateToolProperties = defineAction<{ toolProperties: ToolProperties }>(
  "drawing/UPDATE_TOOL_PROPERTIES",
);
export const startDrawing = defineAction<Gesture>("drawing/START");
export const moveDrawing = defineAction<Gesture>("drawing/MOVE");
/** `forceEnd` ends a path of clicks. */
export const releaseDrawing = defineAction<Gesture & { forceEnd?: boolean }>("drawing/RELEASE");
/** Without a markup, the draft is dropped. */
export const endDrawing = defineAction<{ markup?: Markup }>("drawing/END");
const storeDraftMarkup = defineAction<{ markup: Markup }>("drawing/STORE_DRAFT_MARKUP");
const reviseDraftMarkup = defineAction<{ markup: Markup }>("drawing/REVISE_DRAFT_MARKUP");
export const createDraftStamp = defineAction<{ stamp: Markup }>("drawing/CREATE_DRAFT_STAMP");
/** Drops the template of the stamp in the making, but not its markups. */
export const removeDraftStampMain = defineAction("drawing/REMOVE_DRAFT_STAMP_MAIN");

const initial: DrawingState = { toolProperties: {}, chosen: {} };

export const drawing = defineSlice("drawing", initial, (on) => {
  on(activateTool, (state, { toolData }) => ({
    ...state,
    toolData,
    toolProperties: {
      ...toolOf(toolData.tool).getDefaults?.(),
      ...state.chosen[toolData.tool],
      ...toolData.props,
    },
    draftMarkup: undefined,
  }));
  on(updateToolProperties, (state, { toolProperties }) => {
    const tool = state.toolData?.tool ?? "";
    const chosen = { ...state.chosen, [tool]: { ...state.chosen[tool], ...toolProperties } };
    return { ...state, chosen, toolProperties: { ...state.toolProperties, ...toolProperties } };
  });
  on(setPointerMode, (state, { mode }) =>
    mode === "markup" ? state : { ...state, toolData: undefined, draftMarkup: undefined },
  );
  on(storeDraftMarkup, (state, { markup }) => ({ ...state, draftMarkup: markup }));
  on(reviseDraftMarkup, (state, { markup }) => ({ ...state, draftMarkup: markup }));
  on(endDrawing, (state) => ({ ...state, draftMarkup: undefined }));
  on(createDraftStamp, (state, { stamp }) => ({ ...state, draftStamp: stamp }));
  on(removeDraftStampMain, (state) => ({ ...state, draftStamp: undefined }));
  on(closeDocument, ({ chosen }) => ({ ...initial, chosen }));
});

export const activateSelection = () => activateTool({ toolData: { tool: "selection" } });

/** Screen pixels within which two clicks count as the same place. */
export const clickTolerance = 4;

function drawingPage(state: ViewerState, page: PageRef): DrawingPage {
  const world = selectPageBox(state, page);
  return {
    world,
    rotation: selectPageRotation(state, page),
    tolerance: clickTolerance / ui.select(state).scale,
    text: selectPageText(state, page),
    markSize: () => reviewMarkDefaultSize(world),
  };
}

/** How far a stamp moves to lie on the page, if it fits. Its lines are wider than its outline, by some page units. */
function wayInto(pageStart: number, pageEnd: number, start: number, end: number): number {
  const [least, most] = [pageStart + 4, pageEnd - 4];
  return end - start > most - least ? 0 : Math.min(most - end, 0) || Math.max(least - start, 0);
}

/** A copy of a template with its center at a point, upright on the screen. */
export function stampAt(state: ViewerState, template: Markup, page: PageRef, { x, y }: Point): Markup {
  const { draftStamp, toolProperties } = drawing.select(state);
  const stamp = placeStamp(template, {
    ...page,
    author: app.select(state).userName,
    pageExtents: selectPageBox(state, page),
    pageToInches,
    defaultTags: toolProperties.tags,
    expand: draftStamp ? undefined : (text) => expandTemplate(state, page, text),
  });
  const center = centerOf(boxAround(outlineOf(stamp)));
  const turn = rotation(selectPageRotation(state, page));
  const matrix = compose(
    translation(x, y),
    turn,
    translation(-center.x, -center.y),
    stamp.matrix ?? identity,
  );
  // Beside the page's edge, it goes as near to the point as it fits.
  const { ll, ur } = boxAround(outlineOf({ ...stamp, matrix }));
  const { llx, lly, urx, ury } = selectPageBox(state, page);
  const inward = translation(wayInto(llx, urx, ll.x, ur.x), wayInto(lly, ury, ll.y, ur.y));
  return { ...stamp, matrix: compose(inward, matrix) };
}

/** The draft at the gesture's point, unless the gesture is on another page. */
function advanced(state: ViewerState, { pid, pageIndex, point, snapPoint }: Gesture): Markup | undefined {
  const { draftMarkup: draft } = drawing.select(state);
  if (!draft || draft.pid !== pid || draft.index !== pageIndex) return undefined;
  return toolOf(draft.type).next?.(draft, snapPoint ?? point, drawingPage(state, pageOf(draft)));
}

/** A path of clicks ends with its last point, or with a click on the point before or on the first one. */
function isPathOpen({ points = [], type }: Markup, tolerance: number): boolean {
  const { maximumPoints, isLine } = toolOf(type);
  const [first, previous, last] = [points[0], points.at(-2), points.at(-1)];
  if (!maximumPoints || !first || !previous || !last) return false;
  if (distance(previous, last) <= tolerance) return points.length === 2;
  return points.length < maximumPoints && (isLine || distance(first, last) > tolerance);
}

/** What a finished draft does to the document. */
function commit({ getState, dispatch, intl }: ViewerStore, draft: Markup): void {
  const state = getState();
  const { draftStamp, toolProperties } = drawing.select(state);
  const { points = [], type, pid } = draft;
  const { repeats, measureType } = toolOf(type);
  if (type === "peekRectangle") {
    const covering = selectPageMarkups(state, pageOf(draft)).filter(
      (markup) => markup.type === "redaction" && overlaps(boxAround(points), boxAround(outlineOf(markup))),
    );
    dispatch(
      updateMarkups(covering.map((markup) => ({ ...markup, peeks: [...(markup.peeks ?? []), points] }))),
    );
    return;
  }
  const markup =
    type === "redactionArea"
      ? { ...newMarkup(state, "redaction", pageOf(draft), toolProperties), points, adds: [points] }
      : { ...draft };
  if (draftStamp && (markup.groupable || type === "stamp")) markup.draftStampId = draftStamp.id;
  if (measureType) {
    const fitting = selectMarkups(state).filter(
      (other) => other.type === "takeoff" && other.pid === pid && other.measureType === measureType,
    );
    const title = intl.formatMessage(`measureType.${measureType}`);
    const definition =
      fitting.find(({ id }) => id === draft.takeoff) ??
      fitting.at(-1) ??
      newTakeoff(state, pid, { measureType, title });
    if (fitting.length === 0) dispatch(addMarkups({ markups: [definition] }));
    markup.takeoff = definition.id;
  }
  dispatch(addMarkups({ markups: [markup] }));
  if (repeats) return;
  dispatch(activateSelection());
  dispatch(setSelection({ markups: [markup] }));
  if (type === "text") dispatch(showSelectionTextEditor({ textMarkupId: markup.id }));
  if (type === "changemark") dispatch(startComment({ commentedId: markup.id }));
}

/** A click that draws nothing is for the markup under it, such as the text that was highlighted just before. */
function selectAt(store: ViewerStore, draft: Markup, point: Point): void {
  const pressed = touching(store.getState(), pageOf(draft), [point]).at(-1);
  if (!pressed) return;
  store.dispatch(activateSelection());
  store.dispatch(setSelection({ markups: [pressed] }));
  showComments(store);
}

export const drawingEpics: Epic[] = [
  epic(activateTool, ({ toolData }, { dispatch }) => {
    dispatch(setPointerMode({ mode: "markup" }));
    if (toolData.tool !== "selection") dispatch(clearSelection());
  }),
  epic(startDrawing, ({ pid, pageIndex: index, point }, { getState, dispatch }) => {
    const state = getState();
    const { toolData, toolProperties, draftMarkup } = drawing.select(state);
    const page = { pid, index };
    if (
      !toolData ||
      toolData.tool === "selection" ||
      (draftMarkup?.pid === pid && draftMarkup.index === index)
    )
      return;
    const markup = toolData.stamp
      ? stampAt(state, toolData.stamp, page, point)
      : toolOf(toolData.tool).start?.(
          newMarkup(state, toolData.tool, page, toolProperties),
          point,
          drawingPage(state, page),
        );
    if (markup) dispatch(storeDraftMarkup({ markup }));
  }),
  epic(moveDrawing, (gesture, { getState, dispatch }) => {
    const markup = advanced(getState(), gesture);
    if (markup) dispatch(reviseDraftMarkup({ markup }));
  }),
  epic(releaseDrawing, (gesture, store) => {
    const { getState, dispatch } = store;
    const draft = advanced(getState(), gesture) ?? drawing.select(getState()).draftMarkup;
    if (!draft) return;
    const page = drawingPage(getState(), pageOf(draft));
    const { complete } = toolOf(draft.type);
    if (gesture.forceEnd || !isPathOpen(draft, page.tolerance)) {
      const markup = complete ? complete(draft, page) : draft;
      dispatch(endDrawing({ markup }));
      const { width, height } = sizeOf(boxAround(draft.points ?? []));
      if (!markup && !gesture.forceEnd && Math.max(width, height) <= page.tolerance)
        selectAt(store, draft, gesture.point);
      return;
    }
    // The first click leaves its second point to the pointer. Each later one fixes that point and adds the next.
    const { points = [] } = draft;
    const hasMoved = points.some((point) => distance(point, gesture.point) > page.tolerance);
    dispatch(
      reviseDraftMarkup({ markup: hasMoved ? { ...draft, points: [...points, gesture.point] } : draft }),
    );
  }),
  epic(endDrawing, ({ markup }, store) => markup && commit(store, markup)),
];
