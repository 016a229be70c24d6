/*
 * Draws the page viewer for its three uses, review, viewing and editing, with cropping as a mode
 * on top. The components subscribe to the viewer's store and that of its controls, and user
 * actions go back through the viewer's methods, whose state changes cause the next render. The
 * picture is loaded first; its natural size then lets the field overlay or the crop frame appear
 * above it. Keys and scrolling are handled on the zoom container, which is kept across page
 * changes.
 */
import { createElement, type KeyboardEvent, useCallback, useLayoutEffect, useRef } from "react";
import { useStore } from "zustand";
import { getFocusedElement } from "#base/layers";
import { isSameChord, ZRButtonComponent, ZRIcon } from "#capture/library";
import type { Rectangle } from "../api/input.ts";
import type { Borders } from "../editing/crop-box.ts";
import { CropSizeFields, ZRCropOverlayComponent } from "../editing/crop-overlay.tsx";
import { OverlayView, type Picking } from "../overlay/overlay-view.tsx";
import type { Size } from "../page/coordinates.ts";
import { scrollToShow } from "../page/zoom.ts";
import { libraryText, text } from "../services.ts";
import { ZRToolbar } from "../toolbar/toolbar.tsx";
import { isImageLoading, type ZRPageViewerComponent } from "./page-viewer.ts";
import { viewerControls } from "./toolbar-items.ts";
import { ZoomContainer } from "./zoom-container.tsx";

export interface PageViewerViewProps {
  elemId: string;
  viewer: ZRPageViewerComponent;
}

export function PageViewerView({ elemId, viewer, notice }: PageViewerViewProps & { notice?: string }) {
  // Subscribes to the whole state, so each change renders the title anew too, although `titleOf`
  // reads from the viewer directly.
  const state = useStore(viewer.store);
  const { type, disableControls, picking } = state;
  const controls = useStore(viewer.controls.store);
  const uploading = disableControls || isImageLoading(state);
  return createElement(
    "zr-widget-pageviewer",
    { id: elemId, class: type === "View" ? "zr-pagepreview" : undefined },
    <div className={`zr-pageviwer-container zr-pageviewer-${type.toLowerCase()}`} aria-busy={uploading}>
      <div className="zr-controlbar">
        <span className="zr-controlbar-title">
          {titleOf(viewer)}
          {picking && <SelectedFieldName {...picking} />}
        </span>
        <ZRToolbar
          elemId={`${elemId}-controlbar`}
          label={text("viewer.toolbar")}
          items={viewerControls(viewer, controls)}
          minimumItems={4}
          iconsOnly
          onClick={viewer.controls.run}
        />
        {type === "Review" && <output className="zr-controlbar-notice">{notice}</output>}
      </div>
      <PageBody elemId={elemId} viewer={viewer} />
      {type !== "Review" && <NavigationBar viewer={viewer} />}
      {uploading && <div className="zr-busy zr-spinner" role="progressbar" aria-label={text("loading")} />}
    </div>,
  );
}

/** An empty field has no box, so only its name shows where a pick will go. */
function SelectedFieldName({ overlay }: Picking) {
  // The selector ignores the state it is given and reads the overlay's own property. The store
  // only prompts the check, and a new render follows when another selection is found.
  const selected = useStore(overlay.store, () => overlay.selected);
  if (!selected) return null;
  const { label, field, valueIndex } = selected;
  // The host's fields say their names themselves.
  const isPicking = getFocusedElement()?.closest("zr-widget-pageviewer");
  // The text is announced only while the focus is in the viewer. For an array the row is counted
  // from 1, so `valueIndex` 2 shows as 3.
  return (
    <span aria-live={isPicking ? "polite" : "off"}>
      {" · "}
      {field.isArray ? text("viewer.cell", label, valueIndex + 1) : label}
    </span>
  );
}

/** The zoom container stays while pages come and go, so that it keeps the focus. */
function PageBody({ elemId, viewer }: PageViewerViewProps) {
  // Without natural dimensions the picture is in the DOM but hidden, so that it can load and
  // report its size. The overlay and the crop frame wait for that size. `imageKey` goes along with
  // the report, which ties it to the picture it came from.
  const {
    imageKey,
    pageUrl,
    naturalImageDimensions: natural,
    isDamaged,
    cropBorders,
    picking,
    type,
  } = useStore(viewer.store);
  const zoom = useStore(viewer.controls.store, (controls) => controls.zoom);
  const container = useRef<HTMLDivElement>(null);
  const onZoom = useCallback((percent: number) => viewer.controls.updateZoom(percent), [viewer]);
  const resetUIFocus = () => container.current?.focus({ preventScroll: true });
  // Starting to edit or to crop replaces the toolbar, and with it the button that had the focus.
  const mode = cropBorders ? "Crop" : type;
  // When the focused button is removed, the browser leaves the focus on the body. Only then does
  // the container take it, so a field of the host that has the focus keeps it. A layout effect
  // runs after the DOM has changed, when this can be seen.
  useLayoutEffect(() => {
    if (mode !== "Review" && document.activeElement === document.body)
      container.current?.focus({ preventScroll: true });
  }, [mode]);
  // Takes a rectangle in window coordinates. It depends on nothing but the ref, so the overlay
  // gets the same function at each render.
  const onScrollToRectangle = useCallback(({ left, top, width, height }: Rectangle) => {
    const view = container.current;
    if (!view) return;
    const origin = view.getBoundingClientRect();
    // Converts to the scrolled content: with the view beginning at 200 and scrolled by 100, a left
    // edge at 250 becomes 250 - 200 + 100 = 150.
    const inContent = { left: left - origin.left + view.scrollLeft, top: top - origin.top + view.scrollTop };
    // A rectangle without width passes -1 as its left edge, which makes `scrollToShow` keep the
    // horizontal position.
    view.scrollTo(scrollToShow({ ...inContent, left: width > 0 ? inContent.left : -1, width, height }, view));
  }, []);
  const onKeyDown = (event: KeyboardEvent) => {
    // Keys pressed in something inside the container bubble up to here and are left to that
    // element. Combinations with the meta key stay with the browser.
    if (event.target !== event.currentTarget || event.metaKey) return;
    const definition = picking?.keyboard.keyMap.find(({ keyDesc }) => isSameChord(keyDesc, event));
    // A command that is missing or returns a falsy value hasn't used the key, so the browser's own
    // reaction, such as scrolling, still takes place.
    if (!definition?.actionDownCommand?.(event.nativeEvent)) return;
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <div className={`zr-pageviewer-body zr-view-${viewer.displayPage?.fileType}`}>
      <ZoomContainer
        ref={container}
        className={`zr-pageview-zoom-container ${type === "Review" ? "zr-pointer-class" : "zr-default-cursor"}`}
        role="application"
        tabIndex={0}
        aria-label={text("viewer.page")}
        aria-description={picking && text("viewer.keys")}
        naturalImageDimensions={natural}
        {...{ zoom, onZoom, onKeyDown }}
      >
        {(shown) => (
          <>
            {pageUrl && (
              // A new element for each picture, so that the load of an earlier one can't show.
              <img
                key={imageKey}
                className={natural ? "zr-pageview-image" : "zr-pageview-image zr-hidden"}
                src={pageUrl}
                alt=""
                draggable={false}
                onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
                  viewer.onImageLoad(imageKey, { width, height })
                }
                onError={() => viewer.onImageLoad(imageKey, undefined)}
              />
            )}
            {natural && picking && (
              <OverlayView
                {...{ elemId, picking, resetUIFocus }}
                naturalImageDimensions={natural}
                onFieldPositionChange={onScrollToRectangle}
              />
            )}
            {natural && cropBorders && (
              <ZRCropOverlayComponent
                {...cropProps(viewer, cropBorders, natural)}
                shown={shown}
                autoCrop={viewer.autoCrop}
              />
            )}
          </>
        )}
      </ZoomContainer>
      {(!pageUrl || isDamaged) && (
        <p className="zr-unsupported" role="alert">
          {libraryText("pageviewer.preview.file.unsupported")}
        </p>
      )}
      {picking && <p className="zr-key-hints">{text("viewer.keys")}</p>}
    </div>
  );
}

/**
 * Shared by the crop frame and the size fields, so both show the same borders and a change in one
 * appears in the other.
 */
const cropProps = (viewer: ZRPageViewerComponent, borders: Borders, naturalImageDimensions: Size) => ({
  borders,
  naturalImageDimensions,
  // `setState` merges, so the rest of the viewer's state is kept.
  onCropChange: (cropBorders: Borders) => viewer.store.setState({ cropBorders }),
});

/**
 * The buttons depend on the mode. Viewing has only the primary button, which closes; editing adds
 * the back arrow and "cancel"; cropping has "cancel" but no arrow, and its primary button applies
 * the crop. The same two methods, `accept` and `cancel`, serve all modes.
 */
function NavigationBar({ viewer }: Pick<PageViewerViewProps, "viewer">) {
  const {
    type,
    index,
    cropBorders,
    naturalImageDimensions: natural,
    disableControls,
  } = useStore(viewer.store);
  const count = viewer.pages.length;
  const isEditing = type === "Edit" || cropBorders !== undefined;
  // Cropping comes first, as it can happen during editing. With a single page the page index and
  // the crop hint are left out, but the hint for editing is shown.
  const instruction = cropBorders ? "crop.info" : type === "Edit" ? "edit.info" : "page.index";
  // Every text gets the page number and the count, whether it uses them or not. `index` starts at
  // 0, so the first page shows as 1.
  const label = (key: string) =>
    libraryText(`pageviewer.navbar.${key}`, (index + 1).toLocaleString(), count.toLocaleString());
  return (
    <div className="zr-navbar">
      {isEditing && !cropBorders && (
        <ZRButtonComponent
          type="toolbar"
          title={label("backarrow")}
          aria-label={label("backarrow")}
          onClick={viewer.cancel}
        >
          <ZRIcon name="back" />
        </ZRButtonComponent>
      )}
      <span className="zr-navbar-instruction">
        {(count > 1 || instruction === "edit.info") && label(instruction)}
      </span>
      {cropBorders && natural && !viewer.autoCrop && (
        <CropSizeFields {...cropProps(viewer, cropBorders, natural)} />
      )}
      <ZRButtonComponent kind="primary" disabled={disableControls} onClick={viewer.accept}>
        {cropBorders ? text("command.crop") : label(isEditing ? "save" : "close")}
      </ZRButtonComponent>
      {isEditing && (
        <ZRButtonComponent kind="secondary" onClick={viewer.cancel}>
          {label("cancel")}
        </ZRButtonComponent>
      )}
    </div>
  );
}

function titleOf({ state: { type, cropBorders }, pages, displayPage }: ZRPageViewerComponent): string {
  const page = displayPage?.page;
  // In a review the number is the page's place in its document, taken from its `id`, which counts
  // from 0. The other titles give the number of pages in the viewer.
  if (type === "Review")
    return libraryText("pageviewer.navbar.page.index", (page?.id ?? 0) + 1, page?.parent?.children.length);
  // The key is put together from mode and number: cropping with three pages gives
  // "pageviewer.crop.multi.title".
  const subject = cropBorders ? "crop" : type === "Edit" ? "edit" : "preview";
  return libraryText(`pageviewer.${subject}.${pages.length > 1 ? "multi" : "single"}.title`, pages.length);
}
