import { expect, test } from "vitest";
import type { ContentObject } from "#content/objects";
import { systemColumn } from "./query/index.ts";
import { resultColumns } from "./result-columns.tsx";

test("numbers of a trait are written like those of a type, whichever instance holds them", () => {
  const amount = { id: "amount", label: "Amount", type: "double", search_name: "" };
  const payout = { ...systemColumn, ...amount, system: false, trait: "payout" };
  const traits = { payout: { first: { amount: 4562.4 }, second: { amount: null }, third: { amount: 2 } } };
  const [column] = resultColumns([payout], false);
  const money = new Intl.NumberFormat(undefined, { minimumFractionDigits: 2 });
  expect(column?.renderItem?.({ traits } as unknown as ContentObject)).toBe(
    `${money.format(4562.4)}, ${money.format(2)}`,
  );
});
