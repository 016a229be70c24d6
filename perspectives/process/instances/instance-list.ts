import {
  buildQueryFilter,
  type FilterRules,
  type ProcessInstance,
  pageQuery,
  readInstance,
  readPage,
  sortQuery,
} from "#perspectives/process/services";
import { createList } from "#shell/widgets";

export interface InstanceScope {
  /** Leaves out the instances of other subscriptions of the tenant. */
  currentOnly: boolean;
  /** Also loads the variables, which show what needs attention. */
  withVariables: boolean;
}

const instanceFilters: FilterRules = {
  name: { eq: "name", like: "nameLikeIgnoreCase" },
  startTime: { gt: "startedAfter", ge: "startedAfter", lt: "startedBefore", le: "startedBefore" },
  dueDate: { gt: "dueAfter", ge: "dueAfter", lt: "dueBefore", le: "dueBefore", eq: "dueOn" },
  startUserId: { eq: "startedBy" },
};

/** The running instances, the newest first. */
export const instanceListOptions: Parameters<typeof createList<ProcessInstance, InstanceScope>>[0] = {
  sort: "startTime",
  order: "desc",
  scope: { currentOnly: false, withVariables: false },
  load: ({ signal, filters, scope, ...query }) =>
    readPage(
      [
        `/workflow/v1/process-instances?${pageQuery(query)}${sortQuery(query)}`,
        buildQueryFilter(filters, instanceFilters),
        scope.withVariables ? "&includeProcessVariables=true" : "",
        scope.currentOnly ? "&filterByCurrentSubscription=true" : "",
      ].join(""),
      "process-instances",
      readInstance,
      signal,
    ),
};

export const instanceList = createList(instanceListOptions);
