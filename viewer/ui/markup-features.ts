import type { ComponentType } from "react";
import type { Matrix, Point } from "#base/matrix";
import type { PageRef, PageText, Size, WorldBox } from "#viewer/services";
import {
  type Epic,
  importMarkupModules,
  type LayoutComponent,
  markup,
  type Slice,
  until,
  type ViewerState,
  type ViewerStore,
} from "#viewer/store";
import { useSelector, useViewerStore } from "./context.ts";

/** A page as it is shown. `width` and `height` are its size in pixels. */
export interface PageLayerProps extends PageRef, Size {
  world: WorldBox;
  /** World units to pixels from the top left corner of the layer, with zoom and rotation. */
  worldToDeviceMatrix: Matrix;
  /** Pixels per world unit. */
  scale: number;
  /** Clockwise degrees: 0, 90, 180 or 270. */
  rotation: number;
  backgroundColor: string;
}

export interface RedactionCoverProps extends PageRef {
  /** Clockwise degrees: 0, 90, 180 or 270. */
  rotation: number;
}

/** What a component gets from the layout: its slot, and an id that is unique in the viewer. */
export type LayoutComponentProps = LayoutComponent & { id: string };

/** The page is unrotated, at one pixel per world unit. */
export interface ExportedMarkups {
  /** SVG elements that stand alone: styles inline, images as data URLs, no `foreignObject`. Empty for none. */
  overlay: string;
  /** The same for what belongs to the redactions, such as their reasons. It is drawn even without the markups. */
  redactionOverlay?: string;
  /** Areas whose content is removed. `color` is "#rrggbb". */
  redactions: (WorldBox & { color?: string })[];
}

/** Whether a document's markups are there. Until they are, nobody knows what is to be covered. */
export type MarkupStatus = "loading" | "loaded" | "failed";

/** What the markup modules add to the viewer. They load on demand. */
export interface MarkupFeatures {
  slices: Slice<unknown>[];
  /** They also see "markup/MARKUP_AVAILABLE", at which documents may be open already. */
  epics: Epic[];
  /** CSS for the viewer's shadow root. */
  styles: string;
  /** Lies over each page that shows, above its text and search hits. */
  PageLayer: ComponentType<PageLayerProps>;
  /** Hides what redactions cover, where a page shows without its markups. Fills its parent. */
  RedactionCover: ComponentType<RedactionCoverProps>;
  /** The page's text, of the same length, with blocks in place of what redactions cover. */
  coverText(state: ViewerState, page: PageRef, text: PageText): string;
  isRedacted(state: ViewerState, page: PageRef): boolean;
  /** Whether a redaction covers a part of the area, which is in world units. */
  coversPartOf(state: ViewerState, page: PageRef, area: Point[]): boolean;
  /** The texts that redactions by search cover in a document. */
  redactedTerms(store: ViewerStore, pid: string, signal: AbortSignal): Promise<string[]>;
  statusOf(state: ViewerState, pid: string): MarkupStatus;
  /** Loads a document's markups unless they are there. Rejects if they can't be loaded. */
  awaitMarkups(store: ViewerStore, pid: string): Promise<void>;
  /** Rendered once, for modals and shortcuts. */
  Host?: ComponentType;
  /** The controls and panes that a layout may name. */
  components: Record<string, ComponentType<LayoutComponentProps>>;
  /**
   * Reads a document's markups anew, and gives what an export burns into each page: the markups as they show now,
   * unsaved ones too, and every saved redaction. Waits for matches that are still being redacted. Rejects if that fails,
   * or if the markups can't be read.
   */
  markupsForExport(store: ViewerStore, pid: string): Promise<(page: PageLayerProps) => ExportedMarkups>;
}

export const loadedMarkupFeatures = new WeakMap<ViewerStore, MarkupFeatures>();

export function useMarkupFeatures(): MarkupFeatures | undefined {
  const store = useViewerStore();
  return useSelector(() => loadedMarkupFeatures.get(store));
}

/** Of a viewer without a markup service, all documents are ready to show. */
export function markupStatusOf(store: ViewerStore, pid: string): MarkupStatus {
  const state = store.getState();
  const { host, hasImportFailed } = markup.select(state);
  if (host === undefined) return "loaded";
  return loadedMarkupFeatures.get(store)?.statusOf(state, pid) ?? (hasImportFailed ? "failed" : "loading");
}

export function useMarkupStatus(pid: string): MarkupStatus {
  const store = useViewerStore();
  return useSelector(() => markupStatusOf(store, pid));
}

/** The markup modules, once they have loaded. Rejects if they can't be. A viewer without a markup service may lack them. */
export async function requireMarkupFeatures(store: ViewerStore): Promise<MarkupFeatures | undefined> {
  const { getState, dispatch, intl } = store;
  if (markup.select(getState()).host !== undefined && !loadedMarkupFeatures.has(store)) {
    dispatch(importMarkupModules());
    await until(store, (state) => loadedMarkupFeatures.has(store) || markup.select(state).hasImportFailed);
    if (!loadedMarkupFeatures.has(store)) throw new Error(intl.formatMessage("markupModulesFailure"));
  }
  return loadedMarkupFeatures.get(store);
}

/** The same, once the markups of a document are there too. */
export async function awaitMarkups(store: ViewerStore, pid: string): Promise<MarkupFeatures | undefined> {
  const features = await requireMarkupFeatures(store);
  await features?.awaitMarkups(store, pid);
  return features;
}
