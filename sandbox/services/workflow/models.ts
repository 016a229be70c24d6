/*
 * Keeps the deployed models in the store and turns their diagrams into processes that the engine
 * can run. Lookups for an owner go through `of`, which applies the rules of visibility, and
 * version numbers are derived from what that owner can see. `get`, `put` and `delete` work on the
 * records directly, without such a check.
 */
import { randomUUID } from "node:crypto";
import type { Collection, Store } from "#sandbox/kernel";
import type { DiagramJson } from "#sandbox/models/bpmn";
import { type Process, readCase, readProcess, textOf } from "#sandbox/models/engine";
import { type Family, familyOf, type Model, modelsIn, type Owner } from "#sandbox/services/workflow-records";

type FamilyName = Family["name"];

export interface Deployment {
  family?: "case";
  content: DiagramJson;
  deploymentSpace: Model["deploymentSpace"];
  sourceType: string | null;
}

/** The deployed models, and the processes that they describe. */
export class Models {
  readonly #records: Collection<Model>;
  /**
   * Keyed by the content object itself, so an equal copy is read anew. An entry can go once its
   * content is no longer in use.
   */
  readonly #processes = new WeakMap<DiagramJson, Process>();

  constructor(store: Store) {
    this.#records = modelsIn(store);
  }

  get(id: string): Model | undefined {
    return this.#records.get(id);
  }

  /** The models that are visible to an owner. */
  *of(owner: Owner, family: FamilyName = "process"): Generator<Model> {
    for (const model of this.#records.values()) if (isVisible(model, owner, family)) yield model;
  }

  /** By its own id or that of its process definition. */
  find(owner: Owner, id: string, family: FamilyName = "process"): Model | undefined {
    // An id that belongs to a model settles the search: if that model isn't visible, the answer is
    // undefined and no process definition is tried.
    const model = this.#records.get(id);
    if (model) return isVisible(model, owner, family) ? model : undefined;
    return [...this.of(owner, family)].find(({ processDefinitionId }) => processDefinitionId === id);
  }

  latest(owner: Owner, key: string, family?: FamilyName): Model | undefined {
    return this.latestOf(owner, family).find((model) => model.key === key);
  }

  /** One model for each key. */
  latestOf(owner: Owner, family?: FamilyName): Model[] {
    const latest = new Map<string, Model>();
    for (const model of this.of(owner, family)) {
      // Versions given by `deploy` start at 1, so 0 lets the first model of a key in.
      if (model.version > (latest.get(model.key)?.version ?? 0)) latest.set(model.key, model);
    }
    return [...latest.values()];
  }

  isLatest(model: Model): boolean {
    // The model serves as its own owner here, so it is compared with the models visible to its
    // tenant and subscription.
    return this.latest(model, model.key, model.family)?.id === model.id;
  }

  process({ content, family }: Pick<Model, "content" | "family">): Process {
    const known = this.#processes.get(content) ?? (family === "case" ? readCase : readProcess)(content);
    this.#processes.set(content, known);
    return known;
  }

  /** Stores a model as the next version of its key. */
  deploy({ tenantId, contractId }: Owner, { content, ...about }: Deployment): Model {
    const id = randomUUID();
    const { properties = {} } = content;
    // The property is "process_id" or "case_id", depending on the family.
    const key = textOf(properties, `${familyOf(about)}_id`);
    // Counts only models that this owner sees in the same family. If the latest is version 2, this
    // becomes 3, and an unknown key starts at 1.
    const version = (this.latest({ tenantId, contractId }, key, about.family)?.version ?? 0) + 1;
    // `about` brings the family, the space and the source type. A first version with the key
    // "twin" gets a definition id of "twin:1:" and the first four characters of its id.
    const model: Model = {
      id,
      key,
      name: textOf(properties, "name") || key,
      version,
      category: textOf(properties, "category"),
      ...about,
      processDefinitionId: `${key}:${version}:${id.slice(0, 4)}`,
      deployTime: new Date().toISOString(),
      tenantId,
      contractId,
      content,
    };
    this.put(model);
    return model;
  }

  put(model: Model): void {
    this.#records.put(model.id, model);
  }

  delete(id: string): void {
    this.#records.delete(id);
  }
}

/**
 * Another tenant's models are never visible. Within the tenant, a model outside the space "TENANT"
 * is seen only by the contract that deployed it.
 */
const isVisible = (model: Model, { tenantId, contractId }: Owner, family: FamilyName): boolean =>
  familyOf(model) === family &&
  model.tenantId === tenantId &&
  (model.deploymentSpace === "TENANT" || model.contractId === contractId);
