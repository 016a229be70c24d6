/*
 * Checks that `confirmLeave` holds its action back during a save, and drops it when the editor in
 * question ends its changes.
 */
import { expect, test, vi } from "vitest";
import { addEditor, confirmLeave, whileSaving } from "./unsaved-work.ts";

test("leaving the screen waits for a save that no editor tells of", async () => {
  const leave = vi.fn();
  let finish = () => {};
  const saved = whileSaving(() => new Promise<void>((resolve) => (finish = resolve)));
  confirmLeave(leave);
  expect(leave).not.toHaveBeenCalled();
  finish();
  await saved;
  // The count of saves falls in a timeout after the save has settled, so awaiting `saved` alone
  // would be too early.
  await vi.waitFor(() => expect(leave).toHaveBeenCalledOnce());
});

test("a question that loses its reason isn't taken for answered", () => {
  const leave = vi.fn();
  const endChanges = addEditor("automation");
  confirmLeave(leave);
  endChanges();
  expect(leave).not.toHaveBeenCalled();
  confirmLeave(leave);
  expect(leave).toHaveBeenCalledOnce();
});
