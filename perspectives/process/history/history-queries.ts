import { dataOr } from "#base/result";
import { optionalQuery, pageQuery, readAll, readWorkflowPage, sortQuery } from "#content/workflow";
import { createFoundInstances, findInstances } from "#perspectives/process/instances";
import {
  type AuditRecord,
  type HistoricInstance,
  historicInstancesPath,
  readAuditRecord,
  readHistoricInstance,
  type ServiceFamily,
} from "#perspectives/process/services";
import {
  buildListFilterQuery,
  dayFilter,
  type FilterRules,
  type ListOptions,
  type ListQuery,
  nameFilter,
} from "#shell/widgets";

export type AuditType = "task" | "activity" | "planItem";

const collections: Record<AuditType, string> = {
  task: "historic-task-instances",
  activity: "historic-activity-instances",
  planItem: "historic-plan-item-instances",
};

const historyFilters: FilterRules = {
  name: { eq: "name", like: "nameLikeIgnoreCase" },
  assignee: nameFilter("assignee"),
  startTime: dayFilter("started", ["gt", "lt"]),
  endTime: dayFilter("finished", ["gt", "lt"]),
  startUserId: { eq: "startedBy" },
};

/** Running and ended ones. */
export const useHistoricInstances = createFoundInstances();

/** What was asked for last. Whoever looks something up on another screen comes back to the same rows. */
const lastQueries = {
  audits: new Map<string, ListQuery<undefined>>(),
  instances: new Map<ServiceFamily, ListQuery<HistoryScope>>(),
};

/** The tasks, activities or plan items of one instance in their order, or those of all instances, the newest first. */
export const auditListOptions = (
  family: ServiceFamily,
  auditType: AuditType,
  instanceId = "",
): ListOptions<AuditRecord, undefined> => ({
  sort: "startTime",
  order: instanceId === "" ? "desc" : "asc",
  ...(instanceId === "" && lastQueries.audits.get(family.wfService + auditType)),
  async load({ signal, filters, ...query }) {
    if (instanceId === "") lastQueries.audits.set(family.wfService + auditType, { filters, ...query });
    const page = await readWorkflowPage(
      [
        `${family.history.root}/${collections[auditType]}?${pageQuery(query)}${sortQuery(query)}`,
        buildListFilterQuery(filters, historyFilters),
        optionalQuery(family.instanceId, instanceId),
        "&includeTaskAssignments=true&includeUserIds=false&includeTaskLocalVariables=true&includeGroupIds=false",
      ].join(""),
      collections[auditType],
      (row) => readAuditRecord(family, row),
      signal,
    );
    if (page.ok && instanceId === "") {
      const instances = { path: historicInstancesPath(family), listName: family.history.instances };
      void findInstances(useHistoricInstances, instances, page.data.rows);
    }
    return page;
  },
});

/** Texts are "" for all. */
export interface HistoryScope {
  definitionKey: string;
  involvedUser: string;
  instanceId: string;
  finishedOnly: boolean;
  /** Leaves out the instances of other subscriptions of the tenant. */
  currentOnly: boolean;
}

/** Running and ended instances, the newest first, until others are asked for. */
export function historicListOptions(
  family: ServiceFamily,
): ListOptions<HistoricInstance, HistoryScope> & { scope: HistoryScope } {
  const { instances, includeComments } = family.history;
  const pathOf = ({ scope, filters }: ListQuery<HistoryScope>, paging: string, includes = "") =>
    [
      `${historicInstancesPath(family)}?${paging}`,
      optionalQuery("involvedUser", scope.involvedUser),
      optionalQuery(family.instanceId, scope.instanceId),
      optionalQuery("finished", scope.finishedOnly),
      optionalQuery(family.definitionKey, scope.definitionKey),
      buildListFilterQuery(filters, historyFilters),
      includes,
      optionalQuery("filterByCurrentSubscription", scope.currentOnly),
    ].join("");
  return {
    sort: "startTime",
    order: "desc",
    scope: { definitionKey: "", involvedUser: "", instanceId: "", finishedOnly: false, currentOnly: false },
    ...lastQueries.instances.get(family),
    load({ signal, ...query }) {
      lastQueries.instances.set(family, query);
      return readWorkflowPage(
        pathOf(query, pageQuery(query) + sortQuery(query), `&${includeComments}=true`),
        instances,
        (row) => readHistoricInstance(family, row),
        signal,
      );
    },
    count: async (query) =>
      dataOr(await readAll(pathOf(query, "offset=0&count=10000"), instances, (row) => row), undefined)
        ?.length,
  };
}
