/** Starts elements for `modeler.bench.mjs`, which measures them. */

import { createElement } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { nextPaint, timeWork } from "#base/frames";
import { grid, timeDeleteAndUndo } from "#diagram/sample";
import type { DiagramJson, ShapeJson } from "#diagram/shapes";
import { type WorkflowModelerElement, workflowPage } from "../element.ts";
import "../define.ts";

/** The baseline: an empty React element. */
class EmptyElement extends HTMLElement {
  /**
   * Has the same entry point and the same closing `load` event as the modeler, so `start` can time
   * both in one way.
   */
  initialize(): void {
    const area = document.createElement("div");
    this.attachShadow({ mode: "open" }).append(area);
    // The timer lets `initialize` return first, so a listener that is added right after the call
    // still hears `load`.
    setTimeout(() => {
      // `flushSync` puts the render into the DOM before `load` is dispatched; a plain `render`
      // would only schedule it.
      flushSync(() => createRoot(area).render(createElement("div")));
      this.dispatchEvent(new Event("load"));
    });
  }
}
customElements.define("empty-element", EmptyElement);

const loaded = (element: HTMLElement) =>
  new Promise((resolve) => element.addEventListener("load", resolve, { once: true }));

/** The page's milliseconds from `initialize` to `load`. */
async function start(tag: "workflow-modeler" | "empty-element"): Promise<number> {
  const element = document.createElement(tag) as WorkflowModelerElement | EmptyElement;
  // Keeps the modeler from starting when it is attached, so that the measured time begins with
  // `initialize`.
  element.setAttribute("load-user-config", "");
  document.body.append(element);
  return timeWork(() => {
    element.initialize();
    return loaded(element);
  });
}

/** Assigns models to the open modeler in sequence. */
async function openModels(count: number): Promise<void> {
  // Works on the element that `start` left in the page, so `start` has to run first.
  const modeler = document.querySelector("workflow-modeler");
  if (!modeler) throw new Error("No modeler was started.");
  for (let index = 0; index < count; index++) {
    // Waiting for each `load` makes every model open completely before the next one replaces it.
    modeler.processModelJSON = chain(30);
    await loaded(modeler);
  }
}

/** With a host that reads the model after every change, as the main UI does. */
async function deleteAndUndo(): Promise<number> {
  const modeler = document.querySelector("workflow-modeler");
  if (!modeler) throw new Error("No modeler was started.");
  modeler.processModelJSON = grid(1000);
  await loaded(modeler);
  // Reading the property is the point here: the getter's work becomes part of the measured time.
  modeler.addEventListener("change", () => modeler.processModelJSON);
  const { editor } = workflowPage.eventBus;
  // Without an editor the result is `NaN`, which can't be mistaken for a fast time.
  return editor ? timeDeleteAndUndo(editor, 1) : Number.NaN;
}

/** Assigns a process with so many data objects. */
async function openDataObjects(count: number): Promise<void> {
  const modeler = document.querySelector("workflow-modeler");
  if (!modeler) throw new Error("No modeler was started.");
  const items = Array.from({ length: count }, (_, index) => ({
    dataproperty_id: `data${index}`,
    dataproperty_name: `amount${index}`,
    dataproperty_type: "double",
    dataproperty_value: `${index}`,
  }));
  // The process has no shapes, so the rows of the list are all that grows with `count`.
  modeler.processModelJSON = { properties: { dataproperties: { items } } };
  await loaded(modeler);
}

/** Tasks in a row, joined by flows. */
function chain(count: number): DiagramJson {
  // Each step gives a task and, except for the last, the flow to the next task: 30 tasks make 59
  // shapes. Tasks are 100 wide and start 150 apart, at x = 40, 190, 340, which leaves gaps of 50.
  // The dockers at (50, 40) are the middle of a task of 100 by 80.
  const childShapes = Array.from({ length: count }, (_, index): ShapeJson[] => [
    {
      resourceId: `task${index}`,
      stencil: { id: "UserTask" },
      properties: { name: `Approve the payout ${index}` },
      bounds: {
        upperLeft: { x: 40 + index * 150, y: 100 },
        lowerRight: { x: 140 + index * 150, y: 180 },
      },
      outgoing: index + 1 < count ? [{ resourceId: `flow${index}` }] : [],
    },
    ...(index + 1 < count
      ? [
          {
            resourceId: `flow${index}`,
            stencil: { id: "SequenceFlow" },
            outgoing: [{ resourceId: `task${index + 1}` }],
            dockers: [
              { x: 50, y: 40 },
              { x: 50, y: 40 },
            ],
          },
        ]
      : []),
  ]).flat();
  return { childShapes };
}

// The benchmark calls these by name from outside the page, where module exports can't be reached.
Object.assign(window, { start, openModels, deleteAndUndo, openDataObjects, nextPaint });
