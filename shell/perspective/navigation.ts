import { create } from "zustand";
import { withStorage } from "#base/storage";
import { type PerspectiveKey, shownTabs } from "#shell/config";
import { appContext, dismissNotification, isFailureUnread, notify } from "#shell/context";
import { confirmLeave } from "#shell/widgets";
import type { Panel, PanelId, PanelProps, Perspective } from "./perspective.ts";
import { keepPlace, leaveLink } from "./place.ts";

/** What the address asked for when the page was loaded, or another screen since. It is used once. */
export interface DeepLink {
  action: string;
  id: string;
  searchId: string;
}

const query = new URLSearchParams(window.location.search);

interface Navigation {
  perspectives: readonly Perspective[];
  panels: readonly Panel[];
  /** None until the configuration is there. */
  current: PerspectiveKey | null;
  /** The configuration is there, and the first perspective has been chosen. */
  started: boolean;
  /** Id of the open tab by perspective; the first shown tab where none was chosen. */
  tabs: Partial<Record<PerspectiveKey, number>>;
  deepLink: DeepLink;
  /** The deep link has been followed, or there is nothing to follow. */
  urlLoaded: boolean;
  openPanel: { id: PanelId; props: object } | null;
  /** An editor with a canvas is open, so the rail is collapsed by default. */
  canvasOpen: boolean;
}

export const useNavigation = create<Navigation>(() => ({
  perspectives: [],
  panels: [],
  current: null,
  started: false,
  tabs: {},
  deepLink: {
    action: query.get("action") ?? "",
    id: query.get("id") ?? "",
    searchId: query.get("searchid") ?? "",
  },
  urlLoaded: false,
  openPanel: null,
  canvasOpen: false,
}));

useNavigation.subscribe(({ current, tabs }, before) => {
  if (current !== before.current || tabs !== before.tabs) keepPlace({ perspective: current, tabs });
});

/** Called by the entry page, so that no perspective imports another. */
export const registerScreens = (perspectives: readonly Perspective[], panels: readonly Panel[]): void =>
  useNavigation.setState({ perspectives, panels });

/**
 * Shows a perspective, and remembers it for the next start. Like all navigation, it asks about unsaved work first.
 * While the app is starting it is only remembered, so that no screen runs with the default configuration.
 * @param link names what the tab's list is to open
 */
export function openPerspective(
  current: PerspectiveKey,
  tab?: number,
  link?: Pick<DeepLink, "action" | "id">,
): void {
  const shown = useNavigation.getState();
  if (current === shown.current && tab === undefined && !shown.openPanel) return;
  confirmLeave(() => {
    withStorage((storage) => storage.setItem("lib-perspective", current));
    if (!shown.started) return keepPlace({ perspective: current });
    leaveLink();
    // Who goes on to another perspective is done with what the last one said, but not with the failure of a save that the
    // way there waited for. A link's message belongs to its target.
    if (tab === undefined && !isFailureUnread()) dismissNotification();
    useNavigation.setState(({ tabs }) => ({
      current,
      openPanel: null,
      tabs: tab === undefined ? tabs : { ...tabs, [current]: tab },
      ...(link && { deepLink: { ...link, searchId: "" }, urlLoaded: false }),
    }));
  });
}

/** The id of a tab, unless the configuration hides or disables it. */
export const findTab = (perspective: PerspectiveKey, name: string): number | undefined =>
  shownTabs(appContext().config, perspective).find((tab) => tab.name === name && tab.enabled)?.id;

export const openTab = (id: number): void =>
  confirmLeave(() => {
    const { current, tabs } = useNavigation.getState();
    if (!current) return;
    const closed = appContext().config[current].tabs.find(
      (tab) => tab.id === id && !(tab.visible && tab.enabled),
    );
    if (closed) {
      // A link that asked for it would ask again whenever the perspective is opened.
      useNavigation.setState({ deepLink: { action: "", id: "", searchId: "" }, urlLoaded: true });
      return notify("warning", `This needs the tab ${closed.display}, which is disabled or hidden.`);
    }
    // A link's own tab is the first one.
    if (![undefined, id].includes(tabs[current])) leaveLink();
    useNavigation.setState({ tabs: { ...tabs, [current]: id } });
  });

export const setUrlLoaded = (): void => useNavigation.setState({ urlLoaded: true });

/** Opens a screen of another perspective over the present one. */
export const openPanel = <Id extends PanelId>(id: Id, props: PanelProps[Id]): void =>
  confirmLeave(() => useNavigation.setState({ openPanel: { id, props } }));

export const closePanel = (): void =>
  confirmLeave(() => {
    leaveLink();
    useNavigation.setState({ openPanel: null });
  });

export const setCanvasOpen = (canvasOpen: boolean): void => useNavigation.setState({ canvasOpen });
