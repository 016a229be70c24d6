/*
 * Renders the pages of a batch as a listbox of thumbnail buttons and reports the user's choice
 * through onPageSelect, while the selection itself stays with the caller. The strip starts with a
 * short run of thumbnails and adds the rest once the viewer's store no longer reports loading.
 * When the selection, the orientation or the completeness changes, an effect brings the selected
 * thumbnail into view. Clicks and keys change nothing here by themselves; the strip follows when
 * the new selectedPage comes back as a prop.
 */
import { createElement, type KeyboardEvent, memo, startTransition, useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { listStep } from "#base/keys";
import { getFocusedElement } from "#base/layers";
import type { DocumentNode, PageNode } from "#capture/library";
import { scrollToShow } from "../page/zoom.ts";
import { text } from "../services.ts";
import { isImageLoading, type ZRPageViewerComponent } from "../viewer/page-viewer.ts";

export interface FilmstripProps {
  elemId: string;
  viewer: ZRPageViewerComponent;
  documents: readonly DocumentNode[];
  selectedPage: PageNode | undefined;
  isVertical: boolean;
  onPageSelect(page: PageNode | undefined): void;
}

/** So many thumbnails show with the first page. The others follow when it has loaded, so that they don't delay it. */
const firstThumbnails = 8;

const documentSteps: Record<string, number> = { PageUp: -1, PageDown: 1 };

/** The thumbnails of all pages of a batch. Arrow keys step through pages, Page Up and Down through documents. */
export function ZRFilmstrip({
  elemId,
  viewer,
  documents,
  selectedPage,
  isVertical,
  onPageSelect,
}: FilmstripProps) {
  const list = useRef<HTMLDivElement>(null);
  const { pages } = viewer;
  const isLoading = useStore(viewer.store, isImageLoading);
  // Holds the array that was completed, not a flag. When the viewer brings another pages array,
  // the comparison below turns false in that same render and the strip falls back to the first
  // thumbnails without a reset.
  const [completePages, setCompletePages] = useState<typeof pages>();
  const isComplete = completePages === pages;
  useEffect(() => {
    // As a transition, the rendering of a long list can be interrupted by more urgent updates such
    // as a key press.
    if (!isLoading) startTransition(() => setCompletePages(pages));
  }, [isLoading, pages]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: they decide where the selected thumbnail is.
  useEffect(() => {
    const strip = list.current;
    const selected = strip?.querySelector<HTMLElement>("[aria-selected=true]");
    // A selected page beyond the first eight has no thumbnail until the strip is complete. The
    // effect then ends here and runs again when isComplete changes.
    if (!strip || !selected) return;
    // The focus follows the selection only if it is already in the strip, so paging from elsewhere
    // doesn't lose it. preventScroll leaves the scrolling to scrollTo below.
    if (strip.contains(getFocusedElement() ?? null)) selected.focus({ preventScroll: true });
    const { offsetLeft: left, offsetTop: top, offsetWidth: width, offsetHeight: height } = selected;
    strip.scrollTo(scrollToShow({ left, top, width, height }, strip));
  }, [selectedPage, isVertical, isComplete]);

  const _updateSelectionOnKeyDown = (event: KeyboardEvent) => {
    const [pageStep, documentStep] = [listStep(event.key), documentSteps[event.key]];
    // Returning before preventDefault leaves Alt combinations and keys without a step to others. A
    // handled key is swallowed even at the end of the batch, where no page follows.
    if (!selectedPage || event.altKey || !(pageStep || documentStep)) return;
    event.preventDefault();
    const documentIndex = documents.findIndex(({ uid }) => uid === selectedPage.parent?.uid);
    // Steps don't wrap: an index outside the list gives undefined, and the selection stays. Page
    // Up and Down land on a document's first page, so from page 3 of the second document Page Up
    // goes to page 1 of the first.
    const page = pageStep
      ? pages[pages.indexOf(selectedPage) + pageStep]
      : documents[documentIndex + (documentStep ?? 0)]?.children.get(0);
    if (page) onPageSelect(page);
  };

  return createElement(
    "zr-filmstrip",
    { "zr-ignore-element": "" },
    isVertical && <header>{text("filmstrip.count", pages.length)}</header>,
    <div
      ref={list}
      role="listbox"
      aria-label={text("filmstrip.label")}
      aria-orientation={isVertical ? "vertical" : "horizontal"}
      onKeyDown={_updateSelectionOnKeyDown}
    >
      {(isComplete ? pages : pages.slice(0, firstThumbnails)).map((page) => (
        <Thumbnail
          key={page.uid}
          {...{ elemId, page, isVertical, onPageSelect }}
          url={page.thumbnailUrl}
          isSelected={page === selectedPage}
          isTabStop={page === (selectedPage ?? pages[0])}
        />
      ))}
    </div>,
    !isVertical && <footer>{text("filmstrip.count", pages.length)}</footer>,
  );
}

type ThumbnailProps = Pick<FilmstripProps, "elemId" | "isVertical" | "onPageSelect"> & {
  page: PageNode;
  /**
   * Passed apart from the page because memo compares props by identity: a new thumbnail address on
   * the same page object would otherwise go unnoticed.
   */
  url: string;
  isSelected: boolean;
  /**
   * One thumbnail takes part in the Tab order, the selected one or else the first, and the arrow
   * keys do the rest.
   */
  isTabStop: boolean;
};

/**
 * With isSelected and isTabStop as booleans, a new selection renders just the thumbnails whose
 * flags change. This holds as long as the caller passes the same onPageSelect function each time.
 */
const Thumbnail = memo((props: ThumbnailProps) => {
  const { elemId, page, url, isSelected, isTabStop, isVertical, onPageSelect } = props;
  const typeName = page.classifyResults?.documentTypeName ?? "";
  // Page ids count from zero, so id 0 shows as 1, and so does a page without an id. Number 1 is
  // also the one that shows the document title.
  const number = (page.id ?? 0) + 1;
  return (
    <button
      type="button"
      role="option"
      id={`${elemId}-thumbnail-container-${page.uid}`}
      className={`zr-thumbnail zr-thumbnail-${isVertical ? "vertical" : "horizontal"}`}
      aria-label={text("filmstrip.page", typeName, number)}
      aria-selected={isSelected}
      tabIndex={isTabStop ? 0 : -1}
      onClick={() => onPageSelect(page)}
    >
      <span id={`${elemId}-document-title-${page.uid}`} className="zr-document-title" title={typeName}>
        {number === 1 && typeName}
      </span>
      <span className="zr-thumbnail-sheet">
        {url && <img src={url} alt="" loading="lazy" decoding="async" />}
      </span>{" "}
      {text("filmstrip.number", number)}
    </button>
  );
});
