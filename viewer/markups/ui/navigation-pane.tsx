/*
 * Lists the markups in the store that match a search term and a filter, and leads from a row to
 * its place on the page. The term and the filter narrow the hits in one memoised step, and the
 * virtual list, its heights and the selected row all go by positions in that result. Choosing a
 * row dispatches a selection and then a page move; the selection comes back through the store to
 * mark the row and open the inspector below. Loading is reported for the active page only, though
 * the hits can come from other pages.
 */
import { useMemo, useState } from "react";
import { readRecord, readText } from "#base/json";
import { goToPage, search, selectActivePid, selectPageList, selectPagePosition } from "#viewer/store";
import {
  Checkbox,
  type LayoutComponentProps,
  Select,
  TextInput,
  useSelector,
  useViewerStore,
  VirtualList,
} from "#viewer/ui";
import { type MarkupHit, markupSearchHits, mentions } from "../model/comments.ts";
import { origin } from "../model/geometry.ts";
import { loadMarkups } from "../state/loading.ts";
import { markups, pageOf, setPreferences } from "../state/markups.ts";
import { selection, setSelection } from "../state/selection.ts";
import { toolOf } from "../tools/registry.ts";
import { Inspector } from "./inspector.tsx";
import { Byline, MarkupIcon, useMarkupName } from "./labels.tsx";
import { useLayoutList } from "./palettes.tsx";
import { LoadFailure, Pane } from "./pane-parts.tsx";

/**
 * The list is handed this height for each row and nothing here measures one, so what HitRow draws
 * has to fit in it.
 */
const rowHeight = 46;

/** What a layout may list as the pane's filters, by name or as `{ filter }`. */
const filters = new Map<string, (hit: MarkupHit) => unknown>([
  ["annotations", ({ type }) => type !== "redaction" && !toolOf(type).measureType],
  ["comments", ({ comments }) => comments.length > 0],
  ["changemarks", ({ type }) => type === "changemark"],
  ["redactions", ({ type }) => type === "redaction"],
  ["stamps", ({ type }) => type === "stamp" || type === "raster"],
  ["takeoffs", ({ type }) => toolOf(type).measureType],
]);

/** All markups in reading order. Choosing one goes to it, and shows its properties and comments. */
export function NavigationPane({ id, layoutKey }: LayoutComponentProps) {
  const store = useViewerStore();
  const { intl, dispatch } = store;
  const { byId, loadStatus, includeMarkupsInSearch } = useSelector(markups.select);
  const pageList = useSelector(selectPageList);
  // The load status and the retry below concern this page alone.
  const pid = useSelector(selectActivePid) ?? "";
  // With several markups selected, the first one decides which row is marked.
  const selectedId = useSelector((state) => selection.select(state).ids[0]);
  const documentTerm = useSelector((state) => search.select(state).query?.query ?? "");
  // The entries "stamps" and { filter: "stamps" } both come out as "stamps".
  const listed = useLayoutList(layoutKey)?.map((entry) => readText(readRecord(entry).filter ?? entry));
  // Without a list in the layout all filters are offered. An empty list stays empty and hides the
  // choice, and names that aren't in the map are dropped.
  const offered = (listed ?? [...filters.keys()]).filter((name) => filters.has(name));
  const [typed, setTyped] = useState("");
  const [filter, setFilter] = useState("all");
  // Typed words win over the document's search. With only blanks typed, a document search for
  // "beam" and the preference on, the term is "beam"; with the preference off it is empty. The
  // text field shows the term as its placeholder, so a borrowed one can be seen.
  const term = typed.trim() || (includeMarkupsInSearch ? documentTerm : "");
  // "all" isn't a key of the map, so its lookup gives undefined and Boolean takes over, which
  // keeps each hit because a hit is an object.
  const hits = useMemo(
    () =>
      markupSearchHits(byId, (markup) => mentions(markup, term), pageList).filter(
        filters.get(filter) ?? Boolean,
      ),
    [byId, term, pageList, filter],
  );
  // Depends on the count alone, so an edit that leaves as many hits as before hands the list the
  // same array.
  const heights = useMemo(() => Array<number>(hits.length).fill(rowHeight), [hits.length]);

  // The position is an index into the current hits, and one outside them does nothing.
  function show(position: number) {
    const hit = hits[position];
    if (!hit) return;
    // A missing corner falls back to the lower left one, and that to the origin. With only ll =
    // (10, 20) known, all four corners are (10, 20), so the target is a point and not a box.
    const [ll = origin, lr = ll, ur = ll, ul = ll] = hit.boundingBoxPoints ?? [];
    dispatch(setSelection({ markups: [hit] }));
    dispatch(
      goToPage({
        position: selectPagePosition(store.getState(), pageOf(hit)),
        scroll: true,
        quad: { ll, lr, ur, ul },
      }),
    );
  }

  const status = loadStatus[pid];
  return (
    <Pane id={id} className="qv-ny-markup-navigation">
      <div className="qv-ny-markup-section">
        <TextInput
          ariaLabel={intl.formatMessage("navigation.search")}
          placeholder={term || intl.formatMessage("navigation.search")}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        {offered.length > 0 && (
          <Select
            ariaLabel={intl.formatMessage("navigation.filter")}
            value={filter}
            choices={["all", ...offered].map((value) => ({ value, label: `filter.${value}` }))}
            onChange={setFilter}
          />
        )}
        <Checkbox
          label={intl.formatMessage("navigation.includeInSearch")}
          checked={includeMarkupsInSearch}
          onChange={(checked) => dispatch(setPreferences({ changes: { includeMarkupsInSearch: checked } }))}
        />
        {status === "failed" && (
          <LoadFailure message="markups.loadFailed" onRetry={() => loadMarkups(store, { pid })} />
        )}
        {hits.length === 0 && status !== "failed" && (
          <p className="qv-ny-markup-hint">
            {intl.formatMessage(status === "loading" ? "navigation.loading" : "navigation.empty")}
          </p>
        )}
      </div>
      <VirtualList
        label={intl.formatMessage("navigation.list")}
        heights={heights}
        selectedIndex={hits.findIndex((hit) => hit.id === selectedId)}
        onSelect={show}
        renderRow={(position) => hits[position] && <HitRow hit={hits[position]} />}
      />
      {selectedId && (
        <div className="qv-ny-markup-details">
          <Inspector />
        </div>
      )}
    </Pane>
  );
}

/**
 * Draws one row from the hit and reads the page position from the store, so the number follows
 * when the pages are reordered.
 */
function HitRow({ hit }: { hit: MarkupHit }) {
  const { intl } = useViewerStore();
  const position = useSelector((state) => selectPagePosition(state, pageOf(hit)));
  // The comments that came with the hit are counted, and at zero the badge is left out. The badge
  // gets its icon by passing on a copy of the hit with the type "comment", which leaves the hit
  // itself as it was.
  const count = hit.comments.length;
  return (
    <div className="qv-ny-markup-hit">
      <MarkupIcon markup={hit} />
      <span>{useMarkupName()(hit)}</span>
      <small>{intl.formatMessage("navigation.page", { page: position + 1 })}</small>
      <Byline markup={hit} />
      {count > 0 && (
        <small role="img" aria-label={intl.formatMessage("navigation.comments", { count })}>
          <MarkupIcon markup={{ ...hit, type: "comment" }} /> {count}
        </small>
      )}
    </div>
  );
}
