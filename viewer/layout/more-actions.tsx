/*
 * Draws the button that opens the menu of further actions, the menu itself and the entries that a
 * layout can put in it. Whether the menu is open lives in the store, so the button, a click
 * outside, the closeMenu shortcut and the entries all change it through setMenuOpen. The menu is
 * mounted only while it is open, and its entries are found by name through Controls. The download
 * and help entries render nothing when they have nothing to offer.
 */
import { DotsThreeVerticalIcon as MoreButton } from "@phosphor-icons/react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import { openInNewWindow } from "#viewer/services";
import {
  app,
  download,
  layout,
  selectActivePid,
  selectLayoutEntry,
  setMenuOpen,
  viewerEvent,
} from "#viewer/store";
import {
  ActionButton,
  type LayoutComponentProps,
  MenuItem,
  nextIndex,
  useClickOutside,
  useDispatch,
  useFocusReturn,
  useIntl,
  useSelector,
  useShortcuts,
} from "#viewer/ui";
import { selectCanDownload } from "./document-controls.tsx";
import { type Components, Controls } from "./slot.tsx";

/**
 * Stands in only when the lookup of the menu list gives null or undefined. An empty list counts as
 * a choice and leaves the menu empty.
 */
const defaultItems = [{ component: "DownloadMenuItem" }, { component: "HelpMenuItem" }];

function MoreAction({ id }: LayoutComponentProps) {
  const intl = useIntl();
  const dispatch = useDispatch();
  const element = useRef<HTMLDivElement>(null);
  const isOpen = useSelector((state) => app.select(state).isMenuOpen);
  const close = () => dispatch(setMenuOpen({ open: false }));
  useClickOutside(element, isOpen, close);
  // While the menu is closed this yields false and dispatches nothing.
  useShortcuts({ closeMenu: () => isOpen && close() });
  // The exit comes after the other hooks because React needs the same hooks in the same order on
  // each render.
  if (!useSelector(selectActivePid)) return null;
  return (
    <div ref={element} id={id} className="ny-more-action-button">
      <ActionButton
        icon={<MoreButton weight="bold" />}
        tooltip={intl.formatMessage("MoreAction.tooltip")}
        onClick={() => dispatch(setMenuOpen({ open: !isOpen }))}
      />
      {isOpen && <MoreActionMenu />}
    </div>
  );
}

function MoreActionMenu() {
  const menu = useRef<HTMLDivElement>(null);
  const list = useSelector((state) => selectLayoutEntry(state, layout.select(state).moreActionMenuList));
  useFocusReturn(menu);
  // The menu mounts anew at each opening, so the empty dependency list moves the focus to the
  // first button once per opening. A menu without buttons leaves the focus alone.
  useEffect(() => menu.current?.querySelector("button")?.focus(), []);
  function onKeyDown(event: KeyboardEvent) {
    // The buttons are read from the DOM at each key press, because an entry may render nothing and
    // the layout's list would then give wrong positions.
    const items = [...event.currentTarget.querySelectorAll("button")];
    const next = nextIndex(
      event.key,
      "vertical",
      items.indexOf(event.target as HTMLButtonElement),
      items.length,
    );
    // A key that moves nothing keeps its default action, so Enter still presses the focused
    // button.
    if (next === undefined) return;
    items[next]?.focus();
    event.preventDefault();
  }
  return (
    <div className="more-action-menu-items" data-testid="qv-ny-more-action-menu">
      <div className="menu-list-embedded-1">
        <div className="menu-list-embedded-2">
          <div className="menu-padding">
            <div
              ref={menu}
              role="menu"
              className="menu-item-list"
              data-testid="qv-ny-menu-item"
              onKeyDown={onKeyDown}
            >
              <Controls list={list ?? defaultItems} />
            </div>
          </div>
        </div>
      </div>
    </div>
  );
}

/** Closes the menu, then acts. */
function Item({ title, run }: { title: string; run(): void }) {
  const dispatch = useDispatch();
  return (
    <MenuItem
      title={title}
      onClick={() => {
        // Closing removes this item from the tree, but run is a closure of the current render and
        // still works afterwards.
        dispatch(setMenuOpen({ open: false }));
        run();
      }}
    />
  );
}

function SwitchToMenuItem() {
  const intl = useIntl();
  const dispatch = useDispatch();
  return (
    <div className="switchto-menuitem-container">
      <div className="switchto-title">{intl.formatMessage("SwitchToMenuItem.Title")}</div>
      <Item
        title={intl.formatMessage("SwitchToMenuItem.classicViewerLabel")}
        run={() => dispatch(viewerEvent({ name: "requestClassicViewer" }))}
      />
    </div>
  );
}

function DownloadMenuItem() {
  const intl = useIntl();
  const dispatch = useDispatch();
  return useSelector(selectCanDownload) ? (
    <Item title={intl.formatMessage("DownloadMenuItem")} run={() => dispatch(download())} />
  ) : null;
}

function HelpMenuItem() {
  const intl = useIntl();
  const helpUrl = useSelector((state) => app.select(state).helpUrl);
  return typeof helpUrl === "string" ? (
    <Item title={intl.formatMessage("HelpMenuItem")} run={() => openInNewWindow(helpUrl)} />
  ) : null;
}

/**
 * The keys are the names by which a layout refers to these components, so renaming one breaks the
 * layouts that use it.
 */
export const menuComponents: Components = { MoreAction, SwitchToMenuItem, DownloadMenuItem, HelpMenuItem };
