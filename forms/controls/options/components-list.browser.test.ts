import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { ControlDefinition } from "#forms/protocol";
import { describeInputContract } from "../testing/input-contract.ts";
import { inside, shownError } from "../testing/mount-form.ts";
import { mountOptions } from "../testing/option-forms.ts";

const schema = {
  type: "string",
  qvMinLength: 1,
  qvFormat: { presentationType: "combobox" },
  qvOptions: [
    { value: "p1", text: "Start date", type: "property" },
    { value: "f1", text: "Length", type: "function" },
    { value: "p2", text: "End date", type: "property" },
    { value: "c1", text: "42", type: "constant" },
  ],
};
const type = "components-list";
const free = { allowUserInput: true };
const mount = (definition: ControlDefinition) => mountOptions(type, schema, "f1", { definition });

describeInputContract(type, { type, schema, value: "f1", shown: "Length", keys: ["end"], changed: "p2" });

test("a chip narrows the list to its type until the list is opened again", async () => {
  const { answer, rows, expectAccessible } = await mount(free);
  await userEvent.click(inside(answer, "input"));
  const chips = [...answer.shadowRoot.querySelectorAll(".kzr-filter-chip")];
  expect(chips.map((chip) => chip.textContent)).toEqual(["All", "Functions", "Properties"]);
  await userEvent.click(inside(answer, "[data-component-type=kzr-property]"));
  expect(rows()).toEqual(["Start date", "End date"]);
  await expectAccessible();
  await userEvent.keyboard("{Escape}{ArrowDown}");
  expect(rows()).toEqual(["- None -", "Start date", "Length", "End date"]);
});

test.each([
  [{}, "{ArrowUp}{ArrowLeft} {ArrowDown}{Enter}", ["p1"], "Start date"],
  [{}, "end{Escape}", [], "Length"],
  [{}, "zzz{Tab}", [], "Length"],
  [{}, "end{Enter}{Enter}", ["p2"], "End date"],
  [free, "zzz{Tab}", ["zzz"], "zzz"],
  [free, "en{ArrowUp}{ArrowUp}{Enter}", ["en"], "en"],
  [free, "END DATE{ArrowUp}{ArrowUp}{Enter}", [], "Length"],
  [{ ...free, defaultComponentId: "p1" }, "{Backspace}{Tab}", ["p1"], "Start date"],
  [{ defaultComponentId: "p1" }, "{Tab}{Enter}", ["p1"], "Start date"],
  [{ ...free, dataType: "date" }, "p2{Tab}", ["p2"], "End date"],
  [{ ...free, dataType: "date" }, "end date{Tab}", ["p2"], "End date"],
  [{ ...free, dataType: "integer" }, "end date{Tab}", ["p2"], "End date"],
  [{ ...free, dataType: "integer" }, "42{Tab}", [42], "42"],
  [{ ...free, dataType: "date" }, "3/5/2024{Tab}", ["2024-03-05"], expect.stringMatching(/^0?3\/0?5\/2024$/)],
])("with %j the keys %s send %j", async (definition, keys, sent, text) => {
  const { answer, changes } = await mount(definition);
  await userEvent.keyboard(keys);
  await expect.poll(() => [changes(), answer.input?.value]).toEqual([sent, text]);
});

test("a text that is no date stays in the input and isn't sent", async () => {
  const { answer, changes } = await mount({ ...free, dataType: "date" });
  await userEvent.keyboard("2/31/2024{Tab}");
  expect([changes(), answer.input?.value, shownError(answer)]).toEqual([
    [],
    "2/31/2024",
    "Enter a valid date",
  ]);
});
