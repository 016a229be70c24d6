import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { downloadAddress, fileName, type Rendition } from "./rendition.ts";

const rendition = (details: Partial<Rendition>): Rendition => ({
  id: "r",
  name: "p",
  blob_id: "b",
  mime_type: "text/plain",
  rendition_type: "secondary",
  content_size: 1,
  traits: {},
  ...details,
});

test("finds the content in either generation of the storage", () => {
  updateAppContext({ cssUrl: "https://css.example" });
  expect(downloadAddress(rendition({ source: "FILE_ID" }))).toBe("https://css.example/v3/files/b/stream");
  expect(downloadAddress(rendition({}))).toBe("https://css.example/v2/content/b/download?avs-scan=false");
});

test("saves the viewer's records as JSON files", () => {
  expect(fileName(rendition({}))).toBe("p");
  expect(fileName(rendition({ mime_type: "application/vnd.quennel+json" }))).toBe("p.json");
});
