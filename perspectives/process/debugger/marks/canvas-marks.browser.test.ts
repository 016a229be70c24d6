import { expect, test } from "vitest";
import { flow, model, task } from "#diagram/testing";
import { defineWorkflowModeler } from "#modelers/workflow";
import { type PathMark, ProcessGraph } from "#perspectives/process/debugger/run";
import { CanvasMarks } from "./canvas-marks.ts";

// Outside the tests, whose time limit a busy machine would spend on loading the modeler's modules.
await defineWorkflowModeler();

test("passes are counted on the drawing, and a restart leaves it as it was", async () => {
  const modeler = document.body.appendChild(document.createElement("workflow-modeler"));
  const json = model(task("a", 20, 20), task("b", 200, 20), flow("a", "b"));
  modeler.processModelJSON = json;
  await new Promise((loaded) => modeler.addEventListener("load", loaded));
  const all = (selector: string) => [...(modeler.shadowRoot?.querySelectorAll(selector) ?? [])];
  const badges = () => all("[id^=activity_text_]").map(({ id, textContent }) => `${id} ${textContent}`);
  const look = () => all(".DIAGRAM_Editor svg *").map((part) => getComputedStyle(part).stroke);
  const plain = look();

  const marks = new CanvasMarks(modeler);
  const paint = (passed: PathMark[], at: string) => {
    const current = new ProcessGraph({ ...json }).flowNodes
      .filter(({ resourceId }) => resourceId === at)
      .map((shape) => ({ ...shape, key: at, libAppStatus: "pending" as const }));
    marks.paintProgress({ passed, current, breakpoints: [], hitIndex: -1 });
  };
  const a: PathMark = { resourceId: "a", type: "activity" };
  const line: PathMark = { resourceId: "a-b", type: "line" };
  paint([a, line], "b");
  expect(badges()).toEqual([]);
  paint([a, line], "a");
  expect(badges()).toEqual(["activity_text_a 2"]);
  paint(
    [
      { ...a, multipleInstance: 2 },
      { ...line, multipleInstance: 2 },
    ],
    "b",
  );
  expect(badges()).toEqual(["activity_text_a 2", "activity_text_a-b 2"]);
  expect(all("[id^=status_icon_]").map(({ id }) => id)).toEqual(["status_icon_b"]);
  paint([], "");
  expect(look()).toEqual(plain);
  modeler.remove();
});
