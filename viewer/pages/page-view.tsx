import { type ComponentType, memo, useMemo, useState } from "react";
import { compose, invert, toTransform } from "#base/matrix";
import {
  deviceRectOf,
  type PageRef,
  pageKey,
  rotatedSize,
  type WorldBox,
  worldToDevice,
} from "#viewer/services";
import {
  type SearchHit,
  search,
  selectPage,
  selectPageBox,
  selectPagePosition,
  svg,
  unloadPages,
} from "#viewer/store";
import {
  awaitMarkups,
  Button,
  type PageLayerProps,
  useMarkupFeatures,
  useMarkupStatus,
  useSelector,
  useViewerStore,
} from "#viewer/ui";
import { PagePicture } from "./page-picture.tsx";
import { PageStatus } from "./page-status.tsx";
import { SvgPage } from "./svg-page.tsx";
import { TextLayer } from "./text-layer.tsx";

interface PageViewProps extends PageRef {
  left: number;
  scale: number;
  rotation: number;
  /** Which of several pages that lie on each other this is. */
  overlay?: number;
  Layer?: ComponentType<PageLayerProps>;
}

export function layerPropsOf(
  page: PageRef,
  world: WorldBox,
  scale = 1,
  rotation = 0,
  backgroundColor = "#ffffff",
): PageLayerProps {
  const worldToDeviceMatrix = worldToDevice(world, scale, rotation);
  return {
    ...page,
    ...rotatedSize(world, rotation, scale),
    world,
    worldToDeviceMatrix,
    scale,
    rotation,
    backgroundColor,
  };
}

/** One page: its drawing, its text for selecting, its search hits and its markups. */
export const PageView = memo(function PageView({
  pid,
  index,
  left,
  scale,
  rotation,
  overlay,
  Layer,
}: PageViewProps) {
  const store = useViewerStore();
  const { dispatch, intl } = store;
  const markupStatus = useMarkupStatus(pid);
  const position = useSelector((state) => selectPagePosition(state, { pid, index }));
  const world = useSelector((state) => selectPageBox(state, { pid, index }));
  const record = useSelector((state) => selectPage(state, { pid, index }));
  const backgroundColor = useSelector((state) => svg.select(state).stylesByPid[pid]?.backgroundColor);
  const { PageLayer: MarkupLayer, RedactionCover, coverText } = useMarkupFeatures() ?? {};
  const shownText = useSelector((state) => {
    if (!record?.text) return "";
    return coverText?.(state, { pid, index }, record.text) ?? record.text.text;
  });
  const showsMarkups = !Layer && overlay === undefined;
  const layer = useMemo(
    () => layerPropsOf({ pid, index }, world, scale, rotation, backgroundColor),
    [pid, index, world, scale, rotation, backgroundColor],
  );
  const { width, height, worldToDeviceMatrix } = layer;
  const picture = record?.fullcolor?.picture;
  const [damagedPicture, setDamagedPicture] = useState<typeof picture>();
  const isDamaged = picture !== undefined && picture === damagedPicture;
  /** Places an element that shows the page upright, at `ownScale`. */
  const placement = (ownScale: number) => ({
    ...rotatedSize(world, 0, ownScale),
    transform: toTransform(compose(worldToDeviceMatrix, invert(worldToDevice(world, ownScale, 0)))),
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a page is no group of fields
    <div
      role="group"
      className="qv-ny-page"
      aria-label={intl.formatMessage("PageView.ariaLabel", { page: position + 1 })}
      data-page-index={index}
      data-overlay={overlay}
      data-print-note={intl.formatMessage("PageView.exportToPrint")}
      style={{ left, width, height }}
    >
      {markupStatus === "failed" ? (
        <PageStatus status={{ issueType: "markupError" }}>
          {/* A failure is reported where it occurs. */}
          <Button primary={false} onClick={() => awaitMarkups(store, pid).catch(() => {})}>
            {intl.formatMessage("StatusIndicator.retry")}
          </Button>
        </PageStatus>
      ) : markupStatus === "loading" ? (
        <PageStatus status={{ issueType: "pageLoading" }} />
      ) : record?.fullcolor && !isDamaged ? (
        <>
          <SvgPage
            pid={pid}
            index={index}
            scale={scale}
            text={record.fullcolor.svg}
            hotspots={record.hotspots}
            style={placement(scale)}
          >
            {picture && (
              <PagePicture
                picture={picture}
                pixels={Math.ceil(rotatedSize(world).width * scale * devicePixelRatio)}
                onError={() => setDamagedPicture(picture)}
              />
            )}
          </SvgPage>
          {record.text && (
            <div className="qv-ny-text-layer" style={placement(1)}>
              <TextLayer text={record.text} shownText={shownText} world={world} />
            </div>
          )}
          <SearchHighlights {...layer} />
          {showsMarkups
            ? MarkupLayer && <MarkupLayer {...layer} />
            : RedactionCover && <RedactionCover pid={pid} index={index} rotation={rotation} />}
          {Layer && <Layer {...layer} />}
        </>
      ) : isDamaged || record?.failure !== undefined ? (
        <PageStatus status={{ issueType: "pageError" }}>
          <Button
            primary={false}
            onClick={() => dispatch(unloadPages({ pageKeys: [pageKey({ pid, index })] }))}
          >
            {intl.formatMessage("StatusIndicator.retry")}
          </Button>
        </PageStatus>
      ) : (
        <PageStatus status={{ issueType: "pageLoading" }} />
      )}
    </div>
  );
});

const hitStyles = {
  emphasized: { fill: "var(--hit-emphasized-fill)", strokeWidth: 2, stroke: "var(--hit-outline)" },
  selected: { fill: "var(--hit-selected-fill)", stroke: "var(--hit-selected-outline)" },
  other: { fill: "var(--hit-fill)", strokeWidth: 1, stroke: "var(--hit-outline)", strokeDasharray: "4 4" },
};

function SearchHighlights({ pid, index, worldToDeviceMatrix }: PageLayerProps) {
  const { byPid, selectedHit, emphasizedHit } = useSelector(search.select);
  const hits = new Set<SearchHit>(byPid[pid]?.byPage?.[index]);
  if (selectedHit?.pid === pid && selectedHit.pageIndex === index) hits.add(selectedHit);
  if (hits.size === 0) return null;
  return (
    <svg className="qv-ny-page-marks" aria-hidden>
      {[...hits].flatMap(({ uuid, highlights }) => {
        const kind =
          uuid === emphasizedHit ? "emphasized" : uuid === selectedHit?.uuid ? "selected" : "other";
        const grow = kind === "emphasized" ? 1 : 0;
        return highlights.map((quad, position) => {
          const { left, top, width, height } = deviceRectOf(quad, worldToDeviceMatrix);
          const id = `${uuid}-${position}`;
          const place = {
            x: left - 2 * grow,
            y: top - 2 * grow,
            width: width + 3 * grow,
            height: height + 4 * grow,
          };
          return <rect key={id} id={id} data-hit={kind} {...place} rx={5} ry={5} style={hitStyles[kind]} />;
        });
      })}
    </svg>
  );
}
