import { expect, test } from "vitest";
import { withConnectionLimit } from "./connection-limit.ts";

test("a canceled transfer doesn't wait for its turn, and takes no other's", async () => {
  const ends: (() => void)[] = [];
  const transfer = () => new Promise<void>((resolve) => ends.push(resolve));
  const running = Array.from({ length: 5 }, () => withConnectionLimit(transfer));
  const stop = new AbortController();
  const canceled = withConnectionLimit(async () => stop.signal.aborted, stop.signal);
  stop.abort();
  expect(await canceled).toBe(true);
  expect(ends).toHaveLength(4);
  ends[0]?.();
  await running[0];
  expect(ends).toHaveLength(5);
  for (const end of ends) end();
  await Promise.all(running);
});
