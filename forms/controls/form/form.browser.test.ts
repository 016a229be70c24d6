/*
 * Tests whole forms in a real browser: layout, rules, commands, a change of item, locale and
 * theme, failing answers and tooltips. Each test mounts a form from a schema, data and control
 * definitions, then acts on it through commands, attributes of the root or real input. Where the
 * form reacts later, such as after a resize or a load, the expectation is polled instead of
 * checked at once.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import german from "#locales/ui-runtime.de.json";
import { group } from "../containers/sample.ts";
import { field, type SampleForm } from "../sample/sample-form.ts";
import { inside, mountForm, settle, shownError } from "../testing/mount-form.ts";

const at = (gridRowStart: number, gridColumnStart: number) => ({ gridRowStart, gridColumnStart });

/**
 * The controls are listed as c, b, a, against their grid positions: a and b share row 1, and c
 * stands in row 3 with an empty row before it.
 */
const form: SampleForm = {
  schema: { properties: { a: { type: "string" }, b: { type: "string" }, c: { type: "string" } } },
  data: { a: "1", b: "2", c: "3" },
  controls: [
    field("text-box", "c", "C", at(3, 1)),
    field("text-box", "b", "B", { ...at(1, 2), tooltip: "A <b>hint</b>" }),
    field("text-box", "a", "A", {
      ...at(1, 1),
      themes: { YELQDark: { "--kzr-input-entry-color": "rgb(1, 2, 3)" } },
    }),
  ],
};

const top = (element: Element) => element.getBoundingClientRect().top;

test("unknown types and malformed settings break nothing else", async () => {
  // Parsed from text because JSON.parse makes "__proto__" an ordinary own property, while in an
  // object literal it would set the prototype.
  const odd = JSON.parse(
    '{"label": "x", "labelStyle": 5, "controls": 1, "themes": null, "__proto__": {"id": "z"}}',
  );
  // The type "constructor" is also the name of a member that plain objects inherit, so a careless
  // lookup by type would find something.
  const controls = [
    null,
    { type: "constructor" },
    { type: "dial", repeating: true },
    { type: "tabs", controls: [null, 1] },
    field("text-box", "a", "A", odd),
  ];
  const { root, control } = await mountForm({ ...form, controls: controls as SampleForm["controls"] });
  // Of the five entries, two get an element; the others are dropped without an error.
  expect(root.responsiveGrid?.controlContainer?.children).toHaveLength(2);
  expect(control("a").input).toHaveValue("1");
});

test("controls stand in reading order, and in one column at 720 px", async () => {
  const { root, control } = await mountForm(form);
  expect(root.responsiveGrid?.getAllControls().map(({ id }) => id)).toEqual(["a", "b", "c"]);
  // The limit itself still counts as narrow: 720 gives one column and 721 the designed grid. The
  // new width arrives a frame after the resize, hence the poll.
  for (const [width, isSideBySide] of [
    [720, false],
    [721, true],
  ] as const) {
    root.style.width = `${width}px`;
    await expect.poll(() => top(control("a")) === top(control("b"))).toBe(isSideBySide);
  }
});

test("rules hide, disable and replace controls, also when the form opens", async () => {
  // The data has "1" for a, so the condition already holds when the form opens, and no value needs
  // to change first.
  const when = { propertyPath: "a", operator: "===", value: "1" };
  const { root, control, command } = await mountForm({
    ...form,
    rules: [
      { ...when, action: "hide", targetPropertyPath: "b" },
      { ...when, action: "disable", targetPropertyPath: "c" },
      { ...when, action: "change-presentation", targetPropertyPath: "c", type: "text-area" },
    ],
  });
  expect(control("b").checkVisibility()).toBe(false);
  // The replacement must take over what belongs to the property: the new element is disabled by
  // the other rule and shows the value of c.
  expect(control("c").localName).toBe("qz5mc-text-area");
  expect(control("c").input).toBeDisabled();
  expect(control("c").input).toHaveValue("3");

  // With b hidden, a is alone in row 1. Hiding a empties that row, and its removal moves c up to
  // the same height. Showing b must bring the row back and push c down again.
  const firstRow = top(control("a"));
  await command({ type: "hide", propertyPath: "a" });
  root.responsiveGrid?.removeEmptyRows();
  expect(top(control("c"))).toBe(firstRow);
  await command({ type: "show", propertyPath: "b" });
  expect(top(control("b"))).toBe(firstRow);
  expect(top(control("c"))).toBeGreaterThan(firstRow);
});

test("another item replaces values and errors, and the old item's commands no longer arrive", async () => {
  const { root, control, command, host } = await mountForm(form);
  // The constant assertion keeps the type a literal but makes the messages readonly, so each
  // command gets a fresh, mutable copy of them.
  const error = {
    type: "validate",
    propertyPath: "a",
    repeatIndex: "",
    errorCollection: ["is wrong"],
  } as const;
  await command({ ...error, errorCollection: [...error.errorCollection] });
  // The new item has to be known to the item manager before the root's attribute switches the form
  // to it.
  host.itemManager.initModelAndSchemas("other", { id: "other", data: { a: "9" } }, form.schema);
  root.dataset.itemId = "other";
  await settle();
  // The same error as before now belongs to the item that was left, so a must show the new value
  // "9" without an error.
  await command({ ...error, errorCollection: [...error.errorCollection] });
  expect(control("a").input).toHaveValue("9");
  expect(shownError(control("a"))).toBe("");
});

test("a control that is given another property hears that one's commands", async () => {
  const { control, command } = await mountForm(form);
  const moved = control("a");
  // The id stays "a" while the property becomes b, which shows that commands are matched by
  // property. The first command must therefore miss this control and the second must hit it.
  moved.config = field("text-box", "b", "B", { id: "a" });
  await command({ type: "disable", propertyPath: "a" });
  expect(moved.input).toBeEnabled();
  await command({ type: "disable", propertyPath: "b" });
  expect(moved.input).toBeDisabled();
});

test("an open list lies over the controls that follow", async () => {
  const { control } = await mountForm({
    schema: { properties: { a: { type: "string", qvEnum: ["x", "y", "z"] }, b: { type: "string" } } },
    controls: [field("select-box", "a", "A", at(1, 1)), field("text-box", "b", "B", at(2, 1))],
  });
  const list = control("a");
  await userEvent.click(inside(list, "input"));
  // The point lies 20 px right of and 10 px below the corner of b's input. If the open list is on
  // top there, the hit element belongs to the listbox.
  const { left, top } = inside(control("b"), "input").getBoundingClientRect();
  expect(list.shadowRoot.elementFromPoint(left + 20, top + 10)?.closest("[role=listbox]")).toBeTruthy();
});

test("a failing item manager shows as the control's error, until the value is entered again", async () => {
  const { control, delayAnswers, sent } = await mountForm(form);
  // Enters the same "5" both times. The second entry must be sent although the text does not
  // differ from the rejected one.
  const enter = () => userEvent.fill(inside(control("a"), "input"), "5").then(() => userEvent.tab());
  delayAnswers(() => Promise.reject(new Error("The model is gone")));
  await enter();
  await expect.poll(() => shownError(control("a"))).toBe("The model is gone");
  delayAnswers(() => undefined);
  await enter();
  await expect.poll(() => shownError(control("a"))).toBe("");
  // Both attempts count as sent, the failed one included.
  expect(sent("change").map(({ value }) => value)).toEqual(["5", "5"]);
});

test("a list that could not be loaded is read again before it can be edited", async () => {
  const schema = {
    properties: { tags: { type: "array", items: { type: "string" }, qvEnum: ["x", "y", "z"] } },
  };
  // Two controls share the property tags, so both depend on the same load and must agree after it.
  const { root, host, control, delayAnswers, sent } = await mountForm({
    schema,
    data: { tags: ["x"] },
    controls: [
      field("multi-select", "tags", "Tags", { id: "select" }),
      field("text-box", "tags", "Tags", { id: "list", repeating: true }),
    ],
  });
  // The failure is set before the item changes, so that it hits the reading of the new item's
  // list.
  delayAnswers(() => Promise.reject(new Error("No connection")));
  host.itemManager.initModelAndSchemas("other", { id: "other", data: { tags: ["y", "z"] } }, schema);
  root.dataset.itemId = "other";
  await expect.poll(() => shownError(control("list"))).toBe("No connection");
  // Until the list is known, deleting is blocked and the options do not open; an edit would
  // otherwise start from values that were not read.
  expect(inside(control("list"), ".kzr-repeater-delete-image")).toBeDisabled();
  await userEvent.click(inside(control("select"), "input"));
  expect(control("select").isPopupOpen).toBe(false);

  delayAnswers(() => undefined);
  // Once answers succeed again, using the controls is enough to get the list; the item is not set
  // a second time.
  await userEvent.click(inside(control("select"), "input"));
  control("list_0").focus();
  await expect.poll(() => inside<HTMLInputElement>(control("select"), "input").value).toBe("y, z");
  await expect.poll(() => control("list").value).toEqual(["y", "z"]);
  // Deletes the first entry of y and z. The one change sent is the list with z, so neither the
  // failed load nor the new reading wrote anything.
  inside(control("list"), ".kzr-repeater-delete-image").click();
  await expect.poll(() => sent("change").map(({ value }) => value)).toEqual([["z"]]);
});

test("a new locale reaches the texts and numbers of an open form, and keeps what is being typed", async () => {
  const { root, control } = await mountForm({
    ...form,
    data: { a: "1234.50" },
    controls: [
      group("section", "s", "S", [
        field("text-box", "a", "A", { dataType: "decimal" }),
        field("text-box", "b", "B"),
      ]),
    ],
  });
  // The text is typed without leaving the field, so it is not yet entered when the locale changes
  // and would be lost if the input were filled from the data.
  control("b").focus();
  await userEvent.keyboard("draft");
  // Formats follow the system configuration, which is the host's own record.
  root.qz5SingletonControlsHelper.systemConfig.currentLocale = "de";
  root.dataset.locale = "de";
  await expect.poll(() => inside(control("s"), "button").ariaLabel).toBe(`${german.allControls.collapse} S`);
  // The value "1234.50" stays the same in the data; just its display gets the German separators.
  await expect.poll(() => inside<HTMLInputElement>(control("a"), "input").value).toBe("1.234,50");
  expect(control("b").input).toHaveValue("draft");
});

test("a new theme restyles nested controls, and their own variables win", async () => {
  const { root, control } = await mountForm(form);
  const style = (id: string) => getComputedStyle(inside(control(id), "input"));
  // At first a and b have the same colour, since a's own variable is set for the dark theme alone.
  expect([style("b").borderTopWidth, style("a").color]).toEqual(["0px", style("b").color]);
  root.dataset.theme = "YELQDark";
  expect([style("b").borderTopWidth, style("b").color, style("a").color]).toEqual([
    "1px",
    "rgb(232, 236, 243)",
    "rgb(1, 2, 3)",
  ]);
  expect(style("b").fontFamily).toBe(getComputedStyle(document.body).fontFamily);
});

test("a tooltip stands below its element in a scaled form, and Escape removes it", async () => {
  const { root, control } = await mountForm(form);
  // At half scale, the expected gap of 3.5 px on the screen is 7 px in the form's own measure.
  // Without taking the scale into account, the tooltip would land in the wrong place.
  Object.assign(root.style, { scale: "0.5", transformOrigin: "0 0" });
  const input = inside(control("b"), "input");
  await userEvent.hover(input);
  await expect.poll(() => root.find(".kzr-tooltip-bottom")?.textContent).toBe("A hint");
  expect(top(inside(root, ".kzr-tooltip"))).toBeCloseTo(input.getBoundingClientRect().bottom + 3.5, 0);
  await userEvent.keyboard("{Escape}");
  expect(root.find(".kzr-tooltip")).toBeUndefined();
});

test("a help text shows for the keyboard too, describes its field, and leaves the error message free", async () => {
  const controls = [
    field("text-box", "a", "A"),
    field("text-box", "b", "B", { tooltip: "A <b>hint</b>" }),
    field("text-box", "c", "C"),
  ];
  const { control, root, command } = await mountForm({ ...form, controls });
  control("a").focus();
  await userEvent.tab();
  expect(control("b").input).toHaveAccessibleDescription("A hint");
  await expect.poll(() => root.find(".kzr-tooltip-bottom")?.textContent).toBe("A hint");
  // Moving on to c takes the tooltip away, so the next one comes from the return to b.
  await userEvent.tab();
  expect(root.find(".kzr-tooltip")).toBeUndefined();
  await command({ type: "validate", propertyPath: "b", repeatIndex: "", errorCollection: ["is wrong"] });
  await userEvent.tab({ shift: true });
  // With an error on b, the tooltip no longer has the class for the place below the field, where
  // the message stands.
  await expect.poll(() => root.find(".kzr-tooltip:not(.kzr-tooltip-bottom)")?.textContent).toBe("A hint");
  // The description names the error first and then the help text, so neither replaces the other.
  expect(control("b").input).toHaveAccessibleDescription("B is wrong A hint");
});

test.each([800, 260])("in a low form of %i px, a tooltip shows whole", async (width) => {
  const { root, control } = await mountForm({
    schema: {},
    controls: [field("text-box", "a", "A", { tooltip: "Hint ".repeat(40) })],
  });
  Object.assign(root.style, { width: `${width}px`, height: "auto" });
  // The form may grow to make room for the tooltip, but must return to this height once it is
  // gone.
  const before = root.offsetHeight;
  await userEvent.hover(inside(control("a"), "input"));
  await expect.poll(() => root.find(".kzr-tooltip")).toBeTruthy();
  const [tooltip, form] = [inside(root, ".kzr-tooltip"), root].map((one) => one.getBoundingClientRect());
  // One pixel is allowed for rounding.
  expect(tooltip?.bottom).toBeLessThanOrEqual((form?.bottom ?? 0) + 1);
  await userEvent.keyboard("{Escape}");
  expect(root.offsetHeight).toBe(before);
});

test("a tooltip with more text than the form has room for starts inside it", async () => {
  // Almost 5000 characters in a form 120 px high: the tooltip cannot fit, so it must at least not
  // begin above the form, and its own height stays below 300 px.
  const { root, control } = await mountForm({
    ...form,
    controls: [field("text-box", "a", "A", { tooltip: "Hint ".repeat(999) })],
  });
  root.style.height = "120px";
  await userEvent.hover(inside(control("a"), "input"));
  await expect.poll(() => root.find(".kzr-tooltip")).toBeTruthy();
  expect(top(inside(root, ".kzr-tooltip"))).toBeGreaterThanOrEqual(top(root));
  expect(inside(root, ".kzr-tooltip").offsetHeight).toBeLessThan(300);
});
