/*
 * Runs the anchor plugin in a real editor and checks the ids and link texts it produces. Six
 * pieces of one text get an anchor in turn, so later ids must avoid earlier ones.
 */
import { expect, test } from "vitest";
import { createEditor, findButton, pressKeys, reopen, selectText } from "#richtext/testing";
import AnchorLinksPlugin from "./index.ts";

test("generated ids are never empty or repeated, and survive reopening; a typed id is kept", async () => {
  const editor = createEditor({
    html: "<div>Chapter 1: Intro|日本|!?|Title|end|last</div>",
    plugins: [new AnchorLinksPlugin()],
  });
  for (const text of ["Chapter 1: Intro", "日本", "!?", "Title", "end", "last"]) {
    selectText(editor, text);
    findButton(editor, "Insert Anchor").click();
    // The popup takes the id first and, after Tab, the link text.
    if (text === "end") await pressKeys("My Id{Tab}here");
    if (text === "last") await pressKeys("Next{Tab}there");
    findButton(editor, "Insert").click();
  }
  // One distinct text means that reopening left the markup unchanged.
  expect(new Set(await reopen(editor)).size).toBe(1);
  const container = editor.getContainer();
  expect([...container.querySelectorAll("a")].map(({ id }) => id)).toEqual([
    "chapter-1-intro",
    "section",
    "section-2",
    "title-2",
    "My Id",
    "Next",
  ]);
  // Without a typed text the link shows "#" and its id; "here" and "there" take that place.
  expect(container.textContent).toBe(
    "#chapter-1-introChapter 1: Intro|#section日本|#section-2!?|#title-2Title|hereend|therelast",
  );
});
