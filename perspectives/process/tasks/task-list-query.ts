import { dataOr, type Result, success } from "#base/result";
import {
  buildQueryFilter,
  type FilterRules,
  nameFilter,
  optionalQuery,
  pageQuery,
  readAll,
  readPage,
  readTask,
  type ServiceFamily,
  sortQuery,
  type Task,
} from "#perspectives/process/services";
import { setUrlLoaded, useNavigation } from "#shell/perspective";
import type { FilterRow, ListOptions, ListPage, ListQuery } from "#shell/widgets";

export interface TaskScope {
  /** "" for all models. */
  definitionKey: string;
  unassignedOnly: boolean;
  /** "" for all instances. */
  instanceId: string;
  /** Leaves out the tasks of other subscriptions of the tenant. */
  currentOnly: boolean;
}

type Query = ListQuery<TaskScope>;

const timeFilter = (name: string) => ({
  lt: `${name}Before`,
  le: `${name}Before`,
  eq: `${name}On`,
  ge: `${name}After`,
  gt: `${name}After`,
});

const taskFilters: FilterRules = {
  assignee: nameFilter("assignee"),
  name: nameFilter("name"),
  owner: nameFilter("owner"),
  createTime: timeFilter("created"),
  dueDate: timeFilter("due"),
  priority: { lt: "maximumPriority", eq: "priority", gt: "minimumPriority" },
};

/**
 * The open tasks, the newest first. While a deep link names a task, loading turns the pages until it is found.
 * @param onLinked receives that task
 */
export const taskListOptions = (
  family: ServiceFamily,
  onLinked: (task: Task) => void,
): ListOptions<Task, TaskScope> & { scope: TaskScope } => ({
  sort: "createTime",
  order: "desc",
  scope: { definitionKey: "", unassignedOnly: false, instanceId: "", currentOnly: false },
  async load({ signal, ...query }) {
    const { deepLink, urlLoaded } = useNavigation.getState();
    const isLinked = !urlLoaded && deepLink.action === family.tasks.linkAction && deepLink.id !== "";
    if (!isLinked) return readTasks(family, query, signal);
    const answer = await findPage(family, query, deepLink.id, signal);
    if (!answer.ok || signal.aborted) return answer;
    setUrlLoaded();
    const task = answer.data.rows.find(({ id }) => id === deepLink.id);
    if (task) onLinked(task);
    else console.log("Could not find the URL object in collection");
    return answer;
  },
  async count(query) {
    const path = pathOf(family, query, "offset=0&count=1000");
    return dataOr(await readAll(path, family.tasks.listName, (row) => row), undefined)?.length;
  },
});

function readTasks(family: ServiceFamily, query: Query, signal: AbortSignal) {
  const { listName, includeVariables } = family.tasks;
  const path = pathOf(family, query, `${pageQuery(query)}${sortQuery(query)}&${includeVariables}=true`);
  return readPage(path, listName, (row) => readTask(family, row), signal);
}

/** The page that holds a task, else the last one. */
async function findPage(
  family: ServiceFamily,
  query: Query,
  taskId: string,
  signal: AbortSignal,
): Promise<Result<ListPage<Task>>> {
  for (let { page } = query; ; page++) {
    const answer = await readTasks(family, { ...query, page }, signal);
    if (!answer.ok) return answer;
    const { rows, nextLink, total = 0 } = answer.data;
    const hasNext = Boolean(nextLink) || (page + 1) * query.rowsPerPage < total;
    if (!hasNext || rows.some(({ id }) => id === taskId)) return success({ ...answer.data, page });
  }
}

const pathOf = (family: ServiceFamily, { scope, filters }: Query, paging: string): string =>
  [
    `${family.tasks.path}?`,
    scope.definitionKey && `${family.definitionKey}=${encodeURIComponent(scope.definitionKey)}&`,
    scope.unassignedOnly ? "unassigned=true&" : "",
    paging,
    optionalQuery(family.instanceId, scope.instanceId),
    buildQueryFilter(filters.map(inclusive), taskFilters),
    optionalQuery("filterByCurrentSubscription", scope.currentOnly),
  ].join("");

/** The service's bounds of a priority include the bound itself. */
function inclusive(row: FilterRow): FilterRow {
  if (row.column !== "priority" || row.operator === "eq") return row;
  const bound = Number(row.filter);
  return { ...row, filter: String(row.operator === "lt" ? Math.ceil(bound) - 1 : Math.floor(bound) + 1) };
}
