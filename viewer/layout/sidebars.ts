/*
 * Reads the tab containers of a layout as named sidebars and decides which tab of each is open.
 * The layout gives the initial state, and the choices kept in sidebarStates under the sidebar's
 * name override it. Two epics use this to bring up a pane: one when a search starts, the other
 * when a pane is asked for.
 */
import { readRecord, readText } from "#base/json";
import {
  epic,
  type LayoutComponent,
  layout,
  openPanel,
  readComponents,
  setSidebar,
  showPane,
  startSearch,
  type ViewerLayout,
} from "#viewer/store";

/**
 * The values that openPanel takes in the store, shared by the buttons, the panel host and the
 * search epic.
 */
export const panelKeys = { pages: "pages", search: "search" };

/** A tab container of the layout, as the sidebar that it is. */
interface Sidebar {
  name: string;
  tabs: LayoutComponent[];
  /** The tab that is open until the user chooses; -1 for none. */
  initialTab: number;
}

/** @param layoutKey the tab container's */
export function readSidebar(document: ViewerLayout, layoutKey: string): Sidebar {
  const entry = readRecord(document[layoutKey]);
  // The name is the key of the stored state, so containers with the same sidebarName open and
  // close together.
  const name = readText(entry.sidebarName) || layoutKey;
  const tabs = readComponents(entry.tabs);
  const splitPane = Object.values(document)
    .map(readRecord)
    .find(({ panes }) => readComponents(panes).some((pane) => pane.layoutKey === layoutKey));
  // The container's own activeTab goes before that of the split pane that holds it.
  const activeTab = readText(entry.activeTab) || readText(splitPane?.activeTab);
  // The active tab may be given by title, component or layout key, and the first match counts. An
  // empty activeTab matches none, not even a tab with an empty title.
  const initialTab = tabs.findIndex(
    ({ title, component, layoutKey }) =>
      activeTab !== "" && [title, component, layoutKey].includes(activeTab),
  );
  return { name, tabs, initialTab };
}

export const listSidebars = (document: ViewerLayout): Sidebar[] =>
  Object.keys(document)
    .filter((key) => Array.isArray(readRecord(document[key]).tabs))
    .map((key) => readSidebar(document, key));

/** What the user has chosen, or else the layout. */
export function sidebarState(state: ReturnType<typeof layout.select>, { name, initialTab }: Sidebar) {
  // An initialTab of 2 gives an open sidebar at tab 2. With -1 it is closed, and tab becomes 0 so
  // that it is still a usable position.
  const { open = initialTab >= 0, tab = Math.max(initialTab, 0) } = state.sidebarStates[name] ?? {};
  return { open, tab };
}

/** Whether the top toolbar has a control. */
export function hasControl(document: ViewerLayout, name: string): boolean {
  const sections = Object.values(readRecord(document[document.topToolbar ?? ""]));
  return sections.flatMap(readComponents).some(({ component }) => component === name);
}

export const layoutEpics = [
  // The hits show wherever the layout has a place for them.
  epic(startSearch, (_, { dispatch, getState }) => {
    const document = layout.select(getState());
    for (const { name, tabs } of listSidebars(document)) {
      const tab = tabs.findIndex(({ component }) => component === "SearchResultsPane");
      // Only the first sidebar with a results tab is opened, and the search panel then stays as it
      // is.
      if (tab >= 0) return dispatch(setSidebar({ name, open: true, tab }));
    }
    // An entry is either an object with panes or a list of components itself. A results pane found
    // there needs no opening.
    const hasPane = Object.values(document).some((entry) =>
      readComponents(readRecord(entry).panes ?? entry).some(
        ({ component }) => component === "SearchResultsPane",
      ),
    );
    if (!hasPane) dispatch(openPanel({ panel: panelKeys.search }));
  }),
  epic(showPane, ({ panes }, { dispatch, getState }) => {
    const state = layout.select(getState());
    const places = listSidebars(state).flatMap((sidebar) => {
      const { open, tab: current } = sidebarState(state, sidebar);
      // The rank is the pane's place in the requested order, and -1 marks a tab that was not asked
      // for.
      return sidebar.tabs.map(({ component }, tab) => ({
        rank: panes.indexOf(component),
        isShown: open && tab === current,
        name: sidebar.name,
        tab,
      }));
    });
    const [first, ...others] = places.filter(({ rank }) => rank >= 0).sort((a, b) => a.rank - b.rank);
    // If any of the requested panes is showing, nothing changes, even when one of a better rank is
    // hidden. Otherwise the one with the lowest rank is opened.
    if (first && ![first, ...others].some(({ isShown }) => isShown))
      dispatch(setSidebar({ name: first.name, open: true, tab: first.tab }));
  }),
];
