import { failure, type Result, success } from "#base/result";
import type { LinkTemplate, Publication } from "./publication.ts";

/** Addresses of the page images of a publication, or why there are none. */
export interface Thumbnails {
  urls: readonly string[];
  message: string;
}

/** The result of an export in the storage service. */
export interface ArtifactFile {
  url: string;
  contentId: string;
}

const failed = "There is an error in the Publication. Check the publication file.";

const messages: Record<string, string> = {
  Failed: failed,
  Pending: "The viewer rendition is still pending.",
};

export function findThumbnails(publication: Publication): Thumbnails {
  if (publication.status !== "Complete") return { urls: [], message: messages[publication.status] ?? "" };
  const found = findTemplates(publication, "thumbnails", "pages", "thumbnails");
  if (!found.ok) return { urls: [], message: found.reason };
  const urls = found.data.flatMap(({ urlTemplate, links }) =>
    links.map((link) => fillTemplate(urlTemplate, link)),
  );
  return { urls, message: "" };
}

/** Finds the file that a finished export has made. */
export function findArtifactFile(publication: Publication, name: string): Result<ArtifactFile> {
  if (publication.status === "Failed") return failure([failed, ...publication.errors].join(" "));
  const found = findTemplates(publication, name, "file", name.toUpperCase());
  if (!found.ok) return found;
  const [{ urlTemplate, links }] = found.data;
  return success({
    url: links.reduce(fillTemplate, urlTemplate),
    contentId: links.findLast(({ id }) => id)?.id ?? "",
  });
}

/** The addresses of the usable artifacts with a name. Messages call them `label`. */
function findTemplates(
  { artifacts }: Publication,
  name: string,
  kind: "pages" | "file",
  label: string,
): Result<[LinkTemplate, ...LinkTemplate[]]> {
  if (!artifacts) {
    const path = `/._embedded.pa:get_publication_artifacts[name=${name}]._embedded.ac:get_artifact_content`;
    return failure(`Error while reading the publication URL (${path})`);
  }
  const named = artifacts.filter((artifact) => artifact.name === name);
  const [first, ...others] = named.flatMap((artifact) => (artifact.available && artifact[kind]) || []);
  if (first) return success([first, ...others]);
  const last = named.at(-1);
  if (!last) return failure(`Publication complete but did not find the ${label} artifacts node.`);
  const problem = last.available ? "the ac:get_artifact_content does not exist" : "it is not available";
  return failure(`Found the ${label} artifacts node but ${problem}.`);
}

/** Puts values in the place of their keys in curly braces. */
const fillTemplate = (template: string, values: Record<string, string>): string =>
  Object.entries(values).reduce((url, [key, value]) => url.replaceAll(`{${key}}`, () => value), template);
