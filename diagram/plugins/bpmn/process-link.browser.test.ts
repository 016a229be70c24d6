/*
 * Runs a whole editor in a browser to check the link symbol of a node: which addresses get one,
 * that it follows edits, undo and deletion, and that a click reaches it.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { readStencilSet } from "#diagram/core";
import { bpmn11Namespace, bpmnStencilSet } from "#diagram/stencilsets";
import { model, task } from "#diagram/testing";
import { mountEditor } from "../testing/mount-editor.ts";

test("a node with a web address shows one link, which follows edits and can be clicked", async () => {
  const editor = mountEditor(model(task("a", 50, 50, { properties: { refuri: "https://a.example/" } })), {
    stencilSet: readStencilSet({ ...bpmnStencilSet, namespace: bpmn11Namespace }),
  });
  const { host } = editor;
  // Queried anew on each call, because a changed address gets a new element.
  const links = () => [...host.querySelectorAll<SVGAElement>("a.process-link")];
  const addresses = () => links().map(({ href }) => href.baseVal);
  expect(addresses()).toEqual(["https://a.example/"]);

  let clicked: Element | null = null;
  host.addEventListener("click", (event) => {
    // Keeps the browser from opening the address in a new tab.
    event.preventDefault();
    clicked = (event.target as Element).closest("a");
  });
  // The node's lower right corner is at 150, 130, so this hits the page of the symbol, 11 to the
  // left of it and 12 above.
  await userEvent.click(host, { position: { x: 139, y: 118 } });
  expect(clicked).toBe(links()[0]);

  const shapes = editor.diagram.canvas.children;
  // A relative address counts as a web address and is kept as written. The leading space doesn't
  // hide the script scheme, as URL parsing strips it.
  for (const [address, shown] of [
    ["/other", ["/other"]],
    [" javascript:alert(1)", []],
    ["undefined", []],
  ] as const) {
    editor.apply("Link", (edit) => shapes.map((shape) => edit.setProperty(shape, "diagram-refuri", address)));
    expect(addresses()).toEqual(shown);
    editor.run("undo");
  }
  editor.apply("Delete", (edit) => shapes.map((shape) => edit.remove(shape)));
  expect(addresses()).toEqual([]);
  editor.dispose();
});
