/*
 * Exercises dialogs in a real browser, through keys, clicks and focus as a user would cause them.
 * The tests cover when Enter runs the main action, when closing asks first, where the focus goes,
 * and what becomes of an action that is still running when its dialog is canceled or removed. Most
 * closing handlers are mocks that only record the call, so a dialog stays rendered after it has
 * asked to close and a test can go on with it. Messages are read from the notification store,
 * which the tests share.
 */
import { Autocomplete, TextField } from "@mui/material";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { dismissNotification, notify, useNotification } from "#shell/context";
import { confirmLeave } from "../guard/unsaved-work.ts";
import { render } from "../testing/render.tsx";
import { DialogFrame } from "./dialog-frame.tsx";
import { ImportJsonDialog } from "./import-json-dialog.tsx";
import { OpenDialog, openDialog } from "./open-dialog.tsx";
import type { DialogAction, RunningDialog } from "./running-dialog.ts";

// The text area comes first, so the single call at the end also proves that its Enter ran nothing.
test("Enter in a field runs the main action once, also when it is held, but goes on in a text of several lines", async () => {
  const run = vi.fn();
  render(
    <DialogFrame open title="Create folder" onClose={() => {}} main={{ label: "Create", run }}>
      <input aria-label="Name" />
      <textarea aria-label="Description" />
    </DialogFrame>,
  );
  await page.getByLabelText("Description").click();
  await userEvent.keyboard("{Enter}");
  expect(run).not.toHaveBeenCalled();
  await page.getByLabelText("Name").click();
  // Sends three keydown events before the release, as a held key does.
  await userEvent.keyboard("{Enter>3/}");
  expect(run).toHaveBeenCalledOnce();
});

// Both questions share one mock, so the final count covers the two presses of Enter.
test("Enter answers only a question whose action can be undone", async () => {
  const run = vi.fn();
  // Others may come up by themselves, while the user types.
  const ask = (title: string, undoable?: boolean) =>
    render(
      <DialogFrame open title={title} onClose={() => {}} main={{ label: "Yes", run, undoable }}>
        ?
      </DialogFrame>,
    );
  ask("Refresh page");
  // Waits for the dialog, since a key pressed before it shows would prove nothing.
  await expect.element(page.getByRole("dialog", { name: "Refresh page" })).toBeVisible();
  await userEvent.keyboard("{Enter}");
  expect(run).not.toHaveBeenCalled();
  ask("Recycle report.pdf", true);
  // The focus on the main button is what lets Enter confirm this question.
  await expect.element(page.getByRole("dialog", { name: "Recycle" }).getByText("Yes")).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  expect(run).toHaveBeenCalledOnce();
});

test("Enter takes a suggestion first, and then runs the main action", async () => {
  const run = vi.fn();
  render(
    <DialogFrame open title="Add member" onClose={() => {}} main={{ label: "Add", run }}>
      <Autocomplete
        freeSolo
        options={["Auditors"]}
        renderInput={(props) => <TextField {...props} label="Group" />}
      />
    </DialogFrame>,
  );
  const group = page.getByLabelText("Group");
  await group.fill("Aud");
  // The arrow highlights "Auditors", and this Enter belongs to the list of suggestions. Only the
  // next one, with the list closed, reaches the dialog.
  await userEvent.keyboard("{ArrowDown}{Enter}");
  await expect.element(group).toHaveValue("Auditors");
  expect(run).not.toHaveBeenCalled();
  await userEvent.keyboard("{Enter}");
  expect(run).toHaveBeenCalledOnce();
});

test("once something is entered, Escape or a click outside asks before the dialog closes", async () => {
  const close = vi.fn();
  render(
    <DialogFrame open title="Create folder" onClose={close}>
      <input aria-label="Name" />
    </DialogFrame>,
  );
  // Clicks near the corner of the container, outside the dialog's paper.
  const beside = () =>
    userEvent.click(document.querySelector(".MuiDialog-container") as Element, { position: { x: 8, y: 8 } });
  await expect.element(page.getByLabelText("Name")).toBeVisible();
  await beside();
  // Nothing has been entered yet, so the dialog closes without a question. The mock leaves it on
  // the screen for the second half.
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
  await page.getByLabelText("Name").fill("Claims");
  await beside();
  await page.getByRole("button", { name: "Keep editing" }).click();
  // Escape is pressed next, so the focus must be back inside the dialog first.
  await expect.element(page.getByLabelText("Name")).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  // Still the one call from before: Escape has only brought up the question.
  expect(close).toHaveBeenCalledOnce();
  await page.getByRole("button", { name: "Discard" }).click();
  expect(close).toHaveBeenCalledTimes(2);
});

test('"Keep editing" also returns to a field of an embedded form', async () => {
  const addField = (form: HTMLElement | null) => {
    // attachShadow throws on an element that already has a shadow root, so a repeated call of the
    // ref must skip it.
    if (form && !form.shadowRoot) form.attachShadow({ mode: "open" }).innerHTML = "<input aria-label=Town>";
  };
  render(
    <DialogFrame open title="Start enrollment" hasEntries onClose={() => {}}>
      <div ref={addField} />
    </DialogFrame>,
  );
  await page.getByLabelText("Town").click();
  await userEvent.keyboard("{Escape}");
  await page.getByRole("button", { name: "Keep editing" }).click();
  // Typed without a click before it, so the text arrives only if the focus has returned to the
  // inner field. From outside, document.activeElement would name just the host of the shadow root.
  await userEvent.keyboard("Bonn");
  await expect.element(page.getByLabelText("Town")).toHaveValue("Bonn");
});

test("a main action that leaves the dialog open gives its button the focus back", async () => {
  // Holds the resolver of each run, so that the test decides when the action ends.
  const finish: (() => void)[] = [];
  const run: DialogAction = (dialog) => new Promise((resolve) => finish.push(() => resolve(dialog.stay())));
  render(
    <DialogFrame open title="Generate letter" onClose={() => {}} main={{ label: "Generate", run }}>
      <p>With the sample data.</p>
    </DialogFrame>,
  );
  const button = page.getByRole("button", { name: "Generate" });
  await button.click();
  // The dialog keeps the focus inside meanwhile.
  await expect.poll(() => document.activeElement?.contains(button.element())).toBe(true);
  // `contains` is also true for the body and for the button itself. With those two excluded, the
  // focus must be on an element of the dialog around the button.
  await expect.poll(() => document.activeElement?.matches("body, button")).toBe(false);
  finish[0]?.();
  await expect.element(button).toHaveFocus();
});

test.each([
  ["Save", true],
  ["Cancel", false],
])("the message of a failed attempt ends with the dialog: %s", async (next, succeeds) => {
  // The first attempt fails and the second succeeds. The "Cancel" case never uses the second
  // outcome.
  const outcomes = [false, true];
  const run: DialogAction = async (dialog) => {
    const isDone = outcomes.shift() ?? false;
    if (!isDone) notify("error", "The category is missing.");
    return dialog.closeIf(isDone);
  };
  const close = vi.fn();
  render(
    <DialogFrame open title="Import JSON" onClose={close} main={{ label: "Save", run }}>
      <p>Paste the definition.</p>
    </DialogFrame>,
  );
  await page.getByRole("button", { name: "Save" }).click();
  // The message must have appeared first, or its absence at the end would prove nothing.
  await expect.poll(() => useNotification.getState().current?.text).toBe("The category is missing.");
  await page.getByRole("button", { name: next }).click();
  // The dialog reports true after a successful save and false after "Cancel".
  await vi.waitFor(() => expect(close).toHaveBeenCalledWith(succeeds));
  expect(useNotification.getState().current).toBeNull();
});

/** A dialog whose "Save" ends when the returned function is called. */
function renderSave() {
  // The dialog closes through this mock and not through `onClose`, so it stays in `OpenDialog`
  // until `remove` is called.
  const close = vi.fn();
  const follow = vi.fn();
  // Undefined until "Save" has run, so `isCanceled` gives false only for an action that has
  // started.
  let signal: AbortSignal | undefined;
  let finish = () => {};
  const run: DialogAction = (dialog) => {
    signal = dialog.signal;
    // A promise calls its executor at once, so `finish` can end the work as soon as the action has
    // started.
    return dialog.closeIf(new Promise((resolve) => (finish = () => resolve(true))), follow);
  };
  let remove = () => {};
  render(<OpenDialog />);
  openDialog((onClose) => {
    remove = onClose;
    return (
      <DialogFrame open title="Change totalLoss" onClose={close} main={{ label: "Save", run }}>
        <input aria-label="Value" />
      </DialogFrame>
    );
  });
  // The wrappers read the variables when called. Handing out `remove` and `finish` directly would
  // give the tests the empty functions they start with.
  return { close, follow, remove: () => remove(), isCanceled: () => signal?.aborted, finish: () => finish() };
}

// @ts-expect-error An action that ignores "Cancel" doesn't compile.
void ((async () => true) satisfies DialogAction);

test("only Cancel ends an action that runs", async () => {
  const { close, follow, isCanceled, finish } = renderSave();
  await page.getByLabelText("Value").fill("true");
  await page.getByRole("button", { name: "Save" }).click();
  // A value has been entered, so without a running action this click would bring up the question
  // with "Discard".
  await userEvent.click(document.querySelector(".MuiDialog-container") as Element, {
    position: { x: 8, y: 8 },
  });
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("button", { name: "Close" })).toBeDisabled();
  await expect.element(page.getByRole("button", { name: "Discard" })).not.toBeInTheDocument();
  expect([isCanceled(), close.mock.calls]).toEqual([false, []]);
  // Another dialog that opens meanwhile must neither end the action nor keep the first dialog from
  // closing with its result.
  openDialog((onClose) => (
    <DialogFrame open title="Late" onClose={onClose}>
      It was slow to open.
    </DialogFrame>
  ));
  await expect.element(page.getByRole("dialog", { name: "Late" })).toBeVisible();
  finish();
  // Compares all calls, so a second one or another argument would fail.
  await vi.waitFor(() => expect(close.mock.calls).toEqual([[true]]));
  expect(follow).toHaveBeenCalledOnce();
});

test.each([
  ["canceled", true],
  ["taken off the screen", false],
])(
  "nothing follows from the action of a dialog that was %s, but the user hears of it",
  async (_, cancels) => {
    const { close, follow, remove, isCanceled, finish } = renderSave();
    await page.getByRole("button", { name: "Save" }).click();
    if (cancels) {
      await page.getByRole("button", { name: "Cancel" }).click();
      // The answer may never come.
      const leave = vi.fn();
      // Leaving must go through although the canceled action hasn't ended: `finish` is called only
      // further down.
      confirmLeave(leave);
      await vi.waitFor(() => expect(leave).toHaveBeenCalledOnce());
    } else {
      // Takes the dialog away without an answer, as its opener can.
      remove();
      await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
    }
    // "Cancel" aborts the signal, while removal lets the work run on unaware.
    expect(isCanceled()).toBe(cancels);
    // The work succeeds in both cases, even after the abort, and so the user has to be told.
    finish();
    await vi.waitFor(() =>
      expect(useNotification.getState().current?.text).toBe("“Change totalLoss” was carried out."),
    );
    // Clears the shared store, so that the next case can't pass on this message.
    dismissNotification();
    // "Cancel" has closed the dialog once with false, and the late success adds no call. A removed
    // dialog reports nothing.
    expect(close.mock.calls).toEqual(cancels ? [[false]] : []);
    expect(follow).not.toHaveBeenCalled();
  },
);

test("pasted JSON keeps numbers that JavaScript would round", async () => {
  const saved: string[] = [];
  // `push` returns the new length, so the condition holds and the dialog closes as saved.
  const save = async (json: object, dialog: RunningDialog) =>
    dialog.closeIf(saved.push(JSON.stringify(json)) > 0);
  render(<ImportJsonDialog open onSave={save} onClose={() => {}} />);
  await page.getByRole("textbox", { name: "Import JSON" }).fill('{"default_value":9223372036854775807}');
  await page.getByRole("button", { name: "Save" }).click();
  // The number is 2^63 - 1, far above 2^53, up to which JavaScript's numbers hold every integer.
  // As a plain number it would be written as 9223372036854776000, and comparing strings shows the
  // difference.
  await expect.poll(() => saved).toEqual(['{"default_value":9223372036854775807}']);
});
