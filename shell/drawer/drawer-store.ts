import { create } from "zustand";
import { type ApiCallRecord, type ApiRequest, clearLog, useCallLog } from "#shell/net";
import { tokens } from "#shell/theme";
import { guardSession } from "#shell/widgets";
import { hasUnsentEdits, isBeingEdited, leaveEdits, onEdit } from "./edits.ts";
import { commitFocusedField } from "./focus.ts";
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
  /** Calls that were reported when the drawer last changed its size. */
  seen: number;
  /** How the call that ran again has ended, for screen readers; "" while it runs. */
  outcome: string;
}

restoreSettings();

export const useDrawer = create<Drawer>(() => ({
  size: "strip",
  height: rememberedHeight(),
  selected: null,
  panels: [],
  seen: 0,
  outcome: "",
}));

export function setDrawerSize(size: DrawerSize): void {
  commitFocusedField();
  const { size: before, selected, seen } = useDrawer.getState();
  const { records, count } = useCallLog.getState();
  // Opening selects the newest call, unless the user is working on another one.
  const isOpening = before === "strip" && size !== "strip";
  const isInUse = selected && (selected.isPinned || isBeingEdited(selected.id));
  const keeps = selected && (!isOpening || isInUse || count === seen);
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

export const selectCall = (selected: ApiCallRecord): void => useDrawer.setState({ selected });

export const togglePanel = (panel: SidePanel): void =>
  useDrawer.setState(({ panels, size }) => ({
    panels: panels.includes(panel) ? panels.filter((open) => open !== panel) : [...panels, panel],
    size: size === "strip" ? "half" : size,
  }));

/** Closes what was opened last. False if nothing was open. */
export function closeLast(): boolean {
  const { panels, selected, size } = useDrawer.getState();
  if (size === "strip") return false;
  if (panels.length > 0) useDrawer.setState({ panels: panels.slice(0, -1) });
  else if (size === "full") setDrawerSize("half");
  // The arguments of a script call can always be edited, so there is nothing to leave.
  else if (selected && !selected.isJSApi && isBeingEdited(selected.id)) {
    commitFocusedField();
    leaveEdits(selected.id);
  } else setDrawerSize("strip");
  return true;
}

export const sayOutcome = (outcome: string): void => useDrawer.setState({ outcome });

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

/** Empties the log, and the details with it unless they show a call that stays or is being edited. */
export function clearCalls(): void {
  clearLog();
  const { records } = useCallLog.getState();
  const { selected } = useDrawer.getState();
  const stays = selected && (isBeingEdited(selected.id) || records.some(({ id }) => id === selected.id));
  if (!stays) useDrawer.setState({ selected: records.at(-1) ?? null });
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

let release: (() => void) | undefined;

// Edits outlast the screens, but not the session. The arguments of a script call stay edited after it ran.
onEdit(() => {
  const calls = [useDrawer.getState().selected, ...useCallLog.getState().records];
  const isUnsent = calls.some((call) => call && !call.isJSApi && hasUnsentEdits(call.id));
  release?.();
  release = isUnsent ? guardSession("Changes to a call in the API Drawer") : undefined;
});
