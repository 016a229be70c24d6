/*
 * Covers two parts of the case modeler that work without its interface. The first test runs the
 * rule that gives associations their standard event on a small diagram, through ordinary edits.
 * The second runs the user and group lookups against a fake `fetch` that answers with the
 * requested URL, so the results show what was sent.
 */
import { afterEach, assert, expect, test, vi } from "vitest";
import { readStencilSet } from "#diagram/core";
import { Edge } from "#diagram/shapes";
import { cmmnStencilSet } from "#diagram/stencilsets";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { GroupService, UserService } from "./lookups.ts";
import { matchStandardEvents } from "./standard-events.ts";

// Brings back the real `fetch`, so that the fake doesn't reach other tests.
afterEach(() => void vi.unstubAllGlobals());

test("an association waits for what its source can do, unless another event was chosen", () => {
  const items = [
    task("task", 0, 0),
    node("Milestone", "done", [200, 0, 140, 50]),
    node("EntryCriterion", "entry", [400, 0, 16, 22]),
  ];
  const diagram = diagramOf(
    model(...items, flow("task", "entry", { stencil: "Association" })),
    readStencilSet(cmmnStencilSet),
  );
  // The rule takes part in edits from here on, so it has to be added before the first docking.
  diagram.editRules.push(matchStandardEvents);
  const edge = diagram.shapes.find("task-entry");
  assert(edge instanceof Edge);
  // Moves the association's start to the given shape and returns the event that it has afterwards.
  const eventFrom = (source: string) => {
    diagram.apply("Dock", (edit) => edit.dock(edge, "source", diagram.shapes.find(source), { x: 5, y: 5 }));
    return edge.property("diagram-standardevent");
  };
  // The edge starts at the task, so the milestone comes first; that way both dockings change the
  // source.
  expect([eventFrom("done"), eventFrom("task")]).toEqual(["occur", "complete"]);
  diagram.apply("Choose", (edit) => edit.setProperty(edge, "diagram-standardevent", "terminate"));
  // The milestone would give "occur", but the chosen event stays.
  expect(eventFrom("done")).toBe("terminate");
});

test("lookups send only the given parameters, and reject with the body of a failure", async () => {
  // A filter of "fail" leads to status 500, still with the URL as its body.
  vi.stubGlobal("fetch", async (url: string) =>
    Response.json({ url }, { status: url.includes("=fail") ? 500 : 200 }),
  );
  const users = new UserService({ getEditorUsersUrl: () => "/users" });
  const groups = new GroupService({ getEditorGroupsUrl: () => "/groups" });
  expect(await users.getFilteredUsers("")).toEqual({ url: "/users?filter=" });
  expect(await users.getFilteredUsers("a&b", "1", "2")).toEqual({
    url: "/users?filter=a%26b&excludeTaskId=1&exclusdeProcessId=2",
  });
  // Without a filter, groups are requested with no query at all, whereas users get an empty
  // `filter`.
  expect(await groups.getFilteredGroups("")).toEqual({ url: "/groups" });
  await expect(groups.getFilteredGroups("fail")).rejects.toEqual({ url: "/groups?filter=fail" });
});
