import {
  AsteriskIcon,
  CaretDownIcon,
  CaretUpIcon,
  FileMagnifyingGlassIcon,
  ImagesIcon,
  MagnifyingGlassIcon,
  TextAaIcon,
  TextUnderlineIcon,
  XIcon,
} from "@phosphor-icons/react";
import {
  type FocusEvent,
  type KeyboardEvent,
  type PointerEvent,
  useEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { PageThumbnail } from "#viewer/pages";
import {
  emphasizeHit,
  goToPage,
  type SearchHit,
  search,
  selectHit,
  selectPageList,
  setMatchCase,
  setRegularExpression,
  setSearchTerm,
  setWholeWord,
} from "#viewer/store";
import {
  EmptyState,
  IconButton,
  SidebarPanel,
  Stylesheet,
  TextInput,
  useElementRect,
  useIntl,
  useSelector,
  useShadowRoot,
  useViewerShortcuts,
  useViewerStore,
  VirtualList,
} from "#viewer/ui";
import styles from "./search.css?inline";
import { positionOf, searchFor, selectHits, showHit, stepHit } from "./searching.ts";

const searchOptions = {
  matchCase: { icon: <TextAaIcon />, set: (matchCase: boolean) => setMatchCase({ matchCase }) },
  wholeWord: { icon: <TextUnderlineIcon />, set: (wholeWord: boolean) => setWholeWord({ wholeWord }) },
  regularExpression: {
    icon: <AsteriskIcon />,
    set: (regularExpression: boolean) => setRegularExpression({ regularExpression }),
  },
};

type SearchOptionName = keyof typeof searchOptions;
export const searchOptionNames = Object.keys(searchOptions) as SearchOptionName[];

/** Pixels. */
const [hitHeight, pageLabelHeight, paneMargin, largestIcon] = [48, 26, 48, 140];
const iconFactor = 0.2;
/** Characters before a hit that fit its row. */
const shownBefore = 24;

export function SearchPanel() {
  return (
    <SidebarPanel title={useIntl().formatMessage("SearchTabButton.tooltip")}>
      <SearchPane hasField />
    </SidebarPanel>
  );
}

/** Enter searches, and then steps through the hits; with Shift it steps back. */
export function SearchField({
  options = searchOptionNames,
  autoFocus,
}: {
  options?: SearchOptionName[];
  autoFocus?: boolean;
}) {
  const store = useViewerStore();
  const intl = useIntl();
  const input = useRef<HTMLInputElement>(null);
  const { current, query, searchStatus } = useSelector(search.select);
  const { visible, handlers } = useFocusOrHover("input");
  const change = (searchTerm: string) => {
    store.dispatch(setSearchTerm({ searchTerm }));
    if (searchTerm === "") searchFor(store, "");
  };
  const focus = () => {
    input.current?.focus();
    input.current?.select();
  };
  useViewerShortcuts({
    search: focus,
    nextHit: () => stepHit(store, 1),
    previousHit: () => stepHit(store, -1),
  });

  function onKeyDown({ key, shiftKey }: KeyboardEvent) {
    if (key !== "Enter") return;
    if (query?.query === current.searchTerm && searchStatus === "have-hits")
      stepHit(store, shiftKey ? -1 : 1);
    else searchFor(store, current.searchTerm);
  }

  return (
    <search className="qv-ny-search-field" {...handlers}>
      <Stylesheet css={styles} />
      <TextInput
        ref={input}
        autoFocus={autoFocus}
        value={current.searchTerm}
        ariaLabel={intl.formatMessage("SearchField.ariaLabel")}
        placeholder={intl.formatMessage("SearchField.placeholder")}
        testId="search-input"
        onKeyDown={onKeyDown}
        onFocus={({ target }) => target.select()}
        onChange={({ target }) => change(target.value)}
        addons={
          <>
            {visible && current.searchTerm !== "" && (
              <IconButton
                icon={<XIcon />}
                tooltip={intl.formatMessage("SearchField.clear")}
                onClick={() => {
                  change("");
                  focus();
                }}
              />
            )}
            {options.map((name) => (
              <IconButton
                key={name}
                icon={searchOptions[name].icon}
                tooltip={intl.formatMessage(`SearchField.${name}`)}
                emphasis={current[name]}
                onClick={() => {
                  store.dispatch(searchOptions[name].set(!current[name]));
                  if (query) searchFor(store, current.searchTerm);
                }}
              />
            ))}
          </>
        }
      />
    </search>
  );
}

/** Visible from when a part of an element gets the focus until it has lost it and the pointer has left the element. */
function useFocusOrHover(part: string) {
  const [visible, setVisible] = useState(false);
  const handlers = {
    onFocus: ({ target }: FocusEvent) => target.matches(part) && setVisible(true),
    onBlur: ({ currentTarget }: FocusEvent) => currentTarget.matches(":hover") || setVisible(false),
    onPointerLeave: ({ currentTarget }: PointerEvent) =>
      currentTarget.querySelector(`${part}:focus`) ?? setVisible(false),
  };
  return { visible, handlers };
}

export function SearchPane({ hasField }: { hasField: boolean }) {
  const intl = useIntl();
  const pane = useRef<HTMLDivElement>(null);
  const { width } = useElementRect(pane);
  const status = useSelector((state) => search.select(state).searchStatus);
  const size = Math.min(width * iconFactor, largestIcon);
  const { shadowRoot } = useShadowRoot();
  // Who has just pressed the pane's button types at once. On the button, the letters would turn the pages.
  useEffect(() => {
    if (hasField || !shadowRoot?.activeElement?.matches(".tab-button-selected")) return;
    shadowRoot.querySelector<HTMLElement>(".qv-ny-search-field input")?.focus();
  }, [hasField, shadowRoot]);
  return (
    <div ref={pane} className="qv-ny-flexColumn qv-ny-flexExpandable qv-ny-search-pane">
      {hasField ? <SearchField autoFocus /> : <Stylesheet css={styles} />}
      {status === "have-hits" ? (
        <Results width={width} />
      ) : status === "searching" ? (
        <SearchingPlaceholder width={width} />
      ) : (
        <EmptyState
          icon={
            status === "no-search" ? (
              <MagnifyingGlassIcon size={size} />
            ) : (
              <FileMagnifyingGlassIcon size={size} />
            )
          }
        >
          <span role="status">{intl.formatMessage(`SearchPane.${status}`)}</span>
        </EmptyState>
      )}
    </div>
  );
}

function Results({ width }: { width: number }) {
  const store = useViewerStore();
  const { dispatch, getState, intl } = store;
  const [showsThumbnails, setShowsThumbnails] = useState(false);
  const pageList = useSelector(selectPageList);
  const byPid = useSelector((state) => search.select(state).byPid);
  const selectedHit = useSelector((state) => search.select(state).selectedHit);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the hits and their positions change with these
  const rows = useMemo(() => {
    const all = selectHits(getState())
      .map((hit) => ({ hit, position: positionOf(getState(), hit) }))
      .map((row, index, rows) => ({ ...row, startsPage: row.position !== rows[index - 1]?.position }));
    return { all, shown: showsThumbnails ? all.filter(({ startsPage }) => startsPage) : all };
  }, [pageList, byPid, getState, showsThumbnails]);
  const heights = useMemo(
    () =>
      rows.shown.map(
        ({ startsPage }) => hitHeight + (startsPage ? pageLabelHeight : 0) + (showsThumbnails ? width : 0),
      ),
    [rows, showsThumbnails, width],
  );
  const current = rows.all.findIndex(({ hit }) => hit === selectedHit) + 1;
  const total = rows.all.length;

  function onSelect(index: number) {
    const row = rows.shown[index];
    if (!row) return;
    if (!showsThumbnails) return showHit(store, row.hit);
    dispatch(goToPage({ position: row.position, scroll: true }));
    dispatch(selectHit({}));
  }

  function renderRow(index: number) {
    const row = rows.shown[index];
    if (!row) return null;
    return (
      <>
        {row.startsPage && (
          <div className="qv-ny-page-index-row">
            {intl.formatMessage("PageView.ariaLabel", { page: row.position + 1 })}
          </div>
        )}
        {showsThumbnails ? (
          <div className="qv-ny-thumbnail-container" style={{ width: width - paneMargin }}>
            <div className="search-thumbnail-container">
              <PageThumbnail pageIndex={row.position} imageWidth={width - paneMargin} imageHeight={width} />
            </div>
            <HitContext className="qv-ny-thumbnail-title" hit={row.hit} />
          </div>
        ) : (
          <HitRow hit={row.hit} isSelected={row.hit === selectedHit} />
        )}
      </>
    );
  }

  return (
    <>
      <div className="qv-ny-search-status">
        <span role="status">
          {intl.formatMessage(current > 0 ? "SearchPane.position" : "SearchPane.count", { current, total })}
        </span>
        <IconButton
          icon={<ImagesIcon />}
          tooltip={intl.formatMessage("SearchPane.thumbnails")}
          emphasis={showsThumbnails}
          onClick={() => setShowsThumbnails(!showsThumbnails)}
        />
        <IconButton
          icon={<CaretUpIcon />}
          tooltip={intl.formatMessage("SearchPane.previous")}
          shortcut="Shift + F3"
          onClick={() => stepHit(store, -1)}
        />
        <IconButton
          icon={<CaretDownIcon />}
          tooltip={intl.formatMessage("SearchPane.next")}
          shortcut="F3"
          onClick={() => stepHit(store, 1)}
        />
      </div>
      <VirtualList
        label={intl.formatMessage("SearchPane.results")}
        testId="search-results"
        heights={heights}
        renderRow={renderRow}
        selectedIndex={showsThumbnails ? -1 : current - 1}
        onSelect={onSelect}
      />
    </>
  );
}

function HitRow({ hit, isSelected }: { hit: SearchHit; isSelected: boolean }) {
  const { dispatch } = useViewerStore();
  return (
    <div
      className={isSelected ? "qv-ny-search-results-selected-hit" : "qv-ny-search-results-hit"}
      data-testid={`search-hit-${hit.uuid}`}
      onPointerEnter={() => dispatch(emphasizeHit({ uuid: hit.uuid }))}
      onPointerLeave={() => dispatch(emphasizeHit({}))}
      onPointerDown={() => dispatch(emphasizeHit({}))}
    >
      <HitContext className="qv-ny-search-results-context" hit={hit} />
    </div>
  );
}

function HitContext({ className, hit: { context } }: { className: string; hit: SearchHit }) {
  const { before, termHit, after } = context;
  return (
    <div className={className} dir="auto">
      <span className="qv-ny-SearchResultsPane-before">
        {before.length > shownBefore ? `…${before.slice(-shownBefore).replace(/^\S*\s(?=\S)/, "")}` : before}
      </span>
      <span className="qv-ny-SearchResultsPane-termHit">{termHit}</span>
      <span className="qv-ny-SearchResultsPane-after">{after}</span>
    </div>
  );
}

function SearchingPlaceholder({ width }: { width: number }) {
  return (
    <div
      className="qv-ny-searching"
      role="status"
      aria-label={useIntl().formatMessage("SearchPane.searching")}
    >
      <div className="qv-ny-search-status-wireframe" />
      <div className="qv-ny-page-index-row" />
      {Array.from({ length: 10 }, (_, row) => row).map((row) => (
        <div key={row} className="qv-ny-search-hit-wireframe" data-testid="searching-skeleton">
          <div className="qv-ny-search-wireframe" style={{ width: width - 25 }} />
          <div className="qv-ny-search-wireframe" style={{ width: width - 60 }} />
        </div>
      ))}
    </div>
  );
}
