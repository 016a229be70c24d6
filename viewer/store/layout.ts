import { isRecord, readList } from "#base/json";
import { defineAction, defineSlice, type ViewerState } from "./actions.ts";
import type { LayoutComponent, ViewerLayout } from "./layout-document.ts";

export const setLayout = defineAction<{ layout: ViewerLayout }>("layout/SET_LAYOUT");
/** Opens or closes a sidebar of the layout, and chooses its tab. */
export const setSidebar = defineAction<{ name: string; open: boolean; tab?: number }>("layout/SET_SIDEBAR");
/** Opens the first of these panes that a sidebar has, unless one of them shows already. */
export const showPane = defineAction<{ panes: string[] }>("layout/SHOW_PANE");

const components = (...names: string[]) => names.map((component) => ({ component }));

const defaultLayout: ViewerLayout = {
  topToolbar: "toolbar",
  toolbar: {
    left: components("DocumentTitle"),
    center: components("PageSelector", "Separator", "ZoomOutButton", "ZoomSelector", "ZoomInButton"),
    right: components(
      "ZoomWidthButton",
      "ZoomExtentsButton",
      "RotateButton",
      "Separator",
      "Maximize",
      "MoreAction",
    ),
  },
  container: { component: "PageContainer" },
  sideToolbar: "sideToolbarButtons",
  sideToolbarButtons: components("PagesTabButton", "SearchTabButton"),
  moreActionMenuList: "moreActions",
  moreActions: components("DownloadMenuItem", "HelpMenuItem"),
};

/** The layout document, and the sidebars that the user has opened or closed since it was set. */
type LayoutState = ViewerLayout & {
  setLayoutComplete: boolean;
  sidebarStates: Record<string, { open: boolean; tab?: number }>;
};

export const layout = defineSlice<LayoutState>(
  "layout",
  { ...defaultLayout, setLayoutComplete: false, sidebarStates: {} },
  (on) => {
    on(setLayout, (_, action) => ({ ...action.layout, setLayoutComplete: true, sidebarStates: {} }));
    on(setSidebar, (state, { name, open, tab = state.sidebarStates[name]?.tab }) => ({
      ...state,
      sidebarStates: { ...state.sidebarStates, [name]: { open, tab } },
    }));
  },
);

/** What the layout holds under a key. It comes from the host, so it may be anything. */
export const selectLayoutEntry = (state: ViewerState, key: string | undefined): unknown =>
  key === undefined ? undefined : layout.select(state)[key];

/** The filled slots of a list in a layout. */
export const readComponents = (list: unknown): LayoutComponent[] =>
  readList(list).filter(
    (item): item is LayoutComponent =>
      isRecord(item) && typeof item.component === "string" && item.component !== "",
  );
