/*
 * Turns the layout's tree of split panes and tab containers into elements. Pane wraps each slot in
 * an element with an id, announces it to the host and stops layouts that contain themselves.
 * SplitPanes picks the main pane and decides on which side of it the others stand, and that side
 * tells a TabContainer whether it can be closed. Slot finds the component by its name, so
 * FullSizeSplitPane and TabContainer lead back to Pane and the nesting can go as deep as the
 * layout does. The open tab is kept in the store under the sidebar's name.
 */
import {
  CardsIcon,
  FileIcon,
  type Icon,
  ImageIcon,
  ListBulletsIcon,
  MagnifyingGlassIcon,
  PencilSimpleIcon,
  PuzzlePieceIcon,
  RulerIcon,
  StampIcon,
  StickerIcon,
  XIcon,
} from "@phosphor-icons/react";
import { createContext, Fragment, useContext, useEffect, useId, useRef } from "react";
import { readRecord, readText } from "#base/json";
import { ComparePane } from "#viewer/compare";
import { ThumbnailList } from "#viewer/pages";
import { SearchPane } from "#viewer/search";
import {
  type LayoutComponent,
  layout,
  readComponents,
  selectLayoutEntry,
  setSidebar,
  viewerEvent,
} from "#viewer/store";
import {
  ActionButton,
  type LayoutComponentProps,
  useDispatch,
  useIntl,
  useNavigableComponent,
  useNavigableContainer,
  useSelector,
} from "#viewer/ui";
import { ResizablePane } from "./resizable-pane.tsx";
import { TabButton } from "./side-toolbar.tsx";
import { hasControl, readSidebar, sidebarState } from "./sidebars.ts";
import { type Components, Slot } from "./slot.tsx";

/**
 * Also tells titleOf which components have a translated title. A component that is absent here
 * gets the puzzle piece as its icon.
 */
const tabIcons: Record<string, Icon> = {
  PageContainer: FileIcon,
  ThumbnailPane: CardsIcon,
  SearchResultsPane: MagnifyingGlassIcon,
  MarkupPane: PencilSimpleIcon,
  NavigationPane: ListBulletsIcon,
  TakeoffPane: RulerIcon,
  StampPane: StampIcon,
  StampRasterPane: StickerIcon,
  RasterPane: ImageIcon,
};

/** The layout keys of the panes around, so that a layout whose entries name each other ends. */
const AncestorsContext = createContext<string[]>([]);

/** A slot that holds a pane. A tab container at a `side` is a sidebar; any other fills its place. */
export function Pane({ slot, side }: { slot: LayoutComponent; side?: "start" | "end" }) {
  const dispatch = useDispatch();
  const elementId = useId();
  const ancestors = useContext(AncestorsContext);
  const { component, layoutKey = "" } = slot;
  const eventKey = readText(readRecord(slot.props).eventKey);
  // An effect runs after React has put the element in place, so a listener can look it up by
  // elementId when the event arrives. The event goes out again if the key, the component or the id
  // changes, and a pane without an eventKey sends none.
  useEffect(() => {
    if (eventKey)
      dispatch(viewerEvent({ name: `${eventKey}PaneLoaded`, detail: { eventKey, component, elementId } }));
  }, [dispatch, eventKey, component, elementId]);
  // If entry A holds B and B holds A again, the inner A finds itself in [A, B] and renders
  // nothing. Panes without a layoutKey skip the check, since several of them may be nested without
  // any loop.
  if (layoutKey && ancestors.includes(layoutKey)) return null;
  return (
    <AncestorsContext value={[...ancestors, layoutKey]}>
      <div
        id={elementId}
        className={side ? "qv-ny-sidebar" : "qv-ny-pane"}
        data-component={component}
        data-side={side}
      >
        <Slot slot={{ ...slot, side }} />
      </div>
    </AncestorsContext>
  );
}

/** Panes side by side. The one with the pages takes the width that the others leave. */
export function SplitPanes({ panes, primary }: { panes: LayoutComponent[]; primary?: unknown }) {
  const firstOf = (...names: string[]) => panes.findIndex(({ component }) => names.includes(component));
  // Candidates for the main pane, the best first: the pages themselves, then a nested split, then
  // the first or last pane as primary says. A search without a result gives -1.
  const holders = [
    firstOf("PageContainer"),
    firstOf("FullSizeSplitPane"),
    primary === "second" ? 0 : panes.length - 1,
  ];
  // For the panes TabContainer, PageContainer, CustomPane the first candidate is 1, so pane 0
  // stands at the start and pane 2 at the end. Without panes the last candidate is -1 too, and the
  // fallback 0 does no harm because nothing is drawn.
  const main = holders.find((position) => position >= 0) ?? 0;
  return (
    <div className="qv-ny-flexRow qv-ny-flexExpandable">
      {[...panes.entries()].map(([position, slot]) => {
        const side = position < main ? "start" : "end";
        // A plain side pane gets its resizable frame here. A TabContainer puts the frame around
        // its open tab itself, so that its column of buttons stays outside the part that is
        // dragged.
        const isPlain = slot.component !== "TabContainer";
        // The main pane gets no side even when it is a TabContainer, so it fills its place and
        // cannot be closed.
        const pane = <Pane slot={slot} side={position === main || isPlain ? undefined : side} />;
        return (
          <Fragment key={position}>
            {position !== main && isPlain ? <ResizablePane side={side}>{pane}</ResizablePane> : pane}
          </Fragment>
        );
      })}
    </div>
  );
}

function FullSizeSplitPane({ layoutKey }: LayoutComponentProps) {
  const { panes, primary } = readRecord(useSelector((state) => selectLayoutEntry(state, layoutKey)));
  return <SplitPanes panes={readComponents(panes)} primary={primary} />;
}

/** A column of tab buttons, and the pane of the open tab. */
function TabContainer({ layoutKey = "", side }: LayoutComponentProps) {
  const intl = useIntl();
  const dispatch = useDispatch();
  const rail = useRef<HTMLDivElement>(null);
  const document = useSelector(layout.select);
  const sidebar = readSidebar(document, layoutKey);
  const { name, tabs } = sidebar;
  const { open, tab } = sidebarState(document, sidebar);
  // A container with a side shows nothing while it is closed. One without a side ignores the open
  // flag, as it would otherwise leave a hole in the layout.
  const shown = open || !side ? tabs[tab] : undefined;
  // A title from the layout wins. Without one, ThumbnailPane becomes the id tab.ThumbnailPane,
  // while a component without an icon of its own is labelled with its bare name. Object.hasOwn
  // keeps inherited names such as toString from passing as known.
  const titleOf = ({ title, component }: LayoutComponent) =>
    intl.formatLabel(
      readText(title) || (Object.hasOwn(tabIcons, component) ? `tab.${component}` : component),
    );
  useNavigableContainer(name, rail, "vertical");
  useNavigableComponent({}, rail);
  // Stays below the hooks, so that their number is the same whether or not the layout has tabs.
  if (tabs.length === 0) return null;
  const close = () => {
    // The focused button goes with the pane.
    rail.current?.querySelector<HTMLElement>("[aria-expanded=true]")?.focus();
    dispatch(setSidebar({ name, open: false }));
  };
  const body = shown && (
    <section className="sidebar-panel" aria-label={titleOf(shown)}>
      {side !== undefined && (
        <div className="sidebar-header">
          <span className="sidebar-header-title">{titleOf(shown)}</span>
          <ActionButton
            icon={<XIcon />}
            tooltip={intl.formatMessage("SidebarPanel.tooltip")}
            onClick={close}
          />
        </div>
      )}
      <Pane key={tab} slot={shown} />
    </section>
  );
  return (
    <div className="qv-ny-tab-container" data-side={side}>
      <div
        ref={rail}
        className="qv-ny-side-toolbar"
        role="toolbar"
        aria-orientation="vertical"
        aria-label={intl.formatMessage("SideToolbar.ariaLabel")}
      >
        {[...tabs.entries()].map(([position, slot]) => {
          const TabIcon = tabIcons[slot.component] ?? PuzzlePieceIcon;
          // Comparing by identity works because shown is taken from this same array in the same
          // render. While the sidebar is closed shown is undefined, so no button is selected and a
          // click on any of them opens its tab. A click on the selected one sends open as false.
          const selected = slot === shown;
          return (
            <TabButton
              key={position}
              icon={<TabIcon />}
              tooltip={titleOf(slot)}
              selected={selected}
              onClick={() => dispatch(setSidebar({ name, open: !selected, tab: position }))}
            />
          );
        })}
      </div>
      {body && (side === "start" || side === "end") ? (
        <ResizablePane side={side}>{body}</ResizablePane>
      ) : (
        body
      )}
    </div>
  );
}

/**
 * The pane brings its own search field only when the top toolbar has none, so that there are not
 * two.
 */
function SearchResultsPane() {
  return (
    <SearchPane hasField={!useSelector((state) => hasControl(layout.select(state), "SearchTextInput"))} />
  );
}

/** A place for the host, which learns its element from the pane's event. */
function CustomPane({ props }: LayoutComponentProps) {
  // Without a text the pane's element stays empty, and the host can fill it.
  const text = readText(readRecord(props).text);
  return text ? <p className="qv-ny-custom-pane">{text}</p> : null;
}

/**
 * SplitPanes compares the names PageContainer, FullSizeSplitPane and TabContainer as plain
 * strings, so a key renamed here must be renamed there too.
 */
export const paneComponents: Components = {
  PageContainer: ComparePane,
  ThumbnailPane: ThumbnailList,
  FullSizeSplitPane,
  TabContainer,
  SearchResultsPane,
  CustomPane,
};
