/*
 * Drives the select box, type-ahead, combo box and user control in a real browser, and checks
 * which values they send and which text they leave. The tests mount a form, type or click, then
 * compare the recorded changes with the input and the list. Polling is used where an answer, a
 * search or a redraw arrives later. The hooks that stand in for an external source get the search
 * text as their fifth argument, and several list different users with and without it.
 */
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { Option } from "#forms/protocol";
import type { Repeater } from "../containers/repeater.ts";
import type { FormControl } from "../form/index.ts";
import { field } from "../sample/sample-form.ts";
import { describeInputContract } from "../testing/input-contract.ts";
import { focusedElement, inside, mountForm, settle } from "../testing/mount-form.ts";
import { external, fruits, mountOptions, numbered } from "../testing/option-forms.ts";
import type { UserControl } from "./index.ts";

const schema = { type: "string", qvOptions: fruits };
const users = [
  { id: "u1", name: "Ada Okafor", email: "ada@example.com" },
  { id: "u2", name: "Jonas Weber" },
  { id: "g1", name: "Claims", isGroup: true },
];
const userSchema = { type: "string", qvFormat: { presentationType: "user" } };
const userForm = external(userSchema, users);

// The keys have to lead from Banana to Apricot. ArrowDown only opens the select box, on the chosen
// Banana, and ArrowUp then goes to the row before it. The text "apr" matches Apricot alone.
for (const [type, keys] of Object.entries({
  "select-box": ["{ArrowDown}", "{ArrowUp}", "{Enter}"],
  "type-ahead": ["apr", "{Enter}"],
  "combo-box": ["apr", "{ArrowDown}", "{Enter}"],
})) {
  describeInputContract(type, { type, schema, value: "banana", shown: "Banana", keys, changed: "apricot" });
}
describeInputContract("user-control", {
  type: "user-control",
  schema: userSchema,
  form: userForm,
  value: "u1",
  shown: "Ada Okafor",
  // On a slow machine the search has been answered by then, and finds only what starts with the text.
  keys: ["jonas", "{Enter}"],
  changed: "u2",
});

// Each row has the control, the keys, the values sent and the text left, starting from Grape. In
// the select box, "aa" is two steps through the options with that letter: Apple, then Apricot. Tab
// takes the row reached in a select box or combo box, but not in a type-ahead. The combo box also
// sends a text that is no option, and gives "APPLE" the value of Apple.
test.each([
  ["select-box", "b{Enter}", ["banana"], "Banana"],
  ["select-box", "aa{Enter}", ["apricot"], "Apricot"],
  ["select-box", "{ArrowDown}{Home}{Enter}", [""], ""],
  ["select-box", "{ArrowDown}{ArrowDown}{Escape}", [], "Grape"],
  ["type-ahead", "ap{Enter}", ["apple"], "Apple"],
  ["type-ahead", "ap{ArrowDown}{ArrowDown} ", ["apricot"], "Apricot"],
  ["type-ahead", "ap{Escape}", [], "Grape"],
  ["select-box", "b{Tab}", ["banana"], "Banana"],
  ["select-box", "{ArrowDown}{ArrowDown}{Tab}", ["apple"], "Apple"],
  ["select-box", "{ArrowDown}{Tab}", [], "Grape"],
  ["type-ahead", "ap{ArrowDown}{Tab}", [], "Grape"],
  ["type-ahead", "{ArrowDown}{Tab}", [], "Grape"],
  ["type-ahead", "zz{Tab}", [], "Grape"],
  ["combo-box", "a < b{Tab}", ["a < b"], "a < b"],
  ["combo-box", "APPLE{Tab}", ["apple"], "Apple"],
  ["combo-box", "ap{ArrowUp}{ArrowDown}{Tab}", ["apple"], "Apple"],
  ["combo-box", "ap{ArrowDown}{Escape}", [], "ap"],
  ["combo-box", "{Tab}", [], "Grape"],
  ["combo-box", "{ArrowDown}{Tab}", [], "Grape"],
])("%s: the keys %s send %j and leave %j", async (type, keys, sent, text) => {
  const { answer, changes } = await mountOptions(
    type,
    { ...schema, qvFormat: { presentationType: "combobox" } },
    "grape",
  );
  await userEvent.keyboard(keys);
  // Value and text are polled together, since the form may need a moment after the last key.
  await expect.poll(() => [changes(), answer.input?.value]).toEqual([sent, text]);
  expect(answer.isPopupOpen).toBe(false);
});

test("an option that the keys have reached tells the page of an entry, which opening the list doesn't", async () => {
  const { root } = await mountOptions("select-box", schema, "grape");
  const entered = vi.fn();
  root.addEventListener("input", entered);
  // The list opens with Grape already active, so nothing has been entered yet. The second
  // ArrowDown moves to Apple.
  await userEvent.keyboard("{ArrowDown}");
  expect(entered).not.toHaveBeenCalled();
  await userEvent.keyboard("{ArrowDown}");
  expect(entered).toHaveBeenCalledOnce();
});

test("the pointer opens from the label, chooses, and closes from outside", async () => {
  const { answer, changes, rows, root, expectAccessible } = await mountOptions("select-box", schema, "");
  await userEvent.click(inside(answer, ".kzr-label"));
  expect(rows()).toEqual(["- None -", "Grape", "Apple", "Apricot", "Banana"]);
  await expectAccessible();
  await userEvent.click(inside(answer, "[data-option-value=apple]"));
  // A choice closes the list and returns the focus to the input, so that the keyboard can go on
  // from there.
  expect([changes(), answer.isPopupOpen, focusedElement()]).toEqual([["apple"], false, answer.input]);
  await userEvent.click(inside(answer, ".kzr-select-button"));
  // A point of the form away from the control. The list closes and the earlier choice is not sent
  // again.
  await userEvent.click(root, { position: { x: 700, y: 550 } });
  expect([changes(), answer.isPopupOpen]).toEqual([["apple"], false]);
});

// The number 1 doesn't find the option whose value is the text "1". Two options have the value 2,
// and the later one, "Second", gives the text.
test("a value matches strictly, and of equal options the last shows", async () => {
  const qvOptions = [
    { value: "1", text: "Text" },
    { value: 2, text: "First" },
    { value: 2, text: "Second" },
  ];
  for (const [value, text] of [
    [1, "Invalid selection"],
    [2, "Second"],
  ]) {
    const { answer } = await mountOptions("select-box", { type: "number", qvOptions }, value);
    expect(answer.input?.value).toBe(text);
  }
});

test("an entry of a repeater sends the whole list", async () => {
  const list = { type: "array", items: { type: "string" }, qvOptions: fruits };
  const definition = { repeating: true };
  const { control, changes } = await mountOptions("select-box", list, ["grape", "apple"], { definition });
  // The entry has to have loaded before it gets the keys; otherwise "b" could arrive before its
  // options.
  await control("answer_1").loaded;
  control("answer_1").focus();
  await userEvent.keyboard("b{Enter}");
  // Only the second entry changes, from `apple` to `banana`, but the change carries the first one
  // too.
  expect(changes()).toEqual([["grape", "banana"]]);
});

// A type-ahead sends a typed text if it is the whole text of an option, as "apple" is, but not
// "ap", even with a row reached. The combo box sends the row that was reached, or else the text
// itself.
test.each([
  ["combo-box", "Quince", ["Quince"]],
  ["combo-box", "ap{ArrowDown}", ["apple"]],
  ["type-ahead", "ap{ArrowDown}", []],
  ["type-ahead", "apple", ["apple"]],
  ["type-ahead", "ap", []],
  ["select-box", "b", ["banana"]],
])("%s: after the keys %s, to click elsewhere, lock or read the form sends %j", async (type, keys, sent) => {
  // Three ways to end the entry. Each starts from a newly mounted form, so a change sent by one
  // can't count for the next.
  for (const end of [
    async (root: FormControl) => {
      await userEvent.click(root, { position: { x: 700, y: 550 } });
      // The form says what it leaves out.
      expect(await root.finishChoices()).toEqual(sent.length > 0 ? [] : ["ap"]);
    },
    (root: FormControl) => root.setAttribute("data-disabled", "true"),
    (root: FormControl) => root.commitTypedText(true),
  ]) {
    const { changes, root } = await mountOptions(type, schema, "");
    await userEvent.keyboard(keys);
    await end(root);
    expect(changes()).toEqual(sent);
    // The form has to go before the next one is mounted, so that the click at a fixed position
    // meets the right one.
    root.remove();
  }
});

test.each(["{ArrowUp}{Tab}", "{Escape}"])(
  "after the form was read with an open list, %s brings the first value back",
  async (keys) => {
    const { changes, root } = await mountOptions("select-box", schema, "grape");
    await userEvent.keyboard("{ArrowDown}{ArrowDown}");
    // Reading the form sends the row reached, Apple, while the list is still open. Leaving with
    // Grape must then send a second change, since Apple has already been stored.
    await root.commitTypedText(true);
    await userEvent.keyboard(keys);
    expect(changes()).toEqual(["apple", "grape"]);
  },
);

test.each(["select-box", "type-ahead", "combo-box"])(
  "%s: a whole text finds its option before longer ones",
  async (type) => {
    // The value is the index: "Fire damage" is 0, "FIRE" is 1 and "Fire" is 2.
    const qvOptions = ["Fire damage", "FIRE", "Fire"].map((text, value) => ({ text, value }));
    const { changes } = await mountOptions(type, { type: "integer", qvOptions }, "");
    await userEvent.keyboard("Fire{Tab}");
    // The select box compares in lower case and takes the first whole match, 1. The others put the
    // option first whose text was typed exactly, 2.
    expect(changes()).toEqual([type === "select-box" ? 1 : 2]);
  },
);

// No option contains "ecole" as typed, so `matchOptions` compares again with `asciiLetters`. The
// type-ahead stores the option found, while the combo box keeps the text that was typed.
test.each([
  ["type-ahead", "École"],
  ["combo-box", "ecole"],
])("%s: a text typed without its accents gives %s", async (type, value) => {
  const qvOptions = ["Danse", "École"].map((text) => ({ text, value: text }));
  const { changes } = await mountOptions(type, { type: "string", qvOptions }, "");
  await userEvent.keyboard("ecole{Tab}");
  expect(changes()).toEqual([value]);
});

test("a long list draws what is in view, and keeps the focus while it scrolls", async () => {
  const { answer, rows, changes } = await mountOptions(
    "type-ahead",
    { type: "integer", qvOptions: numbered(5000) },
    0,
  );
  // ArrowUp wraps from the start of the list to its last row.
  await userEvent.keyboard("{ArrowDown}{ArrowUp}");
  expect(focusedElement()).toHaveTextContent("Item 4999");
  // With rows of 34 pixels, row 2500 is at the top. The window then starts at 2490 and ends at
  // 2525, so Item 2505 is drawn.
  inside(answer, "[role=listbox]").scrollTop = 34 * 2500;
  await expect.poll(rows).toContain("Item 2505");
  // 36 rows of the window and the active one, which stays drawn far below it because it holds the
  // focus.
  expect(rows().length).toBeLessThan(50);
  // The keys go on from the active row, 4999, and not from the rows in view.
  await userEvent.keyboard("{ArrowUp}{Enter}");
  expect(changes()).toEqual([4998]);
});

test("a dictionary is searched, and its choice outlasts a page that lacks it", async () => {
  const entries = numbered(600);
  // A page has at most 499 entries, so Item 555 is missing from the first page and can be reached
  // by a search alone.
  const fetchFromExternalReference = (...[, , , , query]: unknown[]) =>
    entries.filter(({ text }) => text.includes(String(query))).slice(0, 499);
  const form = {
    ...external({ type: "integer" }, [], { dictionaryId: "d" }),
    hooks: { fetchFromExternalReference },
  };
  const { answer, rows } = await mountOptions("type-ahead", {}, 1, form);
  await userEvent.keyboard("{ArrowDown}");
  expect(inside(answer, ".kzr-no-results")).toHaveTextContent("Showing 499 items");
  await userEvent.keyboard("555");
  await expect.poll(rows).toEqual(["Item 555"]);
  await userEvent.keyboard("{Enter}");
  // After the choice the list is back to a page without Item 555. Its text has to come from the
  // options remembered as chosen.
  await expect.poll(() => answer.options.length).toBe(499);
  expect(answer.input?.value).toBe("Item 555");
});

describe("user control", () => {
  const mount = (value: string) => mountOptions("user-control", userSchema, value, userForm);
  const ids = (options: Option[]) => options.map(({ id }) => id);

  // Opening the list reaches no row, so even Enter has nothing to choose and Jonas stays.
  test.each(["{Escape}", "{Tab}", "{Enter}"])("%s in the open list stores nobody", async (key) => {
    const { answer, changes, expectAccessible } = await mount("u2");
    await userEvent.click(inside(answer, "input"));
    await expectAccessible();
    await userEvent.keyboard(key);
    expect([changes(), answer.input?.value, answer.isPopupOpen]).toEqual([[], "Jonas Weber", false]);
  });

  test.each(["Backspace", "Delete"])("%s clears the choice, and afterwards single letters", async (key) => {
    const { answer, changes } = await mount("u2");
    // The first key removes the whole name and sends an empty value. After "ad" has been typed,
    // Backspace takes one letter, and no further change is sent.
    await userEvent.keyboard(`{${key}}ad{Backspace}`);
    expect([changes(), answer.input?.value]).toEqual([[""], "a"]);
  });

  test("a user who was found by a search stays shown when the entry before is removed", async () => {
    // Without a search text the source lists Ada, with any text Jonas. Jonas is therefore missing
    // from the list that a control loads by itself.
    const fetchFromExternalReference = (...[, , , , query]: unknown[]) => [
      { value: "", text: "", ...users[query ? 1 : 0] },
    ];
    const list = {
      type: "array",
      items: { type: "string" },
      qvFormat: { ...userSchema.qvFormat, repeating: true },
    };
    const { answer, control } = await mountOptions<Repeater>("user-control", {}, ["", "u1"], {
      ...external(list, []),
      hooks: { fetchFromExternalReference },
      definition: { repeating: true },
    });
    const second = control<UserControl>("answer_1");
    second.focus();
    await userEvent.keyboard("jo");
    await expect.poll(() => ids(second.options)).toEqual(["u2"]);
    await userEvent.keyboard("{Enter}");
    // The value moves from the second control to the first, which never searched for Jonas. It can
    // show his name because controls of one property share their chosen options.
    await answer.removeEntry(0);
    await expect.poll(() => control<UserControl>("answer_0").input?.value).toBe("Jonas Weber");
  });

  // Tab comes before the 500 milliseconds of the search delay are over. The source answers any
  // text with Jonas, so "Nobody" also shows that an answer which doesn't match the text isn't
  // stored.
  test.each([
    ["Jonas Weber", ["u2"], "Jonas Weber"],
    ["jonas", ["u2"], "Jonas Weber"],
    ["Nobody", [], ""],
  ])("%s, typed and left before the search was sent, stores %j", async (typed, stored, shown) => {
    // At first, the source lists only some of its users.
    const fetchFromExternalReference = (...[, , , , query]: unknown[]) => [
      { value: "", text: "", ...users[query ? 1 : 0] },
    ];
    const form = { ...external(userSchema, []), hooks: { fetchFromExternalReference } };
    const { root, answer, changes } = await mountOptions("user-control", {}, "", form);
    await userEvent.keyboard(`${typed}{Tab}`);
    // The list without a search has only Ada, so Jonas can be stored only if the search is still
    // made and awaited. A text that finds nobody is reported back.
    expect(await root.finishChoices()).toEqual(stored.length > 0 ? [] : [typed]);
    expect(changes()).toEqual(stored);
    await expect.poll(() => answer.input?.value).toBe(shown);
  });

  test("a listed user is found by the last name, also where the service looks only for the first", async () => {
    // Any search text gets an empty answer, so "web" can be found only among the users listed
    // without one.
    const fetchFromExternalReference = (...[, , , , query]: unknown[]) =>
      query ? [] : users.map((user) => ({ value: "", text: "", ...user }));
    const form = { ...external(userSchema, []), hooks: { fetchFromExternalReference } };
    const { answer, changes } = await mountOptions("user-control", {}, "", form);
    // The failed search empties the options first. The user must be found again after the text has
    // been deleted.
    await userEvent.keyboard("xy");
    await expect.poll(() => ids(answer.options)).toEqual([]);
    await userEvent.keyboard("{Backspace}{Backspace}web");
    await expect.poll(() => ids(answer.options)).toEqual(["u2"]);
    await userEvent.keyboard("{Enter}");
    expect(changes()).toEqual(["u2"]);
  });

  test("searches once after a pause, and drops an answer that comes late", async () => {
    const { answer, sent, delayAnswers } = await mount("");
    // Requests for the plain list carry no value and are left out here.
    const searches = () => sent("openDrop").flatMap(({ value }) => value ?? []);
    let release = () => {};
    const slow = new Promise<void>((resolve) => {
      release = resolve;
    });
    // Holds back the answer for "ada" until `release` is called; other requests are answered at
    // once.
    delayAnswers(({ value }) => value === "ada" && slow);
    // Sets the whole text in one event, so that three texts follow each other well within the
    // search delay.
    const type = (value: string) =>
      Object.assign(inside(answer, "input"), { value }).dispatchEvent(new Event("input"));
    for (const text of ["a", "ad", "ada"]) type(text);
    await expect.poll(searches).toEqual(["ada"]);
    type("jo");
    await expect.poll(() => ids(answer.options)).toEqual(["u2"]);
    release();
    await settle();
    // The answer for "ada" has arrived by now, but a later request has been made since, so the
    // source drops it.
    expect(ids(answer.options)).toEqual(["u2"]);
    expect(inside(answer, ".kzr-user-initials")).toHaveTextContent("JW");
  });
});

// In Turkish, "İ" becomes "i" in lower case and "I" becomes "ı". So "i" finds İstanbul and İzmir
// but not Iğdır, which English rules would include.
test.each([
  ["ist", ["İstanbul"]],
  ["ığ", ["Iğdır"]],
  ["i", ["İstanbul", "İzmir"]],
])("in a Turkish form %s finds %j", async (typed, found) => {
  const { control } = await mountForm(
    {
      schema: {
        type: "object",
        properties: { city: { type: "string", qvEnum: ["İstanbul", "İzmir", "Iğdır"] } },
      },
      controls: [field("type-ahead", "city", "City")],
    },
    { locale: "tr" },
  );
  const city = control("city");
  await userEvent.type(inside(city, "input"), typed);
  const shown = () =>
    [...city.shadowRoot.querySelectorAll("[role=option]")].map((row) => row.textContent?.trim());
  await expect.poll(shown).toEqual(found);
});
