import { type Answer, type Call, HttpError, type ServiceFactory, type Store } from "#sandbox/kernel";
import { after, answerList, before, equals, like, on } from "#sandbox/services/lists";
import { drawInstance } from "./instance-picture.ts";
import { type HistoricInstance, historyIn } from "./records.ts";
import { instanceView, variableView } from "./views.ts";

const HISTORY = "/workflow-history/v1";
const INSTANCES = `${HISTORY}/historic-process-instances`;

/** The history of process instances, running ones included. */
export const history: ServiceFactory = (store) => ({
  name: "history",
  routes: [
    { method: "GET", path: INSTANCES, answer: (call) => listInstances(store, call) },
    {
      method: "GET",
      path: `${INSTANCES}/:id`,
      answer: (call) => ({ status: 200, body: historicView(find(store, call), call.query) }),
    },
    {
      method: "GET",
      path: `${INSTANCES}/:id/diagram`,
      answer: (call) => drawInstance(store, find(store, call).id),
    },
    {
      method: "GET",
      path: `${HISTORY}/historic-activity-instances`,
      answer: (call) =>
        answerList(call, seenBy(store, call, historyIn(store).activities.values()), {
          key: "historic-activity-instances",
          untold: true,
          filters: spans,
        }),
    },
    {
      method: "GET",
      path: `${HISTORY}/historic-task-instances`,
      answer: (call) =>
        answerList(
          call,
          seenBy(store, call, historyIn(store).tasks.values()).map(({ variables, ...task }) => ({
            ...task,
            variables: variables.map(variableView),
          })),
          {
            key: "historic-task-instances",
            untold: true,
            filters: { ...spans, assigneeLike: like("assignee") },
          },
        ),
    },
  ],
});

const spans = {
  nameLike: like("name"),
  nameLikeIgnoreCase: like("name"),
  startedAfter: after("startTime"),
  startedBefore: before("startTime"),
  finishedAfter: after("endTime"),
  finishedBefore: before("endTime"),
  finished: (row: object, text: string) => (text === "true") === "endTime" in row,
};

function listInstances(store: Store, call: Call): Answer {
  const { caller, query } = call;
  const user = query.get("involvedUser");
  const shown = [...historyIn(store).instances.values()].filter(
    (instance) =>
      instance.tenantId === caller.tenantId &&
      (query.get("filterByCurrentSubscription") !== "true" || instance.contractId === caller.contractId) &&
      (!user || instance.involved.includes(user)),
  );
  return answerList(
    call,
    shown.map((instance) => historicView(instance, query)),
    {
      key: "historic-process-instances",
      untold: true,
      filters: {
        ...spans,
        processInstanceId: equals("id"),
        startedBy: equals("startUserId"),
        dueAfter: after("dueDate"),
        dueBefore: before("dueDate"),
        dueOn: on("dueDate"),
      },
    },
  );
}

function historicView(instance: HistoricInstance, query: URLSearchParams) {
  const names = query.get("includeProcessVariablesByName")?.split(",");
  const hasAll = query.get("includeProcessVariables") === "true";
  const variables = instance.variables.filter(({ name }) => hasAll || names?.includes(name));
  return {
    ...instanceView(instance),
    processDefinitionDescription: instance.processDefinitionDescription,
    processDefinitionCategory: instance.processDefinitionCategory,
    startActivityId: instance.startActivityId,
    endActivityId: instance.endActivityId,
    deleteReason: instance.deleteReason,
    superProcessInstanceId: instance.superProcessInstanceId,
    ...((hasAll || names) && { variables: variables.map(variableView) }),
    ...(query.get("includeProcessComments") === "true" && { comments: instance.comments }),
  };
}

function find(store: Store, { caller, params: { id = "" } }: Call): HistoricInstance {
  const instance = historyIn(store).instances.get(id);
  if (instance?.tenantId === caller.tenantId) return instance;
  throw new HttpError(404, `There was no process instance ${id}`, { errorCode: "NOT_FOUND" });
}

/** Rows of the caller's tenant. */
function seenBy<Row extends { processInstanceId: string }>(
  store: Store,
  { caller }: Call,
  rows: Iterable<Row>,
): Row[] {
  const { instances } = historyIn(store);
  return [...rows].filter(
    ({ processInstanceId }) => instances.get(processInstanceId)?.tenantId === caller.tenantId,
  );
}
