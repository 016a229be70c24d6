import {
  type ComponentType,
  type MouseEvent,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { useShallow } from "zustand/react/shallow";
import { isSameJson } from "#base/json";
import {
  deviceRectOf,
  type PageRef,
  pageKey,
  type Rect,
  rotatedSize,
  type Size,
  type WorldBox,
  worldToDevice,
} from "#viewer/services";
import { content, pageBoxOf, rotationOf, setScale, ui } from "#viewer/store";
import { type PageLayerProps, useIntl, useSelector, useShadowRoot, useViewerStore } from "#viewer/ui";
import { layoutPages, type PageLayout, type PageSlot } from "./page-layout.ts";
import { showPages } from "./page-loading.ts";
import { PageView } from "./page-view.tsx";
import { type PageRange, Scroller } from "./scroller.ts";
import { paper, useTextSelection } from "./text-selection.ts";
import { attachViewGestures } from "./view-gestures.ts";

/** Shows further pages with each page of the page list. */
export interface PageArrangement {
  /** The pages of a row. Undefined leaves a place empty. */
  pagesOf(page: PageRef): (PageRef | undefined)[];
  /** They lie on each other, not side by side. */
  isOverlaid: boolean;
  /** Lies over each page, in place of the markups. */
  Layer?: ComponentType<PageLayerProps>;
}

const singlePages: PageArrangement = { pagesOf: (page) => [page], isOverlaid: false };

/** World units between the pages of a row. */
const columnGap = 12;
/** Milliseconds. Pages that pass by faster aren't asked for, and neither is each step of a zoom. */
const settleTime = 60;

/** One page of the list with those that show beside it or on it, in world units. */
interface PageRow extends PageSlot {
  page: PageRef;
  box: WorldBox;
  cells: { page: PageRef | undefined; left: number }[];
}

function arrangeRow(
  page: PageRef,
  { pagesOf, isOverlaid }: PageArrangement,
  rotation: number,
  boxOf: (page: PageRef) => WorldBox,
): PageRow {
  let [width, height] = [0, 0];
  const cells = pagesOf(page).map((shown, column) => {
    const size = rotatedSize(boxOf(shown ?? page), rotation);
    const left = isOverlaid || column === 0 ? 0 : width + columnGap;
    [width, height] = [Math.max(width, left + size.width), Math.max(height, size.height)];
    return { page: shown, left };
  });
  return { page, box: boxOf(page), cells, width, height, rotation };
}

const pagesOfRow = ({ cells }: PageRow): PageRef[] => cells.flatMap(({ page }) => page ?? []);

/** Browsers keep a selection when what is pressed can't be selected. */
function deselect({ button, shiftKey, target }: MouseEvent): void {
  if (button === 0 && !shiftKey && (target as Element).matches(paper)) getSelection()?.removeAllRanges();
}

/** The scrolling list of pages. Only those in and near the viewport exist. */
export function PagesView({ arrangement = singlePages }: { arrangement?: PageArrangement }) {
  const store = useViewerStore();
  const intl = useIntl();
  const view = useId();
  const { byPid, pageList } = useSelector(content.select);
  const { scaleSetting, fittedPage, rotation, pageRotations, destination, pointerMode } = useSelector(
    useShallow((state) => {
      const { scaleSetting, fittedPage, rotation, pageRotations, destination, pointerMode } =
        ui.select(state);
      return { scaleSetting, fittedPage, rotation, pageRotations, destination, pointerMode };
    }),
  );
  const { shadowHost } = useShadowRoot();
  const element = useRef<HTMLDivElement>(null);
  const allPages = useRef<HTMLDivElement>(null);
  const [scroller, setScroller] = useState<Scroller>();
  const [viewport, setViewport] = useState<Size>();
  const [range, setRange] = useState<PageRange>();
  const [band, onBand] = useState<Rect>();

  const rows = useMemo(() => {
    const boxOf = ({ pid, index }: PageRef) => pageBoxOf(byPid[pid], index);
    return pageList.map((page) =>
      arrangeRow(page, arrangement, rotationOf({ rotation, pageRotations }, page), boxOf),
    );
  }, [pageList, byPid, rotation, pageRotations, arrangement]);
  const held = useTextSelection(allPages, () => rows.map(pagesOfRow));
  /** The positions of the rows that exist, in their order. */
  const present = useMemo(() => {
    if (!range) return [];
    const near = Array.from({ length: range.last + 1 - range.first }, (_, offset) => range.first + offset);
    return [...new Set([...near, ...held])].sort((one, other) => one - other);
  }, [range, held]);
  const layout = useMemo(
    () => viewport && layoutPages(viewport, rows, scaleSetting, fittedPage),
    [viewport, rows, scaleSetting, fittedPage],
  );

  useLayoutEffect(() => {
    const container = element.current;
    if (!container) return;
    const connection = new AbortController();
    const created = new Scroller(container, store, (next) =>
      setRange((known) => (isSameJson(known, next) ? known : next)),
    );
    const measure = () =>
      container.clientHeight > 0 &&
      setViewport({ width: container.clientWidth, height: container.clientHeight });
    const observer = new ResizeObserver(measure);
    observer.observe(container);
    measure();
    attachViewGestures({ element: container, store, scroller: created, onBand }, connection.signal);
    setScroller(created);
    // So a host that focuses the viewer's element before it opens a document gives the pages the keys.
    if (shadowHost && shadowHost.parentElement === document.activeElement) container.focus();
    return () => {
      connection.abort();
      observer.disconnect();
      store.dispatch(showPages({ view, pages: [], scale: 1 }));
    };
  }, [store, view, shadowHost]);

  useLayoutEffect(() => {
    if (!layout || !viewport) return;
    scroller?.setLayout(layout, viewport);
    store.dispatch(setScale({ scale: layout.scale }));
  }, [scroller, layout, viewport, store]);

  const reveal = useEffectEvent(({ position, quad }: NonNullable<typeof destination>) => {
    const row = rows[position];
    const place =
      row && layout && quad && deviceRectOf(quad, worldToDevice(row.box, layout.scale, row.rotation));
    scroller?.reveal(position, place);
  });
  useLayoutEffect(() => {
    if (destination) reveal(destination);
  }, [destination]);

  const lastRequest = useRef(0);
  useEffect(() => {
    if (!range || !layout) return;
    const urgent = rows.slice(range.firstVisible, range.last + 1);
    const others = present.flatMap((position) => rows[position] ?? []);
    const pages = [...new Set([...urgent, ...others])].flatMap(pagesOfRow);
    const request = () => store.dispatch(showPages({ view, pages, scale: layout.scale * devicePixelRatio }));
    const isMoving = performance.now() - lastRequest.current < settleTime;
    lastRequest.current = performance.now();
    if (!isMoving) return request();
    const timer = setTimeout(request, settleTime);
    return () => clearTimeout(timer);
  }, [range, present, layout, rows, store, view]);

  function renderRow(row: PageRow, position: number, { pages, scale }: PageLayout) {
    const { left, top, width, height } = pages[position] ?? {};
    return (
      <div
        key={pageKey(row.page)}
        className="qv-ny-page-row"
        data-position={position}
        style={{ left, top, width, height }}
      >
        {row.cells.map(({ page, left }, column) =>
          page ? (
            <PageView
              key={page.pid}
              {...page}
              left={left * scale}
              scale={scale}
              rotation={row.rotation}
              overlay={arrangement.isOverlaid ? column : undefined}
              Layer={arrangement.Layer}
            />
          ) : null,
        )}
      </div>
    );
  }

  return (
    <>
      <div
        ref={element}
        className="qv-ny-pages"
        role="document"
        aria-label={intl.formatMessage("PagesView.ariaLabel")}
        data-pointer-mode={pointerMode}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keyboard
        tabIndex={0}
        onMouseDown={deselect}
        onScroll={() => scroller?.onScroll()}
        onAnimationStart={({ target, currentTarget }) => target === currentTarget && scroller?.restore()}
      >
        <div
          ref={allPages}
          className="qv-ny-all-pages"
          style={{ width: layout?.width, height: layout?.height }}
        >
          {layout && present.map((position) => rows[position] && renderRow(rows[position], position, layout))}
        </div>
      </div>
      {band && <div className="qv-ny-zoom-band" style={band} />}
    </>
  );
}
