/*
 * Plays through the states of a `Loader` with loads whose outcome or moment of answering the test
 * decides. Listeners record each change, and late answers show which attempt counts.
 */
import { expect, test, vi } from "vitest";
import { failure, type Result, success } from "#base/result";
import { type Load, Loader } from "./loader.ts";

test("a failure or an exception can be retried, and keeps the data", async () => {
  const load = vi
    .fn<Load<number>>()
    .mockResolvedValueOnce(failure("Offline"))
    .mockImplementationOnce(() => {
      throw new Error("Broken");
    })
    .mockResolvedValueOnce(success(1));
  const loader = new Loader(load);
  const states: unknown[] = [];
  // The order is status, reason, data. Missing data joins as an empty text, which `trim` removes.
  loader.subscribe(() => states.push(Object.values(loader.state).join(" ").trim()));
  for (let attempt = 0; attempt < 3; attempt++) await loader.start();
  // There is no "loading" at the front: the loader begins in that state, so the first start
  // reports nothing.
  expect(states).toEqual(["failed Offline", "loading", "failed Broken", "loading", "ready 1"]);

  load.mockResolvedValueOnce(failure("Offline"));
  await loader.start();
  expect(states.slice(-2)).toEqual(["loading 1", "failed Offline 1"]);
});

test("answers to replaced and aborted attempts are ignored", async () => {
  const attempts: { signal: AbortSignal; answer(result: Result<string>): void }[] = [];
  const loader = new Loader<string>((signal) => new Promise((answer) => attempts.push({ signal, answer })));
  const pending = [loader.start(), loader.start()];
  attempts[1]?.answer(success("new"));
  // The replaced attempt answers last and would overwrite "new" if its signal weren't checked.
  attempts[0]?.answer(success("old"));
  await Promise.all(pending);
  expect(loader.state).toEqual({ status: "ready", data: "new" });

  const last = loader.start();
  loader.abort();
  attempts[2]?.answer(success("late"));
  await last;
  // Aborting sets no state, so "loading" from the last start remains.
  expect([loader.state.status, attempts[2]?.signal.aborted]).toEqual(["loading", true]);
});
