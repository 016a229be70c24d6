import { dataOr } from "#base/result";
import { optionalQuery, pageQuery, readAll, readWorkflowPage, sortQuery } from "#content/workflow";
import { readTask, type ServiceFamily, type Task } from "#perspectives/process/services";
import { awaitsList, followingLink, type PageQuery } from "#shell/perspective";
import {
  buildListFilterQuery,
  dayFilter,
  type FilterRow,
  type FilterRules,
  type List,
  type ListOptions,
  type ListQuery,
  nameFilter,
} from "#shell/widgets";
import { loadTaskInstances } from "./task-instances.ts";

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

const taskFilters: FilterRules = {
  assignee: nameFilter("assignee"),
  name: nameFilter("name"),
  owner: nameFilter("owner"),
  createTime: dayFilter("created", ["lt", "le", "eq", "ge", "gt"]),
  dueDate: dayFilter("due", ["lt", "le", "eq", "ge", "gt"], { withDays: true }),
  priority: { lt: "maximumPriority", eq: "priority", gt: "minimumPriority" },
};

/** What was asked for last. Whoever looks something up on another screen comes back to the same tasks. */
const lastQueries = new Map<ServiceFamily, Query>();

/**
 * The open tasks, the newest first, until others are asked for. While a deep link names a task, loading turns the pages
 * until it is found.
 * @param onLinked receives that task
 */
export const taskListOptions = (
  family: ServiceFamily,
  onLinked: (task: Task) => void,
): ListOptions<Task, TaskScope> & { scope: TaskScope } => ({
  sort: "createTime",
  order: "desc",
  scope: { definitionKey: "", unassignedOnly: false, instanceId: "", currentOnly: false },
  // The filters may leave out the task that a link names.
  ...(!awaitsList(family.tasks.linkAction) && lastQueries.get(family)),
  load: naming(
    family,
    followingLink(family.tasks.linkAction, (query) => readTasks(family, query), onLinked),
  ),
  async count(query) {
    const path = pathOf(family, query, "offset=0&count=1000");
    return dataOr(await readAll(path, family.tasks.listName, (row) => row), undefined)?.length;
  },
});

/** Whoever leaves the task that a link has led to comes back to the tasks that were listed before. */
export function leaveLinkedTask(family: ServiceFamily, list: List<Task, TaskScope>): void {
  const last = lastQueries.get(family);
  if (last && last.scope !== list.state().scope) list.replace(last);
}

function readTasks(family: ServiceFamily, { signal, ...query }: PageQuery<TaskScope>) {
  const { listName, includeVariables } = family.tasks;
  if (!awaitsList(family.tasks.linkAction)) lastQueries.set(family, query);
  const path = pathOf(family, query, `${pageQuery(query)}${sortQuery(query)}&${includeVariables}=true`);
  return readWorkflowPage(path, listName, (row) => readTask(family, row), signal);
}

type Load = ListOptions<Task, TaskScope>["load"];

/** Reads the instances, whose names the list shows, after the page of tasks. */
const naming =
  (family: ServiceFamily, load: Load): Load =>
  async (query) => {
    const page = await load(query);
    if (page.ok) void loadTaskInstances(family, page.data.rows);
    return page;
  };

const pathOf = (family: ServiceFamily, { scope, filters }: Query, paging: string): string =>
  [
    `${family.tasks.path}?`,
    scope.definitionKey && `${family.definitionKey}=${encodeURIComponent(scope.definitionKey)}&`,
    scope.unassignedOnly ? "unassigned=true&" : "",
    paging,
    optionalQuery(family.instanceId, scope.instanceId),
    buildListFilterQuery(filters.map(inclusive), taskFilters),
    optionalQuery("filterByCurrentSubscription", scope.currentOnly),
  ].join("");

/** The service's bounds of a priority include the bound itself. */
function inclusive(row: FilterRow): FilterRow {
  if (row.column !== "priority" || row.operator === "eq") return row;
  const bound = Number(row.filter);
  return { ...row, filter: String(row.operator === "lt" ? Math.ceil(bound) - 1 : Math.floor(bound) + 1) };
}
