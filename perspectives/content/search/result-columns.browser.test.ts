import { expect, test, vi } from "vitest";
import type { ContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { createBrowser } from "../browser/browser.ts";
import { useFolderNames } from "../browser/folder-names.ts";
import { emptySearch, systemColumn, usualColumns } from "./query/index.ts";
import { resultColumns } from "./result-columns.tsx";
import { replaceSearch } from "./results.ts";

test("numbers of a trait are written like those of a type, whichever instance holds them", () => {
  const amount = { id: "amount", label: "Amount", type: "double", search_name: "" };
  const payout = { ...systemColumn, ...amount, system: false, trait: "payout" };
  const traits = {
    payout: { first: { amount: 4562.4 }, second: { amount: null }, third: { amount: 0.005 } },
  };
  const [column] = resultColumns([payout], false);
  const money = new Intl.NumberFormat(undefined, { minimumFractionDigits: 2 });
  expect(column?.renderItem?.({ traits } as unknown as ContentObject)).toBe(
    `${money.format(4562.4)}; ${money.format(0.005)}`,
  );
});

test("a renamed folder has its new name in the path and beside what is found in it", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  let name = "Rossi";
  answerCalls(({ url }) => {
    const folder = { id: "customer", name, category: "folder", type: "cms_folder" };
    const rows = [{ ...folder, parent_folder_id: "customer" }];
    return url.pathname.endsWith("/customer") ? folder : { _embedded: { collection: rows }, total: 1 };
  });
  const shown = () => useFolderNames.getState().customer;
  const browser = createBrowser();
  await browser.open("customer", "folder");
  name = "Bianchi";
  await browser.refresh();
  expect(shown()).toBe("Bianchi");
  name = "Verdi";
  await replaceSearch({ ...emptySearch, category: "any", type: "cms_any", headCells: usualColumns });
  await vi.waitFor(() => expect(shown()).toBe("Verdi"));
});
