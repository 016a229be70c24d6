/*
 * Draws the column of buttons beside the pages and the panel that they open. The store holds a
 * single openPanel value, which the buttons set and SidePanelHost reads, so opening one panel
 * replaces the other. The toolbar's entries come from the layout and are found by name through
 * Controls. TabButton is the bare button, which the tab containers of a layout use too.
 */
import { CardsIcon as PagesButton, MagnifyingGlassIcon as SearchButton } from "@phosphor-icons/react";
import { type ComponentType, type ReactNode, useRef } from "react";
import { classNames } from "#base/class-names";
import { modKey } from "#base/keys";
import { PagesPanel } from "#viewer/pages";
import { SearchPanel } from "#viewer/search";
import {
  app,
  layers,
  layout,
  openPanel,
  readComponents,
  selectActivePublication,
  selectLayoutEntry,
} from "#viewer/store";
import {
  type LayoutComponentProps,
  Tooltip,
  useDispatch,
  useIntl,
  useNavigableContainer,
  useSelector,
  useShortcuts,
  useViewerShortcuts,
} from "#viewer/ui";
import { ResizablePane } from "./resizable-pane.tsx";
import { hasControl, panelKeys } from "./sidebars.ts";
import { type Components, Controls } from "./slot.tsx";
import { usePageCount } from "./view-controls.tsx";

interface TabButtonProps {
  icon: ReactNode;
  onClick(): void;
  tooltip: string;
  shortcut?: string;
  /**
   * The accessible name when it should differ from the tooltip, which is used otherwise.
   */
  arialabel?: string;
  /**
   * Sets the style and also aria-expanded, by which a closing tab container finds the button that
   * should get the focus.
   */
  selected: boolean;
  className?: string;
}

export function TabButton({
  icon,
  onClick,
  tooltip,
  shortcut,
  arialabel,
  selected,
  className,
}: TabButtonProps) {
  return (
    <Tooltip tooltip={tooltip} shortcut={shortcut}>
      <button
        type="button"
        className={classNames(selected ? "tab-button-selected" : "tab-button", className)}
        aria-label={arialabel ?? tooltip}
        aria-expanded={selected}
        data-testid={tooltip}
        onClick={onClick}
      >
        <span className="tab-button-decorator" />
        <span className="tab-button-icon">{icon}</span>
      </button>
    </Tooltip>
  );
}

interface PanelTabButtonProps {
  id: string;
  SvgIcon: ComponentType;
  /**
   * The value of openPanel that stands for this button's panel.
   */
  PANEL: string;
  /** The prefix of the ids of its tooltip and its label. */
  messages: "PagesTabButton" | "SearchTabButton";
  shortcut?: string;
  testId?: string;
}

/** Opens its panel, or closes it when it is open. */
function PanelTabButton({ id, SvgIcon, PANEL, messages, shortcut, testId }: PanelTabButtonProps) {
  const intl = useIntl();
  const dispatch = useDispatch();
  // Derived from the store and not kept here, so the button also follows a panel that was opened
  // or closed elsewhere, for example by a search.
  const selected = useSelector((state) => app.select(state).openPanel === PANEL);
  return (
    <div id={id} data-testid={testId}>
      <TabButton
        icon={<SvgIcon />}
        tooltip={intl.formatMessage(`${messages}.tooltip`)}
        arialabel={intl.formatMessage(`${messages}.ariaLabel`)}
        shortcut={shortcut}
        selected={selected}
        onClick={() => dispatch(openPanel({ panel: selected ? null : PANEL }))}
      />
    </div>
  );
}

/** Ctrl + F is the viewer's while the focus is in it, and anywhere in the page while it is maximized. */
function SearchTabButton({ id }: LayoutComponentProps) {
  const dispatch = useDispatch();
  const maximized = useSelector((state) => app.select(state).maximized);
  // When the top toolbar has a search field, the handler for viewer shortcuts below does not open
  // the panel.
  const hasField = useSelector((state) => hasControl(layout.select(state), "SearchTextInput"));
  const isOpen = useSelector((state) => app.select(state).openPanel === panelKeys.search);
  // The field of an open panel takes the keys itself.
  const open = () => !isOpen && dispatch(openPanel({ panel: panelKeys.search }));
  // Yields false without a dispatch when the toolbar has a search field or the panel is open
  // already.
  useViewerShortcuts({ search: () => !hasField && open() });
  // An event whose default was already prevented has been dealt with by another handler, so it
  // does not open the panel here as well. Boolean turns a missing maximized flag into false.
  useShortcuts({ search: (_, event) => Boolean(maximized) && !event.defaultPrevented && open() });
  return (
    <div id={id}>
      <PanelTabButton
        id="SearchTabButton"
        testId="search"
        SvgIcon={SearchButton}
        PANEL={panelKeys.search}
        messages="SearchTabButton"
        shortcut={maximized ? `${modKey()} + F` : undefined}
      />
    </div>
  );
}

export const tabButtons: Components = {
  SearchTabButton,
  PagesTabButton: ({ id }) => (
    <div id={id}>
      <PanelTabButton
        id="PagesTabButton"
        SvgIcon={PagesButton}
        PANEL={panelKeys.pages}
        messages="PagesTabButton"
      />
    </div>
  ),
};

export function SideToolbar() {
  const intl = useIntl();
  const element = useRef<HTMLDivElement>(null);
  // The layout's sideToolbar names the entry that lists the controls, and without that entry there
  // is no toolbar.
  const list = useSelector((state) => selectLayoutEntry(state, layout.select(state).sideToolbar));
  const hasPages = usePageCount() > 0;
  // While the publication is pending there may be no pages yet, and the toolbar then shows a
  // wireframe in place of its controls.
  const isPending = useSelector((state) => selectActivePublication(state)?.status === "Pending");
  // Entries whose component name starts with Layers are kept only if layers are enabled and the
  // active publication is known to have some. A publication without a record yet gives undefined,
  // which hides them as well.
  const hasLayers = useSelector((state) => {
    const { enabled, byPid } = layers.select(state);
    return enabled && byPid[selectActivePublication(state)?.id ?? ""]?.docHasLayers;
  });
  // Called before the exit below, because a hook must not be skipped in some renders.
  useNavigableContainer("sideToolbar", element, "vertical");
  if (list === undefined || (!hasPages && !isPending)) return null;
  return (
    <div
      ref={element}
      id="SideToolbar"
      role="toolbar"
      aria-orientation="vertical"
      aria-label={intl.formatMessage("SideToolbar.ariaLabel")}
      className="qv-ny-side-toolbar"
      data-testid="SideToolbar"
    >
      {hasPages ? (
        <Controls
          list={readComponents(list).filter(({ component }) => hasLayers || !component.startsWith("Layers"))}
        />
      ) : (
        <div className="qv-ny-side-toolbar-wireframe" data-testid="side-toolbar-wireframe" />
      )}
    </div>
  );
}

export function SidePanelHost() {
  const panel = useSelector((state) => app.select(state).openPanel);
  // The page count comes first because it is a hook. Behind the check of panel it would be skipped
  // while no panel is open, and React would see a different number of hooks.
  if (usePageCount() === 0 || !panel) return null;
  // Any open value other than the pages key shows the search panel.
  return (
    <ResizablePane side="start">{panel === panelKeys.pages ? <PagesPanel /> : <SearchPanel />}</ResizablePane>
  );
}
