/** The state of one `FormClient`, which its operations share. */
import type { FormDefinition } from "#forms/definition";
import type { ThemeRecord } from "#forms/themes";
import type { Problem } from "./checks/rules.ts";
import type { FormClientConfig } from "./config.ts";
import type { LocaleDefinition } from "./locales.ts";
import { FormServiceClient } from "./service/form-service-client.ts";
import { AclStore } from "./store/acl-store.ts";
import { FormsIndexedDb } from "./store/forms-indexed-db.ts";

export class ClientContext {
  readonly formsIndexedDb = new FormsIndexedDb();
  readonly aclsIndexedDb = new AclStore();
  readonly serviceClient: FormServiceClient;
  /** Working copies by local reference: a designer's changes land here before they are stored. */
  readonly _formDefinition = new Map<string, FormDefinition>();
  /** The variables of the service's themes, by name. */
  readonly _themesCache = new Map<string, ThemeRecord>();
  /** Shows a replaced draft in the designer of that host element. Whoever opens designers sets it. */
  reloadDesigner: ((hostId: string, form: FormDefinition) => Promise<void>) | undefined;

  /** The last task of each draft. */
  readonly #queues = new Map<string, Promise<unknown>>();

  constructor(
    readonly config: FormClientConfig,
    readonly localeDefinition: LocaleDefinition,
  ) {
    this.serviceClient = new FormServiceClient(config);
  }

  /** @param task completes "… is required to" */
  requireService(task: string): FormServiceClient {
    if (!this.serviceClient.getConfig().baseUrl)
      throw new Error(`Initializing the Form Service URL is required to ${task}`);
    return this.serviceClient;
  }

  /** Runs a task after the earlier ones of that draft, so that it sends the ids and times that they got. */
  enqueue<Result>(localRef: string, task: () => Promise<Result>): Promise<Result> {
    const result = (this.#queues.get(localRef) ?? Promise.resolve()).then(task, task);
    this.#queues.set(localRef, result);
    return result;
  }
}

/** @param subject such as "form create" */
export function requireValid(subject: string, problem: Problem): void {
  if (problem) throw new Error(`Invalid ${subject} parameters - ${problem}`);
}
