import type { Variable } from "../variables/index.ts";
import type { UserTask } from "./user-task.ts";
import type { Wait } from "./wait.ts";

/** A running process with all that it needs to go on, as plain JSON. */
export interface Instance {
  id: string;
  processDefinitionId: string;
  name: string;
  businessKey: string | null;
  startUserId: string;
  startTime: string;
  dueDate: string | null;
  /** Nothing goes on while it is. */
  suspended: boolean;
  /** It stops before each activity. */
  debugMode?: true;
  /** The call activity that waits for it. */
  caller?: { instanceId: string; executionId: string };
  /** Parents stand before their children; the first is the whole process. */
  executions: Execution[];
}

/** A place where the process stands, or what holds such places together: a sub-process or several runs of a step. */
export interface Execution {
  id: string;
  /** Only the whole process has none. */
  parentId: string | null;
  /** The step, or the flow between two steps. */
  elementId: string;
  stage: Stage;
  /** Own variables; those of its parents are seen as well. */
  variables: Variable[];
  /** The flow on which it came. */
  flowId?: string;
  /** Id of the visit that its history tells of. */
  visitId?: string;
  /** What it waits for. Without it, it moves or its children do. */
  wait?: Wait;
  /** Listeners that have run in this stage. */
  heard?: number;
  /** It waits beside the work, on its border or around it, and doesn't keep it from ending. */
  watches?: true;
  task?: UserTask;
  loop?: Loop;
  /** Ids of the steps inside that are done and can be undone. */
  undoable?: string[];
}

/** What an execution does at a step, in this order. The stages of tasks belong to people's work. */
export type Stage =
  | "arriving"
  | "starting"
  | "working"
  | "creating"
  | "assigning"
  | "offering"
  | "completing"
  | "ending"
  | "leaving"
  | "taking";

/** Several runs of one step. Each is a child. */
export interface Loop {
  /** What each run gets as its own variable. */
  items: unknown[];
  started: number;
  inTurn: boolean;
}
