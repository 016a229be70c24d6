/** What differs between the services of processes and those of cases. Lists and forms are written over it. */
export interface ServiceFamily {
  /** Also the key of the perspective and of its configuration. */
  wfService: "process" | "case";
  /** Its name on screen. */
  title: string;
  /** The field of a task, and the query parameter, that name an instance. */
  instanceId: string;
  /** The field of a history record that names its definition. */
  definitionId: string;
  /** The query parameter that selects the instances of one model. */
  definitionKey: string;
  models: Collection;
  instances: Collection & {
    /** The method that suspends, activates and terminates. */
    actionMethod: "put" | "post";
    /** The query parameter that adds variables to each instance. */
    includeVariables: string;
    /** The key of the rows in the list of failed jobs. */
    failedJobs: string;
  };
  /** What is going on in an instance: the executions of a process, the plan items of a case. */
  executions: Collection;
  tasks: Collection & {
    /** The query parameter that adds variables to each task. */
    includeVariables: string;
    /** The action of a deep link to a task. */
    linkAction: string;
  };
  history: {
    /** The path under which the history's lists are found by their names. */
    root: string;
    instances: string;
    /** The query parameter that adds comments to each instance. */
    includeComments: string;
  };
}

interface Collection {
  path: string;
  /** The key of the rows in a list's answer. */
  listName: string;
}

export const processFamily: ServiceFamily = {
  wfService: "process",
  title: "Process",
  instanceId: "processInstanceId",
  definitionId: "processDefinitionId",
  definitionKey: "processDefinitionKey",
  models: { path: "/workflow/v1/runtime/models", listName: "models" },
  instances: {
    path: "/workflow/v1/process-instances",
    listName: "process-instances",
    actionMethod: "put",
    includeVariables: "includeProcessVariables",
    failedJobs: "failedasync-jobs",
  },
  executions: { path: "/workflow/v1/process-instances/executions", listName: "executions" },
  tasks: {
    path: "/workflow/v1/tasks",
    listName: "tasks",
    includeVariables: "includeProcessVariables",
    linkAction: "viewTask",
  },
  history: {
    root: "/workflow-history/v1",
    instances: "historic-process-instances",
    includeComments: "includeProcessComments",
  },
};

export const caseFamily: ServiceFamily = {
  wfService: "case",
  title: "Case",
  instanceId: "caseInstanceId",
  definitionId: "caseDefinitionId",
  definitionKey: "caseDefinitionKey",
  models: { path: "/workflow/v1/case/runtime/models", listName: "caseModels" },
  instances: {
    path: "/workflow/v1/case/case-instances",
    listName: "case-instances",
    actionMethod: "post",
    includeVariables: "includeCaseVariables",
    failedJobs: "case-failedasync-jobs",
  },
  executions: { path: "/workflow/v1/case/plan-item-instances", listName: "plan-item-instances" },
  tasks: {
    path: "/workflow/v1/case/tasks",
    listName: "case-tasks",
    includeVariables: "includeTaskLocalVariables",
    linkAction: "viewCaseTask",
  },
  history: {
    root: "/workflow-history/v1/case",
    instances: "historic-case-instances",
    includeComments: "includeCaseComments",
  },
};

export const instancePath = ({ instances }: ServiceFamily, id: string): string =>
  `${instances.path}/${encodeURIComponent(id)}`;

export const historicInstancesPath = ({ history }: ServiceFamily): string =>
  `${history.root}/${history.instances}`;
