import { isRecord, type JsonRecord, readRecord, readText, storedValue } from "#base/json";
import type { DiagramJson } from "#diagram/shapes";
import type { BaseModelData } from "./editor-manager.ts";
import type { PageNamespace } from "./page-namespace.ts";

export type ReferencedKind = "process" | "case" | "decisionTable";

export interface NewDecisionTable {
  readonly name: string;
  readonly key: string;
  readonly description: string;
  /** The id of the chosen stencil set. */
  readonly stencilSet?: string;
}

export interface StencilSetEntry {
  readonly id: string;
  readonly name: string;
}

/** The host's access to the models that shapes can refer to. A failure is a rejection with a message for the user. */
export interface ModelRepository {
  /** Resolves to a list of `{ id, name, key }`. */
  listModels(kind: ReferencedKind, signal: AbortSignal): Promise<readonly unknown[]>;
  /** Resolves to the key of a model that the list lacks, such as an older version of a listed one. */
  findKey?(kind: ReferencedKind, id: string, signal: AbortSignal): Promise<string>;
  /** Without it, decision tables can be chosen, but neither created nor opened. */
  readonly decisionTables?: DecisionTableAccess;
}

export interface DecisionTableAccess {
  /** The stencil sets that a new table can use. Without any, the form has no such choice. */
  readonly stencilSets?: readonly StencilSetEntry[];
  /** Resolves to the new table's `{ id, name, key }`. */
  create(table: NewDecisionTable): Promise<unknown>;
  /**
   * Stores the edited model before the user leaves it.
   * @param created what `create` was given, if the user leaves for a new table
   */
  saveModel(model: DiagramJson, created?: NewDecisionTable): Promise<unknown>;
  /** @param stepId the resource id of the shape that refers to the table */
  open(tableId: string, stepId: string): void;
}

const modelTypes = { process: 0, decisionTable: 4 };

const unexpectedAnswer = "The server's answer wasn't understood.";

/** The repository behind the addresses of `APP_URL` and `URL`, for a host whose server has them. */
export function restModelRepository(
  page: PageNamespace,
  base: BaseModelData,
  stencilSets: readonly StencilSetEntry[] = [],
): ModelRepository {
  const { modelId, name = "", key = "", description = "", lastUpdated = "" } = base;
  const listUrls = {
    process: () => page.APP_URL.getModelsUrl(`?modelType=${modelTypes.process}`),
    case: () => page.APP_URL.getCaseModelsUrl(`?excludeId=${encodeURIComponent(modelId)}`),
    decisionTable: () => page.APP_URL.getDecisionTableModelsUrl(),
  };
  return {
    listModels: async (kind, signal) => {
      const { data } = await fetchJson(listUrls[kind](), { signal });
      if (!Array.isArray(data)) throw new Error(unexpectedAnswer);
      return data;
    },
    decisionTables: {
      stencilSets,
      create: (table) =>
        fetchJson(page.APP_URL.getModelsUrl(), {
          method: "POST",
          headers: { "Content-Type": "application/json" },
          body: JSON.stringify({ ...table, modelType: modelTypes.decisionTable }),
        }),
      saveModel: (model, created) =>
        fetchJson(page.URL.putModel(modelId), {
          method: "POST",
          headers: {
            Accept: "application/json",
            "Content-Type": "application/x-www-form-urlencoded; charset=UTF-8",
          },
          body: encodeForm({
            modeltype: readText(readRecord(base.model).modelType),
            json_xml: JSON.stringify(model),
            name,
            key,
            description,
            newversion: "false",
            lastUpdated,
            ...(created && { stencilSet: created.stencilSet ?? "" }),
          }),
        }),
      open(tableId, stepId) {
        page.editorManager?.addHistoryItem(stepId, base);
        location.hash = `/decision-table-editor/${encodeURIComponent(tableId)}`;
      },
    },
  };
}

/** Spaces become "%20", where `URLSearchParams` would write "+". */
const encodeForm = (fields: Readonly<Record<string, string>>): string =>
  Object.entries(fields)
    .map((field) => field.map(encodeURIComponent).join("="))
    .join("&");

/** An empty answer is an empty record. Other text, such as a sign-in page, is a failure also with status 200. */
async function fetchJson(url: string, init: RequestInit): Promise<JsonRecord> {
  const response = await fetch(url, init);
  const body = storedValue((await response.text()) || "{}");
  if (!response.ok)
    throw new Error(
      readText(readRecord(body).message) || `The server answered with status ${response.status}.`,
    );
  if (!isRecord(body)) throw new Error(unexpectedAnswer);
  return body;
}
