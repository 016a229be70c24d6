import type { ApiCallRecord } from "#shell/net";
import type { MigrationState } from "./state.ts";

export type Repository = "source" | "destination";

/** A call of the migration. These are kept apart from the API Drawer's, and without a limit. */
export interface MigrationCall extends ApiCallRecord {
  /** Index of the item that was in work; -1 at the root. */
  itemId: number;
  repository: Repository;
}

export interface CallFilter {
  enabled: boolean;
  /** Empty lists let everything pass. */
  services: readonly string[];
  methods: readonly string[];
  repository: Repository | "both";
}

export const ServiceList = [
  { name: "css", display: "Storage (CSS)" },
  { name: "cms", display: "Metadata (CMS)" },
  { name: "workflow", display: "Workflow" },
  { name: "decision", display: "Decision" },
  { name: "kwv", display: "Vigilor" },
  { name: "quarrow", display: "Quarrow" },
  { name: "viewer", display: "View" },
  { name: "publication", display: "Transform" },
  { name: "capture", display: "Capture" },
  { name: "signature", display: "Signature" },
  { name: "notification", display: "Notification" },
  { name: "ui", display: "UI Service" },
  { name: "bir", display: "BI & Reporting" },
  { name: "admin", display: "Admin" },
];

/** Appends the record of a running call, or replaces it by the final one. */
export function recordMigrationCall(callArray: MigrationCall[], call: MigrationCall): void {
  if (call.status === "RUNNING" || callArray.length === 0) return void callArray.push(call);
  const index = callArray.findLastIndex(({ id }) => id === call.id);
  if (index < 0) console.log(`The call id ${call.id} was not found in the call Array`);
  else callArray[index] = call;
}

/** As many of the latest calls as have room in a JSON text of that length. */
export function latestCalls(callArray: MigrationCall[], mostCharacters: number): MigrationCall[] {
  let room = mostCharacters;
  const isTooMuch = (call: MigrationCall) => {
    room -= JSON.stringify(call).length;
    return room < 0;
  };
  return callArray.slice(callArray.findLastIndex(isTooMuch) + 1);
}

type Logged = Pick<MigrationState, "callArray" | "objectsArray">;

interface Calls {
  calls: MigrationCall[];
  /** Milliseconds of all calls of the item or the run, whatever the filter. */
  totalTime: number;
}

/** The calls of the item with a key; of the whole run for "". */
function getMigrationCalls({ callArray, objectsArray }: Logged, key: string): Calls {
  const index = objectsArray.findIndex(({ indent }) => indent === key);
  const calls = key ? callArray.filter(({ itemId }) => index >= 0 && itemId === index) : callArray;
  return { calls, totalTime: calls.reduce((sum, { apiTime }) => sum + apiTime, 0) };
}

export function filterMigrationCalls(state: Logged, filter: CallFilter, key: string): Calls {
  const all = getMigrationCalls(state, key);
  if (!filter.enabled) return all;
  const allows = (wanted: readonly string[], value: string) => wanted.length === 0 || wanted.includes(value);
  const calls = all.calls.filter(
    ({ service, method, repository }) =>
      allows(filter.services, service) &&
      allows(filter.methods, method) &&
      (filter.repository === "both" || filter.repository === repository),
  );
  return { ...all, calls };
}
