/*
 * Runs date controls in a real browser, with real keys and clicks, and checks the stored data, the
 * shown text and the focus. Most tests mount a sample form, open a calendar from the keyboard with
 * `open`, and compare `host.getData()` afterwards. The helpers wait for the form to settle after
 * the keys, so the checks can follow directly; after a bare click the tests poll where a result
 * comes later.
 */
import { expect, onTestFinished, test } from "vitest";
import { cdp, page, server, userEvent } from "vitest/browser";
import { gridSample } from "../grid/sample.ts";
import { field } from "../sample/sample-form.ts";
import { describeInputContract } from "../testing/input-contract.ts";
import {
  findSeriousViolations,
  focusedElement,
  inside,
  mountForm,
  settle,
  shownError,
} from "../testing/mount-form.ts";
import type { DateControl } from "./index.ts";
import { datesSample } from "./sample.ts";

// The keys have no delimiters, since the control adds them: "12" becomes "12/" and "1231" becomes
// "12/31/".
describeInputContract("A date control", {
  type: "datetime",
  schema: { type: "string", qvFormat: { dataType: "date" } },
  definition: { dataType: "date" },
  value: "2024-05-01",
  shown: "5/1/2024",
  keys: ["12312025"],
  changed: "2025-12-31",
});

async function press(keys: string) {
  await userEvent.keyboard(keys);
  await settle();
}

/**
 * Selects the old text first, so that the keys replace it; "{Backspace}" alone therefore empties
 * the field.
 */
async function enter(control: DateControl, keys: string) {
  control.focus();
  await press(`{ControlOrMeta>}a{/ControlOrMeta}${keys}{Enter}`);
}

/**
 * Tab goes from the text to the calendar button and Enter presses it. Afterwards the focus is on
 * the active cell, so arrow keys can follow at once.
 */
async function open(control: DateControl) {
  control.focus();
  await press("{Tab}{Enter}");
}

/**
 * The override belongs to the page and would reach later tests, so it is taken back when the test
 * ends, also after a failure.
 */
async function useTimeZone(timezoneId: string) {
  const session = cdp() as { send(method: string, parameters: object): Promise<unknown> };
  await session.send("Emulation.setTimezoneOverride", { timezoneId });
  onTestFinished(async () => void (await session.send("Emulation.setTimezoneOverride", { timezoneId: "" })));
}

// Only Chromium's own protocol changes the time zone of a page.
test.skipIf(server.browser === "firefox").each([
  ["Pacific/Kiritimati", /^3.5.2024, 0?4:30$/],
  ["Pacific/Pago_Pago", /^2.5.2024, 0?3:30$/],
])("in %s a day is shown, typed and picked as that day", async (zone, reported) => {
  // Must come before mounting, which already formats dates. Both patterns stand for one instant,
  // 14:30 UTC on 2 May: 14 hours ahead it is 4:30 on the 3rd, 11 hours behind it is 3:30 on the
  // 2nd.
  await useTimeZone(zone);
  const { control, host } = await mountForm(datesSample, { locale: "de" });
  const damaged = control<DateControl>("damaged");
  expect(damaged.input).toHaveValue("1.5.2024");
  expect(control<DateControl>("reported").input?.value).toMatch(reported);
  await enter(damaged, "01012025");
  // Midnight of 1 January in Kiritimati is 10:00 UTC on 31 December, so a day cut from the UTC
  // time would be one too early.
  expect(host.getData().damaged).toBe("2025-01-01");
  await open(damaged);
  // 31 December stands left of 1 January in the same week, so the January page shows it and no
  // page has to turn.
  await press("{ArrowLeft}{Enter}");
  expect(host.getData().damaged).toBe("2024-12-31");
  expect(damaged.input).toHaveValue("31.12.2024");
  expect(damaged.input).toHaveAttribute("aria-expanded", "false");
  expect(focusedElement()).toBe(damaged.input);
});

test("in a right-to-left form the calendar opens under the text, and the left key goes to the next day", async () => {
  const { root, control, host } = await mountForm(datesSample);
  root.dir = "rtl";
  const damaged = control<DateControl>("damaged");
  await open(damaged);
  const right = (element?: Element) => element?.getBoundingClientRect().right;
  expect(right(damaged.popupContainer)).toBeCloseTo(right(damaged.input) ?? 0, 0);
  await press("{ArrowLeft}{Enter}");
  expect(host.getData().damaged).toBe("2024-05-02");
});

test("February 31 stays as typed and is an error; an emptied date is none", async () => {
  const unbound = field("datetime", "", "Unbound", { id: "unbound", dataType: "date" });
  const { control, host } = await mountForm({ ...datesSample, controls: [...datesSample.controls, unbound] });
  // `commit` shows its own error only if the control has none yet, so the message has to appear
  // for both controls.
  for (const date of [control<DateControl>("repaired"), control<DateControl>("unbound")]) {
    await enter(date, "2/31/2024");
    expect(date.input).toHaveValue("2/31/2024");
    expect(shownError(date)).toMatch(/valid date/);
    await enter(date, "{Backspace}");
    expect(shownError(date)).toBe("");
  }
  expect(host.getData().repaired ?? "").toBe("");
});

test("the keyboard reaches a day of another decade through the years and months", async () => {
  const { control, host, root, sent } = await mountForm(datesSample, { locale: "en-US" });
  await open(control("damaged"));
  // 1 May is in the first row, so the up key has nowhere to go, and Tab is held back because no
  // time fields follow.
  await press("{ArrowUp}{Tab}");
  expect(focusedElement()).toHaveAccessibleName("Wednesday, May 1, 2024");
  expect(await findSeriousViolations(root)).toEqual([]);
  // Back over the forward button to the title, which Enter takes to the months and then the years.
  // The forward button then turns to the 2030s, and Tab enters the grid at 2030.
  await press("{Shift>}{Tab}{Tab}{/Shift}{Enter}{Enter}{Tab}{Enter}{Tab}");
  expect(focusedElement()).toHaveTextContent("2030");
  // From 2030 to 2031, into its months at January, down a row to May, into its days at the 1st,
  // and down a week to the 8th. None of this may send a change.
  await press("{ArrowRight}{Enter}{ArrowDown}{Enter}{ArrowDown}");
  expect(sent("change")).toEqual([]);
  await press("{Enter}");
  expect(host.getData().damaged).toBe("2031-05-08");
});

test("a date-time takes day and time in one opening, and Escape stores nothing", async () => {
  const { control, host, sent } = await mountForm(datesSample, { locale: "en-US" });
  const reported = control<DateControl>("reported");
  await enter(reported, "5/2/2024, 9:15 AM");
  await open(reported);
  await press("{ArrowRight}{Enter}");
  expect(focusedElement()).toHaveClass("kzr-current-selected-day");
  // 44 is no hour, so the field returns to the 09 of the typed time.
  await press("{Tab}44{Enter}");
  expect(focusedElement()).toHaveValue("09");
  await userEvent.click(focusedElement() ?? expect.unreachable());
  // The click selects the two digits, without which the field would take no more. 13 turns into 01
  // and sets the afternoon.
  await press("13{Enter}");
  expect(focusedElement()).toHaveValue("01");
  // 12 fits a field of twelve hours and leaves the afternoon set, so the result is 12:05 and not
  // 0:05.
  await press("{ControlOrMeta>}a{/ControlOrMeta}12{Tab}5{Tab}");
  expect(focusedElement()).toHaveAttribute("aria-checked", "true");
  expect(host.getData().reported).toBe(new Date(2024, 4, 3, 12, 5).toISOString());

  const changes = sent("change").length;
  // The 44 is a valid minute this time, but Escape closes the calendar before the field loses the
  // focus, and its change is then ignored.
  await press("{Shift>}{Tab}{/Shift}44{Escape}");
  await open(control("inspection"));
  await press("{ArrowRight}{Escape}");
  expect(sent("change")).toHaveLength(changes);
  expect(reported.input).toHaveValue("5/3/2024, 12:05 PM");
  expect(focusedElement()).toBe(control("inspection").input);
});

test("the calendar of a masked date marks no day, and closes on a click elsewhere", async () => {
  const { control } = await mountForm(datesSample);
  const born = control<DateControl>("born");
  await userEvent.click(inside(born, ".kzr-select-button-date"));
  // Makes sure that days are drawn, or the next check would pass on an empty calendar.
  expect(born.popupContainer?.find(".kzr-day")).toBeDefined();
  expect(born.popupContainer?.find(".kzr-current-selected-day")).toBeUndefined();
  // The mask button lies outside both the calendar and its button, so this click closes the
  // calendar and also reveals the date.
  await userEvent.click(inside(born, ".kzr-mask-button"));
  await expect.poll(() => born.input?.value).toBe("11/27/1983");
  expect(born.popupContainer).toBeUndefined();
});

test("in a repeat, a picked day replaces its own entry", async () => {
  const { control, host } = await mountForm(datesSample);
  await open(control("absent_1"));
  // One row down is a week later, from 10 to 17 June; the first entry must stay.
  await press("{ArrowDown}{Enter}");
  expect(host.getData().absent).toEqual(["2024-06-03", "2024-06-17"]);
  expect(control<DateControl>("absent_1").input).toHaveValue("6/17/2024");
});

test("in a grid, a clicked day goes to the cell's row", async () => {
  const { host } = await mountForm(gridSample, { locale: "en-US" });
  await page.getByText("2/15/2011").click();
  // The button's name includes the shown date, which tells it from those of other rows.
  await page.getByRole("button", { name: "Open calendar, 2/15/2011" }).click();
  await page.getByRole("gridcell", { name: "February 27, 2011" }).click();
  await expect.poll(() => (host.getData().items as object[])[1]).toMatchObject({ bought: "2011-02-27" });
});
