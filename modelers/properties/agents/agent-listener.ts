import type { JsonRecord } from "#base/json";
import { taskScriptClass } from "../listeners/task-listeners.ts";

/** An agent task that precedes a user task. Both members hold its activity id. */
export interface ConfiguredAgent {
  readonly agentActivityId: string;
  readonly agentWorkflowId: string;
}

/** The statement that stores the agents, as JSON text, in a variable of the user task. */
export function buildAgentListenerScript(
  activityId: string,
  configuredAgents: readonly ConfiguredAgent[],
): string {
  const name = `ziv_configured_agents_${activityId}`;
  return `task.setVariableLocal(${literal(name)}, ${literal(JSON.stringify(configuredAgents))});`;
}

export const createAgentAutoListener = (script: string): JsonRecord => ({
  event: "create",
  implementation: "",
  className: taskScriptClass,
  expression: "",
  delegateExpression: "",
  isExecuteScriptEnabled: true,
  isAgentAutoListener: true,
  scriptInfo: { scriptType: "javascript", script },
  fields: [
    { name: "language", stringValue: "javascript", expression: "", string: "" },
    { name: "script", stringValue: script, expression: "", string: "" },
  ],
});

/** JSON allows U+2028 and U+2029 in a string, but older JavaScript engines read them as line ends. */
const literal = (text: string): string =>
  JSON.stringify(text).replaceAll("\u2028", "\\u2028").replaceAll("\u2029", "\\u2029");
