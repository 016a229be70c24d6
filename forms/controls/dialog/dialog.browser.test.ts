/*
 * Drives the sample dialog with real key presses to check its focus trap, its closing and its
 * place above a modal dialog of the host. Each test starts with `open`, which hands back the
 * dialog, a mock interceptor and the element that had the focus before.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { getFocusedElement } from "#base/layers";
import { mountForm, shownError } from "../testing/mount-form.ts";
import type { Dialog } from "./dialog.ts";
import { dialogSample, openSampleDialog } from "./sample.ts";

/**
 * The opener gets the focus first, because the dialog remembers the focused element and returns to
 * it. The wait at the end is needed because the first field gets the focus only after the dialog's
 * controls have loaded.
 */
async function open({ slideIn, host }: { slideIn?: string; host?: HTMLDialogElement } = {}) {
  const { root, control } = await mountForm(dialogSample);
  host?.append(root);
  host?.showModal();
  control("open").focus();
  const opener = getFocusedElement();
  const interceptor = vi.fn<NonNullable<Dialog["closeInterceptor"]>>();
  const dialog = await openSampleDialog(root, interceptor, slideIn);
  onTestFinished(() => dialog.remove());
  await expect.poll(() => getFocusedElement()?.id).toBe("reason_input");
  return { dialog, interceptor, opener };
}

test("Tab stays inside, and a footer button closes with that button and gives the focus back", async () => {
  const { dialog, interceptor, opener } = await open();
  // Neither Enter in a text field nor a click on the header may close the dialog.
  await userEvent.keyboard("late{Enter}");
  dialog.dialogHeader?.click();
  expect(interceptor).not.toHaveBeenCalled();

  // Going back from the first field reaches the close button, then the guard, which passes the
  // focus on to Cancel.
  await userEvent.keyboard("{Shift>}{Tab}{Tab}{/Shift}");
  expect(getFocusedElement()?.id).toBe("cancel_input");
  await userEvent.tab();
  expect(getFocusedElement()).toBe(dialog.dialogCloseButton);
  // From the close button the three stops are reason, note and Reject, so Enter presses Reject.
  await userEvent.keyboard("{Tab}{Tab}{Tab}{Enter}");
  await expect.poll(() => dialog.isConnected).toBe(false);
  expect(interceptor.mock.calls.map(([, button]) => button?.config.id)).toEqual(["reject"]);
  expect(getFocusedElement()).toBe(opener);
});

test("Escape closes once, after a slow interceptor; a failing one keeps the dialog open and says why", async () => {
  const { dialog, interceptor } = await open({ slideIn: "right" });
  interceptor.mockRejectedValueOnce(new Error("The claim is locked"));
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => shownError(dialog)).toBe("The claim is locked");

  let finish = () => {};
  interceptor.mockReturnValue(new Promise<void>((resolve) => (finish = resolve)));
  // The second Escape arrives while the first still waits for the interceptor. The count is
  // therefore two: the failed call and this one.
  await userEvent.keyboard("{Escape}{Escape}");
  expect([dialog.isConnected, interceptor.mock.calls.length]).toEqual([true, 2]);
  finish();
  await expect.poll(() => dialog.isConnected).toBe(false);
});

test("over a modal dialog of the host it can be used, and Escape closes only it", async () => {
  const host = document.body.appendChild(document.createElement("dialog"));
  onTestFinished(() => host.remove());
  const { dialog, opener } = await open({ host });
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => dialog.isConnected).toBe(false);
  // A browser closes a modal dialog on Escape by default, so `host.open` shows that the key did
  // not reach that far.
  expect([host.open, getFocusedElement()]).toEqual([true, opener]);
});
