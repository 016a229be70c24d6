/*
 * Checks the functions that edit a form field: ids derived from names, a default that follows the
 * options, and the switch to an expression. They return new fields and leave their argument alone,
 * so results can be chained and reused.
 */
import { expect, test } from "vitest";
import {
  addOption,
  type FormElement,
  removeOption,
  renameField,
  setOptionsExpressionEnabled,
} from "./form-element.ts";

// Without a name the number is 1 + 2 * row + column: 1 with no layout, and 1 + 2 + 1 = 4 at row 1,
// column 1.
test.each<[FormElement, string, string]>([
  [{}, "My Field!", "myfield"],
  [{}, "E-mail (work)", "e-mailwork"],
  [{}, "a.b/c\\d_e", "abcd_e"],
  [{}, "", "field1"],
  [{ layout: { row: 1, column: 1 } }, "", "field4"],
  [{ id: "Own", overrideId: true }, "Other", "Own"],
])("the field %j renamed to %j gets the id %s", (field, name, id) =>
  expect(renameField(field, name).id).toBe(id),
);

test("the default follows the options", () => {
  const one = addOption(addOption({}, ""), "a");
  const three = addOption({ ...addOption(one, "b"), value: "b" }, "c");
  expect(one).toEqual({ options: [{ name: "a" }] });
  expect([addOption(one, "b").value, three.value]).toEqual(["a", "b"]);
  // The default is "b". Removing "a" keeps it; removing "b" passes it to "a".
  expect([0, 1].map((index) => removeOption(three, index).value)).toEqual(["b", "a"]);
  expect(removeOption(removeOption(three, 0), 1).value).toBe("");
});

test("an options expression replaces the options, and switching it off starts a new list", () => {
  const dropdown = setOptionsExpressionEnabled(
    { type: "dropdown", options: [{ name: "a" }], value: "a" },
    true,
  );
  expect(dropdown).toMatchObject({ options: [], value: "", optionsExpression: `\${}` });
  const fixed = setOptionsExpressionEnabled(dropdown, false);
  expect(fixed).toMatchObject({
    options: [{ name: fixed.value }],
    optionsExpression: null,
    hasEmptyValue: true,
  });
  // Unlike a dropdown, radio buttons start without a default or an empty value.
  const radio = setOptionsExpressionEnabled({ ...dropdown, type: "radio-buttons" }, false);
  expect([radio.options?.length, radio.value, radio.hasEmptyValue]).toEqual([1, "", undefined]);
});
