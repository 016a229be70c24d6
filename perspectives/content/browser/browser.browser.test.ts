import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { createBrowser } from "./browser.ts";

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
