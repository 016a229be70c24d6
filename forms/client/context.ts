/** The state of one `FormClient`, which its operations share. */
import type { FormDefinition } from "#forms/definition";
import type { FormsDesigner, PartialConfiguration } from "#forms/designer";
import type { ThemeRecord } from "#forms/themes";
import type { Problem } from "./checks/rules.ts";
import type { FormClientConfig } from "./config.ts";
import type { RenderResult } from "./host/designer-host.ts";
import type { LocaleDefinition } from "./locales.ts";
import type { RuntimeClient } from "./runtime/runtime-client.ts";
import { FormServiceClient } from "./service/form-service-client.ts";
import { AclStore } from "./store/acl-store.ts";
import { withDraftLock } from "./store/draft-locks.ts";
import { FormsIndexedDb } from "./store/forms-indexed-db.ts";

export interface DesignerListeners extends RenderResult {
  element: FormsDesigner;
  localRef: string;
  /** The record as the designer was given it, or has reported it since. */
  shownForm: FormDefinition;
  formDataChangedHandler(event: HTMLElementEventMap["kzrd-form-data-changed"]): void;
  localeChangedHandler(event: HTMLElementEventMap["kzrd-form-locale-changed"]): void;
}

interface ScrollHandler {
  element: HTMLElement;
  handler(): void;
  /** Of the form that the host shows. */
  runtimeInstanceId: string;
}

export class ClientContext {
  readonly formsIndexedDb: FormsIndexedDb;
  readonly aclsIndexedDb: AclStore;
  readonly serviceClient: FormServiceClient;
  /** Working copies by local reference: a designer's changes land here before they are stored. */
  readonly _formDefinition = new Map<string, FormDefinition>();
  /** The variables of the service's themes, by name. */
  readonly _themesCache = new Map<string, ThemeRecord>();
  /** By host element id. */
  readonly designerEventListeners = new Map<string, DesignerListeners>();
  /** By host element id. */
  readonly runtimeScrollHandlers = new Map<string, ScrollHandler>();
  /** By runtime instance id. */
  readonly runtimeClients = new Map<string, RuntimeClient>();
  /** What `updateAvailableComponents` was given last. */
  designerConfiguration: PartialConfiguration = {};

  /** The last task of each draft and of each host element. */
  readonly #queues = new Map<string, Promise<unknown>>();

  constructor(
    readonly config: FormClientConfig,
    readonly localeDefinition: LocaleDefinition,
  ) {
    this.formsIndexedDb = new FormsIndexedDb(config.tenant);
    this.aclsIndexedDb = new AclStore(config.tenant);
    this.serviceClient = new FormServiceClient(config);
  }

  /** @param task completes "… is required to" */
  requireService(task: string): FormServiceClient {
    if (!this.serviceClient.getConfig().baseUrl)
      throw new Error(`Initializing the Form Service URL is required to ${task}`);
    return this.serviceClient;
  }

  /** Runs a task after the earlier ones with that key: a draft's local reference, or the id of a host element. */
  enqueue<Result>(key: string, task: () => Promise<Result>): Promise<Result> {
    const result = (this.#queues.get(key) ?? Promise.resolve()).then(task, task);
    this.#queues.set(key, result);
    return result;
  }

  /** For saving, publishing and deleting: they wait for each other, and fail while another window has the draft. */
  withDraft<Result>(localRef: string, task: () => Promise<Result>): Promise<Result> {
    return this.enqueue(localRef, () => withDraftLock(localRef, task));
  }
}

/** @param subject such as "form create" */
export function requireValid(subject: string, problem: Problem): void {
  if (problem) throw new Error(`Invalid ${subject} parameters - ${problem}`);
}
