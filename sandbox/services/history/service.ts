/*
 * Builds GET routes for each family of instances, with paths and names taken from the family. A
 * request reads the records from the store, keeps those that isSeen grants to the caller's tenant
 * and the family, and puts them into the family's terms. Lists then go to answerList together with
 * their filters, while a single instance or its diagram goes through find, which answers 404 for
 * anything the caller may not see. Processes also get a list of activities and a route for one
 * instance; cases get a list of plan items instead.
 */
import {
  type Answer,
  type Call,
  HttpError,
  type Route,
  type ServiceFactory,
  type Store,
} from "#sandbox/kernel";
import { after, answerList, before, equals, like, on } from "#sandbox/services/lists";
import { type Family, families, familyOf, includes, inTermsOf } from "#sandbox/services/workflow-records";
import { drawInstance } from "./instance-picture.ts";
import { type HistoricInstance, historyIn } from "./records.ts";
import { instanceView, variableView } from "./views.ts";

/** The history of processes and cases, running ones included. */
export const history: ServiceFactory = (store) => ({
  name: "history",
  routes: families.flatMap((family) => familyRoutes(store, family)),
});

function familyRoutes(store: Store, family: Family): Route[] {
  const path = `${family.historyRoot}/historic-${family.name}-instances`;
  const records = () => historyIn(store);
  /** Lists the rows that belong to the family's instances in the caller's tenant. */
  const list = (key: string, rows: () => Iterable<{ processInstanceId: string }>): Route => ({
    method: "GET",
    path: `${family.historyRoot}/${key}`,
    answer(call) {
      const { instances } = records();
      // Tasks, activities and plan items carry no tenant of their own, so their instance decides.
      // A row whose instance has no record is left out.
      const seen = [...rows()].filter((row) => isSeen(instances.get(row.processInstanceId), family, call));
      const filters = { ...spans, assigneeLike: like("assignee"), planItemInstanceId: equals("id") };
      return answerList(
        call,
        seen.map((row) => inTermsOf(family, row)),
        { key, untold: true, filters },
      );
    },
  });
  const single: Route = {
    method: "GET",
    path: `${path}/:id`,
    answer: (call) => ({ status: 200, body: historicView(family, find(store, family, call), call.query) }),
  };
  return [
    { method: "GET", path, answer: (call) => listInstances(store, family, call) },
    {
      method: "GET",
      path: `${path}/:id/diagram`,
      // drawInstance doesn't look at tenant or family, so find has to run first and throw if the
      // instance isn't the caller's.
      answer: (call) => drawInstance(store, find(store, family, call).id),
    },
    list("historic-task-instances", () =>
      [...records().tasks.values()].map((task) => ({ ...task, variables: task.variables.map(variableView) })),
    ),
    // A single case is found through the list.
    ...(family.name === "case"
      ? [list("historic-plan-item-instances", () => records().planItems.values())]
      : [list("historic-activity-instances", () => records().activities.values()), single]),
  ];
}

const spans = {
  nameLike: like("name"),
  nameLikeIgnoreCase: like("name"),
  startedAfter: after("startTime"),
  startedBefore: before("startTime"),
  finishedAfter: after("endTime"),
  finishedBefore: before("endTime"),
  // Works by the presence of the member, which records get only when they end. "true" keeps rows
  // with an endTime; any other text keeps those without one.
  finished: (row: object, text: string) => (text === "true") === "endTime" in row,
};

function listInstances(store: Store, family: Family, call: Call): Answer {
  const { caller, query } = call;
  const user = query.get("involvedUser");
  // The tenant always limits the list. The contract narrows it further only if the parameter is
  // exactly "true", and an empty involvedUser counts as none.
  const shown = [...historyIn(store).instances.values()].filter(
    (instance) =>
      isSeen(instance, family, call) &&
      (query.get("filterByCurrentSubscription") !== "true" || instance.contractId === caller.contractId) &&
      (!user || instance.involved.includes(user)),
  );
  // The filters run on the views rather than the stored records. The computed key gives each
  // family its own parameter, such as caseInstanceId for the family named "case".
  return answerList(
    call,
    shown.map((instance) => historicView(family, instance, query)),
    {
      key: `historic-${family.name}-instances`,
      untold: true,
      filters: {
        ...spans,
        [`${family.name}InstanceId`]: equals("id"),
        startedBy: equals("startUserId"),
        dueAfter: after("dueDate"),
        dueBefore: before("dueDate"),
        dueOn: on("dueDate"),
      },
    },
  );
}

function historicView(family: Family, instance: HistoricInstance, query: URLSearchParams) {
  // The names are split at commas and not trimmed, so "a, b" asks for "a" and " b".
  const names = query.get("includeProcessVariablesByName")?.split(",");
  const hasAll = includes(family, query, "Variables");
  // Without either parameter no variable passes, and the member is left out of the view below. If
  // names were given but none fits, the view has an empty list.
  const variables = instance.variables.filter(({ name }) => hasAll || names?.includes(name));
  return inTermsOf(family, {
    ...instanceView(instance),
    processDefinitionDescription: instance.processDefinitionDescription,
    processDefinitionCategory: instance.processDefinitionCategory,
    startActivityId: instance.startActivityId,
    endActivityId: instance.endActivityId,
    deleteReason: instance.deleteReason,
    superProcessInstanceId: instance.superProcessInstanceId,
    ...((hasAll || names) && { variables: variables.map(variableView) }),
    ...(includes(family, query, "Comments") && { comments: instance.comments }),
  });
}

function find(store: Store, family: Family, call: Call): HistoricInstance {
  const { id = "" } = call.params;
  const instance = historyIn(store).instances.get(id);
  if (instance && isSeen(instance, family, call)) return instance;
  // An instance of another tenant or family gets the same answer as one that doesn't exist, so the
  // reply doesn't tell them apart.
  throw new HttpError(404, `There was no ${family.name} instance ${id}`, { errorCode: "NOT_FOUND" });
}

/**
 * A missing instance has no tenant to match and so isn't seen. Checking the family keeps a case
 * from turning up under the paths for processes, and the other way round.
 */
const isSeen = (instance: HistoricInstance | undefined, { name }: Family, { caller }: Call): boolean =>
  instance?.tenantId === caller.tenantId && familyOf(instance) === name;
