import { MagnifyingGlassIcon } from "@phosphor-icons/react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { readContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { saveJson } from "./saved-file.ts";

test("a file that was deleted meanwhile can be saved as a new one", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const opened = { category: "file", type: "cms_file", id: "old", name: "Open claims" };
  const sent = answerCalls(({ line }) => {
    if (line.startsWith("GET /cms/instances/file/cms_file?")) return { _embedded: { collection: [] } };
    if (line.startsWith("GET")) return 404;
    return Response.json({ ...opened, id: "new" }, { status: 201 });
  });
  render(<OpenDialog />);
  const kind = {
    description: "Searches",
    names: { one: "search", many: "searches" },
    icon: MagnifyingGlassIcon,
  };
  const saved = saveJson(kind, "Open claims", { filter: "open" }, readContentObject(opened));
  await page.getByRole("dialog", { name: "Save Open claims as a new file" }).getByText("Save").last().click();
  expect(await saved).toMatchObject({ ok: true, data: { id: "new" } });
  expect(sent.map(({ line }) => line)).toContain("POST /cms/instances/file/cms_file");
});
