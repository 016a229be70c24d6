import { create } from "zustand";
import { type ApiCallRecord, type ApiRequest, clearLog, useCallLog } from "#shell/net";
import { tokens } from "#shell/theme";
import { remember, rememberedHeight, restoreSettings } from "./remembered.ts";

/** Collapsed to the strip, half height, or full size. */
export type DrawerSize = "strip" | "half" | "full";

export type SidePanel = "settings" | "export";

interface Drawer {
  size: DrawerSize;
  /** The half height to which the user last dragged the drawer, in pixels; null for the default. */
  height: number | null;
  /** A snapshot of the selected call, which stays visible after the log has dropped it. */
  selected: ApiCallRecord | null;
  /** Side panels from the top down, the last opened one last. */
  panels: readonly SidePanel[];
  /** At half height, the selected call is editable. At full size it always is. */
  isEditing: boolean;
  /** Calls that were reported when the drawer last changed its size. */
  seen: number;
}

restoreSettings();

export const useDrawer = create<Drawer>(() => ({
  size: "strip",
  height: rememberedHeight(),
  selected: null,
  panels: [],
  isEditing: false,
  seen: 0,
}));

export function setDrawerSize(size: DrawerSize): void {
  const { size: before, selected, isEditing, seen } = useDrawer.getState();
  const { records, count } = useCallLog.getState();
  // Opening selects the newest call, unless the user is working on another one.
  const isOpening = before === "strip" && size !== "strip";
  const keeps = selected && (!isOpening || isEditing || selected.isPinned || count === seen);
  useDrawer.setState({ size, seen: count, selected: keeps ? selected : (records.at(-1) ?? null) });
}

export const toggleDrawer = (): void =>
  setDrawerSize(useDrawer.getState().size === "strip" ? "half" : "strip");

/** Minimum height of the screen above the drawer. */
export const minScreenHeight = 240;

/** Sets the half height; null restores the default. */
export function resizeDrawer(height: number | null): void {
  const most = window.innerHeight - minScreenHeight;
  const fitting = height === null ? null : Math.round(Math.max(tokens.drawer.least, Math.min(height, most)));
  useDrawer.setState({ height: fitting });
  remember({ height: fitting });
}

export const selectCall = (selected: ApiCallRecord): void => {
  if (selected.id !== useDrawer.getState().selected?.id) useDrawer.setState({ selected, isEditing: false });
};

export const setEditing = (isEditing: boolean): void => useDrawer.setState({ isEditing });

export const togglePanel = (panel: SidePanel): void =>
  useDrawer.setState(({ panels, size }) => ({
    panels: panels.includes(panel) ? panels.filter((open) => open !== panel) : [...panels, panel],
    size: size === "strip" ? "half" : size,
  }));

/** Closes what was opened last. False if nothing was open. */
export function closeLast(): boolean {
  const { panels, isEditing, size } = useDrawer.getState();
  if (size === "strip") return false;
  if (panels.length > 0) useDrawer.setState({ panels: panels.slice(0, -1) });
  else if (size === "full") setDrawerSize("half");
  else if (isEditing) setEditing(false);
  else setDrawerSize("strip");
  return true;
}

/** Selects the call that a request becomes, once it is recorded. */
export function selectCallOf(request: ApiRequest): void {
  const select = () => {
    const record = useCallLog.getState().records.findLast(({ sent }) => sent === request);
    if (record) selectCall(record);
    return record !== undefined;
  };
  if (select()) return;
  const stop = useCallLog.subscribe(() => select() && stop());
}

/** Empties the log, and the details with it unless they show a call that stays. */
export function clearCalls(): void {
  clearLog();
  const { records } = useCallLog.getState();
  const { selected } = useDrawer.getState();
  useDrawer.setState({ selected: records.find(({ id }) => id === selected?.id) ?? records.at(-1) ?? null });
}

useCallLog.subscribe(({ records }) => {
  const { selected, size } = useDrawer.getState();
  if (!selected) {
    if (size !== "strip" && records.length > 0) useDrawer.setState({ selected: records.at(-1) });
    return;
  }
  const present = records.findLast(({ id }) => id === selected.id);
  if (present && present !== selected) useDrawer.setState({ selected: present });
  // A background read that was selected while it ran, and isn't kept, has nothing to show.
  if (!present && selected.status === "RUNNING") useDrawer.setState({ selected: records.at(-1) ?? null });
});
