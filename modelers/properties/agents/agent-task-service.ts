import { hasSameMembers, readText } from "#base/json";
import type { Property } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { type AbstractShape, type Edit, Shape } from "#diagram/shapes";
import { isTrue } from "#modelers/values";
import { isAgentAutoListener, toPropertyValue, tryParseTaskListeners } from "../listeners/task-listeners.ts";
import { buildAgentListenerScript, type ConfiguredAgent, createAgentAutoListener } from "./agent-listener.ts";

const optionKey = "diagram-includeagentsdetails";
const listenersKey = "diagram-tasklisteners";
const workflowIdKey = "diagram-agentworkflowid";

/** Tells user tasks which agent tasks precede them, through a generated task listener. */
export const agentTaskService: Plugin = {
  name: "AgentTaskService",
  start(editor) {
    editor.diagram.editRules.push(refreshAllAgentListeners);
  },
};

/** Updates all values that are derived from agent tasks, in the undo step of the edit that outdated them. */
export function refreshAllAgentListeners(edit: Edit): void {
  if (!changesPropertiesOrTopology(edit)) return;
  for (const shape of edit.canvas.getChildShapes(true)) {
    const kind = shape.stencil.idWithoutNs;
    if (kind === "agentTask") edit.setProperty(shape, workflowIdKey, activityIdOf(shape));
    else if (kind === "UserTask") refreshUserTask(edit, shape);
  }
}

/** The panel offers "Include agents' details" only where there is an agent to include. */
export const isAgentOptionHidden = (property: Property, shape: AbstractShape): boolean =>
  property.key === optionKey && !(shape instanceof Shape && findPrecedingAgentTasks(shape).length > 0);

/** The id under which the engine knows the shape. */
export const activityIdOf = (shape: AbstractShape): string =>
  readText(shape.property("diagram-overrideid")) || shape.resourceId;

/** False for an edit that only moves or resizes, as each frame of a drag does. */
const changesPropertiesOrTopology = ({ changes }: Edit): boolean =>
  [...changes.targets].some(
    (target) =>
      target instanceof Shape &&
      (["properties", "parent", "incoming"] as const).some((field) => changes.has(target, field)),
  );

function refreshUserTask(edit: Edit, task: Shape): void {
  const isOn = isTrue(task.property(optionKey));
  const agents = isOn ? buildConfiguredAgents(task) : [];
  if (isOn && agents.length === 0) edit.setProperty(task, optionKey, false);

  const value = task.property(listenersKey);
  const stored = tryParseTaskListeners(value);
  if (!stored) return;
  const listeners = stored.filter((listener) => !isAgentAutoListener(listener));
  if (agents.length > 0)
    listeners.push(createAgentAutoListener(buildAgentListenerScript(activityIdOf(task), agents)));
  else if (listeners.length === stored.length) return;
  if (!hasSameMembers(listeners, stored))
    edit.setProperty(task, listenersKey, toPropertyValue(listeners, value));
}

function buildConfiguredAgents(task: Shape): ConfiguredAgent[] {
  const ids = new Set(findPrecedingAgentTasks(task).map(activityIdOf));
  return [...ids].map((id) => ({ agentActivityId: id, agentWorkflowId: id }));
}

/** Breadth first against the direction of the connections, so the nearest come first. */
function findPrecedingAgentTasks(start: Shape): Shape[] {
  // A set's iterator also visits the entries that are added meanwhile.
  const reached = new Set([start]);
  for (const shape of reached) {
    for (const previous of shape.incoming) {
      if (isTransparentNode(previous.stencil.idWithoutNs)) reached.add(previous);
    }
  }
  return [...reached].slice(1).filter(({ stencil }) => stencil.idWithoutNs === "agentTask");
}

const transparentIds = new Set([
  "SequenceFlow",
  "MessageFlow",
  "Association",
  "DataAssociation",
  "SubProcess",
  "EventSubProcess",
  "CallActivity",
  "Pool",
  "Lane",
]);

/** Whether the search for agents goes on through a shape. Start, end and boundary events and artifacts end it. */
const isTransparentNode = (stencilId: string): boolean =>
  transparentIds.has(stencilId) || /Gateway|Task|^(Catch|Throw)|(Catch|Throw)Event/.test(stencilId);
