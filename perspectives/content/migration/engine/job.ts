import { type JsonRecord, readText } from "#base/json";
import type { ItemList, MigrationItem } from "./items.ts";
import type { RequestContext } from "./requests.ts";
import { requireSuccess, type Side, StepFailure } from "./side.ts";
import type { OrphanLocation } from "./state.ts";

/** One start or continuation of a migration. */
export interface Run extends RequestContext {
  items: ItemList;
  source: Side;
  destination: Side;
  cache: {
    /** The source objects under a retention policy or a hold. */
    retainedIds?: Set<string>;
    /** Locations that the destination has refused to add to their workspace types. */
    refusedLocations: Set<OrphanLocation>;
  };
}

/** The work on one item. */
export interface Job extends Run {
  item: MigrationItem;
  /** An earlier attempt may have done some of the steps. */
  isRetry: boolean;
  update(changes: Partial<MigrationItem>, logLine?: string): void;
  log(line: string): void;
  /** Tells the user, once, of something that the copy lacks. */
  warn(text: string, logLine?: string): void;
  /** Takes a warning back when a later attempt has made up for it. */
  withdraw(text: string): void;
}

export function newJob(run: Run, item: MigrationItem): Job {
  const update: Job["update"] = (changes, logLine) => run.items.updateItem(item, changes, logLine);
  const warningsBut = (text: string) => item.warnings?.filter((other) => other !== text) ?? [];
  return {
    ...run,
    item,
    isRetry: item.log.length > 0,
    update,
    log: (line) => update({}, line),
    warn(text, logLine = `Warning: ${text}`) {
      if (!item.warnings?.includes(text))
        update({ hasWarning: true, warnings: [...warningsBut(text), text] }, logLine);
    },
    withdraw(text) {
      const warnings = warningsBut(text);
      if (item.hasWarning) update({ hasWarning: warnings.length > 0, warnings });
    },
  };
}

/** Does a step that a copy can be without. A refusal is a warning; what may succeed later still fails the item. */
export const tryStep = <Value>(job: Job, step: () => Promise<Value>): Promise<Value | undefined> =>
  warnOnFailure(job, step, ({ result }) => !result || result.status >= 400);

/** Does a step that decides who has access. The options say whether the copy can be without it. */
export const tryAccessStep = <Value>(job: Job, step: () => Promise<Value>): Promise<Value | undefined> =>
  warnOnFailure(job, step, () => job.options.aclErrorResolution === "skip");

async function warnOnFailure<Value>(
  job: Job,
  step: () => Promise<Value>,
  isWarning: (failure: StepFailure) => boolean,
): Promise<Value | undefined> {
  try {
    return await step();
  } catch (error) {
    const isLost = error instanceof StepFailure && error.result?.isUnreachable;
    if (!(error instanceof StepFailure) || isLost || !isWarning(error)) throw error;
    job.warn(error.description.replace(/^Error: /, ""), error.message);
    return undefined;
  }
}

/** Sends the call that creates the item's destination object, and returns the answer. */
export async function create(
  job: Job,
  path: string,
  payload: JsonRecord,
  failure: string,
  idKey = "id",
): Promise<JsonRecord> {
  job.update({ owned: true, createPayload: payload });
  const result = await job.destination.request(path, { method: "post", body: payload });
  // Only a refusal proves that nothing was created.
  if (result.status >= 400 && result.status < 500) job.update({ owned: false });
  const created = requireSuccess(result, failure);
  const newId = readText(created[idKey] ?? created.id);
  if (newId === "") throw new StepFailure(failure, { ...result, reason: "The answer has no id." });
  job.update({ newId, updated: true });
  return created;
}

/** Makes an existing destination object the item's counterpart. True if it is to be written. */
export function resolveConflict(job: Job, existing: JsonRecord, kind = "object"): boolean {
  const newId = readText(existing.id);
  const resolution = job.item.owned ? "update" : job.options.conflictResolution;
  if (resolution === "error") throw new StepFailure(`The ${kind} already exists: ${newId}`);
  job.update({ newId, skipped: resolution === "skip" }, `Found in the destination: ${newId}`);
  return resolution === "update";
}
