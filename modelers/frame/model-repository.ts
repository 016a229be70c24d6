import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import type { DiagramJson } from "#diagram/shapes";
import type { PageNamespace } from "./page-namespace.ts";

export type ReferencedKind = "process" | "case" | "decisionTable";

export interface NewDecisionTable {
  readonly name: string;
  readonly key: string;
  readonly description: string;
}

/** The host's access to the models that shapes can refer to. A failure is a rejection with a message for the user. */
export interface ModelRepository {
  /** Resolves to a list of `{ id, name, key }`. */
  listModels(kind: ReferencedKind, signal: AbortSignal): Promise<readonly unknown[]>;
  /** Without it, decision tables can be chosen, but neither created nor opened. */
  readonly decisionTables?: DecisionTableAccess;
}

export interface DecisionTableAccess {
  /** Resolves to the new table's `{ id, name, key }`. */
  create(table: NewDecisionTable): Promise<unknown>;
  /** Stores the edited model before the user leaves it. */
  saveModel(model: DiagramJson): Promise<unknown>;
  /** @param stepId the resource id of the shape that refers to the table */
  open(tableId: string, stepId: string): void;
}

/** The edited model as the repository knows it. */
export interface BaseModelData {
  readonly modelId: string;
  readonly name?: string;
  readonly key?: string;
  readonly description?: string;
  readonly lastUpdated?: string;
  readonly model?: { readonly modelType?: string };
}

const modelTypes = { process: 0, decisionTable: 4 };

/** The repository behind the addresses of `APP_URL` and `URL`, for a host whose server has them. */
export function restModelRepository(page: PageNamespace, base: BaseModelData): ModelRepository {
  const { modelId, name = "", key = "", description = "", lastUpdated = "" } = base;
  const listUrls = {
    process: () => page.APP_URL.getModelsUrl(`?modelType=${modelTypes.process}`),
    case: () => page.APP_URL.getCaseModelsUrl(`?excludeId=${encodeURIComponent(modelId)}`),
    decisionTable: () => page.APP_URL.getDecisionTableModelsUrl(),
  };
  return {
    listModels: async (kind, signal) => readList((await fetchJson(listUrls[kind](), { signal })).data),
    decisionTables: {
      create: (table) =>
        fetchJson(page.APP_URL.getModelsUrl(), {
          method: "POST",
          headers: { "Content-Type": "application/json" },
          body: JSON.stringify({ ...table, modelType: modelTypes.decisionTable }),
        }),
      saveModel: (model) =>
        fetchJson(page.URL.putModel(modelId), {
          method: "POST",
          headers: {
            Accept: "application/json",
            "Content-Type": "application/x-www-form-urlencoded; charset=UTF-8",
          },
          body: encodeForm({
            modeltype: base.model?.modelType ?? "",
            json_xml: JSON.stringify(model),
            name,
            key,
            description,
            newversion: "false",
            lastUpdated,
          }),
        }),
      open(tableId, stepId) {
        page.editorHistory.push({ id: modelId, name, key, stepId, type: "bpmnmodel" });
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

async function fetchJson(url: string, init: RequestInit): Promise<JsonRecord> {
  const response = await fetch(url, init);
  const body = readRecord(await response.json().catch(() => undefined));
  if (!response.ok)
    throw new Error(readText(body.message) || `The server answered with status ${response.status}.`);
  return body;
}
