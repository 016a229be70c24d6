import { type CSSProperties, useEffect, useMemo, useRef } from "react";
import { useShallow } from "zustand/react/shallow";
import { type PageRef, pageKey, rotatedSize, type Size } from "#viewer/services";
import {
  content,
  goToPage,
  pageBoxOf,
  rotationOf,
  selectCurrentPosition,
  selectPageList,
  selectPageRotation,
  selectPublication,
  ui,
} from "#viewer/store";
import {
  Button,
  SidebarPanel,
  useDispatch,
  useElementRect,
  useIntl,
  useMarkupFeatures,
  useMarkupStatus,
  useSelector,
  useViewerStore,
  VirtualList,
} from "#viewer/ui";
import { PageStatus } from "./page-status.tsx";
import { ThumbnailImage } from "./thumbnail-image.tsx";
import {
  addRequest,
  isSettled,
  removeRequest,
  removeThumbnail,
  selectThumbnail,
  setRatio,
  setScrollData,
  setThumbnail,
  thumbnails,
} from "./thumbnails.ts";

/** Pixels: beside a thumbnail, and above and below it with its number. */
const [sideMargin, rowMargin] = [56, 40];
const largestThumbnail = 220;

export function PagesPanel() {
  return (
    <SidebarPanel title={useIntl().formatMessage("PagesPanel.title")}>
      <ThumbnailList />
    </SidebarPanel>
  );
}

/** All pages as thumbnails. The current page is the selected one. */
export function ThumbnailList() {
  const intl = useIntl();
  const dispatch = useDispatch();
  const frame = useRef<HTMLDivElement>(null);
  const { width } = useElementRect(frame);
  const { byPid, pageList } = useSelector(content.select);
  const position = useSelector(selectCurrentPosition);
  const held = useSelector((state) => thumbnails.select(state).byPid);
  const rotations = useSelector(
    useShallow((state) => ({
      rotation: ui.select(state).rotation,
      pageRotations: ui.select(state).pageRotations,
    })),
  );
  const sizes = useMemo(() => {
    const longest = Math.max(0, Math.min(width - sideMargin, largestThumbnail));
    return pageList.map(({ pid, index }): Size => {
      const ratio = byPid[pid]?.pageBoxes[index] ? undefined : held[pid]?.byIndex[index]?.ratio;
      const box = ratio ? { llx: 0, lly: 0, urx: 1, ury: ratio } : pageBoxOf(byPid[pid], index);
      const { width, height } = rotatedSize(box);
      return rotatedSize(box, rotationOf(rotations, { pid, index }), longest / Math.max(width, height));
    });
  }, [width, pageList, byPid, held, rotations]);
  const heights = useMemo(
    () => (width > 0 ? sizes.map(({ height }) => Math.round(height) + rowMargin) : []),
    [sizes, width],
  );
  return (
    <div ref={frame} className="qv-ny-flexColumn qv-ny-flexExpandable">
      <VirtualList
        label={intl.formatMessage("PagesPanel.title")}
        testId="pages-panel-list"
        heights={heights}
        selectedIndex={position}
        onSelect={(selected) => dispatch(goToPage({ position: selected, scroll: true }))}
        onScroll={(scrollTop) => dispatch(setScrollData({ data: { scrollTop } }))}
        renderRow={(row) => (
          <div className="qv-ny-thumbnail-row">
            <PageThumbnail
              pageIndex={row}
              imageWidth={sizes[row]?.width ?? 0}
              imageHeight={sizes[row]?.height ?? 0}
            />
            <span>{row + 1}</span>
          </div>
        )}
      />
    </div>
  );
}

interface PageThumbnailProps {
  /** The position in the page list. */
  pageIndex: number;
  imageWidth: number;
  imageHeight: number;
  imgStyle?: CSSProperties;
}

/** Asks for its picture while it shows. When it goes, it takes back a waiting request and forgets a failure. */
export function PageThumbnail({ pageIndex, imageWidth, imageHeight, imgStyle }: PageThumbnailProps) {
  const { dispatch, getState } = useViewerStore();
  const intl = useIntl();
  const page: PageRef = useSelector((state) => selectPageList(state)[pageIndex]) ?? { pid: "", index: 0 };
  const { pid, index } = page;
  const { url, failure } = useSelector((state) => selectThumbnail(state, page)) ?? {};
  const rotation = useSelector((state) => selectPageRotation(state, page));
  const publication = useSelector((state) => selectPublication(state, pid));
  const isAvailable =
    publication?.isClientSide || index < (publication?.artifacts.thumbnails?.pageValues.length ?? 0);
  const isMissing = isAvailable && !isSettled({ url, failure });
  const isQueued = useSelector((state) => pageKey(page) in thumbnails.select(state).requests);
  useEffect(() => {
    // A load leaves the queue just before it stores its picture.
    if (isMissing && !isQueued && !isSettled(selectThumbnail(getState(), { pid, index })))
      dispatch(addRequest({ pid, index }));
  }, [isMissing, isQueued, pid, index, dispatch, getState]);
  useEffect(
    () => () => {
      const request = thumbnails.select(getState()).requests[pageKey({ pid, index })];
      if (request && !request.pending) dispatch(removeRequest({ pid, index }));
      if (selectThumbnail(getState(), { pid, index })?.failure !== undefined)
        dispatch(removeThumbnail({ pid, index }));
    },
    [pid, index, dispatch, getState],
  );

  const { RedactionCover } = useMarkupFeatures() ?? {};
  const [width, height] = rotation % 180 === 0 ? [imageWidth, imageHeight] : [imageHeight, imageWidth];
  const markupStatus = useMarkupStatus(pid);
  const hasFailed =
    failure !== undefined || markupStatus === "failed" || (publication?.status === "Failed" && !isAvailable);
  return (
    <div className="qv-ny-thumbnail" data-print-note="" style={{ width: imageWidth, height: imageHeight }}>
      {url && markupStatus === "loaded" ? (
        <>
          <ThumbnailImage
            key={url}
            url={url}
            style={{ width, height, rotate: `${rotation}deg`, ...imgStyle }}
            onLoad={(ratio) => publication?.pageBoxes[index] ?? dispatch(setRatio({ pid, index, ratio }))}
            onError={() =>
              dispatch(setThumbnail({ pid, index, data: { failure: "The image can't be decoded" } }))
            }
          />
          {RedactionCover && <RedactionCover pid={pid} index={index} rotation={rotation} />}
        </>
      ) : hasFailed ? (
        <PageStatus status={{ issueType: "pageError" }}>
          {failure !== undefined && (
            <Button primary={false} onClick={() => dispatch(removeThumbnail({ pid, index }))}>
              {intl.formatMessage("StatusIndicator.retry")}
            </Button>
          )}
        </PageStatus>
      ) : (
        <div className="thumbnail-shimmer" data-testid="thumbnail-loading" />
      )}
    </div>
  );
}
