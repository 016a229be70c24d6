import { useEffect } from "react";
import { create } from "zustand";
import { saveFile } from "#base/file";
import { contentChanged } from "#content/objects";
import { appContext, notify } from "#shell/context";
import { send } from "#shell/net";
import { guardSession } from "#shell/widgets";
import {
  defaultOptions,
  type Environment,
  exportMigrationState,
  importMigrationState,
  isFinished,
  isSimulated,
  latestCalls,
  Migration,
  type MigrationOptions,
  type MigrationState,
  newState,
  type StatusLine,
} from "./engine/index.ts";

/** Milliseconds between two updates of the screen during a run. */
const refreshInterval = 500;

interface MigrationStore {
  /** Its state changes in place; `revision` tells the screen when to look again. */
  migration: Migration;
  revision: number;
  options: MigrationOptions;
  isRunning: boolean;
  status: StatusLine | null;
}

const environment: Environment = {
  transport: send,
  readToken: () => appContext().token,
  async pause(milliseconds) {
    const delay = Math.max(milliseconds, appContext().pause);
    if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
  },
};

/** A run goes on while other screens are open. */
export const useMigration = create<MigrationStore>(() => {
  const { baseUrl, cssVersion, config } = appContext();
  const { library } = config;
  const state = newState();
  Object.assign(state.envConfigWrite, {
    baseUrl,
    cssVersion,
    viewerRenditionName: library.viewer_rendition_name,
    viewerAttributeName: library.viewer_metadata_name,
    viewerPublicationStoreId: library.viewer_store_in_publication,
    viewerPublicationTagName: library.viewer_tag_name,
  });
  const options = { ...defaultOptions, markupId: library.viewer_markup_id || defaultOptions.markupId };
  return {
    migration: new Migration(state, environment),
    revision: 0,
    options,
    isRunning: false,
    status: null,
  };
});

const { getState, setState } = useMigration;

export const currentMigration = (): Migration => getState().migration;

let latestStatus: StatusLine | null = null;
let refreshTimer: ReturnType<typeof setTimeout> | undefined;

/** Shows the run as it is now. */
export function refresh(): void {
  clearTimeout(refreshTimer);
  refreshTimer = undefined;
  setState(({ revision }) => ({ revision: revision + 1, status: latestStatus }));
}

function refreshSoon(): void {
  if (!currentMigration().state.manualRefresh) refreshTimer ??= setTimeout(refresh, refreshInterval);
}

/** Calls `reload` after each refresh, in a task of its own, so that drawing a list doesn't add to that pause. */
export function useRefresh(reload: () => unknown): void {
  useEffect(
    () => useMigration.subscribe((now, before) => now.revision !== before.revision && setTimeout(reload)),
    [reload],
  );
}

export function changeState(changes: Partial<MigrationState>): void {
  Object.assign(currentMigration().state, changes);
  refresh();
}

export const changeOptions = (changes: Partial<MigrationOptions>): void =>
  setState(({ options }) => ({ options: { ...options, ...changes } }));

/** Whether the present run is one that can still be continued. */
export function isUnfinished(): boolean {
  const { migration, options } = getState();
  const { state } = migration;
  return state.objectsArray.length > 0 && !isFinished(state) && !options.simulateOnly;
}

let releaseWindow: (() => void) | undefined;

/** Asks before the session or the window ends, as long as the run would be lost with it. */
function guardRun(isAtRisk: boolean): void {
  releaseWindow?.();
  releaseWindow = isAtRisk ? guardSession("Migration") : undefined;
}

/** Starts the run, or goes on with it. */
export async function startMigration(): Promise<void> {
  const { migration, options } = getState();
  const { baseUrl, tenantId } = appContext();
  Object.assign(migration.state.envConfigRead, {
    baseUrl,
    tenantId,
    objectsCallback: refreshSoon,
    currentStatusCallback(status: StatusLine) {
      latestStatus = status;
      refreshSoon();
    },
  });
  latestStatus = { message: "Starting" };
  setState({ isRunning: true, status: latestStatus });
  guardRun(true);
  await migration.run(options);
  guardRun(isUnfinished());
  setState({ isRunning: false });
  refresh();
  // The destination may be the developer's own subscription.
  contentChanged();
}

/** Forgets the items and the calls, and keeps the folders and the destination. */
export function clearMigration(): void {
  const { rootId, destinationId, envConfigWrite, manualRefresh } = currentMigration().state;
  open({ ...newState(), rootId, destinationId, envConfigWrite, manualRefresh }, null);
}

/** Characters of calls in a file. A text has at most some 500 million, also when the file is read again. */
const mostCallText = 200_000_000;

export function exportState(): void {
  const { state } = currentMigration();
  // A run goes on without its earlier calls.
  const callArray = latestCalls(state.callArray, mostCallText);
  const exported = exportMigrationState({ ...state, callArray }, appContext().secretKey);
  saveFile("migration-state.json", JSON.stringify(exported), "application/json");
  if (callArray.length < state.callArray.length)
    notify("warning", `The file holds only the last ${callArray.length} of ${state.callArray.length} calls.`);
  guardRun(false);
}

export async function importState(file: File): Promise<void> {
  const { secretKey, tenantId } = appContext();
  const state = importMigrationState(await readJson(file), secretKey);
  if (!state) return notify("error", `${file.name} holds no migration state.`);
  if (getState().isRunning)
    return notify("error", `${file.name} wasn't imported, since a run was started meanwhile.`);
  const count = state.objectsArray.length;
  if (count > 0 && state.envConfigRead.tenantId !== tenantId)
    return notify(
      "error",
      `This migration reads from the tenant ${state.envConfigRead.tenantId}. Sign in there.`,
    );
  if (count > 0) changeOptions({ simulateOnly: isSimulated(state) });
  open(state, { message: count > 0 ? "Imported. Check the options, then continue." : "Imported." });
}

async function readJson(file: File): Promise<unknown> {
  console.log("Reading file");
  try {
    return JSON.parse(await file.text());
  } catch (error) {
    console.log(error instanceof SyntaxError ? "Not a valid JSON" : "Error: ", error);
    return null;
  }
}

function open(state: MigrationState, status: StatusLine | null): void {
  guardRun(false);
  latestStatus = status;
  setState({ migration: new Migration(state, environment) });
  refresh();
}
