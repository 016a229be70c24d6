/** The history of the workflows that run batches, and the pages in which it comes. */
import { isRecord, type JsonRecord, readList, readRecord } from "#base/json";
import { copyToJson, type JsonTarget, type JsonType } from "../base/json.ts";
import { UserInfo } from "./account.ts";
import { entity, nullableTexts, readEntities, texts } from "./entity.ts";
import { Env } from "./names.ts";
import { NameValue } from "./service-request.ts";

/** An instance whose `variables` are pairs of name and value. A `workflowDefinition` is read, but never written. */
function instance<Fields extends object>(defaults: () => Fields) {
  // The fields come in through `object`, so the compiler knows only `variables` here; the casts on
  // the returned class add `Fields` to its type again.
  class Instance extends entity(() => ({ ...(defaults() as object), variables: [] as NameValue[] })) {
    override toJson(target?: JsonTarget): JsonRecord {
      return copyToJson(this, {}, target, undefined, ["workflowDefinition"]);
    }

    /**
     * The wire names the definition `workflow-definition`, the class `workflowDefinition`, so it
     * is renamed before the generic reader sees the record.
     */
    override fromJson(json: unknown, target?: JsonTarget): this {
      const { variables, "workflow-definition": definition } = readRecord(json);
      // Anything but a record, such as a text or a missing key, becomes null. The copy is shallow:
      // nested objects are still shared with the parsed JSON.
      const workflowDefinition = isRecord(definition) ? { ...definition } : null;
      // `workflowDefinition` stands after the spread and so wins over a key of that name in the
      // JSON.
      super.fromJson({ ...readRecord(json), workflowDefinition }, target);
      // This must follow `super.fromJson`, which also gets the raw `variables`: the last
      // assignment decides that the field holds `NameValue` objects.
      this.variables = readList(variables).map((variable) => new NameValue(readRecord(variable)));
      return this;
    }
  }
  return Instance as JsonType<Instance> as JsonType<Instance & Fields>;
}

export class HistoricProcessInstance extends instance(() => ({
  ...nullableTexts("endTime"),
  ...texts("id", "name", "startTime", "startUserId"),
  ...nullableTexts("terminateReason", "type"),
  ...texts("processDefinitionId", "processDefinitionSourceType"),
})) {}

/**
 * `workflowDefinition` is declared here for its type and its null default; the inherited
 * `fromJson` supplies the value. As `toJson` leaves it out, it doesn't survive being written and
 * read again.
 */
export class HistoricInstance extends instance(() => ({
  ...texts("id", "name", "definitionName", "definitionId", "startTime", "dueDate", "state"),
  ...nullableTexts("type"),
  workflowDefinition: null as JsonRecord | null,
  definitionSourceType: "",
})) {}

export class ProcessInstanceInfo extends instance(() => ({
  ...texts("id", "name", "processDefinitionName", "processDefinitionDescription", "processDefinitionId"),
  ...texts("processDefinitionSourceType", "startTime", "endTime", "state"),
  ...nullableTexts("type"),
  workflowDefinition: null as JsonRecord | null,
})) {}

/**
 * Built on `entity` and not on `instance`, so `variables` are not turned into `NameValue` objects
 * here.
 */
export class HistoricActivityInstance extends entity(() => ({
  ...texts("id", "activityId", "activityName", "activityType"),
  ...texts("processDefinitionId", "processInstanceId", "executionId"),
  ...nullableTexts("taskId", "calledProcessInstanceId", "assignee", "startTime", "endTime"),
  durationInMillis: 0,
  ...texts("tenantId", "subscriptionId"),
  ...nullableTexts("terminateReason"),
  variables: [] as unknown[],
})) {}

export class FailedAsyncJob extends entity(() => ({
  ...texts("id", "processInstanceId", "processDefinitionId", "executionId", "elementId", "elementName"),
  retries: 0,
  exceptionMessage: "",
  ...nullableTexts("dueDate", "createTime"),
  ...texts("tenantId", "subscriptionId"),
})) {}

export class AuditLogEntry extends entity(() => ({
  ...texts("eventTime", "eventType", "subject", "activityId", "activityName", "activityType", "executionId"),
  ...texts("processInstanceName", "processInstanceStartTime", "processInstanceDeleteTime"),
  ...texts("processDefinitionId", "processInstanceId", "terminateReason", "status"),
  ...texts("errorCode", "errorMessage", "errorDetail", "errorTimeStamp"),
  ...texts("reviewerName", "reviewerEmail", "reviewerStatus", "reviewerLastUpdated"),
  taskCount: 0,
  ...texts("userId", "variableName"),
  variableValue: null as unknown,
  ...texts("sourceType", "processDefinitionSourceType"),
  user: undefined as UserInfo | undefined,
})) {
  /**
   * The default of `user` is undefined, which tells the generic reader nothing of its class, so
   * the user is built here.
   */
  override fromJson(json: unknown, target?: JsonTarget): this {
    const { user, ...others } = readRecord(json);
    // With a missing or null user this step is skipped, and no empty `UserInfo` is made.
    if (user) this.user = new UserInfo(user, target);
    // Only the other fields go on; with `user` among them, the generic reader would get the raw
    // record for a field that is already set.
    return super.fromJson(others, target);
  }
}

export class PaginationInfo extends entity(() => ({ size: 0, totalElements: 0, totalPages: 0, number: 0 })) {}

/** A HAL page whose `entries` lie under `key` of `_embedded`. The fields of `beside` stand next to that. */
function halPage<Entry, Beside extends object>(
  key: string,
  readEntries: (list: unknown, target?: JsonTarget) => Entry[],
  beside: () => Beside,
) {
  class Page extends entity(() => ({ entries: [] as Entry[], ...(beside() as object) })) {
    override toJson(target?: JsonTarget): JsonRecord {
      // The generic writer puts `entries` beside the other fields, and this moves them down. A
      // `HistoricInstanceList` becomes `{ _embedded: { "historic-instances": [...] }, page,
      // serverTime }`.
      const { entries, ...others } = super.toJson(target);
      return { _embedded: { [key]: entries }, ...others };
    }

    override fromJson(json: unknown, target?: JsonTarget): this {
      // This call is for the fields of `beside`, which lie at the top level. The entries lie two
      // levels down, so they are read separately afterwards.
      super.fromJson(json, target);
      this.entries = readEntries(readRecord(readRecord(json)._embedded)[key], target);
      return this;
    }
  }
  return Page as JsonType<Page> as JsonType<Page & Beside>;
}

/**
 * Binds the entry class first, which leaves a function of the shape that `halPage` takes as
 * `readEntries`.
 */
const listOf =
  <Entry>(Type: JsonType<Entry>) =>
  (list: unknown, target?: JsonTarget) =>
    readEntities(list, Type, target);

/**
 * A function and not a constant, so each call makes its own `PaginationInfo` and no two pages
 * share one.
 */
const paged = () => ({ page: new PaginationInfo() });

const readRecords = (list: unknown) => readList(list).map(readRecord);

export class HistoricProcessInstanceList extends halPage(
  "historic-process-instances",
  listOf(HistoricProcessInstance),
  paged,
) {}

export class HistoricInstanceList extends halPage("historic-instances", listOf(HistoricInstance), () => ({
  ...paged(),
  serverTime: "",
})) {}

export class HistoricActivityInstanceList extends halPage(
  "historic-activity-instances",
  listOf(HistoricActivityInstance),
  paged,
) {}

export class AuditLogList extends halPage("process-instances-audit-log", listOf(AuditLogEntry), paged) {}

/**
 * The key must match the wire letter for letter: "failedasync" has no hyphen, though the class
 * name has two words there.
 */
export class FailedAsyncJobList extends halPage("failedasync-jobs", listOf(FailedAsyncJob), paged) {}

/**
 * The entries stay plain records without a class, and nothing stands beside `_embedded`, not even
 * paging.
 */
export class WorkflowDefinitionList extends halPage("workflow-definitions", readRecords, () => ({})) {}

export class ProcessModelList extends entity(() => ({ processModels: [] as JsonRecord[] })) {
  /**
   * Writes the first of the two forms that `fromJson` takes, so the models can be read back.
   * `page` is a constant empty record, which `fromJson` ignores.
   */
  override toJson(target?: JsonTarget): JsonRecord {
    return { definition: super.toJson(target), page: {} };
  }

  /** The answer holds a definition with its models, or is itself one model. */
  override fromJson(json: unknown, _target?: JsonTarget): this {
    const source = readRecord(json);
    // `definition` is tried first; a single model is known by its `activityFlow` and becomes a
    // list of one. With neither, the list stays as it was.
    if (source.definition) this.processModels = readRecords(readRecord(source.definition).processModels);
    else if (source.activityFlow) this.processModels = [source];
    return this;
  }
}

/** The filter of a history search. */
export class HistoricInstanceQuery extends entity(() => ({
  includeVariablesByName: [] as string[],
  startedAfter: null as Date | null,
  startedBefore: null as Date | null,
  includeInprogress: false,
  includeSuspended: false,
  includeError: false,
  definitionCategory: Env.Prod as Env,
  type: [] as unknown[],
  definitionNames: null as string[] | null,
  variables: [] as unknown[],
  ...nullableTexts("nameLikeIgnoreCase"),
})) {
  override fromJson(json: unknown, target?: JsonTarget): this {
    super.fromJson(json, target);
    // A field that starts as null doesn't tell the generic reader that it holds a date.
    this.startedAfter &&= new Date(this.startedAfter);
    // `&&=` keeps null as null, which means no bound; `new Date(null)` would be the start of 1970.
    // A text that can't be parsed gives an invalid date, not an exception.
    this.startedBefore &&= new Date(this.startedBefore);
    return this;
  }
}
