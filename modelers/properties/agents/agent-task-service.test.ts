/*
 * Tests the edit rule that keeps a generated task listener on a user task, naming the agent tasks
 * that lead to it. `draw` builds a diagram from a short text and installs the rule; `set` then
 * makes an edit, after which the rule has run. The tests compare the stored properties with
 * `generated`, and use undo to show that the rule's changes belong to the edit that caused them.
 */
import { expect, test } from "vitest";
import type { Diagram, Shape, ShapeJson } from "#diagram/shapes";
import { diagramOf, flow, model, node } from "#diagram/testing";
import { tryParseTaskListeners } from "../listeners/task-listeners.ts";
import { buildAgentListenerScript, createAgentAutoListener } from "./agent-listener.ts";
import { refreshAllAgentListeners } from "./agent-task-service.ts";

const step = (stencil: string, id: string, properties = {}): ShapeJson =>
  node(stencil, id, [0, 0, 100, 80], { properties });

const stencils: Record<string, string> = {
  a: "agentTask",
  s: "ServiceTask",
  g: "ExclusiveGateway",
  c: "CatchTimerEvent",
  b: "BoundaryErrorEvent",
  d: "DataObject",
};

/** A diagram from paths such as "a1>g>u g>a2", where the first letter gives the stencil and "u" is the user task. */
function draw(paths: string, userTask = {}): Diagram {
  // "a1>s>u a2>u" gives the shapes a1, s, u and a2, each once, and the flows a1 to s, s to u and
  // a2 to u.
  const chains = paths.split(" ").map((path) => path.split(">"));
  const shapes = [...new Set(chains.flat())].map((id) =>
    id === "u" ? step("UserTask", id, userTask) : step(stencils[id.charAt(0)] ?? "", id),
  );
  // The slice drops the first id, so `index` points to the one before `id` in the whole chain.
  const flows = chains.flatMap((ids) => ids.slice(1).map((id, index) => flow(ids[index] ?? "", id)));
  const diagram = diagramOf(model(...shapes, ...flows));
  // Added after the diagram is built, so the properties passed to `draw` stay as given until the
  // first edit.
  diagram.editRules.push(refreshAllAgentListeners);
  return diagram;
}

const find = (diagram: Diagram, id: string) => diagram.shapes.find(id) as Shape;
const get = (diagram: Diagram, id: string, name: string) =>
  find(diagram, id).properties.get(`diagram-${name}`);
/**
 * Each call is an undo step of its own.
 */
const set = (diagram: Diagram, id: string, name: string, value: unknown) =>
  diagram.apply("Change", (edit) => edit.setProperty(find(diagram, id), `diagram-${name}`, value));

/**
 * Both members hold the same id, as the agent's workflow id follows its activity id.
 */
const generated = (taskId: string, ...agents: string[]) =>
  createAgentAutoListener(
    buildAgentListenerScript(
      taskId,
      agents.map((id) => ({ agentActivityId: id, agentWorkflowId: id })),
    ),
  );
const listeners = (diagram: Diagram) => tryParseTaskListeners(get(diagram, "u", "tasklisteners"));
const own = { event: "complete", className: "acme.Audit" };

test("the option adds the listener after the developer's own, in one undo step, and takes it away again", () => {
  const diagram = draw("a1>u", { tasklisteners: JSON.stringify([own]) });
  const before = diagram.toJson();
  set(diagram, "u", "includeagentsdetails", true);
  // The agents are encoded twice, as JSON text and then as a string literal, hence the escaped
  // quotes.
  const script = String.raw`task.setVariableLocal("ziv_configured_agents_u", "[{\"agentActivityId\":\"a1\",\"agentWorkflowId\":\"a1\"}]");`;
  expect(get(diagram, "u", "tasklisteners")).toEqual({
    taskListeners: [
      own,
      {
        event: "create",
        implementation: "",
        className: "org.workflow.scripting.secure.listener.WorkflowSecureJavascriptTaskListener",
        expression: "",
        delegateExpression: "",
        isExecuteScriptEnabled: true,
        isAgentAutoListener: true,
        scriptInfo: { scriptType: "javascript", script },
        fields: [
          { name: "language", stringValue: "javascript", expression: "", string: "" },
          { name: "script", stringValue: script, expression: "", string: "" },
        ],
      },
    ],
  });
  set(diagram, "u", "includeagentsdetails", false);
  expect(listeners(diagram)).toEqual([own]);
  // One undo for each `set`. The listener needs none of its own, and the developer's listeners are
  // JSON text again as at first.
  diagram.undo();
  diagram.undo();
  expect(diagram.toJson()).toEqual(before);
});

// Each row has a title, the paths to draw and the agents expected, in order. In the cycle, a2
// comes after the task but also leads back to it through g, so it counts, and the search has to
// end although it meets u again.
test.for<[string, string, string[]]>([
  ["through tasks and intermediate events", "a1>s>c>u", ["a1"]],
  ["nearest first", "a1>a2>u", ["a2", "a1"]],
  ["breadth first", "a1>s>u a2>u", ["a2", "a1"]],
  ["once for two paths", "a1>g1>s1>g2>u g1>s2>g2", ["a1"]],
  ["in a cycle", "a1>g>u>a2>g", ["a1", "a2"]],
  ["not behind the task", "u>a1", []],
  ["not through boundary events or data", "a1>b>u a2>d>u", []],
])("finds agents %s", ([, paths, agents]) => {
  const diagram = draw(paths);
  // Text instead of a boolean: the rule must accept it, and must leave it as text while there are
  // agents.
  set(diagram, "u", "includeagentsdetails", "true");
  expect(listeners(diagram)).toEqual(agents.length > 0 ? [generated("u", ...agents)] : []);
  // Without agents the option is switched off, so false is expected.
  expect(get(diagram, "u", "includeagentsdetails")).toBe(agents.length > 0 && "true");
});

test("the listener follows the ids, and goes with the last agent until that is undone", () => {
  const diagram = draw("a1>u", { includeagentsdetails: true });
  set(diagram, "a1", "overrideid", "triage");
  set(diagram, "u", "overrideid", "review");
  expect(get(diagram, "a1", "agentworkflowid")).toBe("triage");
  expect(listeners(diagram)).toEqual([generated("review", "triage")]);

  // Taken after the ids have changed, so the one undo below must bring back the agent, the option
  // and the listener together.
  const before = diagram.toJson();
  diagram.apply("Delete", (edit) => edit.remove(find(diagram, "a1")));
  expect([get(diagram, "u", "includeagentsdetails"), get(diagram, "u", "tasklisteners")]).toEqual([
    false,
    null,
  ]);
  diagram.undo();
  expect(diagram.toJson()).toEqual(before);
});

test("a pasted copy names the copied agent", () => {
  const diagram = draw("a1>u");
  set(diagram, "u", "includeagentsdetails", true);
  diagram.insert("Paste", diagram.toJson());
  // The pasted shapes are selected in the order of `draw`, the agent first, and have new ids.
  const [agent = "", task = ""] = diagram.selection.map(({ resourceId }) => resourceId);
  expect(get(diagram, agent, "agentworkflowid")).toBe(agent);
  expect(get(diagram, task, "tasklisteners")).toEqual({ taskListeners: [generated(task, agent)] });
});

// The second value holds the right listener with its members in reverse order, as JSON text. Only
// a comparison by content finds it up to date.
test.for([
  ["is unreadable", "{ not JSON"],
  [
    "is equal in another form",
    JSON.stringify([Object.fromEntries(Object.entries(generated("u", "a1")).reverse())]),
  ],
])("a value that %s is left alone", ([, tasklisteners]) => {
  const diagram = draw("a1>u", { includeagentsdetails: true, tasklisteners });
  // The name has nothing to do with agents; the edit is there to run the rule.
  set(diagram, "u", "name", "Review");
  expect(get(diagram, "u", "tasklisteners")).toBe(tasklisteners);
});

test("ids can't break out of the script's string literals", () => {
  // A quote, a backslash, a line feed and a line separator, each of which could end or distort a
  // literal.
  const id = 'a"\\\n\u2028';
  const script = buildAgentListenerScript(id, [{ agentActivityId: id, agentWorkflowId: id }]);
  expect(script).not.toMatch(/[\n\u2028]/);
  // Without the call's start and the closing ");" two literals remain, which in brackets are a
  // JSON array. The second is JSON text itself and is parsed once more.
  const [name, agents] = JSON.parse(`[${script.slice("task.setVariableLocal(".length, -2)}]`);
  expect([name, JSON.parse(agents)[0].agentActivityId]).toEqual([`ziv_configured_agents_${id}`, id]);
});
