/*
 * Types into real editors to check when an "@" opens the mention popup, what becomes of the typed
 * text when the popup is cancelled, and what markup an inserted mention has.
 */
import { expect, test } from "vitest";
import {
  contentOf,
  createEditor,
  findButton,
  modes,
  openPopup,
  pressKeys,
  reopen,
  selectText,
  setCaretAfter,
} from "#richtext/testing";
import { MentionsPlugin } from "./mentions-plugin.ts";

const mention = (id: string) =>
  `<span class="mention" contenteditable="false" data-user-id="${id}">@${id}</span>`;

test.each(modes)(
  "an @ opens the popup outside of addresses, Escape keeps the text, and a mention replaces it, in mode %s",
  async (mode) => {
    const editor = createEditor({ mode, html: "<div>me</div>", plugins: [new MentionsPlugin()] });
    setCaretAfter(editor, "me");
    // The "@" follows a letter, as in an address, so no popup takes the keys.
    await pressKeys("@x.org");
    expect(openPopup(editor)).toBeUndefined();
    // This "@" follows a blank and opens the popup, so " 5 pm" lands in its field; Escape puts it
    // back behind the "@".
    await pressKeys(", @ 5 pm{Escape},");
    expect(openPopup(editor)).toBeUndefined();
    // Escape on an untouched field leaves a bare "@". The next one opens the popup, and the two
    // after it are typed into the field and stripped from the name.
    await pressKeys("@{Escape}@@@Ann Lee{Enter}@Bo{Enter}!");
    expect(contentOf(editor)).toBe(`<div>me@x.org, @ 5 pm,@${mention("Ann Lee")}${mention("Bo")}!</div>`);
    expect(new Set(await reopen(editor)).size).toBe(1);
  },
);

test("the button inserts in front of the selection and deletes nothing", async () => {
  const editor = createEditor({ html: "<div>abc</div>", plugins: [new MentionsPlugin()] });
  selectText(editor, "b");
  // The range is collapsed to its start, so the mention lands before "b" and does not replace it.
  findButton(editor, "Mentions").click();
  await pressKeys("u1");
  findButton(editor, "Insert").click();
  expect(contentOf(editor)).toBe(`<div>a${mention("u1")}bc</div>`);
});
