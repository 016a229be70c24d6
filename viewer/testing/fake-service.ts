import { pageSvg, pageText, publicationRecord } from "#viewer/sample";

export { pageText };

export const host = "https://platform.test";

/** A complete publication whose pages `answerArtifact` serves. */
export const recordOf = (id: string, pageCount: number) =>
  publicationRecord(
    id,
    `${id}.pdf`,
    pageCount,
    (artifact, index) => `${host}/publication/api/v1/publications/${id}/${artifact}/${index}`,
  );

/** The page, thumbnail or text at an address of `recordOf`. Undefined for any other address. */
export function answerArtifact(
  url: string,
  linesOf: (id: string, index: number) => string[],
  more = "",
  hotspots = {},
): Response | undefined {
  const [, id = "", artifact, index] =
    /publications\/([^/]+)\/(pages|thumbnails|text)\/(\d+)/.exec(url) ?? [];
  if (!artifact) return undefined;
  const lines = linesOf(id, Number(index));
  if (artifact === "text") return Response.json({ ...pageText(lines), ...hotspots });
  return new Response(pageSvg(lines, more), { headers: { "content-type": "image/svg+xml" } });
}
