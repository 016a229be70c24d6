import { expect, test, vi } from "vitest";
import { readContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { createBrowser } from "./browser.ts";
import { findFolder } from "./folder-names.ts";

test("a folder above is asked for with its contents, and left again if it can't be read", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const folder = (id: string) => ({
    id,
    name: id,
    category: "folder",
    type: "nw_claim",
    parent_folder_id: id === "inner" ? "outer" : "",
    ancestor_ids: id === "inner" ? [["outer"]] : [],
  });
  const asked: string[] = [];
  let isRefused = false;
  answerCalls(({ url }) => {
    const [, , , , type = "", id = "", part = ""] = url.pathname.split("/");
    if (id === "") return { _embedded: { collection: [folder("outer")] } };
    asked.push([type, id, part].join(" ").trim());
    if (part) return { _embedded: { collection: [] }, total: 0 };
    return isRefused && id === "outer" ? 403 : folder(id);
  });
  const browser = createBrowser();
  await browser.open("inner", "folder");
  await vi.waitFor(() => expect(findFolder("outer")).toBeDefined());
  asked.length = 0;
  const opened = browser.up();
  await vi.waitFor(() => expect(asked).toEqual(["cms_any outer", "nw_claim outer items"]));
  await opened;
  await browser.open("inner", "folder");
  isRefused = true;
  await browser.up();
  expect(browser.useFolder.getState().root?.id).toBe("inner");
});

test("a linked object is selected, although its folder can't be read", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  answerCalls(() => 403);
  const wanted = readContentObject({ id: "file", name: "Contract", parent_folder_id: "closed" }) ?? undefined;
  const { list } = createBrowser({ findStart: async () => ({ folderId: "closed", wanted }) });
  await list.reload();
  expect(list.state()).toMatchObject({ selectedRow: { id: "file" }, answer: { ok: false } });
});

test.each([
  [404, "root"],
  [500, undefined],
])("after a %i for the folder that was open before a reload, the list is in %s", async (status, opened) => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const root = { id: "root", name: "Root", category: "folder", type: "cms_folder" };
  answerCalls(({ url }) => (url.pathname.includes("/claims") ? status : root));
  const { list, useFolder } = createBrowser({
    findStart: async () => ({ folderId: "claims", isRemembered: true }),
  });
  await list.reload();
  expect(useFolder.getState().root?.id).toBe(opened);
});

test("of two folders that are opened one after the other, the later one stays open", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const folder = (id: string) => ({ id, name: id, category: "folder", type: "cms_folder" });
  let answerFirst = () => {};
  answerCalls(({ url }) => {
    const id = url.pathname.split("/")[5] ?? "";
    if (id !== "first") return folder(id);
    const body = new ReadableStream({
      start(stream) {
        answerFirst = () => {
          stream.enqueue(new TextEncoder().encode(JSON.stringify(folder(id))));
          stream.close();
        };
      },
    });
    return new Response(body);
  });
  const browser = createBrowser();
  const first = browser.open("first", "folder");
  await browser.open("second", "folder");
  answerFirst();
  await first;
  expect(browser.useFolder.getState().root?.id).toBe("second");
});

test("a folder keeps its filters and its order, unless they keep the shown object off the screen", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const folder = (id: string) => ({ id, name: id, category: "folder", parent_folder_id: "archive" });
  let answer: object = { _embedded: {} };
  answerCalls(({ url }) =>
    url.pathname.endsWith("/items") ? answer : folder(url.pathname.split("/")[5] ?? ""),
  );
  const { open, up, list } = createBrowser();
  const place = { page: 2, filters: [{ column: "name", operator: "eq", filter: "1" }], sort: "update_time" };
  const letter = readContentObject(folder("letter")) ?? undefined;
  const showLetter = async (items: object) => {
    answer = items;
    list.replace(place);
    await open("archive", "folder", letter);
    await vi.waitFor(() => expect(list.state().loading).toBeNull());
  };
  await open("archive", "folder");
  list.replace(place);
  await open("inner", "folder");
  await up();
  expect(list.state()).toMatchObject(place);
  await showLetter({ _embedded: { collection: [letter] }, total: 60 });
  expect(list.state()).toMatchObject(place);
  await showLetter({ _embedded: {}, total: 0 });
  expect(list.state()).toMatchObject({ page: 0, filters: [], sort: "update_time" });
  await showLetter({ _embedded: {}, total: 300 });
  expect(list.state()).toMatchObject({ filters: [], sort: "name" });
});
