/*
 * Runs a migration from preparation to the closing status line. `run` builds the context that the
 * steps share, `start` checks both subscriptions and fills the state with the ids that the walk
 * needs, and `walk` then does the copying. Errors from either become a status line instead of a
 * rejection. Since the progress lives in `state` and not in the instance, a later run with the
 * same state can go on from it.
 */
import { readRecord, readText } from "#base/json";
import { messageOf } from "#base/result";
import { ItemList, type MigrationItem } from "./items.ts";
import type { Run } from "./job.ts";
import { anyPath, caseChildrenPath, firstPage } from "./paths.ts";
import { destinationRequest, type Environment, refreshWriteToken, sourceRequest } from "./requests.ts";
import { Side, StepFailure } from "./side.ts";
import { isSimulated, type MigrationOptions, type MigrationState, type StatusLine } from "./state.ts";
import { walk } from "./walk.ts";

/** Copies a tree of content into another subscription. All progress is kept in `state`. */
export class Migration {
  readonly state: MigrationState;
  readonly items: ItemList;
  readonly #environment: Environment;
  /**
   * Replaced at the start of each run, because an `AbortController` can't be reset once it has
   * aborted.
   */
  #stop = new AbortController();

  constructor(state: MigrationState, environment: Environment) {
    this.state = state;
    // Looks up the callback at each change, so one that is set or exchanged later in the state is
    // used too.
    this.items = new ItemList(state, () => state.envConfigRead.objectsCallback?.(state.objectsArray));
    this.#environment = environment;
  }

  /** Starts, or goes on with the unfinished and the failed items. Resolves to the last status line. */
  async run(options: MigrationOptions): Promise<StatusLine> {
    const { state, items } = this;
    this.#stop = new AbortController();
    state.stopRequested = false;
    state.currentId = -1;
    // Both sides get the same signal, so a single `stop` reaches the requests to the source and to
    // the destination.
    const context = { ...this.#environment, state, options, signal: this.#stop.signal };
    const run: Run = {
      ...context,
      items,
      source: new Side(context, state.envConfigRead.baseUrl, sourceRequest),
      destination: new Side(context, state.envConfigWrite.baseUrl, destinationRequest),
      cache: { refusedLocations: new Set() },
    };
    // If `start` fails, the walk is skipped and the error arrives in the same handler as one from
    // the walk. After a stop, whatever error comes is taken as its consequence and reported as
    // "Stopped.", not as a failure.
    const outcome = await start(run)
      .then(() => walk(run))
      .then(
        () => summary(run),
        (error) => (state.stopRequested ? { message: "Stopped." } : failureLine(error)),
      );
    state.envConfigRead.currentStatusCallback?.(outcome);
    return outcome;
  }

  stop(): void {
    // The flag must be set before the abort: the aborted request fails, and the flag is what tells
    // that failure from a real one.
    this.state.stopRequested = true;
    this.#stop.abort();
  }
}

/**
 * The order matters. The sign-in comes before the requests to the destination in a real run, and
 * the source root before the destination root, which is compared with it.
 */
async function start(run: Run): Promise<void> {
  const { state, options } = run;
  // A state without items can take either mode. One with items can't, as simulated items have no
  // real copies to build on.
  if (state.objectsArray.length > 0 && isSimulated(state) !== options.simulateOnly)
    throw new StepFailure("A simulation and a real run can't continue each other. Start a new run.");
  // The token is refreshed only if it is empty and the run is real. A simulation passes this check
  // without one.
  if (!options.simulateOnly && !state.envConfigWrite.token && !(await refreshWriteToken(run)))
    throw new StepFailure("Cannot sign in to the destination subscription. Connect to it again.");
  await resolveWriteUser(run);
  await readDestinationTenant(run);
  await readSourceRoot(run);
  await readDestinationRoot(run);
}

async function resolveWriteUser({ state, destination, options }: Run): Promise<void> {
  const { userId } = state.envConfigWrite;
  const users = await destination.list(
    `/cms/subscription-users?include-tenant-user=true&${firstPage}`,
    `Cannot read userId for ${userId} from destination subscription`,
  );
  state.writeCmsUsers = users.map(({ id, email, status }) => ({
    id: readText(id),
    email: readText(email),
    status: readText(status),
  }));
  // The configured value stands unless it is an e-mail address in a real run. Only then is it
  // looked up and replaced by the user's id.
  state.writeUserId = userId;
  if (!userId.includes("@") || options.simulateOnly) return;
  // A user with the right address but another status doesn't count and leads to the failure below.
  const user = state.writeCmsUsers.find(
    ({ email, status }) => email === userId && ["ACTIVE", "INVITATION_PENDING"].includes(status),
  );
  if (!user) {
    throw new StepFailure(
      `No results returned for user email ${userId} with status 'ACTIVE' or 'INVITATION_PENDING' from destination subscription`,
    );
  }
  state.writeUserId = user.id;
}

async function readDestinationTenant({ state, destination }: Run): Promise<void> {
  const connection = state.envConfigWrite;
  const { auditVersion } = await destination.call(
    `/cms/tenants/${encodeURIComponent(connection.tenantId)}`,
    `Cannot read CMS service details for tenant ${connection.tenantId} from destination subscription`,
  );
  // Anything but the text "1" counts as version 2, also a missing value. It is stored in the
  // connection, where later steps can read it.
  connection.auditVersion = auditVersion === "1" ? 1 : 2;
  console.log(`Read CMS audit version: ${connection.auditVersion}`);
  state.readInitDestination = true;
}

async function readSourceRoot({ state, source }: Run): Promise<void> {
  const { rootId } = state;
  const root = await source.call(
    anyPath(rootId),
    `Cannot read root folder ${rootId} from current subscription`,
  );
  if (root.category !== "folder" && root.category !== "case")
    throw new StepFailure(`Root folder id ${rootId} is of type ${root.category}, expecting folder or case`);
  const failure = `Cannot get the root folder of the case instance ${root.id}`;
  // For a case, the first entry of its listing is taken as the root folder, so `readRootId` then
  // differs from the configured `rootId`. A folder is its own root.
  const [folder] =
    root.category === "case" ? await source.list(caseChildrenPath(root.type, root.id), failure) : [root];
  // Reached only for a case whose listing is empty.
  if (!folder) throw new StepFailure(failure);
  state.readRootId = readText(folder.id);
}

async function readDestinationRoot({ state, destination, options }: Run): Promise<void> {
  // `readRootId` must be set by now, or the check for nested folders has nothing to compare with.
  const { destinationId, readRootId } = state;
  const root = await destination.call(
    anyPath(destinationId),
    `Cannot read destination folder ${destinationId} from destination subscription`,
  );
  // A simulation creates nothing there, so it accepts a destination of another category.
  if (root.category !== "folder" && !options.simulateOnly)
    throw new StepFailure(`Destination id ${destinationId} is of type ${root.category}, expecting folder`);
  // The walk would find its own copies, without end.
  if ([root.id, root.ancestor_ids].flat(2).includes(readRootId))
    throw new StepFailure("The destination folder lies inside the source folder.");
  // Stored only after the checks, so a refused destination doesn't get into the state.
  state.writeRootId = readText(root.id);
  state.writeRootLinks = readRecord(root._links);
}

function summary({ state, options }: Run): StatusLine {
  const count = (test: (item: MigrationItem) => unknown) => state.objectsArray.filter(test).length;
  const items = (number: number) => `${number} ${number === 1 ? "item" : "items"}`;
  const failed = count(({ status }) => status === "ERROR");
  // An item that was skipped but still updated has been changed, so it isn't reported as skipped.
  const skipped = count(({ skipped, updated }) => skipped && !updated);
  const warned = count(({ hasWarning }) => hasWarning);
  const finished = options.simulateOnly ? "Simulation finished" : "Migration finished";
  const sentences = [
    failed > 0 ? `${finished}, but ${items(failed)} failed.` : `${finished}.`,
    skipped > 0 && `Skipped ${items(skipped)}.`,
    warned > 0 && `See the warnings for ${items(warned)}.`,
  ];
  // Sentences whose count is 0 are `false` and drop out. With 1 failed and 2 skipped items the
  // message is "Migration finished, but 1 item failed. Skipped 2 items." `isError` is left out
  // altogether if nothing failed.
  return { message: sentences.filter(Boolean).join(" "), ...(failed > 0 && { isError: true }) };
}

function failureLine(error: unknown): StatusLine {
  const message = error instanceof StepFailure ? error.description : messageOf(error);
  // An unexpected error is logged as a whole, to keep its stack. For a `StepFailure` the
  // description says enough.
  console.log(error instanceof StepFailure ? message : error);
  return { message, isError: true };
}
