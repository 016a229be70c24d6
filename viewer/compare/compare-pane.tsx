/*
 * Shows the viewer's pages, and during a comparison arranges two documents in them with their
 * changes marked. `ComparePane` reads the comparison from the store and gives `PageContainer` an
 * arrangement, which says what pages share a row and draws `ChangeMarks` over each. In text mode
 * `ChangeList` stands beside them. The list and the marks don't talk to each other: both read the
 * same changes and selected position from the store, so choosing a row also highlights its marks.
 */
import { CaretDownIcon, CaretUpIcon, EqualsIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { type PageArrangement, PageContainer } from "#viewer/pages";
import { deviceRectOf } from "#viewer/services";
import { goToPage, selectPagePosition, selectPublication } from "#viewer/store";
import {
  EmptyState,
  IconButton,
  type PageLayerProps,
  Spinner,
  Stylesheet,
  useIntl,
  useSelector,
  useViewerStore,
  VirtualList,
} from "#viewer/ui";
import styles from "./compare.css?inline";
import { compare, selectChange } from "./comparison.ts";

/**
 * The order follows the comparison's `pids`: the first document is the removed side, the second
 * the added one. The legend pairs names with colors by this position.
 */
const sides = ["removed", "added"] as const;
const changeHeight = 68;

/** The page container. During a comparison it shows both documents: side by side, or on each other in two colors. */
export function ComparePane() {
  const intl = useIntl();
  const comparison = useSelector((state) => compare.select(state).comparison);
  // The selector builds a new array each time. The shallow comparison keeps the old one while its
  // documents are the same, which also keeps the memoized arrangement below.
  const documents = useSelector(
    useShallow((state) => comparison?.pids.map((pid) => selectPublication(state, pid)) ?? []),
  );
  const arrangement = useMemo(
    (): PageArrangement | undefined =>
      comparison && {
        pagesOf: ({ index }) =>
          documents.map((shown) => {
            // `firstRow` shifts a document down against the other. With a first row of 2 and 3
            // pages, row 4 shows its page 2, while rows 1 and 5 get `undefined`, which keeps the
            // other document in its own place.
            const own = index - (shown?.firstRow ?? 0);
            return shown && own >= 0 && own < shown.pageCount ? { pid: shown.id, index: own } : undefined;
          }),
        isOverlaid: comparison.mode === "graphical",
        Layer: ChangeMarks,
      },
    [comparison, documents],
  );
  if (!comparison) return <PageContainer />;
  const legend = (
    <div className="qv-ny-banner">
      {sides.map((side, position) => (
        <span key={side} className="qv-ny-legend" data-side={side}>
          {intl.formatMessage(`Compare.${side}`, { name: documents[position]?.source.filenameHint ?? "" })}
        </span>
      ))}
    </div>
  );
  return (
    <div className="qv-ny-flexRow qv-ny-flexExpandable qv-ny-compare">
      <Stylesheet css={styles} />
      <InkFilters />
      <PageContainer arrangement={arrangement} banner={legend} />
      {comparison.mode === "text" && (
        <aside className="qv-ny-flexColumn qv-ny-changes">
          <ChangeList />
        </aside>
      )}
    </div>
  );
}

/** Each turns ink into a color and leaves paper white. Where both pages have ink, the darker channels make it gray again. */
function InkFilters() {
  // The weights of red, green and blue add up to 1, so each output channel is brightness × (1 −
  // level) + level. For a level of 0.9, black gives 0.9 and white gives 1. The last row keeps
  // alpha as it is. Without `sRGB` the filter would calculate in linear light, its default, and
  // the ink would come out in another color.
  const filter = (id: string, ink: number[]) => (
    <filter id={id} colorInterpolationFilters="sRGB">
      <feColorMatrix
        values={[
          ...ink.flatMap((level) => [0.3 * (1 - level), 0.59 * (1 - level), 0.11 * (1 - level), 0, level]),
          0,
          0,
          0,
          1,
          0,
        ].join(" ")}
      />
    </filter>
  );
  return (
    <svg width={0} height={0} aria-hidden>
      {filter("qv-ink-removed", [0.9, 0, 0])}
      {filter("qv-ink-added", [0, 0.65, 0.1])}
    </svg>
  );
}

/**
 * Drawn once for each page shown. The page's `pid` decides which side of a change it marks, and
 * only places on this page's index count. A change can have several places, and a place several
 * quads, each of which becomes a rectangle in device coordinates.
 */
function ChangeMarks({ pid, index, worldToDeviceMatrix }: PageLayerProps) {
  const { comparison, changes = [], selectedChange } = useSelector(compare.select);
  const side = pid === comparison?.pids[0] ? "removed" : "added";
  return (
    <svg className="qv-ny-page-marks" aria-hidden>
      {changes.flatMap((change, position) =>
        change[side].places
          .flatMap((place) => (place.index === index ? place.quads : []))
          .map((quad) => {
            const { left: x, top: y, ...size } = deviceRectOf(quad, worldToDeviceMatrix);
            return (
              <rect
                key={`${x} ${y}`}
                x={x}
                y={y}
                {...size}
                rx={2}
                data-side={side}
                data-selected={position === selectedChange}
              />
            );
          }),
      )}
    </svg>
  );
}

/**
 * Lists the changes and moves the pages to the chosen one. Missing `changes` mean that the
 * comparison still runs, an empty array that it found nothing. The failure is checked first, or
 * the spinner could hide it.
 */
function ChangeList() {
  const { intl, dispatch, getState } = useViewerStore();
  const { comparison, changes, failure, selectedChange } = useSelector(compare.select);
  // Stays above the early returns, since hooks must run in the same order in every render.
  const heights = useMemo(() => changes?.map(() => changeHeight) ?? [], [changes]);
  if (failure)
    return (
      <EmptyState icon={<WarningCircleIcon size={40} />}>
        <span role="alert">{failure}</span>
      </EmptyState>
    );
  if (!changes) return <EmptyState icon={<Spinner />}>{intl.formatMessage("Compare.comparing")}</EmptyState>;
  if (changes.length === 0)
    return <EmptyState icon={<EqualsIcon size={40} />}>{intl.formatMessage("Compare.same")}</EmptyState>;

  // Prefers the new document. A pure deletion has no added place, so its removed one is used.
  const placeOf = (position: number) =>
    changes[position]?.added.places[0] ?? changes[position]?.removed.places[0];
  const show = (position: number) => {
    dispatch(selectChange({ position }));
    const place = placeOf(position);
    // Must choose the same document as `placeOf`, because a page index only has meaning within its
    // own document. For a deletion on page index 4, this gives side 0, and the row is looked up
    // for index 4 of the first document.
    const side = changes[position]?.added.places.length ? 1 : 0;
    const row = selectPagePosition(getState(), {
      pid: comparison?.pids[side] ?? "",
      index: place?.index ?? 0,
    });
    // A change without any place is still selected, but the pages stay where they are.
    if (place) dispatch(goToPage({ position: row, scroll: true, quad: place.quads[0] }));
  };
  // Both buttons wrap around. With 5 changes, previous goes from 0 to 5 − 1 = 4, and next from 4
  // to 5 % 5 = 0. The early return for an empty list keeps the remainder from dividing by zero.
  return (
    <>
      <div className="sidebar-header">
        <span className="sidebar-header-title">
          {intl.formatMessage("Compare.changes", { total: changes.length })}
        </span>
        <span>
          <IconButton
            icon={<CaretUpIcon />}
            tooltip={intl.formatMessage("Compare.previous")}
            onClick={() => show((selectedChange > 0 ? selectedChange : changes.length) - 1)}
          />
          <IconButton
            icon={<CaretDownIcon />}
            tooltip={intl.formatMessage("Compare.next")}
            onClick={() => show((selectedChange + 1) % changes.length)}
          />
        </span>
      </div>
      <VirtualList
        label={intl.formatMessage("Compare.changes", { total: changes.length })}
        heights={heights}
        selectedIndex={selectedChange}
        onSelect={show}
        selectsAll
        renderRow={(position) => {
          // A change may have text on one side only, and then just that line is shown. The page
          // number above it is the place's index within its own document plus 1, not its row in
          // the comparison.
          const { removed, added } = changes[position] ?? {};
          return (
            <div className="qv-ny-change">
              <small>
                {intl.formatMessage("PageView.ariaLabel", { page: (placeOf(position)?.index ?? 0) + 1 })}
              </small>
              {/* The signs tell old and new apart where the list is pasted as plain text. */}
              {removed?.text && (
                <del dir="auto">
                  <span>− </span>
                  {removed.text}
                </del>
              )}
              {added?.text && (
                <ins dir="auto">
                  <span>+ </span>
                  {added.text}
                </ins>
              )}
            </div>
          );
        }}
      />
    </>
  );
}
