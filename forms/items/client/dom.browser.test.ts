/*
 * Creates a dialog in a page through the item manager, against a stub element registered under the
 * tag that the manager creates. The stub's mocked `initialize` keeps its arguments, so the test
 * can check what the element receives, what ends up on the root and in the manager, and which
 * events reach the completion handler.
 */
import { expect, test, vi } from "vitest";
import { ItemManager } from "../item-manager.ts";

/**
 * Resolves to a function, because creation throws when the element gives back no entry for
 * commands.
 */
const initialize = vi.fn(
  async (..._args: unknown[]) =>
    async () =>
      undefined,
);
customElements.define(
  "qz5mc-dialog",
  class extends HTMLElement {
    initialize = initialize;
  },
);

test("a dialog gets its buttons, attributes, merged theme and completion handler, and its item is registered", async () => {
  const manager = new ItemManager({}, "source", "client", { postMessage() {} });
  const onComplete = vi.fn();
  const buttons = [{ id: "ok", type: "button" }];
  const { root } = await manager.createInstanceOfDialog(
    ...(["source", "item", { id: "item", data: { name: "Ann" } }, { type: "form" }, "wide", {}] as const),
    ...([buttons, undefined, onComplete, [] as never[], "YELQDark", "de", undefined, undefined] as const),
    { YELQDark: { "--kzr-a": "red" }, unknown: {} },
    { YELQDark: { "--kzr-a": "blue" } },
    [{ $id: "row" }],
  );
  expect(root).toMatchObject({ className: "wide", config: { type: "form" }, buttonConfig: buttons });
  const dataset = { theme: "YELQDark", itemId: "item", locale: "de", disabled: "false", readOnly: "false" };
  expect({ ...root.dataset }).toEqual(dataset);
  // The configured red replaces the default blue, and `unknown`, which the default themes lack, is
  // not added.
  const themes = { YELQDark: { "--kzr-a": "red" } };
  expect(initialize).toHaveBeenCalledWith(expect.any(Function), "source", {}, "./", themes, {});
  expect([manager.getValue("name", {}, "item"), manager.getSchemaWithId("row")]).toEqual([
    "Ann",
    { $id: "row" },
  ]);
  for (const type of ["click", "keyup"]) root.dispatchEvent(new Event(type));
  expect(onComplete).toHaveBeenCalledTimes(2);
});
