import type { JsonRecord } from "#base/json";
import { type Failure, failure, type Success, success } from "#base/result";
import type { DeployedModel, ProcessInstance } from "#perspectives/process/services";
import type { Variables } from "./run-variables.ts";

export interface RequestFailure extends Failure {
  /** Missing or negative if no response arrived. */
  status?: number;
  headers?: Record<string, string>;
  /** The body of the response. */
  data?: unknown;
}

export type Answer<Data> = Success<Data> | RequestFailure;

/** The status of a failure that happened inside the instance. */
const stepFailed = 422;

type Instance = Pick<ProcessInstance, "id" | "endTime" | "variables">;

/** What the debugger asks of the services. None of these reports a failure by itself. */
export interface DebugRequests {
  deployWorkflowModel(model: JsonRecord): Promise<Answer<DeployedModel>>;
  /** @param token starts the instance in place of the developer's own */
  startInstanceById(definitionId: string, variables: Variables, token?: string): Promise<Answer<Instance>>;
  getHistoricInstance(id: string): Promise<Answer<Instance>>;
  readFailedJobs(instanceId: string): Promise<Answer<readonly { exceptionMessage: string }[]>>;
  deleteModel(id: string): Promise<Answer<unknown>>;
  /** The id of the model with a key, or null. For when the answer to its deployment was lost. */
  findModel(key: string): Promise<Answer<string | null>>;
  /** The id of the instance of a definition, or null. For when the answer to its start was lost. */
  findInstance(definitionId: string): Promise<Answer<string | null>>;
}

/** A temporary model and its instance. An id is "" until the service has confirmed it. */
interface TemporaryRun {
  readonly key: string;
  /** The variables of the instance as the debug run last knew them. */
  sent: Variables;
  modelId: string;
  processDefinitionId: string;
  id: string;
  /** Kept, because deleting the model may delete the history too. */
  outcome?: Outcome;
}

export interface Outcome {
  sent: Variables;
  returned: Variables;
}

/**
 * The temporary models of a debug run, by the key of the current element that each is for. A model is known from
 * before its deployment until its deletion, so every operation can be repeated after a failure: no element runs
 * twice, and no model is left behind.
 */
export class TemporaryRuns {
  readonly #runs = new Map<string, TemporaryRun>();
  readonly #requests: DebugRequests;
  readonly #keyPrefix: string;
  #count = 0;

  constructor(requests: DebugRequests, keyPrefix: string) {
    this.#requests = requests;
    this.#keyPrefix = keyPrefix;
  }

  /** "" if the element has no instance. */
  instanceIdOf(owner: string): string {
    return this.#runs.get(owner)?.id ?? "";
  }

  /** Deploys a model and starts it, unless an earlier attempt has done so. */
  async start(
    owner: string,
    build: (key: string) => JsonRecord,
    variables: Variables,
    token?: string,
  ): Promise<Answer<unknown>> {
    const earlier = this.#runs.get(owner);
    if (earlier?.processDefinitionId && !earlier.id) {
      const found = await this.#requests.findInstance(earlier.processDefinitionId);
      if (!found.ok) return found;
      earlier.id = found.data ?? "";
    }
    if (earlier?.id) return success(null);
    // The model may have been edited since.
    const discarded = await this.discard(owner);
    if (!discarded.ok) return discarded;

    const key = `${this.#keyPrefix}${++this.#count}`;
    // An empty field is no date or number.
    const sent = variables.map((each) =>
      each.value === "" && each.type !== "string" ? { ...each, value: null } : each,
    );
    const run: TemporaryRun = { key, sent, modelId: "", processDefinitionId: "", id: "" };
    this.#runs.set(owner, run);
    const deployed = await this.#requests.deployWorkflowModel(build(key));
    if (!deployed.ok) return deployed;
    run.modelId = deployed.data.id;
    run.processDefinitionId = deployed.data.processDefinitionId;
    const started = await this.#requests.startInstanceById(run.processDefinitionId, sent, token);
    if (started.ok) run.id = started.data.id;
    return started;
  }

  /**
   * The outcome of the instance, or null while it goes on.
   *
   * @param isOver tells the end by the variables, for an instance that stays alive
   */
  async check(owner: string, isOver: (variables: Variables) => boolean): Promise<Answer<Outcome | null>> {
    const run = this.#runs.get(owner);
    if (!run) return failure("The element hasn't been started.");
    if (run.outcome) return success(run.outcome);
    const instance = await this.#requests.getHistoricInstance(run.id);
    if (!instance.ok) return instance;
    const { endTime, variables } = instance.data;
    if (endTime || isOver(variables)) return success(this.end(owner, variables));
    const jobs = await this.#requests.readFailedJobs(run.id);
    if (!jobs.ok) return jobs;
    const [job] = jobs.data;
    return job ? { ...failure(job.exceptionMessage), status: stepFailed } : success(null);
  }

  /** What has happened to the variables of an instance that goes on, since the last call. */
  progress(owner: string, returned: Variables): Outcome {
    const run = this.#runs.get(owner);
    const sent = run?.sent ?? returned;
    if (run) run.sent = returned;
    return { sent, returned };
  }

  /** Records the variables with which the instance has ended. */
  end(owner: string, returned: Variables): Outcome | null {
    const run = this.#runs.get(owner);
    if (run) run.outcome = { sent: run.sent, returned };
    return run?.outcome ?? null;
  }

  /** Deletes the model. It stays known if that fails. */
  async discard(owner: string): Promise<Answer<unknown>> {
    const run = this.#runs.get(owner);
    if (!run) return success(null);
    const found = run.modelId ? success(run.modelId) : await this.#requests.findModel(run.key);
    const deleted = found.ok && found.data ? await this.#requests.deleteModel(found.data) : found;
    if (!deleted.ok && deleted.status !== 404) return deleted;
    this.#runs.delete(owner);
    return success(null);
  }

  /** Deletes the models of all elements but the given ones. True if none of them is left. */
  async discardAll(except: readonly string[] = []): Promise<boolean> {
    const owners = [...this.#runs.keys()].filter((owner) => !except.includes(owner));
    const answers = await Promise.all(owners.map((owner) => this.discard(owner)));
    return answers.every(({ ok }) => ok);
  }
}

/** Whether asking again is of no use until the model or the variables have changed. */
export const isFinal = ({ status }: RequestFailure): boolean => status === 400 || status === stepFailed;
