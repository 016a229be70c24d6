/** What only shows when the item manager and the controls work together. */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { JsonSchema } from "#forms/definition";
import { ItemManager } from "#forms/items";
import { type CommandType, ROW_ID } from "#forms/protocol";
import type { ControlElement } from "../core/index.ts";
import type { DataGrid } from "../grid/index.ts";
import { column, rowsOf, table } from "../grid/sample.ts";
import { field } from "../sample/sample-form.ts";
import { inside, mountForm, shownError } from "../testing/mount-form.ts";

const text: JsonSchema = { type: "string" };
const pin: JsonSchema = { type: "string", qvMaxLength: 4, qvFormat: { masked: true } };
const pins: JsonSchema = { type: "array", items: text, qvFormat: { masked: true, repeating: true } };

/**
 * An empty string stays empty, since && returns it as it is; "1" becomes "•1".
 */
const hide = (value: string) => value && `•${value}`;
/**
 * The 300 ms keep each conversion pending while a test goes on typing and clicking. A list is
 * converted entry by entry; any other value becomes a string first.
 */
const slowHook = (convert: (value: string) => string) => async (_path: string, value: unknown) => {
  await new Promise((resolve) => setTimeout(resolve, 300));
  return { isMasked: true, value: Array.isArray(value) ? value.map(convert) : convert(String(value)) };
};
/**
 * Unmasking takes off the one bullet that hide puts in front, so "•9" turns back into "9".
 */
const hooks = {
  maskDataCallback: slowHook(hide),
  onMaskedFieldChangeCallback: slowHook(hide),
  unmaskDataCallback: slowHook((value) => value.replace("•", "")),
};

/**
 * Several hook calls of 300 ms may follow one another, which can outlast the default time of a
 * poll.
 */
const patience = { timeout: 10_000 };

const input = (control: ControlElement) => inside<HTMLInputElement>(control, "input");

/** One action for when the source has the value, and one for when it hasn't. */
const rulePair = (
  propertyPath: string,
  value: string,
  targetPropertyPath: string,
  ...actions: CommandType[]
) =>
  actions.map((action, index) => ({
    propertyPath,
    operator: index ? "!==" : "===",
    value,
    action,
    targetPropertyPath,
  }));

/**
 * Works only for a grid whose single row has the key "a". The poll is needed because the row has
 * to be there before it can be selected.
 */
async function selectFirstRow(grid: DataGrid): Promise<void> {
  await expect.poll(() => grid.rowElements.length).toBe(1);
  await grid.selection.selectRow("a");
}

test("an entry typed over a hidden list survives a click on Add while the hooks are still busy", async () => {
  const { control, host } = await mountForm({
    schema: { properties: { pins } },
    data: { pins: ["1", "2"].map(hide) },
    controls: [field("text-box", "pins", "PINs", { repeating: true })],
    mode: "masked",
    hooks,
  });
  // Nothing waits for the masking hook between this entry and the click, so the list grows while
  // the conversion of the 9 can still be under way.
  await userEvent.type(input(control("pins_0")), "9");
  await userEvent.click(inside(control("pins"), ".kzr-repeater-add-image"));
  // The list began as "•1" and "•2". The 9 replaces the first entry in masked form, and the new
  // empty entry stands right after it, which moves "•2" to the third place.
  await expect
    .poll(() => host.itemManager.getValue("pins", {}, host.itemId), patience)
    .toEqual(["•9", "", "•2"]);
  await userEvent.type(input(control("pins_1")), "5{Enter}");
  await expect.poll(() => input(control("pins_1")).value, patience).toBe("•5");
  // One click in the first entry reveals the whole list, including the entry that was added later.
  await userEvent.click(inside(control("pins_0"), ".kzr-mask-button"));
  await expect.poll(() => host.getData().pins, patience).toEqual(["9", "5", "2"]);
});

test("a cell that proved invalid when revealed can be revealed again after its row was left", async () => {
  const { control } = await mountForm({
    schema: { properties: { cards: rowsOf("card") } },
    additionalSchemas: [{ $id: "card", properties: { pin } }],
    data: { cards: [{ [ROW_ID]: "a", pin: hide("12345") }] },
    controls: [table("cards", "Cards", { columns: [column(100, "text-box", "cards.pin", "PIN")] })],
    mode: "masked",
    hooks,
  });
  const grid = control<DataGrid>("cards");
  // The second round is the real check: leaving the row must bring back a masked cell without an
  // error, whose button works again.
  for (const _round of [1, 2]) {
    await selectFirstRow(grid);
    // Without this check, an error left over from the first round would satisfy the poll below
    // before anything was revealed. The stored "•12345" shows no error while masked; its five
    // characters break the limit of 4 only once the bullet is gone.
    expect(shownError(control("cards.pin_a"))).toBe("");
    await userEvent.click(inside(control("cards.pin_a"), ".kzr-mask-button"));
    await expect.poll(() => shownError(control("cards.pin_a")), patience).toMatch(/at most 4/);
    await grid.selection.deselectRows();
  }
});

test("rules and conditional clauses follow a change, its undo and its redo", async () => {
  const { control, host } = await mountForm({
    schema: {
      properties: { land: text, county: text, city: { ...text, qvEnum: ["Bonn"] } },
      if: { properties: { land: { const: "UK" } } },
      // biome-ignore lint/suspicious/noThenProperty: a keyword of JSON Schema
      then: { properties: { city: { qvEnum: ["Leeds"] } } },
    },
    data: { land: null, city: "Bonn" },
    rules: rulePair("land", "UK", "county", "show", "hide"),
    controls: [
      field("text-box", "land", "Land"),
      field("text-box", "county", "County"),
      field("radio-group", "city", "City"),
    ],
  });
  // All four values are read in one go, so a poll passes only when the rule and the conditional
  // clause have both caught up with the field.
  const state = () => ({
    land: input(control("land")).value,
    hasCounty: control("county").checkVisibility(),
    hasLeeds: control("city").shadowRoot.textContent.includes("Leeds"),
    isCityWrong: shownError(control("city")) !== "",
  });
  // For "UK" the county appears and the allowed city changes from Bonn to Leeds, which makes the
  // stored "Bonn" wrong. For any other land all three flags are false.
  const expectState = (land: string) => {
    const isUK = land === "UK";
    return expect.poll(state).toEqual({ land, hasCounty: isUK, hasLeeds: isUK, isCityWrong: isUK });
  };
  // The null in the data shows as an empty text. Waiting for this state first makes sure that the
  // undo below has a known state to return to.
  await expectState("");
  await userEvent.type(input(control("land")), "UK{Enter}");
  await expectState("UK");
  await host.itemManager.handleClientMessages({ type: "undo" });
  await expectState("");
  await host.itemManager.handleClientMessages({ type: "redo" });
  await expectState("UK");
});

test("createInstanceOfRuntime gives a form that shows its model", async () => {
  const manager = new ItemManager({}, "source", "client", { postMessage() {} });
  const config = { type: "form-container", controls: [field("text-box", "name", "Name")] };
  const model = { id: "item", data: { name: "Ann" } };
  const { root } = await manager.createInstanceOfRuntime("source", "item", model, config, "", {});
  // This test doesn't use mountForm, so it has to put the root into the page itself and take it
  // out at the end. Until the control exists, the optional chaining gives undefined and the poll
  // simply tries again.
  document.body.append(root);
  await expect.poll(() => root.getComponentModel("name")?.find<HTMLInputElement>("input")?.value).toBe("Ann");
  root.remove();
});

test("a rule whose source is outside a grid reaches the row that is being edited", async () => {
  const { control, host } = await mountForm({
    schema: { properties: { state: text, cards: rowsOf("card") } },
    additionalSchemas: [{ $id: "card", properties: { name: text } }],
    data: { cards: [{ [ROW_ID]: "a" }] },
    rules: rulePair("state", "closed", "cards.name", "disable", "enable"),
    controls: [
      table("cards", "Cards", { columns: [column(100, "text-box", "cards.name", "Name")] }),
      field("text-box", "state", "State"),
    ],
  });
  // The row is selected before the state changes, so the command has to reach a control that
  // already exists and not just the data of the cell.
  await selectFirstRow(control("cards"));
  await userEvent.type(input(control("state")), "closed{Enter}");
  await expect.poll(() => control("cards.name_a").isDisabled).toBe(true);
  // The copied data keep the row and its key "a". The next line doesn't poll: the control must be
  // enabled by the time the rebinding has finished.
  await host.itemManager.rebindModelData({ id: host.itemId, data: { ...host.getData(), state: "open" } });
  expect(control("cards.name_a").isDisabled).toBe(false);
});
