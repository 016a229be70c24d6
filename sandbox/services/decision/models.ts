/*
 * Keeps decision models as numbered versions, and runs the latest of a key. The records of all
 * tenants share one collection; `all` narrows them to the owner's tenant, and lookups by key,
 * version counting and execution build on it. Content is stored as plain fields and read into a
 * model again whenever it is needed.
 */
import { randomUUID } from "node:crypto";
import { type Caller, type Collection, type Fields, HttpError, type Store } from "#sandbox/kernel";
import {
  type DecisionModel,
  evaluate,
  type FindTable,
  isDiagram,
  modelJson,
  readModel,
} from "#sandbox/models/dmn";
import { Problem, type Variable } from "#sandbox/models/engine";

/** One version of a table or diagram. The whole tenant sees it. */
export interface DeployedModel {
  id: string;
  key: string;
  name: string;
  version: number;
  category: string;
  kind: "table" | "diagram";
  deployTime: string;
  tenantId: string;
  /** The subscription that deployed it. */
  contractId: string;
  content: Fields;
}

type Owner = Pick<Caller, "tenantId" | "contractId">;

const kindOf = (model: DecisionModel) => (isDiagram(model) ? "diagram" : "table");

/** The decision models of one tenant. */
export class DecisionModels {
  readonly #records: Collection<DeployedModel>;
  readonly #owner: Owner;

  constructor(store: Store, { tenantId, contractId }: Owner) {
    this.#records = store.collection("decision/models");
    this.#owner = { tenantId, contractId };
  }

  /** The oldest first. */
  all(): DeployedModel[] {
    return [...this.#records.values()].filter(({ tenantId }) => tenantId === this.#owner.tenantId);
  }

  /** By key. */
  latest(): Map<string, DeployedModel> {
    // A later entry replaces an earlier one with its key, so versions 1, 2 and 3 leave 3. This
    // relies on the order of `all`.
    return new Map(this.all().map((model) => [model.key, model]));
  }

  /**
   * An arrow function keeps its `this` when it is handed to `evaluate` or `validate` on its own.
   */
  readonly findTable: FindTable = (key) => {
    const stored = this.latest().get(key);
    const model = stored && readModel(stored.content);
    return model && !isDiagram(model) ? model : undefined;
  };

  /** Stores a valid model as the next version of its key, and so the tables that a diagram brings. */
  deploy(content: Fields, id: string = randomUUID()): DeployedModel {
    const model = readModel(content);
    const tables = isDiagram(model) ? model.tables : [];
    // All keys are checked before anything is stored, so a conflict in one table doesn't leave a
    // diagram half deployed.
    for (const each of [model, ...tables]) this.#refuseOtherKind(each);
    for (const table of tables) this.deploy(modelJson(table));
    const { key, name, category } = model;
    // A new key starts at 1; a key whose latest version is 2 gets 3.
    const version = (this.latest().get(key)?.version ?? 0) + 1;
    // The tables now have records of their own, where `findTable` looks them up by key, so the
    // diagram's record leaves them out.
    const { decisionTables: _, ...own } = content;
    const deployed: DeployedModel = {
      id,
      key,
      name: name || key,
      version,
      category,
      kind: kindOf(model),
      deployTime: new Date().toISOString(),
      ...this.#owner,
      content: { ...own, id, version },
    };
    this.#records.put(id, deployed);
    return deployed;
  }

  /**
   * Doesn't check the tenant. The caller must have found the id among `all` first.
   */
  delete(id: string): void {
    this.#records.delete(id);
  }

  /** Runs the latest version of a key. */
  async execute(key: string, inputs: Variable[]): Promise<Variable[]> {
    const stored = this.latest().get(key);
    if (!stored) throw new Problem(`There is no decision model ${key}`);
    return evaluate(readModel(stored.content), inputs, this.findTable);
  }

  #refuseOtherKind(model: DecisionModel): void {
    const taken = this.latest().get(model.key);
    if (!taken || taken.kind === kindOf(model)) return;
    throw new HttpError(409, `The key ${model.key} belongs to the ${taken.kind} ${taken.name}`, {
      errorCode: "CONFLICT",
    });
  }
}
