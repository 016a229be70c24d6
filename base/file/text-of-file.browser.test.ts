/*
 * Decodes bytes written out by hand, one row for each way to settle the character set: a mark,
 * valid UTF-8, a name, or the last resort.
 */
import { expect, test } from "vitest";
import { textOfFile } from "./text-of-file.ts";

/**
 * One character stands for one byte, so its code must stay below 256.
 */
const inBytes = (text: string) => Uint8Array.from(text, (character) => character.charCodeAt(0));

test.each([
  ["UTF-8", "", "M\xc3\xbcller \xe2\x82\xac", "Müller €"],
  ["UTF-8 with a mark", "", "\xef\xbb\xbfM\xc3\xbcller", "Müller"],
  ["UTF-16", "", "\xff\xfeM\0\xfc\0", "Mü"],
  ["UTF-16 from the other end", "", "\xfe\xff\0M\0\xfc", "Mü"],
  ["Windows-1252", "", "M\xfcller;5 \x80", "Müller;5 €"],
  ["a set that the type names", "text/csv;charset=ISO-8859-2", "\xa3\xf3d\xbc", "Łódź"],
  ["a set that the type names wrongly", "text/csv;charset=UTF-8", "M\xfcller", "Müller"],
  ["a set that XML names", "text/xml", `<?xml version="1.0" encoding="windows-1251"?><a>\xc4\xe0`, "Да"],
  ["an unknown set", "text/plain;charset=none", "M\xfcller", "Müller"],
])("the text of a file in %s", async (_, type, content, text) => {
  // Drops the XML declaration and the tag; a text without ">" stays whole.
  expect((await textOfFile(new Blob([inBytes(content)], { type }))).split(">").at(-1)).toBe(text);
});
