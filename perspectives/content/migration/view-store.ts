import { create } from "zustand";
import { useMigration } from "./migration-store.ts";
import { ancestorsOf } from "./tree-rows.ts";

export type MigrationTab = "items" | "failures" | "warnings" | "calls";

interface View {
  tab: MigrationTab;
  /** Key of the item whose calls are listed; "" for all calls. */
  selectedKey: string;
  expandedKeys: ReadonlySet<string>;
  /** The tree follows the item in work until the user selects, expands or collapses a node. */
  isFollowing: boolean;
}

export const useView = create<View>(() => ({
  tab: "items",
  selectedKey: "",
  expandedKeys: new Set(),
  isFollowing: true,
}));

const { getState, setState } = useView;

export const openTab = (tab: MigrationTab): void => setState({ tab });

/** Selects an item, reveals it in the tree and lists its calls. */
export function showCalls(key: string): void {
  const expandedKeys = new Set([...getState().expandedKeys, ...ancestorsOf(key)]);
  setState({ tab: "calls", selectedKey: key, expandedKeys, isFollowing: false });
}

/** A selection that gets hidden is cleared. */
export function toggleExpansion(key: string): void {
  const { selectedKey, expandedKeys: before } = getState();
  const expandedKeys = new Set(before);
  if (!expandedKeys.delete(key)) expandedKeys.add(key);
  const isVisible = ancestorsOf(selectedKey).every((ancestor) => expandedKeys.has(ancestor));
  setState({ expandedKeys, selectedKey: isVisible ? selectedKey : "", isFollowing: false });
}

useMigration.subscribe(({ migration, isRunning }, before) => {
  if (migration !== before.migration) return setState(useView.getInitialState());
  if (isRunning && !before.isRunning && !getState().selectedKey) setState({ isFollowing: true });
  const current = migration.state.objectsArray[migration.state.currentId];
  if (current && isRunning && getState().isFollowing)
    setState({ expandedKeys: new Set(ancestorsOf(current.indent)) });
});
