import type { ComponentType } from "react";
import type { Matrix } from "#base/matrix";
import type { PageRef, PageText, Size, WorldBox } from "#viewer/services";
import type { Epic, LayoutComponent, Slice, ViewerState, ViewerStore } from "#viewer/store";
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
  /** Loads a document's markups unless they are there. Resolves to whether they are. */
  awaitMarkups(store: ViewerStore, pid: string): Promise<boolean>;
  /** Rendered once, for modals and shortcuts. */
  Host?: ComponentType;
  /** The controls and panes that a layout may name. */
  components: Record<string, ComponentType<LayoutComponentProps>>;
  /** What an export burns into a page: its markups as they show now, unsaved ones too. */
  exportPage(store: ViewerStore, page: PageLayerProps): ExportedMarkups | Promise<ExportedMarkups>;
}

export const loadedMarkupFeatures = new WeakMap<ViewerStore, MarkupFeatures>();

export function useMarkupFeatures(): MarkupFeatures | undefined {
  const store = useViewerStore();
  return useSelector(() => loadedMarkupFeatures.get(store));
}
