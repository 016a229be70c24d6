import { expect, test, vi } from "vitest";
import { failure, type Load, Loader, type Outcome, success } from "./loader.ts";

test("a failure or an exception can be retried", async () => {
  const load = vi
    .fn<Load<number>>()
    .mockResolvedValueOnce(failure("Offline"))
    .mockImplementationOnce(() => {
      throw new Error("Broken");
    })
    .mockResolvedValueOnce(success(1));
  const loader = new Loader(load);
  const states: unknown[] = [];
  loader.subscribe(() => states.push(Object.values(loader.state).join(" ")));
  for (let attempt = 0; attempt < 3; attempt++) await loader.start();
  expect(states).toEqual(["failed Offline", "loading", "failed Broken", "loading", "ready 1"]);
});

test("answers to replaced and aborted attempts are ignored", async () => {
  const attempts: { signal: AbortSignal; answer(outcome: Outcome<string>): void }[] = [];
  const loader = new Loader<string>((signal) => new Promise((answer) => attempts.push({ signal, answer })));
  const pending = [loader.start(), loader.start()];
  attempts[1]?.answer(success("new"));
  attempts[0]?.answer(success("old"));
  await Promise.all(pending);
  expect(loader.state).toEqual({ status: "ready", value: "new" });

  const last = loader.start();
  loader.abort();
  attempts[2]?.answer(success("late"));
  await last;
  expect([loader.state.status, attempts[2]?.signal.aborted]).toEqual(["loading", true]);
});
