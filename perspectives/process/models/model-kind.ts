import type { Icon } from "@phosphor-icons/react";
import { type JsonRecord, readName, readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import type { ServiceFamily } from "#perspectives/process/services";
import type { AppConfig } from "#shell/config";
import type { Conversion, FilterRules, HeadCell } from "#shell/widgets";

/** Where a list of models comes from. */
export interface ModelSource {
  /** Where the service keeps the models. */
  path: string;
  /** The name of the service's lists of them. */
  listName: string;
  filters: FilterRules;
  /** The query parameter that asks for latest versions only. Default: "latestVersion". */
  latestParameter?: string;
}

/** What differs between the kinds of models: processes, cases, decisions … */
export interface ModelKind extends ModelSource {
  names: { one: string; many: string };
  icon: Icon;
  /** The list's columns, where they aren't `modelColumns`. */
  columns?: HeadCell<ModelVersion>[];
  /** The rows of a version's details below its key, version and category, where they aren't those of a process. */
  describe?(model: ModelVersion): Record<string, string>;
  /** The service takes no deployment space. */
  isTenantWide?: boolean;
  /** Requests that delete versions count as user actions. */
  recordsDeletion?: boolean;
  /** Where instances run on such models, which may end when a version is deleted. */
  family?: ServiceFamily;
  canImport(config: AppConfig): boolean;
  /** The `accept` value of the file picker. */
  fileTypes: string;
  keyOf(model: JsonRecord): string;
  /** The member with further models that come with a model. The service stores each by itself. */
  includedModels?: string;
  /** Whether the service takes a model only once others are stored. */
  needsOthers?(model: JsonRecord): boolean;
  /** A stored model as its editor takes it. */
  open(model: JsonRecord): JsonRecord;
  /** A model from a file as the service stores it. */
  import(model: JsonRecord): JsonRecord;
  /** Fits a model from elsewhere to what is stored here. */
  adopt?(model: JsonRecord): Promise<Result<Conversion>>;
  /** Makes a model of a document that other tools write. */
  convert(document: File, signal: AbortSignal): Promise<Result<Conversion>>;
}

/** One version of a model. Names are the service's own, since columns and filters use them. */
export interface ModelVersion {
  id: string;
  key: string;
  name: string;
  version: number | null;
  category: string;
  /** Who sees it: "TENANT" or "SUBSCRIPTION". */
  deploymentSpace: string;
  /** Tells models apart. The tenant and its subscriptions can each have one with the same `key`. */
  listKey: string;
  /** In capital letters; null for models that were drawn here. */
  sourceType: string | null;
  definitionId: string;
  /** Of a decision model: "table" or "diagram", if the service tells. */
  kind: string;
}

/** A version within a sentence; without its number where the service doesn't tell it. */
export const nameVersion = ({ name, version }: ModelVersion): string =>
  version === null ? name : `version ${version} of ${name}`;

export function readModelVersion(value: unknown): ModelVersion | null {
  const model = readRecord(value);
  const id = readText(model.id);
  if (id === "") return null;
  const key = readText(model.key);
  const deploymentSpace = readText(model.deploymentSpace) || "TENANT";
  return {
    id,
    key,
    name: readName(model.name) || key,
    version: Number(readText(model.version)) || null,
    category: readText(model.category),
    deploymentSpace,
    listKey: `${deploymentSpace}/${key}`,
    sourceType: readText(model.sourceType).toUpperCase() || null,
    definitionId: readText(model.processDefinitionId ?? model.caseDefinitionId),
    kind: readText(model.kind),
  };
}
