import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { render } from "#shell/widgets/testing";
import Taxonomy from "./taxonomy.tsx";
import { changeSource, changeTaxonomy, files } from "./taxonomy-store.ts";

test("the tree opens where its selection is; a path that was corrected leaves it at the next reload", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  let names = ["Anna", "Ana"];
  answerCalls(({ line }) => {
    const files = names.map((name) => ({
      ...{ id: name, category: "file", type: "letter", name: `${name}.tif` },
      properties: { topics: [`/person/${name}`] },
    }));
    const attributes = [{ name: "topics", repeating: true, data_type: "string" }];
    const collection = line.includes("/instances/file/")
      ? files
      : line.includes("attributes")
        ? attributes
        : [];
    return { total: collection.length, _embedded: { collection } };
  });
  changeSource({ kind: "dynamic", type: "letter", attribute: "topics" });
  changeTaxonomy({ selected: "/person/Ana" });
  render(<Taxonomy />);
  const wrong = page.getByRole("treeitem", { name: "Ana", exact: true });
  await expect.element(wrong).toBeVisible();
  names = ["Anna"];
  await page.getByRole("button", { name: "Reload" }).click();
  await expect.element(wrong).not.toBeInTheDocument();
  await expect.element(page.getByRole("treeitem", { name: "Anna" })).toBeVisible();
  expect(files.state().scope.selected).toBe("");
});
