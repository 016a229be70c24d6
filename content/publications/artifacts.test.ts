import { expect, test } from "vitest";
import { findThumbnails } from "./artifacts.ts";
import { readPublication } from "./publication.ts";

const artifact = (name: string, available: boolean, links?: object[], urlTemplate = "/{page}") => ({
  name,
  available,
  _embedded: links && {
    "ac:get_artifact_content": { _embedded: { urlTemplate, "urn:quennel:page_links": links } },
  },
});

const find = (status: string, artifacts?: object[]) =>
  findThumbnails(
    readPublication({ status, _embedded: artifacts && { "pa:get_publication_artifacts": artifacts } }),
  );

test("lists the pages of all thumbnails, and fills every place of a key", () => {
  const answer = find("Complete", [
    artifact("pages", true, [{ page: "9" }]),
    artifact("thumbnails", true, [{ page: "0" }, { page: "$&" }], "/{page}/{page}.png"),
    artifact("thumbnails", true, [{ page: 1, size: "s" }], "/more/{page}-{size}"),
  ]);
  expect(answer).toEqual({ urls: ["/0/0.png", "/$&/$&.png", "/more/1-s"], message: "" });
});

test.each([
  ["not available", "Complete", [artifact("thumbnails", false, [])]],
  ["get_artifact_content does not exist", "Complete", [artifact("thumbnails", true)]],
  ["did not find the thumbnails", "Complete", [artifact("pages", true, [])]],
  ["Error while reading the publication URL", "Complete", undefined],
  ["There is an error", "Failed", undefined],
  ["still pending", "Pending", undefined],
])("says that they are missing: %s", (words, status, artifacts) => {
  const { urls, message } = find(status, artifacts);
  expect(urls).toEqual([]);
  expect(message).toContain(words);
});
