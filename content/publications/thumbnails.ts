/*
 * Turns a publication into the addresses of its page images, or into a message that says why there
 * are none. The checks run from the outside in: the status, the list of artifacts, then each
 * artifact named "thumbnails", whose template is filled once for each page link.
 */
import type { Publication } from "./publication.ts";

/** Addresses of the page images of a publication, or why there are none. */
export interface Thumbnails {
  urls: readonly string[];
  message: string;
}

/**
 * Other unfinished states, such as "Active", have no entry and give an empty message.
 */
const messages: Record<string, string> = {
  Failed: "There is an error in the Publication. Check the publication file.",
  Pending: "The viewer rendition is still pending.",
};

/** Finds the thumbnails in a publication. */
export function findThumbnails({ status, artifacts }: Publication): Thumbnails {
  if (status !== "Complete") return { urls: [], message: messages[status] ?? "" };
  // Null means that the answer has no list; an empty list goes on to the loop and keeps the
  // message set before it.
  if (!artifacts) {
    const path =
      "/._embedded.pa:get_publication_artifacts[name=thumbnails]._embedded.ac:get_artifact_content";
    return { urls: [], message: `Error while reading the publication URL (${path})` };
  }
  const urls: string[] = [];
  let message = "Publication complete but did not find the thumbnails artifacts node.";
  for (const { name, available, pages } of artifacts) {
    if (name !== "thumbnails") continue;
    if (!available) message = "Found the thumbnails artifacts node but it is not available.";
    else if (!pages)
      message = "Found the thumbnails artifacts node but the ac:get_artifact_content does not exist.";
    else {
      message = "";
      // One address for each link, in the order of the links: "/p/{n}" with the values 1 and 2 for
      // `n` gives "/p/1" and "/p/2".
      urls.push(...pages.links.map((link) => fillTemplate(pages.urlTemplate, link)));
    }
  }
  return { urls, message };
}

/** Puts values in the place of their keys in curly braces. */
const fillTemplate = (template: string, values: Record<string, string>): string =>
  Object.entries(values).reduce((url, [key, value]) => url.replaceAll(`{${key}}`, () => value), template);
