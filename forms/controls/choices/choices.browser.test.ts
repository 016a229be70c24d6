/*
 * Puts the four choice controls through the shared input contract, then tests two behaviours of
 * their own on the sample form. Each contract entry gives a schema, a starting value, a way to
 * read what is shown, and the keys that should lead to `changed`.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { InputControlElement } from "../core/index.ts";
import { describeInputContract } from "../testing/input-contract.ts";
import { inside, mountForm } from "../testing/mount-form.ts";
import { choicesSample } from "./sample.ts";

/**
 * Both boolean controls start as true, and one key press must turn them to false.
 */
const flag = {
  schema: { type: "boolean" },
  value: true,
  read: (control: InputControlElement) => control.input?.ariaChecked,
  shown: "true",
  changed: false,
};
describeInputContract("A check box", { ...flag, type: "check-box", keys: [" "] });
describeInputContract("A toggle switch", { ...flag, type: "toggle-switch", keys: ["{Enter}"] });

/**
 * The first option holds a less-than sign, so reading it back also shows that option texts aren't
 * parsed as markup.
 */
const choice = {
  schema: { type: "string", qvEnum: ["a < b", "b", "c"] },
  value: "a < b",
  read: (control: InputControlElement) => control.find('[aria-checked="true"]')?.textContent,
  shown: "a < b",
};
describeInputContract("A radio group", {
  ...choice,
  type: "radio-group",
  keys: ["{ArrowDown}"],
  changed: "b",
});
// The arrow to the left from the first of three options wraps round: (0 - 1 + 3) % 3 = 2, which is
// "c".
describeInputContract("A toggle control", {
  ...choice,
  type: "toggle-control",
  keys: ["{ArrowLeft}"],
  changed: "c",
});

test("a click on a check box's label toggles it once", async () => {
  const { control, host } = await mountForm(choicesSample);
  await userEvent.click(inside(control("confirmed"), "label"));
  // The commit is asynchronous, so the data is polled until it changes.
  await expect.poll(() => host.getData().confirmed).toBe(false);
});

test("a radio group says when its value is none of its options", async () => {
  // The new `data` replaces the sample's data whole, so `contact` has no value. An empty value
  // must not bring up the warning.
  const { control } = await mountForm({ ...choicesSample, data: { cause: "Meteor" } });
  // Either text will do, as the group leaves out its own warning once the control has errors.
  expect(control("cause").shadowRoot.textContent).toMatch(/Invalid selection|must be/);
  expect(control("contact").find(".kzr-warning")).toBeUndefined();
});
